/*
 * Mounts the studio's canvas on a sample deck without the surrounding panels. The root takes the
 * place of the host element, then a controller over a fresh store links canvas and keys. Slide and
 * tool are set through the controller before the keys are bound.
 */
import { DeckStore } from "../../src/deck/deckStore";
import { mountSlideCanvas } from "../../src/studio/canvas/slideCanvas";
import { bindStudioKeys } from "../../src/studio/keys/studioKeys";
import { StudioController } from "../../src/studio/studioController";
import { injectStudioStyles } from "../../src/studio/styles/studioStyles";
import type { StudioTool } from "../../src/studio/viewState";
import { CONSULTING_DECK } from "../consultingDeck";

/** The slide canvas by itself: `?slide=3` opens a slide, `?tool=rect` takes up a tool. */
export function show(host: HTMLElement) {
  const parameters = new URLSearchParams(location.search);
  const root = document.createElement("div");
  root.className = "pvs-root";
  root.dataset.layer = "slide";
  injectStudioStyles();
  host.replaceWith(root);

  const controller = new StudioController(root, new DeckStore(CONSULTING_DECK));
  const canvas = mountSlideCanvas(controller);
  canvas.el.style.cssText += "position:absolute; inset:0";
  root.append(canvas.el);
  // The address counts slides from 1, so `?slide=3` reads index 2. The number must lie within the
  // deck.
  controller.go(CONSULTING_DECK.slides[Number(parameters.get("slide") ?? 1) - 1].id);
  controller.setState({ tool: (parameters.get("tool") ?? "select") as StudioTool });
  // Stands in for commands whose panels are absent here.
  const nothing = () => {};
  bindStudioKeys(
    controller,
    canvas,
    {
      openChart: nothing,
      insertTable: nothing,
      insertHarvey: nothing,
      openIcon: nothing,
      openAlign: nothing,
    },
    {
      toggleGrid: nothing,
      // A step beyond either end finds no slide, hence the optional access.
      stepSlide: (delta) => controller.go(controller.slides()[controller.slideIndex() + delta]?.id ?? ""),
      showShortcuts: nothing,
      blocked: () => false,
      goHome: nothing,
      focusChat: nothing,
    },
  );
  // For inspecting the state in the browser's console.
  Object.assign(window, { controller, canvas });
}
