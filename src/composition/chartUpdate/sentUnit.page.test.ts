import { expect, test } from "vitest";
import { labelText, resolveItemLabel } from "../../chart/labels/labelText";
import { elementsOfKind } from "../../deck/model/slideReads";
import { chartStarters } from "../../kernel/factory/chartStarters";
import type { Cell, ChartModel, ChartSpec, NumberFormat } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { openSheet } from "../../testing/openSheet";
import { chart } from "../../testing/slideElements";
import { studioToolsOn } from "../../testing/studioTools";

const tableOf = (cells: Cell[]) => ({
  categories: cells.map((_, i) => `Q${i + 1}`),
  series: [{ name: "Sales" }],
  values: [cells],
});

/** Made by hand, with figures as they are typed into the datasheet. */
function typed(figures: string[], spec: Partial<ChartSpec> = {}) {
  const sheet = openSheet(chartOf("clusteredBar", [[1]], { formats: { value: {} }, ...spec }));
  sheet.paste([
    ["", ...figures.map((_, i) => `Q${i + 1}`)],
    ["Sales", ...figures],
  ]);
  return studioToolsOn({ elements: [{ ...chart("c", [50, 100, 600, 300]), ...sheet.document.sheet }] });
}

async function byAgent(figures: number[], unit?: string) {
  const tools = studioToolsOn();
  await tools.call("add_chart", { chart_type: "clusteredBar", table: tableOf(figures), unit });
  return tools;
}

async function updated(tools: ReturnType<typeof studioToolsOn>, cells: Cell[], unit?: string) {
  const [{ id }] = elementsOfKind(tools.elements(), "chart");
  await tools.call("update_chart", { elementId: id, table: tableOf(cells), ...(unit && { unit }) });
  const [{ table, spec }] = elementsOfKind(tools.elements(), "chart");
  return { labels: labelsOf({ table, spec }), subtitle: spec.subtitle?.text };
}

const labelsOf = ({ table, spec }: ChartModel, row = 0, family: "segments" | "points" = "segments") =>
  table.values[row].map((value, i) =>
    labelText(
      resolveItemLabel({ table, spec }, spec.labels?.[family] ?? {}, family, table.series[row].id, i),
      {
        value: Number(value),
      },
    ),
  );

const printing = (format: NumberFormat) => ({ formats: { value: format } });
const MILLIONS = printing({ magnitude: 6, decimals: 1, prefix: "€", suffix: "M" });
const PERCENT = printing({ magnitude: -2, suffix: "%" });
const IN_SUBTITLE = { subtitle: { text: "Revenue, EUR m" } };

