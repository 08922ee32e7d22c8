/*
 * Times how long deck operations take to apply to a large deck held in memory, for one small patch
 * and for a theme change. Both measurements work on the same deck, which is built before any
 * timing starts. The move's operation names a slide and an element by the ids that the builders
 * below hand out.
 */
import { applyOps, type DeckOp } from "../src/deck/deckOps";
import { newDeck, newSlide } from "../src/deck/model/factories";
import type { Deck, SlideElement } from "../src/deck/model/schemas";
import { themeChangeOps } from "../src/deck/themeOps";
import { medianMs } from "./support/measure";

/** Edits of a deck of 100 slides that holds 100 MB of pictures. */
export async function run() {
  const deck = largeDeck();
  const move: DeckOp[] = [
    { op: "updateElement", slideId: "slide-50", elementId: "text-3", patch: { x: 120, y: 80 } },
  ];
  // The theme's operations are derived inside the timed function, so making them counts too.
  return [
    { name: "move one element", goalMs: 2, ms: await medianMs(() => applyOps(deck, move)) },
    {
      name: "change the theme of every slide",
      goalMs: 100,
      ms: await medianMs(() => applyOps(deck, themeChangeOps(deck, { colors: { accent: "#ff0000" } })), 20),
    },
  ];
}

function largeDeck(): Deck {
  const slides = Array.from({ length: 100 }, (_, i) =>
    newSlide({ id: `slide-${i}`, elements: [picture(i), ...Array.from({ length: 20 }, (_, k) => text(k))] }),
  );
  return newDeck({ slides });
}

function picture(i: number): SlideElement {
  // The letter runs from A to Z and starts again, so slide 26 holds the same picture as slide 0.
  const src = `data:image/png;base64,${String.fromCharCode(65 + (i % 26)).repeat(1_000_000)}`;
  return { id: "picture", kind: "image", x: 0, y: 0, w: 400, h: 300, src, fit: "cover" };
}

function text(k: number): SlideElement {
  const style = { fontSize: 12, color: k % 2 ? "#2563eb" : "#0f172a", fontFamily: "Arial" };
  // Rows are 20 apart and 18 high: text-0 starts at 60, and text-19 at 440.
  const frame = { x: 48, y: 60 + k * 20, w: 300, h: 18 };
  return { id: `text-${k}`, kind: "text", role: "body", ...frame, text: "Grow the Nordic fleet", style };
}
