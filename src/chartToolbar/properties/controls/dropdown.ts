/*
 * Shows the current choice on a button and opens the list of choices as a menu on the page's body.
 * The button keeps what `show` last gave it, and each opening builds a new menu from that. A
 * module-wide record of the open menu lets one dropdown close that of another. All that belongs to
 * an open menu hangs on one AbortController: aborting it removes the menu, its listeners and the
 * open state of the button. A pick is only reported, so the caller has to call `show` again for
 * the button to change.
 */
import { mountOverlayScrollbar } from "../../../ui/controls/overlayScrollbar";
import { element } from "../../../ui/element";
import { rovingFocus } from "../../../ui/focus/focus";
import { dismissOn } from "../../../ui/popups/dismiss";
import { computeFixedPosition, viewportOf } from "../../../ui/popups/placement";
import { stopEvent } from "../../../ui/stopEvent";
import { Z_INDEX } from "../../../ui/style/zIndex";
import type { OptionChoice } from "../../colors/colorOptions";
import { dashKind } from "../options/lineOptions";

export interface DropdownOptions {
  labelId: string;
  /** Closes the menu for good. */
  signal: AbortSignal;
  onPick: (choice: OptionChoice) => void;
}

export interface Dropdown {
  readonly el: HTMLElement;
  /** `current` need not be one of the choices. */
  show(choices: readonly OptionChoice[], current: OptionChoice | undefined): void;
}

/** One menu is open at a time. */
let openMenu: { display: HTMLElement; session: AbortController } | undefined;

export function createDropdown({ labelId, signal, onPick }: DropdownOptions): Dropdown {
  const preview = element("div", "qd-dropdown-preview");
  const caret = element(
    "span",
    "qd-dropdown-caret",
    element("span", "qd-dropdown-caret-up", "▲"),
    element("span", "qd-dropdown-caret-down", "▼"),
  );
  caret.ariaHidden = "true";
  const display = element("button", "qd-dropdown-display", preview, caret);
  display.type = "button";
  display.ariaHasPopup = "listbox";
  display.ariaExpanded = "false";
  display.setAttribute("aria-labelledby", labelId);

  // Read when a menu opens. A call of `show` while the menu is open changes the button, but not
  // the options already listed.
  let listed: Pick<MenuOptions, "choices" | "current"> = { choices: [], current: undefined };
  // Leaves the menu of another dropdown open.
  const close = () => openMenu?.display === display && openMenu.session.abort();
  const toggle = () => {
    // Must be read before the abort, which clears `openMenu` at once; otherwise a second click
    // would open the menu again.
    const wasOpen = openMenu?.display === display;
    openMenu?.session.abort();
    if (!wasOpen) showMenu({ display, labelId, onPick, ...listed });
  };
  display.addEventListener("click", toggle);
  display.addEventListener("keydown", (event) => {
    if (!["Enter", " ", "ArrowDown", "ArrowUp"].includes(event.key)) return;
    // Without this, the browser would turn Enter into a click as well, and the menu would close
    // again. It also keeps the arrow keys from scrolling.
    event.preventDefault();
    event.stopPropagation();
    toggle();
  });
  signal.addEventListener("abort", close);

  return {
    el: display,
    show(choices, current) {
      // Compared before `listed` is replaced, as the old label is needed.
      const isNew = !preview.firstChild || current?.label !== listed.current?.label;
      listed = { choices, current };
      if (isNew) preview.replaceChildren(...(current ? [renderOptionContent(current)] : []));
    },
  };
}

interface MenuOptions {
  display: HTMLElement;
  labelId: string;
  choices: readonly OptionChoice[];
  current: OptionChoice | undefined;
  onPick: (choice: OptionChoice) => void;
}

