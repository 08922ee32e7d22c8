/*
 * Lays small charts out in a viewport of 600 by 400 px and checks where the plot, its ticks and
 * the axis titles end up. Most tests hand `layoutOf` the settings that matter to them and read
 * scales, model or viewport from its result; `titled` does the same for the title of one axis. The
 * expected numbers are whole pixels that follow from margins and text sizes, so a change to either
 * moves many of them at once. The last test needs no chart: it runs the search for headroom on a
 * made-up overflow.
 */
import { describe, expect, test } from "vitest";
import type { AxisName, AxisTitleSpec, ChartSpec, Table } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { numericXAxis } from "../draw/valueAxis";
import { leastHeadroom } from "./annotationHeadroom";
import { valueAxisBandWidth } from "./axisBands";
import { axisTitlePosition } from "./axisTitlePosition";
import { axisTitleSize, axisTitleSlot } from "./axisTitles";
import { fitChartLayout } from "./fitLayout";

const VIEWPORT = { width: 600, height: 400 };
const TABLE: Table = {
  categories: ["North", "South"],
  series: [{ id: "S1", name: "Sales" }],
  values: [[40, 100]],
};
const AXES = { x: { line: {}, ticks: {}, labels: {} }, y: { line: {}, ticks: {}, labels: {} } };

/**
 * The settings in `rest` replace the defaults whole instead of being merged into them. A test that
 * passes `axes` or `series` must therefore repeat what it wants to keep of `AXES` or of the hidden
 * series label.
 */
function layoutOf(rest: Partial<ChartSpec>, table = TABLE) {
  const series = { S1: { label: { place: "hidden" } } } as const;
  const spec: ChartSpec = {
    version: "2.0.0",
    type: "clusteredBar",
    data: { kind: "embedded" },
    axes: AXES,
    series,
    ...rest,
  };
  return fitChartLayout(table, spec, VIEWPORT);
}

describe("The plot leaves room", () => {
  test.each<[string, Partial<ChartSpec>, object]>([
    ["for labelled axes", {}, { left: 42, right: 592, top: 10, bottom: 367 }],
    ["for margins alone without labels", { axes: {} }, { left: 8, right: 592, top: 4, bottom: 392 }],
    ["for an axis on top", { orientation: "top" }, { top: 41, bottom: 392 }],
    ["for the axes of horizontal bars", { orientation: "right" }, { right: 592, top: 4, bottom: 365 }],
    ["for a title at the end of the axis", { axes: { x: { title: { text: "FY" } } } }, { right: 569 }],
    ["for names beside the plot", { orientation: "left", axes: AXES }, { right: 547 }],
    [
      "for the same names over the title of the value axis",
      { orientation: "left", axes: { ...AXES, y: { ...AXES.y, title: { text: "€" } } } },
      { right: 547 },
    ],
  ])("%s", (_, rest, plot) => {
    // Edges that a row leaves out aren't compared. In the first row the names of the categories
    // take 400 - 367 = 33 px, where the row without labels keeps a margin of 8.
    expect(layoutOf(rest).scales.plot).toMatchObject(plot);
  });

  test("for labels of negative bars, not for a line below zero", () => {
    const labels = { segments: { visible: true } };
    const negative = { ...TABLE, values: [[-40, 100]] };
    // 367 is the bottom edge of the plot with labelled axes, and 21 the height of one row of
    // values, which hangs under the bar of -40.
    expect(layoutOf({ labels }, negative).scales.plot.bottom).toBe(367 - 21);
    expect(layoutOf({ labels }).scales.plot.bottom).toBe(367);
    const series = { S1: { shape: "line", label: { place: "hidden" } } } as const;
    expect(layoutOf({ labels, series }, negative).scales.plot.bottom).toBe(367);
  });

  test.each([
    ["at the axis", 0, 367 - 21],
    ["high over it, where the plot has room,", 1, 367],
  ])("for a value under a waterfall's block %s as needed", (_, index, bottom) => {
    // The first block stands on the axis, so its value needs a row below the plot. The second
    // falls from 120 to 106 and has the room beneath it: on an axis from 0 to 120, about 106 / 120
    // of the 0.8 * 400 px that are reckoned for the plot, or 283 px.
    const points = { [`S1:${index}`]: { label: { position: "below" } } } as const;
    const spec = { type: "waterfall", labels: { segments: { visible: true } }, points } as const;
    expect(layoutOf(spec, { ...TABLE, values: [[120, -14]] }).scales.plot.bottom).toBe(bottom);
  });

  test("for one row of labels where words reach over the gaps beside their bar", () => {
    // Without legends at its sides, a category gets about 0.8 * 600 / 2 = 240 px. The text is
    // wider than its bar, but a lone series may use the gaps too, so the label stays level and
    // takes 21 px. Set upright, it would take its whole width from the plot's height.
    const label = { template: [{ kind: "text" as const, text: "Sale of the shipyard in the north" }] };
    const spec = { labels: { segments: { visible: true } }, points: { "S1:0": { label } } };
    expect(layoutOf(spec, { ...TABLE, values: [[-40, 100]] }).scales.plot.bottom).toBe(367 - 21);
  });
});

