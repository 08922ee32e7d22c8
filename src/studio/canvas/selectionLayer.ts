// The boxes, handles and guides over the slide. They follow a gesture without a change to the deck.

import { RESIZE_HANDLES, type ResizeHandle } from "../../base/resizeRect";
import { boundingBox } from "../../deck/components/geometry";
import type { Frame, SlideElement } from "../../deck/model/schemas";
import { isLine } from "../../slides/render/shapeSvg";
import { placeElementBox } from "../../slides/render/slideRenderer";
import { element } from "../../ui/element";
import type { Guide } from "./boxGeometry";
import { visibleBox } from "./rotation";

/** Cursors by the direction in which a handle moves, an eighth of a turn apart. */
const CURSORS = ["ew-resize", "nwse-resize", "ns-resize", "nesw-resize"];
/**
 * In degrees, clockwise from the right, as elements turn. A turned element adds its rotation to
 * these.
 */
const HANDLE_ANGLES: Record<ResizeHandle, number> = {
  e: 0,
  se: 45,
  s: 90,
  sw: 135,
  w: 180,
  nw: 225,
  n: 270,
  ne: 315,
};

/**
 * `draw` builds the boxes for a selection; `preview` then moves those same nodes during a gesture,
 * so the handle under the pointer survives it. A later `draw` replaces them all.
 */
export class SelectionLayer {
  readonly el = layer("pvs-sel");
  readonly guides = layer("pvs-guides");
  private readonly boxes = new Map<string, { node: HTMLElement; element: SlideElement }>();
  private group: HTMLElement | undefined;
  private drawnKey = "";

  draw(elements: readonly SlideElement[]): void {
    const key = elements.map(({ id }) => id).join(",");
    // Marks a redraw of the same elements in the same order, as opposed to a new selection.
    this.el.classList.toggle("is-still", key === this.drawnKey);
    this.drawnKey = key;
    this.boxes.clear();
    this.group = undefined;
    this.el.replaceChildren();
    if (elements.length === 0) return;
    const isMulti = elements.length > 1;
    for (const element of elements) {
      const node = layer("pvs-sel-box");
      node.classList.toggle("is-multi", isMulti);
      node.classList.toggle("is-line", !isMulti && isLineElement(element));
      placeElementBox(node, element);
      this.el.append(node);
      this.boxes.set(element.id, { node, element });
    }
    if (isMulti) {
      this.group = layer("pvs-sel-group");
      placeElementBox(this.group, boundingBox(elements.map(visibleBox)));
      this.el.append(this.group);
    }
    // One unlocked element is enough for handles.
    if (elements.every(({ locked }) => locked)) return;
    const [first] = elements;
    // Several elements share the handles of their common frame, which is upright; hence the
    // rotation of 0 below.
    const host = this.group ?? this.boxes.get(first.id)?.node;
    const rotation = isMulti ? 0 : (first.rotation ?? 0);
    const handles = elements.every(isLineElement) ? (["w", "e"] as const) : RESIZE_HANDLES;
    host?.append(...handles.map((handle) => handleNode(handle, rotation)));
  }

  preview(live: ReadonlyMap<string, Frame>): void {
    const shown: Frame[] = [];
    for (const [id, box] of live) {
      const own = this.boxes.get(id);
      // The rotation comes from the element as it was drawn, because the live boxes are unturned
      // frames.
      const placed = { rotation: own?.element.rotation, ...box };
      // The group's frame is measured around the turned outlines, also for an element that has no
      // box here.
      shown.push(visibleBox(placed));
      if (own) placeElementBox(own.node, placed);
    }
    if (this.group && shown.length > 0) placeElementBox(this.group, boundingBox(shown));
  }

  showGuides(guides: readonly Guide[]): void {
    this.guides.replaceChildren(
      ...guides.map(({ axis, at }) => {
        const line = layer(`pvs-guide is-${axis}`);
        line.style[axis === "x" ? "left" : "top"] = `${at}px`;
        return line;
      }),
    );
  }
}

/** A straight one; a connector with a path of its own has a frame like other shapes. */
export function isLineElement(element: SlideElement): boolean {
  return element.kind === "shape" && isLine(element) && !element.path;
}

function handleNode(handle: ResizeHandle, rotation: number): HTMLElement {
  const node = layer("pvs-hnd");
  node.dataset.h = handle;
  // Opposite directions share a cursor, hence the remainder by 4. The top handle at 45 degrees
  // gives 315 / 45 = 7, then 3, `nesw-resize`. Adding 4 keeps the index from going negative: the
  // right handle at -90 degrees gives -2, then 2, `ns-resize`.
  const eighth = Math.round((HANDLE_ANGLES[handle] + rotation) / 45);
  // An unturned box gets no inline cursor.
  if (rotation) node.style.cursor = CURSORS[((eighth % 4) + 4) % 4];
  return node;
}

const layer = (className: string) => element("div", className);
