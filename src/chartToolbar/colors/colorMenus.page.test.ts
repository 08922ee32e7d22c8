/*
 * Drives the colour picker, the preset menu and the range panel in a browser page by keys and DOM
 * events, and checks what their callbacks get. Popups and recent colours are module state that
 * outlives a test, so each test starts with popups closed, an empty page and a new session. Focus
 * moves in an animation frame after opening, which is why the tests wait for frames before they
 * type.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { PopupManager } from "../popups/popupManager";
import { ColorPresetsDropdown, showRangePanel } from "./colorMenu";
import { openColorPicker } from "./colorPicker";
import { sessionRecentColors, useColorSession } from "./recentColors";

let anchor: HTMLButtonElement;
/**
 * The `!` only quiets the type checker: a missing element still gives null, which the menu test
 * uses to see that the menu has gone.
 */
const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
const hexField = () => find<HTMLInputElement>(".qd-colorpicker__value-input--hex");
const nextFrame = () => new Promise(requestAnimationFrame);

beforeEach(() => {
  PopupManager.closeAll();
  document.body.replaceChildren();
  anchor = document.body.appendChild(document.createElement("button"));
  anchor.textContent = "Colour";
  // A random name gives a session without recent colours, so a test can expect an exact list.
  useColorSession(`test ${Math.random()}`);
});

test("a typed colour is reported once, then the picker closes with it and hands the focus back", async () => {
  anchor.focus();
  const onConfirm = vi.fn();
  const onClosed = vi.fn();
  openColorPicker({ anchor, initialColor: "#FF000080", onConfirm, onClosed });
  await nextFrame();
  await nextFrame();
  expect(document.activeElement).toBe(hexField());
  // Five digits are no hex colour, so leaving the field puts the old text back and reports
  // nothing.
  await userEvent.keyboard("12345{Tab}");
  expect(hexField().value).toBe("#FF000080");
  hexField().focus();
  hexField().select();
  await userEvent.keyboard("0f0{Enter}");
  // Closing reports too, but skips a colour that was already reported, hence a single call. The
  // short form is widened to six digits, and the initial alpha of 80 is gone.
  expect(onConfirm.mock.calls).toEqual([["#00FF00"]]);
  expect(onClosed.mock.calls).toEqual([["#00FF00"]]);
  expect(document.activeElement).toBe(anchor);
});

test("a drag is reported when it rests; one that ends in closing is not lost", async () => {
  const onConfirm = vi.fn();
  const onClosed = vi.fn();
  openColorPicker({ anchor, initialColor: "#2563eb", onConfirm, onClosed });
  await nextFrame();
  const hue = find<HTMLInputElement>(".qd-colorpicker__range--hue");
  const drag = (value: number) => {
    hue.value = String(value);
    hue.dispatchEvent(new Event("input"));
  };
  // All four changes run without a pause, each restarting the 50 ms timer, so only the last hue,
  // 0, is reported.
  for (const value of [10, 20, 30, 0]) drag(value);
  expect(onConfirm).not.toHaveBeenCalled();
  await expect.poll(() => onConfirm.mock.calls).toEqual([["#EB2525"]]);
  // Escape may come before the timer fires; closing then reports the pending colour itself.
  drag(120);
  await userEvent.keyboard("{Escape}");
  expect(onConfirm).toHaveBeenLastCalledWith("#25EB25");
  expect(onClosed.mock.calls).toEqual([["#25EB25"]]);
});

test("keys move through the menu's colours as they lie, and a pick closes it", async () => {
  const onConfirm = vi.fn();
  ColorPresetsDropdown({ anchor, initialColor: "#EF4444", onConfirm, onRange: vi.fn() });
  await nextFrame();
  const labels = [...document.querySelectorAll(".qd-swatch")].map(({ ariaLabel }) => ariaLabel);
  expect(labels.slice(-2)).toEqual(["Color range…", "Pick Color..."]);
  expect(document.activeElement).toMatchObject({ ariaLabel: "Red", ariaSelected: "true" });
  // Up, right and down again end one cell to the right of Red, on Green.
  await userEvent.keyboard("{ArrowUp}{ArrowRight}{ArrowDown}{Enter}");
  expect(onConfirm.mock.calls).toEqual([["#22c55e"]]);
  expect(sessionRecentColors()).toEqual(["#22C55E"]);
  await expect.poll(() => find(".qd-dropdown-menu")).toBeNull();
});

test("a colour scale starts from the colour that is there, and stays open under its picker", async () => {
  const onChange = vi.fn();
  const onClose = vi.fn();
  showRangePanel({ anchor, initialColor: "#0000FF", onChange, lowLabel: "Q1", onClose });
  // The low end is the colour mixed three quarters with white: 0.75 × 255 = 191, or BF, for red
  // and green, while blue stays FF.
  expect(onChange.mock.calls).toEqual([["#BFBFFF", "#0000FF"]]);
  await nextFrame();
  // The first match belongs to the lowest value, whose section comes first, so the high end must
  // stay as it is.
  find(".qd-swatch--picker").click();
  await nextFrame();
  await nextFrame();
  await userEvent.keyboard("#ff0000{Enter}");
  expect(onChange).toHaveBeenLastCalledWith("#FF0000", "#0000FF");
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});