test.each(["clusteredBar", "donut"] as const)(
  "A %s with a plot of fixed size gets a viewport around it",
  (type) => {
    const { scales, viewport } = layoutOf({ type, layout: { plotWidthPx: 300 } });
    expect(scales.plot.right - scales.plot.left).toBe(300);
    // The bars need 42 px on the left and 8 on the right of their 300. The donut has no labels or
    // legend here, so nothing is added to its width.
    expect(viewport.width).toBe(type === "donut" ? 300 : 350);
    expect(scales.plot.left).toBeGreaterThanOrEqual(0);
  },
);

test("Arrows beside many texts leave the bars a fifth of the chart", () => {
  const table = { ...TABLE, categories: ["Research and development", "Public sector and health care"] };
  const at = (categoryIndex: number) => ({ categoryIndex });
  const arrow = { type: "cagr", from: at(0), to: at(1) } as const;
  // Arrows over horizontal bars take their room from the width. As the text size is set,
  // `fitChartLayout` shrinks texts only when the plot falls below a tenth, so that step alone
  // doesn't secure the fifth asked for here.
  const spec = {
    orientation: "right",
    annotations: Array.from({ length: 9 }, () => arrow),
    text: { size: 36 },
  } satisfies Partial<ChartSpec>;
  const { plot } = layoutOf(spec, table).scales;
  expect(plot.right - plot.left).toBeGreaterThanOrEqual(0.2 * VIEWPORT.width - 1);
});

test("Tick labels keep their distance where little height is left for the plot", () => {
  const { model, scales } = layoutOf({ title: { text: "Sales", fontSize: 120 }, text: { size: 24 } });
  // Pixels count downwards, so the lower tick has the larger number. With fewer than two ticks the
  // difference is NaN and the test fails as well.
  const [first, second] = model.yTicks.map((tick) => scales.toPixel(0, tick));
  expect(first - second).toBeGreaterThanOrEqual(24 * 1.2);
});

