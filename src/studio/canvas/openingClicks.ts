/** Longest time between the presses of a double-click, and how far apart they may be. */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_PX = 5;

/**
 * Whoever double-clicks a slide in the grid, or a deck on Home, opens it with the first click. The returned function
 * says whether the last press was the second one: it must not select or edit what lies there by chance.
 */
export function watchOpeningClicks(canTakePresses: () => boolean, signal: AbortSignal): () => boolean {
  let last = { timeMs: Number.NEGATIVE_INFINITY, x: 0, y: 0, opensSlide: false };
  let isSecond = false;
  document.addEventListener(
    "pointerdown",
    ({ timeStamp: timeMs, clientX: x, clientY: y }) => {
      const isNear = Math.hypot(x - last.x, y - last.y) <= DOUBLE_CLICK_PX;
      isSecond = last.opensSlide && isNear && timeMs - last.timeMs < DOUBLE_CLICK_MS;
      last = { timeMs, x, y, opensSlide: !canTakePresses() };
    },
    { capture: true, signal },
  );
  return () => isSecond;
}
