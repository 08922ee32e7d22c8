// Short messages that leave by themselves. A document shows at most one toast of each look.

import { iconSvg } from "../icons/render";
import { announce } from "./announce";
import { injectToastStyles } from "./toastStyles";

export type ToastLook = "pill" | "snackbar" | "tinted";
export type ToastVariant = "info" | "success" | "warn" | "error" | "loading";

export interface ToastAction {
  label: string;
  run: () => void;
}

export interface ToastOptions {
  doc?: Document;
  look?: ToastLook;
  variant?: ToastVariant;
  message: string;
  durationMs?: number;
  action?: ToastAction;
  /** A second button, shown only beside `action`. */
  extra?: ToastAction;
  /** Makes the message of a pill without `action` a button. */
  onActivate?: () => void;
  /** The user closed the toast; not called when it leaves in any other way. */
  onClose?: () => void;
  /** Where snackbars and tinted toasts stack; the body unless given. */
  host?: Element;
  /** Interrupts the screen reader; errors do unless this is false. */
  assertive?: boolean;
}

export interface ToastHandle {
  readonly el: HTMLElement;
  dismiss: () => void;
}

interface LookTraits {
  toastClass: string;
  stackClass: string;
  dwellMs: (asked?: number) => number;
  /** How long the exit takes. */
  lingerMs: number;
}

const LOOKS: Record<ToastLook, LookTraits> = {
  pill: {
    toastClass: "pv-toast",
    stackClass: "pv-toasts",
    dwellMs: (asked = 6000) => Math.max(2500, asked),
    lingerMs: 260,
  },
  snackbar: {
    toastClass: "pv-snackbar",
    stackClass: "pv-snackbars",
    dwellMs: (asked = 2800) => asked,
    lingerMs: 200,
  },
  tinted: {
    toastClass: "pv-tinted-toast",
    stackClass: "pv-tinted-toasts",
    dwellMs: (asked = 2800) => asked,
    lingerMs: 0,
  },
};

const GLYPHS = {
  info: "infoCircle",
  success: "checkCircle",
  warn: "warning",
  error: "warning",
  loading: "ellipsis",
} as const;

const dismissals = new WeakMap<Element, () => void>();

export function showToast(options: ToastOptions): ToastHandle {
  const { doc = document, look = "pill", variant = "info", message } = options;
  const { toastClass, stackClass, dwellMs, lingerMs } = LOOKS[look];
  injectToastStyles(doc);
  const replaced = doc.querySelectorAll(`.${toastClass}`);
  for (const toast of replaced) {
    dismissals.get(toast)?.(); // gives focus back before it is lost with the element
    toast.remove();
  }

  const el = doc.createElement("div");
  el.className = toastClass;
  el.dataset.variant = variant;
  el.dataset.qdNoDrag = "true";
  let isDismissed = false;
  let focusCameFrom: HTMLElement | null = null;

  const dismiss = () => {
    if (isDismissed) return;
    isDismissed = true;
    dwell.stop();
    if (el.contains(doc.activeElement) && focusCameFrom?.isConnected) {
      focusCameFrom.focus({ preventScroll: true });
    }
    el.classList.remove("is-in");
    el.classList.add("is-out");
    if (lingerMs === 0) el.remove();
    else setTimeout(() => el.remove(), lingerMs);
  };
  const dismissAfter = (run?: () => void) => () => {
    if (isDismissed) return;
    run?.();
    dismiss();
  };
  const dwell = pausableTimer(dwellMs(options.durationMs), dismiss, (isPaused) =>
    el.classList.toggle("is-paused", isPaused),
  );

  dismissals.set(el, dismiss);
  fillToast(el, options, dismissAfter);
  el.addEventListener("pointerenter", dwell.pause);
  el.addEventListener("pointerleave", dwell.resume);
  el.addEventListener("focusin", ({ relatedTarget }) => {
    dwell.pause();
    if (relatedTarget && !el.contains(relatedTarget as Node)) focusCameFrom = relatedTarget as HTMLElement;
  });
  el.addEventListener("focusout", dwell.resume);
  el.addEventListener("keydown", (event) => {
    if (event.key !== "Escape") return;
    event.stopPropagation();
    dismissAfter(options.onClose)();
  });

  const host = (look === "pill" ? null : options.host) ?? doc.body;
  toastStack(host, stackClass).append(el);
  if (look === "pill") {
    el.style.setProperty("--pv-toast-dwell", `${dwellMs(options.durationMs)}ms`);
    el.getBoundingClientRect(); // the hidden state must be laid out for the entry to be seen
    el.classList.add("is-in");
    el.classList.toggle("is-replacing", replaced.length > 0);
  }
  announce(message, { doc, assertive: options.assertive ?? variant === "error" });
  return { el, dismiss };
}

