/*
 * Puts the look of the setup screens into the page as one stylesheet. The text is kept in four
 * parts: the frame with its step rail, card and footer, then the welcome screen, then the contents
 * of the single steps, and last the changes for small windows and reduced motion. Later parts
 * override earlier ones, partly by order and partly by more specific selectors, so a rule that
 * moves or loses a class can change which one wins.
 */
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { injectWidgetStyles } from "../widgets/widgetStyles";

/**
 * The four parts are constants declared further down, so this can be called only once the module
 * has finished loading; a call during loading would throw.
 */
export function injectOnboardingStyles(): void {
  // The parts below also adjust classes such as .pvs-ln-bar and .pvs-chips for their place in the
  // setup, for example a bar's width in the top row.
  injectWidgetStyles();
  // The order of the list matters. A media query adds no weight to a selector, so .pvs-ob with a
  // --pad of 20px beats the one with 32px only because it comes later. Put first, the small window
  // rules would mostly lose to the normal sizes.
  injectStyle(
    "pvs-onboarding-styles",
    [FRAME_STYLES, WELCOME_STYLES, STEP_STYLES, SMALL_WINDOW_STYLES].join("\n"),
  );
}

/**
 * The card's inner distances derive from --pad. At 32px the skip button sits 26px from the top and
 * 16px from the right, and the heading keeps 96px free beside it. The footer's negative side
 * margins cancel the body's padding, so its line spans the card, and its automatic top margin
 * pushes it down in a short step. As it sticks to the bottom, fields and buttons have a scroll
 * margin of 72px to avoid stopping behind it. The hidden rule needs !important because the display
 * values set here would otherwise show hidden elements.
 */
const FRAME_STYLES = `
.pvs-ob {
  --pad: 32px;
  display: grid;
  grid-template-columns: 196px minmax(0, 1fr);
  align-content: start;
  align-items: start;
  gap: 28px;
  max-width: 1020px;
  margin: 0 auto;
  padding: 48px 32px 32px;
}
.pvs-ob [hidden] { display: none !important; }
.pvs-ob .is-busy { opacity: 0.6; pointer-events: none; }
.pvs-ob :is(h1, h2, h3) { margin: 0; color: var(--heading); font-weight: 600; }
.pvs-ob-top { display: flex; grid-column: 1 / -1; align-items: center; gap: 14px; color: var(--muted); font-size: var(--pv-text-base); }
.pvs-ob-top > h1 { flex: 1; font-size: var(--pv-text-3xl); letter-spacing: var(--pv-tracking-display); line-height: 1.2; }
.pvs-ob-top > .pvs-ln-bar { width: 160px; }

.pvs-ob-rail { position: sticky; top: 20px; display: grid; gap: 4px; margin-left: -8px; }
.pvs-ob-step {
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 8px;
  border: 0;
  border-radius: var(--pv-radius-12);
  background: none;
  text-align: left;
  transition: background-color 0.15s var(--ease);
}
.pvs-ob-step:enabled:hover { background: var(--pv-slate-900-a5); }
.pvs-ob-step.is-current:enabled { background: var(--tint); }
.pvs-ob-step:disabled { opacity: 0.6; }
.pvs-ob-step-chip {
  position: relative;
  display: grid;
  flex: none;
  place-items: center;
  width: 36px;
  height: 36px;
  border-radius: var(--pv-radius-10);
  background: var(--ground);
  color: var(--pv-slate-600);
}
.is-current > .pvs-ob-step-chip { background: var(--surface); box-shadow: 0 0 0 1.5px var(--primary); }
.pvs-ob-tick {
  position: absolute;
  right: -5px;
  bottom: -5px;
  display: grid;
  place-items: center;
  width: 18px;
  height: 18px;
  border: 2px solid var(--surface);
  border-radius: 50%;
  background: var(--pv-green-600);
  color: var(--surface);
}
.pvs-ob-tick svg { stroke-width: 3; scale: 0.85; }
.pvs-ob-step-texts { display: grid; line-height: 1.3; white-space: nowrap; }
.pvs-ob-step-texts > b { color: var(--heading); font-weight: 600; }
.pvs-ob-step-texts > small { color: var(--muted); font-size: var(--pv-text-sm); }
.is-current .pvs-ob-step-texts > small { color: var(--primary-hover); }

.pvs-ob-card {
  position: relative;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-16);
  background: var(--surface);
  box-shadow: var(--pv-shadow-raised);
}
.pvs-ob .pvs-ob-skip { position: absolute; top: calc(var(--pad) - 6px); right: calc(var(--pad) - 16px); z-index: ${Z_INDEX.raised}; }
.pvs-ob-body { display: flex; flex-direction: column; gap: 20px; min-height: 440px; padding: calc(var(--pad) - 4px) var(--pad) 0; }
.pvs-ob-body > :not(.pvs-ob-foot, svg) { animation: pvs-reveal 0.3s var(--ease); }
.pvs-ob-body > h2 { padding-right: 96px; font-size: var(--pv-text-2xl); letter-spacing: -0.02em; line-height: 30px; }
.pvs-ob-body h3 { font-size: var(--pv-text-md); }
.pvs-ob-foot {
  position: sticky;
  bottom: 0;
  display: flex;
  align-items: center;
  gap: 8px;
  margin: auto calc(-1 * var(--pad)) 0;
  padding: 14px var(--pad);
  border-top: 1px solid var(--border);
  border-radius: 0 0 var(--pv-radius-16) var(--pv-radius-16);
  background: var(--surface);
}
.pvs-ob-spacer { flex: 1; }
.pvs-ob-body :is(input, button) { scroll-margin-bottom: 72px; }
.pvs-ob .pvs-ob-btn { font-size: var(--pv-text-base); }

.pvs-ob-home {
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 10px 10px 10px 20px;
  border: 1px solid var(--pv-blue-100);
  border-radius: var(--pv-radius-16);
  background: var(--tint);
}
.pvs-ob-home > b { overflow: hidden; color: var(--heading); font-weight: 600; text-overflow: ellipsis; white-space: nowrap; }
.pvs-ob-home > .pvs-ln-bar { flex: 1 0 80px; margin-left: 8px; background: var(--pv-blue-200); }
.pvs-ob-home > .pvs-ln-note { flex: none; width: 42px; font-variant-numeric: tabular-nums; }
`;

