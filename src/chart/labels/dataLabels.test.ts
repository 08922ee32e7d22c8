import { describe, expect, test } from "vitest";
import { growRect, rectsOverlap } from "../../base/rect";
import {
  type Cell,
  CHART_TYPES,
  type ChartOrientation,
  type ChartSpec,
  type ChartType,
  type LabelPosition,
} from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { horizontalCategoryAxis, verticalCategoryAxis } from "../draw/categoryAxis";
import { isHorizontalChart } from "../layout/barGeometry";
import { buildRenderModel } from "../layout/buildRenderModel";
import { fitChartLayout } from "../layout/fitLayout";
import { scalesInPlot } from "../layout/scales";
import { hundredMarkerBoxes } from "../marks/hundredMarker";
import { isStruckThrough } from "./crossingLines";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { linePieces } from "./lineDots";
import { pointLabels } from "./pointLabels";
import { segmentLabels } from "./segmentLabels";
import { drawnBars } from "./surfaceFills";
import { totalLabels } from "./totalLabels";

const shown = { visible: true };

/** The chart in a plot of 400 × 200 px at (0, 0), with values from −100 to 100 unless it sets its own. */
function laidOut(type: ChartType, values: Cell[][], spec: Partial<ChartSpec> = {}) {
  const chart = chartOf(type, values, {
    axes: { y: { min: -100, max: 100 } },
    labels: { segments: shown, totals: shown },
    ...spec,
  });
  const model = buildRenderModel(chart.table, chart.spec, { width: 400, height: 200 });
  return [model, scalesInPlot(model, { left: 0, right: 400, top: 0, bottom: 200 })] as const;
}

const texts = (labels: readonly LabelDatum[]) =>
  Object.fromEntries(labels.filter(({ ghost }) => !ghost).map(({ key, text }) => [key, text]));
const textBox = (label: LabelDatum) => textRect(label, measureText(label.text, labelFontSize(label.style)));

test("segments show the names of their series, but for those of 0", () => {
  const labels = { segments: { ...shown, showSeriesName: true } };
  const [model, scales] = laidOut(
    "stackedBar",
    [
      [0, 60],
      [80, 0],
    ],
    { labels },
  );
  expect(Object.values(texts(segmentLabels(model, scales)))).toEqual(["Series 2\n80", "Series 1\n60"]);
});

describe("Totals", () => {
  test.each([
    [6, "beside their columns"],
    [16, "over them, at their own size"],
  ])("of %i columns that share a position beside these stand %s", (columnCount, place) => {
    const values = [Array.from({ length: columnCount }, () => 40)];
    const labels = { totals: { ...shown, position: "right" as const } };
    const [model, scales] = laidOut("stackedBar", values, { labels });
    const [total] = totalLabels(model, scales);
    const isBeside = total.x > scales.xCat(0);
    expect(isBeside ? "beside their columns" : "over them, at their own size").toBe(place);
    expect([total.ghost, labelFontSize(total.style)]).toEqual([undefined, 14]);
  });

  test.each([
    ["stackedBar", [[30], [-10]], "20", 70],
    ["stackedBar", [[-10], [-5]], "-15", 115],
    ["clusteredBar", [[4], [7]], "11", 93],
    [
      "waterfall",
      [
        [50, -20],
        [0, -10],
      ],
      "50",
      50,
    ],
  ] as const)("of a %s of %j", (type, values, text, barEnd) => {
    const spec = { labels: { totals: shown } };
    const [total] = totalLabels(...laidOut(type, values as unknown as Cell[][], spec));
    expect(total.text).toBe(text);
    expect(Math.abs(total.y - barEnd)).toBeCloseTo(4);
  });

  test("a falling waterfall column has its total below, and a step of one series has none", () => {
    const chart = laidOut("waterfall", [
      [80, -20, -10],
      [0, -10, ""],
    ]);
    const totals = totalLabels(...chart);
    expect(texts(totals)).toEqual({ "totals:0": "80", "totals:1": "-30" });
    expect(totals[1].verticalAnchor).toBe("top");
  });

  test("the first column of a bridge that opens with a loss keeps its minus, unlike the steps", () => {
    const spec = { labels: { totals: shown, segments: shown }, formats: { value: { decimals: 1 } } };
    const chart = laidOut("waterfall", [[-162, 400, -200, "e"]], spec);
    expect(texts(totalLabels(...chart))).toEqual({ "totals:0": "-162.0", "totals:3": "38.0" });
    expect(texts(segmentLabels(...chart))).toEqual({ "S1:1": "400.0", "S1:2": "200.0" });
  });

  test("jump past segment labels that the user has put in their way", () => {
    const place = (y: number) => ({ "S1:0": { label: { offset: { dxPx: 0, dyPx: y } } } });
    const totalY = (points: ChartSpec["points"]) =>
      totalLabels(...laidOut("stackedBar", [[30], [20]], { points }))[0].y;
    expect(totalY(place(-30))).toBeLessThan(totalY(place(0)) - 10);
  });
});

