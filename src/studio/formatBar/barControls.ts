// The bar's controls as records, and the elements that show them. A control keeps its element for as long as the
// bar offers it, so that focus and open panels outlive the changes that they make.
import { swatchKeys } from "../../chartToolbar/colors/swatchGrid";
import { attachActionTip, hideActionTip } from "../../ui/controls/actionTip";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import { type IconName, iconSvg } from "../../ui/icons";
import { openPopover, type PopoverHandle } from "../../ui/popups/popover";

export type BarItem = BarButton | BarNumber | "separator";

/** A press either does something, or opens and closes a panel under the button. */
export type BarButton = ButtonLook & ({ run: () => void } | { panel: (button: Element) => BarPanel });

interface ButtonLook {
  icon: IconName;
  /** Tells what it does; no two controls of one bar share it. */
  label: string;
  isActive?: boolean;
  isDanger?: boolean;
  isDisabled?: boolean;
  /** The colour that it sets; "none" for none. */
  color?: string;
}

/** A number between the buttons that change it. */
export interface BarNumber {
  value: number;
  label: string;
}

export interface BarPanel {
  content: readonly Node[];
  className?: string;
  /** Shows the values as they are now. */
  refresh?: () => void;
}

/**
 * Fills the bar with controls; call the returned function again with what they are now. `beforeUse` runs before a
 * control does something.
 */
export function createBar(bar: HTMLElement, beforeUse: () => void): (items: readonly BarItem[]) => void {
  const shown = new Map<string, ShownButton>();
  let openPanel: { label: string; panel: BarPanel; popover: PopoverHandle } | undefined;

  const press = (label: string, el: HTMLElement) => {
    hideActionTip();
    const wasOpen = openPanel?.label === label;
    openPanel?.popover.close();
    beforeUse();
    const item = shown.get(label)?.item;
    if (!item) return;
    if ("run" in item) item.run();
    else if (!wasOpen) {
      const panel = item.panel(el);
      const popover = openPopover(el, element("div", "", ...panel.content), {
        className: panel.className ?? "pvs-fb-pop",
        onClose: () => {
          openPanel = undefined;
        },
      });
      openPanel = { label, panel, popover };
      swatchKeys(popover.el, new AbortController().signal);
      popover.el.addEventListener("mousedown", keepFocus);
    }
  };

  const buttonFor = (item: BarButton) => {
    const known = shown.get(item.label);
    const el = known?.el ?? createButton({ variant: "toolbar", size: "bar", ariaLabel: item.label });
    if (!known) {
      attachActionTip(el, item.label);
      el.addEventListener("click", () => press(item.label, el));
    }
    const look = JSON.stringify([item.icon, item.color, item.isActive, item.isDisabled]);
    if (look !== known?.look) dress(el, item);
    shown.set(item.label, { el, item, look });
    return el;
  };

  rovingFocus(bar, "button", new AbortController().signal, "horizontal");
  return (items) => {
    const nodes = items.map((item) => {
      if (item === "separator") return element("span", "pvs-fb-sep");
      return "value" in item ? barText(item) : buttonFor(item);
    });
    for (const [label, { el }] of shown) if (!nodes.includes(el)) shown.delete(label);
    replaceNodes(bar, nodes);
    if (openPanel && !shown.has(openPanel.label)) openPanel.popover.close();
    openPanel?.panel.refresh?.();
  };
}

/** The slide keeps the focus while a control is pressed. */
function keepFocus(event: MouseEvent) {
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
}

interface ShownButton {
  el: HTMLButtonElement;
  item: BarButton;
  look: string;
}

/** Icons that are drawn as plain lines, with the width that suits the bar. */
const LINE_WIDTHS: Partial<Record<IconName, number>> = { minus: 2.4, plus: 2.4, trash: 2 };

function dress(el: HTMLButtonElement, item: BarButton) {
  const { icon, color, isActive, isDanger = false, isDisabled = false } = item;
  el.innerHTML = iconSvg(icon, { stroke: LINE_WIDTHS[icon] });
  if (color !== undefined) {
    const dot = element("span", "pvs-fb-dot");
    const isNone = color === "none" || color === "transparent";
    dot.classList.toggle("is-none", isNone);
    if (!isNone) dot.style.background = color;
    el.append(dot);
  }
  if ("panel" in item) {
    el.insertAdjacentHTML("beforeend", iconSvg("chevronDown", { stroke: 2.4, className: "pvs-fb-caret" }));
    el.ariaHasPopup = "true";
  }
  el.classList.toggle("is-danger", isDanger);
  el.disabled = isDisabled;
  el.ariaPressed = isActive === undefined ? null : String(isActive);
}

function barText({ value, label }: BarNumber): HTMLElement {
  const el = element("span", "pvs-fb-number", String(value));
  el.title = label;
  return el;
}

/** Elements that stay in their place are left alone: one that is taken out loses the focus. */
function replaceNodes(parent: HTMLElement, nodes: readonly HTMLElement[]) {
  for (const child of [...parent.children]) if (!nodes.some((node) => node === child)) child.remove();
  nodes.forEach((node, i) => {
    if (parent.children[i] !== node) parent.insertBefore(node, parent.children[i] ?? null);
  });
}
