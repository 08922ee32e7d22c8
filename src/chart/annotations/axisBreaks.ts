import { clamp } from "../../base/clamp";
import type { Point } from "../../base/rect";
import type { AxisBreakAnno } from "../../kernel/model/chartModel";
import {
  AXIS_BREAK_MARGIN_PX,
  axisBreakCandidates,
  axisBreakEntries,
  axisBreakGapPx,
  bracketingStops,
  type ValueRange,
} from "../../kernel/values/axisBreakValues";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { axisBreakBands, type BreakBand, breakBand, brokenAxis, type Stretch } from "./axisBreakBands";
import { breakPieces } from "./axisBreakPieces";

const SLANT = Math.tan((8 * Math.PI) / 180);
const MAX_THICKNESS_PX = 4.5;
/** Added to the room that a cut needs beside its band. */
const SLASH_CLEARANCE_PX = 3;
const WAVE_CLEARANCE_PX = 2;
/** How far a wavy edge leaves its middle line. */
export const WAVE_AMPLITUDE_PX = 0.8;

/** A pair of edges through a bar, a line, the axis or an edge of the plot, with nothing between them. */
export interface AxisBreakCut {
  key: string;
  breakIndex: number;
  /** Name of the part that is cut. */
  piece: string;
  annotation: AxisBreakAnno;
  /** The broken axis runs across the page. */
  isHorizontal: boolean;
  /** The band of the whole break along the axis. */
  band: Stretch;
  /** The stretch of this cut at right angles to the axis. */
  across: Stretch;
  /** Places of the two edges along the axis, where they begin; `slant` further at their other ends. */
  along: Stretch;
  slant: number;
}

export const layoutAxisBreakCuts = memoByModel((model, scales): AxisBreakCut[] =>
  axisBreakBands(model, scales).flatMap((at) => cutsOf(model, scales, at)),
);

/** Measures of a break for the drag of its edges. */
export interface AxisBreakGeometry {
  breakIndex: number;
  isHorizontal: boolean;
  band: Stretch;
  /** Room that the drawn cuts take on each side of the band. */
  stubPx: number;
}

export function axisBreakGeometry(model: RenderModel, scales: ChartScales): AxisBreakGeometry[] {
  return axisBreakBands(model, scales).map((at) => ({
    breakIndex: at.breakIndex,
    isHorizontal: at.axis.isHorizontal,
    band: at.band,
    stubPx: stubPx(model, scales, at),
  }));
}

/** The first and the last px along the axis that are touched by the cuts of a break. */
export function axisBreakExtent(
  model: RenderModel,
  scales: ChartScales,
  breakIndex: number,
): Stretch | undefined {
  const cuts = layoutAxisBreakCuts(model, scales).filter((cut) => cut.breakIndex === breakIndex);
  if (cuts.length === 0) return undefined;
  const amplitude = cuts[0].annotation.style === "wave" ? WAVE_AMPLITUDE_PX : 0;
  return {
    lo: Math.min(...cuts.map(({ along, slant }) => along.lo + Math.min(0, slant))) - amplitude,
    hi: Math.max(...cuts.map(({ along, slant }) => along.hi + Math.max(0, slant))) + amplitude,
  };
}

/** The room beside its band that a new break over these values would take. */
export function measureAxisBreakStub(model: RenderModel, scales: ChartScales, range?: ValueRange): number {
  const axis = brokenAxis(model, scales, "y");
  const [low, high] = model.yDomain;
  const annotation: AxisBreakAnno = { type: "axisBreak", from: low - 1, to: high + 1, ...range };
  const band = axis && breakBand(axis, annotation);
  return band ? stubPx(model, scales, { breakIndex: 0, annotation, axis, band }) : AXIS_BREAK_MARGIN_PX;
}

/**
 * The values that a break of the value axis should cut out once it is drawn in another style: the new cut
 * then keeps its distance from the data on both sides.
 */
