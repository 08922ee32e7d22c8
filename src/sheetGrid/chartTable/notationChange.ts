import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type ChartSpec,
  type ChartType,
  cellNumber,
  type FormatValue,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { isPercentFormat, largestOf } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { axisBreaksOn } from "../../kernel/values/axisBreakValues";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { MAGNITUDE_SUFFIXES } from "../typedCells";
import { unitOf } from "./blockNotation";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9];

/** How far, as a decimal logarithm, a figure may be from its old one, as it may be rounded or updated. */
const SAME_FIGURE = 0.1;

const TYPES: readonly ChartType[] = ["stackedBar", "clusteredBar", "line", "waterfall", "scatter", "bubble"];

/** Their axes count in shares, and so do labels in percent. */
export const TYPES_OF_SHARES: readonly ChartType[] = ["stackedBar100", "mekko", "donut"];

/**
 * Reference lines, axis breaks and the ends of the value axis are numbers of their own. Where the figures come in
 * another notation (92% as 92, thousands in full), these numbers change with them. Changes the spec in place, and
 * returns the previous table in the new notation.
 */
export function followNotation(spec: ChartSpec, previous: Table, table: Table, moves: TableMoves): Table {
  const showsShares = TYPES_OF_SHARES.includes(spec.type);
  if (!showsShares && !TYPES.includes(spec.type)) return previous;
  const factor = notationFactor(spec, previous, table, moves);
  const ofLines = notationFactor(spec, previous, table, moves, true);
  keepUnits(figureFormats(spec, true), ofLines, tableOnAxis(table, spec, "y2"));
  const formats = figureFormats(spec, false);
  const ofFigures = showsShares ? formats.filter((format) => !isPercentFormat(format)) : formats;
  keepUnits(ofFigures, factor, tableOnAxis(table, spec, "y"));
  if (factor === 1 || showsShares) return previous;
  const times = (value: number) => Number((value * factor).toPrecision(12));
  const axis = spec.axes?.y;
  if (axis?.min !== undefined) axis.min = times(axis.min);
  if (axis?.max !== undefined) axis.max = times(axis.max);
  if (axis?.ticks?.step) axis.ticks.step = times(axis.ticks.step);
  for (const each of spec.annotations ?? []) if (each.type === "refLine") each.y = times(each.y);
  for (const each of axisBreaksOn(spec)) {
    each.from = times(each.from);
    each.to = times(each.to);
  }
  const values = previous.values.map((cells, row) =>
    isSecondaryLineSeries(spec, moves.series(previous.series[row].id) ?? "")
      ? cells
      : cells.map((cell) => (typeof cell === "number" ? times(cell) : cell)),
  );
  return { ...previous, values };
}

/** Larger figures that weren't typed as percentages aren't meant as shares of 1. */
export const LARGEST_SHARE = 2;

/** Labels that scale their figures, or name a unit, go on showing "1.2M" and "12%" for them. */
function keepUnits(formats: readonly (FormatValue | undefined)[], factor: number, { values }: Table): void {
  const power = Math.round(Math.log10(factor));
  for (const format of power === 0 ? [] : formats) {
    if (typeof format !== "object" || format.suspended) continue;
    const { magnitude = 0, prefix = "", suffix = "" } = format;
    const scaled = magnitude + power;
    // From 5% to 500%, figures aren't in another notation.
    const mayBePercent =
      scaled === 0 || (scaled === -2 && largestOf(values.flat().map(cellNumber)) <= LARGEST_SHARE);
    const isPercent = magnitude < 0 || suffix.trim() === "%";
    const isScaled =
      magnitude > 0 || MAGNITUDE_SUFFIXES.has(suffix.trim()) || unitOf(`${prefix}1${suffix}`) !== undefined;
    // From cents to euros, "120.4k" becomes "1.2k".
    if (isPercent ? mayBePercent : isScaled && Math.abs(power) > 2)
      setOrRemove(format, "magnitude", scaled || undefined);
  }
}

/** Labels have a format, and the chart has one for values and one for totals. */
type FormattedPart = Partial<Record<"format" | "value" | "total", FormatValue>>;

/** The parts of the spec that say how the figures of a value axis are printed: all, those of a series, single ones. */
export function formattedParts(spec: ChartSpec, isSecond: boolean): FormattedPart[] {
  const { formats, labels, series = {}, points = {} } = spec;
  const isOnAxis = (seriesId: string) => isSecondaryLineSeries(spec, seriesId) === isSecond;
  // Beside a second axis, the values of lines are its figures.
  const line = Object.keys(series).find((id) => isSecondaryLineSeries(spec, id)) ?? "";
  const ofAll = [formats, labels?.segments, labels?.totals, ...Object.values(labels?.items ?? {})];
  return [
    spec.axes?.[isSecond ? "y2" : "y"]?.labels,
    ...(isSecond ? [] : ofAll),
    ...(isOnAxis(line) ? [labels?.points] : []),
    ...Object.entries(series).flatMap(([id, { values }]) => (isOnAxis(id) ? values : [])),
    ...Object.entries(points).flatMap(([key, { label }]) => (isOnAxis(pointKeySeriesId(key)) ? label : [])),
  ].filter((part) => part !== undefined);
}

export const figureFormats = (spec: ChartSpec, isSecond: boolean): (FormatValue | undefined)[] =>
  formattedParts(spec, isSecond).flatMap(({ format, value, total }) => [format, value, total]);

/** What most figures of a value axis are multiplied by in their new notation; 1 for other figures. */
export function notationFactor(
  spec: ChartSpec,
  previous: Table,
  table: Table,
  moves: TableMoves,
  isSecond = false,
): number {
  const rows = new Map(table.series.map(({ id }, row) => [id, row]));
  const changes = previous.series.flatMap(({ id }, oldRow) =>
    previous.values[oldRow].flatMap((cell, index) => {
      const key = moves.point(pointKey(id, index));
      if (key === undefined || isSecondaryLineSeries(spec, pointKeySeriesId(key)) !== isSecond) return [];
      const now = table.values[rows.get(pointKeySeriesId(key)) ?? -1]?.[pointKeyIndex(key)];
      return Number(cell) && Number(now) ? Math.log10(Math.abs(Number(now) / Number(cell))) : [];
    }),
  );
  const power = Math.round(changes.sort((a, b) => a - b)[changes.length >> 1]);
  const same = changes.filter((change) => Math.abs(change - power) < SAME_FIGURE);
  const areMost = same.length > 1 && 2 * same.length > changes.length;
  return areMost && NOTATIONS.includes(Math.abs(power)) ? 10 ** power : 1;
}
