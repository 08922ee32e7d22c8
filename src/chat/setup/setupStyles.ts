/*
 * Puts the setup screen's look into a document: the shared sheets for buttons, icons and the AI
 * mark first, then the sheet written out below. The panel and the sign-in gate both call it, the
 * gate adding a sheet of its own afterwards. State reaches the CSS through attributes: `data-tone`
 * and `data-state` pick the colours, `aria-busy` gives a button its spinner, and `aria-expanded`
 * marks an open icon button. The colour of a status dot travels in `--pv-rs-tone`, which an
 * ancestor sets and `.pv-rs-dot` reads. The sheet's text is put together once, when the module
 * loads.
 */
import { injectButtonStyles } from "../../ui/controls/button";
import { iconDataUrl, injectIconStyles } from "../../ui/icons";
import { injectAiMarkStyles } from "../../ui/icons/aiMark";
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

/**
 * Callers pass their container's `ownerDocument`, because a style sheet works only in the document
 * that holds it; the default suits code that draws into the page it runs in. This runs at every
 * mount, and the setup window mounts its view again whenever the sign-in changes. It reads
 * `SETUP_STYLES`, a constant declared further down, so it can't be called while this module is
 * still loading.
 */
export function injectAgentSetupStyles(doc: Document = document): void {
  // The sheet below restyles these buttons and wins by specificity, not by order. `.pv-rs
  // .pv-ui-btn[aria-busy]` counts two classes and an attribute, (0,3,0), and so beats a lone
  // `.pv-ui-btn` at (0,1,0) wherever the two sheets land. Dropping the leading `.pv-rs` from such
  // a rule lowers it by one class and may let the shared style through.
  injectButtonStyles(doc);
  injectIconStyles(doc);
  // Inside a tile's chip, `--pv-icon-brand` and `--pv-icon-accent` are set to `currentColor`, so a
  // mark that reads them takes the text colour instead of colours of its own. That colour follows
  // the tile's `data-state`: the accent for "ok", the warning colour for "warn", and the muted
  // foreground otherwise.
  injectAiMarkStyles(doc);
  // The entry animation `pv-rs-in` plays when an element is inserted, not when it is restyled. The
  // panel therefore keeps one root and patches its children: a root, popover or pairing card that
  // was replaced on each draw would fade in again every time. The pulse of a status dot grows from
  // 8px to 20.8px (a scale of 2.6) in the first 70% of its two seconds, then rests unseen for 0.6
  // seconds. The reduced-motion rule needs `!important` to override these more specific rules.
  injectStyle("pv-rs-styles", SETUP_STYLES, doc);
}

/**
 * An SVG used as a background image can't see the page's variables or its text colour, so the grey
 * is written into the image itself. The result stands between double quotes in `url("…")` and must
 * not contain a bare one, which would end the string early. This constant has to stay above
 * `SETUP_STYLES`, whose template reads it at load. The arrow is 14px wide and sits 10px from the
 * right edge, so the select's 30px of right padding keeps 6px between text and arrow.
 */
const CHEVRON = iconDataUrl("chevronDown", { stroke: 2, attrs: 'color="#737373"' });

/**
 * Several lengths depend on each other. A row's left margin of 52px is the chip's 40px, its 4px
 * margin and the 8px gap, which lines the row up with the tile's name. The subtitle's 16px is the
 * dot plus its gap. A switch's thumb moves 14px because 32px less two paddings of 2px and the 14px
 * thumb leaves just that, which counts on `border-box`. A checked radio keeps a 6px centre: 16px
 * less two 5px borders. Grid columns use `minmax(0, 1fr)` because a plain `1fr` won't shrink below
 * its content, and long lines would overflow instead of ending in an ellipsis.
 */
