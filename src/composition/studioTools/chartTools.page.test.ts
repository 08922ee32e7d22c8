import { expect, test } from "vitest";
import { center } from "../../deck/components/geometry";
import { text } from "../../deck/components/samples";
import { DEFAULT_THEME } from "../../deck/model/factories";
import { elementsOfKind } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import type { ChartModel } from "../../kernel/model/chartModel";
import { seriesColor } from "../../kernel/model/palette";
import { annotationText } from "../../kernel/values/annotationValues";
import { chartCategoryPositions } from "../../slides/render/categoryPositions";
import { picture, placeholder } from "../../testing/slideElements";
import { studioToolsOn } from "../../testing/studioTools";
import { followingChips, valueChipText } from "./valueChips";

const FRAME = { x: 100, y: 100, w: 600, h: 300 };
const YEARS = ["2022", "2023", "2024"];

function data(categories: string[], rows: Record<string, number[]>) {
  return { categories, series: Object.keys(rows).map((name) => ({ name })), values: Object.values(rows) };
}

const ROWS = { Retail: [80, 84, 86], Online: [20, 30, 45] };
const SALES = data(YEARS, ROWS);
const between = (from: number, to: number, series_index?: number) => ({
  from: { category_index: from, series_index },
  to: { category_index: to, series_index },
});

const arrowTexts = (chart: ChartModel) =>
  (chart.spec.annotations ?? []).map((annotation) => annotationText(chart, annotation));

async function withChart(args: object, setup: Parameters<typeof studioToolsOn>[0] = {}) {
  const tools = studioToolsOn(setup);
  const answer = await tools.call("add_chart", {
    chart_type: "stackedBar",
    table: SALES,
    frame: FRAME,
    ...args,
  });
  const chart = () => elementsOfKind(tools.elements(), "chart")[0];
  return {
    ...tools,
    answer,
    chart,
    update: (changes: object) => tools.call("update_chart", { elementId: answer.elementId, ...changes }),
    edit: (patch: Record<string, unknown>) =>
      tools.host.store.apply([{ op: "updateElement", slideId: "s", elementId: answer.elementId, patch }]),
    colors: () => {
      const { table, spec } = chart();
      return table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_THEME.colors.series));
    },
  };
}

test("a chart looks like its deck, not like an active style that the deck doesn't have", async () => {
  const theme = { ...DEFAULT_THEME, colors: { ...DEFAULT_THEME.colors, text: "#220000" } };
  const style = newStyle();
  const textColor = async (styleId?: string) =>
    (await withChart({}, { style, deck: { theme, styleId } })).chart().spec.labels?.categories?.style?.color;
  expect(await textColor()).toBe("#220000");
  expect(await textColor(style.id)).toBe(style.elements.chart.labelColor);
});

test("what a chart highlights has the deck's accent, also after a change of its theme", async () => {
  const style = newStyle();
  const colors = { ...DEFAULT_THEME.colors, accent: "#15803d", series: ["#14532d", "#15803d", "#4ade80"] };
  const [{ name }] = SALES.series;
  const { chart } = await withChart(
    { highlight: { series: [name] } },
    { style, deck: { theme: { ...DEFAULT_THEME, colors } } },
  );
  expect(Object.values(chart().spec.series ?? {})[0].color).toBe("#15803d");
});

test("a chart without a usable frame goes between title and source", async () => {
  const elements = [
    text("t", 48, 40, 864, 50, "", { role: "title" }),
    text("q", 48, 480, 600, 14, "", { role: "source" }),
  ];
  const { answer, chart } = await withChart({ frame: { ...FRAME, w: 79 } }, { elements });
  expect(answer.frame).toEqual({ x: 48, y: 98, w: 864, h: 374 });
  expect(chart()).toMatchObject({ ...answer.frame, chartInput: { chart_type: "stackedBar", table: SALES } });
});

test("without a frame, a chart takes its placeholder's place, or says what it covers", async () => {
  const comments = text("comments", 500, 100, 400, 380, "Because");
  const sketch = placeholder("p", [48, 100, 440, 380], "chart");
  const filled = await withChart({ frame: undefined }, { elements: [sketch, comments] });
  expect(filled.answer).toMatchObject({ frame: { x: 48, y: 100, w: 440, h: 380 }, replaced: "p" });
  expect(filled.answer.notes).toBeUndefined();
  expect(filled.elements().map(({ id }) => id)).toEqual(["comments", filled.chart().id]);
  const wide = { ...comments, x: 60, w: 840 };
  const { answer } = await withChart({ frame: undefined }, { elements: [wide] });
  expect(answer.notes).toEqual([expect.stringContaining('covers text "comments"')]);
});

