import { isZeroCell } from "../../kernel/model/chartModel";
import { stackSegments } from "../../kernel/values/stacks";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { barGroupWidth, barRect, clusteredBarRect, hasArea } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type BarMark, barAttributes, barMark } from "./barMark";

export function paintClusteredBars(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(marks, "path.pv-bar-cluster", clusteredBars(model, scales), (bar) => ({
    ...barAttributes(marks, bar, { color: "#000", width: 0 }),
    "data-series-id": bar.series.id,
    "data-category-index": bar.categoryIndex,
  }));
}

/** Segments lie beneath every other mark but areas, so that lines run over them. */
export function paintStackedBars(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const group = ensureLayerGroup(marks, "pv-stacked-bars");
  // The browser styles and lays out every segment of a moved group anew.
  if (!group.node()?.previousElementSibling?.classList.contains("pv-areas")) group.lower();
  joinByKey(group, "path.pv-stacked-bar-segment", stackedBars(model, scales), (segment) =>
    barAttributes(marks, segment, { color: "none", width: 0 }),
  );
}

/** The bars of a clustered chart. A series drawn as a line leaves its place in every cluster empty. */
export const clusteredBars = memoByModel((model, scales): BarMark[] => {
  if (model.spec.type !== "clusteredBar") return [];
  return model.series.flatMap((series, seriesIndex) =>
    model.categories.flatMap((_, index) => {
      const isDrawn = series.shape === "bar" && !isZeroCell(model.table.values[seriesIndex]?.[index]);
      const rect = isDrawn && clusteredBarRect(model, scales, seriesIndex, index);
      return rect && hasArea(rect) ? [barMark(model, series, index, rect, "top")] : [];
    }),
  );
});

/** The segments of a stacked chart, from the bottom of each stack upward. Only the highest is rounded. */
export const stackedBars = memoByModel((model, scales): BarMark[] => {
  const { table, spec, categories } = model;
  if (spec.type !== "stackedBar" && spec.type !== "stackedBar100") return [];
  const thickness = barGroupWidth(model, scales);
  const rows = new Map(model.series.map((series, row) => [series.id, row]));
  return categories.flatMap((_, index) => {
    const segments = stackSegments(table, spec, index).flatMap(({ seriesId, bottom, top }) => {
      const row = rows.get(seriesId) ?? -1;
      const series = model.series[row];
      if (series?.shape !== "bar" || isZeroCell(table.values[row]?.[index])) return [];
      const rect = barRect(scales, 0, scales.xCat(index), thickness, bottom, top);
      return rect && hasArea(rect) ? [{ series, rect, top }] : [];
    });
    const highest = Math.max(...segments.map(({ top }) => top));
    const roundedSegment = segments.find(({ top }) => top === highest);
    return segments.map((segment) =>
      barMark(model, segment.series, index, segment.rect, segment === roundedSegment ? "top" : "none"),
    );
  });
});
