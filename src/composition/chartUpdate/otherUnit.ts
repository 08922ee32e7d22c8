import { plainCopy } from "../../base/plainCopy";
import type { ChartModel } from "../../kernel/model/chartModel";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { hasPointX } from "../../kernel/values/pointTable";
import { printsPercents } from "./percentages";

/** A chart of percentages, ready for figures in the unit that an agent sends with them: 15.2 ‰ is neither 15.2% nor 0.152. */
export function withoutPercents(stored: ChartModel, unit: unknown): ChartModel {
  if (typeof unit !== "string" || /^$|%|percent/i.test(unit) || hasPointX(stored.table)) return stored;
  if (!printsPercents(stored).every(Boolean)) return stored;
  const { table, spec } = plainCopy(stored);
  const decimals = neededDecimals(table.values.flat());
  table.formats = table.values.map((cells) => cells.map(() => ({ decimals })));
  const { formats, labels, axes, series = {} } = spec;
  const families = [labels?.segments, labels?.points, labels?.totals, axes?.y?.labels];
  for (const owner of [...families, ...Object.values(series).map(({ values }) => values)]) {
    if (isPercentFormat(owner?.format)) delete owner?.format;
  }
  for (const name of ["value", "total"] as const)
    if (isPercentFormat(formats?.[name])) delete formats?.[name];
  return { table, spec };
}
