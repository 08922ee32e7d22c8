import { stackSegments } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { barGroupWidth, barRect, clusteredBarRect } from "../layout/barGeometry";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { markPaint } from "../marks/markPaint";
import type { Rect } from "../rect";

/** What lies behind a label outside every mark. */
export const LABEL_SURFACE_WHITE = "#FFFFFF";

export interface SurfaceFill {
  rect: Rect;
  /** The solid colour, also of patterned bars. */
  fill: string;
}

/** Every bar with its colour, for labels that pick a readable text colour; later ones lie on top. */
export function barSurfaceFills(model: RenderModel, scales: ChartScales): SurfaceFill[] {
  switch (model.spec.type) {
    case "stackedBar":
    case "stackedBar100":
      return stackedBarFills(model, scales);
    case "clusteredBar":
      return clusteredBarFills(model, scales);
    case "waterfall":
      return waterfallBarFills(model, scales);
    default:
      return [];
  }
}

/** The colour under a point, edges included. */
export function surfaceFillAt(fills: readonly SurfaceFill[], x: number, y: number): string | undefined {
  return fills.findLast(
    ({ rect }) => x >= rect.x && x <= rect.x + rect.width && y >= rect.y && y <= rect.y + rect.height,
  )?.fill;
}

function stackedBarFills(model: RenderModel, scales: ChartScales): SurfaceFill[] {
  const thickness = barGroupWidth(model, scales);
  const seriesById = new Map(model.series.map((series) => [series.id, series]));
  return model.categories.flatMap((_, index) =>
    stackSegments(model.table, model.spec, index).flatMap(({ seriesId, bottom, top }) =>
      surface(model, seriesById.get(seriesId), index, () =>
        barRect(scales, 0, scales.xCat(index), thickness, bottom, top),
      ),
    ),
  );
}

function clusteredBarFills(model: RenderModel, scales: ChartScales): SurfaceFill[] {
  return model.series.flatMap((series, seriesIndex) =>
    model.categories.flatMap((_, index) =>
      surface(model, series, index, () => clusteredBarRect(model, scales, seriesIndex, index)),
    ),
  );
}

function waterfallBarFills(model: RenderModel, scales: ChartScales): SurfaceFill[] {
  const { assistBySeries, mainBySeries } = computeWaterfall(model.table, model.spec);
  const thickness = barGroupWidth(model, scales);
  return model.series.flatMap((series, seriesIndex) =>
    model.categories.flatMap((_, index) => {
      const base = assistBySeries[seriesIndex][index];
      const height = mainBySeries[seriesIndex][index];
      if (!(height > 0)) return [];
      return surface(model, series, index, () =>
        barRect(scales, 0, scales.xCat(index), thickness, base, base + height),
      );
    }),
  );
}

function surface(
  model: RenderModel,
  series: RenderSeries | undefined,
  index: number,
  rectOf: () => Rect | undefined,
): SurfaceFill[] {
  const rect = series?.shape === "bar" ? rectOf() : undefined;
  return series && rect ? [{ rect, fill: markPaint(model, series, index).fill }] : [];
}
