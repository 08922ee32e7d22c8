import { describe, expect, test } from "vitest";
import { BUSINESS_CHARTS } from "../../../gallery/businessCharts";
import { DEMANDING_CHARTS } from "../../../gallery/demandingCharts";
import { DEMANDING_POINT_CHARTS } from "../../../gallery/demandingPoints";
import { elementsOfKind } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { chartStarters } from "../../kernel/factory/chartStarters";
import { appVersion } from "../../kernel/migrations/versions";
import type { Cell, ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { formatNumber } from "../../kernel/model/numberFormat";
import { seriesColor } from "../../kernel/model/palette";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { liveChart } from "../../testing/liveChart";
import { openSheet } from "../../testing/openSheet";
import { chart } from "../../testing/slideElements";
import { studioToolsOn } from "../../testing/studioTools";
import { builtPart } from "./builtChart";

function withChart(model: ChartModel, style?: Style) {
  const element = { ...chart("c", [100, 100, 600, 300]), ...structuredClone(model), edited: true };
  const tools = studioToolsOn({ elements: [element], style });
  return {
    update: (changes: object) => tools.call("update_chart", { elementId: "c", ...changes }),
    /** What an agent reads of the chart. */
    told: async () => (await tools.call("get_slide")).elements[0].chartInput,
    now: (): ChartModel => {
      const [{ table, spec }] = elementsOfKind(tools.elements(), "chart");
      return { table, spec };
    },
  };
}

/** With settings that no agent can send. */
const LINKED = chartOf(
  "stackedBar100",
  [
    [4, "", 6],
    [3, 7, 8],
  ],
  {
    data: { kind: "gsheet", fileId: "f", sheet: "Sales", range: "A1:D3" },
    categoryOrder: "descending",
    formats: { value: { decimals: 1, prefix: "€" }, share: { decimals: 1 } },
    points: { "S2:1": { pattern: "dots", label: { offset: { dxPx: 5, dyPx: 0 } } } },
    labels: { segments: { visible: false, exclude: { categories: [2] } } },
  },
);
LINKED.table.totals = [34, 44, 54];

const PLAN: ChartModel = {
  table: {
    corner: "Task",
    categories: ["Owner", "Begin", "End", "Start 2", "End 2"],
    series: [
      { id: "r1", name: "Design" },
      { id: "r2", name: "Build" },
    ],
    values: [
      ["Ann", "2026-01-05", "2026-01-30", "2026-03-02", "2026-03-06"],
      ["Bob", "2026-02-02", "2026-04-30", "", ""],
    ],
    textColumns: [0, 1, 2, 3, 4],
  },
  spec: {
    version: appVersion(),
    type: "gantt",
    data: { kind: "embedded" },
    gantt: {
      columns: (["text", "start", "end", "start", "end"] as const).map((kind) => ({ kind })),
      calendar: { start: "2026-01-01", end: "2026-05-01", rowSeparators: { width: 1 } },
      inclusiveEnds: true,
      items: { "r1:1": { progress: 40 } },
      brackets: [{ id: "b", row: "r2", from: "2026-02-01", to: "2026-03-01" }],
      shades: [{ id: "own", from: "2026-02-01", to: "2026-02-08", fill: "#eeeeee" }],
    },
    points: { "r1:3": { fill: "#aa0000" } },
  },
};

const CHARTS: [string, ChartModel][] = [
  ["a linked sheet", LINKED],
  ["a plan", PLAN],
  ...chartStarters.map(({ label, build }): [string, ChartModel] => [label, build()]),
  ...Object.entries(EDITABLE_CHARTS).map(([name, build]): [string, ChartModel] => [
    `editable ${name}`,
    build(),
  ]),
  ...Object.entries(BUSINESS_CHARTS).map(([name, model]): [string, ChartModel] => [
    `business ${name}`,
    model,
  ]),
  ...[DEMANDING_CHARTS, DEMANDING_POINT_CHARTS].flatMap((charts) =>
    Object.entries(charts).flatMap(([name, models]) =>
      models.map((model, i): [string, ChartModel] => [`demanding ${name} ${i}`, model]),
    ),
  ),
];

describe("an update changes what it names, and nothing else", () => {
  test.each(CHARTS)("a title for %s", async (_, model) => {
    const { update, now } = withChart(model);
    const answer = await update({ title: "Only this" });
    const { title = {}, ...spec } = model.spec;
    expect(now()).toEqual({ table: model.table, spec: { ...spec, title: { ...title, text: "Only this" } } });
    expect(answer.notes).toBeUndefined();
  });

  const withFigures = CHARTS.filter(([, { spec }]) => !["agenda", "gantt"].includes(spec.type));
  test.each(withFigures)("one figure of %s", async (_, model) => {
    const { update, now, told } = withChart(model);
    const { table, records } = await told();
    const changed = { table, records };
    const figures: Cell[][] = changed.table?.values ?? [];
    const isFigure = (cell: Cell) => Number.isFinite(Number.parseFloat(String(cell)));
    const row = figures.findIndex((cells) => cells.some(isFigure));
    const column = figures[row]?.findIndex(isFigure) ?? 0;
    if (changed.table) figures[row][column] = Number.parseFloat(String(figures[row][column])) - 1;
    const { notes } = await update(withoutUnset(changed));
    const cellsOf = ({ table: { values, series } }: ChartModel) =>
      [values, ...series.map(({ x, sizes }) => [x ?? [], sizes ?? []])].flat(2);
    const before = cellsOf(model);
    const after = cellsOf(now());
    expect(after.filter((cell, i) => cell !== before[i])).toHaveLength(changed.table ? 1 : 0);
    expect(now().table.totals).toEqual(model.table.totals);
    const isLinked = model.spec.data.kind === "gsheet";
    expect(now().spec).toEqual({ ...model.spec, ...(isLinked && { data: { kind: "embedded" } }) });
    expect(notes).toEqual(isLinked ? [expect.stringContaining("the link is gone")] : undefined);
  });

  test("an activity that moves and one that is new, in a plan with more than an agent can say", async () => {
    const { update, now } = withChart(PLAN);
    await update({
      gantt: {
        activities: [
          { name: "Design", start: "2026-01-12", end: "January 2026" },
          { name: "Launch", milestone: "2026-06-01" },
          { name: "Build", start: "2026-02-02", end: "2026-04-30" },
        ],
      },
    });
    const { table, spec } = now();
    expect(table.values).toEqual([
      ["Ann", "2026-01-12", "2026-01-31", "2026-03-02", "2026-03-06", ""],
      ["", "", "", "", "", "2026-06-01"],
      ["Bob", "2026-02-02", "2026-04-30", "", "", ""],
    ]);
    const { gantt = {}, points } = PLAN.spec;
    expect([spec.points, spec.gantt]).toEqual([
      points,
      {
        ...gantt,
        columns: [...(gantt.columns ?? []), { kind: "milestone" }],
        calendar: { ...gantt.calendar, end: "2026-06-08" },
      },
    ]);
  });
});

test("a chart of another type has one text size, as before", async () => {
  const donut = chartStarters.find(({ build }) => build().spec.type === "donut")?.build();
  const { update, now } = withChart(donut!, newStyle());
  await update({ chart_type: "clusteredBar", orientation: "horizontal" });
  const { labels, axes } = now().spec;
  const shown = [labels?.segments, labels?.categories, axes?.x?.labels, axes?.y?.labels];
  expect(shown.map((label) => label?.style?.fontSize)).toEqual(shown.map(() => undefined));
});

test("figures with decimals keep them in a chart of whole numbers that the user has inserted", async () => {
  const starter = chartStarters.find(({ build }) => build().spec.type === "waterfall")?.build();
  if (!starter) throw new Error("No waterfall to insert");
  const { update, now } = withChart(starter, newStyle());
  const table = { categories: ["Revenue", "Fuel", "EBIT"], series: [{ name: "Result" }] };
  await update({ unit: "EUR m", table: { ...table, values: [[42, -18.4, "total"]] } });
  expect(now().spec.formats?.value).toBe("sheet");
  expect(now().table.formats).toEqual([[{ decimals: 1 }, { decimals: 1 }, null]]);
});

test("the total of a bridge has the decimals of its new figures", async () => {
  const model = chartOf("waterfall", [[32.6, 4.1, "e"]]);
  model.table.formats = [[{ decimals: 1 }, { decimals: 1 }, { decimals: 1 }]];
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  const table = { categories, series: series.map(({ name }) => ({ name })) };
  await update({ unit: "EUR k", table: { ...table, values: [[32600, 4100, "total"]] } });
  expect(
    now()
      .table.formats?.flat()
      .some((format) => format?.decimals),
  ).toBeFalsy();
});

test("a chart that an agent has made shows the decimals of new figures, also after the user has changed its looks", async () => {
  const tools = studioToolsOn({ elements: [], style: newStyle() });
  const table = (sales: number[], margin: number[]) => ({
    categories: ["A", "B"],
    series: [{ name: "Sales" }, { name: "Margin, %" }],
    values: [sales, margin],
  });
  const line = { line_series: ["Margin, %"] };
  await tools.call("add_chart", { chart_type: "stackedBar", table: table([1240, 860], [14, 9]), ...line });
  const [made] = elementsOfKind(tools.elements(), "chart");
  const { update, now } = withChart(
    { table: made.table, spec: { ...made.spec, bars: { gapWidth: 20 } } },
    newStyle(),
  );
  await update({ table: table([1.24, 0.86], [14.2, 9.5]) });
  expect(now().spec.formats?.value).toMatchObject({ decimals: 2 });
  expect(now().spec.labels?.points?.format).toMatchObject({ decimals: 1 });
});

test("a chart that nobody has changed by hand looks like a new one of its next type", async () => {
  const tools = studioToolsOn({ elements: [], style: newStyle() });
  const series = [{ name: "Sales" }, { name: "Margin, %" }];
  const values = [
    [1240, 860],
    [14, 9],
  ];
  const table = { categories: ["A", "B"], series, values };
  const line = { line_series: ["Margin, %"] };
  await tools.call("add_chart", { chart_type: "clusteredBar", table, ...line });
  const [{ id: elementId }] = elementsOfKind(tools.elements(), "chart");
  for (const [chart_type, lines] of [["stackedBar", line], ["line"], ["clusteredBar", line]] as const) {
    await tools.call("update_chart", { elementId, chart_type });
    await tools.call("add_chart", { chart_type, table, ...lines });
    const looks = elementsOfKind(tools.elements(), "chart").map(({ spec }) => builtPart(spec));
    expect(looks[0]).toEqual(looks.at(-1));
  }
});

test("columns that were a ring of one year in between look as before", async () => {
  const tools = studioToolsOn({ elements: [], style: newStyle() });
  const [years, names] = [
    ["2024", "2025"],
    ["Berlin", "Kiel", "Ulm"],
  ];
  const columns = {
    chart_type: "stackedBar",
    table: { categories: years, series: names.map((name) => ({ name })), values: names.map(() => [4, 6]) },
  };
  const ring = { categories: names, series: [{ name: "2025" }], values: [[6, 6, 6]] };
  await tools.call("add_chart", columns);
  const [{ id: elementId, spec }] = elementsOfKind(tools.elements(), "chart");
  for (const changes of [{ chart_type: "donut", table: ring }, columns])
    await tools.call("update_chart", { elementId, ...changes });
  const [now] = elementsOfKind(tools.elements(), "chart");
  const looksOf = ({ legend, series }: ChartSpec) => [legend, Object.values(series ?? {})];
  expect(looksOf(now.spec)).toEqual(looksOf(spec));
});

test("no column has the colour of the line over them after a change of type with a new series", async () => {
  const tools = studioToolsOn({ elements: [], style: newStyle() });
  const tableOf = (...names: string[]) => ({
    categories: ["A", "B"],
    series: names.map((name) => ({ name })),
    values: names.map(() => [14, 9]),
  });
  const made = { chart_type: "clusteredBar", table: tableOf("Sales", "Margin"), line_series: ["Margin"] };
  await tools.call("add_chart", made);
  const [{ id: elementId }] = elementsOfKind(tools.elements(), "chart");
  const table = tableOf("Services", "Sales", "Margin");
  await tools.call("update_chart", { elementId, chart_type: "stackedBar", table });
  const [now] = elementsOfKind(tools.elements(), "chart");
  const colors = now.table.series.map(({ id }) => seriesColor(now.spec, now.table, id, []));
  expect(new Set(colors).size).toBe(3);
});

test("series of the same name keep their own figures", async () => {
  const [categories, series] = [
    ["Q1", "Q2"],
    [{ name: "Core" }, { name: "Core" }],
  ];
  const { update, now } = withChart(
    chartOf("line", [
      [51, ""],
      [2.4, 2.5],
    ]),
  );
  const values = [
    ["51", ""],
    ["2.4", "3.1"],
  ];
  await update({ table: { categories, series, values } });
  expect(now().table.values).toEqual([
    [51, ""],
    [2.4, 3.1],
  ]);
});

test("a new title leaves what was chosen for former figures", async () => {
  const [amounts, shares] = [
    ["612", "655"],
    ["56%", "57%"],
  ].map((cells) => [
    ["", "A", "B"],
    ["S1", ...cells],
  ]);
  const value = { prefix: "€", suffix: "m" };
  const sheet = openSheet(chartOf("clusteredBar", [[612, 655]], { formats: { value } }));
  sheet.paste(shares);
  const { update, now } = withChart(sheet.document.sheet);
  expect(await update({ title: "Shares" })).not.toContain("changes nothing");
  const titled = openSheet(now());
  titled.paste(amounts);
  expect(titled.document.sheet.spec.formats?.value).toEqual(value);
});

test.each([
  [chartOf("waterfall", [[612, 85, "e"]]), "B"],
  [
    chartOf("line", [
      [6, 8],
      [4, 5],
    ]),
    "Series 2",
  ],
])("colours that an agent has sent are taken back by an empty record", async (model, name) => {
  const { update, now } = withChart(model, newStyle());
  const colors = () => {
    const { series, points } = now().spec;
    return Object.values({ ...series, ...points }).flatMap((looks) => Object.values(withoutUnset(looks)));
  };
  await update({ colors: { [name]: "#16a34a" } });
  expect(colors()).toEqual(["#16a34a"]);
  await update({ colors: {} });
  expect(colors()).toEqual([]);
});

test.each([{}, { followsCells: true }])(
  "figures in another unit, and back, have the decimals that they need: %o",
  async (value) => {
    const model = chartOf("stackedBar", [[2140, 2095, 1980]], { formats: { value } });
    model.table.formats = [[{ grouping: true }, { grouping: true }, { grouping: true }]];
    const { update, now } = withChart(model, newStyle());
    const { categories, series } = model.table;
    const decimals = async (values: number[]) => {
      await update({ table: { categories, series: series.map(({ name }) => ({ name })), values: [values] } });
      return now().table.formats?.[0].map((format) => format?.decimals ?? 0);
    };
    expect(await decimals([2.14, 2.095, 1.98])).toEqual([3, 3, 3]);
    expect(await decimals([2.1, 2.1, 2])).toEqual([1, 1, 1]);
    expect(await decimals([2.234567, 2.4, 1.98])).toEqual([3, 3, 3]);
    expect(await decimals([2140, 2095, 1980])).toEqual([0, 0, 0]);
  },
);

test.each([
  ["computed figures beside whole ones", [1250, 15], [1300.333333333, 15.6666666667], [0, 2]],
  ["other prices", [1250.75, 19.99], [1310.25, 21.49], [2, 2]],
  ["a whole number among others", [12.5, 13.1], [14, 13.2], [1, 1]],
])("%s are printed with the decimals of their series", async (_, before, after, expected) => {
  const rows = (figures: number[]) => figures.map((figure) => [figure]);
  const model = chartOf("stackedBar", rows(before), { formats: { value: "sheet" } });
  if (!before.every(Number.isInteger))
    model.table.formats = rows(before).map(() => [{ decimals: expected[1] }]);
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  await update({ table: { categories, series: series.map(({ name }) => ({ name })), values: rows(after) } });
  expect(now().table.formats).toEqual(expected.map((decimals) => [{ decimals }]));
});

test("an agent reads and sends percentages in the cells in percent, also small ones", async () => {
  const percent = { magnitude: -2, suffix: "%", grouping: false };
  const model = chartOf("clusteredBar", [[0.12, 0.15, 0.09]], { formats: { value: "sheet" } });
  model.table.formats = [[percent, percent, percent]];
  const { update, now, told } = withChart(model);
  const { categories, series } = model.table;
  const labels = async (...figures: Cell[]) => {
    const table = { categories, series: series.map(({ name }) => ({ name })), values: [figures] };
    await update({ table, unit: "%" });
    const texts = now().table.values[0].map((value, i) => formatNumber(value, now().table.formats?.[0][i]));
    expect((await told()).table.values).toEqual([texts]);
    return texts;
  };
  expect(await labels(13, 15.5, 8)).toEqual(["13.0%", "15.5%", "8.0%"]);
  expect(now().table.values).toEqual([[0.13, 0.155, 0.08]]);
  expect(await labels(12, 16, 8)).toEqual(["12%", "16%", "8%"]);
  expect(await labels("1.2%", "0.9%", "0.13%")).toEqual(["1.20%", "0.90%", "0.13%"]);

  const table = { categories, series: series.map(({ name }) => ({ name })), values: [[12, 15.5, 8]] };
  await update({ table, annotations: [{ kind: "refLine", value: 10 }] });
  expect(now().spec.annotations).toMatchObject([{ type: "refLine", y: 0.1 }]);
  expect((await told()).annotations).toMatchObject([{ value: 10 }]);

  for (const values of [[["0.4%", "0.5%", "0.6%"]], [["40%", "50%", "60%"]]]) {
    await update({ table: { ...table, values } });
  }
  expect(now().table.values).toEqual([[0.4, 0.5, 0.6]]);
});

test.each(["stackedBar", "line"] as const)("the names of all series of a %s stand together", async (type) => {
  for (const series of [
    undefined,
    { S1: { label: { place: "start" } } },
    { S1: { label: { place: "hidden" } } },
  ] as const) {
    const { update, now } = withChart(chartOf(type, [[4, 6]], { series }));
    const names = ["Series 1", "City"].map((name) => ({ name }));
    const values = [
      [4, 6],
      [3, 5],
    ];
    await update({ table: { categories: ["A", "B"], series: names, values } });
    const [old, added] = now().table.series.map(({ id }) => now().spec.series?.[id]?.label?.place);
    expect(added).toEqual(old);
    expect(added).not.toBe("hidden");
  }
  const series = { S1: { label: { place: "hidden" } }, S2: { label: { place: "end" } } } as const;
  const { update, now } = withChart(chartOf(type, [[4], [6]], { series }));
  const names = ["Series 1", "Series 2", "City"].map((name) => ({ name }));
  await update({ table: { categories: ["A"], series: names, values: [[4], [6], [5]] } });
  expect(now().spec.series?.[now().table.series[2].id]?.label).toEqual({ place: "end" });
});

test("series keep their colours when another one goes, or when they change places", async () => {
  const palette = ["#111111", "#222222", "#333333"];
  const model = chartOf("stackedBar", [[1], [2], [3]]);
  const names = model.table.series.map(({ name }) => name);
  const { update, now } = withChart(model);
  const colors = () => {
    const { table, spec } = now();
    return Object.fromEntries(
      table.series.map(({ id, name }) => [name, seriesColor(spec, table, id, palette)]),
    );
  };
  const before = colors();
  for (const left of [[...names].reverse(), names.slice(1)]) {
    const values = left.map((name) => [names.indexOf(name) + 1]);
    await update({ table: { categories: ["A"], series: left.map((name) => ({ name })), values } });
    expect(colors()).toEqual(Object.fromEntries(left.map((name) => [name, before[name]])));
  }
});

test("a slice of a ring is highlighted like a series", async () => {
  const { update, now } = withChart(chartOf("donut", [[4], [3], [2]]));
  const { series } = now().table;
  await update({ highlight: { categories: [series[0].name] } });
  expect(now().table.series).toEqual(series);
});

test("a new series beside a highlighted one has a grey of its own", async () => {
  const values = [[4], [3]];
  const { update, now } = withChart(chartOf("line", values));
  const { categories, series } = now().table;
  await update({ highlight: { series: [series[1].name] } });
  const names = ["New", ...series.map(({ name }) => name)];
  await update({ table: { categories, series: names.map((name) => ({ name })), values: [[2], ...values] } });
  const { table, spec } = now();
  const colors = table.series.map(({ id }) => spec.series?.[id]?.color);
  expect(colors).toEqual(["#94A3B8", "#CBD5E1", { accent: 3 }]);
});

test("slices stand in the order in which they are sent, also where they were sorted", async () => {
  const { update, now } = withChart(chartOf("donut", [[4], [9], [2]]));
  const names = () =>
    now()
      .table.series.map(({ name }) => name.at(-1))
      .join("");
  await update({ sort: "value" });
  expect(names()).toBe("213");
  const categories = ["Series 3", "Series 1", "Series 2"];
  await update({ table: { categories, series: [{ name: "Share" }], values: [[2, 4, 9]] } });
  expect(names()).toBe("312");
});

test("a ring without a name becomes bars without one", async () => {
  const ring = chartOf("donut", [[4], [3]]);
  ring.table.categories = [""];
  const { update, now } = withChart(ring);
  await update({ chart_type: "stackedBar" });
  expect(now().table.series.map(({ name }) => name)).toEqual([""]);
});

test("bubbles become bars of all their figures", async () => {
  const model = chartOf("bubble", [[12, 30]]);
  Object.assign(model.table.series[0], { x: [4, 9], pointLabels: ["A", "B"], sizes: [40, 95] });
  model.table.categories = [];
  const { update, now } = withChart(model);
  await update({ chart_type: "clusteredBar" });
  expect(now().table.values).toEqual([
    [4, 9],
    [12, 30],
    [40, 95],
  ]);
});

test("two series of points are named in a legend", async () => {
  const model = chartOf("scatter", [[12, 30]]);
  Object.assign(model.table.series[0], { x: [20, 45] });
  model.table.categories = [];
  const { update, now } = withChart(model, newStyle());
  const series = ["Series 1", "Bikes"].map((name) => ({ name }));
  const values = [
    [12, 30],
    [14, 17],
  ];
  await update({ table: { categories: ["20", "45"], series, values } });
  const drawing = document.createElement("div");
  liveChart(drawing, now());
  for (const { name } of series) expect(drawing.textContent).toContain(name);
});

test("the answer names what another type doesn't show", async () => {
  const annotations = [{ type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } }] as const;
  const values = [
    [40, 44],
    [60, 66],
  ];
  const { update } = withChart(chartOf("stackedBar", values, { annotations: [...annotations] }));
  for (const [chart_type, ...notes] of [
    ["clusteredBar", "Hidden delta annotation (A→B)"],
    ["stackedBar"],
    ["donut", "the other categories are left out", "annotations do not apply to a donut chart"],
  ])
    expect((await update({ chart_type })).notes ?? []).toEqual(
      notes.map((note) => expect.stringContaining(note)),
    );
});

