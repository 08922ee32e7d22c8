import { Z_INDEX } from "../../ui/style/zIndex";

/** The first page of Home: the hero with its composer, the tiles and the deck cards. */
export const HOME_PAGE_STYLES = `
.pvs-hm-home { max-width: 800px; }
.pvs-hm-hero {
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  justify-items: center;
  padding-top: 7vh;
  container-type: inline-size;
}

.pvs-hm-art { width: 72px; height: 72px; overflow: visible; }
.pvs-hm-baseline {
  fill: none;
  stroke: var(--heading);
  stroke-width: 2;
  stroke-linecap: round;
  stroke-dasharray: 1 2;
  animation: pvs-hm-draw 0.9s ease-in-out backwards;
}
.pvs-hm-bar { fill: var(--faint); transform-origin: 0 58px; animation: pvs-hm-rise 0.55s var(--ease) 0.9s backwards; }
.pvs-hm-bar:nth-child(2) { fill: var(--muted); animation-delay: 1s; }
.pvs-hm-bar:nth-child(3) { fill: var(--primary); animation-delay: 1.1s; }
.pvs-hm-pen {
  stroke: var(--heading);
  stroke-width: 1.5;
  stroke-linejoin: round;
  translate: 58px 10px;
  animation: pvs-hm-write 1.8s ease-in-out, pvs-hm-bob 3.6s ease-in-out 1.8s infinite;
}
.pvs-hm-pen-barrel { fill: var(--heading); }
.pvs-hm-pen-tip { fill: var(--surface); }
@keyframes pvs-hm-draw { from { stroke-dashoffset: 1; } }
@keyframes pvs-hm-rise { from { scale: 1 0; } }
@keyframes pvs-hm-write { from { translate: 10px 58px; } 50% { translate: 62px 58px; } }
@keyframes pvs-hm-bob { 50% { translate: 57px 7px; rotate: -3deg; } }

.pvs-hm-title {
  display: grid;
  margin: 6px 0 26px;
  /* The longest question stays on one line in a narrow window. */
  font-size: min(30px, 4.7cqi);
  white-space: pre;
}
.pvs-hm-title > * { grid-area: 1 / 1; }
.pvs-hm-type-ghost:not(.is-shown) { visibility: hidden; }
.pvs-hm-word { color: var(--primary); }
.pvs-hm-type.is-typing::after {
  content: "";
  display: inline-block;
  width: 2px;
  height: 1em;
  margin: 0 -5px 0 3px;
  background: var(--primary);
  vertical-align: -0.14em;
  animation: pvs-hm-blink 1s step-end infinite;
}
.pvs-hm-type.is-done::after { opacity: 0; animation: pvs-hm-caret-out 0.3s; }
@keyframes pvs-hm-blink { 50% { opacity: 0; } }
@keyframes pvs-hm-caret-out { from { opacity: 1; } }

.pvs-hm-composer {
  position: relative;
  width: 100%;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-16);
  background: var(--surface);
  box-shadow: var(--pv-shadow-raised);
  transition: border-color 0.15s var(--ease), box-shadow 0.15s var(--ease);
}
.pvs-hm-composer:focus-within { border-color: var(--pv-blue-300); box-shadow: 0 0 0 4px var(--pv-blue-600-a5), var(--pv-shadow-raised); }
.pvs-hm-composer-input {
  display: block;
  field-sizing: content;
  width: 100%;
  min-height: 108px;
  max-height: 280px;
  padding: 18px 60px 18px 20px;
  border: 0;
  outline: 0;
  background: none;
  color: var(--heading);
  font-size: var(--pv-text-lg);
  line-height: 24px;
  resize: none;
}
.pvs-hm-composer-input::placeholder { color: var(--faint); }
.pvs-hm-composer-input::-webkit-scrollbar-track { margin: 16px 0; }
.pvs-hm-send {
  position: absolute;
  right: 12px;
  bottom: 12px;
  display: grid;
  place-items: center;
  width: 36px;
  height: 36px;
  padding: 0;
  border: 0;
  border-radius: 50%;
  background: var(--primary);
  color: var(--surface);
  transition: opacity 0.15s var(--ease), background-color 0.15s var(--ease);
}
.pvs-hm-send:enabled:hover { background: var(--primary-hover); }
.pvs-hm-send:disabled { opacity: 0.35; }
.pvs-hm-welcome > * { margin-top: 20px; }

.pvs-hm-section { margin-top: 32px; }
.pvs-hm-head { display: flex; align-items: center; justify-content: space-between; gap: 16px; min-height: 34px; margin-bottom: 10px; }
.pvs-hm-head h2 { margin: 0 0 0 2px; color: var(--heading); font-size: var(--pv-text-lg); font-weight: 600; letter-spacing: -0.02em; }

/* Four tiles fill the row. The padding leaves room for focus rings and lifted tiles, which the scrolling would cut. */
.pvs-hm-tiles {
  display: grid;
  grid-auto-columns: minmax(112px, calc((100% - 3 * 14px) / 4));
  grid-auto-flow: column;
  gap: 14px;
  margin: -6px;
  padding: 6px;
  overflow-x: auto;
  scrollbar-width: none;
}
.pvs-hm-tile { display: grid; gap: 8px; align-content: start; padding: 0; border: 0; border-radius: var(--pv-radius-8); background: none; text-align: left; }
.pvs-hm-tile-art {
  position: relative;
  isolation: isolate;
  display: grid;
  place-items: center;
  overflow: hidden;
  aspect-ratio: 16 / 9;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-8);
  background: var(--pv-slate-50);
  color: var(--muted);
  transition: border-color 0.15s var(--ease), color 0.15s var(--ease), translate 0.15s var(--ease);
}
.pvs-hm-tile:hover .pvs-hm-tile-art { border-color: var(--border-strong); color: var(--heading); translate: 0 -2px; }
.pvs-hm-tile.is-ai .pvs-hm-tile-art { border-color: var(--pv-blue-100); background: linear-gradient(135deg, var(--tint), var(--pv-blue-100)); }
.pvs-hm-tile.is-ai:hover .pvs-hm-tile-art { border-color: var(--pv-blue-300); }
.pvs-hm-tile .pvs-aimark { width: 28px; height: 28px; }
.pvs-hm-tile-label {
  display: -webkit-box;
  padding: 0 2px;
  overflow: hidden;
  color: var(--heading);
  font-weight: var(--pv-weight-medium);
  overflow-wrap: anywhere;
  -webkit-box-orient: vertical;
  -webkit-line-clamp: 2;
}
.pvs-hm-mini { position: absolute; top: 22%; left: 18%; display: grid; place-items: center; width: 64%; border-radius: var(--pv-radius-4); }
.is-fan .pvs-hm-mini:nth-child(1) { top: 6%; left: 4%; z-index: 2; }
.is-fan .pvs-hm-mini:nth-child(2) { z-index: 1; }
.is-fan .pvs-hm-mini:nth-child(3) { top: 38%; left: 32%; }

.pvs-hm-deck {
  position: relative;
  min-width: 0;
  scroll-margin: 24px;
  cursor: pointer;
  animation: pvs-grid-in 0.35s var(--ease) calc(var(--i, 0) * 35ms) backwards;
}
.pvs-hm-deck.is-flying { z-index: ${Z_INDEX.tools}; }
.pvs-hm-deck > .pvs-card-frame { transform-origin: 0 0; }
.pvs-hm-deck:hover > .pvs-card-frame { border-color: var(--border-strong); box-shadow: var(--pv-shadow-raised); translate: 0 -2px; }
.pvs-hm-deck:focus-visible > .pvs-card-frame { outline: 2px solid var(--primary); outline-offset: 2px; }
.pvs-hm-rename {
  display: block;
  width: calc(100% + 4px);
  margin-left: -4px;
  padding: 0 6px;
  border: 0;
  border-radius: var(--pv-radius-4);
  outline: 1.5px solid var(--primary);
  outline-offset: -1.5px;
  background: var(--surface);
}

@media (max-height: 700px) {
  .pvs-hm-hero { padding-top: 0; }
  .pvs-hm-title { margin: 0 0 20px; }
  .pvs-hm-composer-input { min-height: 96px; }
  .pvs-hm-section { margin-top: 14px; }
  .pvs-hm-head { margin-bottom: 6px; }
}
@media (prefers-reduced-motion: reduce) { .pvs-hm-art * { animation: none; } }
`;
