/*
 * Checks how `fitTexts` sets texts and tables smaller to fit their boxes, and which neighbours
 * follow. Some cases pin exact sizes for fixed words and boxes, others only compare with the
 * starting size.
 */
import { expect, test } from "vitest";
import { table } from "../../testing/slideElements";
import { textStyleOf } from "./elementWords";
import { fitTexts } from "./fitTexts";
import { shape, text } from "./samples";

const bold = { fontSize: 20, fontWeight: 700 } as const;
const sizes = (elements: Parameters<typeof fitTexts>[0]) =>
  fitTexts(elements).elements.map((element) => textStyleOf(element)?.fontSize);

test("where one text of a row has to be set smaller, the others follow; a box of another size doesn't", () => {
  const card = (id: string, words: string, w = 120) => text(id, 0, 0, w, 30, words, { style: bold });
  // All three share look, top and height; only the width of 400 keeps the last out of the row,
  // though it holds the same word as the second.
  const row = [card("a", "Costs"), card("b", "Implementation"), card("c", "Implementation", 400)];
  expect(sizes(row)).toEqual([15, 15, 20]);
});

test("a word is never broken to fill a narrow box, unless it is an address", () => {
  // A height of 200 has room for several lines, so it is the width of 90 that forces the smaller
  // size.
  const label = (words: string) => shape("s", 0, 0, 90, 200, { text: words, textStyle: bold });
  expect(sizes([label("Communication")])[0]).toBeLessThan(20);
  expect(sizes([label("www.company.example/reports/2031")])).toEqual([20]);

  // A leading tab moves the word to the level with the indent of 60, which leaves at most 100 of
  // the 160.
  const list = (words: string) =>
    text("t", 0, 0, 160, 300, words, { style: { fontSize: 20, bullets: true, levels: [{ indent: 60 }] } });
  expect(sizes([list("Communication")])).toEqual([20]);
  expect(sizes([list("\tCommunication")])[0]).toBeLessThan(20);
});

test("texts that outgrow their box later are drawn smaller, and boxes that grow with their text still do", () => {
  const styled = (autofit?: "none" | "resize") => text("t", 0, 0, 200, 40, "Costs", { style: { autofit } });
  const fitted = fitTexts([styled(), styled("none"), styled("resize")]).elements;
  expect(fitted.map((element) => textStyleOf(element)?.autofit)).toEqual(["shrink", "shrink", "resize"]);
});

test.each([
  [5, 13, false],
  [9, 10.5, false],
  [16, 6.5, true],
])(
  "a table of %i rows is set at %s points, to stay off what stands below it",
  (count, fontSize, isTooLong) => {
    // The rows share a height of 230: 46 each for 5 rows, but about 14 for 16, which stay too long
    // even at half the size.
    const rows = Array.from({ length: count }, (_, row) => [`Row ${row}`, "EUR 7 m"]);
    const long = { ...table("t", [0, 0, 800, 230], rows), header: true, style: { fontSize: 13 } };
    const { elements, overflow } = fitTexts([long]);
    expect([elements[0], overflow.length > 0]).toMatchObject([{ style: { fontSize } }, isTooLong]);
  },
);

test("sub-points shrink with their points", () => {
  const style = { fontSize: 32, bullets: true, levels: [{ fontSize: 28 }, { indent: 40 }] };
  const list = text("t", 0, 0, 580, 330, "Sales\n\tMost in the north\n".repeat(5), { style });
  const [fitted] = fitTexts([list]).elements;
  const { fontSize = 0, levels } = textStyleOf(fitted) ?? {};
  expect(fontSize).toBeLessThan(32);
  // A level with a size follows in proportion, rounded to half a point: at 24 the 28 would become
  // 21, at 22 it would become 19.5. The level with only an indent stays untouched.
  expect(levels).toEqual([{ fontSize: Math.round(((2 * fontSize) / 32) * 28) / 2 }, { indent: 40 }]);
});
