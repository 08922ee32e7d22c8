// Handles presses, double-clicks and the Space key on the canvas.

import { RESIZE_HANDLES } from "../../base/resizeRect";
import type { Slide } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { isElement, isTextEntry } from "../../ui/focus/focus";
import { expandToGroups, groupMembers } from "../elements/elementGroups";
import { boxBetween, boxesOverlap } from "./boxGeometry";
import type { CanvasParts } from "./canvasParts";
import { startDrawing } from "./drawTool";
import { startMove, startResize } from "./moveGestures";
import { ignoreOpeningClicks } from "./openingClicks";
import { visibleBox } from "./rotation";
import { trackPointer } from "./trackPointer";

/**
 * These are functions because the answers change while the listeners stay bound; they are asked
 * anew at each event.
 */
export interface GestureHooks {
  isActive: () => boolean;
  showsBoard: () => boolean;
  startTextEdit: (elementId: string, selectAll: boolean) => void;
  startCellEdit: (elementId: string, cell: HTMLElement) => void;
}

/** Elements on the board that handle presses themselves; a press anywhere else pans. */
const BOARD_ITEMS = ".pvs-board > *, .pvs-board-item, button, input, textarea, [data-board-hit]";
/** Elements on the slide that handle presses themselves. */
const OWN_PRESSES = ".pvs-sticker, .pvs-empty, [contenteditable='true'], [contenteditable='plaintext-only']";

/**
 * Binds all listeners with the signal of `parts`, so aborting it removes them together.
 */
export function bindGestures(parts: CanvasParts, hooks: GestureHooks): void {
  const { controller, field, signal } = parts;
  const isPanning = bindSpaceKey(parts, hooks);
  ignoreOpeningClicks(
    {
      // While Home covers the slide, it is inert.
      isOnSlide: () => hooks.isActive() && field.closest("[inert]") === null,
      isOnTile: ({ target }) => target !== null && isElement(target) && target.closest(".pvs-empty") !== null,
    },
    signal,
  );

  field.addEventListener(
    "pointerdown",
    (press) => {
      const target = press.target;
      if (!target || !isElement(target)) return;
      // The middle button pans by itself, the left one only while Space is held.
      const pans = press.button === 1 || (press.button === 0 && isPanning());
      if (hooks.showsBoard()) {
        // On the board a left press on empty ground pans even without Space. On an item, only the
        // middle button or Space does, so that items get their own clicks.
        if (!pans && (press.button !== 0 || target.closest(BOARD_ITEMS))) return;
        press.preventDefault();
        startPan(parts, press);
        return;
      }
      // A second pointer pressed during a gesture is ignored, so two gestures never change the
      // same elements at once.
      if (!hooks.isActive() || target.closest(OWN_PRESSES) || parts.isDoing("gesture")) return;
      // The pressed element is found first: when a text edit loses the focus it ends, and the slide is redrawn.
      const handle = RESIZE_HANDLES.find((id) => id === target.closest<HTMLElement>(".pvs-hnd")?.dataset.h);
      const elementId = elementIdAt(target);
      focusField(field);
      // The order of the cases matters: panning comes first so that it works with a drawing tool
      // chosen too, and a drawing tool comes before handles and elements so that one can draw on
      // top of them.
      if (pans) {
        press.preventDefault();
        startPan(parts, press);
      } else if (press.button !== 0) return;
      else if (controller.state.tool !== "select") {
        press.preventDefault();
        startDrawing(parts, press, (id) => hooks.startTextEdit(id, true));
      } else if (handle) startResize(parts, press, handle);
      else if (elementId) pressElement(parts, press, elementId);
      else startMarquee(parts, press);
    },
    { signal },
  );

  field.addEventListener(
    "dblclick",
    (event) => {
      const { target } = event;
      if (!target || !isElement(target) || target.closest(OWN_PRESSES)) return;
      if (!hooks.isActive() || controller.state.tool !== "select") return;
      const element = controller.elements([elementIdAt(target) ?? ""])[0];
      if (element?.kind === "chart") parts.options.openChartEditor?.(element.id);
      else if (element?.kind === "table") {
        // A double-click on a table's frame, outside its cells, starts no edit.
        const cell = target.closest<HTMLElement>("td, th");
        if (cell) hooks.startCellEdit(element.id, cell);
      } else if (element) hooks.startTextEdit(element.id, false);
    },
    { signal },
  );
}

/** The drawn element that a node belongs to. */
export function elementIdAt(target: Element): string | undefined {
  return target.closest<HTMLElement>(".pvs-surface [data-el-id]")?.dataset.elId;
}

/** Focuses the field, which ends any text edit. Text that is selected elsewhere would be copied in place of elements. */
export function focusField(field: HTMLElement): void {
  // The blur comes first so that an edit ends before the field takes the focus. `preventScroll`
  // keeps the browser from scrolling the field into view, which would shift the canvas.
  const focused = field.ownerDocument.activeElement;
  if (focused instanceof HTMLElement && focused !== field.ownerDocument.body) focused.blur();
  field.focus({ preventScroll: true });
  field.ownerDocument.getSelection()?.removeAllRanges();
}

