import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

export function injectSheetPanelStyles() {
  injectStyle("pv-sheet-panel-styles", SHEET_PANEL_CSS);
}

const SHEET_PANEL_CSS = `
.pv-sheet-panel {
  position: fixed;
  z-index: ${Z_INDEX.floating};
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  border: 1px solid var(--pv-slate-200);
  border-radius: var(--pv-radius-12);
  background: var(--pv-white);
  box-shadow: var(--pv-shadow-lg-5);
  color: var(--pv-slate-900);
  font-family: var(--pv-font-sans);
}
.pv-sheet-panel__head {
  flex: none;
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 8px 8px 8px 14px;
  border-bottom: 1px solid var(--pv-slate-200);
  border-radius: var(--pv-radius-12) var(--pv-radius-12) 0 0;
  cursor: grab;
  user-select: none;
  touch-action: none;
}
.pv-sheet-panel--dragging .pv-sheet-panel__head { cursor: grabbing; }
.pv-sheet-panel__title { margin: 0; font-size: var(--pv-text-md); font-weight: 700; letter-spacing: -0.02em; }
.pv-sheet-panel__close {
  width: 26px;
  height: 26px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--pv-slate-500);
  font: 18px / 1 var(--pv-font-sans);
  cursor: pointer;
}
.pv-sheet-panel__close:hover { background: var(--pv-slate-100); color: var(--pv-slate-900); }
.pv-sheet-panel__grid {
  position: relative;
  flex: 1;
  min-height: 0;
  overflow: clip;
  border-radius: 0 0 var(--pv-radius-12) var(--pv-radius-12);
}

.pv-sheet-panel__handle { position: absolute; z-index: ${Z_INDEX.raised}; width: 20px; height: 20px; touch-action: none; }
.pv-sheet-panel__handle[data-h*="n"] { top: -6px; }
.pv-sheet-panel__handle[data-h*="s"] { bottom: -6px; }
.pv-sheet-panel__handle[data-h*="e"] { right: -6px; }
.pv-sheet-panel__handle[data-h*="w"] { left: -6px; }
.pv-sheet-panel__handle:is([data-h="n"], [data-h="s"]) { inset-inline: 14px; width: auto; height: 10px; cursor: ns-resize; }
.pv-sheet-panel__handle:is([data-h="e"], [data-h="w"]) { inset-block: 14px; width: 10px; height: auto; cursor: ew-resize; }
.pv-sheet-panel__handle:is([data-h="nw"], [data-h="se"]) { cursor: nwse-resize; }
.pv-sheet-panel__handle:is([data-h="ne"], [data-h="sw"]) { cursor: nesw-resize; }
`;
