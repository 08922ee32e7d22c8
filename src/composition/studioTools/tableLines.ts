// Tells which rows and columns of a table an agent has kept, moved, renamed and added: it sends only the new texts.

import { groupBy, maxBy, sumOf } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { type Line, looksIn } from "../../deck/tableEdits";
import { NUMERIC_CELL_PATTERN } from "../../slides/render/tableElement";

type Rows = readonly (readonly unknown[])[];

/** The rows and columns of a table with these texts, with those of the former table whose looks they have. */
export function editedLines(table: TableElement, rows: Rows) {
  const former = table.rows;
  const looks = looksIn(table);
  // The line below the whole table doesn't tell its last row from others.
  const lookAt = (row: number, column: number) => looks(row, column, false);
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
 * A new line looks like the most common one without a cell that stands out, such as a red figure. If each has one, new lines
 * look like those between heading and total in turn. The last line is a total if all its cells stand out.
 */
function linesOf([before, after]: string[][], looksOf: (line: number) => TableCell[]): Line[] {
  const [, ...body] = before.map((_, line) => ({ line, looks: looksOf(line) }));
  const standsOut = (look: TableCell, cell: number) =>
    Object.entries(look).some(
      ([name, value]) => body.filter(({ looks }) => samePlain(Object(looks[cell])[name], value)).length === 1,
    );
  const usual = body.filter(({ looks }) => !looks.some(standsOut));
  const common = maxBy(usual, ({ looks }) =>
    sumOf(looks.map((look, cell) => body.filter((other) => samePlain(other.looks[cell], look)).length)),
  );
  const former = formerLines(before, after, body.at(-1)?.looks.every(standsOut));
  return former.map((from, i) => {
    if (from !== undefined) return { from };
    const inTurn = Math.min(1 + ((i - 1) % Math.max(before.length - 2, 1)), before.length - 1);
    return { from: common?.line ?? inTurn, isNew: true };
  });
}

type Former = readonly (number | undefined)[];
const isKnown = (line: number | undefined) => line !== undefined;

/**
 * The former index of each line. Headings stay the first, totals the last, and lines are known by their names. Others were
 * renamed if there is a new name in the place of each that is missing. Where no name is known, lines are what stood in their
 * place.
 */
function formerLines(before: string[], after: string[], hasTotal = false): Former {
  const namesakes = groupBy([...before.keys()].slice(1), (line) => before[line]);
  const former = after.map((name, i) => (i > 0 && name ? namesakes.get(name)?.shift() : undefined));
  former[0] = 0;
  const last = before.length - 1;
  if (hasTotal && !former.includes(last)) former[after.length - 1] ??= last;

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
