// The floating window of icons. It stays open, so that each click places one more.

import { relativeLuminance } from "../../base/color";
import { sendTrackEvent } from "../../platform/extension/trackEvent";
import { ICON_CATEGORIES, type IconCategory, type IconId, type IconRecord } from "../../slides/icons/iconIds";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import { iconSvg } from "../../ui/icons";
import { studioIcon } from "../../ui/icons/studioIcon";
import { dismissOn } from "../../ui/popups/dismiss";
import { clampInto } from "../../ui/popups/placement";
import { injectEditorUiStyles } from "../../ui/style/editorKit";
import { injectStyle } from "../../ui/style/injectStyle";
import { IconGrid, type PlacedLook, placedLook } from "./iconGrid";
import { IconList, type IconListState } from "./iconList";
import { createIconLookControls } from "./iconLookControls";
import { ICON_PANEL_STYLES } from "./iconPanelStyles";

/**
 * What a click on a tile hands over: the icon with the look already worked out for its library.
 */
export interface IconPick extends PlacedLook {
  id: IconId;
  record: IconRecord;
}

export interface IconPanelOptions {
  onPlaceIcon: (pick: IconPick) => void;
  /** The panel has opened or closed. */
  onToggle?: (isOpen: boolean) => void;
  /** Takes the panel away. */
  signal: AbortSignal;
}

export interface IconPanelHandle {
  readonly isOpen: boolean;
  /** Focuses the search field. The focus returns when the panel closes. */
  open(): void;
  close(): void;
}

const MARGIN_PX = 8;
const FROM_RIGHT_PX = 24;
const FROM_BOTTOM_PX = 88;
/** Icons of this luminance would vanish on white. */
const LIGHT = 0.75;

