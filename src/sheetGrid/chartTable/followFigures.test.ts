import { expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf, starter } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";

const labels = { visible: true };
const IN_MILLIONS = { prefix: "€", suffix: "m" };
const ANNOTATIONS = {
  line: { type: "refLine", y: 500 },
  break: { type: "axisBreak", from: 50, to: 400 },
  arrow: {
    type: "delta",
    mode: "abs",
    from: { categoryIndex: 0 },
    to: { categoryIndex: 1 },
    label: { format: IN_MILLIONS },
  },
} as const;

test.each<[string, Partial<ChartSpec>, string[]]>([
  [
    "units, after percentages",
    { formats: { value: IN_MILLIONS }, annotations: [ANNOTATIONS.arrow] },
    ["38%", "42%"],
  ],
  ["a rounding, after small figures", { formats: { value: { magnitude: 2, decimals: 0 } } }, ["120", "340"]],
  ["the end of an axis, after a typing error", { axes: { y: { max: 600, labels } } }, ["420", "5490"]],
  ["a tick step, after large figures", { axes: { y: { ticks: { step: 100 }, labels } } }, ["9100", "8300"]],
  ["a line, after full amounts", { annotations: [ANNOTATIONS.line] }, ["420000", "549000"]],
  ["an axis break, after a column that ended in it", { annotations: [ANNOTATIONS.break] }, ["200", "549"]],
])("figures that come back find %s", (_, chosen, others) => {
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], chosen));
  const paste = (figures: readonly string[]) => {
    sheet.paste(["|A|B", ["Series 1", ...figures]]);
    sheet.reopen();
  };
  const { spec } = sheet;
  paste(others);
  expect(sheet.spec).not.toMatchObject(chosen);
  paste(["420", "549"]);
  expect(sheet.spec).toEqual(spec);
});

test.each([
  ["in full find their unit", "5430000|9831000", { magnitude: 6, suffix: "k" }],
  ["700 times as large print as they were typed", "3801000|7156968", "sheet"],
])("after percentages, amounts %s", (_, amounts, value) => {
  const chosen = { formats: { value: { magnitude: 3, suffix: "k" } } };
  const sheet = openSheet(chartOf("clusteredBar", [[5430, 9831]], chosen));
  for (const figures of ["36%|64%", amounts]) {
    sheet.paste(["|A|B", `Series 1|${figures}`]);
    sheet.reopen();
  }
  expect(sheet.spec.formats).toEqual({ value });
});

test("a series' own unit gives way to percentages also after its row has moved", () => {
  const sheet = openSheet(
    chartOf("clusteredBar", [
      [1110, 1119],
      [84, 83],
      [54, 53],
    ]),
  );
  const paste = (...rows: string[]) => {
    sheet.paste(["|A|B", ...rows]);
    sheet.reopen();
  };
  paste("North|€1110m|€1119m", "South|€84m|€83m", "West|€54m|€53m");
  const formatOfNorth = () => {
    const { table, spec } = sheet;
    return spec.series?.[table.series.find(({ name }) => name === "North")!.id]?.values?.format;
  };
  sheet.document.edit(({ table, spec }) => {
    spec.series = { ...spec.series, [table.series[0].id]: { values: { format: IN_MILLIONS } } };
  });
  sheet.reopen();
  paste("West|€54m|€53m", "South|€84m|€83m", "North|€1110m|€1119m");
  expect(formatOfNorth()).toEqual(IN_MILLIONS);
  paste("West|20%|20%", "South|24%|23%", "North|56%|57%");
  expect(formatOfNorth()).toBe("sheet");
});

test.each([
  ["next figures", ["588000", "769000"]],
  ["a much larger one", ["420000", "1990000"]],
])("figures that came in full stay in thousands, and lines among them, with %s", (_, next) => {
  const inThousands = { prefix: "€", suffix: "k" };
  const line = { ...ANNOTATIONS.line, label: { format: inThousands } };
  const chosen = { formats: { value: inThousands }, annotations: [line] };
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], chosen));
  for (const figures of [["420000", "549000"], next]) {
    sheet.paste([figures], { r: 1, c: 1 });
    sheet.reopen();
  }
  expect(sheet.spec).toMatchObject({
    formats: { value: { ...inThousands, magnitude: 3 } },
    annotations: [{ ...line, y: 500_000, label: { format: { ...inThousands, magnitude: 3 } } }],
  });
});

