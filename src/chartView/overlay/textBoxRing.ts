/*
 * Draws the ring of a selected text: a thin padded box with eight handles and, on request, a
 * rotate knob above it and a move cross beyond its lower right corner. The padded box is worked
 * out first, and all other parts are placed from it. The padding, cross and cursor helpers are
 * exported, so that hover rings and the plot's frame match this ring.
 */
import { extentOf, growRect, type Point, type Rect, rectOf } from "../../base/rect";
import type { ChartLayer } from "../../chart/draw/layers";
import { createSvgElement } from "../../chart/draw/svgElements";
import { ROTATE_CURSOR } from "../../ui/cursors";
import { makeGrip, SELECTION_COLOR } from "./overlayGroup";

/** One of the eight handles, by the fractions of the box at which it stands: 0, 0.5 or 1. */
export interface RingHandle {
  /**
   * Across the box, from left to right.
   */
  fx: number;
  /**
   * Down the box, from top to bottom.
   */
  fy: number;
}

/** The grips on the ring of a text. */
export interface RingGrips {
  /** The move cross was pressed. */
  onMove?: (press: PointerEvent) => void;
  /** Gives the ring its rotate knob. */
  onRotate?: (press: PointerEvent) => void;
  /** Without it the handles are drawn and take no input. */
  onResize?: (handle: RingHandle, press: PointerEvent) => void;
}

export interface TextBoxRing extends RingGrips {
  rect: Rect;
  moveCross?: boolean;
}

const PADDING_PX = 3;
const HANDLE_PX = 5;
const STEM_PX = 8;
const KNOB_RADIUS = 3.5;
const CROSS_GAP_PX = 5;
const CROSS_GRAB_RADIUS = 7;
const THIN_LINE = { stroke: SELECTION_COLOR, "stroke-width": 1 };

/**
 * Row by row from the top left, without the centre. The bottom right handle comes last, and so is
 * the last element of the ring.
 */
const HANDLES: readonly RingHandle[] = [0, 0.5, 1]
  .flatMap((fy) => [0, 0.5, 1].map((fx) => ({ fx, fy })))
  .filter(({ fx, fy }) => fx !== 0.5 || fy !== 0.5);

/**
 * Only appends, so the caller must have emptied the group. Later parts lie on top: the handles
 * cover the line of the box and the foot of the knob's stem.
 */
export function drawTextBoxRing(group: ChartLayer, ring: TextBoxRing) {
  const { onMove, onRotate, onResize } = ring;
  const box = paddedTextBox(group, ring.rect);
  const node = group.node();
  if (onRotate) node?.append(...rotateKnob({ x: box.x + box.width / 2, y: box.y }, onRotate));
  if (ring.moveCross) drawMoveCross(group, moveCrossPoint(box), SELECTION_COLOR, onMove);
  node?.append(createSvgElement("rect", { class: "pv-sel-ring", ...box, fill: "none", ...THIN_LINE }));
  for (const handle of HANDLES) {
    const square = createSvgElement("rect", {
      class: "pv-sel-handle",
      x: box.x + box.width * handle.fx - HANDLE_PX / 2,
      y: box.y + box.height * handle.fy - HANDLE_PX / 2,
      width: HANDLE_PX,
      height: HANDLE_PX,
      fill: "#C7D8FC",
      ...THIN_LINE,
    });
    if (onResize) makeGrip(square, resizeCursor(handle), (press) => onResize(handle, press));
    node?.append(square);
  }
}

/** The padding ends at the edge of the view box, where the frame would cut the ring off. */
export function paddedTextBox(group: ChartLayer, rect: Rect): Rect {
  const padded = growRect(rect, PADDING_PX);
  const viewBox = group.node()?.ownerSVGElement?.viewBox.baseVal;
  // Without a view box of some size there is no edge to stop at.
  if (!viewBox || viewBox.width <= 0 || viewBox.height <= 0) return padded;
  const [own, grown, shown] = [rect, padded, viewBox].map(extentOf);
  // Each side takes the padding up to the frame, but never cuts into the rect itself. With a frame
  // that ends at 300, a rect that ends at 299 gets min(302, max(299, 300)) = 300, and one that
  // ends at 310 stays at 310.
  return rectOf({
    minX: Math.max(grown.minX, Math.min(own.minX, shown.minX)),
    minY: Math.max(grown.minY, Math.min(own.minY, shown.minY)),
    maxX: Math.min(grown.maxX, Math.max(own.maxX, shown.maxX)),
    maxY: Math.min(grown.maxY, Math.max(own.maxY, shown.maxY)),
  });
}

/**
 * Expects the padded box. The gap equals the length of the cross's arms, so the cross begins just
 * at the box's corner.
 */
export const moveCrossPoint = ({ x, y, width, height }: Rect): Point => ({
  x: x + width + CROSS_GAP_PX,
  y: y + height + CROSS_GAP_PX,
});

export function drawMoveCross(
  group: ChartLayer,
  { x, y }: Point,
  color: string,
  onGrab?: RingGrips["onMove"],
) {
  // Without a listener, as for a hover ring, the cross is only a picture.
  if (onGrab) {
    const grab = createSvgElement("circle", {
      class: "pv-label-move-grab",
      cx: x,
      cy: y,
      r: CROSS_GRAB_RADIUS,
      fill: "transparent",
    });
    makeGrip(grab, "move", onGrab);
    group.node()?.append(grab);
  }
  const arms = `M${x - 5} ${y}h10M${x} ${y - 5}v10`;
  const heads = `M${x - 3} ${y - 2}l-2 2l2 2M${x + 3} ${y - 2}l2 2l-2 2M${x - 2} ${y - 3}l2 -2l2 2M${x - 2} ${y + 3}l2 2l2 -2`;
  const cross = (stroke: string, width: number) =>
    createSvgElement("path", {
      class: "pv-label-move-cross",
      d: arms + heads,
      fill: "none",
      stroke,
      "stroke-width": width,
      "stroke-linecap": "round",
      "stroke-linejoin": "round",
    });
  // The wide white cross must come first: it leaves an edge of 0.9 on both sides of the coloured
  // one, which shows on any background.
  group.node()?.append(cross("#ffffff", 3), cross(color, 1.2));
}

function rotateKnob({ x, y }: Point, onRotate: (press: PointerEvent) => void): SVGElement[] {
  const stem = createSvgElement("line", {
    class: "pv-label-rotate-stem",
    x1: x,
    y1: y,
    x2: x,
    y2: y - STEM_PX,
    ...THIN_LINE,
  });
  // The centre lies a radius beyond the stem, so the two just touch: for a box whose top is at
  // 100, the stem ends at 92 and the centre is at 88.5.
  const knob = createSvgElement("circle", {
    class: "pv-label-rotate",
    cx: x,
    cy: y - STEM_PX - KNOB_RADIUS,
    r: KNOB_RADIUS,
    fill: "#ffffff",
    ...THIN_LINE,
  });
  makeGrip(knob, ROTATE_CURSOR, onRotate);
  return [stem, knob];
}

/**
 * The middles of the sides are sorted out first, so only corners reach the last line. There equal
 * fractions mean top left or bottom right: 0, 0 and 1, 1 give "nwse-resize", while 1, 0 gives
 * "nesw-resize".
 */
export function resizeCursor({ fx, fy }: RingHandle): string {
  if (fx === 0.5) return "ns-resize";
  if (fy === 0.5) return "ew-resize";
  return fx === fy ? "nwse-resize" : "nesw-resize";
}
