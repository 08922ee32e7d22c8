/*
 * Supplies the stylesheet for the frame, its card, grips, handles, guides and the line of text
 * below. Rules select parts by class and by data attributes: `*=` lets a corner such as "nw" match
 * both the "n" and the "w" rule, while a side handle keeps the centred position on its other axis.
 * The grips lie outside the card, and the upper and lower ones reach 14px further at both ends to
 * cover the corners. The aspect guide turns about its left end, which `placeAspectGuide` counts on
 * when it sets the offset and angle.
 */
import { ROTATE_CURSOR } from "../../../ui/cursors";
import { injectStyle } from "../../../ui/style/injectStyle";
import { Z_INDEX } from "../../../ui/style/zIndex";

/**
 * Takes the document as a parameter, so the styles go to the one that the caller names. The sheet
 * is a constant declared further down, so this can be called only once the module has been
 * evaluated.
 */
export function injectFrameStyles(doc: Document) {
  // The class names in the sheet must match those given to the elements in `frameParts.ts`; a name
  // changed on one side alone leaves its element without position or size.
  injectStyle("pv-frame-styles", FRAME_STYLES, doc);
}

// The card's line is an outline, so that the card covers exactly the content area.
const FRAME_STYLES = `
.pv-frame {
  position: absolute;
  box-sizing: border-box;
  border: 1px solid transparent;
  outline: none;
  user-select: none;
  touch-action: none;
}
.pv-frame-card {
  position: absolute;
  inset: 0;
  outline: 1px solid var(--pv-accent);
  background: var(--ui-surface, var(--pv-background));
  cursor: move;
}
.pv-frame-card:has(> .pv-frame-grip:hover) { box-shadow: 0 0 0 2px var(--pv-accent); }
.pv-frame-content { position: absolute; inset: 0; overflow: clip; cursor: default; }

.pv-frame-grip { position: absolute; cursor: move; }
.pv-frame-grip:is([data-side="n"], [data-side="s"]) { left: -14px; right: -14px; height: 14px; }
.pv-frame-grip:is([data-side="e"], [data-side="w"]) { top: 0; bottom: 0; width: 14px; }
.pv-frame-grip[data-side="n"] { bottom: 100%; }
.pv-frame-grip[data-side="s"] { top: 100%; }
.pv-frame-grip[data-side="e"] { left: 100%; }
.pv-frame-grip[data-side="w"] { right: 100%; }
.pv-frame-card.has-grips-off > .pv-frame-grip { pointer-events: none; }

.pv-frame-handle {
  position: absolute;
  left: calc(50% - 4.5px);
  top: calc(50% - 4.5px);
  width: 9px;
  height: 9px;
  box-sizing: border-box;
  border: 1.5px solid var(--pv-accent);
  border-radius: var(--pv-radius-circle);
  background: var(--pv-background);
}
.pv-frame-handle::before { content: ""; position: absolute; inset: -4px; }
.pv-frame-handle[data-handle*="w"] { left: -5px; }
.pv-frame-handle[data-handle*="e"] { left: calc(100% - 4px); }
.pv-frame-handle[data-handle*="n"] { top: -5px; }
.pv-frame-handle[data-handle*="s"] { top: calc(100% - 4px); }

.pv-rotate-handle {
  position: absolute;
  left: calc(50% - 10px);
  top: -35px;
  width: 20px;
  height: 34px;
  color: var(--pv-accent);
  --cursor: ${ROTATE_CURSOR};
}
/* Only here, as each of these pictures takes time to load. */
:is(.pv-frame-handle, .pv-rotate-handle):is(:hover, :active) { cursor: var(--cursor); }
.pv-rotate-handle > svg { display: block; width: 20px; height: 34px; overflow: visible; pointer-events: none; }

.pv-aspect-guide {
  position: absolute;
  top: 0;
  height: 1px;
  background: var(--pv-c-ea4335);
  transform-origin: 0 50%;
  pointer-events: none;
}
.pv-drag-frame {
  position: absolute;
  box-sizing: border-box;
  border: 1.5px solid var(--pv-accent);
  pointer-events: none;
}
.pv-drag-frame--move { border-style: dashed; }

.pv-frame-meta { position: absolute; z-index: ${Z_INDEX.raised}; display: flex; align-items: center; gap: 6px; margin-top: 6px; }
.pv-frame-meta-text {
  color: var(--pv-muted-foreground);
  font-size: var(--pv-text-xs);
  line-height: 1.4;
  white-space: nowrap;
  pointer-events: none;
}
.pv-meta-resolution { text-decoration: underline dotted; text-underline-offset: 2px; cursor: pointer; pointer-events: auto; }
.pv-meta-resolution:hover { text-decoration-style: solid; }
`;
