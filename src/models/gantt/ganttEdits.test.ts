/*
 * Runs plan edits on small in-memory tables and checks the table and settings that come back. One
 * helper builds each starting plan and tidies its settings, and expectations address cells by row
 * id and column index. An edit returns a new table and settings instead of changing those it got,
 * so several edits can start from the same plan. The Harvey ball cases at the end need no plan.
 */
import { expect, test } from "vitest";
import type { GanttSpec, Table } from "../../kernel/model/chartModel";
import { followCells } from "./cellSources";
import { normalizeGanttSpec } from "./gantt";
import { ganttCellSpans, harveyCellFraction } from "./ganttCells";
import {
  addGanttBarColumns,
  deleteGanttColumn,
  deleteGanttRow,
  emptyBarColumns,
  insertGanttRow,
  swapGanttRows,
  timestampId,
} from "./ganttEdits";

const HEADERS = ["Start", "End", "Milestone", "Owner"];

/**
 * Row ids are "r:" plus the starting index and stay with their rows, so after an edit "r:3" may
 * stand at another index.
 */
function planOf(cells: string[][], settings: GanttSpec = {}): { table: Table; gantt: GanttSpec } {
  const table = {
    categories: HEADERS,
    series: cells.map((_, i) => ({ id: `r:${i}`, name: `Row ${i}` })),
    values: cells,
  };
  const calendar = { start: "2026-01-01", end: "2026-04-01" };
  return { table, gantt: normalizeGanttSpec(table, { calendar, ...settings }) };
}

/**
 * Only the fourth column is filled, so keys ending in ":3" point at text and those ending in ":0"
 * at a start date.
 */
const owners = (...names: string[]) => names.map((name) => ["", "", "", name]);

test("settings of what is gone disappear, and tidy settings stay the same object", () => {
  const { table, gantt } = planOf(owners("Ann", "", ""), {
    items: { "r:1:0": { progress: 50 }, "r:1:3": { progress: 50 }, "gone:0": {} },
    rows: { "r:0": { indent: 1 }, gone: { indent: 1 } },
    cellSpans: { "r:0:3": 2, "r:1:0": 2 },
    cellKinds: { "r:2:3": "checkbox", "r:2:0": "checkbox" },
    brackets: [
      { id: "a", from: "2026-01-05", to: "2026-01-12", row: "gone" },
      { id: "b", from: "2026-01-05", to: "2026-01-12" },
    ],
  });
  expect(gantt).toMatchObject({
    columns: [{ kind: "start" }, { kind: "end" }, { kind: "milestone" }, { kind: "text" }],
    items: { "r:1:0": { progress: 50 } },
    rows: { "r:0": { indent: 1 } },
    cellSpans: { "r:0:3": 2 },
    cellKinds: { "r:2:3": "checkbox" },
    brackets: [{ id: "b" }],
  });
  // `toMatchObject` ignores extra keys, so the count is what proves that the other two items are
  // gone.
  expect(Object.keys(gantt.items ?? {})).toHaveLength(1);
  expect(normalizeGanttSpec(table, gantt)).toBe(gantt);
});

test("a text reaches down to the next text or separator, and follows rows that come and go", () => {
  const { table, gantt } = planOf(owners("Ann", "", "", "Ben", "", ""), {
    cellSpans: { "r:0:3": 6, "r:3:3": 3 },
    rows: { "r:5": { separatorAbove: true } },
  });
  const spansOf = (edit: { table: Table; gantt: GanttSpec }) =>
    Object.fromEntries(ganttCellSpans(edit.table, edit.gantt).spans);
  // The stored 6 is cut to 3 by "Ben" in row 3, and the stored 3 to 2 by the separator above row
  // 5.
  expect(spansOf({ table, gantt })).toEqual({ "r:0:3": 3, "r:3:3": 2 });
  expect(spansOf(insertGanttRow(table, gantt, 1))).toEqual({ "r:0:3": 4, "r:3:3": 2 });
  // A row put in above the head cell only pushes the span down; one put in at index 1 falls inside
  // it and lengthens it.
  expect(spansOf(insertGanttRow(table, gantt, 0))).toEqual({ "r:0:3": 3, "r:3:3": 2 });
  expect(spansOf(deleteGanttRow(table, gantt, 1))).toEqual({ "r:0:3": 2, "r:3:3": 2 });
  // Row 4 is the second of the two rows under "Ben"; a span of 1 is no span, so its entry goes.
  expect(spansOf(deleteGanttRow(table, gantt, 4))).toEqual({ "r:0:3": 3 });
  expect(spansOf(deleteGanttRow(table, gantt, 0))).toEqual({ "r:3:3": 2 });
});

