/** Text and number fields of every kind; focus shows in the border. */
export const FIELD = `
  box-sizing: border-box;
  min-width: 0;
  margin: 0;
  padding: 0 10px;
  border: 1px solid var(--pv-input);
  border-radius: var(--pv-radius-control);
  outline: none;
  background: var(--qd-panel-bg);
  color: var(--qd-text);
  font: var(--pv-weight-regular) var(--pv-text-sm) / 1.4 var(--qd-font);
  letter-spacing: var(--pv-tracking-body);
  transition: border-color var(--qd-transition);
`;

/**
 * The `[hidden]` rules are needed because `display: flex` would otherwise override the browser's
 * own hiding. The shared field look comes first in a rule, so what follows wins: a textarea gets
 * `8px 10px` padding, not `0 10px`. Focus and hover skip a textarea with `.error`, which keeps its
 * danger border. The compact variants put label and control side by side, except in block rows,
 * which stay stacked. There an input directly in its wrapper grows with its value from 48px to
 * 120px, while range inputs are fixed at 58px. Visually hidden text stays available to screen
 * readers.
 */
export const ROW_STYLES = `
.qd-editor, .qd-editor-section { display: flex; flex-direction: column; gap: 0.75rem; width: 100%; }
.qd-editor-row { display: flex; flex-direction: column; gap: 0.375rem; min-width: 0; }
.qd-editor-row[hidden], .qd-editor-override[hidden], .qd-editor-mixed[hidden] { display: none; }
.qd-editor-row > label { color: var(--qd-text-muted); font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }
.qd-editor-row--nolabel { gap: 0; }
.qd-editor-row--disabled { opacity: var(--pv-disabled-opacity); pointer-events: none; }
.qd-interactive { position: relative; }
.qd-editor-body { display: flex; flex-direction: column; gap: 0.5rem; min-width: 0; }
.qd-editor-row--dropdown > .qd-editor-body { gap: 0; }
.qd-visually-hidden {
  position: absolute;
  width: 1px;
  height: 1px;
  overflow: hidden;
  clip-path: inset(50%);
  white-space: nowrap;
}

.qd-editor-input--inline input:is([type="text"], [type="number"], :not([type])) { ${FIELD} width: 100%; height: 34px; }
.qd-editor-textarea textarea {
  ${FIELD}
  width: 100%;
  padding: 8px 10px;
  border-radius: var(--qd-radius-area);
  resize: vertical;
}
.qd-editor-textarea textarea.error { border-color: var(--pv-danger); }
.qd-editor-input--inline input::placeholder, .qd-editor-textarea textarea::placeholder { color: var(--pv-text-muted); }
.qd-editor-input--inline input:focus, .qd-editor-textarea textarea:not(.error):focus { border-color: var(--qd-text); }

.qd-editor-override {
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 8px;
  padding: 3px 4px 3px 10px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-warning-subtle);
  color: var(--pv-warning);
  font-size: var(--pv-text-xs);
}
.qd-editor-override button {
  padding: 3px 8px;
  border: 0;
  border-radius: var(--pv-radius-pill);
  background: color-mix(in oklab, var(--pv-warning) 14%, transparent);
  color: inherit;
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1.3 var(--qd-font);
  cursor: pointer;
  transition: background-color var(--qd-transition);
}
.qd-editor-override button:hover { background: color-mix(in oklab, var(--pv-warning) 24%, transparent); }
.qd-editor-override button:focus { outline: none; }
.qd-editor-override button:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.qd-editor-mixed { color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
.qd-editor-action { margin: 8px 12px; }
.qd-section-header {
  display: flex;
  align-items: center;
  gap: 10px;
  color: var(--qd-text-muted);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  white-space: nowrap;
}
.qd-section-header::before, .qd-section-header::after { content: ""; flex: 1; height: 1px; background: var(--qd-border); }
.qd-editor-array { display: flex; flex-direction: column; gap: 0.5rem; }
.qd-editor-array-item {
  padding: 0.75rem;
  border: 1px solid var(--qd-border);
  border-radius: var(--qd-radius-option);
  background: var(--qd-panel-bg);
}
.qd-empty-state {
  padding: 0.75rem;
  border: 1px dashed var(--pv-border-strong);
  border-radius: var(--qd-radius-option);
  background: var(--pv-surface-muted);
  color: var(--qd-text-muted);
  text-align: center;
}

.qd-editor-range { display: flex; align-items: center; gap: 6px; }
.qd-editor-input--inline .qd-editor-range input { width: 78px; appearance: textfield; }
.qd-editor-range input::-webkit-inner-spin-button, .qd-line-width-input::-webkit-inner-spin-button { display: none; }
.qd-editor-range-sep { color: var(--qd-text-muted); }
.qd-editor-slider { display: flex; align-items: center; gap: 8px; width: 168px; }
.qd-editor-slider input { flex: 1; min-width: 0; margin: 0; accent-color: var(--pv-control-on); }
.qd-editor-slider-value { min-width: 34px; text-align: right; font-variant-numeric: tabular-nums; }
.qd-editor-colortoggle { display: flex; align-items: center; gap: 8px; }
.qd-ct-swatch {
  width: 18px;
  height: 18px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-4);
  background: var(--swatch-color, #000);
  box-shadow: var(--qd-swatch-edge);
  cursor: pointer;
}
.qd-ct-swatch:focus { outline: none; }
.qd-ct-swatch:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.qd-numberformat2 { display: flex; flex-direction: column; gap: 6px; }
.qd-numberformat-preview { color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
.qd-line-row { display: flex; align-items: center; gap: 8px; }
.qd-editor-body .qd-line-width-input { ${FIELD} width: 52px; height: 34px; padding: 0 6px; text-align: center; }
.qd-line-width-input:focus { border-color: var(--qd-text); }
.pv-ui-seg-btn .qd-line-swatch { width: 26px; }
@media (hover: hover) and (pointer: fine) {
  .qd-editor-input--inline input:hover, .qd-editor-textarea textarea:not(.error):hover, .qd-line-width-input:hover {
    border-color: var(--qd-text);
  }
}

/* the compact editor is a dense list: label left, control right */
.qd-popup--compact-editor .qd-editor-section { gap: 0; padding: 6px 16px 10px; }
.qd-popup--compact-editor .qd-editor-row {
  flex-direction: row;
  align-items: center;
  justify-content: space-between;
  gap: 12px;
  min-height: 36px;
  padding: 4px 0;
}
.qd-popup--compact-editor .qd-editor-row + .qd-editor-row { border-top: 1px solid var(--pv-border-subtle); }
.qd-popup--compact-editor .qd-editor-row > label { white-space: nowrap; }
.qd-popup--compact-editor .qd-section-header { padding: 8px 0 4px; color: var(--qd-text); font-size: var(--pv-text-sm); }
.qd-popup--compact-editor .qd-editor-body { flex-direction: row; align-items: center; justify-content: flex-end; gap: 8px; }
.qd-popup--compact-editor .qd-editor-row--block { flex-direction: column; align-items: stretch; gap: 6px; padding: 8px 0; }
.qd-popup--compact-editor .qd-editor-row--block > .qd-editor-body {
  flex-direction: column;
  align-items: stretch;
  justify-content: flex-start;
}
.qd-popup--compact-editor .qd-editor-input--inline input:is([type="text"], [type="number"], :not([type])) { height: 30px; }
.qd-popup--compact-editor .qd-editor-row:not(.qd-editor-row--block) .qd-editor-input--inline > input {
  field-sizing: content;
  width: auto;
  min-width: 48px;
  max-width: 120px;
  text-align: right;
}
.qd-popup--compact-editor .qd-editor-row:not(.qd-editor-row--block) .qd-editor-range input { width: 58px; text-align: left; }
.qd-popup--compact-editor .qd-dropdown-display { min-width: 116px; min-height: 30px; padding-block: 2px; }
.qd-popup--compact-editor .qd-editor-row:not(.qd-editor-row--block) .qd-dropdown-display { max-width: 172px; }
`;
