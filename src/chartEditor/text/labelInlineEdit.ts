import { type Point, rectCentre } from "../../base/rect";
import type { GraphicId } from "../../chart/graphicId";
import type { LabelPart, LabelTokenKind } from "../../kernel/model/chartModel";
import { flattenLabelParts, joinTextParts } from "../../kernel/values/labelTemplates";
import { typedNumber } from "../../sheetGrid/typedCells";
import { element, withAttributes } from "../../ui/element";
import { tagEvent } from "../../ui/popups/dismiss";
import {
  caretFromPoint,
  positionOfPoint,
  positionOfToken,
  readUnits,
  selectedToken,
  selectedUnits,
  selectUnits,
  tokenKind,
  tokensIn,
  writeUnits,
} from "./caret";
import type { LabelEditTarget, LabelInlineEditOptions } from "./labelEditOptions";
import {
  caretAfterKey,
  type EditedUnits,
  removeToken,
  replaceUnits,
  sameTemplate,
  tokenClickZone,
  type Unit,
  type UnitRange,
} from "./labelTemplate";
import { distanceAlong, placeField } from "./textPlace";

/** Set on the drawn label while its editor is open. */
export const LABEL_EDITING_CLASS = "pv-label-editing";

interface OpenLabel {
  readonly id: GraphicId;
  readonly session: AbortController;
  target: LabelEditTarget;
  /** The token into which a number is being typed. */
  valueField?: HTMLElement;
  /** The last selection inside the box, restored when the focus returns. */
  savedRange?: UnitRange;
}

const MISSING_FIELD_TEXT: Readonly<Record<LabelTokenKind, string>> = {
  value: "",
  percent: "%",
  cagr: "%",
  series: "Series",
  category: "Category",
  range: "Start – End",
  duration: "Duration",
  start: "Start",
  end: "End",
};

export const isDigitKey = (key: string) => /^[\d.,+-]$/.test(key);

/**
 * Edits a label as free text around tokens, which the caret takes in one step. A digit typed onto a number's token
 * turns it into a field for the number itself. Each `begin…` returns whether the editor opened.
 */
