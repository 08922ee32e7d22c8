import { describe, expect, test } from "vitest";
import type {
  AxesSpec,
  AxisSpec,
  Cell,
  ChartSpec,
  ChartType,
  FormatValue,
  Table,
} from "../../kernel/model/chartModel";
import { valueTickWriter } from "./axisParts";
import { buildRenderModel } from "./buildRenderModel";

function tableOf(...rows: Cell[][]): Table {
  return {
    categories: rows[0].map((_, i) => `C${i + 1}`),
    series: rows.map((_, i) => ({ id: `S${i + 1}`, name: `Series ${i + 1}` })),
    values: rows,
  };
}

function specOf(type: ChartType, rest: Partial<ChartSpec> = {}): ChartSpec {
  return { version: "2.0.0", type, data: { kind: "embedded" }, ...rest };
}

const VIEWPORT = { width: 600, height: 300 };
const range = (from: number, to: number, step: number) =>
  Array.from({ length: Math.round((to - from) / step) + 1 }, (_, i) => from + i * step);

describe("The value axis", () => {
  const bars = tableOf([0, 42, 97]);
  test.each<[string, Table, AxesSpec, number[], number[]]>([
    ["ends on a whole step", bars, {}, [0, 100], range(0, 100, 10)],
    ["has about the set number of ticks", bars, { y: { ticks: { count: 5 } } }, [0, 100], range(0, 100, 20)],
    [
      "gets a step of room where data end on a tick",
      tableOf([0, 100]),
      { y: { ticks: { count: 5 } } },
      [0, 120],
      range(0, 120, 20),
    ],
    ["keeps a fixed step", bars, { y: { ticks: { step: 25 } } }, [0, 100], range(0, 100, 25)],
    [
      "ignores a step of far too many ticks",
      bars,
      { y: { ticks: { step: 1e-9 } } },
      [0, 100],
      range(0, 100, 10),
    ],
    ["starts at a fixed end", bars, { y: { min: 20 } }, [20, 100], range(20, 100, 10)],
    ["spreads equal ends", bars, { y: { min: 50, max: 50 } }, [49, 51], [49, 50, 51]],
    [
      "steps by whole shown percents",
      tableOf([0.01, 0.035]),
      { y: { labels: { format: { magnitude: -2 } } } },
      [0, 0.04],
      [0, 0.01, 0.02, 0.03, 0.04],
    ],
  ])("%s", (_, table, axes, domain, ticks) => {
    const model = buildRenderModel(table, specOf("clusteredBar", { axes }), VIEWPORT);
    expect(model.yDomain).toEqual(domain);
    expect(model.yTicks).toEqual(ticks);
  });

  test("has fewer ticks where the text of the whole chart is larger", () => {
    const spec = specOf("clusteredBar", { axes: { y: { labels: {} } }, text: { size: 24 } });
    expect(buildRenderModel(bars, spec, VIEWPORT).yTicks).toEqual(range(0, 100, 20));
  });

  test("has no ticks inside a break, and closer ones beside it", () => {
    const spec = specOf("clusteredBar", { annotations: [{ type: "axisBreak", from: 40, to: 960 }] });
    const { yTicks } = buildRenderModel(tableOf([30, 990]), spec, VIEWPORT);
    expect(yTicks).toEqual([0, 10, 20, 30, 40, 960, 970, 980, 990, 1000]);
  });

  test.each([30, 45, 60])("shows the data on a chart %d px high", (height) => {
    const { yDomain, yTicks } = buildRenderModel(tableOf([-50, 97]), specOf("clusteredBar"), {
      width: 90,
      height,
    });
    expect(yDomain[1] - yDomain[0]).toBeLessThan(500);
    expect(yTicks.length).toBeGreaterThan(0);
  });

  test("leaves room between tick labels that stand side by side", () => {
    const spec = specOf("clusteredBar", { orientation: "right", axes: { y: { labels: {} } } });
    const { yTicks } = buildRenderModel(tableOf([800_000, 1_900_000]), spec, { width: 400, height: 300 });
    expect(yTicks).toEqual([0, 500_000, 1_000_000, 1_500_000, 2_000_000]);
  });
});

test("However long an axis and whatever its range and format, it has round steps with labels of their own", () => {
  const formats: FormatValue[] = [
    {},
    { decimals: 0 },
    { decimals: 1, suffix: " Mio. €" },
    { magnitude: -2 },
    "sheet",
  ];
  const cases = [1.07, 1.31, 2.1, 3.7, 4.99, 8.5, 9.7].flatMap((digits) =>
    [0.001, 1, 1000, 1e10].flatMap((unit) =>
      [0, -0.4, 0.9].flatMap((low) =>
        [200, 500, 900].flatMap((height) =>
          formats.map((format) => ({ values: [low * digits * unit, digits * unit], height, format })),
        ),
      ),
    ),
  );
  const odd = cases.filter(({ values, height, format }) => {
    const lines = tableOf(
      values,
      values.map((value) => 37 * value),
    );
    const spec = specOf("stackedBar", {
      axes: { y: { labels: { format } } },
      series: { S2: { shape: "line", axis: "y2" } },
    });
    const { table, yTicks, yRightTicks = [] } = buildRenderModel(lines, spec, { width: 400, height });
    return (
      [
        ["y", yTicks],
        ["y2", yRightTicks],
      ] as const
    ).some(([name, ticks]) => {
      const texts = new Set(ticks.map(valueTickWriter(table, spec, name, ticks)));
      const digits = Number((ticks[1] - ticks[0]).toExponential(6).split("e")[0]);
      return ticks.length < 3 || texts.size < ticks.length || ![1, 2, 2.5, 5].includes(digits);
    });
  });
  expect(odd).toEqual([]);
});

