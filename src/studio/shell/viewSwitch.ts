import type { DeckPhase } from "../../deck/model/schemas";
import { isStorylineSlide } from "../../deck/model/slideReads";
import { closePopover } from "../../ui/popups/popover";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { SlideSorter } from "../sorter/slideSorter";
import type { StudioController } from "../studioController";
import type { StudioView } from "../viewState";

/**
 * Shows the slide or the grid of slides, as set in the Studio's state, and switches between them with the deck's
 * phase.
 */
export function switchViews(controller: StudioController, canvas: SlideCanvas, sorter: SlideSorter): void {
  let shown: StudioView = "slide";
  let phase = controller.deck.phase;

  const show = () => {
    const { view } = controller.state;
    controller.root.dataset.layer = view;
    controller.root.dataset.mode = controller.deck.mode;
    sorter.el.classList.toggle("is-on", view === "grid");
    if (view === shown) return;
    const from =
      view === "grid"
        ? canvas.stage.getBoundingClientRect()
        : (sorter.cardRect(controller.state.slideId) ?? undefined);
    shown = view;
    const tools = controller.root.querySelector(".pvs-toolbar");
    // The grid hides the tools.
    const hadFocus = [canvas.el, tools].some((part) => part?.contains(document.activeElement));
    canvas.setBoard(view === "grid");
    canvas.setActive(view === "slide", from);
    sorter.setActive(view === "grid", from);
    if (view === "grid") closePopover();
    if (hadFocus) focusView(canvas, view);
  };
  const followPhase = () => {
    const previous = phase;
    phase = controller.deck.phase;
    // Whoever edits something while an agent sets the phase goes on: elsewhere, the next letters would be shortcuts.
    if (phase !== previous && !controller.editors.areOpen) viewForPhase(controller, previous);
  };

  controller.on("store", () => {
    phase = controller.deck.phase;
  });
  controller.on("deck", () => {
    followPhase();
    show();
  });
  controller.on("state", (changed) => {
    // Tools draw on the slide, so choosing one leaves the grid.
    const { tool, view } = controller.state;
    if (changed.includes("tool") && tool !== "select" && view === "grid")
      controller.setState({ view: "slide" });
    show();
  });
  show();
}

/** Gives the keyboard to the slide, or to its card in the grid. */
export function focusView(canvas: SlideCanvas, view: StudioView): void {
  const target = view === "grid" ? ".pvs-card.is-current" : ".pvs-field";
  canvas.el.querySelector<HTMLElement>(target)?.focus({ preventScroll: true });
}

/** Opens the storyline's slide in the phase "storyline", and the grid where a phase is about all slides. */
function viewForPhase(controller: StudioController, previous: DeckPhase): void {
  const { deck, state } = controller;
  if (deck.phase === "storyline") {
    const storyline = deck.slides.find(isStorylineSlide);
    if (storyline) controller.go(storyline.id);
    controller.setState({ view: "slide" });
  } else if (
    deck.phase === "outline" ||
    previous === "storyline" ||
    previous === "outline" ||
    state.view === "grid"
  )
    controller.setState({ view: "grid" });
}
