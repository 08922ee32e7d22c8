import type { Point } from "../../base/rect";
import { holdKeys, trackDrag } from "../../ui/trackDrag";
import type { CanvasParts } from "./canvasParts";

export interface PointerTrack {
  /** Called once the pointer has moved far enough, with its distance from the press in screen pixels. */
  onDrag: (event: PointerEvent, way: Point) => void;
  /** `dragged` is false for a click. */
  onEnd: (result: { cancelled: boolean; dragged: boolean }) => void;
  threshold?: number;
}

/** Follows the pointer of a press as a gesture of the canvas, which doesn't paint until it has ended. */
export function trackPointer(
  parts: CanvasParts,
  press: PointerEvent,
  { onDrag, onEnd, threshold }: PointerTrack,
): void {
  const finish = parts.begin("gesture");
  const pressed = new AbortController();
  const drag = trackDrag(press, {
    thresholdPx: threshold,
    everyMove: true,
    signal: parts.signal,
    onMove: onDrag,
    onEnd: (result) => {
      pressed.abort();
      finish(() => onEnd(result));
    },
  });
  // Unlike in other drags, the keys are held back from the press on: the pressed element is already selected.
  holdKeys(pressed.signal, () => drag.cancel());
}
