// The position of the datasheet panel, in px of the window.
import { frameRect, type Point, type Rect } from "../../base/rect";
import type { ResizeHandle } from "../../base/resizeRect";
import { element } from "../../ui/element";
import { trackDrag } from "../../ui/trackDrag";
import { clampRectInto, resizeFrameRect } from "../core/frame/frameGeometry";

const SHEET_PANEL_MIN_WIDTH = 320;
const SHEET_PANEL_MIN_HEIGHT = 220;
const SHEET_PANEL_HANDLES: readonly ResizeHandle[] = ["n", "s", "e", "w", "nw", "ne", "sw", "se"];

/** Shared by all charts, for the life of the page. */
let lastSheetPanelRect: Rect | undefined;

/** Places the panel where the last one was left, and lets the user move it by its head and resize it by its edges. */
export function mountPanelFrame(panel: HTMLElement, head: HTMLElement, signal: AbortSignal): void {
  let rect: Rect;
  const place = (wanted: Rect) => {
    rect = clampRectInto(wanted, viewportRect());
    lastSheetPanelRect = rect;
    const { x, y, width, height } = rect;
    Object.assign(panel.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
  };
  const dragBy = (grip: HTMLElement, dragged: (start: Rect, delta: Point) => Rect) => {
    const onPress = (press: PointerEvent) => {
      if (press.button !== 0 || (press.target instanceof Element && press.target.closest("button"))) return;
      press.preventDefault();
      const start = rect;
      panel.classList.add("pv-sheet-panel--dragging");
      trackDrag(press, {
        signal,
        thresholdPx: 0,
        captureOn: grip,
        onMove: (_, delta) => place(dragged(start, delta)),
        onEnd({ cancelled }) {
          panel.classList.remove("pv-sheet-panel--dragging");
          if (cancelled) place(start);
        },
      });
    };
    grip.addEventListener("pointerdown", onPress, { signal });
  };

  dragBy(head, (start, { x, y }) => ({ ...start, x: start.x + x, y: start.y + y }));
  for (const name of SHEET_PANEL_HANDLES) {
    const handle = panel.appendChild(element("div", "pv-sheet-panel__handle"));
    handle.dataset.h = name;
    dragBy(handle, (start, { x: dx, y: dy }) => {
      const limits = {
        minWidth: SHEET_PANEL_MIN_WIDTH,
        minHeight: SHEET_PANEL_MIN_HEIGHT,
        host: viewportRect(),
      };
      return resizeFrameRect(start, name, { dx, dy }, limits);
    });
  }
  window.addEventListener("resize", () => place(rect), { signal });
  place(lastSheetPanelRect ?? defaultSheetPanelRect());
}

function defaultSheetPanelRect(): Rect {
  const viewport = viewportRect();
  const width = Math.min(560, viewport.width - 40);
  return { x: viewport.width - width - 24, y: 72, width, height: Math.min(420, viewport.height - 40) };
}

const viewportRect = () => frameRect({ width: window.innerWidth, height: window.innerHeight });
