import { expect, test } from "vitest";
import { shape } from "../components/samples";
import { DEFAULT_THEME, newDeck, newSlide } from "./factories";
import { parseDeck } from "./parseDeck";
import { newStorylineSlide } from "./planningSlides";
import type { ChartElement, Sticker, TextElement } from "./schemas";

const text: TextElement = {
  id: "t",
  kind: "text",
  role: "body",
  x: 0,
  y: 0,
  w: 9,
  h: 9,
  text: "",
  style: {},
};
const chart: ChartElement = {
  id: "c",
  kind: "chart",
  x: 0,
  y: 0,
  w: 9,
  h: 9,
  table: { categories: ["A"], series: [{ id: "S1", name: "Sales" }], values: [[1]] },
  spec: { version: "2.0.0", type: "line", data: { kind: "embedded" } },
};

test.each([
  ["another version", { ...newDeck(), version: 2 }, "version: "],
  [
    "a frame without width",
    newDeck({ slides: [newSlide({ elements: [text, { ...text, w: 0 }] })] }),
    "slides.0.elements.1.w: ",
  ],
  [
    "a chart without a table",
    newDeck({ slides: [newSlide({ elements: [{ ...chart, table: undefined! }] })] }),
    "slides.0.elements.0.table: ",
  ],
  [
    "a chart whose values are none",
    newDeck({
      slides: [newSlide({ elements: [{ ...chart, table: { ...chart.table, values: [[null!]] } }] })],
    }),
    "slides.0.elements.0.table.values.0.0: ",
  ],
  ["no deck at all", "deck", "(root): "],
])("%s is refused by its path", (_, value, path) => {
  expect(() => parseDeck(value)).toThrow(`Invalid deck: ${path}`);
});

test("a chart keeps fields that decks know nothing of; an element doesn't", () => {
  const stored = {
    ...chart,
    glow: 3,
    spec: { ...chart.spec, sparkle: true },
    table: { ...chart.table, unit: "t" },
  };
  const deck = parseDeck(newDeck({ slides: [newSlide({ elements: [stored] })] }));
  expect(deck.slides[0].elements[0]).toEqual({ ...stored, glow: undefined });
});

test("a flow deck at its outline gets the storyline slide it lacks", () => {
  const stored = newDeck({ mode: "flow", phase: "outline", brief: "Grow in Asia" });
  const [storyline, first] = parseDeck(stored).slides;
  expect(storyline).toMatchObject({
    kind: "storyline",
    elements: [
      { id: "label", text: "Storyline" },
      { id: "notes", text: "Grow in Asia" },
    ],
  });
  expect(first.id).toBe(stored.slides[0].id);
  expect(parseDeck({ ...stored, phase: "wireframe" }).slides).toHaveLength(1);
});

test("storyline boxes of an older layout move to where new ones stand", () => {
  const stored = parseDeck(newDeck({ mode: "flow", phase: "storyline" }));
  const [label, notes] = stored.slides[0].elements;
  const moved = { ...stored, slides: [{ ...stored.slides[0], elements: [{ ...label, w: 300 }, notes] }] };
  expect(parseDeck(moved).slides[0].elements).toEqual([label, notes]);
});

test("a new storyline slide beside a band and a logo stays as it was made", () => {
  const master = (id: string, x: number, w: number, h: number) => {
    return { ...shape(id, x, 0, w, h), layer: "master" as const };
  };
  const chrome = [master("band", 0, 250, 540), master("logo", 850, 80, 60)];
  const title = { x: 300, y: 40, w: 612, h: 58, style: {} };
  const made = newStorylineSlide(DEFAULT_THEME, { title, chrome });
  expect(parseDeck(newDeck({ slides: [made] })).slides[0].elements).toEqual(made.elements);
});

test("an outline kept beside the slides becomes slides", () => {
  const built = newSlide({ elements: [text], section: "Own" });
  const outline = ["One", "Two", "Three"].map((title) => ({ title, bullets: ["a", "b"], section: "Market" }));
  const stored = {
    ...newDeck({ phase: "outline", slides: [built] }),
    outline: [{ ...outline[0], archetype: "kpi" }, ...outline.slice(1)],
  };
  const deck = parseDeck(stored);
  expect(deck.slides).toHaveLength(3);
  expect(deck.slides[0]).toMatchObject({ id: built.id, section: "Own", archetype: "kpi", elements: [text] });
  expect(deck.slides[2]).toMatchObject({
    status: "outline",
    section: "Market",
    elements: [{ text: "Three" }, { text: "a\nb" }],
  });
  expect(parseDeck({ ...stored, phase: "deck" }).slides).toHaveLength(1);
  expect(parseDeck({ ...stored, outline: "lost" }).slides).toHaveLength(1);
});

test("an agent's old answers hang on the notes they answer", () => {
  const note: Sticker = {
    id: "st-1",
    x: 100,
    y: 50,
    text: "Why?",
    author: "user",
    include: true,
    resolved: false,
    createdAt: "2025-01-01",
  };
  const answer: Sticker = {
    ...note,
    id: "st-2",
    x: 128,
    text: "Because",
    author: "ai",
    include: false,
    resolved: true,
  };
  const stray = { ...answer, id: "st-3", x: 127 };
  const deck = parseDeck(
    newDeck({ theme: DEFAULT_THEME, slides: [newSlide({ stickers: [answer, note, stray] })] }),
  );
  expect(deck.slides[0].stickers).toEqual([
    { ...note, replies: [{ id: "st-2", author: "ai", text: "Because", createdAt: "2025-01-01" }] },
    stray,
  ]);
});
