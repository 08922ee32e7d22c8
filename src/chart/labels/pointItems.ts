import type { Point } from "../../base/rect";
import {
  isLineSpec,
  isZeroCell,
  type Label,
  pointKey,
  seriesValuesHidden,
} from "../../kernel/model/chartModel";
import { memoByModel } from "../layout/memoByModel";
import type { RenderModel, RenderSeries, Viewport } from "../layout/renderModel";
import { labelFontSize } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import {
  hasManualPlacement,
  isCategoryExcluded,
  isLabelVisible,
  labelText,
  resolveItemLabel,
} from "./labelText";
import { visibleLinePoint } from "./lineDots";

/** The label of a point that looks for its place. */
export interface PointItem {
  key: string;
  series: RenderSeries;
  categoryIndex: number;
  label: Label;
  text: string;
  size: Viewport;
  point: Point;
  isManual: boolean;
}

/** The values that lines print. */
export const pointItems = memoByModel((model, scales): PointItem[] => {
  const { spec, table, categories } = model;
  return model.series.flatMap((series, row) => {
    const family = pointLabelFamily(model, series);
    if (!family || seriesValuesHidden(spec, series.id)) return [];
    return categories.flatMap((categoryName, index): PointItem[] => {
      const point = visibleLinePoint(model, scales, series, index);
      if (!point || isCategoryExcluded(spec.labels?.[family], index)) return [];
      const label = resolveItemLabel(model, spec.labels?.[family] ?? {}, family, series.id, index);
      if (!isLabelVisible(label)) return [];
      const value = series.values[index];
      const isZero = isZeroCell(table.values[row]?.[index]);
      const text = labelText(label, { value, seriesName: series.name, categoryName }, isZero);
      return [
        {
          key: pointKey(series.id, index),
          series,
          categoryIndex: index,
          label,
          text,
          size: measureText(text, labelFontSize(label.style)),
          point,
          isManual: hasManualPlacement(label),
        },
      ];
    });
  });
});

/** A line among bars follows the settings of the bars' labels until it gets its own. */
export function pointLabelFamily(
  { spec }: RenderModel,
  { shape }: RenderSeries,
): "points" | "segments" | undefined {
  const { points, segments } = spec.labels ?? {};
  if (shape !== "line" || spec.type === "scatter" || spec.type === "bubble") return undefined;
  if (points?.visible === true) return "points";
  if (isLineSpec(spec) || points?.visible === false) return undefined;
  return segments?.visible === true ? "segments" : undefined;
}
