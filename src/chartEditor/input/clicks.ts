import { RESTORE_KEY_ATTRIBUTE } from "../../chart/draw/ghostLabels";
import { patchLabelItem } from "../../kernel/model/labelItems";
import { updateSpec } from "../core/edits";
import { openDataAt } from "../data/chartData";
import type { Editor } from "../editor";
import { openAgendaItemMenu } from "./agenda";
import { insertGanttBarAtPointer, openTimelineMenu, toggleGanttCheckboxOnClick } from "./gantt";
import type { PointerInput, Rule } from "./rules";
import {
  forgetContextClick,
  keepOnlySelected,
  openProperties,
  releaseWholeGroup,
  selectAutoConnector,
  selectClicked,
  selectLegend,
  selectRange,
  selectSeries,
  toggleSelected,
} from "./selectionClicks";
import { beginLabelTextEditAt, typeIntoCaption, typeIntoSelectedCaption, typeOverLabel } from "./typing";

/** Rules for clicks on the chart, with or without a part under them; not for the click that ends a drag. */
export const CLICK_RULES: readonly Rule<PointerInput>[] = [
  forgetContextClick,
  pinGhostLabel,
  toggleGanttCheckboxOnClick,
  placeAnnotation,
  clearOnEmptyChart,
  selectAutoConnector,
  selectLegend,
  toggleSelected,
  selectRange,
  beginLabelTextEditAt,
  typeIntoSelectedCaption,
  selectSeries,
  keepOnlySelected,
  releaseWholeGroup,
  selectClicked,
];

/** A double-click that a rule takes is consumed. */
export const DOUBLE_CLICK_RULES: readonly Rule<PointerInput>[] = [
  typeIntoCaption,
  typeOverLabel,
  insertGanttBarAtPointer,
  openDatasheet,
];

/** The browser's own menu never opens over the chart. */
export const CONTEXT_MENU_RULES: readonly Rule<PointerInput>[] = [
  openTimelineMenu,
  openAgendaItemMenu,
  openProperties,
];

/** A label with an offset of its own is drawn however crowded its place is. */
function pinGhostLabel({ core }: Editor, { target }: PointerInput): boolean {
  const key = target.closest(`[${RESTORE_KEY_ATTRIBUTE}]`)?.getAttribute(RESTORE_KEY_ATTRIBUTE);
  if (!key) return false;
  updateSpec(core, (spec) => patchLabelItem(spec, key, { offset: { dxPx: 0, dyPx: 0 } }));
  return true;
}

function placeAnnotation({ placement }: Editor, { event, hit }: PointerInput): boolean {
  return placement.handleClick({ event, context: hit?.context });
}

function clearOnEmptyChart({ core: { selection, stage } }: Editor, { event, hit }: PointerInput): boolean {
  if (hit || event.metaKey || event.ctrlKey) return false;
  stage.setPlotFrameDismissed(!stage.isInPlot(event));
  selection.clear();
  return true;
}

/**
 * Opens at the cell of the clicked bar, point or slice. It also handles clicks on the empty chart, so it is the last
 * rule.
 */
function openDatasheet({ core, sheet }: Editor, { hit }: PointerInput): boolean {
  const { selectionCategory, seriesIndex = -1, categoryIndex } = hit?.context ?? {};
  const series = selectionCategory === "shape" && core.document.drawn.table.series[seriesIndex];
  if (!sheet || (hit && !series)) return false;
  if (series) openDataAt(core, sheet, series.id, categoryIndex);
  else sheet.open();
  return true;
}
