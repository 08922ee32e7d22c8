// Charts hold "12%" as 0.12. Agents send 12 as well as 0.12.

import { plainCopy } from "../../base/plainCopy";
import { isObjectLike } from "../../chartInput/inputChecks";
import type { Cell, ChartModel, ChartSpec, FormatValue, Table } from "../../kernel/model/chartModel";
import { labelFormatRole, labelKindFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { hasPointX } from "../../kernel/values/pointTable";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { followNotation } from "../../sheetGrid/chartTable/notationChange";
import { times } from "./figures";
import { matchNames, matchSeries } from "./matches";

/** The chart that was built from the sent figures, with its percentages as the stored one holds them. */
export function withHeldPercents<T extends ChartModel>(stored: ChartModel, built: T, sent: unknown): T {
  const arePoints = hasPointX(stored.table) && hasPointX(built.table);
  const table = arePoints
    ? pointsInFractions(stored, built.table)
    : cellsInFractions(stored, built.table, hasPercentSigns(sent));
  const spec = plainCopy(built.spec);
  followNotation(spec, built.table, table, NO_MOVES);
  return { ...built, table, spec };
}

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

/** Of each series, whether its figures print as percentages. */
export function printsPercents({ table, spec }: ChartModel): boolean[] {
  return table.series.map(({ id }, row) => {
    const typed = table.formats?.[row]?.find((format) => format?.magnitude);
    return isPercentFormat(typed ?? printedFormat(spec, id));
  });
}

/** The format in which labels show the cells of a series; none where they show shares. */
function printedFormat(spec: ChartSpec, id: string): FormatValue | undefined {
  const family = seriesShape(spec, id) === "line" ? "points" : "segments";
  return labelFormatRole(spec, family) === "share" ? undefined : labelKindFormat(spec, family, id);
}

/** What sent percentages are multiplied by where 0.12 prints as "12%": they may be 15 as well as 0.15. */
export function fractionFactor(before: Cell[], sent: Cell[]): number {
  const power = typicalPower(sent);
  // Beside 0.7%, 0.13 is rather 13% than 0.13%.
  return power - typicalPower(before) > (power > 0 ? 1 : 1.5) ? 0.01 : 1;
}

/** The median of the figures, as a decimal logarithm. */
function typicalPower(cells: Cell[]): number {
  const powers = cells.flatMap((cell) => (Number(cell) ? Math.log10(Math.abs(Number(cell))) : []));
  return powers.sort((a, b) => a - b)[powers.length >> 1] ?? 0;
}

/** Whether figures of a sent table are texts such as "12%", which leave no doubt. */
function hasPercentSigns(table: unknown): boolean {
  const values = isObjectLike(table) && Array.isArray(table.values) ? table.values.flat() : [];
  return values.some((cell) => typeof cell === "string" && cell.trim().endsWith("%"));
}

function cellsInFractions(stored: ChartModel, built: Table, areSigned: boolean): Table {
  const arePercents = percentCells(stored);
  const { rows } = matchSeries(stored.table, built.series);
  const columns = matchNames(stored.table.categories, built.categories);
  // New series look like the first, new categories like the last.
  const isPercent = (row: number, column: number) =>
    arePercents[rows[row] ?? 0]?.at(columns[column] ?? -1) ?? false;
  const before = stored.table.values.flatMap((cells, row) => cells.filter((_, i) => arePercents[row][i]));
  const sent = built.values.flatMap((cells, row) => cells.filter((_, i) => isPercent(row, i)));
  const factor = areSigned ? 0.01 : fractionFactor(before, sent);
  const values = built.values.map((cells, row) => {
    const scaled = times(cells, factor);
    return cells.map((cell, i) => (isPercent(row, i) ? scaled[i] : cell));
  });
  return { ...built, values };
}

/** Of each cell, whether it prints as a percentage. A number that was typed without "%" is none beside those with it. */
function percentCells(stored: ChartModel): boolean[][] {
  const { values, formats } = stored.table;
  return printsPercents(stored).map((isPercent, row) => {
    const isTyped = formats?.[row]?.some(isPercentFormat);
    return values[row].map((value, i) =>
      isTyped && Number(value) ? isPercentFormat(formats?.[row][i]) : isPercent,
    );
  });
}

function pointsInFractions({ table, spec: { axes, formats } }: ChartModel, built: Table): Table {
  const xs = ({ series }: Table) => series.flatMap(({ x }) => x ?? []);
  const isPercentY = [table.formats?.flat().find(Boolean), formats?.value].some(isPercentFormat);
  const factorX = isPercentFormat(axes?.x?.labels?.format) ? fractionFactor(xs(table), xs(built)) : 1;
  const factorY = isPercentY ? fractionFactor(table.values.flat(), built.values.flat()) : 1;
  return {
    ...built,
    series: built.series.map((each) => ({ ...each, ...(each.x && { x: times(each.x, factorX) }) })),
    values: built.values.map((cells) => times(cells, factorY)),
  };
}
