/*
 * Checks the fill and label of deckSetQuality for each label, from no decks to all three shares
 * full.
 */
import { expect, test } from "vitest";
import { deckSetQuality } from "./qualityMeter";

test.each([
  [0, 0, 0, 0, "Add decks"],
  [1, 40, 0, 0.244, "Thin"],
  [3, 50, 2, 0.567, "Fair"],
  [9, 900, 0, 0.667, "Fair"],
  [3, 100, 10, 1, "Strong"],
])("%i decks with %i slides and %i charts", (decks, slides, charts, fill, label) => {
  expect(deckSetQuality(decks, slides, charts)).toEqual({ fill: expect.closeTo(fill), label });
});
