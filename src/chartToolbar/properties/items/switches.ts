/*
 * Renders the on/off rows of the panel, each by handing `addSwitchRow` a `checked` function that
 * reads the current state and an `onToggle` that writes the new one. No state is held here, so
 * undo or an edit made elsewhere shows as soon as `checked` is asked again. They differ in what
 * counts as on and in what is stored for off.
 */
import { legendGroups, putLegendGroup } from "../../../kernel/model/legendGroups";
import { withoutUnset } from "../../../kernel/model/specOverrides";
import { element } from "../../../ui/element";
import { pickCustomColor } from "../controls/colorField";
import { addSwitchRow } from "../controls/rows";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { serializeColorChoice } from "../options/propertyOptions";

export function renderEnumToggle(
  editor: Editor,
  section: HTMLElement,
  { label, path, on, off }: CompactLayoutItem<"enumToggle">,
): void {
  addSwitchRow(editor, section, {
    label,
    path,
    // Whatever isn't `off` counts as on: with `off: false`, an undefined value shows a checked
    // switch.
    checked: () => editor.shown(path) !== off,
    onToggle: (isOn) => editor.write(path, isOn ? on : off),
  });
}

export function renderFillToggle(
  editor: Editor,
  section: HTMLElement,
  { label, path }: CompactLayoutItem<"fillToggle">,
): void {
  addSwitchRow(editor, section, {
    label,
    path,
    // A stored `false` wins over the host, since `??` passes on only null and undefined. With
    // neither source the switch is off.
    checked: () => (editor.shown(path) ?? editor.host.resolveLabelFill?.(path)) === true,
    onToggle: (isOn) => editor.write(path, isOn),
  });
}

export function renderColorToggle(
  editor: Editor,
  section: HTMLElement,
  { label, visible, color }: CompactLayoutItem<"colorToggle">,
): void {
  const checked = () => editor.shown(visible) === true;
  const currentColor = () => serializeColorChoice(editor.shown(color));
  const { body, toggle } = addSwitchRow(editor, section, {
    label,
    path: visible,
    checked,
    onToggle: (isOn) => editor.write(visible, isOn),
  });
  const swatch = element("button", "qd-ct-swatch");
  swatch.type = "button";
  swatch.title = "Colour";
  swatch.addEventListener("click", () =>
    pickCustomColor(editor, {
      anchor: swatch,
      initialColor: currentColor(),
      onConfirm: (picked) => editor.write(color, picked),
    }),
  );
  body.append(element("div", "qd-editor-colortoggle", swatch, toggle));
  editor.watch(() => {
    swatch.hidden = !checked();
    // `||` rather than `??`, so that an empty colour string gets the border colour too.
    swatch.style.setProperty("--swatch-color", currentColor() || "var(--pv-border-strong)");
  });
}

export function renderLegendVertical(
  editor: Editor,
  section: HTMLElement,
  { label, groupId }: CompactLayoutItem<"legendVertical">,
): void {
  const findGroup = () => legendGroups(editor.model().spec).find(({ id }) => id === groupId);
  addSwitchRow(editor, section, {
    label,
    path: ["spec", "legend", "groups"],
    checked: () => findGroup()?.layout === "column",
    onToggle: (isOn) => {
      const group = findGroup();
      // The group is looked up again at the time of the click; if it is gone, nothing is written.
      if (!group) return;
      // `putLegendGroup` works on a shallow copy of the spec, from which only `legend` is then
      // written, as one edit. Off is stored as no layout instead of a second value.
      const spec = { ...editor.model().spec };
      putLegendGroup(spec, withoutUnset({ ...group, layout: isOn ? "column" : undefined }));
      editor.write(["spec", "legend"], spec.legend);
    },
  });
}
