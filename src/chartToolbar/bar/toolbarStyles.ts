// The buttons of the chart's bars with their tips, badges and notes, and the grip that moves a bar.
import { Z_INDEX } from "../../ui/style/zIndex";

/**
 * A duration and an easing with no property name, so it goes after one, as in `opacity ${FAST}`. A
 * transition over several properties has to repeat it after each name.
 */
export const FAST = "var(--pv-duration-instant) var(--pv-ease-standard)";
/**
 * Same form as `FAST`, for the notes that fade in and the ghost that glides. The notes use it for
 * `visibility` as well as `opacity`: visibility switches to visible at the start of a fade-in and
 * to hidden only at the end of a fade-out, so the text stays on screen while it fades.
 */
export const STANDARD = "var(--pv-duration-fast) var(--pv-ease-standard)";

/**
 * The order of the rules decides. `:where()` adds no specificity, so the hover, active and
 * disabled rules weigh as much as the plain `--primary`, `--danger` and `--success` classes, and
 * the later one wins: an active button keeps its accent under the pointer, a danger button its
 * red. Only `--blocked` doubles its class, to beat the primary hover and to undo the 0.42 opacity
 * of a disabled button. `position: relative` makes the button the frame for its badge and notes.
 * The badge needs `data-count` on its parent, with a value other than "0".
 */
const BUTTONS = `
.pv-icon, .pv-fbar-opt-icon { --icon-size: var(--pv-icon-toolbar); display: inline-flex; flex: none; }
:is(.pv-icon, .pv-fbar-opt-icon) > :is(svg, img) {
  width: var(--icon-size);
  height: var(--icon-size);
  fill: none;
  stroke: currentColor;
  stroke-width: 2;
  stroke-linecap: round;
  stroke-linejoin: round;
}
.pv-tb-btn {
  position: relative;
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 6px;
  box-sizing: border-box;
  min-width: 32px;
  height: 32px;
  margin: 0;
  padding: 0 8px;
  border: 0;
  border-radius: var(--pv-radius-sm);
  background: transparent;
  color: var(--pv-text-secondary);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1 var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  cursor: pointer;
  transition: background-color ${FAST}, color ${FAST}, opacity ${FAST};
}
.pv-tb-btn:where(:hover, .is-open, .is-open > *, [data-force="hover"]) { background: var(--pv-surface-muted); color: var(--pv-foreground); }
.pv-tb-btn:focus-visible, .pv-tb-grip:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 1px; }
.pv-tb-btn:where(.is-active, [data-force="pressed"], .pv-fbar-split > .is-active + *) { background: var(--pv-accent-subtle); color: var(--pv-accent); }
.pv-tb-btn:where(:disabled, [data-force="disabled"]) { opacity: 0.42; cursor: default; pointer-events: none; }
.pv-tb-btn--primary { padding: 0 12px 0 10px; background: var(--pv-button-primary); color: var(--pv-button-primary-foreground); }
.pv-tb-btn--primary:where(:hover, [data-force="hover"]) { background: var(--pv-button-primary-hover); }
.pv-tb-btn--danger { background: var(--pv-danger); color: var(--pv-background); }
.pv-tb-btn--success { background: var(--pv-success); color: var(--pv-background); }
.pv-tb-btn--primary.pv-tb-btn--blocked { opacity: 1; background: var(--pv-surface-muted); color: var(--pv-text-muted); cursor: default; }
.pv-tb-text { white-space: nowrap; }
.pv-tb-sep { width: 1px; height: 18px; margin: 0 3px; background: var(--pv-border); }

.pv-tb-rec { animation: pv-tb-recommend 2s ease-in-out 3; }
.pv-tb-attn { outline: 2px solid transparent; outline-offset: 2px; animation: pv-tb-attention 500ms ease-in-out 2; }
@keyframes pv-tb-recommend { 40% { background: var(--pv-accent-subtle); color: var(--pv-accent); } }
@keyframes pv-tb-attention { 40% { outline-color: var(--pv-accent); } }
@media (prefers-reduced-motion: reduce) {
  .pv-tb-rec { background: var(--pv-accent-subtle); animation: none; }
  .pv-tb-attn { outline-color: var(--pv-accent); animation: none; }
}

.pv-count {
  position: absolute;
  top: -1px;
  right: -1px;
  z-index: ${Z_INDEX.raised};
  display: none;
  box-sizing: border-box;
  min-width: 14px;
  padding: 0 3px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-accent);
  box-shadow: 0 0 0 1.5px var(--pv-surface-raised);
  color: var(--pv-accent-foreground);
  font-size: var(--pv-font-size-9);
  line-height: 14px;
}
[data-count]:not([data-count="0"]) > .pv-count { display: block; }
`;

