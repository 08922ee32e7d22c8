// Tells which rows and columns of a table an agent has kept, moved, renamed and added: it sends only the new texts. A former
// line is recognised by all of its texts, or else by its name. A new one looks like most of the others.

import { groupBy, maxBy, sumOf } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { type Line, looksIn } from "../../deck/tableEdits";
import { NUMERIC_CELL_PATTERN } from "../../slides/render/tableElement";

type Rows = readonly (readonly unknown[])[];

/** What a row or column is recognised by. */
interface LineTraits {
  /** All its texts in one; empty if it has none. */
  texts: string;
  name: string;
  /** The heading of a section has no text beside it. */
  isHeading: boolean;
}

/** The rows and columns of a table with these texts, with those of the former table whose looks they have. */
export function editedLines(table: TableElement, rows: Rows) {
  const looks = looksIn(table);
  // The border below the whole table doesn't tell its last row from others.
  const lookAt = (row: number, column: number) => looks(row, column, false);
  const nameColumn = nameColumnOf(table.rows);
  const down = [table.rows, rows].map((all) => all.map((row) => traitsOf(row, namesIn(row, nameColumn))));
  const across = [table.rows, rows].map((all) =>
    // Under merged headings, the name of a column isn't in the first row.
    columnsOf(all).map((column) => traitsOf(all.map((row) => row[column]))),
  );
  return {
    rows: linesOf(down, (row) => across[0].map((_, column) => lookAt(row, column))),
    columns: linesOf(across, (column) => down[0].map((_, row) => lookAt(row, column))),
  };
}

/** The first of the names that isn't empty counts. */
function traitsOf(texts: readonly unknown[], names = texts): LineTraits {
  const count = texts.filter(Boolean).length;
  const name = String(names.find(Boolean) ?? "");
  return { texts: count > 0 ? JSON.stringify(texts) : "", name, isHeading: count === 1 };
}

const columnsOf = (rows: Rows) => Array.from({ length: tableColumnCount({ rows }) }, (_, column) => column);
const wordIn = (text: unknown) => (NUMERIC_CELL_PATTERN.test(String(text)) ? "" : text);

/**
 * Rows are named in the column with the most different words: the first one may only number or group them. Undefined if
 * these are few, like "yes" and "no" beside years.
 */
function nameColumnOf([, ...body]: Rows): number | undefined {
  const countIn = (column: number) => new Set(body.flatMap((row) => wordIn(row[column]) || [])).size;
  const column = maxBy(columnsOf(body), countIn) ?? 0;
  return countIn(column) > body.length / 2 ? column : undefined;
}

const namesIn = (row: readonly unknown[], nameColumn?: number) =>
  nameColumn === undefined ? row : [wordIn(row[nameColumn]), ...row.map(wordIn), row[0]];

/**
 * A new line looks like the most common one without a cell that stands out, such as a red figure: a heading like other
 * headings. If each has one, new lines look like those between heading and total in turn. The last line is a total if all
 * its cells stand out.
 */
function linesOf([before, after]: LineTraits[][], looksOf: (line: number) => TableCell[]): Line[] {
  const [, ...body] = before.map((_, line) => ({ line, looks: looksOf(line) }));
  const standsOut = (look: TableCell, cell: number) =>
    Object.entries(look).some(
      ([name, value]) => body.filter(({ looks }) => samePlain(Object(looks[cell])[name], value)).length === 1,
    );
  const usual = body.filter(({ looks }) => !looks.some(standsOut));
  const mostCommon = (lines: typeof usual) =>
    maxBy(lines, ({ looks }) =>
      sumOf(looks.map((look, cell) => body.filter((other) => samePlain(other.looks[cell], look)).length)),
    );
  const former = formerLines(before, after, body.at(-1)?.looks.every(standsOut));
  return former.map((from, i) => {
    if (from !== undefined) return { from };
    // A line with one text is the heading of the row below it, also with a second new heading between them. At the end, or
    // above the heading of a former section, it is yet to be filled in.
    const below = after.find((line, next) => next > i && (isKnown(former[next]) || !line.isHeading));
    const isHeading = after[i].isHeading && below?.isHeading === false;
    const ofItsKind = usual.filter(({ line }) => before[line].isHeading === isHeading);
    const inTurn = Math.min(1 + ((i - 1) % Math.max(before.length - 2, 1)), before.length - 1);
    return { from: (mostCommon(ofItsKind) ?? mostCommon(usual))?.line ?? inTurn, isNew: true };
  });
}

type Former = readonly (number | undefined)[];
const isKnown = (line: number | undefined) => line !== undefined;

/**
 * The former index of each line. Headings stay the first, totals the last, and lines are known by their texts or names. Others
 * were renamed if there is a new name in the place of each that is missing. Where no name is known, lines are what stood in
 * their place.
 */
function formerLines(before: LineTraits[], after: LineTraits[], hasTotal = false): Former {
  const former: (number | undefined)[] = after.map((_, i) => (i === 0 ? 0 : undefined));
  for (const key of ["texts", "name"] as const)
    for (const [i, line] of after.entries()) {
      if (former[i] !== undefined || !line[key]) continue;
      const alike = [...before.keys()].filter(
        (each) => before[each][key] === line[key] && !former.includes(each),
      );
      // Each section may have a line of this name: the next one is meant.
      const previous = former.slice(0, i).findLast(isKnown) ?? 0;
      former[i] = alike.find((each) => each > previous) ?? alike.at(-1);
    }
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
