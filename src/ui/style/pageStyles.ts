// The style sheet file of pages that link one instead of injecting styles: the small windows beside the Studio.
import { BUTTON_STYLES } from "../controls/button";
import { TOKENS_CSS } from "./tokens";

/** Text entry shows its caret, and lists mark their row: neither needs an outline. */
const NEVER_OUTLINED = `:is(
  input:not([type="button"], [type="checkbox"], [type="color"], [type="file"], [type="radio"], [type="range"], [type="reset"], [type="submit"]),
  textarea, select, [contenteditable]:not([contenteditable="false"]), [role^="menuitem"], [role="option"], [tabindex="-1"]
)`;

const DOCUMENT_STYLES = `
:root {
  -webkit-font-smoothing: antialiased;
  -moz-osx-font-smoothing: grayscale;
  text-rendering: optimizeLegibility;
}
body {
  color: var(--pv-foreground);
  font-family: var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  line-height: var(--pv-leading-body);
}
:focus-visible { outline: 2px solid var(--pv-focus-outline) !important; outline-offset: 2px !important; }
:focus:not(:focus-visible) { outline: none !important; }
${NEVER_OUTLINED}:focus { outline: none !important; }

@media (prefers-reduced-motion: reduce) {
  *, *::before, *::after {
    animation-duration: 0.01ms !important;
    animation-iteration-count: 1 !important;
    transition-duration: 0.01ms !important;
  }
}
`;

export const PAGE_STYLES = TOKENS_CSS + DOCUMENT_STYLES + BUTTON_STYLES;
