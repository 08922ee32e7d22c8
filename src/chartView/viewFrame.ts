import { type Rect, sameRect } from "../base/rect";
import { setAttributes } from "../chart/draw/transitions";

/** The element around a chart's SVG. It shows a part of the chart's plane, a pixel for each unit. */
export class ViewFrame {
  readonly element = document.createElement("div");

  readonly #svg: SVGSVGElement;
  #viewBox: Rect;

  constructor(svg: SVGSVGElement, bounds: Rect) {
    this.#svg = svg;
    this.#viewBox = bounds;
    Object.assign(svg.style, {
      display: "block",
      position: "relative",
      overflow: "visible",
      touchAction: "manipulation",
    });
    this.element.className = "pv-d3-chart";
    // The page's letter spacing would change a chart's measures from place to place.
    Object.assign(this.element.style, {
      position: "relative",
      pointerEvents: "auto",
      letterSpacing: "normal",
    });
    this.show(bounds);
    this.element.append(svg);
  }

  show(bounds: Rect) {
    const { x, y, width, height } = bounds;
    this.#viewBox = bounds;
    this.#place(bounds, bounds);
    setAttributes(this.#svg, { width, height, viewBox: [x, y, width, height].join(" ") });
  }

  /**
   * Looks the same as `show`, since the SVG doesn't clip, but only shifts it: with another view box, or a transform, the
   * browser would set all its texts anew. Returns whether `show` must follow, for the SVG to have its own size again.
   */
  preview(bounds: Rect): boolean {
    this.#place(bounds, this.#viewBox);
    return !sameRect(this.#viewBox, bounds);
  }

  #place({ x, y, width, height }: Rect, viewBox: Rect) {
    Object.assign(this.element.style, { width: `${width}px`, height: `${height}px` });
    Object.assign(this.#svg.style, { left: `${viewBox.x - x}px`, top: `${viewBox.y - y}px` });
  }
}
