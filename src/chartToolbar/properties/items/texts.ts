/*
 * Renders the chart-wide text settings and the direction of labels. The text settings go through
 * the general option control with a table of options per key, while the direction has its own
 * segmented control with turned "AB" samples. In both, undefined stands for "nothing stored", so
 * that the theme or an automatic choice applies.
 */
import { createSegmentedControl } from "../../../ui/controls/segmentedControl";
import { element } from "../../../ui/element";
import { TEXT_SIZE_OPTIONS } from "../../labelOptions";
import { renderOptionControl } from "../controls/optionControls";
import { addEditorRow, addMixedNote } from "../controls/rows";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import type { PropertyOptionSpec } from "../options/optionSpec";
import { CHART_FONTS, PROPERTY_OPTIONS } from "../options/propertyOptions";

const CHART_TEXT_OPTIONS: Readonly<Record<"family" | "size" | "color", PropertyOptionSpec>> = {
  family: {
    ...PROPERTY_OPTIONS["TextStyle.fontFamily"],
    options: [{ label: "Theme", value: undefined }, ...CHART_FONTS],
  },
  size: {
    options: [{ label: "Auto", value: undefined }, ...TEXT_SIZE_OPTIONS],
    // Gives the same text as `read` in `renderChartText`, so 12 and "12" match, and an unset size
    // becomes the empty string.
    serialize: (size) => String(size ?? ""),
  },
  color: PROPERTY_OPTIONS["TextStyle.color"],
};

/**
 * `value` is what the model stores, `sampleDegrees` the CSS turn of the sample. CSS turns
 * clockwise, so a stored 90, reading upwards, is drawn at -90deg, and 270 at 90deg.
 */
const ROTATIONS = [
  { value: 90, label: "Bottom to top", sampleDegrees: -90 },
  { value: 0, label: "Horizontal", sampleDegrees: 0 },
  { value: 270, label: "Top to bottom", sampleDegrees: 90 },
];

export function renderChartText(
  editor: Editor,
  section: HTMLElement,
  { key, label }: CompactLayoutItem<"chartText">,
): void {
  const path = ["spec", "text", key];
  // Read as text, so that a size that isn't listed is shown too.
  const read = () => editor.model().spec.text?.[key]?.toString();
  renderOptionControl(
    editor,
    section,
    CHART_TEXT_OPTIONS[key],
    { path, label, parentType: "TextStyle", property: key },
    { read },
  );
}

export function renderLabelRotation(
  editor: Editor,
  section: HTMLElement,
  { label, path, autoWhenAbsent }: CompactLayoutItem<"labelRotation">,
): void {
  const row = addEditorRow(editor, section, label, "inline");
  const choices = ROTATIONS.map(({ sampleDegrees, ...choice }) => {
    const content = element("span", "qd-rotation-sample", "AB");
    content.style.rotate = `${sampleDegrees}deg`;
    return { ...choice, content };
  });
  const control = createSegmentedControl<unknown>({
    label,
    value: undefined,
    choices,
    onSelect: (degrees) => editor.write(path, degrees),
  });
  row.body.append(control.el);
  const note = addMixedNote(editor, row, path);
  // No segment is selected while the mixed note shows, or when nothing is stored and the item is
  // `autoWhenAbsent`. Otherwise an absent value selects 0, "Horizontal".
  editor.watch(() =>
    control.set(note.hidden ? (editor.shown(path) ?? (autoWhenAbsent ? undefined : 0)) : undefined),
  );
}
