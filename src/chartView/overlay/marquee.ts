/*
 * Shows the rectangle of a drag selection in its own overlay group, or empties that group when
 * there is no rectangle.
 */
import type { Rect } from "../../base/rect";
import type { ChartLayer } from "../../chart/draw/layers";
import { ensurePart } from "../../chart/draw/svgElements";
import { setAttributes } from "../../chart/draw/transitions";
import { editorOverlayGroup, SELECTION_COLOR } from "./overlayGroup";

/** The rectangle of a drag selection; `marqueeHit` says which parts it catches. */
export function drawMarquee(layer: ChartLayer, rect: Rect | undefined) {
  // The group is found or created, so its node always exists.
  const group = editorOverlayGroup(layer, "pv-marquee").node()!;
  if (!rect) {
    group.replaceChildren();
    return;
  }
  // Reuses one element while the drag goes on.
  setAttributes(ensurePart(group, "rect", "pv-marquee-rect"), {
    ...rect,
    rx: 4,
    fill: "rgba(37, 99, 235, 0.08)",
    stroke: SELECTION_COLOR,
    "stroke-width": 1,
    "stroke-dasharray": "4 3",
  });
}
