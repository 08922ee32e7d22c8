import { injectEditorUiStyles } from "../ui/style/editorKit";
import { injectStyle } from "../ui/style/injectStyle";
import { Z_INDEX } from "../ui/style/zIndex";

/** Stays in the page for the next editor. */
export function injectInteractionStyles() {
  injectEditorUiStyles();
  injectStyle("qd-chart-interaction-styles", INTERACTION_STYLES);
  document.documentElement.classList.add("pv-drag-moves-chart");
}

const INTERACTION_STYLES = `
:root {
  --qd-accent: var(--pv-accent);
  --qd-ui-tip-bg: var(--pv-foreground);
}

[data-qd-chart-root] > .pv-frame-card { background: transparent; }
.pv-chart-scale { position: absolute; left: 0; top: 0; transform-origin: 0 0; }
.pv-drag-moves-chart .pv-d3-chart { cursor: move; }

.pv-rotate-readout {
  position: fixed;
  z-index: ${Z_INDEX.top};
  padding: 2px 6px;
  border-radius: var(--pv-radius-sm);
  background: var(--pv-foreground);
  color: var(--pv-background);
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1.4 var(--pv-font-sans);
  pointer-events: none;
}

.pv-data-linked-badge {
  position: absolute;
  left: 0;
  bottom: calc(100% + 12px);
  box-sizing: border-box;
  display: inline-flex;
  align-items: center;
  gap: 5px;
  height: 24px;
  padding: 0 10px 0 8px;
  border-radius: var(--pv-radius-pill);
  background: color-mix(in srgb, var(--pv-success) 12%, var(--pv-background));
  color: var(--pv-success);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1 var(--pv-font-sans);
  white-space: nowrap;
  pointer-events: none;
}
.pv-data-linked-badge[hidden] { display: none; }
`;
