/*
 * Draws the plain rows of a compact panel layout: a field after its schema type, an action button,
 * a pair of numbers, a slider and a date. The layout item supplies the paths and limits, and the
 * editor supplies the values and takes the writes. The slider reads its value in a watcher, so a
 * change made elsewhere moves it too, and its writes during a drag are gathered into one undo
 * step.
 */
import { clamp } from "../../../base/clamp";
import { createButton } from "../../../ui/controls/button";
import { element } from "../../../ui/element";
import { createInput, dateProperty, limitInput, numberProperty } from "../controls/inputs";
import { addEditorRow } from "../controls/rows";
import { type Editor, undoStep } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { renderValue } from "../schemaForm";

export function renderField(
  editor: Editor,
  section: HTMLElement,
  { path, label, disabled, defaultValue }: CompactLayoutItem<"field">,
): void {
  const node = editor.typeAtPath(path);
  // The default fills in for the item's own path and not for values inside it. The paths are
  // compared by reference, so this holds while the same array is handed on.
  const shown: Editor["shown"] = (at) => editor.shown(at) ?? (at === path ? defaultValue : undefined);
  // The number of rows that `renderValue` adds isn't known here. Those after this count are the
  // new ones, and rows already in the section stay enabled.
  const before = section.childElementCount;
  renderValue({ ...editor, shown }, section, node.type, { ...node, path, label });
  for (const row of disabled ? [...section.children].slice(before) : []) {
    row.classList.add("qd-editor-row--disabled");
    // The class is for the look; `inert` is what keeps clicks and the keyboard out.
    row.toggleAttribute("inert", true);
  }
}

export function renderAction(
  editor: Editor,
  section: HTMLElement,
  { label, path, value, closes }: CompactLayoutItem<"setValue">,
): void {
  const onClick = () => {
    // The value is written before `onActionRun`, which may end the editing.
    editor.write(path, value);
    if (closes) editor.onActionRun();
  };
  section.append(
    createButton({ label, variant: "secondary", size: "sm", className: "qd-editor-action", onClick }),
  );
}

export function renderRange(
  editor: Editor,
  section: HTMLElement,
  { label, min, max }: CompactLayoutItem<"range">,
): void {
  const { row, body, labelId } = addEditorRow(editor, section, label, "inline");
  const [low, high] = [min, max].map((path) => numberProperty(editor, editor.typeAtPath(path), labelId));
  row.classList.add("qd-editor-row--dropdown");
  body.append(element("div", "qd-editor-range", low, element("span", "qd-editor-range-sep", "–"), high));
}

export function renderSlider(editor: Editor, section: HTMLElement, item: CompactLayoutItem<"slider">): void {
  const { path, min, max, defaultValue, formatValue = String } = item;
  const { body, labelId } = addEditorRow(editor, section, item.label, "inline");
  const slider = createInput("range", labelId);
  const text = element("span", "qd-editor-slider-value");
  limitInput(slider, item);
  const drag = undoStep(editor);
  slider.addEventListener("input", () => {
    // Runs on each input event, but `begin` keeps a step that is already open, so a drag with many
    // writes is undone at once.
    drag.begin();
    editor.write(path, slider.valueAsNumber);
  });
  // A slider that is dragged back to its old value reports no change.
  for (const end of ["change", "pointerup", "blur"]) slider.addEventListener(end, drag.end);
  body.append(element("div", "qd-editor-slider", slider, text));
  editor.watch(() => {
    const stored = editor.shown(path);
    // A missing or non-finite value falls back to the default, and the result is held within the
    // slider's range. With a range of 0 to 100, a value of 130 puts the slider and its text at
    // 100, while the document keeps 130 until the slider is moved.
    const value = clamp(
      typeof stored === "number" && Number.isFinite(stored) ? stored : defaultValue,
      min,
      max,
    );
    slider.valueAsNumber = value;
    text.textContent = formatValue(value);
  });
}

export function renderDate(
  editor: Editor,
  section: HTMLElement,
  { label, path, inclusiveEnd }: CompactLayoutItem<"date">,
): void {
  const { body, labelId } = addEditorRow(editor, section, label, "inline");
  body.append(dateProperty(editor, path, labelId, inclusiveEnd));
}