describe("Segment labels", () => {
  test("say the share in charts in percent, the value in a format that can't print shares", () => {
    const chart = (labels: ChartSpec["labels"]) => laidOut("stackedBar100", [[5], [15]], { labels });
    expect(texts(segmentLabels(...chart({ segments: shown })))).toEqual({ "S2:0": "75%", "S1:0": "25%" });
    const asTyped = { segments: { ...shown, format: "sheet" as const } };
    expect(texts(segmentLabels(...chart(asTyped)))).toEqual({ "S2:0": "15", "S1:0": "5" });
  });

  test("leave a column of one segment to its total", () => {
    const values = [
      [30, 30],
      ["", 10],
    ];
    const withTotals = segmentLabels(...laidOut("stackedBar", values));
    expect(texts(withTotals)).toEqual({ "S2:1": "10", "S1:1": "30" });
    const alone = segmentLabels(...laidOut("stackedBar", values, { labels: { segments: shown } }));
    expect(texts(alone)).toHaveProperty(["S1:0"], "30");
  });

  test("a label that doesn't fit a thin segment moves beside the bar, with a line to it", () => {
    const values = [60, 3, 3, 3, 60].map((value) => Array<Cell>(6).fill(value));
    const axes = { y: { min: 0, max: 130 } };
    const labels = segmentLabels(...laidOut("stackedBar", values, { axes, bars: { gapWidth: 200 } }));
    expect(labels.filter(({ ghost }) => ghost)).toEqual([]);
    expect(labels.filter(({ leader }) => leader && leader.dx < 0).length).toBeGreaterThanOrEqual(6);
  });

  test("a waterfall step that is lower than its text has the label beyond its end", () => {
    const [model, scales] = laidOut("waterfall", [[50, 4, -4]], { labels: { segments: shown } });
    const [, up, down] = segmentLabels(model, scales);
    expect([up.text, up.verticalAnchor]).toEqual(["4", "bottom"]);
    expect([down.text, down.verticalAnchor]).toEqual(["4", "top"]);
  });

  test.each([
    ["bottom", "y"],
    ["right", "x"],
  ] as const)("and at its other end where the running total stands (%s)", (orientation, along) => {
    const chart = laidOut("waterfall", [[50, 4, -4]], { waterfallTotals: "running", orientation });
    const outward = orientation === "bottom" ? -1 : 1;
    const [, ...totals] = totalLabels(...chart).map((label) => outward * label[along]);
    const [up, down] = segmentLabels(...chart).map((label, i) => outward * label[along] - totals[i]);
    expect([up, down].map(Math.sign)).toEqual([-1, 1]);
  });

  test("moved above their column, line up there in the order of the segments, and the total stands over them", () => {
    const position = { labels: { segments: { ...shown, position: "above" as const }, totals: shown } };
    const chart = laidOut("stackedBar", [[30], [20], [10]], position);
    const [third, second, first] = segmentLabels(...chart).map(({ y }) => y);
    const [total] = totalLabels(...chart);
    expect([total.y, third, second, first]).toEqual(
      [total.y, third, second, first].toSorted((a, b) => a - b),
    );
    expect(Math.min(second - third, first - second)).toBeGreaterThan(14);
  });

  test.each(["left", "right"] as const)(
    "moved to the %s in lying stacks, stay on their own segment",
    (position) => {
      const segments = { ...shown, position };
      const chart = laidOut("stackedBar", [[30], [40]], { labels: { segments }, orientation: "right" });
      const bars = new Map(drawnBars(...chart).map((bar) => [bar.key, bar]));
      for (const { key, x } of segmentLabels(...chart)) {
        const bar = bars.get(key)!;
        const share = (x - bar.x) / bar.width;
        expect(position === "left" ? share : 1 - share).toBeLessThan(0.4);
        expect(Math.min(share, 1 - share)).toBeGreaterThan(0);
      }
    },
  );

  test("choose a colour for what they stand on", () => {
    const series = { S1: { color: "#000000" }, S2: { color: "#ffffff" } };
    const colours = segmentLabels(...laidOut("stackedBar", [[50], [50]], { series })).map(
      ({ color }) => color,
    );
    expect(colours).toEqual(["#111827", "#fff"]);
  });
});

