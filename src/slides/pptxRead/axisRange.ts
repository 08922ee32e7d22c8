import type { ChartModel } from "../../kernel/model/chartModel";
import { type XmlNode, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { openFittedChartHost } from "../render/chartHost";
import { isReversedAxis } from "./chartAxes";
import { axisIds, findPlots, isRingPlot } from "./chartPlot";
import { chartNumber, chartValue, readCachedPoints } from "./chartValues";

export interface AxisRange {
  low: number;
  high: number;
  /** From one figure to the next. */
  step: number;
  /** The ends of what is shown, zero included. */
  values: { least: number; most: number };
}

/** The first value axis as PowerPoint draws it. Nothing for axes that don't count evenly upward, and for shares. */
export function writtenRange(area: XmlNode): AxisRange | undefined {
  const found = findValueAxis(area);
  if (!found) return undefined;
  const [min, max] = ["min", "max"].map((end) => chartNumber(found.axis, "scaling", end));
  return axisRange(found.values, { min, max, step: chartNumber(found.axis, "majorUnit") });
}

function findValueAxis(area: XmlNode): { axis: XmlElement; values: number[] } | undefined {
  const { main, all } = findPlots(area);
  if (!main || isRingPlot(main) || chartValue(main, "grouping") === "percentStacked") return undefined;
  const ids = axisIds(main);
  const axis = xmlChildren(area, "valAx").find((each) => ids.includes(chartValue(each, "axId") ?? ""));
  if (!axis || isReversedAxis(axis) || xmlChild(axis, "scaling", "logBase")) return undefined;
  const values = all
    .filter((plot) => axisIds(plot).every((id) => ids.includes(id)))
    .flatMap(reachedValues)
    .filter(Number.isFinite);
  return values.length > 0 ? { axis, values } : undefined;
}

/** Of stacks, both ends. */
function reachedValues(plot: XmlElement): number[] {
  const rows = xmlChildren(plot, "ser").map((series) =>
    readCachedPoints(xmlChild(series, "val")).map(Number.parseFloat),
  );
  if (chartValue(plot, "grouping") !== "stacked") return rows.flat();
  const sums = (counts: (value: number) => boolean) =>
    Array.from({ length: Math.max(0, ...rows.map(({ length }) => length)) }, (_, i) =>
      rows.reduce((sum, row) => (counts(row[i]) ? sum + row[i] : sum), 0),
    );
  return [...sums((value) => value > 0), ...sums((value) => value < 0)];
}

/** The room beyond the values, as a share of their range. */
const HEADROOM = 0.05;
/** Values that lie closer together than this share of the largest don't start at zero. */
const CLOSE_SHARE = 1 / 6;
const MOST_STEPS = 10;

/** PowerPoint chooses what isn't set. `withZero`: also for values that lie close together. */
export function axisRange(
  values: readonly number[],
  set: { min?: number; max?: number; step?: number; withZero?: boolean },
): AxisRange {
  const least = values.reduce((low, value) => Math.min(low, value), Number.POSITIVE_INFINITY);
  const most = values.reduce((high, value) => Math.max(high, value), Number.NEGATIVE_INFINITY);
  const isClose = !set.withZero && least > 0 && most > least && most - least < CLOSE_SHARE * most;
  const start = isClose ? least - (most - least) / 2 : Math.min(0, least);
  const reach = Math.max(0, most) - (isClose ? least : start);
  const low = set.min ?? (least < 0 ? least - HEADROOM * reach : start);
  const high = set.max ?? (most > 0 ? most + HEADROOM * reach : 0);
  const step = set.step || evenStep(low, high);
  return {
    low: set.min ?? Math.floor(low / step) * step,
    high: set.max ?? Math.ceil(high / step) * step,
    step,
    values: { least: Math.min(0, least), most: Math.max(0, most) },
  };
}

/** The smallest of 1, 2, 5, 10, 20 and so on that needs no more steps. */
function evenStep(low: number, high: number): number {
  const start = 10 ** Math.floor(Math.log10(Math.max(0, high - low) / MOST_STEPS || 1));
  const steps = [1, 2, 5, 10, 20].map((factor) => factor * start);
  return steps.find((step) => Math.ceil(high / step) - Math.floor(low / step) <= MOST_STEPS) ?? steps[4];
}

const SHARES: AxisRange = { low: 0, high: 100, step: 10, values: { least: 0, most: 100 } };

/**
 * An axis without a set step has as many figures here as find room, and in PowerPoint no more than eleven. Where these
 * find room, the chart gets PowerPoint's steps. Changes the spec in place.
 */
export function limitSteps(
  { table, spec }: ChartModel,
  area: XmlNode,
  frame: { w: number; h: number },
): void {
  const axis = spec.axes?.y;
  if (!axis || axis.ticks?.step) return;
  const isPercent = spec.type === "stackedBar100";
  const { values } = findValueAxis(area) ?? {};
  const range = isPercent
    ? SHARES
    : values && axisRange(values, { min: axis.min, max: axis.max, withZero: true });
  if (!range) return;
  const host = openFittedChartHost({ table, spec, ...frame }, { palette: [] });
  const drawn = host.chart.getRenderModel()?.yTicks ?? [];
  host.dispose();
  if (drawn.length < 2 || drawn[1] - drawn[0] > 1.01 * range.step) return;
  axis.ticks = { ...axis.ticks, step: range.step };
  // Beyond a figure near the end of its step, PowerPoint adds another one.
  const isWholeStep = (room: number) => room > 0.99 * range.step;
  if (isWholeStep(range.high - range.values.most)) axis.max ??= range.high;
  if (isWholeStep(range.values.least - range.low)) axis.min ??= range.low;
}
