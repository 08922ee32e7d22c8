// The looks of a table by what they belong to: its header and total, its stripes, a row, a column or a single cell.
import type { Random } from "../../gallery/sweep/random";
import type { TableCell, TableElement } from "../../src/deck/model/schemas";
import { table } from "../../src/testing/slideElements";
import type { Line } from "./changes";

interface Looks {
  kinds: string[];
  rows: string[];
  columns: string[];
  /** Whether the colours of statuses stand on words. */
  hasWords: boolean;
  isImported: boolean;
  isFramed: boolean;
  total?: TableCell;
  /** The names of rows that are headings of those below them. */
  headings: string[];
  /** Of the rows of the body, in turn. */
  grounds: [TableCell, TableCell];
  /** By the names of row and column, which new ones lack. Undefined if nobody knows the look. */
  markOf: (row: string | undefined, column: string | undefined) => TableCell | undefined;
}

const ROWS = ["Alpha", "Beta", "Gamma", "Delta", "Epsilon", "Zeta", "Eta", "Theta"];
const COLUMNS = ["2023", "2024", "2025", "2026"];
const LINE = { color: "#888888", width: 1 };
const FRAME = { color: "#14213d", width: 2 };
const GROUNDS: Record<string, Looks["grounds"]> = {
  "plain rows": [{}, {}],
  "lines between rows": [{ borders: { b: LINE } }, { borders: { b: LINE } }],
  "filled stripes": [{ fill: "#eeeeee" }, {}],
  "stripes in two colours": [{ fill: "#eeeeee" }, { fill: "#dde6f0" }],
  "lined stripes": [{ borders: { t: LINE, b: LINE } }, {}],
  "lines below section headings": [{ borders: { b: LINE } }, { borders: { b: LINE } }],
};
const HEADING = { fill: "#dfe6ee", bold: true };
const TOTALS: Record<string, TableCell> = {
  "a total in bold": { bold: true, borders: { t: { ...LINE, width: 2 } } },
  "a total in italics": { italic: true, borders: { t: LINE } },
};
const [GREEN, AMBER, RED] = ["#2e9e4f", "#f2a900", "#d02f2f"].map((fill) => ({ fill }));
const STATUS_WORDS = new Map<TableCell | undefined, string>([
  [GREEN, "On track"],
  [AMBER, "At risk"],
  [RED, "Delayed"],
]);

const MARKS: Record<string, (random: Random, rows: string[], columns: string[]) => Looks["markOf"]> = {
  "no marks": () => () => ({}),
  "a red figure": (random, rows, columns) => {
    const place = `${random.pick(rows)} ${random.pick(columns)}`;
    return (row, column) => (`${row} ${column}` === place ? { color: "#d02f2f" } : {});
  },
  "a highlighted row": (random, rows) => {
    const marked = random.pick(rows);
    return (row) => (row === marked ? { fill: "#fff2b3" } : {});
  },
  "a bold column": (random, _, columns) => {
    const marked = random.pick(columns);
    return (_, column) => (column === marked ? { bold: true } : {});
  },
  "status colours, mostly green": statuses([GREEN, GREEN, GREEN, GREEN, AMBER, RED]),
  "status colours of all kinds": statuses([GREEN, AMBER, RED]),
  "status colours with words": statuses([GREEN, AMBER, RED], true),
};

function statuses(colors: TableCell[], haveWords = false): (typeof MARKS)[string] {
  return (random, rows, columns) => {
    const marks = new Map(rows.map((row) => [row, random.pick(colors)]));
    // Without words, nobody knows the status of a new row. With words, it has that of the first one.
    const unknown = haveWords ? rows[0] : "";
    return (row = unknown, column) => (column === columns.at(-1) ? marks.get(row) : {});
  };
}

export function inventedLooks(random: Random): Looks {
  const [ground, mark] = [random.pick(Object.keys(GROUNDS)), random.pick(Object.keys(MARKS))];
  // With one of few rows highlighted, stripes can't be told from rows of several colours.
  const rows = random.some(ROWS, mark === "a highlighted row" ? 7 : 4, ROWS.length);
  const columns = random.some(COLUMNS, 2, COLUMNS.length);
  const isImported = random.chance(0.7);
  const total = random.chance(0.4) ? random.pick(Object.keys(TOTALS)) : "no total";
  const kinds = [isImported ? ground : `${ground}, made here`, mark, total];
  return {
    ...{ kinds, rows, columns, isImported, hasWords: mark.endsWith("with words") },
    isFramed: ground === "lined stripes" || random.chance(0.2),
    total: TOTALS[total],
    headings: ground.endsWith("headings") ? rows.slice(0, -1).filter((_, i) => i % 3 === 0) : [],
    grounds: GROUNDS[ground],
    markOf: MARKS[mark](random, rows, columns),
  };
}

/** Cells of which nobody knows how they should look are left out. */
export function tableOf(
  { rows, columns }: Record<"rows" | "columns", Line[]>,
  { hasWords, isImported, isFramed, total, headings, grounds, markOf }: Looks,
): TableElement {
  const cells: Record<string, TableCell> = {};
  const last: Line[] = total ? [{ name: "Total" }] : [];
  for (const [c, column] of [{ name: "", was: "" }, ...columns].entries()) {
    cells[`0,${c}`] = { fill: "#14213d", color: "#ffffff", bold: true };
    for (const [r, row] of rows.entries()) {
      const mark = markOf(row.was, column.was);
      const ground = headings.includes(row.was ?? "") ? HEADING : grounds[r % 2];
      if (mark) cells[`${r + 1},${c}`] = { ...ground, ...mark };
    }
    if (total) cells[`${rows.length + 1},${c}`] = total;
  }
  const texts = [...rows, ...last].map(({ name, was }) => [
    name,
    ...columns.map((column) => {
      const word = hasWords && name !== "Total" && STATUS_WORDS.get(markOf(was, column.was));
      return word || `${name.length}${column.name.length}`;
    }),
  ]);
  // The line below the last row is that of the whole table.
  for (const c of [0, ...columns.keys()].keys()) {
    const place = `${rows.length + last.length},${c}`;
    if (isFramed && cells[place])
      cells[place] = { ...cells[place], borders: { ...cells[place].borders, b: FRAME } };
  }
  const element = table("t", [40, 80, 600, 300], [["", ...columns.map(({ name }) => name)], ...texts]);
  return { ...element, header: true, style: isImported ? { raw: true } : {}, cells };
}
