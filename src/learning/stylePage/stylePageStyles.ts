/*
 * Gives the style pages their look by putting one sheet into the document. `injectStylePageStyles`
 * adds the widgets' sheet first, then joins four CSS strings: the list, the page around a style,
 * its forms and its templates. The strings form one cascade, in which a rule can overrule one from
 * another string by specificity or by coming later, so moving a rule between them can change the
 * result. The markup has to supply state classes such as `is-settled` and the number `--i` that
 * delays an entrance. The strings are constants declared below the function, so it can't run until
 * the module has loaded.
 */
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { injectWidgetStyles } from "../widgets/widgetStyles";

/** Builds on Home's sheet, which has the panel, the list head and a card's title and menu button. */
export function injectStylePageStyles(): void {
  // Comes before this page's own sheet because several rules below restyle shared parts inside a
  // page, such as `.pvs-ln-pill`, `.pvs-card-frame` and `.pvs-sw`. Between two rules of equal
  // specificity the one later in the document wins, so swapping the two calls could turn such a
  // tie around.
  injectWidgetStyles();
  // The order of the array matters where two strings style the same element with equal weight. A
  // card with both `.pvs-st-card` and `.pvs-st-deckcard` gets a gap of 16px from the page string
  // and then 8px from the template string, and 8px wins because it comes later. All four strings
  // share one id, so they are added together and can't be loaded tab by tab.
  injectStyle("pvs-style-styles", [LIST_STYLES, PAGE_STYLES, FORM_STYLES, TEMPLATE_STYLES].join("\n"));
}

/**
 * In a width of 900px the grid fits three cards, as 3 × 280 + 2 × 20 = 880, and each grows to
 * about 287px. A card whose `--i` is 4 enters after 140ms, and `backwards` holds its first frame
 * until then; without `--i` the whole `animation` value is invalid and the card just appears. The
 * `is-settled` rule has three classes, so it also stops the tab and template animations declared
 * in later strings. Both hero snapshots fill the moving box from its top left corner, which avoids
 * stretching them while its proportions change.
 */
const LIST_STYLES = `
.pvs-st-list { display: grid; grid-template-columns: repeat(auto-fill, minmax(280px, 1fr)); gap: 26px 20px; }
.pvs-st-card-s { position: relative; min-width: 0; cursor: pointer; animation: pvs-grid-in 0.35s var(--ease) calc(var(--i) * 35ms) backwards; }
.pvs-st .is-settled :is(.pvs-st-card-s, .pvs-st-tab, .pvs-st-tpl) { animation: none; }
.pvs-st-art {
  position: relative;
  display: grid;
  align-content: center;
  padding: 0 26px 10px;
  overflow: hidden;
  aspect-ratio: 16 / 9;
  border-radius: var(--pv-radius-10);
  outline: 1px solid var(--pv-slate-900-a15);
  outline-offset: -1px;
  box-shadow: var(--pv-shadow-resting);
  transition: translate 0.15s var(--ease), box-shadow 0.15s var(--ease);
}
.pvs-st-card-s:hover > .pvs-st-art { box-shadow: var(--pv-shadow-raised); translate: 0 -2px; }
.pvs-st-card-s:focus-visible > .pvs-st-art { outline: 2px solid var(--primary); outline-offset: 2px; }
.pvs-st-aa { font-size: 52px; font-weight: 600; line-height: 1.1; }
.pvs-st-art > .pvs-ln-pill { position: absolute; top: 10px; right: 10px; }
.pvs-st-band { position: absolute; inset: auto 0 0; display: flex; height: 10px; }
.pvs-st-band > i { flex: 1; }
.pvs-st-card-s > .pvs-hm-more { top: 8px; right: auto; left: 8px; }
.pvs-st-card-meta { padding: 0 2px; color: var(--muted); font-size: var(--pv-text-sm); letter-spacing: -0.02em; }
.pvs-st-card-meta > span { white-space: nowrap; }
::view-transition-group(pvs-style-hero) { overflow: clip; animation-duration: 0.3s; animation-timing-function: var(--pv-ease-standard); }
::view-transition-old(pvs-style-hero), ::view-transition-new(pvs-style-hero) { height: 100%; object-fit: cover; object-position: 0 0; }
`;

