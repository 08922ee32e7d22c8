/*
 * Builds the stylesheet for the number-format rows, the scale menu and the tip as one string, and
 * hands it to `injectStyle` on request. The string is put together once, when the module loads:
 * the stacking order is filled in from `Z_INDEX`, while colours and fonts stay `--pv-*` variables
 * that the browser resolves. `FormatControls` requests it in its constructor and then changes the
 * look through state alone, such as the `is-active` class, `hidden` and `disabled`.
 */
import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

/**
 * Runs again for each `FormatControls` that is constructed, with the same id and the same text. It
 * reads a constant declared further down, which works because the calls come after the module has
 * been evaluated.
 */
export function injectFormatControlStyles(): void {
  injectStyle("plovinta-format-controls-ui-styles", FORMAT_CONTROL_STYLES);
}

/**
 * Duration and easing that follow a property name in a `transition`. Each property in a
 * comma-separated list needs its own pair, hence the repeated insertions. It must stand above the
 * stylesheet, whose template reads it at load.
 */
const FAST = "var(--pv-duration-fast) var(--pv-ease-standard)";

/**
 * Order matters between rules of equal specificity: `.is-active` follows `:hover` to keep its
 * background, and `.pv-fmt-scale` follows `.pv-fmt-btn` to override its padding. The `[hidden]`
 * rule is needed because the `display` set by a class would otherwise beat the attribute, and
 * hidden pills would show. The 48px minimum of an input equals the floor in `autosize`, and
 * `border-box` makes that width include padding and border. The scale button's 60px leave 37px for
 * text after padding, borders, gap and the 8px chevron; longer text is cut with an ellipsis, and
 * the full text is in the button's title.
 */
const FORMAT_CONTROL_STYLES = `
:root {
  --pv-fmt-radius-btn: calc(var(--pv-radius-control) - 6px);
  --pv-fmt-radius-input: calc(var(--pv-radius-control) - 5px);
  --pv-fmt-radius-menu: calc(var(--pv-radius-panel) - 8px);
  --pv-fmt-radius-option: calc(var(--pv-radius-panel) - 12px);
}
.pv-fmt-row, .pv-fmt-row * { box-sizing: border-box; }
.pv-fmt-row {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 6px;
  color: var(--pv-foreground);
  font: var(--pv-text-sm) / 1 var(--pv-font-sans);
}
.pv-fmt-row[hidden], .pv-fmt-row [hidden] { display: none; }

.pv-fmt-btn, .pv-fmt-input {
  box-sizing: border-box;
  height: 26px;
  margin: 0;
  border: 1px solid var(--pv-border-strong);
  outline: none;
  background: var(--pv-surface);
  color: var(--pv-foreground);
  font: var(--pv-text-sm) / 1 var(--pv-font-sans);
}
.pv-fmt-btn {
  display: inline-flex;
  align-items: center;
  justify-content: center;
  min-width: 26px;
  padding: 0 7px;
  border-radius: var(--pv-fmt-radius-btn);
  font-weight: var(--pv-weight-medium);
  white-space: nowrap;
  cursor: pointer;
  transition: background-color ${FAST}, border-color ${FAST}, color ${FAST};
}
.pv-fmt-btn:hover { background: var(--pv-surface-muted); }
.pv-fmt-btn:focus-visible, .pv-fmt-scale-option:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: -2px; }
.pv-fmt-btn.is-active {
  border-color: color-mix(in oklab, var(--pv-accent) 35%, var(--pv-border));
  background: var(--pv-accent-subtle);
  color: var(--pv-accent-strong);
}
.pv-fmt-btn.is-active:hover { background: color-mix(in oklab, var(--pv-accent) 8%, var(--pv-accent-subtle)); }
.pv-fmt-btn:disabled { opacity: 0.42; pointer-events: none; }
.pv-fmt-icon-btn { padding: 0 5px; }
.pv-fmt-btn svg { display: block; }
.pv-fmt-pill { border-radius: var(--pv-radius-pill); }

.pv-fmt-input {
  min-width: 48px;
  max-width: 100%;
  padding: 0 6px;
  border-radius: var(--pv-fmt-radius-input);
  text-align: center;
  transition: border-color ${FAST};
}
.pv-fmt-input::placeholder { color: var(--pv-text-muted); }
.pv-fmt-input:focus { border-color: var(--pv-foreground); }
@media (hover: hover) and (pointer: fine) { .pv-fmt-input:hover { border-color: var(--pv-foreground); } }
.pv-fmt-sep { align-self: stretch; width: 1px; margin: 0 2px; background: var(--pv-border); }

/* a fixed width keeps the row on one line, whichever factor it names */
.pv-fmt-scale { justify-content: space-between; gap: 3px; width: 60px; padding: 0 5px; }
.pv-fmt-scale[aria-expanded="true"] { border-color: var(--pv-foreground); background: var(--pv-surface-muted); }
.pv-fmt-scale-label { overflow: hidden; line-height: 24px; text-overflow: ellipsis; }
.pv-fmt-scale-chevron { flex: none; color: var(--pv-text-muted); }
.pv-fmt-scale-menu {
  position: fixed;
  z-index: ${Z_INDEX.top};
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  gap: 1px;
  padding: 4px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-fmt-radius-menu);
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
}
.pv-fmt-scale-option {
  padding: 6px 10px;
  border: 0;
  border-radius: var(--pv-fmt-radius-option);
  outline: none;
  background: transparent;
  color: var(--pv-foreground);
  font: var(--pv-weight-regular) var(--pv-text-sm) / 1.3 var(--pv-font-sans);
  text-align: left;
  white-space: nowrap;
  cursor: pointer;
  transition: background-color var(--pv-duration-instant) var(--pv-ease-standard);
}
.pv-fmt-scale-option:is(:hover, :focus-visible) { background: var(--pv-surface-muted); }
.pv-fmt-scale-option.is-active {
  background: var(--pv-accent-subtle);
  color: var(--pv-accent-strong);
  font-weight: var(--pv-weight-medium);
}

.pv-fmt-tip {
  position: fixed;
  z-index: ${Z_INDEX.top};
  display: none;
  padding: 4px 6px;
  border: 1px solid color-mix(in oklab, var(--pv-background) 14%, var(--pv-foreground));
  border-radius: var(--pv-radius);
  background: var(--pv-foreground);
  box-shadow: var(--pv-shadow-raised);
  color: var(--pv-background);
  font: var(--pv-text-xs) / 1.3 var(--pv-font-sans);
  white-space: nowrap;
  pointer-events: none;
}
.pv-fmt-tip.is-open { display: block; }
.pv-fmt-tip kbd {
  display: inline-block;
  margin-left: 5px;
  padding: 1px 4px;
  border-radius: var(--pv-radius-4);
  background: color-mix(in oklab, var(--pv-background) 16%, transparent);
  font: var(--pv-weight-medium) var(--pv-text-2xs) / 1.3 var(--pv-font-sans);
}
@media (prefers-reduced-motion: reduce) { .pv-fmt-btn, .pv-fmt-input, .pv-fmt-scale-option { transition: none; } }
`;
