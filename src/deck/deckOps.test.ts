/*
 * These tests apply lists of operations to a small deck and check the resulting deck, the ids
 * reported as created, and the errors. They also hold the guarantees callers lean on: the deck
 * passed in never changes, untouched slides and elements remain the same objects, and one bad
 * operation discards the whole list. The last test covers `parseOps`, which checks the shape of
 * operations before `applyOps` sees them.
 */
import { describe, expect, test } from "vitest";
import { applyOps, type DeckOp, DeckOpError, parseOps } from "./deckOps";
import { newDeck, newSlide } from "./model/factories";
import { parseDeck } from "./model/parseDeck";
import type { Deck, ShapeElement, TextElement } from "./model/schemas";

const box: ShapeElement = {
  id: "box",
  kind: "shape",
  shape: "rect",
  x: 10,
  y: 10,
  w: 50,
  h: 50,
  rotation: 5,
  fill: "#ffffff",
  stroke: "#000000",
  strokeWidth: 1,
};
const words: TextElement = {
  id: "words",
  kind: "text",
  role: "body",
  x: 0,
  y: 0,
  w: 100,
  h: 20,
  text: "Hi",
  style: { fontSize: 12, valign: "top", bullets: true },
};

/**
 * Only slide "a" has elements, and they are the shared constants above, so a test that changed
 * them in place would spoil the ones after it.
 */
function sample(): Deck {
  return newDeck({
    slides: ["a", "b", "c"].map((id) => newSlide({ id, elements: id === "a" ? [box, words] : [] })),
  });
}

const order = (deck: Deck) => deck.slides.map(({ id }) => id).join("");
const patchBox = (patch: Record<string, unknown>): DeckOp => ({
  op: "updateElement",
  slideId: "a",
  elementId: "box",
  patch,
});

describe("slides", () => {
  // The index counts in the list without the moved slide: taking "a" out leaves "bc", and index 2
  // puts it behind "c". An index beyond the end, such as 9, also means last.
  test.each([
    [0, "abc"],
    [2, "bca"],
    [9, "bca"],
  ])("the first one moves to index %i", (index, expected) => {
    expect(order(applyOps(sample(), [{ op: "moveSlide", slideId: "a", index }]).deck)).toBe(expected);
  });

  test("an added slide takes its place, and later operations of the list find it", () => {
    // The element comes without an id and gets one that starts with the first two letters of its
    // kind. The last operation tries to set `id` and `elements`, which a slide patch ignores, so
    // the slide stays "n" and keeps its element.
    const { deck, created } = applyOps(sample(), [
      { op: "addSlide", slide: { id: "n" }, index: 1 },
      { op: "addElement", slideId: "n", element: { ...words, id: undefined } },
      { op: "updateSlide", slideId: "n", patch: { id: "x", elements: [], notes: "Say hello" } },
    ]);
    expect(order(deck)).toBe("anbc");
    expect(deck.slides[1]).toMatchObject({ notes: "Say hello", elements: [{ text: "Hi" }] });
    expect(created).toEqual(["n", expect.stringMatching(/^te-[0-9a-f]{8}$/)]);
  });
});

describe("elements", () => {
  test("a patch merges styles, removes what is null and keeps id and kind", () => {
    // Both ways of removing a field are used: null for `rotation` and undefined inside `style`.
    // The strict comparison matters, because `toEqual` would accept a leftover key whose value is
    // undefined.
    const { deck } = applyOps(sample(), [
      patchBox({ rotation: null, x: 20, id: "other", kind: "text" }),
      {
        op: "updateElement",
        slideId: "a",
        elementId: "words",
        patch: { style: { fontSize: 14, bullets: undefined } },
      },
    ]);
    const { rotation, ...unturned } = box;
    expect(deck.slides[0].elements).toStrictEqual([
      { ...unturned, x: 20 },
      { ...words, style: { fontSize: 14, valign: "top" } },
    ]);
  });

  test("what no operation touches is shared with the deck before, which stays as it was", () => {
    const before = sample();
    const copy = structuredClone(before);
    // Identity is checked with `toBe`, since equal copies would pass `toEqual` although sharing
    // was lost.
    const { deck } = applyOps(before, [patchBox({ x: 20 })]);
    expect(before).toEqual(copy);
    expect(deck.slides[1]).toBe(before.slides[1]);
    expect(deck.slides[0].elements[1]).toBe(before.slides[0].elements[1]);
  });

  test("later changes to the operation's own objects don't reach the deck", () => {
    const style = { fontSize: 10 };
    const { deck } = applyOps(sample(), [
      { op: "addElement", slideId: "b", element: { ...words, id: "new", style } },
    ]);
    // The operation was applied before this change, so the deck must hold a copy of the style and
    // not the object itself.
    style.fontSize = 99;
    expect(deck.slides[1].elements[0]).toMatchObject({ style: { fontSize: 10 } });
  });
});

