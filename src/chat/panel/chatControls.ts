// The small pieces that the chat's parts are made of.

import { type ButtonOptions, buttonClassName, createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { type AiMarkOptions, aiMarkSvg } from "../../ui/icons/aiMark";
import { iconSvg } from "../../ui/icons/render";

export type ChatButtonLook = "primary" | "muted";

const COPIED_MS = 1_200;

export function lineIcon(name: IconName, size = 16): string {
  return iconSvg(name, { size, stroke: 2 });
}

export function iconButton(
  icon: IconName,
  label: string,
  onClick: () => void,
  className = "",
): HTMLButtonElement {
  // The class template ends in a space when `className` is empty, hence the `trim`.
  const button = createButton({
    variant: "ghost",
    size: "icon",
    className: `pv-chat-icon-btn ${className}`.trim(),
    icon: lineIcon(icon),
    ariaLabel: label,
    onClick,
  });
  button.title = label;
  return button;
}

/**
 * `look` picks both the kit's variant and the chat's own class: "muted" also gives
 * `pv-chat-btn--muted`.
 */
export function chatButton(label: string, look: ChatButtonLook, onClick: () => void): HTMLButtonElement {
  return createButton({
    variant: look,
    size: "sm",
    className: `pv-chat-btn pv-chat-btn--${look}`,
    label,
    onClick,
  });
}

/** Reads "Copied" for a moment once the text is on the clipboard. */
export function copyButton(text: string, look: ButtonOptions): HTMLButtonElement {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const button = createButton({
    ...look,
    label: "Copy",
    async onClick() {
      try {
        await navigator.clipboard.writeText(text);
      } catch (error) {
        // Returns before the label changes, so a refused copy isn't reported as done.
        return console.warn("[chat] the clipboard refused a command:", error);
      }
      button.textContent = "Copied";
      // Restarts the wait on a repeated click: with copies at 0 and 1000 ms, the label goes back
      // at 2200 ms, not at 1200.
      clearTimeout(timer);
      timer = setTimeout(() => button.replaceChildren("Copy"), COPIED_MS);
    },
  });
  return button;
}

/** A button without the kit's looks. */
export function plainButton(
  className: string,
  onClick: () => void,
  ...children: (Node | string)[]
): HTMLButtonElement {
  const button = element("button", className, ...children);
  // The default type, submit, would send a form around the button.
  button.type = "button";
  button.addEventListener("click", onClick);
  return button;
}

/** Opens in a new window. */
export function outsideLink(label: string, href: string): HTMLAnchorElement {
  // `noopener` keeps the opened page from reaching this window, and `noreferrer` from being told
  // where the user came from.
  return Object.assign(element("a", "", label), { href, target: "_blank", rel: "noopener noreferrer" });
}

export function linkButton(label: string, href: string): HTMLAnchorElement {
  const link = outsideLink(label, href);
  // Only the looks are a button's: it stays a link, which the browser can open in a new tab or
  // copy.
  link.className = buttonClassName("primary", "sm", "pv-chat-btn pv-chat-btn--primary");
  return link;
}

export function actionRow(...actions: Node[]): HTMLElement {
  return element("div", "pv-chat-ask-actions", ...actions);
}

export function noticeCard(text: string, ...actions: Node[]): HTMLElement {
  // The text must stay the first child: `createApproval` rewrites it through `firstElementChild`.
  const card = element("div", "pv-chat-setup-card pv-chat-notice", element("p", "pv-chat-notice-text", text));
  if (actions.length > 0) card.append(actionRow(...actions));
  return card;
}

export function workingDots(label: string): HTMLElement {
  const dots = element("div", "pv-chat-dots", element("i"), element("i"), element("i"));
  // The dots hold no text, so the label is what a screen reader has to announce.
  return withAttributes(dots, { role: "status", "aria-label": label });
}

export function iconHolder(className: string, markup: string): HTMLElement {
  // `markup` is parsed as HTML, so pass the output of the icon functions, not text that a user or
  // an agent wrote.
  return Object.assign(element("span", className), { innerHTML: markup });
}

export function chatMark(className: string, options: Omit<AiMarkOptions, "twoTone">): HTMLElement {
  // Written after the spread, so `twoTone` holds even if a wider object brings its own.
  return iconHolder(className, aiMarkSvg({ ...options, twoTone: true }));
}

export function thumbnail(src: string, alt: string): HTMLImageElement {
  // Keeps a drag on the picture from starting the browser's own image drag.
  return Object.assign(element("img"), { src, alt, draggable: false });
}
