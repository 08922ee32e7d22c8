// Where drawn parts stand. Chart coordinates are the user units of the view's SVG, client ones page pixels.

import { type Point, type Rect, transformRect, unionRect } from "../base/rect";
import { ownBox } from "../chart/draw/contentBounds";
import { clientToSvg, screenRotation } from "../chart/draw/svgElements";
import type { GraphicId } from "../chart/graphicId";
import type { ChartViewState } from "./chartViewState";
import { findGraphicElements, isDrawable } from "./graphicRegistry";

/** The outline of a part: path data, and the transform that takes it into chart coordinates. */
export interface RingOutline {
  d: string;
  transform: string;
}

/** A part or a place in chart coordinates. */
export interface AnchorHint extends Point {
  width?: number;
  height?: number;
  /** "pixel": a point, whatever its width and height. */
  kind?: "pixel";
}

/** Two corners in chart coordinates. */
export interface Marquee extends Point {
  x2: number;
  y2: number;
}

/** The client rectangle around all elements of a part; those without a size count only among themselves. */
export function rectForGraphicId(view: ChartViewState, id: GraphicId): DOMRect | undefined {
  const boxes = findGraphicElements(view, id).flatMap((element) => {
    const box = ownBox(element);
    const toClient = element.getScreenCTM();
    return box && toClient ? [transformRect(box, toClient)] : [];
  });
  const sized = boxes.filter(hasSize);
  const union = unionRect(sized.length > 0 ? sized : boxes);
  return union && DOMRect.fromRect(union);
}

export function rectFromHint(
  { svg }: ChartViewState,
  { x, y, kind, width = 1, height = 1 }: AnchorHint,
): DOMRect | undefined {
  return clientRect(svg, kind === "pixel" ? { x, y, width: 1, height: 1 } : { x, y, width, height });
}

/** The boxes of a part in chart coordinates: what a ring is drawn around and what a marquee hits. */
export const localRectsForId = (view: ChartViewState, id: GraphicId): Rect[] =>
  localRects(view, measuredElements(view, id));

/**
 * The box of a part of a detached legend that stays upright beside a turned chart, and the transform to chart
 * coordinates. Undefined for all other parts.
 */
export function uprightLegendBox(
  view: ChartViewState,
  id: GraphicId,
): { rect: Rect; transform: string } | undefined {
  const legend = findGraphicElements(view, id)[0]?.closest<SVGGElement>("[data-pv-mount-x]");
  const degrees = legend ? screenRotation(view.svg) : 0;
  const toChart = degrees !== 0 && chartMatrix(view);
  if (!toChart) return undefined;
  // Undoes the turn of the ring, so that the boxes are measured along the legend's own sides.
  const toRing = new DOMMatrix().rotate(degrees).multiply(toChart);
  const rect = unionRect(rectsIn(toRing, measuredElements(view, id)));
  return rect && { rect, transform: `rotate(${-degrees})` };
}

/** Boxes in chart coordinates. The box of a group includes all its elements. */
export function localRects(view: ChartViewState, elements: readonly SVGGraphicsElement[]): Rect[] {
  const toChart = chartMatrix(view);
  return toChart ? rectsIn(toChart, elements) : [];
}

/** The outline of a part that is one single path. */
export function outlinePathForId(view: ChartViewState, id: GraphicId): RingOutline | undefined {
  const paths = findGraphicElements(view, id).filter(({ tagName }) => tagName === "path");
  const d = paths[0]?.getAttribute("d");
  const transform = paths[0] && chartTransform(view, paths[0]);
  return paths.length === 1 && d && transform ? { d, transform } : undefined;
}

/** The lines of a part, joined to one path. */
export function inkOutlineForId(view: ChartViewState, id: GraphicId): RingOutline | undefined {
  const drawn = new Set<string>();
  let transform: string | undefined;
  for (const element of findGraphicElements(view, id).filter(isLineLike)) {
    const d = linePath(element);
    const place = d && chartTransform(view, element);
    if (!place) continue;
    drawn.add(d);
    transform ??= place;
  }
  return transform ? { d: [...drawn].join(" "), transform } : undefined;
}

