/*
 * Checks that a drawn line gets the right length and turn, and that its ends can be found again
 * from its frame.
 */
import { expect, test } from "vitest";
import { lineBetween, lineEnds } from "./lineGeometry";

const start = { x: 100, y: 100 };

// The almost level line climbs 3 over 200, about 0.9°, within the 1.5° that snap to 0. The stepped
// one snaps from 18.4°.
test.each([
  ["steep", { x: 130, y: 140 }, false, { w: 50, rotation: 53.1 }],
  ["to the left", { x: 40, y: 100 }, false, { x: 40, y: 99, w: 60, rotation: 180 }],
  ["almost level", { x: 300, y: 103 }, false, { x: 100, y: 99, w: 200, rotation: 0 }],
  ["in steps", { x: 190, y: 130 }, true, { w: 90, rotation: 0 }],
])("a line %s", (_name, end, isStepped, expected) => {
  expect(lineBetween(start, end, isStepped)).toMatchObject({ ...expected, w: expect.closeTo(expected.w, 1) });
});

test("a line ends where it was drawn to", () => {
  const end = { x: 320, y: 12 };
  const [from, to] = lineEnds(lineBetween(start, end));
  expect(Math.hypot(from.x - start.x, from.y - start.y)).toBeLessThan(0.2);
  expect(Math.hypot(to.x - end.x, to.y - end.y)).toBeLessThan(0.3);
});
