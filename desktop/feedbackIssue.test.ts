/*
 * Checks that a feedback note is filed word for word, and that each reason to refuse one is
 * reported.
 */
import { expect, test } from "vitest";
import { fileFeedbackIssue } from "../scripts/feedbackIssue.mjs";

test("a note reaches the client unchanged, as arguments and input", async () => {
  // Quotes, backticks, a semicolon and a line break would change if a shell read the note.
  const feedback = `"; touch hit; \`id\` ${"x".repeat(200)}\nSecond line`;
  const { url } = await fileFeedbackIssue({ feedback, target: "legend", repo: "team/charts" });
  const { args, body } = JSON.parse(url);
  // The title is cut to 90 characters, while the body keeps the whole note.
  expect(args[args.indexOf("-t") + 1]).toBe(`[element] legend — ${feedback}`.slice(0, 90));
  expect(body).toContain(`${feedback}\n\n**Target:** \`legend\`\n_From: playground banner_`);
  expect(body).toContain("```json\nnull\n```");
});

test.each([
  [" \n", "team/charts", "empty"],
  ["Note", null, "GITHUB_FEEDBACK_REPO"],
  ["Note", "signed/out", "Sign in first."],
])("%j for %s fails with %j", async (feedback, repo, message) => {
  await expect(fileFeedbackIssue({ feedback, repo })).rejects.toThrow(message);
});
