/*
 * Styles the template library's popover: its tabs, its grid of cards and the message shown in
 * place of the grid.
 */
import { injectStyle } from "../../ui/style/injectStyle";

/**
 * Called at each opening of the library, before its elements are built.
 */
export function injectTemplateStyles(): void {
  injectStyle("pvs-template-library-styles", TEMPLATE_STYLES);
}

/**
 * Colours such as `--ground` and `--muted` are roles set on `pvs-root`, so the popover has to sit
 * inside it. The three tab columns match the three entries of `LIBRARY_TABS`; a fourth tab would
 * wrap onto a second row. `minmax(0, 1fr)` lets a card become narrower than its name, which then
 * ends in an ellipsis. `pointer-events: none` on a busy card stops only the pointer; a key press
 * is caught by the check in `insert`.
 */
const TEMPLATE_STYLES = `
.pvs-popover.pvs-pop-templates { width: 392px; padding: 10px; }
.pvs-pop-templates .pvs-pop-title { padding: 2px 4px 8px; }
.pvs-tpl-tabs {
  display: grid;
  grid-template-columns: repeat(3, 1fr);
  gap: 2px;
  margin-bottom: 8px;
  padding: 2px;
  border-radius: var(--pv-radius-8);
  background: var(--ground);
}
.pvs-tpl-tab {
  height: 28px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-6);
  background: transparent;
  color: var(--muted);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
}
.pvs-tpl-tab:hover { color: var(--heading); }
.pvs-tpl-tab.is-active { background: var(--surface); color: var(--heading); box-shadow: var(--pv-control-thumb-shadow); }
.pvs-tpl-grid {
  display: grid;
  grid-template-columns: repeat(2, minmax(0, 1fr));
  gap: 10px;
  max-height: 340px;
  padding: 4px;
  overflow-y: auto;
}
.pvs-tpl-card { display: grid; gap: 6px; padding: 0; border: 0; border-radius: var(--pv-radius-6); background: none; text-align: left; }
.pvs-tpl-card.is-busy { opacity: 0.55; pointer-events: none; }
.pvs-tpl-thumb {
  position: relative;
  overflow: hidden;
  aspect-ratio: 16 / 9;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-6);
  background: var(--pv-slate-50);
  transition: border-color 0.15s var(--ease);
}
.pvs-tpl-card:hover .pvs-tpl-thumb { border-color: var(--primary); }
.pvs-tpl-thumb img { position: absolute; inset: 0; width: 100%; height: 100%; object-fit: contain; }
.pvs-tpl-name { overflow: hidden; color: var(--heading); font-size: var(--pv-text-sm); text-overflow: ellipsis; white-space: nowrap; }
.pvs-tpl-state { display: grid; place-content: center; justify-items: center; gap: 10px; min-height: 120px; color: var(--muted); }
`;
