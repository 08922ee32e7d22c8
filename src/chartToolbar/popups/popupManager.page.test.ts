/*
 * Runs the popup manager in a real page, since focus, outside presses and hit-testing need one.
 * Each test starts with an empty body, a fresh opener button and a new manager, and follows a
 * popup from `show` to its end through the callbacks, the focus and the manager's state.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { PopupManager } from "./popupManager";

let manager: PopupManager;
let opener: HTMLButtonElement;
const button = (label: string) => {
  const created = document.createElement("button");
  created.textContent = label;
  return created;
};
const content = (label: string) => {
  const block = document.createElement("div");
  block.append(button(label));
  return block;
};

beforeEach(() => {
  document.body.replaceChildren();
  opener = document.body.appendChild(button("Open"));
  manager = new PopupManager();
});
// Disposal also takes the manager out of the shared set that `closeAll` goes through.
afterEach(() => manager.dispose());

test("a popup in another's place keeps the way back for the focus; only the last one reports its end", () => {
  const closed: string[] = [];
  opener.focus();
  const first = content("One");
  const signal = manager.show({ content: first, anchor: opener, onClose: () => closed.push("first") });
  first.querySelector("button")!.focus();
  const second = content("Two");
  // The focus is inside the first popup here, so the second takes over the opener as the place to
  // return to, not the button "One", which goes away.
  manager.show({ content: second, anchor: opener, onClose: () => closed.push("second") });
  expect(signal.aborted).toBe(true);
  second.querySelector("button")!.focus();
  PopupManager.closeAll();
  expect(closed).toEqual(["second"]);
  expect(document.activeElement).toBe(opener);
  expect(manager.isOpen()).toBe(false);
});

test("presses outside close a popup, but not those in menus that belong to it, and never a docked one", async () => {
  const onClose = vi.fn();
  const menu = document.body.appendChild(content("Choice"));
  // This class is among those the manager counts as inside a popup, although the menu hangs
  // directly on the body.
  menu.className = "qd-dropdown-menu";
  manager.show({ content: content("One"), anchor: opener, onClose });
  await userEvent.click(menu.querySelector("button")!);
  // Without an `onEscape` handler the key leaves the popup open.
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  // Being the anchor doesn't exempt the opener: a press on it counts as outside.
  await userEvent.click(opener);
  expect(onClose).toHaveBeenCalledOnce();

  const dock = () => ({ chart: opener.getBoundingClientRect() });
  manager.show({ content: content("Docked"), dock, onClose });
  await userEvent.click(opener);
  expect(manager.isDocked()).toBe(true);
  await userEvent.click(document.querySelector("[aria-label='Close']")!);
  expect(onClose).toHaveBeenCalledTimes(2);
});

test("a right-click goes through to the chart beneath, except in a field", async () => {
  const chart = document.body.appendChild(document.createElement("div"));
  // Becomes the attribute `data-qd-graphic-id`, by which the manager finds a chart under the
  // pointer.
  chart.dataset.qdGraphicId = "bar";
  chart.style.cssText = "position: fixed; inset: 0";
  const onMenu = vi.fn();
  chart.addEventListener("contextmenu", onMenu);
  const block = content("One");
  const field = block.appendChild(document.createElement("input"));
  manager.show({ content: block, anchor: opener });
  // The manager asked for its frame first, so the popup has its final place before `rightClick`
  // measures it.
  await new Promise(requestAnimationFrame);
  const rightClick = (target: Element) => {
    const { left, top } = target.getBoundingClientRect();
    // The event has to bubble, because the manager listens on the popup and not on the button or
    // field.
    const at = { clientX: left + 3, clientY: top + 3, bubbles: true, cancelable: true };
    target.dispatchEvent(new MouseEvent("contextmenu", at));
  };
  rightClick(field);
  expect(onMenu).not.toHaveBeenCalled();
  rightClick(block.querySelector("button")!);
  // The one call comes from the new event that the manager sends to the chart, after closing the
  // popup; the original never passes through the chart.
  expect(onMenu).toHaveBeenCalledOnce();
  expect(manager.isOpen()).toBe(false);
});
