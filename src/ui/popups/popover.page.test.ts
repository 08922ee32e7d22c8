/*
 * Runs the popover in a real browser, because focus, key events and presses are what it checks.
 * Each test starts with an empty page and one anchor button, and the last one only checks the
 * position arithmetic.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { closePopover, openPopover, type PopoverPlacement, popoverItem, popoverPosition } from "./popover";

let anchor: HTMLButtonElement;
const menu = (...items: HTMLElement[]) => {
  const content = document.createElement("div");
  content.append(...items);
  return content;
};

beforeEach(() => {
  // The open popover is remembered in the module, not in the page, so it has to be closed here;
  // emptying the body alone would carry it into the next test.
  closePopover();
  document.body.replaceChildren();
  anchor = document.body.appendChild(document.createElement("button"));
  anchor.textContent = "Menu";
});

test("keys but letters go through the rows only; a pick closes the menu, hands the focus back and then acts", async () => {
  const onKey = vi.fn();
  document.body.addEventListener("keydown", onKey);
  // These checks run inside the action, as afterwards they couldn't show that closing and handing
  // back the focus came first.
  const action = vi.fn(() => {
    expect(document.querySelector(".pvs-popover")).toBeNull();
    expect(document.activeElement).toBe(anchor);
  });
  anchor.focus();
  const rows = [popoverItem("First", vi.fn()), popoverItem("Off", vi.fn(), { disabled: true })];
  openPopover(anchor, menu(...rows, popoverItem("<b>Last</b>", action)));
  onKey.mockClear();
  await userEvent.keyboard("{ArrowUp}{Delete}1");
  expect(document.activeElement).toHaveProperty("textContent", "<b>Last</b>");
  expect(onKey).not.toHaveBeenCalled();
  // A letter with no modifier is let through to the page, unlike the arrow, Delete and digit
  // before it.
  await userEvent.keyboard("x");
  expect(onKey).toHaveBeenCalledOnce();
  await userEvent.keyboard("{Enter}");
  expect(action).toHaveBeenCalledOnce();
});

test("one popover is open at a time; presses elsewhere and Escape close it, a press on its anchor doesn't", async () => {
  const closed: string[] = [];
  const open = (name: string) => openPopover(anchor, menu(), { onClose: () => closed.push(name) });
  open("first");
  open("second");
  expect(closed).toEqual(["first"]);
  await userEvent.click(anchor);
  expect(closed).toEqual(["first"]);
  const elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
  await userEvent.click(elsewhere);
  const onKey = vi.fn();
  document.body.addEventListener("keydown", onKey);
  open("third");
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual(["first", "second", "third"]);
  expect(onKey).not.toHaveBeenCalled();
});

test("a text that is being edited keeps the focus", () => {
  const text = document.body.appendChild(document.createElement("div"));
  text.contentEditable = "true";
  text.focus();
  openPopover(null, menu(popoverItem("Square", vi.fn())));
  expect(document.activeElement).toBe(text);
});

// "below-end" starts at 180 - 130 = 50. "above" would start at 30 - 60 - 8 = -38, so it flips to
// 50 + 8 = 58 below.
test.each<[PopoverPlacement, number, number]>([
  ["below", 100, 58],
  ["below-end", 50, 58],
  ["above", 100, 58],
  ["right", 188, 30],
])("%s the anchor, inside the window", (placement, left, top) => {
  const anchor = { left: 100, right: 180, top: 30, bottom: 50, width: 80, height: 20 };
  const panel = { width: 130, height: 60 };
  const viewport = { width: 400, height: 300 };
  expect(popoverPosition({ anchor, panel, viewport }, placement)).toMatchObject({ left, top });
});
