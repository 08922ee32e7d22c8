// The semantic layer of the design tokens: what a colour, size or time is for. Style by these where one fits.
import { dropShadow } from "./scales";

/**
 * Roles point at base tokens or at other roles, so one change travels down a chain:
 * `--pv-button-primary` takes `--pv-accent`, which takes `--pv-blue-600`. The chains resolve on
 * `:root`, so overriding `--pv-accent` on an inner element doesn't recolour the roles built on it
 * there. Order inside the sheet doesn't matter, but a cycle would make its members invalid. Keep
 * one unindented declaration per line, since the token test reads the text that way. Radius
 * numbers are names: `--pv-radius-lg` takes `--pv-radius-12`, which is 16px. The template is
 * filled while the module loads, which works because `springPoints` is a hoisted function
 * declaration.
 */
export const ROLE_TOKENS = `
/* surfaces */
--pv-background: var(--pv-white);
--pv-surface: var(--pv-white);
--pv-surface-raised: var(--pv-white);
--pv-surface-muted: var(--pv-neutral-2);
--pv-popover: var(--pv-surface-raised);
--pv-popover-foreground: var(--pv-foreground);
--pv-card: var(--pv-surface);
--pv-muted: var(--pv-surface-muted);

/* text */
--pv-foreground: var(--pv-neutral-11);
--pv-text-secondary: var(--pv-neutral-8);
--pv-foreground-secondary: var(--pv-text-secondary);
--pv-muted-foreground: var(--pv-slate-500);
--pv-text-muted: var(--pv-slate-400);

/* lines */
--pv-border: oklch(93.5% 0 0);
--pv-border-subtle: oklch(96.5% 0 0);
--pv-border-strong: oklch(82% 0 0);
--pv-input: var(--pv-border-strong);

/* accent and primary */
--pv-accent: var(--pv-blue-600);
--pv-accent-strong: var(--pv-blue-700);
--pv-accent-subtle: var(--pv-blue-600-a12);
--pv-accent-foreground: var(--pv-white);
--pv-primary: var(--pv-accent);
--pv-primary-hover: var(--pv-accent-strong);
--pv-primary-foreground: var(--pv-accent-foreground);
--pv-primary-tint: var(--pv-blue-50);
--pv-button-primary: var(--pv-accent);
--pv-button-primary-hover: var(--pv-accent-strong);
--pv-button-primary-foreground: var(--pv-accent-foreground);

/* status */
--pv-success: oklch(49% 0.19 150);
--pv-warning: oklch(58% 0.18 75);
--pv-danger: oklch(54% 0.21 25);
--pv-success-subtle: oklch(49% 0.19 150 / 0.1);
--pv-warning-subtle: oklch(58% 0.18 75 / 0.12);
--pv-danger-subtle: oklch(54% 0.21 25 / 0.08);
--pv-destructive: var(--pv-danger);
--pv-destructive-foreground: var(--pv-white);

/* switches, checkboxes, radios, sliders */
--pv-control-on: var(--pv-accent);
--pv-control-glyph: var(--pv-white);
--pv-control-track: oklch(89.5% 0 0);
--pv-control-track-hover: oklch(86% 0 0);
--pv-control-thumb: var(--pv-white);
--pv-control-thumb-shadow: ${dropShadow("0 0 0 0.5 / 0.07, 0 1 2 / 0.14, 0 2 6 / 0.06")};

/* focus and state */
--pv-ring: var(--pv-accent);
--pv-focus-outline: color-mix(in oklab, var(--pv-accent-strong) 72%, transparent);
--pv-disabled-opacity: 0.52;
--pv-ring-shadow: 0 0 0 2px var(--pv-ring);
--pv-ring-shadow-inset: inset 0 0 0 2px var(--pv-ring);
--pv-hairline-shadow: 0 0 0 1px var(--pv-border);
--pv-hairline-shadow-inset: inset 0 0 0 1px var(--pv-border);

/* elevation: cards rest on a border, only floating layers cast a shadow */
--pv-shadow-resting: ${dropShadow("0 1 2 / 0.035")};
--pv-shadow-raised: ${dropShadow("0 6 18 / 0.065, 0 1 3 / 0.035")};
--pv-shadow-floating: ${dropShadow("0 20 48 / 0.105, 0 3 10 / 0.045")};
--pv-overlay: oklch(10% 0 0 / 0.46);

/* shape: an element inside another takes the outer radius less the padding between them */
--pv-radius-control: 18px;
--pv-radius-panel: 26px;
--pv-radius-surface: 34px;
--pv-radius-pill: 9999px;
--pv-radius-sm: var(--pv-radius-6);
--pv-radius: var(--pv-radius-8);
--pv-radius-lg: var(--pv-radius-12);
--pv-radius-xl: var(--pv-radius-16);

/* sizing and spacing */
--pv-control-height-sm: 36px;
--pv-control-height-md: 44px;
--pv-control-height-lg: 50px;
--pv-space-1: 4px;
--pv-space-2: 8px;
--pv-space-3: 12px;
--pv-space-4: 16px;
--pv-space-5: 20px;
--pv-space-6: 24px;
--pv-space-8: 32px;
--pv-space-10: 40px;
--pv-space-12: 48px;
--pv-space-16: 64px;

/* type */
--pv-text-2xs: var(--pv-font-size-10);
--pv-text-xs: var(--pv-font-size-11);
--pv-text-sm: var(--pv-font-size-12);
--pv-text-base: var(--pv-font-size-13);
--pv-text-md: var(--pv-font-size-14);
--pv-text-lg: var(--pv-font-size-16);
--pv-text-xl: var(--pv-font-size-18);
--pv-text-2xl: var(--pv-font-size-22);
--pv-text-3xl: var(--pv-font-size-28);
--pv-text-4xl: var(--pv-font-size-36);
--pv-weight-regular: 400;
--pv-weight-medium: 500;
--pv-tracking-body: -0.01em;
--pv-tracking-display: -0.03em;
--pv-leading-body: 1.4;
--pv-leading-display: 1.1;

/* motion */
--pv-ease-enter: cubic-bezier(0.16, 1, 0.3, 1);
--pv-ease-standard: cubic-bezier(0.22, 1, 0.36, 1);
--pv-ease-exit: cubic-bezier(0.7, 0, 0.84, 0);
--pv-ease-in-out: cubic-bezier(0.65, 0, 0.35, 1);
--pv-ease-spring: linear(${springPoints().join(", ")});
--pv-duration-instant: 120ms;
--pv-duration-fast: 160ms;
--pv-duration-standard: 240ms;
--pv-duration-considered: 480ms;
--pv-duration-spring: 580ms;

/* icons */
--pv-icon-muted: var(--pv-slate-400);
--pv-icon-subtle: var(--pv-slate-300);
--pv-icon-brand: var(--pv-accent);
--pv-icon-accent: var(--pv-icon-brand);
--pv-icon-chip: 10px;
--pv-icon-inline: 12px;
--pv-icon-menu: 14px;
--pv-icon-panel: 14px;
--pv-icon-toolbar: 16px;
--pv-icon-nav: 18px;
--pv-icon-dialog: 22px;
--pv-icon-grip-width: 10px;
--pv-icon-grip-height: 16px;
`.trim();

/** Step response of a critically damped spring: a fast start that settles without overshoot. */
function springPoints() {
  // Counts the segments, not the points. `linear()` spreads stops without percentages evenly and
  // joins them with straight lines, so more segments give a smoother curve; over the 580ms of
  // `--pv-duration-spring` one segment lasts about 16ms.
  const last = 36;
  // One point more than there are segments, so that both ends of the curve are included: indexes 0
  // to 36.
  return Array.from({ length: last + 1 }, (_, index) => {
    // Runs from 0 to 1 inclusive in equal steps, as the even spacing of the stops requires; index
    // 9 is 0.25.
    const time = index / last;
    // The formula only approaches 1: at the end it gives 1 - 9 * exp(-8), about 0.997, and an
    // animation would jump the rest of the way when it finishes. The last point is therefore set
    // to 1. `Number` drops the trailing zeros that `toFixed` leaves, so index 9 prints as 0.594
    // and index 0 as 0.
    return index === last ? 1 : Number((1 - (1 + 8 * time) * Math.exp(-8 * time)).toFixed(4));
  });
}
