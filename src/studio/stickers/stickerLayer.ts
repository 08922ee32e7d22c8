// Review notes on the canvas: a numbered dot for each sticker of the current slide, and at most one open note.
// The layer holds no data of its own; it follows the deck and the controller's `openSticker`.
import type { Point } from "../../base/rect";
import type { Sticker } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { trackDrag } from "../../ui/trackDrag";
import { roundTenth } from "../canvas/boxGeometry";
import { VIEW_INSETS } from "../canvas/canvasView";
import type { StudioController } from "../studioController";
import { createStickerNote, type StickerNote } from "./stickerNote";
import {
  droppedSticker,
  newStickerSpot,
  stickerAnchorAt,
  stickerFlips,
  stickerPreview,
} from "./stickerPlaces";

/**
 * Turns viewport coordinates of a pointer event into the units that stickers are stored in.
 */
type ClientToStage = (clientX: number, clientY: number) => Point;

interface Marker {
  el: HTMLElement;
  dot: HTMLButtonElement;
  preview: HTMLElement;
}

export function mountStickerLayer(
  controller: StudioController,
  stage: HTMLElement,
  clientToStage: ClientToStage,
): { dispose(): void } {
  const layer = stage.appendChild(element("div", "pvs-stickers"));
  // Keyed by sticker id, so a dot keeps its element, and a running drag its target, when the deck
  // is drawn again.
  const markers = new Map<string, Marker>();
  const end = new AbortController();
  const { signal } = end;
  let note: StickerNote | undefined;
  // A note grows with its text and replies, and each change of height can push it under a bar.
  const noteResizes = new ResizeObserver(() => note && keepInSight(note.el));

  function draw() {
    // Comes before the slide is read: closing commits the note's text, and the loop below must see
    // the deck after that.
    if (note && !note.isFor(controller.slide()?.id, controller.state.openSticker)) closeNote(note);
    const slide = controller.slide();
    for (const [id, { el }] of markers) {
      if (slide?.stickers.some((sticker) => sticker.id === id)) continue;
      markers.delete(id);
      el.remove();
    }
    // An existing marker is updated in place; its number is the index plus one, so it changes when
    // an earlier sticker goes.
    slide?.stickers.forEach((sticker, index) => {
      const marker = markers.get(sticker.id) ?? addMarker(sticker.id);
      const isOpen = sticker.id === controller.state.openSticker;
      showSticker(marker, sticker, index + 1, isOpen);
      if (!isOpen) return;
      // Created once per opening and only updated afterwards, so that redrawing doesn't replace
      // the fields someone is typing in.
      if (!note) {
        note = createStickerNote(controller, slide.id, sticker.id);
        marker.el.append(note.el);
        noteResizes.observe(note.el);
      }
      note.update(sticker);
    });
  }

  // `note` is cleared before the commit, since the draw that the commit causes would otherwise
  // find the same note and close it again.
  function closeNote(closed: StickerNote) {
    // The commit changes the deck, which draws the layer again.
    note = undefined;
    noteResizes.disconnect();
    closed.commit();
    closed.el.remove();
  }

  function addMarker(id: string): Marker {
    const dot = element("button", "pvs-sticker-dot");
    dot.type = "button";
    // `el` is declared further down, which works because the listener runs only after this
    // function has returned.
    dot.addEventListener("pointerdown", (press) => pressDot(press, id, el));
    // A click without a pointer comes from the keyboard.
    dot.addEventListener("click", ({ detail }) => detail === 0 && toggleNote(id));
    const preview = element("span", "pvs-sticker-preview");
    const el = layer.appendChild(element("div", "pvs-sticker", dot, preview));
    el.dataset.sticker = id;
    const marker = { el, dot, preview };
    markers.set(id, marker);
    return marker;
  }

  // Changes only the controller's state; the "state" event then makes `draw` open or close the
  // note.
  function toggleNote(id: string) {
    controller.setState({ openSticker: controller.state.openSticker === id ? null : id });
  }

  // The sticker is looked up at each press, because the marker outlives many versions of the deck
  // and a drag must start from the current position.
  function pressDot(press: PointerEvent, stickerId: string, el: HTMLElement) {
    const slide = controller.slide();
    const sticker = slide?.stickers.find(({ id }) => id === stickerId);
    if (press.button !== 0 || !slide || !sticker) return;
    // Keeps the press from also reaching the canvas elements around the layer.
    press.stopPropagation();
    const start = clientToStage(press.clientX, press.clientY);
    let corner: Point = sticker;
    trackDrag(press, {
      everyMove: true,
      signal,
      onMove({ clientX, clientY }) {
        const { x, y } = clientToStage(clientX, clientY);
        // Adds the pointer's whole way since the press to the original corner, so rounding doesn't
        // add up and the dot doesn't jump to the pointer. From x = 100, a press at 111 and a
        // pointer at 131 give 120.
        corner = { x: roundTenth(sticker.x + x - start.x), y: roundTenth(sticker.y + y - start.y) };
        moveTo(el, corner);
      },
      // A cancelled drag puts the dot back, and a finished one changes the deck in one step, as
      // the moves before it touched only the element. Without a drag it was a click, which adds a
      // sticker if that tool is active and toggles the note otherwise.
      onEnd({ cancelled, dragged }) {
        if (cancelled) moveTo(el, sticker);
        else if (dragged)
          controller.apply([
            { op: "updateSticker", slideId: slide.id, stickerId, patch: droppedSticker(slide, corner) },
          ]);
        else if (controller.state.tool === "sticker") placeSticker(controller, start);
        else toggleNote(stickerId);
        // A drop that changes nothing, such as one beyond the same edge, sends no deck event.
        if (!dragged || signal.aborted) return;
        draw();
        // A moved note keeps its size, so the resize observer wouldn't report it.
        if (note) keepInSight(note.el);
      },
    });
  }

  const subscriptions = [
    controller.on("deck", draw),
    controller.on("state", (changed) => {
      // Other changes of the state, such as the tool, don't alter what the layer shows.
      if (changed.includes("slideId") || changed.includes("openSticker")) draw();
    }),
  ];
  draw();

  return {
    dispose() {
      // Ends a drag that is still running; its `onEnd` sees the aborted signal and doesn't draw
      // again.
      end.abort();
      noteResizes.disconnect();
      for (const unsubscribe of subscriptions) unsubscribe();
      // Saves what was typed last. The subscriptions are gone by now, so this commit doesn't draw
      // into a layer about to be removed.
      note?.commit();
      layer.remove();
    },
  };
}

