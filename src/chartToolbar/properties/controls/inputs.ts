// Fields that are typed into. They write when the user leaves them or presses Enter.
import { clamp } from "../../../base/clamp";
import { parseJson } from "../../../base/parseJson";
import type { ModelPath } from "../../../chartView/chartViewState";
import { roundTo } from "../../../kernel/model/numberFormat";
import { addDays, parseDateOrToday, parseIsoDate, toIsoDate } from "../../../kernel/values/dates";
import { element } from "../../../ui/element";
import { type Editor, type Field, undoStep } from "../editorContext";
import { propertySchema } from "../modelTyping";
import { rowLabel } from "../propertyLabels";
import { addEditorRow, VARIOUS } from "./rows";

export interface InputBinding {
  /** The path at which the selected parts may differ. */
  path: ModelPath;
  read(): string;
  /** May refuse: the field then shows the document's value again. */
  commit(text: string): void;
}

/** Keeps a field in step with the document, but leaves it alone while the user types. */
export function bindInput(
  editor: Editor,
  input: HTMLInputElement | HTMLTextAreaElement,
  { path, read, commit }: InputBinding,
): void {
  const { placeholder } = input;
  let shown = "";
  const show = () => {
    const isMixed = editor.isMixed(path);
    input.placeholder = isMixed ? VARIOUS : placeholder;
    const text = isMixed ? "" : read();
    if (input.value !== text) input.value = text;
    shown = input.value;
  };
  // A date field doesn't match `:focus` while it moves to its next part.
  let hasFocus = false;
  // A date field reports each digit, and would lose its place if it were written to in between.
  const isBeingTyped = () => hasFocus && (input.value !== shown || input.validity.badInput);
  const typing = undoStep(editor);
  input.addEventListener("focus", () => {
    hasFocus = true;
  });
  input.addEventListener("change", () => {
    const isTyped = input.type === "date" && hasFocus;
    if (isTyped) typing.begin();
    commit(input.value);
    if (!isTyped) show();
    else if (input.validity.valid) shown = input.value;
  });
  input.addEventListener("keydown", (event) => {
    if (event instanceof KeyboardEvent && event.key === "Enter") typing.end();
  });
  input.addEventListener("blur", () => {
    hasFocus = false;
    typing.end();
    show();
  });
  editor.watch(() => isBeingTyped() || show());
  editor.onCopyTyping(() => isBeingTyped() && commit(input.value));
}

export function createInput(
  type: "text" | "number" | "date" | "range",
  labelId: string,
  className = "",
): HTMLInputElement {
  const input = element("input", className);
  input.type = type;
  input.setAttribute("aria-labelledby", labelId);
  return input;
}

export interface NumberLimits {
  min?: number;
  max?: number;
  /** Step of the arrow keys. With a step of 1, typed fractions are kept unless `isWhole`. */
  step?: number;
  isWhole?: boolean;
}

export function limitInput(input: HTMLInputElement, { min, max, step }: NumberLimits): void {
  if (min !== undefined) input.min = String(min);
  if (max !== undefined) input.max = String(max);
  input.step = String(step ?? "any");
}

/** The typed number within its limits; nothing for an empty field or one that holds no number. */
export function numberWithin(
  text: string,
  { min = -Infinity, max = Infinity, isWhole }: NumberLimits = {},
): number | undefined {
  const value = text.trim() === "" ? Number.NaN : Number(text);
  return Number.isFinite(value) ? clamp(isWhole ? Math.round(value) : value, min, max) : undefined;
}

export function numberText(value: unknown): string {
  return typeof value === "number" && Number.isFinite(value) ? String(roundTo(value, 10)) : "";
}

const FONT_SIZE: NumberLimits = { min: 1, max: 200 };

