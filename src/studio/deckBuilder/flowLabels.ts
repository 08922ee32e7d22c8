// The texts of the deck builder's part of the window: the stepper, the deck type picker and the buttons that run its
// steps. The steps are run by the listener of `StudioApi.onFlowAction`. Pure.

import type { DeckFlowAction, FlowRun } from "../../composition/flow/flowTypes";
import type { Deck, DeckPhase } from "../../deck/model/schemas";
import { deckBrief } from "../../deck/model/slideReads";
import { openStickers } from "../stickers/stickerPlaces";

export const PHASE_LABELS: Record<DeckPhase, string> = {
  storyline: "Storyline",
  outline: "Outline",
  wireframe: "Wireframe",
  deck: "Deck",
};

export const NO_NOTES_HINT = "No open notes. Add one with the sticker tool (S), then apply it.";

const NEXT_ACTIONS: Record<DeckPhase, DeckFlowAction> = {
  storyline: "outline",
  outline: "wireframe",
  wireframe: "generate",
  deck: "iterate",
};

const NEXT_ACTION_LABELS: Record<DeckPhase, string> = {
  storyline: "Outline",
  outline: "Wireframe",
  wireframe: "Generate",
  deck: "Apply notes",
};

export function nextFlowAction(deck: Deck): DeckFlowAction {
  return lacksStoryline(deck) ? "storyline" : NEXT_ACTIONS[deck.phase];
}

export function continueLabel(deck: Deck): string {
  if (lacksStoryline(deck)) return PHASE_LABELS.storyline;
  return (deck.phase === "deck" && applyNotesLabel(deck)) || NEXT_ACTION_LABELS[deck.phase];
}

/** Undefined while there is no note to apply. */
export function applyNotesLabel(deck: Deck): string | undefined {
  const count = openStickers(deck).length;
  return count === 0 ? undefined : `Apply ${count} ${count === 1 ? "note" : "notes"}`;
}

export function flowRunLabel({ label, done = 0, total }: FlowRun): string {
  return total ? `${label} ${done} of ${total}…` : `${label}…`;
}

function lacksStoryline(deck: Deck): boolean {
  return deck.phase === "storyline" && deckBrief(deck).trim() === "";
}
