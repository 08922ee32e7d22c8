// Keeps the bar at its anchor, and lets the user drag it to the other one by its grip.
import type { Point, Rect } from "../../base/rect";
import { element } from "../../ui/element";
import { viewportOf } from "../../ui/popups/placement";
import { trackDrag } from "../../ui/trackDrag";
import type { FloatingBarHost, ToolbarAnchor } from "../host";
import { attempt } from "./attempt";
import { plainButton, setAttribute } from "./button";
import { BAR_ANIMATION_END_MS } from "./floatingBarStyles";
import { iconSlot } from "./icons";
import {
  type BarScene,
  barPlace,
  horizontalClipRect,
  insideWindow,
  nearestToolbarAnchor,
  toolbarSpot,
  zoomOf,
} from "./placement";

export interface BarPositionOptions {
  host: Pick<FloatingBarHost, "root" | "slideRect" | "getAnchor" | "onAnchorChange">;
  /** Lies over the frame; the bar is positioned in it. */
  layer: HTMLElement;
  bar: HTMLElement;
  grip: HTMLElement;
  onMoved(): void;
  signal: AbortSignal;
}

const TOOLBAR_DRAG_START_PX = 4;

export function createGrip(): HTMLButtonElement {
  const title = "Drag to move — above the chart or above the slide";
  return plainButton("pv-tb-grip", { "aria-label": "Drag to move the toolbar", title }, iconSlot("grip", ""));
}

/** Follows the frame, the window and the bar's own width. Returns the function that places the bar at once. */
export function positionBar({ host, layer, bar, grip, onMoved, signal }: BarPositionOptions): () => void {
  let anchor: ToolbarAnchor = host.getAnchor?.() ?? "chart";
  let glideTimer: number | undefined;
  const ghost = element("div", "pv-tb-ghost");
  const overlay = document.body.appendChild(element("div", "pv-tb-drag-overlay", ghost));

  const readScene = (): BarScene => ({
    frame: layer.getBoundingClientRect(),
    zoom: zoomOf(layer),
    slide: attempt(() => host.slideRect() ?? undefined, undefined),
    clip: () => horizontalClipRect(host.root),
  });

  function place() {
    if (signal.aborted || bar.classList.contains("is-tb-dragging") || bar.offsetWidth === 0) return;
    const scene = readScene();
    grip.toggleAttribute("hidden", !scene.slide);
    const { scale, ...at } = barPlace({ width: bar.offsetWidth, height: bar.offsetHeight }, anchor, scene);
    setAttribute(bar, "data-anchor", scene.slide ? anchor : "chart");
    bar.style.scale = scale < 1 ? scale.toFixed(3) : "";
    if (moveTo(bar, at)) onMoved();
    if (!bar.classList.contains("is-placed")) requestAnimationFrame(() => bar.classList.add("is-placed"));
  }

  function glide() {
    bar.classList.add("is-anim");
    clearTimeout(glideTimer);
    glideTimer = window.setTimeout(() => bar.classList.remove("is-anim"), BAR_ANIMATION_END_MS);
    place();
  }

  function drag(press: PointerEvent) {
    const start = bar.getBoundingClientRect();
    const size = { width: start.width, height: start.height };
    const from = { x: Number.parseFloat(bar.style.left), y: Number.parseFloat(bar.style.top) };
    let nearest = anchor;
    const showDragging = (isOn: boolean) => {
      bar.classList.toggle("is-tb-dragging", isOn);
      overlay.classList.toggle("is-shown", isOn);
    };
    trackDrag(press, {
      signal,
      thresholdPx: TOOLBAR_DRAG_START_PX,
      onMove(_event, delta) {
        const scene = readScene();
        const viewport = viewportOf(bar);
        const at = insideWindow({ x: start.x + delta.x, y: start.y + delta.y }, size, viewport);
        nearest = nearestToolbarAnchor({ ...at, ...size }, scene, viewport);
        const rest = (nearest === "slide" && scene.slide) || scene.frame;
        showGhost(ghost, { ...toolbarSpot(rest, size, viewport), ...size });
        showDragging(true);
        moveTo(bar, { x: from.x + (at.x - start.x) / scene.zoom, y: from.y + (at.y - start.y) / scene.zoom });
      },
      onEnd({ dragged, cancelled }) {
        if (!dragged) return;
        showDragging(false);
        if (!cancelled) {
          anchor = nearest;
          host.onAnchorChange?.(anchor);
        }
        glide();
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

  const frameMoves = new MutationObserver(place);
  frameMoves.observe(host.root, { attributeFilter: ["style"] });
  const sizes = new ResizeObserver(place);
  for (const observed of [bar, host.root.parentElement]) if (observed) sizes.observe(observed);
  window.addEventListener("resize", place, { signal });
  signal.addEventListener("abort", () => {
    frameMoves.disconnect();
    sizes.disconnect();
    clearTimeout(glideTimer);
    overlay.remove();
  });
  return place;
}

/** Returns false where the element stands there already, to a tenth of a px. */
function moveTo({ style }: HTMLElement, { x, y }: Point): boolean {
  const [left, top] = [x, y].map((length) => `${Math.round(length * 10) / 10}px`);
  if (style.left === left && style.top === top) return false;
  Object.assign(style, { left, top });
  return true;
}

function showGhost(ghost: HTMLElement, rect: Rect) {
  moveTo(ghost, rect);
  Object.assign(ghost.style, { width: `${rect.width}px`, height: `${rect.height}px` });
}
