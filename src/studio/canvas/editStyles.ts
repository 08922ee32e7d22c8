/*
 * Provides the CSS for the drawing preview, for fields in text editing and for the chart editor's
 * host, and injects it on request. The drawing tool calls for it before it builds a preview.
 */
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

/** Styles for drawing and editing on the slide; the rest of the canvas is in the Studio's own sheet. */
export function injectEditStyles() {
  injectStyle("pvs-edit-styles", EDIT_STYLES);
}

/**
 * `--inv` is 1 / zoom, set on the stage by the canvas view. Multiplying by it cancels the stage's
 * scaling: at zoom 2 a border of 1px becomes 0.5px and shows as 1px again. The size label is
 * scaled from its top centre for the same reason, so it stays centred below the box.
 */
const EDIT_STYLES = `
.pvs-field { touch-action: none; user-select: none; }
.pvs-field .is-editing { user-select: text; }

.pvs-draw-body { position: absolute; inset: 0; }
.pvs-draw-body > svg { display: block; width: 100%; height: 100%; overflow: visible; }
:is(.pvs-draw--rect, .pvs-draw--ellipse, .pvs-draw--line, .pvs-draw--chevron, .pvs-draw--shape) {
  border: 0;
  background: none;
}
.pvs-draw--text .pvs-draw-body { background: rgb(255 255 255 / 0.6); }
.pvs-draw--table .pvs-draw-body {
  display: grid;
  grid-template: repeat(3, 1fr) / repeat(4, 1fr);
  background: rgb(255 255 255 / 0.7);
}
.pvs-draw--table i { border: calc(1px * var(--inv, 1)) solid var(--border-strong); }
.pvs-draw--table i:nth-child(-n + 4) { background: var(--tint); }
.pvs-draw-size {
  position: absolute;
  left: 50%;
  top: calc(100% + 8px * var(--inv, 1));
  padding: 2px 7px;
  border-radius: 6px;
  background: var(--pv-slate-900);
  color: white;
  font: 500 11px/1.4 var(--pv-font-sans);
  font-variant-numeric: tabular-nums;
  white-space: nowrap;
  transform: translateX(-50%) scale(var(--inv, 1));
  transform-origin: 50% 0;
}

/* The frame and the toolbars of the chart editor are placed inside, in workspace pixels. */
.pvs-chartedit-host { position: absolute; left: 0; top: 0; width: 0; height: 0; z-index: ${Z_INDEX.editor}; }
.pvs-field.is-chart-editing .pvs-sel { visibility: hidden; }
.pvs-root.has-chart-editor .pvs-ctx { display: none; }

.pvs-root.has-chart-editor .pvs-toolbar { top: 64px; left: 50%; translate: -50%; }
`;
