/*
 * Holds the sizing and line-drawing rules for the Studio's icon spans and adds them to a given
 * document.
 */
import { injectStyle } from "../style/injectStyle";

export function injectStudioIconStyles(doc: Document = document) {
  injectStyle("pvs-icon-styles", STUDIO_ICON_STYLES, doc);
}

/**
 * The size classes must follow .pvs-ic: they have equal specificity, so the later width and height
 * win. The svg rule overrides fill and stroke attributes on the root.
 */
const STUDIO_ICON_STYLES = `
.pvs-ic { display: inline-grid; flex: none; place-items: center; width: var(--pv-icon-nav); height: var(--pv-icon-nav); }
.pvs-ic > svg {
  display: block;
  width: 100%;
  height: 100%;
  fill: none;
  stroke: currentColor;
  stroke-width: 2;
  stroke-linecap: round;
  stroke-linejoin: round;
}
.pvs-ic--12 { width: var(--pv-icon-inline); height: var(--pv-icon-inline); }
.pvs-ic--14 { width: var(--pv-icon-menu); height: var(--pv-icon-menu); }
.pvs-ic--16 { width: var(--pv-icon-toolbar); height: var(--pv-icon-toolbar); }
.pvs-ic--18 { width: var(--pv-icon-nav); height: var(--pv-icon-nav); }
.pvs-ic--22 { width: var(--pv-icon-dialog); height: var(--pv-icon-dialog); }
`;
