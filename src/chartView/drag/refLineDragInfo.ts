import { tickStep } from "d3-array";
import { isHorizontalChart } from "../../chart/layout/barGeometry";
import type { PlotRect } from "../../chart/layout/renderModel";
import { isLogAxis } from "../../kernel/values/pointTable";
import type { ChartViewState } from "../chartViewState";

export interface RefLineDragInfo {
  /** The drawn value, which for a mean or median follows the data. */
  value: number;
  /** Along the value axis, in chart coordinates. */
  valuePx: number;
  /** The chart is horizontal: its value axis runs across, and the line is vertical. */
  horizontal: boolean;
  /** The step to which a drag snaps at this value. */
  snapStep(value: number): number;
  /** The step of one press of an arrow key. */
  nudgeStep: number;
  toPx(value: number): number;
  plot: PlotRect;
}

/** Nothing unless the annotation is a reference line that has a place on the axis. */
export function refLineDragInfo(
  { renderModel, scales }: Pick<ChartViewState, "renderModel" | "scales">,
  index: number,
): RefLineDragInfo | undefined {
  const line = renderModel?.spec.annotations?.[index];
  if (!renderModel || line?.type !== "refLine" || !scales) return undefined;
  const toPx = (value: number) => scales.toPixel(0, value);
  const valuePx = toPx(line.y);
  if (!Number.isFinite(valuePx)) return undefined;
  const domain = scales.yLeft.domain();
  const step = Math.abs(tickStep(Math.min(...domain), Math.max(...domain), 10)) || 1;
  const isLog = isLogAxis(renderModel.spec, "y");
  return {
    value: line.y,
    valuePx,
    horizontal: isHorizontalChart(scales),
    // No one step suits all the decades of a logarithmic axis.
    snapStep: (value) => (isLog ? decadeOf(value) : step) / 2,
    nudgeStep: isLog ? decadeOf(line.y) / 10 : Math.min(1, decadeOf(step)),
    toPx,
    plot: { ...scales.plot },
  };
}

/** The largest power of ten that is not above this value. */
const decadeOf = (value: number) => 10 ** Math.floor(Math.log10(value));
