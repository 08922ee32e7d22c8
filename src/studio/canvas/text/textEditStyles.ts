/*
 * Styles an element while its text is edited on the canvas, and a small panel of buttons for
 * bullet shapes and colours, from one style sheet that is injected under a fixed id.
 */
import { injectStyle } from "../../../ui/style/injectStyle";

export function injectTextEditStyles() {
  injectStyle("pvs-textedit-styles", TEXT_EDIT_STYLES);
}

/**
 * The custom colour input fills its swatch at zero opacity, so a click on the gradient lands on
 * the input; `position: relative` on the swatch is what `inset: 0` measures from. The rule for an
 * active shape button must stay below the one for hover: both are equally specific, so the later
 * one decides the border colour.
 */
const TEXT_EDIT_STYLES = `
.pvs-surface .is-editing { outline: none; cursor: text; }
/* Browsers break long words in what can be edited, slides don't in cells. */
.pvs-surface :is(td, th).is-editing { overflow-wrap: normal; }

.pvs-bullet-pop { display: grid; gap: 8px; min-width: 188px; padding: 8px; }
.pvs-bullet-pop > div { display: flex; gap: 8px; align-items: center; }
.pvs-bullet-pop button[data-style] {
  display: grid;
  place-items: center;
  width: 32px;
  height: 32px;
  padding: 0;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-10);
  background: var(--surface);
}
.pvs-bullet-pop button[data-style]:hover { border-color: var(--border-strong); }
.pvs-bullet-pop button[data-style].is-active { border-color: var(--primary); background: var(--tint); color: var(--primary); }
.pvs-bullet-pop i { font-style: normal; }
.pvs-bullet-pop [data-style="circle"] i { width: 7px; height: 7px; border-radius: 50%; background: currentColor; }
.pvs-bullet-pop [data-style="square"] i { width: 7px; height: 7px; border-radius: 1.5px; background: currentColor; }
.pvs-bullet-pop [data-style="dash"] i { width: 10px; height: 2px; background: currentColor; }
.pvs-bullet-pop [data-colour] {
  position: relative;
  width: 22px;
  height: 22px;
  padding: 0;
  border: 1px solid rgb(0 0 0 / 0.12);
  border-radius: 50%;
  cursor: pointer;
}
.pvs-bullet-pop [data-colour].is-active { outline: 2px solid var(--primary); outline-offset: 2px; }
.pvs-bullet-pop [data-colour="custom"] {
  overflow: hidden;
  background: conic-gradient(#ef4444, #f59e0b, #84cc16, #06b6d4, #6366f1, #d946ef, #ef4444);
}
.pvs-bullet-pop [data-colour="custom"] input { position: absolute; inset: 0; width: 100%; height: 100%; opacity: 0; cursor: pointer; }
`;
