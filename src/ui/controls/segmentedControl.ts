/*
 * Renders a set of choices as radio buttons and keeps one current value for them. Clicks and keys
 * go through `select`, which updates the display and then reports; the owner's `set` updates the
 * display alone. Both work on the same `current`, which the key handler consults to avoid
 * reporting a choice that is already on. The list of buttons runs parallel to the list of choices,
 * so an index in one is valid in the other.
 */
import { injectStyle } from "../style/injectStyle";

export interface SegmentedChoice<Value> {
  value: Value;
  /** Tooltip and accessible name. */
  label: string;
  /** The button's content; a string is parsed as markup. */
  content: string | Element;
}

export interface SegmentedControlOptions<Value> {
  doc?: Document;
  /** Accessible name of the group. */
  label: string;
  value: Value;
  /**
   * Read again on every change, so the array must keep its order and length after creation.
   */
  choices: readonly SegmentedChoice<Value>[];
  onSelect: (value: Value) => void;
}

export interface SegmentedControl<Value> {
  readonly el: HTMLElement;
  /** Shows another value without reporting it. */
  set: (value: Value) => void;
}

/** A row of radio buttons of which one is on. A value that no choice has leaves all of them off. */
export function createSegmentedControl<Value>(
  options: SegmentedControlOptions<Value>,
): SegmentedControl<Value> {
  const { doc = document, label, choices, onSelect } = options;
  injectSegmentedStyles(doc);
  let current = options.value;

  const el = doc.createElement("div");
  el.className = "pv-ui-seg";
  el.role = "radiogroup";
  el.ariaLabel = label;
  const buttons = choices.map((choice) => {
    const button = doc.createElement("button");
    button.type = "button";
    button.className = "pv-ui-seg-btn";
    button.role = "radio";
    button.title = choice.label;
    button.ariaLabel = choice.label;
    if (typeof choice.content === "string") button.innerHTML = choice.content;
    else button.append(choice.content);
    // A click reports even when its choice is already on; the keyboard path does not.
    button.addEventListener("click", () => select(choice.value));
    return button;
  });
  el.append(...buttons);

  const set = (value: Value) => {
    current = value;
    // Compared by identity, so object values must be the same objects as in `choices`. With
    // duplicates the first match is the one shown as on.
    const checked = choices.findIndex((choice) => choice.value === value);
    buttons.forEach((button, index) => {
      button.ariaChecked = String(index === checked);
      // One button takes part in the Tab order and the arrow keys reach the rest. When nothing
      // matches, `checked` is -1 and the first button takes that role, or Tab would skip the
      // group.
      button.tabIndex = index === Math.max(0, checked) ? 0 : -1;
    });
  };
  const select = (value: Value) => {
    // The display changes first, so a listener that calls `set` to go back to another value has
    // the last word.
    set(value);
    onSelect(value);
  };

  el.addEventListener("keydown", (event) => {
    const focused = buttons.findIndex((button) => button.matches(":focus"));
    // Without a focused button, or for a key that `stepTo` doesn't know, the event passes on
    // untouched.
    const target = focused < 0 ? undefined : stepTo(event.key, focused, buttons.length - 1);
    if (target === undefined) return;
    // Arrow keys, Home and End would otherwise scroll the page as well, and handlers further up
    // would act on the same key.
    event.preventDefault();
    event.stopPropagation();
    buttons[target].focus();
    // Focus can stand on a button that is not the current one, so the value is compared, not the
    // position.
    if (choices[target].value !== current) select(choices[target].value);
  });
  set(current);
  return { el, set };
}

/**
 * Gives the index to move to, or undefined for other keys. With three choices `last` is 2: the
 * right arrow goes from 2 to 0 and the left arrow from 0 to 2. A single choice steps to itself.
 */
function stepTo(key: string, from: number, last: number) {
  if (key === "ArrowRight" || key === "ArrowDown") return from === last ? 0 : from + 1;
  if (key === "ArrowLeft" || key === "ArrowUp") return from === 0 ? last : from - 1;
  if (key === "Home") return 0;
  return key === "End" ? last : undefined;
}

function injectSegmentedStyles(doc: Document = document) {
  injectStyle("pv-ui-segmented-styles", SEGMENTED_STYLES, doc);
}

const SEGMENTED_STYLES = `
.pv-ui-seg {
  box-sizing: border-box;
  display: inline-flex;
  flex-wrap: wrap;
  gap: 2px;
  padding: 2px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-control);
  background: var(--pv-surface-muted);
}
.pv-ui-seg-btn {
  box-sizing: border-box;
  display: inline-grid;
  place-items: center;
  width: 32px;
  height: 28px;
  margin: 0;
  padding: 0;
  border: 1px solid transparent;
  border-radius: calc(var(--pv-radius-control) - 3px);
  background: transparent;
  color: var(--pv-muted-foreground);
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1 var(--pv-font-sans);
  cursor: pointer;
  transition: color var(--pv-duration-fast) var(--pv-ease-standard),
    background-color var(--pv-duration-fast) var(--pv-ease-standard),
    border-color var(--pv-duration-fast) var(--pv-ease-standard),
    box-shadow var(--pv-duration-fast) var(--pv-ease-standard);
}
@media (hover: hover) and (pointer: fine) { .pv-ui-seg-btn:hover { color: var(--pv-foreground); } }
.pv-ui-seg-btn:active { color: var(--pv-foreground); }
.pv-ui-seg-btn[aria-checked="true"] {
  border-color: var(--pv-border);
  background: var(--pv-surface);
  box-shadow: var(--pv-shadow-resting);
  color: var(--pv-foreground);
}
.pv-ui-seg-btn:focus { outline: none; }
.pv-ui-seg-btn:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: -2px; }
@media (prefers-reduced-motion: reduce) { .pv-ui-seg-btn { transition: none; } }
`;
