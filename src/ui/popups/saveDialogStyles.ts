/*
 * Provides the style sheet for the contents of the save dialog: preview, fields, a row of choice
 * buttons, the side-by-side comparison and the toggles. It styles only what is inside; the
 * surrounding panel gets nothing from here. State comes from the markup, through `is-on` on a
 * choice button and `hidden` on the comparison box or a toggle.
 */
import { injectStyle } from "../style/injectStyle";

/** Fields, choices and the data comparison inside the dialog that saves a chart as a template. */
export function injectSaveDialogStyles(doc: Document = document) {
  // Nearly all colours, radii and font sizes are `--pv-` variables without a fallback, so they
  // must be defined on an ancestor of the dialog in the same document. Where one is missing, the
  // whole declaration that uses it is dropped, not just that value.
  injectStyle("plovinta-save-dialog-styles", SAVE_DIALOG_STYLES, doc);
}

/**
 * The arrow of a `select` is made of two 4px tiles, each half filled along its diagonal. Their
 * right edges lie 18px and 14px from the field's edge, so they touch and form one triangle
 * pointing down; changing the tile size means changing that distance of 4 too. The `background`
 * shorthand resets the field's colour, which is why the surface is repeated as the last layer. The
 * choice buttons' radius is 3px smaller than their frame's, for its 2px padding and 1px border.
 * The `[hidden]` rule is needed because `display: flex` would override the attribute.
 */
const SAVE_DIALOG_STYLES = `
.pv-save-preview {
  flex: none;
  box-sizing: border-box;
  height: 96px;
  padding: 8px 12px;
  overflow: hidden;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-muted);
}
.pv-save-preview img { display: block; width: 100%; height: 100%; object-fit: contain; }
.pv-save-field { display: flex; flex-direction: column; gap: 6px; }
.pv-save-field > span:first-child { color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); font-weight: var(--pv-weight-medium); }
.pv-save-input {
  width: 100%;
  height: 36px;
  padding: 0 12px;
  border: 1px solid var(--pv-input);
  border-radius: var(--pv-radius-control);
  outline: none;
  background: var(--pv-surface);
  color: var(--pv-foreground);
  font-size: var(--pv-text-sm);
  transition: border-color var(--pv-duration-fast) var(--pv-ease-standard);
}
/* The browser's own arrow would stand in the field's round end. */
select.pv-save-input {
  appearance: none;
  background:
    linear-gradient(45deg, transparent 50%, var(--pv-muted-foreground) 50%) right 18px center / 4px 4px no-repeat,
    linear-gradient(-45deg, transparent 50%, var(--pv-muted-foreground) 50%) right 14px center / 4px 4px no-repeat,
    var(--pv-surface);
}
.pv-save-input::placeholder { color: var(--pv-text-muted); }
.pv-save-input:hover, .pv-save-input:focus-visible { border-color: var(--pv-foreground); }
.pv-save-viss {
  display: flex;
  gap: 2px;
  padding: 2px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-muted);
}
.pv-save-viss button {
  flex: 1 1 0;
  height: 30px;
  border: 0;
  border-radius: calc(var(--pv-radius-control) - 3px);
  background: transparent;
  color: var(--pv-muted-foreground);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  cursor: pointer;
  transition: color var(--pv-duration-fast) var(--pv-ease-standard),
    background-color var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-save-viss button:hover { color: var(--pv-foreground); }
.pv-save-viss button.is-on { background: var(--pv-surface); box-shadow: var(--pv-hairline-shadow); color: var(--pv-foreground); }
.pv-save-viss button:focus { outline: none; }
.pv-save-viss button:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.pv-save-note { margin: 0; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); line-height: 1.45; }
.pv-save-scrub {
  display: flex;
  flex-direction: column;
  gap: 10px;
  padding: 12px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-muted);
}
.pv-save-scrub-head { display: flex; flex-direction: column; gap: 2px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); }
.pv-save-scrub-head b { color: var(--pv-foreground); font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }
.pv-save-cmp { display: grid; grid-template-columns: repeat(2, minmax(0, 1fr)); gap: 24px; }
.pv-save-cmp-title { margin-bottom: 4px; font-size: var(--pv-text-xs); font-weight: var(--pv-weight-medium); }
.pv-save-cmp-title--raw { color: var(--pv-danger); }
.pv-save-cmp-title--safe { color: var(--pv-success); }
.pv-save-tbl { width: 100%; border-collapse: collapse; font-size: var(--pv-text-xs); }
.pv-save-tbl td {
  max-width: 90px;
  padding: 4px 0;
  overflow: hidden;
  border-bottom: 1px solid var(--pv-border);
  text-overflow: ellipsis;
  white-space: nowrap;
}
.pv-save-tbl td:last-child { color: var(--pv-muted-foreground); font-variant-numeric: tabular-nums; text-align: right; }
.pv-save-toggle {
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 12px;
  color: var(--pv-muted-foreground);
  font-size: var(--pv-text-xs);
  cursor: pointer;
}
.pv-save-toggle b { display: block; color: var(--pv-foreground); font-weight: var(--pv-weight-medium); }
.pv-save-toggle input { flex: none; width: 15px; height: 15px; margin: 0; accent-color: var(--pv-control-on); }
.pv-save-toggle input:focus { outline: none; }
.pv-save-toggle input:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
:is(.pv-save-scrub, .pv-save-toggle)[hidden] { display: none; }
@media (prefers-reduced-motion: reduce) { .pv-save-input, .pv-save-viss button { transition: none; } }
`;
