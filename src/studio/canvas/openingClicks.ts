/** Longest time between the presses of a double-click, and how far apart they may be. */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_PX = 5;

interface PressPlaces {
  /** The press reaches the slide or its tiles, which nothing covers. */
  isOnSlide(press: PointerEvent): boolean;
  isOnTile(press: PointerEvent): boolean;
}

/**
 * Whoever double-clicks a deck on Home, a card in the grid or a tile of an empty slide gets what they want with the first
 * click. The second one is ignored: it must not press, select or edit what has come under the pointer by then.
 */
export function ignoreOpeningClicks({ isOnSlide, isOnTile }: PressPlaces, signal: AbortSignal): void {
  let last = { timeMs: Number.NEGATIVE_INFINITY, x: 0, y: 0, opens: false };
  let isSecond = false;
  const ignore = (event: MouseEvent) => {
    const isOfKeyboard = event.type === "click" && event.detail === 0;
    if (!isSecond || isOfKeyboard) return;
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener(
    "pointerdown",
    (press) => {
      const { timeStamp: timeMs, clientX: x, clientY: y } = press;
      const isNear = Math.hypot(x - last.x, y - last.y) <= DOUBLE_CLICK_PX;
      const reachesSlide = isOnSlide(press);
      isSecond = last.opens && reachesSlide && isNear && timeMs - last.timeMs < DOUBLE_CLICK_MS;
      last = { timeMs, x, y, opens: !reachesSlide || isOnTile(press) };
      ignore(press);
    },
    { capture: true, signal },
  );
  for (const type of ["click", "dblclick"] as const)
    document.addEventListener(type, ignore, { capture: true, signal });
}