test.each([
  ["stackedBar", "left", 2, "left"],
  ["stackedBar", "left", 20, "auto"],
  ["stackedBar", "above", 2, "above"],
  ["stackedBar", "above", 30, "auto"],
  ["clusteredBar", "below", 2, "auto"],
] as const)(
  "in a %s, a position %s shared by the labels of %d columns is taken as %s",
  (type, position, columnCount, taken) => {
    const values = Array.from({ length: columnCount }, () => [40, 40]);
    const rows = [0, 1].map((row) => values.map((column) => column[row]));
    const labelsAt = (shared: LabelPosition) => {
      const spec = { labels: { segments: { ...shown, position: shared } } };
      const orientation = type === "clusteredBar" ? ("right" as const) : undefined;
      return segmentLabels(...laidOut(type, rows, { ...spec, orientation }));
    };
    const places = (labels: readonly LabelDatum[]) => labels.map(({ x, y }) => [x, y]);
    expect(places(labelsAt(position))).toEqual(places(labelsAt(taken)));
    if (taken !== "auto") expect(places(labelsAt(position))).not.toEqual(places(labelsAt("auto")));
  },
);

test.each([undefined, 11, 18])(
  "Values without room leave those of other segments at their size: %s",
  (fontSize) => {
    const values = [
      [310, 240, 180],
      [40, 3, 14],
      [2, 12, 16],
      [55, 60, 1],
    ];
    const labels = { segments: { ...shown, style: { fontSize, color: "#a00000" } }, totals: shown };
    const text = { family: "Arial" };
    const bold = { "S1:0": { label: { style: { fontWeight: "bold" as const } } } };
    const chart = chartOf("stackedBar", values, {
      labels,
      points: bold,
      text,
      orientation: "right",
    });
    const { model, scales } = fitChartLayout(chart.table, chart.spec, { width: 620, height: 200 });
    const drawn = segmentLabels(model, scales);
    expect(drawn.some(({ ghost }) => ghost)).toBe(true);
    expect(new Set(drawn.map(({ style }) => labelFontSize(style)))).toEqual(new Set([fontSize ?? 14]));
    expect(drawn.find(({ key }) => key === "S1:0")?.style).toMatchObject({
      fontWeight: "bold",
      color: "#a00000",
    });
  },
);

