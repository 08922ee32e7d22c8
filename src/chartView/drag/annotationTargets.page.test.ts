/*
 * Checks the drag helpers for annotations against charts painted in a page: which anchors an end
 * may go to, how previews move an arrow, which lanes a level has, where the edges of an axis break
 * lie and how the anchor dots report. Every test paints one chart with a single annotation at
 * index 0 and works on the resulting view state. Expected numbers follow from the small value
 * table that the tests share.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { Anchor, Annotation, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { liveChart } from "../../testing/liveChart";
import { renderAnchorDots } from "../overlay/anchorDots";
import { annotationAnchorPoints } from "./anchorPoints";
import { previewAnnotationAnchor, previewAnnotationOffset, previewLevelLane } from "./annotationPreview";
import { annotationAnchorTargets, annotationLeaders } from "./annotationTargets";
import { axisBreakDragGeometry } from "./axisBreakEdges";
import { levelLaneDragInfo } from "./lanes";

/**
 * The rows are S1 and S2, the columns the three categories; stacked, they add up to 15, 28 and 90.
 */
const VALUES = [
  [10, 20, 30],
  [5, 8, 60],
];

function drawn(type: ChartType, annotation: Annotation, spec: Partial<ChartSpec> = {}) {
  const host = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => host.remove());
  return liveChart(host, chartOf(type, VALUES, { annotations: [annotation], ...spec })).view.view;
}

const ends = { from: { categoryIndex: 0, seriesId: "S1" }, to: { categoryIndex: 2, seriesId: "S1" } };
/**
 * Writes an anchor as series, category and place, such as "S1.0.bottomLeft"; one without a series
 * reads "all", and a corner goes before a plain place.
 */
const named = ({ seriesId = "all", categoryIndex, at, corner }: Anchor) =>
  `${seriesId}.${categoryIndex}.${corner ?? at}`;

test.each([
  ["stackedBar", "delta", "all.1.top all.2.top"],
  ["clusteredBar", "cagr", "S2.0.top S1.1.top S2.1.top S1.2.top S2.2.top"],
  ["line", "level", "S2.0.top S1.1.top S2.1.top S1.2.top S2.2.top"],
  // The top of S2 is the bottom of S1, and is offered once.
  [
    "stackedBar",
    "level",
    "S1.0.bottom S2.0.bottom S1.1.top S1.1.bottom S2.1.bottom S1.2.top S1.2.bottom S2.2.bottom",
  ],
] as const)("on a %s chart, the end of a %s may go to %s", (chartType, type, expected) => {
  // The "from" end stays at S1 in category 0. That is why no list offers S1.0.top, and why the
  // delta on stacked bars is offered nothing in category 0.
  const targets = annotationAnchorTargets(drawn(chartType, { type, ...ends }), 0, "to");
  expect(targets.map(({ anchor }) => named(anchor)).join(" ")).toBe(expected);
});

test("a connector is offered each corner once, the column's before a segment's", () => {
  const targets = annotationAnchorTargets(drawn("stackedBar", { type: "connector", ...ends }), 0, "to");
  // Two stacked segments have three distinct heights with two corners each: 6 per category, 18
  // over three categories.
  expect(targets).toHaveLength(18);
  expect(targets.slice(0, 6).map(({ anchor }) => named(anchor))).toEqual([
    ...["all.0.topLeft", "all.0.topRight", "all.0.bottomLeft", "all.0.bottomRight"],
    ...["S1.0.bottomLeft", "S1.0.bottomRight"],
  ]);
});