/**
 * The fan animation names only its start, so each drawing group moves from the middle to its own
 * translate and rotate values; a group without them stays put. The bars read --i from their
 * element and start 70ms apart: with --i at 3 the delay is 0.25s + 0.21s = 0.46s. "backwards"
 * holds the first frame during the delay, without which a bar would show at full height and then
 * collapse. The fill-box setting makes each bar grow from its own lower edge instead of the
 * drawing's.
 */
const WELCOME_STYLES = `
.pvs-ob.is-welcome { grid-template-columns: minmax(0, 1fr); align-content: center; max-width: 760px; min-height: 100%; padding-block: 20px; }
.is-welcome > .pvs-ob-card { background: linear-gradient(var(--tint), var(--surface) 62%); }
.pvs-ob.is-welcome .pvs-ob-skip { top: 14px; right: 14px; }
.pvs-ob-body.pvs-ob-welcome { align-items: center; gap: 10px; padding: 68px 32px 56px; text-align: center; }
.pvs-ob-welcome > h2 { padding: 0; font-size: var(--pv-text-4xl); letter-spacing: var(--pv-tracking-display); line-height: 1.15; }
.pvs-ob-welcome > p { max-width: 390px; margin: 0; color: var(--muted); font-size: var(--pv-text-lg); text-wrap: balance; }
.pvs-ob-welcome > .pvs-ob-foot { position: static; margin: 18px 0 0; padding: 0; border: 0; background: none; }
.pvs-ob .pvs-ob-welcome .pvs-ob-btn { height: 42px; padding: 0 44px; border-radius: var(--pv-radius-full); font-size: var(--pv-text-md); }

.pvs-ob-art { width: min(100%, 540px); margin-bottom: 18px; overflow: visible; }
.pvs-ob-art > g { transform-origin: 240px 90px; animation: pvs-ob-fan 0.8s var(--pv-ease-enter) 0.1s backwards; }
.pvs-ob-art > .is-left { translate: -122px 10px; rotate: -7deg; scale: 0.84; }
.pvs-ob-art > .is-right { translate: 122px 10px; rotate: 7deg; scale: 0.84; }
.pvs-ob-art-paper { fill: var(--surface); stroke: var(--border); filter: drop-shadow(0 8px 12px var(--pv-blue-600-a12)); }
.pvs-ob-art .is-ink { fill: var(--pv-blue-900); }
.pvs-ob-art .is-accent { fill: var(--primary); }
.pvs-ob-art .is-soft { fill: var(--pv-blue-200); }
.pvs-ob-art .is-line { fill: var(--border); }
.pvs-ob-art-ring { fill: none; stroke: var(--pv-blue-200); stroke-width: 14; }
.pvs-ob-art-ring.is-share { stroke: var(--primary); stroke-dasharray: 68 100; }
.pvs-ob-art-trend { fill: none; stroke: var(--primary); stroke-width: 4; stroke-linecap: round; stroke-linejoin: round; }
.pvs-ob-art-bar {
  transform-box: fill-box;
  transform-origin: bottom;
  animation: pvs-ob-rise 0.5s var(--ease) calc(0.25s + var(--i) * 70ms) backwards;
}
@keyframes pvs-ob-fan { from { translate: 0; rotate: 0deg; } }
@keyframes pvs-ob-rise { from { scale: 1 0; } }
`;

