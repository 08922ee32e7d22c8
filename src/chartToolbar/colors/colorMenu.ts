// Two ready-made menus of colours: one for a single colour, one for the two ends of a colour scale.

import { mixColor } from "../../base/color";
import type { FillPatternKind } from "../../kernel/model/styles";
import { mountOverlayScrollbar } from "../../ui/controls/overlayScrollbar";
import { element } from "../../ui/element";
import type { Side } from "../../ui/popups/placement";
import { PopupManager, type PopupShowOptions } from "../popups/popupManager";
import { openColorPicker } from "./colorPicker";
import { documentColors, recordRecentColor, sessionRecentColors } from "./recentColors";
import { type SwatchEntryOptions, swatchEntries } from "./swatchEntries";
import { createRangeSwatch, createSwatchGrid, swatchKeys } from "./swatchGrid";

export interface ColorMenuOptions {
  anchor: Element;
  prefer?: Side;
  initialColor?: string;
  onConfirm: (color: string) => void;
  /** Shown on the theme's colours, in order. */
  shortcutHints?: readonly string[];
  /** Adds the pattern fills. */
  onPickPattern?: (pattern: FillPatternKind) => void;
  /** Adds the choice of a colour for the lowest and one for the highest value. */
  onRange?: (low: string, high: string) => void;
}

/** Shared, so that only one of the two menus is open at a time. */
const popup = new PopupManager();
const close = () => popup.close();

/** Closes with the first pick. Returns a function that closes it. */
export function ColorPresetsDropdown(options: ColorMenuOptions): () => void {
  const { anchor, prefer, initialColor, onConfirm, shortcutHints, onPickPattern, onRange } = options;
  const grid = colorGrid({
    entries: { patterns: onPickPattern !== undefined, hints: shortcutHints, deck: documentColors() },
    current: () => initialColor,
    onPick: (color) => {
      onConfirm(color);
      close();
    },
    onPickPattern: (pattern) => {
      onPickPattern?.(pattern);
      close();
    },
    onPickCustom: () => {
      close();
      openCustomColor({ anchor, initialColor, onConfirm });
    },
  });
  if (onRange) {
    grid.el.lastElementChild?.before(
      createRangeSwatch(() => showRangePanel({ anchor, initialColor, onChange: onRange })),
    );
  }
  showMenu(element("div", "qd-dropdown-menu", grid.el), { anchor, prefer });
  return close;
}

export interface RangePanelOptions {
  anchor: Element;
  /** Colour of the highest value. */
  initialColor?: string;
  /** Called at once, and after every pick. */
  onChange: (low: string, high: string) => void;
  /** Names of the lowest and the highest value. */
  lowLabel?: string;
  highLabel?: string;
  onClose?: () => void;
}

/** Stays open while the user picks. */
export function showRangePanel(options: RangePanelOptions): void {
  const { anchor, initialColor = "#2563EB", onChange, lowLabel, highLabel, onClose } = options;
  const ends = { low: mixColor(initialColor, "#FFFFFF", 0.75), high: initialColor };

  const section = (end: "low" | "high", title: string, subtitle = "") => {
    const indicator = element("span", "qd-color-swatch qd-rangepanel-indicator");
    const text = element(
      "div",
      "qd-rangepanel-section-text",
      element("div", "qd-rangepanel-section-title", title),
      ...(subtitle ? [element("div", "qd-rangepanel-section-subtitle", subtitle)] : []),
    );
    const show = () => indicator.style.setProperty("--swatch-color", ends[end]);
    const setEnd = (color: string) => {
      ends[end] = color;
      show();
      grid.refresh();
      onChange(ends.low, ends.high);
    };
    const grid = colorGrid({
      entries: { deck: documentColors() },
      current: () => ends[end],
      onPick: setEnd,
      onPickCustom: (cell) =>
        openCustomColor({ anchor: cell, heading: title, initialColor: ends[end], onConfirm: setEnd }),
    });
    show();
    const head = element("div", "qd-rangepanel-section-head", indicator, text);
    return element("div", "qd-rangepanel-section", head, grid.el);
  };

  const title = element("div", "qd-dropdown-recents-label", "Color range");
  const panel = element(
    "div",
    "qd-dropdown-menu qd-rangepanel",
    element("div", "qd-dropdown-recents", title),
    section("low", "Lowest value", lowLabel),
    section("high", "Highest value", highLabel),
  );
  showMenu(panel, { anchor, onClose });
  onChange(ends.low, ends.high);
}

interface CustomColorOptions {
  anchor?: Element;
  anchorPoint?: { x: number; y: number };
  initialColor?: string;
  heading?: string;
  onConfirm: (color: string) => void;
  onClosed?: () => void;
}

/** The colour picker, offering recent colours and remembering the one that it leaves. */
export function openCustomColor(options: CustomColorOptions): void {
  openColorPicker({
    ...options,
    recentColors: sessionRecentColors(),
    onClosed: (color) => {
      if (color) recordRecentColor(color);
      options.onClosed?.();
    },
  });
}

interface ColorGridOptions {
  entries: SwatchEntryOptions;
  current: () => string | undefined;
  onPick: (color: string) => void;
  onPickPattern?: (pattern: FillPatternKind) => void;
  onPickCustom: (cell: HTMLElement) => void;
}

function colorGrid({ entries, current, onPick, ...handlers }: ColorGridOptions) {
  return createSwatchGrid(swatchEntries(entries), {
    ...handlers,
    isSelected: (color) => color.toUpperCase() === current()?.toUpperCase(),
    onPick: (color) => {
      recordRecentColor(color);
      onPick(color);
    },
  });
}

function showMenu(menu: HTMLElement, place: Pick<PopupShowOptions, "anchor" | "prefer" | "onClose">): void {
  menu.role = "listbox";
  menu.tabIndex = -1;
  const signal = popup.show({ content: menu, ...place, className: "qd-popup--bare", onEscape: close });
  swatchKeys(menu, signal);
  mountOverlayScrollbar(menu, { signal });
  requestAnimationFrame(() => {
    if (!signal.aborted)
      menu.querySelector<HTMLElement>("[role='option'][tabindex='0']")?.focus({ preventScroll: true });
  });
}
