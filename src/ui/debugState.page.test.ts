/*
 * Checks against the page's own window and document that the debug record is kept while printing
 * is off, that counters stop at zero, and that an element's description is cut short.
 */
import { expect, test, vi } from "vitest";
import { bumpDebugCounter, debugLog, describeElement } from "./debugState";

test("the record is always kept, and printed only when asked for", () => {
  const print = vi.spyOn(console, "debug").mockImplementation(() => {});
  window.__qdEventState = {};
  // The text "true" is not the boolean, so this call must record without printing.
  window.__qdEventDebug = "true";
  debugLog("Chart", "Dispose chart requested");
  expect(window.__qdEventState).toMatchObject({ lastScope: "Chart", activePopupOverlays: 0 });
  expect(print).not.toHaveBeenCalled();
  window.__qdEventDebug = true;
  debugLog("Chart", "Dispose chart complete");
  expect(print).toHaveBeenCalledExactlyOnceWith("[Plovinta:Chart] Dispose chart complete");
  window.__qdEventDebug = undefined;
  // 0 + 1 gives 1; then 1 - 2 would be -1 and is raised to 0.
  expect([bumpDebugCounter("activePopupOverlays"), bumpDebugCounter("activePopupOverlays", -2)]).toEqual([
    1, 0,
  ]);
});

test("an element is described with two of its ancestors", () => {
  // The third class and the third ancestor, `main`, must both be missing from the result.
  document.body.innerHTML = `<main><div id="root"><p><b class="one two three"></b></p></div></main>`;
  expect(describeElement(document.querySelector("b"))).toBe("b.one.two <- p <- div#root");
  expect(describeElement(null)).toBe("<none>");
});
