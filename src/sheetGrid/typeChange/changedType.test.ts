// Whatever type a chart takes for a time, nothing is lost on the way back: compared by names, over all types that the
// menu offers.
import { describe, expect, test } from "vitest";
import type { ChartModel, ChartType } from "../../kernel/model/chartModel";
import { chartByName } from "../../testing/chartByName";
import { chartOf } from "../../testing/chartOf";
import { decorated, SHEET_CHARTS } from "../../testing/decoratedCharts";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { type OpenSheet, openSheet } from "../../testing/openSheet";
import type { LineKind } from "../gridTypes";
import { changedType, type TypedChart } from "./changedType";

const TYPES: ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "line",
  "scatter",
  "donut",
  "mekko",
];

const CHARTS = Object.entries({
  ...SHEET_CHARTS,
  horizontalBars() {
    const { table, spec } = EDITABLE_CHARTS.clusteredBar();
    const y = { line: {}, ticks: {}, labels: {}, grid: { visible: true } };
    spec.axes = { ...spec.axes, y };
    spec.orientation = "right";
    return { table, spec };
  },
}).filter(([, build]) => TYPES.includes(build().spec.type));

const through = (chart: TypedChart, ...types: ChartType[]) => types.reduce(changedType, chart);

/** A slice has its colour by its name: it was a category meanwhile. */
function parts({ table, spec }: ChartModel): Record<string, unknown> {
  const all = chartByName({ table, spec });
  if (spec.type !== "donut") return all;
  const named = Object.entries(all).map(([key, part]) => {
    const [, kind, row] = /^(colour|series look) \/ row (\d+)$/.exec(key) ?? [];
    return [row ? `${kind} / ${table.series[Number(row) - 1].name}` : key, part];
  });
  return Object.fromEntries(named);
}

/** In the sheet of its present type. */
function edited(chart: TypedChart, edit: (sheet: ReturnType<typeof openSheet>) => void): TypedChart {
  const sheet = openSheet(chart);
  edit(sheet);
  return { ...chart, ...sheet.document.sheet };
}

describe.each(CHARTS)("%s", (_, build) => {
  const chart = decorated(build);
  const { type } = chart.spec;
  const others = TYPES.filter((other) => other !== type);

  test.each(others)("comes back from %s as it was", (other) => {
    expect(parts(through(chart, other, type))).toEqual(parts(chart));
    expect(parts(through(chart, other, type, other, type))).toEqual(parts(chart));
  });

  test.each(others)("comes back from %s and any third type as it was", (other) => {
    for (const third of others)
      if (third !== other) expect(parts(through(chart, other, third, type)), third).toEqual(parts(chart));
  });

  test.each(others)(
    "comes back from %s with a figure that was changed there, and all else as it was",
    (other) => {
      const there = through(chart, other);
      const back = through(
        edited(there, (sheet) => {
          const [r, c] =
            other === "donut"
              ? [0, 1]
              : other === "scatter"
                ? [1, 2]
                : [other.startsWith("stacked") ? 2 : 1, 1];
          sheet.type(r, c, "3");
        }),
        type,
      );
      const [{ name, pointLabels }] = chart.table.series;
      const first = type === "donut" ? name : `${name} / ${pointLabels?.[0] ?? chart.table.categories[0]}`;
      const [before, after] = [chart, back].map(parts);
      const isFirst = (key: string) =>
        key.startsWith(`figure / ${first}`) || key.startsWith(`print / ${first}`);
      const rest = (all: Record<string, unknown>) =>
        Object.fromEntries(Object.entries(all).filter(([key]) => !isFirst(key)));
      expect(rest(after)).toEqual(rest(before));
      expect(Object.entries(after).find(([key]) => isFirst(key))?.[1]).toContain(3);
    },
  );
});

test("a type that the chart never had also shows what the present one doesn't", () => {
  const bubbles = SHEET_CHARTS.bubble();
  const [{ x, sizes, pointLabels }] = bubbles.table.series;
  Object.assign(bubbles.spec.axes?.x?.title ?? {}, { text: "Growth" });
  expect(through(bubbles, "clusteredBar").spec.axes?.x?.title).toBeUndefined();
  const points = through(bubbles, "clusteredBar", "scatter");
  expect(points.spec.axes?.x?.title?.text).toBe("Growth");
  expect(points.table.series).toMatchObject([{ x, sizes, pointLabels }]);
  expect(points.table.values).toEqual(bubbles.table.values);

  const lying = SHEET_CHARTS.bar();
  lying.spec.orientation = "right";
  expect(through(lying, "line", "clusteredBar").spec.orientation).toBe("right");
});

test("a look that was given to another type comes along", () => {
  const bars = decorated(SHEET_CHARTS.bar);
  const line = through(bars, "scatter", "line");
  line.spec.series = { ...line.spec.series, A: { ...line.spec.series?.A, color: "#00ff00" } };
  line.spec.title = { text: "Growth" };
  const { spec } = through(line, "mekko", "stackedBar");
  expect(spec).toEqual({
    ...bars.spec,
    title: line.spec.title,
    series: { ...bars.spec.series, A: { ...bars.spec.series?.A, color: "#00ff00" } },
  });
});

