import { element, withAttributes } from "../../ui/element";
import { computeSidePlacement, viewportOf } from "../../ui/popups/placement";
import { shortcutHint } from "../shortcuts/match";
import type { ShortcutTarget } from "../shortcuts/records";
import { type BarIcon, CHEVRON_SVG, iconSlot } from "./icons";

export interface ToolbarButtonOptions {
  key: string;
  title: string;
  icon?: BarIcon;
  /** An empty text keeps the place for one. */
  text?: string;
  chip?: boolean;
  chevron?: boolean;
  shortcut?: ShortcutTarget;
  badge?: boolean;
  className?: string;
}

/** The optional parts exist where the options asked for them. */
export interface ToolbarButton {
  readonly btn: HTMLButtonElement;
  readonly tipText: HTMLElement;
  readonly iconSlot?: HTMLElement;
  readonly chip?: HTMLElement;
  readonly textEl?: HTMLElement;
  readonly countEl?: HTMLElement;
}

/** Shows buttons in a state that they are not in, for a gallery. Without a key it holds for all of them. */
export interface ForcedState {
  state?: "hover" | "pressed" | "disabled" | "menu";
  key?: string;
}

/** The gap between a tip and its button, and 4 px to the window's edge. */
const TIP_ROOM_PX = 12;

export function createToolbarButton(options: ToolbarButtonOptions): ToolbarButton {
  const { key, title, icon, text, className = "" } = options;
  const btn = plainButton(`pv-tb-btn ${className}`.trim(), { "data-item": key, "aria-label": title });
  const parts = {
    iconSlot: icon && btn.appendChild(iconSlot(icon)),
    chip: options.chip ? btn.appendChild(element("span", "pv-fbar-chip")) : undefined,
    textEl:
      text === undefined ? undefined : btn.appendChild(element("span", "pv-tb-text pv-fbar-value", text)),
  };
  if (options.chevron) btn.insertAdjacentHTML("beforeend", CHEVRON_SVG);

  const tipText = element("span", "", title);
  const tip = btn.appendChild(element("span", "pv-chart-tip", tipText));
  const keys = shortcutHint(options.shortcut);
  if (keys) tip.append(element("span", "pv-sk", keys));
  for (const type of ["pointerenter", "focus"]) btn.addEventListener(type, () => placeButtonTip(btn, tip));

  const countEl = options.badge ? btn.appendChild(element("span", "pv-count")) : undefined;
  return { btn, tipText, ...parts, countEl };
}

export function plainButton(
  className: string,
  attributes: Readonly<Record<string, string>>,
  ...children: (Node | string)[]
): HTMLButtonElement {
  return withAttributes(element("button", className, ...children), { type: "button", ...attributes });
}

export const createSeparator = () => element("span", "pv-tb-sep");

/** Browsers count no clicks for a click that a key made. */
export const isKeyboardClick = (event: MouseEvent) => event.detail === 0;

export function setButtonTitle({ btn, tipText }: ToolbarButton, title: string): void {
  setAttribute(btn, "aria-label", title);
  setText(tipText, title);
}

export function showForcedState(button: HTMLElement, { state, key }: ForcedState): void {
  const applies = state !== "menu" && (key === undefined || key === button.dataset.item);
  setAttribute(button, "data-force", applies ? state : undefined);
}

/** Writes only a text that differs, so that a refresh with nothing new costs no layout. */
export function setText(target: HTMLElement | undefined, text: string): void {
  if (target && target.textContent !== text) target.textContent = text;
}

/** Like `setText`. Without a value the attribute is removed. */
export function setAttribute(target: Element, name: string, value: string | undefined): void {
  if (value === undefined) target.removeAttribute(name);
  else if (target.getAttribute(name) !== value) target.setAttribute(name, value);
}

/** Starts the animation that the class brings from its beginning, also while it runs. */
export function restartAnimation(target: HTMLElement, className: string): void {
  target.classList.remove(className);
  target.getBoundingClientRect();
  target.classList.add(className);
}

function placeButtonTip(button: HTMLElement, tip: HTMLElement): void {
  const anchor = button.getBoundingClientRect();
  const panel = tip.getBoundingClientRect();
  const { shift } = computeSidePlacement({ anchor, panel, viewport: viewportOf(button), prefer: "above" });
  // Other tools may stand right above the bar, and would cover the tip.
  const isTight = button.closest(".pv-fbar.is-tight") !== null;
  tip.classList.toggle("is-below", isTight || anchor.top < panel.height + TIP_ROOM_PX);
  tip.style.setProperty("--pv-tip-shift", `${shift}px`);
}
