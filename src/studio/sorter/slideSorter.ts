// The grid of all slides, on the canvas's board.
import type { StudioController } from "../studioController";

export interface SlideSorter {
  readonly el: HTMLElement;
  /** Where the card's picture is in the window. */
  cardRect(slideId: string): DOMRect | null;
  /** `from` is the window rectangle that the current slide's card comes out of. */
  setActive(on: boolean, from?: DOMRect): void;
  dispose(): void;
}

/** The caller puts the element on the board. */
export function mountSlideSorter(_controller: StudioController): SlideSorter {
  const el = document.createElement("div");
  el.className = "pvs-grid";
  return { el, cardRect: () => null, setActive: () => {}, dispose: () => el.remove() };
}