/**
 * The panel narrows to 924px only while `.pvs-st-detail` is its direct child, so wrapping the
 * detail in another element would lose that width. The media query repeats the `:has` selector
 * because a plain `.pvs-st` weighs less and couldn't replace the 28px top padding with 20px. That
 * block stays last, since its other rules tie with those above and win by order. A tab carries a
 * transparent 2px border at rest, so becoming active changes a colour and moves nothing. Its focus
 * outline is drawn inwards because the scrolling tab row would clip it.
 */
const PAGE_STYLES = `
.pvs-st:has(> .pvs-st-detail) { max-width: 924px; padding-top: 28px; }
.pvs-st h3 { margin-block: 0; color: var(--heading); font-size: var(--pv-text-md); font-weight: 600; }
.pvs-st .is-busy { opacity: 0.6; pointer-events: none; }
.pvs-st-hero {
  position: relative;
  display: grid;
  grid-template-columns: minmax(0, 1fr) auto;
  align-items: center;
  gap: 2px 16px;
  padding: 20px 16px 16px 14px;
  overflow: hidden;
  border-radius: var(--pv-radius-12);
  outline: 1px solid var(--pv-slate-900-a6);
  outline-offset: -1px;
  background: var(--pv-slate-50);
}
.pvs-st-hero > .pvs-st-band { inset: 0 0 auto; height: 6px; }
.pvs-st-back {
  display: inline-flex;
  grid-column: 1 / -1;
  align-items: center;
  justify-self: start;
  gap: 2px;
  padding: 2px 8px 2px 4px;
  border: 0;
  border-radius: var(--pv-radius-6);
  background: none;
  color: var(--muted);
  font-size: var(--pv-text-base);
  font-weight: var(--pv-weight-medium);
}
.pvs-st-back:hover { background: var(--pv-slate-900-a5); color: var(--heading); }
.pvs-st-title { height: 42px; font-size: var(--pv-text-3xl); font-weight: 600; letter-spacing: var(--pv-tracking-display); }
.pvs-st-actions { display: flex; align-items: center; gap: 8px; }

.pvs-tabs { display: flex; gap: 24px; margin: 10px 0 24px; padding: 0 4px; overflow-x: auto; box-shadow: inset 0 -1px var(--border); scrollbar-width: none; }
.pvs-tab {
  flex: none;
  height: 44px;
  padding: 2px 0 0;
  border: 0;
  border-bottom: 2px solid transparent;
  background: none;
  color: var(--muted);
  font-weight: var(--pv-weight-medium);
  transition: color 0.15s var(--ease), border-color 0.15s var(--ease);
}
.pvs-tab:focus-visible { outline-offset: -2px; }
.pvs-tab:hover { color: var(--heading); }
.pvs-tab.is-active { border-color: var(--primary); color: var(--heading); }
.pvs-st-tab { animation: pvs-fade 0.2s var(--ease); }
.pvs-st-stack, .pvs-st-card { display: grid; grid-template-columns: minmax(0, 1fr); align-content: start; gap: 16px; }
.pvs-st-card { padding: 20px; border: 1px solid var(--border); border-radius: var(--pv-radius-12); background: var(--surface); }
:is(.pvs-st-stack, .pvs-st-card) > .pv-ui-btn { justify-self: start; }
.pvs-st-empty {
  grid-column: 1 / -1;
  margin: 0;
  padding: 48px 24px;
  border: 1px dashed var(--border-strong);
  border-radius: var(--pv-radius-12);
  color: var(--muted);
  font-size: var(--pv-text-base);
  text-align: center;
}
@media (max-width: 1000px) {
  .pvs-st { padding-inline: 20px; }
  .pvs-st:has(> .pvs-st-detail) { padding-top: 20px; }
  .pvs-st-title { height: 36px; font-size: var(--pv-text-xl); }
  .pvs-st-hero { column-gap: 8px; padding: 16px 10px 10px; }
  .pvs-st-actions { gap: 6px; }
  .pvs-st-actions > .pv-ui-btn--md { padding: 0 12px; }
  .pvs-tabs { justify-content: space-between; gap: 8px; margin: 4px 0 18px; padding: 0; font-size: var(--pv-text-sm); }
}
`;

/**
 * At 800px wide, `.pvs-st-cols` shares the 784px left beside its gap as 490px and 294px.
 * `align-items: start` is what lets the preview stick: stretched to the height of the row, it
 * would have no room to slide. On narrow windows it stops sticking and `order: -1` lifts it above
 * the form. A bad example is struck through only once it has text, and the test for that needs a
 * placeholder on the input. The 24px swatch of a ramp has to stay below the 38px swatch of a row,
 * as both selectors weigh the same.
 */
