import { expect, test } from "vitest";
import { text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { ChartElement, SlideElement } from "../../deck/model/schemas";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { placeholder } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { readChartLook } from "./chartLook";
import { namedColorsFromPictures, seriesColorsFromPictures } from "./pictureColors";

const [RED, GREEN, BLUE, GREY] = ["#cc0000", "#00aa00", "#0000cc", "#cccccc"];

/** `colors` has the colour of each series by its name; the categories are North, South and 2023. */
function chartWith(
  colors: Record<string, string>,
  spec: Partial<ChartSpec> = {},
  type: ChartType = "stackedBar",
): ChartElement {
  const entries = Object.entries(colors);
  const series = Object.fromEntries(
    entries.map(([, color], i) => [`S${i + 1}`, { color, ...spec.series?.[`S${i + 1}`] }]),
  );
  const model = chartOf(
    type,
    entries.map(() => [1, 2, 3]),
    { ...spec, series },
  );
  model.table.categories = ["North", "South", "2023"];
  for (const [i, [name]] of entries.entries()) model.table.series[i].name = name;
  return { id: "chart", kind: "chart", x: 100, y: 100, w: 400, h: 300, ...model };
}

const lookOf = (...slides: SlideElement[][]) =>
  readChartLook(
    slides.map((elements) => newSlide({ elements })),
    [BLUE],
  ).chart;
const lookOfCharts = (...charts: ChartElement[]) => lookOf(...charts.map((chart) => [chart]));

test("labels need a majority, and measures stay within what a style can hold", () => {
  const segments = { visible: true, style: { fontSize: 3.4 }, format: { decimals: 6, grouping: false } };
  const labelled = chartWith({ A: RED, B: GREEN }, { labels: { segments }, bars: { gapWidth: 650 } });
  const bare = chartWith({ A: RED });

  expect(lookOfCharts(labelled, labelled, bare)).toMatchObject({
    ...{ valueLabels: true, labelPosition: "inside", totals: false, fontSize: 5, gapWidth: 500 },
    numberFormat: { thousands: false, decimals: 4 },
  });
  const tied = lookOfCharts(labelled, bare);
  expect([tied.valueLabels, "fontSize" in tied, "labelPosition" in tied]).toEqual([false, false, false]);
});

test("the legend's place is learned from charts that have one", () => {
  const hidden = { label: { place: "hidden" } } as const;
  const bare = chartWith({ A: RED, B: GREEN }, { series: { S1: hidden, S2: hidden } });
  const topped = chartWith({ A: RED, B: GREEN }, { legend: { groups: [{ id: "legend", position: "tc" }] } });

  expect(lookOfCharts(bare, bare, topped).legend).toBe("top");
  expect(lookOfCharts(bare, bare)).not.toHaveProperty("legend");
});

test("figures that were typed over a chart count as its labels", () => {
  const figure = (words: string, y: number) => text("t", 200, y, 40, 10, words, { style: { fontSize: 9 } });
  const chart = chartWith({ Lift: "rgba(0,0,0, 0)", B: RED });

  expect(lookOf([chart, figure("**1,200**", 85), figure("{#ffffff:(-3.5%)}", 200)])).toMatchObject({
    valueLabels: true,
    fontSize: 9,
    singleColor: RED,
  });
  expect(lookOf([chart, figure("12", 60), figure("12 ships", 200), figure("7", 200)]).valueLabels).toBe(
    false,
  );
});

test("series colours come in the order of their use; pale greys are the muted colour", () => {
  const withLine = chartWith({ B: RED, A: GREY, C: BLUE }, { series: { S3: { shape: "line" } } });
  const highlighted = chartWith({ A: GREEN }, { points: { "S1:0": { fill: GREY } } });

  expect(
    lookOfCharts(chartWith({ A: RED, B: GREEN }, {}, "clusteredBar"), withLine, highlighted),
  ).toMatchObject({
    ...{ seriesColors: [RED, GREEN, BLUE], mutedColor: GREY, muteOthers: true },
    ...{ singleColor: GREEN, lineColor: BLUE },
  });
});

test("a company's first colour is that of the series on the axis, in stacks as in groups", () => {
  const stack = chartWith({ Top: BLUE, Middle: GREEN, Bottom: RED });
  const group = chartWith({ First: RED, Second: GREEN, Third: BLUE }, {}, "clusteredBar");

  for (const charts of [[stack], [group], [stack, group]]) {
    expect(lookOfCharts(...charts)).toMatchObject({ seriesColors: [RED, GREEN, BLUE], singleColor: RED });
  }
});

test("a name keeps its colour when it is telling, or when charts agree on it", () => {
  const donut = (south: string) =>
    chartWith(
      { Share: RED },
      { points: { "S1:0": { fill: GREEN }, "S1:1": { fill: south }, "S1:2": { fill: BLUE } } },
      "donut",
    );
  const bars = chartWith({ "Series 1": RED, Budget: GREEN, FY2024: BLUE, " Maersund ": GREY, EU: RED });

  expect(lookOfCharts(donut(RED))).toEqual({});
  expect(lookOfCharts(donut(RED), donut(BLUE), bars).namedColors).toEqual({ Maersund: GREY, North: GREEN });
});

test("colours are read back from the notes on chart pictures", () => {
  const templates = [
    ["series colours #CC0000 #00aa00", "named colours a=b=#cc0000, =#00aa00, plain, North Sea=#00AA00"],
    [
      "series colours #00aa00 #cc0a0a",
      "named colours north-sea=#0000cc, NORTH SEA=#0000cc",
      "series colours unknown",
    ],
  ].map((notes) => templateOf([placeholder("p", [0, 0, 10, 10], "chart", { notes })]));

  expect(seriesColorsFromPictures(templates)).toEqual([GREEN, RED]);
  expect(namedColorsFromPictures(templates)).toEqual({ "a=b": RED, "North Sea": BLUE });
});
