// Floating panels of the chart editor, beside an anchor or docked beside the chart. A manager shows one at a time;
// managers stand side by side, so that a colour picker opens over a menu, and the menu over a property editor.
import { createButton } from "../../ui/controls/button";
import { mountOverlayScrollbar } from "../../ui/controls/overlayScrollbar";
import { bumpDebugCounter, debugLog, describeElement, setDebugCounter } from "../../ui/debugState";
import { element } from "../../ui/element";
import { focusableElements, isElement, isTextEntry } from "../../ui/focus/focus";
import { iconSvg } from "../../ui/icons";
import { dismissOn } from "../../ui/popups/dismiss";
import { type AnchorRect, computeFixedPosition, type Side, viewportOf } from "../../ui/popups/placement";
import { playPopupExit } from "../../ui/popups/popupMotion";
import { injectEditorUiStyles } from "../../ui/style/editorKit";
import { injectStyle } from "../../ui/style/injectStyle";
import { type DockSide, type DockTarget, dockPlacement } from "./dockPlacement";

export interface PopupShowOptions {
  content: HTMLElement;
  anchor?: Element | null;
  /** Wins over `anchor`; without a rectangle the popup waits, unseen, for `refreshPosition`. */
  anchorRect?: () => AnchorRect | undefined;
  /** The preferred side of the anchor, used if there is room; right by default. */
  prefer?: Side;
  /** Makes the popup a docked one, which a press outside leaves open. */
  dock?: () => DockTarget;
  /** Called when the popup closes, but not when another one of the same manager takes its place. */
  onClose?: () => void;
  /** Without it, Escape does nothing. The caller closes the popup. */
  onEscape?: () => void;
  className?: string;
  overlayClassName?: string;
}

interface OpenPopup {
  overlay: HTMLElement;
  popup: HTMLElement;
  options: PopupShowOptions;
  dockBar?: HTMLElement;
  returnFocus: Element | null;
  listening: AbortController;
  /** The anchor's first rectangle; the popup stays there when its anchor moves. */
  anchorRect?: AnchorRect;
  pinned?: DockSide;
}

/** Menus and pickers in layers of their own that belong to the popup they were opened from. */
const INSIDE = ".qd-dropdown-menu, .qd-colorpicker, .pv-fmt-scale-menu";
const EDGE_PX = 12;
const managers = new Set<PopupManager>();

export class PopupManager {
  private current: OpenPopup | undefined;

  constructor() {
    managers.add(this);
  }

  static closeAll(): void {
    for (const manager of [...managers]) manager.close();
  }

  /** The signal ends with the popup, for whatever reason. */
  show(options: PopupShowOptions): AbortSignal {
    injectEditorUiStyles();
    injectStyle("qd-popup-motion-styles", POPUP_MOTION);
    const focused = document.activeElement;
    const replaced = this.current;
    const returnFocus = replaced?.popup.contains(focused) ? replaced.returnFocus : focused;
    if (replaced) tearDown(replaced);

    const overlay = element("div", `qd-popup-overlay ${options.overlayClassName ?? ""}`.trim());
    const popup = overlay.appendChild(element("div", `qd-popup ${options.className ?? ""}`.trim()));
    const dockBar = options.dock && this.createDockBar();
    if (dockBar) popup.append(dockBar);
    popup.classList.toggle("qd-popup--docked", dockBar !== undefined);
    popup.append(options.content);
    document.body.append(overlay);
    setDebugCounter("lastPopupOverlayClass", overlay.className);
    bumpDebugCounter("activePopupOverlays");
    bumpDebugCounter("totalPointerListeners");
    debugLog("PopupManager", "Popup overlay opened", { overlay: overlay.className, popup: popup.className });

    const listening = new AbortController();
    const { signal } = listening;
    const opened: OpenPopup = { overlay, popup, options, dockBar, returnFocus, listening };
    this.current = opened;
    mountOverlayScrollbar(popup, { signal, trackTop: dockBar });
    this.listenForDismissal(opened);
    if (dockBar) {
      window.addEventListener(
        "resize",
        () => {
          opened.pinned = undefined;
          this.refreshPosition();
        },
        { signal },
      );
      this.refreshPosition();
    } else popup.addEventListener("contextmenu", (event) => this.passToChart(event, overlay), { signal });
    // the content has its size by then
    requestAnimationFrame(() => {
      if (this.current === opened) this.refreshPosition();
    });
    return signal;
  }

  isOpen(): boolean {
    return this.current !== undefined;
  }

  isDocked(): boolean {
    return this.current?.dockBar !== undefined;
  }

  /** Moves the focus to the popup's first control. It returns to where it is now when the popup closes. */
  focus(): void {
    if (!this.current || this.current.popup.contains(document.activeElement)) return;
    this.current.returnFocus = document.activeElement;
    focusableElements(this.current.popup)[0]?.focus({ preventScroll: true });
  }

  close({ restoreFocus = true } = {}): void {
    const closing = this.current;
    if (!closing || closing.listening.signal.aborted) return;
    const { popup, options, returnFocus } = closing;
    const hadFocus = popup.contains(document.activeElement);
    tearDown(closing);
    options.onClose?.();
    if (this.current === closing) this.current = undefined;
    if (restoreFocus && hadFocus && returnFocus instanceof HTMLElement && returnFocus.isConnected) {
      returnFocus.focus({ preventScroll: true });
    }
  }

