import type { Point } from "../base/rect";
import { clientToSvg, screenRotation, translation } from "../chart/draw/svgElements";
import type { ChartViewState } from "./chartViewState";

/** A client point, and the client pixels of one unit of the distances that are measured from it. */
export interface LegendOrigin extends Point {
  unitPx: number;
}

/** Puts each detached legend at its stored distance from the origin, wherever the chart stands. */
export function placeDetachedLegends({ svg, layers }: ChartViewState, origin: LegendOrigin) {
  for (const group of layers.legends.selectChildren<SVGGElement, unknown>("[data-pv-mount-x]")) {
    const { pvMountX, pvMountY } = group.dataset;
    const x = origin.x + Number(pvMountX) * origin.unitPx;
    const place = clientToSvg(svg, x, origin.y + Number(pvMountY) * origin.unitPx);
    if (!place) continue;
    // Beside a turned chart the legend stays upright, as its picture on the slide does.
    const degrees = screenRotation(svg);
    group.setAttribute("transform", translation(place) + (degrees ? ` rotate(${-degrees})` : ""));
  }
}
