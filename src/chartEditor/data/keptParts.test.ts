// What a chart keeps when its datasheet changes: the figures and names beside those that were edited, and the colours,
// marks, arrows and labels that belong to them. `sheetActs.test.ts` has the acts that leave all else as it was.
import { expect, test } from "vitest";
import {
  type Annotation,
  type ChartSpec,
  type LabelPart,
  type PointSpec,
  pointKeyIndex,
} from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, seriesColor } from "../../kernel/model/palette";
import { seriesLabelPlace } from "../../kernel/model/seriesSettings";
import { chartOf, starter } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { openSheet } from "../../testing/openSheet";
import { checkSheetCase, type SheetCase } from "../../testing/sheetCases";

test.each<SheetCase>([
  [
    "a series without a name keeps its figures",
    starter("clusteredBar"),
    (sheet) => sheet.type(1, 0, ""),
    ["North|South|East|West", "|8|5|6|7", "Beta|4|6|5|3", "Gamma|6|4|7|5"],
  ],
  [
    "a slice without a value keeps its name",
    starter("donut"),
    (sheet) => sheet.type(0, 1, ""),
    ["", "North America|", "Europe|27", "Asia|22", "LATAM|8"],
  ],
  [
    "a ring shows one column, and an edit leaves the others",
    chartOf("donut", [
      [1, 2, 3],
      [4, 5, 6],
    ]),
    (sheet) => sheet.type(0, 1, "9"),
    ["A|B|C", "Series 1|9|2|3", "Series 2|4|5|6"],
  ],
])("%s", checkSheetCase);

/** Arrows from and to, a marked figure and one with words of the user's own, by the names that they belong to. */
interface Belongings {
  arrow?: [string, string];
  marked?: string;
  words?: string;
}

test.each<[string, string[], Belongings, string[], Belongings]>([
  [
    "the next month",
    ["mars", "avr.", "mai", "juin"],
    { arrow: ["mai", "juin"], marked: "juin", words: "avr." },
    ["avr.", "mai", "juin", "juil."],
    { arrow: ["juin", "juil."], marked: "juil.", words: "avr." },
  ],
  [
    "the next quarter, whose name comes again,",
    ["Q1", "Q2", "Q3", "Q4"],
    { arrow: ["Q1", "Q4"], marked: "Q4", words: "Q1" },
    ["Q2", "Q3", "Q4", "Q1"],
    { arrow: ["Q2", "Q1"], marked: "Q1" },
  ],
  [
    "the next year with its budget",
    ["2023", "2024", "2025", "2026 B"],
    { arrow: ["2023", "2025"], marked: "2026 B", words: "2023" },
    ["2024", "2025", "2026", "2027 B"],
    { arrow: ["2024", "2026"], marked: "2027 B" },
  ],
  [
    "another order, with a region that was renamed,",
    ["North", "South", "East", "West"],
    { arrow: ["North", "West"], marked: "East", words: "South" },
    ["West", "Centre", "North", "East"],
    { arrow: ["North", "West"], marked: "East", words: "Centre" },
  ],
  [
    "the next month, in which a mark would take the place of words,",
    ["Jan", "Feb", "Mar", "Apr"],
    { arrow: ["Jan", "Apr"], marked: "Feb", words: "Mar" },
    ["Feb", "Mar", "Apr", "May"],
    { arrow: ["Feb", "May"], words: "Mar" },
  ],
  [
    "last month's table, pasted again,",
    ["Feb", "Mar", "Apr", "May"],
    { arrow: ["Feb", "May"], marked: "May", words: "Mar" },
    ["Jan", "Feb", "Mar", "Apr"],
    { arrow: ["Jan", "Apr"], marked: "Apr", words: "Mar" },
  ],
  [
    "the actual figure of a forecast",
    ["2023", "2024", "2025E", "2026E"],
    { arrow: ["2023", "2026E"], marked: "2026E", words: "2025E" },
    ["2024", "2025", "2026E", "2027E"],
    { arrow: ["2024", "2027E"], marked: "2027E", words: "2025" },
  ],
  [
    "a year that was mistyped",
    ["2022", "2023", "2024", "2052"],
    { arrow: ["2022", "2052"], marked: "2023", words: "2052" },
    ["2022", "2023", "2024", "2025"],
    { arrow: ["2022", "2025"], marked: "2023", words: "2025" },
  ],
])("%s keeps what belongs to a column", (_, categories, before, next, after) => {
  const chart = chartOf("clusteredBar", [[1, 2, 3, 4]]);
  chart.table.categories = categories;
  const place = (name = "") => categories.indexOf(name);
  const [from, to] = (before.arrow ?? []).map((name) => ({ categoryIndex: place(name) }));
  chart.spec.annotations = [{ type: "cagr", from, to }];
  chart.spec.points = {
    [`S1:${place(before.marked)}`]: { fill: "red" },
    [`S1:${place(before.words)}`]: {
      pattern: "dots",
      label: { template: [{ kind: "text", text: "Strike" }], offset: { dxPx: 9, dyPx: 0 } },
    },
  };
  const sheet = openSheet(chart);
  sheet.paste([["", ...next], "Series 1|5|6|7|8"]);
  const { spec, table } = sheet;
  const nameOf = (has: (point: PointSpec) => boolean) => {
    const key = Object.entries(spec.points ?? {}).find(([, point]) => has(point))?.[0];
    return key && table.categories[pointKeyIndex(key)];
  };
  const [arrow] = spec.annotations?.filter((each) => each.type === "cagr") ?? [];
  expect({
    arrow: [arrow.from, arrow.to].map(({ categoryIndex }) => table.categories[categoryIndex]),
    marked: nameOf(({ fill }) => fill === "red"),
    words: nameOf(({ label, pattern }) => !!(label?.template && label.offset && pattern)),
  }).toEqual({ words: undefined, ...after });
});

