import { listenKeys } from "../../chartToolbar/shortcuts/listenKeys";
import { isTypingTarget } from "../../chartToolbar/shortcuts/match";
import type { Editor } from "../editor";
import { handleAgendaEnterKey, handleAgendaIndentKey } from "./agenda";
import { handleGanttTypedLabelEdit } from "./gantt";
import { consume, offer, type Rule } from "./rules";
import { handleChartShortcut, handleUndoRedoCapture } from "./shortcuts";
import { handleTypedCaptionEdit, handleTypedValueEdit } from "./typing";

/** Offered a key before the page is. */
const EARLY_KEY_RULES: readonly Rule<KeyboardEvent>[] = [handleUndoRedoCapture];

/**
 * Each press of Escape runs only the first rule that applies. Drags, menus and armed placement tools handle it before
 * these rules.
 */
const ESCAPE_RULES: readonly Rule<KeyboardEvent>[] = [cancelLabelTyping, closePopup, leaveChart];

/** Rules for all other keys that the page hasn't handled. A letter first starts typing, so shortcuts come last. */
const KEY_RULES: readonly Rule<KeyboardEvent>[] = [
  handleGanttTypedLabelEdit,
  handleTypedValueEdit,
  handleTypedCaptionEdit,
  handleAgendaEnterKey,
  handleAgendaIndentKey,
  handleChartShortcut,
];

/** While a chart is edited, the keys of the whole page are its own, but for those of a dialog over it. */
export function listenToKeys(editor: Editor) {
  const { signal, stage } = editor.core;
  const offerKey = (rules: readonly Rule<KeyboardEvent>[], event: KeyboardEvent) => {
    const dialog = event.target instanceof Element && event.target.closest(".pv-ui-dialog");
    if (!dialog || dialog.contains(stage.root)) offer(rules, editor, event);
  };
  signal.addEventListener(
    "abort",
    listenKeys((event) => offerKey(EARLY_KEY_RULES, event)),
  );
  const handleGlobalKeyDown = (event: KeyboardEvent) =>
    offerKey(event.key === "Escape" ? ESCAPE_RULES : KEY_RULES, event);
  document.addEventListener("keydown", handleGlobalKeyDown, { signal });
}

/** Inside the text, Escape is the inline editor's own; this is for the focus being elsewhere, as in its chip. */
function cancelLabelTyping({ core: { selection } }: Editor): boolean {
  const isTyping = selection.typing?.kind === "label";
  selection.cancelLabelTyping();
  return isTyping;
}

function closePopup({ popup }: Editor, event: KeyboardEvent): boolean {
  if (!popup.close()) return false;
  consume(event);
  return true;
}

/** The key is consumed, as the host would otherwise handle it too once the editor is closed. */
function leaveChart({ core, options }: Editor, event: KeyboardEvent): boolean {
  const leaves = event.isTrusted && !isTypingTarget(event.target) && options.onLeave !== undefined;
  if (leaves) {
    consume(event);
    options.onLeave?.();
  }
  // Bar and handles needn't follow in an editor that has just been closed.
  if (!core.signal.aborted) core.selection.clear();
  return leaves;
}
