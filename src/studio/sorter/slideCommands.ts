// What the user does with whole slides. Each command is one undo step.
import type { Slide } from "../../deck/model/schemas";
import { newId } from "../../deck/model/schemas";
import type { StudioController } from "../studioController";

export function deleteSlide(controller: StudioController, slideId: string): void {
  if (controller.slides().length <= 1) {
    controller.toast("A deck needs at least one slide");
    return;
  }
  const { store } = controller;
  const result = controller.apply([{ op: "removeSlide", slideId }]);
  if (result) controller.toast("Slide deleted", { label: "Undo", run: () => store.undoStepTo(result.deck) });
}

/** The copy comes right after the slide, and becomes the current one. */
export function duplicateSlide(controller: StudioController, slide: Slide): void {
  const index = controller.deck.slides.indexOf(slide) + 1;
  const [copyId] = controller.apply([{ op: "addSlide", slide: copyOf(slide), index }])?.created ?? [];
  if (copyId) controller.go(copyId);
}

/** A hidden slide stays in the deck; presentations pass it over. */
export function setSlideHidden(controller: StudioController, slideId: string, hidden: boolean): void {
  controller.apply([{ op: "updateSlide", slideId, patch: { hidden } }]);
}

/** Puts the slide into another one's place. */
export function moveSlideTo(controller: StudioController, slideId: string, target: Slide): void {
  const index = controller.deck.slides.findIndex(({ id }) => id === target.id);
  if (index >= 0 && slideId !== target.id) controller.apply([{ op: "moveSlide", slideId, index }]);
}

/** Stands on its own: without the notes of reviewers and without the hosted copies of its charts. */
function copyOf(slide: Slide): Slide {
  const elements = slide.elements.map((element) => {
    if (element.kind !== "chart") return element;
    const { hostedId: _, ...chart } = element;
    return chart;
  });
  return { ...slide, id: newId("s"), elements, stickers: [] };
}
