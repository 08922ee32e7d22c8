/*
 * Holds the stylesheet of the modal dialog, from the scrim over the window to the head, body and
 * foot of the panel, and puts it into a given document. The stacking level is filled in from the
 * shared scale when the module loads.
 */
import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";

/**
 * Pass the document the dialog is built in, since styles don't cross into other windows or frames.
 */
export function injectDialogStyles(doc: Document = document) {
  injectStyle("pv-ui-dialog-styles", DIALOG_STYLES, doc);
}

/**
 * The panel is at most 88vh high, 880px in a window of 1000px. The body's `min-height: 0` lets it
 * shrink below its content and scroll, while head and foot stay in view. The spacer takes the free
 * width of the foot and so pushes the actions to the right. Keyframes without a `to` end at the
 * element's own values. The reduced-motion block must stay last, because its rules win by order
 * alone.
 */
const DIALOG_STYLES = `
.pv-ui-dialog-scrim, .pv-ui-dialog-scrim * { box-sizing: border-box; font-family: var(--pv-font-sans); }
.pv-ui-dialog-scrim {
  position: fixed;
  inset: 0;
  z-index: ${Z_INDEX.top};
  display: grid;
  place-items: center;
  padding: 24px;
  background: var(--pv-overlay);
  backdrop-filter: blur(7px);
  animation: pv-ui-dialog-scrim-in var(--pv-duration-standard) var(--pv-ease-enter);
}
.pv-ui-dialog {
  display: flex;
  flex-direction: column;
  width: 440px;
  max-width: 95vw;
  max-height: 88vh;
  overflow: hidden;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-surface);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  color: var(--pv-foreground);
  letter-spacing: var(--pv-tracking-body);
  animation: pv-ui-dialog-fade-in var(--pv-duration-fast) var(--pv-ease-enter),
    pv-ui-dialog-rise-in var(--pv-duration-spring) var(--pv-ease-spring);
}
.pv-ui-dialog:focus { outline: none; }
@keyframes pv-ui-dialog-scrim-in { from { background-color: transparent; backdrop-filter: blur(0); } }
@keyframes pv-ui-dialog-fade-in { from { opacity: 0; } }
@keyframes pv-ui-dialog-rise-in { from { translate: 0 8px; scale: 0.96; } }

.pv-ui-dialog-head {
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 16px 18px 16px 24px;
  border-bottom: 1px solid var(--pv-border-subtle);
}
.pv-ui-dialog-title { flex: 1; margin: 0; font-size: var(--pv-text-lg); font-weight: var(--pv-weight-medium); }
.pv-ui-dialog-head .pv-ui-btn--icon {
  border: 1px solid var(--pv-border);
  background: color-mix(in oklab, var(--pv-surface-muted) 50%, transparent);
  color: var(--pv-text-secondary);
}
.pv-ui-dialog-head .pv-ui-btn--icon:hover { background: var(--pv-surface-muted); color: var(--pv-foreground); }
.pv-ui-dialog-body {
  flex: 1;
  min-height: 0;
  display: flex;
  flex-direction: column;
  gap: 14px;
  padding: 18px 24px 20px;
  overflow-y: auto;
  font-size: var(--pv-text-sm);
  line-height: var(--pv-leading-body);
}
.pv-ui-dialog-desc { margin: 0; color: var(--pv-text-secondary); font-weight: var(--pv-weight-regular); }
.pv-ui-dialog-foot {
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 14px 18px;
  border-top: 1px solid var(--pv-border-subtle);
}
.pv-ui-dialog-spacer { flex: 1; }

@media (prefers-reduced-motion: reduce) {
  .pv-ui-dialog-scrim { animation-duration: var(--pv-duration-instant); animation-timing-function: var(--pv-ease-standard); }
  .pv-ui-dialog { animation: pv-ui-dialog-fade-in var(--pv-duration-instant) var(--pv-ease-standard); }
}
`;
