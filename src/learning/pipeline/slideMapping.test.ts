/*
 * Checks which template templateForSlide picks for one agenda slide. A template that references
 * the slide comes first, then the likest of the same kind, and last a fitting archetype whose grid
 * is at least 0.6 alike.
 */
import { expect, test } from "vitest";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { referenceSlides } from "../../testing/houseDecks";
import { templateOf } from "../../testing/slideTemplates";
import { templateForSlide } from "./slideMapping";

const [described] = referenceSlides([[]]);
const slide = {
  ...described,
  kind: "agenda" as const,
  signature: { grid: "TTTT/..../....", counts: {}, archetype: "bridge" },
};
/**
 * Two of the slide's four filled cells agree: 0.5, below the threshold of 0.6.
 */
const HALF_ALIKE = "TTCC/..../....";
/**
 * Three of four agree: 0.75, enough without a common kind.
 */
const MOSTLY_ALIKE = "TTTC/..../....";

test.each<[string, Partial<SlideTemplate>[], string | undefined]>([
  [
    "the first that was learned from it",
    [{ kind: "agenda" }, { referenceIds: ["Deck-1"] }, { referenceIds: ["Deck-1"] }],
    "1",
  ],
  [
    "the likest of its kind, however unlike",
    [{ grid: MOSTLY_ALIKE }, { kind: "agenda" }, { kind: "agenda", grid: HALF_ALIKE }],
    "2",
  ],
  [
    "one of its archetype that is like enough",
    [
      { archetype: "kpis", grid: "TTTT/..../...." },
      { archetype: "bridge", grid: MOSTLY_ALIKE },
    ],
    "1",
  ],
  ["a custom one that is like enough", [{ grid: MOSTLY_ALIKE }], "0"],
  ["none when only half of the filled cells agree", [{ archetype: "bridge", grid: HALF_ALIKE }], undefined],
])("a slide's template is %s", (_, fields, id) => {
  // The default grid has no cell in common with the slide's, so it scores 0 unless a case
  // overrides it.
  const templates = fields.map((more, i) =>
    templateOf([], { id: String(i), grid: "CCCC/CCCC/CCCC", ...more }),
  );
  expect(templateForSlide(templates, slide)).toBe(id);
});
