/*
 * Edits lines in two ways: a row with width and dashes, and an outline choice with a colour row
 * below it. Both read the drawn style through `normalizeLineStyle`, so inherited settings show as
 * well. Removing a key brings back what the line inherits, so after such a write the code looks at
 * the drawn style again and stores an explicit "none" if the inherited one still shows. For this,
 * a write must have taken effect before the next read.
 */
import { relativeLuminance } from "../../../base/color";
import { LINE_INK } from "../../../chart/inks";
import type { LineStyle } from "../../../kernel/model/styles";
import { createSegmentedControl } from "../../../ui/controls/segmentedControl";
import { element } from "../../../ui/element";
import { swatchPreview } from "../controls/dropdown";
import { bindInput, createInput, limitInput, numberText, numberWithin } from "../controls/inputs";
import { renderOptionControl } from "../controls/optionControls";
import { addEditorRow, addMixedNote } from "../controls/rows";
import type { Editor } from "../editorContext";
import { type CompactLayoutItem, field } from "../layouts/layoutItems";
import { type DashKind, dashKind, normalizeLineStyle, outlineOptions } from "../options/lineOptions";
import { renderField } from "./fields";

const WIDTHS = { min: 0, max: 10, step: 1, isWhole: true };
const DASHES: readonly { value: DashKind; label: string; dash?: number[] }[] = [
  { value: "solid", label: "Solid" },
  { value: "dashed", label: "Dashed", dash: [6, 4] },
  { value: "dotted", label: "Dotted", dash: [1, 3] },
];
/** A brighter line can't be seen on its button. */
const MAX_PREVIEW_LUMINANCE = 0.6;

export function renderLineStyle(
  editor: Editor,
  section: HTMLElement,
  item: CompactLayoutItem<"lineStyle">,
): void {
  const { path, label, defaultWidth = 0, defaultColor = LINE_INK } = item;
  // Defaults come first and the drawn style is laid over them, so a line that isn't set still has
  // a width and a colour to work with.
  const current = () => ({
    width: defaultWidth,
    color: defaultColor,
    ...normalizeLineStyle(editor.shown(path)),
  });
  // Stores width, colour and dashes together, so changing one keeps the other two. If a point is
  // made solid while its series has [6, 4], the record has no dashes but the drawn line still
  // does, and an empty list is then stored to override them.
  const write = (width: number, dash: LineStyle["dash"]) => {
    editor.write(path, { width, color: current().color, ...(dash && { dash }) });
    // Without dashes of its own, a line may have those of its series or its kind.
    if (!dash && current().dash) editor.write(dashPath, []);
  };
  const [widthPath, dashPath] = [
    [...path, "width"],
    [...path, "dash"],
  ];

  const row = addEditorRow(editor, section, label, "block");
  const input = createInput("number", row.labelId, "qd-line-width-input");
  limitInput(input, WIDTHS);
  bindInput(editor, input, {
    path: widthPath,
    read: () => numberText(current().width),
    commit: (text) => {
      // Text that isn't a usable width counts as 0, which means no line. How that is stored
      // depends on the item: a record of width 0, null, or no key at all.
      const width = numberWithin(text, WIDTHS) ?? 0;
      if (width > 0) write(width, current().dash);
      else if (item.borderNone) editor.write(path, { width: 0 });
      else editor.write(path, item.nullIsNone ? null : undefined);
    },
  });
  // The field is too narrow for the word, which stands above it.
  editor.watch(() => input.removeAttribute("placeholder"));

  const choices = DASHES.map((choice) => ({
    ...choice,
    content: swatchPreview({ type: "line", color: defaultColor, width: 2, dash: choice.dash }),
  }));
  const dashes = createSegmentedControl<DashKind | undefined>({
    label,
    value: undefined,
    choices,
    // A line of width 0 would show no dashes, so picking a kind raises it to 1; a width of 3 stays
    // 3. Solid has no `dash`, which leads `write` to its check for inherited dashes.
    onSelect: (kind) => write(Math.max(1, current().width), DASHES.find(({ value }) => value === kind)?.dash),
  });
  row.body.append(element("div", "qd-line-row", input, dashes.el));
  addMixedNote(editor, row, widthPath, dashPath);
  editor.watch(() => {
    const { color, dash } = current();
    // When the dashes differ between the selected parts, no button is marked.
    dashes.set(editor.isMixed(dashPath) ? undefined : dashKind(dash));
    // Affects the buttons alone, not the line in the chart. White has a luminance of 1 and is
    // replaced by the muted text colour, while black, at 0, is shown as it is.
    const visible = relativeLuminance(color) > MAX_PREVIEW_LUMINANCE ? "var(--pv-muted-foreground)" : color;
    for (const { content } of choices) content.style.setProperty("--line-color", visible);
  });
}

export function renderOutline(
  editor: Editor,
  section: HTMLElement,
  { path }: CompactLayoutItem<"outline">,
): void {
  const hasOutline = () => (normalizeLineStyle(editor.shown(path))?.width ?? 0) > 0;
  const change = (outline: unknown) => {
    editor.write(path, outline);
    // Without an outline of its own, a point has that of its series.
    if (outline === undefined && hasOutline()) editor.write(path, { width: 0 });
  };
  // No `read` is passed, so the row shows the drawn value at the path.
  renderOptionControl(editor, section, outlineOptions(), { path, parentType: "LineStyle" }, { change });
  renderField(editor, section, field("Outline color", [...path, "color"]));
  // Must follow `renderField` directly, since it takes the last row of the section to be the
  // colour row.
  const colorRow = section.lastElementChild;
  // The colour row stays in place and is hidden while the outline has no width, so it can return
  // without being drawn anew.
  editor.watch(() => colorRow?.toggleAttribute("hidden", !hasOutline()));
}
