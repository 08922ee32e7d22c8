// The frame of a row: a label, and the body with its controls.
import type { ModelPath } from "../../../chartView/chartViewState";
import { createToggleSwitch, type ToggleSwitchOptions } from "../../../ui/controls/toggleSwitch";
import { element } from "../../../ui/element";
import { isElement } from "../../../ui/focus/focus";
import type { Editor } from "../editorContext";

/** Stands for a value in which the selected parts differ. */
export const VARIOUS = "Various";

export interface EditorRow {
  readonly row: HTMLElement;
  readonly body: HTMLElement;
  readonly label: HTMLLabelElement;
  readonly labelId: string;
}

/** "inline": controls on the label's line. "block": under it, at full width. */
export type RowLayout = "inline" | "block" | "dropdown";

const CONTROLS = "input, textarea, select, button";

export function addEditorRow(
  editor: Editor,
  container: HTMLElement,
  labelText: string,
  layout: RowLayout,
): EditorRow {
  const label = element("label", labelText ? "" : "qd-visually-hidden", labelText);
  label.id = editor.nextLabelId();
  const body = element("div", "qd-editor-body");
  const row = element("div", "qd-editor-row qd-interactive", label, body);
  row.classList.toggle("qd-editor-row--nolabel", !labelText);
  if (layout === "inline") body.classList.add("qd-editor-input--inline");
  else row.classList.add(`qd-editor-row--${layout}`);

  row.addEventListener("pointerenter", () => row.classList.add("qd-interactive--hover"));
  row.addEventListener("pointerleave", () => row.classList.remove("qd-interactive--hover"));
  row.addEventListener("click", (event) => {
    event.stopPropagation();
    // The path is as it was at the press; a control may have redrawn what was pressed since.
    if (event.composedPath().some((node) => isElement(node) && node.matches(CONTROLS))) return;
    [...row.querySelectorAll<HTMLElement>(CONTROLS)].find((control) => control.checkVisibility())?.focus();
  });
  container.append(row);
  return { row, body, label, labelId: label.id };
}

/** For controls that can't show by themselves that the selected parts differ. */
export function addMixedNote(editor: Editor, { label }: EditorRow, ...paths: ModelPath[]): HTMLElement {
  const note = element("span", "qd-editor-mixed", VARIOUS);
  label.after(note);
  editor.watch(() => {
    note.hidden = !paths.some((path) => editor.isMixed(path));
  });
  return note;
}

export interface SwitchRowOptions extends Omit<ToggleSwitchOptions, "doc"> {
  /** The path at which the selected parts may differ. */
  path: ModelPath;
}

export function addSwitchRow(editor: Editor, container: HTMLElement, options: SwitchRowOptions) {
  const row = addEditorRow(editor, container, options.label, "inline");
  const toggle = createToggleSwitch(options);
  row.body.append(toggle.el);
  addMixedNote(editor, row, options.path);
  editor.watch(toggle.sync);
  return { ...row, toggle: toggle.el };
}
