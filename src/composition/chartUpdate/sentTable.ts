import { fieldsOf, listOf } from "../../base/fieldsOf";
import { samePlain } from "../../base/plainCopy";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import type { ChartInput, ChartInputTable } from "../../chartInput/chartInputTypes";
import { tableWithIds } from "../../chartInput/customChart";
import type { Fields } from "../../chartInput/inputChecks";
import { mergeChartArgs, modelToChartArgs } from "../../chartInput/modelToChartArgs";
import { coerceNumberCell } from "../../chartInput/parseTable";
import { sortCategoriesByValue } from "../../chartInput/valueSort";
import type { ChartModel } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { seriesToDonutTable } from "../../kernel/values/donutTable";
import { hasPointX } from "../../kernel/values/pointTable";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { figureWithUnit } from "../../sheetGrid/units";
import { withNewPlan } from "./newPlan";
import { toldTable } from "./presentInput";
import { typedPoints } from "./typedPoints";
import { typedTable } from "./typedTable";

type Build = (input: ChartInput) => ChartModel;

/** The chart's table with the data that was sent, or sorted. `former` is what the chart was made from. */
export function sentTable(stored: ChartModel, given: Fields, build: Build, former?: Fields): SheetTable {
  const charted = modelToChartArgs(stored, former);
  // Who only sorts means the figures as they were told.
  const update = charted.table ? { table: toldTable(stored, former), ...given } : given;
  const merged = mergeChartArgs(charted, withNumbers(update));
  const inputOf = ({ chart_type, table, gantt, records, vega_lite, sort }: Fields) =>
    parseCreateChartInput(withoutUnset({ chart_type, table, gantt, records, vega_lite, sort }), charted);
  // New figures are sorted again. A chart in any other order has it from its user.
  const usual = former ? former.sort : "none";
  const isSorted = samePlain(build(inputOf({ ...charted, sort: usual })).table.values, stored.table.values);
  // The same names in another order are sent for the order.
  const [old, now] = [charted, merged].map(({ table }) => listOf(fieldsOf(table).categories).map(String));
  const isReordered = !samePlain(old, now) && samePlain(old.toSorted(), now.toSorted());
  const input = inputOf({ ...merged, sort: update.sort ?? (isSorted && !isReordered ? usual : "none") });
  if (input.chart_type === "custom") return build(input).table;
  if (input.chart_type === "gantt") return withNewPlan(stored, build(input));
  if (hasPointX(stored.table)) return typedPoints(stored, build(input));
  const { table: sorted } = sortCategoriesByValue(input);
  const table = tableWithIds({ table: withTexts(sorted, update.table) });
  return typedTable(stored, stored.spec.type === "donut" ? seriesToDonutTable(table) : table);
}

/** Texts such as "€1.2M" as numbers, for checks that only know these. */
function withNumbers(update: Fields): Fields {
  const { values, ...table } = fieldsOf(update.table);
  const number = (cell: unknown): unknown =>
    Array.isArray(cell) ? cell.map(number) : (coerceNumberCell(cell) ?? figureWithUnit(cell)?.count ?? cell);
  return Array.isArray(values) ? { ...update, table: { ...table, values: number(values) } } : update;
}

/** The checked table with its cells as they were sent, where that was a text. */
function withTexts(table: ChartInputTable, sent: unknown): ChartInputTable {
  const { categories, values } = fieldsOf(sent);
  const columns = listOf(categories).map(String);
  // Rows may hold categories, too.
  const rows = listOf(values).length === table.series.length ? listOf(values) : [];
  const cells = table.values.map((row, r) => {
    const texts = listOf(rows[r]);
    return row.map((cell, c) => {
      const name = table.categories[c];
      const text = texts[columns[c] === name ? c : columns.indexOf(name)];
      return typeof text === "string" && typeof cell === "number" ? text : cell === "total" ? "e" : cell;
    });
  });
  return { ...table, values: cells };
}