describe("Point labels", () => {
  const line = (values: Cell[][], spec: Partial<ChartSpec> = {}) =>
    pointLabels(...laidOut("line", values, { labels: { points: shown }, ...spec }));

  test("stand above their points, and below where the plot ends", () => {
    const [low, high] = line([[0, 99]]);
    expect([low.y, low.verticalAnchor]).toEqual([92, "bottom"]);
    expect([high.y, high.verticalAnchor]).toEqual([9, "top"]);
    // With less room than text and gap need, a label would be pushed down onto its point.
    const [, close] = line([[0, 75]]);
    expect([close.y, close.verticalAnchor]).toEqual([33, "top"]);
  });

  test("stand over the plot where their own line would run through them", () => {
    const values = [10, 12, 15, 18, 20, 22, 25, 28, 30, 35, 40, 99];
    const last = line([values])[11];
    expect(last.y).toBeCloseTo(-7);
    expect(last.verticalAnchor).toBe("bottom");
  });

  test("of lines near each other stand in the order of their points", () => {
    const labels = line([
      [30, 40],
      [50, 41],
      [45, 36],
    ]).filter(({ key, ghost }) => key.includes(":1:") && !ghost);
    const fromTop = labels.toSorted((a, b) => textBox(a).y - textBox(b).y);
    expect(fromTop.map(({ text }) => text)).toEqual(["41", "40", "36"]);
  });

  test.each([
    ["most of their totals, these stand inside", [12, 12, -12], true],
    ["as many of them as inside, these stand inside", [12, -12, -40], true],
    ["few of them, all stay over the columns", [12, -12, -12], false],
    ["none of them, as it lies under the tops, all stay", [-2, -8, -14], false],
  ])("Where a line over columns would run through %s", (_, distances, isInside) => {
    const columns = [76, 82, 90];
    const series = { S2: { shape: "line" } } as const;
    const values = [columns, columns.map((value, i) => value + distances[i])];
    const labels = { points: shown, totals: shown };
    const [model, scales] = laidOut("stackedBar", values, { series, labels });
    const totals = totalLabels(model, scales);
    const ofLine = pointLabels(model, scales);
    const lines = linePieces(model, scales).map(({ line }) => line);
    expect([totals, ofLine].map((each) => each.filter(({ ghost }) => !ghost).length)).toEqual([3, 3]);
    totals.forEach((total, i) => {
      expect(total.y > scales.toPixel(0, columns[i])).toBe(isInside);
      expect(isStruckThrough(total, lines)).toBe(false);
      expect(rectsOverlap(textBox(total), textBox(ofLine[i]))).toBe(false);
    });
  });

  test.each([
    ["over the total if its point is over the column", 50, 92, undefined, "line, total, segment"],
    ["between the total and the segment's if its point is", 50, 72, undefined, "total, line, segment"],
    ["over both if there is no room between them", 20, 78, undefined, "line, total, segment"],
    ["under both if its point is lower", 50, 40, undefined, "total, segment, line"],
    ["next to an arrow that ends at its point", 50, 72, "delta", "line, total, segment"],
  ] as const)("of a line over a stack stand %s", (_, segment, point, arrow, order) => {
    const rows = [segment, 80 - segment, point].map((value) => [value, value]);
    const [from, to] = [0, 1].map((categoryIndex) => ({ seriesId: "S3", categoryIndex }));
    const chart = laidOut("stackedBar", rows, {
      axes: { y: { min: 0, max: 100 } },
      series: { S3: { shape: "line" } },
      annotations: arrow && [{ type: arrow, from, to }],
    });
    const figures = {
      line: pointLabels(...chart),
      total: totalLabels(...chart),
      segment: segmentLabels(...chart).filter(({ text }) => text === `${segment}`),
    };
    const heights = Object.entries(figures).map(([name, [first]]) => ({ name, y: textBox(first).y }));
    const names = heights.sort((a, b) => a.y - b.y).map(({ name }) => name);
    expect(names.join(", ")).toBe(order);
  });

  test("of a line over columns aren't left out where arrows take the room beside their points", () => {
    const columns = [2e5, 2e5, 2e5, 2e5, 2e5, 2e5];
    const values = [columns, columns.map((end, i) => end + (i % 2 ? 8e5 : 12e5))];
    const chart = laidOut("stackedBar", values, {
      series: { S2: { shape: "line" } },
      labels: { points: shown, totals: shown },
      axes: { y: { min: 0, max: 2e6 } },
      annotations: [{ type: "delta", from: { categoryIndex: 4 }, to: { categoryIndex: 5 } }],
    });
    expect(pointLabels(...chart).filter(({ ghost }) => ghost)).toEqual([]);
  });

  test("Totals of narrow columns don't move onto each other where a line runs through them", () => {
    const columns = Array.from({ length: 12 }, (_, i) => (i % 2 ? 40.25 : 60.25));
    const line = columns.map((end) => (end > 50 ? 40 : 54));
    const labels = { points: shown, totals: shown };
    const chart = laidOut("stackedBar", [columns, line], { series: { S2: { shape: "line" } }, labels });
    const boxes = totalLabels(...chart).flatMap((label) => (label.ghost ? [] : [textBox(label)]));
    expect(boxes.filter((box, i) => i > 0 && rectsOverlap(box, boxes[i - 1]))).toEqual([]);
  });

  test.each([
    ["through the values over columns, these stand inside", 12, true],
    ["close under them, these stand inside, too", 6, true],
    ["over them, they stay", 40, false],
  ])("Where a line runs %s", (_, distance, isInside) => {
    const columns = [20, 22, 21];
    const series = { S2: { shape: "line" } } as const;
    const labels = { points: shown, segments: shown };
    const values = [columns, columns.map((value) => value + distance)];
    const drawn = segmentLabels(...laidOut("clusteredBar", values, { series, labels }));
    expect(drawn.map(({ y, ghost }) => !ghost && y > 80)).toEqual(columns.map(() => isInside));
  });

  test("of lines over columns may stand over the plot where no total does", () => {
    const series = { S2: { shape: "line" } } as const;
    const values = [
      [80, 80],
      [99, 99],
    ];
    const labels = { points: shown, totals: shown };
    const [first] = pointLabels(...laidOut("stackedBar", values, { series, labels }));
    expect(first.y).toBeCloseTo(-7);
    expect(first.verticalAnchor).toBe("bottom");
  });

  test("over the point of a dark line are as readable on the slide as elsewhere", () => {
    const [model, scales] = laidOut("line", [[60], [48]], {
      series: { S1: { color: "#1e3a8a", values: { position: "below" } }, S2: { color: "#1e3a8a" } },
      labels: { points: shown },
    });
    const [label] = pointLabels(model, scales);
    const point = { x: scales.xCat(0), y: scales.toPixel(0, 48), width: 0, height: 0 };
    expect(rectsOverlap(textBox(label), growRect(point, 4))).toBe(true);
    expect(label).toMatchObject({ color: "#000", background: undefined });
  });

  test("a line among bars takes the labels of the bars until it has its own", () => {
    const spec = { series: { S2: { shape: "line" as const } } };
    const ofLine = (points?: ChartSpec["labels"]) =>
      texts(
        pointLabels(
          ...laidOut("stackedBar", [[30], [20]], { ...spec, labels: { segments: shown, ...points } }),
        ),
      );
    expect(ofLine()).toEqual({ "S2:0:points": "20" });
    expect(ofLine({ points: { visible: false } })).toEqual({});
  });

  test.each([
    ["inside a dark bar are white", 0, undefined, { color: "#fff", halo: false }],
    ["half over the top of one have a rim", 31, undefined, { color: "#000", halo: true }],
    ["on a hatched bar have a rim", 0, "diagonal", { color: "#000", halo: true }],
  ] as const)("of a line %s", (_, value, pattern, look) => {
    const series = { S1: { color: "#1e3a8a", pattern }, S2: { shape: "line" as const } };
    const [label] = pointLabels(
      ...laidOut("stackedBar", [[50], [value]], { series, labels: { points: shown } }),
    );
    expect(label).toMatchObject(look);
  });
});