const SAMPLE_STEP_PX = 6;

/** Whether a marquee touches a part: lines count by their ink, others by their box. */
export function marqueeHit(view: ChartViewState, id: GraphicId, { x, y, x2, y2 }: Marquee): boolean {
  const line = findGraphicElements(view, id).find(isLineLike);
  if (!line) {
    return localRectsForId(view, id).some(
      (box) => box.x < x2 && box.x + box.width > x && box.y < y2 && box.y + box.height > y,
    );
  }
  const toChart = chartMatrix(view);
  const toClient = line.getScreenCTM();
  const length = line.getTotalLength();
  if (!toChart || !toClient || length === 0) return false;
  const place = toChart.multiply(toClient);
  for (let at = 0; ; at += SAMPLE_STEP_PX) {
    const point = line.getPointAtLength(Math.min(at, length)).matrixTransform(place);
    if (point.x >= x && point.x <= x2 && point.y >= y && point.y <= y2) return true;
    if (at >= length) return false;
  }
}

/** A point of the page in chart coordinates. */
export const screenToLocal = ({ svg }: ChartViewState, clientX: number, clientY: number) =>
  clientToSvg(svg, clientX, clientY);

const hasSize = ({ width, height }: Rect) => width > 0 || height > 0;

function rectsIn(fromClient: DOMMatrix, elements: readonly SVGGraphicsElement[]): Rect[] {
  return elements.flatMap((element) => {
    const box = ownBox(element);
    const toClient = element.getScreenCTM();
    return box && toClient && hasSize(box) ? [transformRect(box, fromClient.multiply(toClient))] : [];
  });
}

function clientRect(svg: SVGSVGElement, rect: Rect): DOMRect | undefined {
  const toClient = svg.getScreenCTM();
  return toClient ? DOMRect.fromRect(transformRect(rect, toClient)) : undefined;
}

/** Converts client to chart coordinates; undefined while the chart isn't laid out. */
function chartMatrix({ svg }: ChartViewState): DOMMatrix | undefined {
  const matrix = svg.getScreenCTM()?.inverse();
  return matrix && Number.isFinite(matrix.a) ? matrix : undefined;
}

function chartTransform(view: ChartViewState, element: SVGGraphicsElement): string | undefined {
  const toClient = element.getScreenCTM();
  const matrix = toClient && chartMatrix(view)?.multiply(toClient);
  if (!matrix) return undefined;
  const { a, b, c, d, e, f } = matrix;
  return `matrix(${[a, b, c, d, e, f].join(",")})`;
}

/** The group of a series label reaches as far as its leader, that of a legend over the gaps in between. */
function measuredElements(view: ChartViewState, id: GraphicId): SVGGraphicsElement[] {
  const elements = findGraphicElements(view, id)
    .flatMap((element) => {
      if (element.matches(".pv-series-label")) {
        const text = element.querySelector("text");
        return text ? [text] : [];
      }
      if (element.matches(".pv-legend-group")) {
        return [...element.querySelectorAll<SVGRectElement>(".pv-legend-entry-hit")];
      }
      return [element];
    })
    .filter(isDrawable);
  if (!id.startsWith("agenda-item:")) return elements;
  const texts = elements.filter(({ tagName, textContent }) => tagName === "text" && textContent.trim());
  return texts.length > 0 ? texts : elements;
}

function isLineLike(element: SVGGraphicsElement): element is SVGGeometryElement {
  if (element.tagName !== "path") return element.tagName === "line" || element.tagName === "polyline";
  const fill = element.getAttribute("fill");
  return fill === "none" || fill === "transparent";
}

function linePath(element: SVGGeometryElement): string | undefined {
  const read = (name: string) => element.getAttribute(name) ?? "";
  if (element.tagName === "path") return read("d") || undefined;
  if (element.tagName === "line") return `M${read("x1")} ${read("y1")} L${read("x2")} ${read("y2")}`;
  return read("points") ? `M${read("points")}` : undefined;
}
