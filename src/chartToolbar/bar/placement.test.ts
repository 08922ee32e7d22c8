/*
 * Checks the placement arithmetic on plain rectangles, without a DOM. The cases start from one
 * shared scene and override the few values that matter to them, so a change to that scene shifts
 * most expected numbers.
 */
import { expect, test } from "vitest";
import type { ToolbarAnchor } from "../host";
import { type BarScene, barPlace, clusterInset, nearestToolbarAnchor } from "./placement";

const SLIDE = { x: 100, y: 100, width: 500, height: 300 };
const FRAME = { x: 100, y: 200, width: 200, height: 100 };
/**
 * The visible area runs from x = 75 to 625. With a gap of 8 px at both ends, 83 to 617 is left,
 * which is 534 px.
 */
const SCENE: BarScene = {
  frame: FRAME,
  chart: FRAME,
  zoom: 1,
  slide: SLIDE,
  clip: () => ({ x: 75, y: 0, width: 550, height: 800 }),
};

// An offset of -48 is the bar's height of 40 plus the gap of 8. For the 600 px bar, 534 / 600
// gives the scale 0.89, and its left edge at 83 is -17 from the frame's 100.
test.each<[string, number, ToolbarAnchor, Partial<BarScene>, object]>([
  [
    "is centred over the chart without a slide",
    400,
    "slide",
    { slide: undefined },
    { x: -100, y: -48, scale: 1 },
  ],
  ["is pushed back over the slide", 400, "chart", {}, { x: 0, y: -48, scale: 1 }],
  ["rests above the slide in a zoomed frame", 400, "slide", { zoom: 0.5 }, { x: 300, y: -248, scale: 1 }],
  ["shrinks into what is visible", 600, "chart", {}, { x: -17, y: -48, scale: 0.89 }],
  ["clears the corners of a turned chart", 400, "chart", { chart: { ...FRAME, y: 170 } }, { y: -78 }],
  ["rises over a chart that reaches up to it", 400, "slide", { slide: { ...SLIDE, y: 230 } }, { y: -48 }],
  ["stays when the chart is scrolled away", 400, "slide", { slide: { ...SLIDE, y: 300 } }, { y: 52 }],
  ["leaves room for its pills", 400, "slide", { ceiling: 20 }, { y: -148, isTight: false }],
  [
    "covers the chart where there is no other room under the ceiling",
    400,
    "slide",
    { ceiling: 60 },
    { y: -132, isTight: true },
  ],
])("the bar %s", (_, width, anchor, scene, place) => {
  expect(barPlace({ width, height: 40 }, anchor, { ...SCENE, ...scene })).toMatchObject(place);
});

// With x = 800 the frame's right edge is at 1000 and the visible limit at 617, hence 383.
test.each([
  ["under the corner of a chart that is seen whole", 200, 0],
  ["where the right side of the chart is scrolled away", 800, 383],
  ["where all but the right edge of the chart is scrolled away", -120, -153],
])("Cancel and Apply are visible %s", (_, x, inset) => {
  expect(clusterInset(150, { ...SCENE, frame: { ...FRAME, x } })).toBe(inset);
});

// The resting spots are at y = 52 and y = 152, so 102 is a tie, which goes to the chart.
test.each([
  [101, "slide"],
  [102, "chart"],
])("a bar dragged to y = %i lands above the %s", (y, anchor) => {
  const scene = { chart: { ...SLIDE, y: 200 }, slide: SLIDE };
  expect(
    nearestToolbarAnchor({ x: 150, y, width: 400, height: 40 }, scene, { width: 900, height: 800 }),
  ).toBe(anchor);
});
