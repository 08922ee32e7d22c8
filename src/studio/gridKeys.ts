import { visible } from "../ui/focus";

const DIRECTIONS: Readonly<Record<string, readonly [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Arrow keys move the focus to the nearest item on that side, whatever rows the items stand in. */
export function moveFocusByPlace(container: HTMLElement, itemSelector: string, signal: AbortSignal): void {
  container.addEventListener(
    "keydown",
    (event) => {
      const isModified = event.altKey || event.ctrlKey || event.metaKey;
      const direction = isModified ? undefined : DIRECTIONS[event.key];
      const current = event.target;
      if (!direction || !(current instanceof HTMLElement) || !current.matches(itemSelector)) return;
      event.preventDefault();
      event.stopPropagation();
      const items = [...container.querySelectorAll<HTMLElement>(itemSelector)].filter(visible);
      nearestOnSide(current, items, direction)?.focus();
    },
    // before a menu's own keys, which know a single column
    { signal, capture: true },
  );
}

function nearestOnSide(
  from: HTMLElement,
  items: readonly HTMLElement[],
  [dx, dy]: readonly [number, number],
) {
  const start = centre(from);
  let nearest: HTMLElement | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const item of items) {
    const { x, y } = centre(item);
    const along = (x - start.x) * dx + (y - start.y) * dy;
    const across = Math.abs((x - start.x) * dy) + Math.abs((y - start.y) * dx);
    // another row is never "to the right"
    if (along < 1 || (dx !== 0 && across > 1)) continue;
    const distance = along * 4 + across;
    if (distance < least) [nearest, least] = [item, distance];
  }
  return nearest;
}

function centre(element: HTMLElement) {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