test("a chart over its placeholder takes the order and the looks that it records", async () => {
  const sketch = placeholder("p", [100, 100, 600, 280], "chart", {
    notes: ["2 series top to bottom: Online, Retail"],
    chartLook: [
      { name: "Online", fill: "#aa0000" },
      { name: "Retail", fill: "#00aa00" },
    ],
  });
  const { chart, colors } = await withChart({}, { elements: [sketch] });
  expect(chart().table.series.map(({ name }) => name)).toEqual(["Online", "Retail"]);
  expect(colors()).toEqual(["#aa0000", "#00aa00"]);
});

test("another type keeps frame, looks and the user's annotations, but no picture of the old legend", async () => {
  const { chart, update, edit, elements } = await withChart(
    {},
    { elements: [picture("legend", [0, 0, 50, 20])] },
  );
  const annotations = [{ type: "level", from: { categoryIndex: 0 }, to: { categoryIndex: 2 }, lane: 0.5 }];
  const series = { s2: { color: { accent: 5 }, pattern: "dots" } };
  const size = { widthPx: 333, heightPx: 222 };
  edit({ spec: { ...chart().spec, annotations, series, size }, legendElementIds: { main: "legend" } });
  await update({ chart_type: "clusteredBar" });
  expect(elements()).toMatchObject([{ ...FRAME, spec: { type: "clusteredBar", annotations, series, size } }]);
  await update({ annotations: [] });
  await update({ unit: "EUR m" });
  expect(chart().spec.annotations ?? []).toEqual([]);
});

test("annotations follow their names into new data, and say what is true of it", async () => {
  const annotations = [
    { kind: "cagr", ...between(0, 2, 1) },
    { kind: "delta", ...between(0, 1) },
    { kind: "level", ...between(0, 2, 0) },
  ];
  const { chart, update } = await withChart({ annotations });
  expect(arrowTexts(chart())[0]).toBe("Online +50% CAGR");
  const table = data(["2021", "2022", "2024"], { Online: [9, 20, 80], Retail: [70, 80, 86] });
  const { notes, facts } = await update({ table });
  expect(chart().spec.annotations).toMatchObject([
    { from: { categoryIndex: 1 }, to: { categoryIndex: 2 } },
    { from: { categoryIndex: 1, seriesId: "s1" }, to: { categoryIndex: 2, seriesId: "s1" } },
  ]);
  expect(arrowTexts(chart())[0]).toBe("Online +100% CAGR");
  expect(notes).toEqual([expect.stringContaining("Dropped delta annotation (2022→2023)")]);
  expect(facts).toContain("CAGR 2022→2024 Online: +100% CAGR");
  await update({ table: data(["2021", "2022", "2024"], { Web: [9, 20, 80], Retail: [70, 80, 86] }) });
  expect(arrowTexts(chart())[0]).toBe("Web +100% CAGR");
});

test("an arrow stays on its bars when they are sorted, and goes where the type has none", async () => {
  const table = data(["North", "South", "West"], { Sales: [10, 30, 20] });
  const { chart, update } = await withChart({
    table,
    sort: "none",
    annotations: [{ kind: "delta", ...between(0, 1) }],
  });
  await update({ sort: "value" });
  expect(chart().table.categories).toEqual(["South", "West", "North"]);
  expect(chart().spec.annotations).toMatchObject([{ from: { categoryIndex: 2 }, to: { categoryIndex: 0 } }]);
  expect((await update({ chart_type: "donut" })).notes).toEqual([expect.stringContaining("hidden until")]);
});

test("nothing stays of the old figures when a stack becomes a ring with new ones, and bars again", async () => {
  const { chart, update, edit } = await withChart({ annotations: [{ kind: "cagr", ...between(0, 2) }] });
  edit({ spec: { ...chart().spec, bars: { gapWidth: 33 } } });
  const ring = { chart_type: "donut", table: data(["A", "B", "C"], { Share: [40, 35, 25] }) };
  expect((await update(ring)).notes).toContainEqual(expect.stringContaining("dropped"));
  await update({ chart_type: "clusteredBar" });
  expect(chart().table).toMatchObject({ categories: ["A", "B", "C"], values: [[40, 35, 25]] });
});

