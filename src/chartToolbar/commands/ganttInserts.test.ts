/*
 * Checks the Gantt insert functions on a small chart with one filled row, one empty row and a
 * 91-day calendar. The tests feed the table and spec returned by one insert into the next, then
 * compare the cells and spec entries with fixed dates.
 */
import { expect, test } from "vitest";
import type { GanttSpec, Table } from "../../kernel/model/chartModel";
import {
  addGanttBracket,
  addGanttDateLine,
  addGanttRowBracket,
  addGanttShade,
  addTodayLine,
  hasTodayLine,
  insertGanttBar,
  insertGanttChevron,
  insertGanttMilestone,
  removeTodayLine,
} from "./ganttInserts";

const table: Table = {
  categories: ["Start", "End"],
  series: ["r1", "r2"].map((id) => ({ id, name: id })),
  values: [
    ["2024-01-08", "2024-01-20"],
    ["", ""],
  ],
};
const gantt: GanttSpec = {
  columns: [{ kind: "start" }, { kind: "end" }],
  calendar: { start: "2024-01-01", end: "2024-04-01" },
};
const date = new Date("2024-03-01T15:00:00Z");

test.each([
  [false, "2024-03-24"],
  [true, "2024-03-23"],
])(
  "a new bar fills empty cells and lasts a quarter of the calendar (inclusive ends: %s)",
  (inclusiveEnds, end) => {
    // A quarter of 91 days is 22.75, rounded to 23, so the bar runs from 1 March to 24 March, or
    // to 23 March with inclusive ends.
    expect(insertGanttBar(table, { ...gantt, inclusiveEnds }, 1, date).table.values[1]).toEqual([
      "2024-03-01",
      end,
    ]);
    expect(table.values[1]).toEqual(["", ""]);
  },
);

test("a row without room gets new columns", () => {
  const chevron = insertGanttChevron(table, gantt, 0, date);
  // Row r1 already fills columns 0 and 1, so its new bar starts at column 2, which the item key
  // names.
  expect(chevron.gantt.items).toEqual({ "r1:2": { form: "chevron" } });
  const { categories, values } = insertGanttMilestone(chevron.table, chevron.gantt, 1, date).table;
  expect(categories).toEqual(["Start", "End", "Start 2", "End 2", "Milestone"]);
  expect(values.map((cells) => cells.slice(2))).toEqual([
    ["2024-03-01", "2024-03-24", ""],
    ["", "", "2024-03-01"],
  ]);
});

test("shades and brackets are never shortened by inclusive ends", () => {
  const range = { from: "2024-03-01", to: "2024-03-24" };
  const shaded = addGanttShade({ ...gantt, inclusiveEnds: true }, date);
  expect(addGanttRowBracket(table, addGanttBracket(shaded, date), 1, date)).toMatchObject({
    shades: [range],
    brackets: [range, { ...range, row: "r2" }],
  });
});

test("removing the today line takes all of them and leaves date lines", () => {
  // Two today lines surround a date line, so the removal has to filter by date and not by
  // position.
  const lined = addTodayLine(addGanttDateLine(addTodayLine(gantt), date));
  expect(hasTodayLine(lined)).toBe(true);
  expect(removeTodayLine(lined).footer?.milestones).toMatchObject([
    { date: "2024-03-01", label: { text: "Date" } },
  ]);
});
