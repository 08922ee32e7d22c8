/*
 * Drives the question sheets in a real browser through the same global that the desktop process
 * calls. Each test asks without awaiting, acts on the sheet, and then checks both the answer and
 * which sheets are left.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { textsOf } from "../../testing/pageControls";
import { offerQuestionSheets } from "./questionSheets";

offerQuestionSheets();
const questions = globalThis.__pvQuestions!;
/**
 * The markup in the default name checks that a title shows as plain text: the tags must come back
 * literally.
 */
const ask = (id: number, name = "<i>Ledger</i>") =>
  questions.ask(id, { message: `${name} wants to connect`, detail: "Code 0042", buttons: ["Allow", "Deny"] });
const titles = () => textsOf(".pv-question-sheet .pv-ui-dialog-title");

afterEach(() => void vi.restoreAllMocks());

test.each<[string, () => unknown, boolean]>([
  ["Allow", () => page.getByRole("button", { name: "Allow" }).click(), true],
  ["Deny", () => page.getByRole("button", { name: "Deny" }).click(), false],
  ["Escape", () => userEvent.keyboard("{Escape}"), false],
  ["its withdrawal", () => questions.withdraw(1), false],
])("%s ends the question", async (_, act, isAllowed) => {
  const answer = ask(1);
  expect(titles()).toEqual(["<i>Ledger</i> wants to connect"]);
  await act();
  expect([await answer, titles()]).toEqual([isAllowed, []]);
});

test("keys and clicks that were meant for the page answer nothing; Enter after a pause allows", async () => {
  // The sheet opens at 0, so the first Enter is 0 ms old and ignored.
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
  const answer = ask(1);
  await userEvent.keyboard("{Enter}");
  clock.mockReturnValue(5_000);
  // The "a" arrives 5000 ms after the last key but isn't Enter. It restarts the pause, so the
  // Enter that follows at the same mocked time is ignored too. The space finds the focus on the
  // panel and presses no button.
  await userEvent.keyboard("a b{Enter}");
  await userEvent.click(document.querySelector(".pv-question-sheet")!.parentElement!, {
    position: { x: 5, y: 5 },
  });
  expect(titles()).toHaveLength(1);
  // 5000 ms after the last key, which is more than the 1000 required.
  clock.mockReturnValue(10_000);
  await userEvent.keyboard("{Enter}");
  expect(await answer).toBe(true);
}, 20_000);

test("of two questions, a key answers only the one on top", async () => {
  const [below, onTop] = [ask(1, "One"), ask(2, "Two")];
  // The lower sheet is still in the document, but it is hidden, so the query by role passes over
  // it.
  expect(page.getByRole("dialog").elements()).toHaveLength(1);
  await userEvent.keyboard("{Escape}");
  expect([await onTop, titles()]).toEqual([false, ["One wants to connect"]]);
  await page.getByRole("button", { name: "Allow" }).click();
  expect(await below).toBe(true);
});
