// The modal dialog over the whole window.
import { createButton } from "../controls/button";
import { focusableElements } from "../focus/focus";
import { keepFocusInside, returnFocusTo } from "../focus/modalFocus";
import { injectDialogStyles } from "./dialogStyles";
import { dismissOn } from "./dismiss";

export type DialogCloseReason = "close" | "escape" | "scrim";

export interface DialogOptions {
  doc?: Document;
  title: string;
  description?: string;
  /** A text is markup. */
  content: string | Element | readonly Element[];
  /** Buttons at the right end of the footer. */
  actions: readonly Element[];
  /** Content at the left end of the footer. */
  footStart?: readonly Element[];
  className?: string;
  initialFocus?: HTMLElement;
  /** Gets focus when the opener can't take it back. */
  returnFocus?: HTMLElement;
  /** The user dismissed the dialog, which is closed by now. Not called after `close()`. */
  onClose?: (reason: DialogCloseReason) => void;
}

export interface DialogHandle {
  readonly scrim: HTMLElement;
  readonly panel: HTMLElement;
  readonly body: HTMLElement;
  readonly foot: HTMLElement;
  /** Ends when the dialog closes. */
  readonly signal: AbortSignal;
  close: () => void;
}

/**
 * Numbers the dialogs so that the ids behind `aria-labelledby` and `aria-describedby` stay unique
 * when several are open: the first title gets `pv-ui-dialog-1-title`.
 */
let dialogCount = 0;

/**
 * Builds the dialog, puts it in the page, attaches its ways out and then moves focus in. One abort
 * signal ends the listeners tied to it and also serves as the closed flag.
 */
export function openDialog(options: DialogOptions): DialogHandle {
  const { doc = document, onClose } = options;
  injectDialogStyles(doc);
  // Read before focus moves into the panel; later it would no longer name the opener.
  const opener = doc.activeElement;
  const life = new AbortController();
  const { signal } = life;

  const close = () => {
    if (signal.aborted) return;
    life.abort();
    scrim.remove();
    returnFocusTo(opener, options.returnFocus);
  };
  const dismiss = (reason: DialogCloseReason) => {
    // `close` returns quietly when already closed, so without this check a second dismissal would
    // still call `onClose`.
    if (signal.aborted) return;
    // Closing comes first, so `onClose` runs with the scrim gone and focus handed back, and may
    // open another dialog.
    close();
    onClose?.(reason);
  };

  const { scrim, panel, body, foot } = buildDialog(doc, options, () => dismiss("close"));
  // Must precede the focus call below, as an element outside the page can't take focus.
  (doc.body ?? doc.documentElement).append(scrim);
  // Presses outside are left to the scrim's own handler, which waits for the whole click.
  dismissOn({ panel, signal, outside: false, onDismiss: () => dismiss("escape") });
  keepFocusInside(panel, signal);
  closeOnScrimClick(scrim, signal, () => dismiss("scrim"));
  firstFocus(options.initialFocus, panel, body, foot).focus({ preventScroll: true });
  return { scrim, panel, body, foot, signal, close };
}

function buildDialog(doc: Document, options: DialogOptions, onCloseButton: () => void) {
  const { title, description, content, actions, footStart = [], className } = options;
  dialogCount += 1;
  const id = `pv-ui-dialog-${dialogCount}`;
  // Strings among the children become text nodes, so a title such as "a <b>" is shown literally.
  const make = (tag: string, className: string, ...children: (Node | string)[]) => {
    const element = doc.createElement(tag);
    element.className = className;
    element.append(...children);
    return element;
  };

  const heading = make("h3", "pv-ui-dialog-title", title);
  heading.id = `${id}-title`;
  const closeButton = createButton({
    doc,
    label: "✕",
    ariaLabel: "Close",
    variant: "ghost",
    size: "icon",
    onClick: onCloseButton,
  });
  const body = make("div", "pv-ui-dialog-body");
  if (description) {
    const paragraph = make("p", "pv-ui-dialog-desc", description);
    paragraph.id = `${id}-desc`;
    body.append(paragraph);
  }
  if (typeof content === "string") body.insertAdjacentHTML("beforeend", content);
  else body.append(...(Array.isArray(content) ? content : [content]));
  const foot = make(
    "div",
    "pv-ui-dialog-foot",
    ...footStart,
    make("span", "pv-ui-dialog-spacer"),
    ...actions,
  );

  const panel = make(
    "div",
    ["pv-ui-dialog", className].filter(Boolean).join(" "),
    make("div", "pv-ui-dialog-head", heading, closeButton),
    body,
    foot,
  );
  panel.role = "dialog";
  // Lets script focus the panel itself, the last resort of `firstFocus`, without adding a Tab
  // stop.
  panel.tabIndex = -1;
  panel.ariaModal = "true";
  panel.setAttribute("aria-labelledby", `${id}-title`);
  if (description) panel.setAttribute("aria-describedby", `${id}-desc`);
  const scrim = make("div", "pv-ui-dialog-scrim", panel);
  scrim.dataset.qdNoDrag = "true";
  return { scrim, panel, body, foot };
}

/** A drag that starts in the panel and ends outside, such as a text selection, closes nothing. */
function closeOnScrimClick(scrim: HTMLElement, signal: AbortSignal, dismiss: () => void) {
  let pressBeganOnScrim = false;
  scrim.addEventListener(
    "pointerdown",
    (event) => {
      // A press inside the panel bubbles up here with another target and so resets the flag. The
      // click that follows can have the scrim as its target even then.
      pressBeganOnScrim = event.target === scrim;
      event.stopPropagation();
    },
    { signal },
  );
  scrim.addEventListener(
    "mousedown",
    (event) => {
      event.stopPropagation();
      // Keeps a press on the scrim from taking focus out of the panel. Presses inside keep their
      // default, or fields couldn't be focused or text selected.
      if (event.target === scrim) event.preventDefault();
    },
    { signal },
  );
  scrim.addEventListener(
    "click",
    (event) => {
      if (pressBeganOnScrim && event.target === scrim) dismiss();
    },
    { signal },
  );
}

function firstFocus(
  asked: HTMLElement | undefined,
  panel: HTMLElement,
  body: HTMLElement,
  foot: HTMLElement,
): HTMLElement {
  // The first match wins: the element asked for, a form field in the body, an enabled primary
  // button, anything focusable, the panel. With only Cancel and a primary Save, Save gets focus.
  return (
    asked ??
    focusableElements(body).find((element) => element.matches("input,select,textarea")) ??
    foot.querySelector<HTMLElement>(".pv-ui-btn--primary:enabled") ??
    focusableElements(panel)[0] ??
    panel
  );
}
