/** Draws thumbnails only when they come near the visible part of a page, a few between two frames. */
export interface ThumbQueue {
  /** Asks for `draw` to be called once `frame` is about to be seen. A later request for the frame replaces it. */
  request(frame: HTMLElement, draw: () => void): void;
  /** Draws the frame at once when it is still waiting. */
  drawNow(frame: HTMLElement): void;
}

const LOOK_AHEAD = "400px 0px";
/** Drawing pauses after this long, so that the page stays responsive. */
const SLICE_MS = 6;

export function createThumbQueue(signal: AbortSignal): ThumbQueue {
  const waiting = new WeakMap<Element, () => void>();
  const inSight = new Set<Element>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) inSight.add(target);
        else inSight.delete(target);
      }
      timer ??= setTimeout(drawSlice);
    },
    { rootMargin: LOOK_AHEAD, scrollMargin: LOOK_AHEAD },
  );

  function drawSlice() {
    timer = undefined;
    const until = performance.now() + SLICE_MS;
    for (const frame of inSight) {
      if (performance.now() > until) {
        timer = setTimeout(drawSlice);
        return;
      }
      drawNow(frame);
    }
  }

  function drawNow(frame: Element) {
    const draw = waiting.get(frame);
    waiting.delete(frame);
    inSight.delete(frame);
    observer.unobserve(frame);
    draw?.();
  }

  signal.addEventListener("abort", () => {
    observer.disconnect();
    clearTimeout(timer);
  });
  return {
    request(frame, draw) {
      waiting.set(frame, draw);
      observer.observe(frame);
    },
    drawNow,
  };
}
