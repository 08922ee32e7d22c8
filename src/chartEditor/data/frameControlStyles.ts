import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

export function injectFrameControlStyles() {
  injectStyle("pv-frame-control-styles", FRAME_CONTROL_STYLES);
}

const FRAME_CONTROL_STYLES = `
.qd-sheets-btn {
  position: absolute;
  top: calc(100% + 16px);
  right: 0;
  height: 32px;
  padding: 0 14px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-raised);
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1 var(--pv-font-sans);
  white-space: nowrap;
  cursor: pointer;
  pointer-events: auto;
}
.qd-sheets-btn:hover { background: var(--pv-surface-muted); }
.qd-sheets-btn:is(:hover, :focus-visible)::after {
  content: attr(data-label);
  position: absolute;
  bottom: calc(100% + 6px);
  left: 50%;
  padding: 5px 8px;
  border-radius: var(--pv-radius-6);
  background: var(--pv-foreground);
  color: var(--pv-background);
  font-size: var(--pv-text-xs);
  translate: -50%;
  pointer-events: none;
}

.qd-feedback-root {
  position: absolute;
  left: 0;
  bottom: 48px;
  z-index: ${Z_INDEX.tools};
  display: flex;
  flex-direction: column;
  align-items: flex-start;
  gap: 8px;
  font: var(--pv-text-base) / var(--pv-leading-body) var(--pv-font-sans);
  pointer-events: auto;
}
.qd-feedback-root button:disabled { opacity: 0.6; cursor: default; }
.qd-feedback-btn { position: relative; top: auto; }
.qd-feedback-panel {
  position: relative;
  box-sizing: border-box;
  display: flex;
  width: clamp(240px, 100vw - 40px, 360px);
  min-height: 150px;
  padding: 38px 68px 14px 16px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
}
.qd-feedback-panel[hidden], .qd-feedback-error:empty { display: none; }
.qd-feedback-textarea { flex: 1; padding: 0; border: 0; outline: none; background: none; font: inherit; resize: none; }
.qd-feedback-close, .qd-feedback-send {
  position: absolute;
  display: grid;
  place-items: center;
  padding: 0;
  border: 0;
  border-radius: 50%;
  cursor: pointer;
}
.qd-feedback-close {
  top: 8px;
  left: 8px;
  width: 26px;
  height: 26px;
  background: none;
  color: var(--pv-muted-foreground);
  font: 18px / 1 var(--pv-font-sans);
}
.qd-feedback-close:hover { background: var(--pv-surface-muted); }
.qd-feedback-send {
  right: 10px;
  bottom: 10px;
  width: 50px;
  height: 50px;
  background: var(--pv-primary);
  color: var(--pv-primary-foreground);
}
.qd-feedback-error {
  padding: 4px 10px;
  border-radius: var(--pv-radius-10);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-hairline-shadow);
  color: var(--pv-danger);
  font-size: var(--pv-text-sm);
}
`;
