import { expect, test } from "vitest";
import type { GridData } from "../gridTypes";
import { SheetModel } from "./sheetModel";
import { SizeAxis } from "./sizeAxis";

function sheetOf(data: GridData, maxRows = 1_048_576) {
  const model = new SheetModel({ maxRows, maxCols: 16_384, defaultRowHeight: 26, defaultColWidth: 100 });
  model.setData(data);
  model.recalcFormulas();
  return model;
}

test.each<[string, string[], string[]]>([
  ["cycles and their readers", ["=B1", "=A1", "=A1+1"], ["#CYCLE!", "#CYCLE!", "#CYCLE!"]],
  ["a cell read twice is no cycle", ["=B1+C1", "=D1", "=D1", "=2"], ["4", "2", "2", "2"]],
  ["a divisor that is computed later", ["=1/(B1-C1)", "=3", "=1"], ["0.5", "3", "1"]],
  ["errors travel", ["=SUM(B1:C1)", "=1/0", "4"], ["#DIV/0!", "#DIV/0!", "4"]],
  ["typed figures count", ["=SUM(B1:D1)", "50%", "$1,200", "0,25"], ["1200.75", "50%", "$1,200", "0,25"]],
  ["words don't", ["=MAX(B1:D1)", "FY22", "e", "-1e3"], ["-1000", "FY22", "e", "-1e3"]],
  ["a range as large as the sheet", ["=SUM(B1:XFD1048576)", "1", "2"], ["3", "1", "2"]],
])("recalculation: %s", (_, row, shown) => expect(sheetOf([row]).getData()).toEqual([shown]));

test("a chain of 20,000 formulas that each read the one below comes out right", () => {
  const model = sheetOf(Array.from({ length: 20_000 }, (_, r) => [`=A${r + 2}+1`]));
  expect(model.getCell(0, 0)?.computed).toBe("20000");
});

test("nested batches are one step, a new edit ends the redo history, and 100 steps are kept", () => {
  const model = sheetOf([["a"]]);
  model.batch(() => {
    model.setRaw(0, 0, "b");
    model.batch(() => model.setRaw(0, 0, "c"));
  });
  model.batch(() => undefined);
  expect([model.undo(), model.getData(), model.undo()]).toEqual([true, [["a"]], false]);
  expect([model.redo(), model.getData()]).toEqual([true, [["c"]]]);
  model.undo();
  for (let i = 0; i <= 100; i++) model.setRaw(0, 0, String(i));
  expect(model.redo()).toBe(false);
  while (model.undo());
  expect(model.getData()).toEqual([["0"]]);
});

test("an emptied cell is forgotten unless it has a style", () => {
  const model = sheetOf([["a", "b", "c"]]);
  model.setCellStyle(0, 1, { bg: "red" });
  for (const c of [1, 2]) model.setRaw(0, c, "");
  expect(model.getData()).toEqual([["a", ""]]);
});

test("undo brings deleted rows back with their heights", () => {
  const model = sheetOf([["a"], ["b"], ["c"], ["d"]]);
  model.rows.setSize(1, 40);
  model.rows.setSize(3, 60);
  const state = () => [model.getData().join(), model.rows.size(1), model.rows.offset(4)];
  model.deleteLines("rows", 1, 2);
  expect(state()).toEqual(["a,d", 60, 138]);
  model.undo();
  expect(state()).toEqual(["a,b,c,d", 40, 152]);
  model.redo();
  expect(state()).toEqual(["a,d", 60, 138]);
});

test("an insert pushes no cell off the sheet", () => {
  const model = sheetOf([["a"], ["b"]], 4);
  model.insertLines("rows", 1, 100);
  expect(model.getData()).toEqual([["a"], [""], [""], ["b"]]);
});

test.each<["insertLines" | "deleteLines", "rows" | "cols", number, string]>([
  ["insertLines", "rows", 1, "=SUM(B3:B5)+c1*B4"],
  ["insertLines", "rows", 2, "=SUM(B2:B5)+c1*B4"],
  ["insertLines", "cols", 2, "=SUM(B2:B4)+D1*B3"],
  ["deleteLines", "rows", 1, "=SUM(B2:B3)+c1*B2"],
  ["deleteLines", "rows", 2, "=SUM(B2:B3)+c1*#REF!"],
  ["deleteLines", "cols", 1, "=SUM(#REF!)+B1*#REF!"],
])("after %s of %s at %i a formula reads the same cells, and one undo restores it", (edit, kind, at, raw) => {
  const formula = "=SUM(B2:B4)+c1*B3";
  const model = sheetOf([[formula]]);
  model[edit](kind, at, 1);
  expect(model.getCell(0, 0)?.raw).toBe(raw);
  model.undo();
  expect([model.getCell(0, 0)?.raw, model.undo()]).toEqual([formula, false]);
});

test("a transpose turns formulas into values, in one step", () => {
  const model = sheetOf([["=B1+1", "2"]]);
  model.transpose();
  expect([model.getCell(0, 0)?.raw, model.getData()]).toEqual(["3", [["3"], ["2"]]]);
  model.undo();
  expect(model.getCell(0, 0)?.raw).toBe("=B1+1");
});

test("a stray cell in the last corner is read without the space before it", () => {
  const model = sheetOf([["a", "", "b"]]);
  model.setRaw(1_048_575, 16_383, "z");
  expect(model.getData({ maxGap: 1 }).map((row) => row.join())).toEqual(["a,,b,,", ",,,,", ",,,,z"]);
});

test("a position on a boundary belongs to the line that starts there", () => {
  const axis = new SizeAxis(26);
  axis.setSize(3, 40);
  axis.setSize(1, 30);
  axis.setSize(1, 26);
  expect([axis.offset(3), axis.offset(4)]).toEqual([78, 118]);
  expect([-5, 100, 117, 118, 1e9].map((px) => axis.at(px, 10))).toEqual([0, 3, 3, 4, 9]);
});
