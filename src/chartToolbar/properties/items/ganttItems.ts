/*
 * Draws the rows for a Gantt chart: captions, label dates, switches for calendar rows and labels,
 * and the kind, fill and span of a table cell. Values are read from the model or the stored
 * document at the time of need, and changes go back through `editor.write`. A cell is spread over
 * two places: its text is in the table under row and column index, while its kind and span are in
 * the spec under a key made from the row's id. The cell rows work out that key first and draw
 * nothing when the row doesn't exist.
 */
import { clamp } from "../../../base/clamp";
import { isRecord } from "../../../base/fieldsOf";
import type { ModelPath } from "../../../chartView/chartViewState";
import { type GanttCellKind, type Label, pointKey } from "../../../kernel/model/chartModel";
import {
  ganttCellText,
  harveyCellFraction,
  isCheckedValue,
  maxGanttCellSpan,
} from "../../../models/gantt/ganttCells";
import { labelPlainText, labelWithText } from "../../../models/gantt/ganttLabels";
import { visibleGanttScaleKinds } from "../../../models/gantt/ganttScales";
import { createSegmentedControl } from "../../../ui/controls/segmentedControl";
import { element } from "../../../ui/element";
import { DATE_FIELD_OPTIONS } from "../../labelOptions";
import {
  bindInput,
  createInput,
  type InputBinding,
  limitInput,
  type NumberLimits,
  numberText,
  numberWithin,
} from "../controls/inputs";
import { renderOptionControl } from "../controls/optionControls";
import { addEditorRow, addSwitchRow } from "../controls/rows";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { shownTemplate } from "./labelContent";

const CELL_KINDS = [
  { value: "text", label: "Text" },
  { value: "checkbox", label: "Checkbox" },
  { value: "harvey", label: "Harvey ball" },
] as const;

export function renderGanttCaption(
  editor: Editor,
  section: HTMLElement,
  { label, path }: CompactLayoutItem<"ganttCaption">,
): void {
  const { body, labelId } = addEditorRow(editor, section, label, "inline");
  const input = body.appendChild(createInput("text", labelId));
  const read = () => labelPlainText(storedLabel(editor, path));
  bindInput(editor, input, {
    path: [...path, "template"],
    read,
    // Text equal to the stored caption writes nothing, so a commit without an edit doesn't give
    // the label a record of its own.
    commit: (text) => text !== read() && editor.write(path, labelWithText(storedLabel(editor, path), text)),
  });
  input.addEventListener("keydown", ({ key, isComposing }) => {
    // While an input method is composing, Enter and Escape belong to it and must not leave the
    // field.
    if (isComposing || (key !== "Enter" && key !== "Escape")) return;
    // The stored text is put back before the blur, so that a commit caused by leaving the field
    // finds no difference and writes nothing.
    if (key === "Escape") input.value = read();
    input.blur();
  });
}

export function renderLabelDateField(
  editor: Editor,
  section: HTMLElement,
  { label, path }: CompactLayoutItem<"labelDateField">,
): void {
  // "Custom" removes the template. Until it is chosen, a label without one shows as its default date.
  let isCustomChosen = false;
  const read = () => {
    // Asks for the stored template, as the shown one may be a default. Once a template is stored
    // again, for instance by an undo, the choice follows that template.
    if (isCustomChosen && editor.stored(path) === undefined) return "custom";
    // A template counts as one of the dates when it consists of exactly one part of a listed kind.
    // An empty template, or a date with words around it, shows as "custom".
    const [first, ...others] = shownTemplate(editor, path) ?? [];
    return (
      DATE_FIELD_OPTIONS.find(({ value }) => others.length === 0 && value === first?.kind)?.value ?? "custom"
    );
  };
  const change = (kind: unknown) => {
    isCustomChosen = kind === "custom";
    editor.write(path, isCustomChosen ? undefined : [{ kind }]);
  };
  renderOptionControl(editor, section, { options: DATE_FIELD_OPTIONS }, { path, label }, { read, change });
}

export function renderGanttScaleToggle(
  editor: Editor,
  section: HTMLElement,
  { label, scaleKind }: CompactLayoutItem<"ganttScaleToggle">,
): void {
  const path = ["spec", "gantt", "calendar", "scales", scaleKind, "show"];
  addSwitchRow(editor, section, {
    label,
    path,
    // The switch follows what the calendar draws, not the stored `show` flag: a row that the plan
    // has no room for reads as off. Where the host can't tell, the kinds visible by the spec are
    // used.
    checked: () =>
      (editor.host.drawnGanttScales?.() ?? visibleGanttScaleKinds(editor.model().spec)).has(scaleKind),
    onToggle: (isOn) => editor.write(path, isOn),
  });
}

export function renderGanttLabelToggle(
  editor: Editor,
  section: HTMLElement,
  item: CompactLayoutItem<"ganttLabelToggle">,
): void {
  const { label, path, defaultVisible, seedRangeTemplate } = item;
  const visible = [...path, "visible"];
  addSwitchRow(editor, section, {
    label,
    path: visible,
    checked: () => storedLabel(editor, path)?.visible ?? defaultVisible,
    // Switching off leaves the template alone, so the content is still there when the label is
    // switched on again.
    onToggle: (isOn) => {
      editor.write(visible, isOn);
      // Looks at the document after the first write. A label that already has a template keeps it,
      // and one without gets the range, so that it has something to show.
      if (isOn && seedRangeTemplate && !storedLabel(editor, path)?.template)
        editor.write([...path, "template"], [{ kind: "range" }]);
    },
  });
}