test.each([
  ["bottom", "clusteredBar"],
  ["top", "clusteredBar"],
  ["left", "stackedBar"],
  ["right", "clusteredBar"],
] as const)(
  "labels of losses stand between the bars and the names of an axis at the %s",
  (orientation, type) => {
    const { table, spec } = chartOf(type, [[-4000, 6000]], {
      orientation,
      axes: { x: { labels: shown } },
      labels: { segments: shown, totals: { visible: type === "stackedBar" } },
    });
    const { model, scales } = fitChartLayout(table, spec, { width: 500, height: 300 });
    const family = type === "stackedBar" ? totalLabels : segmentLabels;
    const loss = family(model, scales).find(({ text }) => text.startsWith("-"));
    const box = loss && textBox(loss);
    const axisOf = isHorizontalChart(scales) ? horizontalCategoryAxis : verticalCategoryAxis;
    const axis = axisOf(model, scales);
    if (!box || !axis) throw new Error("The chart has no loss or no axis");
    const { padding, place, side } = axis;
    const names = side === "left" || side === "top" ? place - padding : place + padding;
    if (side === "left") expect(box.x).toBeGreaterThan(names);
    if (side === "top") expect(box.y).toBeGreaterThan(names);
    if (side === "right") expect(box.x + box.width).toBeLessThan(names);
    if (side === "bottom") expect(box.y + box.height).toBeLessThan(names);
  },
);

/** Always the same numbers. */
function someValues(rows: number, columns: number, largest: number): Cell[][] {
  let seed = 11;
  return Array.from({ length: rows }, () =>
    Array.from({ length: columns }, () => {
      seed = (seed * 16_807) % 2_147_483_647;
      return 1 + (seed % largest) ** 2;
    }),
  );
}

const ORIENTATIONS: readonly ChartOrientation[] = ["bottom", "top", "left", "right"];
const LABELLED = CHART_TYPES.filter((type) =>
  ["stackedBar", "stackedBar100", "clusteredBar", "waterfall", "mekko", "line"].includes(type),
);