test("bars made from a doughnut are named as its pasted header was", () => {
  const rows = [
    ["Region", "Revenue"],
    ["North", "3"],
    ["South", "4"],
  ];
  const ring = edited(SHEET_CHARTS.donut(), (sheet) => {
    sheet.paste(rows);
    sheet.reopen();
    sheet.type(0, 1, "5");
  });
  expect(through(ring, "clusteredBar").table).toMatchObject({
    categories: ["North", "South"],
    series: [{ name: "Revenue" }],
    values: [[5, 4]],
  });
  const lone = edited(ring, (sheet) => sheet.delete("rows", "North"));
  expect(lone.table).toMatchObject({ categories: [""], series: [{ name: "South" }] });
});

/** Where the sheet has a line for each category, or for the points or slices that have taken its name. */
function categoryLines({ table, spec }: ChartModel): { kind: LineKind; names: string[] } | undefined {
  if (spec.type === "scatter") return { kind: "rows", names: table.series[0].pointLabels ?? [] };
  if (spec.type !== "donut") return { kind: "cols", names: table.categories };
  const names = table.series.map(({ name }) => name);
  return table.categories.length === 1 ? { kind: "rows", names } : undefined;
}

/** Each returns the categories that it is about. */
const ACTS: Record<string, (sheet: OpenSheet, kind: LineKind, names: readonly string[]) => string[]> = {
  renamed(sheet, kind, [, name]) {
    const line = sheet.lineOf(kind, name);
    sheet.type(kind === "rows" ? line : 0, kind === "rows" ? 0 : line, "New");
    return [name, "New"];
  },
  deleted(sheet, kind, [first, second]) {
    for (const name of [first, second]) sheet.delete(kind, name);
    return [first, second];
  },
  inserted(sheet, kind, [, name]) {
    const line = sheet.lineOf(kind, name);
    sheet.insert(kind, line);
    if (kind === "rows") {
      const isPoint = sheet.texts()[line].length > 2;
      sheet.type(line, 0, "New");
      sheet.type(line, isPoint ? 2 : 1, "3");
    } else {
      sheet.type(0, line, "New");
      for (const [r, [series]] of sheet.texts().entries()) if (r > 0 && series) sheet.type(r, line, "3");
    }
    return ["New"];
  },
};

describe.each(["column", "clusteredBar", "scatter", "donut"])("%s", (name) => {
  const chart = decorated(SHEET_CHARTS[name]);
  const others = TYPES.filter((type) => type !== chart.spec.type && categoryLines(through(chart, type)));
  describe.each(others)("with a category changed as %s", (type) => {
    test.each(Object.entries(ACTS))("%s", (_, act) => {
      const there = through(chart, type);
      const { kind, names } = categoryLines(there) ?? { kind: "cols", names: [] };
      let changed: string[] = [];
      const back = through(
        edited(there, (sheet) => {
          changed = act(sheet, kind, names);
        }),
        chart.spec.type,
      );
      const isOther = (key: string) => !key.split(" / ").some((each) => changed.includes(each));
      const others = (model: ChartModel) =>
        Object.fromEntries(Object.entries(parts(model)).filter(([key]) => isOther(key)));
      expect(others(back)).toEqual(others(chart));
    });
  });
});

test("the slices of a doughnut show shares, also where the bars had no formats of their own", () => {
  const chart = EDITABLE_CHARTS.clusteredBar();
  delete chart.spec.formats;
  expect(changedType(chart, "donut").spec.formats).toEqual({ share: { magnitude: -2, suffix: "%" } });
});

test("the totals of a waterfall are figures in charts that don't compute them", () => {
  const chart = chartOf("waterfall", [[182, 52, -19, "e"]]);
  expect(changedType(chart, "clusteredBar").table.values).toEqual([[182, 52, -19, 215]]);
});

test("in a total of several series, each has its own part", () => {
  const chart = chartOf("waterfall", [
    [120, -22, "e"],
    [80, 12, 92],
  ]);
  const changed = changedType(chart, "stackedBar");
  expect(changed.table.values.map((cells) => cells[2])).toEqual([98, 92]);
  expect(changedType(changed, "waterfall").table.values).toEqual(chart.table.values);
});

test("such figures have the digits and the format of those that they add up", () => {
  const chart = chartOf("waterfall", [[71.8, 19.4, 34.2, -13.1, -7.9, "e"]]);
  const oneDecimal = { decimals: 1, grouping: false };
  chart.table.formats = [[...Array(5).fill(oneDecimal), null]];
  const { values, formats } = changedType(chart, "stackedBar").table;
  expect([values[0][5], formats?.[0][5]]).toEqual([104.4, oneDecimal]);
});

test.each([
  ["donut", "clusteredBar", { magnitude: -2, suffix: "%" }],
  ["stackedBar", "stackedBar100", { decimals: 0 }],
] as const)("a %s that becomes a %s labels what that shows, and is back as it was", (from, to, format) => {
  const chart = chartOf(from, [[44], [13]], { labels: { segments: { visible: true, format } } });
  const changed = changedType(chart, to);
  expect(changed.spec.labels?.segments).toEqual({ visible: true });
  expect(changedType(changed, from).spec.labels?.segments?.format).toEqual(format);
});
