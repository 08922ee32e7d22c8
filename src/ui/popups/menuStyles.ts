/*
 * Keeps the style sheet of the `.pv-ui-menu` menus as one string and hands it, with a fixed id, to
 * the style injector for a given document. A menu isn't rendered until it has `is-open`, so its
 * size reads as zero before that. By default it sits 8px above its positioned ancestor, and
 * `is-below` turns it to the other side. `--pv-tip-shift` then slides it sideways, which is how
 * `positionTip` keeps a panel in the window. The `--fixed` variant drops that shift and the bottom
 * offset and needs its coordinates from the caller.
 */
import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

/**
 * Pass the document the menu is shown in if it isn't the global one, since a style sheet applies
 * only to its own document. `MENU_STYLES` is a `const` further down, so a call while this module
 * is still loading would throw.
 */
export function injectMenuStyles(doc: Document = document) {
  // The order of the rules matters: `:disabled` follows `:hover` with equal weight, so a disabled
  // row doesn't light up, and the reduced-motion block must stay behind the rules it replaces.
  // `[hidden]` needs its own rule because `display: flex` would otherwise show the row.
  injectStyle("pv-ui-menu-styles", MENU_STYLES, doc);
}

// Shifts use "transform", entrances and exits "translate" and "scale", so that neither undoes the other.
const MENU_STYLES = `
.pv-ui-menu {
  position: absolute;
  left: 0;
  bottom: calc(100% + 8px);
  z-index: ${Z_INDEX.menu};
  box-sizing: border-box;
  display: none;
  flex-direction: column;
  gap: 1px;
  min-width: 156px;
  padding: 5px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  font-family: var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  white-space: nowrap;
  transform: translateX(var(--pv-tip-shift, 0px));
  transform-origin: left bottom;
}
.pv-ui-menu.is-below { top: calc(100% + 8px); bottom: auto; transform-origin: left top; }
.pv-ui-menu--fixed { position: fixed; bottom: auto; transform: none; transform-origin: left top; outline: none; }
.pv-ui-menu.is-open { display: flex; animation: pv-ui-pop-in var(--pv-duration-standard) var(--pv-ease-spring); }
@keyframes pv-ui-pop-in { from { opacity: 0; translate: 0 4px; scale: 0.97; } }

.pv-ui-menu-header {
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 12px;
  padding: 5px 8px 6px;
  color: var(--pv-foreground);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
}
.pv-ui-menu-sep { flex: none; height: 1px; margin: 4px -5px; background: var(--pv-border-subtle); }
.pv-ui-menu-item {
  flex: none;
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 30px;
  margin: 0;
  padding: 0 8px;
  border: 0;
  border-radius: var(--pv-radius-10);
  background: transparent;
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1 var(--pv-font-sans);
  letter-spacing: inherit;
  text-align: left;
  cursor: pointer;
  transition: background-color var(--pv-duration-fast) var(--pv-ease-standard),
    color var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-ui-menu-item[hidden] { display: none; }
.pv-ui-menu-item:hover, .pv-ui-menu-item:focus-visible { background: var(--pv-surface-muted); outline: none; }
.pv-ui-menu-item:disabled { background: transparent; opacity: 0.45; cursor: default; }
.pv-ui-menu-item[aria-checked="true"] { color: var(--pv-accent); }
.pv-ui-menu-label { flex: 1; }
.pv-ui-menu-item svg {
  flex: none;
  width: var(--pv-icon-menu);
  height: var(--pv-icon-menu);
  color: var(--pv-text-secondary);
}
.pv-ui-menu-item[aria-checked="true"] svg { color: inherit; }
.pv-ui-menu-item .pv-ui-check {
  fill: none;
  stroke: currentColor;
  stroke-width: 2;
  stroke-linecap: round;
  stroke-linejoin: round;
  opacity: 0;
}
.pv-ui-menu-item[aria-checked="true"] .pv-ui-check { opacity: 1; }
.pv-sk {
  display: inline-flex;
  padding: 1px 5px;
  border: 1px solid var(--pv-border-subtle);
  border-radius: var(--pv-radius-4);
  background: var(--pv-surface-muted);
  color: var(--pv-text-secondary);
  font-size: var(--pv-text-2xs);
  font-weight: var(--pv-weight-medium);
  line-height: 1.4;
}

@media (prefers-reduced-motion: reduce) {
  .pv-ui-menu.is-open { animation: pv-ui-fade-in var(--pv-duration-instant) linear; }
  .pv-ui-menu-item { transition: none; }
}
@keyframes pv-ui-fade-in { from { opacity: 0; } }
`;
