/*
 * Supplies the look of the popovers and their rows, titles and dividers to a document. The panel
 * is fixed, matching the window coordinates that `openPopover` writes to `left` and `top`. Its
 * entrance animates only opacity, `translate` and `scale`, which don't change `offsetWidth` and
 * `offsetHeight`, so it can be measured while it is still moving in.
 */
import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

export function injectPopoverStyles(doc: Document = document) {
  injectStyle("pvs-popover-styles", POPOVER_STYLES, doc);
}

/**
 * Colours such as `--border` come from the surroundings if set there, otherwise from the `--pv-`
 * value. `min-width: 0` on the label lets it shrink below its text, without which a long label
 * would push the hint out instead of ending in an ellipsis.
 */
const POPOVER_STYLES = `
.pvs-popover {
  position: fixed;
  z-index: ${Z_INDEX.popover};
  max-height: calc(100vh - 24px);
  padding: 6px;
  overflow-y: auto;
  border: 1px solid var(--border, var(--pv-border));
  border-radius: var(--pv-radius-14);
  background: var(--surface, var(--pv-surface));
  box-shadow: var(--shadow-pop, var(--pv-shadow-floating));
  font-size: var(--pv-text-base);
  transform-origin: 0 0;
  animation: pvs-popin 0.16s var(--ease, ease-out);
}
.pvs-pop-item {
  display: flex;
  align-items: center;
  gap: 10px;
  width: 100%;
  min-height: 32px;
  padding: 5px 10px;
  border: 0;
  border-radius: var(--pv-radius-10);
  background: transparent;
  font-size: var(--pv-text-base);
  text-align: left;
}
.pvs-pop-item:is(:enabled:hover, :focus-visible) { background: var(--pv-slate-900-a5); outline: none; }
.pvs-pop-item.is-on { background: var(--pv-blue-50); color: var(--pv-blue-600); }
.pvs-pop-item.is-danger { color: var(--pv-danger); }
.pvs-pop-item:disabled { opacity: 0.4; }
.pvs-pop-item > .pvs-ic { color: var(--pv-slate-500); }
.pvs-pop-item:is(.is-on, .is-danger) > .pvs-ic { color: inherit; }
.pvs-pop-label { flex: 1; min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pvs-pop-hint { flex: none; color: var(--pv-slate-400); font-size: var(--pv-text-sm); }
.pvs-pop-title {
  padding: 8px 10px 6px;
  color: var(--pv-slate-400);
  font-size: var(--pv-text-2xs);
  font-weight: var(--pv-weight-medium);
  letter-spacing: 0.08em;
  text-transform: uppercase;
}
.pvs-pop-divider { height: 1px; margin: 6px 10px; background: var(--pv-slate-200); }
.pvs-pop-empty { padding: 10px; color: var(--pv-slate-500); }
.pvs-menu { min-width: 200px; max-width: 320px; }
@keyframes pvs-popin { from { opacity: 0; translate: 0 4px; scale: 0.97; } }
`;