function showMenu({ display, labelId, choices, current, onPick }: MenuOptions): void {
  const session = new AbortController();
  const { signal } = session;
  // For picks, Escape and Tab. Other ways of closing only abort, and so don't pull the focus back
  // to the display.
  const closeToDisplay = () => {
    session.abort();
    display.focus({ preventScroll: true });
  };
  const options = choices.map((choice, index) => {
    const option = element("button", "qd-dropdown-option", renderOptionContent(choice));
    option.type = "button";
    option.role = "option";
    option.dataset.index = String(index);
    // Compares objects, not labels. If `current` isn't one of `choices` itself, nothing is marked
    // and the first option gets the focus.
    option.ariaSelected = String(choice === current);
    option.classList.toggle("qd-dropdown-option--selected", choice === current);
    option.addEventListener("click", () => {
      // The menu is gone and the focus is back before the caller acts on the pick.
      closeToDisplay();
      onPick(choice);
    });
    // The menu lies on the body, outside the panel that holds the display, so a listener further
    // up could take a press on an option for one outside that panel.
    for (const press of ["pointerdown", "mousedown", "touchstart"]) option.addEventListener(press, stopEvent);
    return option;
  });
  const menu = element("div", "qd-dropdown-menu", ...options);
  menu.role = "listbox";
  menu.setAttribute("aria-labelledby", labelId);
  // Has to come before the scrolling below: sizes and offsets are 0 until the menu is in the
  // document.
  placeMenu(menu, display);
  const first = options.find((option) => option.ariaSelected === "true") ?? options[0];
  // Centres the option. In a menu 200 high, an option 40 high at 400 gives 400 - 80 = 320, with 80
  // left above and below it. The browser turns a negative result into 0.
  if (first) menu.scrollTop = first.offsetTop - (menu.clientHeight - first.offsetHeight) / 2;

  const showOpen = (isOpen: boolean) => {
    openMenu = isOpen ? { display, session } : undefined;
    display.ariaExpanded = String(isOpen);
    display.classList.toggle("qd-dropdown-display--open", isOpen);
  };
  showOpen(true);
  // Runs within `abort()` itself, so `toggle` can open the next menu right after closing this one.
  signal.addEventListener("abort", () => {
    menu.remove();
    showOpen(false);
  });
  dismissOn({
    panel: menu,
    opener: display,
    signal,
    onDismiss: (reason) => (reason === "escape" ? closeToDisplay() : session.abort()),
  });
  rovingFocus(menu, ".qd-dropdown-option", signal);
  mountOverlayScrollbar(menu, { signal });
  // Focus returns to the display, so that Tab continues from there.
  menu.addEventListener("keydown", ({ key }) => key === "Tab" && closeToDisplay(), { signal });
  // The position is computed just once, so a resize closes the menu instead of leaving it in the
  // wrong place.
  window.addEventListener("resize", () => session.abort(), { signal });
  requestAnimationFrame(() => {
    // The menu may have been closed before the frame came.
    if (signal.aborted) return;
    first?.focus({ preventScroll: true });
    // A scroll that brought the display into view is reported before this frame, and must not close the menu.
    window.addEventListener("scroll", ({ target }) => target !== menu && session.abort(), {
      capture: true,
      signal,
    });
  });
}

function placeMenu(menu: HTMLElement, display: HTMLElement): void {
  const anchor = display.getBoundingClientRect();
  // The minimum width is set before measuring, as it can change the size that the placement works
  // with.
  Object.assign(menu.style, { position: "fixed", zIndex: Z_INDEX.top, minWidth: `${anchor.width}px` });
  document.body.append(menu);
  const panel = { width: menu.offsetWidth, height: menu.offsetHeight };
  const { left, top } = computeFixedPosition({
    anchor,
    panel,
    viewport: viewportOf(menu),
    prefer: "below",
    gap: 6,
  });
  Object.assign(menu.style, { left: `${left}px`, top: `${top}px` });
}

function renderOptionContent({ label, description, swatch }: OptionChoice): HTMLElement {
  const text = element("div", "qd-dropdown-text", element("span", "qd-dropdown-title", label));
  if (description) text.append(element("span", "qd-dropdown-description", description));
  const leading = swatch ? [element("div", "qd-dropdown-leading", swatchPreview(swatch))] : [];
  return element("div", "qd-dropdown-content", ...leading, text);
}

/** A small picture of a colour, a pattern or a line. */
export function swatchPreview(swatch: NonNullable<OptionChoice["swatch"]>): HTMLElement {
  const preview = element("span", `qd-${swatch.type}-swatch`);
  // A colour sets `--swatch-color`, a pattern `--pattern-color` and a line `--line-color`; the
  // style sheet has to use these names.
  preview.style.setProperty(`--${swatch.type === "color" ? "swatch" : swatch.type}-color`, swatch.color);
  if (swatch.type === "pattern") preview.dataset.pattern = swatch.pattern;
  // A line with no dashes, or an empty list of them, keeps just the basic class.
  if (swatch.type === "line" && swatch.dash?.length)
    preview.classList.add(`qd-line-swatch--${dashKind(swatch.dash)}`);
  return preview;
}
