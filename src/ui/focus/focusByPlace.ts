// Keyboard focus in grids, by where the items stand on screen.
import { visible } from "./focus";

type Side = "left" | "right" | "above" | "below";

const SIDES: Readonly<Record<string, Side>> = {
  ArrowLeft: "left",
  ArrowRight: "right",
  ArrowUp: "above",
  ArrowDown: "below",
};

/** Arrow keys move the focus to the nearest item on that side, independent of the items' rows. */
export function moveFocusByPlace(container: HTMLElement, itemSelector: string, signal: AbortSignal): void {
  container.addEventListener(
    "keydown",
    (event) => {
      const isModified = event.altKey || event.ctrlKey || event.metaKey;
      const side = isModified ? undefined : SIDES[event.key];
      const current = event.target;
      if (!side || !(current instanceof HTMLElement) || !current.matches(itemSelector)) return;
      event.preventDefault();
      event.stopPropagation();
      const items = [...container.querySelectorAll<HTMLElement>(itemSelector)].filter(visible);
      itemOnSide(current, items, side)?.focus();
    },
    // before a menu's own keys, which know a single column
    { signal, capture: true },
  );
}

/** The next one in the same row, or the one in the next row that stands nearest below or above. */
export function itemOnSide<Item extends Element>(
  from: Item,
  items: readonly Item[],
  side: Side,
): Item | undefined {
  const start = from.getBoundingClientRect();
  const boxes = items
    .filter((item) => item !== from)
    .map((item) => ({ item, box: item.getBoundingClientRect() }));
  const across = ({ box }: { box: DOMRect }) => Math.abs(box.left - start.left);
  const inRowOf = (row: DOMRect) => boxes.filter(({ box }) => box.top < row.bottom && box.bottom > row.top);
  if (side === "left" || side === "right") {
    const isOnSide = (box: DOMRect) => (side === "left" ? box.left < start.left : box.left > start.left);
    return inRowOf(start)
      .filter(({ box }) => isOnSide(box))
      .sort((a, b) => across(a) - across(b))[0]?.item;
  }
  const distance = (box: DOMRect) => (side === "below" ? box.top - start.bottom : start.top - box.bottom);
  const [nextRow] = boxes
    .map(({ box }) => box)
    .filter((box) => distance(box) > -1)
    .sort((a, b) => distance(a) - distance(b));
  return nextRow && inRowOf(nextRow).sort((a, b) => across(a) - across(b))[0]?.item;
}
