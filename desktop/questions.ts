// Questions for the user. Each resolves true for its first button, and false for any other ending: the second
// button, Escape, a closed window, or `signal`, which withdraws the question.

import { setTimeout as wait } from "node:timers/promises";
import type { Question } from "../src/ui/questions/question";
import { APP_ORIGIN } from "./settings";
import type { Shell, ShellWindow } from "./shell/shell";

const QUESTION_PAGE = `${APP_ORIGIN}/desktop/question.html`;
const CAN_SHOW_SHEET = `document.visibilityState === "visible" && "__pvQuestions" in globalThis`;
/** A page that hangs never replies. */
const PROBE_LIMIT_MS = 1_000;
const CLOSED_CHECK_MS = 500;

let lastId = 0;
const questionWindows = new Set<ShellWindow>();

/** The first of the windows that is on the screen, and whose page is ready for a sheet. */
export async function windowForSheet(windows: readonly ShellWindow[]): Promise<ShellWindow | null> {
  for (const window of windows) {
    const answer = window.evaluate(CAN_SHOW_SHEET).catch(() => false);
    if (await Promise.race([answer, wait(PROBE_LIMIT_MS, false, { ref: false })])) return window;
  }
  return null;
}

export function askInSheet(window: ShellWindow, question: Question, signal?: AbortSignal): Promise<boolean> {
  const id = ++lastId;
  const call = (expression: string) => window.evaluate(`__pvQuestions.${expression}`).catch(() => false);
  return new Promise((resolve) => {
    const end = (answer: unknown) => {
      clearInterval(closedCheck);
      resolve(answer === true);
    };
    // The browser doesn't reply for a window that was closed.
    const closedCheck = setInterval(() => window.isOpen || end(false), CLOSED_CHECK_MS);
    signal?.addEventListener("abort", () => void call(`withdraw(${id})`));
    void call(`ask(${id}, ${JSON.stringify(question)})`).then(end);
  });
}

/** Rejects when the window can't be opened. */
export async function askInWindow(
  shell: Pick<Shell, "openWindow">,
  question: Question,
  signal?: AbortSignal,
): Promise<boolean> {
  let settle = (_isYes: boolean) => {};
  const answer = new Promise<boolean>((resolve) => {
    settle = resolve;
  });
  signal?.addEventListener("abort", () => settle(false));
  const window = await shell.openWindow({
    address: QUESTION_PAGE,
    width: 420,
    height: 210,
    bridge: {
      script: `globalThis.plovintaQuestion = ${JSON.stringify(question)};
        globalThis.plovintaAnswer = (isYes) => plovintaCall(String(isYes));`,
      onMessage: (_window, message) => settle(message === "true"),
    },
    mayNavigate: (url) => url === QUESTION_PAGE,
    onOutside: () => undefined,
    onClosed: () => settle(false),
  });
  questionWindows.add(window);
  // Some desktops put a window that the user didn't open behind the others.
  raiseQuestions();
  const isYes = await answer;
  questionWindows.delete(window);
  await window.close().catch((error) => console.error("[questions] a window didn't close:", error.message));
  return isYes;
}

/** Brings the questions that have a window of their own forward, after another window has covered them. */
export function raiseQuestions(): void {
  for (const window of questionWindows)
    window.show().catch((error) => console.error("[questions] a window didn't come forward:", error.message));
}
