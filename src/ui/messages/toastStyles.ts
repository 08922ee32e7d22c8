/*
 * Holds the look of three kinds of floating message, toasts, snackbars and tinted toasts, as one
 * stylesheet, and hands it to a document on request. Each kind has a fixed container that stacks
 * its messages, and the state of a message comes from classes such as `is-in` and `is-out` and
 * from `data-variant`. Whoever builds the elements must set these, since the sheet only reacts to
 * them. The two templates are filled in once, when the module loads, so the shared surface has to
 * be declared before the sheet that includes it.
 */
import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

/**
 * Styles reach only the document they are put in, so a caller that draws its messages in another
 * window or frame must pass that document; without an argument the global one is used. The sheet
 * is a `const` declared further down, which works because it is read when the function is called,
 * not when it is defined. A call made while this module is still loading would throw.
 */
export function injectToastStyles(doc: Document = document) {
  injectStyle("pv-toast-styles", TOAST_STYLES, doc);
}

/**
 * Bare declarations without a selector, to be pasted into a rule. They take part in the cascade
 * where they are pasted: they beat what stands above them in the same rule and lose to what
 * follows. The tinted toast relies on this, as it sets its own `background` after the paste; moved
 * above it, that line would have no effect. `border` and `font` are shorthands and reset their
 * parts, so a different line height or border colour must also come after the paste or from a
 * stronger rule.
 */
const FLOATING_SURFACE = `
  border: 1px solid var(--pv-border);
  background: color-mix(in oklab, var(--pv-surface) 94%, var(--pv-background));
  box-shadow: var(--pv-shadow-floating);
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1.4 var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
`;

/**
 * Containers ignore the pointer and messages take it back, so clicks in the gaps reach the page.
 * `pv-snackbar--passive` undoes that with equal specificity and must stay below, as must the
 * reduced-motion block at the end. The toast's height adds up: icon 30, margins 6, padding 8 and
 * border 2 make 46. The ring is 36px, the icon plus 3px on each side. Its loading dash, 26 +
 * 77.67, equals the full 103.67, so one arc shows. The drain lasts `--pv-toast-dwell`, which
 * nothing here sets. The bump animates `scale`, leaving the `transform` transition undisturbed.
 */
