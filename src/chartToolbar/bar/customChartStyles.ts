/*
 * Adds the look of the custom chart's chip, its menu and its panel to the page. The popups also
 * carry `pv-legend-menu`, so these rules adjust the small menus' look and leave opening and
 * position to it.
 */
import { injectStyle } from "../../ui/style/injectStyle";

export function injectCustomChartStyles(): void {
  injectStyle("plovinta-custom-chart-styles", STYLES);
}

/**
 * `.pv-legend-menu.pv-custom-panel` names both classes so that its padding outweighs the general
 * menu's, whichever sheet comes first. The panel's width leaves 32 px of the window free: 468 px
 * in a window of 500 px, and 560 px from 592 px upwards. `.is-open > *` keeps the chip's hover
 * background while a popup is open, because the class sits on the wrapper around it.
 */
const STYLES = `
.pv-custom-wrap { margin: 0 4px 0 2px; }
.pv-tb-btn.pv-custom-chip { height: 28px; border: 1px solid var(--pv-border); background: var(--pv-surface-muted); }
.pv-tb-btn.pv-custom-chip:is(:hover, .is-open > *) { background: var(--pv-border); }
.pv-custom-chip .pv-icon { --icon-size: var(--pv-icon-menu); }
.pv-custom-label { max-width: 240px; overflow: hidden; line-height: 1.3; text-overflow: ellipsis; }
.has-error > .pv-custom-label::after {
  content: "";
  display: inline-block;
  width: 6px;
  height: 6px;
  margin: 0 0 1px 6px;
  border-radius: 50%;
  background: var(--pv-danger);
}
.pv-custom-menu { width: 280px; white-space: normal; }
.pv-custom-why { margin: 4px 10px 6px; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); line-height: var(--pv-leading-body); }
.pv-custom-menu .pv-legend-pos-item { height: 32px; }
.pv-custom-menu .is-fix { color: var(--pv-danger); }
.pv-legend-menu.pv-custom-panel {
  gap: 14px;
  width: min(560px, 100vw - 32px);
  max-height: 380px;
  padding: 14px 16px 16px;
  overflow-y: auto;
  color: var(--pv-foreground);
  font-size: var(--pv-text-sm);
  line-height: var(--pv-leading-body);
  white-space: normal;
}
.pv-custom-panel h4 { margin: 0 0 6px; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }
.pv-custom-panel ul { display: flex; flex-direction: column; gap: 5px; margin: 0; padding: 0; list-style: none; }
.pv-custom-panel li { display: flex; align-items: baseline; gap: 8px; }
.pv-custom-panel time { flex: none; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); }
.pv-custom-check::before { content: ""; flex: none; width: 8px; height: 8px; border-radius: 50%; background: var(--pv-success); }
.pv-custom-check.is-fail::before { background: var(--pv-danger); }
.pv-custom-panel pre {
  margin: 0;
  padding: 10px 12px;
  overflow-x: auto;
  border-radius: var(--pv-radius-sm);
  background: var(--pv-surface-muted);
  font: var(--pv-text-xs) / 1.5 var(--pv-font-mono);
  white-space: pre;
  user-select: text;
}
`;
