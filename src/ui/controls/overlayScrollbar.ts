// A thin scrollbar drawn over the content: it takes no room, and shows only while it is of use.

import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

/**
 * Gap in px above and below the thumb's track, and between the thumb and the container's right
 * edge.
 */
const INSET_PX = 3;
const MIN_THUMB_PX = 24;
const HIDE_DELAY_MS = 900;
/**
 * A mouse moving within this distance of the container's right edge brings the thumb up.
 */
const HOT_EDGE_PX = 16;

/** Where the thumb stands, in viewport px; `scrollPerPx` is the scrolling per px of its way. */
export interface ThumbGeometry {
  top: number;
  left: number;
  length: number;
  scrollPerPx: number;
}

export interface OverlayScrollbarOptions {
  signal: AbortSignal;
  /** A bar at the container's top that stays while the content scrolls; the thumb runs below it. */
  trackTop?: HTMLElement;
}

/**
 * Scrolling, or a mouse near the right edge, calls `show`, which places the thumb and starts the
 * countdown to hide it. Hovering and dragging hold it visible, and leaving or releasing starts the
 * countdown anew. The thumb is a child of the container but is placed in viewport coordinates, so
 * its position must be computed again whenever it is shown.
 */
export function mountOverlayScrollbar(container: HTMLElement, { signal, trackTop }: OverlayScrollbarOptions) {
  // An aborted signal fires no further event, so the cleanup below would never run.
  if (signal.aborted) return;
  const doc = container.ownerDocument;
  const view = doc.defaultView ?? window;
  injectOverlayScrollbarStyles(doc);
  container.classList.add("pv-overlay-scroll");
  const thumb = doc.createElement("div");
  thumb.className = "pv-overlay-scrollbar";
  thumb.ariaHidden = "true";
  container.append(thumb);

  let hideTimer = 0;
  let isHovered = false;
  // Where a drag began; undefined while there is none.
  let drag: { pointerY: number; scrollTop: number; scrollPerPx: number } | undefined;

  // Places the thumb, or returns undefined when the container is detached or everything fits.
  const layOut = () => {
    const geometry = container.isConnected && thumbGeometry(container, trackTop);
    if (!geometry) return undefined;
    thumb.style.left = `${geometry.left}px`;
    thumb.style.top = `${geometry.top}px`;
    thumb.style.height = `${geometry.length}px`;
    return geometry;
  };
  const hide = () => thumb.classList.remove("pv-overlay-scrollbar--visible");
  const hideSoon = () => {
    view.clearTimeout(hideTimer);
    hideTimer = view.setTimeout(() => {
      // A thumb under the pointer or in a drag stays; `pointerleave` and `endDrag` start a new
      // countdown for it.
      if (!isHovered && !drag) hide();
    }, HIDE_DELAY_MS);
  };
  const show = () => {
    // While the container or an ancestor is being animated, a position measured now would soon be
    // wrong.
    if (runningAnimations(container).length > 0 || !layOut()) return hide();
    thumb.classList.add("pv-overlay-scrollbar--visible");
    hideSoon();
  };

  container.addEventListener("scroll", show, { passive: true, signal });
  container.addEventListener(
    "pointermove",
    (event) => {
      if (event.pointerType !== "mouse" || event.target === thumb) return;
      if (event.clientX >= container.getBoundingClientRect().right - HOT_EDGE_PX) show();
    },
    { signal },
  );
  thumb.addEventListener("pointerenter", () => {
    isHovered = true;
  });
  thumb.addEventListener("pointerleave", () => {
    isHovered = false;
    hideSoon();
  });
  thumb.addEventListener("pointerdown", (event) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    // Measured afresh, since the content may have grown since the thumb was last placed. Zero
    // means there is nothing to scroll or no way for the thumb to move.
    const scrollPerPx = layOut()?.scrollPerPx ?? 0;
    if (scrollPerPx === 0) return;
    drag = { pointerY: event.clientY, scrollTop: container.scrollTop, scrollPerPx };
    // Keeps the moves coming to the thumb when the pointer strays off its few pixels.
    thumb.setPointerCapture(event.pointerId);
    thumb.classList.add("pv-overlay-scrollbar--dragging");
  });
  thumb.addEventListener("pointermove", (event) => {
    // Reckoned from the start of the drag and not from the previous move, so rounding and clamping
    // don't add up. The scroll event that follows moves the thumb through `show`.
    if (drag) container.scrollTop = drag.scrollTop + (event.clientY - drag.pointerY) * drag.scrollPerPx;
  });
  const endDrag = () => {
    if (!drag) return;
    drag = undefined;
    thumb.classList.remove("pv-overlay-scrollbar--dragging");
    hideSoon();
  };
  thumb.addEventListener("pointerup", endDrag);
  thumb.addEventListener("pointercancel", endDrag);
  // a click on the thumb must not pick the option beneath it
  thumb.addEventListener("click", (event) => event.stopPropagation());

  const resizes = new ResizeObserver(() => {
    if (thumb.classList.contains("pv-overlay-scrollbar--visible") && !layOut()) hide();
  });
  resizes.observe(container);
  const changes = new MutationObserver(() => {
    // Code that replaces the container's children takes the thumb out too. Putting it back
    // triggers this observer once more, but the parent then matches and it stops there.
    if (thumb.parentElement !== container) container.append(thumb);
  });
  changes.observe(container, { childList: true });
  signal.addEventListener(
    "abort",
    () => {
      view.clearTimeout(hideTimer);
      resizes.disconnect();
      changes.disconnect();
      thumb.remove();
    },
    { once: true },
  );
  afterSettling(container, () => {
    // The wait may outlast the signal, and `show` would then start a timer that nothing clears.
    if (!signal.aborted) show();
  });
}

