// The content of a bar menu: a list of options, or a grid of colours.
import { element, withAttributes } from "../../ui/element";
import { showRangePanel } from "../colors/colorMenu";
import { PATTERN_FILLS, storedPick } from "../colors/colorOptions";
import { openColorPicker } from "../colors/colorPicker";
import { recordRecentColor, sessionRecentColors } from "../colors/recentColors";
import { swatchEntries } from "../colors/swatchEntries";
import { createRangeSwatch, createSwatchGrid } from "../colors/swatchGrid";
import type { BarMenu, BarMenuEntry, BarMenuOption, SwatchMenuSpec } from "../items/itemTypes";
import { plainButton } from "./button";
import { CHECK_SVG, iconSlot } from "./icons";

const SELECTED = "qd-dropdown-option--selected";

/** `close` is called after a choice that ends the menu. */
export function createMenuElement(menu: BarMenu, anchor: HTMLElement, close: () => void): HTMLElement {
  // The menu's shape is told by which property it has: ready-made content first, then swatches,
  // else entries.
  if ("content" in menu) return menuElement(menu.className, menu.content);
  return "swatches" in menu
    ? createSwatchMenu(menu.swatches, anchor, close)
    : createEntriesMenu(menu.entries, close);
}

function createEntriesMenu(entries: readonly BarMenuEntry[], close: () => void): HTMLElement {
  // One option with a checked state is enough to give every option a tick slot, so that the labels
  // line up.
  const isCheckable = entries.some((entry) => "label" in entry && entry.checked !== undefined);
  const options: { entry: BarMenuOption; button: HTMLButtonElement }[] = [];
  const afterRun = (entry: BarMenuOption, button: HTMLButtonElement) => {
    // An option closes the menu unless it asks to keep it open. An open menu without live state
    // just flips the mark of the clicked option. With live state all options are read again,
    // because one choice may change others.
    if (!entry.keepOpen) close();
    else if (!entry.live) button.classList.toggle(SELECTED);
    else for (const option of options) showState(option.button, option.entry.live?.() ?? {});
  };
  const rows = entries.map((entry) => {
    if ("sep" in entry) return menuSeparator();
    if ("heading" in entry) return element("div", "pv-fbar-menu-head", entry.heading);
    // The callback names the button before it is assigned, which works because it runs only on a
    // click.
    const button = createMenuOption(entry, isCheckable, () => afterRun(entry, button));
    options.push({ entry, button });
    return button;
  });
  return withAttributes(menuElement("", ...rows), { role: "menu" });
}

function createMenuOption(
  entry: BarMenuOption,
  isCheckable: boolean,
  afterRun: () => void,
): HTMLButtonElement {
  const button = plainButton("qd-dropdown-option", { role: "menuitem" });
  // Must come first, since setting innerHTML would wipe children appended earlier.
  if (isCheckable) button.innerHTML = CHECK_SVG;
  if (entry.icon) button.append(iconSlot(entry.icon, "pv-fbar-opt-icon"));
  button.append(element("span", "pv-fbar-opt-label", entry.label));
  if (entry.detail) button.append(element("span", "pv-fbar-opt-detail", entry.detail));
  if (entry.shortcut) button.append(element("span", "pv-fbar-opt-sk", entry.shortcut));
  showState(button, entry);
  button.addEventListener("click", (event) => {
    event.preventDefault();
    // The action runs before the follow-up, so that live state is read after the change.
    entry.run?.();
    afterRun();
  });
  return button;
}

function showState(
  button: HTMLButtonElement,
  { checked, disabled }: Pick<BarMenuOption, "checked" | "disabled">,
) {
  // An undefined field leaves the button as it is, so live state may report just one of the two.
  if (checked !== undefined) button.classList.toggle(SELECTED, checked);
  if (disabled !== undefined) button.disabled = disabled;
}

function createSwatchMenu(swatches: SwatchMenuSpec, anchor: HTMLElement, close: () => void): HTMLElement {
  const { current, pattern, deck, recents, onRange, revert } = swatches;
  const grid = createSwatchGrid(swatchEntries({ patterns: pattern !== undefined, deck, recents }), {
    // Both colours go through the same conversion and case, so "#ff0000" and "#FF0000" count as
    // the same.
    isSelected: (color) => storedPick(color).toUpperCase() === storedPick(current).toUpperCase(),
    onPick(color) {
      recordRecentColor(color);
      // The flag is true for a pick from the grid, which begins no step here, and false for a
      // colour confirmed within the picker's step.
      swatches.onPick(color, true);
      close();
    },
    isPatternSelected: (kind) => kind === pattern?.current,
    onPickPattern(kind) {
      pattern?.onPick(kind);
      close();
    },
    onPickCustom() {
      // The menu goes first; the picker is attached to the anchor, not to the menu.
      close();
      pickAnyColor(swatches, anchor);
    },
  });
  if (onRange) {
    const openRangePanel = () => {
      close();
      // The step begins before the panel opens and is committed when it closes, so the changes
      // made in between fall within it.
      const step = swatches.beginStep();
      showRangePanel({ anchor, initialColor: current, onChange: onRange, onClose: step.commit });
    };
    // Puts the range swatch just before the grid's last element; an empty grid gets none.
    grid.el.lastElementChild?.before(createRangeSwatch(openRangePanel));
  }
  const menu = menuElement("pv-fbar-menu--swatch", grid.el);
  if (revert) {
    // Spread last, so a label or icon that the revert entry brings replaces the default. Its
    // follow-up is a plain close, so keepOpen has no effect here.
    const entry: BarMenuOption = { label: "Revert to series colour", icon: "revertColor", ...revert };
    menu.append(menuSeparator(), createMenuOption(entry, false, close));
  }
  return menu;
}

function pickAnyColor(swatches: SwatchMenuSpec, anchor: HTMLElement) {
  const { current, recents, pattern, onPick, onRecord } = swatches;
  const step = swatches.beginStep();
  openColorPicker({
    anchor,
    initialColor: current,
    recentColors: [...sessionRecentColors(), ...recents],
    patterns: pattern && PATTERN_FILLS,
    onPickPattern: pattern?.onPick,
    onConfirm: (color) => onPick(color, false),
    // The colour is recorded once, on closing, and only if there is one. The step is committed
    // either way, so it is never left open after the picker has closed.
    onClosed(color) {
      if (color) {
        recordRecentColor(color);
        onRecord(color);
      }
      step.commit();
    },
  });
}

function menuElement(className = "", ...children: HTMLElement[]): HTMLElement {
  // The trim removes the trailing space left when no extra class is given.
  return element("div", `qd-dropdown-menu pv-fbar-menu ${className}`.trim(), ...children);
}

const menuSeparator = () => element("div", "pv-fbar-menu-sep");
