/*
 * Collects the boxes of visible marks in px of the screen, for comparison with the texts. Bars and
 * segments are told apart from lines, points and slices, as figureFaults looks for values only on
 * the former.
 */
import type { Extent } from "../../src/base/rect";
import { GRAPHIC_ID_ATTRIBUTE } from "../../src/chart/graphicId";
import { isHidden } from "./drawnTexts";

/** A bar, segment, slice or bubble that is seen. */
export interface DrawnMark extends Extent {
  id: string;
  fill: string;
  isBar: boolean;
}

const MARKS = ".pv-bar-cluster, .pv-stacked-bar-segment, .pv-waterfall-segment, .pv-mekko-segment";
const OTHER_MARKS = ".pv-line, .pv-area, .pv-bubble-pt, .pv-scatter-pt, .pv-pie-slice";

export function drawnMarks(svg: SVGSVGElement, plot: Extent | undefined): DrawnMark[] {
  return [...svg.querySelectorAll<SVGGraphicsElement>(`${MARKS}, ${OTHER_MARKS}`)].flatMap((element) => {
    const box = element.getBoundingClientRect();
    // A flat line has no height but is seen, so a mark is dropped only if both sides are zero.
    if (isHidden(element) || (box.width <= 0 && box.height <= 0)) return [];
    const whole = { minX: box.left, maxX: box.right, minY: box.top, maxY: box.bottom };
    // The measured box ignores clipping, so a clipped mark is reduced to its part within the plot.
    const isCut = element.closest("[clip-path]") !== null;
    const id = element.getAttribute(GRAPHIC_ID_ATTRIBUTE) ?? "";
    const fill = element.getAttribute("fill") ?? "";
    return [{ ...(isCut && plot ? common(whole, plot) : whole), id, fill, isBar: element.matches(MARKS) }];
  });
}

const common = (a: Extent, b: Extent): Extent => ({
  minX: Math.max(a.minX, b.minX),
  maxX: Math.min(a.maxX, b.maxX),
  minY: Math.max(a.minY, b.minY),
  maxY: Math.min(a.maxY, b.maxY),
});
