// Elements that the Studio's bars share.
import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { type StudioIconSize, studioIconHtml } from "../../ui/icons/studioIcon";
import { closePopover, popoverItem } from "../../ui/popups/popover";
import { focusField } from "../canvas/gestures";

interface BarButton {
  className: string;
  onClick: (event: MouseEvent) => void;
  icon?: IconName;
  iconSize?: StudioIconSize;
  label?: string;
  /** For buttons that show no words. */
  name?: string;
  /** Shown beside the name in the button's tip. */
  keys?: string;
}

export function barButton({ className, onClick, icon, iconSize = 16, label, name, keys }: BarButton) {
  const button = element("button", className);
  button.type = "button";
  if (icon) button.innerHTML = studioIconHtml(icon, iconSize);
  if (label) button.append(label);
  if (name) button.ariaLabel = name;
  if (name || keys) button.title = [name, keys && `(${keys})`].filter(Boolean).join(" ");
  button.addEventListener("click", onClick);
  return button;
}

/** For a button's `onClick`: opens its popover, or closes it if it is open. */
export const toggled = (open: () => void) => (event: MouseEvent) => {
  const button = event.currentTarget as HTMLElement;
  if (button.ariaExpanded === "true") closePopover();
  else open();
};

/** A menu row that carries a check mark while it is the choice in force. */
export function choiceItem(label: string, isOn: boolean, choose: () => void): HTMLButtonElement {
  const icon = isOn ? studioIconHtml("check", 16) : '<span class="pvs-ic pvs-ic--16"></span>';
  const row = popoverItem(label, choose, { icon });
  row.classList.toggle("is-on", isOn);
  return row;
}

/** A press on the bar's buttons leaves the keyboard to the slide, after ending what was edited. */
export function keepFocusOnSlide(element: HTMLElement, slide: HTMLElement): void {
  element.addEventListener("mousedown", (event) => {
    if (!(event.target instanceof Element) || event.target.closest("input")) return;
    event.preventDefault();
    focusField(slide);
  });
}
