/*
 * Makes a button with the switch role that mirrors a boolean owned by the caller. A click proposes
 * the opposite of the state on show, then the model is read back and displayed, whatever the owner
 * decided. The ARIA attribute carries the state for assistive technology, for the style sheet and
 * for the next click. When the model changes by another route, the owner has to call `sync`.
 */
import { injectStyle } from "../style/injectStyle";

export interface ToggleSwitchOptions {
  doc?: Document;
  label: string;
  /** Reads the owner's model; the switch keeps no state of its own. */
  checked: () => boolean;
  /** Tooltip for a state. */
  title?: (isOn: boolean) => string;
  /** May refuse: the switch then shows the model's state again. */
  onToggle: (next: boolean) => void;
}

export interface ToggleSwitch {
  readonly el: HTMLButtonElement;
  /** Reads the value again and shows it. */
  sync: () => void;
}

export function createToggleSwitch(options: ToggleSwitchOptions): ToggleSwitch {
  const { doc = document, label, checked, title, onToggle } = options;
  injectToggleStyles(doc);
  const el = doc.createElement("button");
  el.type = "button";
  el.className = "pv-ui-toggle";
  el.role = "switch";
  el.ariaLabel = label;
  const thumb = doc.createElement("span");
  thumb.className = "pv-ui-toggle-thumb";
  el.append(thumb);

  // Safe to repeat, as it only reads the model and overwrites what is shown; it never calls
  // `onToggle`.
  const sync = () => {
    const isOn = checked();
    el.ariaChecked = String(isOn);
    if (title) el.title = title(isOn);
  };
  el.addEventListener("click", () => {
    // The proposal comes from the displayed state and not from a fresh call of `checked`, so the
    // user gets the opposite of what they saw.
    onToggle(el.ariaChecked !== "true");
    // Runs as soon as `onToggle` returns. An owner that settles the change later, say after a
    // request, must call `sync` itself once the model is updated.
    sync();
  });
  // Sets the first state, without which the button would have no `aria-checked`.
  sync();
  return { el, sync };
}

function injectToggleStyles(doc: Document = document) {
  injectStyle("pv-ui-toggle-styles", TOGGLE_STYLES, doc);
}

const TOGGLE_STYLES = `
.pv-ui-toggle {
  position: relative;
  flex: none;
  box-sizing: border-box;
  width: 42px;
  height: 24px;
  margin: 0;
  padding: 3px;
  border: 0;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-control-track);
  overflow: hidden;
  cursor: pointer;
  transition: background-color var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-ui-toggle::before {
  content: "";
  position: absolute;
  inset: 0;
  background: var(--pv-control-on);
  opacity: 0;
  transition: opacity var(--pv-duration-standard) var(--pv-ease-standard);
}
.pv-ui-toggle[aria-checked="true"]::before { opacity: 1; }
.pv-ui-toggle-thumb {
  position: relative;
  display: block;
  width: 18px;
  height: 18px;
  border-radius: var(--pv-radius-pill);
  background: var(--pv-control-thumb);
  box-shadow: var(--pv-control-thumb-shadow);
  transition: translate var(--pv-duration-standard) var(--pv-ease-standard);
}
.pv-ui-toggle[aria-checked="true"] .pv-ui-toggle-thumb { translate: 18px; }
.pv-ui-toggle:disabled { opacity: var(--pv-disabled-opacity); cursor: not-allowed; }
@media (hover: hover) and (pointer: fine) {
  .pv-ui-toggle:enabled:hover { background: var(--pv-control-track-hover); }
}
.pv-ui-toggle:focus { outline: none; }
.pv-ui-toggle:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
@media (prefers-reduced-motion: reduce) {
  .pv-ui-toggle, .pv-ui-toggle::before, .pv-ui-toggle-thumb { transition: none; }
}
`;
