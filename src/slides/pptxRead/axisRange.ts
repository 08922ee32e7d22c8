import { type XmlNode, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { isReversedAxis } from "./chartAxes";
import { axisIds, findPlots, isRingPlot } from "./chartPlot";
import { chartNumber, chartValue, readCachedPoints } from "./chartValues";

export interface AxisRange {
  low: number;
  high: number;
}

/** The ends of the first value axis in PowerPoint. Nothing for axes that don't count evenly upward, and for shares. */
export function writtenRange(area: XmlNode): AxisRange | undefined {
  const { main, all } = findPlots(area);
  if (!main || isRingPlot(main) || chartValue(main, "grouping") === "percentStacked") return undefined;
  const ids = axisIds(main);
  const axis = xmlChildren(area, "valAx").find((each) => ids.includes(chartValue(each, "axId") ?? ""));
  if (!axis || isReversedAxis(axis) || xmlChild(axis, "scaling", "logBase")) return undefined;
  const values = all
    .filter((plot) => axisIds(plot).every((id) => ids.includes(id)))
    .flatMap(reachedValues)
    .filter(Number.isFinite);
  if (values.length === 0) return undefined;
  const automatic = automaticRange(values, chartNumber(axis, "majorUnit"));
  return {
    low: chartNumber(axis, "scaling", "min") ?? automatic.low,
    high: chartNumber(axis, "scaling", "max") ?? automatic.high,
  };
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

export function automaticRange(values: readonly number[], step?: number): AxisRange {
  const least = values.reduce((low, value) => Math.min(low, value), Number.POSITIVE_INFINITY);
  const most = values.reduce((high, value) => Math.max(high, value), Number.NEGATIVE_INFINITY);
  const isClose = least > 0 && most > least && most - least < CLOSE_SHARE * most;
  const start = isClose ? least - (most - least) / 2 : Math.min(0, least);
  const reach = Math.max(0, most) - (isClose ? least : start);
  const low = least < 0 ? least - HEADROOM * reach : start;
  const high = most > 0 ? most + HEADROOM * reach : 0;
  const unit = step || evenStep(low, high);
  return { low: Math.floor(low / unit) * unit, high: Math.ceil(high / unit) * unit };
}

/** The smallest of 1, 2, 5, 10, 20 and so on that needs no more steps. */
function evenStep(low: number, high: number): number {
  const start = 10 ** Math.floor(Math.log10((high - low) / MOST_STEPS || 1));
  const steps = [1, 2, 5, 10, 20].map((factor) => factor * start);
  return steps.find((step) => Math.ceil(high / step) - Math.floor(low / step) <= MOST_STEPS) ?? steps[4];
}
