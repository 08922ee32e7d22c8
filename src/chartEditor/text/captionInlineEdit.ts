import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import { element, withAttributes } from "../../ui/element";
import { caretFromPoint, readUnits } from "./caret";
import {
  type AnchorEdge,
  alignShare,
  distanceAlong,
  measureIn,
  placeField,
  screenFont,
  type TextLook,
  type TextPlace,
} from "./textPlace";

export const CAPTION_EDIT_FIELD_CLASS = "pv-caption-inline-edit";
/** Set on the drawn text while its field is open. */
export const CAPTION_EDITING_CLASS = "pv-caption-editing";

const MIN_WIDTH_PX = 4;

export interface CaptionEditConfig extends TextLook {
  text: string;
  place: TextPlace;
  /** Width in chart units at which a field of several lines wraps; without it, the field is as wide as its text. */
  wrapWidth?: number;
}

export interface TextSelection {
  start: number;
  end: number;
}

export interface CaptionKeyHooks {
  /** Enter has ended the edit; a changed text is committed by then. */
  onSubmit?(kind: GraphicId, text: string): void;
  /** The same for Tab. Returns true when the key is handled. */
  onTab?(kind: GraphicId, text: string, shift: boolean, selection: TextSelection): boolean;
  /** Returns true when the key is handled. */
  onBackspaceEmpty?(kind: GraphicId): boolean;
}

export interface CaptionEditOptions extends CaptionKeyHooks {
  /** Return undefined to prevent the edit. */
  resolve(kind: GraphicId): CaptionEditConfig | undefined;
  /** Called after the edit has closed, only if the text has changed. */
  commit(kind: GraphicId, text: string): void;
  onEditingChange(kind: GraphicId | null): void;
  /** A key has closed the field, and nothing has the focus. */
  returnFocus(kind: GraphicId): void;
  /** Escape commits these kinds. */
  keepOnEscape?(kind: GraphicId): boolean;
}

/** A plain text field over a drawn text. Each `begin…` commits an open edit, and returns whether the new one opened. */
export class CaptionInlineEdit {
  readonly #options: CaptionEditOptions;
  readonly #listening = new AbortController();
  readonly #line = withAttributes(element("input"), { type: "text", autocomplete: "off" });
  readonly #block = withAttributes(element("div", "is-multiline"), { contenteditable: "plaintext-only" });
  #field: HTMLElement = this.#line;
  #edit: { kind: GraphicId; originalText: string; config: CaptionEditConfig } | undefined;

  #onClosed: (() => void) | undefined;

