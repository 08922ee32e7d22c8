import { isRecord } from "../../base/fieldsOf";
import type { ChartInputData } from "../../chartInput/chartInputTypes";
import { seriesNames } from "../../chartInput/chartTableToInput";
import type { Fields } from "../../chartInput/inputChecks";
import { matchNames } from "./matches";

/** The chart's arguments with the names that a sent table gives to the series and categories they are about. */
export function withNewNames(args: Fields & ChartInputData, sent: unknown): Fields & ChartInputData {
  const { table, highlight, colors, line_series: lines } = args;
  if (!table || !isRecord(sent)) return args;
  const names = new Map<unknown, string>();
  const follow = (before: readonly string[], after: unknown) => {
    if (!Array.isArray(after)) return;
    const told = after.map(String);
    for (const [i, from] of matchNames(before, told).entries())
      if (from !== undefined) names.set(before[from], told[i]);
  };
  follow(table.categories, sent.categories);
  follow(
    table.series.map(({ name }) => name),
    seriesNames(sent),
  );
  const newName = (name: unknown) => names.get(name) ?? name;
  const newNames = (list: unknown) => (Array.isArray(list) ? list.map(newName) : list);
  return {
    ...args,
    ...(Array.isArray(lines) && { line_series: newNames(lines) }),
    ...(isRecord(highlight) && {
      highlight: Object.fromEntries(Object.entries(highlight).map(([kind, list]) => [kind, newNames(list)])),
    }),
    ...(isRecord(colors) && {
      colors: Object.fromEntries(Object.entries(colors).map(([name, color]) => [newName(name), color])),
    }),
  };
}
