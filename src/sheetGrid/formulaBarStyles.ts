import { injectStyle } from "../ui/style/injectStyle";

export function injectFormulaBarStyles() {
  injectStyle("pv-sheetgrid-formulabar-styles", FORMULA_BAR_STYLES);
}

const FORMULA_BAR_STYLES = `
.pv-sheetgrid-formulabar {
  flex: none;
  box-sizing: border-box;
  display: flex;
  height: 28px;
  border-bottom: 1px solid var(--pv-border);
  background: var(--pv-background);
  font: var(--pv-text-sm) var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  transition: border-color var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-sheetgrid-formulabar:focus-within { border-bottom-color: var(--pv-foreground); }
.pv-sheetgrid-formulabar-address {
  flex: none;
  box-sizing: border-box;
  min-width: 56px;
  padding: 0 4px;
  align-content: center;
  border-right: 1px solid var(--pv-border);
  background: var(--pv-surface-muted);
  color: var(--pv-muted-foreground);
  font-weight: var(--pv-weight-medium);
  text-align: center;
}
.pv-sheetgrid-formulabar-input {
  flex: 1;
  min-width: 0;
  padding: 0 8px;
  border: 0;
  outline: none;
  background: transparent;
  color: var(--pv-foreground);
  font: inherit;
  letter-spacing: inherit;
}
.pv-sheetgrid-formulabar-input:disabled { color: var(--pv-text-muted); }
@media (prefers-reduced-motion: reduce) { .pv-sheetgrid-formulabar { transition: none; } }
`;
