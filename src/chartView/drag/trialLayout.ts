import type { Point, Size } from "../../base/rect";
import { buildScales, viewportForFixedPlot } from "../../chart/layout/fitLayout";
import { holdsPlot, solvePlotHold } from "../../chart/layout/plotHold";
import { plotRect } from "../../chart/layout/plotInsets";
import type { ChartScales, RenderModel } from "../../chart/layout/renderModel";
import type { ChartSpec } from "../../kernel/model/chartModel";

export interface LaidOutChart {
  model: RenderModel;
  scales: ChartScales;
}

export interface TrialLayout extends LaidOutChart {
  /** Vector from the trial's coordinates to those of the drawn chart. */
  shift: Point;
}

/**
 * Lays the drawn chart out with one change, as the editor would after a drop: the plot keeps its size and place, and
 * the chart grows or shrinks around it. `change` gets a shallow copy, so it must replace the records that it changes.
 */
export function trialLayout({ model, scales }: LaidOutChart, change: (spec: ChartSpec) => void): TrialLayout {
  const spec = { ...model.spec };
  change(spec);
  const modelAt = ({ width, height }: Size): RenderModel => {
    const sized = { ...model, spec, width, height };
    return { ...sized, ...viewportForFixedPlot({ width, height }, sized) };
  };
  const plotAt = (size: Size) => {
    const sized = modelAt(size);
    return plotRect(sized, sized);
  };
  const hold = holdsPlot(model.spec, spec) ? solvePlotHold(scales.plot, model, plotAt) : undefined;
  const trial = modelAt(hold?.design ?? model);
  return { model: trial, scales: buildScales(trial, trial), shift: hold?.shift ?? { x: 0, y: 0 } };
}

/**
 * The same for a change to value labels. They take their places from the plot, which stays: the search for the room
 * around it is saved. Only a donut makes room for its labels inside its own layout.
 */
export function labelTrialLayout(chart: LaidOutChart, change: (spec: ChartSpec) => void): TrialLayout {
  const { model, scales } = chart;
  if (model.spec.type === "donut") return trialLayout(chart, change);
  const spec = { ...model.spec };
  change(spec);
  return { model: { ...model, spec }, scales, shift: { x: 0, y: 0 } };
}
