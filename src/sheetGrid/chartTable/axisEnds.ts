import { type AxisSpec, type ChartSpec, isNumericCell, type Table } from "../../kernel/model/chartModel";
import { isSecondaryLineSeries, seriesShape } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import { stackExtent } from "../../kernel/values/stacks";
import { niceStep } from "../../kernel/values/ticks";
import { computeWaterfall } from "../../kernel/values/waterfall";

type AxisName = "x" | "y" | "y2";
type Range = readonly [low: number, high: number];

/** So many times smaller than before, bars would lie flat at the bottom, far below the lines over them. */
const FLAT = 10;

/**
 * An end of an axis that held all figures moves when one lies beyond it, and keeps its distance. An end that cuts some
 * off was meant to. Both move with figures that all lie below them. Changes the spec in place.
 */
export function followAxisEnds(spec: ChartSpec, previous: Table, table: Table): void {
  const hasLinesApart = rangeOn("y2", table, spec) !== undefined;
  for (const name of ["x", "y", "y2"] as const) {
    const axis = spec.axes?.[name];
    const [before, now] = [previous, table].map((each) => rangeOn(name, each, spec));
    if (!axis || !before || !now) continue;
    const { min = -Infinity, max = Infinity } = axis;
    const keepsLow = before[0] >= min;
    const keepsHigh = before[1] <= max;
    const grows = keepsHigh && now[1] > max;
    const sinks = keepsLow && now[0] < min;
    const isFlat = hasLinesApart && !isRead(axis) && now[1] * FLAT <= before[1];
    const isBelow = now[1] < min;
    if (keepsLow && keepsHigh && now[0] >= 0 && now[1] > 0 && (isFlat || isBelow))
      Object.assign(axis, shrunkEnds(axis, before, now));
    else if (grows || sinks) Object.assign(axis, movedEnds(axis, before, now, { grows, sinks }));
  }
}

/** Ends in the same proportion to smaller figures, which are all positive. */
function shrunkEnds(axis: AxisSpec, before: Range, now: Range): Partial<AxisSpec> {
  const ends = scaledEnds(axis, before, now, now[1] / before[1]);
  if (!isRead(axis)) return ends;
  const { ticks } = axis;
  const [low, high] = [Math.max(0, ends.min ?? 0), ends.max ?? now[1]];
  const step = niceStep((high - low || high) / 4);
  const [first, last] = [Math.floor(low / step), Math.ceil(high / step)];
  return {
    min: exact(first * step),
    ...(ends.max !== undefined && { max: exact(last * step) }),
    ...(ticks?.count && { ticks: { ...ticks, count: last - first } }),
  };
}

/** The ends at their distances from the figures, times the scale. */
function scaledEnds({ min, max }: AxisSpec, before: Range, now: Range, scale: number): Partial<AxisSpec> {
  return {
    ...(min !== undefined && { min: exact(now[0] - (before[0] - min) * scale) }),
    ...(max !== undefined && { max: exact(now[1] + (max - before[1]) * scale) }),
  };
}

/** Otherwise, the ends only keep bars and lines apart. */
function isRead({ labels, ticks }: AxisSpec): boolean {
  return (labels !== undefined && labels.visible !== false) || Boolean(ticks?.count || ticks?.step);
}

function movedEnds(
  axis: AxisSpec,
  before: Range,
  now: Range,
  { grows, sinks }: { grows: boolean; sinks: boolean },
): Partial<AxisSpec> {
  if (!isRead(axis)) {
    const scale = (now[1] - now[0]) / (before[1] - before[0] || now[1] - now[0]);
    return scaledEnds(axis, before, now, scale);
  }
  const { min, max, ticks } = axis;
  const low = sinks ? now[0] : (min ?? now[0]);
  const high = grows ? now[1] : (max ?? now[1]);
  const count = ticks?.count ?? 5;
  const present = ticks?.step ?? (min !== undefined && max !== undefined ? (max - min) / count : 0);
  const isFine = present > 0 && (high - low) / present <= 2 * count;
  const step = isFine ? present : niceStep((high - low) / count);
  const ends = {
    ...(min !== undefined && { min: sinks ? exact(Math.floor(low / step) * step) : min }),
    ...(max !== undefined && { max: grows ? exact(Math.ceil(high / step) * step) : max }),
  };
  const steps = Math.round(((ends.max ?? high) - (ends.min ?? low)) / step);
  return { ...ends, ...(ticks?.count && { ticks: { ...ticks, count: steps } }) };
}

/** The figures that an axis has to hold; nothing for an axis without any, or one in percent. */
function rangeOn(name: AxisName, table: Table, spec: ChartSpec): Range | undefined {
  const figures = figuresOn(name, table, spec);
  return figures.length > 0
    ? [figures.reduce((a, b) => Math.min(a, b)), figures.reduce((a, b) => Math.max(a, b))]
    : undefined;
}

function figuresOn(name: AxisName, table: Table, spec: ChartSpec): number[] {
  const numbers = (cells: Table["values"][number] = []) => cells.filter(isNumericCell).map(Number);
  if (name === "x") return isScatterLike(spec.type) ? table.series.flatMap(({ x }) => numbers(x)) : [];
  const onSecond = (id: string) => isSecondaryLineSeries(spec, id);
  const rows = (passes: (id: string) => boolean) =>
    table.series.flatMap(({ id }, row) => (passes(id) ? numbers(table.values[row]) : []));
  if (name === "y2") return rows(onSecond);
  switch (spec.type) {
    case "waterfall": {
      const { top, bottom } = computeWaterfall(table, spec);
      return [0, ...top, ...bottom];
    }
    case "stackedBar":
      return [
        ...table.categories.flatMap((_, i) => stackExtent(table, spec, i)),
        ...rows((id) => seriesShape(spec, id) === "line" && !onSecond(id)),
      ];
    case "clusteredBar":
      return [0, ...rows((id) => !onSecond(id))];
    case "line":
    case "scatter":
    case "bubble":
      return rows((id) => !onSecond(id));
    default:
      return [];
  }
}

const exact = (value: number) => Number(value.toPrecision(12));