test("a new total looks like the others of a bridge made by hand", async () => {
  const { update, now } = withChart(chartOf("waterfall", [[48, 6, -3, "total"]]));
  const table = { categories: ["A", "B", "Sum", "C", "D"], series: [{ name: "Series 1" }] };
  await update({ table: { ...table, values: [[48, 6, "total", -3, "total"]] } });
  expect(now().table.values).toEqual([[48, 6, "e", -3, "e"]]);
  expect(now().spec.points).toBeUndefined();
});

test("an arrow between two totals is kept where the columns stand side by side, but not drawn", async () => {
  const annotations = [{ type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } }] as const;
  const { update, now } = withChart(
    chartOf(
      "stackedBar",
      [
        [40, 44],
        [60, 66],
      ],
      { annotations: [...annotations] },
    ),
  );
  for (const [chart_type, isDrawn] of [
    ["clusteredBar", false],
    ["stackedBar", true],
  ] as const) {
    await update({ chart_type });
    const drawing = document.createElement("div");
    liveChart(drawing, now());
    expect(now().spec.annotations).toMatchObject(annotations);
    expect(drawing.textContent?.includes("+10%")).toBe(isDrawn);
  }
});

test("figures keep their thousands when a ring becomes bars", async () => {
  const model = chartOf("donut", [[4300], [8920]], { labels: { segments: { visible: true } } });
  model.table.formats = [[{ grouping: true }], [{ grouping: true }]];
  const { update, now } = withChart(model);
  await update({ chart_type: "clusteredBar" });
  const drawing = document.createElement("div");
  liveChart(drawing, now());
  expect(drawing.textContent).toContain("8,920");
});