export class LabelInlineEdit {
  readonly #options: LabelInlineEditOptions;
  readonly #host = withAttributes(element("div", "pv-label-inline-edit"), {
    spellcheck: "false",
    tabindex: "-1",
    "data-qd-no-drag": "true",
  });
  #label: OpenLabel | undefined;

  constructor(options: LabelInlineEditOptions) {
    this.#options = options;
    document.body.append(this.#host);
  }

  isOpen(): boolean {
    return this.#label !== undefined;
  }

  /** A digit replaces the value or the date; any other character is appended. */
  beginTyped(id: GraphicId, character: string): boolean {
    if (!this.#open(id)) return false;
    const value = tokensIn(this.#host).find((token) => /^(value|start|end)$/.test(tokenKind(token) ?? ""));
    if (value && isDigitKey(character)) {
      if (tokenKind(value) === "value") this.#beginValueEdit(value, character);
      else {
        const position = positionOfToken(this.#host, value);
        this.#show(replaceUnits(this.#units, position, position + 1, [character]));
      }
    } else this.#insert(character);
    return true;
  }

  beginCaret(id: GraphicId): boolean {
    return this.#open(id);
  }

  beginAtPoint(id: GraphicId, x: number, y: number): boolean {
    if (!this.#open(id)) return false;
    const point = caretFromPoint(x, y);
    const position = point && positionOfPoint(this.#host, point);
    if (!this.#pointAtToken({ x, y }) && position !== undefined) selectUnits(this.#host, position);
    return true;
  }

  /** The first character that is typed replaces everything. */
  beginSelectAll(id: GraphicId): boolean {
    if (!this.#open(id)) return false;
    this.#selectAll();
    return true;
  }

  tokenApplies(kind: LabelTokenKind): boolean {
    return this.#label?.target.fieldText[kind] !== undefined;
  }

  hasToken(kind: LabelTokenKind): boolean {
    return this.#units.some((unit) => isToken(unit, kind));
  }

  toggleToken(kind: LabelTokenKind) {
    this.#commitValueEdit();
    if (!this.#label) return;
    this.focusHost();
    const others = this.#units.filter((unit) => !isToken(unit, kind));
    if (this.hasToken(kind)) this.#show({ units: others, caret: others.length });
    else this.#insert({ kind });
  }

  /** Reads the tokens' texts, the look and the place anew. */
  refreshTokens() {
    const label = this.#label;
    if (!label) return;
    label.target = this.#options.resolve(label.id) ?? label.target;
    for (const token of tokensIn(this.#host)) {
      const kind = tokenKind(token);
      const text = kind && token !== label.valueField ? this.#displayFor(kind) : token.textContent;
      if (text !== token.textContent) token.textContent = text;
    }
    this.#reposition();
  }

  getHostRect(): DOMRect | undefined {
    return this.#label && this.#host.getBoundingClientRect();
  }

  /** Takes the focus back, with the selection that it had. */
  focusHost() {
    const label = this.#label;
    if (!label) return;
    if (label.valueField) return focusAtEnd(label.valueField);
    const { start, end } = this.#range;
    this.#host.focus({ preventScroll: true });
    selectUnits(this.#host, start, end);
  }

  /** Closes, and keeps a typed number and the content. */
  commit(): boolean {
    this.#commitValueEdit();
    if (!this.#label) return false;
    const { id, target } = this.#label;
    const template = joinTextParts(this.#units);
    this.cancel();
    const figure = figureInPlaceOfValue(template, target);
    if (figure) this.#options.commitValue(id, figure);
    else this.#commitTemplate(id, template, target);
    return true;
  }

  /** Commits a typed number and the content, unless that is empty, and stays open. */
  writeTyping() {
    if (!this.#label) return;
    const { id, target, valueField } = this.#label;
    if (valueField) this.#commitFigure(id, valueField);
    const template = joinTextParts(this.#units);
    // A figure may still become the beginning of a text.
    if (template.length > 0 && !figureInPlaceOfValue(template, target))
      this.#commitTemplate(id, template, target);
  }

  #commitTemplate(id: GraphicId, template: LabelPart[], target: LabelEditTarget) {
    if (sameTemplate(template, target.template)) return;
    this.#options.commitTemplate(id, sameTemplate(template, target.defaultTemplate) ? undefined : template);
  }

  cancel() {
    if (!this.#label) return;
    this.#label.session.abort();
    this.#label = undefined;
    if (selectedUnits(this.#host)) getSelection()?.removeAllRanges();
    this.#host.blur();
    this.#host.replaceChildren();
    this.#host.classList.remove("is-open", "is-replacing");
    this.#options.onEditingChange(null);
  }

  dispose() {
    this.#label?.session.abort();
    this.#label = undefined;
    this.#host.remove();
  }

  get #units(): Unit[] {
    return readUnits(this.#host);
  }

  /** The selection in the box, else the last one, else its end. */
  get #range(): UnitRange {
    const { length } = this.#units;
    return selectedUnits(this.#host) ?? this.#label?.savedRange ?? { start: length, end: length };
  }

  /** Leaves the caret at the end. */
  #open(id: GraphicId): boolean {
    const target = this.#options.resolve(id);
    if (!target) return false;
    this.cancel();
    const host = this.#host;
    const label = { id, target, session: new AbortController() };
    this.#label = label;
    host.contentEditable = "plaintext-only";
    host.classList.add("is-open");
    host.classList.toggle("is-bubble", target.isBubble === true);
    this.#options.onEditingChange(id);
    host.focus({ preventScroll: true });
    const units = flattenLabelParts(target.template);
    this.#show({ units, caret: units.length });
    this.#listen(label);
    return true;
  }

  #listen(label: OpenLabel) {
    const host = this.#host;
    const { signal } = label.session;
    const keepsOpen = (target: EventTarget | null) =>
      target instanceof Element && (host.contains(target) || this.#options.retainsFocus?.(target));
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      listener: (event: HTMLElementEventMap[Type]) => void,
    ) => host.addEventListener(type, listener, { signal });

    on("keydown", (event) => this.#handleKeyDown(event));
    on("input", () => this.#changed());
    on("focusout", ({ relatedTarget }) => keepsOpen(relatedTarget) || this.commit());
    on("pointerdown", (press) => press.stopPropagation());
    on("mousedown", (press) => {
      press.stopPropagation();
      host.classList.remove("is-replacing");
      // The browser would select a word.
      if (press.detail >= 2) press.preventDefault();
    });
    on(
      "click",
      ({ detail, clientX: x, clientY: y }) => detail < 2 && !label.valueField && this.#pointAtToken({ x, y }),
    );
    // The first click on a selected label has opened the box, and the second one is in it.
    on("dblclick", () => label.valueField || this.#selectAll());
    document.addEventListener(
      "selectionchange",
      () => {
        label.savedRange = selectedUnits(host) ?? label.savedRange;
        const active = selectedToken(host);
        for (const token of tokensIn(host)) token.classList.toggle("is-active", token === active);
      },
      { signal },
    );
    // Listens on the window, to run before the chart's own listener: that one clears the selection, which cancels the
    // edit.
    window.addEventListener(
      "pointerdown",
      (press) => {
        if (press.composedPath().some(keepsOpen)) return;
        tagEvent(press, "panel");
        this.commit();
      },
      { signal, capture: true },
    );
  }

  #selectAll() {
    selectUnits(this.#host, 0, this.#units.length);
    this.#host.classList.add("is-replacing");
  }

  #handleKeyDown(event: KeyboardEvent) {
    event.stopPropagation();
    if (event.isComposing) return;
    const isHandled = this.#label?.valueField
      ? this.#handleValueKey(event)
      : this.#replaceAll(event) || this.#handleTextKey(event);
    if (isHandled) event.preventDefault();
    if (!this.#label) this.#options.returnFocus();
  }

  #handleValueKey({ key }: KeyboardEvent): boolean {
    // From a figure, Tab doesn't go on to the label's format, where the next figure would become a prefix.
    if (key === "Enter" || key === "Tab") this.#submit();
    else if (key === "Escape") this.cancel();
    return ["Enter", "Tab", "Escape"].includes(key);
  }

  /** The first key after `beginSelectAll`. */
  #replaceAll({ key, metaKey, ctrlKey, altKey }: KeyboardEvent): boolean {
    const { classList } = this.#host;
    if (!classList.contains("is-replacing") || ["Shift", "Control", "Alt", "Meta"].includes(key))
      return false;
    classList.remove("is-replacing");
    if (metaKey || ctrlKey || altKey || (key.length > 1 && key !== "Backspace" && key !== "Delete"))
      return false;
    const units = key.length === 1 ? [key] : [];
    this.#show({ units, caret: units.length });
    return true;
  }

  #handleTextKey(event: KeyboardEvent): boolean {
    const { key, shiftKey } = event;
    const token = selectedToken(this.#host);
    if (key === "Enter" && shiftKey) this.#insert("\n");
    else if (key === "Enter") this.#submit();
    else if (key === "Escape") this.commit();
    else if (key === "Backspace" || key === "Delete") return this.#delete(key === "Delete" ? 1 : -1, token);
    else if (token && this.#takesDigit(token, event)) this.#beginValueEdit(token, key);
    else {
      const position = caretAfterKey(event, this.#units, this.#range);
      if (position === undefined) return false;
      selectUnits(this.#host, position);
    }
    return true;
  }

  #takesDigit(token: HTMLElement, { key, metaKey, ctrlKey, altKey }: KeyboardEvent): boolean {
    const isDigit = isDigitKey(key) && !metaKey && !ctrlKey && !altKey;
    return isDigit && /^(value|percent|cagr|range|duration)$/.test(tokenKind(token) ?? "");
  }

  #delete(direction: -1 | 1, token: HTMLElement | undefined): boolean {
    const units = this.#units;
    const { start, end } = this.#range;
    const position = direction < 0 ? start - 1 : start;
    if (token) this.#show(removeToken(units, start));
    else if (start < end) this.#show(replaceUnits(units, start, end));
    else if (position in units) this.#show(replaceUnits(units, position, position + 1));
    return true;
  }

  #insert(unit: Unit) {
    const { start, end } = this.#range;
    this.#show(replaceUnits(this.#units, start, end, [unit]));
  }

  #submit() {
    if (this.commit()) this.#options.onSubmitted?.();
  }

  /** Returns false when no token lies under the client point. */
  #pointAtToken(point: Point): boolean {
    const under = document.elementFromPoint(point.x, point.y);
    const token = tokensIn(this.#host).find((each) => each === under);
    if (!token || !this.#label) return false;
    const { place } = this.#label.target;
    const { offsetWidth } = token;
    const fromMiddle =
      distanceAlong(place, point) - distanceAlong(place, rectCentre(token.getBoundingClientRect()));
    const zone = tokenClickZone(fromMiddle + offsetWidth / 2, offsetWidth);
    const position = positionOfToken(this.#host, token);
    selectUnits(
      this.#host,
      zone === "after" ? position + 1 : position,
      zone === "before" ? position : position + 1,
    );
    return true;
  }

  /** Only the token is editable meanwhile, so that it isn't removed when it is emptied and the caret can't leave it. */
  #beginValueEdit(token: HTMLElement, character: string) {
    if (!this.#label) return;
    this.#label.valueField = token;
    token.textContent = character;
    token.classList.add("is-editing");
    token.contentEditable = "plaintext-only";
    this.#host.contentEditable = "false";
    focusAtEnd(token);
    this.#changed();
  }

  #commitValueEdit() {
    const label = this.#label;
    const field = label?.valueField;
    if (!label || !field) return;
    label.valueField = undefined;
    if (field.textContent.trim() === "") {
      this.cancel();
      this.#options.deleteLabel(label.id);
      return;
    }
    this.#commitFigure(label.id, field);
    this.#host.focus({ preventScroll: true });
    this.#host.contentEditable = "plaintext-only";
    this.#show({ units: this.#units, caret: positionOfToken(this.#host, field) + 1 });
  }

  /** Shares, changes, growth rates and spans of time follow the data: a number typed over them has no effect. */
  #commitFigure(id: GraphicId, field: HTMLElement) {
    const figure = field.textContent;
    if (tokenKind(field) === "value" && typedNumber(figure) !== undefined)
      this.#options.commitValue(id, figure);
  }

  #show({ units, caret }: EditedUnits) {
    writeUnits(this.#host, units, (kind) => this.#displayFor(kind));
    selectUnits(this.#host, caret);
    this.#changed();
  }

  #changed() {
    this.#host.classList.remove("is-replacing");
    this.#reposition();
  }

  #reposition() {
    if (!this.#label) return;
    const { look, place, anchorEdge } = this.#label.target;
    placeField(this.#host, look, place, anchorEdge);
    this.#options.onContentResize?.(this.#label.id);
  }

  #displayFor(kind: LabelTokenKind): string {
    return this.#label?.target.fieldText[kind] ?? MISSING_FIELD_TEXT[kind];
  }
}

const isToken = (unit: Unit, kind: LabelTokenKind) => typeof unit !== "string" && unit.kind === kind;

/**
 * A figure typed over the whole of a label that showed its value. It goes to the chart's data, or the label would differ
 * from its bar. With another unit than the value's it is a text.
 */
function figureInPlaceOfValue(
  [part, ...others]: readonly LabelPart[],
  { takesNumber, showsShare, template, fieldText }: LabelEditTarget,
): string | undefined {
  const showedValue = template.length === 1 && template[0].kind === "value" && !showsShare;
  if (!takesNumber || !showedValue || others.length > 0 || part?.kind !== "text") return undefined;
  const isFigure = typedNumber(part.text) !== undefined;
  return isFigure && ["", unitOf(fieldText.value ?? "")].includes(unitOf(part.text)) ? part.text : undefined;
}

const unitOf = (figure: string) => figure.replace(/[\d\s.,'’+-]/g, "");

function focusAtEnd(field: HTMLElement) {
  field.focus({ preventScroll: true });
  getSelection()?.collapse(field, field.childNodes.length);
}
