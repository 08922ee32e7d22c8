/*
 * Presses real keys in a page to check which digits go to the list that took them last, and which
 * pass through to the body.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { takeOptionKeys } from "./optionKeys";

test("digits pick an option of the latest list, unless they are typed or the list is gone", async () => {
  const list = document.body.appendChild(document.createElement("div"));
  const field = document.body.appendChild(document.createElement("input"));
  const pick = vi.fn();
  const onBody = vi.fn();
  document.body.addEventListener("keydown", ({ key }) => onBody(key));
  takeOptionKeys({ el: document.body, pick: vi.fn() });
  takeOptionKeys({ el: list, pick });
  // The 3 picks index 2, the 0 is swallowed without a pick, and Control+4 is left to the page.
  await userEvent.keyboard("30{Control>}4{/Control}");
  expect(pick.mock.calls).toEqual([[2]]);
  expect(onBody.mock.calls.flat()).not.toContain("3");
  expect(onBody.mock.calls.flat()).not.toContain("0");
  field.focus();
  await userEvent.keyboard("5");
  expect(field.value).toBe("5");
  // The focused grid is no input, yet the 7 typed there must pass through as well.
  const sheet = document.body.appendChild(document.createElement("div"));
  Object.assign(sheet, { className: "pv-sheetgrid", tabIndex: 0 }).focus();
  await userEvent.keyboard("7");
  expect(onBody).toHaveBeenLastCalledWith("7");
  sheet.blur();
  // The next digit finds its list disconnected, so `pick` keeps its single call.
  list.remove();
  await userEvent.keyboard("6");
  expect(pick).toHaveBeenCalledOnce();
  expect(onBody).toHaveBeenLastCalledWith("6");
});
