// Keeps the bar at its anchor, and the session cluster under the chart.
import { type Rect, sameRect } from "../../base/rect";
import type { FloatingBarHost, ToolbarAnchor } from "../host";
import { attempt } from "./attempt";
import { setAttribute } from "./button";
import { BAR_ANIMATION_END_MS } from "./floatingBarStyles";
import { attachToolbarDrag } from "./gripDrag";
import {
  type BarScene,
  barPlace,
  clusterDrop,
  clusterInset,
  horizontalClipRect,
  moveTo,
  zoomOf,
} from "./placement";

export interface BarPositionOptions {
  host: Pick<
    FloatingBarHost,
    | "root"
    | "card"
    | "slideRect"
    | "barCeiling"
    | "clusterFloor"
    | "handlesEnd"
    | "getAnchor"
    | "onAnchorChange"
  >;
  /** Lies over the frame; the bar is positioned in it. */
  layer: HTMLElement;
  bar: HTMLElement;
  grip: HTMLElement;
  cluster: HTMLElement | undefined;
  /** The bar has another place in the window. */
  onMoved(): void;
  signal: AbortSignal;
}

/**
 * A bar without a cluster goes through the same inset and drop calculations, with a size of 0.
 */
const NO_CLUSTER = { offsetWidth: 0, offsetHeight: 0 };

/** Follows the frame, the window and the bar's own width. Returns the function that places the bar at once. */
export function positionBar(options: BarPositionOptions): () => void {
  const { host, layer, bar, grip, cluster, onMoved, signal } = options;
  let anchor: ToolbarAnchor = host.getAnchor?.() ?? "chart";
  let glideTimer: number | undefined;
  let frame: Rect | undefined;

  const readScene = (): BarScene => ({
    frame: layer.getBoundingClientRect(),
    chart: host.card.getBoundingClientRect(),
    zoom: zoomOf(layer),
    slide: attempt(() => host.slideRect() ?? undefined, undefined),
    ceiling: host.barCeiling?.(),
    // A function, so that the clip rectangle is computed when the placement asks for it and not on
    // every reading.
    clip: () => horizontalClipRect(host.root),
  });

  function place() {
    // An offset width of 0 means that the bar is not laid out, so there is no size to place it by.
    if (signal.aborted || bar.classList.contains("is-tb-dragging") || bar.offsetWidth === 0) return;
    const scene = readScene();
    const { offsetWidth: clusterWidth, offsetHeight: clusterHeight } = cluster ?? NO_CLUSTER;
    const inset = clusterInset(clusterWidth, scene);
    grip.toggleAttribute("hidden", !scene.slide);
    const size = { width: bar.offsetWidth, height: bar.offsetHeight };
    // Offset sizes ignore the `scale` property, so the scale written below does not shrink the
    // next measurement.
    const { scale, isTight, ...at } = barPlace(size, anchor, scene);
    // Without a slide the bar shows as anchored to the chart, but `anchor` keeps the user's choice
    // for when a slide is there again.
    setAttribute(bar, "data-anchor", scene.slide ? anchor : "chart");
    bar.classList.toggle("is-tight", isTight);
    // A scale of 0.8567 is written as "0.857"; from 1 upwards the inline style is cleared.
    bar.style.scale = scale < 1 ? scale.toFixed(3) : "";
    const drop = clusterDrop(clusterHeight, scene, host.clusterFloor?.(), host.handlesEnd?.());
    if (cluster) cluster.style.margin = `${Math.round(drop)}px ${Math.round(inset)}px 0 0`;
    // The bar is placed inside the layer, so a frame that moved carries the bar along in the
    // window even when its own offset stays the same. The first call counts as a move.
    const hasFrameMoved = !frame || !sameRect(frame, scene.frame, 0);
    frame = scene.frame;
    if (moveTo(bar, at) || hasFrameMoved) onMoved();
    if (!bar.classList.contains("is-placed")) requestAnimationFrame(() => bar.classList.add("is-placed"));
  }

  // A drop without an anchor keeps the old one, and the bar glides back to it.
  function onDrop(dropped: ToolbarAnchor | undefined) {
    if (dropped) {
      anchor = dropped;
      host.onAnchorChange?.(anchor);
    }
    bar.classList.add("is-anim");
    // A second drop during a glide starts the time anew; the first timer would otherwise end the
    // animation early.
    clearTimeout(glideTimer);
    glideTimer = window.setTimeout(() => bar.classList.remove("is-anim"), BAR_ANIMATION_END_MS);
    place();
  }

  attachToolbarDrag({ bar, grip, readScene, onDrop, signal });
  const frameMoves = new MutationObserver(place);
  for (const moved of [host.root, host.card]) frameMoves.observe(moved, { attributeFilter: ["style"] });
  const sizes = new ResizeObserver(place);
  // A ResizeObserver also reports once after it starts to observe, which places a bar that is
  // already laid out.
  for (const observed of [bar, host.root.parentElement]) if (observed) sizes.observe(observed);
  window.addEventListener("resize", place, { signal });
  signal.addEventListener("abort", () => {
    // Observers take no signal, unlike the window listener, so they are disconnected by hand.
    frameMoves.disconnect();
    sizes.disconnect();
    clearTimeout(glideTimer);
  });
  return place;
}
