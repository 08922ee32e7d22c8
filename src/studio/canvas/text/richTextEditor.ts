// Edits a text where it stands on the slide, as paragraphs or as bullets with levels. The text's state leads and the
// page shows it: what the browser would do to the page is done to the state. Only while an input method composes
// does the browser write by itself.
import { DEFAULT_BULLET_HANG, LINE_SEPARATOR } from "../../../deck/model/bullets";
import type { TextBoxStyle, Theme } from "../../../deck/model/schemas";
import { symbolGlyph } from "../../../slides/pptxRead/symbolFonts";
import { openBulletPopover } from "./bulletPopover";
import { injectTextEditStyles } from "./textEditStyles";
import { itemNodes, type PageNumbers, pointsOf, shownText, writeTextState } from "./textItems";
import {
  backspaceAtStart,
  deleteAtEnd,
  insertText,
  isCaret,
  itemsOfText,
  itemText,
  markupOfItems,
  pasteLines,
  pasteMarkup,
  selectedMarkup,
  selectedText,
  shiftLevels,
  splitItem,
  type TextState,
  withoutLastBreak,
  withTextOfItem,
} from "./textState";

export interface RichTextEditorOptions {
  text: string;
  bulleted: boolean;
  style: TextBoxStyle;
  theme: Theme;
  page: PageNumbers;
  zoom: () => number;
  /** Otherwise the caret stands at the end. */
  selectAll: boolean;
  /** The text or its bullets have changed. */
  onInput?: () => void;
}

export interface RichTextEditor {
  /** The text in the markup of decks. */
  text(): string;
  /** The changes made in the bullet popover. */
  stylePatch(): Partial<TextBoxStyle>;
  popupOpen(): boolean;
  /** Ends the editing, and leaves the text on the page as it was typed. */
  detach(): void;
}

const TYPING_PAUSE_MS = 900;
const UNDO_LIMIT = 200;
/** Clipboard type of a copied text with its formats, for pasting within the Studio. */
const MARKUP_TYPE = "application/x-plovinta-text";
/** No slide can show them. */
const CONTROL_CHARACTERS = /[^\P{Cc}\t\r\n]/gu;
/** Word copies its bullets as letters of symbol fonts, which other fonts lack. */
const WORD_BULLETS = /[\uf000-\uf0ff]/g;

