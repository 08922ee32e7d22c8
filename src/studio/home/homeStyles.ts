/*
 * Assembles the CSS of the home screen from four text blocks and hands it over as one style sheet.
 * The frame block lays out a sidebar beside a scrolling main area, the shared block styles panels,
 * grids and small controls, and the settings block styles grouped rows and the account display.
 * State reaches the rules through classes and attributes on the elements, such as is-collapsed,
 * is-leaving, is-on and aria-expanded, so a renamed class must change here and in the code that
 * sets it. Colours, type sizes and most radii come from custom properties that must be defined
 * elsewhere on the page.
 */
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { HOME_PAGE_STYLES } from "./homePageStyles";

/** Also styles what the Library and Styles pages share with Home: panels, list heads, grids, cards and switches. */
export function injectHomeStyles(): void {
  // The order of the blocks is part of the cascade: where two selectors weigh the same, the rule
  // in the later block wins. Moving a block can therefore change the look without any rule having
  // changed. Three of the blocks are constants declared below this function. That works because
  // they are read when the function is called, but a call made while this module is still being
  // evaluated would throw.
  injectStyle("pvs-home-styles", [FRAME_STYLES, SHARED_STYLES, HOME_PAGE_STYLES, SETTINGS_STYLES].join("\n"));
}

/**
 * With is-opaque the root skips its fade and its children fade instead, so the background covers
 * what lies behind from the first frame. While is-leaving fades the root out, pointer-events is
 * off and clicks already reach what is underneath. Collapsing narrows the sidebar from 244px to
 * 68px; labels turn transparent but stay in the layout, and overflow clips them. The collapse
 * button is also revealed by keyboard focus, and the brand then gives way to it. On the main area,
 * min-width: 0 lets wide content shrink instead of pushing the row wider, and the stable gutter
 * keeps content from shifting when a scrollbar appears.
 */
const FRAME_STYLES = `
.pvs-hm {
  position: absolute;
  inset: 0;
  z-index: ${Z_INDEX.cover};
  display: flex;
  background: var(--ground);
  animation: pvs-fade 0.22s var(--ease);
}
.pvs-hm.is-opaque { animation: none; }
.pvs-hm.is-opaque > * { animation: pvs-fade 0.22s var(--ease); }
.pvs-hm.is-leaving { opacity: 0; pointer-events: none; transition: opacity 0.22s var(--ease); }

.pvs-hm-nav {
  display: flex;
  flex: none;
  flex-direction: column;
  gap: 2px;
  width: 244px;
  padding: 10px 14px 12px;
  overflow: hidden;
  transition: width 0.18s var(--ease);
  user-select: none;
}
.pvs-hm.is-collapsed .pvs-hm-nav { width: 68px; }
.pvs-hm-nav-top { position: relative; display: flex; flex: none; align-items: center; height: 54px; margin-bottom: 6px; }
.pvs-hm-brand {
  display: flex;
  align-items: center;
  gap: 8px;
  padding-left: 9px;
  color: var(--heading);
  font-size: var(--pv-text-lg);
  font-weight: 600;
  letter-spacing: -0.02em;
  transition: opacity 0.12s var(--ease);
}
.pvs-hm-collapse {
  position: absolute;
  right: 0;
  display: grid;
  place-items: center;
  width: 40px;
  height: 36px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--muted);
  transition: opacity 0.12s var(--ease), background-color 0.12s var(--ease);
}
/* Collapsed, the mark and the button share one place: the button shows while the pointer is in the sidebar. */
.pvs-hm.is-collapsed .pvs-hm-nav:not(:hover) .pvs-hm-collapse:not(:focus-visible),
.pvs-hm.is-collapsed .pvs-hm-nav:is(:hover, :has(.pvs-hm-collapse:focus-visible)) .pvs-hm-brand { opacity: 0; }
.pvs-hm-nav-item, .pvs-hm-account {
  display: flex;
  flex: none;
  align-items: center;
  gap: 10px;
  height: 36px;
  padding: 0 11px;
  overflow: hidden;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--pv-slate-600);
  font-weight: var(--pv-weight-medium);
  text-align: left;
  transition: background-color 0.12s var(--ease), color 0.12s var(--ease);
}
.pvs-hm-account { gap: 8px; height: 44px; margin-top: 6px; padding: 0 6px; font-size: var(--pv-text-base); }
:is(.pvs-hm-nav-item, .pvs-hm-account, .pvs-hm-collapse):hover { background: var(--pv-slate-900-a5); color: var(--heading); }
:is(.pvs-hm-nav-item, .pvs-hm-account).is-on {
  background: var(--surface);
  box-shadow: 0 0 0 1px var(--pv-slate-900-a6), var(--pv-shadow-resting);
  color: var(--heading);
}
.pvs-hm-label { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; transition: opacity 0.12s var(--ease); }
.pvs-hm.is-collapsed .pvs-hm-label { opacity: 0; }
.pvs-hm-spacer { flex: 1; }
.pvs-hm-avatar {
  display: grid;
  flex: none;
  place-items: center;
  width: 28px;
  height: 28px;
  border-radius: 50%;
  background: var(--pv-blue-100);
  color: var(--primary-hover);
  font-size: var(--pv-text-sm);
  font-weight: 600;
}

.pvs-hm-main {
  position: relative;
  flex: 1;
  min-width: 0;
  margin: 10px 10px 10px 0;
  overflow: hidden auto;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-12);
  background: var(--surface);
  box-shadow: var(--pv-shadow-resting);
  scrollbar-gutter: stable;
}
.pvs-hm-main::-webkit-scrollbar-track { margin: 12px 0; }
.pvs-hm-main.pvs-hm-page { background: var(--pv-slate-50); }
`;

