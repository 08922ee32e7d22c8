// What the editor draws over a chart: rings, handles and tips. Each function draws the plain records that it is given
// into a group of its own in the focus layer, in chart coordinates, in place of what that group showed before.

import { type ChartLayer, EDITOR_ONLY_CLASS } from "../../chart/draw/layers";

export const SELECTION_COLOR = "#2563EB";
export const HOVER_COLOR = "#F08C2E";

/** The layer's group of this class. Only elements that set `pointer-events` themselves take the pointer there. */
export function editorOverlayGroup(layer: ChartLayer, className: string): ChartLayer {
  const found = layer.selectChild<SVGGElement>(`g.${className}`);
  if (!found.empty()) return found;
  return layer.append("g").attr("class", `${className} ${EDITOR_ONLY_CLASS}`).attr("pointer-events", "none");
}

/** Makes an element of an overlay take presses, which then reach neither the chart nor its frame. */
export function makeGrip(element: SVGElement, cursor: string, onPress: (press: PointerEvent) => void) {
  element.setAttribute("pointer-events", "all");
  element.style.cursor = cursor;
  element.addEventListener("pointerdown", (press) => {
    press.preventDefault();
    press.stopPropagation();
    onPress(press);
  });
  for (const type of ["click", "dblclick"])
    element.addEventListener(type, (event) => event.stopPropagation());
}
