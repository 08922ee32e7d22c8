/*
 * Styles the editor's popups and the fixed overlay that holds them. The overlay covers the window
 * but lets the pointer through, so the page beneath stays usable, while each popup takes the
 * pointer back for itself. The stacking levels are written into the string when the module loads.
 */
import { Z_INDEX } from "../zIndex";

/**
 * The variants are no more specific than `.qd-popup` and must stay below it to override its size,
 * padding and overflow. The compact editor is 300px wide, or the window less 24px: 296px in a
 * window of 320px. While an ancestor has the pipette class, lifted popups fade out and let the
 * pointer through, except the colour picker's own.
 */
export const POPUP_STYLES = `
.qd-popup-overlay { position: fixed; inset: 0; z-index: ${Z_INDEX.top}; pointer-events: none; }
.qd-popup, .qd-popup * { box-sizing: border-box; }
.qd-popup {
  position: absolute;
  display: flex;
  flex-direction: column;
  gap: 0.75rem;
  width: max-content;
  min-width: min(18rem, calc(100vw - 2rem));
  max-width: min(21rem, calc(100vw - 2rem));
  max-height: min(80vh, 520px);
  padding: 1rem;
  overflow: auto;
  border: 1px solid var(--qd-border);
  border-radius: var(--qd-radius-popup);
  background: var(--qd-surface);
  box-shadow: var(--pv-shadow-floating);
  color: var(--qd-text);
  font: var(--pv-text-sm) / var(--pv-leading-body) var(--qd-font);
  letter-spacing: var(--pv-tracking-body);
  pointer-events: auto;
}
/* a horizontal scrollbar would narrow rows that fill the width exactly, and make them overflow */
.qd-popup--compact-editor {
  gap: 0;
  width: min(300px, calc(100vw - 24px));
  min-width: 0;
  max-width: none;
  max-height: min(72vh, 460px);
  padding: 0;
  overflow: hidden auto;
}
.qd-popup--colorpicker {
  width: min(18.9rem, calc(100vw - 2rem));
  min-width: 0;
  max-height: none;
  overflow: visible;
}
/* keeps its width bounds: a grid of swatches has no width of its own */
.qd-popup--bare {
  padding: 0;
  overflow: visible;
  border: 0;
  background: none;
  box-shadow: none;
}
.qd-popup-dock-bar {
  position: sticky;
  top: 0;
  z-index: ${Z_INDEX.raised};
  flex: none;
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 8px 8px 8px 16px;
  border-bottom: 1px solid var(--pv-border-subtle);
  background: var(--qd-surface);
}
.qd-popup-dock-title { font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }

/* while the system eyedropper is open, the colours beneath the popups can be picked */
.qd-popup--lifted { transition: opacity var(--qd-transition); }
.qd-colorpicker-pipette-active .qd-popup-overlay:not(.qd-popup-overlay--colorpicker) {
  background: transparent;
  pointer-events: none;
}
.qd-colorpicker-pipette-active .qd-popup--lifted:not(.qd-popup--colorpicker) { opacity: 0; pointer-events: none; }
`;