/** None when everything fits. */
function thumbGeometry(container: HTMLElement, trackTop?: HTMLElement): ThumbGeometry | undefined {
  const { scrollHeight, clientHeight, clientWidth, clientLeft, clientTop, scrollTop } = container;
  const range = scrollHeight - clientHeight;
  // Both heights are rounded to whole pixels, so a difference of 1 may be rounding alone.
  if (range <= 1) return undefined;
  const head = trackTop?.isConnected ? trackTop.offsetHeight : 0;
  const track = clientHeight - head - 2 * INSET_PX;
  // With a client height of 300, a scroll height of 1200 and a 40 px bar on top, the track is 300
  // - 40 - 6 = 254 and the thumb 254 * 300 / 1200 = 63.5. That leaves a way of 190.5 for a range
  // of 900, about 4.7 px of scrolling per px.
  const length = Math.max(MIN_THUMB_PX, (track * clientHeight) / scrollHeight);
  const way = track - length;
  const box = container.getBoundingClientRect();
  // `left` is the thumb's right edge: the style sheet shifts it back by its own width, so it
  // widens inwards on hover.
  return {
    top: box.top + clientTop + head + INSET_PX + (way * scrollTop) / range,
    left: box.left + clientLeft + clientWidth - INSET_PX,
    length,
    scrollPerPx: way > 0 ? range / way : 0,
  };
}

/** A thumb in fixed position would stand beside a popup that is still moving in. */
function afterSettling(container: Element, act: () => void) {
  // Waiting two frames lets an opening animation begin before it is looked for.
  requestAnimationFrame(() => requestAnimationFrame(() => settled(container).then(act)));
}

async function settled(container: Element): Promise<void> {
  const running = runningAnimations(container);
  if (running.length === 0) return;
  // `finished` rejects when an animation is cancelled, which counts as settled here. The check
  // then repeats, as another animation may have started meanwhile.
  await Promise.allSettled(running.map((animation) => animation.finished));
  await settled(container);
}

function runningAnimations(container: Element) {
  return container.ownerDocument.getAnimations().filter((animation) => {
    // `contains` is also true for the container itself. Animations inside it, such as the thumb's
    // own fade, don't move it and are left out.
    const target = animation.effect instanceof KeyframeEffect ? animation.effect.target : null;
    return animation.playState === "running" && target?.contains(container);
  });
}

function injectOverlayScrollbarStyles(doc: Document = document) {
  injectStyle("pv-ui-overlay-scrollbar-styles", OVERLAY_SCROLLBAR_STYLES, doc);
}

const OVERLAY_SCROLLBAR_STYLES = `
.pv-overlay-scroll { scrollbar-width: none; }
.pv-overlay-scroll::-webkit-scrollbar { display: none; }
.pv-overlay-scrollbar {
  position: fixed;
  z-index: ${Z_INDEX.raised};
  box-sizing: border-box;
  width: 6px;
  border-radius: var(--pv-radius-pill);
  background: color-mix(in oklab, var(--pv-foreground) 36%, transparent);
  transform: translateX(-100%);
  opacity: 0;
  pointer-events: none;
  touch-action: none;
  transition: opacity var(--pv-duration-standard) var(--pv-ease-standard),
    width var(--pv-duration-fast) var(--pv-ease-standard),
    background-color var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-overlay-scrollbar--visible { opacity: 1; pointer-events: auto; transition-duration: var(--pv-duration-instant); }
.pv-overlay-scrollbar--visible:hover, .pv-overlay-scrollbar--dragging {
  width: 9px;
  background: color-mix(in oklab, var(--pv-foreground) 52%, transparent);
}
`;
