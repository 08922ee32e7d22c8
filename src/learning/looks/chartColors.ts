// Which colours a company's charts use, and for what.

import { groupBy } from "../../base/lists";
import { type ChartModel, type ChartType, pointFillValue, pointKey } from "../../kernel/model/chartModel";
import { type Palette, resolveColor, seriesColor } from "../../kernel/model/palette";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { stackOrderIndexes } from "../../kernel/values/stacks";
import { meanOf, mostCommon, shareWhere } from "../statistics";
import { hexColor, isPaleGrey } from "./colorTraits";

interface PaintedSeries {
  name: string;
  /** Undefined unless it is "#rrggbb". */
  color: string | undefined;
  isLine: boolean;
}

interface Sighting {
  label: string;
  color: string;
  isSeries: boolean;
}

const STACKS: readonly ChartType[] = ["stackedBar", "stackedBar100", "mekko"];
const TRANSPARENT = /^rgba\(\s*0\s*,\s*0\s*,\s*0\s*,\s*0\s*\)$/;
const MOST_NAMED_COLORS = 16;
const GENERIC_LABEL = /^(?:\d*|(?:series?|category|kategori)\s*\d+)$/i;
/** Names that mean something else in every chart. */
const COMMON_NAME =
  /\d{3}|^(?:q[1-4]|h[12]|fy\d*|ytd|totals?|sum|others?|rest|average|avg|mean|median|all|yes|no|n\/a|na|actual|budget|forecast|plan|target|base|low|mid|high|new|old|growth|share|value|revenue|costs?|sales|profit)$/i;

/** Without the transparent series that only lift others off the axis. */
export function visibleSeries({ table, spec }: ChartModel, palette: Palette): PaintedSeries[] {
  return table.series.flatMap(({ id, name }) => {
    const color = seriesColor(spec, table, id, palette);
    if (TRANSPARENT.test(color ?? "")) return [];
    return { name, color: hexColor(color), isLine: seriesShape(spec, id) === "line" };
  });
}

/** The visible series in the order in which presentations colour them: a stack begins at the axis. Lines come last. */
function seriesInColorOrder(chart: ChartModel, palette: Palette): PaintedSeries[] {
  const { spec, table } = chart;
  if (!STACKS.includes(spec.type)) return visibleSeries(chart, palette);
  const series = stackOrderIndexes(spec, table.series.length).map((row) => table.series[row]);
  const upward = visibleSeries({ ...chart, table: { ...table, series } }, palette);
  return [...upward.filter(({ isLine }) => !isLine), ...upward.filter(({ isLine }) => isLine)];
}

/** The colours in the order in which charts take them up, and the grey of series that stay in the background. */
export function readSeriesColors(
  charts: readonly ChartModel[],
  palette: Palette,
): { colors: string[]; muted: string | undefined } {
  const isMuted = (color: string) => isPaleGrey(color, 0.6);
  const lists = charts.map((chart) => seriesInColorOrder(chart, palette).flatMap(({ color }) => color ?? []));
  const uses = lists.flatMap((list) =>
    [...new Set(list.filter((color) => !isMuted(color)))].map((color, position) => ({ color, position })),
  );
  const colors = [...groupBy(uses, ({ color }) => color)]
    .map(([color, seen]) => ({
      color,
      position: meanOf(seen.map(({ position }) => position)),
      count: seen.length,
    }))
    .sort((a, b) => a.position - b.position || b.count - a.count)
    .map(({ color }) => color);
  return { colors, muted: mostCommon(lists.flat().filter(isMuted)) };
}

/** The colours that always belong to the same name, such as that of a region or a competitor. */
export function readNamedColors(charts: readonly ChartModel[], palette: Palette): Record<string, string> {
  const sightings = charts
    .flatMap((chart) => sightingsOf(chart, palette))
    .filter(({ label }) => labelKey(label) !== "" && !GENERIC_LABEL.test(label));
  const named = [...groupBy(sightings, ({ label }) => labelKey(label)).values()].flatMap((seen) => {
    const [{ label, isSeries }] = seen;
    const usual = mostCommon(seen.map(({ color }) => color));
    const isTelling = seen.length >= 2 || (isSeries && label.length >= 4 && !COMMON_NAME.test(label));
    return usual && isTelling && shareWhere(seen, ({ color }) => color === usual) >= 0.7
      ? [[label, usual]]
      : [];
  });
  return Object.fromEntries(named.slice(0, MOST_NAMED_COLORS));
}

/** The letters and digits of a name in lower case, which all its spellings share. */
export function labelKey(label: string): string {
  return label.toLowerCase().replace(/[^\p{L}\p{N}]/gu, "");
}

/** The colour of charts with one series, and that of lines over bars. */
export function readSingleAndLineColors(
  charts: readonly ChartModel[],
  palette: Palette,
): { singleColor: string | undefined; lineColor: string | undefined } {
  const series = charts.map((chart) => seriesInColorOrder(chart, palette));
  const bars = series.map((list) => list.filter(({ isLine }) => !isLine));
  const firstColors = (lists: readonly PaintedSeries[][]) =>
    lists.map((list) => list.find(({ color }) => color && !isPaleGrey(color))?.color);
  return {
    singleColor:
      mostCommon(firstColors(bars.filter(({ length }) => length === 1))) ?? mostCommon(firstColors(bars)),
    lineColor: mostCommon(series.flat().map(({ isLine, color }) => (isLine ? color : undefined))),
  };
}

/** Whether the chart emphasises its subject in colour and greys the rest. */
export function mutesOthers({ spec }: ChartModel, palette: Palette): boolean {
  const series = Object.values(spec.series ?? {}).flatMap(
    ({ color }) => hexColor(resolveColor(color, palette)) ?? [],
  );
  const points = Object.values(spec.points ?? {}).flatMap(
    ({ fill }) => hexColor(resolveColor(fill, palette)) ?? [],
  );
  const greys = (colors: readonly string[]) => colors.filter((color) => isPaleGrey(color)).length;
  const hasColor = greys(series) + greys(points) < series.length + points.length;
  return hasColor && (greys(points) > 0 || greys(series) >= 2);
}

function sightingsOf(chart: ChartModel, palette: Palette): Sighting[] {
  const { series, categories } = chart.table;
  if (series.length > 1) {
    return visibleSeries(chart, palette).flatMap(({ name, color }) =>
      color ? { label: name.trim(), color, isSeries: true } : [],
    );
  }
  if (series.length === 0 || categories.length > 8) return [];
  return categories.flatMap((category, i) => {
    const color = hexColor(resolveColor(pointFillValue(chart.spec, pointKey(series[0].id, i)), palette));
    return color && !isPaleGrey(color) ? { label: category.trim(), color, isSeries: false } : [];
  });
}
