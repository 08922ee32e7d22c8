/**
 * Styles the dropdown's closed display, its menu with the options, and the range panel. Options
 * that are swatches are excluded by `:not(.qd-swatch)`, so the swatch rules alone shape them. The
 * menu scrolls beyond 320px or the window height less 16px: in a window 300px high it stops at
 * 284px. The range panel's larger limit wins over the menu's only by standing later, as does the
 * hover of a selected option over the plain hover. `min-width: 0` along the flex chain lets long
 * titles shrink to an ellipsis, and inset focus rings aren't clipped by the scrolling menu.
 */
export const DROPDOWN_STYLES = `
.qd-dropdown { display: flex; min-width: 0; }
.qd-dropdown-display {
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  min-height: 34px;
  margin: 0;
  padding: 4px 10px 4px 12px;
  border: 1px solid var(--pv-input);
  border-radius: var(--pv-radius-control);
  appearance: none;
  background: var(--qd-panel-bg);
  color: var(--qd-text);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1.3 var(--qd-font);
  letter-spacing: var(--pv-tracking-body);
  text-align: left;
  cursor: pointer;
  transition: border-color var(--qd-transition);
}
.qd-dropdown:focus-within .qd-dropdown-display, .qd-dropdown-display--open { border-color: var(--qd-text); }
.qd-dropdown-display:focus { outline: none; }
.qd-dropdown-display:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: -2px; }
.qd-dropdown-preview { flex: 1; min-width: 0; }
.qd-dropdown-content { display: flex; align-items: center; gap: 8px; min-width: 0; }
.qd-dropdown-leading { flex: none; display: flex; align-items: center; gap: 4px; }
.qd-dropdown-text { flex: 1; display: flex; flex-direction: column; min-width: 0; }
.qd-dropdown-title, .qd-dropdown-description { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.qd-dropdown-description { color: var(--qd-text-muted); font-size: var(--pv-text-xs); font-weight: var(--pv-weight-regular); }
.qd-dropdown-caret {
  flex: none;
  display: flex;
  flex-direction: column;
  color: var(--qd-text-muted);
  font-size: 6px;
  line-height: 1.2;
}
.qd-dropdown-menu, .qd-dropdown-menu * { box-sizing: border-box; }
.qd-dropdown-menu {
  display: flex;
  flex-direction: column;
  gap: 1px;
  max-height: min(320px, calc(100vh - 16px));
  padding: 6px;
  overflow-y: auto;
  border: 1px solid var(--qd-border);
  border-radius: var(--qd-radius-popup);
  outline: none;
  background: var(--qd-surface);
  box-shadow: var(--pv-shadow-floating);
  color: var(--qd-text);
  font: var(--pv-weight-medium) var(--pv-text-sm) / 1.3 var(--qd-font);
  letter-spacing: var(--pv-tracking-body);
}
.qd-dropdown-option:not(.qd-swatch) {
  flex: none;
  width: 100%;
  min-height: 32px;
  padding: 5px 10px;
  border: 0;
  border-radius: var(--qd-radius-option);
  background: transparent;
  color: inherit;
  font: inherit;
  letter-spacing: inherit;
  text-align: left;
  cursor: pointer;
  transition: background-color var(--qd-transition), color var(--qd-transition);
}
.qd-dropdown-option:not(.qd-swatch):is(:hover, :focus-visible) { background: var(--pv-surface-muted); }
.qd-dropdown-option:not(.qd-swatch):focus { outline: none; }
.qd-dropdown-option:not(.qd-swatch):focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: -2px; }
.qd-dropdown-option--selected:not(.qd-swatch) { background: var(--pv-accent-subtle); color: var(--pv-accent-strong); }
.qd-dropdown-option--selected:not(.qd-swatch):hover { background: var(--pv-blue-600-a16); }
.qd-dropdown-recents { display: flex; flex-wrap: wrap; gap: 4px; padding: 4px 6px 8px; border-bottom: 1px solid var(--pv-border-subtle); }
.qd-dropdown-recents-label { width: 100%; color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
@media (hover: hover) and (pointer: fine) { .qd-dropdown-display:hover { border-color: var(--qd-text); } }

.qd-rangepanel { max-height: min(480px, calc(100vh - 24px)); }
.qd-rangepanel-section { display: flex; flex-direction: column; gap: 8px; padding: 8px 6px; }
.qd-rangepanel-section + .qd-rangepanel-section { border-top: 1px solid var(--pv-border-subtle); }
.qd-rangepanel-section-head { display: flex; align-items: center; gap: 8px; }
.qd-rangepanel-section-text { flex: 1; min-width: 0; }
.qd-rangepanel-section-title { font-size: var(--pv-text-sm); }
.qd-rangepanel-section-subtitle {
  overflow: hidden;
  color: var(--qd-text-muted);
  font-size: var(--pv-text-xs);
  font-weight: var(--pv-weight-regular);
  text-overflow: ellipsis;
  white-space: nowrap;
}
`;
