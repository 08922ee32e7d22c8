import {
  type Extent,
  extentOf,
  growRect,
  type Rect,
  rectOf,
  transformRect,
  unionExtent,
} from "../../base/rect";
import type { CaptionFrame } from "../layout/captionLayout";
import type { PlotRect, Viewport } from "../layout/renderModel";
import { CAPTIONS_CLASS, FOOTNOTE_CLASS } from "./captions";
import { BOUNDS_ATTRIBUTE } from "./layers";

/** Sides this near to the plot's lie on it. */
const PLOT_SNAP_PX = 2;
/** Space kept free between captions and the edge of the frame. */
const CAPTION_MARGIN_PX = 3;
const CROWD_SIZE = 15;
/** A group's box leaves out the outlines of what it holds. */
const CROWD_STROKE_ROOM_PX = 3;
const MEASURED_TAGS = new Set("circle ellipse image line path polygon polyline rect text".split(" "));
/** Elements whose content is never drawn, or drawn elsewhere. */
const HIDDEN_TAGS = new Set("clipPath defs marker mask pattern style symbol title".split(" "));
const CAPTION_GROUPS = `.${CAPTIONS_CLASS}, .${FOOTNOTE_CLASS}`;

/**
 * The box of everything that is drawn, in whole pixels of chart coordinates. `placeCaptions` learns what
 * captions can be laid out against; the bounds count the captions that are drawn when it returns.
 */
export function measureContentBounds(
  svg: SVGSVGElement,
  viewport: Viewport,
  plot: PlotRect | null,
  placeCaptions?: (frame: CaptionFrame) => void,
): Rect {
  const fromScreen = invert(svg.getScreenCTM());
  const plotExtent = plot && { minX: plot.left, minY: plot.top, maxX: plot.right, maxY: plot.bottom };

  const boxes = measureContent(svg, fromScreen, plotExtent);
  const content = unionExtent(plotExtent ? [plotExtent, ...boxes] : boxes) ?? {
    minX: 0,
    minY: 0,
    maxX: viewport.width,
    maxY: viewport.height,
  };
  placeCaptions?.({ boxes, plot: plotExtent, frame: content });

  const captions = [...svg.querySelectorAll(CAPTION_GROUPS)].flatMap((group) =>
    measureAll(group, fromScreen, () => false).map((box) =>
      extentOf(growRect(rectOf(box), CAPTION_MARGIN_PX)),
    ),
  );
  const all = unionExtent([content, ...captions]) ?? content;
  const left = snap(Math.floor(all.minX - 1), plot && Math.floor(plot.left));
  const top = snap(Math.floor(all.minY - 1), plot && Math.floor(plot.top));
  const right = snap(Math.ceil(all.maxX + 1), plot && Math.ceil(plot.right));
  const bottom = snap(Math.ceil(all.maxY + 1), plot && Math.ceil(plot.bottom));
  return { x: left, y: top, width: Math.max(1, right - left), height: Math.max(1, bottom - top) };
}

/** Leads from an element's own coordinates to those of the chart. */
type Place = Pick<DOMMatrix, "a" | "b" | "c" | "d" | "e" | "f">;

const CHART_PLACE: Place = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };

/**
 * The place of an element on the screen. Most elements lie where their parent does, or are only shifted: this is far
 * faster than asking the browser for each matrix. `fromScreen` inverts the SVG's screen matrix.
 */
function placeOf(element: Element, parent: Place, fromScreen: DOMMatrix | undefined): Place {
  const transform = element.getAttribute("transform");
  if (!transform && element.tagName !== "svg") return parent;
  const shift = transform && /^translate\(([^,()]+),([^,()]+)\)$/.exec(transform);
  if (!shift) return measuredPlace(element, fromScreen) ?? parent;
  const { a, b, c, d, e, f } = parent;
  const [x, y] = [Number(shift[1]), Number(shift[2])];
  return { a, b, c, d, e: a * x + c * y + e, f: b * x + d * y + f };
}

function measuredPlace(element: Element, fromScreen: DOMMatrix | undefined): Place | undefined {
  const onScreen = fromScreen && (element as SVGGraphicsElement).getScreenCTM();
  return onScreen ? fromScreen.multiply(onScreen) : undefined;
}

/** An SVG that isn't laid out has no screen matrix, one of no size has none that can be inverted. */
function invert(matrix: DOMMatrix | null): DOMMatrix | undefined {
  const inverse = matrix?.inverse();
  return inverse && Number.isFinite(inverse.a) ? inverse : undefined;
}

/** All sides of the bounds lie outside the plot, at most a little inside it. */
function snap(side: number, plotSide: number | null): number {
  return plotSide !== null && Math.abs(side - plotSide) <= PLOT_SNAP_PX ? plotSide : side;
}

/**
 * All but the captions. A large group, such as the bars or their labels, mostly stays under the plot's top and
 * between the axes. Then it adds nothing, and its one box saves measuring hundreds.
 */
