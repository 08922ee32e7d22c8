/*
 * Tests the shortcuts with real keyboard events: which records a press matches, how their caps
 * read and whether the key hook reaches embedded frames. It needs a DOM in which an iframe has a
 * document of its own. Matching is checked for the scope "chart" only.
 */
import { afterEach, expect, test, vi } from "vitest";
import { element } from "../../ui/element";
import { listenKeys } from "./listenKeys";
import { isTypingKeyEvent, matchShortcuts, shortcutKeyCaps } from "./match";
import { SHORTCUTS } from "./records";

// Takes the spies off `navigator`, so that a platform set for one test doesn't reach the next.
afterEach(() => vi.restoreAllMocks());

/**
 * Dispatching is what gives the event its `target`, which the matching reads. The default is a
 * detached div, neither a control nor a text field.
 */
function pressed(init: KeyboardEventInit, target: EventTarget = element("div")): KeyboardEvent {
  const event = new KeyboardEvent("keydown", init);
  target.dispatchEvent(event);
  return event;
}

const matchedIds = (event: KeyboardEvent) => matchShortcuts(event, "chart").map(({ id }) => id);

test("every shortcut has an id of its own", () => {
  // A repeated id would make the set smaller. The number is the size of the whole table, so it
  // changes with each shortcut added or removed.
  expect(new Set(SHORTCUTS.map(({ id }) => id)).size).toBe(103);
});

test.each<[string, KeyboardEventInit, string[]]>([
  ["Linux", { code: "KeyT" }, ["action.totals"]],
  ["Linux", { code: "KeyT", shiftKey: true }, ["action.title"]],
  ["Linux", { code: "KeyT", shiftKey: true, ctrlKey: true }, []],
  ["Linux", { code: "KeyR" }, ["action.refLine", "action.harveyAddRow"]],
  ["Linux", { key: "Backspace" }, ["action.delete"]],
  ["Linux", { code: "Period", key: ">", ctrlKey: true, shiftKey: true }, ["format.decimalsUp"]],
  ["Linux", { code: "KeyZ", shiftKey: true, ctrlKey: true }, ["action.redo"]],
  ["Linux", { code: "KeyZ", shiftKey: true, metaKey: true }, []],
  ["MacIntel", { code: "KeyZ", shiftKey: true, metaKey: true }, ["action.redo"]],
  ["MacIntel", { code: "KeyZ", shiftKey: true, ctrlKey: true }, []],
])("on %s, %j matches %j", (platform, init, ids) => {
  // matchShortcuts detects the platform anew for a press, so the spies must be in place before
  // matchedIds runs.
  vi.spyOn(navigator, "platform", "get").mockReturnValue(platform);
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue("");
  expect(matchedIds(pressed(init))).toEqual(ids);
});

test("Enter activates a focused button, and applies the chart anywhere else", () => {
  const label = element("span");
  element("button", "", label);
  // The press lands on the span inside the button, so the result is empty only because the search
  // climbs from the target to its ancestors.
  expect(matchedIds(pressed({ key: "Enter" }, label))).toEqual([]);
  expect(matchedIds(pressed({ key: "Enter" }))).toEqual(["action.apply"]);
});

test("letters in the datasheet are typed, unless a modifier other than Shift is held", () => {
  const cell = element("div");
  element("div", "pv-sheetgrid", cell);
  expect(isTypingKeyEvent(pressed({ key: "T", shiftKey: true }, cell))).toBe(true);
  expect(isTypingKeyEvent(pressed({ key: "z", ctrlKey: true }, cell))).toBe(false);
  // A text node is an event target but not an element, so it doesn't count as a place for typing.
  expect(isTypingKeyEvent(pressed({ key: "t" }, document.createTextNode("")))).toBe(false);
});

test.each<[string, "mac" | "win", string]>([
  ["action.redo", "mac", "⇧ ⌘ Z"],
  ["action.redo", "win", "Ctrl Shift Z"],
  ["action.ganttDuplicateRowUp", "mac", "⌥ ⌘ ↑"],
  ["menu.shortcuts", "win", "?"],
  ["action.applyMod", "win", "Ctrl ↵"],
  ["action.delete", "mac", "Del"],
  ["format.tokenValue", "win", "Ctrl Shift 1"],
  ["sheets.trace-precedents", "win", "Alt Shift ["],
])("%s on %s reads %s", (id, platform, caps) => {
  const record = SHORTCUTS.find((each) => each.id === id)!;
  expect(shortcutKeyCaps(record, platform).join(" ")).toBe(caps);
});

test("the key hook hears a text-event frame once, also one added later, until it is detached", () => {
  const addFrame = () => document.body.appendChild(element("iframe", "docs-texteventtarget-iframe"));
  const frames = [addFrame()];
  const listener = vi.fn();
  const detach = listenKeys(listener);
  frames.push(addFrame());
  const pressInFrames = () => {
    for (const frame of frames) pressed({ key: "a" }, frame.contentDocument!);
  };
  pressInFrames();
  // Two frames with one press each. The load of the second makes the hook go over both frames
  // again, and the count shows that the first wasn't hooked twice.
  expect(listener).toHaveBeenCalledTimes(2);
  detach();
  // Added after the hook has stopped: the count stays at two, so neither the old frames nor this
  // one are heard.
  frames.push(addFrame());
  pressInFrames();
  expect(listener).toHaveBeenCalledTimes(2);
});
