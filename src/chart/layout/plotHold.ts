// When an edit changes the room around the plot, as a legend that is switched on does, the plot stays where it is
// and the frame grows or shrinks around it.

import { samePlain } from "../../base/plainCopy";
import type { Point, Size } from "../../base/rect";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { supportsFixedPlotSize } from "./fixedPlotSize";
import type { PlotRect } from "./renderModel";

/** Where an arrow needs more room the higher the chart is, each round brings the plot only a part of the way. */
const MAX_ROUNDS = 8;
const TOLERANCE = 0.5;

export const holdsPlot = (before: ChartSpec, after: ChartSpec) =>
  before.type === after.type && supportsFixedPlotSize(after) && samePlain(before.layout, after.layout);

/**
 * Returns the design size at which the plot has the size of `held` again, and by how much the chart's origin must move
 * to keep the plot in place; undefined when nothing has to change. `plotAt` lays the edited chart out.
 */
export function solvePlotHold(
  held: PlotRect,
  design: Size,
  plotAt: (design: Size) => PlotRect,
): { design: Size; shift: Point } | undefined {
  const attempt = (size: Size) => {
    const plot = plotAt(size);
    const missX = held.right - held.left - (plot.right - plot.left);
    const missY = held.bottom - held.top - (plot.bottom - plot.top);
    return { size, plot, missX, missY, miss: Math.max(Math.abs(missX), Math.abs(missY)) };
  };
  let best = attempt(design);
  let last = best;
  for (let round = 0; round < MAX_ROUNDS && best.miss > TOLERANCE; round++) {
    last = attempt({ width: last.size.width + last.missX, height: last.size.height + last.missY });
    if (last.miss < best.miss) best = last;
  }
  const shift = { x: held.left - best.plot.left, y: held.top - best.plot.top };
  const isInPlace = best.size === design && Math.max(Math.abs(shift.x), Math.abs(shift.y)) <= TOLERANCE;
  return isInPlace ? undefined : { design: best.size, shift };
}
