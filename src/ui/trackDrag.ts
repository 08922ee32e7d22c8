import type { Point } from "../base/rect";

/** How far a pressed pointer moves, in client pixels, before the press counts as a drag. */
export const DRAG_THRESHOLD_PX = 3;

export interface DragOptions {
  /** Called when the threshold is passed, before the first move; at the press itself for a threshold of 0. */
  onStart?(): void;
  /** `delta` is measured from the press, in client pixels. */
  onMove(event: PointerEvent, delta: Point): void;
  /** Called exactly once. `dragged` is false for a click. */
  onEnd(result: { cancelled: boolean; dragged: boolean }): void;
  thresholdPx?: number;
  /** Delivers every move at once, in place of the last one of each animation frame. */
  everyMove?: boolean;
  /** Takes the pointer capture when the drag starts. */
  captureOn?: Element;
  /** Escape is swallowed either way, so that it closes nothing under the pointer. */
  ignoresEscape?: boolean;
  /** Aborting it cancels the drag. */
  signal?: AbortSignal;
}

export interface TrackedDrag {
  cancel(): void;
}

const MODIFIER_KEYS = new Set(["Shift", "Control", "Alt", "Meta"]);

/**
 * Follows the pointer of a press until it is released. Escape and a pointer that the system takes away cancel the
 * drag; other keys are held back while it runs.
 */
export function trackDrag(press: PointerEvent, options: DragOptions): TrackedDrag {
  const { thresholdPx = DRAG_THRESHOLD_PX, captureOn, signal } = options;
  const tracking = new AbortController();
  const listening = { signal: tracking.signal, capture: true };
  let dragged = false;
  let pendingMove: PointerEvent | undefined;
  let frame = 0;

  const deltaOf = (event: PointerEvent) => ({
    x: event.clientX - press.clientX,
    y: event.clientY - press.clientY,
  });
  const start = () => {
    dragged = true;
    setCapture(captureOn, press.pointerId, true);
    holdKeys(tracking.signal, () => options.ignoresEscape || end(true));
    options.onStart?.();
  };
  const deliverMove = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    const event = pendingMove;
    pendingMove = undefined;
    if (event && !tracking.signal.aborted) options.onMove(event, deltaOf(event));
  };
  const end = (cancelled: boolean) => {
    if (tracking.signal.aborted) return;
    tracking.abort();
    cancelAnimationFrame(frame);
    if (dragged) setCapture(captureOn, press.pointerId, false);
    options.onEnd({ cancelled, dragged });
  };
  const follow = (type: `pointer${"move" | "up" | "cancel"}`, listener: (event: PointerEvent) => void) =>
    window.addEventListener(
      type,
      (event) => event.pointerId === press.pointerId && listener(event),
      listening,
    );

  follow("pointermove", (event) => {
    const { x, y } = deltaOf(event);
    if (!dragged && Math.hypot(x, y) < thresholdPx) return;
    if (!dragged) start();
    if (tracking.signal.aborted) return;
    pendingMove = event;
    if (options.everyMove) deliverMove();
    else frame ||= requestAnimationFrame(deliverMove);
  });
  follow("pointerup", () => {
    try {
      deliverMove();
    } finally {
      end(false);
    }
  });
  follow("pointercancel", () => end(true));
  signal?.addEventListener("abort", () => end(true), { signal: tracking.signal });
  if (thresholdPx === 0) start();
  return { cancel: () => end(true) };
}

/** Keeps all keys but the modifiers from the page: a delete or an undo would take away what the pointer holds. */
export function holdKeys(signal: AbortSignal, onEscape: () => void) {
  window.addEventListener(
    "keydown",
    (event) => {
      if (MODIFIER_KEYS.has(event.key)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.key === "Escape") onEscape();
    },
    { signal, capture: true },
  );
}

function setCapture(element: Element | undefined, pointerId: number, isOn: boolean) {
  try {
    if (isOn) element?.setPointerCapture(pointerId);
    else element?.releasePointerCapture(pointerId);
  } catch {
    // If the pointer doesn't exist any more, it can't be captured or released; its cancel event ends the drag.
  }
}