test.each<[string[], Partial<ChartSpec>, Cell[], string | undefined, string[], string?]>([
  // A number means what the one in its cell meant.
  [
    ["-1.2%", "0.7%", "3.1%", "5.2%"],
    {},
    [-1.5, 0.9, 2.8, 0.4],
    undefined,
    ["-1.5%", "0.9%", "2.8%", "0.4%"],
  ],
  [["0.05", "1.12", "1.04"], PERCENT, ["5%", 118, "104%", 88], undefined, ["5%", "118%", "104%", "88%"]],
  [["€1,200,000", "€900,000"], {}, [1_300_000, 800_000], undefined, ["€1,300,000", "€800,000"]],
  [["2600000", "2800000"], MILLIONS, [3_100_000, 900_000], undefined, ["€3.1M", "€0.9M"]],
  // A text says itself what it is.
  [["2600000", "2800000"], MILLIONS, ["€3.4M", 2_800_000], undefined, ["€3.4M", "€2.8M"]],
  [["12.5", "11.8"], IN_SUBTITLE, ["€13.5M", 11.8], undefined, ["13.5", "11.8"], "Revenue, EUR m"],
  [["412", "186"], { title: { text: "Revenue, €m" } }, [412, "€0.22bn"], undefined, ["412", "220"]],
  [
    ["€1,200,000", "€1,500,000"],
    {},
    ["€1,200,000", "€1,500,000", "€2.1m"],
    undefined,
    ["€1,200,000", "€1,500,000", "€2,100,000"],
  ],
  [["1,200 k€", "1,500 k€"], {}, ["1,310.5 k€", "€1.4m"], undefined, ["1,310.5 k€", "1,400.0 k€"]],
  [["2.345,6", "2.410,9"], {}, ["2.345,6", "2.411", "2.500"], undefined, ["2,345.6", "2,411.0", "2,500.0"]],
  [["12", "15"], {}, ["13 m", 14], undefined, ["13 m", "14"]],
  [["3%", "2%"], {}, ["3%", "2.125%"], undefined, ["3%", "2.125%"]],
  [["12.5", "11.8"], IN_SUBTITLE, ["€12m", "€1.234m"], undefined, ["12.000", "1.234"], "Revenue, EUR m"],
  // The unit is that of all figures.
  [["2600000", "2800000"], MILLIONS, [38_000, 72_000], "EUR", ["38,000", "72,000"], "EUR"],
  [["€1,200,000", "€1,500,000"], {}, [1310.5, 990], "T€", ["1,310.5", "990.0"], "T€"],
  [["€1,200,000", "€1,500,000"], {}, ["1,310.5", "990.0"], "EUR k", ["1,310.5", "990.0"], "EUR k"],
  [["5%", "112%"], {}, [5, 112, 88], "%", ["5%", "112%", "88%"]],
  [["2600000", "2800000"], MILLIONS, [3.1, 2.2], "EUR m", ["€3.1M", "€2.2M"]],
  [["€1.2M", "€900,000"], {}, [1.2, 0.9], "EUR m", ["1.2", "0.9"], "EUR m"],
  [
    ["€1.2M", "€900,000"],
    { subtitle: { text: "By year" } },
    [1.2, 0.9],
    "EUR m",
    ["1.2", "0.9"],
    "By year, EUR m",
  ],
  [["13%", "14.5%"], {}, [4.1, 3.9], "EUR m", ["4.1", "3.9"], "EUR m"],
  [["2600000", "2800000"], MILLIONS, [14, 9], "complaints", ["14", "9"], "complaints"],
  [["2600000", "2800000"], MILLIONS, ["13%", "14%"], "%", ["13%", "14%"]],
  // Texts that have one unit say that of all figures, too.
  [["12%", "14%"], {}, ["€3.4M", "€2.9M"], undefined, ["3.4", "2.9"], "€M"],
  [["€1,200,000", "€1,500,000"], {}, ["EUR 1.2m", "2,1 Mio. €"], undefined, ["1.2", "2.1"], "EUR m"],
  [["€1,200,000", "€1,500,000"], {}, ["1.310,5 T€", "1,310.5 k€"], undefined, ["1,310.5", "1,310.5"], "T€"],
])("typed as %j with %j, then %j in %s", async (before, spec, cells, unit, labels, subtitle) => {
  expect(await updated(typed(before, spec), cells, unit)).toEqual({ labels, subtitle });
});

test.each<[string | undefined, Cell[], string | undefined, string[], string?]>([
  ["EUR m", ["13%", "13.5%", "14%"], "%", ["13.0%", "13.5%", "14.0%"]],
  ["EUR m", ["13%", "13.5%", "14%"], undefined, ["13.0%", "13.5%", "14.0%"]],
  ["EUR m", [54, "€61.5M", "1.066 Mrd. €"], undefined, ["54", "62", "1,066"], "EUR m"],
  ["EUR m", [54, "€61.5M"], undefined, ["54.0", "61.5"], "EUR m"],
  ["%", ["€4.1M", "€5.2M"], undefined, ["4.1", "5.2"], "€M"],
  [undefined, [54, "13%"], undefined, ["54", "13"]],
])("made by an agent in %s, then %j in %s", async (before, cells, unit, labels, subtitle) => {
  const update = byAgent([54, 57], before).then((tools) => updated(tools, cells, unit));
  if (labels.length > 0) expect(await update).toEqual({ labels, subtitle });
  else await expect(update).rejects.toThrow("must be a number");
});

test("a unit alone converts amounts in the same currency, and their target line", async () => {
  const tools = typed(["€1,234,000", "€1,980,000"], { annotations: [{ type: "refLine", y: 1_000_000 }] });
  await tools.call("update_chart", { elementId: "c", unit: "EUR m" });
  const [{ table, spec }] = elementsOfKind(tools.elements(), "chart");
  expect(labelsOf({ table, spec })).toEqual(["1.2", "2.0"]);
  expect(spec).toMatchObject({ subtitle: { text: "EUR m" }, annotations: [{ y: 1 }] });
});