export function renderGanttCellKind(
  editor: Editor,
  section: HTMLElement,
  { label, si, ci }: CompactLayoutItem<"ganttCellKind">,
): void {
  // The key is worked out once, so the control stays with this row's id and column for as long as
  // it is drawn.
  const key = cellKey(editor, si, ci);
  if (key === undefined) return;
  const current = () => editor.model().spec.gantt?.cellKinds?.[key] ?? "text";
  const control = createSegmentedControl<GanttCellKind | "text">({
    label,
    value: current(),
    choices: CELL_KINDS.map((choice) => ({ ...choice, content: element("span", "", choice.label) })),
    onSelect: (kind) => {
      // Picking the present kind again must not go on, as the conversion below could clear the
      // text of a plain cell.
      if (kind === current()) return;
      // The text is converted along with the kind, because the ball and the box are drawn from
      // what the cell says.
      editor.write(
        ["table", "values", si, ci],
        textShownAs(kind, ganttCellText(editor.model().table, si, ci)),
      );
      // Plain text is the absence of a kind, so its key is removed instead of being stored as
      // "text".
      editor.write(["spec", "gantt", "cellKinds", key], kind === "text" ? undefined : kind);
    },
  });
  control.el.classList.add("qd-editor-worded");
  addEditorRow(editor, section, label, "inline").body.append(control.el);
  editor.watch(() => control.set(current()));
}

/** A cell that says how full its ball is, or that its box is ticked, keeps its text. */
function textShownAs(kind: GanttCellKind | "text", text: string): string {
  // Text that gives a fraction above zero is kept, and anything else becomes an explicit "0", an
  // empty ball. For the kind "text" the result below is always empty, so going back from a ball or
  // a box clears the cell.
  if (kind === "harvey") return harveyCellFraction(text) > 0 ? text : "0";
  return kind === "checkbox" && isCheckedValue(text) ? text : "";
}

export function renderGanttCellNumber(
  editor: Editor,
  section: HTMLElement,
  { label, field, si, ci }: CompactLayoutItem<"ganttCellNumber">,
): void {
  const key = cellKey(editor, si, ci);
  if (key === undefined) return;
  // Both helpers return the same shape, so the input below is bound in one way whether it edits
  // the fill or the number of rows.
  const { path, limits, read, write } =
    field === "fill" ? ballFill(editor, si, ci) : cellSpan(editor, key, si, ci);
  const { body, labelId } = addEditorRow(editor, section, label, "inline");
  const input = body.appendChild(createInput("number", labelId));
  limitInput(input, limits);
  bindInput(editor, input, {
    path,
    read,
    commit: (text) => {
      // Text that isn't a usable number gives undefined, and the cell then stays as it was.
      const value = numberWithin(text, limits);
      if (value !== undefined) write(value);
    },
  });
}

interface CellNumber extends Omit<InputBinding, "commit"> {
  limits: NumberLimits;
  write(value: number): void;
}

/**
 * The fill is a percentage in the field but plain text in the table. A typed 3 is stored as "3%",
 * since "3" would be three quarters, while 50 is stored as "50".
 */
function ballFill(editor: Editor, si: number, ci: number): CellNumber {
  const path = ["table", "values", si, ci];
  return {
    path,
    limits: { min: 0, max: 100, step: 1, isWhole: true },
    // Goes from a fraction to a percentage: 0.25 shows as 25.
    read: () => numberText(100 * harveyCellFraction(ganttCellText(editor.model().table, si, ci))),
    // A plain 1 to 4 counts quarters.
    write: (percent) => editor.write(path, percent >= 1 && percent <= 4 ? `${percent}%` : String(percent)),
  };
}

function cellSpan(editor: Editor, key: string, si: number, ci: number): CellNumber {
  const path = ["spec", "gantt", "cellSpans", key];
  // The upper limit depends on the table and the spec, so it is worked out at each call and left
  // out of the fixed `limits`.
  const possible = (rows: number) => {
    const { table, spec } = editor.model();
    return clamp(rows, 1, maxGanttCellSpan(table, spec.gantt ?? {}, si, ci));
  };
  return {
    path,
    limits: { min: 1, step: 1, isWhole: true },
    read: () => String(possible(editor.model().spec.gantt?.cellSpans?.[key] ?? 1)),
    // One row is the default and is stored as no key at all. With room for three rows, a typed 5
    // stores 3, and a typed 1 removes the span.
    write: (rows) => editor.write(path, possible(rows) >= 2 ? possible(rows) : undefined),
  };
}

/**
 * Uses the row's id and not its index, so the key doesn't depend on where the row stands. The
 * column is still counted by index.
 */
function cellKey(editor: Editor, si: number, ci: number): string | undefined {
  const row = editor.model().table.series[si];
  return row && pointKey(row.id, ci);
}

/**
 * Reads the document without defaults, which lets callers tell a missing setting from a drawn one.
 * Anything but a record counts as no label.
 */
function storedLabel(editor: Editor, path: ModelPath): Label | undefined {
  const label = editor.stored(path);
  return isRecord(label) ? label : undefined;
}
