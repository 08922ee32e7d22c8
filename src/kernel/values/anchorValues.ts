import {
  type Anchor,
  type AnchorAt,
  type Annotation,
  type CAGRAnno,
  type ChartSpec,
  cellNumber,
  type DeltaAnno,
  type Table,
  type TableSeries,
  takesAnnotations,
} from "../model/chartModel";
import { seriesShape } from "../model/seriesSettings";
import { categoryPercent, categoryTotal, hundredPercentBases, shareOf, stackSegments } from "./stacks";
import { computeWaterfall } from "./waterfall";

/** Where on the value axis an anchor sits. */
export function anchorLevel(table: Table, spec: ChartSpec, anchor: Anchor): number {
  const { seriesId, categoryIndex: i, at = "top" } = anchor;
  if (seriesId === undefined) return wholeCategoryLevel(table, spec, i, at);
  const row = table.series.findIndex((series) => series.id === seriesId);
  if (row < 0) return 0;
  const standsOnAxis = spec.type === "clusteredBar" || spec.type === "scatter";
  if (standsOnAxis || seriesShape(spec, seriesId) === "line") {
    return levelBetween(0, cellNumber(table.values[row]?.[i]), at);
  }
  if (spec.type === "waterfall") return waterfallBlockLevel(table, spec, row, i, at);
  const segments = stackSegments(table, spec, i);
  const segment = segments.find((candidate) => candidate.seriesId === seriesId) ?? segments.at(-1);
  return segment ? levelBetween(segment.bottom, segment.top, at) : 0;
}

/** The data value that an anchor stands for in the labels of deltas and growth rates. */
export function anchorValue(table: Table, spec: ChartSpec, anchor: Anchor): number {
  const { seriesId, categoryIndex: i, at = "top" } = anchor;
  if (isOnLine(spec, anchor)) return anchorLevel(table, spec, anchor);
  if (at === "top" && (spec.type === "stackedBar" || spec.type === "stackedBar100")) {
    return isCategory(table, i) ? categoryTotal(table, spec, i) : 0;
  }
  if (at !== "top" || spec.type !== "waterfall") return anchorLevel(table, spec, anchor);
  if (!isCategory(table, i)) return 0;
  const { start, end, isTotal } = computeWaterfall(table, spec);
  if (isTotal[i]) return end[i];
  const row = table.series.findIndex((series) => series.id === seriesId);
  return row < 0 ? end[i] - start[i] : cellNumber(table.values[row]?.[i]);
}

/**
 * The two values that the label of a delta or growth rate compares. A step of a waterfall is compared with other steps
 * by its size; with a column that stands on the axis it is compared by where it ends, as the drawing shows it. Of a 100 %
 * chart, the shares of a compared series are what its difference tells.
 */
export function comparedValues(
  table: Table,
  spec: ChartSpec,
  annotation: DeltaAnno | CAGRAnno,
): [number, number] {
  const { from, to, comparedSeriesId } = annotation;
  const row = table.series.findIndex(({ id }) => id === comparedSeriesId);
  if (row >= 0) {
    const valueAt = ({ categoryIndex: i }: Anchor) => {
      const value = cellNumber(table.values[row]?.[i]);
      const isShare =
        spec.type === "stackedBar100" && annotation.type === "delta" && annotation.mode === "abs";
      return isShare ? 100 * shareOf(value, hundredPercentBases(table, spec)[i]) : value;
    };
    return [valueAt(from), valueAt(to)];
  }
  const [i, j] = [from.categoryIndex, to.categoryIndex];
  if (spec.type === "waterfall" && isCategory(table, i) && isCategory(table, j)) {
    const { start, end, isTotal } = computeWaterfall(table, spec);
    const standsOnAxis = (column: number) => isTotal[column] || start[column] === 0;
    const comparesColumns = table.series.length === 1 || (!from.seriesId && !to.seriesId);
    // A total is that of all series, whichever of them the other end is on.
    if (isTotal[i] !== isTotal[j] || (comparesColumns && standsOnAxis(i) !== standsOnAxis(j)))
      return [end[i], end[j]];
  }
  return [anchorValue(table, spec, from), anchorValue(table, spec, to)];
}

/**
 * Whether an annotation is true of the chart. What another type has left behind stays stored, but isn't drawn: several
 * lines, or bars side by side, have no total to compare, and a stack has one for all its series.
 */
