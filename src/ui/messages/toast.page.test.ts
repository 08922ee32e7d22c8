/*
 * Exercises toasts and announcements through the DOM on a fake clock: the tests show a message,
 * advance time or send events, then read classes, focus or live region text. The class is-out
 * marks the start of an exit, while isConnected turns false once the element is removed.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { announce } from "./announce";
import { showToast, type ToastOptions } from "./toast";

beforeEach(() => {
  // Emptying the body also drops the live regions, so no spoken text carries over between tests.
  document.body.replaceChildren();
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const spoken = (politeness: "polite" | "assertive") =>
  document.getElementById(`pv-ui-live-${politeness}`)?.textContent;

// The first row asks for 1000, but Math.max(2500, 1000) gives 2500; only pills have this floor.
test.each<[string, Omit<ToastOptions, "message">, number]>([
  ["a pill stays at least 2.5 s", { durationMs: 1000 }, 2500],
  ["a pill stays 6 s", {}, 6000],
  ["a snackbar stays 2.8 s", { look: "snackbar" }, 2800],
  ["a tinted toast stays as long as asked", { look: "tinted", durationMs: 1000 }, 1000],
])("%s", (_, options, dwellMs) => {
  const { el } = showToast({ message: "Saved", ...options });
  vi.advanceTimersByTime(dwellMs - 50);
  expect(el.matches(".is-out")).toBe(false);
  // 260 is the longest exit, the pill's; snackbars take 200 and tinted toasts 0.
  vi.advanceTimersByTime(50 + 260);
  expect(el.isConnected).toBe(false);
});

test("the pointer and focus each hold a toast", () => {
  const { el } = showToast({ message: "Saved", action: { label: "Undo", run: () => {} } });
  vi.advanceTimersByTime(4000);
  el.dispatchEvent(new PointerEvent("pointerenter"));
  el.querySelector("button")!.focus();
  vi.advanceTimersByTime(9000);
  el.dispatchEvent(new PointerEvent("pointerleave"));
  vi.advanceTimersByTime(9000);
  expect(el.isConnected).toBe(true);
  el.querySelector("button")!.blur();
  // The pause at 4000 left 6000 - 4000 = 2000 ms, which start running only now that both holds are
  // released. This needs performance.now to follow the fake clock.
  vi.advanceTimersByTime(1900);
  expect(el.matches(".is-out")).toBe(false);
  vi.advanceTimersByTime(200);
  expect(el.matches(".is-out")).toBe(true);
});

test("a new toast replaces one of its look only, and errors interrupt", () => {
  const pill = showToast({ message: "First" });
  const snackbar = showToast({ look: "snackbar", message: "Other" });
  const second = showToast({ message: "Failed", variant: "error" });
  expect([pill, snackbar, second].map(({ el }) => el.isConnected)).toEqual([false, true, true]);
  vi.advanceTimersByTime(60);
  // "First" and "Other" share the polite region, so the later one wins; "Failed" has its own
  // region and timer.
  expect([spoken("polite"), spoken("assertive")]).toEqual(["Other", "Failed"]);
});

test("Escape closes a focused toast, tells its owner once and gives focus back", () => {
  const before = document.body.appendChild(document.createElement("button"));
  before.focus();
  const onClose = vi.fn();
  const { el, dismiss } = showToast({ message: "Saved", onClose });
  const close = el.querySelector<HTMLElement>("[aria-label='Dismiss']")!;
  close.focus();
  // The key listener sits on the toast itself, so the event must bubble up from the button.
  close.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  close.click();
  dismiss();
  expect(onClose).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(before);
});

test("an action that shows the next toast leaves focus where the user was before", () => {
  const before = document.body.appendChild(document.createElement("button"));
  before.focus();
  const retry = { label: "Retry", run: () => void showToast({ message: "Failed again" }) };
  const button = showToast({ message: "Failed", action: retry }).el.querySelector("button")!;
  button.focus();
  // The action runs before its own toast is dismissed, so the new toast dismisses the old one
  // while the button still has focus.
  button.click();
  expect(document.activeElement).toBe(before);
});

test("the same message is spoken again, and of two at once the last", () => {
  announce("One");
  announce("Two");
  vi.advanceTimersByTime(60);
  expect(spoken("polite")).toBe("Two");
  announce("Two");
  expect(spoken("polite")).toBe("");
  vi.advanceTimersByTime(60);
  expect(spoken("polite")).toBe("Two");
});