/**
 * Columns use minmax(0, 1fr) so that long text can't widen them past the card. Tiles fill the row
 * at 170px or more: with gaps of 14px, three need 538px. The meter's colours hang on the exact
 * words "Strong" and "Thin" in data-quality; another value leaves the bar as it is. The tab row is
 * at least as high as one tab, so it doesn't jump when the first appears. The fourth swatch adds
 * 12px to the 8px gap, which sets the first four apart from the rest.
 */
const STEP_STYLES = `
.pvs-ob-setup .pv-rs { max-width: none; margin: 0; padding: 0; animation: none; }
.pvs-ob-setup .pv-rs-head { display: none; }

.pvs-ob-form { display: grid; gap: 16px; padding-bottom: 8px; }
.pvs-ob-site, .pvs-ob-units { display: flex; align-items: flex-end; gap: 8px; }
:is(.pvs-ob-site, .pvs-ob-units) > .pvs-fld { flex: 1; }
.pvs-ob-site > .pvs-ob-btn { min-width: 140px; }
.pvs-ob-units > .pvs-chips { flex: none; margin-bottom: 3px; }

.pvs-ob-tabs { display: flex; flex-wrap: wrap; align-items: center; gap: 6px; min-height: 34px; }
.pvs-ob-tabs > .pvs-input { width: 160px; }
.pvs-ob-tab {
  max-width: 240px;
  height: 34px;
  padding: 0 14px;
  overflow: hidden;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: var(--ground);
  font-size: var(--pv-text-base);
  font-weight: var(--pv-weight-medium);
  text-overflow: ellipsis;
  white-space: nowrap;
}
.pvs-ob-tab.is-on { background: var(--tint); box-shadow: inset 0 0 0 1.5px var(--primary); color: var(--primary-hover); }
.pvs-ob-hint { margin-top: -12px; font-size: var(--pv-text-sm); text-align: center; }
.pvs-ob-meter { display: grid; gap: 8px; }
.pvs-ob-meter[data-quality="Strong"] .pvs-ln-bar > i { background: var(--pv-green-500); }
.pvs-ob-meter[data-quality="Thin"] .pvs-ln-bar > i { background: var(--pv-amber-500); }
.pvs-ob-stats { display: flex; gap: 14px; color: var(--muted); font-size: var(--pv-text-base); font-variant-numeric: tabular-nums; }
.pvs-ob-stats > b { flex: 1; color: var(--heading); font-weight: 600; }

.pvs-ob-head { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; min-height: 34px; }
.pvs-ob-blocks, .pvs-ob-block { display: grid; grid-template-columns: minmax(0, 1fr); gap: 14px; }
.pvs-ob-block { padding: 18px 20px 12px; border-radius: var(--pv-radius-12); background: var(--pv-slate-50); }
.pvs-ob-block .pvs-ln-stage { grid-template-columns: 104px minmax(40px, 1fr) 172px; column-gap: 10px; }
.pvs-ob-idle { padding: 20px; border: 1px dashed var(--border-strong); border-radius: var(--pv-radius-12); }
.pvs-ob-idle .pvs-ln-stage { grid-template-columns: 120px 1fr 0; opacity: 0.5; }
.pvs-ob-last { height: 18px; overflow: hidden; font: var(--pv-text-xs) / 18px var(--pv-font-mono); text-overflow: ellipsis; white-space: nowrap; }

.pvs-ob-review { display: grid; grid-template-columns: minmax(0, 1fr); gap: 24px; padding-bottom: 8px; }
.pvs-ob-review h3 { margin-bottom: 10px; }
.pvs-ob-tiles { display: grid; grid-template-columns: repeat(auto-fill, minmax(170px, 1fr)); gap: 10px 14px; }
.pvs-ob-tile { display: grid; grid-template-columns: minmax(0, 1fr); gap: 4px; font-size: var(--pv-text-sm); animation: pvs-grid-in 0.35s var(--ease); }
.pvs-ob-tile > input { height: 26px; padding: 0 4px; }
.pvs-ob-rows { border: 1px solid var(--border); border-radius: var(--pv-radius-10); font-size: var(--pv-text-base); }
.pvs-ob-rows:empty { display: none; }
.pvs-ob-rows > * + * { border-top: 1px solid var(--pv-border); }
.pvs-ob-rule { display: flex; align-items: center; gap: 12px; padding: 9px 14px; }
.pvs-ob-rule > [aria-checked="false"] + span { color: var(--muted); }
.pvs-ob-story { display: grid; grid-template-columns: minmax(0, 1fr); padding: 6px; }
.pvs-ob-story > .pvs-ln-note:not(:empty) { padding: 0 8px 4px; font-size: var(--pv-text-sm); }
.pvs-ob-swatches { display: flex; flex-wrap: wrap; gap: 8px; }
.pvs-ob-swatches > i { width: 36px; height: 36px; border-radius: var(--pv-radius-8); box-shadow: inset 0 0 0 1px var(--pv-slate-900-a15); }
.pvs-ob-swatches > i:nth-child(4) { margin-right: 12px; }

.pvs-ob-finish { text-align: center; }
.pvs-ob-finish > h2 { padding: 0; font-size: var(--pv-text-3xl); }
.pvs-ob-finish .pvs-chips { justify-content: center; }
.pvs-ob-finish .pvs-ob-btn--primary { min-width: 0; }
.pvs-ob-finish .pvs-ob-btn--primary > span { overflow: hidden; line-height: 1.4; text-overflow: ellipsis; }
.pvs-ob-done {
  display: grid;
  place-items: center;
  width: 64px;
  height: 64px;
  margin: auto auto 8px;
  border-radius: 50%;
  background: var(--pv-green-600);
  box-shadow: 0 0 0 10px var(--pv-green-100);
  color: var(--surface);
}
.pvs-ob-done > .pvs-ic { scale: 1.5; }
`;

