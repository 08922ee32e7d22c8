/**
 * Holds the stylesheet text for the chat's input box and the controls around it: a segmented
 * switch, the attached thumbnails, the send button and the provider menu. The textarea draws no
 * outline of its own, so the box around it shows the focus ring through :has. The field grows with
 * its text from 22px up to 120px. The stop button carries the send class too, and its rules have
 * the same specificity, so they must stay below the send rules to win. An unchecked menu item
 * hides its check with visibility, which keeps the space and stops labels from shifting when the
 * choice changes.
 */
export const COMPOSER_STYLES = `
.pv-chat-seg {
  display: flex;
  flex: none;
  align-self: flex-start;
  margin: 8px 12px;
  padding: 2px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface-muted);
}
.pv-chat-seg > button {
  height: 24px;
  padding: 0 11px;
  border-radius: inherit;
  color: var(--pv-text-secondary);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
}
.pv-chat-seg > button:hover { color: var(--pv-foreground); }
.pv-chat-seg > [aria-pressed="true"] { background: var(--pv-surface); box-shadow: var(--pv-control-thumb-shadow); color: var(--pv-foreground); }

.pv-chat-composer {
  display: flex;
  flex: none;
  flex-direction: column;
  gap: 8px;
  margin: 0 12px 12px;
  padding: 11px 8px 8px;
  border: 1px solid var(--pv-control-track);
  border-radius: 20px;
  background: var(--pv-surface);
  box-shadow: var(--pv-shadow-resting);
  transition: border-color var(--pv-duration-fast), box-shadow var(--pv-duration-fast);
}
.pv-chat-composer:has(.pv-chat-input:focus) { border-color: var(--pv-accent); box-shadow: 0 0 0 3px var(--pv-accent-subtle); }
.pv-chat .pv-chat-input {
  field-sizing: content;
  width: 100%;
  min-height: 22px;
  max-height: 120px;
  margin: 0;
  padding: 1px 6px;
  border: 0;
  outline: none;
  background: none;
  color: inherit;
  font: inherit;
  line-height: 20px;
  letter-spacing: inherit;
  resize: none;
}
.pv-chat-input::placeholder { color: var(--pv-muted-foreground); }
.pv-chat-composer-row { display: flex; align-items: center; gap: 4px; }
.pv-chat-input[inert], .pv-chat-send[inert] { opacity: var(--pv-disabled-opacity); }
.pv-chat-composer .pv-chat-send { background: var(--pv-button-primary); color: var(--pv-button-primary-foreground); }
.pv-chat-composer .pv-chat-send:enabled:is(:hover, :active) { background: var(--pv-button-primary-hover); color: var(--pv-button-primary-foreground); }
.pv-chat-composer .pv-chat-send--stop { background: var(--pv-foreground); }
.pv-chat-composer .pv-chat-send--stop:enabled:is(:hover, :active) { background: var(--pv-text-secondary); }

.pv-chat-attach { display: flex; gap: 10px; padding: 2px 6px 0; }
.pv-chat-attach-item { position: relative; width: 44px; height: 44px; animation: pv-chat-pop var(--pv-duration-fast); }
.pv-chat-attach-item > img { width: 100%; height: 100%; border-radius: var(--pv-radius); box-shadow: var(--pv-hairline-shadow); object-fit: cover; }
.pv-chat-attach-item > .pv-chat-attach-x {
  position: absolute;
  top: -6px;
  right: -6px;
  width: 18px;
  height: 18px;
  background: var(--pv-surface);
  box-shadow: var(--pv-control-thumb-shadow);
}
.pv-chat-attach-x > svg { width: 11px; height: 11px; }

.pv-chat-provider { display: flex; align-items: center; gap: 2px; min-width: 0; }
.pv-chat-sel { position: relative; min-width: 0; }
.pv-chat-sel > .pv-chat-provider-btn { display: flex; gap: 3px; max-width: 100%; padding: 0 6px; line-height: 20px; }
.pv-chat-provider-btn[aria-expanded="true"] { background: var(--pv-surface-muted); color: var(--pv-foreground); }
.pv-chat-sel-text { max-width: 130px; }
.pv-chat-chip-label { padding: 0 6px; color: var(--pv-text-secondary); font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }
.pv-chat-provider-note { padding-left: 4px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); line-height: 1.15; }
.pv-chat-menu {
  bottom: calc(100% + 6px);
  left: -9px;
  width: max-content;
  min-width: 160px;
  max-width: 300px;
  animation: pv-chat-pop var(--pv-duration-fast) var(--pv-ease-enter);
}
.pv-chat-menu-scroll { max-height: 280px; }
.pv-chat-menu-title { padding: 8px 10px 2px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); font-weight: var(--pv-weight-medium); }
.pv-chat-menu-item { display: flex; align-items: center; gap: 8px; width: 100%; height: 30px; padding: 0 10px; border-radius: 10px; }
.pv-chat-menu-item:hover { background: var(--pv-surface-muted); }
.pv-chat-menu .pv-chat-menu-item:focus-visible { outline-offset: -2px; }
.pv-chat-menu-icon { flex: none; width: 14px; color: var(--pv-text-secondary); }
.pv-chat-menu-note { flex: none; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); }
.pv-chat-menu-check { margin-left: auto; padding-left: 8px; color: var(--pv-accent); visibility: hidden; }
[aria-checked="true"] > .pv-chat-menu-check { visibility: visible; }
`;
