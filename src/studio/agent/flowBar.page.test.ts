/*
 * Checks in a browser page what the user sees of the flow bar and which answer its question gives.
 * Each test mounts a bar of its own, in a host that also holds the dialog and is removed when the
 * test ends. The tests call the methods of `ui` as a flow would, then read the bar or use its
 * buttons and the keyboard.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { element } from "../../ui/element";
import { createFlowBar } from "./flowBar";

function mount(onUnseen?: (message: string) => void) {
  const host = document.body.appendChild(element("div"));
  host.style.cssText = "position: relative; height: 300px";
  onTestFinished(() => host.remove());
  const flowBar = createFlowBar(host, onUnseen);
  host.append(flowBar.bar);
  return flowBar;
}

test("the bar follows a generation to its summary, which can be retried or dismissed", async () => {
  const { bar, ui } = mount();
  const retry = vi.fn();
  ui.progress({ done: 0, total: 0, label: "Matching layouts" });
  // With a total of 0 there is no share to show, so the track is indeterminate.
  expect([bar.textContent, bar.querySelectorAll(".is-indeterminate").length]).toEqual([
    "Matching layouts",
    1,
  ]);
  ui.progress({ done: 1, total: 4 });
  expect([bar.textContent, bar.querySelectorAll(".is-indeterminate").length]).toEqual([
    "Generating 1 of 4",
    0,
  ]);

  ui.summary({ built: 3, total: 4, failed: 1, reason: "Limit reached", retry });
  expect(bar.firstElementChild?.textContent).toBe("3 of 4 built · 1 failed. Limit reached");
  await page.getByRole("button", { name: "Retry" }).click();
  // Retry only calls back and leaves the bar where it is, so Dismiss can still be clicked.
  await page.getByRole("button", { name: "Dismiss" }).click();
  expect([retry.mock.calls.length, bar.hidden]).toEqual([1, true]);
});

// Generate has the focus when the dialog opens, so Enter accepts. One Tab leads on to Cancel.
test.each([
  ["{Enter}", true],
  ["{Tab}{Enter}", false],
  ["{Escape}", false],
])("%s answers the question before a generation with %s", async (keys, expected) => {
  const answer = mount().ui.confirmGenerate({ slides: 1, provider: "Codex" });
  await expect.element(page.getByRole("heading", { name: "Generate 1 slide with Codex" })).toBeVisible();
  await userEvent.keyboard(keys);
  expect(await answer).toBe(expected);
});

test("a failure is handed on while the bar can't be seen", () => {
  const onUnseen = vi.fn();
  const { bar, ui } = mount(onUnseen);
  ui.failure({ message: "Seen", retry() {} });
  // Hides the host and not the bar: the bar's own `hidden` stays false, yet it can't be seen.
  bar.parentElement?.style.setProperty("display", "none");
  ui.failure({ message: "Unseen", retry() {} });
  expect(onUnseen.mock.calls).toEqual([["Unseen"]]);
});