/**
 * Width and height are tested separately, so a window of 1000 by 600 gets both sets. Below 860px
 * the 1100px block applies too, and the later block must follow it to replace its 128px rail
 * column with a single one. The welcome screen keeps its own columns and outer padding, since
 * .pvs-ob.is-welcome outweighs a plain .pvs-ob. For the same reason its body is written here with
 * both classes: with one, the smaller padding would have no effect.
 */
const SMALL_WINDOW_STYLES = `
@media (max-width: 1100px) {
  .pvs-ob { --pad: 20px; grid-template-columns: 128px minmax(0, 1fr); column-gap: 14px; padding-inline: 20px 12px; }
  .pvs-ob-step { gap: 10px; }
  .pvs-ob-step-chip { width: 32px; height: 32px; }
  .pvs-ob-foot > .pvs-ob-btn--ghost { padding: 0 10px; }
  .pvs-ob-finish > .pvs-ob-foot { gap: 6px; padding-inline: 14px; }
  .pvs-ob-finish .pvs-ob-btn { padding: 0 12px; }
}
@media (max-height: 700px) {
  .pvs-ob { row-gap: 12px; padding-block: 14px 10px; }
  .pvs-ob-top > h1 { font-size: var(--pv-text-2xl); }
  .pvs-ob-body { gap: 14px; }
  .pvs-ob-body.pvs-ob-welcome { padding-block: 56px 44px; }
  .pvs-ob-art { width: min(100%, 460px); margin-bottom: 8px; }
  .pvs-ob-foot { padding-block: 10px; }
  .pvs-ob-form { gap: 6px; padding: 0; }
  .pvs-ob-form .pvs-chips { row-gap: 4px; }
  .pvs-ob-form .pvs-fld { gap: 2px; }
  .pvs-ob-hint { margin-top: -8px; }
  .pvs-ob-drop { gap: 6px; padding-block: 14px; }
  .pvs-ob-block { gap: 10px; padding: 14px 16px 8px; }
  .pvs-ob-block .pvs-ln-stages { gap: 8px; }
}
@media (max-width: 860px) {
  .pvs-ob { grid-template-columns: minmax(0, 1fr); }
  .pvs-ob-rail { position: static; display: flex; flex-wrap: wrap; }
  .pvs-ob-step-texts { display: none; }
}
@media (prefers-reduced-motion: reduce) {
  .pvs-ob *, .pvs-ob .pvs-ob-body > * { animation: none !important; }
}
`;
