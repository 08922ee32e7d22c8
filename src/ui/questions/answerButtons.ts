import { createButton } from "../controls/button";
import type { Question } from "./question";

/** A question comes unannounced: an Enter this soon after it, or after another key, was meant for something else. */
const QUIET_MS = 1_000;

/** Returns the buttons in the order in which they stand. Enter in `panel` presses the default. */
export function answerButtons(
  { buttons: [yes, no] }: Question,
  answer: (isYes: boolean) => void,
): { buttons: HTMLElement[]; takeKeys(panel: HTMLElement): void } {
  return {
    buttons: [
      createButton({ label: no, onClick: () => answer(false) }),
      createButton({ label: yes, variant: "primary", onClick: () => answer(true) }),
    ],
    // The focus stays off the buttons, where a typed space would press one.
    takeKeys(panel) {
      let lastEventAt = performance.now();
      panel.tabIndex = -1;
      panel.focus();
      panel.addEventListener("keydown", ({ key, target }) => {
        const isDeliberate = performance.now() - lastEventAt > QUIET_MS;
        lastEventAt = performance.now();
        if (key === "Enter" && target === panel && isDeliberate) answer(true);
      });
    },
  };
}