test.each(LABELLED.flatMap((type) => ORIENTATIONS.map((orientation) => [type, orientation] as const)))(
  "no label of a crowded %s covers another one, with the axis at the %s",
  (type, orientation) => {
    const { table, spec } = chartOf(type, someValues(6, 14, 30), {
      orientation,
      labels: { segments: shown, totals: shown, points: shown },
    });
    const { model, scales } = fitChartLayout(table, spec, { width: 700, height: 380 });
    const labels = [segmentLabels, totalLabels, pointLabels]
      .flatMap((family) => family(model, scales))
      .filter(({ ghost }) => !ghost);
    expect(labels.length).toBeGreaterThan(10);
    const covered = labels.flatMap((label, index) =>
      labels
        .slice(index + 1)
        .filter((other) => rectsOverlap(growRect(textBox(label), -3), growRect(textBox(other), -3)))
        .map((other) => `${label.key} ${other.key}`),
    );
    expect(covered).toEqual([]);
  },
);

test("hundreds of labels beside one column are left out: parting them would hang the page", () => {
  const rows = Array<Cell[]>(300).fill([5]);
  const withoutNames = Object.fromEntries(
    rows.map((_, i) => [`S${i + 1}`, { label: { place: "hidden" as const } }]),
  );
  const { table, spec } = chartOf("stackedBar", rows, { labels: { segments: shown }, series: withoutNames });
  const { model, scales } = fitChartLayout(table, spec, { width: 880, height: 700 });
  const labels = segmentLabels(model, scales);
  expect(labels).toHaveLength(300);
  const [{ x, width }] = drawnBars(model, scales);
  expect(labels.filter((label) => !label.ghost && label.x > x + width)).toEqual([]);
});

test("the labels of thin segments at the ends of a lying bar stand on their own colour", () => {
  const { table, spec } = chartOf("stackedBar100", [[2], [60], [36], [2]], {
    orientation: "right",
    labels: { segments: shown },
    series: { S1: { color: "#111111" }, S4: { color: "#444444" } },
  });
  const { model, scales } = fitChartLayout(table, spec, { width: 420, height: 200 });
  const thin = segmentLabels(model, scales).filter(({ text }) => text === "2%");
  expect(thin.map(({ background }) => background).sort()).toEqual(["#111111", "#444444"]);
});

test("only values that are higher than their segments stand on a box over its neighbours", () => {
  const [model, scales] = laidOut("stackedBar", [[40], [13], [40], [7]], { labels: { segments: shown } });
  const onBox = segmentLabels(model, scales).filter(({ background }) => background);
  expect(onBox.map(({ text }) => text)).toEqual(["7"]);
});

test.each(["bottom", "right"] as const)(
  "running totals below 0 stand outside their steps, in a chart to the %s",
  (orientation) => {
    const { table, spec } = chartOf("waterfall", [[-20, -15, -30, 50, 5, "e"]], {
      orientation,
      waterfallTotals: "running",
      labels: { totals: shown, segments: shown },
    });
    const { model, scales } = fitChartLayout(table, spec, { width: 540, height: 310 });
    const bars = drawnBars(model, scales);
    const inside = totalLabels(model, scales).filter((label) =>
      bars.some((bar) => rectsOverlap(growRect(bar, -3), growRect(textBox(label), -3))),
    );
    expect(inside.map(({ text }) => text)).toEqual([]);
  },
);

test("long labels beside the last column are left out, as they would shrink the whole chart", () => {
  const labels = { segments: { ...shown, showSeriesName: true } };
  const [model, scales] = laidOut("stackedBar", [[20, 20, 20, 20]], { labels });
  const shownOver = (name: string) => {
    const series = model.series.map((each) => ({ ...each, name }));
    return segmentLabels({ ...model, series }, scales).filter(({ ghost }) => !ghost).length;
  };
  expect([shownOver("Asia"), shownOver("Digital portal and customer service")]).toEqual([4, 0]);
});

test("values whose digits fit into their thin segments stay there", () => {
  const [model, scales] = laidOut("stackedBar", [[12], [12], [12]], { labels: { segments: shown } });
  const labels = segmentLabels(model, scales);
  expect(labels.map(({ x, y }) => [x, Math.round(y)])).toEqual([94, 82, 70].map((y) => [200, y]));
});

