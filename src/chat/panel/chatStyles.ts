/*
 * Builds the chat's CSS as one string when the module loads and puts it into a document on
 * request. Selectors derived from a few root classes carry the shared resets; rules for the panel,
 * pill, head and session list follow, then the imported parts for log, composer, gate and flow
 * bar, and last the keyframes and the reduced-motion rules. Looks come from `--pv-` custom
 * properties, and states from classes and attributes on the elements, such as `is-open`, `hidden`
 * or `aria-expanded`.
 */
import { injectButtonStyles } from "../../ui/controls/button";
import { injectAiMarkStyles } from "../../ui/icons/aiMark";
import { injectIconStyles } from "../../ui/icons/render";
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { COMPOSER_STYLES } from "./composerStyles";
import { FLOW_BAR_STYLES } from "./flowBarStyles";
import { GATE_STYLES } from "./gateStyles";
import { LOG_STYLES } from "./logStyles";

/** The chat's style sheet, which also styles the deck flow's bar above it. */
export function injectChatStyles(doc: Document = document): void {
  // Styles don't cross from one document to another, so each call passes on `doc`: a panel inside
  // a frame needs all four sheets there. The shared sheets are requested before the chat's own
  // because, between rules of equal specificity, the later one wins.
  injectButtonStyles(doc);
  injectIconStyles(doc);
  injectAiMarkStyles(doc);
  // `CHAT_STYLES` is a constant declared further down. That works because it is read when the
  // function is called; a call made while this module is still being evaluated would throw.
  injectStyle("pv-chat-styles", CHAT_STYLES, doc);
}

/** The picker is among them because a host may move it out of the panel. */
const ROOT_CLASSES = [".pv-chat", ".pv-chat-pill", ".pv-chat-provider", ".pv-flowbar"];
/**
 * `:where` adds no specificity, so a reset built on it yields to any single class wherever that
 * stands: the button reset sets `padding: 0`, yet `.pv-chat-switch` gets its 8px at the sides. The
 * `[hidden]` rule counts as one attribute, which only ties with a class such as `.pv-chat`, whose
 * `display: flex` comes later; hence its `!important`.
 */
const ROOTS = `:where(${ROOT_CLASSES.join(", ")})`;
/** One selector for each root: with a list in it, the browser would search the ancestors of every element of the page. */
const DESCENDANTS = ROOT_CLASSES.map((root) => `:where(${root}) *`).join(", ");

/**
 * Order and timing matter here. A closing session list delays `visibility` until its fade is over;
 * `is-open` removes the delay so that it appears at once. The embedded and gated rules use two
 * classes and so beat the `display: flex` of a head that follows them. A floating panel is 600px
 * high in an 800px window, 404px in one of 500px, and never below 360px. Reduced motion shortens
 * durations instead of removing them, so end events still fire, and its `translate: none` wins
 * only by standing after the list's own rule.
 */
