// Every act in a datasheet, on every kind of chart: it changes what it names, and all else stays as it was, compared
// by names. A new kind of chart goes into `CHARTS`, a new act into `ACTS`; `touches` are the names whose parts it may
// change. `openSheet` has the gestures, `chartByName` says what is compared.
import { describe, expect, test } from "vitest";
import { chartOfType } from "../../kernel/factory/chartOfType";
import { chartStarters } from "../../kernel/factory/chartStarters";
import { type ChartModel, type ChartType, pointKey, takesAnnotations } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { isScatterLike } from "../../kernel/values/pointTable";
import { sheetTable } from "../../sheetGrid/chartTable/sheetData";
import { firstKeys } from "../../sheetGrid/chartTable/tableKeys";
import { chartByName } from "../../testing/chartByName";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { type OpenSheet, openSheet } from "../../testing/openSheet";
import { withTable } from "./sheetEdits";

const CHARTS: Record<string, () => ChartModel> = {
  ...Object.fromEntries(chartStarters.map(({ id, build }) => [id, build])),
  harveyBall: EDITABLE_CHARTS.harveyBall,
  barsAndLine: EDITABLE_CHARTS.barsAndLine,
  sortedBars() {
    const { table, spec } = EDITABLE_CHARTS.clusteredBar();
    return { table, spec: { ...spec, categoryOrder: "descending" } };
  },
  "100 % bars with the sheet's rows and columns swapped"() {
    const { table, spec } = EDITABLE_CHARTS.stackedBar100();
    return { table: { ...table, sheetFlipped: true, totals: [20, 25, 30, 40] }, spec };
  },
};

/** With an arrow, a highlighted point, a hatched forecast, own colours, formats, a legend and single labels. */
function decorated(build: () => ChartModel): ChartModel {
  const model = build();
  const { table, spec } = model;
  const last = table.values[0].length - 1;
  const lastId = table.series[table.series.length - 1].id;
  const isText = spec.type === "gantt";
  if (spec.gantt) delete spec.gantt.sample;
  if (spec.agenda) {
    const link = { slideId: "s1", deckTitle: "Market" };
    spec.agenda = { ...spec.agenda, highlight: [lastId], links: { [table.series[1].id]: link } };
    return model;
  }
  const firstId = table.series[0].id;
  spec.series = { ...spec.series, [lastId]: { ...spec.series?.[lastId], color: "#123456" } };
  spec.series[firstId] = { ...spec.series[firstId], label: { place: isText ? "hidden" : "legend" } };
  spec.points = {
    ...Object.fromEntries(table.series.map(({ id }) => [pointKey(id, last), { pattern: "diagonal" }])),
    [pointKey(lastId, 0)]: { fill: "#ff0000", label: { style: { fontWeight: "bold" } } },
  };
  if (!isText) {
    table.formats = table.values.map((cells, row) => cells.map(() => (row === 0 ? { prefix: "€" } : null)));
    spec.formats = { ...spec.formats, value: "sheet" };
  }
  if (table.categories.length > 2 && !isText) {
    spec.labels = { ...spec.labels, items: { "totals::1": { text: "Record" } } };
    spec.axes = { ...spec.axes, x: { ...spec.axes?.x, labels: { ...spec.axes?.x?.labels, hidden: [1] } } };
    if (spec.type === "harveyBall")
      spec.harveyBall = { ...spec.harveyBall, cellStyles: { "1:1": { fill: "red" } } };
  }
  if (takesAnnotations(spec) && !isScatterLike(spec.type)) {
    spec.annotations = [
      { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: last } },
      {
        type: "delta",
        from: { categoryIndex: 1, seriesId: lastId },
        to: { categoryIndex: last, seriesId: lastId },
      },
    ];
  }
  // As it is once its data has been edited: cell formats show in the chart from then on.
  return withTable({ model, known: firstKeys(table) }, sheetTable(model), DEFAULT_PALETTE).model;
}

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

const isPoints = (sheet: OpenSheet) => isScatterLike(sheet.document.sheet.spec.type);
const isSlices = (sheet: OpenSheet) => sheet.document.sheet.spec.type === "donut";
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

/** Kinds of chart that share their data. */
const SWAPPED: ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar", "line", "mekko", "donut"];

/** With its first figure changed meanwhile. */
function turnedAndBack(chart: ChartModel, type: ChartType): ChartModel {
  const sheet = openSheet(chartOfType(chart, type));
  sheet.type(sheet.lineOf("rows", rowNames(sheet.document.sheet)[0]), 1, "3");
  return chartOfType(sheet.document.sheet, chart.spec.type);
}

describe.each(SWAPPED)("turned into a %s chart, edited and turned back", (type) => {
  // A line chart shows its value axis anyway, and a ring has no series: these are told apart below.
  const names = Object.keys(CHARTS).filter((name) => {
    const { table, spec } = CHARTS[name]();
    if (type === "line" && name === "barsAndLine") return false;
    return (
      SWAPPED.includes(spec.type) && spec.type !== "donut" && (type !== "donut" || table.series.length > 1)
    );
  });
  test.each(names)("%s", (name) => {
    const chart = chartOfType(decorated(CHARTS[name]), CHARTS[name]().spec.type);
    const [{ name: series }] = chart.table.series;
    const others = ({ ...parts }: Record<string, unknown>) => {
      for (const kind of ["figure", "print"])
        delete parts[`${kind} / ${series} / ${chart.table.categories[0]}`];
      return parts;
    };
    expect(others(chartByName(turnedAndBack(chart, type)))).toEqual(others(chartByName(chart)));
  });
});

test("a single series and the slices of a doughnut turn into each other, with figures, names, arrows and picked colours", () => {
  const bars = decorated(CHARTS.column);
  const back = turnedAndBack(bars, "donut");
  const [{ name }] = bars.table.series;
  expect(back.table).toMatchObject({ categories: bars.table.categories, series: [{ name }] });
  expect(back.table.values).toEqual([[3, ...bars.table.values[0].slice(1)]]);
  expect(Object.values(back.spec.points ?? {})).toEqual(Object.values(bars.spec.points ?? {}).toReversed());
  expect(back.spec.annotations).toHaveLength(2);

  const ring = decorated(CHARTS.donut);
  const sameRing = turnedAndBack(ring, "clusteredBar");
  expect(rowNames(sameRing)).toEqual(rowNames(ring));
  expect(sameRing.table.values).toEqual([[3], ...ring.table.values.slice(1)]);
});

describe.each(Object.entries(CHARTS))("%s", (_, build) => {
  const model = decorated(build);
  test.each(ACTS.filter(({ fits }) => fits(model)))("$name", ({ act, touches }) => {
    const sheet = openSheet(decorated(build));
    const before = chartByName(sheet.document.sheet);
    act(sheet, model);
    const names = touches?.(model) ?? [];
    const others = (parts: Record<string, unknown>) =>
      Object.fromEntries(
        Object.entries(parts).filter(
          ([key]) => !names.some((name) => key.split(" / ").includes(name) || key.endsWith(` / ${name}`)),
        ),
      );
    expect(others(chartByName(sheet.document.sheet))).toEqual(others(before));
  });
});
