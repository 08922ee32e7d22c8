// The small pieces that the panel is made of. `data-key` names what a control does, for `patchChildren`.

import { type ButtonVariant, createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import { type IconName, iconSvg } from "../../ui/icons";
import { copyButton, iconHolder, plainButton } from "../panel/chatControls";

export interface SetupButton {
  key: string;
  label: string;
  variant?: Extract<ButtonVariant, "primary" | "secondary">;
  isDisabled?: boolean;
  onClick?(): unknown;
}

/**
 * `keepingFocus` looks for the first element in the panel with the key of the control that lost
 * the focus. Two controls with the same key would let the focus jump to the wrong one.
 */
export function keyed<Target extends HTMLElement>(key: string, target: Target): Target {
  return withAttributes(target, { "data-key": key });
}

/**
 * `onClick` may return anything, so an async handler can be passed as it is; its promise isn't
 * awaited here.
 */
export function setupButton({ key, label, variant, isDisabled, onClick }: SetupButton): HTMLButtonElement {
  const button = keyed(key, createButton({ variant, size: "sm", label, onClick }));
  button.disabled = isDisabled === true;
  return button;
}

export function textButton(label: string, onClick: () => void): HTMLButtonElement {
  return plainButton("pv-rs-link", onClick, label);
}

/** A button that opens and closes something. */
export function disclosureButton(icon: IconName, label: string, isOpen: boolean, onClick: () => void) {
  const markup = iconSvg(icon, { size: 16, stroke: 1.5 });
  const button = createButton({
    variant: "ghost",
    size: "icon",
    className: "pv-rs-icon-btn",
    icon: markup,
    ariaLabel: label,
    onClick,
  });
  // The button has only an icon, so the label is also its tooltip. `aria-expanded` is written as
  // "false" when closed, which still tells assistive technology that there is something to open.
  return withAttributes(button, { title: label, "aria-expanded": String(isOpen) });
}

export function buttonRow(...children: (Node | string)[]): HTMLElement {
  return element("div", "pv-rs-actions", ...children);
}

/**
 * The alert role has screen readers announce the text when it appears.
 */
export function errorText(text: string): HTMLElement {
  return withAttributes(element("p", "pv-rs-error", text), { role: "alert" });
}

export function statusDot(): HTMLElement {
  return element("i", "pv-rs-dot");
}

/**
 * The command is its own key, so one command should appear only once among the same children.
 */
export function copyBlock(command: string): HTMLElement {
  const copy = copyButton(command, { variant: "secondary", size: "sm", className: "pv-rs-copy" });
  return keyed(command, element("div", "pv-rs-cmd", element("code", "", command), copy));
}

function providerIcon(id: string, size = 22): string {
  // Any id other than "team" and "codex" gets Claude's icon.
  const name = id === "team" ? "providerTeam" : id === "codex" ? "providerCodex" : "providerClaude";
  return iconSvg(name, { size });
}

export function providerChip(id: string): HTMLElement {
  return iconHolder("pv-rs-chip", providerIcon(id));
}

export function productTitle(brandMarkUrl: string): HTMLElement {
  return element("h2", "pv-rs-title", productMark(brandMarkUrl), "Plovinta");
}

export function productMark(src: string): HTMLImageElement {
  // The empty `alt` hides the image from screen readers, which in `productTitle` read the name
  // beside it.
  return Object.assign(element("img", "pv-rs-mark"), { src, alt: "", draggable: false });
}
