import { describe, expect, test } from "vitest";
import type { TableCell, TableElement } from "./model/schemas";
import { deleteTableColumn, deleteTableRow, insertTableColumn, insertTableRow } from "./tableEdits";

function table(rows: number, columns: number, more: Partial<TableElement> = {}): TableElement {
  const texts = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (_, column) => `${row}${column}`),
  );
  return { kind: "table", id: "t", x: 0, y: 0, w: 1, h: 1, header: true, style: {}, rows: texts, ...more };
}

const red = { fill: "#ff0000" };
const covered = { covered: true };
/** Rows 1 to 3 of the first column are one cell. */
const merged: Record<string, TableCell> = {
  "1,0": { ...red, span: [3, 1] },
  "2,0": covered,
  "3,0": covered,
  "3,1": { bold: true },
};

describe("a cell over three rows", () => {
  test.each([
    [
      "grows with a row inside",
      insertTableRow,
      2,
      {
        "1,0": { ...red, span: [4, 1] },
        "2,0": covered,
        "3,0": covered,
        "4,0": covered,
        "4,1": { bold: true },
      },
    ],
    ["ends above a row below it", insertTableRow, 4, { ...merged, "4,1": { bold: true } }],
    [
      "moves on when its first row goes",
      deleteTableRow,
      1,
      { "1,0": { ...red, span: [2, 1] }, "2,0": covered, "2,1": { bold: true } },
    ],
    [
      "shrinks when a later row goes",
      deleteTableRow,
      2,
      { "1,0": { ...red, span: [2, 1] }, "2,0": covered, "2,1": { bold: true } },
    ],
  ] as const)("%s", (_, edit, index, cells) => {
    expect(edit(table(5, 2, { cells: merged }), index).cells).toEqual(cells);
  });

  test("of which one row is left is a plain cell with the same look", () => {
    const cells = { "0,0": { ...red, span: [2, 1] as [number, number] }, "1,0": covered };
    expect(deleteTableRow(table(3, 1, { cells }), 0).cells).toEqual({ "0,0": red });
  });
});

test("a merged cell keeps its words when its first row or column goes", () => {
  const span: [number, number] = [2, 2];
  const cells = { "0,0": { span }, "0,1": covered, "1,0": covered, "1,1": covered };
  expect(deleteTableRow(table(3, 3, { cells }), 0).rows[0]).toEqual(["00", "11", "12"]);
  expect(deleteTableColumn(table(3, 3, { cells }), 0).rows[0]).toEqual(["00", "02"]);
});

test("the last row or column goes, even under a merged cell that claims more", () => {
  const cells = { "1,1": { span: [2, 2] as [number, number] } };
  expect(deleteTableRow(table(2, 2, { cells }), 1)).toMatchObject({ rows: [["00", "01"]], cells: {} });
  expect(deleteTableColumn(table(2, 2, { cells }), 1)).toMatchObject({ rows: [["00"], ["10"]], cells: {} });
});

test("a new row below a wide header cell takes its look once", () => {
  const cells = { "0,0": { ...red, span: [1, 2] as [number, number] }, "0,1": covered };
  expect(insertTableRow(table(2, 2, { cells }), 1).cells).toEqual({ ...cells, "1,0": red });
});

test("a new row below an imported merged cell looks alike across the table", () => {
  const cells = { "0,0": { ...red, span: [1, 2] as [number, number] }, "0,1": { ...red, covered: true } };
  expect(insertTableRow(table(2, 2, { cells }), 1).cells).toEqual({ ...cells, "1,0": red, "1,1": red });
});

test("a new row below an imported heading looks like the next one", () => {
  const heading = { "0,0": { ...red, span: [1, 2] as [number, number] }, "0,1": covered };
  const imported = { header: false, style: { raw: true }, cells: { ...heading, "1,1": { bold: true } } };
  const { cells } = insertTableRow(table(2, 2, imported), 1);
  expect(cells).toEqual({ ...imported.cells, "2,1": { bold: true } });
});

test("the line below the table stays there, but not that of a single cell", () => {
  const b = { color: "#000000", width: 2 };
  const total = { "3,0": { bold: true, borders: { b } }, "3,1": { bold: true, borders: { b } } };
  expect(deleteTableRow(table(4, 2, { cells: total }), 3).cells).toEqual({
    "2,0": { borders: { b } },
    "2,1": { borders: { b } },
  });
  expect(deleteTableRow(table(4, 2, { cells: { "3,1": { borders: { t: b, b } } } }), 3).cells).toEqual({});
});

test("lines between rows stay when a total without one goes or gets a row below it", () => {
  const lined = { borders: { b: { color: "#000000", width: 1 } } };
  const body = { "1,0": lined, "2,0": lined, "3,0": lined };
  const cells = { ...body, "4,0": { bold: true } };
  expect(deleteTableRow(table(5, 1, { cells }), 4).cells).toEqual(body);
  expect(insertTableRow(table(5, 1, { cells }), 5).cells).toEqual({ ...cells, "5,0": { bold: true } });
});

