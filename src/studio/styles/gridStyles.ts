/** The slide sorter: cards with thumbnails, and the chips on them. */
export const GRID_STYLES = `
.pvs-grid { padding: 118px 28px 120px; overflow-y: auto; }
.pvs-grid-inner {
  display: grid;
  grid-template-columns: repeat(4, minmax(0, 1fr));
  gap: 22px 18px;
  max-width: 1320px;
  margin: 0 auto;
}
.pvs-card { position: relative; min-width: 0; margin: 0; scroll-margin: 140px 0 120px; cursor: pointer; }
.pvs-card:focus { outline: none; }
.pvs-card-frame {
  position: relative;
  overflow: hidden;
  aspect-ratio: 16 / 9;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-8);
  background: var(--surface);
  box-shadow: var(--pv-shadow-resting);
  transition: translate 0.15s var(--ease), box-shadow 0.15s var(--ease), border-color 0.15s var(--ease);
}
.pvs-card:hover .pvs-card-frame { box-shadow: var(--shadow-float); translate: 0 -1px; }
.pvs-card:focus-visible .pvs-card-frame { outline: 3px solid var(--primary); outline-offset: 3px; }
.pvs-card.is-current .pvs-card-frame { border-color: var(--primary); box-shadow: 0 0 0 1.5px var(--primary); }
.pvs-card.is-drag { opacity: 0.4; }
.pvs-card.is-drop .pvs-card-frame { border: 1.5px dashed var(--primary); }
.pvs-thumb {
  position: absolute;
  top: 0;
  left: 0;
  transform: scale(var(--thumb-scale, 0.25));
  transform-origin: 0 0;
  pointer-events: none;
}
.pvs-grid.is-entering :is(.pvs-card, .pvs-card-add) {
  animation: pvs-grid-in 0.35s var(--ease) calc(var(--i, 0) * 40ms) backwards;
}
.pvs-grid.is-entering.is-flying .pvs-card.is-current { animation: none; }
.pvs-card figcaption {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 6px;
  padding: 8px 2px 0;
  font-size: var(--pv-text-sm);
}
.pvs-card-no {
  flex: none;
  min-width: 20px;
  padding: 0 6px;
  border-radius: var(--pv-radius-full);
  background: var(--border);
  color: var(--body);
  font-size: var(--pv-text-xs);
  font-variant-numeric: tabular-nums;
  line-height: 20px;
  text-align: center;
}
.pvs-card.is-current .pvs-card-no { background: var(--primary); color: var(--surface); }
.pvs-card-title {
  flex: 1;
  min-width: 0;
  overflow: hidden;
  color: var(--heading);
  font-weight: var(--pv-weight-medium);
  text-overflow: ellipsis;
  white-space: nowrap;
}
.pvs-card-chips { display: flex; align-items: center; gap: 6px; width: 100%; min-width: 0; }
.pvs-card-chips:empty { display: none; }
.pvs-gen-line { min-width: 0; overflow: hidden; color: var(--muted); font-size: var(--pv-text-xs); text-overflow: ellipsis; white-space: nowrap; }
.pvs-card-stickers {
  position: absolute;
  top: 8px;
  left: 8px;
  display: inline-flex;
  align-items: center;
  gap: 4px;
  padding: 2px 7px;
  border-radius: var(--pv-radius-full);
  background: var(--sticker);
  color: var(--pv-amber-900);
  font-size: var(--pv-text-xs);
}
.pvs-card-del {
  position: absolute;
  top: 8px;
  right: 8px;
  display: grid;
  place-items: center;
  width: 24px;
  height: 24px;
  padding: 0;
  border: 1px solid var(--border);
  border-radius: 50%;
  background: var(--surface);
  color: var(--muted);
  opacity: 0;
  transition: opacity 0.12s var(--ease);
}
.pvs-card:hover .pvs-card-del, .pvs-card-del:focus-visible { opacity: 1; }
.pvs-card-del:hover { color: var(--pv-danger); }
.pvs-card-add {
  display: grid;
  place-items: center;
  width: 100%;
  aspect-ratio: 16 / 9;
  padding: 0;
  border: 1.5px dashed var(--border-strong);
  border-radius: var(--pv-radius-8);
  background: transparent;
  color: var(--muted);
  transition: border-color 0.15s var(--ease), color 0.15s var(--ease);
}
.pvs-card-add:hover { border-color: var(--primary); color: var(--primary); }

.pvs-chip {
  display: inline-flex;
  flex: none;
  align-items: center;
  gap: 4px;
  height: 22px;
  padding: 0 8px;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: var(--border);
  color: var(--body);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-medium);
  white-space: nowrap;
}
.pvs-chip--primary { background: var(--tint); color: var(--primary-hover); }
.pvs-chip--neutral { background: var(--border); color: var(--muted); }
.pvs-chip--amber { background: var(--pv-amber-100); color: var(--pv-amber-800); }
.pvs-chip--ok { background: var(--pv-green-100); color: var(--pv-green-800); }
.pvs-chip--danger { background: var(--pv-red-100); color: var(--pv-red-800); }
.pvs-chip--choice { cursor: pointer; }
.pvs-chip--choice.is-on { background: var(--tint); color: var(--primary-hover); }

@media (max-width: 1100px) { .pvs-grid-inner { grid-template-columns: repeat(3, minmax(0, 1fr)); } }
@media (max-width: 800px) { .pvs-grid-inner { grid-template-columns: repeat(2, minmax(0, 1fr)); } }
`;