test("a target line stays when a stack becomes one of shares", async () => {
  const { chart, update } = await withChart({ annotations: [{ kind: "refLine", value: 60 }] });
  const before = chart().spec.annotations;
  await update({ chart_type: "stackedBar100" });
  expect(chart().spec.annotations).toEqual(before);
});

test.each(["mekko", "harveyBall"])("arrows and target lines come back after a %s", async (type) => {
  const annotations = [
    { kind: "cagr", ...between(0, 2) },
    { kind: "delta", ...between(0, 1) },
    { kind: "refLine", value: 60 },
  ];
  const { chart, update } = await withChart({ chart_type: "stackedBar", annotations });
  const before = chart().spec.annotations;
  expect((await update({ chart_type: type })).notes).toContainEqual(expect.stringContaining("hidden until"));
  await update({ title: "Meanwhile" });
  await update({ chart_type: "stackedBar" });
  expect(before).toHaveLength(3);
  expect(chart().spec.annotations).toEqual(before);
});

test("a break of the value axis takes the ends that are sent, in the look that its user gave it", async () => {
  const table = data(["10", "20", "900"], { Output: [100, 110, 9000] });
  const { chart, update, edit } = await withChart({ chart_type: "scatter", table });
  const breaks = [
    { type: "axisBreak", axis: "x", from: 30, to: 800 },
    { type: "axisBreak", from: 500, to: 5000, style: "wave" },
  ];
  edit({ spec: { ...chart().spec, annotations: breaks } });
  await update({ annotations: [{ kind: "axisBreak", from: 200, to: 8800 }] });
  expect(chart().spec.annotations).toEqual([{ ...breaks[1], from: 200, to: 8800 }, breaks[0]]);
});

test("a chart that becomes one of shares labels them, whatever format its figures had", async () => {
  const { chart, update, edit } = await withChart({});
  const { spec } = chart();
  const segments = { ...spec.labels?.segments, format: { decimals: 0 } };
  edit({ spec: { ...spec, labels: { ...spec.labels, segments } } });
  await update({ title: "Sales" });
  expect(chart().spec.labels?.segments?.format).toEqual({ decimals: 0 });
  await update({ chart_type: "stackedBar100" });
  expect(chart().spec.labels?.segments?.format).toBeUndefined();
});

test("fields that charts don't have are named", async () => {
  const { answer, update } = await withChart({ font_size: 20 });
  expect(answer.notes).toEqual(["font_size ignored: charts have no such field"]);
  expect((await update({ bold: true })).notes).toEqual(["bold ignored: charts have no such field"]);
});

test("a colour that is sent replaces any other", async () => {
  const table = data(YEARS, { Online: [1, 2, 3] });
  const many = [{}, { highlight: { series: ["Online"] } }].map((look) => ({ chart_type: "line", ...look }));
  for (const args of [{ table }, { table, chart_type: "waterfall" }, ...many]) {
    const { update, colors } = await withChart(args);
    for (const Online of ["#166534", "#aa0000"]) {
      expect((await update({ colors: { Online } })).notes).toBeUndefined();
      expect(colors()).toContain(Online);
    }
  }
});

test("a table that is rolled on by a year keeps the arrow over all of it, others go with a note", async () => {
  const years = ["2021", "2022", "2023", "2024", "2025", "2026"];
  const table = (first: number) =>
    data(years.slice(first, first + 5), { Sales: [10, 12, 14, 16, 18 + first] });
  for (const chart_type of ["clusteredBar", "stackedBar", "line"]) {
    const annotations = [{ kind: "cagr", ...between(0, 4) }];
    const { chart, update } = await withChart({ chart_type, table: table(0), annotations });
    const { notes, facts } = await update({ table: table(1) });
    expect(notes).toBeUndefined();
    expect(facts).toContain("CAGR 2022→2026: +17% CAGR");
    expect(chart().spec.annotations).toMatchObject([
      { from: { categoryIndex: 0 }, to: { categoryIndex: 4 } },
    ]);
    const steps = data(["2022", "Price", "Volume", "Sites", "2026"], { Sales: [10, 2, 3, 4, 19] });
    await update({ annotations: [{ kind: "cagr", ...between(0, 3) }] });
    expect((await update({ table: steps })).notes).toEqual([expect.stringContaining("Dropped cagr")]);
  }
});

