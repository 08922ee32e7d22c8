import { element } from "../../ui/element";
import type { StudioController } from "../studioController";

const UNTITLED = "Untitled deck";

/** The open deck's title in the top bar, which is changed there. */
export function createDeckTitle(controller: StudioController, signal: AbortSignal): HTMLInputElement {
  const field = element("input", "pvs-deck-name");
  field.ariaLabel = "Deck title";
  field.spellcheck = false;
  field.autocomplete = "off";
  const show = () => {
    if (document.activeElement === field) return;
    field.value = field.title = controller.deck.title;
  };

  field.addEventListener("keydown", (event) => {
    event.stopPropagation();
    if (event.key === "Escape") field.value = controller.deck.title;
    if (event.key === "Escape" || event.key === "Enter") field.blur();
  });
  // A title that nobody chose is replaced, not added to.
  field.addEventListener("click", () => {
    if (field.value === UNTITLED) field.select();
  });
  const commit = () => {
    const title = field.value.trim() || UNTITLED;
    if (title !== controller.deck.title) controller.apply([{ op: "setDeck", patch: { title } }]);
    show();
  };
  field.addEventListener("blur", commit);
  // What is being typed is in the deck before a closing window saves it.
  for (const type of ["beforeunload", "pagehide"]) {
    window.addEventListener(type, () => document.activeElement === field && commit(), {
      capture: true,
      signal,
    });
  }
  controller.on("deck", show);
  show();
  return field;
}
