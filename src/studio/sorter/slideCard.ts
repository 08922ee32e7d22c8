// One slide of the grid: its picture, its title, and what is happening to it.
import { getArchetype } from "../../composition/archetypes/slideArchetypes";
import type { FlowRun, SlideIssue } from "../../composition/flow/flowTypes";
import type { Slide } from "../../deck/model/schemas";
import { SLIDE_STATUS_CHIPS } from "../../deck/model/slideCards";
import { elementsOfKind, isStorylineSlide, slideTitle } from "../../deck/model/slideReads";
import { richTextPlain } from "../../deck/richText";
import { element } from "../../ui/element";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";

/**
 * All that one repaint of a card needs. The sorter builds it anew for each card on each paint.
 */
export interface CardState {
  slide: Slide;
  /** Counted from 1. */
  position: number;
  isCurrent: boolean;
  /** Describes what an agent is doing on the slide. */
  busy?: string;
  issue?: SlideIssue;
  run: FlowRun | null;
}

export interface CardChip {
  text: string;
  /** Class of its look; grey without one. */
  look?: string;
  title?: string;
  /** Makes the chip a button. */
  press?: () => void;
}

/** The chips of a card, and the words after them. */
function cardChips({ slide, busy, issue, run }: Omit<CardState, "position" | "isCurrent">): {
  chips: CardChip[];
  note?: string;
} {
  const { status } = slide;
  // The exact text "Queued" is a case of its own. It is tested before the general one, which would
  // show it as a note after "Generating" or "Updating".
  if (busy === "Queued") return { chips: [{ text: "Queued", look: "pvs-chip--neutral" }] };
  if (busy !== undefined) {
    // A slide that already has content is updated. For example, a built slide that is busy with
    // "Reading deck" gets the chip "Updating" and that text as its note.
    const isUpdate = status === "built" || status === "edited";
    const text = isUpdate ? "Updating" : run?.action === "wireframe" ? "Wireframing" : "Generating";
    return { chips: [{ text, look: "pvs-chip--primary" }], note: busy };
  }
  // An issue replaces the other chips, but a built slide hides it and keeps its status chip.
  if (issue && status !== "built") {
    const { label, detail, retry } = issue;
    return {
      chips: [
        { text: label, look: "pvs-chip--danger", title: detail },
        { text: "Retry", look: "pvs-chip--choice", press: retry },
      ],
    };
  }
  const chips: CardChip[] = [];
  // Such a slide would otherwise be called empty although it has elements. With the archetype
  // "bridge" it shows only the chip "Bridge"; with no archetype it has no chips.
  const isDrawnByHand = status === "empty" && slide.elements.length > 0;
  if (!isStorylineSlide(slide) && !isDrawnByHand) {
    // A slide that is being generated is busy. One with only that status was left by a window that was closed.
    const { label, chipClass } = SLIDE_STATUS_CHIPS[status === "generating" ? "wireframe" : status];
    chips.push({ text: label, look: chipClass });
  }
  const archetype = getArchetype(slide.archetype ?? "");
  if (archetype) chips.push({ text: archetype.name, look: "pvs-chip--neutral" });
  return { chips };
}

export interface SlideCard {
  readonly el: HTMLElement;
  /** Holds the picture. */
  readonly frame: HTMLElement;
  show(state: CardState): void;
}

/**
 * Builds the elements once; `show` then updates them in place. So the card keeps its focus and its
 * picture over repaints, and the caller alone fills `frame`.
 */
export function createSlideCard(slideId: string, onDelete: () => void): SlideCard {
  const frame = element("div", "pvs-card-frame");
  const notes = element("span", "pvs-card-stickers");
  const remove = element("button", "pvs-card-del");
  remove.type = "button";
  remove.title = remove.ariaLabel = "Delete slide";
  remove.innerHTML = studioIconHtml("trash", 14);
  remove.addEventListener("click", (event) => {
    // The grid opens a slide on any click that reaches it from a card, so a deletion must not
    // bubble up.
    event.stopPropagation();
    onDelete();
  });
  const number = element("span", "pvs-card-no");
  const title = element("span", "pvs-card-title");
  const chipRow = element("span", "pvs-card-chips");
  const el = element(
    "figure",
    "pvs-card",
    frame,
    notes,
    remove,
    element("figcaption", "", number, title, chipRow),
  );
  // The sorter finds the slide of a card by this id.
  el.dataset.slide = slideId;
  el.tabIndex = 0;
  el.draggable = true;

  const show = (state: CardState) => {
    const { slide, position, isCurrent, busy } = state;
    el.classList.toggle("is-current", isCurrent);
    el.ariaCurrent = isCurrent ? "true" : null;
    // The index starts at 0 and stops growing at 14: the third card gets 2, the fifteenth and the
    // fortieth both get 14.
    el.style.setProperty("--i", String(Math.min(position - 1, 14)));
    frame.classList.toggle("shimmering", busy !== undefined);
    // Resolved stickers don't count, and with no open ones the badge is hidden.
    const openNotes = slide.stickers.filter(({ resolved }) => !resolved).length;
    notes.hidden = openNotes === 0;
    notes.replaceChildren(studioIcon("sticker", 12), String(openNotes));
    number.textContent = String(position);
    title.textContent = slideName(slide);
    el.ariaLabel = `Slide ${position}: ${title.textContent}`;
    const { chips, note } = cardChips(state);
    chipRow.replaceChildren(
      ...chips.map(chipElement),
      ...(note ? [element("span", "pvs-gen-line", note)] : []),
    );
  };
  return { el, frame, show };
}

/** Slides drawn by hand have no title element, so their largest own text is used. */
function slideName(slide: Slide): string {
  const title = slideTitle(slide);
  if (title || isStorylineSlide(slide)) return title || "Storyline";
  // Page numbers and footers can be set larger than the slide's own words, and would then become
  // its name.
  const texts = elementsOfKind(slide.elements, "text").filter(
    ({ layer, role }) => layer !== "master" && role !== "footer",
  );
  // `filter` has made a new array, so sorting leaves the slide's elements in their order. A text
  // without a font size counts as 0, and of equal sizes the first wins.
  const [largest] = texts.sort((a, b) => (b.style.fontSize ?? 0) - (a.style.fontSize ?? 0));
  return (
    richTextPlain(largest?.text ?? "")
      .replace(/\s+/g, " ")
      .trim() || "Untitled"
  );
}

function chipElement({ text, look = "", title = "", press }: CardChip): HTMLElement {
  const chip = element(press ? "button" : "span", `pvs-chip ${look}`.trim(), text);
  chip.title = title;
  if (press) {
    chip.addEventListener("click", (event) => {
      // Without this the click would also open the slide.
      event.stopPropagation();
      press();
    });
  }
  return chip;
}
