// The look of the Studio window. Its regions and widgets style themselves by the roles set here on `pvs-root`.

import { injectButtonStyles } from "../../ui/controls/button";
import { injectStudioIconStyles } from "../../ui/icons/studioIconStyles";
import { injectPopoverStyles } from "../../ui/popups/popoverStyles";
import { injectStyle } from "../../ui/style/injectStyle";
import { BARS_STYLES } from "./barsStyles";
import { CANVAS_STYLES } from "./canvasStyles";
import { FIELD_STYLES } from "./fieldStyles";
import { FLOATING_STYLES } from "./floatingStyles";
import { GRID_STYLES } from "./gridStyles";
import { PRINT_STYLES } from "./printStyles";
import { STICKER_STYLES } from "./stickerStyles";

/**
 * `SHEETS` is a constant further down the module, so this function may only run once the whole
 * module has been evaluated; a call during its loading would throw. Pass `doc` to style a document
 * other than the global one.
 */
export function injectStudioStyles(doc: Document = document) {
  // Injected first, so that the Studio's own rules win at the same specificity.
  injectButtonStyles(doc);
  injectStudioIconStyles(doc);
  injectPopoverStyles(doc);
  // All sheets go in as one text under one id, so their order in `SHEETS` is the order of the
  // cascade: of two rules with equal specificity, the one from the later sheet wins. Moving an
  // entry can therefore change the look without any rule being edited.
  injectStyle("pvs-styles", SHEETS.join("\n"), doc);
}

/**
 * The roles are custom properties of `.pvs-root`, so only that element and its descendants can use
 * them. `[hidden]` needs `!important` because a widget's own `display: grid` would otherwise show
 * a hidden element. The two focus rules weigh the same, since `:focus` and `:focus-visible` stand
 * outside `:where`; the ring must come second or keyboard focus would lose its outline. A
 * scrollbar thumb looks 4px wide: 10px less two transparent borders of 3px. Keyframes with only a
 * `from` end at the element's own style.
 */
const ROOT_STYLES = `
body:has(> .pvs-root) { overflow: hidden; margin: 0; }
.pvs-root {
  --ground: var(--pv-slate-100);
  --surface: var(--pv-white);
  --border: var(--pv-slate-200);
  --border-strong: var(--pv-slate-300);
  --heading: var(--pv-slate-900);
  --body: var(--pv-slate-700);
  --muted: var(--pv-slate-500);
  --faint: var(--pv-slate-400);
  --primary: var(--pv-blue-600);
  --primary-hover: var(--pv-blue-700);
  --tint: var(--pv-blue-50);
  --sticker: var(--pv-amber-200);
  --sticker-line: var(--pv-amber-500);
  --shadow-slide: var(--pv-shadow-xl-7);
  --shadow-float: var(--pv-shadow-md-25);
  --shadow-pop: var(--pv-shadow-lg-20);
  --ease: cubic-bezier(0.2, 0.7, 0.2, 1);
  position: fixed;
  inset: 0;
  overflow: hidden;
  background: var(--ground);
  color: var(--body);
  font: var(--pv-text-md) / 1.45 var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
}
.pvs-root::before {
  content: "";
  position: absolute;
  inset: 0;
  background: radial-gradient(circle at 0 0, var(--pv-blue-600-a5), transparent 36%);
  pointer-events: none;
}
.pvs-root [hidden] { display: none !important; }
/* Without weight, so that every widget's own rule wins. */
:where(.pvs-root, .pvs-root *, .pvs-root *::before, .pvs-root *::after) { box-sizing: border-box; }
/* Named rules instead of "thin", which brings arrow buttons on some systems. */
.pvs-root ::-webkit-scrollbar { width: 10px; height: 10px; }
.pvs-root ::-webkit-scrollbar-thumb {
  border: 3px solid transparent;
  border-radius: var(--pv-radius-full);
  background: var(--border-strong) content-box;
}
:where(.pvs-root) :where(button, input, textarea, select) { font: inherit; letter-spacing: inherit; color: inherit; }
:where(.pvs-root) :where(button) { cursor: pointer; }
:where(.pvs-root) :where(button:disabled) { cursor: default; }
:where(.pvs-root) :where(button, a, [tabindex]):focus { outline: none; }
:where(.pvs-root) :where(button, a, [role="button"], [role="switch"]):focus-visible {
  outline: 2px solid var(--primary);
  outline-offset: 2px;
}

.pvs-aimark { display: inline-grid; flex: none; width: 16px; height: 16px; color: var(--primary); }
.pvs-aimark > svg { width: 100%; height: 100%; }

/* Also used by Home, the Library and the slide sorter. */
@keyframes pvs-pop { from { opacity: 0; translate: 0 6px; } }
@keyframes pvs-fade { from { opacity: 0; } }
@keyframes pvs-drop { from { opacity: 0; translate: 0 -8px; } }
@keyframes pvs-grow { from { opacity: 0; scale: 0.4 0.3; } }
@keyframes pvs-sweep { from { translate: -100%; } to { translate: 100%; } }
@keyframes pvs-grid-in { from { opacity: 0; scale: 0.94; } }
@keyframes pvs-ins { from { opacity: 0; scale: 0.92; } }
@keyframes pvs-rotate { to { rotate: 1turn; } }
@keyframes pvs-indeterminate { from { translate: -100%; } to { translate: 270%; } }
@keyframes pvs-reveal { from { opacity: 0; translate: 0 6px; } }
`;

/**
 * Durations shrink to almost nothing instead of the animations being removed, so `animationend`
 * and `transitionend` still fire for code that waits for them. One iteration also brings endless
 * animations to a stop. The shimmer rules carry no `!important`, so at equal weight they depend on
 * this sheet being the last in `SHEETS`.
 */
const STILL_STYLES = `
@media (prefers-reduced-motion: reduce) {
  .pvs-root, .pvs-root *, .pvs-root *::before, .pvs-root *::after {
    animation-duration: 0.001ms !important;
    animation-delay: 0s !important;
    animation-iteration-count: 1 !important;
    transition-duration: 0.001ms !important;
    transition-delay: 0s !important;
  }
  .pvs-root .shimmering::before { background: var(--pv-white-a60); }
  .pvs-root .shimmering::after, .pvs-continue.is-busy::after { content: none; }
}
`;

// The fields come after the slide cards: a rule of theirs wins at the same weight.
const SHEETS = [
  ROOT_STYLES,
  BARS_STYLES,
  CANVAS_STYLES,
  STICKER_STYLES,
  GRID_STYLES,
  FLOATING_STYLES,
  PRINT_STYLES,
  FIELD_STYLES,
  STILL_STYLES,
];
