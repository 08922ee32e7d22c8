import {
  type Cell,
  isNumericCell,
  type NumberFormat,
  pointKey,
  type Table,
  type TableSeries,
} from "../../kernel/model/chartModel";
import { neededDecimals } from "../../kernel/model/numberFormat";
import { cellOrEmpty } from "../../kernel/values/pointTable";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { firstKeys } from "../../sheetGrid/chartTable/tableKeys";
import { isSameFigure, shownDecimals, withDecimals } from "./figures";
import { keysOf, matchNames, matchSeries, type SeriesMatch } from "./matches";

interface Point {
  /** Row of its series. */
  row: number;
  index: number;
  /** The datasheet's key of the point. */
  key: number;
  /** The name by which an agent refers to it: its label, or else its x value. */
  name: string;
  label: string;
  x: Cell;
  y: Cell;
  size?: Cell;
  format: NumberFormat | null;
}

/**
 * New data for a scatter or bubble chart. An agent identifies scatter points by their series and x value. It
 * identifies bubbles by their names alone, so these stay in their series.
 */
export function withNewPoints(table: Table, built: Table, isBubble: boolean): SheetTable {
  const [old, now] = pointsOfBoth(table, built, isBubble);
  const sent = now
    .filter(({ y }) => isNumericCell(y))
    .map((point) => ({ ...point, key: old.length + point.key }));
  if (isBubble) {
    const points = inTheirSeries(merged(old, sent), old.length);
    return tableOf(table, matchSeries(table, table.series), points);
  }
  const match = matchSeries(table, built.series);
  const points = match.rows.flatMap((from, row) =>
    merged(
      old.filter((point) => point.row === from),
      sent.filter((point) => point.row === row),
    ).map((point) => ({ ...point, row })),
  );
  return tableOf(table, match, points);
}

/** The key of the stored point that matches a point of a built table. */
export function storedPointKey(table: Table, built: Table, isBubble: boolean, row: number, index: number) {
  const [stored, now] = pointsOfBoth(table, built, isBubble);
  const point = now.find((each) => each.row === row && each.index === index);
  const twin = stored.find((each) => each.name === point?.name && (isBubble || each.row === row));
  return twin && pointKey(table.series[twin.row].id, twin.index);
}

function pointsOfBoth(table: Table, built: Table, isBubble: boolean): [stored: Point[], built: Point[]] {
  const isNamed = isBubble || built.series.some(({ pointLabels }) => pointLabels?.some(Boolean));
  return [pointsOf(table, isNamed), pointsOf(built, isNamed)];
}

function pointsOf(table: Table, isNamed: boolean): Point[] {
  const keys = firstKeys(table).points ?? [];
  return table.series.flatMap(({ x, pointLabels, sizes }, row) =>
    (table.values[row] ?? []).map((y, i) => {
      const label = pointLabels?.[i] ?? "";
      const key = keys[row]?.[i] ?? i;
      const name = isNamed ? label || `Bubble ${key + 1}` : String(x?.[i] ?? "");
      return {
        row,
        index: i,
        key,
        name,
        label,
        x: cellOrEmpty(x?.[i]),
        y,
        ...(sizes && { size: cellOrEmpty(sizes[i]) }),
        format: table.formats?.[row]?.[i] ?? null,
      };
    }),
  );
}

/** The points that were sent. Those with unchanged values stay as stored. */
function merged(old: readonly Point[], sent: readonly Point[]): Point[] {
  const matches = matchNames(
    old.map(({ name }) => name),
    sent.map(({ name }) => name),
  );
  return sent.map((point, i) => {
    const stored = old[matches[i] ?? -1];
    if (!stored) return point;
    const { x, y, size = "" } = point;
    const { format } = stored;
    return {
      ...stored,
      x: isSameFigure(stored.x, x) ? stored.x : x,
      y: isSameFigure(stored.y, y) ? stored.y : y,
      ...(stored.size !== undefined && { size: isNumericCell(size) ? size : stored.size }),
      label: stored.name === point.name ? stored.label : point.label,
      format: format && withDecimals(format, Math.max(shownDecimals(format), neededDecimals([y]))),
    };
  });
}

/** A new bubble belongs to the series of the one before it. */
function inTheirSeries(points: readonly Point[], knownCount: number): Point[] {
  let row = 0;
  return points.map((point) => {
    if (point.key < knownCount) row = point.row;
    return { ...point, row };
  });
}

/** Points keep their order unless new ones come among them. */
function tableOf(stored: Table, { rows, series }: SeriesMatch, points: readonly Point[]): SheetTable {
  const knownCount = stored.values.flat().length;
  const lists = series.map((_, row) => {
    const own = points.filter((point) => point.row === row);
    return own.every(({ key }) => key < knownCount) ? own.sort((a, b) => a.key - b.key) : own;
  });
  return {
    ...stored,
    series: series.map(({ sizes: _, ...each }, row): TableSeries => {
      const sizes = lists[row].map(({ size }) => size ?? "");
      return {
        ...each,
        x: lists[row].map(({ x }) => x),
        pointLabels: lists[row].map(({ label }) => label),
        ...(sizes.some((size) => size !== "") && { sizes }),
      };
    }),
    values: lists.map((list) => list.map(({ y }) => y)),
    ...(stored.formats && { formats: lists.map((list) => list.map(({ format }) => format)) }),
    keys: {
      categories: [],
      series: keysOf(rows, stored.series.length),
      points: lists.map((list) => list.map(({ key }) => key)),
    },
  };
}
