// The look of the editor's popups and of what they hold. The classes are set by the modules that build them.
import { injectStyle } from "../injectStyle";
import { COLOR_PICKER_STYLES } from "./colorPicker";
import { DROPDOWN_STYLES } from "./dropdowns";
import { POPUP_STYLES } from "./popups";
import { ROW_STYLES } from "./rows";
import { SWATCH_STYLES } from "./swatches";

export function injectEditorUiStyles(doc: Document = document) {
  injectStyle("qd-ui-styles", SHEET, doc);
}

// Corners follow from the panel radius, less the padding between a panel and what it holds.
const ALIASES = `
:root {
  --qd-surface: var(--pv-surface-raised);
  --qd-panel-bg: var(--pv-surface);
  --qd-border: var(--pv-border);
  --qd-text: var(--pv-foreground);
  --qd-text-muted: var(--pv-muted-foreground);
  --qd-radius: var(--pv-radius-panel);
  --qd-transition: var(--pv-duration-fast) var(--pv-ease-standard);
  --qd-font: var(--pv-font-sans);
  --qd-swatch-border: var(--pv-border-strong);
  --qd-swatch-edge: inset 0 0 0 1px color-mix(in oklab, var(--pv-foreground) 12%, transparent);
  --qd-dot-edge: 0 0 0 1px var(--pv-background);
  --qd-radius-popup: calc(var(--pv-radius-panel) - 6px);
  --qd-radius-option: calc(var(--pv-radius-panel) - 12px);
  --qd-radius-field: calc(var(--pv-radius-control) - 3px);
  --qd-radius-area: calc(var(--pv-radius-control) - 4px);
  --qd-radius-canvas: max(var(--pv-radius), calc(var(--pv-radius-panel) - 6px - 1rem));
}
`;

const REDUCED_MOTION = `
@media (prefers-reduced-motion: reduce) {
  :root { --qd-transition: 0s; }
  .qd-pattern-swatch--lg:hover, .qd-colorpicker__recent-swatch:hover { scale: none; }
  .qd-popup--lifted { transition-duration: var(--pv-duration-instant); }
}
`;

const SHEET = [
  ALIASES,
  POPUP_STYLES,
  ROW_STYLES,
  DROPDOWN_STYLES,
  SWATCH_STYLES,
  COLOR_PICKER_STYLES,
  REDUCED_MOTION,
].join("");
