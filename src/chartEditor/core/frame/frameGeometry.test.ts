/*
 * Checks the frame's resizing, turning and clamping with plain numbers. The resize cases share one
 * start frame, twice as wide as high, and one set of limits.
 */
import { expect, test } from "vitest";
import type { Rect } from "../../../base/rect";
import type { ResizeHandle } from "../../../base/resizeRect";
import { clampRectInto, resizeRotatedFrameRect, rotationFromDrag } from "./frameGeometry";

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height });
const START = rect(100, 100, 200, 100);
const LIMITS = { minWidth: 40, minHeight: 30, host: rect(0, 0, 400, 400) };

// At the bounds, the room to the right is 400 - 100 = 300, a factor of 1.5, so the height stops at
// 150 although 300 fit. In the turned case a downward drag runs along the frame's own width: it
// grows from 200 to 600, and the centre moves from y 150 to 350.
test.each<[string, ResizeHandle, number, number, number, boolean, Rect]>([
  ["stops at the smallest width", "w", 500, 0, 0, false, rect(260, 100, 40, 100)],
  ["stops at the bounds", "se", 500, 20, 0, false, rect(100, 100, 300, 120)],
  ["keeps its aspect from the opposite corner", "nw", -40, 0, 0, true, rect(60, 80, 240, 120)],
  ["keeps its aspect by a side", "s", 0, 20, 0, true, rect(100, 100, 240, 120)],
  ["keeps its aspect at the bounds", "se", 0, 200, 0, true, rect(100, 100, 300, 150)],
  ["keeps its aspect at the smallest size", "e", -500, 0, 0, true, rect(100, 100, 60, 30)],
  ["grows downwards on its side, past the bounds", "e", 0, 400, 90, false, rect(-100, 300, 600, 100)],
])("a resized frame %s", (_, handle, dx, dy, rotation, keepsAspect, expected) => {
  const resized = resizeRotatedFrameRect(START, handle, { dx, dy }, rotation, LIMITS, keepsAspect);
  // Compared by position and approximately, as turning brings rounding errors.
  expect(Object.values(resized)).toEqual(Object.values(expected).map((value) => expect.closeTo(value)));
});

// With snapping, 7 + 3 = 10 rounds to 15, but 7 alone to 0. The sum -0.0005 would wrap to
// 359.9995, which counts as 0.
test.each([
  [7, 3, false, 10],
  [7, 0, true, 0],
  [7, 3, true, 15],
  [10, -10.0005, false, 0],
  [10, -100, false, 270],
])("from %d degrees, a sweep of %d (snapping: %s) gives %d", (start, swept, snap, expected) => {
  const to = { x: Math.cos((swept * Math.PI) / 180), y: Math.sin((swept * Math.PI) / 180) };
  expect(rotationFromDrag(start, { x: 0, y: 0 }, { x: 1, y: 0 }, to, snap)).toBeCloseTo(expected, 5);
});

test("a rectangle that is wider than its bounds stands at their left edge", () => {
  expect(clampRectInto(rect(50, 390, 500, 20), LIMITS.host)).toEqual(rect(0, 380, 400, 20));
});
