// What an open editor belongs to. Meanwhile another device or an agent may move, change or delete it.
import type { EditOp } from "../deck/deckOps";
import type { LiveEdit } from "../deck/deckStore";
import { type ElementKind, newId, type Slide, type SlideElement } from "../deck/model/schemas";
import { findElement, findSlide } from "../deck/model/slideReads";
import type { StudioController } from "./studioController";

interface Place<Kind extends SlideElement> {
  slide: Slide;
  element: Kind;
}

/** Returns the operations that write the editor's content into the element as it is by now. */
type Edit<Kind extends SlideElement> = (place: Place<Kind>) => readonly EditOp[];

const NOUNS: Partial<Record<ElementKind, string>> = { chart: "chart", table: "table" };

export class EditedElement<Kind extends SlideElement> {
  readonly #controller: StudioController;
  readonly #steps: LiveEdit;
  readonly #slideIndex: number;
  #known: Place<Kind>;

  constructor(controller: StudioController, slide: Slide, element: Kind) {
    this.#controller = controller;
    this.#steps = controller.liveEdit();
    this.#slideIndex = controller.deck.slides.indexOf(slide);
    this.#known = { slide, element };
  }

  /** As the editor has last read or written it. */
  get known(): Kind {
    return this.#known.element;
  }

  /** As it is in the deck; undefined once it is deleted. */
  get present(): Place<Kind> | undefined {
    const slide = findSlide(this.#controller.deck, this.#known.slide.id);
    const element = slide && findElement(slide, this.known.id);
    return slide && this.#isOfKind(element) ? { slide, element } : undefined;
  }

  /** The operations of an edit, after those that bring back an element that was deleted, or its slide. */
  opsOf(edit: Edit<Kind>): EditOp[] {
    const { present } = this;
    if (present) return [...edit(present)];
    const slide = findSlide(this.#controller.deck, this.#known.slide.id);
    if (slide && findElement(slide, this.known.id)) {
      // Something else has taken its id.
      this.#known = { slide, element: { ...this.known, id: newId("el") } };
    }
    const element = this.known;
    const restored = slide ? { ...slide, elements: [...slide.elements, element] } : this.#known.slide;
    const ops = edit({ slide: restored, element });
    if (ops.length === 0) return [];
    const restore: EditOp = slide
      ? { op: "addElement", slideId: slide.id, element }
      : { op: "addSlide", slide: restored, index: this.#slideIndex };
    return [restore, ...ops];
  }

  /**
   * Writes an edit in place of what the editor wrote before. `isReplacing` says that others have changed the same thing
   * since: their version is kept then. Returns false if there is nothing to write or the deck refuses it.
   */
  write(edit: Edit<Kind>, isReplacing: boolean): boolean {
    const { deck } = this.#controller;
    const { present } = this;
    const wasSlideDeleted = !findSlide(deck, this.#known.slide.id);
    let isWritten = false;
    this.#steps.run(() => {
      isWritten = this.#controller.apply(this.opsOf(edit)) !== null;
    });
    if (!isWritten) return false;
    if (isReplacing) this.#controller.keepReplaced(deck);
    if (wasSlideDeleted) this.#controller.go(this.#known.slide.id);
    if (!present) {
      const noun = NOUNS[this.known.kind] ?? "text";
      this.#controller.toast(`The ${noun} was deleted while you edited it. It is back with your edits`);
    }
    this.#known = this.present ?? this.#known;
    return true;
  }

  /** Leaves no trace of what was written; false if others have changed the deck since. */
  cancel(): boolean {
    const isCancelled = this.#steps.cancel();
    this.#known = this.present ?? this.#known;
    return isCancelled;
  }

  #isOfKind(element: SlideElement | undefined): element is Kind {
    return element?.kind === this.known.kind;
  }
}
