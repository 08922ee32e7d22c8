import { injectEditorUiStyles } from "../../ui/style/editorKit";
import { FIELD } from "../../ui/style/editorKit/rows";
import { injectStyle } from "../../ui/style/injectStyle";

/** The bar, and the panels that open under it. */
export function injectFormatBarStyles(): void {
  injectEditorUiStyles();
  injectStyle("pvs-format-bar-styles", FORMAT_BAR_STYLES);
}

const FORMAT_BAR_STYLES = `
.pvs-fb { display: flex; flex-wrap: wrap; align-items: center; gap: 2px; width: max-content; padding: 5px; border-radius: var(--pv-radius-14); }
.pvs-fb[hidden] { display: none; }
.pvs-fb > .pv-ui-btn { height: 32px; border-radius: var(--pv-radius-10); }
.pvs-fb > .pv-ui-btn > svg:not(.pvs-fb-caret) { width: var(--pv-icon-toolbar); height: var(--pv-icon-toolbar); }
.pvs-fb > .pv-ui-btn:is([aria-pressed="true"], [aria-expanded="true"]) { background: var(--tint); }
.pvs-fb > .pv-ui-btn.is-danger:is(:hover, :focus-visible) { background: var(--pv-danger-subtle, var(--pv-surface-muted)); color: var(--pv-danger); }
.pvs-fb > .pv-ui-btn:focus-visible { outline-offset: -2px; }
.pvs-fb .pvs-fb-caret { width: 9px; height: 9px; color: var(--muted); }
.pvs-fb-number {
  min-width: 26px;
  color: var(--body);
  font-size: var(--pv-text-base);
  font-variant-numeric: tabular-nums;
  text-align: center;
}
.pvs-fb-sep { flex: none; width: 1px; height: 20px; margin: 0 3px; background: var(--border); }
.pvs-fb-dot { flex: none; width: 14px; height: 14px; margin: 0 2px; border-radius: 50%; box-shadow: inset 0 0 0 1px var(--pv-slate-900-a15); }
.pvs-fb-dot.is-none {
  background: linear-gradient(to top right, transparent 46%, var(--pv-danger) 46% 54%, transparent 54%) var(--surface);
}

.pvs-fb-pop > div { display: flex; flex-direction: column; gap: 8px; min-width: 232px; padding: 4px; }
.pvs-fb-pop .qd-swatch-grid-label { margin: 0 0 -4px; }
.pvs-fb-pop .qd-line-row { margin-top: 4px; }
.pvs-fb-pop .qd-line-width-input { ${FIELD} width: 56px; height: 34px; text-align: center; }
.pvs-fb-pop .pv-ui-seg { align-self: flex-start; }
.pvs-fb-pop .pv-ui-seg-btn { color: var(--muted); }
.pvs-fb-pop .pv-ui-seg-btn[aria-checked="true"] { color: var(--primary); }
.pvs-fb-pop .qd-line-swatch { --line-color: currentColor; width: 22px; }
.pvs-fb-mirrored { display: inline-flex; scale: -1 1; }
`;
