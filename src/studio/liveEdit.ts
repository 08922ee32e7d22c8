import type { Deck } from "../deck/model/schemas";
import type { StudioController } from "./studioController";

/** How often a text that is being typed is written into the deck. */
export const DRAFT_MS = 1000;

export interface LiveEdit {
  /** `edit` finds the deck as it was before the previous one. */
  run(edit: () => void): void;
  /** The next edit is a step of its own. */
  end(): void;
  /** Takes back the last edit, unless something else has changed since. */
  cancel(): void;
}

/** Edits that follow the pointer or the keys: each takes the place of the one before, and one undo takes back the last. */
export function liveEdit(controller: StudioController): LiveEdit {
  let step: Deck | undefined;
  return {
    run: (edit) => {
      const { store, deck } = controller;
      store.replaceStep(step, edit);
      if (store.deck !== deck) step = store.deck;
    },
    end: () => {
      step = undefined;
    },
    cancel: () => {
      if (step) controller.store.undoStepTo(step);
      step = undefined;
    },
  };
}
