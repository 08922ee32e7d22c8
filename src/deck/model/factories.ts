import { plainCopy } from "../../base/plainCopy";
import { DECK_VERSION, type Deck, newId, type Slide, type Theme } from "./schemas";

export const DEFAULT_THEME: Theme = {
  fontHeading: "Inter",
  fontBody: "Arial",
  colors: {
    background: "#ffffff",
    text: "#0f172a",
    muted: "#64748b",
    accent: "#2563eb",
    rule: "#cbd5e1",
    series: ["#1e3a8a", "#2563eb", "#60a5fa", "#bfdbfe", "#94a3b8"],
  },
  titleSize: 21,
  bodySize: 12,
  footer: "",
};

/** The fonts offered for a theme. A current font that isn't among them is offered first. */
export const FONT_CHOICES = [
  "Inter",
  "Arial",
  "Georgia",
  "Helvetica Neue",
  "Calibri",
  "Times New Roman",
] as const;

export function newSlide(fields: Partial<Slide> = {}): Slide {
  return { id: newId("s"), status: "empty", notes: "", elements: [], stickers: [], ...fields };
}

/** A deck for free editing with one empty slide. */
export function newDeck(fields: Partial<Deck> = {}): Deck {
  const now = new Date().toISOString();
  return {
    version: DECK_VERSION,
    id: newId("deck"),
    title: "Untitled deck",
    mode: "playground",
    phase: "deck",
    brief: "",
    theme: plainCopy(DEFAULT_THEME),
    slides: [newSlide()],
    createdAt: now,
    updatedAt: now,
    ...fields,
  };
}
