/*
 * Checks the two placement calculations with plain numbers, without laying out an element. Small
 * builders turn positions and sizes into the input, and each table row gives the expected side and
 * coordinates or shift. Unless a row says otherwise, gap and margin are the defaults of 8.
 */
import { expect, test } from "vitest";
import { computeFixedPosition, computeSidePlacement, type PlacementInput, pointAnchor } from "./placement";

const anchor = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  width,
  height,
  right: left + width,
  bottom: top + height,
});
const place = (
  prefer: PlacementInput["prefer"],
  at: PlacementInput["anchor"],
  panel: [number, number],
  viewport: [number, number],
  more: Partial<PlacementInput> = {},
): PlacementInput => ({
  prefer,
  anchor: at,
  panel: { width: panel[0], height: panel[1] },
  viewport: { width: viewport[0], height: viewport[1] },
  ...more,
});

// First row: below would end at 520 + 8 + 150 = 678, past 592, while above starts at 500 - 150 - 8
// = 342 and fits. Second row: neither side fits, so the top is clamped to 200 - 150 - 8 = 42.
test.each([
  ["flips above", place("below", anchor(40, 500, 80, 20), [200, 150], [800, 600]), "above", 40, 342],
  [
    "stays below without room",
    place("below", anchor(40, 80, 80, 20), [200, 150], [800, 200]),
    "below",
    40,
    42,
  ],
  ["goes left without room", place("right", anchor(100, 50, 20, 20), [250, 40], [300, 600]), "left", 8, 50],
  ["too wide: start edge", place("below", anchor(90, 10, 20, 20), [400, 40], [300, 600]), "below", 8, 38],
  [
    "at a point in the corner",
    place("below", pointAnchor(795, 590), [160, 100], [800, 600], { gap: 0, margin: 4 }),
    "above",
    636,
    490,
  ],
])("a panel in the window: %s", (_, input, side, left, top) => {
  expect(computeFixedPosition(input)).toEqual({ side, left, top });
});

// First row: centred, the panel would start at 20 - 50 = -30, so it moves 38 to reach the margin
// of 8.
test.each([
  ["pushed off the near edge", place("below", anchor(10, 10, 20, 20), [100, 20], [500, 500]), "below", 38],
  ["pulled off the far edge", place("below", anchor(480, 10, 20, 20), [100, 20], [500, 500]), "below", -48],
  [
    "start edges in line, then back",
    place("below", anchor(450, 10, 20, 20), [100, 20], [500, 500], { align: "start" }),
    "below",
    -58,
  ],
  ["equal room keeps the side", place("above", anchor(200, 20, 20, 20), [40, 90], [500, 60]), "above", 0],
  ["more room wins", place("above", anchor(200, 20, 20, 20), [40, 90], [500, 70]), "below", 0],
])("a tip beside its trigger: %s", (_, input, side, shift) => {
  expect(computeSidePlacement(input)).toEqual({ side, shift });
});
