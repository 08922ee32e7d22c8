import { expect, test } from "vitest";
import { labelText, resolveItemLabel } from "../../chart/labels/labelText";
import { buildChartModel } from "../../kernel/factory/buildChartModel";
import {
  type ChartModel,
  type FormatValue,
  type NumberFormat,
  pointKey,
} from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, defaultSeriesColor } from "../../kernel/model/palette";
import { starter } from "../../testing/chartOf";
import type { GridData } from "../gridTypes";
import { buildTableFromValues } from "../typedCells";
import { applyTableToChart } from "./applyTable";
import { buildTableFromSheet } from "./readBack";
import { buildGridData, sheetTable } from "./sheetData";

function edited(model: ChartModel, change: (data: GridData) => unknown) {
  const table = sheetTable(model);
  const data = buildGridData(table);
  change(data);
  const before = structuredClone(model);
  const result = applyTableToChart(model, buildTableFromSheet(data, table), DEFAULT_PALETTE);
  expect(model).toEqual(before);
  return { table: result.table, spec: result.spec ?? model.spec, hasNewSpec: result.spec !== undefined };
}

const withFigures = (model: ChartModel, figures: string[]) =>
  edited(model, (data) =>
    data.splice(0, data.length, ["", ...figures.map((_, i) => `c${i}`)], ["S", ...figures]),
  );

const labelsOf = ({ table, spec }: ChartModel) =>
  table.values[0].map((value, i) =>
    labelText(resolveItemLabel({ table, spec }, {}, "segments", table.series[0].id, i), {
      value: Number(value),
    }),
  );

const IN_MILLIONS = { magnitude: 6, decimals: 1, prefix: "€", suffix: "M" };

test.each<[NumberFormat, string[], string[], string[]]>([
  [IN_MILLIONS, ["3400000", "2600000"], ["14", "9"], ["14", "9"]],
  [IN_MILLIONS, ["3400000", "2600000"], ["1.5", "0.9"], ["1.5", "0.9"]],
  [IN_MILLIONS, ["3400000", "2600000"], ["12%", "9%"], ["12%", "9%"]],
  [IN_MILLIONS, ["3400000", "2600000"], ["2100000", "9"], ["€2.1M", "€0.0M"]],
  [IN_MILLIONS, ["3400000", "2600000"], ["€2,100,000", "€1,900,000"], ["€2.1M", "€1.9M"]],
  [IN_MILLIONS, ["3400000", "2600000"], ["$2,100,000", "$1,900,000"], ["$2,100,000", "$1,900,000"]],
  [{ magnitude: 3, suffix: "k" }, ["61000", "34000"], ["2400", "3100"], ["2.4k", "3.1k"]],
  [{ decimals: 0 }, ["42", "51"], ["0.42", "0.51"], ["0.42", "0.51"]],
  [{ decimals: 1 }, ["109900000", "200000"], ["109.9", "0.2"], ["109.9", "0.2"]],
  [{ magnitude: -2, suffix: "%" }, ["42%", "51%"], ["120", "340"], ["120", "340"]],
  [{ suffix: "%" }, ["5", "4"], ["500", "410"], ["500%", "410%"]],
  [{ magnitude: -2, suffix: "%" }, ["42%", "51%"], ["0.4", "0.5"], ["40%", "50%"]],
])(
  "under the format %j for %j, %j prints as %j, and the former figures as before",
  (value, former, now, labels) => {
    const model = withFigures(starter("clusteredBar"), former);
    model.spec.formats = { value };
    const next = withFigures(model, now);
    expect(labelsOf(next)).toEqual(labels);
    expect(labelsOf(withFigures(next, former))).toEqual(labelsOf(model));
  },
);

test("a line becomes columns when those below it are deleted", () => {
  const model = edited(starter("clusteredBar"), (data) =>
    data.splice(0, data.length, ["", "a", "b"], ["Sales", "800", "900"], ["Margin", "12", "14"]),
  );
  const [, margin] = model.table.series;
  model.spec.series = { [margin.id]: { shape: "line", axis: "y2", outline: { width: 2 } } };
  model.spec.axes = { ...model.spec.axes, y: { ...model.spec.axes?.y, min: 0, max: 1600 } };
  const { spec } = edited(model, (data) => data.splice(1, 1));
  expect(spec.series?.[margin.id]).toBeUndefined();
  expect(spec.axes?.y?.max).toBeUndefined();
});

test("a changed value leaves the spec alone, and the sheet's layout stays behind", () => {
  const { table, hasNewSpec } = edited(starter("bar"), (data) => data[2].splice(1, 1, "1,200"));
  expect([table.values[0][0], table.sheetLayout, hasNewSpec]).toEqual([1200, undefined, false]);
});

