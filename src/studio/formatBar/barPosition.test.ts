/*
 * Pins down the arithmetic of placing the bar, of font size steps and of typed line weights,
 * without mounting a bar.
 */
import { expect, test } from "vitest";
import { barPosition } from "./contextBar";
import { readWidth } from "./linePanels";
import { fontSizeStep } from "./textSection";

const bar = { width: 200, height: 44 };
const area = { width: 1000, height: 700 };
const palette = { x: 300, y: 76, w: 400, h: 40 };

// In the second case the spot above starts at 160 - 44 - 12 = 104, inside the palette's 76 to 116,
// so the bar goes to 160 + 50 + 12 = 222.
test.each([
  ["above the selection", { x: 400, y: 300, w: 100, h: 50 }, [], { left: 350, top: 244 }],
  ["below where the palette stands", { x: 400, y: 160, w: 100, h: 50 }, [palette], { left: 350, top: 222 }],
  ["below under the top bar", { x: -50, y: 80, w: 100, h: 50 }, [], { left: 12, top: 142 }],
  ["inside what fills the window", { x: 950, y: 20, w: 900, h: 680 }, [], { left: 788, top: 586 }],
])("the bar goes %s", (_, selection, taken, expected) => {
  expect(barPosition({ selection, bar, area, taken })).toEqual(expected);
});

test("sizes step with the size, weights come in half points", () => {
  // The step grows exactly at 20 and at 28.
  expect([28, 27.5, 20, 19.9].map(fontSizeStep)).toEqual([4, 2, 2, 1]);
  expect(["3.3", "30", "", "x", "0.2"].map((typed) => readWidth(typed, 0.5))).toEqual([
    3.5, 24, 0.5, 0.5, 0.5,
  ]);
});