test.each([
  [
    "in a longer plan",
    ["2025", "2026", "2027E"],
    ["2026", "2027E", "2028E", "2029E"],
    ["2027E", "2028E", "2029E"],
  ],
  ["once the first is an actual figure", ["2024", "2025E", "2026E"], ["2024", "2025", "2026E"], ["2026E"]],
])("hatched forecasts are hatched %s", (_, categories, next, hatched) => {
  const chart = chartOf("stackedBar", [categories.map(() => 5)]);
  chart.table.categories = categories;
  chart.spec.points = Object.fromEntries(
    categories.flatMap((name, index) => (name.endsWith("E") ? [[`S1:${index}`, { pattern: "dots" }]] : [])),
  );
  const sheet = openSheet(chart);
  sheet.paste([`|${next.join("|")}`, `Series 1${"|6".repeat(next.length)}`]);
  const { points = {} } = sheet.spec;
  const hatchedNow = next.filter((_, index) => points[`S1:${index}`]?.pattern === "dots");
  expect(hatchedNow).toEqual(hatched);
});

test("what is typed into an emptied column or row takes the place of what it held, with its arrow, mark and colour", () => {
  const annotations: Annotation[] = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } }];
  const looks = { annotations, points: { "S1:2": { fill: "red" } }, series: { S2: { color: "#123456" } } };
  const figures = [
    [1, 2, 3],
    [4, 5, 6],
  ];
  const chart = chartOf("clusteredBar", figures, looks);
  chart.table.categories = ["May", "Jun", "Jul"];
  const sheet = openSheet(chart);
  for (const text of ["", "7"]) for (const r of [0, 1, 2]) sheet.type(r, 3, r === 0 && text ? "Aug" : text);
  for (const text of ["", "8"])
    for (const c of [0, 1, 2, 3]) sheet.type(2, c, c === 0 && text ? "Costs" : text);
  expect(sheet.shown()).toEqual(["May|Jun|Aug", "Series 1|1|2|7", "Costs|8|8|8"]);
  expect(sheet.spec).toMatchObject(looks);
});