test.each<[FormatValue, string[], string[]]>([
  [{}, ["0.42", "0.38", "0.61"], ["0.42", "0.38", "0.61"]],
  [{}, ["12.5%", "$3"], ["12.5%", "$3"]],
  [{}, [String(6 * 1.1), String(0.1 + 0.2), "0.00000042"], ["6.6", "0.3", "0.00000042"]],
  [{ prefix: "$" }, ["0.42", "0.38", "40"], ["$0.42", "$0.38", "$40"]],
  [{ grouping: false }, ["1.04", "1.34"], ["1.04", "1.34"]],
  [{ prefix: "$" }, ["120.55", "7.5", "0.25"], ["$120.55", "$7.5", "$0.25"]],
  [{ decimals: 1 }, ["0.42", "0.61"], ["0.4", "0.6"]],
  [{ decimals: 0 }, ["5.61"], ["6"]],
  // Nobody chose to print them alike.
  [{ decimals: 0 }, ["0.8", "1.2"], ["0.8", "1.2"]],
  [{ decimals: 0 }, ["81.2%", "77%"], ["81.2%", "77%"]],
])("under the format %j, %j is labelled %j", (value, figures, labels) => {
  const model = starter("column");
  model.spec.formats = { value };
  expect(labelsOf(withFigures(model, figures))).toEqual(labels);
});

test("decimals that nobody chose go on following the figures", () => {
  const model = starter("column");
  model.spec.formats = { value: { prefix: "$" } };
  model.spec.points = { "A:1": { label: { format: { prefix: "€" } } } };
  const smaller = withFigures(withFigures(model, ["0.4", "12.5"]), ["0.004", "9.35"]);
  expect(labelsOf(smaller)).toEqual(["$0.004", "€9.35"]);
  expect(labelsOf(withFigures(smaller, ["400"]))).toEqual(["$400"]);
});

test("a figure that is added or replaced changes no other one in a format that the user chose", () => {
  const model = starter("column");
  model.spec.formats = { value: { prefix: "$" } };
  const fraction = withFigures(model, ["5.5", "7"]);
  expect(labelsOf(withFigures(fraction, ["5.5", "7", "12"]))).toEqual(["$5.5", "$7", "$12"]);
  fraction.spec.formats = { value: { prefix: "$" } };
  expect(labelsOf(withFigures(fraction, ["5.5", "9.5"]))).toEqual(["$6", "$10"]);
});

test("a chart that began in thousands shows small figures", () => {
  const table = { categories: ["a"], series: [{}], values: [[50_000]] };
  expect(labelsOf(withFigures(buildChartModel({ chartType: "clusteredBar", table }), ["0.42"]))).toEqual([
    "0.42",
  ]);
});

test("a new series is labelled like the last one; picked colours stay, repeated defaults go", () => {
  const model = starter("line");
  model.spec.series = {
    A: { color: defaultSeriesColor(model.spec, DEFAULT_PALETTE, 0).toLowerCase() },
    B: { color: "#123456" },
    C: { label: { place: "legend" } },
    gone: { color: "#654321" },
  };
  expect(edited(model, (data) => data.push(["Delta", "1"])).spec.series).toEqual({
    B: { color: "#123456" },
    C: { label: { place: "legend" } },
    S1: { label: { place: "legend" } },
  });
});

test.each<[string, GridData, { showXAxis: boolean; showYAxis: boolean }]>([
  [
    "pasted",
    [
      ["", "Cost", "Reach"],
      ["Build", "1", "2"],
    ],
    { showXAxis: true, showYAxis: true },
  ],
  [
    "typed over those of the columns alone",
    [
      ["", "Cost"],
      ["Rating", "3"],
    ],
    { showXAxis: true, showYAxis: false },
  ],
  [
    "given by the program",
    [
      ["", "Rating", "Col 2"],
      ["Rating", "3", "0"],
    ],
    { showXAxis: false, showYAxis: false },
  ],
])("names of Harvey balls that are %s show if they say something", (_, grid, shown) => {
  const named = edited(starter("harveyBall"), (data) => data.splice(0, data.length, ...grid));
  expect(named.spec.harveyBall).toMatchObject(shown);
  // Hidden later, they stay hidden.
  Object.assign(named.spec.harveyBall ?? {}, { showXAxis: false });
  if (shown.showXAxis) {
    expect(edited(named, (data) => data[0].splice(1, 1, "Price")).spec.harveyBall?.showXAxis).toBe(false);
  }
});

