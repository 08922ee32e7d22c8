// The slide as it is drawn on the canvas, with what an agent does to it and what has just left it.
import type { Deck, Slide } from "../../deck/model/schemas";
import { slideNumber } from "../../deck/model/slideReads";
import { renderSlide } from "../../slides/render/slideRenderer";
import { element } from "../../ui/element";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";

const MAX_INSERTED = 3;
const MAX_REMOVED = 6;

export class SlideSurface {
  readonly el = element("div", "pvs-surface");
  readonly ghosts = element("div", "pvs-ghosts");
  readonly busyLabel = element("div", "pvs-busy");
  private slideId: string | undefined;
  private slide: HTMLElement | undefined;
  private nodes: ReadonlyMap<string, HTMLElement> = new Map();
  private heldIds: readonly string[] = [];

  /** `busy` describes what an agent is doing on the slide. */
  draw(slide: Slide, deck: Deck, busy: string | undefined): void {
    const before = { slide: this.slide, nodes: this.nodes };
    const isSameSlide = this.slideId === slide.id;
    this.slideId = slide.id;
    this.slide = renderSlide(slide, deck.theme, { mode: "edit", page: slideNumber(deck, slide) });
    const nodes = [...this.slide.querySelectorAll<HTMLElement>("[data-el-id]")];
    this.nodes = new Map(nodes.map((node) => [node.dataset.elId ?? "", node]));
    this.el.replaceChildren(this.slide);
    if (before.slide && isSameSlide) this.showChange(before.slide, before.nodes);
    this.hold(this.heldIds);
    this.el.classList.toggle("shimmering", busy !== undefined);
    this.busyLabel.classList.toggle("is-on", busy !== undefined);
    this.busyLabel.textContent = busy ?? "";
  }

  nodeFor(elementId: string): HTMLElement | null {
    return this.nodes.get(elementId) ?? null;
  }

  /** The only selected element: a click on its text writes there. */
  markOnly(elementId: string | undefined): void {
    for (const [id, node] of this.nodes) node.classList.toggle("is-only", id === elementId);
  }

  /** Keeps these elements hidden when the slide is redrawn, and shows those that were hidden before. */
  hold(elementIds: readonly string[]): void {
    for (const id of this.heldIds) setHidden(this.nodeFor(id), false);
    this.heldIds = elementIds;
    for (const id of elementIds) setHidden(this.nodeFor(id), true);
  }

  /** A few new elements pop in, a few removed ones fade out. */
  private showChange(slideBefore: HTMLElement, before: ReadonlyMap<string, HTMLElement>): void {
    if (prefersReducedMotion()) return;
    const added = [...this.nodes].filter(([id]) => !before.has(id));
    if (added.length <= MAX_INSERTED) for (const [, node] of added) node.classList.add("pvs-ins");
    const removed = [...before].filter(([id]) => !this.nodes.has(id));
    if (removed.length === 0 || removed.length > MAX_REMOVED) return;
    for (const [id, node] of before) if (this.nodes.has(id)) node.style.visibility = "hidden";
    slideBefore.style.background = "transparent";
    this.ghosts.replaceChildren(slideBefore);
    const fade = slideBefore.animate({ opacity: [1, 0] }, { duration: 160, easing: "ease-out" });
    const remove = () => slideBefore.remove();
    fade.finished.then(remove, remove);
  }
}

/** Unlike `visibility`, which each of its hundreds of parts would inherit, this takes a chart no time. */
function setHidden(node: HTMLElement | null, isHidden: boolean) {
  if (!node) return;
  node.style.clipPath = isHidden ? "inset(50%)" : "";
  node.ariaHidden = isHidden ? "true" : null;
}
