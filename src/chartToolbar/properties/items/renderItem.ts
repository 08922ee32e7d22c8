/*
 * Draws a layout item by looking up its `kind` in a table of render functions and passing on the
 * editor, the section and the item. Layout code can thus describe rows as plain data, without
 * knowing how they are drawn.
 */
import type { Editor } from "../editorContext";
import type { CompactLayoutItem, ItemKind } from "../layouts/layoutItems";
import { renderAction, renderDate, renderField, renderRange, renderSlider } from "./fields";
import {
  renderGanttCaption,
  renderGanttCellKind,
  renderGanttCellNumber,
  renderGanttLabelToggle,
  renderGanttScaleToggle,
  renderLabelDateField,
} from "./ganttItems";
import { renderLabelContent } from "./labelContent";
import { renderLineStyle, renderOutline } from "./lines";
import { renderLabelFormat, renderNumberFormat } from "./numberFormats";
import { renderColorToggle, renderEnumToggle, renderFillToggle, renderLegendVertical } from "./switches";
import { renderChartText, renderLabelRotation } from "./texts";

/**
 * Mapped over `ItemKind`, so a new kind without a renderer is a compile error, and each renderer
 * gets the item shape of its own kind.
 */
type ItemRenderers = {
  [Kind in ItemKind]: (editor: Editor, section: HTMLElement, item: CompactLayoutItem<Kind>) => void;
};

const RENDERERS: ItemRenderers = {
  field: renderField,
  setValue: renderAction,
  range: renderRange,
  slider: renderSlider,
  date: renderDate,
  enumToggle: renderEnumToggle,
  fillToggle: renderFillToggle,
  colorToggle: renderColorToggle,
  legendVertical: renderLegendVertical,
  lineStyle: renderLineStyle,
  outline: renderOutline,
  chartText: renderChartText,
  labelRotation: renderLabelRotation,
  labelContent: renderLabelContent,
  labelDateField: renderLabelDateField,
  numberFormat: renderNumberFormat,
  labelFormat: renderLabelFormat,
  ganttCaption: renderGanttCaption,
  ganttLabelToggle: renderGanttLabelToggle,
  ganttScaleToggle: renderGanttScaleToggle,
  ganttCellKind: renderGanttCellKind,
  ganttCellNumber: renderGanttCellNumber,
};

/** Appends the rows of one item of a layout. */
export function renderItem<Kind extends ItemKind>(
  editor: Editor,
  section: HTMLElement,
  item: CompactLayoutItem<Kind>,
): void {
  // There is no fallback: the shared `Kind` parameter is what guarantees that the entry exists and
  // accepts this item.
  RENDERERS[item.kind](editor, section, item);
}
