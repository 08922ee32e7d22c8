import { fieldsOf, isRecord } from "../../base/fieldsOf";
import type { ChartInputData } from "../../chartInput/chartInputTypes";
import { seriesNames } from "../../chartInput/chartTableToInput";
import type { Fields } from "../../chartInput/inputChecks";
import { matchNames } from "./matches";

/** The chart's arguments with the names that an update gives to the series, categories and activities in them. */
export function withNewNames(args: Fields & ChartInputData, update: Fields): Fields & ChartInputData {
  const { table, gantt, highlight, colors, line_series: lines } = args;
  const names = new Map<unknown, string>();
  const follow = (before: readonly { name: string }[] | readonly string[] = [], after: unknown) => {
    if (!Array.isArray(after)) return;
    const known = before.map((each) => (typeof each === "string" ? each : each.name));
    const told = after.map(String);
    for (const [i, from] of matchNames(known, told).entries())
      if (from !== undefined) names.set(known[from], told[i]);
  };
  const { categories } = fieldsOf(update.table);
  const { activities } = fieldsOf(update.gantt);
  follow(table?.categories, categories);
  follow(table?.series, seriesNames(update.table));
  follow(gantt?.activities, Array.isArray(activities) && activities.map((each) => fieldsOf(each).name));

  const newName = <T>(name: T) => names.get(name) ?? name;
  const newNames = (list: unknown) => (Array.isArray(list) ? list.map(newName) : list);
  return {
    ...args,
    ...(gantt && {
      gantt: {
        ...gantt,
        activities: gantt.activities.map((each) => ({ ...each, name: newName(each.name) })),
      },
    }),
    ...(Array.isArray(lines) && { line_series: newNames(lines) }),
    ...(isRecord(highlight) && {
      highlight: Object.fromEntries(Object.entries(highlight).map(([kind, list]) => [kind, newNames(list)])),
    }),
    ...(isRecord(colors) && {
      colors: Object.fromEntries(Object.entries(colors).map(([name, color]) => [newName(name), color])),
    }),
  };
}
