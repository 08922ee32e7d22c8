// The script of the small window that shows one question of the desktop process.

import { element, withAttributes } from "../element";
import { PRODUCT_MARK } from "../icons/productMark";
import { injectStyle } from "../style/injectStyle";
import { answerButtons } from "./answerButtons";
import type { Question } from "./question";

/** Both come from the desktop process, before this script runs. */
declare const plovintaQuestion: Question;
/**
 * Gets true from the primary button or a deliberate Enter, and false from the other button or
 * Escape.
 */
declare function plovintaAnswer(isYes: boolean): void;

/**
 * The text row takes the height that the footer leaves, and its zero minimum lets it shrink and
 * scroll. A long detail therefore scrolls above the buttons and doesn't push them out of the
 * window.
 */
const QUESTION_STYLES = `
body { margin: 0; background: var(--pv-surface); color: var(--pv-foreground); font: var(--pv-text-md) / var(--pv-leading-body) var(--pv-font-sans); letter-spacing: var(--pv-tracking-body); }
main { box-sizing: border-box; display: grid; grid-template: minmax(0, 1fr) auto / 40px minmax(0, 1fr); gap: 12px 16px; height: 100vh; padding: 24px 20px 20px 24px; outline: none; }
main > img { width: 40px; height: 40px; }
main > div { overflow: hidden auto; overflow-wrap: anywhere; }
h1 { margin: 0 0 4px; font-size: var(--pv-text-lg); font-weight: var(--pv-weight-medium); }
p { margin: 0; color: var(--pv-text-secondary); font-variant-numeric: tabular-nums; }
footer { grid-column: 1 / -1; display: flex; justify-content: flex-end; gap: 8px; }
footer > button { min-width: 84px; }
`;

injectStyle("pv-question-styles", QUESTION_STYLES);
const { message, detail } = plovintaQuestion;
const { buttons, takeKeys } = answerButtons(plovintaQuestion, plovintaAnswer);
const panel = element(
  "main",
  "",
  Object.assign(element("img"), { src: PRODUCT_MARK, alt: "" }),
  element("div", "", element("h1", "", message), element("p", "", detail)),
  element("footer", "", ...buttons),
);
// The panel has to be in the document before it takes the keys, since an element outside the
// document can't be focused, and Enter counts only while the panel itself has the focus.
document.body.append(withAttributes(panel, { role: "alertdialog", "aria-label": message }));
takeKeys(panel);
// Listens on the window, so Escape works wherever the focus is. Unlike Enter it needs no pause: a
// stray Escape can only decline.
addEventListener("keydown", ({ key }) => key === "Escape" && plovintaAnswer(false));
// The browser opens every window where its first one stands.
moveTo((screen.availWidth - outerWidth) / 2, (screen.availHeight - outerHeight) / 3);
