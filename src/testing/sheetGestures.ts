// Pointer and clipboard input for page tests of the datasheet. Points are in client px.
import type { Point } from "../base/rect";

/**
 * The target is looked up for each event, so a move reaches what lies under its own point, not the
 * pressed element. Where no element is found, the document gets the event.
 */
export function pressAt(from: Point) {
  const send = (type: string, { x, y }: Point) =>
    (document.elementFromPoint(x, y) ?? document).dispatchEvent(
      new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, cancelable: true, pointerId: 1 }),
    );
  send("pointerdown", from);
  return { move: (to: Point) => send("pointermove", to), release: () => send("pointerup", from) };
}

export function dragBetween(from: Point, to: Point): void {
  const pointer = pressAt(from);
  pointer.move(to);
  pointer.release();
}

/** Returns the text that is on the event's clipboard afterwards. */
export function clipboardEvent(type: "copy" | "cut" | "paste", text?: string, html?: string): string {
  // Handlers of "copy" and "cut" write to this same object, which is read after the dispatch;
  // handlers run synchronously.
  const clipboardData = new DataTransfer();
  if (text !== undefined) clipboardData.setData("text/plain", text);
  if (html !== undefined) clipboardData.setData("text/html", html);
  // The event goes to the focused element, so focus the sheet first.
  document.activeElement?.dispatchEvent(
    new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }),
  );
  return clipboardData.getData("text/plain");
}

export function menuItem(label: string): HTMLElement {
  // Only open menus count. The label must equal the item's whole text.
  const items = [...document.querySelectorAll<HTMLElement>(".pv-ui-menu.is-open .pv-ui-menu-item")];
  const item = items.find(({ textContent }) => textContent === label);
  if (!item) throw new Error(`No "${label}" among ${items.map(({ textContent }) => textContent).join(", ")}`);
  return item;
}
