import { isHorizontalSpec } from "../../kernel/model/chartModel";
import { valueAxisBandHeight, valueAxisBandPx } from "../layout/axisBands";
import { axisLabelsVisible, drawnAxisSpec, type ValueAxisName } from "../layout/axisParts";
import type { RenderModel } from "../layout/renderModel";

/** Width of the value axes before and behind the plot, along the category axis, in px. */
export function axisBandsBesidePlot(model: RenderModel): Record<"left" | "right", number> {
  if (!isHorizontalSpec(model.spec)) {
    return { left: valueAxisBandPx(model, "y"), right: valueAxisBandPx(model, "y2") };
  }
  const bandHeight = (name: ValueAxisName) =>
    axisLabelsVisible(drawnAxisSpec(model, name)) ? valueAxisBandHeight(model, name) : 0;
  return { left: bandHeight("y2"), right: bandHeight("y") };
}
