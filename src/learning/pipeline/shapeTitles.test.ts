/*
 * Checks which words `slideTitle` finds once `withShapeTitles` has run. The first table types
 * words into a wide band and varies its place, font size and neighbours. The second marks texts as
 * guessed titles, one inside a box of the same frame and one without a box.
 */
import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { slideTitle } from "../../deck/model/slideReads";
import { withShapeTitles } from "./shapeTitles";

const declared = text("title", 170, 30, 620, 80, "Declared", { role: "title", ph: { type: "title" } });
const guessed = text("guess", 280, 200, 400, 140, "Guessed", { role: "title" });
/**
 * At y 34 the band and the declared title overlap by about 0.92 of their union, above the 0.8 that
 * counts as the same place.
 */
const band = (y: number, fontSize = 36) =>
  shape("band", 174, y, 612, 78, { text: "Typed", textStyle: { fontSize } });

test.each<[string, SlideElement[], string]>([
  ["where the deck's titles stand", [guessed, band(34)], "Typed"],
  ["that has the slide's only words", [band(220)], "Typed"],
  ["among other words", [guessed, band(400)], "Guessed"],
  ["with small print", [band(34, 11)], ""],
  ["beside a title placeholder", [band(34), declared], "Declared"],
])("a shape %s", (_, elements, title) => {
  // The first slide is there only to supply the deck's title place.
  const [, slide] = withShapeTitles([newSlide({ elements: [declared] }), newSlide({ elements })]);
  expect(slideTitle(slide)).toBe(title);
  // The words must be moved or left, never doubled.
  expect(JSON.stringify(slide).match(/Typed/g)).toHaveLength(1);
});

test.each([
  ["in a drawing's narrow box", [shape("box", 60, 80, 110, 60), text("t", 60, 80, 110, 60, "1.")], ""],
  ["on free ground", [text("t", 60, 80, 110, 60, "Team")], "Team"],
])("the largest words %s", (_, elements, title) => {
  const guess = elements.map((element) =>
    element.kind === "text" ? { ...element, role: "title" as const } : element,
  );
  expect(slideTitle(withShapeTitles([newSlide({ elements: guess })])[0])).toBe(title);
});
