// The position of the bar. Rectangles are in client coordinates.
import { clamp } from "../../base/clamp";
import type { Point, Rect, Size } from "../../base/rect";
import type { ToolbarAnchor } from "../host";

/** Distance between the bar and the chart or slide under it, or the edge of the visible area. */
const BAR_GAP_PX = 8;
const WINDOW_MARGIN_PX = 4;
export const CLUSTER_GAP_PX = 10;
const PILLS_ROOM_PX = 30;
/** How far the bar leaves the slide's edge for a chart. Beyond that the chart is scrolled away, and the bar stays. */
const MAX_RISE_PX = 64;

export interface BarScene {
  frame: Rect;
  /** The box around the chart, which differs from the frame when the chart is turned. */
  chart: Rect;
  /** Client px for each px of the frame's own. */
  zoom: number;
  slide: Rect | undefined;
  /** The bar stays below it. */
  ceiling?: number;
  /** The visible area around the frame; only its horizontal extent counts. */
  clip: () => Rect;
}

/** In the frame's own px, from its top left corner. */
export interface BarPlace extends Point {
  scale: number;
  /** There is no room above the bar for its pills. */
  isTight: boolean;
}

/**
 * Centred above its anchor but within the slide, and made smaller if it is wider than the visible area. Under a low
 * ceiling it covers its anchor.
 */
export function barPlace(bar: Size, anchor: ToolbarAnchor, scene: BarScene): BarPlace {
  const { frame, chart, zoom, slide, ceiling = Number.NEGATIVE_INFINITY, clip } = scene;
  const base = anchor === "slide" && slide ? slide : chart;
  const overhang = slide ? slide.y - chart.y : 0;
  const isRaised = overhang >= 1 && (base === chart || overhang <= MAX_RISE_PX);
  const top = (isRaised ? chart.y : base.y) - (bar.height + BAR_GAP_PX) * zoom;
  const y = Math.max(top, ceiling + BAR_GAP_PX);
  const width = bar.width * zoom;
  let left = base.x + (base.width - width) / 2;
  let scale = 1;
  if (slide && width <= slide.width) {
    left = clamp(left, slide.x, slide.x + slide.width - width);
  } else if (slide) {
    const visible = clip();
    scale = clamp((visible.width - 2 * BAR_GAP_PX) / width, 0, 1);
    const centred = slide.x + (slide.width - width * scale) / 2;
    left = clamp(centred, visible.x + BAR_GAP_PX, visible.x + visible.width - BAR_GAP_PX - width * scale);
  }
  return {
    x: (left - frame.x) / zoom,
    y: (y - frame.y) / zoom,
    scale,
    isTight: y - PILLS_ROOM_PX < ceiling,
  };
}

/**
 * How far the session cluster lies below its place under the frame, in the frame's own px: clear of a turned chart's
 * corners and of handles that reach down to `handlesEnd`, but never below `floor`, where Apply couldn't be pressed.
 */
export function clusterDrop(
  height: number,
  { frame, chart, zoom }: BarScene,
  floor = Number.POSITIVE_INFINITY,
  handlesEnd = Number.NEGATIVE_INFINITY,
) {
  const bottom = frame.y + frame.height;
  return Math.min(
    Math.max((chart.y + chart.height - bottom) / zoom, (handlesEnd - bottom) / zoom - CLUSTER_GAP_PX + 2),
    (floor - bottom) / zoom - CLUSTER_GAP_PX - height,
  );
}

/** How far to the left of the frame's right edge the session cluster lies to be visible, in the frame's own px. */
export function clusterInset(width: number, { frame, zoom, clip }: BarScene): number {
  const visible = clip();
  const edge = frame.x + frame.width;
  const [from, to] = [visible.x + BAR_GAP_PX + width * zoom, visible.x + visible.width - BAR_GAP_PX];
  return (edge - clamp(edge, Math.min(from, to), to)) / zoom;
}

/** The position of a bar of this size above the rectangle, inside the window. */
export function toolbarSpot(rect: Rect, bar: Size, viewport: Size): Point {
  const spot = { x: rect.x + (rect.width - bar.width) / 2, y: rect.y - bar.height - BAR_GAP_PX };
  return insideWindow(spot, bar, viewport);
}

export function insideWindow({ x, y }: Point, bar: Size, viewport: Size): Point {
  return {
    x: clamp(x, WINDOW_MARGIN_PX, viewport.width - bar.width - WINDOW_MARGIN_PX),
    y: clamp(y, WINDOW_MARGIN_PX, viewport.height - bar.height - WINDOW_MARGIN_PX),
  };
}

/** The anchor whose resting spot is nearer to a bar that is being dragged; "chart" where both are as near. */
export function nearestToolbarAnchor(
  bar: Rect,
  { chart, slide }: Pick<BarScene, "chart" | "slide">,
  viewport: Size,
): ToolbarAnchor {
  const distanceTo = (rect: Rect) => {
    const spot = toolbarSpot(rect, bar, viewport);
    return Math.hypot(spot.x - bar.x, spot.y - bar.y);
  };
  return slide && distanceTo(slide) < distanceTo(chart) ? "slide" : "chart";
}

/** Returns false if the element is there already, to a tenth of a px. */
export function moveTo({ style }: HTMLElement, { x, y }: Point): boolean {
  const [left, top] = [x, y].map((length) => `${Math.round(length * 10) / 10}px`);
  if (style.left === left && style.top === top) return false;
  Object.assign(style, { left, top });
  return true;
}

/** How much larger than its layout an element is drawn. */
export function zoomOf(target: HTMLElement): number {
  const { width } = target.getBoundingClientRect();
  // The layout width is rounded to whole px, which is no zoom.
  return target.offsetWidth === 0 || Math.abs(width - target.offsetWidth) < 1
    ? 1
    : width / target.offsetWidth;
}

/** The part of the window's width that the nearest clipping ancestor leaves visible. */
export function horizontalClipRect(frame: Element): Rect {
  let clipper = parentOf(frame);
  while (clipper && getComputedStyle(clipper).overflowX === "visible") clipper = parentOf(clipper);
  const { left = 0, right = window.innerWidth } = clipper?.getBoundingClientRect() ?? {};
  const x = Math.max(0, left);
  return { x, y: 0, width: Math.max(0, Math.min(window.innerWidth, right) - x), height: window.innerHeight };
}

function parentOf({ parentElement, parentNode }: Element): Element | null {
  return parentNode instanceof ShadowRoot ? parentNode.host : parentElement;
}
