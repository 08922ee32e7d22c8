/*
 * Supplies the look of the theme panel and shifts the rest of the Studio aside while it is open.
 * All rules are one string that is injected under a fixed id. The `has-theme` class on the root
 * switches the shifting on and off, and two custom properties hold the widths, so that panel,
 * slide layer and toolbar follow the same numbers at each window size.
 */
import { injectStyle } from "../ui/style/injectStyle";
import { Z_INDEX } from "../ui/style/zIndex";

/**
 * Called at each opening, before the panel is added to the page. The reserved room must be kept in
 * step with the panel: 292 wide, 20 from the edge and a gap of 16 make 328; in narrow windows 260
 * + 20 + 16 make 296.
 */
export function injectThemePanelStyles(): void {
  injectStyle("pvs-theme-panel-styles", THEME_PANEL_STYLES);
}

// The slide makes room: the panel's width, its distance from the edge and a gap.
const THEME_PANEL_STYLES = `
.pvs-root { --theme-panel: 292px; --theme-room: 328px; }
@media (max-width: 1100px) { .pvs-root { --theme-panel: 260px; --theme-room: 296px; } }
.has-theme .pvs-main > .pvs-layer { right: var(--theme-room); }
.has-theme .pvs-toolbar { max-width: calc(100% - var(--theme-room) - 16px); }
/* With the chat open as well, all tools still fit into one line. */
@media (max-width: 1320px) {
  .has-theme .pvs-toolbar { gap: 0; }
  .has-theme .pvs-toolbar .pvs-sep { margin: 0 2px; }
}
.pvs-root.has-theme.has-chart-editor .pvs-toolbar { left: calc(50% - var(--theme-room) / 2); }

.pvs-themepanel {
  position: absolute;
  top: 72px;
  right: 20px;
  z-index: ${Z_INDEX.panel};
  display: flex;
  flex-direction: column;
  width: var(--theme-panel);
  max-height: calc(100% - 152px);
  border-radius: var(--pv-radius-14);
  background: var(--surface);
  transform-origin: 100% 0;
  animation: pvs-popin 0.18s var(--ease);
}
.pvs-themepanel > header { display: flex; align-items: center; gap: 6px; padding: 12px 10px 10px 16px; }
.pvs-themepanel h2 { flex: 1; margin: 0; color: var(--heading); font-size: var(--pv-text-md); font-weight: 600; }
.pvs-themepanel > header button {
  display: grid;
  place-items: center;
  height: 28px;
  padding: 0 8px;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--muted);
  font-size: var(--pv-text-sm);
}
.pvs-themepanel > header button:enabled:hover { background: var(--pv-slate-900-a6); color: var(--body); }
.pvs-themepanel-reset:disabled { opacity: 0.4; pointer-events: none; }
.pvs-themepanel-body { display: grid; gap: 16px; padding: 4px 16px 16px; overflow-y: auto; }

.pvs-swatches { display: flex; flex-wrap: wrap; gap: 8px; }
.pvs-swrow { display: flex; align-items: center; gap: 10px; }
.pvs-swrow > span { flex: 1; }
.pvs-swrow > code { color: var(--muted); font: inherit; font-size: var(--pv-text-sm); font-variant-numeric: tabular-nums; }
`;
