import type { CanvasParts } from "./canvasParts";

/** The way that a pressed pointer goes before the press counts as a drag, in screen pixels. */
export const DRAG_THRESHOLD = 3;

export interface PointerTrack {
  /** Called once the pointer has gone far enough, with its way from the press in screen pixels. */
  onDrag: (event: PointerEvent, way: { x: number; y: number }) => void;
  /** `dragged` is false for a click. */
  onEnd: (result: { cancelled: boolean; dragged: boolean }) => void;
  threshold?: number;
}

/**
 * Follows the pointer of a press until it is released. The gesture is cancelled when the system takes the
 * pointer away, and by Escape.
 */
export function trackPointer(
  parts: CanvasParts,
  press: PointerEvent,
  { onDrag, onEnd, threshold = DRAG_THRESHOLD }: PointerTrack,
): void {
  const tracking = new AbortController();
  const listening = { signal: tracking.signal, capture: true };
  const finish = parts.begin("gesture");
  let dragged = threshold === 0;

  const end = (cancelled: boolean) => {
    tracking.abort();
    finish(() => onEnd({ cancelled, dragged }));
  };
  const ofPress = (listener: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === press.pointerId) listener(event);
  };
  window.addEventListener(
    "pointermove",
    ofPress((event) => {
      const way = { x: event.clientX - press.clientX, y: event.clientY - press.clientY };
      dragged ||= Math.hypot(way.x, way.y) >= threshold;
      if (dragged) onDrag(event, way);
    }),
    listening,
  );
  window.addEventListener(
    "pointerup",
    ofPress(() => end(false)),
    listening,
  );
  window.addEventListener(
    "pointercancel",
    ofPress(() => end(true)),
    listening,
  );
  window.addEventListener(
    "keydown",
    (event) => {
      // Commands rest: one that deletes or undoes would take away what the pointer holds.
      event.preventDefault();
      event.stopPropagation();
      if (event.key === "Escape") end(true);
    },
    listening,
  );
  parts.signal.addEventListener("abort", () => end(true), listening);
}