/** Adds an empty sticker at a point of the current slide and puts the caret into its note. */
export function placeSticker(controller: StudioController, point: Point): void {
  const slide = controller.slide();
  if (!slide) return;
  // The spot may differ from the point, while the anchor below is looked up at the point itself.
  const { x, y } = newStickerSpot(slide, point);
  const sticker = {
    x: roundTenth(x),
    y: roundTenth(y),
    text: "",
    anchorId: stickerAnchorAt(slide, point.x, point.y),
  };
  // Without a created id there is nothing to open, and the tool stays as it is.
  const id = controller.apply([{ op: "addSticker", slideId: slide.id, sticker }])?.created[0];
  if (!id) return;
  // Setting `openSticker` draws the note, which has to be there before the next line looks for its
  // text field.
  controller.setState({ tool: "select", openSticker: id });
  controller.root.querySelector<HTMLElement>(".pvs-sticker-text")?.focus({ preventScroll: true });
}

function showSticker({ el, dot, preview }: Marker, sticker: Sticker, number: number, isOpen: boolean): void {
  const { noteLeft, noteUp, previewLeft } = stickerFlips(sticker);
  moveTo(el, sticker);
  el.classList.toggle("is-open", isOpen);
  el.classList.toggle("is-flip-x", noteLeft);
  el.classList.toggle("is-flip-y", noteUp);
  el.classList.toggle("is-preview-left", previewLeft);

  dot.textContent = String(number);
  dot.title = dot.ariaLabel = `${sticker.resolved ? "Resolved sticker" : "Sticker"} ${number}`;
  dot.ariaExpanded = String(isOpen);
  dot.classList.toggle("is-resolved", sticker.resolved);

  preview.textContent = stickerPreview(sticker.text);
  // An open note shows the text itself, and an empty sticker has nothing to preview.
  preview.hidden = isOpen || preview.textContent === "";
  preview.classList.toggle("is-resolved", sticker.resolved);
  preview.classList.toggle("is-excluded", !sticker.include);
}

/** Shifts a note up or down until no bar covers it. Notes aren't zoomed, so their lengths are screen pixels. */
function keepInSight(note: HTMLElement): void {
  const marker = note.parentElement;
  if (!marker) return;
  const dot = marker.getBoundingClientRect();
  const height = note.offsetHeight;
  // Worked out from the marker, not from the note's shifted place, so repeated calls don't add up.
  // A flipped note ends at the marker's bottom edge instead of starting at its top.
  const top = marker.classList.contains("is-flip-y") ? dot.bottom - height : dot.top;
  // With insets of, say, 60 above and 80 below in a window 600 high, a note of 300 at 400 moves to
  // 220, a shift of -180px. If it is too tall to fit, the upper limit wins and its top stays in
  // sight.
  const shownTop = Math.max(VIEW_INSETS.top, Math.min(top, innerHeight - VIEW_INSETS.bottom - height));
  note.style.setProperty("--shift-y", `${Math.round(shownTop - top)}px`);
}

function moveTo({ style }: HTMLElement, { x, y }: Point): void {
  style.left = `${x}px`;
  style.top = `${y}px`;
}
