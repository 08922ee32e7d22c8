// Commands for whole slides. Each is one undo step.
import type { Slide } from "../../deck/model/schemas";
import type { StudioController } from "../studioController";

export function deleteSlide(controller: StudioController, slideId: string): void {
  if (controller.slides().length <= 1) {
    controller.toast("A deck needs at least one slide");
    return;
  }
  void controller.afterEditing((deck) => {
    if (deck.apply([{ op: "removeSlide", slideId }])) controller.toastLastStep("Slide deleted");
  });
}

/** Puts the slide into another one's place. */
export function moveSlideTo(controller: StudioController, slideId: string, target: Slide): void {
  const index = controller.deck.slides.findIndex(({ id }) => id === target.id);
  if (index >= 0 && slideId !== target.id)
    void controller.afterEditing((deck) => deck.apply([{ op: "moveSlide", slideId, index }]));
}