export function showsAnnotation(table: Table, spec: ChartSpec, annotation: Annotation): boolean {
  if (!takesAnnotations(spec)) return false;
  if (annotation.type !== "delta" && annotation.type !== "cagr") return true;
  const { from, to, comparedSeriesId } = annotation;
  if (spec.type === "stackedBar" || spec.type === "stackedBar100") {
    return from.categoryIndex !== to.categoryIndex || isOnLine(spec, from) || isOnLine(spec, to);
  }
  if (spec.type === "line") {
    const isNamed = [from, to].every(({ seriesId = comparedSeriesId }) => seriesId !== undefined);
    const ends = linesAt(table, spec, to);
    return isNamed || linesAt(table, spec, from).some((line) => ends.includes(line));
  }
  if (spec.type !== "clusteredBar") return true;
  const isOnOneBar = ({ seriesId = comparedSeriesId, categoryIndex }: Anchor) => {
    const hasBar = ({ id }: TableSeries, row: number) =>
      seriesShape(spec, id) !== "line" && cellNumber(table.values[row]?.[categoryIndex]) !== 0;
    return table.series.some(({ id }) => id === seriesId) || table.series.filter(hasBar).length < 2;
  };
  return isOnOneBar(from) && isOnOneBar(to);
}

/** The line that an anchor in a line chart names, otherwise those that are the highest there. */
export function linesAt(table: Table, spec: ChartSpec, anchor: Anchor): TableSeries[] {
  const level = drawnLevel(table, spec, anchor);
  return table.series.filter(({ id }, row) =>
    anchor.seriesId === undefined
      ? cellNumber(table.values[row]?.[anchor.categoryIndex]) === level
      : id === anchor.seriesId,
  );
}

/** Where an anchor is drawn, and what a level annotation measures. A cluster as a whole ends with its highest bar. */
export function drawnLevel(table: Table, spec: ChartSpec, anchor: Anchor): number {
  const isAcrossSeries =
    anchor.seriesId === undefined && ["clusteredBar", "line", "scatter"].includes(spec.type);
  return isAcrossSeries
    ? categoryLevelAt(table, spec, anchor.categoryIndex, anchor.at ?? "top")
    : anchorLevel(table, spec, anchor);
}

/** A line among bars has values of its own: it takes no part in the totals of the columns. */
export function isOnLine(spec: ChartSpec, { seriesId }: Pick<Anchor, "seriesId">): boolean {
  return seriesId !== undefined && seriesShape(spec, seriesId) === "line";
}

/** A level of all series of a category together, which in clustered bars reaches from the axis. */
function categoryLevelAt(table: Table, spec: ChartSpec, categoryIndex: number, at: AnchorAt): number {
  const values = table.series.map((_, row) => cellNumber(table.values[row]?.[categoryIndex]));
  if (values.length === 0 || spec.type === "clusteredBar") values.push(0);
  // Bars of losses hang from the axis, and end below it.
  if (spec.type === "clusteredBar" && at === "top" && Math.max(...values) === 0) return Math.min(...values);
  return levelBetween(Math.min(...values), Math.max(...values), at);
}

function wholeCategoryLevel(table: Table, spec: ChartSpec, i: number, at: AnchorAt): number {
  switch (spec.type) {
    case "waterfall": {
      if (!isCategory(table, i)) return 0;
      const steps = computeWaterfall(table, spec);
      if (at === "start" || at === "end") return steps[at][i];
      return levelBetween(steps.bottom[i], steps.top[i], at);
    }
    case "line":
    case "scatter":
      return categoryLevelAt(table, spec, i, at);
    case "stackedBar100":
      return levelBetween(0, categoryPercent(table, spec, i), at);
    default:
      return levelBetween(0, categoryTotal(table, spec, i), at);
  }
}

/** "start" and "end" follow the direction of the step: a falling one starts at its upper edge. */
function waterfallBlockLevel(table: Table, spec: ChartSpec, row: number, i: number, at: AnchorAt): number {
  if (!isCategory(table, i)) return 0;
  const { assistBySeries, mainBySeries, isTotal } = computeWaterfall(table, spec);
  const low = assistBySeries[row][i];
  const high = low + mainBySeries[row][i];
  if (isTotal[i] && at === "start") return 0;
  if (isTotal[i] && at === "end") return high === 0 ? low : high;
  const falls = cellNumber(table.values[row]?.[i]) < 0;
  if (at === "start") return falls ? high : low;
  if (at === "end") return falls ? low : high;
  return levelBetween(low, high, at);
}

function levelBetween(bottom: number, top: number, at: AnchorAt): number {
  if (at === "bottom" || at === "start") return bottom;
  return at === "middle" ? (bottom + top) / 2 : top;
}

function isCategory(table: Table, index: number): boolean {
  return index in table.categories;
}
