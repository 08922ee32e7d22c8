/*
 * Builds native button elements and supplies the style sheet that gives them their look. A
 * caller's options become a class list of one base class, one variant class, one size class and
 * any extra class, and the rules in the sheet match on those names. The factory adds the sheet to
 * the target document before it creates the element. Markup that only borrows the class string
 * needs a separate call for the sheet. No state is kept here: disabled and hidden are read from
 * the element by the CSS.
 */
import { injectStyle } from "../style/injectStyle";

/**
 * Each name becomes the end of a class such as `pv-ui-btn--ghost`, so a name added here needs a
 * matching rule in `BUTTON_STYLES`, with its own disabled, hover and active rules where the shared
 * ones don't suit.
 */
export type ButtonVariant =
  "primary" | "secondary" | "ghost" | "muted" | "destructive" | "destructive-outline" | "toolbar";
/**
 * The first four sizes share one type style and differ in height and padding. `icon` is a fixed 28
 * px square, and `bar` has a minimum width of 32 px and grows with its content.
 */
export type ButtonSize = "xs" | "sm" | "md" | "lg" | "icon" | "bar";

export interface ButtonOptions {
  /**
   * The document that creates the element and receives the styles; the global one when left out.
   */
  doc?: Document;
  variant?: ButtonVariant;
  size?: ButtonSize;
  /**
   * Comes last in the class list. Its place there gives it no precedence, as the cascade goes by
   * specificity and by the order of the rules.
   */
  className?: string;
  /** Markup from `iconSvg`; stands before the label. */
  icon?: string;
  label?: string;
  /** For buttons that show no words. */
  ariaLabel?: string;
  onClick?: (event: MouseEvent) => void;
  /**
   * Ends the click listener when aborted; the element itself stays where it is. Without a signal
   * the listener lasts as long as the button.
   */
  signal?: AbortSignal;
}

/** The caller attaches the button, and disables or hides it through the element itself. */
export function createButton(options: ButtonOptions = {}): HTMLButtonElement {
  const { doc = document, icon, label = "", ariaLabel, onClick, signal } = options;
  injectButtonStyles(doc);
  const button = doc.createElement("button");
  // A button without a type submits the form it stands in.
  button.type = "button";
  // Options left undefined fall through to the defaults of `buttonClassName`, so a bare call gives
  // `pv-ui-btn pv-ui-btn--secondary pv-ui-btn--md`.
  button.className = buttonClassName(options.variant, options.size, options.className);
  // Has to run before the label is added, because setting `innerHTML` replaces all the children.
  // The string is parsed as it stands, so it must be markup from the program and not text a user
  // typed.
  if (icon) button.innerHTML = icon;
  // `append` turns a string into a text node, so characters such as `<` in a label show as typed.
  if (label) button.append(label);
  if (ariaLabel) button.setAttribute("aria-label", ariaLabel);
  // If the signal has already been aborted, the browser adds no listener and the button does
  // nothing on a click.
  if (onClick) button.addEventListener("click", onClick, { signal });
  return button;
}

/** For buttons written as markup; their page calls `injectButtonStyles`. */
export function buttonClassName(variant: ButtonVariant = "secondary", size: ButtonSize = "md", extra = "") {
  // Dropping empty parts keeps a trailing space out when there is no extra class: "ghost" and "sm"
  // give `pv-ui-btn pv-ui-btn--ghost pv-ui-btn--sm`.
  return ["pv-ui-btn", `pv-ui-btn--${variant}`, `pv-ui-btn--${size}`, extra].filter(Boolean).join(" ");
}

/**
 * Pass the document that will hold the buttons; styles put into one document don't reach a frame
 * or window with another.
 */
export function injectButtonStyles(doc: Document = document) {
  injectStyle("pv-ui-button-styles", BUTTON_STYLES, doc);
}

