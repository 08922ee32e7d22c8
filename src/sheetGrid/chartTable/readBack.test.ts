import { expect, test } from "vitest";
import { chartStarters } from "../../kernel/factory/chartStarters";
import type { Table } from "../../kernel/model/chartModel";
import { starter } from "../../testing/chartOf";
import { buildTableFromSheet } from "./readBack";
import { buildGridData, flipSheet, sheetCellOfTableIndex, sheetTable } from "./sheetData";
import { SheetReading } from "./sheetReading";

const starterTable = (id: string) => sheetTable(starter(id));
const grid = (...rows: string[]) => rows.map((row) => row.split("|"));
const idsOf = ({ series }: Table) => series.map(({ id }) => id);

test.each(chartStarters.map(({ id }) => id))(
  "the %s starter survives the sheet, upright and flipped",
  (id) => {
    for (const table of [starterTable(id), flipSheet(starterTable(id))]) {
      const data = buildGridData(table);
      expect(buildTableFromSheet(data, table)).toMatchObject(table);
      for (const [series, cells] of table.values.entries()) {
        const { r, c } = sheetCellOfTableIndex(table, series, cells.length - 1);
        expect(data[r][c]).toBe(String(cells.at(-1)));
      }
    }
  },
);

test("the totals row is read as totals, a 100 % row is skipped, and a named first row is a series", () => {
  const table = starterTable("bar100");
  const read = buildTableFromSheet(grid("|2023|2024", "||1.200,5", "Rev|60|70", "100 % =|1|2"), table);
  expect(read).toMatchObject({
    totals: ["", 1200.5],
    series: [{ id: "A", name: "Rev" }],
    values: [[60, 70]],
  });
  expect(buildGridData(read)[1]).toEqual(["", "", "1200.5"]);
  expect(idsOf(buildTableFromSheet(grid("|2023", "Rev|60", "Cost|4"), table))).toEqual(["A", "B"]);
});

test("typed formats come back as typed, and no digit is hidden", () => {
  const typed = grid("|a|b|c|d|e", "S|12.5%|$1,250.00|0.3333333333333333|abc|#DIV/0!");
  const table = buildTableFromSheet(typed, starterTable("line"));
  expect(table.values).toEqual([[0.125, 1250, 1 / 3, "", ""]]);
  table.values[0][1] = 12.345;
  expect(buildGridData(table)[1]).toEqual(["S", "12.5%", "$12.345", "0.3333333333333333", "", ""]);
});

test.each([
  ["line", ["|x", "Alpha|1", "|", "Gamma|3"], ["A", "C"], ["A", "C", "S1"]],
  ["donut", ["North|1", "|", "Asia|3"], ["S1", "S3"], ["S1", "S3", "S4"]],
  ["donut", ["North|", "Europe|2", "Asia|3"], ["S1", "S2", "S3"], ["S1", "S2", "S3", "S4"]],
])("in a %s sheet, the rows under an emptied one keep their ids: %j", (id, rows, ids, withNewRow) => {
  const reading = new SheetReading(starterTable(id));
  const first = buildTableFromSheet(grid(...rows), starterTable(id), reading);
  const second = buildTableFromSheet(grid(...rows, "New|4"), first, reading);
  expect([idsOf(first), idsOf(second)]).toEqual([ids, withNewRow]);
});

test("a pasted header names the figures and is no slice, and the slices keep their ids", () => {
  const read = buildTableFromSheet(grid("Region|Share", "a|1", "b|2", "c|3", "d|4"), starterTable("donut"));
  expect([read.categories, idsOf(read), read.values.flat()]).toEqual([
    ["Share"],
    ["S1", "S2", "S3", "S4"],
    [1, 2, 3, 4],
  ]);
});

test("a name in the fifth column starts a series of points", () => {
  const rows = grid("Name|X|Y|Size", "p|1|2|9", "q|n/a|4|8", "||||", "r|5|6|7|Second");
  expect(buildTableFromSheet(rows, starterTable("bubble"))).toMatchObject({
    series: [
      { id: "A", name: "Series 1", x: [1, ""], sizes: [9, 8], pointLabels: ["p", "q"] },
      { id: "S1", name: "Second", x: [5] },
    ],
    values: [[2, 4], [6]],
  });
});

test("dates in a plan's header row become footer dates, and a new column takes text", () => {
  const plan = starterTable("gantt");
  const dated = buildTableFromSheet(grid("|1 Mar 2026|15 Mar 2026", "Build|a|b|c|d|e"), plan);
  expect(dated).toMatchObject({
    corner: "Activity",
    categories: ["Start", "End", "Start 2", "End 2", "Milestone"],
    footerDates: ["2026-03-01", "2026-03-15"],
    values: [["a", "b", "c", "d", "e"]],
  });
});

test("the text fields of a custom chart's records survive an edit elsewhere", () => {
  const series = ["region", "sales"].map((id) => ({ id, name: id }));
  const table: Table = {
    categories: ["a", "b"],
    series,
    values: [
      ["North", "Zone 2"],
      [1, 2],
    ],
  };
  const read = buildTableFromSheet(grid("|a|b", "region|North|Zone 2", "sales|5|abc"), table);
  expect(read.values).toEqual([
    ["North", "Zone 2"],
    [5, ""],
  ]);
});
