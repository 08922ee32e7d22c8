// Charts hold "12%" as 0.12. Agents read "12%", and send 12 or "12%".

import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import type { ChartInputTable } from "../../chartInput/chartInputTypes";
import { seriesNames } from "../../chartInput/chartTableToInput";
import type { Fields } from "../../chartInput/inputChecks";
import type { ChartModel, ChartSpec, FormatValue, Table } from "../../kernel/model/chartModel";
import { labelFormatRole, labelKindFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, neededDecimals, PERCENT_FORMAT } from "../../kernel/model/numberFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { hasPointX } from "../../kernel/values/pointTable";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { followNotation } from "../../sheetGrid/chartTable/notationChange";
import { times } from "./figures";
import { matchNames, matchSeries } from "./matches";

/** The table that an agent reads, of the figures that the chart holds. */
export function toldTable(stored: ChartModel, held: ChartInputTable): ChartInputTable {
  // The figures of balls are percentages already.
  if (stored.spec.type === "harveyBall") return held;
  const arePercents = percentCells(stored);
  const isRing = stored.spec.type === "donut";
  const isPercent = (row: number, column: number) =>
    isRing ? arePercents[column]?.[row] : arePercents[row]?.[column];
  const values = held.values.map((cells, row) => {
    const inPercent = times(cells, 100);
    return cells.map((cell, i) =>
      typeof cell === "number" && isPercent(row, i) ? `${inPercent[i]}%` : cell,
    );
  });
  return { ...held, values };
}

/** A chart of points as an agent reads it. */
export function toldPoints(stored: ChartModel): ChartModel {
  return hasPointX(stored.table) ? { ...stored, table: scaledPoints(stored, stored.table, 100) } : stored;
}

/** The chart that was built from the figures in `sent`, with its percentages as the stored one holds them. */
export function withHeldPercents<T extends ChartModel>(stored: ChartModel, built: T, sent: unknown): T {
  if ([stored, built].every(({ spec }) => spec.type === "harveyBall")) return built;
  const arePoints = hasPointX(stored.table) && hasPointX(built.table);
  const table = arePoints ? scaledPoints(stored, built.table, 0.01) : heldCells(stored, built.table, sent);
  const spec = plainCopy(built.spec);
  followNotation(spec, built.table, table, NO_MOVES);
  return { ...built, table, spec };
}

/** Whether target lines, bands and axis breaks are told in percent, as the figures beside them are. */
export function levelsInPercent(stored: ChartModel): boolean {
  return stored.spec.type !== "stackedBar100" && printsPercents(stored).every(Boolean);
}

export function scaledAnnotation(annotation: Fields, factor: number): Fields {
  if (factor === 1) return annotation;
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

/** New cells of a chart with typed percentages get a format that says whether they are some, too. */
function heldCells(stored: ChartModel, built: Table, sent: unknown): Table {
  const arePercents = percentCells(stored);
  const { rows } = matchSeries(stored.table, built.series);
  const columns = matchNames(stored.table.categories, built.categories);
  const signed = signedCells(sent, built);
  const hasSigns = signed.flat().includes(true);
  const isPercent = (row: number, column: number) => {
    const from = arePercents[rows[row] ?? -1];
    const known = from?.[columns[column] ?? -1];
    if (known !== undefined) return known;
    const neighbours = from ?? arePercents.flat();
    return hasSigns && neighbours.includes(true) ? signed[row][column] : neighbours.every(Boolean);
  };
  const cells = built.values.map((values, row) => {
    const held = times(values, 0.01);
    return values.map((value, i) =>
      isPercent(row, i) ? { value: held[i], format: PERCENT_FORMAT } : { value, format: null },
    );
  });
  const areTyped = stored.table.formats?.flat().some(isPercentFormat);
  return {
    ...built,
    values: cells.map((row) => row.map(({ value }) => value)),
    ...(areTyped && { formats: cells.map((row) => row.map(({ format }) => format)) }),
  };
}

/** Of each cell, whether it was sent as a text such as "12%". */
function signedCells(sent: unknown, { series, categories }: Table): boolean[][] {
  const { categories: columns, values } = fieldsOf(sent);
  const itemAt = (list: unknown, index: number): unknown => (Array.isArray(list) ? list[index] : undefined);
  const names = seriesNames(sent);
  return series.map(({ name }) => {
    const row = itemAt(values, names.indexOf(name));
    return categories.map((category) => {
      const cell = itemAt(row, Array.isArray(columns) ? columns.map(String).indexOf(category) : -1);
      return typeof cell === "string" && cell.trim().endsWith("%");
    });
  });
}

/** Of each cell, whether it prints as a percentage. A number that was typed without "%" is none beside those with it. */
function percentCells(stored: ChartModel): boolean[][] {
  const { values, formats } = stored.table;
  return printsPercents(stored).map((isPercent, row) => {
    const isTyped = formats?.[row]?.some(isPercentFormat);
    return (values[row] ?? []).map((value, i) =>
      isTyped && Number(value) ? isPercentFormat(formats?.[row][i]) : isPercent,
    );
  });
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