/**
 * The :where() adds no weight, so the h1 rule counts as a bare element selector and one class is
 * enough to override it, as the list head does with its margin. In the grid a width of 1056px
 * gives four columns: 4 × 230 + 3 × 18 = 974 fits, a fifth would need 1222. auto-fill keeps empty
 * columns, so a lone card isn't stretched. The switch thumb starts 3px from the left and moves
 * 16px, which leaves 38 - 3 - 16 - 16 = 3px on the right. The media rule must follow the panel
 * rule, as both weigh the same.
 */
const SHARED_STYLES = `
.pvs-hm-panel { max-width: 640px; margin: 0 auto; padding: 56px 32px 80px; }
.pvs-hm-panel--wide { max-width: 1120px; }
:where(.pvs-hm-panel) h1 {
  margin: 0 0 28px;
  color: var(--heading);
  font-size: var(--pv-text-3xl);
  font-weight: 600;
  letter-spacing: var(--pv-tracking-display);
  line-height: 1.2;
}
.pvs-st-listhead { display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: 16px; margin-bottom: 24px; }
.pvs-st-listhead h1 { margin: 0; }
/* The page has its own heading, and the setup panel appears with it. */
.pvs-hm-agent .pv-rs { animation: none; }
.pvs-hm-agent .pv-rs-head { display: none; }

.pvs-hm-grid { display: grid; grid-template-columns: repeat(auto-fill, minmax(230px, 1fr)); align-content: start; gap: 22px 18px; }
.pvs-hm-grid > .is-settled { animation: none; }
.pvs-hm-none {
  grid-column: 1 / -1;
  padding: 40px 24px;
  border: 1px dashed var(--border-strong);
  border-radius: var(--pv-radius-10);
  color: var(--muted);
  font-size: var(--pv-text-base);
  text-align: center;
}
.pvs-hm-search {
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  width: 220px;
  height: 34px;
  padding: 0 12px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-full);
  background: var(--surface);
  color: var(--muted);
  cursor: text;
  transition: border-color 0.15s var(--ease), box-shadow 0.15s var(--ease);
}
.pvs-hm-search:hover { border-color: var(--border-strong); }
.pvs-hm-search:focus-within { border-color: var(--primary); box-shadow: 0 0 0 3px var(--pv-blue-600-a12); }
.pvs-hm-search input { flex: 1; min-width: 0; padding: 0; border: 0; outline: 0; background: none; color: var(--heading); font-size: var(--pv-text-base); }
.pvs-hm-search input::placeholder { color: var(--muted); }

.pvs-hm-deck-title, .pvs-hm-rename {
  height: 24px;
  margin-top: 8px;
  color: var(--heading);
  font-size: var(--pv-text-md);
  font-weight: var(--pv-weight-medium);
  line-height: 24px;
}
.pvs-hm-deck-title, .pvs-hm-deck-meta { padding: 0 2px; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pvs-hm-deck-meta { color: var(--muted); font-size: var(--pv-text-sm); }
.pvs-hm-more {
  position: absolute;
  top: 8px;
  right: 8px;
  display: grid;
  place-items: center;
  width: 28px;
  height: 28px;
  padding: 0;
  border: 1px solid var(--border);
  border-radius: 50%;
  background: var(--surface);
  box-shadow: var(--pv-shadow-resting);
  color: var(--body);
  opacity: 0;
  transition: opacity 0.12s var(--ease);
}
:is(:hover, :focus-visible) > .pvs-hm-more, .pvs-hm-more:is(:focus-visible, [aria-expanded="true"]) { opacity: 1; }
.pvs-hm-more:hover { border-color: var(--border-strong); color: var(--heading); }

.pvs-hm-switch {
  position: relative;
  flex: none;
  width: 38px;
  height: 22px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: var(--border-strong);
  transition: background-color 0.15s var(--ease);
}
.pvs-hm-switch::after {
  content: "";
  position: absolute;
  top: 3px;
  left: 3px;
  width: 16px;
  height: 16px;
  border-radius: 50%;
  background: var(--surface);
  box-shadow: var(--pv-control-thumb-shadow);
  transition: translate 0.15s var(--ease);
}
.pvs-hm-switch.is-on { background: var(--primary); }
.pvs-hm-switch.is-on::after { translate: 16px; }
@media (max-height: 700px) { .pvs-hm-panel { padding-top: 32px; } }
`;

