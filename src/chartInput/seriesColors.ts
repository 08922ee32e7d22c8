import type { ChartStyleRules } from "../deck/style/chartRules";
import { type ChartSpec, type ColorValue, pointKey, type Table } from "../kernel/model/chartModel";
import { colorInRound, resolveColor } from "../kernel/model/palette";
import { seriesShape } from "../kernel/model/seriesSettings";
import { patchPointSpec, patchSeriesSpec } from "../kernel/model/specOverrides";
import { OTHER_CATEGORY_PATTERN } from "../kernel/values/categories";
import { stackOrderIndexes } from "../kernel/values/stacks";
import { foldName } from "./carriedLooks";
import type { DataChartInput } from "./chartInputTypes";
import {
  categoryNames,
  highlightColors,
  isStyledType,
  mutedRamp,
  paletteOrder,
  remainderColor,
  singleColor,
} from "./chartStyleRules";

/** Changes the spec in place. Types that aren't named here keep the colours that they start with. */
export function applySeriesColors(
  spec: ChartSpec,
  table: Table,
  { line_series: lines = [] }: DataChartInput,
  rules: ChartStyleRules,
): void {
  const order = paletteOrder(rules);
  const takesOrder =
    isStyledType(spec.type, "paletteOrder") || (rules.isRanked && isStyledType(spec.type, "namedSeries"));
  if (table.series.length === 1 && isStyledType(spec.type, "oneColor")) {
    patchSeriesSpec(spec, table.series[0].id, { color: singleColor(rules) });
  } else if (order.length > 0 && takesOrder) {
    const isStack = rules.isRanked && isStyledType(spec.type, "stackOrder");
    // Companies colour a stack from the axis up.
    const stack = isStack ? stackOrderIndexes(spec, table.series.length).map((row) => table.series[row]) : [];
    const bars = stack.filter(({ name }) => !lines.includes(name));
    [...new Set([...bars, ...table.series])].forEach(({ id }, i) => {
      const slot = order[i % order.length];
      const repeated = colorInRound(resolveColor(slot, rules.series) ?? "", Math.floor(i / order.length));
      patchSeriesSpec(spec, id, { color: i < order.length ? slot : repeated });
    });
  }
}

/** Changes the spec in place, and returns notes on highlights that can't be seen. */
export function applyHighlight(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
): string[] {
  const { series = [], categories = [] } = input.highlight ?? {};
  if (series.length === 0 && categories.length === 0) return [];
  if (spec.type === "harveyBall") {
    return ["highlight has no effect on harveyBall charts: every ball is one fill percentage"];
  }
  if (rules.muteOthers === false) {
    return [
      "highlight not applied: this style's charts keep every series and bar in its own colour; carry the point with an annotation or the title",
    ];
  }
  // The table that was sent may name slices by its series, and the series of a bubble chart are its axes.
  if (spec.type === "donut" || spec.type === "bubble") {
    highlightPoints(spec, table, input, rules, [...series, ...categories]);
    return [];
  }
  if (series.length > 0) highlightSeries(spec, table, rules, series);
  if (categories.length === 0) return [];
  if (spec.type === "line" || spec.type === "scatter") {
    return ["category highlight has no effect on line and scatter charts; use highlight.series"];
  }
  highlightPoints(spec, table, input, rules, categories);
  return [];
}

function highlightSeries(spec: ChartSpec, table: Table, rules: ChartStyleRules, names: readonly string[]) {
  const bright = cycle(highlightColors(rules));
  const muted = cycle<ColorValue>(mutedRamp(rules).slice(0, 3));
  for (const { id, name } of table.series) {
    const isHighlighted = names.includes(name);
    if (!isHighlighted && OTHER_CATEGORY_PATTERN.test(name)) continue;
    patchSeriesSpec(spec, id, { color: isHighlighted ? bright() : muted() });
  }
}

function highlightPoints(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
  names: readonly string[],
) {
  const categories = categoryNames(table, input);
  if (!categories.some((category) => names.includes(category))) return;
  const bright = highlightColors(rules);
  const muted = mutedRamp(rules);
  const isNamed = (category: string) => names.includes(category);
  categories.forEach((category, i) => {
    // The legend names the series by their own colours.
    if (isNamed(category) && table.series.length > 1) return;
    const colors: readonly ColorValue[] = isNamed(category) ? bright : muted;
    // Only its colour tells which slice of a donut is which.
    const alike = categories.slice(0, i).filter((other) => isNamed(other) === isNamed(category));
    const first = spec.type === "donut" ? alike.length : 0;
    table.series.forEach(({ id }, row) => {
      patchPointSpec(spec, pointKey(id, i), { fill: colors[(first + row) % colors.length] });
    });
  });
}

/** Changes the spec in place: series or categories named "other" or "rest" get a muted colour. */
export function muteRemainder(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
): void {
  for (const { id, name } of table.series) {
    if (!OTHER_CATEGORY_PATTERN.test(name) || input.highlight?.series?.includes(name)) continue;
    patchSeriesSpec(spec, id, { color: remainderColor(rules) });
  }
}

/** Changes the spec in place: names that the company gave a colour have it in every chart. */
export function applyNamedColors(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
): void {
  const named = new Map(
    Object.entries(rules.namedColors ?? {}).map(([name, color]) => [foldName(name), color]),
  );
  const isMuting = rules.muteOthers !== false;
  if (named.size === 0) return;
  if (table.series.length > 1) {
    if (!isStyledType(spec.type, "namedSeries") || (isMuting && input.highlight?.series)) return;
    for (const { id, name } of table.series) {
      const isLine = seriesShape(spec, id) === "line";
      const color = named.get(foldName(name)) ?? (isLine ? similarName(named, foldName(name)) : undefined);
      if (color) patchSeriesSpec(spec, id, { color });
    }
    return;
  }
  if (!isStyledType(spec.type, "namedCategories") || (isMuting && input.highlight?.categories)) return;
  table.categories.forEach((category, i) => {
    const fill = named.get(foldName(category));
    if (fill) patchPointSpec(spec, pointKey(table.series[0].id, i), { fill });
  });
}

/** A line is often named after what it is a share of: "EBITDA margin" takes the colour of "EBITDA". */
function similarName(named: ReadonlyMap<string, string>, name: string): string | undefined {
  if (name.length < 4) return undefined;
  return [...named].find(
    ([other]) => other.length >= 4 && (other.includes(name) || name.includes(other)),
  )?.[1];
}

function cycle<T>(items: readonly T[]): () => T {
  let next = 0;
  return () => items[next++ % items.length];
}
