/*
 * Supplies the look of the library page: the title line, the add form, the filter bar, the cards
 * and the empty state. One string holds all the rules, and the exported function passes it to
 * `injectStyle` under a fixed id. The rules aren't complete by themselves: the `pvs-grid-in`
 * animation and custom properties such as `--muted` have to come from other sheets.
 */
import { injectStyle } from "../../ui/style/injectStyle";

/** Builds on Home's sheet, which has the panel, the list head, the grid and the search field. */
export function injectLibraryPageStyles(): void {
  // `LIBRARY_STYLES` is a `const` declared further down, so this may run only after the module has
  // been evaluated. A call during evaluation would throw a ReferenceError.
  injectStyle("pvs-library-page-styles", LIBRARY_STYLES);
}

/**
 * A card's entry waits 30 ms for each step of `--i`, which `enterGrid` caps at 14, so the longest
 * delay is 420 ms; `backwards` holds the first keyframe until then. The thumbnail's shade is an
 * `::after`, which would paint over the buttons without their `z-index`, and `isolation` keeps
 * that `z-index` inside the thumbnail. `translate: -50%` centres the use button, so the hover rule
 * has to repeat it when it takes away the 4px drop. `:focus-within` shows the buttons to keyboard
 * users too. Inside this template literal, a backtick or a dollar sign with a brace would break
 * the string.
 */
const LIBRARY_STYLES = `
.pvs-lp-title { display: flex; align-items: baseline; gap: 10px; }
.pvs-lp-total { color: var(--muted); font-size: var(--pv-text-lg); font-variant-numeric: tabular-nums; }
.pvs-lp-actions { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; }
.pvs-lp .is-busy { opacity: 0.6; pointer-events: none; }

.pvs-lp-add {
  display: flex;
  align-items: center;
  gap: 10px;
  margin-bottom: 20px;
  padding: 12px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-12);
  background: var(--pv-slate-50);
  animation: pvs-grid-in 0.25s var(--ease);
}
.pvs-lp-add .pvs-select { flex: 1 1 0; min-width: 0; max-width: 260px; }
.pvs-lp-add .pv-ui-btn--primary { margin-left: auto; }
.pvs-lp-none, .pvs-lp-to { color: var(--muted); font-size: var(--pv-text-base); }
.pvs-lp-none { padding-left: 6px; }

.pvs-lp-bar { margin-bottom: 24px; padding-bottom: 18px; border-bottom: 1px solid var(--border); }
.pvs-lp-chips { min-height: 28px; }
.pvs-lp-chips .pvs-chip { gap: 6px; }
.pvs-lp-count { font-variant-numeric: tabular-nums; font-weight: var(--pv-weight-regular); opacity: 0.7; }
.pvs-lp-dot { flex: none; width: 8px; height: 8px; border-radius: 50%; }

.pvs-lp-card { min-width: 0; animation: pvs-grid-in 0.35s var(--ease) calc(var(--i, 0) * 30ms) backwards; }
.pvs-lp-thumb { isolation: isolate; }
.pvs-lp-thumb::after {
  content: "";
  position: absolute;
  inset: 45% 0 0;
  background: linear-gradient(transparent, var(--pv-slate-900-a35));
  pointer-events: none;
}
.pvs-lp-thumb > button { position: absolute; z-index: 1; }
.pvs-lp-thumb::after, .pvs-lp-thumb > button { opacity: 0; transition: opacity 0.15s var(--ease), translate 0.15s var(--ease); }
.pvs-lp-thumb > .pvs-lp-use { bottom: 8px; left: 50%; height: 28px; padding: 0 12px; translate: -50% 4px; }
.pvs-lp-thumb > .pvs-lp-del { top: 6px; right: 6px; background: var(--surface); box-shadow: var(--pv-control-thumb-shadow); }
.pvs-lp-thumb > .pvs-lp-del:enabled:hover { color: var(--pv-danger); }
.pvs-lp-card:is(:hover, :focus-within) .pvs-lp-thumb { box-shadow: var(--pv-shadow-raised); translate: 0 -2px; }
.pvs-lp-card:is(:hover, :focus-within) .pvs-lp-thumb::after,
.pvs-lp-card:is(:hover, :focus-within) .pvs-lp-thumb > button { opacity: 1; }
.pvs-lp-card:is(:hover, :focus-within) .pvs-lp-use { translate: -50% 0; }
.pvs-lp-meta { display: flex; align-items: center; justify-content: space-between; gap: 8px; padding: 0 2px; color: var(--muted); font-size: var(--pv-text-sm); }
.pvs-lp-deck { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.pvs-lp-tag {
  display: inline-flex;
  flex: none;
  align-items: center;
  gap: 5px;
  height: 18px;
  padding: 0 7px;
  border-radius: var(--pv-radius-full);
  background: var(--ground);
  color: var(--pv-slate-600);
  font-size: var(--pv-text-xs);
}
.pvs-lp-tag .pvs-lp-dot { width: 6px; height: 6px; }

.pvs-lp-empty {
  display: grid;
  grid-column: 1 / -1;
  justify-items: center;
  gap: 16px;
  padding: 72px 24px 80px;
  border: 1px dashed var(--border-strong);
  border-radius: var(--pv-radius-12);
}
.pvs-lp-empty h2 { margin: 0; color: var(--heading); font-size: var(--pv-text-lg); font-weight: 600; }
.pvs-lp-mark { display: grid; place-items: center; width: 68px; height: 68px; border-radius: var(--pv-radius-16); background: var(--tint); color: var(--primary); }
.pvs-lp-mark .pvs-ic { width: 36px; height: 36px; }
`;
