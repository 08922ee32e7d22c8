// Connects the label editor and its format chip to a chart.

import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import { valueLabelKey } from "../../chartToolbar/items/valueLabels";
import { printedNumber } from "../../chartToolbar/numberFormat/printedNumbers";
import type { LabelItemKey, LabelPart } from "../../kernel/model/chartModel";
import { resolveNumberFormat, specFormat } from "../../kernel/model/inheritedFormat";
import { labelItemPath, patchLabelItem, patchLabelItems } from "../../kernel/model/labelItems";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { countsInPercent } from "../../sheetGrid/chartTable/applyFormats";
import { inTermsOf } from "../../sheetGrid/chartTable/inTermsOf";
import { typeFigure } from "../../sheetGrid/chartTable/typeFigure";
import { typedNumber } from "../../sheetGrid/typedCells";
import type { EditorCore } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { multiEditLabelItemKeys } from "../core/selectedParts";
import { commitFocusedValueEdit } from "../data/typedValue";
import { typeGanttDay } from "../gantt/items";
import { createHider, drawnTexts, settleDrawing } from "./drawnText";
import { isFormatChipElement, LabelFormatChip } from "./labelFormatChip";
import { LABEL_EDITING_CLASS, LabelInlineEdit } from "./labelInlineEdit";
import { drawnValueLabel, labelBox, labelCellRow, resolveLabelInlineEdit } from "./labelTargets";

/**
 * Builds the editor and its chip, which need each other: the editor's callbacks show and hide the
 * chip, and the chip's controls act on the label being typed. Both live until the core's signal
 * aborts.
 */
export function createLabelEditor(
  core: EditorCore,
  hideLabelItems: (keys: readonly LabelItemKey[]) => void,
): LabelInlineEdit {
  const { selection, stage } = core;
  const hide = createHider(LABEL_EDITING_CLASS);
  // Covers the label's box as well as its text. With no label being typed the list is empty, which
  // makes the hider uncover what it hid before.
  const hideTypedLabel = () => {
    const texts = selection.typing?.kind === "label" ? drawnTexts(stage, selection.typing.id) : [];
    hide(texts.flatMap((text) => [text, labelBox(text) ?? text]));
  };
  // The order matters: annotations keep their label in their own record, and a typed date belongs
  // in its cell. What remains is stored as a template, for all labels that the selection edits
  // together.
  const commitTemplate = (id: GraphicId, template: LabelPart[] | undefined) => {
    const part = parseGraphicId(id);
    if (part?.kind === "annotation") return commitAnnotationLabelTemplate(core, part.index, template);
    if (commitDate(core, id, template)) return;
    const keys = multiEditLabelItemKeys(core.document.drawn.spec, selection, itemKeyOf(id));
    if (template?.length === 0) return hideLabelItems(keys);
    // `text` is cleared so that it can't compete with the template. An undefined template stays
    // undefined through the clone, which restores the default.
    updateSpec(core, (spec) =>
      patchLabelItems(spec, keys, () => ({ template: structuredClone(template), text: undefined })),
    );
  };

  // The callbacks refer to `editor` and `chip` before either is assigned, so they must not run
  // during construction.
  const editor: LabelInlineEdit = new LabelInlineEdit({
    resolve(id) {
      // Settling is for opening. Once the editor is open, the drawing is read as it stands.
      if (!editor.isOpen()) settleDrawing(core);
      return resolveLabelInlineEdit(core, id);
    },
    commitTemplate,
    commitValue: (id, text) => commitLabelInlineValue(core, id, text),
    deleteLabel: (id) => commitTemplate(id, []),
    onEditingChange(id) {
      // The typing state has to be set first, since `hideTypedLabel` reads it to decide what to
      // hide.
      selection.setTyping(id === null ? undefined : { id, kind: "label", cancel: () => editor.cancel() });
      hideTypedLabel();
      if (id === null) chip.hide();
    },
    onSubmitted: () => selection.clear(),
    returnFocus: () => stage.root.focus({ preventScroll: true }),
    onContentResize(id) {
      // Labels without a number, such as a plain text, have nothing to format and get no chip.
      const rect = editor.getHostRect();
      if (rect && drawnValueLabel(stage, id)?.numericValue !== undefined) chip.show(rect);
    },
    retainsFocus: isFormatChipElement,
  });
  const chip = createChip(core, editor);
  // A repaint may have put new elements in place of the hidden ones, so the class is set again.
  core.on("painted", () => {
    hideTypedLabel();
    editor.refreshTokens();
  });
  core.on("frame", () => editor.refreshTokens());
  core.signal.addEventListener("abort", () => {
    editor.dispose();
    chip.dispose();
  });
  return editor;
}

