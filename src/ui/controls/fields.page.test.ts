/*
 * Exercises the form controls as a user would, checking the value left in the element and the
 * calls made to the listener.
 */
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { colorField, numberField, switchControl } from "./fields";

afterEach(() => document.body.replaceChildren());

test("a number field rounds, and a refused entry restores the last accepted number", async () => {
  const onChange = vi.fn();
  const input = document.body.appendChild(numberField("Size", 10, 8, 32, onChange)).querySelector("input")!;
  // 12.4 rounds to 12 and is accepted. 40 and 7 lie outside 8 to 32, an empty entry counts as 0,
  // and a lone "e" is no number, so these four bring back 12 without a report.
  for (const typed of ["12.4", "40", "7", "", "e"]) {
    await userEvent.clear(input);
    await userEvent.keyboard(`${typed}{Tab}`);
    expect(input.value).toBe("12");
  }
  expect(onChange.mock.calls).toEqual([[12]]);
});

test.each([
  ["red", "#000000", "red"],
  ["#f00", "#000000", "rgb(255, 0, 0)"],
  ["#FF0000", "#ff0000", "rgb(255, 0, 0)"],
])("the colour %s opens the picker at %s", (color, picked, painted) => {
  const field = colorField(color, "Accent", vi.fn());
  // The picker takes six-digit hex and hands it back in lower case, while the swatch paints the
  // colour as given.
  expect([field.querySelector("input")!.value, field.querySelector("i")!.style.background]).toEqual([
    picked,
    painted,
  ]);
});

test("a switch flips with each click", () => {
  const onChange = vi.fn();
  const control = switchControl(true, "Open at login", onChange);
  control.click();
  expect([control.ariaChecked, control.classList.contains("is-on")]).toEqual(["false", false]);
  control.click();
  expect(onChange.mock.calls).toEqual([[false], [true]]);
});
