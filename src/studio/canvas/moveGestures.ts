// Moving and resizing the selection. Only positions change while the pointer is down; the release
// makes one change to the deck.

import type { ResizeHandle } from "../../base/resizeRect";
import { boundingBox, frameOf } from "../../deck/components/geometry";
import type { EditOp } from "../../deck/deckOps";
import type { Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { type Guide, roundTenth, snapMove, snapResize } from "./boxGeometry";
import type { CanvasParts } from "./canvasParts";
import { startLiveLayout } from "./liveLayout";
import { mapTurnedInFrame, resizeTurned, visibleBox } from "./rotation";
import { isLineElement } from "./selectionLayer";
import { trackPointer } from "./trackPointer";

/** In screen pixels, so that snapping feels the same at every zoom. */
const SNAP_DISTANCE = 6;

/** `onClick` runs when the pointer is released where it was pressed. */
export function startMove(parts: CanvasParts, press: PointerEvent, onClick: () => void): void {
  const drag = startDrag(parts);
  if (!drag) {
    // A locked selection stays where it is, and can be clicked all the same.
    trackPointer(parts, press, { onDrag: () => {}, onEnd: ({ dragged }) => dragged || onClick() });
    return;
  }
  const { moved, others } = drag;
  const frame = boundingBox(moved.map(visibleBox));
  trackPointer(parts, press, {
    onDrag: (event, way) => {
      parts.stage.classList.add("is-dragging");
      const zoom = parts.view.zoom;
      let dx = way.x / zoom;
      let dy = way.y / zoom;
      const isHorizontal = event.shiftKey && Math.abs(dx) > Math.abs(dy);
      const isVertical = event.shiftKey && !isHorizontal;
      if (isVertical) dx = 0;
      if (isHorizontal) dy = 0;
      let guides: Guide[] = [];
      if (!event.altKey) {
        const at = { ...frame, x: frame.x + dx, y: frame.y + dy };
        const snap = snapMove(at, others.map(visibleBox), SNAP_DISTANCE / zoom);
        if (!isVertical) dx += snap.dx;
        if (!isHorizontal) dy += snap.dy;
        guides = snap.guides.filter(({ axis }) => (axis === "x" ? !isVertical : !isHorizontal));
      }
      drag.show(moved.map((element) => ({ ...frameOf(element), x: element.x + dx, y: element.y + dy })));
      parts.selection.showGuides(guides);
    },
    onEnd: ({ cancelled, dragged }) => {
      drag.end(cancelled);
      if (!dragged && !cancelled) onClick();
    },
  });
}

export function startResize(parts: CanvasParts, press: PointerEvent, handle: ResizeHandle): void {
  const drag = startDrag(parts);
  if (!drag) return;
  const { moved, others } = drag;
  const only = moved.length === 1 ? moved[0] : undefined;
  const frame = only ?? boundingBox(moved.map(visibleBox));
  const minHeight = moved.every(isLineElement) ? 1 : undefined;
  const layout = startLiveLayout(parts, moved);
  parts.stage.classList.add("is-dragging");
  trackPointer(parts, press, {
    threshold: 0,
    onDrag: (event, way) => {
      const zoom = parts.view.zoom;
      const keepsAspect = handle.length === 2 && (event.shiftKey || moved.every(isPicture));
      const stageWay = { x: way.x / zoom, y: way.y / zoom };
      let box = resizeTurned(frame, handle, stageWay, keepsAspect, undefined, minHeight);
      let guides: Guide[] = [];
      // Lines are upright: the edges of a turned element have nothing to meet.
      if (!keepsAspect && !event.altKey && !only?.rotation) {
        const snapped = snapResize(box, handle, others.map(visibleBox), SNAP_DISTANCE / zoom);
        if (snapped.box.w >= 1 && snapped.box.h >= 1) ({ box, guides } = snapped);
      }
      const boxes = only ? [box] : moved.map((element) => mapTurnedInFrame(element, frame, box));
      const live = layout.withRoomForTexts(boxes, handle);
      drag.show(live);
      layout.follow(live);
      parts.selection.showGuides(guides);
    },
    onEnd: ({ cancelled }) => {
      if (!drag.end(cancelled, layout.patchOf)) parts.paint();
      layout.end();
    },
  });
}

/** Stretching only one side would leave it smaller than its frame. */
function isPicture({ kind }: SlideElement): boolean {
  return kind === "image" || kind === "icon";
}

interface Drag {
  /** The selected elements that aren't locked. */
  moved: SlideElement[];
  /** Everything else on the slide. */
  others: SlideElement[];
  /** One box for each moved element. */
  show(boxes: readonly Frame[]): void;
  /** Writes what is shown into the deck, or puts it back. False when the deck stayed as it was. */
  end(cancelled: boolean, patchOf?: PatchOf): boolean;
}

/** Changes other than the frame that follow from a new size. */
type PatchOf = (element: SlideElement, box: Frame) => object;

function startDrag(parts: CanvasParts): Drag | undefined {
  const { controller, stage, selection } = parts;
  const slide = controller.slide();
  const moved = controller.elements().filter(({ locked }) => !locked);
  if (!slide || moved.length === 0) return undefined;
  const others = slide.elements.filter((element) => !moved.includes(element));
  const byElement = (boxes: readonly Frame[]) => new Map(moved.map(({ id }, i) => [id, boxes[i]]));
  let live: readonly Frame[] = moved;
  return {
    moved,
    others,
    show: (boxes) => {
      live = boxes;
      parts.previewBoxes(byElement(boxes));
    },
    end: (cancelled, patchOf) => {
      stage.classList.remove("is-dragging");
      selection.showGuides([]);
      if (!cancelled && commitBoxes(parts, slide, byElement(live), patchOf)) return true;
      parts.previewBoxes(byElement(moved.map(frameOf)));
      return false;
    },
  };
}

/**
 * Writes live boxes into the deck as one step. `slide` is as it was when the gesture began: what an agent took
 * away since then is left out. False when nothing has moved.
 */
function commitBoxes(
  { controller }: Pick<CanvasParts, "controller">,
  slide: Slide,
  live: ReadonlyMap<string, Frame>,
  patchOf: PatchOf = () => ({}),
): boolean {
  const current = controller.deck.slides.find(({ id }) => id === slide.id);
  const ops = slide.elements.flatMap((element): EditOp[] => {
    const box = live.get(element.id);
    if (!box || !current?.elements.some(({ id }) => id === element.id)) return [];
    const { x, y, w, h } = box;
    const hasMoved = x !== element.x || y !== element.y || w !== element.w || h !== element.h;
    if (!hasMoved) return [];
    const patch = {
      x: roundTenth(x),
      y: roundTenth(y),
      w: roundTenth(w),
      h: roundTenth(h),
      ...patchOf(element, box),
    };
    return [{ op: "updateElement", slideId: slide.id, elementId: element.id, patch }];
  });
  return controller.apply(ops) !== null;
}
