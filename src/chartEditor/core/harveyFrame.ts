// The balls of a Harvey-ball chart keep their size while it is edited, and the frame follows the grid.

import type { Size } from "../../base/rect";
import type { RenderModel } from "../../chart/layout/renderModel";
import { harveyBallFrameSize } from "../../chart/marks/harveyBallGeometry";
import { harveyGrid } from "../../chart/marks/paintHarveyBalls";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import type { Stage } from "./editorCore";
import type { Place } from "./framePlaces";

/** A grid whose frame is this near to its own size fills the frame. */
const SNUG_PX = 2;
/** Balls aren't shrunk below this diameter to make room. */
const MIN_SHRUNK_BALL_PX = 16;

/** The size that a grid of balls needs, in chart units. */
export interface HarveyFootprint extends Size {
  rows: number;
  cols: number;
}

/** Changes the spec in place: the balls keep the diameter with which they are drawn. */
export function pinBallSize(spec: ChartSpec, drawn: RenderModel) {
  const [ball] = harveyGrid(drawn).balls;
  if (ball) spec.harveyBall = { ...spec.harveyBall, ballPx: 2 * ball.radius };
}

/** Balls that are drawn on a slide and pinned again differ by less than this from their size before. */
const SAME_BALL_PX = 1;

/**
 * The model with smaller balls where its grid has grown out of the room that the chart has on its host. They are as
 * large as before once there is room again.
 */
export function withBallsInside(stage: Stage, model: ChartModel, before: ChartModel): ChartModel {
  const room = stage.growthRoom(stage.box.getRect());
  const presentPx = model.spec.harveyBall?.ballPx;
  if (!room || !presentPx || model.spec.type !== "harveyBall") return model;
  const { zoom } = stage.hostView;
  const { width = 0, height = 0 } = harveyBallFootprint(before) ?? {};
  const limit = { width: Math.max(room.width / zoom, width), height: Math.max(room.height / zoom, height) };
  const { shrunk, ...harveyBall } = model.spec.harveyBall ?? {};
  const isShrunk = shrunk && Math.abs(shrunk.toPx - presentPx) < SAME_BALL_PX;
  const fromPx = isShrunk ? shrunk.fromPx : presentPx;
  const withBalls = (ballPx: number): ChartModel => ({
    ...model,
    spec: {
      ...model.spec,
      harveyBall: { ...harveyBall, ballPx, ...(ballPx < fromPx && { shrunk: { fromPx, toPx: ballPx } }) },
    },
  });
  const overflows = (ballPx: number) => {
    const grid = harveyBallFootprint(withBalls(ballPx));
    return grid !== undefined && (grid.width > limit.width || grid.height > limit.height);
  };
  let ballPx = fromPx;
  while (ballPx > MIN_SHRUNK_BALL_PX && overflows(ballPx)) {
    ballPx = Math.max(MIN_SHRUNK_BALL_PX, Math.floor(0.95 * ballPx));
  }
  if (ballPx === presentPx) return model;
  return withBalls(ballPx);
}

interface GridChange {
  /** The grid has had this size before. */
  returnsTo?: Place;
  /** The new size of the layout. */
  design?: Size;
  /** The layout first takes the size of the whole frame. */
  isSpread?: boolean;
}

/** How the frame of a chart follows its grid of balls. */
export class BallFrame {
  /** Edges of the frame that stay while the grid grows. */
  keptEdges = { x: false, y: false };
  /** Until the next edit, the frame stays even where the grid doesn't fill it. */
  keepsFrame = false;
  /** The chart's place for each earlier size of the grid, until the user or the host moves it. */
  readonly #places = new Map<string, Place>();

  beginEdit() {
    this.keptEdges = { x: false, y: false };
    this.keepsFrame = false;
  }

  /**
   * What becomes of the layout when the grid of `shown` turns into that of `model`; undefined if it stays as it is.
   * `spread` is the size of a layout that takes up the whole frame, for a ball that is magnified to fill it.
   */
  follow(
    model: ChartModel,
    shown: ChartModel,
    { place, design, spread }: { place: Place; design: Size; spread: Size | undefined },
  ): GridChange | undefined {
    const grid = harveyBallFootprint(model);
    const before = harveyBallFootprint(shown);
    if (!grid) return undefined;
    // With nothing drawn, the frame would enclose the whole layout, which may be far larger than the grid was.
    if (grid.rows * grid.cols === 0) {
      this.keptEdges = { x: true, y: true };
      return { design: grid };
    }
    if (grid.width === before?.width && grid.height === before.height) return undefined;
    if (before) this.#places.set(`${before.width} ${before.height}`, place);
    const returnsTo = this.#places.get(`${grid.width} ${grid.height}`);
    if (returnsTo) return { returnsTo };
    if (before) this.keptEdges = { x: before.cols <= 1, y: before.rows <= 1 };
    return spread
      ? { design: harveyDesignSize(spread, grid, undefined), isSpread: true }
      : { design: harveyDesignSize(design, grid, before) };
  }

  forgetPlaces() {
    this.#places.clear();
  }
}

/** Nothing for other charts, and for balls that follow the chart's size. */
export function harveyBallFootprint({ table, spec }: ChartModel): HarveyFootprint | undefined {
  const size = spec.type === "harveyBall" ? harveyBallFrameSize(spec, table) : undefined;
  return size && { ...size, rows: table.series.length, cols: table.categories.length };
}

/** A side that the grid filled, or along which it had a single ball, follows the grid; any other only grows. */
export function harveyDesignSize(design: Size, grid: Size, before: HarveyFootprint | undefined): Size {
  const side = (name: keyof Size, count: "cols" | "rows") => {
    const follows = before && (before[count] <= 1 || Math.abs(before[name] - design[name]) <= SNUG_PX);
    return follows ? grid[name] : Math.max(design[name], grid[name]);
  };
  return { width: side("width", "cols"), height: side("height", "rows") };
}
