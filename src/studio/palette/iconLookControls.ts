// The style and the colour in which icons are placed, at the foot of the icon panel.
import { ColorPresetsDropdown } from "../../chartToolbar/colors/colorMenu";
import { editorAccentColors } from "../../chartToolbar/colors/colorOptions";
import { useColorSession } from "../../chartToolbar/colors/recentColors";
import type { IconStyle } from "../../slides/icons/iconIds";
import { element } from "../../ui/element";
import { isTextEntry } from "../../ui/focus/focus";
import type { IconLook } from "./iconGrid";

export interface IconLookControls {
  readonly el: HTMLElement;
  readonly look: IconLook;
  /** `isFixed`: the icons in sight have a single look. */
  show(isFixed: boolean): void;
  /** Offers the theme's colours as they are now; keys pressed in `panel` choose a look until `signal` ends. */
  start(panel: HTMLElement, signal: AbortSignal): void;
}

export function createIconLookControls(onChange: () => void): IconLookControls {
  const el = element("div", "pv-ip-strip");
  // The colour is empty until `start` chooses one.
  let look: IconLook = { style: "filled", color: "" };
  let accents: readonly string[] = [];
  // Set by the first colour the user chooses; from then on `start` keeps that colour instead of
  // taking one from the theme.
  let hasOwnColor = false;
  // Present while the colour menu is taken to be open. It also tells the key handler whether keys
  // in that menu belong here.
  let closeColors: (() => void) | undefined;

  const setLook = (change: Partial<IconLook>) => {
    // A new object each time, so a look handed out earlier doesn't change.
    look = { ...look, ...change };
    onChange();
  };
  const setColor = (color: string) => {
    hasOwnColor = true;
    setLook({ color });
  };
  /** The colour menu shows each theme colour once. */
  const digitColors = () => [...new Set(accents.map((color) => color.toUpperCase()))].slice(0, 9);
  const openColors = () => {
    useColorSession("icons");
    closeColors = ColorPresetsDropdown({
      anchor: el.querySelector('[data-control="color"]')!,
      prefer: "above",
      initialColor: look.color,
      shortcutHints: digitColors().map((_, i) => String(i + 1)),
      onConfirm: setColor,
    });
  };

  const styleButton = (style: IconStyle, label: string) => {
    const isOn = look.style === style;
    // The key cap stands on the style that is off, the one F would switch to.
    const button = element("button", "", element("i", `is-${style}`), label, ...(isOn ? [] : [keyCap("F")]));
    button.type = "button";
    button.dataset.control = style;
    button.ariaPressed = String(isOn);
    button.addEventListener("click", () => setLook({ style }));
    return button;
  };
  const colorButton = () => {
    // Counted from 1, so that 0 means the colour is no accent and its hex value is shown instead
    // of a name.
    const accent = accents.findIndex((color) => color.toUpperCase() === look.color.toUpperCase()) + 1;
    const swatch = element("span", "qd-color-swatch");
    swatch.style.setProperty("--swatch-color", look.color);
    const name = accent ? `Accent ${accent}` : look.color.toUpperCase();
    const caret = element("span", "qd-dropdown-caret", element("span", "", "▲"), element("span", "", "▼"));
    caret.ariaHidden = "true";
    const preview = element("span", "qd-dropdown-preview", name);
    const button = element("button", "qd-dropdown-display", swatch, preview, keyCap("C"), caret);
    button.type = "button";
    button.title = "Colour (C)";
    button.dataset.control = "color";
    button.addEventListener("click", openColors);
    return button;
  };

  const show = (isFixed: boolean) => {
    el.classList.toggle("is-offline", !navigator.onLine);
    el.inert = isFixed;
    if (!navigator.onLine) {
      // This removes the controls as well; the next `show` with a connection builds them again.
      el.textContent = "You're offline — icons can't be inserted until you reconnect.";
      return;
    }
    // The controls are rebuilt below, so the focused one is remembered by its `data-control` and
    // its successor gets the focus. If none had it, the selector matches nothing.
    const focused = el.contains(document.activeElement)
      ? (document.activeElement as HTMLElement).dataset.control
      : undefined;
    const styles = element(
      "div",
      "pv-ip-styles",
      styleButton("outline", "Outline"),
      styleButton("filled", "Filled"),
    );
    styles.role = "group";
    styles.ariaLabel = "Style";
    el.replaceChildren(styles, colorButton());
    el.querySelector<HTMLElement>(`[data-control="${focused}"]`)?.focus();
  };

  const start = (panel: HTMLElement, signal: AbortSignal) => {
    accents = editorAccentColors();
    // Chosen anew at each opening until the user has a colour of their own: the third accent, else
    // the first, else a fixed blue.
    if (!hasOwnColor) look = { ...look, color: accents[2] ?? accents[0] ?? "#2563EB" };
    // Capturing on the document, the handler sees a key before the listeners of the elements
    // below.
    const listening = { signal, capture: true };
    const followKey = (event: KeyboardEvent) => {
      const target = event.target as Element;
      const key = event.key.toLowerCase();
      // The menu isn't counted by its class alone, as other dropdowns share it; `closeColors` must
      // be set too.
      const isHere = panel.contains(target) || (closeColors && target.closest(".qd-dropdown-menu"));
      // On the slide, C opens the chart menu, and a chart editor has its own keys.
      const isOnSlide = key !== "c" && key !== "escape" && !target.closest("[data-qd-chart-root]");
      // Keys with a modifier and keys typed into a text field, such as the panel's search, are
      // left alone.
      if (!(isHere || isOnSlide) || event.altKey || event.ctrlKey || event.metaKey || isTextEntry(target))
        return;
      const accent = /^[1-9]$/.test(key) ? digitColors()[Number(key) - 1] : undefined;
      // Only forgets the menu. The event goes on, so whatever handles Escape still receives it.
      if (key === "escape") closeColors = undefined;
      if (key !== "f" && key !== "c" && !accent) return;
      // The Studio has a command of its own for some of them.
      event.preventDefault();
      event.stopPropagation();
      // Checked after the key has been consumed, so that it doesn't trigger another command while
      // the strip is out of use. `inert` has to be asked for, since it doesn't stop a listener on
      // the document.
      if (!navigator.onLine || el.inert) return;
      if (accent) {
        // A digit also ends an open menu, whose initial colour would no longer be the current one.
        closeColors?.();
        closeColors = undefined;
        setColor(accent);
      } else if (key === "f") setLook({ style: look.style === "filled" ? "outline" : "filled" });
      else openColors();
    };
    document.addEventListener("keydown", followKey, listening);
    // the colour menu closes with any press
    const forgetColors = () => {
      closeColors = undefined;
    };
    document.addEventListener("pointerdown", forgetColors, listening);
  };

  return {
    el,
    // A getter, because `look` is replaced at each change.
    get look() {
      return look;
    },
    show,
    start,
  };
}

function keyCap(key: string): HTMLElement {
  const cap = element("kbd", "", key);
  // Keeps the letter out of the button's accessible name.
  cap.ariaHidden = "true";
  return cap;
}
