/*
 * Builds the card of one stored deck and handles opening, renaming and its menu. The latest
 * summary is kept in a variable that the texts, the thumbnail and the rename field all read, and
 * `update` replaces it. The card changes no deck itself: it calls the given actions, and a new
 * title shows once a new summary comes in. Thumbnails go through a queue that the caller passes
 * in.
 */
import { type DeckSummary, loadDeckCover } from "../../deck/storage/deckStorage";
import { emptyThumbFrame, slideThumb } from "../../slides/render/slideThumb";
import type { ThumbQueue } from "../../slides/render/thumbQueue";
import { element } from "../../ui/element";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { openPopover, popoverDivider, popoverItem } from "../../ui/popups/popover";
import { relativeTimeLabel } from "../relativeTime";
import { barButton, toggled } from "../shell/barParts";
import { enterGrid, skipEntry } from "./pageParts";

export interface DeckCardActions {
  open(id: string, from: DOMRect): void;
  rename(id: string, title: string): Promise<void>;
  duplicate(id: string): Promise<void>;
  remove(id: string): Promise<void>;
}

export interface DeckCard {
  readonly el: HTMLElement;
  title(): string;
  update(deck: DeckSummary): void;
  /** Call it for changes that the summary doesn't include, such as a picture that has loaded. */
  redrawThumb(): void;
  flyIn(from: DOMRect): void;
}

const FLIGHT = { duration: 300, easing: "cubic-bezier(.22, 1, .36, 1)" };