describe("a chart of percentages prints what an agent sends with its unit", () => {
  const percent = { magnitude: -2, suffix: "%", decimals: 2 };
  test.each([
    ["typed", "‰", ["15.2 ‰", "14.9 ‰", "14 ‰"], ["15.2", "14.9", "14.0"], [15]],
    ["typed", "GWh", ["1,216 GWh", "905 GWh", "999 GWh"], ["1,216", "905", "999"], undefined],
    ["printed", "% of sales", [1.6, 1.75, 1.82], ["1.60%", "1.75%", "1.82%"], undefined],
    ["printed", "percent", [1.6, 1.75, 1.82], ["1.60%", "1.75%", "1.82%"], undefined],
    ["printed", "", [32, 35, 40], ["32.00%", "35.00%", "40.00%"], undefined],
  ])("%s, then %s", async (kind, unit, figures, texts, levels) => {
    const isTyped = kind === "typed";
    const model = chartOf("stackedBar", [[0.0152, 0.0149, 0.0141]], {
      formats: { value: isTyped ? "sheet" : percent },
      annotations: [{ type: "refLine", y: 0.015 }],
    });
    if (isTyped) model.table.formats = [[percent, percent, percent]];
    const { update, now } = withChart(model);
    const { categories, series } = model.table;
    const table = { categories, series: series.map(({ name }) => ({ name })), values: [figures] };
    await update({ unit, table });
    const { table: after, spec } = now();
    const format = (column: number) =>
      typeof spec.formats?.value === "object" ? spec.formats.value : after.formats?.[0][column];
    expect(after.values[0].map((value, i) => formatNumber(value, format(i)))).toEqual(texts);
    if (isTyped) expect(spec.subtitle?.text).toBe(unit);
    if (levels) expect(spec.annotations).toMatchObject(levels.map((y) => ({ y })));
  });

  test("a unit that comes without figures", async () => {
    const { update, now } = withChart(chartOf("stackedBar", [[0.12]], { formats: { value: percent } }));
    await update({ chart_type: "clusteredBar", unit: "EUR m" });
    expect(now().spec.formats?.value).toEqual(percent);
  });
});

