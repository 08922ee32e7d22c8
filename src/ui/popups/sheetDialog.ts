// A modal sheet over one part of the page; the caller fills it.

import { keepFocusInside, returnFocusTo } from "../focus/modalFocus";
import { injectStyle } from "../style/injectStyle";
import { Z_INDEX } from "../style/zIndex";
import { dismissOn } from "./dismiss";

export interface SheetHandle {
  readonly dialog: HTMLElement;
  /**
   * May be called repeatedly; calls after the first do nothing.
   */
  close: () => void;
}

/** Covers `host`, which must be positioned. `onClose` runs once, however the sheet closes. */
export function openBottomSheet(
  host: HTMLElement,
  label: string,
  className = "",
  onClose?: () => void,
): SheetHandle {
  const doc = host.ownerDocument;
  // Read before the sheet takes the focus, or there would be nothing to return to on closing.
  const opener = doc.activeElement;
  const life = new AbortController();
  const { signal } = life;
  injectStyle("pv-ui-sheet-styles", SHEET_STYLES, doc);

  const scrim = doc.createElement("div");
  scrim.className = "pvs-sheet-scrim";
  const dialog = doc.createElement("div");
  dialog.className = `pvs-sheet ${className}`.trim();
  dialog.role = "dialog";
  dialog.ariaModal = "true";
  dialog.ariaLabel = label;
  dialog.tabIndex = -1;
  scrim.append(dialog);
  host.append(scrim);

  const close = () => {
    // The aborted signal doubles as the "already closed" mark, so Escape followed by a press on
    // the scrim runs `onClose` once.
    if (signal.aborted) return;
    life.abort();
    scrim.classList.add("is-out");
    // `animationend` bubbles, so the sheet's own 200ms entrance can end here too if it is closed
    // early. Without the target check that would cut the fade-out short.
    scrim.addEventListener("animationend", ({ target }) => {
      if (target === scrim) scrim.remove();
    });
    // Removes the scrim even if no `animationend` arrives. 200ms leaves room for the 140ms fade,
    // and removing it twice is harmless. `onClose` runs before either, while the sheet is still in
    // the page.
    setTimeout(() => scrim.remove(), 200);
    returnFocusTo(opener);
    onClose?.();
  };

  // Presses outside are left to the scrim's own listener below, which can tell a double-click
  // apart.
  dismissOn({ panel: dialog, signal, outside: false, onDismiss: close });
  keepFocusInside(dialog, signal);
  // keeps page shortcuts from reacting to what is typed in the sheet
  dialog.addEventListener("keydown", (event) => event.stopPropagation());
  scrim.addEventListener("mousedown", ({ target, detail }) => {
    // The second press of a double-click on the button that opened the sheet would close it again.
    if (target === scrim && detail < 2) close();
  });
  // Works only because of the `tabIndex` of -1, as a plain `div` can't take focus.
  dialog.focus({ preventScroll: true });
  return { dialog, close };
}

/**
 * The scrim fills its positioned host, not the window. Its fade-out must stay shorter than the
 * removal timer in `close`. With reduced motion only the sheet's entrance is dropped; the scrim
 * still fades.
 */
const SHEET_STYLES = `
.pvs-sheet-scrim {
  position: absolute;
  inset: 0;
  z-index: ${Z_INDEX.sheet};
  box-sizing: border-box;
  display: grid;
  place-items: center;
  padding: 16px;
  background: var(--pv-slate-900-a28);
  backdrop-filter: blur(2px);
  animation: pvs-fade-in 160ms var(--pv-ease-enter);
}
.pvs-sheet-scrim.is-out { pointer-events: none; animation: pvs-fade-out 140ms var(--pv-ease-exit) forwards; }
.pvs-sheet {
  box-sizing: border-box;
  width: 100%;
  max-width: 880px;
  max-height: 100%;
  padding: 26px 30px 28px;
  overflow-y: auto;
  border-radius: var(--pv-radius-14);
  background: var(--pv-background);
  box-shadow: var(--pv-shadow-floating);
  color: var(--pv-foreground);
  font: var(--pv-text-base) / var(--pv-leading-body) var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
  animation: pvs-sheet-in 200ms var(--pv-ease-enter);
}
.pvs-sheet:focus { outline: none; }
@keyframes pvs-fade-in { from { opacity: 0; } }
@keyframes pvs-fade-out { to { opacity: 0; } }
@keyframes pvs-sheet-in { from { opacity: 0; translate: 0 4px; scale: 0.97; } }
@media (prefers-reduced-motion: reduce) {
  .pvs-sheet { animation: none; }
}
`;
