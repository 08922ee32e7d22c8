// Keyboard focus inside lists, menus and dialogs.

const FOCUSABLE = [
  "button:not(:disabled)",
  "[href]",
  "input:not(:disabled)",
  "select:not(:disabled)",
  "textarea:not(:disabled)",
  "[tabindex]",
]
  .map((selector) => `${selector}:not([tabindex="-1"])`)
  .join(",");

/** Arrow keys, Home and End move focus among the items, round the ends. Call it twice for a grid. */
export function rovingFocus(
  container: HTMLElement,
  itemSelector: string,
  signal: AbortSignal,
  orientation: "vertical" | "horizontal" = "vertical",
) {
  const [previousKey, nextKey] =
    orientation === "vertical" ? ["ArrowUp", "ArrowDown"] : ["ArrowLeft", "ArrowRight"];
  container.addEventListener(
    "keydown",
    (event) => {
      if (![previousKey, nextKey, "Home", "End"].includes(event.key) || isTextEntry(event.target)) return;
      const items = [...container.querySelectorAll<HTMLElement>(itemSelector)].filter(
        (item) => visible(item) && !item.matches(":disabled"),
      );
      if (items.length === 0) return;
      const last = items.length - 1;
      const current = items.findIndex((item) => item.matches(":focus"));
      const target = {
        Home: 0,
        End: last,
        [nextKey]: current === last ? 0 : current + 1,
        [previousKey]: current <= 0 ? last : current - 1,
      }[event.key]!;
      event.preventDefault();
      event.stopPropagation();
      items[target].focus();
    },
    { signal },
  );
}

/** The elements inside the container that Tab reaches, in document order. */
export function focusableElements(container: Element) {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(visible);
}

export function visible(element: HTMLElement) {
  return !element.hidden && element.getClientRects().length > 0;
}

/** Keeps Tab and Shift+Tab inside the container. */
export function trapFocus(container: HTMLElement, signal: AbortSignal) {
  container.addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "Tab") return;
      const elements = focusableElements(container);
      const focused = container.ownerDocument.activeElement;
      const first = elements[0];
      const last = elements.at(-1);
      const isBeforeFirst = focused === first || focused === container || !container.contains(focused);
      if (first && !(event.shiftKey ? isBeforeFirst : focused === last)) return;
      event.preventDefault();
      (event.shiftKey ? last : first)?.focus();
    },
    { signal },
  );
}

/** Also true for elements of other windows, which are not instances of this window's Element. */
export function isElement(node: EventTarget): node is Element {
  return "closest" in node;
}

/** Keys pressed there are typed, and a right-click is for the browser's own menu. */
export function isTextEntry(target: EventTarget | null): boolean {
  if (target === null || !isElement(target)) return false;
  const { isContentEditable } = target as HTMLElement;
  return isContentEditable || target.closest("input, textarea, select") !== null;
}
