/*
 * Builds the bar below the slides once, then keeps it current through notifications. Presses on
 * the view, pager and zoom buttons only call the controller or the canvas. What they change comes
 * back through the "deck" and "state" events and the canvas's view callback, which lead to refresh
 * and showZoom. The bar therefore shows the right state whoever caused the change.
 */
import { element } from "../../ui/element";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { createFlowButtons } from "../deckBuilder/flowButtons";
import type { StudioController } from "../studioController";
import type { StudioView } from "../viewState";
import { barButton } from "./barParts";

export interface BottomBar {
  readonly el: HTMLElement;
  /** Moves to the previous or next slide, and stops at the ends. */
  stepSlide(delta: -1 | 1): void;
}

/**
 * Zoom out passes the inverse of this factor, so one press of each cancels out: 1.2 × 1/1.2 = 1.
 */
const ZOOM_STEP = 1.2;

/** The chat pill, the views with the pager, the zoom and the deck builder's buttons. */
export function createBottomBar(
  controller: StudioController,
  canvas: SlideCanvas,
  chatPill: HTMLElement,
): BottomBar {
  const viewButton = (view: StudioView, label: string) => {
    const button = barButton({
      className: "",
      icon: view,
      iconSize: 14,
      label,
      onClick: () => controller.setState({ view }),
    });
    // Read back in refresh, which compares it with the view in the state to mark the active
    // button.
    button.dataset.view = view;
    return button;
  };
  const views = [viewButton("slide", "Slide"), viewButton("grid", "Grid")];

  const stepSlide = (delta: -1 | 1) => {
    const slides = controller.slides();
    // An index outside the list gives undefined, and then nothing happens: on the first slide, 0 -
    // 1 = -1 finds no slide. The check is needed although the buttons get disabled at the ends,
    // because stepSlide is also handed to callers that don't go through them.
    const slide = slides[controller.slideIndex() + delta];
    if (slide) controller.go(slide.id);
  };
  const previous = barButton({
    className: "pvs-pill-btn",
    icon: "chevronLeft",
    name: "Previous slide",
    onClick: () => stepSlide(-1),
  });
  const next = barButton({
    className: "pvs-pill-btn",
    icon: "chevronRight",
    name: "Next slide",
    onClick: () => stepSlide(1),
  });
  const place = element("div", "pvs-pager-label");
  const pager = element("div", "pvs-pager pvs-float", previous, place, next);

  const zoomValue = element("div", "pvs-zoom-val");
  const zoomButton = (icon: "minus" | "plus" | "fit", name: string, onClick: () => void) =>
    barButton({ className: "pvs-pill-btn", icon, iconSize: 14, name, onClick });
  const zoom = element(
    "div",
    "pvs-zoom pvs-float",
    zoomButton("minus", "Zoom out", () => canvas.zoomBy(1 / ZOOM_STEP)),
    zoomValue,
    zoomButton("plus", "Zoom in", () => canvas.zoomBy(ZOOM_STEP)),
    zoomButton("fit", "Fit", () => canvas.fit()),
  );

  const refresh = () => {
    const { view } = controller.state;
    for (const button of views) {
      const isShown = button.dataset.view === view;
      button.classList.toggle("is-active", isShown);
      button.ariaPressed = String(isShown);
    }
    const index = controller.slideIndex();
    const count = controller.slides().length;
    pager.hidden = view !== "slide" || count < 2;
    place.textContent = `${index + 1} / ${count}`;
    previous.disabled = index === 0;
    // With three slides, index 2 shows "3 / 3" and disables this button, as 2 >= 3 - 1. Using >=
    // also covers a deck without slides, where the limit is -1.
    next.disabled = index >= count - 1;
  };
  const showZoom = () => {
    zoomValue.textContent = `${Math.round(canvas.zoom() * 100)}%`;
  };
  controller.on("deck", refresh);
  controller.on("state", refresh);
  canvas.onView(showZoom);
  // Both labels are created empty and no button is marked yet, so the first state is drawn by
  // hand.
  refresh();
  showZoom();

  // The zoom group is the part that gives way: it gets a class while the flow buttons report that
  // they are crowded.
  const flowButtons = createFlowButtons(controller, (isCrowded) =>
    zoom.classList.toggle("is-crowded", isCrowded),
  );
  const el = element(
    "div",
    "pvs-bottom",
    element("div", "pvs-bottom-left", chatPill),
    element("div", "pvs-bottom-mid", element("div", "pvs-seg pvs-float", ...views), pager),
    element("div", "pvs-bottom-right", zoom, ...flowButtons),
  );
  return { el, stepSlide };
}