describe("percentages that are all new are read as they are sent", () => {
  const percent = { magnitude: -2, suffix: "%", grouping: false };
  const typed = chartOf("stackedBar", [
    [812, 940],
    [0.12, 0.18],
  ]);
  typed.table.formats = [
    [null, null],
    [percent, percent],
  ];
  typed.spec.formats = { value: "sheet" };
  const line = { S2: { shape: "line", axis: "y2" } } as const;
  const printed: ChartModel = {
    table: { ...typed.table, formats: undefined },
    spec: { ...typed.spec, series: line, formats: {}, labels: { points: { format: percent } } },
  };
  test.each([
    ["typed", typed, {}],
    ["typed, and sent with their unit", typed, { unit: "%" }],
    ["typed, for a line over the bars", { ...typed, spec: { ...typed.spec, series: line } }, {}],
    ["printed by the labels of a line", printed, {}],
    ["printed by the labels of a line, and sent with their unit", printed, { unit: "%" }],
  ])("%s", async (_, model, unit) => {
    const { update, now } = withChart(model);
    const table = { categories: ["North", "South"], series: [{ name: "Series 1" }, { name: "Series 2" }] };
    for (const [rates, held] of [
      [
        ["5%", "43%"],
        [0.05, 0.43],
      ],
      [
        [5, 43],
        [0.05, 0.43],
      ],
      [
        ["2%", "3%"],
        [0.02, 0.03],
      ],
    ]) {
      await update({ ...unit, table: { ...table, values: [[700, 300], rates] } });
      expect(now().table.values).toEqual([[700, 300], held]);
      expect(now().spec.formats).toEqual(model.spec.formats);
    }
  });
});

