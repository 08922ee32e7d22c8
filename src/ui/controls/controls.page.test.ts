/*
 * Drives the segmented control with real key presses and the toggle switch with clicks, comparing
 * what is shown with what is reported.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createSegmentedControl } from "./segmentedControl";
import { createToggleSwitch } from "./toggleSwitch";

beforeEach(() => {
  document.body.replaceChildren();
});

test("in a segmented control the choice follows focus, round the ends", async () => {
  const onSelect = vi.fn();
  const { el, set } = createSegmentedControl({
    label: "Line style",
    value: "solid",
    choices: ["solid", "dashed", "dotted"].map((value) => ({ value, label: value, content: value })),
    onSelect,
  });
  document.body.append(el);
  const checked = () => el.querySelector("[aria-checked='true']")?.textContent;
  // Tab lands on "solid", the left arrow wraps to "dotted", the right arrow wraps back, End goes
  // to "dotted" and Home to "solid". The second Home stays put and reports nothing, hence four
  // calls for six keys.
  await userEvent.keyboard("{Tab}{ArrowLeft}{ArrowRight}{End}{Home}{Home}");
  expect(onSelect.mock.calls.flat()).toEqual(["dotted", "solid", "dotted", "solid"]);
  expect(checked()).toBe("solid");
  // No choice has this value, so nothing is checked, yet one button must stay reachable by Tab.
  set("wavy");
  expect(checked()).toBeUndefined();
  expect(el.querySelectorAll("[tabindex='0']")).toHaveLength(1);
});

test("a switch shows what the model says, also when a change was refused", () => {
  let isOn = false;
  let mayChange = false;
  const { el } = createToggleSwitch({
    label: "Gridlines",
    checked: () => isOn,
    onToggle: (next) => {
      if (mayChange) isOn = next;
    },
  });
  el.click();
  expect(el.ariaChecked).toBe("false");
  mayChange = true;
  el.click();
  expect(el.ariaChecked).toBe("true");
});
