// One item of the bar as its button, or as the two halves of a split.
import { element } from "../../ui/element";
import type { BarContext, FormatBarItem } from "../items/itemTypes";
import { NEUTRAL_COLOR } from "../items/selectionKinds";
import { attempt } from "./attempt";
import {
  createToolbarButton,
  type ForcedState,
  isKeyboardClick,
  plainButton,
  setAttribute,
  setButtonTitle,
  setText,
  showForcedState,
} from "./button";
import { CHEVRON_SVG, mountIcon } from "./icons";

export interface ItemButton {
  readonly item: FormatBarItem;
  /** The element in the bar's row; the item's menu opens beside it. */
  readonly el: HTMLElement;
  readonly button: HTMLButtonElement;
  update(context: BarContext, forced: ForcedState): void;
}

export interface ItemHandlers {
  run(built: ItemButton): void;
  toggleMenu(built: ItemButton, isByKeyboard: boolean): void;
}

/**
 * Only the kinds whose whole button opens a menu get a class here; other kinds add none.
 */
const KIND_CLASSES: Partial<Record<FormatBarItem["kind"], string>> = {
  menu: "pv-fbar-menubtn",
  swatch: "pv-fbar-swatch",
};

/** The button shows its state with the first `update`. */
export function createItemButton(item: FormatBarItem, handlers: ItemHandlers): ItemButton {
  const { key, title, kind, shortcut } = item;
  const opensMenu = kind === "menu" || kind === "swatch";
  // The icon now in the slot, kept between updates so that an unchanged one isn't mounted again.
  let shownIcon = item.icon;
  const parts = createToolbarButton({
    key,
    title,
    shortcut,
    icon: shownIcon,
    text: item.text && "",
    chevron: opensMenu,
    chip: kind === "swatch",
    badge: item.badge !== undefined,
    className: [KIND_CLASSES[kind], item.danger && "pv-fbar-btn--danger"].filter(Boolean).join(" "),
  });
  const { btn: button, chip, iconSlot } = parts;
  chip?.classList.toggle("is-ring", item.ring === true);
  const chevron = kind === "split" ? createChevron(key) : undefined;
  if (opensMenu || chevron) button.ariaHasPopup = "menu";

  function update(context: BarContext, forced: ForcedState) {
    // Readers are optional and belong to the items, so each runs on its own through attempt. One
    // that is absent or returns nothing yields the fallback, and the other parts still update.
    const read = <T>(reading: ((context: BarContext) => T | undefined) | undefined, fallback: T): T =>
      attempt(() => reading?.(context) ?? fallback, fallback);
    const liveTitle = read(item.titleOf, title);
    setButtonTitle(parts, liveTitle);
    if (chevron) setAttribute(chevron, "aria-label", `${liveTitle} options`);
    const isPressed = read(item.pressed, false);
    button.classList.toggle("is-active", isPressed);
    // Any kind can look active, but only a toggle announces a pressed state.
    if (kind === "toggle") setAttribute(button, "aria-pressed", String(isPressed));
    const isDisabled = read(item.disabled, false);
    // Both halves of a split are disabled together; for other kinds the second entry is undefined
    // and skipped.
    for (const half of [button, chevron]) half?.toggleAttribute("disabled", isDisabled);
    setText(parts.textEl, read(item.text, ""));
    const icon = read(item.iconOf, item.icon);
    // Without an icon from the item the old picture stays in place.
    if (iconSlot && icon && icon !== shownIcon) mountIcon(iconSlot, icon);
    shownIcon = icon;
    const color = read(item.swatch, NEUTRAL_COLOR);
    // The style sheet draws both the filled chip and the ring from this property.
    chip?.style.setProperty("--chip", color);
    chip?.classList.toggle("is-transparent", color === "transparent");
    const count = read(item.badge, "0");
    if (item.badge) setAttribute(button, "data-count", count);
    setText(parts.countEl, count);
    showForcedState(button, forced);
  }

  // For a split this is the wrapper, so the menu is anchored to both halves; otherwise it is the
  // button itself.
  const el = chevron ? element("span", "pv-fbar-split", button, chevron) : button;
  const built: ItemButton = { item, el, button, update };
  const toggleMenu = (event: MouseEvent) => handlers.toggleMenu(built, isKeyboardClick(event));
  // The main button of a split runs the item, and only its chevron opens the menu. The keyboard
  // check tells the handler whether to focus the first option.
  button.addEventListener("click", opensMenu ? toggleMenu : () => handlers.run(built));
  chevron?.addEventListener("click", toggleMenu);
  return built;
}

function createChevron(key: string): HTMLButtonElement {
  // A key of "sort" gives "sort:menu", which keeps this half distinct from the main one.
  const chevron = plainButton("pv-tb-btn pv-fbar-chev", {
    "data-item": `${key}:menu`,
    "aria-haspopup": "menu",
  });
  chevron.innerHTML = CHEVRON_SVG;
  return chevron;
}