function createChip({ document, selection, stage }: EditorCore, editor: LabelInlineEdit): LabelFormatChip {
  // Looked up at each call, so the chip follows whichever label is being typed and the latest
  // drawing of it.
  const typedLabel = () => selection.typing && drawnValueLabel(stage, selection.typing.id);
  return new LabelFormatChip({
    getFormat: () => typedLabel()?.format,
    getValue: () => typedLabel()?.numericValue,
    isAmount() {
      const key = selection.typing && itemKeyOf(selection.typing.id);
      // A label without an item key, such as an annotation's, counts as an amount.
      return !key || printedNumber(document.drawn, [...labelItemPath(key), "format"]).isAmount;
    },
    setFormat(format) {
      const key = selection.typing && itemKeyOf(selection.typing.id);
      // Applied without waiting for a frame: the controls read the format back from the drawn chart.
      if (key) document.edit(({ spec }) => patchLabelItem(spec, key, { format }), { atOnce: true });
    },
    tokens: {
      applies: (kind) => editor.tokenApplies(kind),
      has: (kind) => editor.hasToken(kind),
      toggle(kind) {
        // The comparison below is by identity: another object in `drawn` means that the toggle has
        // led to a changed document.
        const before = document.drawn;
        editor.toggleToken(kind);
        // A number that was being typed is stored by now, and sorting may give this label's id to another.
        if (document.drawn !== before && before.spec.categoryOrder) editor.commit();
      },
    },
    onSubmit: () => editor.focusHost(),
  });
}

/**
 * Undefined for ids that aren't value labels; callers use that to skip the format or to fall back.
 */
function itemKeyOf(id: GraphicId): LabelItemKey | undefined {
  const part = parseGraphicId(id);
  return part?.kind === "valueLabel" ? valueLabelKey(part.family, part.seriesId, part.index) : undefined;
}

const PERCENT_SIGN = /\s*%\s*$/;

function commitAnnotationLabelTemplate(core: EditorCore, index: number, template: LabelPart[] | undefined) {
  updateSpec(core, ({ annotations }) => {
    const annotation = annotations?.[index];
    if (!annotation) return;
    // An empty template hides the label and leaves its stored template alone; an undefined one
    // removes the template. The content is spread last, so it wins over the label's earlier
    // fields.
    const content = template?.length === 0 ? { visible: false } : { template };
    annotation.label = withoutUnset({ ...annotation.label, text: undefined, ...content });
    // A label with nothing of its own left is dropped, so that a reset leaves no empty record in
    // the spec.
    if (isEmptyRecord(annotation.label)) delete annotation.label;
  });
}

/** A day typed over the date of a milestone or bar goes to its cell, or the label would be wrong. Returns whether it did. */
function commitDate(core: EditorCore, id: GraphicId, [typed, ...others]: LabelPart[] = []): boolean {
  const part = parseGraphicId(id);
  const [date, ...rest] = drawnValueLabel(core.stage, id)?.template ?? [];
  // The drawn template must be a lone start or end token. A label that shows a date beside other
  // parts is free text, and the cell stays as it is.
  if (part?.kind !== "valueLabel" || rest.length > 0 || (date?.kind !== "start" && date?.kind !== "end"))
    return false;
  // Restoring the default arrives here as an empty list, so `typed` is undefined and the caller
  // goes on with the template.
  if (typed?.kind !== "text" || others.length > 0) return false;
  return typeGanttDay(core, part, date.kind, typed.text);
}

/** A number typed onto a share is the cell's value too. A reference line moves there, and follows the data no more. */
function commitLabelInlineValue(core: EditorCore, id: GraphicId, text: string) {
  const part = parseGraphicId(id);
  if (part?.kind === "annotation") {
    const { table } = core.document.drawn;
    updateSpec(core, (spec) => {
      const annotation = spec.annotations?.[part.index];
      if (annotation?.type !== "refLine") return;
      // Where the chart counts in percent, "40 %" is read as "40", in the units that `y` already
      // has.
      const typed = countsInPercent(spec) ? text.replace(PERCENT_SIGN, "") : text;
      const format = resolveNumberFormat(specFormat(spec, "value"), table);
      // Text that gives no number leaves the line where it is.
      annotation.y = typedNumber(inTermsOf(String(annotation.y), typed, format)) ?? annotation.y;
      delete annotation.source;
    });
  }
  // Annotations end here too, since their kind isn't a value label.
  if (part?.kind !== "valueLabel") return;
  const { showsShare, format } = drawnValueLabel(core.stage, id) ?? {};
  // For a share, "25 %" becomes "25" and the label's format isn't passed on, as it describes the
  // share and not the cell's figure.
  const [typed, label] = showsShare ? [text.replace(PERCENT_SIGN, "")] : [text, format];
  const { focused } = core.selection;
  // With shapes selected, the number goes through the edit for the whole selection. The length is
  // checked because `every` is true for an empty list.
  if (focused.length > 0 && focused.every(({ context }) => context.selectionCategory === "shape")) {
    commitFocusedValueEdit(core, typed, label);
    return;
  }
  core.document.edit((draft) => {
    // The row is looked up in the draft that is about to be changed. A label without a row there
    // changes nothing.
    const row = labelCellRow(draft, part);
    if (row !== undefined) typeFigure(draft, [{ row, column: part.index }], typed, label);
  });
}
