import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { chartStarters } from "../kernel/factory/chartStarters";
import { mountEditor } from "../testing/mountEditor";
import { scriptedExtension } from "../testing/scriptedExtension";

const field = () => document.querySelector<HTMLTextAreaElement>(".qd-feedback-textarea")!;
const errorLine = () => document.querySelector(".qd-feedback-error")?.textContent;

async function submit(text: string) {
  mountEditor(chartStarters[0].build(), { showFeedbackButton: true });
  await userEvent.click(page.getByRole("button", { name: "Give Feedback" }));
  await userEvent.fill(field(), text);
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
}

test("feedback goes to the extension with the chart, once", async () => {
  const waiting: ((reply: unknown) => void)[] = [];
  const { received } = scriptedExtension(() => new Promise((reply) => waiting.push(reply)));
  await submit(" Lovely ");
  expect(field().disabled).toBe(true);
  waiting[0]({ ok: true });
  await expect.poll(() => field().checkVisibility()).toBe(false);
  expect(received).toMatchObject([
    { type: "QD_SUBMIT_FEEDBACK", feedback: "Lovely", model: { spec: { type: "stackedBar" } } },
  ]);
  expect(field().value).toBe("");
});

test.each([
  ["  ", { ok: true }, "Feedback cannot be empty."],
  ["Note", undefined, "Unable to submit feedback."],
  ["Note", { ok: false, error: " Too long " }, "Too long"],
  ["Note", "no extension", "Feedback submission is unavailable in this environment."],
])("%j with the reply %j says %j and keeps the text", async (text, reply, message) => {
  if (reply !== "no extension") scriptedExtension(() => reply);
  await submit(text);
  await expect.poll(errorLine).toBe(message);
  expect([field().value, field().disabled]).toEqual([text, false]);
});
