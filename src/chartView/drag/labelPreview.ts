import { select } from "d3-selection";
import { updateLabelGroups } from "../../chart/draw/labels";
import { translation } from "../../chart/draw/svgElements";
import { setAttributes } from "../../chart/draw/transitions";
import type { GraphicId } from "../../chart/graphicId";
import type { LabelDatum } from "../../chart/labels/labelDatum";
import type { ChartViewState } from "../chartViewState";
import { labelGroup } from "./drawnParts";

/** Draws a label at another place, with its colours and its leader line there. Null shows it as it was painted. */
export function previewLabelDrag(view: ChartViewState, labelId: GraphicId, preview: LabelDatum | null) {
  const group = labelGroup(view, labelId);
  const label = preview ?? paintedLabel(view, labelId);
  if (!group || !label || !view.renderModel) return;
  setAttributes(group, { transform: translation(label) });
  updateLabelGroups(select(group), () => label, view.renderModel.ground);
}

/** The record that the last paint drew a label from. */
export function paintedLabel(view: ChartViewState, labelId: GraphicId): LabelDatum | undefined {
  const group = labelGroup(view, labelId);
  return group ? select<SVGGElement, LabelDatum | undefined>(group).datum() : undefined;
}
