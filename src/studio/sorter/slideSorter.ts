// The grid of all slides, on the canvas's board.
import type { Slide, Theme } from "../../deck/model/schemas";
import { SLIDE_WIDTH } from "../../deck/model/schemas";
import { slideNumber } from "../../deck/model/slideReads";
import { fillPageTokens } from "../../slides/render/pageTokens";
import { renderSlide } from "../../slides/render/slideRenderer";
import { element } from "../../ui/element";
import { isElement } from "../../ui/focus/focus";
import { moveFocusByPlace } from "../../ui/focus/focusByPlace";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import type { StudioController } from "../studioController";
import { openNewSlideMenu } from "./newSlideMenu";
import { createSlideCard, type SlideCard } from "./slideCard";
import { deleteSlide, moveSlideTo } from "./slideCommands";
import { SlideReveals } from "./slideReveal";

/**
 * Cards exist only after the first `setActive(true)`; until then `cardRect` gives null.
 */
export interface SlideSorter {
  readonly el: HTMLElement;
  /** The rectangle of the card's picture in the window. */
  cardRect(slideId: string): DOMRect | null;
  /** `from` is the window rectangle that the current slide's card comes out of. */
  setActive(on: boolean, from?: DOMRect): void;
  dispose(): void;
}

interface ShownCard extends SlideCard {
  /** The data that the picture was drawn from; `page` only if the slide shows its number. */
  drawn?: { slide: Slide; theme: Theme; page: string };
}

/**
 * How long the entrance classes stay on the grid. It has to outlast the 300 ms flight of the
 * current card.
 */
const ENTRANCE_MS = 900;
/** Drawing pauses after this long, so that the page stays responsive. */
const SLICE_MS = 12;

