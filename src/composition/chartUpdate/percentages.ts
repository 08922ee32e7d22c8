// Charts hold "12%" as 0.12. Agents are told 12, and send 12.

import { plainCopy } from "../../base/plainCopy";
import type { Fields } from "../../chartInput/inputChecks";
import type { ChartModel, ChartSpec, FormatValue, Table } from "../../kernel/model/chartModel";
import { labelFormatRole, labelKindFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { hasPointX } from "../../kernel/values/pointTable";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { followNotation } from "../../sheetGrid/chartTable/notationChange";
import { times } from "./figures";
import { matchNames, matchSeries } from "./matches";

/** The chart as agents are told of it. */
export function toldInPercent(stored: ChartModel): ChartModel {
  const arePercents = percentCells(stored);
  const table = hasPointX(stored.table)
    ? scaledPoints(stored, stored.table, 100)
    : scaledCells(stored.table, 100, (row, column) => arePercents[row][column]);
  return { ...stored, table };
}

/** The chart that was built from sent figures, with its percentages as the stored one holds them. */
export function withHeldPercents<T extends ChartModel>(stored: ChartModel, built: T): T {
  const arePoints = hasPointX(stored.table) && hasPointX(built.table);
  const table = arePoints ? scaledPoints(stored, built.table, 0.01) : heldCells(stored, built.table);
  const spec = plainCopy(built.spec);
  followNotation(spec, built.table, table, NO_MOVES);
  return { ...built, table, spec };
}

/** Whether target lines, bands and axis breaks are told in percent, as the figures beside them are. */
export function levelsInPercent(stored: ChartModel): boolean {
  return stored.spec.type !== "stackedBar100" && printsPercents(stored).every(Boolean);
}

export function scaledAnnotation(annotation: Fields, factor: number): Fields {
  const scaled = (value: unknown) =>
    typeof value === "number" ? Number((value * factor).toPrecision(12)) : value;
  return Object.fromEntries(Object.entries(annotation ?? {}).map(([name, value]) => [name, scaled(value)]));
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

function heldCells(stored: ChartModel, built: Table): Table {
  const arePercents = percentCells(stored);
  const { rows } = matchSeries(stored.table, built.series);
  const columns = matchNames(stored.table.categories, built.categories);
  // New series look like the first, new categories like the last.
  return scaledCells(
    built,
    0.01,
    (row, column) => arePercents[rows[row] ?? 0]?.at(columns[column] ?? -1) ?? false,
  );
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

function scaledCells(
  table: Table,
  factor: number,
  isPercent: (row: number, column: number) => boolean,
): Table {
  const values = table.values.map((cells, row) => {
    const scaled = times(cells, factor);
    return cells.map((cell, i) => (isPercent(row, i) ? scaled[i] : cell));
  });
  return { ...table, values };
}

function scaledPoints({ table, spec: { axes, formats } }: ChartModel, points: Table, factor: number): Table {
  const isPercentX = isPercentFormat(axes?.x?.labels?.format);
  const isPercentY = [table.formats?.flat().find(Boolean), formats?.value].some(isPercentFormat);
  return {
    ...points,
    series: points.series.map((each) => ({
      ...each,
      ...(each.x && isPercentX && { x: times(each.x, factor) }),
    })),
    values: isPercentY ? points.values.map((cells) => times(cells, factor)) : points.values,
  };
}
