// What dialogs and sheets share: they take the focus, keep it inside, and return it to where it was.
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

/** Focuses the first candidate that can take it; if none can, focus stays where the browser puts it. */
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