test.each([
  ["with their signs", ["14%", "10%"]],
  ["in percent", [14, 10]],
])("amounts in a row with percentages, sent %s, stay as they are", async (_, [margin, next]) => {
  const formats = [null, { magnitude: -2, suffix: "%" }];
  const model = chartOf(
    "clusteredBar",
    [
      [120, 0.12],
      [98, 0.09],
    ],
    { formats: { value: "sheet" } },
  );
  model.table.formats = [formats, formats];
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  const values = [
    [131, margin],
    [101, next],
  ];
  await update({ table: { categories, series: series.map(({ name }) => ({ name })), values } });
  const held = [
    [131, 0.14],
    [101, 0.1],
  ];
  expect(now().table).toEqual({ ...model.table, values: held });
});

test.each<[string, Cell[][], Cell[][], Cell[][]]>([
  [
    "categories beside both",
    [
      [120, 0.12],
      [98, 0.09],
    ],
    [
      [120, "12%", 45, "8%"],
      [98, "9%", 38, "7%"],
    ],
    [
      [120, 0.12, 45, 0.08],
      [98, 0.09, 38, 0.07],
    ],
  ],
  [
    "series of numbers",
    [[0.12, 0.09]],
    [
      ["12%", "9%"],
      [120, 98],
    ],
    [
      [0.12, 0.09],
      [1.2, 0.98],
    ],
  ],
  [
    "series of percentages",
    [[0.12, 0.09]],
    [
      [12, 9],
      ["15%", "14%"],
    ],
    [
      [0.12, 0.09],
      [0.15, 0.14],
    ],
  ],
  ["figures in a gap", [[0.12, "", 0.09]], [["12%", "11%", "9%"]], [[0.12, 0.11, 0.09]]],
])("beside percentages, new %s are held and printed as they are sent", async (_, before, sent, held) => {
  const percent = { magnitude: -2, suffix: "%" };
  const formatsOf = (values: Cell[][]) =>
    values.map((cells) => cells.map((cell) => (typeof cell === "number" && cell < 2 ? percent : null)));
  const model = chartOf("clusteredBar", before, { formats: { value: "sheet" } });
  model.table.formats = formatsOf(before);
  const { update, now } = withChart(model);
  const categories = sent[0].map((_, i) => model.table.categories[i] ?? `New ${i}`);
  const series = sent.map((_, i) => ({ name: model.table.series[i]?.name ?? `New ${i}` }));
  await update({ table: { categories, series, values: sent } });
  expect(now().table.values).toEqual(held);
  expect(now().table.formats).toEqual(formatsOf(held));
});

