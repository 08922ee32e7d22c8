// A note about a chart becomes an issue with the chart's model, through GitHub's own signed-in client.
import { execFile } from "node:child_process";

const FENCE = "```";

/** Resolves with the new issue's address; rejects with a short message. */
export async function fileFeedbackIssue({
  feedback,
  model = null,
  target,
  source = "playground banner",
  repo,
}) {
  const note = feedback.trim();
  if (!note) throw new Error("empty");
  if (!repo) throw new Error("Set GITHUB_FEEDBACK_REPO to the repository that takes feedback.");
  const firstLine = note.split("\n")[0].trim();
  const title = (target ? `[element] ${target} — ${firstLine}` : firstLine).slice(0, 90);
  const body = [
    note,
    "",
    ...(target ? [`**Target:** \`${target}\``] : []),
    `_From: ${source}_`,
    "",
    "<details><summary>Chart model</summary>",
    "",
    `${FENCE}json`,
    JSON.stringify(model, null, 2),
    FENCE,
    "",
    "</details>",
  ].join("\n");
  const args = ["issue", "create", "-R", repo, "-t", title, "-l", "feedback", "--body-file", "-"];
  return new Promise((resolve, reject) => {
    const client = execFile("gh", args, (error, output, errorOutput) => {
      if (error) reject(new Error((errorOutput.trim() || error.message).slice(0, 300)));
      else resolve({ url: output.trim() });
    });
    // If the client ends before it has read the body, its own output explains why.
    client.stdin.on("error", () => undefined).end(body);
  });
}