test("a column that is typed behind a shorter table takes no mark from one that has moved", () => {
  const chart = chartOf("clusteredBar", [[1, 2, 3]], { points: { "S1:2": { fill: "red" } } });
  const sheet = openSheet(chart);
  sheet.paste(["|A|C", "Series 1|1|3"]);
  sheet.type(0, 3, "D");
  sheet.type(1, 3, "4");
  expect(sheet.spec.points).toEqual({ "S1:1": { fill: "red" } });
});

test("the first of five quarters is deleted with its words, and the others keep their marks", () => {
  const points = { "S1:0": { label: { text: "Strike" } }, "S1:3": { fill: "red" } };
  const chart = chartOf("clusteredBar", [[1, 2, 3, 4, 5]], { points });
  chart.table.categories = ["Q1", "Q2", "Q3", "Q4", "Q1"];
  const sheet = openSheet(chart);
  sheet.delete("cols", "Q1");
  expect(sheet.spec.points).toEqual({ "S1:2": { fill: "red" } });
});

test("in a transposed sheet, a mark stays with its figure, and an arrow waits until it is turned back", () => {
  const annotations: Annotation[] = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } }];
  const chart = chartOf(
    "clusteredBar",
    [
      [1, 2],
      [3, 4],
    ],
    { annotations, points: { "S1:1": { fill: "red" } } },
  );
  const sheet = openSheet(chart);
  sheet.transpose();
  expect(sheet.shown()).toEqual(["Series 1|Series 2", "A|1|3", "B|2|4"]);
  expect(sheet.spec.points).toEqual({ "S2:0": { fill: "red" } });
  expect(sheet.spec.annotations).toEqual([]);
  sheet.transpose();
  expect(sheet.spec).toMatchObject({ annotations, points: chart.spec.points });
  // The next table lies the other way round, with its series in another order and a new one among them.
  sheet.paste(["|Series 2|New|Series 1", "B|4|5|2", "C|5|6|3"]);
  const { table, spec } = sheet;
  expect(table.series.map(({ name }) => name)).toEqual(["Series 2", "New", "Series 1"]);
  expect(spec).toMatchObject({ annotations, points: { [`${table.series[2].id}:0`]: { fill: "red" } } });
});

test("last year against this one: a difference and a colour pass on to the next two years", () => {
  const chart = chartOf(
    "clusteredBar",
    [
      [1, 2],
      [3, 4],
    ],
    { series: { S2: { color: "#123456" } } },
  );
  for (const [row, name] of ["2024", "2025"].entries()) chart.table.series[row].name = name;
  const ends = { from: { seriesId: "S1", categoryIndex: 0 }, to: { seriesId: "S2", categoryIndex: 0 } };
  chart.spec.annotations = [{ type: "delta", ...ends }];
  const sheet = openSheet(chart);
  sheet.paste(["|A|B", "2025|3|4", "2026|5|6"]);
  expect(sheet.spec).toMatchObject({ annotations: [ends], series: chart.spec.series });
});

test("a share in brackets behind the last value passes on to the next year's", () => {
  const template: LabelPart[] = [
    { kind: "value" },
    { kind: "text", text: " (" },
    { kind: "percent" },
    { kind: "text", text: ")" },
  ];
  const chart = chartOf("clusteredBar", [[1, 2]], { points: { "S1:1": { label: { template } } } });
  chart.table.categories = ["2024", "2025"];
  const sheet = openSheet(chart);
  sheet.paste(["|2025|2026", "Series 1|2|3"]);
  expect(sheet.spec.points).toEqual(chart.spec.points);
});

test("a new series in the middle takes no other one's colour", () => {
  const colors = ["#2563EB", "#60A5FA", "#112233"];
  const series = Object.fromEntries(colors.map((color, row) => [`S${row + 1}`, { color }]));
  const sheet = openSheet(chartOf("stackedBar", [[1], [2], [3]], { series }));
  sheet.insert("rows", 3);
  sheet.type(3, 0, "New");
  sheet.type(3, 1, "4");
  const { table, spec } = sheet;
  const shownColors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(shownColors.toSpliced(1, 1)).toEqual(colors);
  expect(colors).not.toContain(shownColors[1]);
});