test("the growth and the margin of bubbles stay percentages", async () => {
  const format = { magnitude: -2, suffix: "%" };
  const model = chartOf("bubble", [[0.12, 0.3]], { axes: { x: { labels: { format } } } });
  const [{ id, name }] = model.table.series;
  model.table.series = [{ id, name, x: [0.04, 0.09], pointLabels: ["A", "B"], sizes: [40, 95] }];
  Object.assign(model.table, { categories: [], formats: [[format, format]] });
  const { update, now } = withChart(model);
  const series = ["Growth", "Margin", "Sales"].map((name) => ({ name }));
  const values = [
    ["25%", "14%"],
    [8, 19],
    [50, 90],
  ];
  await update({ table: { categories: ["A", "B"], series, values } });
  expect(now().table).toMatchObject({
    values: [[0.08, 0.19]],
    series: [{ x: [0.25, 0.14], sizes: [50, 90] }],
  });
});

test.each([
  ["clusteredBar", { magnitude: 6, decimals: 1, suffix: "M" }, ["1.2M", "2.5M"], ["1.2M", "2.5M"]],
  ["donut", { decimals: 0 }, ["1.2", "2.5"], ["1,200,000", "2,500,000"]],
] as const)(
  "labels of a %s in the format %o follow figures to millions and back",
  async (type, format, ...texts) => {
    const model = chartOf(type, [[1_200_000], [2_500_000]], { labels: { segments: { format } } });
    const { update, now } = withChart(model);
    const { categories, series } = model.table;
    const labels = async (...figures: number[]) => {
      const values = figures.map((figure) => [figure]);
      await update({ table: { categories, series: series.map(({ name }) => ({ name })), values } });
      return now().table.values.map(([figure]) => formatNumber(figure, now().spec.labels?.segments?.format));
    };
    expect([await labels(1.2, 2.5), await labels(1_200_000, 2_500_000)]).toEqual(texts);
  },
);

test("a figure in millions is sent with its unit, or in full", async () => {
  const format = { magnitude: 6, decimals: 1, prefix: "£", suffix: "m" };
  const model = chartOf("clusteredBar", [[1_200_000, 900_000]], { formats: { value: format } });
  const { update, now } = withChart(model);
  const printed = async (...figures: Cell[]) => {
    const series = model.table.series.map(({ name }) => ({ name }));
    await update({ table: { categories: model.table.categories, series, values: [figures] } });
    const shown = now().spec.formats?.value;
    return now().table.values[0].map((figure) =>
      formatNumber(figure, typeof shown === "object" ? shown : {}),
    );
  };
  expect(await printed(1_640_000, 780_000)).toEqual(["£1.6m", "£0.8m"]);
  expect(await printed("2.61M", "£0.28M")).toEqual(["£2.6m", "£0.3m"]);
  const values = [
    [980_000, 1_100_000],
    [100_000, 90_000],
  ];
  await update({
    table: { categories: ["Nord", "Süd"], series: [{ name: "Umsatz" }, { name: "Miete" }], values },
  });
  expect(now().table.values).toEqual(values);
});

test("labels with a fixed number of decimals show figures in another unit, and leave the others as they are", async () => {
  const shares = [14.2, 9.5, 11];
  const model = chartOf("stackedBar", [[4745, 3980, 5120], [1240, 860, 990], shares], {
    formats: { value: { followsCells: true } },
    series: { S2: { values: { format: { decimals: 1 } } }, S3: { shape: "line", axis: "y2" } },
    labels: { segments: { format: { decimals: 0 } }, points: { format: { decimals: 1 } } },
  });
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  const decimals = async (...values: number[][]) => {
    const rows = [...values, shares];
    await update({ table: { categories, series: series.map(({ name }) => ({ name })), values: rows } });
    const { series: looks, labels } = now().spec;
    const formats = [labels?.segments?.format, looks?.S2?.values?.format, labels?.points?.format];
    return formats.map((format) => typeof format === "object" && format.decimals);
  };
  expect(await decimals([4800.5, 3980, 5120], [1240, 860, 990])).toEqual([0, 1, 1]);
  expect(await decimals([4.8, 3.98, 5.12], [1.24, 0.86, 0.99])).toEqual([2, 2, 1]);
  expect(await decimals([4745, 3980, 5120], [1240, 860, 990])).toEqual([0, 1, 1]);
});

test.each(["a user", "an agent"])(
  "a target line follows figures in another unit in a chart of %s",
  async (maker) => {
    const tools = studioToolsOn({ elements: [], style: newStyle() });
    const table = (factor: number) => ({
      categories: ["A", "B", "C"],
      series: [{ name: "Flour" }],
      values: [[412, 431, 455].map((price) => price / factor)],
    });
    const annotations = [{ kind: "refLine", value: 430 }];
    await tools.call("add_chart", { chart_type: "line", table: table(1), annotations });
    const [made] = elementsOfKind(tools.elements(), "chart");
    if (maker === "a user") made.spec.axes = {};
    const { update, now } = withChart({ table: made.table, spec: made.spec }, newStyle());
    await update({ table: table(1000) });
    expect(now().spec.annotations).toMatchObject([{ type: "refLine", y: 0.43 }]);
    expect(now().spec.axes?.y?.max ?? 0).toBeLessThan(1);
  },
);

test.each([
  [undefined, [10, 15], [-4, 15]],
  ["abs", [0.46, 0.23], [0.5, 0.2]],
] as const)("an arrow with the mode %s prints new figures as the chart does", async (mode, before, after) => {
  const arrow = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } } as const;
  const model = chartOf("clusteredBar", [[...before]], { annotations: [{ ...arrow, mode }] });
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  await update({ table: { categories, series: series.map(({ name }) => ({ name })), values: [after] } });
  expect(now().spec.annotations?.map(withoutUnset)).toEqual([{ ...arrow, mode: "abs" }]);
});

test("an arrow from a loss stays as it is while only the title changes", async () => {
  const arrow = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } } as const;
  const { update, now } = withChart(chartOf("clusteredBar", [[-40, 60]], { annotations: [arrow] }));
  await update({ title: "From loss to profit" });
  expect(now().spec.annotations).toEqual([arrow]);
});

