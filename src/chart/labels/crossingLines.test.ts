import { expect, test } from "vitest";
import { crossingBackdrop, segmentHitsRect } from "./crossingLines";

const box = { x: 10, y: 10, width: 20, height: 10 };

test.each<[string, [number, number, number, number], boolean]>([
  ["just above, within half its width", [0, 9.6, 50, 9.6], true],
  ["a little farther up", [0, 9.4, 50, 9.4], false],
  ["wholly inside", [15, 12, 18, 14], true],
  ["of no length, inside", [15, 12, 15, 12], true],
  ["past a corner", [0, 12, 12, 0], false],
  ["that ends before", [0, 15, 9, 15], false],
])("A line %s", (_, [x1, y1, x2, y2], touches) => {
  expect(segmentHitsRect({ x1, y1, x2, y2, width: 1 }, box)).toBe(touches);
});

test("Only a text that a line runs through gets a backdrop", () => {
  const label = { key: "a", text: "397", x: 100, y: 100 };
  const lineAt = (x: number) => [{ x1: x, y1: 0, x2: x, y2: 200, width: 1 }];
  expect(crossingBackdrop(label, lineAt(105), "#123456")).toBe("#123456");
  expect(crossingBackdrop(label, lineAt(118), "#123456")).toBeUndefined();
  expect(crossingBackdrop({ ...label, text: "" }, lineAt(100), "#123456")).toBeUndefined();
});
