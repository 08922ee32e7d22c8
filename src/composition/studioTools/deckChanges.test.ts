/*
 * Applies deck operations to a deck of four slides and checks the exact lines that deckChanges
 * tells about the deck before and the deck after. A table of cases pairs operations with the full
 * expected list, so a line too many fails as much as a missing one. One more test builds its own
 * deck with a chart, whose spec is compared by rules of its own.
 */
import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import { chart, table } from "../../testing/slideElements";
import { deckChanges } from "./deckChanges";

/**
 * The title serves as the slide's id too, so that operations and expected names can be matched by
 * eye.
 */
const slides = ["Costs", "Plan", "Risks", "Team"].map((title) =>
  newSlide({
    id: title,
    elements: [
      text("title", 48, 40, 800, 40, title, { role: "title", style: { fontSize: 24 } }),
      shape("box", 48, 200, 90, 40, { text: "Phase 1" }),
      table("table", [48, 300, 400, 90], [["Site"], ["North"]]),
    ],
  }),
);
/**
 * Patches go to "Plan", the second slide, which is why the expected lines of these cases start
 * with slide 2.
 */
const update = (elementId: string, patch: object): DeckOp => {
  return { op: "updateElement", slideId: "Plan", elementId, patch: { ...patch } };
};

// Moving "Costs" to index 2 gives Plan, Risks, Costs, Team: two slides step forward to make room,
// and only the moved one is told. The last case repeats stored values and sets the edited mark, so
// it expects an empty list.
test.each<[DeckOp[], string[]]>([
  [[{ op: "removeSlide", slideId: "Plan" }], ['slide 2 "Plan" removed']],
  [[{ op: "addSlide", index: 1 }], ["slide 2 added"]],
  [[{ op: "moveSlide", slideId: "Costs", index: 2 }], ['slide 3 "Costs" moved to this place']],
  [
    [update("title", { text: "Plan **B**", style: { fontSize: 20 } })],
    ['slide 2 "Plan B": title "Plan" now says "Plan B", has other font size (20 instead of 24)'],
  ],
  [
    [update("box", { h: 60, fill: "#ff0000" }), update("table", { rows: [["Site"], ["South"]] })],
    [
      'slide 2 "Plan": box "Phase 1" has the size 90 x 60 instead of 90 x 40, has other fill',
      'slide 2 "Plan": table has other words in cells',
    ],
  ],
  [
    [{ op: "reorderElement", slideId: "Team", elementId: "box", index: 0 }],
    ['slide 4 "Team": elements in another order from back to front'],
  ],
  [
    [
      { op: "updateSlide", slideId: "Team", patch: { notes: "Speak up" } },
      { op: "setDeck", patch: { title: "Ferries" } },
    ],
    ['slide 4 "Team": speaker notes', "the deck's title"],
  ],
  [[update("title", { text: "Plan", style: { fontSize: 24 } }), update("box", { edited: true })], []],
])("%j is told as %j", (ops, told) => {
  const deck = newDeck({ title: "Fleet", slides });
  expect(deckChanges(deck, applyOps(deck, ops).deck)).toEqual(told);
});

// The pattern is anchored at the end, so a second field named after the title would fail.
test("what a chart stores for its way back to another type isn't told", () => {
  const element = chart("c", [48, 200, 400, 200]);
  const deck = newDeck({ title: "Fleet", slides: [newSlide({ id: "Plan", elements: [element] })] });
  const spec = { ...element.spec, title: { text: "Sales" }, former: {} };
  expect(deckChanges(deck, applyOps(deck, [update("c", { spec })]).deck)).toEqual([
    expect.stringMatching(/has other title$/),
  ]);
});
