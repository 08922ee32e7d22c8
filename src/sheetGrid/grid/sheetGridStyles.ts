import { injectStyle } from "../../ui/style/injectStyle";
import { HEADER_HEIGHT, ROW_HEADER_WIDTH } from "./geometry";

export function injectSheetGridStyles() {
  injectStyle("pv-sheetgrid-styles", SHEET_GRID_STYLES);
}

const dashes = (angle: number) =>
  `repeating-linear-gradient(${angle}deg, currentColor 0 4px, transparent 4px 8px)`;

// The host clips with "clip", not "hidden": the browser would scroll the latter to show the editor's caret.
const SHEET_GRID_STYLES = `
.pv-sheetgrid {
  position: relative;
  isolation: isolate;
  overflow: clip;
  background: var(--pv-background);
  color: var(--pv-foreground);
  font: var(--pv-text-sm) var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  user-select: none;
  outline: none;
}
.pv-sheetgrid > *, .pv-sheetgrid-layer, .pv-sheetgrid-layer > * { position: absolute; box-sizing: border-box; }
.pv-sheetgrid > [hidden] { display: none; }
.pv-sheetgrid-layer { left: 0; top: 0; }
.pv-sheetgrid-pane { z-index: 1; overflow: clip; contain: strict; }
.pv-sheetgrid-scroll {
  z-index: 2;
  overflow: auto;
  overscroll-behavior: contain;
  outline: none;
  scrollbar-width: thin;
  scrollbar-color: var(--pv-border-strong) var(--pv-surface-muted);
}
.pv-sheetgrid-corner, .pv-sheetgrid-colheader, .pv-sheetgrid-rowheader {
  z-index: 3;
  overflow: clip;
  contain: strict;
  background: var(--pv-surface-muted);
}
.pv-sheetgrid-corner { left: 0; top: 0; width: ${ROW_HEADER_WIDTH}px; height: ${HEADER_HEIGHT}px; }
.pv-sheetgrid-corner, .pv-sheetgrid-cell, .pv-sheetgrid-header-cell {
  border: solid var(--pv-border);
  border-width: 0 1px 1px 0;
}
.pv-sheetgrid-cell, .pv-sheetgrid-header-cell { align-content: center; overflow: clip; white-space: nowrap; }

.pv-sheetgrid-cell { padding: 0 6px; background: var(--pv-background); text-overflow: ellipsis; }
.pv-sheetgrid-cell-multiline { white-space: pre; text-overflow: clip; line-height: 22px; }
.pv-sheetgrid-cell-diagonal {
  background-image: linear-gradient(to top right, transparent calc(50% - 0.75px), var(--pv-text-muted) 50%,
    transparent calc(50% + 0.75px));
}
.pv-sheetgrid-cell-diagonal::before, .pv-sheetgrid-cell-diagonal::after {
  position: absolute;
  font-size: var(--pv-text-2xs);
  line-height: 1;
}
.pv-sheetgrid-cell-diagonal::before { content: attr(data-diag-lower); left: 6px; bottom: 3px; }
.pv-sheetgrid-cell-diagonal::after { content: attr(data-diag-upper); right: 6px; top: 3px; }
.pv-sheetgrid-cell-selected {
  border-color: var(--pv-accent-subtle);
  background-color: var(--pv-accent-subtle) !important;
  color: var(--pv-foreground) !important;
}
/* The light line inside the outline shows it on a header in the accent colour. */
.pv-sheetgrid-cell-active {
  z-index: 2;
  outline: 2px solid var(--pv-accent);
  outline-offset: -2px;
  box-shadow: inset 3px 3px 0 var(--pv-background), inset -2px -2px 0 var(--pv-background);
}

.pv-sheetgrid-header-cell {
  color: var(--pv-muted-foreground);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  text-align: center;
}
.pv-sheetgrid-header-selected { background: var(--pv-accent-subtle); color: var(--pv-accent-strong); }
.pv-sheetgrid-header-active {
  background: color-mix(in oklab, var(--pv-accent) 20%, var(--pv-surface));
  color: var(--pv-accent-strong);
}
.pv-sheetgrid-freeze-edge-col { border-right: 2px solid var(--pv-border-strong); }
.pv-sheetgrid-freeze-edge-row { border-bottom: 2px solid var(--pv-border-strong); }
.pv-sheetgrid-col-resizer { z-index: 4; cursor: col-resize; }
.pv-sheetgrid-row-resizer { z-index: 4; cursor: row-resize; }

.pv-sheetgrid-editor {
  z-index: 5;
  margin: 0;
  padding: 0 6px;
  border: 2px solid var(--pv-accent);
  border-radius: 0;
  outline: none;
  background: var(--pv-background);
  color: var(--pv-foreground);
  font: inherit;
  letter-spacing: inherit;
  white-space: pre;
  overflow: hidden;
  resize: none;
  user-select: text;
}
.pv-sheetgrid-editor-away { opacity: 0; pointer-events: none; }

.pv-sheetgrid-pointref, .pv-sheetgrid-clipmark, .pv-sheetgrid-fillghost { z-index: 6; pointer-events: none; }
.pv-sheetgrid-pointref { border: 2px dashed var(--pv-accent); background: var(--pv-accent-subtle); }
.pv-sheetgrid-fillghost { border: 1px dashed var(--pv-accent); }
.pv-sheetgrid-clipmark {
  color: var(--pv-success);
  background-image: ${[90, 180, 90, 180].map(dashes).join(", ")};
  background-size: 8px 2px, 2px 8px;
  background-repeat: repeat-x, repeat-y;
  background-position: 0 0, 100% 0, 0 100%, 0 0;
  animation: pv-sheetgrid-march 0.5s linear infinite;
}
.pv-sheetgrid-clipmark-cut { color: var(--pv-danger); }
@keyframes pv-sheetgrid-march { to { background-position: 8px 0, 100% 8px, -8px 100%, 0 -8px; } }
@media (prefers-reduced-motion: reduce) { .pv-sheetgrid-clipmark { animation: none; } }
.pv-sheetgrid-fillhandle {
  z-index: 6;
  width: 7px;
  height: 7px;
  margin: -4px;
  border: 1px solid var(--pv-background);
  background: var(--pv-accent);
  cursor: crosshair;
}

.pv-ui-menu.pv-sheetgrid-menu {
  z-index: 10;
  min-width: 180px;
  padding: 4px;
  gap: 0;
  border-radius: var(--pv-radius-14);
  font-size: var(--pv-text-sm);
  user-select: none;
}
.pv-sheetgrid-menu .pv-ui-menu-item { height: auto; padding: 6px 10px; line-height: 1.2; cursor: default; }
.pv-sheetgrid-menu .pv-ui-menu-sep { margin: 4px 2px; }
`;
