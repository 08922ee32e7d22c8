// Every act in a datasheet, on every kind of chart: it changes what it names, and all else stays as it was, compared
// by names. A new kind of chart goes into `SHEET_CHARTS`, a new act into `ACTS`; `touches` are the names whose parts it
// may change. `openSheet` has the gestures, `chartByName` says what is compared.
import { describe, expect, test } from "vitest";
import type { ChartModel } from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";
import { canFlip, sheetTable } from "../../sheetGrid/chartTable/sheetData";
import { chartByName } from "../../testing/chartByName";
import { decorated, SHEET_CHARTS } from "../../testing/decoratedCharts";
import { type OpenSheet, openSheet } from "../../testing/openSheet";

interface Act {
  name: string;
  /** Which sheets have what the act is about. */
  fits(model: ChartModel): boolean;
  act(sheet: OpenSheet, model: ChartModel): void;
  touches?(model: ChartModel): string[];
}

const anyChart = () => true;
const hasColumns = ({ table }: ChartModel) => table.categories.length > 1;
const hasRows = (model: ChartModel) => rowNames(model).length > 1;
const nameAt = (names: readonly string[], index: number) => names.at(index) ?? "";
const places = { first: 0, middle: 1, last: -1 };

/** Fills the empty column at this place, cell by cell. */
function typeColumn(sheet: OpenSheet, c: number) {
  sheet.type(0, c, "New");
  for (const [r, [name]] of sheet.texts().entries()) if (r > 0 && name) sheet.type(r, c, "3");
}

/** Gives the empty row a name, and figures wherever the row below has one. */
function typeRow(sheet: OpenSheet, r: number) {
  sheet.type(r, 0, "New");
  for (const [c, text] of sheet.texts()[r + 1].entries())
    if (c > 0 && /^\W?\d/.test(text)) sheet.type(r, c, "3");
}

/** The names of the rows: points, activities, slices or series. */
const rowNames = ({ table, spec }: ChartModel) =>
  isScatterLike(spec.type)
    ? table.series.flatMap(({ pointLabels = [] }) => pointLabels)
    : table.series.map(({ name }) => name);

const ACTS: Act[] = Object.entries(places).flatMap(([place, index]): Act[] => [
  {
    name: `insert a column before the ${place}`,
    fits: hasColumns,
    act(sheet, { table }) {
      const c = sheet.lineOf("cols", nameAt(table.categories, index));
      sheet.insert("cols", c);
      typeColumn(sheet, c);
    },
    touches: () => ["New"],
  },
  {
    name: `delete the ${place} column`,
    fits: hasColumns,
    act: (sheet, { table }) => sheet.delete("cols", nameAt(table.categories, index)),
    touches: ({ table }) => [nameAt(table.categories, index)],
  },
  {
    name: `insert a row above the ${place}`,
    fits: hasRows,
    act(sheet, model) {
      const r = sheet.lineOf("rows", nameAt(rowNames(model), index));
      sheet.insert("rows", r);
      typeRow(sheet, r);
    },
    touches: ({ table }) => ["New", `row ${table.series.length + 1}`],
  },
  {
    name: `delete the ${place} row`,
    fits: hasRows,
    act: (sheet, model) => sheet.delete("rows", nameAt(rowNames(model), index)),
    touches: (model) => [nameAt(rowNames(model), index), `row ${model.table.series.length}`],
  },
]);

/** The sheet as a spreadsheet would hold it: without the line of the 100 % bases. */
function copied(sheet: OpenSheet): string[][] {
  return sheet.texts().filter(([name], r) => r === 0 || name !== "" || isPoints(sheet));
}

const isPoints = (sheet: OpenSheet) => isScatterLike(sheet.spec.type);
const isSlices = (sheet: OpenSheet) => sheet.spec.type === "donut";
const hasSheetColumns = (sheet: OpenSheet) => !isPoints(sheet) && !isSlices(sheet);

const hasFigures = ({ table }: ChartModel) => !table.textColumns;

/** The first value of the first row. */
function typeFigure(sheet: OpenSheet, model: ChartModel, text: string): string {
  const [r, c] = [sheet.lineOf("rows", rowNames(model)[0]), isPoints(sheet) ? 2 : 1];
  const before = sheet.texts()[r][c];
  sheet.type(r, c, text);
  return before;
}

const firstFigure = ({ table: { series, categories } }: ChartModel) =>
  `${series[0].name} / ${series[0].pointLabels?.[0] ?? categories[0]}`;

/** The line with every later line in the other direction. */
const turned = <T>([head, ...others]: readonly T[]): T[] => [head, ...others.toReversed()];

