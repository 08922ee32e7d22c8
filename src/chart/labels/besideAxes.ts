import { valueAxisBandPx } from "../layout/axisBands";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { LabelDatum } from "./labelDatum";
import { labelRect, tightBox } from "./labelGeometry";

/** Moves a label that is wider than its column off the figures of a value axis beside the plot. */
export function keepOffValueAxes(label: LabelDatum, model: RenderModel, scales: ChartScales): LabelDatum {
  if (isHorizontalChart(scales)) return label;
  const { x, width } = tightBox(labelRect(label), label.style?.rotation);
  const leftPx = valueAxisBandPx(model, "y") > 0 ? scales.plot.left - x : 0;
  const rightPx = valueAxisBandPx(model, "y2") > 0 ? x + width - scales.plot.right : 0;
  const shift = Math.max(0, leftPx) - Math.max(0, rightPx);
  return shift === 0 ? label : { ...label, x: label.x + shift };
}