test("a series that is moved down by a new one takes no colour that was picked", () => {
  const sheet = openSheet(chartOf("stackedBar", [[1], [2]], { series: { S1: { color: "#1e3a8a" } } }));
  sheet.insert("rows", 3);
  sheet.type(3, 0, "New");
  sheet.type(3, 1, "4");
  const { table, spec } = sheet;
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE)?.toLowerCase());
  expect(new Set(colors).size, colors.join(" ")).toBe(3);
});

test("slices keep the colours of their rows when the next tables are pasted with their headers", () => {
  const sheet = openSheet(starter("donut"));
  const ids = () => sheet.table.series.map(({ id }) => id);
  const before = ids();
  for (const energy of ["20", "30"]) {
    sheet.paste(["Segment|Revenue", "Automotive|40", `Energy|${energy}`, "Health|12", "Other|4"]);
    expect(ids()).toEqual(before);
    sheet.reopen();
  }
});

test("more slices than the palette has colours differ in colour, also when they are pasted in another order", () => {
  const sheet = openSheet(starter("donut"));
  const slices = Array.from({ length: DEFAULT_PALETTE.length + 2 }, (_, i) => `Region ${i}|${i + 1}`);
  sheet.paste(slices);
  sheet.paste(slices.toReversed());
  const { table, spec } = sheet;
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size, colors.join(" ")).toBe(slices.length);
});

test("a new series is hatched in a forecast as all others are", () => {
  const chart = chartOf("stackedBar", [
    [1, 2],
    [3, 4],
  ]);
  chart.table.categories = ["2025", "2026E"];
  chart.spec.points = { "S1:1": { pattern: "diagonal" }, "S2:1": { pattern: "diagonal" } };
  const sheet = openSheet(chart);
  sheet.paste(["New|5|6"], { r: 4, c: 0 });
  const { table, spec } = sheet;
  const added = { [`${table.series[2].id}:1`]: { pattern: "diagonal" } };
  expect(spec.points).toEqual({ ...chart.spec.points, ...added });
});

test("a lone series without a name shows it once there is a second one", () => {
  const sheet = openSheet(starter("column"));
  sheet.paste(["Budget|40|50|50|60|70|70"], { r: 2, c: 0 });
  const { table, spec } = sheet;
  expect(table.series.map(({ id }) => seriesLabelPlace(spec, id))).toEqual(["legend", "legend"]);
});

test.each([
  ["where one series alone shows its own", ["B", "C"], false],
  ["but not because the last one has none", ["C"], undefined],
])("a new series has no values %s", (_, hidden, visible) => {
  const chart = starter("bar");
  chart.spec.series = Object.fromEntries(hidden.map((id) => [id, { values: { visible: false } }]));
  const sheet = openSheet(chart);
  sheet.paste(["Delta|1|2|3|4"], { r: 5, c: 0 });
  const { table, spec } = sheet;
  expect(spec.series?.[table.series[3].id]?.values?.visible).toBe(visible);
});

test.each([
  ["no values where the others show only their last", ["S1:0", "S1:1", "S2:0", "S2:1"], false],
  ["its values where single ones of another are hidden", ["S2:0", "S2:1"], undefined],
])("a new series has %s", (_, hidden, visible) => {
  const chart = chartOf("line", [
    [1, 2, 3],
    [4, 5, 6],
  ]);
  chart.spec.points = Object.fromEntries(hidden.map((key) => [key, { label: { visible: false } }]));
  const sheet = openSheet(chart);
  sheet.paste(["Delta|7|8|9"], { r: 3, c: 0 });
  const { table, spec } = sheet;
  expect(spec.series?.[table.series[2].id]?.values?.visible).toBe(visible);
});

