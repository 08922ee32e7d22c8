import type { Point } from "../../base/rect";
import {
  type ChartSpec,
  type DonutRotation,
  type Label,
  type LabelItemKey,
  type PointKey,
  pointKey,
  seriesValuesHidden,
} from "../../kernel/model/chartModel";
import { shareFormatOf } from "../../kernel/model/inheritedFormat";
import { labelItem } from "../../kernel/model/labelItems";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { isSideSeriesLabel } from "../../kernel/model/seriesSettings";
import { labelFontSize } from "../labels/labelGeometry";
import { isLabelVisible, labelText, resolveItemLabel } from "../labels/labelText";
import { memoByRenderModel } from "../layout/memoByModel";
import type { RenderModel, RenderSeries } from "../layout/renderModel";

// Which slices a donut has, and what their labels say. Angles are radians, clockwise from 12 o'clock.

const FULL_TURN = 2 * Math.PI;
export const MAX_HOLE_PERCENT = 90;
/** Thinner slices have no labels. */
const MIN_LABELLED_SPAN = 1e-4;

export interface DonutSlice {
  /** Key of the series' only point. */
  key: PointKey;
  series: RenderSeries;
  /** Counts the slices in drawing order. */
  position: number;
  value: number;
  /** 0..1 */
  share: number;
  startAngle: number;
  endAngle: number;
  midAngle: number;
}

export interface DonutSlices {
  slices: DonutSlice[];
  total: number;
  /** No slice has a value: they are drawn alike. */
  isEmpty: boolean;
}

/** One slice per series, as large as the share of its first value. */
export const donutSlices = memoByRenderModel(({ series, spec }): DonutSlices => {
  const values = series.map(({ values: [value] }) => (Number.isFinite(value) ? Math.max(0, value) : 0));
  const total = values.reduce((sum, value) => sum + value, 0);
  const isEmpty = series.length > 0 && total <= 0;
  const weights = isEmpty ? values.map(() => 1) : values;
  const whole = weights.reduce((sum, weight) => sum + weight, 0);
  let endAngle = donutStartAngle(
    spec.donut?.rotation,
    series.map(({ id }, position) => ({ id, value: weights[position] })),
  );
  const slices = series.map((each, position): DonutSlice => {
    const startAngle = endAngle;
    endAngle += whole > 0 ? (weights[position] / whole) * FULL_TURN : 0;
    return {
      key: pointKey(each.id, 0),
      series: each,
      position,
      value: values[position],
      share: total > 0 ? values[position] / total : 0,
      startAngle,
      endAngle,
      midAngle: (startAngle + endAngle) / 2,
    };
  });
  return { slices, total, isEmpty };
});

/** The donut's start angle when an edge of some slice is held at an angle. */
export function donutStartAngle(
  rotation: DonutRotation | undefined,
  slices: readonly { id: string; value: number }[],
): number {
  if (!rotation || !Number.isFinite(rotation.angle)) return 0;
  const held = Math.max(
    0,
    slices.findIndex(({ id }) => id === rotation.seriesId),
  );
  const sum = (some: readonly { value: number }[]) => some.reduce((total, { value }) => total + value, 0);
  const whole = sum(slices);
  const before = sum(slices.slice(0, rotation.edge === "end" ? held + 1 : held));
  const angle = (rotation.angle * Math.PI) / 180 - (whole > 0 ? (before / whole) * FULL_TURN : 0);
  return ((angle % FULL_TURN) + FULL_TURN) % FULL_TURN;
}

/** Radius of the hole in whole percent of the donut's. */
export function donutHolePercent({ donut }: ChartSpec): number {
  const percent = donut?.holePercent;
  if (typeof percent !== "number" || !Number.isFinite(percent)) return 0;
  return Math.min(MAX_HOLE_PERCENT, Math.max(0, Math.round(percent)));
}

export const pointAtAngle = (angle: number, radius: number): Point => ({
  x: radius * Math.sin(angle),
  y: -radius * Math.cos(angle),
});

/** The settings of a slice's value label. */
export const sliceLabelConfig = (model: RenderModel, seriesId: string): Label =>
  resolveItemLabel(model, model.spec.labels?.segments ?? {}, "segments", seriesId, 0);

export type SliceLabelPosition = "middle" | "auto" | "outside";

const isSliceLabelPosition = (position: string | undefined): position is SliceLabelPosition =>
  position === "middle" || position === "auto" || position === "outside";

/** Default position of value labels: in the middle of a ring, near the rim of a pie. */
export function donutSliceLabelPosition(spec: ChartSpec): SliceLabelPosition {
  const position = spec.labels?.segments?.position;
  if (isSliceLabelPosition(position)) return position;
  return donutHolePercent(spec) > 0 ? "middle" : "auto";
}

export function sliceValuePosition(model: RenderModel, seriesId: string): SliceLabelPosition {
  const { position } = sliceLabelConfig(model, seriesId);
  return isSliceLabelPosition(position) ? position : donutSliceLabelPosition(model.spec);
}

/** Whether the value stands beside the donut. */
export function isSliceValueOutside(model: RenderModel, seriesId: string): boolean {
  const mode = model.spec.donut?.sliceLabels ?? "inside";
  return mode === "inside" ? sliceValuePosition(model, seriesId) === "outside" : mode !== "off";
}

export function sliceLabelVisible(model: RenderModel, slice: DonutSlice): boolean {
  const { spec } = model;
  const { id } = slice.series;
  return (
    !donutSlices(model).isEmpty &&
    spec.donut?.sliceLabels !== "off" &&
    hasLabelRoom(slice) &&
    spec.labels?.segments?.visible !== false &&
    !seriesValuesHidden(spec, id) &&
    isLabelVisible(sliceLabelConfig(model, id)) &&
    sliceLabelText(model, slice) !== ""
  );
}

export function sliceLabelText(model: RenderModel, { series, value, share }: DonutSlice): string {
  const label = sliceLabelConfig(model, series.id);
  const { spec, categories } = model;
  if (!label.template && !label.format) return label.text || series.name;
  return labelText(label, {
    value: isPercentFormat(label.format) ? share : value,
    share,
    shareFormat: shareFormatOf(spec),
    seriesName: series.name,
    categoryName: categories[0] ?? "",
  });
}

export const donutSliceLabelFontSize = (model: RenderModel, seriesId: string) =>
  labelFontSize(sliceLabelConfig(model, seriesId).style);

export const sliceNameItemKey = (seriesId: string): LabelItemKey => `sliceNames:${seriesId}`;

export const isSliceNameInside = (spec: ChartSpec, seriesId: string) =>
  labelItem(spec, sliceNameItemKey(seriesId))?.position === "middle";

/** Names stand at their slices when they are not in a legend. */
export const sliceNameShown = (model: RenderModel, slice: DonutSlice) =>
  !donutSlices(model).isEmpty && hasLabelRoom(slice) && isSideSeriesLabel(model.spec, slice.series.id);

export const sliceNameFontSize = ({ spec }: RenderModel) => labelFontSize(spec.labels?.categories?.style);

const hasLabelRoom = ({ startAngle, endAngle }: DonutSlice) => endAngle - startAngle > MIN_LABELLED_SPAN;
