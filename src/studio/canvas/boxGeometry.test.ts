/*
 * Pins down the canvas arithmetic with worked numbers: resizing, mapping into a frame, snapping,
 * aligning, overlap and drawing, plus the resizing of a turned box from `rotation`. The functions
 * are pure, so each case compares a returned box, place or guide with literals. The expected
 * values rest on a slide of 960 by 540 points with a left margin of 48, and on the smallest box of
 * 24 by 16; changing those constants breaks cases here.
 */
import { describe, expect, test } from "vitest";
import type { ResizeHandle } from "../../base/resizeRect";
import type { Frame } from "../../deck/model/schemas";
import {
  alignBoxes,
  boxesOverlap,
  constrainDrawBox,
  mapBoxInFrame,
  resizeBox,
  snapMove,
  snapResize,
} from "./boxGeometry";
import { resizeTurned, visibleBox } from "./rotation";

const box = (x: number, y: number, w: number, h: number): Frame => ({ x, y, w, h });

describe("resizing", () => {
  // In the first case the width grows by 50/200 and the height by 10/100, so 1.25 applies to both.
  // In the second the box shrinks to the least height of 16, which at a ratio of 2:1 makes it 32
  // wide, and its corner at (200, 100) stays. A box already thinner than the minimum isn't
  // thickened.
  test.each<[string, Frame, ResizeHandle, number, number, boolean, Frame]>([
    [
      "the larger change leads a kept ratio",
      box(100, 100, 200, 100),
      "se",
      50,
      10,
      true,
      box(100, 100, 250, 125),
    ],
    ["past the opposite corner", box(0, 0, 200, 100), "nw", 300, 300, true, box(168, 84, 32, 16)],
    ["past the right edge", box(100, 100, 200, 100), "w", 190, 0, false, box(276, 100, 24, 100)],
    ["past the bottom edge", box(100, 100, 200, 100), "n", 0, 95, false, box(100, 184, 200, 16)],
    ["one side alone makes it smaller", box(0, 0, 200, 100), "se", -100, 0, true, box(0, 0, 100, 50)],
    ["a side has no ratio to keep", box(0, 0, 200, 100), "e", 50, 40, true, box(0, 0, 250, 100)],
    ["a thin rule stays thin", box(0, 0, 56, 3), "se", 10, 0, false, box(0, 0, 66, 3)],
  ])("%s", (_, start, handle, dx, dy, keepsAspect, expected) => {
    expect(resizeBox(start, handle, dx, dy, keepsAspect)).toEqual(expected);
  });

  test("members of a frame keep their place in it, and their size in a flat one", () => {
    const to = box(0, 0, 200, 50);
    // The scales are 200/100 = 2 and 50/100 = 0.5.
    expect(mapBoxInFrame(box(10, 10, 20, 20), box(0, 0, 100, 100), to)).toEqual(box(20, 5, 40, 10));
    // A source frame without width can't give a scale, so 1 is used instead of a division by zero.
    expect(mapBoxInFrame(box(0, 0, 0, 20), box(0, 0, 0, 100), to).h).toBe(10);
  });

  // At 90 degrees the "e" side points down, so a pull of 50 downwards lengthens the width from 200
  // to 250, while the visible top stays. Compared approximately because of rounding in the
  // rotation.
  test("a turned box follows the pointer and keeps its opposite side", () => {
    const turned = { ...box(100, 100, 200, 40), rotation: 90 };
    const before = visibleBox(turned);
    const resized = { ...resizeTurned(turned, "e", { x: 0, y: 50 }, false), rotation: 90 };
    const after = visibleBox(resized);
    expect(resized.w).toBeCloseTo(250);
    expect([after.x, after.y, after.w, after.h]).toEqual(
      [before.x, before.y, before.w, before.h + 50].map((value) => expect.closeTo(value)),
    );
  });
});

describe("snapping", () => {
  test("a moved box meets the nearest line; among equals its left edge wins", () => {
    // The left edge at 45 is 3 away from the margin at 48: within a tolerance of 6, but not of 2
    // below.
    expect(snapMove(box(45, 200, 100, 40), [], 6)).toEqual({ dx: 3, dy: 0, guides: [{ axis: "x", at: 48 }] });
    expect(snapMove(box(45, 200, 100, 40), [], 2).guides).toEqual([]);
    const between = [box(298, 0, 1, 1), box(402, 0, 1, 1)];
    expect(snapMove(box(300, 200, 100, 40), between, 3).guides).toEqual([{ axis: "x", at: 299 }]);
  });

  test("only the edges that a handle moves snap", () => {
    // The bottom at 267 reaches the centre line at 270. The left edge is only 2 away from the
    // margin, yet stays, as "s" doesn't move it.
    const { box: snapped, guides } = snapResize(box(46, 200, 100, 67), "s", [], 6);
    expect([snapped, guides]).toEqual([box(46, 200, 100, 70), [{ axis: "y", at: 270 }]]);
  });
});

// In the last case the boxes span 600 and fill 300, which leaves two gaps of 150. Results keep the
// order of the input, not that of the places.
test.each([
  ["one box on the slide, centred", [box(10, 10, 100, 50)], "center", [[430, 10]]],
  ["one box on the slide, at the bottom", [box(10, 10, 100, 50)], "bottom", [[10, 490]]],
  [
    "several with each other",
    [box(10, 10, 100, 50), box(200, 40, 50, 50)],
    "right",
    [
      [150, 10],
      [200, 40],
    ],
  ],
  [
    "equal gaps, whatever the order",
    [box(500, 0, 100, 10), box(0, 0, 100, 10), box(100, 0, 100, 10)],
    "dist-h",
    [
      [500, 0],
      [0, 0],
      [250, 0],
    ],
  ],
] as const)("aligning: %s", (_, boxes, op, expected) => {
  expect(alignBoxes(boxes, op).map(({ x, y }) => [x, y])).toEqual(expected);
});

test("boxes that only touch don't overlap", () => {
  expect(boxesOverlap(box(0, 0, 10, 10), box(10, 0, 10, 10))).toBe(false);
  expect(boxesOverlap(box(0, 0, 10, 10), box(9, 9, 10, 10))).toBe(true);
});

test("tools draw from the press: a flat line, a square with Shift in each direction", () => {
  const start = { x: 100, y: 100 };
  // The pointer went 60 left and 80 down; the longer way gives the side, and the square grows
  // leftwards from 100 to 20.
  expect(constrainDrawBox(start, { x: 40, y: 180 }, "rect", true)).toEqual(box(20, 100, 80, 80));
  expect(constrainDrawBox(start, { x: 40, y: 180 }, "rect", false)).toEqual(box(40, 100, 60, 80));
  // A line ignores Shift and is 2 high, centred on the press.
  expect(constrainDrawBox(start, { x: 40, y: 180 }, "line", true)).toEqual(box(40, 99, 60, 2));
});
