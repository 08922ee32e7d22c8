// The interactive look of a chart that is being edited: cursors, hover, inline editors and small menus.
import { GRIP_ATTRIBUTE } from "../../chartView/overlay/overlayGroup";
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";
import { FAST, STANDARD, TOOLBAR_STYLES } from "./toolbarStyles";

/**
 * Call this once the module has loaded: `SHEET` and its parts are constants declared further down,
 * and reading them earlier would throw. The text is fixed at load time, so a changed look has to
 * come through the custom properties that the rules read, such as `--pv-accent`.
 */
export function injectChartStyles(): void {
  injectStyle("plovinta-chart-styles", SHEET);
}

// A selector that ends in :is() is tried on every element of a chart whenever it moves: these end in a class or an attribute.
const GRAPHICS = `
/* Only parts that change their look: an element with a transition takes three times as long to move. */
[data-qd-chart-root="true"] .pv-was-tinted, [data-qd-chart-root="true"] [data-qd-graphic-id^="agenda"] { transition: opacity ${STANDARD}, filter ${FAST}; }
:where([data-qd-chart-root="true"]) [data-qd-graphic-id] { cursor: pointer; }
:where([data-qd-chart-root="true"]) [data-qd-graphic-id^="label:segments:"],
:where([data-qd-chart-root="true"]) [data-qd-graphic-id^="label:totals:"],
:where([data-qd-chart-root="true"]) [data-qd-graphic-id^="label:points:"] { cursor: text; }
[data-qd-chart-root="true"] .pv-series-label, [data-qd-chart-root="true"] .pv-series-label * { cursor: grab; }
[data-qd-chart-root="true"] .pv-legend-attached-item, [data-qd-chart-root="true"] .pv-legend-attached-item * { cursor: move; }
[data-qd-chart-root="true"] .pv-legends .pv-legend-group-hit { fill: var(--ui-surface, var(--pv-background)); }
body.pv-dragging [data-qd-graphic-id], body.pv-dragging .pv-legend-attached-item, body.pv-dragging .pv-series-label { cursor: grabbing !important; }
body.placing [data-qd-chart-root="true"] :not(.pv-fbar-layer, .pv-fbar-layer *) { cursor: crosshair !important; }
/* The last point of a line often lies under a handle, and an armed tool has to reach it. */
body.placing [data-qd-chart-root="true"] :is([${GRIP_ATTRIBUTE}], .pv-frame-handle) { pointer-events: none !important; }
.pv-hover { filter: brightness(1.07); }
.pv-hover-ink:not(g) { filter: drop-shadow(0 0 1px var(--pv-orange-600-a95)) drop-shadow(0 0 2.5px var(--pv-orange-400-a80)); }
.pv-axis-break-cut .pv-hover-ink { filter: none; cursor: move; }
.pv-axis-break-mask.pv-hover-ink { fill: var(--pv-c-f4a261); }
.pv-axis-break-mask.pv-annotation-selected { fill: var(--pv-c-5b9bf8); }

.pv-agenda-dragging { opacity: 0.4; }
.pv-agenda-drop {
  position: fixed;
  z-index: ${Z_INDEX.top - 1};
  display: none;
  border-radius: var(--pv-radius-2);
  background: var(--pv-accent);
  pointer-events: none;
}
.pv-agenda-drop.is-shown { display: block; }
.pv-agenda-grip { cursor: ew-resize; transition: opacity 120ms ease; }
.pv-agenda-grip:is(.is-shown, :hover) { opacity: 1; }
`;

/**
 * The focus layer lies one step below the hover tip and the inline editors, so it cannot cover
 * them. `is-autowidth` stands after `is-multiline` with equal weight, so a field with both classes
 * does not wrap unless a later rule says so. The native selection in a label editor is
 * transparent; `is-replacing` paints the whole field in the system's highlight colours instead.
 * The bubble's ellipse needs √2 ≈ 1.414 times the box, so 0.414 / 2 = 20.7% is added on each side:
 * a box 100 px wide gets an ellipse of about 141 px.
 */