describe("An axis title", () => {
  const titled = (axis: AxisName, title: AxisTitleSpec, rest: Partial<ChartSpec> = {}) => {
    const { model, scales } = layoutOf({ ...rest, axes: { ...AXES, [axis]: { ...AXES.y, title } } });
    return {
      slot: axisTitleSlot(model.spec, axis),
      place: axisTitlePosition(model, scales.plot, axis),
      scales,
    };
  };

  test("stands over the tick labels, level with their outer edge", () => {
    const { slot, place, scales } = titled("y", { text: "Sales" });
    expect(slot).toBe("above");
    // A title's place is its middle: at 35 / 2, a title 35 px wide begins at the left edge of the
    // chart.
    expect(place).toMatchObject({ rotate: 0, x: 35 / 2 });
    expect(place?.y).toBeLessThan(scales.plot.top);
  });

  // The position is a wish that the layout may overrule. The title of y gets `aboveAxis` here when
  // it is turned by -90 degrees, but goes to `above` when it is level.
  test.each([
    ["y", { position: "belowEnd" }, "above"],
    ["y", { position: "aboveAxis" }, "above"],
    ["y", { position: "aboveAxis", rotation: -90 }, "aboveAxis"],
    ["x", { position: "besideTop" }, "end"],
  ] as const)("of %s asked to stand at %o stands at %s", (axis, title, slot) => {
    expect(titled(axis, { text: "Sales", ...title }).slot).toBe(slot);
  });

  test.each(["above", "aboveAxis", "besideTop", "besideMiddle", "besideBottom"] as const)(
    "turned at %s stays inside the chart",
    (position) => {
      // Turning swaps the sides of the title, so 17 px count across and 36 down. The left and top
      // edges of the chart are the ones checked.
      const { place } = titled("y", { text: "Sales", rotation: -90, position });
      expect(place?.x).toBeGreaterThanOrEqual(17 / 2);
      expect(place?.y).toBeGreaterThanOrEqual(36 / 2);
    },
  );

  test.each(["end", "endBelow"] as const)("at %s stands clear of a second value axis", (position) => {
    const table = {
      ...TABLE,
      series: [...TABLE.series, { id: "S2", name: "Rate" }],
      values: [
        [40, 100],
        [800, 900],
      ],
    };
    // The rate needs its own axis at the right, where the title wants to stand too. The title has
    // to fit between the outer edge of that axis's band and the edge of the chart.
    const axes = { ...AXES, x: { ...AXES.x, title: { text: "Region", position } }, y2: AXES.y };
    const { model, scales } = layoutOf({ axes, series: { S2: { shape: "line", axis: "y2" } } }, table);
    const { x } = axisTitlePosition(model, scales.plot, "x")!;
    const { w } = axisTitleSize(model.spec, "x");
    expect(x - w / 2).toBeGreaterThanOrEqual(scales.plot.right + valueAxisBandWidth(model, "y2"));
    expect(x + w / 2).toBeLessThanOrEqual(VIEWPORT.width);
  });

  test("beside the numbers of a scatter chart begins behind the last one", () => {
    const x = [1_200_000, 9_800_000];
    const table = { ...TABLE, series: [{ id: "S1", name: "Sales", x }] };
    const title = { text: "Region", position: "endBelow" } as const;
    const axes = { ...AXES, x: { ...AXES.x, title } };
    const { model, scales } = layoutOf({ type: "scatter", axes }, table);
    const last = numericXAxis(model, scales)!.ticks.at(-1)!;
    // Makes sure that the text measured below is the one drawn. The number is centred on its tick,
    // so half its width reaches to the right of it.
    expect(last.lines).toEqual(["10,000,000"]);
    const start = axisTitlePosition(model, scales.plot, "x")!.x - axisTitleSize(model.spec, "x").w / 2;
    expect(start).toBeGreaterThan(last.at + estimateTextWidth("10,000,000", 14) / 2);
  });

  test("needs a second value axis to belong to", () => {
    // The title is there, but no series is drawn against `y2`.
    expect(titled("y2", { text: "Growth" }).place).toBeUndefined();
  });
});

test.each([
  ["fits", 0, 1, 0],
  ["needs just enough", 30, 0.8, 37],
  ["moves little with the plot", 30, 0.2, 148],
  ["can't fit", 300, 0.5, 200],
])("The headroom for an annotation that %s", (_, overflowPx, slope, headroomPx) => {
  // Counts how often the overflow is asked for, as in a real chart each answer is costly. The
  // result may fall just short: 30 - 0.8 * 37 leaves 0.4 px over, and so does 30 - 0.2 * 148.
  // Where even the most allowed, 200 px, isn't enough, that limit is returned.
  let looks = 0;
  const headroom = leastHeadroom(200, (px) => {
    looks++;
    return overflowPx - slope * px;
  });
  expect(headroom).toBe(headroomPx);
  expect(looks).toBeLessThanOrEqual(3);
});