/** Limits of what can be drawn, keyed by "Type.property". */
const NUMBER_LIMITS: Readonly<Record<string, NumberLimits>> = {
  "TextStyle.fontSize": FONT_SIZE,
  "ChartCaptionSpec.fontSize": FONT_SIZE,
  "AxisTicks.count": { min: 1, max: 100, isWhole: true },
  "AxisTicks.step": { min: 0 },
  "AxisBreakAnno.gap": { min: 1, max: 200 },
  "BarsSpec.seriesGap": { min: 0, max: 500 },
  "DonutSpec.holePercent": { min: 0, max: 90, isWhole: true },
  "MekkoSpec.gapPx": { min: 0, max: 100 },
  "MekkoSpec.rowGapPx": { min: 0, max: 100 },
  "BubbleSpec.maxRadiusPx": { min: 1, max: 400 },
  "HarveyBallSpec.ballPx": { min: 8, max: 400 },
  "HarveyBallSpec.maxOverride": { min: 0 },
  "HarveyBallCell.strokeWidth": { min: 0, max: 20, step: 0.2 },
  "GanttSpec.barWeight": { min: 0.1, max: 1, step: 0.05 },
  "GanttSpec.labelColumnPx": { min: 20, max: 1000 },
  "GanttRow.indent": { isWhole: true },
};

/** Emptied, it removes an optional number and keeps a required one. */
export function numberProperty(
  editor: Editor,
  { path, parentType, property }: Field,
  labelId: string,
): HTMLInputElement {
  const schema = propertySchema(parentType, property);
  const limits = { min: schema?.min, max: schema?.max, ...NUMBER_LIMITS[`${parentType}.${property}`] };
  const input = createInput("number", labelId);
  limitInput(input, limits);
  if (schema?.optional) input.placeholder = "Auto";
  bindInput(editor, input, {
    path,
    read: () => numberText(editor.shown(path)),
    commit: (text) => {
      const value = numberWithin(text, limits);
      if (value !== undefined || schema?.optional) editor.write(path, value);
    },
  });
  return input;
}

/** With `inclusiveEnd`, the field shows a range's last day while the document holds the day after it. */
export function dateProperty(
  editor: Editor,
  path: ModelPath,
  labelId: string,
  inclusiveEnd = false,
): HTMLInputElement {
  const shift = inclusiveEnd ? 1 : 0;
  const input = createInput("date", labelId);
  // While 2026 is typed, the field passes through the years 2, 20 and 202.
  input.min = "1900-01-01";
  input.max = "2199-12-31";
  bindInput(editor, input, {
    path,
    read: () => {
      const day = parseDateOrToday(editor.shown(path));
      return day ? toIsoDate(addDays(day, -shift)) : "";
    },
    commit: (text) => {
      if (!input.validity.valid) return;
      const day = parseIsoDate(text);
      editor.write(path, day ? toIsoDate(addDays(day, shift)) : text);
    },
  });
  return input;
}

/** The row of a text, number or date. Any other value shows as JSON. */
export function renderPrimitiveInput(
  editor: Editor,
  container: HTMLElement,
  type: string,
  field: Field,
): void {
  const { path, parentType, property, label = rowLabel(parentType, property) } = field;
  // A caption may have line breaks, which a one-line field would drop.
  const isCaption = parentType === "ChartCaptionSpec" && property === "text";
  const { body, labelId } = addEditorRow(editor, container, label, isCaption ? "block" : "inline");
  if (type === "number" || type === "date") {
    body.append(
      type === "number" ? numberProperty(editor, field, labelId) : dateProperty(editor, path, labelId),
    );
    return;
  }
  const input = isCaption ? createTextArea(labelId, 2) : createInput("text", labelId);
  body.append(isCaption ? element("div", "qd-editor-textarea", input) : input);
  const isOptional = propertySchema(parentType, property)?.optional;
  bindInput(editor, input, {
    path,
    read: () => {
      const value = editor.shown(path) ?? "";
      return typeof value === "string" ? value : JSON.stringify(value);
    },
    commit: (text) => {
      const isJson = typeof (editor.stored(path) ?? "") === "object";
      const value = isJson ? parseJson(text) : text;
      if (text === "" && isOptional) editor.write(path, undefined);
      else if (value !== undefined) editor.write(path, value);
    },
  });
}

export function createTextArea(labelId: string, rows: number): HTMLTextAreaElement {
  const area = element("textarea");
  area.rows = rows;
  area.setAttribute("aria-labelledby", labelId);
  return area;
}
