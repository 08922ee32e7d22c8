import { injectEditorUiStyles } from "../ui/style/editorKit";
import { injectStyle } from "../ui/style/injectStyle";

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

.pv-data-linked-badge {
  position: absolute;
  left: 0;
  top: calc(100% + 12px);
  display: flex;
  align-items: center;
  gap: 5px;
  padding: 3px 9px 3px 7px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface-raised);
  color: var(--pv-muted-foreground);
  font: 500 var(--pv-text-xs) / 1.4 var(--pv-font-sans);
  white-space: nowrap;
  pointer-events: none;
}
.pv-data-linked-badge[hidden] { display: none; }
`;
