/** Longest time between the presses of a double-click, and how far apart they may be. */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_PX = 5;

/**
 * Whoever double-clicks a slide in the grid, or a deck on Home, opens it with the first click. The second one is ignored:
 * it must not press, select or edit what lies there by chance.
 */
export function ignoreOpeningClicks(canTakePresses: () => boolean, signal: AbortSignal): void {
  let last = { timeMs: Number.NEGATIVE_INFINITY, x: 0, y: 0, opensSlide: false };
  let isSecond = false;
  const ignore = (event: MouseEvent) => {
    const isOfKeyboard = event.type === "click" && event.detail === 0;
    if (!isSecond || isOfKeyboard) return;
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener(
    "pointerdown",
    (event) => {
      const { timeStamp: timeMs, clientX: x, clientY: y } = event;
      const isNear = Math.hypot(x - last.x, y - last.y) <= DOUBLE_CLICK_PX;
      const opensSlide = !canTakePresses();
      isSecond = last.opensSlide && !opensSlide && isNear && timeMs - last.timeMs < DOUBLE_CLICK_MS;
      last = { timeMs, x, y, opensSlide };
      ignore(event);
    },
    { capture: true, signal },
  );
  for (const type of ["click", "dblclick"] as const)
    document.addEventListener(type, ignore, { capture: true, signal });
}
