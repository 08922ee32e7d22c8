import {
  type AxisName,
  type AxisSpec,
  type ChartSpec,
  isHorizontalSpec,
  type NumberFormat,
  secondaryAxisSpec,
  type Table,
} from "../../kernel/model/chartModel";
import { resolveNumberFormat } from "../../kernel/model/inheritedFormat";
import {
  formatNumber,
  isPercentFormat,
  NO_FORMAT_DECIMALS,
  roundFigure,
} from "../../kernel/model/numberFormat";
import { hasSecondaryAxis, seriesAxisIndex } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import { DEFAULT_FONT_SIZE } from "../textDefaults";
import { formatTickNumber } from "./numericTicks";
import type { RenderModel } from "./renderModel";

/** Length of a tick mark. */
export const TICK_SIZE_PX = 6;
/** Distance from the tick marks of a value axis to its labels. */
export const TICK_LABEL_PADDING_PX = 8;

export type ValueAxisName = Exclude<AxisName, "x">;

/** True for an axis drawn beside the plot; the others lie under or over it. */
export function isSideAxis(spec: ChartSpec, axis: AxisName): boolean {
  return (axis === "x") === isHorizontalSpec(spec);
}

/**
 * The settings a value axis is drawn with. The second one takes missing parts from the first, and exists only where a
 * series uses it.
 */
export function drawnAxisSpec(
  { spec, yRightDomain }: RenderModel,
  axis: ValueAxisName,
): AxisSpec | undefined {
  if (axis === "y") return spec.axes?.y;
  return yRightDomain && secondaryAxisSpec(spec.axes);
}

export const axisLineVisible = (axis: AxisSpec | undefined) => isPartVisible(axis?.line);
export const axisTicksVisible = (axis: AxisSpec | undefined) => isPartVisible(axis?.ticks);
export const axisLabelsVisible = (axis: AxisSpec | undefined) => isPartVisible(axis?.labels);
export const axisGridVisible = (axis: AxisSpec | undefined) => axis?.grid?.visible === true;
export const axisHasVisibleParts = (axis: AxisSpec | undefined) =>
  axisLineVisible(axis) || axisTicksVisible(axis) || axisLabelsVisible(axis);

export const axisLabelFontSize = (axis: AxisSpec | undefined) =>
  axis?.labels?.style?.fontSize || DEFAULT_FONT_SIZE;

/** Room that the tick marks take between axis and labels. */
export const tickLengthPx = (axis: AxisSpec | undefined) => (axisTicksVisible(axis) ? TICK_SIZE_PX : 0);

/** The figures that are drawn along a value axis. */
export function tableOnAxis(table: Table, spec: ChartSpec, axis: ValueAxisName): Table {
  if (!hasSecondaryAxis(table, spec)) return table;
  const index = axis === "y2" ? 1 : 0;
  const isOnAxis = (_: unknown, row: number) => seriesAxisIndex(table, spec, table.series[row].id) === index;
  return {
    ...table,
    series: table.series.filter(isOnAxis),
    values: table.values.filter(isOnAxis),
    formats: table.formats?.filter(isOnAxis),
  };
}

/**
 * The number format of a value axis. Charts in percent have percents as values, not shares. A second axis without a
 * format of its own counts in percent where its figures do.
 */
export function valueAxisFormat(
  table: Table,
  spec: ChartSpec,
  axis: ValueAxisName,
): NumberFormat | undefined {
  const stored = spec.axes?.[axis]?.labels?.format;
  const figures = tableOnAxis(table, spec, axis);
  if (!stored && axis === "y2") {
    const typed = resolveNumberFormat("sheet", figures);
    return isPercentFormat(typed) ? { ...typed, decimals: undefined } : undefined;
  }
  const resolved = resolveNumberFormat(stored, figures);
  // The decimals of the cells say nothing about the steps of the axis.
  const format = resolved && stored === "sheet" ? { ...resolved, decimals: undefined } : resolved;
  if (spec.type !== "stackedBar100" || axis !== "y") return format;
  if (isPercentFormat(format)) return { ...format, magnitude: 0 };
  // The unit of the cells is that of amounts.
  return stored === "sheet" ? { suffix: "%" } : format;
}

/** How a value axis with these ticks writes them. */
export function valueTickWriter(
  table: Table,
  spec: ChartSpec,
  axis: ValueAxisName,
  ticks: readonly number[],
): (tick: number) => string {
  const format = valueAxisFormat(table, spec, axis);
  if (format) return formattedTickWriter(format, ticks);
  if (!isScatterLike(spec.type) && areDistinct(ticks, compactNumber)) return compactNumber;
  const decimals = Math.max(0, ...ticks.map(shownDecimals));
  return (tick) => formatTickNumber(tick, decimals);
}

/** Ticks have the format's decimals, and more where they need them. */
export function formattedTickWriter(
  format: NumberFormat,
  ticks: readonly number[],
): (tick: number) => string {
  const shown = { ...format, decimals: tickDecimals(ticks, format) };
  return (tick) => formatNumber(tick, shown, { forceZero: true });
}

const areDistinct = (ticks: readonly number[], write: (tick: number) => string) =>
  new Set(ticks.map(write)).size === ticks.length;

/** The fewest decimals, from the format's own on, with which each tick reads true beside its neighbours. */
function tickDecimals(ticks: readonly number[], { decimals = 0, magnitude = 0 }: NumberFormat): number {
  const values = [...new Set(ticks)].map((tick) => tick / 10 ** magnitude).sort((a, b) => a - b);
  const gaps = values.map((value, i) =>
    Math.min(value - (values[i - 1] ?? -Infinity), (values[i + 1] ?? Infinity) - value),
  );
  let needed = decimals;
  const isOff = (value: number, i: number) => Math.abs(roundFigure(value, needed) - value) > gaps[i] / 10;
  while (needed < NO_FORMAT_DECIMALS && values.some(isOff)) needed++;
  return needed;
}

/** 2500 is "2.5k", 1250000 is "1.25M". */
export function compactNumber(value: number): string {
  const magnitude = Math.abs(value);
  if (magnitude >= 1_000_000_000) return `${roundFigure(value / 1_000_000_000, 2)}B`;
  if (magnitude >= 1_000_000) return `${roundFigure(value / 1_000_000, 2)}M`;
  if (magnitude >= 1000) return `${roundFigure(value / 1000, 2)}k`;
  return String(value);
}

function isPartVisible(part: { visible?: boolean } | undefined): boolean {
  return part !== undefined && part.visible !== false;
}

function shownDecimals(value: number): number {
  return String(Number(value.toFixed(10))).split(".")[1]?.length ?? 0;
}
