/*
 * Builds the chat's column and the pill that replaces it while it is collapsed. Collapsing has two
 * sources, the user and a narrow window, and isAutoCollapsed tells them apart: only the user's
 * choice is stored, and only the window's is undone when there is room again. Both go through
 * setCollapsed, which keeps the column, the pill and the controller's state in step.
 */
import { readStored, writeStored } from "../../platform/storedValue";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { shortcutText } from "../../ui/platform";
import type { StudioController } from "../studioController";
import { barButton } from "./barParts";

export interface ChatColumn {
  readonly el: HTMLElement;
  /** The chat mounts itself here; the column shows only then. */
  readonly slot: HTMLElement;
  /** Opens the column again; stands in the bottom bar while it is collapsed. */
  readonly pill: HTMLElement;
  /** Whether a chat was mounted. */
  isThere(): boolean;
  /** Opens the column when it is collapsed. */
  focus(): void;
}

const COLLAPSED_KEY = "pvs:chat:collapsed";
const NARROW = "(max-width: 1100px)";

export function createChatColumn(
  controller: StudioController,
  main: HTMLElement,
  signal: AbortSignal,
): ChatColumn {
  const narrow = matchMedia(NARROW);
  /** The window's width collapsed it, not the user. */
  let isAutoCollapsed = false;

  const slot = element("div", "pvs-chat-slot");
  const collapse = barButton({
    className: "pvs-pill-btn pvs-chat-toggle",
    icon: "chevronLeft",
    name: "Collapse chat",
    onClick: () => setByUser(true),
  });
  const el = element("aside", "pvs-chat", element("div", "pvs-chat-inner", slot), collapse);

  const pill = barButton({
    className: "pvs-pill pvs-float pvs-chat-pill",
    label: "Ask Claude",
    // Opens first, since focus() gives up before opening when the slot holds no field.
    onClick: () => {
      setByUser(false);
      focus();
    },
  });
  pill.prepend(studioIcon("aiMark", 16, "pvs-aimark"));
  pill.append(element("span", "pvs-pop-hint", shortcutText("⌘K")));
  pill.addEventListener("animationend", () => pill.classList.remove("is-growing"));

  const isCollapsed = () => el.classList.contains("is-collapsed");

  // Neither stores the choice nor touches isAutoCollapsed; callers do that where it applies.
  function setCollapsed(on: boolean) {
    el.classList.toggle("is-collapsed", on);
    pill.hidden = !on;
    pill.classList.toggle("is-growing", on);
    controller.setState({ chatCollapsed: on });
  }

  // Clearing the flag makes the choice final: widening the window later won't reverse it.
  function setByUser(on: boolean) {
    isAutoCollapsed = false;
    setCollapsed(on);
    writeStored(COLLAPSED_KEY, on ? "1" : "0");
  }

  // A column that is already collapsed is left alone. Otherwise one that the user had collapsed
  // would be marked as automatic, and would open by itself in a wider window.
  function collapseByItself() {
    if (isCollapsed()) return;
    isAutoCollapsed = true;
    setCollapsed(true);
  }

  function focus() {
    const field = slot.querySelector<HTMLElement>("textarea, input, [contenteditable='true']");
    if (!field) return;
    if (isCollapsed()) setCollapsed(false);
    // While the column still opens: the slide would take the first letters for its shortcuts.
    field.focus({ preventScroll: true });
  }

  narrow.addEventListener(
    "change",
    ({ matches }) => {
      if (matches) collapseByItself();
      else if (isAutoCollapsed) {
        isAutoCollapsed = false;
        setCollapsed(false);
      }
    },
    { signal },
  );
  // Capturing lets this run before handlers inside main, even if they stop the event. In a narrow
  // window, a press there puts the column away.
  main.addEventListener(
    "pointerdown",
    (press) => {
      if (narrow.matches && !press.composedPath().includes(pill)) collapseByItself();
    },
    { capture: true, signal },
  );
  setCollapsed(readStored(COLLAPSED_KEY) === "1");
  // setCollapsed has just added this class if the column was stored as collapsed; at the start the
  // pill shouldn't grow in.
  pill.classList.remove("is-growing");
  // Comes after the stored choice, so that a column the user left open counts as collapsed by the
  // window and returns when it widens.
  if (narrow.matches) collapseByItself();
  return { el, slot, pill, isThere: () => slot.hasChildNodes(), focus };
}
