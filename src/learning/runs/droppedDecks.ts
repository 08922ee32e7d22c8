// The decks that wait for an analysis, and what can be said about them before it.

import type { Deck } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { openZip } from "../../slides/pptxRead/zipArchive";
import { DEFAULT_MAX_TEMPLATES, type SourceDeck } from "../pipeline/pipelineTypes";

export const DECK_ERRORS = ["Not a .pptx", "No slides", "Unreadable"] as const;

export interface DeckStats {
  slides: number;
  charts: number;
}

export interface OnboardingDeck extends SourceDeck, DeckStats {
  /** A deck with an error is listed, but never analysed. */
  error?: (typeof DECK_ERRORS)[number];
}

export interface AnalysisEstimate {
  calls: number;
  minutes: number;
}

const MINUTES_PER_CALL = 0.5;
const SLIDE_PATH = /^ppt\/slides\/slide\d+\.xml$/;
const CHART_PATH = /^ppt\/charts\/chart\d+\.xml$/;

/** Never rejects: what is wrong with the file becomes the deck's `error`. */
export async function readDroppedDeck(file: File): Promise<OnboardingDeck> {
  const empty: OnboardingDeck = { name: file.name, kind: "pptx", slides: 0, charts: 0 };
  if (!/\.pptx$/i.test(file.name)) return { ...empty, error: "Not a .pptx" };
  try {
    const data = new Uint8Array(await file.arrayBuffer());
    const stats = pptxStats(data);
    return stats.slides > 0 ? { ...empty, ...stats, data } : { ...empty, ...stats, error: "No slides" };
  } catch {
    return { ...empty, error: "Unreadable" };
  }
}

/** A deck of this application, to be analysed like a dropped file. */
export function pickedDeck(deck: Deck): OnboardingDeck {
  return { name: deck.title || "Untitled deck", kind: "deck", ...deckStats(deck), deck };
}

/** Counted from the archive's file names alone. Throws when the bytes are no archive. */
function pptxStats(bytes: Uint8Array): DeckStats {
  const count = (pattern: RegExp) => openZip(bytes, (path) => pattern.test(path)).sizes.size;
  return { slides: count(SLIDE_PATH), charts: count(CHART_PATH) };
}

/** Empty slides don't count. */
function deckStats({ slides }: Deck): DeckStats {
  return {
    slides: slides.filter(({ elements }) => elements.length > 0).length,
    charts: slides.flatMap(({ elements }) => elementsOfKind(elements, "chart")).length,
  };
}

export function estimateAnalysis(
  slides: number,
  hasAgent: boolean,
  maxTemplates = DEFAULT_MAX_TEMPLATES,
): AnalysisEstimate {
  if (!hasAgent || slides <= 0) return { calls: 0, minutes: 0 };
  const templateCalls = Math.min(maxTemplates, Math.max(2, Math.ceil(slides / 3)));
  const calls = templateCalls + 4 + Math.min(8, Math.ceil(slides / 15));
  return { calls, minutes: Math.max(1, Math.round(calls * MINUTES_PER_CALL)) };
}