test("a line follows most figures into thousands, though a row keeps its unit", () => {
  const measures = [[8170], [20], [95], [66]];
  const sheet = openSheet(chartOf("clusteredBar", measures, { annotations: [ANNOTATIONS.line] }));
  sheet.paste([["8.17"], ["0.02"], ["€95"], ["0.066"]], { r: 1, c: 1 });
  expect(sheet.spec.annotations).toEqual([{ ...ANNOTATIONS.line, y: 0.5 }]);
});

test.each([
  ["119.8", { decimals: 1 }, "119800000", { decimals: 0 }],
  ["58.7", { suffix: "m" }, "62900000", { suffix: "m", magnitude: 6 }],
])("labels of %s in the format %o show it in full", (figure, value, inFull, expected) => {
  const sheet = openSheet(chartOf("clusteredBar", [[Number(figure), 144]], { formats: { value } }));
  sheet.paste([[inFull, "144000000"]], { r: 1, c: 1 });
  expect(sheet.spec.formats?.value).toEqual(expected);
});

test("the next bridge keeps its unit in thousands, though its steps are others", () => {
  const chosen = { formats: { total: { suffix: " Mio. €" } } };
  const sheet = openSheet(chartOf("waterfall", [[42, 6.5, 3.2, -4.8, "e"]], chosen));
  sheet.paste([["46900", "-1100", "200", "2600", "48600"]], { r: 1, c: 1 });
  expect(sheet.spec.formats?.total).toEqual({ suffix: " Mio. €", magnitude: 3 });
});

test("the figures of a much smaller company are in the same unit", () => {
  const value = { prefix: "€", suffix: "m", decimals: 1 };
  const sheet = openSheet(chartOf("clusteredBar", [[22838, 33140, 34250, 41187]], { formats: { value } }));
  sheet.paste([["12.1", "10.3", "7.2", "14.1"]], { r: 1, c: 1 });
  expect(sheet.spec.formats?.value).toEqual(value);
});

test.each([
  ["bar", ["|2024|2025", "Pumps|4637|4219", "Parts|5470|4619"]],
  ["waterfall", ["EBIT 24|68781", "Price|-1213", "Mix|3039", "EBIT 25|70607"]],
  ["waterfall", ["EBIT 24|35200", "Revenue|9080", "Material costs|-5220", "EBIT 25|39060"]],
  ["column", ["|Jan|Feb|Mar", "Sales|39450|37210|33590"]],
])("a unit that was chosen for the sample of a %s chart is that of the own figures", (type, lines) => {
  const value = { prefix: "€", suffix: "m" };
  const { table, spec } = starter(type);
  const sheet = openSheet({ table, spec: { ...spec, formats: { value } } });
  sheet.paste(lines);
  expect(sheet.spec.formats?.value).toEqual(value);
});

test("months that stay tell another unit, though customers double and halve", () => {
  const value = { magnitude: 3, suffix: "m" };
  const sheet = openSheet(starter("bar"));
  sheet.paste(["|Oct 25|Nov 25|Dec 25", "Acme|1023|1328|617", "Delta|590|1915|1390"]);
  sheet.document.edit(({ spec }) => {
    spec.formats = { value };
  });
  sheet.reopen();
  sheet.paste(["|Nov 25|Dec 25|Jan 26", "Acme|1327731|617052|1526438", "Delta|1914675|1390119|873239"]);
  expect(sheet.spec.formats?.value).toEqual({ magnitude: 6, suffix: "m" });
});

test.each([
  ["next year's, in full", [["|Q1 26|Q2 26", "Software|3039000|3725000", "Services|4480000|4862000"]], 6],
  [
    "a fifth more and in full, beside a row in the former unit",
    [["|Q1 25|Q2 25", "Software|2554000|2793000", "Services|3510|3290"]],
    6,
  ],
  ["corrected in one of two rows", [["|Q1 25|Q2 25", "Software|2140000|2310000", "Services|3420|3380"]], 3],
  [
    "in full, under longer names",
    [["|Q1 25|Q2 25", "New software 2025|2140311|2309874", "New services 2025|3419720|3380114"]],
    6,
  ],
  ["another measure's", [["|Q1 25|Q2 25", "Visits|2510000|2390000", "Downloads|3180000|3350000"]], 3],
  [
    "in full, under the name of their unit",
    [
      ["|Q1|Q2", "in TEUR|2140|2310"],
      ["|Q1|Q2", "in EUR|2140311|2309874"],
    ],
    6,
  ],
  [
    "in full, with a country more among the others",
    [
      ["|Q1|Q2", "UK|2140|2310", "Asia|3420|3380"],
      ["|Q1|Q2", "UK|2140311|2309874", "China|1120118|1079645", "Others|2300064|2301227"],
    ],
    6,
  ],
  [
    "in millions, after growth rates",
    [
      ["|Q1 25|Q2 25", "Software|3%|8%", "Services|11%|-2%"],
      ["|Q2 25|Q3 25", "Software|2.31|2.49", "Services|3.38|3.41"],
    ],
    0,
  ],
])("a unit with its scale suits the next figures: %s", (_, tables, magnitude) => {
  const sheet = openSheet(starter("bar"));
  sheet.paste(["|Q1 25|Q2 25", "Software|2140|2310", "Services|3420|3380"]);
  sheet.document.edit(({ spec }) => {
    spec.formats = { value: { magnitude: 3, suffix: "m" } };
  });
  for (const table of tables) {
    sheet.reopen();
    sheet.paste(table);
  }
  expect(sheet.spec.formats?.value).toEqual({ ...(magnitude && { magnitude }), suffix: "m" });
});

