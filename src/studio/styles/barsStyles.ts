import { Z_INDEX } from "../../ui/style/zIndex";

/** The chat column, the main area and the bars that float over it. */
export const BARS_STYLES = `
.pvs-app { position: absolute; inset: 0; display: flex; }

.pvs-chat {
  position: relative;
  z-index: ${Z_INDEX.chrome};
  flex: none;
  width: 380px;
  overflow: hidden;
  border-right: 1px solid var(--border);
  background: var(--surface);
  transition: width 0.24s var(--ease);
}
/* The column takes no room before something is mounted in it. */
.pvs-chat:has(> .pvs-chat-inner > .pvs-chat-slot:empty) { display: none; }
.pvs-chat.is-collapsed { width: 0; border-right-color: transparent; }
.pvs-chat-inner { position: relative; width: 380px; height: 100%; }
.pvs-chat.is-collapsed .pvs-chat-inner { visibility: hidden; transition: visibility 0s 0.24s; }
.pvs-chat-slot { height: 100%; }
.pvs-chat-slot .pv-chat-head, .pvs-chat-slot .pv-flowbar { padding-right: 44px; }
.pvs-chat-toggle { position: absolute; top: 10px; right: 10px; z-index: ${Z_INDEX.raised}; }
.pvs-chat.is-collapsed .pvs-chat-toggle { display: none; }

.pvs-main { position: relative; flex: 1; min-width: 0; overflow: hidden; }
.pvs-layer {
  position: absolute;
  inset: 0;
  opacity: 0;
  visibility: hidden;
  transition: opacity 0.2s var(--ease), visibility 0s 0.2s;
}
.pvs-layer.is-on { opacity: 1; visibility: visible; transition: opacity 0.2s var(--ease); }

.pvs-float {
  border: 1px solid var(--border);
  background: var(--pv-white-a96);
  backdrop-filter: blur(12px);
  box-shadow: var(--shadow-float);
}
.pvs-pill, .pvs-seg, .pvs-pager, .pvs-zoom {
  display: inline-flex;
  align-items: center;
  gap: 2px;
  height: 40px;
  padding: 0 5px;
  border-radius: var(--pv-radius-full);
}
.pvs-pill--tight { padding: 0 3px; }
button.pvs-pill { padding: 0 16px; gap: 8px; font-size: var(--pv-text-base); font-weight: var(--pv-weight-medium); }
.pvs-pill-btn, .pvs-deck-name, .pvs-style-switch, .pvs-seg button {
  height: 30px;
  padding: 0 8px;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: transparent;
  font-size: var(--pv-text-base);
}
.pvs-pill-btn {
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 6px;
  min-width: 30px;
  color: var(--body);
  white-space: nowrap;
  transition: background-color 0.12s var(--ease), color 0.12s var(--ease);
}
.pvs-pill-btn:disabled { color: var(--faint); }
.pvs-pill-btn:is(:enabled:hover, [aria-expanded="true"]) { background: var(--pv-slate-900-a6); color: var(--heading); }
.pvs-home-btn { width: 34px; padding: 0; }
.pvs-home-btn img { display: block; width: 20px; height: 20px; }

.pvs-top, .pvs-bottom {
  position: absolute;
  right: 20px;
  left: 20px;
  z-index: ${Z_INDEX.tools};
  display: flex;
  justify-content: space-between;
  gap: 12px;
  pointer-events: none;
}
.pvs-top { top: 18px; }
.pvs-bottom { bottom: 20px; align-items: flex-end; }
:is(.pvs-top, .pvs-bottom) > * { display: flex; align-items: center; gap: 12px; min-width: 0; }
:is(.pvs-top, .pvs-bottom) > * > * { pointer-events: auto; }
.pvs-top-left, .pvs-top-right, .pvs-bottom-left, .pvs-bottom-right { flex: 1 0 0; }
.pvs-top-mid, .pvs-bottom-mid { flex: none; }
.pvs-top-right, .pvs-bottom-right { justify-content: flex-end; }
.pvs-bottom-right { gap: 8px; }
/* The deck builder's buttons push the middle aside, and take the zoom's place where that isn't enough. */
.pvs-bottom { container-type: inline-size; }
.pvs-bottom > * { min-width: max-content; }
@container (max-width: 960px) {
  /* By a class: with :has(~ …) in any sheet, every element that is added to the page restyles others. */
  .pvs-zoom.is-crowded { display: none; }
}

.pvs-input {
  width: 100%;
  height: 34px;
  padding: 0 10px;
  border: 1.5px solid var(--border);
  border-radius: var(--pv-radius-8);
  background: var(--surface);
  color: var(--heading);
  font-size: var(--pv-text-base);
  transition: border-color 0.15s var(--ease);
}
.pvs-input::placeholder { color: var(--faint); }
.pvs-input:hover { border-color: var(--border-strong); }
.pvs-input:focus { outline: none; border-color: var(--primary); }
.pvs-deck-name {
  box-sizing: content-box;
  field-sizing: content;
  min-width: 9ch;
  max-width: 34ch;
  color: var(--heading);
  font-weight: var(--pv-weight-medium);
  text-overflow: ellipsis;
}
.pvs-deck-name:hover { background: var(--pv-slate-900-a6); }
.pvs-deck-name:focus { outline: none; background: var(--surface); box-shadow: inset 0 0 0 1.5px var(--primary); }
.pvs-style-switch {
  display: inline-flex;
  align-items: center;
  gap: 4px;
  color: var(--muted);
  font-size: var(--pv-text-sm);
  white-space: nowrap;
}
.pvs-style-switch:is(:hover, [aria-expanded="true"]) { background: var(--pv-slate-900-a6); color: var(--heading); }
.pvs-style-name { max-width: 160px; overflow: hidden; text-overflow: ellipsis; }
.pvs-deck-type .pvs-style-name { max-width: 140px; }
.pvs-version { font-variant-numeric: tabular-nums; }
button.pvs-more { justify-content: center; width: 40px; padding: 0; }
.pvs-root .pvs-export {
  flex: none;
  gap: 6px;
  height: 40px;
  padding: 0 14px 0 18px;
  border-radius: var(--pv-radius-full);
  font-size: var(--pv-text-base);
}
.pvs-extras { display: flex; align-items: center; gap: 8px; }
.pvs-extras:empty { display: none; }
.pvs-extras button { height: 32px; }
.pvs-root.has-empty-cta[data-layer="slide"] .pvs-build { display: none; }
.pvs-top.is-compact .pvs-extras { display: none; }
.pvs-top.is-narrow .pvs-version > :not(.pvs-ic) { display: none; }
.pvs-top.is-narrow .pvs-style-name { max-width: 80px; }
/* Last of all, the middle leaves the centre and the title gives way. */
.pvs-top.is-narrow .pvs-top-right { flex: none; }
.pvs-top.is-narrow .pvs-top-left > .pvs-pill { min-width: 0; }
.pvs-top.is-narrow .pvs-deck-name { min-width: 4ch; }
.pvs-home-btn, .pvs-style-switch { flex: none; }

.pvs-stepper-pill { gap: 6px; padding: 5px; }
.pvs-stepper { display: flex; align-items: center; }
.pvs-chev {
  --point: 9px;
  display: inline-flex;
  align-items: center;
  gap: 6px;
  height: 30px;
  margin-right: -8px;
  padding: 0 18px 0 20px;
  border: 0;
  background: var(--ground);
  color: var(--faint);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  white-space: nowrap;
  clip-path: polygon(0 0, calc(100% - var(--point)) 0, 100% 50%, calc(100% - var(--point)) 100%, 0 100%, var(--point) 50%);
}
.pvs-chev:first-child {
  padding-left: 14px;
  border-radius: 14px 0 0 14px;
  clip-path: polygon(0 0, calc(100% - var(--point)) 0, 100% 50%, calc(100% - var(--point)) 100%, 0 100%);
}
.pvs-chev.is-done { background: var(--border); color: var(--body); }
.pvs-chev.is-done:enabled:hover { background: var(--border-strong); }
.pvs-chev.is-current { background: var(--primary); color: var(--surface); }
.pvs-chev:focus-visible { outline-offset: -3px; }
.pvs-chev-check { display: inline-grid; }
.pvs-chev-check.is-hidden, .pvs-chev-num { display: none; }
.pvs-chev-badge {
  min-width: 15px;
  height: 15px;
  padding: 0 4px;
  border-radius: var(--pv-radius-full);
  background: var(--sticker);
  color: var(--pv-amber-900);
  font-size: var(--pv-text-2xs);
  line-height: 15px;
  text-align: center;
}
.pvs-stepper-close { display: grid; place-items: center; padding: 0; color: var(--muted); width: 26px; height: 26px; margin-left: 12px; border: 0; border-radius: 50%; background: transparent; }
.pvs-stepper-close:hover { background: var(--pv-slate-900-a6); }
.pvs-top.is-compact .pvs-chev { padding-right: 14px; }
.pvs-top.is-compact :is(.pvs-chev-label, .pvs-chev-check) { display: none; }
.pvs-top.is-compact .pvs-chev-num { display: inline; }

.pvs-toolbar {
  position: absolute;
  top: var(--y, 76px);
  left: var(--x, 0);
  z-index: ${Z_INDEX.tools - 1};
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 2px;
  width: max-content;
  max-width: calc(100% - 16px);
  padding: 4px;
  border-radius: var(--pv-radius-14);
  animation: pvs-drop 0.3s var(--ease);
}
.pvs-root:not([data-layer="slide"]) .pvs-toolbar { visibility: hidden; pointer-events: none; }
.pvs-toolbar.is-dragging { box-shadow: var(--shadow-pop); }
.pvs-tb-grip {
  display: grid;
  place-items: center;
  width: 20px;
  height: 32px;
  padding: 0;
  border: 0;
  background: transparent;
  color: var(--faint);
  cursor: grab;
}
.pvs-toolbar.is-dragging .pvs-tb-grip { cursor: grabbing; }
.pvs-tb-btn {
  position: relative;
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 2px;
  min-width: 32px;
  height: 32px;
  padding: 0 6px;
  border: 0;
  border-radius: var(--pv-radius-10);
  background: transparent;
  color: var(--primary);
  transition: background-color 0.12s var(--ease), scale 0.12s var(--ease);
}
.pvs-tb-btn svg { width: var(--pv-icon-toolbar); height: var(--pv-icon-toolbar); }
.pvs-tb-btn:enabled:hover { background: var(--pv-slate-900-a6); }
.pvs-tb-btn:enabled:active { scale: 0.9; }
.pvs-tb-btn:disabled > svg { opacity: 0.4; }
.pvs-tb-btn.is-active { background: var(--tint); }
.pvs-tip {
  position: absolute;
  top: calc(100% + 8px);
  left: 50%;
  z-index: ${Z_INDEX.raised};
  display: flex;
  gap: 6px;
  padding: 5px 8px;
  border-radius: var(--pv-radius-6);
  background: var(--heading);
  color: var(--surface);
  font-size: var(--pv-text-xs);
  line-height: 1.3;
  white-space: nowrap;
  translate: -50%;
  opacity: 0;
  pointer-events: none;
  transition: opacity 0.12s var(--ease);
}
.pvs-tb-btn:is(:hover, :focus-visible):not(.is-active) > .pvs-tip { opacity: 1; transition-delay: 0.35s; }
.pvs-sk { opacity: 0.7; }
.pvs-sep { flex: none; width: 1px; height: 18px; margin: 0 4px; background: var(--border); }

.pvs-ctx { position: absolute; z-index: ${Z_INDEX.formatBar}; animation: pvs-pop 0.14s var(--ease); }
.pvs-ctx-cell { outline: 2px solid var(--primary); outline-offset: -2px; }
/* Cells without a margin on the left have their frame in that of the cell before. */
.pvr-table:not(.pvr-table-filled, .pvr-table-raw) .pvs-ctx-cell:not(.is-editing) { position: relative; outline: none; }
.pvr-table:not(.pvr-table-filled, .pvr-table-raw) .pvs-ctx-cell:not(.is-editing)::after {
  content: "";
  position: absolute;
  inset: 0 4px 0 -4px;
  border: 2px solid var(--primary);
}

.pvs-seg button {
  display: inline-flex;
  align-items: center;
  gap: 6px;
  padding: 0 12px;
  font-weight: var(--pv-weight-medium);
  transition: background-color 0.12s var(--ease), color 0.12s var(--ease);
}
.pvs-seg button:hover { background: var(--pv-slate-900-a6); }
.pvs-seg button.is-active { background: var(--primary); color: var(--surface); }
.pvs-pager-label, .pvs-zoom-val {
  min-width: 44px;
  color: var(--body);
  font-size: var(--pv-text-base);
  font-variant-numeric: tabular-nums;
  text-align: center;
  white-space: nowrap;
}
.pvs-zoom-val { min-width: 48px; }
.pvs-continue, .pvs-apply, .pvs-stop { position: relative; flex: none; overflow: hidden; white-space: nowrap; }
.pvs-build { white-space: nowrap; }
:is(.pvs-build, .pvs-apply, .pvs-stop):enabled:hover { background: var(--pv-slate-50); color: var(--heading); }
.pvs-apply:disabled { color: var(--faint); }
.pvs-continue { border-color: var(--primary); background: var(--primary); color: var(--surface); }
.pvs-continue:enabled:hover { background: var(--primary-hover); }
.pvs-continue:disabled:not(.is-busy) { opacity: 0.45; }
.pvs-continue.is-busy::after {
  content: "";
  position: absolute;
  inset: 0;
  background: linear-gradient(100deg, transparent 30%, var(--pv-white-a30), transparent 70%);
  animation: pvs-sweep 1.2s linear infinite;
}
.pvs-spin {
  flex: none;
  width: 14px;
  height: 14px;
  border: 2px solid currentColor;
  border-right-color: transparent;
  border-radius: 50%;
  animation: pvs-rotate 0.7s linear infinite;
}
.pvs-chat-pill { transform-origin: 0 100%; }
.pvs-chat-pill.is-growing { animation: pvs-grow 0.24s var(--ease); }
.pvs-chat:has(> .pvs-chat-inner > .pvs-chat-slot:empty) + .pvs-main .pvs-chat-pill { display: none; }

@media (max-width: 1100px) {
  .pvs-chat {
    position: absolute;
    inset: 0 auto 0 0;
    z-index: ${Z_INDEX.cover};
    box-shadow: var(--shadow-pop);
    transition: translate 0.24s var(--ease), visibility 0s;
  }
  .pvs-chat.is-collapsed { width: 380px; translate: -100%; visibility: hidden; transition-delay: 0s, 0.24s; }
}
`;
