/*
 * Holds the style rules for the Layout menu's tiles, group labels and column stepper, and passes
 * them to injectStyle under a fixed id. The class names have to match those that the gallery gives
 * its elements.
 */
import { injectStyle } from "../../ui/style/injectStyle";

/**
 * The menu's 248px fit a row of three tiles: 3 × 72 + 2 × 8 for gaps + 2 × 8 for padding. A tile
 * is as large as its thumbnail, so change both together. The `:is(:hover:enabled, *)` matches any
 * checked tile but adds specificity, so that the accent background wins over the hover rule.
 */
const STYLES = `
.pv-fbar-menu.pv-fbar-menu--agl { box-sizing: content-box; width: 248px; }
.pv-agl-gallery { display: flex; flex-direction: column; gap: 4px; padding: 2px 8px 6px; }
.pv-agl-label { padding-top: 4px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); }
.pv-agl-tiles { display: flex; gap: 8px; }
.pv-agl-tile, .pv-agl-step {
  display: grid;
  place-items: center;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-sm);
  background: transparent;
  color: inherit;
  cursor: pointer;
  transition: background-color var(--pv-duration-instant) var(--pv-ease-standard);
}
.pv-agl-tile { width: 72px; height: 48px; box-shadow: var(--pv-hairline-shadow-inset); }
.pv-agl-step { width: 24px; height: 24px; }
:is(.pv-agl-tile, .pv-agl-step):hover:enabled { background: var(--pv-surface-muted); }
.pv-agl-tile[aria-checked="true"]:is(:hover:enabled, *) {
  background: var(--pv-accent-subtle);
  box-shadow: inset 0 0 0 1.5px var(--pv-accent);
}
:is(.pv-agl-tile, .pv-agl-value):focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 1px; }
:is(.pv-agl-tile, .pv-agl-step):disabled { opacity: 0.4; cursor: default; }
.pv-agl-columns { display: flex; align-items: center; justify-content: space-between; height: 32px; padding: 0 4px 0 8px; }
.pv-agl-stepper { display: flex; align-items: center; gap: 2px; }
.pv-agl-value { min-width: 22px; border-radius: var(--pv-radius-4); font-variant-numeric: tabular-nums; text-align: center; }
`;

export function injectAgendaLayoutStyles(): void {
  injectStyle("pv-agenda-layout-menu-styles", STYLES);
}
