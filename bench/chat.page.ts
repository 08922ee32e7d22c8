/*
 * Measures how long frames take while the chat panel shows a streamed answer. For each shape of
 * answer, a fresh panel is filled with 50 finished exchanges and then receives the text piece by
 * piece, one piece per frame. The frame times are sorted, and the one at the 95th percentile is
 * reported.
 */
import { ChatPanel } from "../src/chat/panel/chatPanel";
import { ScriptedConnection } from "../src/testing/scriptedConnection";
import { element } from "../src/ui/element";

const ANSWER_LENGTH = 20_000;
const PIECE_LENGTH = 100;
const SENTENCE = "Repricing lifts **EBIT** by EUR 5m after churn, most of it on the `Baltic` lanes. ";
const ANSWERS = {
  "paragraphs and lists": `${SENTENCE.repeat(3)}\n\n${`- ${SENTENCE}\n`.repeat(3)}\n`,
  "one plain paragraph": "Repricing lifts the margin on most lanes and ",
  "one long list": `- ${SENTENCE}\n`,
};

/** The cost of an answer of 20,000 characters that is streamed into a chat of 100 messages. */
export async function run() {
  const results = [];
  for (const [name, unit] of Object.entries(ANSWERS)) {
    // Repeats the unit past the length and cuts the rest: 45 characters are repeated 445 times to
    // 20,025 and cut to 20,000.
    const answer = unit.repeat(Math.ceil(ANSWER_LENGTH / unit.length)).slice(0, ANSWER_LENGTH);
    const times = (await frameTimes(answer)).sort((a, b) => a - b);
    // 200 pieces give 200 times, and index 190 of the ascending list leaves nine values above it.
    results.push({
      name: `${name}: frame, 95th percentile`,
      goalMs: 16,
      ms: times[Math.floor(times.length * 0.95)],
    });
  }
  return results;
}

/** How long each frame keeps the main thread: typing, layout and paint. */
async function frameTimes(answer: string): Promise<number[]> {
  const host = document.body.appendChild(element("div"));
  host.style.cssText = "width: 380px; height: 700px";
  const connection = new ScriptedConnection();
  // Returns nothing stored and drops what is written, so each panel starts with an empty chat.
  const storage = { get: async () => ({ raw: null, legacy: null }), set: async () => undefined };
  const panel = new ChatPanel(host, { connection, surface: "studio", storage });
  // Finishes each run as it starts, so that the 50 questions get their answers without streaming.
  connection.beforeStart = () =>
    connection.emit({ type: "run.done", text: SENTENCE.repeat(2), durationMs: 1 });
  for (let exchange = 0; exchange < 50; exchange++) await panel.send(`Question ${exchange}`);
  // Without this, the long answer's run would be finished at its start too.
  connection.beforeStart = undefined;
  // Not awaited, because no "run.done" is sent for this question.
  void panel.send("A long answer, please");
  await nextTask();

  // Asked for before the typing's own frame, so that it runs first in each.
  let frameStart = 0;
  let isStreaming = true;
  const noteStart = () => {
    frameStart = performance.now();
    if (isStreaming) requestAnimationFrame(noteStart);
  };
  requestAnimationFrame(noteStart);
  const times: number[] = [];
  for (let sent = 0; sent < answer.length; sent += PIECE_LENGTH) {
    connection.emit({ type: "run.text", text: answer.slice(sent, sent + PIECE_LENGTH) });
    await new Promise(requestAnimationFrame);
    // The timer set after the frame callback lets the frame be laid out and painted before the
    // time is read.
    await nextTask();
    times.push(performance.now() - frameStart);
  }
  // Ends the chain of frame callbacks, which would otherwise run on into the next answer's
  // measurement.
  isStreaming = false;
  panel.dispose();
  host.remove();
  return times;
}

function nextTask(): Promise<unknown> {
  return new Promise((resume) => setTimeout(resume));
}
