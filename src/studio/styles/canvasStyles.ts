import { Z_INDEX } from "../../ui/style/zIndex";

/** The stage in its workspace. Sizes on it are multiplied by `--inv`, so that they stay the same on screen. */
export const CANVAS_STYLES = `
.pvs-ws {
  --dot-size: 28px;
  --dot-x: 0px;
  --dot-y: 0px;
  overflow: hidden;
  background: radial-gradient(circle, var(--border-strong) 1px, transparent 1.2px)
    calc(var(--dot-x) - var(--dot-size) / 2) calc(var(--dot-y) - var(--dot-size) / 2) / var(--dot-size) var(--dot-size);
}
.pvs-field { position: absolute; inset: 0; overflow: hidden; }
.pvs-field:focus { outline: none; }
.pvs-field:not([data-tool="select"]) { cursor: crosshair; }
.pvs-field[data-tool="text"] { cursor: text; }
.pvs-field.is-pannable, .pvs-field.is-pannable * { cursor: grab; }
.pvs-field.is-panning, .pvs-field.is-panning * { cursor: grabbing; }
.pvs-stage {
  --inv: 1;
  position: absolute;
  top: 0;
  left: 0;
  width: 960px;
  height: 540px;
  transform-origin: 0 0;
}
.pvs-surface {
  position: absolute;
  inset: 0;
  overflow: hidden;
  border-radius: calc(var(--pv-radius-8) * var(--inv));
  background: var(--surface);
  box-shadow: var(--shadow-slide);
}
.pvs-stage.is-dragging .pvr-el { transition: none; animation: none; }
.pvr-el.pvs-ins { animation: pvs-ins 0.24s var(--ease); }
.pvs-surface .is-editing { background: var(--pv-blue-600-a5); user-select: text; cursor: text; }
.pvs-surface td.is-editing { outline: calc(2px * var(--inv)) solid var(--primary); outline-offset: calc(-1px * var(--inv)); }

.pvs-surface .is-only :is(.pvr-p, .pvr-text li) { cursor: text; }

.pvs-ghosts, .pvs-guides, .pvs-sel, .pvs-stickers { position: absolute; inset: 0; pointer-events: none; }
.pvs-sel-box, .pvs-sel-group { position: absolute; pointer-events: none; animation: pvs-fade 0.14s var(--ease); }
.pvs-sel-box { outline: calc(2px * var(--inv)) solid var(--primary); }
.pvs-sel-box.is-multi { outline-width: calc(1px * var(--inv)); }
.pvs-sel-box.is-line { outline: none; }
.pvs-sel-group { outline: calc(1px * var(--inv)) dashed var(--primary); }
.pvs-sel.is-still :is(.pvs-sel-box, .pvs-sel-group) { animation: none; }
.pvs-hnd {
  --outside: calc(-5px * var(--inv));
  --centred: calc(50% - 4.5px * var(--inv));
  position: absolute;
  width: calc(9px * var(--inv));
  height: calc(9px * var(--inv));
  border: calc(1.5px * var(--inv)) solid var(--primary);
  border-radius: calc(2px * var(--inv));
  background: var(--surface);
  pointer-events: auto;
}
/* More to aim at than there is to see, but only outside: a small element can still be grabbed between them. */
.pvs-hnd::after { content: ""; position: absolute; inset: calc(-6px * var(--inv)); }
.pvs-hnd:is([data-h="nw"], [data-h="n"], [data-h="ne"])::after { bottom: 0; }
.pvs-hnd:is([data-h="sw"], [data-h="s"], [data-h="se"])::after { top: 0; }
.pvs-hnd:is([data-h="nw"], [data-h="w"], [data-h="sw"])::after { right: 0; }
.pvs-hnd:is([data-h="ne"], [data-h="e"], [data-h="se"])::after { left: 0; }
.pvs-hnd:is([data-h="nw"], [data-h="n"], [data-h="ne"]) { top: var(--outside); }
.pvs-hnd:is([data-h="sw"], [data-h="s"], [data-h="se"]) { bottom: var(--outside); }
.pvs-hnd:is([data-h="nw"], [data-h="w"], [data-h="sw"]) { left: var(--outside); }
.pvs-hnd:is([data-h="ne"], [data-h="e"], [data-h="se"]) { right: var(--outside); }
.pvs-hnd:is([data-h="n"], [data-h="s"]) { left: var(--centred); cursor: ns-resize; }
.pvs-hnd:is([data-h="w"], [data-h="e"]) { top: var(--centred); cursor: ew-resize; }
.pvs-hnd:is([data-h="nw"], [data-h="se"]) { cursor: nwse-resize; }
.pvs-hnd:is([data-h="ne"], [data-h="sw"]) { cursor: nesw-resize; }
.pvs-field.has-tab-focus:not(:has(.pvs-sel-box)) .pvs-surface { outline: calc(2px * var(--inv)) solid var(--pv-blue-500); }
.pvs-guide { position: absolute; background: var(--primary); opacity: 0.75; }
.pvs-guide.is-x { top: 0; bottom: 0; width: calc(1px * var(--inv)); }
.pvs-guide.is-y { right: 0; left: 0; height: calc(1px * var(--inv)); }
.pvs-marquee, .pvs-draw {
  position: absolute;
  border: calc(1px * var(--inv)) solid var(--primary);
  background: var(--pv-blue-600-a9);
  pointer-events: none;
}
.pvs-draw { border-style: dashed; }

.pvs-busy {
  position: absolute;
  top: calc(-34px * var(--inv));
  left: 0;
  padding: 4px 10px;
  border-radius: var(--pv-radius-full);
  background: var(--tint);
  color: var(--primary);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  white-space: nowrap;
  transform: scale(var(--inv));
  transform-origin: 0 0;
  opacity: 0;
  pointer-events: none;
  transition: opacity 0.14s var(--ease);
}
.pvs-busy.is-on { opacity: 1; }
.shimmering::before, .shimmering::after { content: ""; position: absolute; inset: 0; z-index: ${Z_INDEX.raised}; pointer-events: none; }
.shimmering::before { background: var(--pv-slate-400-a16); }
.shimmering::after {
  background: linear-gradient(100deg, transparent 30%, var(--pv-white-a70), transparent 70%);
  animation: pvs-sweep 1.2s linear infinite;
}

.pvs-empty {
  position: absolute;
  inset: 0;
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 30px;
  opacity: 0;
  visibility: hidden;
  pointer-events: none;
  transition: opacity 0.14s var(--ease), visibility 0s 0.14s;
}
.pvs-empty.is-on { opacity: 1; visibility: inherit; transition-delay: 0s; }
.pvs-empty.is-on > * { pointer-events: auto; }
.pvs-empty-row { display: flex; gap: 12px; }
.pvs-empty-tile {
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 10px;
  width: 104px;
  height: 92px;
  padding: 0;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-12);
  background: var(--surface);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  transition: border-color 0.15s var(--ease), box-shadow 0.15s var(--ease), translate 0.15s var(--ease);
}
.pvs-empty-tile:hover { border-color: var(--border-strong); box-shadow: var(--shadow-float); translate: 0 -1px; }
.pvs-empty-tile svg { width: 28px; height: 28px; color: var(--primary); }
.pvs-empty-tile :is(.pvs-ic, .pvs-starter-ic) { width: 28px; height: 28px; }
.pvs-empty.is-on .pvs-empty-tile {
  animation: pvs-grid-in 0.36s var(--ease) calc(var(--i, 0) * 45ms + 60ms) backwards;
}
.pvs-empty-build {
  display: inline-flex;
  align-items: center;
  gap: 8px;
  height: 40px;
  padding: 0 18px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-full);
  background: var(--surface);
  font-size: var(--pv-text-base);
  font-weight: var(--pv-weight-medium);
}
.pvs-empty-build:hover { border-color: var(--border-strong); }
.pvs-empty.is-on .pvs-empty-build { animation: pvs-grid-in 0.36s var(--ease) 0.36s backwards; }
`;
