import type { Slide } from "../../deck/model/schemas";
import { REVEAL_STEP_S, REVEAL_WINDOW_MS, revealOrder } from "../../deck/model/slideCards";

/** Lets what an agent puts on a slide enter in waves: titles and shapes, then charts and pictures, then texts. */
export class SlideReveals {
  /** By slide: the elements that it had when the agent began. */
  private readonly before = new Map<string, string>();
  private readonly started = new Map<string, number>();

  /**
   * Call it for each redrawn picture of a slide. A picture drawn during the entrance continues it at the same point.
   */
  play(slide: Slide, picture: HTMLElement, isBusy: boolean): void {
    this.follow(slide, isBusy);
    const start = this.started.get(slide.id);
    if (start === undefined) return;
    const elapsedMs = performance.now() - start;
    if (elapsedMs >= REVEAL_WINDOW_MS) {
      this.started.delete(slide.id);
      return;
    }
    for (const node of picture.querySelectorAll<HTMLElement>(".pvr-el")) {
      const delay = revealOrder(slide, node.dataset.elId ?? "") * REVEAL_STEP_S - elapsedMs / 1000;
      node.style.animation = `pvs-reveal 0.42s var(--ease) ${delay}s both`;
    }
  }

  private follow({ id, elements }: Slide, isBusy: boolean): void {
    if (!isBusy) {
      this.before.delete(id);
      return;
    }
    const now = elements.map((element) => element.id).join();
    const before = this.before.get(id);
    if (before === undefined) {
      this.before.set(id, now);
      this.started.delete(id);
    } else if (before !== now && !this.started.has(id)) this.started.set(id, performance.now());
  }
}
