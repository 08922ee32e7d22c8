/*
 * Shows questions of the desktop process as dialogs on the page and hands each answer back through
 * a promise. Buttons, Enter, closing the dialog and a withdrawal all end in one answer function
 * per question, which forgets the question, closes its dialog and settles the promise. A map from
 * id to that function lets a withdrawal reach a question that is still open.
 */
import { openDialog } from "../popups/dialog";
import { injectStyle } from "../style/injectStyle";
import { answerButtons } from "./answerButtons";
import type { PageQuestions } from "./question";

declare global {
  var __pvQuestions: PageQuestions | undefined;
}

/** Lets the desktop process put its questions as sheets on this page. */
export function offerQuestionSheets(): void {
  // Holds the open questions only, so ids have to differ among those open at the same time.
  const open = new Map<number, (isYes: boolean) => void>();
  globalThis.__pvQuestions = {
    ask: (id, question) =>
      new Promise((resolve) => {
        // Uses `dialog`, which is declared further down, so it must not run before `openDialog`
        // has returned. The promise keeps the first answer it gets.
        const answer = (isYes: boolean) => {
          open.delete(id);
          dialog.close();
          resolve(isYes);
        };
        open.set(id, answer);
        const { buttons, takeKeys } = answerButtons(question, answer);
        const dialog = openDialog({
          title: question.message,
          description: question.detail,
          content: [],
          actions: buttons,
          className: "pv-question-sheet",
          // Closing the dialog in some other way, such as with Escape, counts as the second
          // button.
          onClose: () => answer(false),
        });
        injectStyle("pv-question-sheet-styles", SHEET_STYLES);
        // A click beside the sheet was on its way before the sheet came.
        dialog.scrim.addEventListener(
          "click",
          (event) => event.target === dialog.scrim && event.stopPropagation(),
          {
            capture: true,
          },
        );
        takeKeys(dialog.panel);
      }),
    // Answers false, so that whoever asked isn't left waiting. An id that is unknown or already
    // answered does nothing.
    withdraw: (id) => open.get(id)?.(false),
  };
}

/**
 * Read only when a question is asked, by which time the module has loaded, so it may stand below
 * the function. The first rule hides a scrim when a later sibling scrim also holds a question
 * sheet; once the later one is gone, the earlier one shows again.
 */
const SHEET_STYLES = `
/* Of several questions only the one on top is seen: each sheet would blur and darken the page once more. */
.pv-ui-dialog-scrim:has(> .pv-question-sheet):has(~ .pv-ui-dialog-scrim > .pv-question-sheet) { visibility: hidden; }
.pv-ui-dialog.pv-question-sheet { width: 380px; border-radius: var(--pv-radius-panel); }
.pv-question-sheet .pv-ui-dialog-head { padding: 24px 24px 0; border: 0; }
.pv-question-sheet .pv-ui-dialog-head > button { display: none; }
.pv-question-sheet .pv-ui-dialog-title { min-width: 0; overflow-wrap: anywhere; }
.pv-question-sheet .pv-ui-dialog-body { padding: 6px 24px 8px; font-size: var(--pv-text-md); font-variant-numeric: tabular-nums; }
.pv-question-sheet .pv-ui-dialog-foot { padding: 14px 20px 20px; border: 0; }
.pv-question-sheet .pv-ui-dialog-foot > button { min-width: 84px; }
`;