export function showInfoToast(options: Omit<ToastOptions, "variant">) {
  showToast({ ...options, variant: "info" });
}

function fillToast(el: HTMLElement, options: ToastOptions, dismissAfter: (run?: () => void) => () => void) {
  const { look = "pill", variant = "info", message, action, extra, onActivate, onClose } = options;
  const isPill = look === "pill";
  const label = el.ownerDocument.createElement("span");
  label.className = `${LOOKS[look].toastClass}__label`;
  label.textContent = message;
  el.append(label);

  for (const entry of [action, action && extra]) {
    if (!entry) continue;
    const button = appendButton(isPill ? "pv-toast__action" : "pv-snackbar__action", entry.run);
    button.textContent = entry.label;
  }
  if (!isPill) {
    el.classList.toggle("pv-snackbar--passive", look === "snackbar" && !action);
    return;
  }
  label.title = message;
  label.insertAdjacentHTML("beforebegin", pillIcon(variant));
  if (onActivate && !action) {
    const activate = dismissAfter(onActivate);
    label.role = "button";
    label.tabIndex = 0;
    label.addEventListener("click", activate);
    label.addEventListener("keydown", (event) => {
      if (event.key !== "Enter" && event.key !== " ") return;
      event.preventDefault();
      activate();
    });
  }
  const close = appendButton("pv-toast__close", onClose);
  close.ariaLabel = "Dismiss";
  close.innerHTML = iconSvg("close");

  function appendButton(className: string, run?: () => void) {
    const button = el.ownerDocument.createElement("button");
    button.type = "button";
    button.className = className;
    button.addEventListener("click", dismissAfter(run));
    el.append(button);
    return button;
  }
}

/** The glyph inside a ring that empties while the toast stays. */
function pillIcon(variant: ToastVariant) {
  const circle = (part: string) => `<circle class="pv-toast__ring-${part}" cx="18" cy="18" r="16.5"/>`;
  return `<span class="pv-toast__icon"><svg class="pv-toast__ring" viewBox="0 0 36 36" aria-hidden="true">${circle("track")}${circle("arc")}</svg><span class="pv-toast__glyph">${iconSvg(GLYPHS[variant])}</span></span>`;
}

/** Always the last child of its host: of two layers at the top of the page, the later one covers. */
function toastStack(host: Element, stackClass: string) {
  let stack = host.querySelector<HTMLElement>(`:scope > .${stackClass}`);
  if (!stack) {
    stack = host.ownerDocument.createElement("div");
    stack.className = stackClass;
    stack.dataset.qdNoDrag = "true";
  }
  host.append(stack);
  return stack;
}

/** Runs at once. Each pause needs its own resume: the pointer and focus may both hold a toast. */
function pausableTimer(durationMs: number, onEnd: () => void, onPauseChange: (isPaused: boolean) => void) {
  let remainingMs = durationMs;
  let startedAt = performance.now();
  let timeout = setTimeout(onEnd, remainingMs);
  let pauses = 0;
  let isStopped = false;
  return {
    pause() {
      pauses += 1;
      if (pauses > 1 || isStopped) return;
      clearTimeout(timeout);
      remainingMs = Math.max(0, remainingMs - (performance.now() - startedAt));
      onPauseChange(true);
    },
    resume() {
      if (pauses === 0) return;
      pauses -= 1;
      if (pauses > 0 || isStopped) return;
      startedAt = performance.now();
      timeout = setTimeout(onEnd, remainingMs);
      onPauseChange(false);
    },
    stop() {
      isStopped = true;
      clearTimeout(timeout);
    },
  };
}
