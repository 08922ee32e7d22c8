import type { Rect } from "../../base/rect";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { clusteredBars, stackedBars } from "../marks/bars";
import { mekkoSegments } from "../marks/mekko";
import { waterfallBars } from "../marks/waterfall";

/** What lies behind a label outside every mark. */
export const LABEL_SURFACE_WHITE = "#FFFFFF";

export interface SurfaceFill {
  rect: Rect;
  /** The solid colour, also of patterned bars. */
  fill: string;
}

/** Every bar with its colour, for labels that pick a readable text colour; later ones lie on top. */
export function barSurfaceFills(model: RenderModel, scales: ChartScales): SurfaceFill[] {
  return [
    ...clusteredBars(model, scales),
    ...stackedBars(model, scales),
    ...waterfallBars(model, scales),
    ...mekkoSegments(model, scales),
  ].map(({ x, y, width, height, fill }) => ({ rect: { x, y, width, height }, fill }));
}

/** The colour under a point, edges included. */
export function surfaceFillAt(fills: readonly SurfaceFill[], x: number, y: number): string | undefined {
  return fills.findLast(
    ({ rect }) => x >= rect.x && x <= rect.x + rect.width && y >= rect.y && y <= rect.y + rect.height,
  )?.fill;
}
