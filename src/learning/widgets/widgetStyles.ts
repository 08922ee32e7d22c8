/*
 * Puts the look of the shared learning widgets into the page as one stylesheet, along with the
 * button styles they rely on. The sheet is tied to the widgets only by the names in its selectors,
 * so a class renamed here must be renamed where the elements are built, and the compiler won't
 * notice a mismatch. The widgets show a change of state by switching a class such as `is-done` or
 * `is-over`, or the `data-tone` attribute, and leave the colours to these rules.
 */
import { injectButtonStyles } from "../../ui/controls/button";
import { injectStyle } from "../../ui/style/injectStyle";

/** Styles shared by the wizard and the Styles pages. They use the Studio's colours and form controls. */
export function injectWidgetStyles(): void {
  // The sheet below has no rules for buttons, yet the drop zone, the picker's footer and the icon
  // buttons are made with `createButton`, so that look has to be injected too.
  injectButtonStyles();
  // The constant is declared below the function and is read only when the function runs. A call
  // made while this module is still loading would therefore throw.
  injectStyle("pvs-learning-widget-styles", WIDGET_STYLES);
}

/**
 * Pills and the picker are hidden with the `hidden` attribute, so their rules set no `display`,
 * which would override it. A stage has three columns: its name, a flexible bar and its result. Up
 * to 640px wide there are two, and the bar moves to a second row across both. The bar's fill
 * starts at width 0 and gets its width inline. The picker's footer sticks to the bottom so that
 * its button stays in view while the list scrolls, and needs its own background to cover the rows
 * beneath.
 */
const WIDGET_STYLES = `
.pvs-ln-note { margin: 0; color: var(--muted); font-size: var(--pv-text-base); }
.pvs-ln-error {
  margin: 0;
  padding: 10px 14px;
  border-radius: var(--pv-radius-8);
  background: var(--pv-red-50);
  color: var(--pv-red-800);
  font-size: var(--pv-text-base);
  overflow-wrap: anywhere;
}
.pvs-ln-pill {
  flex: none;
  padding: 0 10px;
  border-radius: var(--pv-radius-full);
  background: var(--ground);
  color: var(--pv-slate-600);
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  line-height: 24px;
  white-space: nowrap;
}
.pvs-ln-pill[data-tone="ok"] { background: var(--pv-green-100); color: var(--pv-green-800); }
.pvs-ln-pill[data-tone="primary"] { background: var(--tint); color: var(--primary-hover); }
.pvs-ln-pill[data-tone="amber"] { background: var(--pv-amber-100); color: var(--pv-amber-800); }
.pvs-ln-pill[data-tone="danger"] { background: var(--pv-red-100); color: var(--pv-red-800); }

.pvs-ln-bar { display: block; height: 6px; overflow: hidden; border-radius: var(--pv-radius-full); background: var(--border); }
.pvs-ln-bar > i {
  display: block;
  width: 0;
  height: 100%;
  border-radius: inherit;
  background: var(--primary);
  transition: width 0.35s var(--ease), background-color 0.35s var(--ease);
}
.pvs-ln-stages { display: grid; gap: 12px; font-size: var(--pv-text-base); }
.pvs-ln-stage { display: grid; grid-template-columns: 160px minmax(40px, 1fr) 210px; align-items: center; gap: 4px 14px; }
.pvs-ln-stage > b { color: var(--heading); font-weight: var(--pv-weight-medium); }
.pvs-ln-stage.is-done .pvs-ln-bar > i { background: var(--pv-green-500); }
.pvs-ln-result {
  overflow: hidden;
  color: var(--muted);
  font-size: var(--pv-text-sm);
  font-variant-numeric: tabular-nums;
  text-align: right;
  text-overflow: ellipsis;
  white-space: nowrap;
}

.pvs-ln-drop {
  display: grid;
  justify-items: center;
  gap: 10px;
  padding: 24px 16px;
  border: 1.5px dashed var(--border-strong);
  border-radius: var(--pv-radius-12);
  background: var(--pv-slate-50);
  transition: border-color 0.15s var(--ease), background-color 0.15s var(--ease);
}
.pvs-ln-drop.is-over { border-color: var(--primary); background: var(--tint); }
.pvs-ln-drop > b { color: var(--heading); font-weight: var(--pv-weight-medium); }
.pvs-ln-drop-mark { display: grid; place-items: center; width: 40px; height: 40px; border-radius: 50%; background: var(--pv-blue-100); color: var(--primary); }
.pvs-ln-drop-actions { display: flex; flex-wrap: wrap; justify-content: center; gap: 8px; margin-top: 2px; }

.pvs-ln-picker { max-height: 220px; overflow-y: auto; border: 1px solid var(--border); border-radius: var(--pv-radius-10); }
.pvs-ln-picker > label { display: flex; align-items: center; gap: 10px; padding: 9px 14px; cursor: pointer; }
.pvs-ln-picker > label:hover { background: var(--pv-slate-50); }
.pvs-ln-picker > p { padding: 16px; text-align: center; }
.pvs-ln-picker > footer {
  position: sticky;
  bottom: 0;
  display: flex;
  justify-content: flex-end;
  padding: 8px 10px;
  border-top: 1px solid var(--border);
  background: var(--surface);
}

.pvs-ln-decks { border: 1px solid var(--border); border-radius: var(--pv-radius-10); }
.pvs-ln-decks:empty { display: none; }
.pvs-ln-deck { display: flex; align-items: center; gap: 10px; height: 44px; padding: 0 8px 0 14px; color: var(--muted); }
.pvs-ln-deck + .pvs-ln-deck { border-top: 1px solid var(--pv-border); }
.pvs-ln-deck.is-new { animation: pvs-fade 0.25s var(--ease); }
.pvs-ln-deck > .pvs-ln-note { flex: none; font-size: var(--pv-text-sm); font-variant-numeric: tabular-nums; }
.pvs-ln-deck > .pvs-ln-note.is-error { color: var(--pv-red-700); }
.pvs-ln-deck-name {
  flex: 1;
  min-width: 0;
  overflow: hidden;
  color: var(--heading);
  font-size: var(--pv-text-base);
  font-weight: var(--pv-weight-medium);
  text-overflow: ellipsis;
  white-space: nowrap;
}

/* Reads as text until it is pointed at. */
.pvs-ln-inline {
  width: 100%;
  min-width: 0;
  height: 30px;
  padding: 0 7px;
  border: 1.5px solid transparent;
  border-radius: var(--pv-radius-8);
  background: none;
  color: var(--heading);
  font-weight: var(--pv-weight-medium);
  text-overflow: ellipsis;
  transition: border-color 0.15s var(--ease);
}
.pvs-ln-inline::placeholder { color: var(--faint); }
.pvs-ln-inline:hover { border-color: var(--border); }
.pvs-ln-inline:focus { outline: none; border-color: var(--primary); background: var(--surface); }

@media (max-width: 640px) {
  .pvs-ln-stage { grid-template-columns: auto minmax(0, 1fr); }
  .pvs-ln-stage > .pvs-ln-bar { grid-area: 2 / 1 / auto / -1; }
}
@media (prefers-reduced-motion: reduce) {
  .pvs-ln-bar > i { transition: none; }
  .pvs-ln-deck.is-new { animation: none; }
}
`;