const OVERLAYS = `
.pv-focus-layer { position: fixed; inset: 0; z-index: ${Z_INDEX.top - 1}; pointer-events: none; }
.pv-hover-tip {
  position: fixed;
  z-index: ${Z_INDEX.top};
  padding: 4px 8px;
  border-radius: var(--pv-radius-sm);
  background: var(--pv-foreground);
  color: var(--pv-background);
  font: var(--pv-weight-medium) var(--pv-text-sm) / var(--pv-leading-body) var(--pv-font-sans);
  white-space: pre;
  pointer-events: none;
}
.pv-hover-tip[hidden] { display: none; }
.pv-focus-box {
  position: absolute;
  box-sizing: border-box;
  border: 2px solid var(--pv-ring);
  background: var(--pv-blue-600-a5);
  box-shadow: var(--pv-shadow-ring-6);
}

.pv-caption-inline-edit, .pv-label-inline-edit {
  position: fixed;
  z-index: ${Z_INDEX.top};
  display: none;
  margin: 0;
  padding: 0;
  border: 0;
  background: none;
  white-space: pre;
}
.pv-caption-inline-edit { outline: 1px solid var(--pv-accent); outline-offset: 2px; }
.pv-caption-inline-edit.is-open { display: block; }
.pv-caption-inline-edit.is-multiline { white-space: pre-wrap; overflow-wrap: break-word; }
.pv-caption-inline-edit.is-autowidth { white-space: pre; }
.pv-caption-inline-edit.is-multiline.is-open, .pv-label-inline-edit.is-open { outline: 1px dashed currentColor; outline-offset: 4px; }
/* Not by opacity, whose transition would fade the text in after its field has gone. */
.pv-caption-editing, .pv-label-editing { fill-opacity: 0 !important; stroke-opacity: 0 !important; }
.pv-label-inline-edit { min-width: 1ch; }
.pv-label-inline-edit.is-open { display: inline-block; }
.pv-label-inline-edit::selection, .pv-label-inline-edit ::selection { background: transparent; }
.pv-label-inline-edit.is-replacing { background: Highlight !important; color: HighlightText !important; }
.pv-label-inline-edit.is-bubble { outline: none; }
/* An ellipse around a box is √2 times as large. */
.pv-label-inline-edit.is-bubble::before {
  content: "";
  position: absolute;
  inset: -20.7%;
  z-index: -1;
  border: 1px solid currentColor;
  border-radius: 50%;
  background: inherit;
}
.pv-label-token.is-active { background: var(--pv-c-f4c3b5); color: var(--pv-slate-900); }
.pv-label-token.is-editing { display: inline-block; min-width: 1ch; outline: 1px solid var(--pv-accent); background: var(--pv-background); color: var(--pv-slate-900); }
.pv-label-inline-edit.is-replacing .pv-label-token { outline: none; background: none; color: inherit; }
`;

/**
 * Menus are positioned against `pv-legend-wrap` and open 6 px above it. `is-below` has to reset
 * `bottom` to auto, because with both `top` and `bottom` set the height would be worked out from
 * them and collapse. The rule for `[hidden]` is needed since `display: flex` on an item overrides
 * the browser's own hiding. An item without `pv-item-icon` hides its icon by visibility, which
 * keeps the icon's room, so the texts of all items line up. The custom chart's menu and panel use
 * these classes too.
 */
const SMALL_MENUS = `
.pv-legend-wrap { position: relative; display: inline-flex; align-items: center; }
.pv-legend-menu {
  position: absolute;
  bottom: calc(100% + 6px);
  left: var(--pv-tip-shift, 0px);
  z-index: ${Z_INDEX.menu};
  display: none;
  box-sizing: border-box;
  min-width: 156px;
  padding: 6px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-lg);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  font-family: var(--pv-font-sans);
}
.pv-legend-menu.is-below { top: calc(100% + 6px); bottom: auto; }
.pv-legend-menu.is-open { display: flex; flex-direction: column; animation: pv-legend-menu-in ${FAST}; }
@keyframes pv-legend-menu-in { from { opacity: 0; translate: 0 6px; } }
.pv-legend-menu-sep { flex: none; height: 1px; margin: 4px 6px; background: var(--pv-border); }
.pv-legend-pos-item {
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 30px;
  padding: 0 10px;
  border: 0;
  border-radius: var(--pv-radius);
  background: transparent;
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1.3 var(--pv-font-sans);
  text-align: left;
  white-space: nowrap;
  cursor: pointer;
}
.pv-legend-pos-item[hidden] { display: none; }
.pv-legend-pos-item:is(:hover, :focus-visible) { background: var(--pv-surface-muted); }
.pv-legend-pos-item:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: -2px; }
.pv-legend-pos-item:disabled { opacity: 0.4; pointer-events: none; }
.pv-legend-pos-item .pv-icon { --icon-size: var(--pv-icon-menu); }
.pv-legend-pos-item:not(.pv-item-icon) .pv-icon { visibility: hidden; }
.pv-legend-pos-item .pv-sk {
  margin-left: auto;
  padding: 1px 5px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-4);
  font-size: var(--pv-text-2xs);
}
`;

