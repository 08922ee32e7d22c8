/*
 * Adds one style sheet for the floating bar, the session cluster, the bar's buttons and its menus.
 * The three template strings are built once when the module loads, so the timing, gap, layer
 * number and checkerboard put into them stay fixed after that. Colours, radii, fonts and easing
 * are custom properties, resolved where each rule applies. Classes such as is-placed, is-anim and
 * is-resizing are states that script sets on the elements, and the rules here only react to them.
 * The exported end time belongs with those classes, since it is derived from the same duration as
 * the transitions.
 */
import { checkerboard } from "../../ui/style/editorKit/swatches";
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { CLUSTER_GAP_PX } from "./placement";

/**
 * Moves, width changes and the fade-in of items share this duration, so they finish together. The
 * exported end time adds a margin of 40 ms, which makes 180 ms. Taking a class off before its
 * transition has ended would make the bar jump to its final place.
 */
const BAR_ANIMATION_MS = 140;
/** When the classes of an animation can be taken off. */
export const BAR_ANIMATION_END_MS = BAR_ANIMATION_MS + 40;
/**
 * Duration and easing in the order that both the transition and the animation shorthand accept, so
 * one string serves both.
 */
const TIMING = `${BAR_ANIMATION_MS}ms var(--pv-ease-standard)`;

/**
 * Runs for every bar that is created, with the same id and the same text each time.
 */
export function injectFloatingBarStyles(): void {
  injectStyle("pv-floating-bar-styles", BAR + ITEMS + MENUS);
}

/**
 * The layer lets the pointer through, and the bar and cluster take it back for themselves. Until
 * is-placed is set, the bar is transparent rather than undisplayed, so it has a size that can be
 * measured. The hidden rule needs its force because display: flex would otherwise beat the
 * attribute. Children never shrink, except the item row during a resize, which is clipped while
 * the width changes. The layer's z-index makes a stacking context, so the bar's 20 counts only
 * inside it. On a tight bar the pills stand at its left, and 50% less 11px centres their height of
 * 22px.
 */
const BAR = `
.pv-has-fbar .pv-rotate-handle, .pv-has-fbar .pv-label-rotate, .pv-has-fbar .pv-label-rotate-stem { display: none !important; }
.pv-fbar-layer { position: absolute; inset: 0; z-index: 13; font-family: var(--pv-font-sans); cursor: default; pointer-events: none; }
.pv-fbar-layer [hidden] { display: none !important; }
.pv-fbar, .pv-fcluster, .pv-fbar-items { display: flex; align-items: center; gap: 2px; white-space: nowrap; }
:is(.pv-fbar, .pv-fcluster, .pv-fbar-items) > * { flex: none; }
.pv-fbar, .pv-fcluster {
  position: absolute;
  box-sizing: border-box;
  width: max-content;
  padding: 5px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-10);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  pointer-events: auto;
}
.pv-fbar { z-index: 20; max-width: 1000px; transform-origin: bottom left; }
.pv-fbar:not(.is-placed) { opacity: 0; pointer-events: none; }
.pv-fbar.is-resizing { transition: width ${TIMING}; }
.pv-fbar.is-resizing .pv-fbar-items { flex: 0 1 auto; min-width: 0; overflow: clip; }
.pv-fbar.is-anim { transition: left ${TIMING}, top ${TIMING}; }
.pv-fbar.is-tb-dragging { border-color: var(--pv-border-strong); cursor: grabbing; }
.pv-fbar-items.is-entering > * { animation: pv-fbar-enter ${TIMING}; }
@keyframes pv-fbar-enter { from { opacity: 0; } }
.pv-fcluster { top: calc(100% + ${CLUSTER_GAP_PX}px); right: 0; }

.pv-fbar-pills { position: absolute; bottom: calc(100% + 5px); left: -1px; display: flex; gap: 4px; width: max-content; }
.pv-fbar.is-tight .pv-fbar-pills { bottom: calc(50% - 11px); left: auto; right: calc(100% + 8px); }
.pv-fbar.is-tight .pv-fbar-pill { max-width: 130px; }
.pv-fbar-pill, .pv-fbar-guide {
  display: flex;
  align-items: center;
  gap: 6px;
  box-sizing: border-box;
  height: 22px;
  padding: 0 9px;
  border-radius: var(--pv-radius-pill);
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1.3 var(--pv-font-sans);
}
.pv-fbar-pill {
  min-width: 0;
  max-width: 320px;
  border: 1px solid var(--pv-border);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-resting);
  color: var(--pv-text-secondary);
}
.pv-fbar-pill-text { overflow: hidden; text-overflow: ellipsis; }
.pv-fbar-pill-dot {
  flex: none;
  width: 8px;
  height: 8px;
  border-radius: 50%;
  background: var(--dot, var(--pv-text-muted));
  box-shadow: var(--qd-swatch-edge);
}
.pv-fbar-guide { flex: none; border: 0; background: var(--pv-button-primary); color: var(--pv-button-primary-foreground); cursor: pointer; }
.pv-fbar-guide:is(:hover, :focus-visible) { background: var(--pv-button-primary-hover); }
.pv-fbar-guide .pv-icon { --icon-size: var(--pv-icon-inline); --pv-icon-accent: currentColor; --pv-icon-brand: currentColor; }
`;

