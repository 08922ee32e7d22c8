/*
 * Checks what is read from a dropped file before its analysis, and the estimate of calls and
 * minutes.
 */
import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { estimateAnalysis, readDroppedDeck } from "./droppedDecks";

const zipOf = (...paths: string[]) =>
  new Uint8Array(zipSync(Object.fromEntries(paths.map((path) => [path, strToU8("x")]))));
/**
 * Two slides and one chart count; the .rels and style3.xml paths must not match.
 */
const DECK = zipOf(
  "ppt/slides/slide1.xml",
  "ppt/slides/slide12.xml",
  "ppt/slides/_rels/slide1.xml.rels",
  "ppt/charts/chart3.xml",
  "ppt/charts/style3.xml",
);

test.each([
  ["Review.PPTX", DECK, { slides: 2, charts: 1, data: DECK }],
  ["Review.ppt", DECK, { error: "Not a .pptx" }],
  ["Empty.pptx", zipOf("word/document.xml"), { error: "No slides" }],
  ["Cut.pptx", DECK.slice(0, 60), { error: "Unreadable" }],
])("%s is read", async (name, bytes, fields) => {
  expect(await readDroppedDeck(new File([bytes], name))).toEqual({
    name,
    kind: "pptx",
    slides: 0,
    charts: 0,
    ...fields,
  });
});

// 30 slides take 10 template calls, 4 fixed ones and 2 for the started fifteens: 16 calls, 8
// minutes. At 300, the limits on both variable parts hold it at 52.
test.each([
  [0, true, 0, 0],
  [50, false, 0, 0],
  [1, true, 7, 4],
  [30, true, 16, 8],
  [300, true, 52, 26],
])("%i slides, agent %s: %i calls and %i minutes", (slides, hasAgent, calls, minutes) => {
  expect(estimateAnalysis(slides, hasAgent)).toEqual({ calls, minutes });
});
