// Edits a text where it stands on the slide, as paragraphs or as bullets with levels. The browser types; whatever
// changes the items happens here, on the text's state.
import { DEFAULT_BULLET_HANG } from "../../deck/model/bullets";
import type { TextBoxStyle, Theme } from "../../deck/model/schemas";
import { openBulletPopover } from "./bulletPopover";
import { injectTextEditStyles } from "./textEditStyles";
import { isTidy, itemNodes, readTextState, writeTextState } from "./textItems";
import {
  backspaceAtStart,
  deleteAtEnd,
  insertText,
  isCaret,
  itemsOfText,
  pasteLines,
  selectedText,
  shiftLevels,
  spansItems,
  splitItem,
  type TextState,
  textOfItems,
  toggleMarker,
} from "./textState";

/**
 * The editor never writes to the deck: its owner reads the text and the style patch from the
 * returned handle.
 */
export interface RichTextEditorOptions {
  text: string;
  bulleted: boolean;
  style: TextBoxStyle;
  theme: Theme;
  zoom: () => number;
  /** Otherwise the caret stands at the end. */
  selectAll: boolean;
  /**
   * Runs after own changes, undo and redo, and after input that the browser has made, but not for
   * the first write of the text nor for a style changed in the popover.
   */
  onInput?: () => void;
}

export interface RichTextEditor {
  /** In the markup of deck texts. */
  text(): string;
  /** What the bullet popover has changed. */
  stylePatch(): Partial<TextBoxStyle>;
  /**
   * True from the press on a bullet until the popover reports that it has closed.
   */
  popupOpen(): boolean;
  /** The text stays as it was typed. */
  detach(): void;
}

const TYPING_PAUSE_MS = 900;
const UNDO_LIMIT = 200;

