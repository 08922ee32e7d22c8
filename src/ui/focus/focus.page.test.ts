/*
 * Presses real keys in a small box of buttons and a text field to check the two ways of steering
 * focus: arrow keys that go round the items, and a Tab that can't leave.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { rovingFocus, trapFocus } from "./focus";

/**
 * Nothing can abort this signal; the listeners go away with the box, which is rebuilt before each
 * test.
 */
const { signal } = new AbortController();
const focusedId = () => document.activeElement?.id;

beforeEach(() => {
  // `c` has tabindex -1, so arrow keys reach it but Tab does not; `off` and `gone` are out of
  // reach for both.
  document.body.innerHTML = `<button id="before"></button><div id="box">
    <button id="a">A</button><button id="off" disabled></button><button id="gone" hidden></button>
    <button id="b">B</button><input id="field" value="text"><button id="c" tabindex="-1">C</button></div>`;
});

test("arrow keys go round the enabled, shown items and leave text fields alone", async () => {
  const box = document.getElementById("box")!;
  rovingFocus(box, "button", signal);
  document.getElementById("a")!.focus();
  const visited = [];
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp", "Home", "End", "ArrowRight"]) {
    await userEvent.keyboard(`{${key}}`);
    visited.push(focusedId());
  }
  // The third ArrowDown wraps from `c` to `a` and ArrowUp wraps back; ArrowRight does nothing in a
  // vertical list.
  expect(visited).toEqual(["b", "c", "a", "c", "a", "c", "c"]);
  document.getElementById("field")!.focus();
  await userEvent.keyboard("{ArrowDown}");
  expect(focusedId()).toBe("field");
});

test("Tab stays inside, past items that it can't reach", async () => {
  trapFocus(document.getElementById("box")!, signal);
  document.getElementById("a")!.focus();
  // `a` is the first stop, so going back wraps to `field`, the last one that Tab reaches.
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  expect(focusedId()).toBe("field");
  await userEvent.keyboard("{Tab}");
  expect(focusedId()).toBe("a");
});
