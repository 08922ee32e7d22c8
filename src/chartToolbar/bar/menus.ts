// Keeps the one menu that is open on a bar: places it at its button, and handles its keys.
import { focusableElements, isTextEntry, rovingFocus } from "../../ui/focus/focus";
import { dismissOn } from "../../ui/popups/dismiss";
import { computeFixedPosition, viewportOf } from "../../ui/popups/placement";
import type { BarMenu } from "../items/itemTypes";
import { createMenuElement } from "./menuContent";

export interface OpenMenuOptions {
  /** Stays open on presses outside, and always stands below its button. */
  pinned?: boolean;
  focusFirst?: boolean;
}

export interface BarMenus {
  open(key: string, anchor: HTMLElement, menu: BarMenu, options?: OpenMenuOptions): void;
  /** Returns false when no menu was open. */
  close(): boolean;
  openKey(): string | undefined;
  /** Call it when the buttons have moved. */
  followButton(): void;
}

const MENU_GAP_PX = 6;

/** `afterRun` is called when a choice has closed a menu. Nothing is listened to while none is open. */
export function createBarMenus(layer: HTMLElement, afterRun: () => void): BarMenus {
  let current:
    | { key: string; anchor: HTMLElement; panel: HTMLElement; opening: AbortController; place: () => void }
    | undefined;

  function close(): boolean {
    if (!current) return false;
    const { anchor, panel, opening } = current;
    current = undefined;
    const hadFocus = panel.contains(document.activeElement);
    opening.abort();
    panel.remove();
    anchor.classList.remove("is-open");
    if (hadFocus) (anchor.querySelector("button") ?? anchor).focus({ preventScroll: true });
    return true;
  }

  function finish() {
    close();
    afterRun();
  }

  function open(key: string, anchor: HTMLElement, menu: BarMenu, options: OpenMenuOptions = {}) {
    close();
    const panel = layer.appendChild(createMenuElement(menu, anchor, finish));
    const place = () => placeMenu(panel, anchor, options.pinned ?? false);
    current = { key, anchor, panel, opening: new AbortController(), place };
    const { signal } = current.opening;
    anchor.classList.add("is-open");
    // In the browser's top layer, neither the datasheet nor the host's own bars cover it.
    panel.popover = "manual";
    panel.showPopover();
    place();
    dismissOn({
      panel,
      signal,
      opener: anchor,
      outside: options.pinned ? false : undefined,
      onDismiss: close,
    });
    rovingFocus(panel, "button", signal);
    panel.addEventListener("keydown", (event) => onKey(event, panel, "content" in menu), { signal });
    if ("content" in menu) {
      signal.addEventListener("abort", () => menu.onClose?.());
      menu.onOpen?.();
    } else if (options.focusFirst) {
      focusableElements(panel)[0]?.focus({ preventScroll: true });
    }
  }

  function onKey(event: KeyboardEvent, panel: HTMLElement, hasFields: boolean) {
    if (event.altKey || event.ctrlKey || event.metaKey || event.isComposing) return;
    if (event.key === "Enter" && isTextEntry(event.target)) {
      // Focus is about to leave the field: the page must not take the key for Apply.
      event.preventDefault();
      event.stopPropagation();
      finish();
    } else if (event.key === "Tab") {
      const lastStop = focusableElements(panel).at(event.shiftKey ? 0 : -1);
      if (!hasFields || event.target === lastStop) close();
    }
  }

  return { open, close, openKey: () => current?.key, followButton: () => current?.place() };
}

function placeMenu(panel: HTMLElement, button: HTMLElement, isPinned: boolean) {
  const anchor = button.getBoundingClientRect();
  const size = { width: panel.offsetWidth, height: panel.offsetHeight };
  const { left, top } = isPinned
    ? { left: anchor.left, top: anchor.bottom + MENU_GAP_PX }
    : computeFixedPosition({
        anchor,
        panel: size,
        viewport: viewportOf(button),
        prefer: "below",
        gap: MENU_GAP_PX,
      });
  panel.style.left = `${left + window.scrollX}px`;
  panel.style.top = `${top + window.scrollY}px`;
}
