/*
 * Drags the name of a series between its slots in the chart and the legends. The start gathers the
 * slots, the legend groups and a dock, and there is no drag if one of them is missing. Each move
 * settles on a landing in a fixed order: a legend under the pointer, then a slot within reach, or
 * else a new legend that the dock previews. The drop relies on the latest landing alone, and
 * commits it unless the name would stay where it was.
 */
import {
  containsPoint,
  deltaBetween,
  distanceBetween,
  growRect,
  movedBy,
  type Point,
  type Rect,
} from "../../base/rect";
import { graphicId } from "../../chart/graphicId";
import { legendMeasures } from "../../chart/layout/legendBlock";
import type { RenderModel } from "../../chart/layout/renderModel";
import { legendFontSize } from "../../chart/layout/sideSeriesLabels";
import { partSelector } from "../../chartView/drag/drawnParts";
import { type LegendGroupBox, legendDragInfo } from "../../chartView/drag/legendBoxes";
import {
  placeSeriesLabel,
  type SeriesLabelSlot,
  seriesLabelDragInfo,
} from "../../chartView/drag/seriesLabelSlots";
import { applyDragTranslate } from "../../chartView/drag/translate";
import { renderAnchorDots } from "../../chartView/overlay/anchorDots";
import { editorOverlayGroup } from "../../chartView/overlay/overlayGroup";
import { drawHoverRing } from "../../chartView/overlay/rings";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { nextLegendGroupId, putLegendGroup } from "../../kernel/model/legendGroups";
import { roundTo } from "../../kernel/model/numberFormat";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import type { Drag } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import type { Editor } from "../editor";
import { type LegendLanding, openLegendDock } from "./legendLanding";
import { nearestBox } from "./nearestSlot";
import { showSlots } from "./slotDrag";

/** Around a legend, the pointer still counts as on it. */
const LEGEND_REACH_PX = 10;
/**
 * If the nearest slot is farther from the pointer than this, the name starts a new legend instead.
 */
const SLOT_REACH_PX = 70;

/** The label is dropped in a legend, beside the plot, or else in a new legend of its own. */
interface Landing extends LegendLanding {
  group?: LegendGroupBox;
  slot?: SeriesLabelSlot;
}

/** Moves the name of a series, whether it stands beside the plot or in a legend. */
export function beginSeriesLabelDrag(editor: Editor, seriesId: string, from: Point): Drag | undefined {
  const { core } = editor;
  const { chart } = core.stage;
  const { view } = chart;
  const info = seriesLabelDragInfo(view, seriesId);
  const groups = legendDragInfo(view)?.groups;
  const dock = openLegendDock(editor);
  if (!info || !groups || !dock) return undefined;
  const { current, targets } = info;
  const isInLegend = current === "legend";
  const id = isInLegend ? graphicId.legendEntry(seriesId) : graphicId.seriesLabel(seriesId);
  const [drawn] = chart.localRectsForId(id);
  if (!drawn || !view.renderModel) return undefined;
  // The box is what the dock previews as a legend entry, so a name that stands outside a legend
  // first gets the room for its swatch.
  const box = isInLegend ? drawn : withSwatch(drawn, view.renderModel);
  const selector = isInLegend
    ? `.pv-legend-group .pv-legend-attached-item[data-pv-series="${CSS.escape(seriesId)}"]`
    : partSelector("g", id);
  // The selection takes its own hover ring away on every move.
  const ringLayer = editorOverlayGroup(view.layers.focus, "pv-legend-target");
  let landing: Landing = {};

  const clear = () => {
    applyDragTranslate(view, selector, 0, 0);
    renderAnchorDots(view, null);
    drawHoverRing(ringLayer, []);
    dock.hide();
  };
  return {
    move(to) {
      const delta = deltaBetween(from, to);
      // A legend wins over the slots, which are looked at only if no group is under the pointer.
      // Group and slot are therefore never set together.
      const group = groups.find((each) => containsPoint(growRect(each.box, LEGEND_REACH_PX), to));
      const nearest = group ? undefined : nearestBox(targets, to);
      // The nearest slot is chosen by the centre of its box, but the reach is measured to the
      // slot's own point.
      const slot = nearest && distanceBetween(nearest, to) <= SLOT_REACH_PX ? nearest : undefined;
      if (group || slot) dock.hide();
      // The landing is replaced as a whole on each move, so a dock or floating place from an
      // earlier move can't linger until the drop.
      landing = group || slot ? { group, slot } : dock.show(movedBy(box, delta));
      applyDragTranslate(view, selector, delta.x, delta.y);
      showSlots(view, targets, slot);
      drawHoverRing(ringLayer, group ? [{ rect: group.box, textBox: true }] : []);
    },
    drop() {
      clear();
      const { group, slot } = landing;
      // Nothing is written if the legend already lists the series or the slot is the one that the
      // name came from.
      const stays = group ? group.seriesIds.includes(seriesId) : slot?.position === current;
      if (!stays) commitDragDrop(core, (spec) => moveSeriesLabel(spec, seriesId, landing));
    },
    cancel: clear,
  };
}

/** The room that a name takes as the entry of a legend. */
function withSwatch(name: Rect, model: RenderModel): Rect {
  // The box grows to the left and keeps its right edge. With a swatch of 10 and a gap of 4, a name
  // at x 100 that is 40 wide becomes a box at x 86 that is 54 wide.
  const { swatchWidth, swatchGap } = legendMeasures(legendFontSize(model));
  return { ...name, x: name.x - swatchWidth - swatchGap, width: name.width + swatchWidth + swatchGap };
}

function moveSeriesLabel(spec: ChartSpec, seriesId: string, { group, slot, dock, detached }: Landing) {
  if (slot) placeSeriesLabel(spec, seriesId, slot);
  else if (group) setSeriesLabelPlace(spec, [seriesId], "legend", group.id);
  else if (dock || detached) {
    // One id serves both calls. The series refers to it first, so the new group has its series as
    // soon as it is added.
    const id = nextLegendGroupId(spec);
    setSeriesLabelPlace(spec, [seriesId], "legend", id);
    putLegendGroup(
      spec,
      dock ? { id, position: dock.position, along: roundTo(dock.along, 3) } : { id, detached },
    );
  }
}
