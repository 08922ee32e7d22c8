// Tells which rows and columns of a table an agent has kept, moved, renamed and added: it sends only the new texts.

import { groupBy, maxBy } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import type { Line } from "../../deck/tableEdits";
import { NUMERIC_CELL_PATTERN } from "../../slides/render/tableElement";

type Rows = readonly (readonly unknown[])[];

/** The rows and columns of a table with these texts, with those of the former table whose looks they have. */
export function editedLines({ rows: former, cells }: TableElement, rows: Rows) {
  const lookAt = (row: number, column: number) => cells?.[`${row},${column}`] ?? {};
  const nameColumn = nameColumnOf(former);
  const down = [former, rows].map((all) => namesDown(all, nameColumn));
  const across = [former, rows].map(namesAcross);
  return {
    rows: linesOf(down, (row) => across[0].map((_, column) => lookAt(row, column))),
    columns: linesOf(across, (column) => down[0].map((_, row) => lookAt(row, column))),
  };
}

const nameIn = (texts: readonly unknown[]) => String(texts.find(Boolean) ?? "");
const wordsIn = (row: readonly unknown[]) =>
  row.map((text) => (NUMERIC_CELL_PATTERN.test(String(text)) ? "" : text));
const columnsOf = (rows: Rows) => Array.from({ length: tableColumnCount({ rows }) }, (_, column) => column);

/** Rows are told apart in the column with the most different words: the first one may only number or group them. */
function nameColumnOf([, ...body]: Rows): number {
  const words = body.map(wordsIn);
  const countIn = (column: number) => new Set(words.flatMap((row) => row[column] || [])).size;
  return maxBy(columnsOf(body), countIn) ?? 0;
}

const namesDown = (rows: Rows, nameColumn: number) =>
  rows.map((row) => nameIn([wordsIn(row)[nameColumn], ...wordsIn(row), row[0]]));
/** Under merged headings, the name of a column isn't in the first row. */
const namesAcross = (rows: Rows) => columnsOf(rows).map((column) => nameIn(rows.map((row) => row[column])));

/**
 * A new line looks like the nearest one without a cell that stands out, such as a red figure. If each has one, new lines
 * look like those between heading and total in turn.
 */
function linesOf([before, after]: string[][], looksOf: (line: number) => TableCell[]): Line[] {
  const looks = before.map((_, line) => looksOf(line));
  const standsOut = (look: TableCell, cell: number) =>
    Object.entries(look).some(
      ([name, value]) => looks.filter((other) => samePlain(Object(other[cell])[name], value)).length === 1,
    );
  const usual = [...before.keys()].slice(1).filter((line) => !looks[line].some(standsOut));
  const former = formerLines(before, after);
  return former.map((from, i) => {
    if (from !== undefined) return { from };
    const previous = former.slice(0, i).findLast(isKnown) ?? 0;
    const inTurn = Math.min(1 + ((i - 1) % Math.max(before.length - 2, 1)), before.length - 1);
    return { from: maxBy(usual, (line) => -Math.abs(line - previous)) ?? inTurn, isNew: true };
  });
}

type Former = readonly (number | undefined)[];
const isKnown = (line: number | undefined) => line !== undefined;

/**
 * The former index of each line. Headings stay the first, and lines are known by their names. A last one with a new name is
 * still the last, such as a total. Others were renamed if there is a new name in the place of each that is missing. Where
 * no name is known, lines are what stood in their place.
 */
function formerLines(before: string[], after: string[]): Former {
  const namesakes = groupBy([...before.keys()].slice(1), (line) => before[line]);
  const former = after.map((name, i) => (i > 0 && name ? namesakes.get(name)?.shift() : undefined));
  former[0] = 0;
  const last = before.length - 1;
  if (!former.includes(last)) former[after.length - 1] ??= last;

  const added = unknownLines(former);
  const missing = unknownLines(before.map((_, line) => (former.includes(line) ? line : undefined)));
  const places = [...missing].map(([previous, lines]) => ({ lines, now: added.get(previous) ?? [] }));
  const areRenamed = places.every(({ lines, now }) => lines.length === now.length);
  if (areRenamed || !former.slice(1, -1).some(isKnown))
    for (const { lines, now } of places) for (const [i, line] of now.entries()) former[line] = lines[i];
  return former;
}

/** By the known line before them. */
function unknownLines(former: Former): Map<number | undefined, number[]> {
  const unknown = [...former.keys()].filter((line) => former[line] === undefined);
  return groupBy(unknown, (line) => former.slice(0, line).findLast(isKnown));
}