test("a new name alone changes no unit, and figures that are typed under one are in the chosen unit", () => {
  const formats = { value: { magnitude: 3, suffix: "m" } };
  const sheet = openSheet(chartOf("clusteredBar", [[2140, 2310]], { formats }));
  sheet.paste(["|A|B", "Series 1|2140311|2309874"]);
  sheet.type(1, 0, "Orders");
  expect(sheet.spec.formats?.value).toEqual({ magnitude: 6, suffix: "m" });

  const own = openSheet(chartOf("clusteredBar", [[5, 4]], { formats: { value: { suffix: "k" } } }));
  for (const [column, text] of ["Pumps", "5210", "4380"].entries()) own.type(1, column, text);
  expect(own.spec.formats?.value).toEqual({ suffix: "k" });
});

test("an end that was chosen meanwhile stays", () => {
  const sheet = openSheet(chartOf("clusteredBar", [[420, 549]], { axes: { y: { max: 600, labels } } }));
  sheet.type(1, 2, "5490");
  sheet.document.edit(({ spec }) => {
    spec.axes = { y: { max: 7000, labels } };
  });
  sheet.reopen();
  sheet.type(1, 2, "5590");
  expect(sheet.spec.axes?.y?.max).toBe(7000);
});

test("a unit is back beside another one that was changed meanwhile", () => {
  const labels = { totals: { format: IN_MILLIONS } };
  const sheet = openSheet(chartOf("stackedBar", [[420, 549]], { formats: { value: IN_MILLIONS }, labels }));
  sheet.paste([["38%", "42%"]], { r: 1, c: 1 });
  const totals = { format: { decimals: 1 } };
  sheet.document.edit(({ spec }) => {
    spec.labels = { totals };
  });
  sheet.reopen();
  sheet.paste([["420", "549"]], { r: 1, c: 1 });
  expect(sheet.spec).toMatchObject({ formats: { value: IN_MILLIONS }, labels: { totals } });
});

test.each([[[420]], [[420, 549]]])(
  "a line stays when the last of %j is typed a hundred times larger",
  (cells) => {
    const sheet = openSheet(chartOf("clusteredBar", [cells], { annotations: [ANNOTATIONS.line] }));
    sheet.type(1, cells.length, `${100 * cells.at(-1)!}`);
    expect(sheet.spec.annotations).toEqual([ANNOTATIONS.line]);
  },
);

test.each([
  ["in its lower part", 40, [44, 80]],
  ["in its upper part", 70, [20, 65]],
  ["outside", 90, [20, 80]],
])("an axis break makes room for a new figure %s, unless it was set over others", (_, value, [from, to]) => {
  const chosen = { type: "axisBreak", from: 20, to: 80 } as const;
  const breakAfter = (cells: number[]) => {
    const sheet = openSheet(chartOf("clusteredBar", [cells], { annotations: [chosen] }));
    sheet.type(1, 1, `${value}`);
    return sheet.spec.annotations;
  };
  expect(breakAfter([10, 100])).toEqual([{ type: "axisBreak", from, to }]);
  expect(breakAfter([10, 100, 50])).toEqual([chosen]);
});

test("ordinary updates add nothing to what is stored", () => {
  const { table, spec } = chartOf(
    "stackedBar",
    [
      [420, 549],
      [310, 280],
    ],
    {
      axes: { y: { max: 1000, ticks: { step: 200 }, labels } },
      formats: { value: IN_MILLIONS },
      annotations: [ANNOTATIONS.line],
    },
  );
  const sheet = openSheet({ table, spec });
  sheet.type(1, 1, "447");
  expect(sheet.spec).toEqual(spec);
});