test.each([
  [{ gridlines: true }, "gridlines has no effect on this chart without value_axis: true"],
  [{ value_labels: true, title: "Sales" }, "value_labels changes nothing on this chart"],
  [{ gridlines: true, value_axis: true }, undefined],
  [{ unit: "TWh" }, 'unit changes nothing beside the subtitle "Sales, GWh": send subtitle'],
])("%j is answered with: %s", async (looks, note) => {
  const { update } = await withChart({ subtitle: "Sales, GWh" });
  await update({ gridlines: true });
  expect((await update(looks)).notes).toEqual(note && [expect.stringContaining(note)]);
});

test("a new highlight isn't painted over, and a new series doesn't take a colour that is kept", async () => {
  const { update, colors } = await withChart({
    chart_type: "line",
    table: data(YEARS, { Online: [1, 2, 3] }),
  });
  const [online] = colors();
  await update({ table: SALES });
  expect(colors()[1]).toBe(online);
  expect(colors()[0]).not.toBe(online);
  await update({ highlight: { series: ["Retail"] } });
  expect(colors()[1]).toBe("#CBD5E1");
});

test.each([
  ["above others", { Stores: [9, 9, 9], ...ROWS }, {}],
  ["between others", { Retail: ROWS.Retail, Stores: [9, 9, 9], Online: ROWS.Online }, {}],
  ["as a line", { ...ROWS, "Margin, %": [9, 9, 9] }, { line_series: ["Margin, %"] }],
  ["as a line over lone columns", { Retail: ROWS.Retail, Margin: [9, 9, 9] }, { line_series: ["Margin"] }],
])("no series looks like one that an agent adds %s", async (_, rows, looks) => {
  const others = Object.fromEntries(Object.entries(ROWS).filter(([name]) => name in rows));
  for (const chart_type of ["stackedBar", "clusteredBar"]) {
    const { update, colors } = await withChart({ chart_type, table: data(YEARS, others) });
    await update({ table: data(YEARS, rows), ...looks });
    expect(new Set(colors()).size).toBe(colors().length);
  }
});

const MARGIN = data(YEARS, { ...ROWS, "Margin, %": [9, 9, 9] });
const DAYS = data(["DSO", "DIO", "DPO", "CCC"], { Days: [31, 40, 28, 25] });
const LESS = data(["DIO", "DPO", "CCC"], { Days: [40, 28, 25] });

test.each([
  [
    "a line more",
    { chart_type: "clusteredBar" },
    { table: MARGIN, line_series: ["Margin, %"] },
    "stackedBar",
  ],
  [
    "a ring",
    { chart_type: "clusteredBar", table: DAYS },
    { chart_type: "donut", table: DAYS },
    "clusteredBar",
  ],
  [
    "a highlight and a ring",
    { chart_type: "clusteredBar", table: DAYS, highlight: { categories: ["DSO"] } },
    { chart_type: "donut" },
    "stackedBar",
  ],
  ["columns without an axis", { chart_type: "clusteredBar", value_axis: false }, { title: "Sales" }, "line"],
  ["less than was highlighted", { table: DAYS, highlight: { categories: ["DSO"] } }, { table: LESS }, "line"],
])(
  "after %s, an agent's chart looks like a new one of its next type",
  async (_, first, change, chart_type) => {
    const { chart, update, colors } = await withChart(first);
    await update(change);
    await update({ chart_type });
    const { table } = chart();
    const line_series = "line_series" in change ? change.line_series : undefined;
    const fresh = await withChart({ chart_type, table, line_series, sort: "none" });
    const looks = ({ legend, labels, axes }: ChartModel["spec"]) => ({ legend, labels, axes });
    expect([colors(), looks(chart().spec)]).toEqual([fresh.colors(), looks(fresh.chart().spec)]);
  },
);

test("a change of type keeps the colour of a series and the values that an agent has asked for", async () => {
  const { chart, colors, edit, update } = await withChart({ chart_type: "clusteredBar", value_labels: true });
  const { series } = chart().spec;
  edit({
    spec: { ...chart().spec, series: { ...series, [chart().table.series[0].id]: { color: "#ff0000" } } },
  });
  await update({ chart_type: "line" });
  expect([colors()[0], chart().spec.labels?.points?.visible]).toEqual(["#ff0000", true]);
});

