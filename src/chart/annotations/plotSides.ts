/*
 * Measures the room that the value axes take up at both ends of the category axis, so that labels
 * past a line's end can start beyond them.
 */
import { isHorizontalSpec } from "../../kernel/model/chartModel";
import { valueAxisBandHeight, valueAxisBandPx } from "../layout/axisBands";
import { axisLabelsVisible, drawnAxisSpec, type ValueAxisName } from "../layout/axisParts";
import { axisTitleBand } from "../layout/axisTitles";
import type { RenderModel } from "../layout/renderModel";

/** Width of the value axes before and behind the plot, along the category axis, in px. */
export function axisBandsBesidePlot(model: RenderModel): Record<"left" | "right", number> {
  if (!isHorizontalSpec(model.spec)) {
    return { left: valueAxisBandPx(model, "y"), right: valueAxisBandPx(model, "y2") };
  }
  const bandHeight = (name: ValueAxisName) => {
    const titlePx = axisTitleBand(model, name);
    const hasLabels = axisLabelsVisible(drawnAxisSpec(model, name));
    return hasLabels || titlePx > 0 ? valueAxisBandHeight(model, name) + titlePx : 0;
  };
  // The category axis runs down here, so "left" means the top edge, where y2 lies, and "right" the
  // bottom one.
  return { left: bandHeight("y2"), right: bandHeight("y") };
}