/**
 * The halves of a split round only their outer corners, so they read as one button. The chip takes
 * its colour from --chip, which the item's update sets. The order of the chip rules matters:
 * is-transparent and is-ring weigh the same, so the later ring rule removes the checkerboard. A
 * transparent ring would be invisible, hence the dashed border for the two classes together.
 */
const ITEMS = `
.pv-fbar-layer .pv-chart-tip { z-index: ${Z_INDEX.menu}; }
.pv-fbar-layer .pv-chart-tip:not(.is-below) { top: auto; bottom: calc(100% + 8px); }
.pv-fbar-value { font-variant-numeric: tabular-nums; }
.pv-fbar-chev-i { flex: none; width: var(--pv-icon-chip); height: var(--pv-icon-chip); }
.pv-fbar-menubtn, .pv-fbar-swatch { padding-right: 6px; }
:is(.pv-fbar-menubtn, .pv-fbar-swatch) > .pv-fbar-chev-i { margin-left: -2px; opacity: 0.7; }
.pv-fbar-split { display: inline-flex; }
.pv-fbar-split > .pv-tb-btn:first-child { min-width: 28px; padding-right: 4px; border-radius: var(--pv-radius-sm) 0 0 var(--pv-radius-sm); }
.pv-fbar-split > .pv-fbar-chev { width: 16px; min-width: 0; padding: 0 2px 0 0; border-radius: 0 var(--pv-radius-sm) var(--pv-radius-sm) 0; }
.pv-fbar-btn--danger:is(:hover, :focus-visible, [data-force="hover"]) { background: var(--pv-danger-subtle); color: var(--pv-danger); }
.pv-fbar-chip {
  box-sizing: border-box;
  width: 16px;
  height: 16px;
  border-radius: var(--pv-radius-4);
  background: var(--chip, var(--pv-accent));
  box-shadow: var(--qd-swatch-edge);
}
.pv-fbar-chip.is-transparent { background: ${checkerboard(8)}; }
.pv-fbar-chip.is-ring { background: none; box-shadow: var(--qd-swatch-edge), inset 0 0 0 3px var(--chip, var(--pv-accent)); }
.pv-fbar-chip.is-ring.is-transparent { border: 1.5px dashed var(--pv-text-muted); box-shadow: none; }
`;

/**
 * Two classes on the menu rule let it outrank rules that name only the shared dropdown class. The
 * height limit is the smaller of the two values: a window 600px high gives 480px, and from 700px
 * on it stays at 560px. Ticks are hidden by visibility, so they keep their 12px and labels don't
 * shift when a choice changes. The label takes the free width, which pushes details and shortcuts
 * to the right edge.
 */
const MENUS = `
.pv-fbar-menu.qd-dropdown-menu {
  position: absolute;
  inset: auto;
  margin: 0;
  min-width: 176px;
  max-width: 300px;
  max-height: min(560px, 80vh);
  border-radius: var(--pv-radius-lg);
  white-space: nowrap;
  overscroll-behavior: contain;
  pointer-events: auto;
}
.pv-fbar-menu--swatch { width: 236px; white-space: normal; }
.pv-fbar-menu--swatch .qd-swatch-grid { padding: 3px; }
.pv-fbar-menu .qd-dropdown-option:not(.qd-swatch) { display: flex; align-items: center; gap: 8px; min-height: 30px; padding: 0 10px 0 8px; border-radius: var(--pv-radius); }
.pv-fbar-menu .qd-dropdown-option:disabled { opacity: 0.42; pointer-events: none; }
.pv-fbar-opt-check { flex: none; width: 12px; height: 12px; visibility: hidden; }
.qd-dropdown-option--selected > .pv-fbar-opt-check { visibility: visible; }
.pv-fbar-opt-label { flex: 1; overflow: hidden; text-overflow: ellipsis; }
.pv-fbar-opt-detail, .pv-fbar-opt-sk { margin-left: 12px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); font-variant-numeric: tabular-nums; }
.pv-fbar-menu-sep { flex: none; height: 1px; margin: 4px 6px; background: var(--pv-border); }
.pv-fbar-menu-head { flex: none; padding: 5px 8px 3px; overflow: hidden; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); text-overflow: ellipsis; }
.pv-fbar-affix { display: flex; gap: 8px; padding: 4px 5px 5px; }
.pv-fbar-affix-field { display: flex; flex-direction: column; gap: 4px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); }
.pv-fbar-affix-input {
  width: 72px;
  height: 28px;
  padding: 0 8px;
  border: 1px solid var(--pv-input);
  border-radius: var(--pv-radius-sm);
  outline: none;
  background: var(--pv-surface);
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1 var(--pv-font-sans);
  user-select: text;
}
.pv-fbar-affix-input::placeholder { color: var(--pv-text-muted); }
.pv-fbar-affix-input:focus { border-color: var(--pv-accent); }
`;