test("hidden axis labels end with the categories", () => {
  const model = starter("line");
  model.spec.axes = { x: { labels: { hidden: [1, 3] } } };
  expect(edited(model, (data) => data.map((row) => row.pop())).spec.axes?.x?.labels?.hidden).toEqual([1]);
});

test("a linked range becomes points in a scatter chart, and is noted as the source", () => {
  const link = { kind: "gsheet", fileId: "f", sheet: "Data", range: "A1:C2" } as const;
  const range = buildTableFromValues([
    ["", "10", "20"],
    ["S", "1", "2"],
  ]);
  const { table, spec } = applyTableToChart(starter("scatter"), range, DEFAULT_PALETTE, link);
  expect([table.series[0].x, spec?.data]).toEqual([[10, 20], link]);
});

test("a figure that its cell rounds stays rounded when another one is edited", () => {
  const model = withFigures(starter("column"), ["12.5", "7.5"]);
  model.table.values[0][0] = 15.6666666667;
  expect(labelsOf(edited(model, (data) => data[1].splice(2, 1, "8.25")))).toEqual(["15.7", "8.25"]);
});

test("percentages that are pasted as fractions keep all their digits", () => {
  const model = withFigures(starter("column"), ["65%", "69.8%"]);
  expect(labelsOf(withFigures(model, ["0.65", "0.698"]))).toEqual(["0.65", "0.698"]);
});

test.each<[string, NumberFormat, number | undefined, string[], string[], string[]]>([
  [
    "millions",
    { magnitude: 3, decimals: 1, suffix: "m" },
    undefined,
    ["2145", "1310"],
    ["2145200", "1310500"],
    ["2.1m", "1.3m"],
  ],
  [
    "thousands of cents",
    { magnitude: 3, decimals: 1, suffix: "k" },
    undefined,
    ["214520", "131050"],
    ["2145.2", "1310.5"],
    ["2.1k", "1.3k"],
  ],
  [
    "a point's percent",
    { magnitude: -2, decimals: 2, suffix: "%" },
    1,
    ["67.3%", "54%"],
    ["67.3", "54"],
    ["67.3", "54.00%"],
  ],
])(
  "labels in %s stay right when the figures come in another unit",
  (_, format, point, before, now, labels) => {
    const model = withFigures(starter("column"), before);
    if (point === undefined) model.spec.formats = { value: format };
    else model.spec.points = { [pointKey(model.table.series[0].id, point)]: { label: { format } } };
    expect(labelsOf(withFigures(model, now))).toEqual(labels);
  },
);

test("a slice's label shows the same amount and share when the figures come in full", () => {
  const slices = (figures: string[]) => (data: GridData) =>
    data.splice(0, data.length, ["", "EUR"], ...figures.map((figure, i) => [`Slice ${i}`, figure]));
  const model = edited(starter("donut"), slices(["8940", "4120", "3310"]));
  const [first, second] = model.table.series.map(({ id }) => pointKey(id, 0));
  const share = { magnitude: -2, suffix: "%", decimals: 1 };
  model.spec.points = {
    [first]: { label: { format: { magnitude: 3, suffix: "m" } } },
    [second]: { label: { format: share } },
  };
  const { points } = edited(model, slices(["9020000", "4210000", "3300000"])).spec;
  expect([points?.[first].label?.format, points?.[second].label?.format]).toEqual([
    { magnitude: 6, suffix: "m" },
    share,
  ]);
});

test("a second axis and the labels of its line keep their percent when the line comes without it", () => {
  const lineFrom = (chart: ChartModel, figures: string[]) =>
    edited(chart, (data) => data[2].splice(1, figures.length, ...figures));
  const model = lineFrom(starter("clusteredBar"), ["65%", "70%", "68%", "66%"]);
  const [bars, line] = model.table.series.map(({ id }) => id);
  const format = { magnitude: -2, suffix: "%" };
  model.spec.series = { [line]: { shape: "line", axis: "y2", values: { format } } };
  model.spec.axes = { ...model.spec.axes, y2: { labels: { format } } };
  model.spec.points = {
    [pointKey(line, 1)]: { label: { format } },
    [pointKey(bars, 1)]: { label: { format } },
  };
  const { axes, points, series } = lineFrom(model, ["65", "70", "68", "66"]).spec;
  for (const labels of [axes?.y2?.labels, points?.[pointKey(line, 1)].label, series?.[line].values]) {
    expect(labels).toEqual({ format: { suffix: "%" } });
  }
  expect(points?.[pointKey(bars, 1)].label).toEqual({ format });
});

