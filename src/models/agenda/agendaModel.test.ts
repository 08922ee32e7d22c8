/*
 * Covers the agenda rules that need no deck: numbering, grouping, highlighting and the grid. Rows
 * are plain ids from `i1` upwards, and a row without a level counts as a chapter, so the settings
 * name just the exceptions. Groups and highlights are expected as row indexes from 0, one less
 * than the number in the id. Grids are compared as short texts that show the position of every
 * cell.
 */
import { expect, test } from "vitest";
import type { AgendaNumbering, AgendaSpec } from "../../kernel/model/chartModel";
import { layoutAgendaGrid } from "./agendaGrid";
import { agendaGroups, agendaHighlightRows, visibleAgendaRows } from "./agendaModel";
import { agendaNumberLabels, agendaNumberText } from "./agendaNumbers";

const ids = (count: number) => Array.from({ length: count }, (_, i) => `i${i + 1}`);

// Chapters count from 1 in this table and from 0 in the call. The letters change length after 26
// and after 702 (ZZ), so 27 and 703 are the first of their length.
test.each<[AgendaNumbering, number, string]>([
  ["padded", 9, "09"],
  ["padded", 100, "100"],
  ["decimal", 9, "9"],
  ["letter", 26, "Z"],
  ["letter", 27, "AA"],
  ["letter", 703, "AAA"],
  ["roman", 4, "IV"],
  ["roman", 1994, "MCMXCIV"],
  ["bullet", 3, "•"],
  ["none", 3, ""],
])("%s numbering of chapter %i is %j", (numbering, chapter, text) => {
  expect(agendaNumberText(chapter - 1, numbering)).toBe(text);
});

test("only chapters are numbered, and rows before the first one form a group without a head", () => {
  const agenda = { levels: { i1: 2, i3: 2, i4: 3 } } as const;
  expect(agendaGroups(ids(5), agenda)).toEqual([
    { head: -1, subs: [0] },
    { head: 1, subs: [2, 3] },
    { head: 4, subs: [] },
  ]);
  expect(agendaNumberLabels(ids(5), agenda)).toEqual(["", "01", "", "", "02"]);
  // An empty label is kept as the user's choice, while a missing one falls back to the padded
  // number. `i6` is the third chapter after `i2` and `i5`, hence "03".
  const labels = { i2: "", i5: "B" };
  expect(agendaNumberLabels(ids(6), { ...agenda, numbering: "custom", labels })).toEqual([
    "",
    "",
    "",
    "",
    "B",
    "03",
  ]);
});

// With nothing highlighted, hiding the others has no effect and all four rows show. `i1` brings
// along its rows `i2` and `i3`, but `i3` lights up without its chapter.
test.each<[string[], number[], number[]]>([
  [[], [], [0, 1, 2, 3]],
  [["i1"], [0, 1, 2], [0, 1, 2]],
  [["i3"], [2], [2]],
])("with %j highlighted, rows %j light up and %j show alone", (highlight, lit, shown) => {
  const agenda = { levels: { i2: 2, i3: 2 }, highlight, hideOthers: true } as const;
  expect([...agendaHighlightRows(ids(4), agenda)]).toEqual(lit);
  expect(visibleAgendaRows(ids(4), agenda)).toEqual(shown);
});

/** "2 columns, 2 rows: 0/0 1/0 …" with the column and row of every chapter, and how far it spans. */
function gridText(count: number, agenda: Partial<AgendaSpec>) {
  const { columns, rows, cells } = layoutAgendaGrid(ids(count), agenda);
  // One plus stands for each column beyond the first, so "0/0++" is a block three columns wide.
  const places = cells.map(({ column, row, columnSpan }) => `${column}/${row}${"+".repeat(columnSpan - 1)}`);
  return `${columns} × ${rows}: ${places.join(" ")}`;
}

// Nine columns are cut to six, and a span of 5 in two columns to 2. In the case with a "row" span,
// one and two columns would need four and three rows, so three columns are the first to reach two.
test.each<[number, Partial<AgendaSpec>, string]>([
  [3, {}, "1 × 3: 0/0 0/1 0/2"],
  [7, { grid: { rows: 3 } }, "3 × 3: 0/0 0/1 0/2 1/0 1/1 1/2 2/0"],
  [2, { grid: { columns: 9 } }, "6 × 1: 0/0 1/0"],
  [5, { layout: "blocks" }, "5 × 1: 0/0 1/0 2/0 3/0 4/0"],
  [7, { layout: "blocks" }, "4 × 2: 0/0 1/0 2/0 3/0 0/1 1/1 2/1"],
  [3, { layout: "blocks", grid: { columns: 2 }, span: { i2: 5 } }, "2 × 3: 0/0 0/1+ 0/2"],
  [4, { layout: "blocks", grid: { rows: 2 }, span: { i1: "row" } }, "3 × 2: 0/0++ 0/1 1/1 2/1"],
  [8, { layout: "blocks", grid: { rows: 1 } }, "4 × 2: 0/0 1/0 2/0 3/0 0/1 1/1 2/1 3/1"],
  [0, { layout: "blocks", grid: { rows: Number.NaN } }, "1 × 1: "],
])("%i chapters with %j stand on a grid of %s", (count, agenda, grid) => {
  expect(gridText(count, agenda)).toBe(grid);
});