test("columns share the table's width", () => {
  const colWidths = [100, 200, 300];
  const widths = insertTableColumn(table(1, 3, { colWidths }), 1).colWidths;
  expect(widths).toEqual([85.71, 85.71, 171.43, 257.14].map((width) => expect.closeTo(width, 2)));
  expect(deleteTableColumn(table(1, 3, { colWidths }), 1).colWidths).toEqual([150, 450]);
});

test("short rows are filled up, and an index beyond the end means the end", () => {
  const ragged = table(1, 1, { rows: [["a"], ["b", "c", "d"]], rowHeights: [20, 30] });
  expect(insertTableColumn(ragged, 1).rows).toEqual([
    ["a", "", "", ""],
    ["b", "", "c", "d"],
  ]);
  expect(insertTableRow(ragged, 99)).toMatchObject({
    rows: [
      ["a", "", ""],
      ["b", "c", "d"],
      ["", "", ""],
    ],
    rowHeights: [20, 30, 30],
  });
});

describe("in an imported striped table, the rows go on taking turns", () => {
  const imported = { style: { raw: true } };
  const line = { color: "#000000", width: 1 };
  const thick = { color: "#000000", width: 3 };
  const dark = { fill: "#cccccc" };
  const lined = { borders: { t: line, b: line } };
  /** One cell for each row. */
  const column = (...looks: TableCell[]) =>
    Object.fromEntries(looks.flatMap((look, row) => (Object.keys(look).length ? [[`${row},0`, look]] : [])));
  const header = { fill: "#0000ff" };
  const total = { bold: true };
  const median = { italic: true, borders: { t: line } };
  const marked = { fill: "#ffff00" };

  test.each<[string, typeof insertTableRow, number, TableCell[], TableCell[]]>([
    ["below the header", insertTableRow, 1, [header, dark, {}, dark, {}], [header, dark, {}, dark, {}, dark]],
    ["below a dark one", insertTableRow, 2, [header, dark, {}, dark, {}], [header, dark, {}, dark, {}, dark]],
    [
      "below a plain one",
      insertTableRow,
      3,
      [header, dark, {}, dark, {}],
      [header, dark, {}, dark, {}, dark],
    ],
    [
      "below the last one",
      insertTableRow,
      5,
      [header, dark, {}, dark, {}],
      [header, dark, {}, dark, {}, dark],
    ],
    ["above the first one", insertTableRow, 0, [dark, {}, dark, {}], [dark, {}, dark, {}, dark]],
    ["without the first one", deleteTableRow, 1, [header, dark, {}, dark, {}], [header, dark, {}, dark]],
    ["above a total", insertTableRow, 4, [dark, {}, dark, {}, total], [dark, {}, dark, {}, dark, total]],
    [
      "above a total in italics",
      insertTableRow,
      4,
      [dark, {}, dark, {}, median],
      [dark, {}, dark, {}, dark, median],
    ],
    [
      "past a highlighted one",
      insertTableRow,
      2,
      [header, dark, {}, dark, marked, dark, {}, dark],
      [header, dark, {}, dark, {}, marked, {}, dark, {}],
    ],
    [
      "with lines alone",
      insertTableRow,
      2,
      [lined, {}, lined, {}],
      [lined, {}, lined, {}, { borders: { t: line } }],
    ],
    [
      "within the frame of the table",
      insertTableRow,
      2,
      [{ ...dark, borders: { t: thick } }, {}, dark, { borders: { b: thick } }],
      [{ ...dark, borders: { t: thick } }, {}, dark, {}, { ...dark, borders: { b: thick } }],
    ],
  ])("%s", (_, edit, index, before, after) => {
    const cells = column(...before);
    expect(edit(table(before.length, 1, { cells, ...imported }), index).cells).toEqual(column(...after));
  });

  const label = { fill: "#0b2545", color: "#ffffff" };
  test.each<[string, TableCell[], Partial<TableElement>]>([
    ["a highlighted row makes", [header, {}, dark, {}, {}], imported],
    ["highlights that take turns for a while make", [header, dark, {}, dark, {}, {}], imported],
    ["labels over their texts make", [label, {}, label, {}, label, {}], imported],
    ["a total that looks like the header makes", [label, {}, label], imported],
    ["traffic lights of the user make", [header, dark, {}, dark, {}], {}],
  ])("but %s no stripes", (_, looks, fields) => {
    const cells = column(...looks);
    expect(insertTableRow(table(looks.length, 1, { cells, ...fields }), 2).cells).toEqual(
      column(...looks.slice(0, 2), looks[1], ...looks.slice(2)),
    );
  });

  test("and a highlighted cell stays so", () => {
    const stripe = (row: number) => ({ [`${row},0`]: dark, [`${row},1`]: dark, [`${row},2`]: dark });
    const highlight = { fill: "#ffff00" };
    const cells = { ...stripe(0), ...stripe(2), ...stripe(4), "3,1": highlight };
    expect(insertTableRow(table(6, 3, { cells, ...imported }), 1).cells).toEqual({
      ...{ ...stripe(0), ...stripe(2), ...stripe(4), ...stripe(6) },
      "4,1": highlight,
    });
  });
});