const CHAT_STYLES = `
${ROOTS} {
  color: var(--pv-foreground);
  font: var(--pv-weight-regular) var(--pv-text-base) / 1.5 var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  text-align: left;
}
${ROOTS}, ${DESCENDANTS} { box-sizing: border-box; }
${ROOTS}[hidden], ${ROOTS} [hidden] { display: none !important; }
${ROOTS} :where(p, ul, ol) { margin: 0; }
${ROOTS} :where(svg) { display: block; flex: none; }
${ROOTS} :where(button:not(.pv-ui-btn)) {
  padding: 0;
  border: 0;
  background: none;
  color: inherit;
  font: inherit;
  letter-spacing: inherit;
  text-align: inherit;
  cursor: pointer;
  transition: color var(--pv-duration-fast), background-color var(--pv-duration-fast);
}
${ROOTS} :where(button:not(.pv-ui-btn), a):focus-visible, .pv-chat-pill:focus-visible {
  outline: 2px solid var(--pv-focus-outline);
  outline-offset: -1px;
}
${ROOTS} :where(a:not(.pv-ui-btn)) { color: var(--pv-accent); text-decoration: none; }
${ROOTS} a:not(.pv-ui-btn):hover { text-decoration: underline; text-underline-offset: 2px; }
.pv-chat-log, .pv-chat-gate, .pv-chat-setup, .pv-chat-sessions, .pv-chat-menu-scroll, .pv-chat-input {
  overflow: hidden auto;
  overscroll-behavior: contain;
  scrollbar-width: thin;
  scrollbar-color: var(--pv-border-strong) transparent;
}
.pv-chat-spacer { flex: 1; }
.pv-chat-mark, .pv-chat-chevron { flex: none; }

.pv-chat { position: relative; display: flex; flex-direction: column; min-height: 0; background: var(--pv-surface); }
.pv-chat--column { width: 100%; height: 100%; }
.pv-chat--floating, .pv-chat-pill {
  position: fixed;
  right: var(--pv-chat-right, 20px);
  bottom: 20px;
  z-index: ${Z_INDEX.floatingChat};
  border: 1px solid var(--pv-border);
}
.pv-chat--floating {
  width: 384px;
  max-width: calc(100vw - 24px);
  height: min(600px, 100vh - 96px);
  min-height: 360px;
  overflow: hidden;
  border-radius: var(--pv-radius-panel);
  box-shadow: var(--pv-shadow-floating);
}
.pv-chat--embedded > :is(.pv-chat-head, .pv-chat-composer, .pv-chat-seg),
.pv-chat--gated > :is(.pv-chat-log, .pv-chat-composer, .pv-chat-seg) { display: none; }

.pv-chat-pill {
  display: flex;
  align-items: center;
  gap: 8px;
  height: 40px;
  padding: 0 16px 0 14px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface);
  box-shadow: var(--pv-shadow-raised);
  font-weight: var(--pv-weight-medium);
  cursor: pointer;
  animation: pv-chat-pop var(--pv-duration-fast) var(--pv-ease-enter);
}
.pv-chat-pill:hover { background: var(--pv-surface-muted); }
.pv-chat-pill-busy {
  width: 7px;
  height: 7px;
  border-radius: 50%;
  background: var(--pv-accent);
  animation: pv-chat-blink 1.1s infinite;
}

.pv-chat-head {
  display: flex;
  flex: none;
  align-items: center;
  gap: 2px;
  height: 48px;
  padding: 0 10px 0 16px;
  box-shadow: inset 0 -1px var(--pv-border);
  user-select: none;
}
.pv-chat--floating > .pv-chat-head { padding-right: 12px; cursor: grab; touch-action: none; }
.pv-chat--floating > .pv-chat-head:active { cursor: grabbing; }
.pv-chat-switch {
  display: flex;
  align-items: center;
  gap: 5px;
  min-width: 0;
  height: 28px;
  padding: 0 8px;
  border-radius: var(--pv-radius-pill);
  font-weight: var(--pv-weight-medium);
}
.pv-chat-switch:hover, .pv-chat-switch[aria-expanded="true"] { background: var(--pv-surface-muted); }
.pv-chat-chevron { color: var(--pv-text-secondary); transition: rotate var(--pv-duration-fast) var(--pv-ease-standard); }
[aria-expanded="true"] > .pv-chat-chevron { rotate: 180deg; }
.pv-chat-title, .pv-chat-session-title, .pv-chat-session-meta, .pv-chat-sel-text, .pv-chat-chip-label,
.pv-chat-menu-label, .pv-chat-setup-name { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

.pv-chat-sessions, .pv-chat-menu {
  position: absolute;
  z-index: ${Z_INDEX.menu};
  padding: 6px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-xl);
  background: var(--pv-popover);
  box-shadow: var(--pv-shadow-floating);
}
.pv-chat-sessions {
  inset: 44px 12px auto;
  max-height: min(320px, 100% - 64px);
  visibility: hidden;
  opacity: 0;
  translate: 0 -6px;
  transition: opacity var(--pv-duration-fast), translate var(--pv-duration-fast) var(--pv-ease-standard),
    visibility 0s var(--pv-duration-fast);
}
.pv-chat-sessions.is-open { visibility: visible; opacity: 1; translate: none; transition-delay: 0s; }
.pv-chat-session { display: flex; align-items: center; height: 48px; padding-right: 6px; border-radius: 10px; }
.pv-chat-session + .pv-chat-session { margin-top: 2px; }
.pv-chat-session:hover { background: var(--pv-surface-muted); }
.pv-chat-session[aria-current] { background: var(--pv-primary-tint); }
.pv-chat-session-main { display: grid; flex: 1; align-content: center; min-width: 0; height: 100%; padding: 0 10px; border-radius: 10px; }
.pv-chat-session-title { font-weight: var(--pv-weight-medium); line-height: 18px; }
.pv-chat-session-meta, .pv-chat-session-cap { color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); line-height: 16px; }
.pv-chat-session-cap { padding: 8px 10px 4px; }
.pv-chat-session-edit {
  flex: 1;
  min-width: 0;
  height: 30px;
  margin: 0 4px;
  padding: 0 6px;
  border: 1px solid var(--pv-accent);
  border-radius: var(--pv-radius);
  outline: none;
  background: var(--pv-surface);
  color: inherit;
  font: inherit;
  letter-spacing: inherit;
}
.pv-chat-session-act { opacity: 0; }
.pv-chat-session:is(:hover, :focus-within) > .pv-chat-session-act { opacity: 1; }
.pv-chat .pv-chat-session > .pv-chat-session-act.is-confirm {
  width: auto;
  padding: 0 10px;
  background: var(--pv-danger-subtle);
  color: var(--pv-danger);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  opacity: 1;
}
${LOG_STYLES}${COMPOSER_STYLES}${GATE_STYLES}${FLOW_BAR_STYLES}
@keyframes pv-chat-pop { from { opacity: 0; translate: 0 4px; } }
@keyframes pv-chat-blink { 0%, 100% { opacity: 0.25; } 30% { opacity: 1; } }
@keyframes pv-chat-spin { to { rotate: 1turn; } }
@media (prefers-reduced-motion: reduce) {
  ${ROOTS}, ${ROOTS} * {
    animation-duration: 0.001ms !important;
    animation-iteration-count: 1 !important;
    transition-duration: 0.001ms !important;
  }
  .pv-chat-sessions { translate: none; }
}
`;
