// A menu of commands that opens at the pointer.

import { rovingFocus } from "../focus/focus";
import { iconSvg } from "../icons/render";
import { dismissOn } from "./dismiss";
import { injectMenuStyles } from "./menuStyles";
import { computeFixedPosition, pointAnchor, viewportOf } from "./placement";
import { playPopupExit } from "./popupMotion";

export interface MenuItem {
  kind?: "item";
  label: string;
  /** Markup from `iconSvg`; stands after the label. */
  icon?: string;
  /** Makes the row one of a choice, with a check mark. */
  checked?: boolean;
  /** Written to the row as `data-key`. */
  key?: string;
  disabled?: boolean;
  hidden?: boolean;
  /** Key caps at the row's end, such as "⌘D". */
  shortcut?: string;
  onSelect: () => void;
}

export type MenuEntry = MenuItem | { kind: "header"; label: string } | { kind: "separator" };

export interface ContextMenuOptions {
  /** Gets focus back from the menu; the menu lives in its document. */
  returnFocus: HTMLElement;
  label?: string;
  className?: string;
  /** Receives the panel; the body unless given. */
  host?: Element;
  onClose?: () => void;
}

export interface ContextMenuHandle {
  readonly panel: HTMLElement;
  /** The point is a pointer event's client position. */
  openAt: (point: { x: number; y: number }, entries: readonly MenuEntry[]) => void;
  close: () => void;
  isOpen: () => boolean;
  destroy: () => void;
}

/** Make one menu and open it again with new entries on every right-click. */
export function createContextMenu(options: ContextMenuOptions): ContextMenuHandle {
  const { returnFocus, label, className, onClose } = options;
  const doc = returnFocus.ownerDocument;
  const view = doc.defaultView ?? window;
  injectMenuStyles(doc);
  const panel = doc.createElement("div");
  panel.className = ["pv-ui-menu pv-ui-menu--fixed", className].filter(Boolean).join(" ");
  panel.role = "menu";
  panel.tabIndex = -1;
  if (label) panel.ariaLabel = label;
  (options.host ?? doc.body ?? doc.documentElement).append(panel);

  let opening: AbortController | undefined;
  let exit: Animation | undefined;

  const cancelExit = () => {
    exit?.cancel();
    exit = undefined;
  };

  const close = () => {
    if (!opening) return;
    opening.abort();
    opening = undefined;
    const heldFocus = panel.contains(doc.activeElement);
    exit = playPopupExit(panel, () => {
      exit = undefined;
      panel.classList.remove("is-open");
    });
    if (heldFocus) returnFocus.focus({ preventScroll: true });
    onClose?.();
  };

  const openAt: ContextMenuHandle["openAt"] = ({ x, y }, entries) => {
    close();
    cancelExit();
    opening = new AbortController();
    const { signal } = opening;
    panel.replaceChildren(
      ...entries.map((entry) =>
        menuRow(doc, entry, (item) => {
          if (signal.aborted) return; // the second click of a double click, on a menu that is leaving
          close();
          item.onSelect();
        }),
      ),
    );
    panel.classList.add("is-open");
    const { left, top } = computeFixedPosition({
      anchor: pointAnchor(x, y),
      panel: { width: panel.offsetWidth, height: panel.offsetHeight },
      viewport: viewportOf(panel),
      prefer: "below",
      gap: 0,
      margin: 4,
    });
    panel.style.left = `${left}px`;
    panel.style.top = `${top}px`;
    dismissOn({ panel, signal, onDismiss: close });
    rovingFocus(panel, "[role^='menuitem']", signal);
    view.addEventListener("scroll", close, { capture: true, signal });
    view.addEventListener("resize", close, { signal });
    panel.focus({ preventScroll: true });
  };

  return {
    panel,
    openAt,
    close,
    isOpen: () => opening !== undefined,
    destroy: () => {
      close();
      cancelExit();
      panel.remove();
    },
  };
}

function menuRow(doc: Document, entry: MenuEntry, pick: (item: MenuItem) => void) {
  if (entry.kind === "separator" || entry.kind === "header") {
    const row = doc.createElement("div");
    row.className = entry.kind === "separator" ? "pv-ui-menu-sep" : "pv-ui-menu-header";
    if (entry.kind === "separator") row.role = "separator";
    else row.textContent = entry.label;
    return row;
  }
  const { label, icon, checked, key, disabled = false, hidden = false, shortcut } = entry;
  const isChoice = checked !== undefined;
  const row = doc.createElement("button");
  row.type = "button";
  row.className = "pv-ui-menu-item";
  row.role = isChoice ? "menuitemradio" : "menuitem";
  if (isChoice) row.ariaChecked = String(checked);
  row.tabIndex = -1;
  row.disabled = disabled;
  row.hidden = hidden;
  if (key !== undefined) row.dataset.key = key;
  row.innerHTML = `<span class="pv-ui-menu-label"></span>${icon || (isChoice ? iconSvg("check", { className: "pv-ui-check" }) : "")}`;
  row.firstElementChild!.textContent = label;
  if (shortcut) {
    const keyCap = doc.createElement("span");
    keyCap.className = "pv-sk";
    keyCap.textContent = shortcut;
    row.append(keyCap);
  }
  row.addEventListener("click", () => pick(entry));
  return row;
}
