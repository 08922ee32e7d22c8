/*
 * Checks the docked panel's position by numbers, for a panel 300 wide.
 */
import { expect, test } from "vitest";
import { dockPlacement } from "./dockPlacement";

const viewport = { width: 1000, height: 700 };
const rect = (left: number, right: number, top = 100) => ({
  left,
  right,
  top,
  bottom: top + 200,
  width: right - left,
  height: 200,
});

// The left edge may lie from 12 to 688. For the second chart 980 + 16 is too far, so 400 - 16 -
// 300 = 84.
test.each([
  ["right of the chart where there is room", rect(100, 600), undefined, 616],
  ["else left of it", rect(400, 980), undefined, 84],
  ["else at the right edge", rect(50, 950), undefined, 688],
  ["else at the edge away from the selection", rect(50, 950), rect(700, 900), 12],
])("%s", (_, chart, selection, left) => {
  expect(dockPlacement({ chart, selection }, 300, viewport).left).toBe(left);
});

// The selection alone would choose the left. The top stops at 700 - 12 - 120 = 568.
test("a side is kept once it was taken, and there is always room for some rows", () => {
  const target = { chart: rect(50, 950, 690), selection: rect(700, 900) };
  expect(dockPlacement(target, 300, viewport, "right")).toEqual({
    left: 688,
    top: 568,
    maxHeight: 120,
    pinned: "right",
  });
});