const TOAST_STYLES = `
.pv-toasts, .pv-snackbars, .pv-tinted-toasts {
  position: fixed;
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  gap: 8px;
  width: max-content;
  pointer-events: none;
}
.pv-toasts *, .pv-snackbars *, .pv-tinted-toasts * { box-sizing: border-box; }
.pv-toasts { left: 24px; bottom: 24px; z-index: ${Z_INDEX.top}; max-width: 360px; }
.pv-snackbars {
  left: 50%;
  bottom: 28px;
  z-index: ${Z_INDEX.top};
  align-items: center;
  max-width: min(560px, 90vw);
  transform: translateX(-50%);
}
.pv-tinted-toasts { right: 20px; bottom: 20px; z-index: ${Z_INDEX.editor}; align-items: flex-end; max-width: 320px; }
.pv-toast, .pv-snackbar, .pv-tinted-toast { pointer-events: auto; }

.pv-toast, .pv-tinted-toast { --pv-toast-accent: var(--pv-accent); }
:is(.pv-toast, .pv-tinted-toast)[data-variant="success"] { --pv-toast-accent: var(--pv-success); }
:is(.pv-toast, .pv-tinted-toast)[data-variant="warn"] { --pv-toast-accent: var(--pv-warning); }
:is(.pv-toast, .pv-tinted-toast)[data-variant="error"] { --pv-toast-accent: var(--pv-danger); }

.pv-toast {
  --pv-toast-enter: translateY(14px) scale(0.97);
  display: flex;
  align-items: center;
  gap: 10px;
  max-width: 100%;
  min-height: 46px;
  padding: 4px 5px 4px 4px;
  border-radius: var(--pv-radius-panel);
  opacity: 0;
  transform: var(--pv-toast-enter);
  transition: opacity var(--pv-duration-fast) var(--pv-ease-enter),
    transform var(--pv-duration-spring) var(--pv-ease-spring);
  ${FLOATING_SURFACE}
}
.pv-toast.is-in { opacity: 1; transform: none; }
.pv-toast.is-out { pointer-events: none; }
.pv-toast.is-replacing { animation: pv-toast-bump 420ms var(--pv-ease-standard); }
@keyframes pv-toast-bump { from { scale: 0.96; } 45% { scale: 1.02; } to { scale: 1; } }

.pv-toast__icon {
  position: relative;
  flex: none;
  display: grid;
  place-items: center;
  width: 30px;
  height: 30px;
  margin: 3px;
  border-radius: var(--pv-radius-circle);
  background: color-mix(in oklab, var(--pv-toast-accent) 10%, var(--pv-surface));
  color: var(--pv-toast-accent);
}
.pv-toast__glyph { display: grid; }
.pv-toast__glyph svg { width: var(--pv-icon-toolbar); height: var(--pv-icon-toolbar); }
.pv-toast__glyph svg, .pv-toast__close svg {
  fill: none;
  stroke: currentColor;
  stroke-width: 1.75;
  stroke-linecap: round;
  stroke-linejoin: round;
}
.pv-toast__ring {
  position: absolute;
  inset: -3px;
  width: 36px;
  height: 36px;
  rotate: -90deg;
  fill: none;
  stroke: var(--pv-toast-accent);
  stroke-width: 2;
  stroke-linecap: round;
  pointer-events: none;
}
.pv-toast__ring-track { opacity: 0.16; }
/* 103.67 is the way round; the negative offset opens the gap at twelve o'clock and walks it clockwise */
.pv-toast__ring-arc { stroke-dasharray: 103.67; animation: pv-toast-drain var(--pv-toast-dwell) linear forwards; }
.pv-toast.is-paused .pv-toast__ring-arc { animation-play-state: paused; }
@keyframes pv-toast-drain { from { stroke-dashoffset: 0; } to { stroke-dashoffset: -103.67; } }
.pv-toast[data-variant="loading"] .pv-toast__glyph { visibility: hidden; }
.pv-toast[data-variant="loading"] .pv-toast__ring { animation: pv-toast-spin 900ms linear infinite; }
.pv-toast[data-variant="loading"] .pv-toast__ring-arc { stroke-dasharray: 26 77.67; animation: none; }
@keyframes pv-toast-spin { from { rotate: -90deg; } to { rotate: 270deg; } }

.pv-toast__label {
  flex: 1;
  min-width: 0;
  padding-right: 2px;
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.pv-toast__label[role="button"] { cursor: pointer; }
.pv-toast__action {
  flex: none;
  height: 28px;
  padding: 0 12px;
  border: 0;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface-muted);
  color: var(--pv-foreground);
  font: inherit;
  letter-spacing: inherit;
  cursor: pointer;
}
.pv-toast__action:hover { background: color-mix(in oklab, var(--pv-surface-muted), var(--pv-border) 55%); }
.pv-toast__close {
  flex: none;
  display: grid;
  place-items: center;
  width: 30px;
  height: 30px;
  margin: 0 0 0 2px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-circle);
  background: transparent;
  color: var(--pv-text-muted);
  cursor: pointer;
}
.pv-toast__close:hover { background: var(--pv-surface-muted); color: var(--pv-foreground); }
.pv-toast__close:active { scale: 0.96; }
.pv-toast__close svg { width: var(--pv-icon-panel); height: var(--pv-icon-panel); }
.pv-toast :focus { outline: none; }
.pv-toast :focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.pv-toast__label:focus-visible { border-radius: var(--pv-radius-4); outline-offset: -2px; }

.pv-snackbar {
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 9px 16px;
  border-radius: var(--pv-radius-panel);
  animation: pv-snackbar-in var(--pv-duration-standard) var(--pv-ease-enter);
  ${FLOATING_SURFACE}
}
.pv-snackbar--passive { pointer-events: none; }
.pv-snackbar.is-out {
  pointer-events: none;
  animation: pv-snackbar-out var(--pv-duration-fast) var(--pv-ease-exit) forwards;
}
@keyframes pv-snackbar-in { from { opacity: 0; translate: 0 4px; scale: 0.97; } }
@keyframes pv-snackbar-out { to { opacity: 0; translate: 0 4px; scale: 0.985; } }
/* never clipped: an error must be readable in full, in a narrow pane too */
.pv-snackbar__label, .pv-tinted-toast__label { min-width: 0; overflow-wrap: anywhere; }
.pv-snackbar__action {
  flex: none;
  padding: 0;
  border: 0;
  background: none;
  color: var(--pv-accent);
  font: inherit;
  letter-spacing: inherit;
  cursor: pointer;
}
.pv-snackbar__action:hover { color: var(--pv-accent-strong); }
.pv-snackbar__action:focus { outline: none; }
.pv-snackbar__action:focus-visible {
  outline: 2px solid var(--pv-focus-outline);
  outline-offset: 2px;
  border-radius: var(--pv-radius-4);
}

.pv-tinted-toast {
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 10px 14px;
  border-radius: var(--pv-radius-control);
  ${FLOATING_SURFACE}
  background: var(--pv-surface-raised);
}
.pv-tinted-toast:is([data-variant="success"], [data-variant="warn"], [data-variant="error"]) {
  border-color: color-mix(in oklab, var(--pv-toast-accent) 24%, var(--pv-border));
  background: color-mix(in oklab, var(--pv-toast-accent) 10%, var(--pv-surface-raised));
}

@media (prefers-reduced-motion: reduce) {
  .pv-toast { --pv-toast-enter: none; transition: opacity var(--pv-duration-fast) linear; }
  .pv-toast.is-replacing, .pv-toast[data-variant="loading"] .pv-toast__ring { animation: none; }
  .pv-toast[data-variant="loading"] .pv-toast__glyph { visibility: visible; }
  .pv-toast__close:active { scale: none; }
  .pv-snackbar { animation: pv-snackbar-fade var(--pv-duration-fast) linear; }
  .pv-snackbar.is-out { animation: pv-snackbar-fade-out var(--pv-duration-fast) linear forwards; }
}
@keyframes pv-snackbar-fade { from { opacity: 0; } }
@keyframes pv-snackbar-fade-out { to { opacity: 0; } }
`;
