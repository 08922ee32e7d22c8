import { describe, expect, test } from "vitest";
import { maxBy } from "../../base/lists";
import { type Rect, rectsOverlap } from "../../base/rect";
import type { Annotation, Cell, ChartOrientation, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { labelRect } from "../labels/labelGeometry";
import { pointLabels } from "../labels/pointLabels";
import { drawnBars } from "../labels/surfaceFills";
import { totalLabels } from "../labels/totalLabels";
import { fitChartLayout } from "../layout/fitLayout";
import { type AnnotationLayout, annotationLabelRect, segmentRect } from "./annotationParts";
import { arrowsReach, storedArrowLayouts } from "./arrowLayouts";
import { arrowObstacles } from "./labelObstacles";

const VIEWPORT = { width: 640, height: 400 };
const at = (categoryIndex: number, seriesId?: string) => ({ categoryIndex, seriesId });

function layOut(type: ChartType, values: Cell[][], annotations: Annotation[], spec: Partial<ChartSpec> = {}) {
  const chart = chartOf(type, values, { annotations, ...spec });
  chart.table.categories = chart.table.categories.map((_, i) => String(2021 + i));
  const { model, scales } = fitChartLayout(chart.table, chart.spec, VIEWPORT);
  return { model, scales, ...storedArrowLayouts(model, scales) };
}

const labelRects = (layouts: readonly AnnotationLayout[]) =>
  layouts.flatMap(({ label }) => (label ? [annotationLabelRect(label)] : []));

const ORIENTATIONS: ChartOrientation[] = ["bottom", "top", "right", "left"];
const arrowsOn = (seriesId?: string): Annotation[] => [
  { type: "delta", from: at(0, seriesId), to: at(2, seriesId) },
  { type: "delta", from: at(0, seriesId), to: at(4, seriesId), mode: "abs" },
  { type: "delta", from: at(2, seriesId), to: at(3, seriesId) },
  { type: "cagr", from: at(0, seriesId), to: at(4, seriesId) },
  { type: "cagr", from: at(1, seriesId), to: at(2, seriesId) },
];
const CHARTS: [ChartType, Cell[][]][] = [
  [
    "stackedBar",
    [
      [50, 70, 40, 90, 60],
      [30, 35, 20, 60, 45],
    ],
  ],
  [
    "clusteredBar",
    [
      [50, 70, 40, 90, 60],
      [30, 35, 20, 60, 45],
    ],
  ],
  ["waterfall", [[50, 70, -40, 20, "e"]]],
  ["line", [[50, 70, 40, 90, 60]]],
];

describe.each(ORIENTATIONS)("Turned to the %s", (orientation) => {
  test.each(CHARTS)("arrows of a %s chart stand clear of bars and of each other", (type, values) => {
    const labels = { totals: { visible: true }, segments: { visible: true }, points: { visible: true } };
    const arrows = arrowsOn(type === "clusteredBar" ? "S2" : undefined);
    const { model, scales, deltas, cagrs } = layOut(type, values, arrows, { orientation, labels });
    const ownLabels = labelRects([...deltas, ...cagrs]);
    const others = [...drawnBars(model, scales), ...arrowObstacles(model, scales)];
    expect(ownLabels).toHaveLength(arrows.length);
    ownLabels.forEach((label, i) => {
      expect([...ownLabels.slice(i + 1), ...others].filter((other) => rectsOverlap(label, other))).toEqual(
        [],
      );
      expect(isInside(label)).toBe(true);
    });
    const lines = [...deltas, ...cagrs].flatMap(({ segments }) => segments.map(segmentRect));
    expect(lines.filter((line) => !isInside(line))).toEqual([]);
  });
});

const isInside = ({ x, y, width, height }: Rect) =>
  x >= -1 && y >= -1 && x + width <= VIEWPORT.width + 1 && y + height <= VIEWPORT.height + 1;

describe("Deltas", () => {
  test("that leave one bar share a line, under which shorter ones lie", () => {
    const { deltas } = layOut(
      "stackedBar",
      [[40, 50, 60, 70, 80]],
      [
        { type: "delta", from: at(0), to: at(2) },
        { type: "delta", from: at(0), to: at(4) },
        { type: "delta", from: at(2), to: at(3) },
      ],
    );
    const [short, long, inner] = deltas.map(({ line }) => line!);
    expect(short.end.y).toBe(long.end.y);
    // Each label has the part of the line that is its own.
    expect(long.start.x).toBe(short.end.x);
    expect(inner.end.y).toBeGreaterThan(long.end.y + 10);
  });

  test("over thin columns have lines of their own where their labels would meet", () => {
    const values = Array.from({ length: 24 }, (_, i) => 40 + i);
    const { deltas } = layOut(
      "stackedBar",
      [values],
      [
        { type: "delta", from: at(5), to: at(6) },
        { type: "delta", from: at(5), to: at(7) },
        { type: "delta", from: at(7), to: at(8) },
      ],
    );
    const labels = labelRects(deltas);
    expect(
      labels.filter((label, i) => labels.slice(i + 1).some((other) => rectsOverlap(label, other))),
    ).toEqual([]);
  });

  test("between the same two columns lie one above the other", () => {
    const between = { from: at(0), to: at(2) };
    const { deltas } = layOut(
      "stackedBar",
      [[40, 50, 60]],
      [
        { type: "delta", ...between },
        { type: "delta", ...between, mode: "abs" },
      ],
    );
    const [percent, amount] = labelRects(deltas);
    expect(rectsOverlap(percent, amount)).toBe(false);
    expect(amount.x + amount.width / 2).toBeCloseTo(percent.x + percent.width / 2);
  });

  test.each([0, 1])("of which one is dragged off their line both start at their bar (%d)", (dragged) => {
    const deltas: Annotation[] = [2, 4].map((to) => ({ type: "delta", from: at(0), to: at(to) }));
    deltas[dragged] = { ...deltas[dragged], offsetPx: 40 } as Annotation;
    const { deltas: layouts, scales } = layOut("stackedBar", [[40, 50, 60, 70, 80]], deltas);
    for (const { segments, line } of layouts) {
      const ends = segments.filter(({ key }) => key !== "to-stem").map(({ x1, y2 }) => [x1, y2]);
      expect(ends).toEqual([
        [scales.xCat(0), line!.end.y],
        [scales.xCat(0), line!.end.y],
      ]);
    }
  });

  test("that meet on a bar stand apart there", () => {
    const { deltas, scales } = layOut(
      "stackedBar",
      [[40, 50, 60]],
      [
        { type: "delta", from: at(0), to: at(1) },
        { type: "delta", from: at(1), to: at(2) },
      ],
    );
    expect(deltas[0].ends!.end.x).toBe(scales.xCat(1) - 5);
    expect(deltas[1].ends!.start.x).toBe(scales.xCat(1) + 5);
    expect(deltas[0].ends!.start.x).toBe(scales.xCat(0));
  });

  test.each<[ChartOrientation, "x" | "y", 1 | -1]>([
    ["bottom", "y", -1],
    ["top", "y", 1],
    ["right", "x", 1],
    ["left", "x", -1],
  ])("with the axis at the %s are dragged away from the bars", (orientation, axis, way) => {
    const placeWith = (offsetPx: number) => {
      const delta: Annotation = { type: "delta", from: at(0), to: at(1), offsetPx };
      const plot = { plotWidthPx: 300, plotHeightPx: 300 };
      const { deltas, scales } = layOut("clusteredBar", [[40, 50]], [delta], { orientation, layout: plot });
      return deltas[0].line!.end[axis] - scales.plot[axis === "x" ? "left" : "top"];
    };
    expect(placeWith(20) - placeWith(0)).toBeCloseTo(20 * way);
  });

  test.each(ORIENTATIONS)("point at their own line, past a farther one (%s)", (orientation) => {
    const delta: Annotation = { type: "delta", from: at(0, "S2"), to: at(2, "S2") };
    const values = [
      [90, 95, 90],
      [20, 30, 25],
    ];
    const { deltas, scales } = layOut("line", values, [delta], {
      orientation,
      labels: { points: { visible: true } },
    });
    const axis = orientation === "bottom" || orientation === "top" ? "y" : "x";
    const toTip = (value: number) => Math.abs(scales.toPixel(0, value) - deltas[0].ends!.end[axis]);
    expect(toTip(25)).toBeLessThan(toTip(90));
  });

  test("on a category that isn't there are left out", () => {
    const annotations: Annotation[] = [
      { type: "delta", from: at(0), to: at(7) },
      { type: "delta", from: at(0), to: at(1) },
    ];
    expect(layOut("stackedBar", [[1, 2]], annotations).deltas.map(({ index }) => index)).toEqual([1]);
  });
});

test.each([0, -40, -110, -125, -140])(
  "A difference beside lying bars, dragged by %d px, keeps its arrow",
  (offsetPx) => {
    const delta: Annotation = { type: "delta", from: at(0), to: at(2), offsetPx };
    const { deltas, scales } = layOut("stackedBar", [[40, 60, 80]], [delta], {
      orientation: "right",
      labels: { totals: { visible: true } },
      layout: { plotWidthPx: 400 },
    });
    const { start, end } = deltas[0].arrow!;
    expect(Math.abs(start.x - end.x)).toBeGreaterThan(1);
    const fromBar = end.x - scales.toPixel(0, 80);
    expect(fromBar).toBeGreaterThan(0);
    expect(fromBar).toBeLessThan(offsetPx < -100 ? 5 : 40);
  },
);

test("Arrows end over the columns of a stack with losses, and on the points of a line over the bars", () => {
  const values = [
    [20, 22],
    [-12, -4],
    [30, 40],
  ];
  const annotations: Annotation[] = [
    { type: "delta", from: at(0), to: at(1) },
    { type: "delta", mode: "abs", from: at(0, "S3"), to: at(1, "S3") },
  ];
  const series = { S3: { shape: "line", axis: "y2" } } as const;
  const { deltas, scales } = layOut("stackedBar", values, annotations, { series });
  const [ofColumns, ofLine] = deltas;
  expect(ofColumns.ends!.start.y).toBeLessThan(scales.toPixel(0, 20));
  expect(ofColumns.label!.text).toBe("+125%");
  expect(ofLine.ends!.start.y).toBeLessThan(scales.toPixel(1, 30));
  expect(ofLine.label!.text).toBe("+10");
});

test.each([
  ["columns end over the totals inside", undefined, totalLabels],
  ["points end over their values", "S2", pointLabels],
])("Where a line passes the ends of columns, arrows between %s", (_, seriesId, labelsAt) => {
  const values = [
    [80, 90, 85],
    [82, 93, 78],
  ];
  const shown = { visible: true };
  const spec = { series: { S2: { shape: "line" } }, labels: { totals: shown, points: shown } } as const;
  const arrow: Annotation = { type: "delta", from: at(0, seriesId), to: at(1, seriesId) };
  const { model, scales, deltas } = layOut("stackedBar", values, [arrow], spec);
  const labels = [...totalLabels(model, scales), ...pointLabels(model, scales)];
  const { start, end } = deltas[0].ends!;
  [start, end].forEach(({ x, y }, i) => {
    const under = labels.filter((label) => {
      const box = labelRect(label);
      return box.x < x && box.x + box.width > x && box.y > y;
    });
    expect(maxBy(under, (label) => -label.y)?.key).toBe(labelsAt(model, scales)[i].key);
  });
});

test("Growth arrows that follow each other meet at one point, under a longer one", () => {
  const { cagrs } = layOut(
    "stackedBar",
    [[20, 30, 80, 60, 90]],
    [
      { type: "cagr", from: at(0), to: at(2) },
      { type: "cagr", from: at(2), to: at(4) },
      { type: "cagr", from: at(0), to: at(4) },
    ],
  );
  const [first, second, whole] = cagrs.map(({ line }) => line!);
  expect(first.end).toEqual(second.start);
  expect(whole.start.y).toBeLessThan(first.start.y);
});

test.each<[ChartType, Annotation, string[]]>([
  ["stackedBar", { type: "delta", from: at(0), to: at(1) }, ["+10%"]],
  ["clusteredBar", { type: "delta", from: at(0), to: at(1) }, []],
  ["clusteredBar", { type: "cagr", from: at(0), to: at(1, "S2") }, []],
  ["clusteredBar", { type: "delta", from: at(0, "S2"), to: at(1, "S2") }, ["+40%"]],
  ["clusteredBar", { type: "delta", from: at(0, "S1"), to: at(0, "S2") }, ["-50%"]],
  ["stackedBar", { type: "delta", from: at(0, "S1"), to: at(0, "S2") }, []],
  ["stackedBar100", { type: "cagr", from: at(0, "S1"), to: at(0, "S2") }, []],
  ["stackedBar", { type: "delta", mode: "abs", from: at(0), to: at(0, "S3") }, ["+40"]],
  ["line", { type: "delta", from: at(0), to: at(1) }, ["+0%"]],
  ["line", { type: "delta", from: at(0), to: at(2) }, []],
  ["line", { type: "delta", from: at(0, "S3"), to: at(2, "S1") }, ["+5%"]],
])("a %s chart shows %j as %j: what another type compared is not drawn", (type, annotation, texts) => {
  const values = [
    [100, 95, 200],
    [50, 70, 80],
    [190, 190, 195],
  ];
  const { deltas, cagrs } = layOut(type, values, [annotation], { series: { S3: { shape: "line" } } });
  expect([...deltas, ...cagrs].map(({ label }) => label?.text)).toEqual(texts);
});

test("clustered bars of which each category has one are compared without naming their series", () => {
  const values = [
    [100, 110, ""],
    ["", "", 150],
  ];
  const { deltas } = layOut("clusteredBar", values, [{ type: "delta", from: at(0), to: at(2) }]);
  expect(deltas.map(({ label }) => label?.text)).toEqual(["+50%"]);
});

test("an arrow without a line has no head", () => {
  const line = { width: 0 };
  const annotations: Annotation[] = [
    { type: "delta", from: at(0), to: at(1), line },
    { type: "cagr", from: at(0), to: at(1), line },
  ];
  const { deltas, cagrs } = layOut("clusteredBar", [[50, 70]], annotations);
  expect([...deltas, ...cagrs].map(({ arrow }) => arrow?.size)).toEqual([0, 0]);
});

test("arrows beside lying bars stand at the ends of the drawn bars, not of those that the axis cuts off", () => {
  const { table, spec } = chartOf("stackedBar", [[220, 354, 482]], {
    orientation: "right",
    axes: { y: { min: 20, max: 90 } },
    annotations: [{ type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } }],
  });
  const { model, scales } = fitChartLayout(table, spec, { width: 540, height: 310 });
  expect(scales.plot.right).toBeGreaterThan(300);
  expect(arrowsReach(model, scales)).toBeLessThan(100);
});
