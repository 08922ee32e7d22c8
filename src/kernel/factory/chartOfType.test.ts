import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { Annotation, ChartSpec, ChartType, LabelPart } from "../model/chartModel";
import { DEFAULT_PALETTE, seriesColor } from "../model/palette";
import { chartOfType } from "./chartOfType";
import { donutSampleModel } from "./chartStarters";

const VALUES = [
  [620, 810, 1080],
  [1180, 1210, 1270],
];
const ARROW: Annotation = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } };

test.each<[ChartType, ChartType, Partial<ChartSpec>]>([
  ["stackedBar100", "stackedBar", { axes: { y: { max: 100, ticks: { visible: false, step: 20 } } } }],
  ["stackedBar", "stackedBar100", { axes: { y: { max: 4000, ticks: { visible: false, step: 500 } } } }],
  ["stackedBar100", "mekko", { axes: { y: { max: 100, ticks: { visible: false, step: 20 } } } }],
  ["stackedBar", "stackedBar100", { annotations: [{ type: "refLine", y: 2204 }] }],
  ["stackedBar", "mekko", { annotations: [{ type: "axisBreak", from: 300, to: 900 }] }],
  ["line", "clusteredBar", { axes: { y: { min: 600, max: 1400 } } }],
  ["line", "waterfall", { series: { S1: { outline: { width: 3 }, values: { position: "below" } } } }],
])(
  "A chart that was %s has as %s none of the values and line widths that no longer fit: %o",
  (before, type, own) => {
    const looksWith = (spec: Partial<ChartSpec>) => {
      const { former: _, ...looks } = chartOfType(chartOf(before, VALUES, spec), type).spec;
      return looks;
    };
    expect(looksWith(own)).toEqual(looksWith({}));
  },
);

test("A chart that had other types for a moment is what it was, and has what was added meanwhile", () => {
  const chart = chartOf("stackedBar", VALUES, {
    axes: { y: { max: 3000, ticks: { step: 500 }, labels: { visible: true } } },
    annotations: [
      { type: "refLine", y: 2204 },
      { type: "axisBreak", from: 1350, to: 1700 },
    ],
  });
  const before = structuredClone(chart);
  const others: ChartType[] = ["clusteredBar", "stackedBar100", "line"];
  const other = others.reduce((each, type) => chartOfType(each, type), chart);
  expect(chart).toEqual(before);
  other.spec.annotations = [...(other.spec.annotations ?? []), ARROW];
  const { table, spec } = chartOfType(other, "stackedBar");
  expect(table).toEqual(chart.table);
  expect(spec).toMatchObject({ axes: chart.spec.axes, annotations: [...chart.spec.annotations!, ARROW] });
});

test.each([
  ["deleted", []],
  ["changed", [{ ...ARROW, mode: "abs" }]],
] as const)("An arrow that was %s in another type is so afterwards", (_, now) => {
  const line = { type: "refLine", y: 2204 } as const;
  const other = chartOfType(chartOf("stackedBar", VALUES, { annotations: [line, ARROW] }), "stackedBar100");
  other.spec.annotations = [...now];
  expect(chartOfType(other, "stackedBar").spec.annotations).toEqual([line, ...now]);
});

test("A legend is back after two other types, also where these usually have one", () => {
  const series = { S1: { label: { place: "legend" } }, S2: { label: { place: "legend" } } } as const;
  const types: ChartType[] = ["stackedBar", "clusteredBar", "stackedBar100"];
  const chart = chartOf("stackedBar100", VALUES, { series });
  expect(types.reduce((each, type) => chartOfType(each, type), chart).spec.series).toEqual(series);
});

test("Columns that become stacks stay below the line of a second axis", () => {
  const series = { S3: { shape: "line", axis: "y2" } } as const;
  const chart = chartOf(
    "clusteredBar",
    [
      [600, 500],
      [900, 400],
      [1200, 1400],
    ],
    { series, axes: { y: { max: 1800 } } },
  );
  expect(chartOfType(chart, "stackedBar").spec.axes?.y?.max).toBe(3000);
});

test("Figures behind shares have their decimals as columns", () => {
  const chart = chartOf("stackedBar100", [[57.6, 42]], { formats: { value: {} } });
  expect(chartOfType(chart, "clusteredBar").spec.formats?.value).toEqual({ decimals: 1, trim: true });
});

test("Columns of the new type don't end inside an axis break, unless it was set over others", () => {
  const breakOf = (from: number, to: number) => {
    const annotations: ChartSpec["annotations"] = [{ type: "axisBreak", from, to }];
    return chartOfType(chartOf("stackedBar", VALUES, { annotations }), "clusteredBar").spec.annotations;
  };
  expect(breakOf(100, 1150)).toEqual([{ type: "axisBreak", from: 100, to: 568 }]);
  expect(breakOf(100, 1200)).toEqual([{ type: "axisBreak", from: 100, to: 1200 }]);
});

test("Looks don't come back to other figures, which might lie beyond the axis", () => {
  const chart = chartOf("stackedBar", VALUES, { axes: { y: { max: 3000 } } });
  const other = chartOfType(chart, "stackedBar100");
  other.table.values[0][0] = 6200;
  expect(chartOfType(other, "stackedBar").spec.axes?.y?.max).toBeUndefined();
});