export function attachRichTextEditor(root: HTMLElement, options: RichTextEditorOptions): RichTextEditor {
  injectTextEditStyles();
  const { bulleted, style, theme, page, onInput } = options;
  const editing = new AbortController();
  const { signal } = editing;
  const undoStack: TextState[] = [];
  const redoStack: TextState[] = [];
  let lastTyped = { kind: "", at: 0 };
  let patch: Partial<TextBoxStyle> = {};
  let popover: { close(): void } | undefined;

  const items = itemsOfText(options.text, bulleted);
  const end = { item: items.length - 1, offset: itemText(items[items.length - 1]).length };
  let state: TextState = { items, start: options.selectAll ? { item: 0, offset: 0 } : end, end };

  /** The state with the selection as the user has it by now. */
  const current = (): TextState => {
    const selection = getSelection();
    const points = selection?.rangeCount && pointsOf(itemNodes(root, bulleted), selection.getRangeAt(0));
    if (!points || samePoints(points, state)) return state;
    return { items: state.items, ...points };
  };
  const show = (next: TextState) => {
    state = next;
    writeTextState(root, state, bulleted, page);
    onInput?.();
  };
  /** Letters typed in one place without a pause are undone together. */
  const change = (next: TextState, kind = "") => {
    const before = current();
    if (next.items !== before.items) {
      const now = performance.now();
      const isInPlace = before === state;
      const goesOn =
        isInPlace && kind !== "" && kind === lastTyped.kind && now - lastTyped.at < TYPING_PAUSE_MS;
      lastTyped = { kind, at: now };
      redoStack.length = 0;
      if (!goesOn) undoStack.push(before);
      if (undoStack.length > UNDO_LIMIT) undoStack.shift();
    }
    show(next);
  };
  const travel = (from: TextState[], to: TextState[]) => {
    const next = from.pop();
    if (!next) return;
    to.push(current());
    lastTyped.kind = "";
    show(next);
  };

  root.addEventListener(
    "beforeinput",
    (event) => {
      if (event.isComposing) return;
      event.preventDefault();
      const range = event.getTargetRanges()[0];
      const target = range && pointsOf(itemNodes(root, bulleted), range);
      const data = event.data ?? event.dataTransfer?.getData("text/plain") ?? "";
      const next = inputChange(current(), event.inputType, data, target);
      if (next) change(next, event.inputType);
    },
    { signal },
  );
  root.addEventListener(
    "compositionstart",
    () => {
      const before = current();
      if (!isCaret(before)) change(insertText(withoutLastBreak(before), ""));
    },
    { signal },
  );
  root.addEventListener("input", () => onInput?.(), { signal });
  root.addEventListener(
    "compositionend",
    () => {
      const nodes = itemNodes(root, bulleted);
      const { start, end } = current();
      const { items } = nodes.reduce((all, node, i) => withTextOfItem(all, i, shownText(node)), state);
      undoStack.push(state);
      show({ items, start, end });
    },
    { signal },
  );
  root.addEventListener(
    "keydown",
    (event) => {
      if (event.isComposing) return;
      const key = event.key.toLowerCase();
      if (key === "tab") {
        event.preventDefault();
        if (bulleted) change(shiftLevels(current(), event.shiftKey ? -1 : 1));
      } else if ((event.metaKey || event.ctrlKey) && (key === "z" || key === "y")) {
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
      const markup = event.clipboardData?.getData(MARKUP_TYPE);
      // PowerPoint writes a soft line break as a vertical tab.
      const pasted = event.clipboardData
        ?.getData("text/plain")
        .replaceAll("\v", LINE_SEPARATOR)
        .replace(CONTROL_CHARACTERS, "")
        .replace(WORD_BULLETS, (bullet) => symbolGlyph(bullet, "Wingdings") ?? bullet);
      if (markup) change(pasteMarkup(current(), markup, bulleted));
      else if (pasted) change(pasteLines(current(), pasted, bulleted));
    },
    { signal },
  );
  const copy = (event: ClipboardEvent) => {
    const before = current();
    event.preventDefault();
    if (isCaret(before)) return;
    event.clipboardData?.setData("text/plain", selectedText(before).replaceAll(LINE_SEPARATOR, "\n"));
    event.clipboardData?.setData(MARKUP_TYPE, selectedMarkup(before));
    if (event.type === "cut") change(insertText(before, ""));
  };
  root.addEventListener("copy", copy, { signal });
  root.addEventListener("cut", copy, { signal });
  root.addEventListener("drop", (event) => event.preventDefault(), { signal });
  root.addEventListener(
    "mousedown",
    (event) => {
      const item = bulleted && event.button === 0 && bulletAt(root, event, options.zoom());
      if (!item) return;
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
          if (!signal.aborted) onInput?.();
        },
      });
    },
    { signal },
  );

  root.contentEditable = "true";
  root.spellcheck = false;
  root.focus({ preventScroll: true });
  writeTextState(root, state, bulleted, page);

  return {
    text: () => markupOfItems(state.items, bulleted),
    stylePatch: () => ({ ...patch }),
    popupOpen: () => popover !== undefined,
    detach: () => {
      editing.abort();
      popover?.close();
      root.contentEditable = "false";
    },
  };
}

/**
 * The change that an input event makes; undefined if it has no effect here. `target` is the range that it would
 * replace.
 */
function inputChange(
  state: TextState,
  inputType: string,
  data: string,
  target: Pick<TextState, "start" | "end"> | undefined,
): TextState | undefined {
  if (inputType === "insertParagraph") return splitItem(state);
  if (inputType === "insertLineBreak") return insertText(state, LINE_SEPARATOR);
  const replaced = target && !samePoints(target, state) ? { items: state.items, ...target } : state;
  if (inputType.startsWith("delete")) {
    const merged = inputType.endsWith("Forward") ? deleteAtEnd(state) : backspaceAtStart(state);
    return merged ?? (isCaret(replaced) ? undefined : insertText(replaced, ""));
  }
  if (!inputType.startsWith("insert") || data === "") return undefined;
  return insertText(replaced, data);
}

function samePoints(a: Pick<TextState, "start" | "end">, b: Pick<TextState, "start" | "end">): boolean {
  return (
    a.start.item === b.start.item &&
    a.start.offset === b.start.offset &&
    a.end.item === b.end.item &&
    a.end.offset === b.end.offset
  );
}

/** The list item whose bullet was pressed. */
function bulletAt(root: HTMLElement, event: MouseEvent, zoom: number): HTMLElement | undefined {
  if (root.dataset.bullet === "none") return undefined;
  const item = itemNodes(root, true).find((node) => node.contains(event.target as Node));
  if (!item) return undefined;
  const hang = Number.parseFloat(getComputedStyle(item).paddingLeft) || DEFAULT_BULLET_HANG;
  return event.clientX - item.getBoundingClientRect().left < hang * zoom ? item : undefined;
}
