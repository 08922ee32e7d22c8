import { Z_INDEX } from "../../ui/style/zIndex";

/** Review notes that stick to a slide. */
export const STICKER_STYLES = `
.pvs-sticker {
  position: absolute;
  z-index: ${Z_INDEX.note};
  width: 22px;
  height: 22px;
  transform: scale(var(--inv));
  transform-origin: 0 0;
  pointer-events: auto;
}
.pvs-sticker:is(.is-open, :hover) { z-index: ${Z_INDEX.note + 1}; }
.pvs-sticker-dot {
  width: 22px;
  height: 22px;
  padding: 0;
  border: 1px solid var(--sticker-line);
  border-radius: 50% 50% 50% var(--pv-radius-2);
  background: var(--sticker);
  color: var(--pv-amber-900);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  font-variant-numeric: tabular-nums;
  line-height: 1;
}
.pvs-sticker-dot.is-resolved { border-color: var(--border-strong); background: var(--border); color: var(--muted); }
.pvs-sticker-preview {
  position: absolute;
  top: 2px;
  left: 26px;
  max-width: 190px;
  height: 18px;
  padding: 0 6px;
  overflow: hidden;
  border-radius: var(--pv-radius-4);
  background: var(--sticker);
  color: var(--pv-amber-900);
  font-size: var(--pv-text-xs);
  line-height: 18px;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.pvs-sticker.is-preview-left .pvs-sticker-preview { right: 26px; left: auto; }
.pvs-sticker-preview.is-resolved { background: var(--border); color: var(--muted); text-decoration: line-through; }
.pvs-sticker-preview.is-excluded { opacity: 0.6; }
.pvs-sticker-note {
  position: absolute;
  top: var(--shift-y, 0px);
  left: 28px;
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  gap: 8px;
  width: 212px;
  padding: 10px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-10);
  background: var(--surface);
  box-shadow: var(--shadow-pop);
  font-size: var(--pv-text-sm);
  cursor: auto;
  user-select: text;
  animation: pvs-popin 0.16s var(--ease);
}
.pvs-sticker.is-flip-x .pvs-sticker-note { right: 28px; left: auto; }
.pvs-sticker.is-flip-y .pvs-sticker-note { top: auto; bottom: calc(-1 * var(--shift-y, 0px)); }
.pvs-sticker-who, .pvs-sticker-reply-who { color: var(--muted); font-size: var(--pv-text-xs); }
.pvs-sticker-who { display: flex; align-items: center; justify-content: space-between; gap: 4px; margin: -4px -4px -4px 0; }
.pvs-sticker-who > span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pvs-sticker-note.is-resolved { background: var(--pv-slate-50); }
.pvs-sticker-note.is-resolved .pvs-sticker-actions > :first-child { color: var(--pv-success); }
.pvs-sticker-actions { display: flex; gap: 2px; }
.pvs-sticker-actions button { width: 24px; height: 24px; }
.pvs-sticker-text {
  width: 100%;
  field-sizing: content;
  min-height: 3lh;
  max-height: min(10lh, 18vh);
  padding: 0;
  border: 0;
  background: transparent;
  color: var(--heading);
  line-height: 1.45;
  resize: none;
}
.pvs-sticker-text:focus, .pvs-sticker-replybox:focus { outline: none; }
.pvs-sticker-done { margin: 0; color: var(--muted); text-decoration: line-through; }
.pvs-sticker-done, .pvs-sticker-reply { overflow-wrap: anywhere; white-space: pre-wrap; }
.pvs-sticker-text::placeholder, .pvs-sticker-replybox::placeholder { color: var(--faint); }
.pvs-sticker-thread {
  display: grid;
  gap: 8px;
  max-height: 28vh;
  padding-top: 8px;
  overflow-y: auto;
  overscroll-behavior: contain;
  border-top: 1px solid var(--border);
}
.pvs-sticker-include { display: flex; align-items: center; gap: 6px; color: var(--muted); font-size: var(--pv-text-xs); cursor: pointer; }
.pvs-sticker-reply.is-ai { color: var(--primary-hover); }
.pvs-sticker-replybox {
  width: 100%;
  height: 28px;
  padding: 0 8px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-6);
  background: var(--surface);
}
.pvs-sticker-replybox:focus { border-color: var(--primary); }
`;