export function computeAxisBreakRangeForStyle(
  model: RenderModel,
  scales: ChartScales,
  breakIndex: number,
  style: "slash" | "wave",
): (ValueRange & { gap?: number }) | undefined {
  const entry = axisBreakEntries(model.spec)[breakIndex];
  const axis = brokenAxis(model, scales, "y");
  if (!entry || !axis || entry.annotation.axis === "x") return undefined;
  const { annotation, index } = entry;
  const from = Math.min(annotation.from, annotation.to);
  const to = Math.max(annotation.from, annotation.to);
  const stops = bracketingStops(axisBreakCandidates(model.spec, model.table, "y", index) ?? [], from, to);
  const [low, high] = scales.yLeft.domain();
  const lengthPx = axis.along.hi - axis.along.lo;
  const unitsPerPx = Math.abs(high - low) / lengthPx;
  if (!Number.isFinite(stops.lo) || !Number.isFinite(stops.hi) || !(unitsPerPx > 0)) return undefined;

  const isOwnGap =
    annotation.gap !== undefined && annotation.gap !== axisBreakGapPx({ style: annotation.style });
  const gap = isOwnGap ? { gap: annotation.gap } : {};
  const { gap: _, ...rest } = annotation;
  const next: AxisBreakAnno = { ...rest, style, ...gap };
  const band = breakBand(axis, next);
  const stub = band ? stubPx(model, scales, { breakIndex, annotation: next, axis, band }) : 0;

  const nowPx = (from - stops.lo + stops.hi - to) / unitsPerPx + axisBreakGapPx(annotation);
  const nextPx = 2 * stub + axisBreakGapPx(next);
  const nextUnitsPerPx = ((lengthPx - nowPx) * unitsPerPx) / (lengthPx - nextPx);
  if (!(nextUnitsPerPx > 0) || lengthPx <= nextPx) return undefined;
  const range = { from: stops.lo + stub * nextUnitsPerPx, to: stops.hi - stub * nextUnitsPerPx };
  return range.to > range.from ? { ...range, ...gap } : undefined;
}

function cutsOf(model: RenderModel, scales: ChartScales, at: BreakBand): AxisBreakCut[] {
  const { breakIndex, annotation, axis, band } = at;
  const isWave = annotation.style === "wave";
  const thickness = Math.min(band.hi - band.lo, MAX_THICKNESS_PX);
  return breakPieces(model, scales, at).map(({ name, across }) => {
    const slant = isWave ? 0 : -SLANT * (across.hi - across.lo);
    const half = (thickness + Math.abs(slant)) / 2 + (isWave ? WAVE_AMPLITUDE_PX : 0);
    const centre =
      clamp((band.lo + band.hi) / 2, axis.along.lo + 1 + half, axis.along.hi - 1 - half) - slant / 2;
    return {
      key: `${breakIndex}:${name}`,
      breakIndex,
      piece: name,
      annotation,
      isHorizontal: axis.isHorizontal,
      band,
      across,
      along: { lo: centre - thickness / 2, hi: centre + thickness / 2 },
      slant,
    };
  });
}

function stubPx(model: RenderModel, scales: ChartScales, at: BreakBand): number {
  const gap = axisBreakGapPx(at.annotation);
  const thickness = Math.min(gap, MAX_THICKNESS_PX);
  if (at.annotation.style === "wave") {
    return Math.max(1, thickness / 2 + WAVE_AMPLITUDE_PX + WAVE_CLEARANCE_PX - gap / 2);
  }
  const halves = breakPieces(model, scales, at)
    .filter(({ isMark }) => isMark)
    .map(({ across }) => (thickness + SLANT * (across.hi - across.lo)) / 2);
  return Math.max(AXIS_BREAK_MARGIN_PX, ...halves.map((half) => half + SLASH_CLEARANCE_PX - gap / 2));
}

/** The two ends of both edges in chart pixels. */
export function cutCorners({
  isHorizontal,
  across,
  along,
  slant,
}: AxisBreakCut): Record<"upper" | "lower", [Point, Point]> {
  const point = (acrossPx: number, alongPx: number) =>
    isHorizontal ? { x: alongPx, y: acrossPx } : { x: acrossPx, y: alongPx };
  return {
    upper: [point(across.lo, along.lo), point(across.hi, along.lo + slant)],
    lower: [point(across.lo, along.hi), point(across.hi, along.hi + slant)],
  };
}