/**
 * The banner is centred with `transform`, while the shake animates the separate `translate`
 * property. The two add up; a shake written with `transform` would throw the banner off centre
 * while it runs. The shake lasts 0.4 s, but the red look stays until the banner's timer removes
 * `is-rejected`. The button sets `pointer-events: auto` so that it can be clicked even if an
 * element around it has switched them off.
 */
const BANNER = `
.pv-place-banner {
  position: absolute;
  top: 8px;
  left: 50%;
  z-index: 10;
  display: none;
  align-items: center;
  gap: 8px;
  padding: 5px 5px 5px 12px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-hairline-shadow), var(--pv-shadow-raised);
  color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1.3 var(--pv-font-sans);
  white-space: nowrap;
  transform: translateX(-50%);
}
.pv-place-banner.is-open { display: flex; }
.pv-place-banner.is-rejected {
  background: color-mix(in oklab, var(--pv-danger) 8%, var(--pv-surface-raised));
  box-shadow: 0 0 0 1px var(--pv-danger), var(--pv-shadow-raised);
  color: var(--pv-danger);
  animation: pv-place-shake 0.4s;
}
.pv-place-dot { width: 7px; height: 7px; border-radius: 50%; background: var(--pv-accent); animation: pv-place-pulse 1.1s ease-in-out infinite; }
.is-rejected > .pv-place-dot { background: var(--pv-danger); }
.pv-place-banner button {
  height: 22px;
  padding: 0 9px;
  border: 1px solid var(--pv-border-strong);
  border-radius: var(--pv-radius-pill);
  background: transparent;
  color: var(--pv-text-secondary);
  font: inherit;
  font-size: var(--pv-text-xs);
  cursor: pointer;
  pointer-events: auto;
}
.pv-place-banner button:is(:hover, :focus-visible) { background: var(--pv-surface-muted); color: var(--pv-foreground); }
.pv-place-banner button:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 1px; }
@keyframes pv-place-shake { 20%, 60% { translate: -5px; } 40%, 80% { translate: 5px; } }
@keyframes pv-place-pulse { 50% { opacity: 0.5; scale: 0.6; } }
`;

/**
 * Animations are cut to 1 ms instead of being removed, so their end events still fire for code
 * that waits for them. One iteration also stops the endless pulse of the banner's dot.
 * `!important` is needed because a rule with two classes, or a later one, would otherwise set its
 * own duration. Transitions are switched off entirely, so those changes take effect at once and
 * send no `transitionend`. A rejected banner still turns red but does not shake.
 */
const REDUCED_MOTION = `
@media (prefers-reduced-motion: reduce) {
  [class^="pv-"], [class*=" pv-"], [class^="qd-"], [class*=" qd-"], [data-qd-graphic-id] {
    animation-duration: 1ms !important;
    animation-iteration-count: 1 !important;
  }
  .pv-fbar-layer *, .pv-tb-ghost, .pv-agenda-grip, [data-qd-graphic-id] { transition-property: none !important; }
  .pv-place-banner.is-rejected { animation: none; }
}
`;

/**
 * The order matters, as the later of two rules with equal weight wins. `REDUCED_MOTION` comes last
 * because its `animation: none` for a rejected banner weighs the same as the rule in `BANNER` that
 * starts the shake. The same holds inside `GRAPHICS`: `:where()` adds no weight, so the text
 * cursor of labels beats the general pointer just by standing after it. This constant must also
 * stay below its parts, which are read when the module loads.
 */
const SHEET = [GRAPHICS, OVERLAYS, TOOLBAR_STYLES, SMALL_MENUS, BANNER, REDUCED_MOTION].join("");