describe("A line on the second value axis", () => {
  const table = tableOf([10, 20, 36], [0.12, 0.3, 0.55]);
  const series = { S2: { shape: "line", axis: "y2" } } as const;

  test("has ticks of its own without grid lines", () => {
    const model = buildRenderModel(table, specOf("stackedBar", { series }), VIEWPORT);
    expect(model.yDomain).toEqual([0, 40]);
    expect(model.yRightDomain).toEqual([0, 0.6]);
    expect(model.yRightTicks).toEqual(Array.from({ length: 13 }, (_, i) => (5 * i) / 100));
  });

  test("shares the grid lines of the first", () => {
    const ticksWith = (step: number, y2?: AxisSpec) => {
      const axes: AxesSpec = { y: { grid: { visible: true }, ticks: { step } }, y2 };
      return buildRenderModel(table, specOf("stackedBar", { series, axes }), VIEWPORT).yRightTicks;
    };
    expect(ticksWith(10)).toEqual([0, 0.15, 0.3, 0.45, 0.6]);
    expect(ticksWith(6)).toEqual([0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6]);
    expect(ticksWith(10, { max: 1 })).toEqual([0, 0.25, 0.5, 0.75, 1]);
  });

  test.each<ChartType>(["stackedBar", "clusteredBar"])("doesn't flatten the bars of a %s", (type) => {
    const model = buildRenderModel(tableOf([10, 36], [9000, 12_000]), specOf(type, { series }), VIEWPORT);
    expect(model.yDomain).toEqual([0, 40]);
  });
});

test("Bubbles keep 0 on the axis, stay inside it, and have the mean size where none is given", () => {
  const table: Table = {
    categories: [],
    series: [{ id: "S1", name: "", x: [1, 2, 3], sizes: [4, 8], pointLabels: ["A"] }],
    values: [[950, 1000, "980"]],
  };
  const model = buildRenderModel(table, specOf("bubble"), VIEWPORT);
  expect(model.yDomain[0]).toBe(0);
  expect(model.yDomain[1]).toBeGreaterThan(1000);
  expect(model.series[0]).toMatchObject({
    values: [950, 1000, 980],
    sizes: [4, 8, 6],
    pointLabels: ["A", "", ""],
  });
});

test("The axis of a 100 % chart has shares, also of amounts", () => {
  const formats = [[{ prefix: "€", suffix: "m" }]];
  const spec = specOf("stackedBar100", { axes: { y: { labels: { format: "sheet" } } } });
  expect(valueTickWriter({ ...tableOf([120]), formats }, spec, "y", [0, 100])(100)).toBe("100%");
});

test("Chart-wide text reaches every label and shows no axis that was hidden", () => {
  const spec = specOf("stackedBar100", {
    text: { size: 20, family: "Calibri", color: "#123456" },
    axes: { x: { labels: { style: { fontSize: 9, color: "#f00" } } } },
    annotations: [
      {
        type: "level",
        from: { categoryIndex: 0 },
        to: { categoryIndex: 1 },
        label: { style: { background: "#000" } },
      },
    ],
  });
  const drawn = buildRenderModel(tableOf([1, 2]), spec, VIEWPORT).spec;
  expect(drawn.axes?.x?.labels?.style).toEqual({ fontSize: 20, fontFamily: "Calibri", color: "#f00" });
  expect(drawn.axes?.y?.labels?.visible).toBe(false);
  expect(drawn.labels?.totals?.style).toEqual({ fontSize: 20, fontFamily: "Calibri", color: "#123456" });
  expect(drawn.annotations?.[0].label?.style).toEqual({
    fontSize: 20,
    fontFamily: "Calibri",
    background: "#000",
  });
});

test("In a small chart texts shrink, unless they have a size of their own", () => {
  const sizesIn = (width: number, height: number, text?: ChartSpec["text"]) => {
    const totals = { visible: true, style: { fontSize: 13 } };
    const spec = specOf("stackedBar", { text, title: { text: "Sales" }, labels: { totals } });
    const { title, labels } = buildRenderModel(tableOf([1, 2]), spec, { width, height }).spec;
    return [title?.fontSize, labels?.segments?.style?.fontSize, labels?.totals?.style?.fontSize];
  };
  expect(sizesIn(600, 300)).toEqual([undefined, undefined, 13]);
  expect(sizesIn(200, 120)).toEqual([11, 10, 13]);
  expect(sizesIn(200, 120, { size: 12 })).toEqual([11, 12, 12]);
});

test("A reference line for the mean follows the data", () => {
  const spec = specOf("clusteredBar", { annotations: [{ type: "refLine", y: 1, source: "mean" }] });
  const model = buildRenderModel(tableOf([10, 30]), spec, VIEWPORT);
  expect(model.spec.annotations).toEqual([{ type: "refLine", y: 20, source: "mean" }]);
});