test("A value axis keeps its range among charts of the same figures", () => {
  const chart = chartOf("stackedBar", VALUES, { axes: { y: { max: 4000 } } });
  expect(chartOfType(chart, "waterfall").spec.axes?.y?.max).toBe(4000);
  expect(chartOfType(chart, "line").spec.axes?.y?.max).toBe(4000);
  const columns = chartOf("clusteredBar", [[30], [40]], { axes: { y: { max: 50 } } });
  expect(chartOfType(columns, "stackedBar").spec.axes?.y?.max).toBeUndefined();
});

test("Totals in thousands stay so in a mekko, which has no usual format for them", () => {
  const chart = chartOf("stackedBar", [[212_400, 58_200]], { formats: { value: { magnitude: 3 } } });
  expect(chartOfType(chart, "mekko").spec.formats).toEqual({ value: { magnitude: 3 } });
});

test("No series takes the colour that was picked for another one", () => {
  const chart = chartOf("waterfall", VALUES, { series: { S1: { color: { accent: 3 } } } });
  const { table, spec } = chartOfType(chart, "stackedBar");
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(2);
});

test("The slices of a doughnut show shares, also where the bars had no formats of their own", () => {
  const chart = chartOf("clusteredBar", [[3, 4]]);
  expect(chartOfType(chart, "donut").spec.formats).toEqual({ share: { magnitude: -2, suffix: "%" } });
});

test("The totals of a waterfall are figures in charts that don't compute them, each series with its own part", () => {
  const labels: ChartSpec["labels"] = { segments: { format: { sign: "always", decimals: 1 } } };
  const lone = chartOfType(chartOf("waterfall", [[182, 52, -19, "e"]], { labels }), "clusteredBar");
  expect(lone.table.values).toEqual([[182, 52, -19, 215]]);
  expect(lone.spec.labels?.segments?.format).toEqual({ decimals: 1 });
  expect(chartOfType(lone, "waterfall").table.values).toEqual([[182, 52, -19, "e"]]);
  const several = chartOf("waterfall", [
    [120, -22, "e"],
    [80, 12, 92],
  ]);
  expect(chartOfType(several, "stackedBar").table.values.map((cells) => cells[2])).toEqual([98, 92]);
});

test("Such figures have the digits and the format of those that they add up", () => {
  const chart = chartOf("waterfall", [[71.8, 19.4, 34.2, -13.1, -7.9, "e"]]);
  const oneDecimal = { decimals: 1, grouping: false };
  chart.table.formats = [[...Array(5).fill(oneDecimal), null]];
  const { values, formats } = chartOfType(chart, "stackedBar").table;
  expect([values[0][5], formats?.[0][5]]).toEqual([104.4, oneDecimal]);
});

test.each([
  ["donut", "clusteredBar", { magnitude: -2, suffix: "%" }],
  ["stackedBar", "stackedBar100", { decimals: 0 }],
] as const)("A %s that becomes a %s labels what that shows", (from, to, format) => {
  const chart = chartOf(from, [[44], [13]], { labels: { segments: { visible: true, format } } });
  expect(chartOfType(chart, to).spec.labels?.segments).toEqual({ visible: true });
});

test.each<ChartType>(["clusteredBar", "stackedBar100", "line", "scatter", "mekko"])(
  "A doughnut that was a %s for a moment looks as before",
  (type) => {
    const { table, spec } = donutSampleModel();
    const nameAndShare: LabelPart[] = [{ kind: "series" }, { kind: "text", text: " " }, { kind: "percent" }];
    spec.series = { ...spec.series, S2: { color: "#ff0000", label: { place: "end" } } };
    spec.points = { "S1:0": { exploded: true, label: { template: nameAndShare } } };
    spec.labels = { ...spec.labels, segments: { visible: true, template: nameAndShare } };
    const other = chartOfType({ table, spec }, type);
    const { series, points, labels } = chartOfType(other, "donut").spec;
    expect([series, points, labels]).toEqual([spec.series, spec.points, spec.labels]);
  },
);

test.each<[ChartType[]]>([[["donut"]], [["donut", "stackedBar"]], [["line", "donut"]]])(
  "Bars that were %j for a moment are the series that they were, with its colours",
  (others) => {
    const looks = { series: { s1: { color: "#7c3aed" } }, points: { "s1:1": { fill: "#dc2626" } } };
    const chart = chartOf("clusteredBar", [[620, 810]], looks);
    chart.table.series[0].id = "s1";
    const { table, spec } = [...others, chart.spec.type].reduce(
      (each, type) => chartOfType(each, type),
      chart,
    );
    expect(table.series).toEqual(chart.table.series);
    expect(spec).toMatchObject(looks);
  },
);

test("Figures that have outgrown the axis in a doughnut aren't cut off as columns", () => {
  const ring = chartOfType(chartOf("clusteredBar", [[8, 5]], { axes: { y: { max: 9 } } }), "donut");
  ring.table.values[0][0] = 19;
  expect(chartOfType(ring, "clusteredBar").spec.axes?.y?.max).toBeUndefined();
});

test("A slice that was added to the bars takes no other one's colour", () => {
  const bars = chartOfType(donutSampleModel(), "clusteredBar");
  bars.table.categories.splice(1, 0, "Africa");
  bars.table.values[0].splice(1, 0, 5);
  const { table, spec } = chartOfType(bars, "donut");
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(5);
});
