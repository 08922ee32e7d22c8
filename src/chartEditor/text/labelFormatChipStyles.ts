import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

const CSS = `
.pv-label-format-chip {
  position: fixed;
  top: 0;
  left: 0;
  z-index: ${Z_INDEX.floating};
  display: none;
  flex-direction: column;
  gap: 8px;
  box-sizing: border-box;
  width: max-content;
  padding: 8px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-12);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  color: var(--pv-foreground);
  font-family: var(--pv-font-sans);
  font-size: var(--pv-text-sm);
}
.pv-label-format-chip.is-open { display: inline-flex; }
`;

export const injectLabelFormatChipStyles = () => injectStyle("plovinta-label-format-chip-styles", CSS);