ACTS.push(
  {
    name: "insert a column and a row, and undo both",
    fits: anyChart,
    act(sheet) {
      sheet.insert("rows", 1);
      if (hasSheetColumns(sheet)) sheet.insert("cols", 1);
      if (hasSheetColumns(sheet)) sheet.undo();
      sheet.undo();
    },
  },
  {
    name: "delete columns and rows, and undo all",
    fits: hasRows,
    act(sheet, model) {
      const names = rowNames(model);
      sheet.delete("rows", names[0]);
      sheet.delete("rows", nameAt(names, -1));
      if (hasSheetColumns(sheet)) sheet.delete("cols", model.table.categories[0]);
      if (hasSheetColumns(sheet)) sheet.undo();
      sheet.undo();
      sheet.undo();
    },
  },
  {
    name: "paste the same table",
    fits: anyChart,
    act: (sheet) => sheet.paste(copied(sheet)),
  },
  {
    name: "select all, Delete, paste",
    // Spreadsheets have no line of the 100 % bases.
    fits: ({ table }) => !table.totals,
    act(sheet) {
      const rows = copied(sheet);
      sheet.clear();
      sheet.paste(rows);
    },
  },
  {
    name: "select all, Delete, paste without a row",
    fits: (model) => hasRows(model) && !model.table.totals,
    act(sheet, model) {
      const rows = copied(sheet).filter(([name]) => name !== rowNames(model)[1]);
      sheet.clear();
      sheet.paste(rows);
    },
    touches: (model) => [rowNames(model)[1], `row ${model.table.series.length}`],
  },
  {
    name: "select all, Delete, paste with one column more",
    fits: (model) => hasColumns(model) && !model.table.totals,
    act(sheet) {
      const rows = copied(sheet).map(([name, ...cells], r) => [name, r ? "3" : "New", ...cells]);
      sheet.clear();
      sheet.paste(rows);
    },
    touches: () => ["New"],
  },
  {
    name: "one more column beside the others",
    fits: hasColumns,
    act(sheet, { table }) {
      const isText = table.textColumns !== undefined;
      const figures = table.series.map(() => [isText ? "2027-01-04" : "3"]);
      sheet.paste([["New"], ...figures], { r: 0, c: sheet.texts()[0].length });
    },
    touches: () => ["New"],
  },
  {
    name: "transpose and back",
    fits: (model) => canFlip(sheetTable(model)) && !model.table.totals,
    act(sheet) {
      sheet.transpose();
      sheet.transpose();
    },
  },
  {
    name: "transpose and undo",
    fits: (model) => canFlip(sheetTable(model)),
    act(sheet) {
      sheet.transpose();
      sheet.undo();
    },
  },
  {
    name: "paste the table with one column more",
    fits: hasColumns,
    act: (sheet) =>
      sheet.paste(copied(sheet).map(([name, ...cells], r) => [name, r ? "3" : "New", ...cells])),
    touches: () => ["New"],
  },
  {
    name: "paste the table with its columns in another order",
    fits: hasColumns,
    act: (sheet) => sheet.paste(copied(sheet).map(turned)),
  },
  {
    name: "paste the table with its rows in another order",
    fits: hasRows,
    act(sheet) {
      let series = "";
      const rows = copied(sheet).map((row, r) => {
        if (!isPoints(sheet) || r === 0) return row;
        series = row[4] || series;
        return row.with(4, series);
      });
      sheet.paste(isSlices(sheet) ? rows.toReversed() : turned(rows));
    },
  },
  {
    name: "paste the table with one row less",
    fits: hasRows,
    act: (sheet, model) => sheet.paste(copied(sheet).filter(([name]) => name !== rowNames(model)[1])),
    touches: (model) => [rowNames(model)[1], `row ${model.table.series.length}`],
  },
  {
    name: "type a decimal",
    fits: hasFigures,
    act: (sheet, model) => typeFigure(sheet, model, "2.25"),
    touches: (model) => [firstFigure(model)],
  },
  {
    name: "type a decimal, close the sheet, and take it back later",
    fits: hasFigures,
    act(sheet, model) {
      const before = typeFigure(sheet, model, "2.25");
      sheet.reopen();
      typeFigure(sheet, model, before);
    },
  },
  {
    name: "clear the last column or row, and type it again",
    fits: anyChart,
    act(sheet) {
      const texts = sheet.texts();
      const cells = texts.flatMap((row, r) => row.map((text, c) => ({ r, c, text })));
      const isLast = ({ r, c }: { r: number; c: number }) =>
        hasSheetColumns(sheet) ? c === texts[0].length - 1 : r === texts.length - 1;
      for (const { r, c } of cells.filter(isLast)) sheet.type(r, c, "");
      for (const { r, c, text } of cells.filter(isLast)) sheet.type(r, c, text);
    },
  },
  {
    name: "open the sheet and edit twenty times",
    fits: anyChart,
    act(sheet) {
      const r = sheet.texts().length - 1;
      const name = sheet.texts()[r][0];
      for (let time = 0; time < 20; time++) {
        sheet.type(r, 0, "Other");
        sheet.reopen();
        sheet.type(r, 0, name);
        sheet.reopen();
      }
    },
  },
);

describe.each(Object.entries(SHEET_CHARTS))("%s", (_, build) => {
  const model = decorated(build);
  test.each(ACTS.filter(({ fits }) => fits(model)))("$name", ({ act, touches }) => {
    const sheet = openSheet(decorated(build));
    const before = chartByName(sheet);
    act(sheet, model);
    const names = touches?.(model) ?? [];
    const others = (parts: Record<string, unknown>) =>
      Object.fromEntries(
        Object.entries(parts).filter(
          ([key]) => !names.some((name) => key.split(" / ").includes(name) || key.endsWith(` / ${name}`)),
        ),
      );
    expect(others(chartByName(sheet))).toEqual(others(before));
  });
});