function pressElement(parts: CanvasParts, press: PointerEvent, elementId: string): void {
  const { controller } = parts;
  const slide = controller.slide();
  // A node can outlast its element or belong to something other than this slide; such a press does
  // nothing.
  if (!slide?.elements.some(({ id }) => id === elementId)) return;
  // The selection as it was before the press. The callback below needs it, since the lines in
  // between may already have changed the state.
  const selected = controller.state.selection;
  const wasSelected = selected.includes(elementId);
  const picked = pickedBy(slide, elementId, selected);
  // With Shift, a click removes selected elements from the selection, while a drag moves them along one axis.
  const takesOut = press.shiftKey && picked.every((id) => selected.includes(id));
  if (press.shiftKey && !takesOut) controller.select([...new Set([...selected, ...picked])]);
  else if (!wasSelected) controller.select(picked);
  // What a click does to the selection waits for this callback. If a press on one of several
  // selected elements reduced the selection at once, a drag could no longer move them together.
  startMove(parts, press, () => {
    if (takesOut) controller.select(selected.filter((id) => !picked.includes(id)));
    else if (wasSelected && !press.shiftKey && selected.length > 1) controller.select([elementId]);
  });
}

/** A press selects the whole group, or a single member if the user has entered the group. */
function pickedBy(slide: Slide, elementId: string, selected: readonly string[]): string[] {
  const group = groupMembers(slide, elementId).map(({ id }) => id);
  // In a group of A, B and C with only A selected, a press on B picks B alone, as 1 < 3. With all
  // three selected, 3 < 3 fails and the whole group is picked. The click that follows in
  // `pressElement` then selects one member, which is how the user enters the group.
  const isInside =
    selected.length > 0 && selected.length < group.length && selected.every((id) => group.includes(id));
  return isInside ? [elementId] : expandToGroups(slide, [elementId]);
}

function startMarquee(parts: CanvasParts, press: PointerEvent): void {
  const { controller, stage, view } = parts;
  const slide = controller.slide();
  const start = view.clientToStage(press.clientX, press.clientY);
  const before = controller.state.selection;
  const base = press.shiftKey ? before : [];
  // Measured once at the press, as nothing on the slide moves during a marquee. Elements of the
  // master can't be caught, and turned elements count with the box they visibly take up.
  const boxes = (slide?.elements ?? [])
    .filter(({ layer }) => layer !== "master")
    .map((element) => ({ id: element.id, box: visibleBox(element) }));
  const marquee = element("div", "pvs-marquee");
  trackPointer(parts, press, {
    onDrag: (event) => {
      const { x, y, w, h } = boxBetween(start, view.clientToStage(event.clientX, event.clientY));
      if (!marquee.isConnected) stage.append(marquee);
      Object.assign(marquee.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
      const hits = boxes.filter(({ box }) => boxesOverlap(box, { x, y, w, h })).map(({ id }) => id);
      const widened = slide ? expandToGroups(slide, hits) : hits;
      // Built from `base` each time rather than from the last selection, so elements that the
      // marquee has left again drop out. The set removes those that are in both lists.
      controller.setState({ selection: [...new Set([...base, ...widened])] });
    },
    onEnd: ({ cancelled, dragged }) => {
      marquee.remove();
      // Cancelling brings back the earlier selection, also after drags that changed it. A click on
      // empty ground clears the selection, unless Shift is held.
      if (cancelled) controller.select(before);
      else if (!dragged && !press.shiftKey) controller.select([]);
    },
  });
}

function startPan(parts: CanvasParts, press: PointerEvent): void {
  const { field, view } = parts;
  // The place at the press. `way` is the whole distance since then, so each step adds it to these
  // values: from x = 40, a way of 25 gives 65, however many events it took.
  const { x, y } = view.place;
  field.classList.add("is-panning");
  trackPointer(parts, press, {
    threshold: 0,
    onDrag: (_, way) => view.panTo(x + way.x, y + way.y),
    onEnd: () => field.classList.remove("is-panning"),
  });
}

/** While Space is held, a drag pans. */
function bindSpaceKey({ field, signal }: CanvasParts, { isActive, showsBoard }: GestureHooks): () => boolean {
  let isHeld = false;
  const hold = (on: boolean) => {
    isHeld = on;
    field.classList.toggle("is-pannable", on);
  };
  window.addEventListener(
    "keydown",
    (event) => {
      // In a text field Space has to type a blank, so it neither pans nor changes the cursor
      // there.
      if (event.code !== "Space" || !(isActive() || showsBoard()) || isTextEntry(event.target)) return;
      const target = event.target as Node;
      // Stops the page from scrolling. With the focus elsewhere, as on a button, the default
      // stays, because Space presses that button.
      if (target === document.body || field.contains(target)) event.preventDefault();
      hold(true);
    },
    { signal },
  );
  window.addEventListener("keyup", ({ code }) => code === "Space" && hold(false), { signal });
  // A key released in another window is never reported here.
  window.addEventListener("blur", () => hold(false), { signal });
  // Returned as a function so that each press reads the current state, not the one at binding.
  return () => isHeld;
}