test.each([
  ["EUR m", "EUR k", 1],
  ["EUR m", "Mio. €", 0],
  [undefined, "EUR k", 0],
])(
  "a unit alone converts no plain numbers, which the answer says: %s, then %s",
  async (before, unit, count) => {
    const tools = await byAgent([54, 57], before);
    const [{ id: elementId }] = elementsOfKind(tools.elements(), "chart");
    const { notes = [] } = await tools.call("update_chart", { elementId, unit });
    expect(notes).toHaveLength(count);
  },
);

test("lines in thousands have an axis that counts in these", async () => {
  const asTyped = { formats: { value: "sheet" }, axes: { y: { labels: { format: "sheet" } } } } as const;
  const tools = typed(["€276,000", "€33,600,000"], asTyped);
  await tools.call("update_chart", { elementId: "c", unit: "EUR k", chart_type: "line" });
  const [{ spec }] = elementsOfKind(tools.elements(), "chart");
  expect(spec.axes?.y?.labels?.format).not.toHaveProperty("magnitude");
});

test("counts that replace the percentages of a mekko are read as counts", async () => {
  const fractions = [
    [0.22, 0.41],
    [0.78, 0.59],
  ];
  const mekko = chartOf("mekko", fractions, PERCENT);
  const tools = studioToolsOn({ elements: [{ ...chart("c", [50, 100, 600, 300]), ...mekko }] });
  const told = async () => (await tools.call("get_slide")).elements[0].chartInput.table;
  const values = [
    [307, 294],
    [382, 128],
  ];
  await tools.call("update_chart", { elementId: "c", unit: "people", table: { ...(await told()), values } });
  expect((await told()).values).toEqual(values);
});

test("the shares of a ring keep their sign when percentages become amounts", async () => {
  const ring = chartStarters.find(({ id }) => id === "donut")!.build();
  const tools = studioToolsOn({ elements: [{ ...chart("c", [50, 100, 600, 300]), ...ring }] });
  const { table } = (await tools.call("get_slide")).elements[0].chartInput;
  const update = (figures: Cell[], unit?: string) =>
    tools.call("update_chart", {
      elementId: "c",
      table: { ...table, values: [figures] },
      ...(unit && { unit }),
    });
  const figures = table.values[0].map((_: unknown, i: number) => i + 2);
  await update(figures.map((figure: number) => `${figure}%`));
  await update(figures, "EUR m");
  const [{ spec }] = elementsOfKind(tools.elements(), "chart");
  expect(spec.formats?.share).toEqual(ring.spec.formats?.share);
});

test("a subtitle of the user's own stays under another unit, and the answer says so", async () => {
  const tools = typed(["54", "57"], IN_SUBTITLE);
  const [labels, subtitle] = [["13%", "14%"], "Revenue, EUR m"];
  expect(await updated(tools, [13, 14], "%")).toEqual({ labels, subtitle });
  const { notes } = await tools.call("update_chart", {
    elementId: "c",
    table: tableOf([54, 57]),
    unit: "USD m",
  });
  expect(notes).toEqual([expect.stringContaining(`the subtitle "${subtitle}"`)]);
  expect(await updated(tools, ["€54M", "€57M"])).toEqual({ labels: ["54", "57"], subtitle });
});

test.each<[string[], Partial<ChartSpec>, string, Cell[], string[]]>([
  [["1,310.5 k€", "1,250.0 k€"], {}, "Growth, %", [10, 25], ["1,310.5 k€", "1,250.0 k€"]],
  [["1,310.5 k€", "1,250.0 k€"], {}, "Growth, %", ["10%", "25%"], ["1,310.5 k€", "1,250.0 k€"]],
  [["1400000", "4100000"], MILLIONS, "Growth", ["10%", "25%"], ["€1.4M", "€4.1M"]],
])("over %j with %j, the line %s of %j prints percentages, and the amounts stay", async (...wish) => {
  const [amounts, spec, name, growth, labels] = wish;
  const { call, elements } = typed(amounts, spec);
  const { series, values, ...categories } = (await call("get_slide")).elements[0].chartInput.table;
  const table = { ...categories, series: [...series, { name }], values: [...values, growth] };
  await call("update_chart", { elementId: "c", table, line_series: [name] });
  const [chart] = elementsOfKind(elements(), "chart");
  expect([labelsOf(chart), labelsOf(chart, 1, "points")]).toEqual([labels, ["10%", "25%"]]);
});