export function attachRichTextEditor(root: HTMLElement, options: RichTextEditorOptions): RichTextEditor {
  const { bulleted, style, theme, onInput } = options;
  injectTextEditStyles();
  const editing = new AbortController();
  const { signal } = editing;
  const undoStack: TextState[] = [];
  const redoStack: TextState[] = [];
  // The kind and time of the last remembered input. The time moves on with each one, so the pause
  // is counted from the latest letter: letters at 0, 800 and 1600 ms make one step.
  let lastTyped = { kind: "", at: 0 };
  let patch: Partial<TextBoxStyle> = {};
  let popover: { close(): void } | undefined;

  const read = () => readTextState(root, bulleted);
  const show = (state: TextState) => {
    writeTextState(root, state, bulleted);
    onInput?.();
  };
  /** Letters typed without a pause are undone together. */
  const remember = (state: TextState, kind = "") => {
    const now = performance.now();
    // The kind is the input type, so going from typing to deleting starts a new step. An empty
    // kind never goes on, which gives each change made here a step of its own.
    const goesOn = kind !== "" && kind === lastTyped.kind && now - lastTyped.at < TYPING_PAUSE_MS;
    lastTyped = { kind, at: now };
    // Must stand before the early return, since a letter that joins the running step also makes
    // the undone states obsolete.
    redoStack.length = 0;
    if (goesOn) return;
    undoStack.push(state);
    if (undoStack.length > UNDO_LIMIT) undoStack.shift();
  };
  const change = (next: TextState) => {
    // The state is read back from the DOM, so it has to be remembered before `show` overwrites it.
    remember(read());
    show(next);
  };
  // Undo and redo are the same move with the stacks swapped. An empty stack leaves the text alone.
  const travel = (from: TextState[], to: TextState[]) => {
    const state = from.pop();
    if (!state) return;
    to.push(read());
    // Without this, a letter typed right after an undo could join the step before it and leave no
    // state to return to.
    lastTyped.kind = "";
    show(state);
  };

  root.addEventListener(
    "beforeinput",
    (event) => {
      const { inputType, data } = event;
      // While an input method composes, the browser has the text to itself. The state before it
      // was remembered at `compositionstart`.
      if (event.isComposing) return;
      // History goes through the stacks kept here, since the items are rewritten by script.
      // Formatting commands are dropped without effect.
      if (inputType === "historyUndo" || inputType === "historyRedo" || inputType.startsWith("format")) {
        event.preventDefault();
        if (inputType === "historyUndo") travel(undoStack, redoStack);
        if (inputType === "historyRedo") travel(redoStack, undoStack);
        return;
      }
      const state = read();
      const next = ownChange(state, inputType, data);
      // A new state is shown in place of the browser's change, and the same state means that
      // nothing happens and nothing is remembered. Without one the browser types, and the state
      // from before is kept for undo.
      if (next) {
        event.preventDefault();
        if (next !== state) change(next);
      } else remember(state, inputType);
    },
    { signal },
  );
  const tidy = () => {
    // Rewrites the nodes only when the browser has left them untidy.
    if (!isTidy(root, bulleted)) writeTextState(root, read(), bulleted);
    onInput?.();
  };
  root.addEventListener("input", (event) => (event as InputEvent).isComposing || tidy(), { signal });
  root.addEventListener("compositionstart", () => remember(read(), "composition"), { signal });
  root.addEventListener("compositionend", tidy, { signal });
  root.addEventListener(
    "keydown",
    (event) => {
      if (event.isComposing) return;
      const key = event.key.toLowerCase();
      const withCommand = event.metaKey || event.ctrlKey;
      if (key === "tab") {
        event.preventDefault();
        // Tab is held back in plain paragraphs too, so that it doesn't carry the focus out of the
        // text.
        if (bulleted) change(shiftLevels(read(), event.shiftKey ? -1 : 1));
      } else if (withCommand && ["b", "i", "u"].includes(key)) {
        event.preventDefault();
        // Underlining has no marker here: the key is swallowed, so the browser can't underline
        // either.
        if (key !== "u") change(toggleMarker(read(), key === "b" ? "**" : "*"));
      } else if (withCommand && (key === "z" || key === "y")) {
        event.preventDefault();
        if (key === "z" && !event.shiftKey) travel(undoStack, redoStack);
        else travel(redoStack, undoStack);
      }
    },
    { signal },
  );
  root.addEventListener(
    "paste",
    (event) => {
      event.preventDefault();
      const pasted = event.clipboardData?.getData("text/plain");
      if (pasted) change(pasteLines(read(), pasted, bulleted));
    },
    { signal },
  );
  const copy = (event: ClipboardEvent) => {
    const state = read();
    if (isCaret(state)) return;
    event.preventDefault();
    event.clipboardData?.setData("text/plain", selectedText(state, bulleted));
    // The prevented default would have removed the selection, so a cut does it here, as one undo
    // step.
    if (event.type === "cut") change(insertText(state, ""));
  };
  root.addEventListener("copy", copy, { signal });
  root.addEventListener("cut", copy, { signal });
  root.addEventListener("drop", (event) => event.preventDefault(), { signal });
  root.addEventListener(
    "mousedown",
    (event) => {
      const item = bulleted && event.button === 0 && bulletAt(root, event, options.zoom());
      if (!item) return;
      // Keeps the press from moving the caret or the focus.
      event.preventDefault();
      popover?.close();
      popover = openBulletPopover({
        root,
        item,
        style: { ...style, ...patch },
        theme,
        onChange: (changed) => {
          patch = { ...patch, ...changed };
        },
        onClose: () => {
          popover = undefined;
        },
      });
    },
    { signal },
  );

  root.contentEditable = "true";
  root.spellcheck = false;
  root.focus({ preventScroll: true });
  const items = itemsOfText(options.text, bulleted);
  // Needs at least one item, even for an empty text.
  const end = { item: items.length - 1, offset: items[items.length - 1].text.length };
  writeTextState(root, { items, start: options.selectAll ? { item: 0, offset: 0 } : end, end }, bulleted);

  return {
    text: () => textOfItems(read().items, bulleted),
    stylePatch: () => ({ ...patch }),
    popupOpen: () => popover !== undefined,
    detach: () => {
      popover?.close();
      // Takes off all listeners at once, as they share the signal.
      editing.abort();
      root.contentEditable = "false";
    },
  };
}

/** What an input does to the items; nothing when it stays within one, where the browser does it. */
function ownChange(state: TextState, inputType: string, data: string | null): TextState | undefined {
  if (inputType === "insertParagraph") return splitItem(state);
  if (inputType === "insertLineBreak") return insertText(state, "\n");
  if (inputType.startsWith("delete")) {
    if (spansItems(state)) return insertText(state, "");
    // The edge functions answer for a caret at the edge of an item; elsewhere the browser deletes.
    return inputType.endsWith("Forward") ? deleteAtEnd(state) : backspaceAtStart(state);
  }
  return spansItems(state) ? insertText(state, data ?? "") : undefined;
}

/** The list item whose bullet was pressed. */
function bulletAt(root: HTMLElement, event: MouseEvent, zoom: number): HTMLElement | undefined {
  if (root.dataset.bullet === "none") return undefined;
  const item = itemNodes(root, true).find((node) => node.contains(event.target as Node));
  if (!item) return undefined;
  // Falls back to the default for a padding of 0 as well as for one that can't be read.
  const hang = Number.parseFloat(getComputedStyle(item).paddingLeft) || DEFAULT_BULLET_HANG;
  // The pointer and the item's edge are in screen pixels, the padding is not: a hang of 30 at zoom
  // 2 covers the first 60 pixels.
  return event.clientX - item.getBoundingClientRect().left < hang * zoom ? item : undefined;
}
