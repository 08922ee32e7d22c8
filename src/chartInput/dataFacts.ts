import { type ChartSpec, cellNumber, type Table } from "../kernel/model/chartModel";
import type { DataChartInput } from "./chartInputTypes";
import { isStyledType } from "./chartStyleRules";
import { patternText } from "./numberPatterns";

/** Sentences about the totals of a bar chart, so that a title needn't be computed from the data. */
export function totalsFacts(spec: ChartSpec, table: Table, input: DataChartInput, pattern: string): string[] {
  if (!isStyledType(spec.type, "totalsFacts")) return [];
  // A line over the bars is no part of their totals.
  const bars = table.series
    .map(({ name }, row) => ({ name, cells: table.values[row] ?? [] }))
    .filter(({ name }) => !input.line_series?.includes(name));
  const showsShares = spec.type === "stackedBar100" || input.unit === "%";
  const sumOf = (cells: Table["values"][number]) =>
    cells.reduce<number>((sum, cell) => sum + cellNumber(cell), 0);
  const totals = table.categories.map((_, i) => sumOf(bars.map(({ cells }) => cells[i])));
  const facts: string[] = [];
  if (!showsShares) {
    const texts = table.categories.map((category, i) => `${category} ${patternText(totals[i], pattern)}`);
    facts.push(`Totals: ${texts.join(", ")}`);
  }
  const whole = sumOf(totals);
  if (whole <= 0) return facts;
  const largest = (kind: string, names: readonly string[], sums: readonly number[]) => {
    const index = sums.indexOf(Math.max(...sums));
    const share = patternText((100 * sums[index]) / whole, "#,##%");
    facts.push(`Largest ${kind}: ${names[index]} (${share} of total)`);
  };
  if (bars.length > 1) {
    largest(
      "series",
      bars.map(({ name }) => name),
      bars.map(({ cells }) => sumOf(cells)),
    );
  }
  if (!showsShares) largest("category", table.categories, totals);
  return facts;
}
