/*
 * Checks the context menu in a real browser: keyboard movement and picking, placement at the
 * window's edge, and reopening during the exit. Each test makes its own menu, which returns focus
 * to a fresh opener and reports to a fresh mock.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createContextMenu, type MenuEntry } from "./menu";

let opener: HTMLButtonElement;
let onClose = vi.fn();
const makeMenu = () => createContextMenu({ returnFocus: opener, label: "Cell actions", onClose });
const item = (label: string, more: Partial<MenuEntry> = {}) =>
  ({ label, onSelect: vi.fn(), ...more }) as MenuEntry & { onSelect: () => void };

beforeEach(() => {
  document.body.replaceChildren();
  opener = document.body.appendChild(document.createElement("button"));
  onClose = vi.fn();
});

test("arrow keys reach the rows that can be picked, and a pick closes the menu before it acts", async () => {
  const menu = makeMenu();
  const last = item("Delete <row>");
  // The expectations run inside the pick, which proves that the menu had closed and returned focus
  // by then.
  last.onSelect = vi.fn(() => {
    expect(menu.isOpen()).toBe(false);
    expect(document.activeElement).toBe(opener);
    expect(onClose).toHaveBeenCalledOnce();
  });
  menu.openAt({ x: 10, y: 10 }, [
    { kind: "header", label: "Row" },
    item("Locked", { disabled: true }),
    item("Bold", { checked: false }),
    { kind: "separator" },
    item("Unseen", { hidden: true }),
    last,
  ]);
  // Skips the header and the disabled row; the next press skips the separator and the hidden row.
  await userEvent.keyboard("{ArrowDown}");
  expect(document.activeElement).toMatchObject({ role: "menuitemradio", ariaChecked: "false" });
  await userEvent.keyboard("{ArrowDown}{Enter}");
  // Stands for the second click of a double click. The row is still in the panel, but its opening
  // has been aborted.
  menu.panel.querySelector<HTMLElement>("button:last-child")!.click();
  expect(last.onSelect).toHaveBeenCalledOnce();
});

test("a menu near the corner stays in the window; scrolling closes it", () => {
  const menu = makeMenu();
  menu.openAt({ x: innerWidth - 2, y: innerHeight - 2 }, [item("One"), item("Two")]);
  // A running animation could still shift or scale the measured box.
  for (const animation of menu.panel.getAnimations()) animation.finish();
  const box = menu.panel.getBoundingClientRect();
  // The menu keeps a margin of 4px: in a window 1000px wide its right edge is at 996.
  expect(box.right).toBeCloseTo(innerWidth - 4, 0);
  expect(box.bottom).toBeLessThanOrEqual(innerHeight - 2);
  document.dispatchEvent(new Event("scroll"));
  expect(menu.isOpen()).toBe(false);
});

test("opened again while it leaves, the menu stays with its new rows", async () => {
  const menu = makeMenu();
  menu.openAt({ x: 10, y: 10 }, [item("Old")]);
  menu.close();
  menu.close();
  menu.openAt({ x: 10, y: 10 }, [item("New")]);
  // Gives the first exit time to end; were it not cancelled, its callback would hide the reopened
  // menu.
  await new Promise((later) => setTimeout(later, 150));
  expect(menu.panel.textContent).toBe("New");
  expect(getComputedStyle(menu.panel).display).toBe("flex");
  expect(onClose).toHaveBeenCalledOnce();
  menu.destroy();
  expect(menu.panel.isConnected).toBe(false);
});