/** `host` fills the window. */
export function mountIconPanel(host: HTMLElement, options: IconPanelOptions): IconPanelHandle {
  const { signal, onPlaceIcon, onToggle } = options;
  injectEditorUiStyles();
  injectStyle("plovinta-icon-panel-styles", ICON_PANEL_STYLES);

  let tab: IconCategory = ICON_CATEGORIES[0].id;
  // Where the user dragged the panel; undefined until the first drag, and kept when the panel
  // closes.
  let dragged: { left: number; top: number } | undefined;
  // Defined just while the panel is open; aborting it removes the listeners that serve only an
  // open panel.
  let opened: AbortController | undefined;
  let focusedBefore: Element | null = null;

  // A load may end after the panel has closed. Nothing is drawn then, as `open` draws anyway.
  const list = new IconList(() => opened && draw(false));
  const controls = createIconLookControls(() => draw(false));
  const grid = new IconGrid({
    signal,
    onPick: ({ id, library, record }) => {
      // The tiles stay clickable without a connection, so the check is made at the click.
      if (id && record && navigator.onLine)
        onPlaceIcon({ id, record, ...placedLook(library, record, controls.look) });
    },
    onMissing: (libraries) => list.loadLibraries(libraries),
  });
  const status = element("div", "pv-ip-status");
  const closeButton = createButton({
    variant: "ghost",
    size: "icon",
    icon: iconSvg("close", { stroke: 2, size: 16 }),
    ariaLabel: "Close",
    onClick: () => close(),
  });
  const head = element(
    "div",
    "pv-ip-head",
    studioIcon("grip", 14, "pv-ip-grip"),
    element("div", "pv-ip-heading", element("div", "pv-ip-title", "Icons"), status),
    closeButton,
  );
  const search = element("input", "pv-ip-search");
  search.type = "search";
  search.placeholder = "Search icons…";
  search.ariaLabel = "Search icons";
  search.autocomplete = "off";
  search.spellcheck = false;
  const tabs = element("div", "pv-ip-tabs", ...ICON_CATEGORIES.map(({ id, label }) => tabButton(id, label)));
  const message = element("div", "pv-ip-message");
  const el = element("div", "pv-ip", head, search, tabs, message, grid.el, controls.el);
  el.id = "pv-icon-panel";
  el.role = "dialog";
  el.ariaLabel = "Icons";
  el.hidden = true;
  host.append(el);
  // Closing first gives back the focus and reports to `onToggle` while the panel is still in the
  // page.
  signal.addEventListener("abort", () => {
    close();
    el.remove();
  });

  const query = () => search.value.trim().toLowerCase();
  /** Flags have one look. */
  const hasFixedLook = () => tab === "flag" && query() === "";

  // The single way to refresh the panel, used after a load, a change of look, a new search or
  // another tab. `fromStart` sends the grid to its top and is meant for a different list.
  function draw(fromStart: boolean) {
    const { look } = controls;
    // A search covers all tabs and takes precedence over the chosen one, so no tab is marked as
    // pressed meanwhile.
    const state = query() ? list.search(query()) : list.ofTab(tab);
    for (const button of tabs.children) {
      button.ariaPressed = String(!query() && (button as HTMLElement).dataset.tab === tab);
    }
    status.classList.toggle("is-busy", state.isLoading);
    status.textContent = state.isLoading ? "Loading icons…" : "Set style + colour, then click an icon";
    // Before `grid.show`, because this unhides the grid, and a hidden one would measure a width of
    // 0.
    showMessage(state);
    grid.el.classList.toggle("on-light", relativeLuminance(look.color) > LIGHT);
    grid.show(state.icons, look, fromStart);
    controls.show(hasFixedLook());
  }

  function showMessage({ icons, isLoading, hasFailed }: IconListState) {
    message.hidden = icons.length > 0;
    grid.el.hidden = icons.length === 0;
    if (icons.length > 0) return;
    if (isLoading) message.textContent = "Loading icons…";
    else if (hasFailed) {
      // `list.retry` only clears the failures; the `draw` after it asks for the icons and so
      // starts the loads again.
      const retry = () => {
        list.retry();
        draw(true);
      };
      message.replaceChildren(
        "Couldn't load the icon library.",
        createButton({ size: "sm", label: "Try again", onClick: retry }),
      );
    } else message.textContent = query() ? `No icons match “${search.value.trim()}”` : "No icons here yet";
  }

  function tabButton(id: IconCategory, label: string) {
    const button = element("button", "", label);
    button.type = "button";
    button.dataset.tab = id;
    button.addEventListener("click", () => {
      tab = id;
      button.scrollIntoView({ block: "nearest", inline: "center", behavior: "smooth" });
      // Otherwise the search would still decide what is listed.
      search.value = "";
      draw(true);
    });
    return button;
  }

  // Needs a visible panel, as a hidden one measures 0 × 0. In a window 1200 px wide a panel of 320
  // px starts at 1200 - 24 - 320 = 856 px from the left.
  function place() {
    const { offsetWidth: width, offsetHeight: height } = el;
    const { left, top } = dragged ?? {
      left: innerWidth - FROM_RIGHT_PX - width,
      top: innerHeight - FROM_BOTTOM_PX - height,
    };
    // Only the style is clamped, not `dragged`: after a small window has pushed the panel inwards,
    // a larger one lets it return to where it was dropped.
    el.style.left = `${clampInto(left, width, innerWidth, MARGIN_PX)}px`;
    el.style.top = `${clampInto(top, height, innerHeight, MARGIN_PX)}px`;
  }

  function open() {
    if (opened) return;
    opened = new AbortController();
    const { signal: whileOpen } = opened;
    // Before the first `draw`, which needs the colour that `start` chooses.
    controls.start(el, whileOpen);
    // Noted before the search field takes the focus, so that `close` can give it back.
    focusedBefore = document.activeElement;
    // Must come before `place` and `draw`, which both measure.
    el.hidden = false;
    place();
    draw(false);
    search.focus({ preventScroll: true });
    search.select();
    // a text in the search field is cleared first
    const mayClose = () => document.activeElement !== search || search.value === "";
    // Presses outside don't close the panel, so the user can work on the slide between two icons.
    dismissOn({ panel: el, signal: whileOpen, outside: false, escape: mayClose, onDismiss: close });
    const relayout = () => {
      // Both are needed: the position depends on the window, and the tiles on the width the grid
      // now has.
      place();
      grid.layOut();
    };
    window.addEventListener("resize", relayout, { signal: whileOpen });
    for (const change of ["online", "offline"])
      window.addEventListener(change, () => controls.show(hasFixedLook()), { signal: whileOpen });
    onToggle?.(true);
    sendTrackEvent("icon_panel_opened");
  }

  // Does nothing when already closed, so `onToggle` reports each closing once.
  function close() {
    if (!opened) return;
    opened.abort();
    opened = undefined;
    // Asked before the panel is hidden, which would take the focus away. If the focus is
    // elsewhere, for example on the slide, it stays there.
    const hadFocus = el.contains(document.activeElement);
    el.hidden = true;
    if (hadFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
    onToggle?.(false);
  }

  search.addEventListener("input", () => draw(true), { signal });
  search.addEventListener(
    "keydown",
    (event) => {
      // Both keys lead from the search field to the first result; a second Enter then picks it.
      if (event.key !== "ArrowDown" && event.key !== "Enter") return;
      event.preventDefault();
      grid.focusFirst();
    },
    { signal },
  );
  head.addEventListener("pointerdown", (press) => {
    // Capturing the pointer would keep the close button from getting its click.
    if (press.button !== 0 || closeButton.contains(press.target as Node)) return;
    // The distance from the pointer to the panel's corner: with the panel at 800 and the press at
    // 850 it is -50, so a move to 900 puts the panel at 850.
    const start = { x: el.offsetLeft - press.clientX, y: el.offsetTop - press.clientY };
    const drag = new AbortController();
    // The moves keep arriving when the pointer leaves the head. Losing the capture ends the drag,
    // whether the button was released or the press was cancelled.
    head.setPointerCapture(press.pointerId);
    head.classList.add("is-dragging");
    head.addEventListener(
      "pointermove",
      (move) => {
        dragged = { left: start.x + move.clientX, top: start.y + move.clientY };
        place();
      },
      { signal: drag.signal },
    );
    head.addEventListener(
      "lostpointercapture",
      () => {
        drag.abort();
        head.classList.remove("is-dragging");
      },
      { signal: drag.signal },
    );
  });
  rovingFocus(tabs, "button", signal, "horizontal");
  // Turns a vertical wheel into sideways scrolling of the row of tabs.
  tabs.addEventListener("wheel", ({ deltaY }) => tabs.scrollBy({ left: deltaY }), { signal, passive: true });

  return {
    get isOpen() {
      return opened !== undefined;
    },
    open,
    close,
  };
}
