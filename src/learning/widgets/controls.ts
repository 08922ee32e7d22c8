// The small controls of the wizard and the Styles pages. `widgetStyles` has their look.
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { type StudioIconSize, studioIconHtml } from "../../ui/icons/studioIcon";
import { stopEvent } from "../../ui/stopEvent";

export type PillTone = "ok" | "primary" | "amber" | "danger" | "neutral";

export interface ProgressBar {
  el: HTMLElement;
  /** From 0 to 1. */
  fill(share: number): void;
}

export function plainButton(className: string, onClick: () => void, ...content: (Node | string)[]) {
  const button = element("button", className, ...content);
  button.type = "button";
  button.addEventListener("click", onClick);
  return button;
}

export function iconButton(icon: IconName, label: string, onClick: () => void, size: StudioIconSize = 16) {
  const button = createButton({
    variant: "ghost",
    size: "icon",
    icon: studioIconHtml(icon, size),
    ariaLabel: label,
    onClick,
  });
  button.title = label;
  return button;
}

/** An input without a caption; `label` is its accessible name. Its keys don't reach the page's shortcuts. */
export function textInput(
  className: string,
  { label, value = "", placeholder = "" }: { label: string; value?: string; placeholder?: string },
  onInput?: (text: string) => void,
): HTMLInputElement {
  const input = Object.assign(element("input", className), { ariaLabel: label, value, placeholder });
  input.addEventListener("keydown", stopEvent);
  if (onInput) input.addEventListener("input", () => onInput(input.value));
  return input;
}

/** Calls back with the trimmed text, unless it is blank. */
export function onEnter(input: HTMLInputElement, submit: (text: string) => void): void {
  input.addEventListener("keydown", ({ key, isComposing }) => {
    const text = input.value.trim();
    if (key === "Enter" && !isComposing && text) submit(text);
  });
}

export function focusAndSelect(input: HTMLInputElement): void {
  input.focus();
  input.select();
}

export function pill(text = "", tone: PillTone = "neutral"): HTMLElement {
  const el = element("span", "pvs-ln-pill");
  setPill(el, text, tone);
  return el;
}

/** A pill without a text is hidden. */
export function setPill(el: HTMLElement, text: string, tone: PillTone): void {
  el.textContent = text;
  el.dataset.tone = tone;
  el.hidden = text === "";
}

export function progressBar(label: string): ProgressBar {
  const filled = element("i");
  const el = element("span", "pvs-ln-bar", filled);
  Object.assign(el, { role: "progressbar", ariaLabel: label });
  return {
    el,
    fill(share) {
      filled.style.width = `${share * 100}%`;
      el.ariaValueNow = String(Math.round(share * 100));
    },
  };
}

export function colorSwatch(color: string): HTMLElement {
  const swatch = element("i");
  swatch.style.background = color;
  return swatch;
}

/** Delays a card's entrance by its place in the grid; those from the fifteenth on enter together. */
export function staggerEntrance(card: HTMLElement, index: number): void {
  card.style.setProperty("--i", String(Math.min(index, 14)));
}
