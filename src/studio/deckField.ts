import type { DeckOp } from "../deck/deckOps";
import type { StudioController } from "./studioController";

interface DeckFieldOptions {
  /** The value in the deck. */
  read(): string;
  write(typed: string): void;
  /** The operations by which the deck would get what is typed so far; none when nothing is new. */
  held(typed: string): readonly DeckOp[];
}

export interface DeckField {
  /** Shows the value in the deck, unless something typed isn't written yet. */
  refresh(): void;
  /** Writes what was typed. */
  commit(): void;
}

/** Keeps a text field and the deck alike: what is typed is written when the field is left, or when all editing ends. */
export function bindDeckField(
  controller: StudioController,
  field: HTMLInputElement | HTMLTextAreaElement,
  { read, write, held }: DeckFieldOptions,
): DeckField {
  /** Set while something typed isn't written yet. */
  let leaveList: (() => void) | undefined;
  /** The value in the deck when the typing began. */
  let known = "";
  const isTyped = () => leaveList !== undefined && field.value !== known;

  const refresh = () => {
    if (leaveList) return;
    known = read();
    // Even an equal value would move the caret.
    if (field.value !== known) field.value = known;
  };
  const commit = () => {
    leaveList?.();
    if (isTyped()) {
      const { deck } = controller;
      const isReplacing = ![known, field.value].includes(read());
      write(field.value);
      if (isReplacing) controller.keepReplaced(deck);
    }
    leaveList = undefined;
    refresh();
  };
  const end = () => {
    commit();
    return true;
  };
  field.addEventListener("input", () => {
    leaveList ??= controller.editors.add({ end, held: () => (isTyped() ? held(field.value) : []) });
  });
  for (const type of ["change", "blur"]) field.addEventListener(type, commit);
  refresh();
  return { refresh, commit };
}
