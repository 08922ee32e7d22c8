/*
 * Holds the style sheet of the icon panel as one string, put together once when the module loads.
 * The stacking level is the only value computed in script; it comes from the shared z-index table,
 * so the panel moves along with the popovers when that table changes. The look then follows state
 * that the markup carries: classes such as is-busy, is-skeleton, is-offline and on-light,
 * aria-pressed on tabs and style buttons, and inert on the strip. In the panel's column the tile
 * area or the message takes the free height, while search, tabs and strip keep theirs.
 */
import { Z_INDEX } from "../../ui/style/zIndex";

/**
 * One level below the popovers, so that a popover opened over the panel covers it. Tiles are
 * placed absolutely and add no height to .pv-ip-grid, so the code that places them must set the
 * grid's height as well as each tile's position and size. Tabs and strip cancel the panel's 12px
 * side padding by margin and add it again as padding: they reach the edges while their content
 * stays aligned. The on-light hover rule needs its longer selector to win over the plain hover
 * colour. A window 600px high gives a panel of 480px, being less than 560px.
 */
export const ICON_PANEL_STYLES = `
.pv-ip {
  position: fixed;
  z-index: ${Z_INDEX.popover - 1};
  display: flex;
  flex-direction: column;
  gap: 8px;
  width: 348px;
  height: min(560px, 100vh - 120px);
  padding: 12px 12px 10px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-14);
  background: var(--surface);
  box-shadow: var(--shadow-pop);
  font-size: var(--pv-text-sm);
  animation: pvs-popin 0.16s var(--ease);
}

.pv-ip-head { display: flex; align-items: center; gap: 8px; margin: -4px 0 0; cursor: grab; touch-action: none; user-select: none; }
.pv-ip-head.is-dragging { cursor: grabbing; }
.pv-ip-grip { color: var(--faint); }
.pv-ip-heading { flex: 1; min-width: 0; }
.pv-ip-title { color: var(--heading); font-size: var(--pv-text-md); font-weight: 600; line-height: 1.3; }
.pv-ip-status { color: var(--muted); font-size: var(--pv-text-xs); }
.pv-ip-status.is-busy::before {
  content: "";
  display: inline-block;
  width: 6px;
  height: 6px;
  margin-right: 6px;
  border-radius: 50%;
  background: var(--primary);
  vertical-align: 1px;
  animation: pv-ip-pulse 1.4s ease-in-out infinite;
}
@keyframes pv-ip-pulse { 50% { opacity: 0.25; } }

.pv-ip-search {
  flex: none;
  width: 100%;
  height: 34px;
  padding: 0 10px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-10);
  background: var(--surface);
}
.pv-ip-search:focus { border-color: var(--primary); outline: none; }

.pv-ip-tabs {
  display: flex;
  flex: none;
  gap: 2px;
  margin: 0 -12px;
  padding: 0 12px;
  overflow-x: auto;
  scrollbar-width: none;
  mask-image: linear-gradient(to right, transparent, #000 12px calc(100% - 28px), transparent);
}
.pv-ip-tabs > button {
  flex: none;
  height: 28px;
  padding: 0 10px;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: transparent;
  color: var(--muted);
  font-weight: var(--pv-weight-medium);
}
.pv-ip-tabs > button:hover { background: var(--pv-slate-900-a5); color: var(--body); }
.pv-ip-tabs > button[aria-pressed="true"] { background: var(--tint); color: var(--primary); }
.pv-ip-tabs > button:focus-visible { outline-offset: -2px; }

.pv-ip-message {
  display: flex;
  flex: 1;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 12px;
  color: var(--muted);
  text-align: center;
  overflow-wrap: anywhere;
}
.pv-ip-body { flex: 1; min-height: 120px; margin: 0 -8px 0 -2px; padding: 2px 8px 2px 2px; overflow-y: auto; }
.pv-ip-body:focus { outline: none; }
.pv-ip-grid { position: relative; }
.pv-ip-tile {
  position: absolute;
  display: grid;
  place-items: center;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-10);
  background: transparent;
  transition: background-color 0.12s var(--ease), scale 0.12s var(--ease);
}
.pv-ip-tile > svg { width: 28px; height: 28px; }
.pv-ip-body.on-light .pv-ip-tile { background: var(--pv-slate-500); }
.pv-ip-tile:enabled:hover { background: var(--pv-slate-900-a6); }
.pv-ip-body.on-light .pv-ip-tile:hover { background: var(--pv-slate-600); }
.pv-ip-tile:enabled:active { scale: 0.94; }
.pv-ip-tile:focus-visible { outline-offset: -2px; }
.pv-ip-tile.is-skeleton { background: var(--pv-slate-900-a5); animation: pv-ip-shimmer 1.2s ease-in-out infinite; }
@keyframes pv-ip-shimmer { 50% { opacity: 0.45; } }

.pv-ip-strip { display: flex; flex: none; gap: 8px; margin: 0 -12px; padding: 10px 12px 0; border-top: 1px solid var(--border); }
.pv-ip-strip.is-offline { color: var(--pv-warning); }
.pv-ip-strip[inert] { opacity: 0.45; }
.pv-ip-styles { display: flex; flex: none; padding: 2px; border-radius: var(--pv-radius-10); background: var(--pv-slate-900-a5); }
.pv-ip-styles > button {
  display: inline-flex;
  align-items: center;
  gap: 6px;
  height: 30px;
  padding: 0 9px;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--muted);
  font-weight: var(--pv-weight-medium);
}
.pv-ip-styles > button[aria-pressed="true"] { background: var(--surface); color: var(--heading); box-shadow: var(--pv-shadow-resting); }
.pv-ip-styles i { width: 11px; height: 11px; border: 1.5px solid currentColor; border-radius: 50%; }
.pv-ip-styles i.is-filled { background: currentColor; }
.pv-ip-strip kbd {
  min-width: 16px;
  padding: 0 4px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-4);
  background: var(--surface);
  color: var(--faint);
  font: inherit;
  font-size: var(--pv-text-2xs);
  line-height: 14px;
  text-align: center;
}
.pv-ip-strip .qd-dropdown-display { flex: 1; min-width: 0; }
`;