test("phases keep their places when activities are swapped or the first one is deleted", () => {
  const { table, gantt } = planOf(owners("Ann", "Ben", "Cem", "Dan"), {
    rows: { "r:2": { separatorAbove: true } },
  });
  const phasesOf = (edit: { table: Table; gantt: GanttSpec }) =>
    edit.table.series.map(({ id }) => (edit.gantt.rows?.[id]?.separatorAbove ? `| ${id}` : id)).join(" ");
  // The separator is stored by row id, so a swap has to hand it from "r:2" to "r:3" to keep it
  // above the third row.
  expect(phasesOf(swapGanttRows(table, gantt, 2))).toBe("r:0 r:1 | r:3 r:2");
  expect(phasesOf(swapGanttRows(table, gantt, 1))).toBe("r:0 r:2 | r:1 r:3");
  expect(phasesOf(deleteGanttRow(table, gantt, 2))).toBe("r:0 r:1 | r:3");
});

test("a start column goes with its end column, and later cells keep their settings", () => {
  const { table, gantt } = planOf([["2026-01-05", "2026-01-09", "2026-01-12", "Ann"]], {
    items: { "r:0:0": { progress: 50 }, "r:0:2": { marker: "circle" } },
    cellKinds: { "r:0:3": "harvey" },
  });
  const edit = deleteGanttColumn(table, gantt, 0);
  expect(edit.table).toMatchObject({ categories: ["Milestone", "Owner"], values: [["2026-01-12", "Ann"]] });
  expect(edit.gantt).toMatchObject({
    items: { "r:0:0": { marker: "circle" } },
    cellKinds: { "r:0:1": "harvey" },
  });
  const points = { "r:0:0": { fill: "red" }, "r:0:2": { fill: "blue" } };
  // Sources lead from each new cell to its old one: "r:0:0" now takes from "r:0:2", and "r:0:2"
  // has no source left.
  expect(followCells(points, edit.sources)).toEqual({ "r:0:0": { fill: "blue" } });
  expect(table.categories).toEqual(HEADERS);
});

test("a second bar of a row gets columns of its own", () => {
  const { table, gantt } = planOf([["2026-01-05", "2026-01-09", "", ""], []]);
  expect(emptyBarColumns(table, gantt, 0)).toBeUndefined();
  // The second row has no cells at all, which counts as room in the first pair.
  expect(emptyBarColumns(table, gantt, 1)).toEqual({ startColumn: 0, endColumn: 1 });
  const edit = addGanttBarColumns(table, gantt);
  expect(edit.table.categories.slice(4)).toEqual(["Start 2", "End 2"]);
  // Adding columns also pads short rows, so the empty second row grows to 6 cells.
  expect(edit.table.values.map((cells) => cells.length)).toEqual([6, 6]);
  expect(emptyBarColumns(edit.table, edit.gantt, 0)).toEqual({ startColumn: 4, endColumn: 5 });
});

test("ids made at the same moment differ", () => {
  expect(timestampId("r")).not.toBe(timestampId("r"));
});

// Whole numbers up to 4 without a percent sign are quarters, so "3" gives 3/4, while "1%" and
// "0.5" are divided by 100. Results are held between 0 and 1.
test.each([
  ["3", 0.75],
  ["50", 0.5],
  ["50 %", 0.5],
  ["1%", 0.01],
  ["0.5", 0.005],
  ["", 0],
  ["soon", 0],
  ["-1", 0],
  ["400", 1],
])("a Harvey ball for %j is filled to %d", (text, share) => {
  expect(harveyCellFraction(text)).toBe(share);
});
