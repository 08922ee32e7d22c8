/*
 * Runs the key script in an iframe's page and tells by the result of dispatchEvent whether it
 * cancelled the event. Each case gets a new iframe, so listeners set up for one platform never see
 * another case's events.
 */
import { expect, test } from "vitest";
import { browserKeysScript } from "./browserKeys";

function guardedPage(isMac = false): Document {
  const page = document.body.appendChild(document.createElement("iframe")).contentDocument!;
  // An empty script doesn't run when attached; setting its text runs it at once, before the page
  // is returned.
  page.head.appendChild(page.createElement("script")).textContent = browserKeysScript(isMac);
  return page;
}

/** Whether the browser may act on the event. */
const reachesBrowser = (page: Document, event: Event) => page.body.dispatchEvent(event);
const key = (init: KeyboardEventInit) =>
  new KeyboardEvent("keydown", { bubbles: true, cancelable: true, ...init });

// Cyrillic letters count by their place: KeyF becomes "f" and is blocked, KeyV becomes "v", which
// edits text and passes.
test.each<[KeyboardEventInit, boolean, isMac?: boolean]>([
  [{ key: "F5" }, false],
  [{ key: "=", ctrlKey: true }, false],
  [{ key: "p", ctrlKey: true }, false],
  [{ key: "а", code: "KeyF", ctrlKey: true }, false],
  [{ key: "C", ctrlKey: true, shiftKey: true }, false],
  [{ key: "ArrowLeft", altKey: true }, false],
  [{ key: "r", metaKey: true }, false, true],
  [{ key: "f" }, true],
  [{ key: "м", code: "KeyV", ctrlKey: true }, true],
  [{ key: "ArrowLeft", ctrlKey: true, shiftKey: true }, true],
  [{ key: "@", ctrlKey: true, altKey: true }, true],
  [{ key: "F4", altKey: true }, true],
  [{ key: "ArrowLeft", altKey: true }, true, true],
])("%o reaches the browser: %s", (init, expected, isMac) => {
  expect(reachesBrowser(guardedPage(isMac), key(init))).toBe(expected);
});

test("the page still gets what is kept from the browser, as not yet handled", () => {
  const page = guardedPage();
  const seen: boolean[] = [];
  page.body.addEventListener("contextmenu", (event) => {
    seen.push(event.defaultPrevented);
    event.preventDefault();
    seen.push(event.defaultPrevented);
  });
  // The result follows the event's internal flag, which the replaced defaultPrevented doesn't
  // change.
  expect(reachesBrowser(page, new MouseEvent("contextmenu", { bubbles: true, cancelable: true }))).toBe(
    false,
  );
  expect(seen).toEqual([false, true]);
});