test("values that reach over the ends of their segments on thin lying bars stand on a box", () => {
  const columns = Array.from({ length: 16 }, () => 1);
  const { table, spec } = chartOf("stackedBar100", [columns.map(() => 9), columns, columns.map(() => 10)], {
    orientation: "right",
    labels: { segments: shown },
  });
  const { model, scales } = fitChartLayout(table, spec, { width: 420, height: 310 });
  const narrow = segmentLabels(model, scales).filter(({ key, ghost }) => key.startsWith("S2") && !ghost);
  expect(narrow.length).toBeGreaterThan(0);
  expect(narrow.filter(({ background }) => !background)).toEqual([]);
});

test.each([
  ["#FFFFFF", "dark"],
  ["#101828", "light"],
])("on %s, values that are wider than their %s bars stand on a box", (ground, name) => {
  const series = { S1: { color: "#1E3A8A" }, S2: { color: "#BFDBFE" } };
  const values = [Array.from({ length: 8 }, () => 40.25), Array.from({ length: 8 }, () => 40.25)];
  const labels = { segments: { ...shown, format: { decimals: 2 } } };
  const [model, scales] = laidOut("stackedBar", values, { series, labels, bars: { gapWidth: 150 } });
  const onBox = segmentLabels({ ...model, ground }, scales).filter(({ background }) => background);
  const fill = name === "dark" ? series.S1.color : series.S2.color;
  expect([...new Set(onBox.map(({ background }) => background))]).toEqual([fill]);
});

test.each([
  ["bottom", "bottom"],
  ["top", "top"],
] as const)(
  "the value of a thin step at an axis at the %s keeps off the names there",
  (orientation, verticalAnchor) => {
    const y = { min: 80, max: 100 };
    const labels = { segments: shown, totals: shown };
    const [model, scales] = laidOut("waterfall", [[100, -19, -1, 3, "e"]], {
      orientation,
      axes: { y },
      labels,
    });
    const label = segmentLabels(model, scales).find(({ text }) => text === "1");
    expect(label).toMatchObject({ verticalAnchor });
    expect(label?.ghost).toBeUndefined();
  },
);

test.each([
  ["beside their columns", 30, "end"],
  ["inside where the first would lie on the mark of the 100 %", 4, "middle"],
] as const)("shares that all stand on the left stand %s", (_, highest, textAnchor) => {
  const shares = [highest, 40, 60 - highest].map((share) => [share, 30, 30]);
  const segments = { ...shown, position: "left" } as const;
  const { table, spec } = chartOf("stackedBar100", shares, { labels: { segments } });
  const { model, scales } = fitChartLayout(table, spec, { width: 540, height: 310 });
  const anchors = segmentLabels(model, scales).map((label) => label.textAnchor ?? "middle");
  expect([...new Set(anchors)]).toEqual([textAnchor]);
});

test("a share beside the last column keeps off the mark of the 100 % line", () => {
  const shares = [8, 10, 32, 50].map((share) => [share, share, share, share]);
  const { table, spec } = chartOf("stackedBar100", shares, { labels: { segments: shown } });
  const { model, scales } = fitChartLayout(table, spec, { width: 430, height: 90 });
  const [marker] = hundredMarkerBoxes(model, scales);
  const labels = segmentLabels(model, scales).filter(({ ghost }) => !ghost);
  expect(labels.filter((label) => rectsOverlap(growRect(textBox(label), -2), marker))).toEqual([]);
});

test("upright values over thin bars of one height stand side by side at their usual size", () => {
  const { table, spec } = chartOf(
    "clusteredBar",
    Array.from({ length: 4 }, () => [560, 580, 570, 560]),
    {
      labels: { segments: shown },
    },
  );
  const { model, scales } = fitChartLayout(table, spec, { width: 340, height: 300 });
  const labels = segmentLabels(model, scales);
  expect(labels.map(({ ghost, style }) => [ghost, style?.rotation, style?.fontSize])).toEqual(
    labels.map(() => [undefined, 90, 14]),
  );
});

test.each([
  [15, 0],
  [20, 15],
])("of values whose size is set to %i px, %i are turned upright", (fontSize, turned) => {
  const values = [1, 2, 3].map(() => [34, 29, 32, 25, 41]);
  const labels = { segments: { ...shown, style: { fontSize } } };
  const [model, scales] = laidOut("clusteredBar", values, { labels, bars: { gapWidth: 100 } });
  expect(segmentLabels(model, scales).filter(({ style }) => style?.rotation === 90)).toHaveLength(turned);
});
