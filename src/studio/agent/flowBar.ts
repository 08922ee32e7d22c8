// The strip above the chat that shows the progress of the deck flow, and the question before a generation.

import { countNoun } from "../../base/words";
import type { FlowProgress, FlowSummary, FlowUi } from "../../composition/flow/flowTypes";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { openBottomSheet } from "../../ui/popups/sheetDialog";

/**
 * The bar isn't in the page yet: whoever creates it puts it there.
 */
export interface FlowBar {
  readonly bar: HTMLElement;
  readonly ui: Required<FlowUi>;
}

/**
 * The question opens over `dialogHost`; without one, the answer is no. Its styles are those of the chat. `onUnseen`
 * receives failures while the bar's column is closed, as in a narrow window.
 */
export function createFlowBar(dialogHost: HTMLElement | null, onUnseen?: (message: string) => void): FlowBar {
  const line = element("div");
  const fill = element("div", "pv-flowbar-fill");
  const track = element("div", "pv-flowbar-track", fill);
  const actions = element("div", "pv-flowbar-actions");
  const bar = element("div", "pv-flowbar", element("div", "pv-flowbar-text", line, track), actions);
  bar.role = "status";
  bar.hidden = true;

  function hide() {
    bar.hidden = true;
  }

  function showProgress({ done, total, label }: FlowProgress) {
    // For 1 of 4 the text is "Generating 1 of 4" and the fill 25% wide. A total of 0 shows the
    // label alone, and the empty width below avoids a division by zero.
    const text = total > 0 ? `${label ?? "Generating"} ${done} of ${total}` : (label ?? "Working");
    // A screen reader announces every write.
    if (line.textContent !== text) line.textContent = text;
    fill.style.width = total > 0 ? `${(100 * done) / total}%` : "";
    track.classList.toggle("is-indeterminate", total === 0);
    track.hidden = false;
    // Takes away the buttons that an earlier failure or summary left.
    actions.replaceChildren();
    bar.hidden = false;
  }

  function offerRetry(message: string, retry: () => void) {
    line.textContent = message;
    track.hidden = true;
    // Retry doesn't hide the bar: the message stays until the flow reports something else or the
    // user dismisses it.
    actions.replaceChildren(
      createButton({ label: "Dismiss", variant: "secondary", size: "sm", onClick: hide }),
      createButton({ label: "Retry", variant: "primary", size: "sm", onClick: () => retry() }),
    );
    bar.hidden = false;
    // Asked only after the bar is shown, since a bar that is still hidden would count as unseen.
    // It is also unseen when an element around it isn't displayed.
    if (!bar.checkVisibility({ visibilityProperty: true })) onUnseen?.(message);
  }

  return {
    bar,
    ui: {
      // In each of these three, a call without a value hides the bar.
      progress: (progress) => (progress ? showProgress(progress) : hide()),
      failure: (failure) => (failure ? offerRetry(failure.message, failure.retry) : hide()),
      summary: (summary) => (summary ? offerRetry(summaryText(summary), summary.retry) : hide()),
      confirmGenerate: async ({ slides, provider }) =>
        dialogHost !== null && confirm(dialogHost, `Generate ${countNoun(slides, "slide")} with ${provider}`),
    },
  };
}

/**
 * For example "3 of 4 built · 1 failed. Limit reached"; without a reason it ends after "failed".
 */
function summaryText({ built, total, failed, reason }: FlowSummary): string {
  return `${built} of ${total} built · ${failed} failed${reason ? `. ${reason}` : ""}`;
}

function confirm(host: HTMLElement, heading: string): Promise<boolean> {
  return new Promise((resolve) => {
    // The callback given to the sheet answers no, and Cancel relies on it, since its button only
    // closes the sheet.
    const { dialog, close } = openBottomSheet(host, "Generate", "pvs-confirm-dlg", () => resolve(false));
    const accept = () => {
      // Must come before closing: a promise keeps its first answer, so a no that follows from the
      // closing has no effect.
      resolve(true);
      close();
    };
    const generate = createButton({
      label: "Generate",
      variant: "primary",
      className: "pvs-btn",
      onClick: accept,
    });
    const cancel = createButton({ label: "Cancel", className: "pvs-btn", onClick: close });
    dialog.append(element("h2", "", heading), element("div", "pvs-dlg-actions", generate, cancel));
    // Lets Enter accept at once. The button can take the focus only after it was added to the
    // dialog.
    generate.focus();
  });
}
