// The cards that cover the page while a spreadsheet is linked or unlinked.
import { element } from "../../ui/element";
import { keepFocusInside, returnFocusTo } from "../../ui/focus/modalFocus";
import { dismissOn } from "../../ui/popups/dismiss";
import { stopEvent } from "../../ui/stopEvent";
import { injectLinkCardStyles } from "./linkCardStyles";

/** Stays until the signal is aborted. */
export function showWaitCard(onCancel: () => void, signal: AbortSignal): void {
  const card = element(
    "div",
    "pv-cs-card pv-cs-wait",
    element("div", "pv-cs-brand", "Plovinta"),
    element("h2", "", "Pick your data in Google Sheets"),
    element(
      "p",
      "",
      "We opened your spreadsheet in a new tab. ",
      "Choose a tab, select the range, then click ",
      element("b", "", "Connect data"),
      " in the bar at the top.",
    ),
    cardButton("cancel", "Cancel", onCancel),
  );
  showOverlay(card, onCancel, signal);
}

/** True when the user agrees to give up the link. Aborting the signal declines. */
export function confirmManualData(signal: AbortSignal): Promise<boolean> {
  const asking = new AbortController();
  return new Promise((resolve) => {
    const answer = (isConfirmed: boolean) => {
      asking.abort();
      resolve(isConfirmed);
    };
    const decline = () => answer(false);
    const card = element(
      "div",
      "pv-cs-card pv-cs-confirm",
      element("h2", "", "Switch to manual data?"),
      element(
        "p",
        "",
        "You'll disconnect from the Google Sheet. The chart keeps its current values for manual editing.",
      ),
      element(
        "div",
        "pv-cs-actions",
        cardButton("cancel", "Cancel", decline),
        cardButton("ok", "Switch to manual", () => answer(true)),
      ),
    );
    const overlay = showOverlay(card, decline, asking.signal);
    overlay.addEventListener("mousedown", ({ target }) => target === overlay && decline());
    signal.addEventListener("abort", decline, { signal: asking.signal });
  });
}

/** Escape cancels the card; it would otherwise leave the chart that lies beneath. */
function showOverlay(card: HTMLElement, onEscape: () => void, signal: AbortSignal): HTMLElement {
  injectLinkCardStyles();
  const opener = document.activeElement;
  const overlay = document.body.appendChild(element("div", "pv-cs-overlay", card));
  const ariaLabel = card.querySelector("h2")?.textContent;
  Object.assign(card, { role: "dialog", ariaModal: "true", ariaLabel, tabIndex: -1 });
  for (const type of ["keydown", "pointerdown"]) overlay.addEventListener(type, stopEvent);
  dismissOn({ panel: card, signal, outside: false, onDismiss: onEscape });
  keepFocusInside(card, signal);
  card.focus({ preventScroll: true });
  signal.addEventListener("abort", () => {
    overlay.remove();
    returnFocusTo(opener);
  });
  return overlay;
}

function cardButton(act: "ok" | "cancel", label: string, onClick: () => void): HTMLElement {
  const button = element("button", act === "ok" ? "pv-cs-go" : "pv-cs-soft", label);
  button.type = "button";
  button.dataset.act = act;
  button.addEventListener("click", onClick);
  return button;
}
