import { buildRenderModel } from "../../chart/layout/buildRenderModel";
import { buildScales } from "../../chart/layout/fitLayout";
import type { Viewport } from "../../chart/layout/renderModel";
import { type ChartSpec, isHorizontalSpec, type Table } from "../../kernel/model/chartModel";
import { applyCategoryOrder, categoryOrderPermutation } from "../../kernel/values/categoryOrder";

/** How far the middle of each category lies from the chart's left edge; nothing for horizontal charts. */
export function chartCategoryPositions(table: Table, spec: ChartSpec, size: Viewport): number[] {
  if (isHorizontalSpec(spec)) return [];
  const ordered = applyCategoryOrder({ table, spec }, categoryOrderPermutation(table, spec));
  const model = buildRenderModel(ordered.table, ordered.spec, size);
  const { xCat } = buildScales(model, size);
  return model.categories.map((_, index) => xCat(index));
}
