/*
 * Runs the wait for web fonts on a fake clock, to show that it ends at its time limit when a style
 * sheet never arrives.
 */
import { expect, test, vi } from "vitest";
import { requestWebFonts, webFontsLoaded } from "./webFonts";

test("an export waits only so long for a font service that doesn't answer", async () => {
  vi.useFakeTimers();
  // The link never enters the page, so neither onload nor onerror settles its promise.
  const append = vi.spyOn(document.head, "append").mockImplementation(() => undefined);
  requestWebFonts(["Lato"]);
  expect(append).toHaveBeenCalledOnce();
  const loaded = vi.fn();
  void webFontsLoaded().then(loaded);
  await vi.advanceTimersByTimeAsync(1000);
  expect(loaded).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(4000);
  expect(loaded).toHaveBeenCalledOnce();
  vi.useRealTimers();
  vi.restoreAllMocks();
});
