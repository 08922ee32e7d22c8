// The digits 1 to 9 pick an option of the list that the user looks at.
import { isTypingTarget } from "./shortcuts/match";

export interface OptionKeyTarget {
  /** The digits belong to it for as long as it is in the page. */
  el: Element;
  /** Counted from 0; the list may be shorter. */
  pick: (index: number) => void;
}

let target: OptionKeyTarget | undefined;
let isListening = false;

/** Takes the digits over from whichever list had them before. */
export function takeOptionKeys(taker: OptionKeyTarget, signal?: AbortSignal): void {
  target = taker;
  // A reference to the removed list would keep its whole editor in memory.
  signal?.addEventListener("abort", () => {
    if (target === taker) target = undefined;
  });
  if (isListening) return;
  isListening = true;
  window.addEventListener("keydown", pickByDigit, { capture: true });
}

function pickByDigit(event: KeyboardEvent): void {
  if (target && !target.el.isConnected) target = undefined;
  if (!target || event.altKey || event.ctrlKey || event.metaKey || isTypingTarget(event.composedPath()[0]))
    return;
  if (!/^\d$/.test(event.key)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  // A 0 picks nothing, but after a 2 that did, it mustn't begin a value.
  if (event.key !== "0") target.pick(Number(event.key) - 1);
}
