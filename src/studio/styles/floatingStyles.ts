import { Z_INDEX } from "../../ui/style/zIndex";

/** The Studio's own popovers, its toasts, the shortcuts sheet and the dialogs of exports. */
export const FLOATING_STYLES = `
.pvs-pop-chart { width: 440px; }
.pvs-pop-chart > :not(.pvs-pop-item) { grid-column: 1 / -1; }
.pvs-pop-chart:has(> .pvs-pop-item) { display: grid; grid-template-columns: 1fr 1fr; }
.pvs-starter-ic { display: inline-grid; flex: none; place-items: center; width: 28px; height: 28px; }
.pvs-starter-ic > svg { width: 100%; height: 100%; }
.pvs-pop-align { min-width: 220px; }
.pvs-pop-arch { min-width: 240px; max-height: min(640px, 100vh - 140px); }

.pvs-pop-versions { width: 320px; }
.pvs-versions { max-height: min(460px, 70vh); overflow-y: auto; }
.pvs-version-row { display: flex; align-items: center; gap: 8px; padding: 7px 6px 7px 10px; border-radius: var(--pv-radius-10); }
.pvs-version-row:hover { background: var(--pv-slate-900-a5); }
.pvs-version-id { flex: none; width: 26px; color: var(--faint); font-size: var(--pv-text-sm); font-variant-numeric: tabular-nums; }
.pvs-version-text { display: grid; flex: 1; min-width: 0; }
.pvs-version-text > b { overflow: hidden; color: var(--heading); font-weight: var(--pv-weight-medium); text-overflow: ellipsis; white-space: nowrap; }
.pvs-version-text > small { color: var(--muted); font-size: var(--pv-text-xs); }
.pvs-version-save { width: 100%; margin-top: 6px; }

/* Messages are centred on the slide's area or on Home's page, not on the window. */
.pvs-main, .pvs-hm-main { anchor-name: --pvs-content; }
.pvs-root .pv-snackbars { bottom: 84px; left: anchor(--pvs-content center, 50%); }
/* A message waits beneath a menu that was opened over it. */
.pvs-root:has(> .pvs-popover) .pv-snackbars { z-index: ${Z_INDEX.menu}; }

.pvs-sheet h2 { margin: 0; color: var(--heading); font-size: var(--pv-text-xl); font-weight: 600; letter-spacing: -0.02em; }
.pvs-sheet-cols { margin-top: 22px; columns: 3 240px; column-gap: 36px; }
.pvs-sheet-cols section { margin-bottom: 22px; break-inside: avoid; }
.pvs-sheet-cols h3 { margin: 0 0 6px; color: var(--faint); font-size: var(--pv-text-sm); font-weight: var(--pv-weight-medium); }
.pvs-sheet-row { display: flex; align-items: center; justify-content: space-between; gap: 12px; min-height: 30px; }
.pvs-sheet-keys { display: inline-flex; flex: none; gap: 4px; white-space: nowrap; }
.pvs-sheet-keys kbd {
  min-width: 22px;
  height: 22px;
  padding: 0 5px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-4);
  background: var(--ground);
  color: var(--body);
  font: inherit;
  font-size: var(--pv-text-xs);
  line-height: 20px;
  text-align: center;
}

.pvs-sheet.pvs-export-dlg { max-width: 560px; }
.pvs-sheet.pvs-confirm-dlg { max-width: 460px; }
.pvs-targets { display: grid; grid-template-columns: repeat(auto-fit, minmax(120px, 1fr)); gap: 12px; margin-top: 20px; }
.pvs-target {
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 8px;
  height: 88px;
  padding: 0;
  border: 1.5px solid var(--border);
  border-radius: var(--pv-radius-12);
  background: var(--surface);
  color: var(--body);
  transition: border-color 0.15s var(--ease), background-color 0.15s var(--ease);
}
.pvs-target b { font-weight: var(--pv-weight-medium); }
.pvs-target:hover { border-color: var(--border-strong); }
.pvs-target.is-on { border-color: var(--primary); background: var(--tint); color: var(--primary-hover); }
.pvs-dlg-option { display: flex; align-items: center; justify-content: space-between; gap: 12px; margin-top: 18px; }
.pvs-dlg-actions { display: flex; flex-wrap: wrap; gap: 8px; margin-top: 24px; }
.pvs-dlg-actions.is-center { justify-content: center; }
.pvs-dlg-note { margin: 10px 0 0; color: var(--muted); }
.pvs-dlg-note.is-error { color: var(--pv-danger); overflow-wrap: anywhere; }
.pvs-progress { height: 6px; margin-top: 22px; overflow: hidden; border-radius: var(--pv-radius-full); background: var(--border); }
.pvs-progress > i { display: block; width: 0; height: 100%; border-radius: inherit; background: var(--primary); transition: width 0.25s var(--ease); }
/* The moving bar would have the whole page behind the sheet blurred anew in every frame. */
.pvs-sheet-scrim:has(.pvs-progress) { backdrop-filter: none; }
.pvs-progress.is-indeterminate > i { width: 38%; animation: pvs-indeterminate 1.2s ease-in-out infinite; }
.pvs-dlg-done { display: grid; justify-items: center; text-align: center; }
.pvs-ok-mark {
  display: grid;
  place-items: center;
  width: 44px;
  height: 44px;
  margin-bottom: 14px;
  border-radius: 50%;
  background: var(--pv-success-subtle);
  color: var(--pv-success);
}
`;
