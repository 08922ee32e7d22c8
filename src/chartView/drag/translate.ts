import { translation } from "../../chart/draw/svgElements";
import type { ChartViewState } from "../chartViewState";

const BASE_ATTRIBUTE = "data-pv-drag-base";

/**
 * Shows drawn elements moved by (dx, dy) from their own place; the steps of a drag don't add up. (0, 0) ends the
 * preview and puts them back.
 */
export function applyDragTranslate(
  { svg }: Pick<ChartViewState, "svg">,
  selector: string,
  dx: number,
  dy: number,
) {
  for (const element of svg.querySelectorAll(selector)) {
    const base = element.getAttribute(BASE_ATTRIBUTE) ?? element.getAttribute("transform") ?? "";
    if (dx !== 0 || dy !== 0) {
      element.setAttribute(BASE_ATTRIBUTE, base);
      element.setAttribute("transform", `${translation({ x: dx, y: dy })} ${base}`.trim());
      continue;
    }
    element.removeAttribute(BASE_ATTRIBUTE);
    if (base) element.setAttribute("transform", base);
    else element.removeAttribute("transform");
  }
}
