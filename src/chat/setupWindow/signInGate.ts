/*
 * Draws the sign-in gate into a container and lets the caller switch it between two forms, one
 * offering the sign-in and one waiting for the browser. It keeps no state of its own: `setWaiting`
 * patches the body from its argument, and the buttons call straight back into the options. The
 * caller decides what follows, and calls `dispose` before it mounts something else.
 */
import { createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import { patchChildren } from "../../ui/patchChildren";
import { injectStyle } from "../../ui/style/injectStyle";
import { productMark, productTitle, statusDot, textButton } from "../setup/setupControls";
import { injectAgentSetupStyles } from "../setup/setupStyles";

export interface SignInGateOptions {
  brandMarkUrl: string;
  signIn(): void;
  cancel(): void;
  skip(): void;
}

export interface SignInGate {
  setWaiting(isWaiting: boolean): void;
  dispose(): void;
}

/** The setup window's content until the user has signed in or chosen not to. */
export function renderSignInGate(container: HTMLElement, options: SignInGateOptions): SignInGate {
  injectAgentSetupStyles(container.ownerDocument);
  injectStyle("pv-rs-gate-styles", GATE_STYLES, container.ownerDocument);
  const body = element("div", "pv-rs-gate");
  const header = element("header", "pv-rs-head", productTitle(options.brandMarkUrl));
  // `pv-rs` brings in the panel's fonts, colours and resets. The header stays outside `body`, so
  // switching forms leaves it alone.
  const root = container.appendChild(element("div", "pv-rs pv-rs-gated", header, body));

  function setWaiting(isWaiting: boolean) {
    patchChildren(body, [
      productMark(options.brandMarkUrl),
      element("h1", "", "Sign in to Plovinta"),
      element("div", "pv-rs-gate-form", ...(isWaiting ? waitingForm(options) : idleForm(options))),
    ]);
  }

  // The gate starts with the idle form, so it has content even before the caller's first
  // `setWaiting`.
  setWaiting(false);
  return { setWaiting, dispose: () => root.remove() };
}

function idleForm({ signIn, skip }: SignInGateOptions): HTMLElement[] {
  return [
    element("p", "", "Adds your team's AI models. Skip keeps Claude Code and Codex working."),
    createButton({ variant: "primary", size: "lg", label: "Sign in with Google", onClick: signIn }),
    textButton("Skip", skip),
  ];
}

function waitingForm({ cancel }: SignInGateOptions): HTMLElement[] {
  const line = element("p", "", statusDot(), "Finish signing in in your browser");
  // The "status" role lets screen readers announce the change without moving the focus. The tone
  // makes the dot pulse, through a rule in the panel's sheet, and gives it the warning colour,
  // through one in the sheet below.
  return [withAttributes(line, { role: "status", "data-tone": "wait" }), textButton("Cancel", cancel)];
}

/**
 * The panel's sheet resets the margins of `h2`, `h3`, `p` and `ol` but not of `h1`, so the
 * heading's are set here.
 */
const GATE_STYLES = `
.pv-rs-gated { min-height: calc(100vh - 32px); }
.pv-rs-gate { display: flex; flex: 1; flex-direction: column; align-items: center; justify-content: center; padding-bottom: 36px; text-align: center; }
.pv-rs-gate > .pv-rs-mark { width: 64px; height: 64px; }
.pv-rs-gate > h1 { margin: 20px 0 8px; font-size: var(--pv-text-2xl); font-weight: var(--pv-weight-medium); letter-spacing: var(--pv-tracking-display); }
/* Both forms take the same height, so that the heading stays where it is. */
.pv-rs-gate-form { display: flex; flex-direction: column; align-items: center; gap: 16px; width: 280px; min-height: 140px; }
.pv-rs-gate-form > p { color: var(--pv-text-secondary); font-size: var(--pv-text-md); text-wrap: balance; }
.pv-rs-gate-form > p[data-tone] { --pv-rs-tone: var(--pv-warning); display: flex; align-items: baseline; gap: 8px; }
.pv-rs-gate-form > .pv-ui-btn { width: 100%; margin-top: 8px; font-size: var(--pv-text-base); }
`;
