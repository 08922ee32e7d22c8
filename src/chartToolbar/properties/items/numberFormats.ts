/*
 * Builds the number format rows of the properties panel, one kind with a text preview beside the
 * controls and one with a button for following the datasheet. Both go through `addFormatRow`,
 * which wires a `FormatControls` to a model path: reads come from `printedNumber`, edits leave
 * through `editor.changeFormat`. The getters read `editor.model()` on each call and keep no copy,
 * and the `editor.watch` callbacks bring the DOM in line with the model.
 */
import type { ModelPath } from "../../../chartView/chartViewState";
import { formatNumber, isPercentFormat } from "../../../kernel/model/numberFormat";
import { element } from "../../../ui/element";
import { formatButton } from "../../numberFormat/formatButton";
import { FormatControls } from "../../numberFormat/formatControls";
import { formatPreviewSample } from "../../numberFormat/formatSteps";
import {
  annotationDecimals,
  annotationPreviewText,
  labelSampleValue,
  printedNumber,
} from "../../numberFormat/printedNumbers";
import { addEditorRow, addMixedNote } from "../controls/rows";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { renderLabelContent, shownTemplate } from "./labelContent";

export function renderNumberFormat(
  editor: Editor,
  section: HTMLElement,
  { path, label }: CompactLayoutItem<"numberFormat">,
): void {
  const preview = element("div", "qd-numberformat-preview");
  addFormatRow(editor, section, path, label, preview).controls.setActive(true);
  editor.watch(() => {
    const { format } = printedNumber(editor.model(), path);
    const sample = formatNumber(formatPreviewSample(isPercentFormat(format)), format, { forceZero: true });
    preview.textContent = `Preview: ${annotationPreviewText(editor.model(), path, sample)}`;
  });
}

export function renderLabelFormat(
  editor: Editor,
  section: HTMLElement,
  { format: path, template }: CompactLayoutItem<"labelFormat">,
): void {
  const number = () => printedNumber(editor.model(), path);
  const followsSheet = () => number().ref === "sheet";
  // Leaving the sheet stores the format that is printed at that moment, so the number goes on from
  // the same look.
  const toggleSheet = () => editor.write(path, followsSheet() ? number().format : "sheet");
  const sheetButton = formatButton("pv-fmt-btn", toggleSheet, "Datasheet format");
  const { row, controls } = addFormatRow(editor, section, path, "Number format", sheetButton);
  // Hidden from the start to match controls that aren't active yet. If the first run of the
  // watcher finds a number, `true === true` activates them; if not, nothing is called.
  row.hidden = true;
  editor.watch(() => {
    sheetButton.classList.toggle("is-active", followsSheet());
    sheetButton.ariaPressed = String(followsSheet());
    // Without a template the label counts as showing a number, while an empty template shows none
    // and hides the row.
    const showsNumber =
      shownTemplate(editor, template)?.some(({ kind }) => kind === "value" || kind === "percent") ?? true;
    // Compares with the old `row.hidden`, so it has to run before the assignment below;
    // `setActive` is then called only when visibility flips.
    if (row.hidden === showsNumber) controls.setActive(showsNumber);
    row.hidden = !showsNumber;
  });
  renderLabelContent(editor, section, { path: template });
}

function addFormatRow(
  editor: Editor,
  section: HTMLElement,
  path: ModelPath,
  label: string,
  companion: HTMLElement,
) {
  const row = addEditorRow(editor, section, label, "block");
  // Stays undefined for paths outside `spec.axes`, whose decimals then come from the annotation.
  const axis = (["x", "y", "y2"] as const).find((name) => path[1] === "axes" && path[2] === name);
  const controls = new FormatControls({
    getFormat: () => printedNumber(editor.model(), path).format,
    setFormat: (_, change) => editor.changeFormat(path, change),
    isAmount: () => printedNumber(editor.model(), path).isAmount,
    getValue: () => labelSampleValue(editor.model(), path),
    shownDecimals: () =>
      axis ? editor.host.drawnAxisDecimals?.(axis) : annotationDecimals(editor.model(), path),
    beginStep: editor.host.beginStep,
  });
  row.body.append(element("div", "qd-numberformat2", controls.numberRow, companion));
  addMixedNote(editor, row, path);
  editor.watch(() => controls.sync());
  // The row stays in sight while its popup fades.
  editor.signal.addEventListener("abort", () => controls.release());
  return { row: row.row, controls };
}
