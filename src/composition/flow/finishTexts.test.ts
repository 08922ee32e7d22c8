import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { applyOps } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Slide, SlideElement, TextElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { joinedPercentOps, listSpacingOps, sampleTextRemovals } from "./finishTexts";

const list = (words: string, h = 300, more: Partial<TextElement> = {}) =>
  text("list", 48, 120, 500, h, words, { role: "bullets", style: { bullets: true, fontSize: 20 }, ...more });
const slideOf = (...elements: SlideElement[]) => newSlide({ id: "s", elements });
function gapsAfter(slide: Slide) {
  const [after] = applyOps(newDeck({ slides: [slide] }), listSpacingOps(slide)).deck.slides;
  return elementsOfKind(after.elements, "text").map(({ style }) => style.paraSpacing);
}

test.each<[string, SlideElement[], (number | undefined)[]]>([
  ["a short list gets at most an empty line between its points", [list("One\nTwo\nThree")], [24]],
  ["a low box gives less", [list("One\nTwo\nThree", 140)], [21]],
  ["what stands on the box takes its room", [list("One\nTwo"), shape("banner", 48, 190, 500, 60)], [8]],
  ["a full list stays", [list("One\nTwo\nThree", 100)], [undefined]],
  ["sub-points stay near their point", [list("One\n\tDetail\nTwo")], [10]],
  ["the user's own list stays", [list("One\nTwo", 300, { edited: true })], [undefined]],
  [
    "lists side by side have the gap of the fuller one",
    [list("One\nTwo\nThree"), { ...list("One\nTwo\nThree", 140), id: "other", x: 560 }],
    [21, 21],
  ],
])("%s", (_, elements, gaps) => {
  expect(gapsAfter(slideOf(...elements))).toEqual(gaps);
});

test("samples that nobody filled are removed, titles and the user's words aren't", () => {
  const box = (id: string, words: string, more: Partial<TextElement> = {}) =>
    text(id, 48, 120, 500, 30, words, more);
  const slide = slideOf(
    box("title", "Title", { role: "title" }),
    box("sample", "Text"),
    box("source", "Source: ", { role: "source" }),
    box("filled", "Text of the law"),
    box("own", "Text", { edited: true }),
  );
  expect(sampleTextRemovals(slide)).toMatchObject([{ elementId: "sample" }, { elementId: "source" }]);
});

test("a percent sign stays with its number, except in the user's words", () => {
  const slide = slideOf(list("Up 19 %\nMargin of 6.9 %, down"), { ...list("6 %"), id: "own", edited: true });
  expect(joinedPercentOps(slide)).toMatchObject([
    { elementId: "list", patch: { text: "Up 19\u00a0%\nMargin of 6.9\u00a0%, down" } },
  ]);
});