const FORM_STYLES = `
.pvs-st-site { display: flex; align-items: flex-end; gap: 8px; }
.pvs-st-site > .pvs-fld { flex: 1; }
.pvs-st-cols, .pvs-st-themegrid { display: grid; align-items: start; gap: 16px; }
.pvs-st-cols { grid-template-columns: minmax(0, 5fr) minmax(0, 3fr); }
.pvs-st-themegrid { grid-template-columns: 380px minmax(0, 1fr); }
.pvs-st-preview { position: sticky; top: 20px; }
.pvs-st-preview > .pvs-card-frame { border-radius: var(--pv-radius-12); box-shadow: var(--pv-shadow-raised); }

.pvs-st-rule { display: grid; grid-template-columns: minmax(0, 1fr) auto auto; align-items: start; gap: 8px; padding: 10px 0; border-top: 1px solid var(--pv-border); }
.pvs-st-rule:last-child { padding-bottom: 0; }
.pvs-st-rule.is-off { opacity: 0.5; }
.pvs-st-rule > .pvs-hm-switch { margin-top: 4px; }
.pvs-st-rule-texts { margin-left: -8px; font-size: var(--pv-text-base); }
.pvs-st-example { display: flex; align-items: center; padding-left: 8px; font-size: var(--pv-text-sm); }
.pvs-st-example > input { height: 24px; color: var(--body); font-weight: var(--pv-weight-regular); }
.pvs-st-example.is-good { color: var(--pv-green-600); }
.pvs-st-example.is-bad { color: var(--pv-red-500); }
.pvs-st-example.is-bad > input:not(:placeholder-shown) { color: var(--muted); text-decoration: line-through; }
.pvs-st-titles > div { display: flex; align-items: center; gap: 8px; padding: 6px 0; border-top: 1px solid var(--pv-border); font-size: var(--pv-text-base); }
.pvs-st-titles > div > span { flex: 1; min-width: 0; overflow-wrap: anywhere; }

.pvs-st-row { display: flex; align-items: center; justify-content: space-between; gap: 16px; min-height: 38px; font-size: var(--pv-text-base); }
.pvs-st-row + .pvs-st-row { border-top: 1px solid var(--pv-border); }
.pvs-st-row .pvs-sw { width: 38px; height: 24px; border-radius: var(--pv-radius-6); }
.pvs-st-ramp { display: flex; align-items: center; padding: 5px 0; }
.pvs-st-ramp-colors { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 4px; margin-right: 6px; }
.pvs-st-ramp .pvs-sw { width: 24px; }
@media (max-width: 1000px) {
  .pvs-st-cols, .pvs-st-themegrid { grid-template-columns: minmax(0, 1fr); }
  .pvs-st-preview { position: static; order: -1; }
}
`;

/**
 * The drawer is `min(460px, 100vw - 20px)` wide: in a 400px window that gives 380px with 10px free
 * on both sides, and from 480px on it stays at 460px. Its layer is read from `Z_INDEX` once, when
 * the module loads. `is-leaving` fades it for 0.16s, so code that removes the element has to wait
 * that long for the fade to show. A deck in the map disappears with its heading when its grid is
 * `:empty`, which even a stray space inside the grid would prevent. A hovered box takes its label
 * from `data-kind`.
 */