test("a chart keeps its colours and arrows when its figures come from a linked range", () => {
  const model = starter("line");
  model.spec.series = { B: { color: "#123456" } };
  model.spec.annotations = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 3 } }];
  const range = buildTableFromValues([
    ["", "2021", "2022", "2023", "2024", "2025"],
    ["Alpha", "1", "2", "3", "4", "5"],
    ["Beta", "1", "2", "3", "4", "5"],
  ]);
  const link = { kind: "gsheet", fileId: "f", sheet: "Data", range: "A1:F3" } as const;
  const { table, spec } = applyTableToChart(model, range, DEFAULT_PALETTE, link);
  expect(table.series.map(({ id }) => id)).toEqual(["A", "B"]);
  expect(spec).toMatchObject({
    series: { B: { color: "#123456" } },
    annotations: [{ from: { categoryIndex: 1 }, to: { categoryIndex: 4 } }],
  });
});

test("the sample plan keeps its styling for one edited cell and lets go of it for more", () => {
  const one = edited(starter("gantt"), (data) => data[1].splice(1, 1, "3 Mar 2026"));
  expect([one.table.values[0][0], one.spec.gantt?.sample]).toEqual(["2026-03-03", true]);

  const { spec, table } = edited(starter("gantt"), (data) =>
    data.splice(0, 1, ["", "1 Mar 2026", "2 Mar 2026"]),
  );
  expect([spec.points, spec.gantt?.shades, spec.gantt?.sample]).toEqual([undefined, undefined, undefined]);
  expect(spec.gantt?.footer?.milestones?.map(({ id }) => id)).toEqual(["today", "m2"]);
  expect(Object.keys(spec.gantt?.rows ?? {})).toEqual(["r3", "r5"]);
  expect(table).not.toHaveProperty("footerDates");
});

test("what the user has added or changed in the sample plan outlasts the sample's styling", () => {
  const plan = starter("gantt");
  const { gantt = {}, points } = plan.spec;
  const [freeze] = gantt.shades ?? [];
  freeze.label = { text: "Plant shutdown" };
  gantt.shades?.push({ id: "holidays", from: "2026-12-21", to: "2027-01-04" });
  gantt.footer?.milestones?.push({ id: "now", date: "today" });
  gantt.items = { "r1:0": { form: "chevron" } };
  gantt.rows = { ...gantt.rows, r2: { indent: 1 } };
  plan.spec.points = { ...points, "r1:0": { fill: "#ff0000" } };
  const { spec } = edited(plan, (data) => data[1].splice(0, 2, "Mobilise", "3 Mar 2026"));
  expect(Object.keys(spec.points ?? {})).toEqual(["r1:0"]);
  expect(spec.gantt).toMatchObject({
    shades: [{ label: { text: "Plant shutdown" } }, { id: "holidays" }],
    footer: { milestones: [{ id: "now" }] },
    items: { "r1:0": { form: "chevron" } },
    rows: { r2: { indent: 1 } },
  });
});

test("the columns of a plan keep their kinds and looks when one is inserted or deleted", () => {
  const plan = starter("gantt");
  delete plan.spec.gantt?.sample;
  const kindsOf = ({ spec }: ChartModel) => spec.gantt?.columns?.map(({ kind }) => kind);
  const wider = edited(plan, (data) => data.map((row) => row.splice(1, 0, "")));
  expect([kindsOf(wider), Object.keys(wider.spec.points ?? {})]).toEqual([
    ["text", "start", "end", "milestone"],
    ["r2:1"],
  ]);
  expect(edited(wider, (data) => data.map((row) => row.splice(1, 1))).spec).toEqual(plan.spec);
});

test.each([
  ["#333333", ["9", "2", "3", "4", "e"], [0, 4]],
  ["#333333", ["9", "2", "3"], [0]],
  ["#ff0000", ["9", "2", "3", "4", "e"], [0, 2]],
])("a waterfall's total in %s, under new figures %j, leaves the bars %j filled", (fill, figures, filled) => {
  const model = starter("waterfall");
  const [{ id }] = model.table.series;
  model.spec.points = { [pointKey(id, 0)]: { fill: "#333333" }, [pointKey(id, 2)]: { fill } };
  const { points = {} } = withFigures(model, figures).spec;
  expect(Object.keys(points)).toEqual(filled.map((index) => pointKey(id, index)));
});

test("the first bar of a bridge that gets a second series no longer has the colour of the totals", () => {
  const model = starter("waterfall");
  const [{ id }] = model.table.series;
  model.spec.points = { [pointKey(id, 0)]: { fill: "#333333" }, [pointKey(id, 2)]: { fill: "#333333" } };
  const { points = {} } = edited(model, (data) => data.push(["South", "10", "5", "e"])).spec;
  expect(Object.keys(points)).toEqual([pointKey(id, 2)]);
});
