/*
 * Builds one string of rules when the module loads, with two icons set into it as data URLs;
 * whoever imports the string has to put it into a page. Chips inside a card are left out by
 * `:not(.pvs-card *)`, which also adds a class's weight, so these rules beat a plain `.pvs-chip`
 * rule in whatever order the sheets come. The checkbox rules sit in `:where()` and weigh nothing:
 * a single class overrides them, and the checked rule must stay after the general one. The
 * toggle's 16px thumb starts 2px in and moves 14px, ending at 32 of 34px with the same gap.
 */
import { iconDataUrl } from "../../ui/icons";

/**
 * The colour is a literal because an SVG used as a background image can't read the page's custom
 * properties. The select drops its native arrow with `appearance: none` and shows this one
 * instead: 14px wide and 8px from the edge, it takes 22 of the 28px of right padding and leaves
 * 6px before the text. A later `background` shorthand on the select would remove it.
 */
const CHEVRON = iconDataUrl("chevronDown", { stroke: 2, accent: "#737373" });

/** The form controls that the Studio's panels, its dialogs and Home share. */
export const FIELD_STYLES = `
.pvs-fld { display: grid; gap: 5px; min-width: 0; }
.pvs-fld > span, .pvs-fld-title { color: var(--muted); font-size: var(--pv-text-sm); font-weight: 600; }
.pvs-fld textarea.pvs-input { height: auto; min-height: 64px; padding: 8px 10px; line-height: 1.45; resize: vertical; }
.pvs-fld-2 { display: grid; grid-template-columns: 1fr 1fr; gap: 12px; }

.pvs-sw { position: relative; flex: none; width: 36px; height: 36px; border-radius: var(--pv-radius-10); cursor: pointer; }
.pvs-sw > i { position: absolute; inset: 0; border-radius: inherit; box-shadow: inset 0 0 0 1px var(--pv-slate-900-a15); }
.pvs-sw > input { position: absolute; inset: 0; width: 100%; height: 100%; margin: 0; padding: 0; opacity: 0; cursor: pointer; }
.pvs-sw:focus-within { outline: 2px solid var(--primary); outline-offset: 2px; }

.pvs-chips { display: flex; flex-wrap: wrap; gap: 6px; }
.pvs-chip:not(.pvs-card *), .pvs-chip-add {
  height: 28px;
  padding: 0 11px;
  border: 1.5px solid var(--border);
  background: var(--surface);
  font-size: var(--pv-text-sm);
  font-weight: 600;
  transition: color 0.15s var(--ease), background-color 0.15s var(--ease), border-color 0.15s var(--ease);
}
.pvs-chip:not(.pvs-card *):hover { border-color: var(--border-strong); }
.pvs-chip.is-on:not(.pvs-card *) { border-color: var(--primary); background: var(--tint); color: var(--primary-hover); }
.pvs-chip-add { width: 110px; border-radius: var(--pv-radius-full); font-weight: var(--pv-weight-regular); }
.pvs-chip-add:focus { outline: none; border-color: var(--primary); }

.pvs-toggle {
  position: relative;
  flex: none;
  width: 34px;
  height: 20px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-full);
  background: var(--border-strong);
  transition: background-color 0.15s var(--ease);
}
.pvs-toggle::after {
  content: "";
  position: absolute;
  top: 2px;
  left: 2px;
  width: 16px;
  height: 16px;
  border-radius: 50%;
  background: var(--surface);
  box-shadow: var(--pv-control-thumb-shadow);
  transition: translate 0.15s var(--ease);
}
.pvs-toggle[aria-pressed="true"] { background: var(--primary); }
.pvs-toggle[aria-pressed="true"]::after { translate: 14px; }

.pvs-btn.is-busy { opacity: 0.6; pointer-events: none; }
.pvs-select {
  width: 100%;
  height: 34px;
  padding: 0 28px 0 10px;
  border: 1.5px solid var(--border);
  border-radius: var(--pv-radius-8);
  appearance: none;
  background: var(--surface) url("${CHEVRON}") right 8px center / 14px 14px no-repeat;
  font-size: var(--pv-text-base);
  text-overflow: ellipsis;
  transition: border-color 0.15s var(--ease);
}
.pvs-select:hover { border-color: var(--border-strong); }
.pvs-select:focus { outline: none; border-color: var(--primary); }

:where(.pvs-root) :where(input[type="checkbox"]) {
  flex: none;
  width: 16px;
  height: 16px;
  margin: 0;
  border: 1.5px solid var(--border-strong);
  border-radius: var(--pv-radius-4);
  appearance: none;
  background: var(--surface) center / 12px 12px no-repeat;
}
:where(.pvs-root) :where(input[type="checkbox"]:checked) {
  border-color: var(--primary);
  background-color: var(--primary);
  background-image: url("${iconDataUrl("check", { stroke: 3, accent: "#ffffff" })}");
}
`;
