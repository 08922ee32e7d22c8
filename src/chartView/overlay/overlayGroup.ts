// What the editor draws over a chart: rings, handles and tips. Each function draws the plain records that it is given
// into a group of its own in the focus layer, in chart coordinates, in place of what that group showed before.

import { type ChartLayer, EDITOR_ONLY_CLASS, raisedLayerGroup } from "../../chart/draw/layers";
import { screenRotation } from "../../chart/draw/svgElements";

export const SELECTION_COLOR = "#2563EB";
export const RANGE_PREVIEW_COLOR = "rgba(37, 99, 235, 0.6)";
export const HOVER_COLOR = "#F08C2E";
/** Marks every overlay element that takes presses. */
export const GRIP_ATTRIBUTE = "data-pv-grip";

/** Clockwise, an eighth of a turn apart. */
const RESIZE_CURSORS = ["ns-resize", "nesw-resize", "ew-resize", "nwse-resize"];

/** The layer's group of this class. Only elements that set `pointer-events` themselves take the pointer there. */
export function editorOverlayGroup(layer: ChartLayer, className: string): ChartLayer {
  const found = layer.selectChild<SVGGElement>(`g.${className}`);
  if (!found.empty()) return found;
  return layer.append("g").attr("class", `${className} ${EDITOR_ONLY_CLASS}`).attr("pointer-events", "none");
}

/** The same for a group of handles, which lies over the rings. */
export const handleGroup = (layer: ChartLayer, className: string): ChartLayer =>
  raisedLayerGroup(layer, className).classed(EDITOR_ONLY_CLASS, true).attr("pointer-events", "none");

/**
 * Makes an element of an overlay take presses, which then reach neither the chart nor its frame. A second call for
 * the same element replaces the first.
 */
export function makeGrip(element: SVGElement, cursor: string, onPress: (press: PointerEvent) => void) {
  element.setAttribute("pointer-events", "all");
  element.setAttribute(GRIP_ATTRIBUTE, "");
  element.onpointerover = () => {
    element.style.cursor = cursorOnScreen(element, cursor);
  };
  element.onpointerdown = (press) => {
    press.preventDefault();
    press.stopPropagation();
    onPress(press);
  };
  element.onclick = stopPropagation;
  element.ondblclick = stopPropagation;
}

/** The cursor of a grip that moves along one axis of the chart. */
export const axisCursor = (movesSideways: boolean) => (movesSideways ? "ew-resize" : "ns-resize");

const stopPropagation = (event: Event) => event.stopPropagation();

/** Turns the cursor with the chart, so that it shows the direction in which the grip moves. */
function cursorOnScreen(grip: SVGElement, cursor: string): string {
  const upright = RESIZE_CURSORS.indexOf(cursor);
  const group = grip.closest("g");
  if (upright < 0 || !group) return cursor;
  const eighths = Math.round(screenRotation(group) / 45);
  return RESIZE_CURSORS[(upright + eighths + 4) % 4];
}