test.each([
  ["a line and a ring", DAYS, [{ chart_type: "line" }, { chart_type: "donut" }]],
  ["lines", SALES, [{ chart_type: "line" }]],
  ["lines with values", SALES, [{ chart_type: "line", value_labels: true }]],
])("columns without an axis keep their colours on the way over %s", async (_, table, ways) => {
  const { chart, colors, update } = await withChart({ chart_type: "clusteredBar", value_axis: false, table });
  for (const change of [...ways, { chart_type: "stackedBar" }]) await update(change);
  const fresh = await withChart({ table: chart().table, sort: "none" });
  expect(colors()).toEqual(fresh.colors());
});

test("the colour of a series is back after a ring", async () => {
  const { chart, colors, edit, update } = await withChart({ chart_type: "clusteredBar", table: DAYS });
  const { series, ...spec } = chart().spec;
  const [{ id }] = chart().table.series;
  edit({ spec: { ...spec, series: { [id]: { ...series?.[id], color: "#ff0000" } } } });
  await update({ chart_type: "donut" });
  await update({ chart_type: "clusteredBar" });
  expect(colors()).toEqual(["#ff0000"]);
});

test("a change of a share isn't told in points once it is one of amounts", async () => {
  const annotations = [{ kind: "delta", ...between(0, 2, 0) }];
  const { chart, update } = await withChart({ chart_type: "stackedBar100", annotations });
  expect(arrowTexts(chart())).toEqual(["Retail -14.4 pts"]);
  await update({ chart_type: "stackedBar" });
  expect(arrowTexts(chart())).toEqual(["Retail +6"]);
});

test.each([
  { count: 3, y: 420, texts: ["100", "114", "131"] },
  { count: 4, y: 420, texts: undefined },
  { count: 3, y: 470, texts: undefined },
])("$count value chips at y $y read $texts", async ({ count, y, texts }) => {
  const { call, elements, host } = studioToolsOn();
  const content = { items: Array.from({ length: count }, () => ({ value: "0" })) };
  await call("add_component", { kind: "value-chips", frame: { x: 150, y, w: 400, h: 24 }, content });
  const before = elements();
  const { notes } = await call("add_chart", { chart_type: "stackedBar", table: SALES, frame: FRAME });
  const chips = elementsOfKind(elements(), "shape");
  if (!texts) return expect([chips, notes]).toEqual([before, undefined]);
  const [{ table, spec }] = elementsOfKind(elements(), "chart");
  const positions = chartCategoryPositions(table, spec, { width: FRAME.w, height: FRAME.h });
  expect(chips.map((chip) => center(chip).x)).toEqual(positions.map((x) => expect.closeTo(FRAME.x + x)));
  expect(chips.map((chip) => chip.text)).toEqual(texts);
  const ops = [
    { op: "updateElement", slideId: "s", elementId: chips[0].id, patch: { text: "+4%" } } as const,
  ];
  host.store.apply(ops);
  const [slide, [stored]] = [host.store.deck.slides[0], elementsOfKind(elements(), "chart")];
  const values = [[90, 94, 86], table.values[1]];
  const followed = followingChips(slide, stored, { ...stored, table: { ...table, values } });
  expect(followed).toMatchObject([{ elementId: chips[1].id, patch: { text: "124" } }]);

  const { x, w, h } = stored;
  const [first, , last] = table.categories;
  const rolledOn = {
    ...table,
    categories: [first, last, "2025", "2026"],
    values: table.values.map((row) => [row[0], row[2], 200, 300]),
  };
  host.store.apply(followingChips(slide, stored, { ...stored, table: rolledOn }));
  const rolled = elementsOfKind(elements(), "shape").sort((a, b) => a.x - b.x);
  expect(rolled.map((chip) => chip.text)).toEqual(["+4%", "131", "400", "600"]);
  const places = chartCategoryPositions(rolledOn, spec, { width: w, height: h });
  expect(rolled.map((chip) => center(chip).x)).toEqual(places.map((place) => expect.closeTo(x + place)));
  host.store.undo();
  const elementId = stored.id;
  await call("update_chart", { elementId, footnote: "Source: ledger" });
  expect(elements()).toContainEqual(expect.objectContaining({ text: "+4%" }));
  host.store.undo();
  host.store.undo();
  host.store.undo();
  expect(elements()).toEqual(before);
});

test.each([
  [1234.5, undefined, "1,235"],
  [-1500, "EUR m", "-1,500"],
  [12.34, "%", "12.3%"],
  [99.96, undefined, "100"],
  [-0.01, undefined, "0"],
])("a chip writes %d in %s as %s", (value, unit, written) => {
  expect(valueChipText(value, unit)).toBe(written);
});
