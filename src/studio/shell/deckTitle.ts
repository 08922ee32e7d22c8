/*
 * Binds a text field to the deck's title in both directions: typing becomes edit operations, and
 * "deck" events write the title back into the field and its tip.
 */
import type { EditOp } from "../../deck/deckOps";
import { element } from "../../ui/element";
import { bindDeckField } from "../deckField";
import type { StudioController } from "../studioController";

const UNTITLED = "Untitled deck";

/** The open deck's title in the top bar, which is changed there. */
export function createDeckTitle(controller: StudioController): HTMLInputElement {
  const field = element("input", "pvs-deck-name");
  field.ariaLabel = "Deck title";
  field.spellcheck = false;
  field.autocomplete = "off";
  // Blank input turns into the default title, and an unchanged one gives no operation: " Plan " on
  // a deck named "Plan" yields an empty list.
  const ops = (typed: string): EditOp[] => {
    const title = typed.trim() || UNTITLED;
    return title === controller.deck.title ? [] : [{ op: "setDeck", patch: { title } }];
  };
  const { refresh } = bindDeckField(controller, field, {
    read: () => controller.deck.title,
    write: (typed) => void controller.apply(ops(typed)),
    held: ops,
  });
  const show = () => {
    refresh();
    field.title = controller.deck.title;
  };

  field.addEventListener("keydown", (event) => {
    // Keeps typed keys from shortcut handlers further up the page.
    event.stopPropagation();
    // Restores the title before the blur, so that leaving the field finds nothing to change.
    if (event.key === "Escape") field.value = controller.deck.title;
    if (event.key === "Escape" || event.key === "Enter") field.blur();
  });
  // A default title is selected as a whole, so that typing replaces it.
  field.addEventListener("click", () => {
    if (field.value === UNTITLED) field.select();
  });
  controller.on("deck", show);
  show();
  return field;
}
