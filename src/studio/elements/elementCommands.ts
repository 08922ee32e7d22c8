// Commands for the selected elements. Each is one undo step; one without an effect leaves no step.

import { plainCopy } from "../../base/plainCopy";
import type { EditOp } from "../../deck/deckOps";
import type { Frame, Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { findSlide } from "../../deck/model/slideReads";
import { groundOf } from "../../slides/render/chartColors";
import { refittedFrame } from "../../slides/render/textBoxHeight";
import { type AlignOp, alignBoxes, roundTenth } from "../canvas/boxGeometry";
import { visibleBox } from "../canvas/rotation";
import type { CopiedElement, StudioController } from "../studioController";
import { cloneElement } from "./elementFactories";
import { expandToGroups, groupKey, isGroupable, newGroupId, regroupCopies } from "./elementGroups";
import { readableCopy } from "./wordColors";

export type ReorderTarget = "front" | "forward" | "backward" | "back";
export type GroupState = "grouped" | "can-group" | "none";
/** Null removes a field. */
export type ElementPatch = Readonly<Record<string, unknown>>;

const COPY_OFFSET = 16;

/** Adds an element on top and selects it. False when the deck refused it. */
export function insertElement(controller: StudioController, element: SlideElement): boolean {
  return insertElements(controller, [element]);
}

/** For elements that took a while to load, pass the slide that was shown when the user chose them. */
export function insertElements(
  controller: StudioController,
  elements: readonly SlideElement[],
  slide = controller.slide(),
): boolean {
  if (!slide || !findSlide(controller.deck, slide.id)) return false;
  const ops = elements.map((element): EditOp => ({ op: "addElement", slideId: slide.id, element }));
  if (!controller.apply(ops)) return false;
  if (slide.id === controller.slide()?.id)
    controller.setState({ selection: elements.map(({ id }) => id), tool: "select" });
  return true;
}

export function deleteSelection(controller: StudioController): void {
  const slide = controller.slide();
  if (!slide) return;
  const elements = controller.elements();
  controller.apply(elements.map(({ id }) => ({ op: "removeElement", slideId: slide.id, elementId: id })));
}

export function duplicateSelection(controller: StudioController): void {
  addCopies(controller, copiedSelection(controller));
}

/** False when nothing is selected; what was copied before then stays. */
export function copySelection(controller: StudioController): boolean {
  const copied = copiedSelection(controller);
  if (copied.length === 0) return false;
  controller.clipboard = copied;
  return true;
}

/** Each further paste lands a little further down and right. */
export function pasteClipboard(controller: StudioController): void {
  const copied = controller.clipboard;
  if (copied.length === 0) return;
  controller.clipboard = copied.map(({ element, ground }) => ({
    element: { ...element, x: element.x + COPY_OFFSET, y: element.y + COPY_OFFSET },
    ground,
  }));
  addCopies(controller, copied);
}

/** In points. Elements may leave the slide. */
export function nudgeSelection(controller: StudioController, dx: number, dy: number): void {
  patchSelection(controller, (element) =>
    element.locked ? undefined : { x: element.x + dx, y: element.y + dy },
  );
}

export function reorderSelection(controller: StudioController, target: ReorderTarget): void {
  const slide = controller.slide();
  if (slide) controller.apply(reorderOps(slide, new Set(controller.state.selection), target));
}

/** One element lines up with the slide, several with each other, as they are seen. */
export function alignSelection(controller: StudioController, op: AlignOp): void {
  const elements = controller.elements();
  const before = elements.map(visibleBox);
  const after = alignBoxes(before, op);
  patchSelection(controller, (element) => {
    const i = elements.indexOf(element);
    return {
      x: roundTenth(element.x + after[i].x - before[i].x),
      y: roundTenth(element.y + after[i].y - before[i].y),
    };
  });
}

/** `patchOf` returns an element's changed fields, or nothing. */
export function patchSelection(
  controller: StudioController,
  patchOf: (element: SlideElement) => ElementPatch | undefined,
): void {
  const slide = controller.slide();
  if (!slide) return;
  controller.apply(
    controller.elements().flatMap((element): EditOp[] => {
      const patch = patchOf(element);
      if (!patch || Object.keys(patch).length === 0) return [];
      const fitted = { ...patch, ...frameFor(element, patch, controller.deck.theme) };
      return [{ op: "updateElement", slideId: slide.id, elementId: element.id, patch: fitted }];
    }),
  );
}

/** A text box makes room for larger letters. */
function frameFor(element: SlideElement, patch: ElementPatch, theme: Theme): Partial<Frame> {
  if (element.kind !== "text" || !patch.style) return {};
  const after = { ...element, ...patch, style: { ...element.style, ...patch.style } };
  const frame = refittedFrame(element, after, theme);
  return frame.h === element.h ? {} : frame;
}

function groupableSelection(controller: StudioController): SlideElement[] {
  return controller.elements().filter(isGroupable);
}

/** Whether the selection can be ungrouped, be grouped, or neither. */
export function groupState(controller: StudioController): GroupState {
  const selected = groupableSelection(controller);
  const keys = new Set(selected.map(groupKey));
  const [key] = keys;
  if (keys.size === 1 && key !== undefined) {
    const members = controller.slide()?.elements.filter((element) => groupKey(element) === key) ?? [];
    if (members.length > 1) return "grouped";
  }
  return selected.length > 1 ? "can-group" : "none";
}

/** Groups whose members are selected are merged into the new one. */
export function groupSelection(controller: StudioController): void {
  const slide = controller.slide();
  if (!slide) return;
  const ids = expandToGroups(
    slide,
    groupableSelection(controller).map(({ id }) => id),
  );
  if (ids.length < 2) return;
  const patch = { groupId: newGroupId(), groupName: null };
  const ops = ids.map((elementId): EditOp => ({ op: "updateElement", slideId: slide.id, elementId, patch }));
  if (controller.apply(ops)) controller.select(ids);
}

/** A component that is ungrouped stops being one. */
export function ungroupSelection(controller: StudioController): void {
  const slide = controller.slide();
  if (!slide) return;
  const keys = new Set(groupableSelection(controller).flatMap((element) => groupKey(element) ?? []));
  const members = slide.elements.filter(
    (element) => isGroupable(element) && keys.has(groupKey(element) ?? ""),
  );
  const ops = members.map(({ id, name }): EditOp => {
    const patch = { groupId: null, groupName: null, ...(name?.startsWith("cmp:") && { name: null }) };
    return { op: "updateElement", slideId: slide.id, elementId: id, patch };
  });
  if (controller.apply(ops)) controller.select(members.map(({ id }) => id));
}

function copiedSelection(controller: StudioController): CopiedElement[] {
  const slide = controller.slide();
  if (!slide) return [];
  const { theme } = controller.deck;
  return controller.elements().map((element) => {
    return { element: plainCopy(element), ground: groundOf(slide, theme, element) };
  });
}

function addCopies(controller: StudioController, copied: readonly CopiedElement[]): void {
  const slide = controller.slide();
  if (!slide) return;
  const copies = regroupCopies(copied.map(({ element }) => cloneElement(element, COPY_OFFSET, COPY_OFFSET)));
  const result = { ...slide, elements: [...slide.elements, ...copies] };
  const ops = copies.map((copy, i): EditOp => {
    const element = readableCopy(copy, result, controller.deck.theme, copied[i].ground);
    return { op: "addElement", slideId: slide.id, element };
  });
  if (controller.apply(ops)) controller.select(copies.map(({ id }) => id));
}

/**
 * The moves that bring the selected elements up or down in drawing order, keeping the order among them.
 * Chrome that lies at the very back stays there: behind it an element could not be seen or reached.
 */
function reorderOps(slide: Slide, selected: ReadonlySet<string>, target: ReorderTarget): EditOp[] {
  const order = slide.elements.map(({ id }) => id);
  const top = order.length - 1;
  const firstFree = slide.elements.findIndex(({ layer }) => layer !== "master");
  const ops: EditOp[] = [];
  const move = (elementId: string, index: number) => {
    const from = order.indexOf(elementId);
    if (from === index) return;
    order.splice(index, 0, ...order.splice(from, 1));
    ops.push({ op: "reorderElement", slideId: slide.id, elementId, index });
  };
  const ids = order.filter((id) => selected.has(id));
  if (target === "front") {
    for (const id of ids) move(id, top);
  } else if (target === "back") {
    for (const id of ids.reverse()) move(id, firstFree);
  } else if (target === "forward") {
    for (const id of ids.reverse()) {
      const next = order.indexOf(id) + 1;
      if (next <= top && !selected.has(order[next])) move(id, next);
    }
  } else {
    for (const id of ids) {
      const previous = order.indexOf(id) - 1;
      if (previous >= firstFree && !selected.has(order[previous])) move(id, previous);
    }
  }
  return order.every((id, i) => id === slide.elements[i].id) ? [] : ops;
}
