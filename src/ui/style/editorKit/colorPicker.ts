/*
 * Builds the colour picker's rules as one string, which joins the editor's style sheet. Shared
 * pieces are pasted in when the module loads: the field look for the format and value controls,
 * the thumb for both sliders, and the checkerboard behind the alpha track. What changes while the
 * user picks comes through custom properties that are read here but not set: the hue colour, and
 * the alpha colour with its transparent counterpart. Of these only the hue has a fallback, red.
 */
import { FIELD } from "./rows";
import { checkerboard } from "./swatches";

/**
 * Declarations without a selector, pasted into one rule for WebKit and one for Firefox. The two
 * selectors can't share a rule: a browser that doesn't know one pseudo-element in a selector list
 * drops the whole rule, and the thumb would lose its look.
 */
const THUMB = `
  box-sizing: border-box;
  width: 18px;
  height: 18px;
  border: 0;
  border-radius: var(--pv-radius-circle);
  appearance: none;
  background: var(--pv-control-thumb);
  box-shadow: var(--pv-control-thumb-shadow), 0 0 0 1px var(--pv-slate-900-a15);
  cursor: pointer;
`;

/**
 * The canvas stacks two gradients: the lower runs from the page background at the left to the hue
 * at the right, the upper from black at the bottom to nothing at the top. The top right corner is
 * thus the pure hue and the bottom edge black. The handle is shifted back by half its size, so its
 * `left` and `top` name its centre, and it lets the pointer through to the canvas. `touch-action:
 * none` keeps a drag from scrolling the page. The range track is transparent so that the alpha
 * gradient shows. Sizes follow the pasted field look because later declarations win.
 */
export const COLOR_PICKER_STYLES = `
.qd-colorpicker { display: flex; flex-direction: column; gap: 0.75rem; outline: none; }
.qd-colorpicker, .qd-colorpicker * { box-sizing: border-box; }
.qd-colorpicker__content { display: flex; flex-direction: column; gap: 0.75rem; }
.qd-colorpicker__canvas {
  position: relative;
  aspect-ratio: 1;
  border-radius: var(--qd-radius-canvas);
  background: linear-gradient(to top, #000, transparent),
    linear-gradient(to right, var(--pv-background), var(--qd-hue-color, #f00));
  cursor: crosshair;
  touch-action: none;
}
.qd-colorpicker__canvas::after {
  content: "";
  position: absolute;
  inset: 0;
  border-radius: inherit;
  box-shadow: inset 0 0 0 1px var(--pv-border-strong);
  pointer-events: none;
}
.qd-colorpicker__canvas-handle {
  position: absolute;
  width: 18px;
  height: 18px;
  border: 2px solid var(--pv-white);
  border-radius: var(--pv-radius-circle);
  box-shadow: 0 0 0 1px var(--pv-black-a35), inset 0 0 0 1px var(--pv-black-a14);
  translate: -50% -50%;
  pointer-events: none;
}

.qd-colorpicker__sliders { display: flex; flex-direction: column; gap: 8px; }
.qd-colorpicker__slider { display: flex; flex-direction: column; gap: 6px; color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
.qd-colorpicker__range {
  display: block;
  width: 100%;
  height: 14px;
  margin: 0;
  border-radius: var(--pv-radius-pill);
  appearance: none;
  background: transparent;
  cursor: pointer;
}
.qd-colorpicker__range::-webkit-slider-thumb { ${THUMB} }
.qd-colorpicker__range::-moz-range-thumb { ${THUMB} }
.qd-colorpicker__range:focus { outline: none; }
.qd-colorpicker__range:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.qd-colorpicker__range--hue {
  background: linear-gradient(to right, #f00, #ff0, #0f0, #0ff, #00f, #f0f, #f00);
  box-shadow: inset 0 0 0 1px var(--pv-border-strong);
}
.qd-colorpicker__alpha {
  border-radius: var(--pv-radius-pill);
  background: linear-gradient(to right, var(--qd-alpha-color-transparent), var(--qd-alpha-color)), ${checkerboard(12)};
  box-shadow: inset 0 0 0 1px var(--pv-border-strong);
}

.qd-colorpicker__footer { display: grid; grid-template-columns: auto auto minmax(0, 1fr); gap: 8px; }
.qd-colorpicker__pipette-button {
  display: grid;
  place-items: center;
  width: 38px;
  height: 38px;
  padding: 0;
  border: 1px solid var(--pv-input);
  border-radius: var(--pv-radius-control);
  background: var(--qd-panel-bg);
  color: var(--pv-text-secondary);
  cursor: pointer;
  transition: color var(--qd-transition), background-color var(--qd-transition), border-color var(--qd-transition);
}
.qd-colorpicker__pipette-button svg { width: var(--pv-icon-nav); height: var(--pv-icon-nav); }
.qd-colorpicker__pipette-button:focus { outline: none; }
.qd-colorpicker__pipette-button:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.qd-colorpicker__pipette-button:disabled { opacity: var(--pv-disabled-opacity); cursor: not-allowed; }
.qd-colorpicker__format, .qd-colorpicker__value-input { ${FIELD} width: 100%; height: 38px; }
.qd-colorpicker__format:focus, .qd-colorpicker__value-input:focus { border-color: var(--qd-text); }
.qd-colorpicker__values { display: grid; gap: 4px; }
.qd-colorpicker__values--rgb { grid-template-columns: repeat(3, minmax(0, 1fr)); }
.qd-colorpicker__value-input--hex { text-transform: uppercase; }
.qd-colorpicker__value-input--rgb { padding: 0 4px; text-align: center; appearance: textfield; }
.qd-colorpicker__value-input--rgb::-webkit-inner-spin-button { display: none; }
@media (hover: hover) and (pointer: fine) {
  .qd-colorpicker__pipette-button:not(:disabled):hover {
    border-color: var(--qd-text);
    background: var(--pv-surface-muted);
    color: var(--qd-text);
  }
  .qd-colorpicker__format:hover, .qd-colorpicker__value-input:hover { border-color: var(--qd-text); }
}

.qd-colorpicker__recent { display: flex; flex-direction: column; gap: 6px; }
.qd-colorpicker__recent-label { color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
.qd-colorpicker__recent-swatches { display: flex; flex-wrap: wrap; gap: 6px; }
.qd-colorpicker__recent-swatch {
  width: 22px;
  height: 22px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-sm);
  box-shadow: var(--qd-swatch-edge);
  cursor: pointer;
  transition: scale var(--qd-transition);
}
.qd-colorpicker__recent-swatch:hover { scale: 1.12; }
.qd-colorpicker__recent-swatch:focus { outline: none; }
.qd-colorpicker__recent-swatch:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
`;
