import { listenKeys } from "../../chartToolbar/shortcuts/listenKeys";
import { isTypingTarget, matchShortcuts } from "../../chartToolbar/shortcuts/match";
import type { Editor } from "../editor";
import { consume, offer, type Rule } from "./rules";

/** Offered a key before the page is. */
const EARLY_KEY_RULES: readonly Rule<KeyboardEvent>[] = [undoOrRedo];

/** One Escape does one thing. A drag, a menu and an armed placement tool take it before it gets here. */
const ESCAPE_RULES: readonly Rule<KeyboardEvent>[] = [leaveChart];

/** For every other key that the page has let through. */
const KEY_RULES: readonly Rule<KeyboardEvent>[] = [];

/** While a chart is edited, the keys of the whole page are its own. */
export function listenToKeys(editor: Editor) {
  const { signal } = editor.core;
  signal.addEventListener(
    "abort",
    listenKeys((event) => offer(EARLY_KEY_RULES, editor, event)),
  );
  document.addEventListener(
    "keydown",
    (event) => offer(event.key === "Escape" ? ESCAPE_RULES : KEY_RULES, editor, event),
    { signal },
  );
}

function undoOrRedo({ core: { history }, options }: Editor, event: KeyboardEvent): boolean {
  if (event.repeat || isTypingTarget(event.target)) return false;
  const record = matchShortcuts(event, "chart").find(
    ({ target }) =>
      (target === "command:undo" && history.canUndo) || (target === "command:redo" && history.canRedo),
  );
  if (!record) return false;
  consume(event);
  if (record.target === "command:undo") history.undo();
  else history.redo();
  options.onShortcut?.(record.id);
  return true;
}

/** The key is consumed: once the editor has gone, the host would take it for one of its own. */
function leaveChart({ core, options }: Editor, event: KeyboardEvent): boolean {
  core.selection.clear();
  if (!event.isTrusted || isTypingTarget(event.target) || !options.onLeave) return false;
  consume(event);
  options.onLeave();
  return true;
}
