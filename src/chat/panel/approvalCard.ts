/*
 * Shows a card that asks the user to allow or decline an action, and promises the outcome: the
 * action's result, or `false`. A decline, the time limit, an abort and a finished action all end
 * in `settle`, which cleans up and resolves. A failed action is no outcome, so the card stays for
 * another try.
 */
import { chatButton, noticeCard } from "./chatControls";
import type { ApprovalRequest } from "./chatPanelTypes";

export interface Approval<Result> {
  /** Removes itself once there is an outcome. */
  card: HTMLElement;
  outcome: Promise<Result | false>;
}

const APPROVAL_TIMEOUT_MS = 120_000;

/** Aborting `signal` declines. */
export function createApproval<Result>(
  request: ApprovalRequest<Result>,
  signal: AbortSignal,
): Approval<Result> {
  const { text, timeoutMs = APPROVAL_TIMEOUT_MS } = request;
  let resolve: (value: Result | false) => void;
  const outcome = new Promise<Result | false>((resolveOutcome) => {
    resolve = resolveOutcome;
  });
  const buttons = [
    chatButton(request.allow, "primary", allow),
    chatButton(request.decline, "muted", decline),
  ];
  const card = noticeCard(text, ...buttons);
  let timer = setTimeout(decline, timeoutMs);
  signal.addEventListener("abort", decline);

  function settle(value: Result | false) {
    clearTimeout(timer);
    signal.removeEventListener("abort", decline);
    card.remove();
    // Only the first call counts: after an abort while the action runs, its late result changes
    // nothing.
    resolve(value);
  }

  function decline() {
    settle(false);
  }

  async function allow() {
    // The action is running now, so the time limit must not report it as declined.
    clearTimeout(timer);
    for (const button of buttons) button.disabled = true;
    try {
      settle(await request.onAllow());
    } catch (error) {
      console.warn("[chat] an approved action failed:", error);
      // Starts from `text` again, so repeated failures don't pile up messages.
      card.firstElementChild?.replaceChildren(`${text} That didn't go through. Try again.`);
      for (const button of buttons) button.disabled = false;
      timer = setTimeout(decline, timeoutMs);
    }
  }

  return { card, outcome };
}
