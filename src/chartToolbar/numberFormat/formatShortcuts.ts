// The number-format shortcuts act on the controls that were activated last, even while the user types.
import { listenKeys } from "../shortcuts/listenKeys";
import { matchShortcuts } from "../shortcuts/match";

export interface FormatShortcutTaker {
  isMounted(): boolean;
  /** Returns whether the target was handled. */
  runShortcut(target: string): boolean;
}

/** The last one is on top. */
let activeFormatControls: readonly FormatShortcutTaker[] = [];
let stopListening: (() => void) | undefined;

export function setTakesFormatShortcuts(taker: FormatShortcutTaker, isActive: boolean): void {
  const others = activeFormatControls.filter((other) => other !== taker);
  activeFormatControls = isActive ? [...others, taker] : others;
  if (activeFormatControls.length > 0) {
    stopListening ??= listenKeys(handleFormatShortcut);
    return;
  }
  stopListening?.();
  stopListening = undefined;
}

function handleFormatShortcut(event: KeyboardEvent): void {
  const controls = event.repeat ? undefined : topFormatControls();
  if (!controls) return;
  const isHandled = matchShortcuts(event, "chart").some(
    ({ target }) => target.startsWith("format:") && controls.runShortcut(target),
  );
  if (!isHandled) return;
  event.preventDefault();
  event.stopPropagation();
}

/** Drops those on top that have left the page. */
function topFormatControls(): FormatShortcutTaker | undefined {
  const top = activeFormatControls.at(-1);
  if (!top || top.isMounted()) return top;
  setTakesFormatShortcuts(top, false);
  return topFormatControls();
}