describe("typed percentages stay percentages", () => {
  const percent = { magnitude: -2, suffix: "%" };
  const typed = (type: ChartModel["spec"]["type"], values: number[][]) => {
    const model = chartOf(type, values, { formats: { value: "sheet" } });
    model.table.formats = values.map((cells) => cells.map(() => percent));
    return withChart(model, newStyle());
  };

  test("under a target that comes alone, and on the axis that it has brought", async () => {
    const { update, now } = typed("line", [[0.041, 0.038, 0.032]]);
    await update({ annotations: [{ kind: "band", from: 3, to: 3.5 }] });
    expect(now().spec.annotations).toMatchObject([{ y: 0.03 }, { y: 0.035 }]);
    const { categories, series } = now().table;
    await update({
      table: { categories, series: series.map(({ name }) => ({ name })), values: [[4.1, 3.8, 2.5]] },
    });
    expect(now().spec.axes?.y?.max).toBeLessThan(0.1);
  });

  test("in another order, and on an axis that is shown again", async () => {
    const { update, now } = typed("clusteredBar", [[0.13, 0.25]]);
    await update({ sort: "value", value_axis: true });
    expect(now().table.values).toEqual([[0.25, 0.13]]);
    expect(now().spec.axes?.y?.labels?.format).toBe("sheet");
  });

  test("on a 100% chart, whose axis counts in percent", async () => {
    const { update, now } = typed("stackedBar100", [[0.4], [0.6]]);
    await update({ annotations: [{ kind: "refLine", value: 50 }] });
    expect(now().spec.annotations).toMatchObject([{ y: 50 }]);
    await update({ value_axis: true });
    expect(now().spec.axes?.y?.labels?.format).toMatchObject(percent);
  });

  test("in an arrow with their difference", async () => {
    const { update, now } = typed("clusteredBar", [[0.46, 0.31]]);
    const [from, to] = [0, 1].map((category_index) => ({ category_index }));
    await update({ annotations: [{ kind: "delta", mode: "abs", from, to }] });
    expect(now().spec.annotations?.[0]).toMatchObject({ mode: "abs" });
    expect(now().spec.annotations?.[0].label?.format).toBeUndefined();
  });

  test("in what the answer says of them", async () => {
    const arrow = { kind: "delta", mode: "abs", from: { category_index: 0 }, to: { category_index: 1 } };
    const { facts } = await typed("clusteredBar", [[0.46, 0.31]]).update({ annotations: [arrow] });
    expect(facts).toEqual(["Delta A→B: -15 pts"]);
  });

  test("in a ring, and in bars that were one", async () => {
    const bars = typed("clusteredBar", [[0.46, 0.31, 0.23]]);
    await bars.update({ chart_type: "donut" });
    expect(bars.now().table).toMatchObject({
      values: [[0.46], [0.31], [0.23]],
      formats: [[percent], [percent], [percent]],
    });
    const ring = typed("donut", [[0.46], [0.31], [0.23]]);
    await ring.update({ chart_type: "clusteredBar" });
    expect(ring.now().table).toMatchObject({
      values: [[0.46, 0.31, 0.23]],
      formats: [[percent, percent, percent]],
    });
  });

  test("beside a new line", async () => {
    const { update, now } = typed("stackedBar", [
      [0.6, 0.7],
      [0.041, 0.038],
    ]);
    await update({ line_series: ["Series 2"], value_labels: true });
    expect(now().spec.labels?.points?.format).toBeUndefined();
  });
});

test("labels keep their decimals when a figure grows beyond ten", async () => {
  const model = chartOf("clusteredBar", [[9.5, 8.1]], { labels: { segments: { format: { decimals: 1 } } } });
  const { update, now } = withChart(model);
  const series = [{ name: model.table.series[0].name }];
  await update({ table: { categories: model.table.categories, series, values: [[10.5, 8.1]] } });
  expect(now().spec).toEqual(model.spec);
});

test("figures that stay are as rounded as before", async () => {
  const model = chartOf("clusteredBar", [[12.3456, 14.2345, 9.1]], { formats: { value: "sheet" } });
  const formats = [[{ decimals: 1 }, { decimals: 1 }, { decimals: 1 }]];
  model.table.formats = formats;
  const { update, now } = withChart(model);
  const { categories, series } = model.table;
  const values = [[12.3456, 14.2345, 10.2]];
  await update({ table: { categories, series: series.map(({ name }) => ({ name })), values } });
  expect(now().table.formats).toEqual(formats);
});

test("a new column and a new row have as many decimals as their neighbours", async () => {
  const model = chartOf("stackedBar", [[4.2, 6]]);
  model.table.formats = [[{ decimals: 1 }, null]];
  const { update, now } = withChart(model);
  const series = [{ name: model.table.series[0].name }, { name: "New" }];
  const values = [
    [4.2, 6, 7],
    [1, 2, 3],
  ];
  await update({ table: { categories: [...model.table.categories, "Next"], series, values } });
  const one = { decimals: 1 };
  expect(now().table.formats).toEqual([
    [one, null, one],
    [one, one, one],
  ]);
});

test("the calendar of a plan becomes longer for a new date line", async () => {
  const { update, now } = withChart(PLAN);
  const activities = [
    { name: "Design", start: "2026-01-05", end: "2026-01-30" },
    { name: "Build", start: "2026-02-02", end: "2026-04-30" },
  ];
  await update({ gantt: { activities, dateLines: [{ date: "2025-12-10", label: "Decision" }] } });
  expect(now().spec.gantt?.calendar).toMatchObject({ start: "2025-12-01", end: "2026-05-11" });
  await update({ gantt: { activities, calendar: { start: "2026-01-01", end: "2026-04-30" } } });
  expect(now().spec.gantt?.calendar).toMatchObject({ start: "2026-01-01", end: "2026-05-01" });
});

