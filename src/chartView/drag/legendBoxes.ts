import { growRect, type Rect, unionRect } from "../../base/rect";
import { ownBox } from "../../chart/draw/contentBounds";
import { LEGEND_HIT_PADDING_PX } from "../../chart/draw/legend";
import { legendViews } from "../../chart/layout/legendViews";
import type { PlotRect } from "../../chart/layout/renderModel";
import type { ChartViewState } from "../chartViewState";
import { plotBox } from "./plotRect";

export interface LegendDragInfo {
  /** The groups that are drawn. */
  groups: LegendGroupBox[];
  plot: PlotRect;
}

export interface LegendGroupBox {
  id: string;
  detached: boolean;
  /** Beside a turned chart, a detached group stays upright on screen: it is turned about the top left of this box. */
  box: Rect;
  /** How far its texts run out of the box, whose width is estimated. */
  spillPx: number;
  seriesIds: string[];
}

export function legendDragInfo({
  svg,
  renderModel: model,
  scales,
}: ChartViewState): LegendDragInfo | undefined {
  if (!model || !scales) return undefined;
  const groups = legendViews(model).flatMap(({ id, detached, items }) => {
    const group = svg.querySelector<SVGGElement>(legendGroupSelector(id));
    const hit = group?.querySelector<SVGRectElement>("rect.pv-legend-group-hit");
    const padded = hit && ownBox(hit);
    if (!group || !padded) return [];
    const block = growRect(padded, -LEGEND_HIT_PADDING_PX);
    const [place] = group.transform.baseVal;
    const { x, y } = new DOMPoint(block.x, block.y).matrixTransform(place?.matrix);
    const entries = [...group.querySelectorAll<SVGGElement>(".pv-legend-entries")].flatMap(
      (each) => ownBox(each) ?? [],
    );
    const spillPx = Math.max(0, ...entries.map(({ width }) => width - block.width));
    return [{ id, detached, box: { ...block, x, y }, spillPx, seriesIds: items.map(({ key }) => key) }];
  });
  return { groups, plot: scales.plot };
}

export const legendGroupSelector = (groupId: string) =>
  `g.pv-legend-group[data-pv-legend-group="${CSS.escape(groupId)}"]`;

/** The plot with all that is drawn around it. The names of series count only with `legends`; `skip` is a selector. */
export function chartContentBox(
  { layers }: ChartViewState,
  plot: PlotRect,
  { legends = false, skip }: { legends?: boolean; skip?: string } = {},
): Rect {
  const overlays = layers.overlays.selectChildren<SVGGElement, unknown>("g");
  const boxes = [...layers.marks, ...layers.axes, ...overlays]
    .filter((group) => legends || !group.matches(".pv-legend-group, .pv-series-labels"))
    .filter((group) => skip === undefined || !group.matches(skip))
    .flatMap((group) => ownBox(group) ?? [])
    .filter(({ width, height }) => width > 0 && height > 0);
  return unionRect([plotBox(plot), ...boxes]) ?? plotBox(plot);
}
