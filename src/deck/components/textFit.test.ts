/*
 * These tests pin the numbers that the text estimate arrives at: which font size a box gets, when
 * a text counts as overflowing, and how many lines it wraps to. Boxes come from the `text` sample
 * helper and go through the exported functions, so the padding, width and line-height arithmetic
 * is covered only through its results.
 */
import { expect, test } from "vitest";
import type { TextBoxStyle } from "../model/schemas";
import { text } from "./samples";
import { fitElementText, hasAmpleRoom, neededTextHeight, textCapacity } from "./textFit";

/** Four lines of ten words at 12 points, 62.4 high. */
const words = Array(4).fill("Grow").join("\n");

test.each<[height: number, style: TextBoxStyle, fontSize: number | undefined, overflow: boolean]>([
  [63, {}, undefined, false],
  [50, {}, 9.5, false],
  [44, {}, 8.5, false],
  [20, {}, 8.5, true],
  [20, { autofit: "resize" }, undefined, false],
  [20, { autofit: "none" }, undefined, true],
])("in a box %i high with %j the font size becomes %s", (height, style, fontSize, overflow) => {
  // Four lines need 4 × 12 × 1.3 = 62.4. A height of 50 takes the step 0.8 (49.92), and 9.6 points
  // round to 9.5. A height of 44 is too low even for 0.75 (46.8), so the floor of 0.7 applies:
  // 43.68 fits, and 8.4 points round to 8.5.
  const fitted = fitElementText(text("t", 0, 0, 200, height, words, { style }));
  expect(fitted).toMatchObject({ overflow, shrunk: fontSize !== undefined });
  expect(fitted.el.style.fontSize).toBe(fontSize);
});

test("a box that grows with its text keeps its words whole", () => {
  const fitted = (w: number) =>
    fitElementText(text("t", 0, 0, w, 20, "Negotiate", { style: { fontSize: 28, autofit: "resize" } }));
  expect(fitted(200)).toMatchObject({ shrunk: false });
  expect(fitted(90)).toMatchObject({ overflow: false, el: { style: { fontSize: 20.5 } } });
});

test("the height a text needs counts wrapped lines, insets and paragraph spacing", () => {
  const style: TextBoxStyle = { fontSize: 10, lineHeight: 1, inset: [0, 5, 0, 5], paraSpacing: 4 };
  const box = text("t", 0, 0, 100, 30, "", { style });
  expect(textCapacity(box)).toEqual({ lines: 2, chars: 40 });
  // The inset runs left, top, right, bottom, so only the height shrinks, by 10. The 21 letters
  // need two lines, the "b" a third, and one gap of 4 lies between the paragraphs.
  expect(neededTextHeight(box, `${"a".repeat(21)}\nb`)).toBe(10 + 30 + 4);
});

test.each([
  ["Arial", 3],
  ["Times New Roman", 2],
])("words in %s take %i lines", (fontFamily, lines) => {
  const box = text("t", 0, 0, 268, 30, "", { style: { fontSize: 20, lineHeight: 1, fontFamily } });
  expect(neededTextHeight(box, "Margin fell from 8.1 % to 6.9 % because of higher fuel prices")).toBe(
    20 * lines,
  );
});

test.each<[string, TextBoxStyle, boolean]>([
  ["Grow", { fontSize: 12 }, true],
  ["Grow", {}, false],
  ["Grow ".repeat(7), { fontSize: 12 }, false],
])("%j with %j in a box of one line has ample room: %s", (words, style, isAmple) => {
  expect(hasAmpleRoom(text("t", 0, 0, 200, 20, words, { style }))).toBe(isAmple);
});
