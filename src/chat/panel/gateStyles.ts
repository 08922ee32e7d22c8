/**
 * Holds the stylesheet text for the screens that stand before the chat: the centred gate, the
 * sign-in code, the setup cards with their commands, and the guide. The code's left padding has an
 * extra 0.18em to balance the letter spacing after its last character, which keeps it centred. In
 * a command, an invisible float 54px wide and one 18px line high shortens the first line: with the
 * 10px padding its text ends 64px from the edge, clear of the Copy button, which reaches 60px. One
 * click selects a whole command, and the grid's minmax(0, 1fr) stops long ones from widening the
 * cards.
 */
export const GATE_STYLES = `
.pv-chat-gate, .pv-chat-connect { display: flex; flex-direction: column; align-items: center; gap: 12px; text-align: center; }
.pv-chat-gate { flex: 1; justify-content: safe center; min-height: 0; padding: 24px 16px; }
.pv-chat-gate:focus, .pv-chat-setup:focus { outline: none; }
.pv-chat-gate > * { flex: none; }
.pv-chat-gate-mark { display: grid; place-items: center; width: 44px; height: 44px; border-radius: 50%; background: var(--pv-primary-tint); }
.pv-chat-gate-title { font-size: var(--pv-text-md); font-weight: var(--pv-weight-medium); }
.pv-chat-code {
  padding: 6px 14px 6px calc(14px + 0.18em);
  border-radius: var(--pv-radius-lg);
  background: var(--pv-surface-muted);
  font: var(--pv-weight-medium) var(--pv-text-3xl) / 1.4 var(--pv-font-mono);
  letter-spacing: 0.18em;
}
.pv-chat-ask-actions { display: flex; flex-wrap: wrap; gap: 8px; }
.pv-chat-btn { max-width: 100%; }
/* Beside the link that leads on, checking again is the lesser action. */
a.pv-chat-btn + .pv-chat-retry, a.pv-chat-btn + .pv-chat-retry:enabled:hover {
  border-color: var(--pv-border);
  background: var(--pv-surface);
  color: var(--pv-foreground);
}

.pv-chat-setup { flex: 0 1 auto; min-height: 0; margin: 0 12px 8px; }
.pv-chat-setup-cards { display: grid; grid-template-columns: minmax(0, 1fr); gap: 8px; width: 100%; margin: 4px 0; }
.pv-chat-setup-card {
  display: flex;
  flex-direction: column;
  gap: 10px;
  width: 100%;
  padding: 12px 14px 14px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-xl);
  background: var(--pv-surface);
  box-shadow: var(--pv-shadow-resting);
  text-align: left;
}
.pv-chat-setup-card > :last-child:is(.pv-chat-notice-text, .pv-chat-setup-head) { margin-bottom: -2px; }
.pv-chat-setup-card > .pv-chat-connect { align-items: flex-start; gap: 10px; text-align: left; }
.pv-chat-setup-card .pv-chat-gate-title { color: var(--pv-text-secondary); font: inherit; }
.pv-chat-setup-head { display: flex; align-items: center; justify-content: space-between; gap: 8px; }
.pv-chat-setup-name { font-weight: var(--pv-weight-medium); }
.pv-chat-setup-pill {
  flex: none;
  padding: 2px 8px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-warning-subtle);
  color: color-mix(in oklab, var(--pv-warning), var(--pv-foreground) 30%);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
}
.pv-chat-step { color: var(--pv-text-secondary); font-size: var(--pv-text-sm); }
.pv-chat-cmd { position: relative; margin-top: 4px; padding: 7px 10px; border-radius: 10px; background: var(--pv-surface-muted); }
.pv-chat-cmd > code {
  display: block;
  color: var(--pv-foreground);
  font: var(--pv-text-xs) / 18px var(--pv-font-mono);
  letter-spacing: 0;
  overflow-wrap: anywhere;
  user-select: all;
}
/* Only the first line gives way to Copy, so that a long address has the whole width. */
.pv-chat-cmd > code::before { content: ""; float: right; width: 54px; height: 18px; }
.pv-chat-cmd > .pv-chat-cmd-copy { position: absolute; top: 4px; right: 4px; width: 56px; height: 24px; padding: 0; border-radius: var(--pv-radius); }
.pv-chat-cmd > .pv-chat-cmd-copy:enabled:hover { background: var(--pv-surface); }
.pv-chat-notice-text { overflow-wrap: anywhere; white-space: pre-wrap; }
.pv-chat-lock { align-items: center; max-width: 300px; padding: 16px; text-align: center; }
.pv-chat-lock > .pv-chat-ask-actions { justify-content: center; }

.pv-chat-guide {
  max-width: 320px;
  margin-top: 8px;
  padding: 14px 16px;
  border-radius: var(--pv-radius-xl);
  background: var(--pv-surface-muted);
  font-size: var(--pv-text-sm);
  text-align: left;
}
.pv-chat-guide-lead { color: var(--pv-text-secondary); }
.pv-chat-guide-steps { display: grid; gap: 4px; margin-top: 10px; padding-left: 18px; }
`;