/** The caller puts the element on the board. */
export function mountSlideSorter(controller: StudioController): SlideSorter {
  const mounted = new AbortController();
  const { signal } = mounted;
  // By slide id. A card is kept as long as its slide is listed, and a paint while active removes
  // the others.
  const cards = new Map<string, ShownCard>();
  const reveals = new SlideReveals();
  let isActive = false;
  // Set only during a drag that began on a card here, so drags from elsewhere are ignored.
  let draggedId: string | undefined;
  let entrance = 0;
  let nextSlice = 0;

  const add = element("button", "pvs-card-add");
  add.type = "button";
  add.ariaLabel = "Add slide";
  add.innerHTML = studioIconHtml("plus", 18);
  add.addEventListener("click", () => openNewSlideMenu(controller, add));
  const grid = element("div", "pvs-grid-inner", add);
  const el = element("div", "pvs-grid", grid);

  // Looks the slide up at the time of the event, because a card outlives the versions of its
  // slide. The add tile has no slide id and gives undefined.
  const slideOf = (card: Element | null | undefined) => {
    const id = card instanceof HTMLElement ? card.dataset.slide : undefined;
    return controller.slides().find((slide) => slide.id === id);
  };
  const slideAt = ({ target }: Event) =>
    slideOf(target && isElement(target) ? target.closest(".pvs-card") : null);
  const open = (slide: Slide) => {
    controller.go(slide.id);
    controller.setState({ view: "slide" });
  };

  function paint() {
    if (!isActive) return;
    const { state } = controller;
    const slides = controller.slides();
    // Noted before any card is moved or removed, since both can take the focus away.
    const focused = [...cards.values()].find((card) => card.el === document.activeElement);
    for (const [id, card] of cards) {
      if (slides.some((slide) => slide.id === id)) continue;
      card.el.remove();
      cards.delete(id);
    }
    // Brings the cards into the deck's order with few moves. If the grid holds a, b and the add
    // tile, and the deck now has b before a, then b is put before a, and a is already right. Cards
    // go in before the child at their index, so the add tile stays last.
    for (const [i, slide] of slides.entries()) {
      const { id } = slide;
      const card = cards.get(id) ?? createSlideCard(id, () => deleteSlide(controller, id));
      cards.set(id, card);
      const busy = state.busy[id];
      card.show({
        slide,
        position: i + 1,
        isCurrent: id === state.slideId,
        busy,
        issue: state.issues[id],
        run: state.run,
      });
      // a card that is in its place keeps the focus
      if (grid.children[i] !== card.el) grid.insertBefore(card.el, grid.children[i]);
    }
    // one that was moved or removed, by undo for example, has lost it
    if (focused && document.activeElement !== focused.el) {
      const next = focused.el.isConnected ? focused : cards.get(state.slideId);
      next?.el.focus({ preventScroll: true });
    }
    drawPictures();
  }

  /** The current slide first, the others as time allows: a large deck takes seconds to draw. */
  function drawPictures() {
    // A paint may come while a slice is still waiting, and two runs should not go on side by side.
    cancelAnimationFrame(nextSlice);
    if (!isActive) return;
    const end = performance.now() + SLICE_MS;
    const { slideId } = controller.state;
    // Sorts a copy, so the deck's order is untouched. The other slides keep their order among
    // themselves.
    const slides = [...controller.slides()].sort(
      (a, b) => Number(b.id === slideId) - Number(a.id === slideId),
    );
    for (const slide of slides) {
      if (performance.now() > end) {
        // The next frame starts from the first slide again. Pictures that are up to date return at
        // once from `drawPicture`, so the work goes on where it stopped.
        nextSlice = requestAnimationFrame(drawPictures);
        return;
      }
      drawPicture(slide);
    }
  }

  function drawPicture(slide: Slide) {
    const card = cards.get(slide.id);
    if (!card) return;
    const { deck, state } = controller;
    const { theme } = deck;
    const page = slideNumber(deck, slide);
    // Getting the same object back means that no page number was filled in. Such a slide is
    // compared without its page, so adding or moving others does not redraw it.
    const hasPageNumber = fillPageTokens(slide, page.n, page.total) !== slide;
    const drawn = { slide, theme, page: hasPageNumber ? `${page.n}/${page.total}` : "" };
    const before = card.drawn;
    // Slides and themes are compared by identity, so an edit must produce a new object to be seen
    // here.
    if (before?.slide === slide && before.theme === theme && before.page === drawn.page) return;
    card.drawn = drawn;
    const picture = renderSlide(slide, theme, { mode: "static", page });
    picture.classList.add("pvs-thumb");
    card.frame.replaceChildren(picture);
    reveals.play(slide, picture, state.busy[slide.id] !== undefined);
  }

  function scalePictures() {
    const width = grid.querySelector<HTMLElement>(".pvs-card-frame")?.clientWidth;
    // A frame a quarter as wide as a slide gives 0.25. Without cards, or with no width, the last
    // scale stays.
    if (width) grid.style.setProperty("--thumb-scale", String(width / SLIDE_WIDTH));
  }

  grid.addEventListener("click", (event) => {
    const slide = slideAt(event);
    if (slide) open(slide);
  });
  grid.addEventListener("keydown", (event) => {
    // Takes the focused element itself, not the card around it, so Enter on the delete button
    // presses that button and does not open the slide.
    const slide = slideOf(event.target as Element);
    if (!slide || event.key !== "Enter") return;
    event.preventDefault();
    open(slide);
  });
  moveFocusByPlace(grid, ".pvs-card, .pvs-card-add", signal);

  // Marks at most one card; called without a target it clears the mark.
  const markDrop = (target?: Slide) => {
    for (const [id, card] of cards) card.el.classList.toggle("is-drop", id === target?.id);
  };
  grid.addEventListener("dragstart", (event) => {
    draggedId = slideAt(event)?.id;
    if (!draggedId || !event.dataTransfer) return;
    event.dataTransfer.setData("text/plain", draggedId);
    event.dataTransfer.effectAllowed = "move";
    cards.get(draggedId)?.el.classList.add("is-drag");
  });
  grid.addEventListener("dragover", (event) => {
    if (!draggedId) return;
    const target = slideAt(event);
    markDrop(target?.id === draggedId ? undefined : target);
    // The browser allows a drop only where `dragover` is cancelled.
    if (target) event.preventDefault();
  });
  grid.addEventListener("dragleave", (event) => {
    // This event also fires between elements inside the grid, so the mark goes only when the
    // pointer leaves the grid itself.
    if (!grid.contains(event.relatedTarget as Node | null)) markDrop();
  });
  grid.addEventListener("drop", (event) => {
    const target = slideAt(event);
    if (!draggedId || !target) return;
    event.preventDefault();
    moveSlideTo(controller, draggedId, target);
  });
  // Comes after a cancelled drag as well as after a drop, so the clearing up is done here.
  grid.addEventListener("dragend", () => {
    if (draggedId) cards.get(draggedId)?.el.classList.remove("is-drag");
    draggedId = undefined;
    markDrop();
  });

  const sizes = new ResizeObserver(scalePictures);
  sizes.observe(grid);
  const subscriptions = [
    controller.on("deck", paint),
    controller.on("state", (changed) => {
      // Only fields that the cards show lead to a repaint; a change of tool or view does not.
      if (["busy", "issues", "slideId", "run"].some((field) => changed.some((name) => name === field)))
        paint();
    }),
  ];

  const cardRect = (slideId: string) => cards.get(slideId)?.frame.getBoundingClientRect() ?? null;
  return {
    el,
    cardRect,
    setActive: (on, from) => {
      // Switching off leaves the cards in place, but `paint` and any waiting slice then return
      // early.
      isActive = on;
      if (!on) return;
      // The timer of an earlier entrance would end this one too soon.
      clearTimeout(entrance);
      el.classList.add("is-entering");
      // The current card must exist and be in its place before the flight is measured.
      paint();
      const current = cards.get(controller.state.slideId);
      if (from && current && !prefersReducedMotion()) {
        el.classList.add("is-flying");
        flyFrom(from, current.frame);
      }
      entrance = window.setTimeout(() => el.classList.remove("is-entering", "is-flying"), ENTRANCE_MS);
    },
    dispose: () => {
      mounted.abort();
      clearTimeout(entrance);
      cancelAnimationFrame(nextSlice);
      sizes.disconnect();
      for (const unsubscribe of subscriptions) unsubscribe();
      el.remove();
    },
  };
}

/** The board may be zoomed, so the way is measured in its own pixels. */
function flyFrom(from: DOMRect, frame: HTMLElement): void {
  // Measured in the window, a frame 200 pixels wide on a board zoomed to 0.5 is 100 wide, so
  // `zoom` is 0.5. A distance of 50 window pixels then needs a translation of 100. The scale
  // compares two window widths and needs no correction: from 400 to 100 it starts at 4.
  const to = frame.getBoundingClientRect();
  const zoom = to.width / frame.offsetWidth;
  const move = `translate(${(from.left - to.left) / zoom}px, ${(from.top - to.top) / zoom}px)`;
  const start = `${move} scale(${from.width / to.width}, ${from.height / to.height})`;
  // Both rectangles are matched at their top left corners, so scaling has to start from there too.
  frame.style.transformOrigin = "0 0";
  frame.animate({ transform: [start, "none"] }, { duration: 300, easing: "cubic-bezier(0.2, 0.7, 0.2, 1)" });
}
