/*
 * Drives `FormatControls` in a real page with clicks, typing and key events, and checks what
 * reaches the host. `mount` plays the host with a growing list of formats, so a test can assert
 * both the present format and how many writes led to it. `shortcut` sends keys to the body, where
 * they reach whichever controls were made active through `setActive`.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { NumberFormat } from "../../kernel/model/styles";
import { FormatControls, type FormatControlsHost } from "./formatControls";

function mount(start?: NumberFormat, more: Partial<FormatControlsHost> = {}) {
  // The last entry is the present format and the first is the start, even if undefined, so the
  // length is one more than the number of writes.
  const formats = [start];
  const controls = new FormatControls({
    getFormat: () => formats.at(-1),
    setFormat: (format) => formats.push(format),
    ...more,
  });
  document.body.append(controls.numberRow, controls.contentRow);
  // The list of active controls belongs to the module and outlives a test; `dispose` takes these
  // controls off it and removes their rows.
  onTestFinished(() => controls.dispose());
  const control = (name: string) => controls.numberRow.querySelector<HTMLElement>(`[aria-label="${name}"]`)!;
  return { controls, formats, control };
}

/** Returns whether someone took the key. */
function shortcut(code: string, more: KeyboardEventInit = {}) {
  const keys = { code, ctrlKey: true, shiftKey: true, bubbles: true, cancelable: true, ...more };
  // `dispatchEvent` returns false once a cancelable event had `preventDefault` called, so the
  // negation reads as "taken".
  return !document.body.dispatchEvent(new KeyboardEvent("keydown", keys));
}

test("typed affixes and pressed buttons add up, and the buttons leave the caret in the field", async () => {
  const onSubmit = vi.fn();
  const { formats, control } = mount(undefined, { onSubmit });
  await userEvent.type(control("Prefix"), "€ {Enter}");
  expect(formats).toEqual([undefined, { prefix: "€" }, { prefix: "€ " }]);
  expect(onSubmit).toHaveBeenCalledOnce();

  for (const name of ["Fewer decimals", "More decimals", "Sign", "Sign", "Thousands separator"]) {
    await userEvent.click(control(name));
  }
  // Three entries from typing plus four from five clicks: "Fewer decimals" finds none to remove,
  // and an unchanged format isn't written.
  expect(formats).toHaveLength(7);
  expect(formats.at(-1)).toEqual({ prefix: "€ ", decimals: 1, sign: "never", grouping: false });
  expect(control("Sign").textContent).toBe("abs");
  expect(control("Thousands separator").classList).not.toContain("is-active");
  expect(document.activeElement).toBe(control("Prefix"));
});

test("the scale menu is worked by keys, and chooses decimals for the host's sample", async () => {
  const { formats, control } = mount({ magnitude: 4 }, { getValue: () => 1_234_567 });
  control("Scale").focus();
  await userEvent.keyboard("{ArrowDown}");
  // Magnitude 4 is no step of the menu, so it opens on the nearest one, 3.
  expect(document.activeElement?.textContent).toBe("÷1,000");
  await userEvent.keyboard("{ArrowUp}{Enter}");
  // The sample 1,234,567 becomes about 1.2 in millions, hence one decimal.
  expect(formats.at(-1)).toEqual({ magnitude: 6, decimals: 1 });
  expect(control("Scale").title).toBe("÷1,000,000");

  await userEvent.keyboard("{Enter}{Escape}");
  expect(document.querySelector(".pv-fmt-scale-menu")).toBeNull();
  expect(document.activeElement).toBe(control("Scale"));
});

test("shortcuts go to the controls activated last that are still in the page", () => {
  const [lower, upper] = [mount({ magnitude: 9 }), mount()];
  lower.controls.setActive(true);
  upper.controls.setActive(true);
  shortcut("Period");
  shortcut("Period", { repeat: true });
  // The repeated key is ignored, so there is one step and not two.
  expect(upper.formats).toEqual([undefined, { decimals: 1 }]);

  upper.controls.numberRow.remove();
  shortcut("KeyK");
  // The upper controls are dropped once their row has left the page. The lower ones go from 9, the
  // first step, round to -3, the last.
  expect(lower.formats).toEqual([{ magnitude: 9 }, { magnitude: -3 }]);
  lower.controls.setActive(false);
  expect(shortcut("KeyK")).toBe(false);
});

test("a pill that doesn't apply is hidden and leaves its shortcut to others", () => {
  const shown = new Set(["value"]);
  const { controls } = mount(undefined, {
    tokens: {
      applies: (kind) => kind !== "series",
      has: (kind) => shown.has(kind),
      // `delete` returns false if the kind wasn't there, and only then is it added.
      toggle: (kind) => shown.delete(kind) || shown.add(kind),
    },
  });
  controls.setActive(true);
  expect([shortcut("Digit2"), shortcut("Digit3")]).toEqual([false, true]);
  // A pill that doesn't apply stays in the row with `hidden` set, so counting children alone would
  // include it.
  const pills = [...controls.contentRow.children].filter((pill) => pill.checkVisibility());
  expect(pills.map((pill) => [pill.textContent, pill.ariaPressed])).toEqual([
    ["[Value]", "true"],
    ["[Category]", "true"],
  ]);
});