  constructor(options: CaptionEditOptions) {
    this.#options = options;
    const listening = { signal: this.#listening.signal };
    const fields: HTMLElement[] = [this.#line, this.#block];
    for (const field of fields) {
      field.classList.add(CAPTION_EDIT_FIELD_CLASS);
      withAttributes(field, { "data-qd-no-drag": "true", spellcheck: "false" });
      field.addEventListener("keydown", (event) => this.#handleKeyDown(event), listening);
      field.addEventListener("input", () => this.#resizeToFit(), listening);
      field.addEventListener("blur", () => this.commit(), listening);
      for (const type of ["pointerdown", "mousedown"])
        field.addEventListener(type, (event) => event.stopPropagation(), listening);
    }
    document.body.append(...fields);
  }

  /** The field's text is replaced by `text`. */
  beginTyped(kind: GraphicId, text: string): boolean {
    if (!this.#open(kind)) return false;
    this.#write(text);
    this.#select(text.length, text.length);
    return true;
  }

  beginSelectAll(kind: GraphicId): boolean {
    const config = this.#open(kind);
    if (config) this.#select(0, config.text.length);
    return config !== undefined;
  }

  /** Opens the field with the caret nearest to this client point. */
  beginCaret(kind: GraphicId, x: number, y?: number): boolean {
    const config = this.#open(kind);
    if (!config) return false;
    const index = this.#field === this.#line ? caretIndexAt(config, x, y) : this.#blockIndexAt(x, y);
    this.#select(index, index);
    return true;
  }

  /** Indexes beyond the text mean its end. A field of several lines gets the caret at `end`. */
  beginSelection(kind: GraphicId, start: number, end: number): boolean {
    if (!this.#open(kind)) return false;
    this.#select(this.#field === this.#line ? start : end, end);
    return true;
  }

  isEditing(kind?: GraphicId): boolean {
    return this.#edit !== undefined && (kind === undefined || kind === this.#edit.kind);
  }

  /** Calls back once the open edit has closed and its text is committed. */
  onceClosed(callback: () => void) {
    this.#onClosed = callback;
  }

  /** Call it when the drawn text may have moved or changed its look. */
  follow() {
    if (!this.#edit) return;
    this.#edit.config = this.#options.resolve(this.#edit.kind) ?? this.#edit.config;
    this.#applyConfig();
  }

  commit() {
    const edit = this.#edit;
    if (!edit) return;
    const text = this.#read();
    this.cancel();
    if (text !== edit.originalText) this.#options.commit(edit.kind, text);
  }

  /** Commits a changed text and stays open. */
  writeTyping() {
    const text = this.#read();
    if (this.#edit && text !== this.#edit.originalText) this.#options.commit(this.#edit.kind, text);
  }

  cancel() {
    if (!this.#edit) return;
    this.#edit = undefined;
    this.#field.blur();
    this.#field.classList.remove("is-open");
    this.#options.onEditingChange(null);
    // The text is committed in the same task.
    const onClosed = this.#onClosed;
    this.#onClosed = undefined;
    if (onClosed) queueMicrotask(onClosed);
  }

  dispose() {
    this.#listening.abort();
    this.#edit = undefined;
    this.#line.remove();
    this.#block.remove();
  }

  #open(kind: GraphicId): CaptionEditConfig | undefined {
    this.commit();
    const config = this.#options.resolve(kind);
    if (!config) return undefined;
    const field = isMultilineKind(kind) ? this.#block : this.#line;
    this.#field = field;
    field.classList.add("is-open");
    this.#write(config.text);
    // Read back from the field, as an input drops line breaks, which isn't a change by the user.
    this.#edit = { kind, config, originalText: this.#read() };
    this.#applyConfig();
    this.#options.onEditingChange(kind);
    field.focus({ preventScroll: true });
    return config;
  }

  #applyConfig() {
    if (!this.#edit) return;
    const { kind, config } = this.#edit;
    const { place, wrapWidth } = config;
    placeField(this.#field, config, place, anchorEdgeOf(kind));
    this.#block.classList.toggle("is-autowidth", wrapWidth === undefined);
    this.#block.style.width = wrapWidth === undefined ? "" : `${wrapWidth * place.scale}px`;
    this.#resizeToFit();
  }

  /** An input doesn't grow with its text. */
  #resizeToFit() {
    if (!this.#edit || this.#field !== this.#line) return;
    const { config } = this.#edit;
    const width = measureTextWidth(this.#line.value, screenFont(config, config.place));
    this.#line.style.width = `${Math.max(MIN_WIDTH_PX, Math.ceil(width) + 1)}px`;
  }

  #handleKeyDown(event: KeyboardEvent) {
    event.stopPropagation();
    if (!this.#edit || event.isComposing) return;
    const { kind } = this.#edit;
    const { onSubmit, onTab, onBackspaceEmpty, keepOnEscape } = this.#options;
    const { key, shiftKey } = event;
    const text = this.#read();
    if (key === "Enter" && !(shiftKey && this.#field === this.#block)) {
      event.preventDefault();
      this.commit();
      onSubmit?.(kind, text);
    } else if (key === "Tab" && onTab) {
      const selection = this.#selection(text);
      this.commit();
      if (onTab(kind, text, shiftKey, selection)) event.preventDefault();
    } else if (key === "Backspace" && text === "") {
      if (onBackspaceEmpty?.(kind)) event.preventDefault();
    } else if (key === "Escape") {
      event.preventDefault();
      if (keepOnEscape?.(kind)) this.commit();
      else this.cancel();
    }
    if (!this.#edit) this.#options.returnFocus(kind);
  }

  #read(): string {
    return this.#field === this.#line ? this.#line.value : plainTextOfEditable(this.#block);
  }

  #write(text: string) {
    if (this.#field === this.#line) this.#line.value = text;
    else this.#block.textContent = text;
    this.#resizeToFit();
  }

  #selection({ length }: string): TextSelection {
    const { selectionStart, selectionEnd } = this.#line;
    const isLine = this.#field === this.#line;
    return isLine
      ? { start: selectionStart ?? length, end: selectionEnd ?? length }
      : { start: length, end: length };
  }

  /** Right after `#write`, when the block holds at most one text node. */
  #select(start: number, end: number) {
    const { length } = this.#field === this.#line ? this.#line.value : this.#block.textContent;
    const [from, to] = [Math.min(start, length), Math.min(end, length)];
    const node = this.#block.firstChild ?? this.#block;
    if (this.#field === this.#line) this.#line.setSelectionRange(from, to);
    else getSelection()?.setBaseAndExtent(node, from, node, to);
  }

  #blockIndexAt(x: number, y: number | undefined): number {
    const point = y === undefined ? undefined : caretFromPoint(x, y);
    return point && point.node === this.#block.firstChild ? point.offset : this.#block.textContent.length;
  }
}

function isMultilineKind(kind: GraphicId): boolean {
  return ["caption", "seriesLabel", "legendEntry", "axis"].includes(parseGraphicId(kind)?.kind ?? "");
}

/** Titles stand on the chart and grow upwards. A single line stands in the middle of the lines that are drawn. */
function anchorEdgeOf(kind: GraphicId): AnchorEdge {
  if (kind === "title" || kind === "subtitle") return "bottom";
  return isMultilineKind(kind) ? "top" : "middle";
}

const plainTextOfEditable = (field: HTMLElement) =>
  readUnits(field)
    .join("")
    .replaceAll("\r", "")
    .replace(/^\n+|\n+$/g, "");

/** The boundary between two characters of a single line that is nearest to a client point. */
function caretIndexAt(config: CaptionEditConfig, x: number, y = config.place.origin.y): number {
  const { text, place, align } = config;
  const font = screenFont(config, place);
  const target = distanceAlong(place, { x, y }) + alignShare(align) * measureTextWidth(text, font);
  const distance = (index: number) => Math.abs(measureTextWidth(text.slice(0, index), font) - target);
  const boundaries = [...new Intl.Segmenter().segment(text)].map(({ index }) => index);
  return [...boundaries, text.length].reduce((best, index) =>
    distance(index) < distance(best) ? index : best,
  );
}

const measureTextWidth = (text: string, font: string) => measureIn(font, text)?.width ?? text.length * 8;