test.each([
  ["%", [42.5, 40], "EUR m"],
  ["EUR k", [980, 1230], "EUR m"],
  ["EUR m", [54, 57], "%"],
])(
  "an arrow over figures in %s, %j, prints its change in %s when these are sent",
  async (unit, before, other) => {
    const [from, to] = [0, 1].map((category_index) => ({ category_index }));
    const annotations = [{ kind: "delta", from, to, mode: "abs" }];
    const add = (figures: number[], inUnit: string) => {
      const tools = studioToolsOn();
      const input = { chart_type: "clusteredBar", table: tableOf(figures), unit: inUnit, annotations };
      return tools.call("add_chart", input).then(() => tools);
    };
    const now = [0.98, 1.23];
    const tools = await add(before, unit);
    await updated(tools, now, other);
    const [changed, fresh] = [tools, await add(now, other)].map(
      ({ elements }) => elementsOfKind(elements(), "chart")[0].spec.annotations,
    );
    expect(changed).toEqual(fresh);
  },
);

test.each(["Margin", "Marge"])(
  "a margin line of plain numbers that is sent with signs, as %s",
  async (name) => {
    const tools = studioToolsOn();
    const categories = ["Q1", "Q2"];
    const series = [{ name: "Sales" }, { name: "Margin" }];
    const tableOf = (...values: Cell[][]) => ({ categories, series, values });
    const made = { chart_type: "stackedBar", unit: "€k", line_series: ["Margin"] };
    await tools.call("add_chart", { ...made, table: tableOf([1961, 3136], [28.5, 9.1]) });
    const [{ id, table }] = elementsOfKind(tools.elements(), "chart");
    const texts = tableOf(["€1,961k", "€3,136k"], ["28.5%", "9.1%"]);
    await tools.call("update_chart", { elementId: id, table: { ...texts, series: [series[0], { name }] } });
    expect(elementsOfKind(tools.elements(), "chart")[0].table.values).toEqual(table.values);
  },
);

test("the unit of new figures is known to the next update, also beside a subtitle that names it", async () => {
  const tools = studioToolsOn();
  const tableOf = (...cells: Cell[]) => ({
    categories: ["A", "B"],
    series: [{ name: "S" }],
    values: [cells],
  });
  await tools.call("add_chart", { chart_type: "donut", unit: "T€", table: tableOf(12143, 4410) });
  const [{ id: elementId }] = elementsOfKind(tools.elements(), "chart");
  const update = (changes: object) => tools.call("update_chart", { elementId, ...changes });
  await update({ unit: "Mio. €", subtitle: "in Mio. €", table: tableOf(12.1, 4.4) });
  await update({ subtitle: "In Mio. €" });
  await update({ table: tableOf("12.1 Mio. €", "4.5 Mio. €") });
  const figures = () => elementsOfKind(tools.elements(), "chart")[0].table.values.flat();
  expect(figures()).toEqual([12.1, 4.5]);
  await update({ subtitle: "In T€", table: tableOf(12100, 4500) });
  await update({ table: tableOf(12100, "4.6 Mio. €") });
  expect(figures()).toEqual([12100, 4600]);
  await update({ subtitle: "After the €2bn merger" });
  await update({ unit: "€m", table: tableOf(12.1, 4.6) });
  await update({ table: tableOf(12.1, "€4.7m") });
  expect(figures()).toEqual([12.1, 4.7]);
});

test("amounts that take the place of a margin line aren't percentages", async () => {
  const sheet = openSheet(
    chartOf("clusteredBar", [[1], [2]], { series: { S2: { shape: "line", axis: "y2" } } }),
  );
  sheet.paste([
    ["", "Q1", "Q2"],
    ["Sales", "80", "95"],
    ["Margin", "12%", "14%"],
  ]);
  const { call, elements } = studioToolsOn({
    elements: [{ ...chart("c", [50, 100, 600, 300]), ...sheet.document.sheet }],
  });
  const table = {
    categories: ["Q1", "Q2"],
    series: [{ name: "Sales" }, { name: "Profit" }],
    values: [
      [80, 95],
      [6, 9],
    ],
  };
  await call("update_chart", { elementId: "c", unit: "EUR m", table });
  expect(labelsOf(elementsOfKind(elements(), "chart")[0], 1, "points")).toEqual(["6", "9"]);
});
