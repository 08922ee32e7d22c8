// Legends that float beside the chart. Their places are stored in the host's units; their sizes are measured from
// the drawing and only written into the model that the host gets, so that measuring is never an edit.

import { containsPoint, growRect, type Rect, type Size } from "../../base/rect";
import { legendBlockSvg } from "../../chart/draw/legend";
import { legendViews } from "../../chart/layout/legendViews";
import { memoByRenderModel } from "../../chart/layout/memoByModel";
import { GRIP_ATTRIBUTE } from "../../chartView/overlay/overlayGroup";
import type { ChartSpec } from "../../kernel/model/chartModel";
import type { CoreOptions } from "./coreOptions";
import type { Stage } from "./editorCore";
import { hostToMount, mountToHost } from "./hostView";

/** Around a detached legend, the frame's edge strips leave presses to the legend. */
const LEGEND_REACH_PX = 6;

export interface DetachedLegendPlacement {
  id: string;
  /** In mount coordinates. */
  placement: Rect;
  client: Rect;
}

/** The detached legends as they are drawn; their sizes are in chart units. */
const drawnDetachedLegends = memoByRenderModel((model) =>
  legendViews(model).flatMap(({ id, spec: { detached } }) => {
    const block = detached && legendBlockSvg(model, id);
    return block ? [{ id, x: detached.xPx, y: detached.yPx, width: block.width, height: block.height }] : [];
  }),
);

/**
 * Returns the function to call after every paint. It calls `onChange` with the differences between the drawn legends
 * and the last ones.
 */
export function watchDetachedLegends(
  stage: Stage,
  onChange: CoreOptions["onDetachedLegendsChange"],
): () => void {
  let last = { ids: "", sizes: "" };
  return () => {
    const model = stage.chart.getRenderModel();
    const legends = model ? drawnDetachedLegends(model) : [];
    const before = last;
    last = {
      ids: legends.map(({ id }) => id).join(),
      sizes: legends.map(({ width, height }) => [width, height]).join(),
    };
    stage.setOverhang("detachedLegends", legends.length > 0);
    if (last.ids !== before.ids) onChange?.("toggle");
    else if (last.sizes !== before.sizes) onChange?.("programmatic");
  };
}

/** `origin` is the client position of the mount. */
export function detachedLegendPlacements(
  { chart, hostView, scale }: Stage,
  origin: { x: number; y: number },
): DetachedLegendPlacement[] {
  const model = chart.getRenderModel();
  return (model ? drawnDetachedLegends(model) : []).map(({ id, ...drawn }) => {
    const { x, y } = hostToMount(drawn, hostView);
    const placement = { x, y, width: drawn.width * scale, height: drawn.height * scale };
    return { id, placement, client: { ...placement, x: origin.x + x, y: origin.y + y } };
  });
}

export function withMeasuredLegends(
  spec: ChartSpec,
  legends: readonly DetachedLegendPlacement[],
  { hostView }: Stage,
): ChartSpec {
  if (!spec.legend?.groups || legends.length === 0) return spec;
  const groups = spec.legend.groups.map((group) => {
    const drawn = legends.find(({ id }) => id === group.id);
    if (!drawn || !group.detached) return group;
    const { width, height } = mountToHost(drawn.placement, hostView);
    return { ...group, detached: { ...group.detached, ...wholeSize({ width, height }) } };
  });
  return { ...spec, legend: { ...spec.legend, groups } };
}

/** Whether a press at this client point is meant for a legend or a handle that lies under an edge strip. */
export function isOverFloatingPart(
  { clientX, clientY }: PointerEvent,
  legends: readonly DetachedLegendPlacement[],
  svg: SVGSVGElement,
): boolean {
  const point = { x: clientX, y: clientY };
  const isGrip = (element: Element) => svg.contains(element) && element.closest(`[${GRIP_ATTRIBUTE}]`);
  return (
    legends.some(({ client }) => containsPoint(growRect(client, LEGEND_REACH_PX), point)) ||
    document.elementsFromPoint(clientX, clientY).some(isGrip)
  );
}

/** Rounded up, but not for the last digits of a division. */
const wholeSize = ({ width, height }: Size): Size => ({
  width: Math.ceil(width - 1e-6),
  height: Math.ceil(height - 1e-6),
});