describe("what is asked for is done, whatever the chart was made from", () => {
  const table = {
    categories: ["2024", "2025"],
    series: [{ name: "Sales" }, { name: "Margin" }],
    values: [
      [40, 50],
      [12, 14],
    ],
  };
  async function agentChart(args: object) {
    const tools = studioToolsOn();
    const frame = { x: 100, y: 100, w: 600, h: 300 };
    const { elementId } = await tools.call("add_chart", {
      chart_type: "clusteredBar",
      table,
      frame,
      ...args,
    });
    const now = () => elementsOfKind(tools.elements(), "chart")[0];
    const edit = (change: (chart: ChartModel) => void) => {
      const { table, spec } = structuredClone(now());
      change({ table, spec });
      const patch = { table, spec };
      tools.host.store.apply([{ op: "updateElement", slideId: "s", elementId, patch }]);
    };
    return { now, edit, update: (changes: object) => tools.call("update_chart", { elementId, ...changes }) };
  }

  test.each([
    ["a coloured bar", { colors: { "2025": "#dc2626" } }],
    ["a highlighted bar", { highlight: { categories: ["2025"] } }],
    ["a highlighted series", { highlight: { series: ["Sales"] } }],
  ])("%s keeps its look under another name", async (_, looks) => {
    const one = { categories: ["2023", "2024", "2025"], series: [{ name: "Sales" }], values: [[4, 5, 6]] };
    for (const isFormatted of [false, true]) {
      const { now, edit, update } = await agentChart({ ...looks, table: one });
      if (isFormatted) edit(({ spec }) => Object.assign(spec, { gapWidth: 40 }));
      const { series, points } = now().spec;
      await update({
        table: { ...one, categories: ["2023", "2024", "2025E"], series: [{ name: "Revenue" }] },
      });
      expect([now().spec.series, now().spec.points]).toEqual([series, points]);
    }
  });

  test("an activity keeps its progress under another name", async () => {
    const build = { name: "Build", start: "2026-02-02", end: "2026-04-30" };
    const test = { name: "Test", start: "2026-05-04", end: "2026-06-12", planned: true };
    const activities = [{ ...build, progress: 40 }, test];
    const { now, update } = await agentChart({
      chart_type: "gantt",
      table: undefined,
      gantt: { activities },
    });
    const { items } = now().spec.gantt ?? {};
    await update({ gantt: { activities: [{ ...build, name: "Build the plant" }, test] } });
    expect(now().spec.gantt?.items).toEqual(items);
  });

  test("a line over bars stays one under another name", async () => {
    const { now, update } = await agentChart({ line_series: ["Margin"] });
    const { series } = now().spec;
    await update({ table: { ...table, series: [{ name: "Sales" }, { name: "EBIT margin" }] } });
    expect(now().spec.series).toEqual(series);
  });

  test("a line stays as bars when its bars are taken away", async () => {
    const { now, update } = await agentChart({ chart_type: "stackedBar", line_series: ["Margin"] });
    await update({ table: { ...table, series: [{ name: "Margin" }], values: [[12, 14]] } });
    expect(now().table.series.map(({ name }) => name)).toEqual(["Margin"]);
    expect(Object.values(now().spec.series ?? {}).map(({ shape }) => shape)).not.toContain("line");
  });

  const next = {
    categories: ["2023", "2024", "2025"],
    series: [{ name: "Sales" }, { name: "Margin" }],
    values: [
      [1040, 1055.5, 1090],
      [0.9, 1.1, 1.2],
    ],
  };
  test.each([
    ...["stackedBar", "stackedBar100", "clusteredBar", "line", "waterfall", "mekko", "donut", "scatter"].map(
      (chart_type) => ({ chart_type }),
    ),
    { chart_type: "stackedBar", line_series: ["Margin"] },
    { chart_type: "clusteredBar", unit: "%", highlight: { series: ["Sales"] }, value_axis: true },
  ])("new figures in a chart that nobody has touched make it as a new one: %j", async (args) => {
    const { now, update } = await agentChart(args);
    await update({ table: next });
    const fresh = await agentChart({ ...args, table: next });
    expect(now().spec).toEqual(fresh.now().spec);
    expect(now().table).toEqual(fresh.now().table);
  });

  test("a bridge stays as it is when its last bar is sent as a number", async () => {
    const bridge = (end: number | "total") => ({
      table: {
        categories: ["2024", "Price", "2025"],
        series: [{ name: "EBIT" }],
        values: [[48.5, 6.2, end]],
      },
    });
    const { now, update } = await agentChart({ chart_type: "waterfall", ...bridge("total") });
    const before = now();
    await update(bridge(54.7));
    expect(now()).toEqual({ ...before, chartInput: expect.anything() });
  });

  test("labels and an axis that the user has hidden since are shown", async () => {
    const { now, edit, update } = await agentChart({ value_axis: true });
    edit(({ spec }) => {
      spec.labels = { ...spec.labels, segments: { visible: false } };
      spec.axes = { ...spec.axes, y: { ...spec.axes?.y, labels: { visible: false } } };
    });
    await update({ value_labels: true, value_axis: true });
    expect(now().spec).toMatchObject({
      labels: { segments: { visible: true } },
      axes: { y: { labels: { visible: true } } },
    });
  });

  test("a line becomes a bar without a thick border", async () => {
    const { now, update } = await agentChart({ line_series: ["Margin"] });
    expect(now().spec.series?.s2.outline?.width).toBe(2);
    await update({ line_series: [] });
    expect(now().spec.series?.s2 ?? {}).not.toMatchObject({ outline: expect.anything() });
    expect(now().spec.series?.s2?.shape).toBeUndefined();
  });

  test("a highlighted year has the colours that its series had", async () => {
    const { now, edit, update } = await agentChart({});
    const red = { color: "#aa0000" };
    edit(({ spec }) => Object.assign(spec, { series: { s1: red, s2: { color: "#dd8888" } } }));
    await update({ highlight: { categories: ["2024"] } });
    expect(now().spec.series?.s1).toMatchObject(red);
    expect(Object.keys(now().spec.points ?? {})).toEqual(["s1:1", "s2:1"]);
  });

  test("names that the user has changed since don't stand in the way", async () => {
    const { now, edit, update } = await agentChart({
      highlight: { series: ["Sales"] },
      colors: { Margin: "#aa0000" },
    });
    const { series } = now().spec;
    edit(({ table }) => {
      table.series[0].name = "Umsatz";
      table.series[1].name = "Marge";
    });
    await update({ title: "Umsatz wächst" });
    expect(now().spec.series).toEqual(series);
    await update({ highlight: { series: ["Marge"] }, colors: { Umsatz: "#00aa00" } });
    expect(now().spec.series?.s1.color).toBe("#00aa00");
    expect(now().spec.series?.s2.color).not.toBe("#aa0000");
  });
});
