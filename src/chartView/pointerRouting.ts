import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../chart/graphicId";
import type { ChartViewState } from "./chartViewState";

/** The registered part that an element belongs to; parts that are not registered let the pointer through. */
export function graphicIdFromTarget(
  { svg, graphicItems }: ChartViewState,
  target: EventTarget | null,
): GraphicId | undefined {
  let element = target instanceof Element && svg.contains(target) ? target : null;
  for (; element && element !== svg; element = element.parentElement) {
    const id = element.getAttribute(GRAPHIC_ID_ATTRIBUTE);
    if (id !== null && graphicItems.has(id)) return id;
  }
  return undefined;
}

/** Calls the handlers that the host has put on the parts. */
export function routePointer(view: ChartViewState, signal: AbortSignal) {
  const listen = (
    type: "click" | "contextmenu" | "mouseover" | "mouseout",
    isMeant: (event: MouseEvent, id: GraphicId) => boolean = () => true,
  ) =>
    view.svg.addEventListener(
      type,
      (event) => {
        const id = graphicIdFromTarget(view, event.target);
        const item = id === undefined ? undefined : view.graphicItems.get(id);
        if (item && isMeant(event, item.id)) item[`on${type}`]?.({ event, target: item });
      },
      { signal },
    );

  listen("click");
  listen("contextmenu");
  if (!matchMedia("(hover: hover)").matches) return;
  listen("mouseover");
  // Between two elements of one part the pointer stays on it.
  listen("mouseout", (event, id) => graphicIdFromTarget(view, event.relatedTarget) !== id);
}
