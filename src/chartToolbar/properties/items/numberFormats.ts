import { isRecord } from "../../../base/fieldsOf";
import type { ModelPath } from "../../../chartView/chartViewState";
import type { FormatValue, NumberFormat } from "../../../kernel/model/chartModel";
import { formatNumber, isPercentFormat, resolveNumberFormat } from "../../../kernel/model/numberFormat";
import { element } from "../../../ui/element";
import { formatButton } from "../../numberFormat/formatButton";
import { FormatControls } from "../../numberFormat/formatControls";
import { formatPreviewSample } from "../../numberFormat/formatSteps";
import { addEditorRow, addMixedNote } from "../controls/rows";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { renderLabelContent, shownTemplate } from "./labelContent";
import { annotationPreviewText, defaultLabelFormat, labelSampleValue } from "./labelNumbers";

export function renderNumberFormat(
  editor: Editor,
  section: HTMLElement,
  { path, label }: CompactLayoutItem<"numberFormat">,
): void {
  const preview = element("div", "qd-numberformat-preview");
  addFormatRow(editor, section, path, label, preview).controls.setActive(true);
  editor.watch(() => {
    const format = printedFormat(editor, path);
    const sample = formatNumber(formatPreviewSample(isPercentFormat(format)), format, { forceZero: true });
    preview.textContent = `Preview: ${annotationPreviewText(editor.model(), path, sample)}`;
  });
}

export function renderLabelFormat(
  editor: Editor,
  section: HTMLElement,
  { format: path, template }: CompactLayoutItem<"labelFormat">,
): void {
  const followsSheet = () => shownFormat(editor, path) === "sheet";
  const toggleSheet = () =>
    editor.write(path, followsSheet() ? (printedFormat(editor, path) ?? {}) : "sheet");
  const sheetButton = formatButton("pv-fmt-btn", toggleSheet, "Datasheet format");
  const { row, controls } = addFormatRow(editor, section, path, "Number format", sheetButton);
  row.hidden = true;
  editor.watch(() => {
    sheetButton.classList.toggle("is-active", followsSheet());
    sheetButton.ariaPressed = String(followsSheet());
    const showsNumber =
      shownTemplate(editor, template)?.some(({ kind }) => kind === "value" || kind === "percent") ?? true;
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
  const axis = (["x", "y", "y2"] as const).find((name) => path[1] === "axes" && path[2] === name);
  const controls = new FormatControls({
    getFormat: () => printedFormat(editor, path),
    setFormat: (format) => editor.write(path, format),
    getValue: () => labelSampleValue(editor.model(), path),
    shownDecimals: () => axis && editor.host.drawnAxisDecimals?.(axis),
    beginStep: editor.host.beginStep,
  });
  row.body.append(element("div", "qd-numberformat2", controls.numberRow, companion));
  addMixedNote(editor, row, path);
  editor.watch(() => controls.sync());
  // The row stays in sight while its popup fades.
  editor.signal.addEventListener("abort", () => controls.release());
  return { row: row.row, controls };
}

function shownFormat(editor: Editor, path: ModelPath): FormatValue | undefined {
  const format = editor.shown(path);
  return format === "sheet" || isRecord(format) ? format : defaultLabelFormat(editor.model(), path);
}

function printedFormat(editor: Editor, path: ModelPath): NumberFormat | undefined {
  return resolveNumberFormat(shownFormat(editor, path), editor.model().table);
}