test("previews move a growth arrow with its ends and leaders, and leave no trace", () => {
  const view = drawn("stackedBar", { type: "cagr", ...ends });
  // The whole markup is kept, so that any leftover of a preview shows up in the last comparison.
  const before = view.svg.innerHTML;
  const [from, to] = annotationAnchorPoints(view, 0);

  previewAnnotationOffset(view, 0, 20);
  // Pixels grow downwards, so an offset of 20 lowers y by 20.
  expect(annotationAnchorPoints(view, 0)[0].y).toBeCloseTo(from.y - 20, 1);
  const [leader] = annotationLeaders(view, 0);
  // The leader starts at the column total of category 0, 10 + 5 = 15, and ends at the raised
  // arrow.
  expect([leader.y1, leader.y2]).toEqual([view.scales?.toPixel(0, 15), expect.closeTo(from.y - 20, 1)]);
  previewAnnotationAnchor(view, 0, "to", { categoryIndex: 1 });
  // Category 1 lies halfway between categories 0 and 2, and so does the moved end.
  expect(annotationAnchorPoints(view, 0)[1].x).toBeCloseTo((from.x + to.x) / 2, 1);
  previewAnnotationAnchor(view, 0, "to", null);
  // The annotation is a growth arrow, so a level's preview must leave it alone.
  previewLevelLane(view, 0, "left");
  expect(view.svg.innerHTML).toBe(before);
});

test("a level has a lane on and between the categories, and one at each end", () => {
  const info = levelLaneDragInfo(drawn("stackedBar", { type: "level", ...ends }), 0);
  // Three categories give the lanes 0, 1 and 2, the gaps between them 0.5 and 1.5, and the two
  // outer lanes make seven.
  expect(info?.targets.map(({ lane }) => lane)).toEqual(["left", 0, 0.5, 1, 1.5, 2, "right"]);
});

test.each(["bottom", "right"] as const)(
  "the edges of an axis break lie around its band: %s",
  (orientation) => {
    // The break from 35 to 50 falls between the two largest values, 30 and 60, so only the highest
    // bar crosses it.
    const view = drawn("clusteredBar", { type: "axisBreak", from: 35, to: 50 }, { orientation });
    const { edges, horizontal, alongLo, alongHi, valuePerAlongPx } = axisBreakDragGeometry(view, 0)!;
    const [lo, hi] = edges.map(({ arrowX, arrowY }) => (horizontal ? arrowX : arrowY));
    // Values grow with x when the axis runs across, but against y when it stands upright.
    expect([horizontal, valuePerAlongPx > 0]).toEqual([orientation === "right", orientation === "right"]);
    expect([lo <= alongLo, alongLo < alongHi, alongHi <= hi]).toEqual([true, true, true]);
    expect(axisBreakDragGeometry(view, 1)).toBeUndefined();
  },
);

test("the dots of an annotation report to the latest call, and one end alone shows nothing", () => {
  const view = drawn("stackedBar", { type: "delta", ...ends });
  const anchors = annotationAnchorPoints(view, 0);
  const shown = () =>
    [...view.svg.querySelectorAll(".pv-anchor-dots > *")].map(({ classList }) => classList[0]);
  const box = { x: 0, y: 0, width: 9, height: 9 };
  const targets = [
    { key: "point", x: 1, y: 1 },
    { key: "box", x: 2, y: 2, box },
  ];
  const [first, latest] = [vi.fn(), vi.fn()];

  renderAnchorDots(view, { anchors, targets: [], onAnchorPointerDown: first });
  renderAnchorDots(view, { anchors, targets, crosshair: true, onAnchorPointerDown: latest });
  expect(shown()).toEqual(["pv-anchor-crosshair", "pv-anchor-shadow", "pv-anchor-dot", "pv-anchor-dot"]);
  view.svg.querySelector("[data-pv-anchor-end=to]")?.dispatchEvent(new PointerEvent("pointerdown"));
  // The second call replaces the handler of the first, so one press is reported once, with its end
  // and the event.
  expect([first.mock.calls, latest.mock.calls]).toEqual([[], [["to", expect.any(PointerEvent)]]]);

  renderAnchorDots(view, { anchors: anchors.slice(1), targets });
  expect(shown()).toEqual([]);
});