// Variants stay at the weight of one class, so that a module's own class can change a single property.
export const BUTTON_STYLES = `
.pv-ui-btn {
  box-sizing: border-box;
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 5px;
  margin: 0;
  border: 1px solid transparent;
  border-radius: var(--pv-radius-control);
  font-family: var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  white-space: nowrap;
  text-decoration: none;
  cursor: pointer;
  -webkit-tap-highlight-color: transparent;
  transition: color var(--pv-duration-fast) var(--pv-ease-standard),
    background-color var(--pv-duration-fast) var(--pv-ease-standard),
    border-color var(--pv-duration-fast) var(--pv-ease-standard),
    opacity var(--pv-duration-fast) var(--pv-ease-standard),
    box-shadow var(--pv-duration-fast) var(--pv-ease-standard);
}
.pv-ui-btn[hidden] { display: none; }
.pv-ui-btn:focus { outline: none; }
.pv-ui-btn:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
.pv-ui-btn > svg { flex: none; }

.pv-ui-btn--xs, .pv-ui-btn--sm, .pv-ui-btn--md, .pv-ui-btn--lg {
  font-size: var(--pv-text-sm);
  font-weight: var(--pv-weight-medium);
  line-height: 1;
}
.pv-ui-btn--xs { height: 26px; padding: 0 10px; }
.pv-ui-btn--sm { height: 30px; padding: 0 12px; line-height: inherit; }
.pv-ui-btn--md { height: 34px; padding: 0 16px; }
.pv-ui-btn--lg { height: 36px; padding: 0 16px; }
.pv-ui-btn--icon {
  flex: none;
  width: 28px;
  height: 28px;
  padding: 0;
  font-size: var(--pv-text-md);
  font-weight: var(--pv-weight-regular);
  line-height: normal;
}
.pv-ui-btn--bar { position: relative; gap: 2px; min-width: 32px; height: 32px; padding: 0 6px; font-family: inherit; }

.pv-ui-btn--primary {
  background: var(--pv-button-primary);
  border-color: var(--pv-button-primary);
  color: var(--pv-button-primary-foreground);
}
.pv-ui-btn--secondary { background: var(--pv-surface); border-color: var(--pv-border); color: var(--pv-foreground); }
.pv-ui-btn--ghost { background: transparent; border-width: 0; color: var(--pv-text-secondary); }
.pv-ui-btn--muted { background: var(--pv-surface-muted); border-width: 0; color: var(--pv-foreground); }
.pv-ui-btn--destructive {
  background: var(--pv-destructive);
  border-color: var(--pv-destructive);
  color: var(--pv-destructive-foreground);
}
.pv-ui-btn--destructive-outline { background: var(--pv-surface); border-color: var(--pv-border); color: var(--pv-danger); }
.pv-ui-btn--toolbar { background: transparent; border-width: 0; color: var(--pv-accent); }

.pv-ui-btn:disabled { opacity: var(--pv-disabled-opacity); cursor: not-allowed; }
.pv-ui-btn--secondary:disabled, .pv-ui-btn--destructive-outline:disabled {
  opacity: 1;
  background: var(--pv-surface-muted);
  border-color: var(--pv-border);
  color: var(--pv-text-muted);
}
.pv-ui-btn--destructive-outline:disabled { color: color-mix(in oklab, var(--pv-danger) 55%, var(--pv-surface-muted)); }
.pv-ui-btn--ghost:disabled { opacity: 1; color: var(--pv-text-muted); }

@media (hover: hover) and (pointer: fine) {
  .pv-ui-btn--primary:enabled:hover {
    background: var(--pv-button-primary-hover);
    border-color: var(--pv-button-primary-hover);
    box-shadow: var(--pv-shadow-resting);
  }
  .pv-ui-btn--destructive:enabled:hover { opacity: 0.91; box-shadow: var(--pv-shadow-resting); }
  .pv-ui-btn--secondary:enabled:hover { background: var(--pv-surface-muted); box-shadow: var(--pv-shadow-resting); }
  .pv-ui-btn--ghost:enabled:hover { background: var(--pv-surface-muted); color: var(--pv-foreground); }
  .pv-ui-btn--muted:enabled:hover { background: color-mix(in oklab, var(--pv-surface-muted), var(--pv-border) 55%); }
  .pv-ui-btn--destructive-outline:enabled:hover { background: var(--pv-surface-muted); border-color: var(--pv-danger); }
  .pv-ui-btn--toolbar:enabled:hover { background: var(--pv-surface-muted); }
}

.pv-ui-btn--primary:enabled:active, .pv-ui-btn--destructive:enabled:active { opacity: 0.84; }
.pv-ui-btn--secondary:enabled:active, .pv-ui-btn--ghost:enabled:active {
  background: var(--pv-surface-muted);
  color: var(--pv-foreground);
}
.pv-ui-btn--muted:enabled:active, .pv-ui-btn--toolbar:enabled:active {
  background: color-mix(in oklab, var(--pv-surface-muted), var(--pv-border) 55%);
}
.pv-ui-btn--destructive-outline:enabled:active { background: var(--pv-surface-muted); border-color: var(--pv-danger); }
`;
