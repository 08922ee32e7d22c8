/*
 * Checks in a real browser how the modal dialog takes, holds and returns focus, and how each
 * dismissal is reported. The tests share one opener button and one `onClose` mock, both made ready
 * before each test, so call counts start at zero and focus has a known place to return to.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createButton } from "../controls/button";
import { type DialogOptions, openDialog } from "./dialog";
import { openBottomSheet } from "./sheetDialog";

let opener: HTMLButtonElement;
const onClose = vi.fn();
/**
 * The options are spread last, so even an explicit `onClose: undefined` replaces the shared mock.
 */
const open = (options: Partial<DialogOptions> = {}) => {
  const actions = [createButton({ label: "Cancel" }), createButton({ label: "Save", variant: "primary" })];
  return openDialog({ title: "Save as template", content: "", actions, onClose, ...options });
};

beforeEach(() => {
  document.body.replaceChildren();
  opener = document.body.appendChild(document.createElement("button"));
  opener.textContent = "Open";
  opener.focus();
  onClose.mockClear();
});

test("focus starts in the first field, goes round, can't leave, and returns", async () => {
  const { panel, close } = open({ content: '<input id="name">' });
  expect(document.activeElement).toBe(document.getElementById("name"));
  // From the field, Tab goes to Cancel, then Save, then round to the Close button in the head.
  await userEvent.keyboard("{Tab}{Tab}{Tab}");
  expect(document.activeElement?.ariaLabel).toBe("Close");
  opener.focus();
  expect(panel.contains(document.activeElement)).toBe(true);
  close();
  expect(document.activeElement).toBe(opener);
  expect(onClose).not.toHaveBeenCalled();
});

test("each way out reports itself once, and without a field the main action has focus", async () => {
  // The scrim is pressed 5px from its corner, within its 24px padding and so clear of the panel.
  const ways: [string, (dialog: ReturnType<typeof open>) => unknown][] = [
    ["escape", () => userEvent.keyboard("{Escape}")],
    ["close", ({ panel }) => panel.querySelector<HTMLElement>("[aria-label='Close']")!.click()],
    ["scrim", ({ scrim }) => userEvent.click(scrim, { position: { x: 5, y: 5 } })],
  ];
  for (const [reason, act] of ways) {
    const dialog = open();
    expect(document.activeElement?.textContent).toBe("Save");
    await act(dialog);
    // Closing again after a dismissal must do nothing, or the count below would exceed one.
    dialog.close();
    expect(onClose).toHaveBeenCalledExactlyOnceWith(reason);
    onClose.mockClear();
  }
});

test("a press that begins in the panel and ends on the scrim closes nothing", () => {
  const { scrim, panel } = open();
  // The event bubbles to the scrim with the panel as its target, which marks the press as begun
  // inside.
  panel.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  scrim.click();
  expect(onClose).not.toHaveBeenCalled();
});

test("a sheet keeps its keys to itself, and Escape closes only what lies on top of it", async () => {
  const pageKeys = vi.fn();
  document.addEventListener("keydown", pageKeys);
  const sheet = openBottomSheet(document.body, "Export deck", "", onClose);
  sheet.dialog.innerHTML = "<input>";
  sheet.dialog.querySelector("input")!.focus();
  await userEvent.keyboard("a");
  expect(pageKeys).not.toHaveBeenCalled();

  open({ onClose: undefined });
  expect(sheet.dialog.contains(document.activeElement)).toBe(false);
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  expect(sheet.dialog.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard("{Escape}");
  sheet.close();
  expect(onClose).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(opener);
  // The sheet may stay in the page for a while after closing, so its removal is polled for.
  await expect.poll(() => sheet.dialog.isConnected).toBe(false);
  document.removeEventListener("keydown", pageKeys);
});