/**
 * The narrower 736px column applies to panels inside .pvs-hm-page, so other wide panels keep their
 * full width. The dividing line hangs on a row that follows another row, which leaves the first
 * row of a card without one. A row label doesn't shrink, so the control beside it has to give way.
 * The profile avatar grows from 28px to 56px through a two-class selector, which beats the frame
 * rule whatever the order. The sync dot is faint by default; if is-active and is-offline are both
 * set, amber wins because its rule comes last.
 */
const SETTINGS_STYLES = `
.pvs-hm-page .pvs-hm-panel > * { max-width: 736px; margin-inline: auto; }
.pvs-hm-groups { display: grid; gap: 28px; }
.pvs-hm-group > h2 { margin: 0 0 10px 2px; color: var(--muted); font-size: var(--pv-text-base); font-weight: var(--pv-weight-medium); }
.pvs-hm-card { border: 1px solid var(--border); border-radius: var(--pv-radius-12); background: var(--surface); box-shadow: var(--pv-shadow-resting); }
.pvs-hm-row { display: flex; align-items: center; gap: 12px; min-height: 58px; margin: 0 16px; padding: 12px 0; }
.pvs-hm-row + .pvs-hm-row { border-top: 1px solid var(--pv-border); }
.pvs-hm-row-icon {
  display: grid;
  flex: none;
  place-items: center;
  width: 32px;
  height: 32px;
  border-radius: var(--pv-radius-8);
  background: var(--ground);
  color: var(--pv-slate-600);
}
.pvs-hm-row-label { flex: 1 0 auto; color: var(--heading); font-weight: var(--pv-weight-medium); }
.pvs-hm-row .pvs-chips { justify-content: flex-end; }
.pvs-hm-row .pvs-select { width: 200px; }
.pvs-hm-color {
  flex: none;
  width: 44px;
  height: 30px;
  padding: 3px;
  border: 1.5px solid var(--border);
  border-radius: var(--pv-radius-8);
  background: var(--surface);
  cursor: pointer;
}
.pvs-hm-color::-webkit-color-swatch-wrapper { padding: 0; }
.pvs-hm-color::-webkit-color-swatch { border: 0; border-radius: 6px; }

.pvs-hm-profile { display: flex; align-items: center; gap: 16px; padding: 20px 16px; }
.pvs-hm-profile .pvs-hm-avatar { width: 56px; height: 56px; font-size: var(--pv-text-2xl); }
.pvs-hm-email { color: var(--heading); font-size: var(--pv-text-lg); font-weight: var(--pv-weight-medium); overflow-wrap: anywhere; }
.pvs-hm-sync { display: inline-flex; align-items: center; gap: 8px; font-size: var(--pv-text-base); }
.pvs-hm-sync::before { content: ""; width: 8px; height: 8px; border-radius: 50%; background: var(--faint); }
.pvs-hm-sync.is-active::before { background: var(--pv-green-500); }
.pvs-hm-sync.is-offline::before { background: var(--pv-amber-500); }
`;