  /** Keeps the popup where it is; `onClose` takes the place of the one that the popup was opened with. */
  replaceContent(content: HTMLElement, handlers?: Pick<PopupShowOptions, "onClose">): void {
    if (!this.current) return;
    const { options } = this.current;
    this.current.options = { ...options, ...handlers, content };
    // Put in again, the same content would lose its focus.
    if (content !== options.content) options.content.replaceWith(content);
    this.refreshPosition();
  }

  /** After the popup's content has changed its size. */
  refreshPosition(): void {
    if (!this.current) return;
    const place = this.current.options.dock ? placeDocked : placeAtAnchor;
    if (place(this.current)) this.current.popup.classList.add("qd-popup--lifted");
  }

  dispose(): void {
    this.close();
    managers.delete(this);
  }

  private listenForDismissal({ popup, options, dockBar, listening }: OpenPopup): void {
    const { onEscape } = options;
    dismissOn({
      panel: popup,
      signal: listening.signal,
      escape: onEscape ? undefined : false,
      outside: dockBar ? false : undefined,
      onDismiss: (reason, event) => {
        if (reason === "escape") onEscape?.();
        else if (!event.composedPath().some((node) => isElement(node) && node.matches(INSIDE))) {
          debugLog("PopupManager", "Outside click closes popup", {
            target: describeElement(targetOf(event)),
          });
          this.close({ restoreFocus: false });
        }
      },
    });
  }

  private createDockBar(): HTMLElement {
    const closer = createButton({
      variant: "ghost",
      size: "icon",
      icon: iconSvg("close", { stroke: 2, size: 14 }),
      ariaLabel: "Close",
      onClick: () => this.close(),
    });
    const title = element("span", "qd-popup-dock-title", "More Options…");
    return element("div", "qd-popup-dock-bar", title, closer);
  }

  /** A right-click on a popup is meant for the chart beneath it, except in its text fields. */
  private passToChart(event: MouseEvent, overlay: HTMLElement): void {
    const target = targetOf(event);
    if (isTextEntry(target)) return;
    const { clientX, clientY } = event;
    const beneath = document
      .elementsFromPoint(clientX, clientY)
      .find((element) => !overlay.contains(element) && element.closest("[data-qd-graphic-id]"));
    if (!beneath) return;
    event.preventDefault();
    this.close();
    const how = { bubbles: true, cancelable: true, composed: true, button: 2, buttons: 2 };
    beneath.dispatchEvent(new MouseEvent("contextmenu", { ...how, clientX, clientY }));
  }
}

function tearDown({ popup, overlay, listening }: OpenPopup): void {
  if (listening.signal.aborted) return;
  listening.abort();
  bumpDebugCounter("totalPointerListeners", -1);
  bumpDebugCounter("activePopupOverlays", -1);
  popup.style.pointerEvents = "none";
  playPopupExit(popup, () => overlay.remove());
  debugLog("PopupManager", "Popup overlay closed");
}

function placeAtAnchor(opened: OpenPopup): boolean {
  const { popup, options } = opened;
  opened.anchorRect ??= options.anchorRect ? options.anchorRect() : options.anchor?.getBoundingClientRect();
  const anchor = opened.anchorRect;
  if (!anchor) return false;
  const { offsetWidth: width, offsetHeight: height } = popup;
  const { left, top } = computeFixedPosition({
    anchor,
    panel: { width, height },
    viewport: viewportOf(popup),
    prefer: options.prefer ?? "right",
    gap: EDGE_PX,
    margin: EDGE_PX,
  });
  const within = (value: number, length: number) => Math.max(0, Math.min(value, length));
  const originX = within(anchor.left + anchor.width / 2 - left, width);
  const originY = within(anchor.top + anchor.height / 2 - top, height);
  Object.assign(popup.style, {
    left: `${left}px`,
    top: `${top}px`,
    transformOrigin: `${originX}px ${originY}px`,
  });
  return true;
}

function placeDocked(opened: OpenPopup): boolean {
  const { popup, options, pinned } = opened;
  if (!options.dock) return false;
  const placement = dockPlacement(options.dock(), popup.offsetWidth, viewportOf(popup), pinned);
  opened.pinned = placement.pinned;
  Object.assign(popup.style, {
    left: `${placement.left}px`,
    top: `${placement.top}px`,
    maxHeight: `${placement.maxHeight}px`,
  });
  return true;
}

function targetOf({ target }: Event): Element | null {
  return target && isElement(target) ? target : null;
}

/** A popup is seen once it has its place, and grows out of its anchor. */
const POPUP_MOTION = `
.qd-popup:not(.qd-popup--lifted) { opacity: 0; }
.qd-popup--lifted { animation: qd-popup-in var(--pv-duration-standard) var(--pv-ease-standard); }
@keyframes qd-popup-in { from { opacity: 0; scale: 0.94; } }
@media (prefers-reduced-motion: reduce) { .qd-popup--lifted { animation: none; } }
`;