test("a month that is added to a line shows no value where the user shows only one", () => {
  const hidden = ["A:0", "A:1", "A:2"].map((key) => [key, { label: { visible: false } }] as const);
  const chart = starter("line");
  chart.spec.labels = { points: { visible: true } };
  chart.spec.series = { B: { values: { visible: false } }, C: { values: { visible: false } } };
  chart.spec.points = Object.fromEntries(hidden);
  const sheet = openSheet(chart);
  for (const [column, year] of ["2026", "2027"].entries()) {
    sheet.type(0, 5 + column, year);
    sheet.type(1, 5 + column, "10");
  }
  const { points = {} } = sheet.spec;
  expect(Object.keys(points)).toEqual(["A:0", "A:1", "A:2", "A:4", "A:5"]);
});

test.each<[string, string, { line: number; ends: number[]; cut: number[] }]>([
  ["in another notation", "95%|89%|92%", { line: 0.9, ends: [0.8, 1], cut: [0.1, 0.7] }],
  [
    "in thousands of what they were",
    "95,000|89,000|92,000",
    { line: 90000, ends: [80000, 100000], cut: [10000, 70000] },
  ],
  ["of which one has grown", "95|9,900|92", { line: 90, ends: [80, 10000], cut: [10, 70] }],
  ["that are others", "3,100|5,200|1,700", { line: 90, ends: [1000, 6000], cut: [10, 70] }],
])("what is stored for an axis follows figures %s", (_, figures, stored) => {
  const annotations = [
    { type: "refLine" as const, y: 90 },
    { type: "axisBreak" as const, from: 10, to: 70 },
  ];
  const axes = { y: { min: 80, max: 100, labels: { visible: true } } };
  const sheet = openSheet(chartOf("line", [[94, 88, 91]], { annotations, axes }));
  sheet.paste(["|B|C|D", `Series 1|${figures}`]);
  const { spec } = sheet;
  expect(spec.annotations).toMatchObject([{ y: stored.line }, { from: stored.cut[0], to: stored.cut[1] }]);
  expect([spec.axes?.y?.min, spec.axes?.y?.max]).toEqual(stored.ends);
});

test("a ball that was filled too high by mistake leaves a full ball as it was", () => {
  const chart = EDITABLE_CHARTS.harveyBall();
  const sheet = openSheet(chart);
  sheet.type(1, 1, "40");
  expect(sheet.spec.harveyBall?.maxOverride).toBe(40);
  sheet.type(1, 1, "3");
  expect(sheet.spec.harveyBall?.maxOverride).toBe(4);
});

test("undo in the sheet brings back what its edit deleted, also after the chart was edited elsewhere", () => {
  const chart = starter("bar");
  chart.spec.points = { "C:3": { fill: "red" } };
  chart.spec.annotations = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 3 } }];
  const sheet = openSheet(chart);
  const edit = (change: (spec: ChartSpec) => void) => sheet.document.edit(({ spec }) => change(spec));
  sheet.delete("cols", "2025");
  edit((spec) => {
    spec.points = { "A:1": { fill: "blue" } };
    spec.title = { text: "Growth" };
  });
  sheet.delete("cols", "2022");
  edit((spec) => {
    spec.orientation = "right";
  });
  sheet.undo();
  sheet.undo();
  expect(sheet.spec).toMatchObject({
    points: { "C:3": { fill: "red" }, "A:1": { fill: "blue" } },
    annotations: chart.spec.annotations,
    title: { text: "Growth" },
    orientation: "right",
  });
});

test.each([
  ["with the years as series", [["|2024|2025", "Jan|12|15", "Feb|14|16", "Mar|13|18"]]],
  [
    "one after the other",
    [
      ["|Pumps|Valves|Seals", "Sales|20|22|24", "Costs|15|17|19"],
      ["|2022|2023|2024|2025", "Pumps|20|22|24|26", "Valves|25|27|29|31", "Seals|30|32|34|36"],
    ],
  ],
])("undo in the sheet brings an arrow over years back after pasted tables %s", (_, tables) => {
  const chart = starter("line");
  chart.spec.annotations = [{ type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 3 } }];
  const sheet = openSheet(chart);
  for (const table of tables) sheet.paste(table);
  for (const _ of tables) sheet.undo();
  expect(sheet.spec.annotations).toEqual(chart.spec.annotations);
});