export function createDeckCard(
  summary: DeckSummary,
  index: number,
  actions: DeckCardActions,
  thumbs: ThumbQueue,
): DeckCard {
  const { id } = summary;
  let deck = summary;
  const frame = emptyThumbFrame();
  const title = element("div", "pvs-hm-deck-title");
  const meta = element("div", "pvs-hm-deck-meta");
  const more = barButton({
    className: "pvs-hm-more",
    icon: "more",
    name: "Deck actions",
    onClick: toggled(() => openPopover(more, menu(), { className: "pvs-menu", placement: "below-end" })),
  });
  const el = element("div", "pvs-hm-deck", frame, more, title, meta);
  Object.assign(el, { tabIndex: 0, role: "group" });
  el.dataset.deck = id;

  function showTexts() {
    // The accessible name, the visible text and the tooltip are set together, so that an untitled
    // deck has the same fallback in all three.
    el.ariaLabel = title.textContent = title.title = deck.title || "Untitled deck";
    const count = `${deck.slides} ${deck.slides === 1 ? "slide" : "slides"}`;
    // One slide gives "1 slide · 5 min ago"; an empty time label is filtered out, which leaves no
    // dangling dot.
    meta.textContent = [count, relativeTimeLabel(deck.updatedAt)].filter(Boolean).join(" · ");
  }

  function redrawThumb() {
    // The cover is read when the queue runs the callback, so a request that has waited still draws
    // the newest content.
    thumbs.request(frame, () => {
      const cover = loadDeckCover(id);
      const thumb = cover && slideThumb(cover.slide, cover.theme, { n: 1, total: deck.slides });
      // Otherwise the page stands still until every photo in sight is decoded.
      for (const image of thumb?.querySelectorAll("img") ?? []) image.decoding = "async";
      frame.replaceChildren(thumb ?? "");
    });
  }

  function menu(): HTMLElement {
    return element(
      "div",
      "",
      popoverItem("Rename", startRename, { icon: studioIconHtml("edit", 16) }),
      popoverItem("Duplicate", () => void actions.duplicate(id), { icon: studioIconHtml("copy", 16) }),
      popoverDivider(),
      popoverItem("Delete", () => void actions.remove(id), {
        icon: studioIconHtml("trash", 16),
        danger: true,
      }),
    );
  }

  // The field takes the title's place until `finish` swaps them back. Enter and blur save, Escape
  // passes an empty name, which saves nothing.
  function startRename() {
    const field = element("input", "pvs-hm-rename");
    Object.assign(field, { value: deck.title, ariaLabel: "Deck name", spellcheck: false });
    const editing = new AbortController();
    const finish = (newTitle: string) => {
      // The listeners go first: removing a focused field can fire blur, which would finish a
      // second time and save the text that Escape has just dropped.
      editing.abort();
      field.replaceWith(title);
      if (newTitle && newTitle !== deck.title) void actions.rename(id, newTitle);
    };
    const onKey = (event: KeyboardEvent) => {
      // Keeps typed keys from the card's own Enter handler and from shortcuts further up.
      event.stopPropagation();
      // While an input method is composing, Enter confirms the characters and must not end the
      // rename.
      if (event.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
      finish(event.key === "Enter" ? field.value.trim() : "");
      // Only the keyboard path returns the focus to the card; after a blur it stays where the user
      // has put it.
      el.focus();
    };
    field.addEventListener("keydown", onKey, { signal: editing.signal });
    field.addEventListener("blur", () => finish(field.value.trim()), { signal: editing.signal });
    title.replaceWith(field);
    field.focus();
    field.select();
  }

  const open = () => actions.open(id, frame.getBoundingClientRect());
  // A press that selects text in the rename field may be released anywhere on the card.
  let isPressedOnControl = false;
  // `Element` rather than `HTMLElement`, because the target may be an SVG icon inside a button.
  const isControl = (target: EventTarget | null) =>
    target instanceof Element && !!target.closest("button, input");
  el.addEventListener("pointerdown", ({ target }) => {
    isPressedOnControl = isControl(target);
  });
  // Both ends of the click have to be off the controls. The second check also covers a button that
  // is clicked by keyboard, without a pointerdown.
  el.addEventListener("click", ({ target }) => !isPressedOnControl && !isControl(target) && open());
  el.addEventListener("keydown", (event) => {
    // Enter on the actions button bubbles up to here too, and must not open the deck.
    if (event.key !== "Enter" || event.target !== el) return;
    // The slide's shortcuts are back by the time the key gets there, and would edit the selected text.
    event.stopPropagation();
    open();
  });
  el.addEventListener("contextmenu", (event) => {
    // The rename field keeps the browser's own menu, with its paste and spelling entries.
    if (event.target instanceof HTMLInputElement) return;
    event.preventDefault();
    openPopover(null, menu(), { className: "pvs-menu", at: { x: event.clientX, y: event.clientY } });
  });
  enterGrid(el, index);
  showTexts();
  redrawThumb();

  return {
    el,
    title: () => deck.title,
    update(next) {
      const isChanged = next.updatedAt !== deck.updatedAt;
      deck = next;
      // Runs even for an unchanged deck, since its relative time grows older.
      showTexts();
      if (isChanged) redrawThumb();
    },
    redrawThumb,
    flyIn(from) {
      skipEntry(el);
      el.scrollIntoView({ block: "nearest" });
      // Measured after the scrolling, which moves the frame.
      const to = frame.getBoundingClientRect();
      // A card that isn't laid out measures zero, and the scale below would divide by it.
      if (to.width === 0 || to.height === 0) return;
      thumbs.drawNow(frame);
      // The frame starts on top of `from` and eases back to its own place. From 800 × 450 at (100,
      // 50) to 200 × 112.5 at (300, 400) it begins with translate(-200px, -350px) scale(4, 4).
      // This relies on the transform origin at the top left, which the styles set.
      const moved = `translate(${from.left - to.left}px, ${from.top - to.top}px)`;
      const transform = [`${moved} scale(${from.width / to.width}, ${from.height / to.height})`, "none"];
      const flight = frame.animate({ transform }, FLIGHT);
      el.classList.add("is-flying");
      // Cancelling counts as landing as well, or the card would stay raised above the others.
      flight.onfinish = flight.oncancel = () => el.classList.remove("is-flying");
    },
  };
}