function measureContent(
  svg: SVGSVGElement,
  fromScreen: DOMMatrix | undefined,
  plot: Extent | null,
): Extent[] {
  const crowds: { group: SVGGElement; place: Place }[] = [];
  const boxes = measureAll(svg, fromScreen, (group, place) => {
    if (group.matches(CAPTION_GROUPS)) return true;
    if (!plot || !isCrowd(group)) return false;
    crowds.push({ group, place });
    return true;
  });
  const taken = plot && unionExtent([plot, ...boxes]);
  const room = taken && { ...taken, minY: plot.minY };
  const outstanding = crowds.filter(({ group, place }) => !room || !liesInside(group, place, room));
  return boxes.concat(
    ...outstanding.map(({ group, place }) => measureAll(group, fromScreen, () => false, place)),
  );
}

const isCrowd = (element: Element): element is SVGGElement =>
  element.childElementCount >= CROWD_SIZE &&
  element instanceof SVGGElement &&
  !element.hasAttribute("transform");

function liesInside(group: SVGGElement, place: Place, room: Extent): boolean {
  const box = ownBox(group);
  if (!box) return false;
  const { minX, minY, maxX, maxY } = extentOf(growRect(transformRect(box, place), CROWD_STROKE_ROOM_PX));
  return minX >= room.minX && minY >= room.minY && maxX <= room.maxX && maxY <= room.maxY;
}

function measureAll(
  root: Element,
  fromScreen: DOMMatrix | undefined,
  isSkipped: (group: Element, parentPlace: Place) => boolean,
  rootPlace = measuredPlace(root, fromScreen) ?? CHART_PLACE,
): Extent[] {
  const extents: Extent[] = [];
  const visit = (parent: Element, parentPlace: Place) => {
    for (let element = parent.firstElementChild; element; element = element.nextElementSibling) {
      if (element.getAttribute(BOUNDS_ATTRIBUTE) === "ignore") continue;
      if (MEASURED_TAGS.has(element.tagName)) {
        const box = drawnBox(element as SVGGraphicsElement, placeOf(element, parentPlace, fromScreen));
        if (box) extents.push(extentOf(box));
      } else if (!HIDDEN_TAGS.has(element.tagName) && !isSkipped(element, parentPlace)) {
        visit(element, placeOf(element, parentPlace, fromScreen));
      }
    }
  };
  visit(root, rootPlace);
  return extents;
}

/** The element's box in chart coordinates. */
function drawnBox(element: SVGGraphicsElement, place: Place): Rect | undefined {
  const hasStroke = strokePaints(element);
  if (!isShown(element) || !paints(element, hasStroke)) return undefined;
  const box = ownBox(element);
  if (!box || !Number.isFinite(box.x) || !Number.isFinite(box.y)) return undefined;
  if (box.width <= 0 && box.height <= 0) return undefined;
  return growRect(transformRect(box, place), strokeWidth(element, hasStroke) / 2);
}

/** The box of an element in its own coordinates. */
export function ownBox(element: SVGGraphicsElement): Rect | undefined {
  try {
    return element.getBBox();
  } catch {
    // Some browsers refuse to measure what they don't lay out.
    return undefined;
  }
}

function isShown(element: Element): boolean {
  const visibility = element.getAttribute("visibility");
  return (
    element.getAttribute("display") !== "none" &&
    visibility !== "hidden" &&
    visibility !== "collapse" &&
    !isZeroOpacity(element.getAttribute("opacity"))
  );
}

function paints(element: Element, hasStroke: boolean): boolean {
  switch (element.tagName.toLowerCase()) {
    case "text":
    case "image":
      return true;
    case "line":
    case "polyline":
      return hasStroke;
    default:
      return hasStroke || fillPaints(element);
  }
}

function fillPaints(element: Element): boolean {
  const fill = element.getAttribute("fill");
  return !isZeroOpacity(element.getAttribute("fill-opacity")) && (fill === null || isVisiblePaint(fill));
}

function strokePaints(element: Element): boolean {
  const stroke = element.getAttribute("stroke");
  return (
    stroke !== null &&
    isVisiblePaint(stroke) &&
    !isZeroOpacity(element.getAttribute("stroke-opacity")) &&
    strokeWidth(element, true) > 0
  );
}

function strokeWidth(element: Element, hasStroke: boolean): number {
  const width = element.getAttribute("stroke-width");
  if (!width) return hasStroke ? 1 : 0;
  return Math.max(0, Number.parseFloat(width) || 0);
}

const isZeroOpacity = (opacity: string | null) => Boolean(opacity?.trim()) && Number(opacity) <= 0;

const isVisiblePaint = (paint: string) =>
  !/^\s*(?:none|transparent)?\s*$/.test(paint) &&
  !/^\s*(?:rgba|hsla)\(.*[,/]\s*0(?:\.0*)?\s*\)\s*$/.test(paint);