const TEMPLATE_STYLES = `
.pvs-st-map, .pvs-st-map-deck { display: grid; grid-template-columns: minmax(0, 1fr); gap: 32px; }
.pvs-st-map-deck { gap: 12px; }
.pvs-st-map-deck:has(> .pvs-st-map-grid:empty) { display: none; }
.pvs-st-map-grid, .pvs-st-grid { display: grid; grid-template-columns: repeat(auto-fill, minmax(230px, 1fr)); gap: 22px 18px; }
.pvs-st-map-tile { min-width: 0; margin: 0; }
.pvs-st-map-art { position: relative; }
.pvs-st-map-boxes { position: absolute; inset: 1px; overflow: hidden; }
.pvs-st-map-box { position: absolute; border: 1.5px solid var(--primary); border-radius: 3px; background: var(--pv-blue-600-a5); }
.pvs-st-map-box:hover { z-index: 1; background: var(--pv-blue-600-a12); }
.pvs-st-map-box:hover::after {
  content: attr(data-kind);
  position: absolute;
  top: 0;
  left: 0;
  padding: 0 5px;
  border-radius: 0 0 3px;
  background: var(--primary);
  color: var(--surface);
  font-size: var(--pv-text-xs);
  white-space: nowrap;
}
.pvs-st-map-cap { display: flex; align-items: center; gap: 8px; margin-top: 8px; padding: 0 2px; font-size: var(--pv-text-sm); }
.pvs-st-map-cap > b { color: var(--heading); font-weight: 600; }
.pvs-st-map-kind {
  flex: none;
  padding: 0 8px;
  border: 1px solid transparent;
  border-radius: var(--pv-radius-full);
  background: var(--tint);
  color: var(--primary-hover);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  line-height: 18px;
}
.pvs-st-map-kind.is-low { border: 1px dashed var(--faint); background: none; color: var(--muted); }
.pvs-st-map-tpl, .pvs-st-tpl-name, .pvs-st-tpl-meta, .pvs-st-strip-item > b { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pvs-st-map-tpl, .pvs-st-tpl-meta { color: var(--muted); }

.pvs-st-tpl {
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  align-content: start;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: none;
  font-size: var(--pv-text-sm);
  text-align: left;
  animation: pvs-grid-in 0.35s var(--ease) calc(var(--i) * 30ms) backwards;
}
.pvs-st-tpl > span { padding: 0 2px; }
.pvs-st-tpl:hover > .pvs-card-frame { border-color: var(--border-strong); box-shadow: var(--pv-shadow-raised); translate: 0 -2px; }
.pvs-st-tpl-name { margin-top: 8px; color: var(--heading); font-size: var(--pv-text-md); font-weight: var(--pv-weight-medium); }
.pvs-st-tpl-usage { display: -webkit-box; margin-top: 4px; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }

.pvs-st-drawer {
  position: fixed;
  inset: 10px 10px 10px auto;
  z-index: ${Z_INDEX.panel};
  display: grid;
  grid-template: auto minmax(0, 1fr) auto / minmax(0, 1fr);
  width: min(460px, 100vw - 20px);
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-12);
  background: var(--surface);
  box-shadow: var(--pv-shadow-floating);
  animation: pvs-st-drawer-in 0.22s var(--ease);
}
.pvs-st-drawer.is-leaving { opacity: 0; translate: 24px; transition: opacity 0.16s, translate 0.16s; }
@keyframes pvs-st-drawer-in { from { opacity: 0; translate: 24px; } }
.pvs-st-drawer-head, .pvs-st-drawer-foot, .pvs-st-deckhead { display: flex; align-items: center; gap: 8px; }
.pvs-st-drawer-head { padding: 14px 14px 10px 12px; }
.pvs-st-drawer-foot { justify-content: space-between; padding: 14px 20px; border-top: 1px solid var(--border); }
.pvs-st-drawer-body { display: grid; grid-auto-rows: max-content; gap: 14px; padding: 2px 20px 20px; overflow-y: auto; }
.pvs-st-drawer-body > textarea { field-sizing: content; height: auto; min-height: 56px; padding: 8px 10px; resize: none; }
.pvs-st-name { height: 34px; font-size: var(--pv-text-lg); font-weight: 600; }
.pvs-st-refs { display: grid; grid-template-columns: 1fr 1fr; gap: 10px; }

.pvs-st-deckcard { gap: 8px; }
.pvs-st-deckhead { margin: -6px 0 0 -8px; }
.pvs-st-strip { display: grid; grid-template-columns: repeat(auto-fill, minmax(160px, 1fr)); gap: 12px 14px; margin-top: 10px; }
.pvs-st-strip-item { display: grid; grid-template-columns: minmax(0, 1fr); align-content: start; gap: 4px; }
.pvs-st-strip-item > b { margin: 2px 2px 0; color: var(--heading); font-size: var(--pv-text-sm); font-weight: 600; }
.pvs-st .pvs-st-purpose { height: 28px; padding: 0 8px; font-size: var(--pv-text-sm); text-overflow: ellipsis; }
.pvs-st-steptools { display: flex; }
.pvs-st-steptools > :last-child { margin-left: auto; }
.pvs-st .pvs-st-missing { border: 1px dashed var(--border-strong); background: var(--pv-slate-50); box-shadow: none; }
.pvs-st .pvs-st-addstep {
  align-self: start;
  height: auto;
  aspect-ratio: 16 / 9;
  padding-left: 28px;
  border: 1px dashed var(--border-strong);
  color: var(--muted);
  text-align: center;
}
.pvs-st .pvs-st-addstep:enabled:is(:hover, :focus) { border-color: var(--primary); color: var(--primary); cursor: pointer; }
`;
