import { clamp } from "../../base/clamp";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { BarMark } from "../marks/barMark";
import { clusteredBars, stackedBars } from "../marks/bars";
import { mekkoSegments } from "../marks/mekko";
import { waterfallBars } from "../marks/waterfall";

/** The solid colour of the topmost bar under a point, edges included. */
export type SurfaceFillAt = (x: number, y: number) => string | undefined;
/** That bar itself. */
export type BarAt = (x: number, y: number) => BarMark | undefined;

/** Bars are looked up by the square of the chart that holds the point. The outer squares reach out without end. */
const SQUARE_PX = 24;
const SQUARES_ACROSS = 64;

/** Fills under labels, from which these choose a readable text colour. */
export const barSurfaceFills = memoByModel((model, scales): SurfaceFillAt => {
  const barAt = barsUnderLabels(model, scales);
  return (x, y) => barAt(x, y)?.fill;
});

export const barsUnderLabels = memoByModel((model, scales): BarAt => {
  const squares = new Map<number, BarMark[]>();
  for (const bar of drawnBars(model, scales)) {
    for (let column = squareOf(bar.x); column <= squareOf(bar.x + bar.width); column++) {
      for (let row = squareOf(bar.y); row <= squareOf(bar.y + bar.height); row++) {
        const bars = squares.get(column * SQUARES_ACROSS + row);
        if (bars) bars.push(bar);
        else squares.set(column * SQUARES_ACROSS + row, [bar]);
      }
    }
  }
  return (x, y) =>
    squares
      .get(squareOf(x) * SQUARES_ACROSS + squareOf(y))
      ?.findLast((bar) => x >= bar.x && x <= bar.x + bar.width && y >= bar.y && y <= bar.y + bar.height);
});

/** Later ones lie on top. */
export const drawnBars = (model: RenderModel, scales: ChartScales): BarMark[] =>
  clusteredBars(model, scales).concat(
    stackedBars(model, scales),
    waterfallBars(model, scales),
    mekkoSegments(model, scales),
  );

const squareOf = (px: number) => clamp(Math.floor(px / SQUARE_PX), 0, SQUARES_ACROSS - 1);