/**
 * Each note is centred on its button: `left: 50%` puts its left edge in the middle, and
 * `translate` takes back half its own width plus any `--pv-tip-shift`; a note 200px wide with a
 * shift of 12px moves by -88px. The tip hides while its button is open or has a visible note as a
 * child. That last rule repeats its classes on purpose: it counts five against four in the hover
 * rule, so it wins. Notes ignore the pointer unless they are visible and meant to be clicked, so
 * they don't block what lies beneath.
 */
const NOTES = `
.pv-chart-tip, .pv-tb-fail-hint, .pv-tb-block-pill, .pv-tb-connect {
  position: absolute;
  left: 50%;
  display: flex;
  align-items: center;
  gap: 6px;
  box-sizing: border-box;
  width: max-content;
  padding: 5px 8px;
  border-radius: var(--pv-radius-sm);
  background: var(--pv-foreground);
  color: var(--pv-background);
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1.3 var(--pv-font-sans);
  opacity: 0;
  pointer-events: none;
  translate: calc(var(--pv-tip-shift, 0px) - 50%);
}
.pv-chart-tip { top: calc(100% + 8px); z-index: 20; max-width: 240px; white-space: normal; transition: opacity ${FAST}; }
.pv-chart-tip.is-above { top: auto; bottom: calc(100% + 8px); }
.pv-tb-btn:is(:hover, :focus-visible, [data-force="hover"]):not(.is-open, .is-open > *) > .pv-chart-tip { opacity: 1; }
.pv-tb-btn.pv-tb-btn:has(> .is-visible) > .pv-chart-tip.pv-chart-tip { opacity: 0; }
.pv-chart-tip .pv-sk {
  padding: 0 4px;
  border: 0;
  border-radius: var(--pv-radius-4);
  background: var(--pv-white-a18);
  color: inherit;
  font-size: var(--pv-text-2xs);
  line-height: 14px;
  white-space: nowrap;
}

.pv-tb-fail-hint, .pv-tb-block-pill, .pv-tb-connect {
  bottom: calc(100% + 10px);
  z-index: 60;
  visibility: hidden;
  white-space: nowrap;
  cursor: default;
  transition: opacity ${STANDARD}, visibility ${STANDARD};
}
:is(.pv-tb-fail-hint, .pv-tb-block-pill, .pv-tb-connect).is-visible { visibility: visible; opacity: 1; }
.pv-tb-fail-hint { background: var(--pv-danger); }
.pv-tb-block-pill, .pv-tb-connect { min-height: 26px; padding: 3px 10px; border-radius: var(--pv-radius-pill); }
.pv-tb-block-pill.is-visible.is-clickable { cursor: pointer; pointer-events: auto; }
.pv-tb-connect.is-visible { pointer-events: auto; }
.pv-tb-connect.is-emphasis { background: var(--pv-accent); }
.pv-tb-connect.is-warn { background: var(--pv-warning); }
.pv-tb-connect.is-good { background: var(--pv-success); }
.pv-tb-connect__action { padding: 3px 8px; border-radius: var(--pv-radius-pill); background: var(--pv-white-a18); cursor: pointer; }
.pv-tb-connect__action:hover { background: var(--pv-white-a30); }
.pv-tb-connect__dismiss { font-size: var(--pv-text-lg); line-height: 1; opacity: 0.7; cursor: pointer; }
.pv-tb-connect__dismiss:hover { opacity: 1; }
`;

/**
 * `touch-action: none` keeps the browser from taking a drag by finger for scrolling, which would
 * cancel the pointer events. The overlay spans the window but lets the pointer through, so what
 * lies beneath still gets it, and it stays one layer below `Z_INDEX.top`. The ghost's transition
 * is built by repeating the timing for all four properties, as in "left … , top …"; written once
 * after the list, it would apply to `height` alone.
 */
const GRIP = `
.pv-tb-grip {
  display: grid;
  place-items: center;
  width: 20px;
  height: 32px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-sm);
  background: transparent;
  color: var(--pv-text-muted);
  cursor: grab;
  touch-action: none;
}
.pv-tb-grip:hover { color: var(--pv-foreground); }
.pv-tb-grip svg { display: block; width: var(--pv-icon-grip-width); height: var(--pv-icon-grip-height); fill: currentColor; }
.is-tb-dragging .pv-tb-grip { cursor: grabbing; }
.pv-tb-drag-overlay { position: fixed; inset: 0; z-index: ${Z_INDEX.top - 1}; display: none; pointer-events: none; }
.pv-tb-drag-overlay.is-shown { display: block; }
.pv-tb-ghost {
  position: absolute;
  box-sizing: border-box;
  border: 2px dashed var(--pv-accent);
  border-radius: var(--pv-radius-10);
  background: var(--pv-accent-subtle);
  transition: ${["left", "top", "width", "height"].map((name) => `${name} ${STANDARD}`).join(", ")};
}
`;

/**
 * Plain text: it styles nothing until it is put into a style sheet. Between rules of equal
 * specificity the later one wins, so a rule added to `GRIP` can override one in `BUTTONS`.
 */
export const TOOLBAR_STYLES = BUTTONS + NOTES + GRIP;
