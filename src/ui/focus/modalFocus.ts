// What dialogs and sheets have in common: focus comes in, stays, and goes back where it was.
import { layersAbove } from "../popups/dismiss";
import { focusableElements, trapFocus } from "./focus";

/** Focus may leave the panel only for a popup that was opened on top of it. */
export function keepFocusInside(panel: HTMLElement, signal: AbortSignal) {
  trapFocus(panel, signal);
  panel.ownerDocument.addEventListener(
    "focusin",
    ({ target }) => {
      const node = target as Node;
      if (panel.contains(node) || layersAbove(panel).some((layer) => layer.contains(node))) return;
      (focusableElements(panel)[0] ?? panel).focus({ preventScroll: true });
    },
    { capture: true, signal },
  );
}

/** To the first that can take it; otherwise focus stays where the browser puts it. */
export function returnFocusTo(...candidates: (Element | null | undefined)[]) {
  candidates.find(isFocusReturnTarget)?.focus({ preventScroll: true });
}

function isFocusReturnTarget(element: Element | null | undefined): element is HTMLElement {
  return (
    element != null &&
    "focus" in element &&
    element.isConnected &&
    element !== element.ownerDocument.body &&
    element.getClientRects().length > 0
  );
}
