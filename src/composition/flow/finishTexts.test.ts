/*
 * Checks both text clean-ups on small hand-built slides: one must return removals of untouched
 * samples, the other patches that join a percent sign to its number.
 */
import { expect, test } from "vitest";
import { text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement, TextElement } from "../../deck/model/schemas";
import { joinedPercentOps, sampleTextRemovals } from "./finishTexts";

const slideOf = (...elements: SlideElement[]) => newSlide({ id: "s", elements });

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
  // With the slide as its own plan, every box counts as unchanged, so role, the edited flag and
  // the wording decide.
  expect(sampleTextRemovals(slide, slide)).toMatchObject([{ elementId: "sample" }, { elementId: "source" }]);
  // The planned text differs for one box and the others aren't in the plan, so nothing counts as
  // left as planned.
  expect(sampleTextRemovals(slide, slideOf(box("sample", "Other")))).toEqual([]);
});

test("a percent sign stays with its number, except in the user's words", () => {
  const list = text("list", 48, 120, 500, 300, "Up 19 %\nMargin of 6.9 %, down");
  const slide = slideOf(list, { ...list, id: "own", edited: true });
  expect(joinedPercentOps(slide)).toMatchObject([
    { elementId: "list", patch: { text: "Up 19\u00a0%\nMargin of 6.9\u00a0%, down" } },
  ]);
});
