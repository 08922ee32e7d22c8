// The small menus and panels that open next to a control: at most one in the page at a time.

import { element } from "../element";
import { focusableElements, isTextEntry, rovingFocus, trapFocus } from "../focus/focus";
import { dismissOn, layersAbove } from "./dismiss";
import { computeFixedPosition, type PlacementInput, pointAnchor, viewportOf } from "./placement";
import { injectPopoverStyles } from "./popoverStyles";

/** "below" and "above" line up the left edges, with "-end" the right ones; "right" lines up the tops. */
export type PopoverPlacement = "below" | "below-end" | "above" | "above-end" | "right";

export interface PopoverOptions {
  className?: string;
  placement?: PopoverPlacement;
  /** Where a popover without an anchor opens, in the window. */
  at?: { x: number; y: number };
  /** Called once, however the popover closes. */
  onClose?: () => void;
}

export interface PopoverHandle {
  readonly el: HTMLElement;
  close: () => void;
}

export interface PopoverItemOptions {
  /** Markup. */
  icon?: string;
  hint?: string;
  danger?: boolean;
  disabled?: boolean;
}

let current: PopoverHandle | undefined;

/** A press on the anchor leaves the popover open: the anchor decides whether to open it again or to close it. */
export function openPopover(
  anchor: Element | null,
  content: Node,
  options: PopoverOptions = {},
): PopoverHandle {
  injectPopoverStyles();
  closePopover();
  const { className = "", placement = "below", at = { x: 0, y: 0 }, onClose } = options;
  const listening = new AbortController();
  const { signal } = listening;
  const focusedBefore = document.activeElement;

  const el = element("div", `pvs-popover ${className}`.trim(), content);
  el.tabIndex = -1;
  const isMenu = el.querySelector(ITEM) !== null;
  el.role = isMenu ? "menu" : "dialog";
  el.ariaLabel = anchor?.ariaLabel ?? anchor?.textContent ?? null;
  const root = anchor?.closest(".pvs-root") ?? document.querySelector(".pvs-root") ?? document.body;
  root.append(el);
  if (anchor) anchor.ariaExpanded = "true";

  const place = () => {
    const panel = { width: el.offsetWidth, height: el.offsetHeight };
    const viewport = viewportOf(el);
    const { left, top } = anchor
      ? popoverPosition({ anchor: anchor.getBoundingClientRect(), panel, viewport }, placement)
      : computeFixedPosition({ anchor: pointAnchor(at.x, at.y), panel, viewport, prefer: "right", gap: 0 });
    el.style.left = `${left}px`;
    el.style.top = `${top}px`;
  };
  const handle: PopoverHandle = {
    el,
    close: () => {
      if (current !== handle) return;
      current = undefined;
      listening.abort();
      const hadFocus = el.contains(document.activeElement);
      el.remove();
      if (anchor) anchor.ariaExpanded = "false";
      if (hadFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
      onClose?.();
    },
  };
  current = handle;

  place();
  // icons and pictures have their size by then; a removed anchor has no position
  requestAnimationFrame(() => {
    if (current === handle && anchor?.isConnected !== false) place();
  });

  dismissOn({
    panel: el,
    signal,
    opener: anchor ?? undefined,
    onDismiss: (_reason, event) => {
      const isInNested = layersAbove(el).some((layer) => event.composedPath().includes(layer));
      if (!isInNested) handle.close();
    },
  });
  trapFocus(el, signal);
  if (isMenu) rovingFocus(el, ITEM, signal);
  // while focus is inside, page shortcuts are disabled, except for letters and some such as undo
  el.addEventListener("keydown", (event) => {
    if (!event.ctrlKey && !event.metaKey && !/^[a-z]$/i.test(event.key)) event.stopPropagation();
  });
  takeFocus(el, anchor, focusedBefore);
  return handle;
}

export function closePopover(): void {
  current?.close();
}

/** A row that closes the open popover and then acts, so that it may open another one. */
export function popoverItem(
  label: string,
  action: () => void,
  { icon = "", hint, danger = false, disabled = false }: PopoverItemOptions = {},
): HTMLButtonElement {
  const item = element("button", danger ? "pvs-pop-item is-danger" : "pvs-pop-item");
  item.type = "button";
  item.role = "menuitem";
  item.disabled = disabled;
  item.innerHTML = icon;
  item.append(element("span", "pvs-pop-label", label));
  if (hint) item.append(element("span", "pvs-pop-hint", hint));
  item.addEventListener("click", () => {
    closePopover();
    action();
  });
  return item;
}

export function popoverTitle(text: string): HTMLElement {
  return element("div", "pvs-pop-title", text);
}

export function popoverDivider(): HTMLElement {
  return element("div", "pvs-pop-divider");
}

const ITEM = ".pvs-pop-item";

/** The popover's top left corner in the window. */
export function popoverPosition(
  { anchor, panel, viewport }: Pick<PlacementInput, "anchor" | "panel" | "viewport">,
  placement: PopoverPlacement,
) {
  const prefer = placement === "right" ? "right" : placement.startsWith("above") ? "above" : "below";
  const { right, top, height } = anchor;
  const aligned = placement.endsWith("-end")
    ? new DOMRect(right - panel.width, top, panel.width, height)
    : anchor;
  return computeFixedPosition({ anchor: aligned, panel, viewport, prefer });
}

/** Moves focus into a popover that was opened by a key; a text that is being edited keeps it. */
function takeFocus(el: HTMLElement, anchor: Element | null, focusedBefore: Element | null) {
  if (isTextEntry(focusedBefore)) return;
  const byKey = anchor?.matches(":focus-visible");
  const chosen = el.querySelector<HTMLElement>("[aria-selected='true'], [aria-checked='true']");
  const first = byKey ? (chosen ?? focusableElements(el)[0]) : undefined;
  (first ?? el).focus({ preventScroll: true });
}
