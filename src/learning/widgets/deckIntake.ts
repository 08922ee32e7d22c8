// How decks get into an analysis: dropped, chosen as files, or picked from the saved decks.
import { countNoun } from "../../base/words";
import { listDecks, loadDeckWithImages } from "../../deck/storage/deckStorage";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { type OnboardingDeck, pickedDeck, readDroppedDeck } from "../runs/droppedDecks";
import { iconButton } from "./controls";

export interface DeckIntake {
  zone: HTMLElement;
  /** The list of saved decks, hidden until the zone's button opens it. */
  picker: HTMLElement;
}

/** `onAdd` is called as soon as the user has chosen; the decks follow once they are read. */
export function createDeckIntake(onAdd: (reading: Promise<OnboardingDeck[]>) => void): DeckIntake {
  // Copies the file list at once, with null as no files. The decks come in the order of the files,
  // and one reading that rejects makes the whole promise reject.
  const addFiles = (files: FileList | null | undefined) =>
    onAdd(Promise.all([...(files ?? [])].map(readDroppedDeck)));
  const chooser = Object.assign(element("input"), {
    type: "file",
    accept: ".pptx",
    multiple: true,
    hidden: true,
  });
  chooser.addEventListener("change", () => {
    addFiles(chooser.files);
    // Without this, choosing the same file again would fire no change event. It must follow
    // `addFiles`, which has copied the list by then.
    chooser.value = "";
  });

  const picker = element("div", "pvs-ln-picker");
  picker.hidden = true;
  function togglePicker() {
    // The content is built at each opening, so it shows the decks saved by then, with no box
    // ticked.
    picker.hidden = !picker.hidden;
    if (picker.hidden) return;
    // Closes the picker before the decks are loaded. Adding with nothing ticked still calls
    // `onAdd`, with a promise of an empty list.
    const add = (deckIds: string[]) => {
      picker.hidden = true;
      onAdd(loadPickedDecks(deckIds));
    };
    picker.replaceChildren(...pickerContent(add));
  }

  const zone = element(
    "div",
    "pvs-ln-drop",
    element("span", "pvs-ln-drop-mark", studioIcon("upload", 18)),
    element("b", "", "Drop .pptx files here"),
    element(
      "div",
      "pvs-ln-drop-actions",
      createButton({ label: "Choose files", onClick: () => chooser.click() }),
      createButton({ label: "Add decks from this app", onClick: togglePicker }),
    ),
    chooser,
  );
  acceptDrops(zone, addFiles);
  return { zone, picker };
}

/** The list with the added decks, each in the place of its namesake or else at the end. */
export function withDecks(
  decks: readonly OnboardingDeck[],
  added: readonly OnboardingDeck[],
): OnboardingDeck[] {
  // A Map keeps a key at its first position while a later entry replaces its value. Decks A and B
  // with an added B and C give A, the new B, C. Two added decks with the same name leave only the
  // later one.
  return [...new Map([...decks, ...added].map((deck) => [deck.name, deck])).values()];
}

export function deckRow(
  name: string,
  details: HTMLElement[],
  onRemove: () => void,
  isLocked = false,
): HTMLElement {
  const remove = iconButton("close", `Remove ${name}`, onRemove, 14);
  remove.disabled = isLocked;
  const label = element("span", "pvs-ln-deck-name", name);
  label.title = name;
  return element("div", "pvs-ln-deck", studioIcon("slide", 16), label, ...details, remove);
}

function acceptDrops(zone: HTMLElement, onFiles: (files: FileList | undefined) => void): void {
  // Both events must be cancelled for the browser to allow a drop here. Drags without files, such
  // as selected text, are left alone.
  for (const type of ["dragenter", "dragover"] as const) {
    zone.addEventListener(type, (event) => {
      if (!event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      zone.classList.add("is-over");
    });
  }
  zone.addEventListener("dragleave", ({ relatedTarget }) => {
    // The event also fires when the pointer moves onto a child of the zone. `relatedTarget` is the
    // node being entered, so the highlight goes only if that is outside the zone or there is none.
    if (!(relatedTarget instanceof Node && zone.contains(relatedTarget))) zone.classList.remove("is-over");
  });
  zone.addEventListener("drop", (event) => {
    // Keeps the browser from opening the dropped file itself.
    event.preventDefault();
    zone.classList.remove("is-over");
    onFiles(event.dataTransfer?.files);
  });
}

function pickerContent(add: (deckIds: string[]) => void): HTMLElement[] {
  const choices = listDecks().map(({ id, title, slides }) => {
    const box = Object.assign(element("input"), { type: "checkbox" });
    const name = element("span", "pvs-ln-deck-name", title || "Untitled deck");
    const row = element("label", "", box, name, element("span", "pvs-ln-note", countNoun(slides, "slide")));
    return { id, box, row };
  });
  if (choices.length === 0) return [element("p", "pvs-ln-note", "No saved decks")];
  // The boxes are read at the click, and the ids go out in the order of the list, not in that of
  // ticking.
  const onClick = () => add(choices.filter(({ box }) => box.checked).map(({ id }) => id));
  const foot = element("footer", "", createButton({ variant: "primary", size: "sm", label: "Add", onClick }));
  return [...choices.map(({ row }) => row), foot];
}

/** Decks that were deleted in the meantime are left out. */
async function loadPickedDecks(deckIds: readonly string[]): Promise<OnboardingDeck[]> {
  // Loads the decks side by side; the results keep the order of the ids.
  const records = await Promise.all(deckIds.map(loadDeckWithImages));
  return records.flatMap((record) => (record ? [pickedDeck(record.deck)] : []));
}