const SETUP_STYLES = `
.pv-rs {
  --pv-rs-warning-text: color-mix(in oklab, var(--pv-warning), var(--pv-foreground) 30%);
  display: flex;
  flex-direction: column;
  gap: 12px;
  max-width: 640px;
  color: var(--pv-foreground);
  font: var(--pv-text-base) / var(--pv-leading-body) var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  text-align: left;
  animation: pv-rs-in var(--pv-duration-standard) var(--pv-ease-enter);
}
.pv-rs, .pv-rs * { box-sizing: border-box; }
.pv-rs :is(h2, h3, p, ol) { margin: 0; }
.pv-rs b { font-weight: var(--pv-weight-medium); }
.pv-rs :is(a, input, select, .pv-rs-link, .pv-rs-item):focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.pv-rs-mono, .pv-rs-cmd > code { font: var(--pv-text-xs) / 1.5 var(--pv-font-mono); letter-spacing: 0; }
.pv-rs-line, .pv-rs-output, .pv-rs-name > b, .pv-rs-account > span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pv-rs-actions { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; }
.pv-rs-spacer { flex: 1; }
.pv-rs-link, .pv-rs-row > a {
  flex: none;
  width: fit-content;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-4);
  background: none;
  color: var(--pv-accent);
  font: inherit;
  font-weight: var(--pv-weight-medium);
  text-decoration: none;
  cursor: pointer;
}
.pv-rs-link:hover, .pv-rs-row > a:hover { text-decoration: underline; text-underline-offset: 3px; }
.pv-rs .pv-rs-icon-btn[aria-expanded="true"] { background: var(--pv-slate-900-a6); color: var(--pv-foreground); }
.pv-rs .pv-rs-icon-btn[data-on], .pv-rs .pv-rs-icon-btn[data-on]:enabled:hover { color: var(--pv-accent); }
.pv-rs .pv-rs-danger:enabled { border-color: var(--pv-danger); color: var(--pv-danger); }

.pv-rs-head { display: flex; align-items: center; gap: 8px; min-height: 36px; }
.pv-rs .pv-rs-title { display: flex; flex: 1 0 auto; align-items: center; gap: 8px; font-size: var(--pv-text-lg); font-weight: var(--pv-weight-medium); }
.pv-rs-mark { width: 22px; height: 22px; }
.pv-rs-account { display: flex; align-items: center; gap: 8px; min-width: 0; color: var(--pv-text-secondary); font-size: var(--pv-text-sm); }

.pv-rs-settings { position: relative; flex: none; display: flex; }
.pv-rs-popover {
  position: absolute;
  top: calc(100% + 6px);
  right: 0;
  z-index: ${Z_INDEX.popover};
  width: 236px;
  padding: 6px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-lg);
  background: var(--pv-popover);
  box-shadow: var(--pv-shadow-floating);
  animation: pv-rs-in var(--pv-duration-fast) var(--pv-ease-enter);
}
.pv-rs-popover > hr { margin: 6px 10px; border: 0; border-top: 1px solid var(--pv-border); }
.pv-rs-switch, .pv-rs-item {
  display: flex;
  align-items: center;
  justify-content: space-between;
  width: 100%;
  height: 34px;
  padding: 0 10px;
  border: 0;
  border-radius: var(--pv-radius);
  background: none;
  color: inherit;
  font: inherit;
  letter-spacing: inherit;
  cursor: pointer;
}
.pv-rs-switch:hover, .pv-rs-item:hover { background: var(--pv-surface-muted); }
.pv-rs-switch > input, .pv-rs-default > input {
  appearance: none;
  flex: none;
  margin: 0;
  border-radius: var(--pv-radius-pill);
  cursor: pointer;
  transition: background-color var(--pv-duration-fast), border var(--pv-duration-fast);
}
.pv-rs-switch > input { width: 32px; height: 18px; padding: 2px; background: var(--pv-control-track); }
.pv-rs-switch > input:checked { background: var(--pv-control-on); }
.pv-rs-switch > input::before {
  content: "";
  display: block;
  width: 14px;
  height: 14px;
  border-radius: 50%;
  background: var(--pv-control-thumb);
  box-shadow: var(--pv-control-thumb-shadow);
  transition: translate var(--pv-duration-standard) var(--pv-ease-standard);
}
.pv-rs-switch > input:checked::before { translate: 14px; }

.pv-rs-hero, .pv-rs-pairing {
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-xl);
  background: var(--pv-surface);
  box-shadow: var(--pv-shadow-resting);
}
.pv-rs-hero { --pv-rs-tone: var(--pv-text-muted); padding: 8px; }
.pv-rs-hero[data-tone="ok"] { --pv-rs-tone: var(--pv-success); }
.pv-rs-hero[data-tone="wait"] { --pv-rs-tone: var(--pv-warning); }
.pv-rs-hero-top { display: flex; flex-wrap: wrap; align-items: center; gap: 12px; padding: 10px 13px; }
.pv-rs-hero-mark, .pv-rs-chip { display: grid; flex: none; place-items: center; width: 40px; height: 40px; }
.pv-rs-hero-mark { border-radius: 50%; background: var(--pv-primary-tint); }
.pv-rs-hero-text { display: grid; flex: 1 1 150px; gap: 4px; min-width: 0; }
.pv-rs .pv-rs-status { display: flex; align-items: baseline; gap: 8px; font-size: var(--pv-text-md); font-weight: var(--pv-weight-medium); }
.pv-rs-dot { flex: none; width: 8px; height: 8px; border-radius: 50%; background: var(--pv-rs-tone); translate: 0 -1px; }
.pv-rs :is([data-tone="ok"], [data-tone="wait"]) .pv-rs-dot { position: relative; }
.pv-rs :is([data-tone="ok"], [data-tone="wait"]) .pv-rs-dot::after {
  content: "";
  position: absolute;
  inset: 0;
  border-radius: inherit;
  background: inherit;
  animation: pv-rs-pulse 2s var(--pv-ease-standard) infinite;
}
.pv-rs-sub { padding-left: 16px; color: var(--pv-text-secondary); }
.pv-rs-code { color: var(--pv-foreground); font: var(--pv-weight-medium) var(--pv-text-lg) / 1.3 var(--pv-font-mono); letter-spacing: 0.2em; }

.pv-rs-tiles { display: grid; grid-template-columns: minmax(0, 1fr); gap: 8px; margin-top: 6px; }
.pv-rs-tile { padding: 12px; border: 1px solid var(--pv-border); border-radius: var(--pv-radius-lg); }
.pv-rs-tile[data-state="off"] { border-color: transparent; background: var(--pv-surface-muted); }
.pv-rs-main { display: flex; align-items: center; gap: 8px; }
.pv-rs-chip { margin-right: 4px; border-radius: var(--pv-radius); background: var(--pv-slate-900-a5); color: var(--pv-muted-foreground); --pv-icon-brand: currentColor; --pv-icon-accent: currentColor; }
.pv-rs-tile[data-state="ok"] .pv-rs-chip { background: var(--pv-primary-tint); color: var(--pv-accent); }
.pv-rs-tile[data-state="warn"] .pv-rs-chip { background: var(--pv-warning-subtle); color: var(--pv-warning); }
.pv-rs-name { display: grid; flex: 1; min-width: 0; }
.pv-rs-name > b { font-size: var(--pv-text-md); }
.pv-rs-line, .pv-rs-output { color: var(--pv-text-secondary); }
.pv-rs-line:not(.pv-rs-mono) { font-size: var(--pv-text-sm); }
.pv-rs-pill {
  flex: none;
  padding: 3px 9px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-slate-900-a6);
  color: var(--pv-text-secondary);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
}
.pv-rs-pill[data-tone="ok"] { background: var(--pv-success-subtle); color: var(--pv-success); }
.pv-rs-pill[data-tone="warn"] { background: var(--pv-warning-subtle); color: var(--pv-rs-warning-text); }
.pv-rs-default { display: flex; flex: none; align-items: center; gap: 6px; padding: 4px; color: var(--pv-text-secondary); font-size: var(--pv-text-sm); cursor: pointer; }
.pv-rs-default:has(:checked) { color: var(--pv-foreground); }
.pv-rs-default > input { width: 16px; height: 16px; border: 1px solid var(--pv-input); background: var(--pv-surface); }
.pv-rs-default > input:checked { border: 5px solid var(--pv-control-on); }

.pv-rs-row { display: grid; grid-template-columns: minmax(0, 1fr); gap: 10px; margin: 6px 0 2px 52px; }
.pv-rs .pv-ui-btn[aria-busy] { gap: 8px; border-color: transparent; background: var(--pv-accent-subtle); color: var(--pv-accent-strong); opacity: 1; cursor: default; }
.pv-rs .pv-ui-btn[aria-busy]::before {
  content: "";
  box-sizing: border-box;
  width: 12px;
  height: 12px;
  border: 1.5px solid var(--pv-blue-600-a22);
  border-top-color: currentColor;
  border-radius: 50%;
  animation: pv-rs-spin 0.9s linear infinite;
}
.pv-rs-error { color: var(--pv-danger); font-size: var(--pv-text-sm); overflow-wrap: anywhere; }
.pv-rs-failure { display: flex; align-items: center; gap: 12px; padding: 8px 8px 8px 12px; border-radius: var(--pv-radius); background: var(--pv-danger-subtle); }
.pv-rs-failure > .pv-rs-error { flex: 1; }
.pv-rs-steps { display: grid; grid-template-columns: minmax(0, 1fr); gap: 10px; padding: 0; list-style: none; counter-reset: step; }
.pv-rs-steps > li { display: grid; grid-template-columns: 20px minmax(0, 1fr); align-items: center; gap: 4px 8px; font-size: var(--pv-text-sm); }
.pv-rs-steps > li::before {
  content: counter(step);
  counter-increment: step;
  border-radius: 50%;
  background: var(--pv-slate-900-a6);
  color: var(--pv-text-secondary);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  line-height: 20px;
  text-align: center;
}
.pv-rs-cmd { display: flex; align-items: center; gap: 6px; min-width: 0; }
.pv-rs-steps .pv-rs-cmd { grid-column: 2; }
.pv-rs-cmd > code {
  flex: 1;
  padding: 0 10px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius);
  background: var(--pv-surface);
  line-height: 28px;
  white-space: nowrap;
  overflow-x: auto;
  scrollbar-width: none;
  user-select: all;
}
.pv-rs .pv-rs-copy { flex: none; width: 64px; padding: 0; }

.pv-rs-form { display: grid; grid-template-columns: minmax(0, 1fr); gap: 12px; margin-top: 12px; padding: 14px 0 2px; border-top: 1px solid var(--pv-border); }
.pv-rs-form > .pv-rs-actions { margin-top: 2px; }
.pv-rs-field { display: grid; grid-template-columns: minmax(0, 1fr); gap: 5px; }
.pv-rs-field > span { color: var(--pv-text-secondary); font-size: var(--pv-text-sm); }
.pv-rs-input, .pv-rs-field > .pv-ui-btn { width: 100%; height: 34px; border-radius: var(--pv-radius); }
.pv-rs-input { padding: 0 10px; border: 1px solid var(--pv-input); background: var(--pv-surface); color: inherit; font: inherit; letter-spacing: inherit; }
.pv-rs-input::placeholder { color: var(--pv-text-muted); }
.pv-rs .pv-rs-input.pv-rs-input:focus-visible { outline-offset: -1px; }
select.pv-rs-input { appearance: none; padding-right: 30px; background: var(--pv-surface) url("${CHEVRON}") no-repeat right 10px center / 14px; text-overflow: ellipsis; }

.pv-rs-pairing { display: flex; align-items: center; gap: 12px; padding: 14px 21px; animation: pv-rs-in var(--pv-duration-standard) var(--pv-ease-enter); }
.pv-rs-pairing > .pv-rs-actions { flex: none; }

@keyframes pv-rs-in { from { opacity: 0; translate: 0 4px; } }
@keyframes pv-rs-pulse { from { opacity: 0.45; } 70%, to { opacity: 0; scale: 2.6; } }
@keyframes pv-rs-spin { to { rotate: 1turn; } }
@media (prefers-reduced-motion: reduce) {
  .pv-rs, .pv-rs *, .pv-rs ::before, .pv-rs ::after { animation: none !important; transition: none !important; }
}
`;