test("notes and replies get what they lack", () => {
  // Removing a sticker that isn't there passes silently, whereas updating one or replying to it
  // would fail. The patch can't rename the sticker, so it is still "note" afterwards.
  const { deck, created } = applyOps(sample(), [
    { op: "addSticker", slideId: "b", sticker: { id: "note", x: 1, y: 2, text: "Why?" } },
    { op: "addStickerReply", slideId: "b", stickerId: "note", reply: { text: "Because", author: "ai" } },
    { op: "updateSticker", slideId: "b", stickerId: "note", patch: { id: "other", resolved: true } },
    { op: "removeSticker", slideId: "b", stickerId: "gone" },
  ]);
  expect(deck.slides[1].stickers).toMatchObject([
    {
      id: "note",
      author: "user",
      include: true,
      resolved: true,
      replies: [{ text: "Because", author: "ai" }],
    },
  ]);
  expect(created).toEqual(["note", expect.stringMatching(/^sr-/)]);
  // Reading the result back changes nothing, so the defaults filled in here already make a
  // complete deck.
  expect(parseDeck(deck)).toEqual(deck);
});

// Reasons that begin with "result invalid" come from the check after the last operation, the
// others from the operation itself. The added slide is reported as `slides.3` because it lands
// behind the three existing ones.
test.each<[reason: string, op: DeckOp]>([
  ['no slide "z"', { op: "removeSlide", slideId: "z" }],
  ['no element "z" on slide "a"', { op: "removeElement", slideId: "a", elementId: "z" }],
  ['no sticker "z"', { op: "updateSticker", slideId: "a", stickerId: "z", patch: {} }],
  ['slide "b" exists', { op: "addSlide", slide: { id: "b" } }],
  ['element "box" exists', { op: "addElement", slideId: "a", element: box }],
  ['element "box" exists', { op: "setElements", slideId: "b", elements: [box, box] }],
  ['element "box" exists', { op: "addSlide", slide: { elements: [box, box] } }],
  ["invalid element: fill: ", patchBox({ fill: null })],
  ["invalid element: w: ", patchBox({ w: 0 })],
  ["invalid element: textStyle.fontSize: ", patchBox({ textStyle: { fontSize: null } })],
  ["invalid element: kind: ", { op: "addElement", slideId: "a", element: { id: "n" } }],
  ["invalid element: (root): ", { op: "addSlide", slide: { elements: [null] } }],
  ["invalid sticker: x: ", { op: "addSticker", slideId: "a", sticker: { x: Number.NaN, y: 0, text: "" } }],
  ["result invalid: title: ", { op: "setDeck", patch: { title: null } }],
  ["result invalid: theme.titleSize: ", { op: "setTheme", patch: { titleSize: 2 } }],
  ["result invalid: slides.1.level: ", { op: "updateSlide", slideId: "b", patch: { level: 0 } }],
  ["result invalid: slides.3.elements: ", { op: "addSlide", slide: { elements: "none" } }],
])("a list is refused as a whole: %s", (reason, op) => {
  const deck = sample();
  const copy = structuredClone(deck);
  // A valid operation comes first, so the faulty one has index 1, and the comparison below shows
  // that the first one's change was dropped too.
  const apply = () => applyOps(deck, [patchBox({ x: 1 }), op]);
  expect(apply).toThrow(DeckOpError);
  expect(apply).toThrow(`op 1: ${reason}`);
  expect(deck).toEqual(copy);
});

test("operations from outside are checked", () => {
  expect(() => parseOps({})).toThrow("op 0: ops must be an array");
  expect(() => parseOps([{ op: "removeSlide", slideId: "a" }, { op: "removeSlide" }])).toThrow(
    /^op 1: slideId: /,
  );
  const colors = { accent: "#ff0000" };
  // A theme patch from outside must bring a full set of colors, while `applyOps` itself accepts a
  // single color and merges it into the existing ones.
  expect(() => parseOps([{ op: "setTheme", patch: { colors } }])).toThrow(/^op 0: patch.colors.background: /);
  expect(applyOps(sample(), [{ op: "setTheme", patch: { colors } }]).deck.theme.colors).toMatchObject({
    accent: "#ff0000",
    text: "#0f172a",
  });
  // Null gets through because it asks for removal; `label` is no field of the schema and is
  // dropped.
  expect(parseOps([{ op: "setDeck", patch: { styleId: null, label: "x" } }])).toEqual([
    { op: "setDeck", patch: { styleId: null } },
  ]);
});
