/**
 * Holds the stylesheet text for the chat's log: messages, errors, thumbnails, tool steps, the
 * waiting dots and the empty state. Entries don't shrink, so a long log overflows instead of
 * squashing them, and an empty message is taken out so that it leaves no gap. A tool step takes
 * its icon's colour and spin from data-state: run, ok or err. After an answer, the dots have no
 * height and a margin of -8px, which cancels the 8px gap, so they add 0px; the translation then
 * draws them lower. A change to the gap therefore needs the same change to that margin.
 */
export const LOG_STYLES = `
.pv-chat-log {
  display: flex;
  flex: 1;
  flex-direction: column;
  align-items: flex-start;
  gap: 8px;
  min-height: 0;
  padding: 16px;
  contain: layout paint;
  user-select: text;
}
.pv-chat-log > * { flex: none; }
.pv-chat-msg { max-width: 88%; overflow-wrap: anywhere; }
.pv-chat-msg:empty { display: none; }
.pv-chat-msg--user {
  align-self: flex-end;
  margin-bottom: 4px;
  padding: 8px 13px;
  border-radius: 18px 18px 6px;
  background: var(--pv-primary-tint);
  white-space: pre-wrap;
}
.pv-chat-msg--user:not(:first-child) { margin-top: 10px; }
.pv-chat-msg--ai, .pv-chat-log > .pv-chat-notice { animation: pv-chat-pop var(--pv-duration-standard) var(--pv-ease-enter); }
/* A width that followed the text would have a long answer measured anew in every frame. */
.pv-chat-msg--ai:not(.pv-chat-error) { width: 88%; }
.pv-chat-msg--ai > * + * { margin-top: 8px; }
.pv-chat-msg--ai :is(ul, ol) { padding-left: 20px; }
.pv-chat-msg--ai li + li { margin-top: 3px; }
.pv-chat-msg--ai li::marker { color: var(--pv-muted-foreground); }
.pv-chat-msg--ai strong { font-weight: 600; }
.pv-chat-msg--ai code {
  padding: 1px 5px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-sm);
  background: var(--pv-surface-muted);
  font: var(--pv-text-sm) var(--pv-font-mono);
}
.pv-chat-error { padding: 8px 12px; border-radius: var(--pv-radius-lg); background: var(--pv-danger-subtle); color: var(--pv-danger); }
.pv-chat-guide-link { font-weight: var(--pv-weight-medium); }
.pv-chat-guide-link > svg { display: inline-block; margin-right: 4px; vertical-align: -2px; }
.pv-chat-thumbs { display: flex; flex-wrap: wrap; gap: 6px; margin: 4px 0; }
.pv-chat-thumbs > img { max-width: 96px; height: 64px; border-radius: var(--pv-radius); box-shadow: var(--pv-hairline-shadow); object-fit: cover; }

.pv-chat-tool { display: flex; align-items: center; gap: 7px; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); }
.pv-chat-tool + .pv-chat-tool { margin-top: -4px; }
.pv-chat-tool[data-state="run"] { color: var(--pv-foreground); }
.pv-chat-tool[data-state="run"] > .pv-chat-tool-icon { color: var(--pv-accent); animation: pv-chat-spin 0.8s linear infinite; }
.pv-chat-tool[data-state="ok"] > .pv-chat-tool-icon { color: var(--pv-success); }
.pv-chat-tool[data-state="err"] > .pv-chat-tool-icon { color: var(--pv-danger); }
.pv-chat-foot { margin-top: -2px; color: var(--pv-muted-foreground); font-size: var(--pv-text-xs); font-variant-numeric: tabular-nums; }

.pv-chat-dots { display: flex; align-items: center; gap: 4px; height: 20px; }
.pv-chat-dots > i { width: 5px; height: 5px; border-radius: 50%; background: var(--pv-text-secondary); animation: pv-chat-blink 1.1s infinite backwards; }
.pv-chat-dots > i:nth-child(2) { animation-delay: 0.18s; }
.pv-chat-dots > i:nth-child(3) { animation-delay: 0.36s; }
/* They come and go between bursts of text: there they take no room, so that the log doesn't jump. */
.pv-chat-msg--ai + .pv-chat-dots { height: 0; margin-top: -8px; translate: 0 9px; }

.pv-chat-empty { display: flex; flex-direction: column; align-items: center; gap: 12px; width: 100%; margin: auto 0; text-align: center; user-select: none; }
.pv-chat-quick { display: flex; flex-wrap: wrap; justify-content: center; gap: 8px; margin-top: 4px; }
.pv-chat-quick[inert] { opacity: var(--pv-disabled-opacity); }
`;
