import { GRAPHIC_ID_ATTRIBUTE, parseGraphicId } from "../../chart/graphicId";
import type { D3ChartAdapter } from "../../chartView/chartView";

/** A press moves the whole chart when no part lies under it. */
export function canDragFromCanvas(chart: D3ChartAdapter, { target }: PointerEvent): boolean {
  if (chart.graphicIdFromTarget(target) !== undefined) return false;
  // The divider and the ends of the timeline can't be selected, but the view drags them.
  const id =
    target instanceof Element &&
    target.closest(`[${GRAPHIC_ID_ATTRIBUTE}]`)?.getAttribute(GRAPHIC_ID_ATTRIBUTE);
  const part = id ? parseGraphicId(id) : undefined;
  return !(part?.kind === "gantt" && (part.part === "divider" || part.part === "horizon"));
}
