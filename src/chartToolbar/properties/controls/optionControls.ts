// A property with choices becomes a switch, a field of swatches or a dropdown.
import { attachActionTip } from "../../../ui/controls/actionTip";
import { shortcutHint } from "../../shortcuts/match";
import type { Editor, Field } from "../editorContext";
import {
  currentChoiceIndex,
  type OptionContext,
  optionChoices,
  optionValue,
  type PropertyOptionSpec,
} from "../options/optionSpec";
import { rowLabel } from "../propertyLabels";
import { renderColorField } from "./colorField";
import { createDropdown } from "./dropdown";
import { addEditorRow, addSwitchRow, VARIOUS } from "./rows";

/** For a row whose choices aren't the stored values themselves. */
export interface OptionAccess {
  read?: () => unknown;
  change?: (value: unknown) => void;
}

/**
 * Picks the control once, when the row is drawn; later changes of the model update what it shows
 * but not its kind. An entry marked "toggle" is a switch whatever its choices are. Otherwise one
 * choice with the colour picker action is enough for a colour field, and the rest become
 * dropdowns.
 */
export function renderOptionControl(
  editor: Editor,
  container: HTMLElement,
  entry: PropertyOptionSpec,
  field: Field,
  access: OptionAccess = {},
): void {
  const { path, parentType, property } = field;
  // The property's own label is kept apart from the one shown, since the colour field takes both.
  const ownLabel = entry.label ?? rowLabel(parentType, property);
  const control: OptionControl = {
    entry,
    field,
    label: field.label ?? ownLabel,
    // A function rather than a value, so that choices and written values are worked out from the
    // model as it is at that moment.
    context: () => ({ path, parentType, property, root: editor.model(), getValue: editor.shown }),
    read: access.read ?? (() => editor.shown(path)),
    change: access.change ?? ((value) => editor.write(path, value)),
  };
  const context = control.context();
  if (entry.control === "toggle") renderOptionToggle(editor, container, control);
  else if (optionChoices(entry, context).some(({ action }) => action === "color-picker")) {
    // The colour field gets neither `read` nor `change`, so an `access` given by the caller has no
    // part in it.
    renderColorField(editor, container, { ...field, label: control.label, ownLabel, entry, context });
  } else renderDropdown(editor, container, control);
}

interface OptionControl extends Required<OptionAccess> {
  entry: PropertyOptionSpec;
  field: Field;
  label: string;
  context: () => OptionContext;
}

function renderOptionToggle(
  editor: Editor,
  container: HTMLElement,
  { entry, field, label, context, read, change }: OptionControl,
): void {
  // The order of the choices matters: the first is on, the second is off.
  const [on, off] = optionChoices(entry, context());
  // With a shortcut, the switch carries the tip with the key caps in place of a title.
  const keyCaps = shortcutHint(entry.shortcutTarget);
  const { toggle } = addSwitchRow(editor, container, {
    path: field.path,
    label,
    // The list holds just the on choice, so index 0 means on, and a value that matches neither
    // choice shows as off.
    checked: () => currentChoiceIndex(entry, [on], read(), context()) === 0,
    title: keyCaps ? undefined : (isOn) => (isOn ? on : off).label,
    onToggle: (isOn) => change(optionValue(isOn ? on : off, context())),
  });
  if (keyCaps) attachActionTip(toggle, label, [keyCaps]);
}

function renderDropdown(
  editor: Editor,
  container: HTMLElement,
  { entry, field, label, context, read, change }: OptionControl,
): void {
  const { body, labelId } = addEditorRow(editor, container, label, "dropdown");
  const dropdown = createDropdown({
    labelId,
    signal: editor.signal,
    onPick: (choice) => change(optionValue(choice, context())),
  });
  body.classList.add("qd-dropdown");
  body.append(dropdown.el);
  editor.watch(() => {
    const now = context();
    const choices = optionChoices(entry, now);
    const value = read();
    const isMixed = editor.isMixed(field.path);
    // Stands in when no choice matches: a non-empty string shows its description or itself, and
    // anything else shows the first choice.
    const unlisted =
      typeof value === "string" && value !== ""
        ? { label: entry.describe?.(value) ?? value, value }
        : choices[0];
    const current = choices[currentChoiceIndex(entry, choices, value, now)] ?? unlisted;
    // While the parts differ, the button reads "Various" but still carries the value that was
    // read.
    dropdown.show(choices, isMixed ? { label: VARIOUS, value } : current);
    dropdown.el.classList.toggle("is-mixed", isMixed);
  });
}
