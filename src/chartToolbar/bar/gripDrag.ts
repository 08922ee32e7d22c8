// Dragging the bar by its grip to the other anchor, with a ghost where it will land.
import type { Rect } from "../../base/rect";
import { element } from "../../ui/element";
import { viewportOf } from "../../ui/popups/placement";
import { trackDrag } from "../../ui/trackDrag";
import type { ToolbarAnchor } from "../host";
import { plainButton } from "./button";
import { iconSlot } from "./icons";
import { type BarScene, insideWindow, moveTo, nearestToolbarAnchor, toolbarSpot } from "./placement";

export interface ToolbarDragOptions {
  bar: HTMLElement;
  grip: HTMLElement;
  /**
   * Read again on every move, so a change of zoom or position during the drag is taken into
   * account.
   */
  readScene(): BarScene;
  /** Without an anchor the drag was cancelled. */
  onDrop(anchor: ToolbarAnchor | undefined): void;
  signal: AbortSignal;
}

/**
 * Pointer travel, in px, that trackDrag is given as its threshold.
 */
const TOOLBAR_DRAG_START_PX = 4;

export function createGrip(): HTMLButtonElement {
  const title = "Drag to move — above the chart or above the slide";
  return plainButton("pv-tb-grip", { "aria-label": "Drag to move the toolbar", title }, iconSlot("grip", ""));
}

export function attachToolbarDrag({ bar, grip, readScene, onDrop, signal }: ToolbarDragOptions): void {
  const ghost = element("div", "pv-tb-ghost");
  const overlay = document.body.appendChild(element("div", "pv-tb-drag-overlay", ghost));

  function showDragging(isOn: boolean) {
    bar.classList.toggle("is-tb-dragging", isOn);
    overlay.classList.toggle("is-shown", isOn);
  }

  function drag(press: PointerEvent) {
    const start = bar.getBoundingClientRect();
    const size = { width: start.width, height: start.height };
    // The bar must already have its left and top set inline in px; an empty value would parse to
    // NaN and spoil every later position.
    const from = { x: Number.parseFloat(bar.style.left), y: Number.parseFloat(bar.style.top) };
    let nearest: ToolbarAnchor | undefined;
    trackDrag(press, {
      signal,
      thresholdPx: TOOLBAR_DRAG_START_PX,
      onMove(_event, delta) {
        const scene = readScene();
        const viewport = viewportOf(bar);
        const at = insideWindow({ x: start.x + delta.x, y: start.y + delta.y }, size, viewport);
        nearest = nearestToolbarAnchor({ ...at, ...size }, scene, viewport);
        // The ghost falls back to the chart when the scene has no slide.
        const rest = (nearest === "slide" && scene.slide) || scene.chart;
        showGhost(ghost, { ...toolbarSpot(rest, size, viewport), ...size });
        showDragging(true);
        // Pointer and rectangles are in screen px, while left and top are in the zoomed layer's
        // own px. At a zoom of 2, a move of 100px on screen adds 50. Using the limited position
        // instead of the raw delta keeps the bar inside the window.
        moveTo(bar, { x: from.x + (at.x - start.x) / scene.zoom, y: from.y + (at.y - start.y) / scene.zoom });
      },
      onEnd({ dragged, cancelled }) {
        // A mere press has shown no ghost and must not report a drop.
        if (!dragged) return;
        showDragging(false);
        onDrop(cancelled ? undefined : nearest);
      },
    });
  }

  grip.addEventListener(
    "pointerdown",
    (press) => {
      if (press.button !== 0) return;
      press.preventDefault();
      press.stopPropagation();
      drag(press);
    },
    { signal },
  );
  // The overlay hangs on the body, so removing the bar's layer would leave it behind.
  signal.addEventListener("abort", () => overlay.remove());
}

function showGhost(ghost: HTMLElement, rect: Rect) {
  moveTo(ghost, rect);
  Object.assign(ghost.style, { width: `${rect.width}px`, height: `${rect.height}px` });
}
