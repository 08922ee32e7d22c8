/*
 * Shows the newest version of the open deck on a button and opens a popover that lists, saves and
 * restores versions. The button's text is rewritten when the versions change, when another store
 * is opened and on a timer, as the age grows without any event. The popover is built from the
 * store at each click and isn't updated while open; saving and restoring both close it first.
 */
import type { DeckVersion } from "../deck/deckStore";
import { createButton } from "../ui/controls/button";
import { element } from "../ui/element";
import { studioIcon } from "../ui/icons/studioIcon";
import { closePopover, openPopover, popoverTitle } from "../ui/popups/popover";
import { relativeTime, shortDateTime } from "./relativeTime";
import type { StudioController } from "./studioController";

/** How often the age of the newest version is written anew. */
const REFRESH_MS = 30_000;

/** The top bar's button for the named versions of the open deck. */
export function mountVersions(controller: StudioController, signal: AbortSignal): HTMLButtonElement {
  const text = element("span");
  const button = element("button", "pvs-pill-btn pvs-version", studioIcon("history", 16), text);
  button.type = "button";
  button.ariaLabel = button.title = "Versions";

  const refresh = () => {
    // Versions are stored from oldest to newest, so the last one is the newest.
    const newest = controller.store.versions.at(-1);
    text.textContent = newest ? `${newest.id} · ${relativeTime(newest.at)}` : "Versions";
  };
  let stopVersions = controller.store.onVersions(refresh);
  // The version listener belongs to one store. When the store changes, it is moved to the new one,
  // and the text is rewritten at once.
  const stopStore = controller.on("store", (store) => {
    stopVersions();
    stopVersions = store.onVersions(refresh);
    refresh();
  });
  const timer = setInterval(refresh, REFRESH_MS);
  // The timer and both subscriptions would outlive the button, so they end with the signal.
  signal.addEventListener("abort", () => {
    clearInterval(timer);
    stopStore();
    stopVersions();
  });
  button.addEventListener("click", () => openVersions(controller, button), { signal });
  refresh();
  return button;
}

function openVersions(controller: StudioController, anchor: HTMLElement) {
  // `map` has already made a new array, so `reverse` puts the newest on top without touching the
  // store's order.
  const rows = controller.store.versions.map((version) => versionRow(controller, version)).reverse();
  const list =
    rows.length > 0
      ? element("div", "pvs-versions", ...rows)
      : element("div", "pvs-pop-empty", "No versions yet");
  const save = createButton({
    variant: "primary",
    className: "pvs-version-save",
    label: "Save version",
    onClick: () => {
      closePopover();
      void controller.afterEditing((deck) => {
        deck.snapshot("Saved version");
        controller.toast("Version saved");
      });
    },
  });
  const content = element("div", "", popoverTitle("Versions"), list, save);
  openPopover(anchor, content, { placement: "below-end", className: "pvs-pop-versions" });
}

function versionRow(controller: StudioController, { id, label, at }: DeckVersion): HTMLElement {
  const name = element("b", "", label);
  name.title = label;
  const age = element("small", "", relativeTime(at));
  age.title = shortDateTime(at);
  const restore = () => {
    closePopover();
    void controller.afterEditing((deck) => {
      // The toast appears only if the store reports that it restored something.
      if (deck.restore(id)) controller.toastLastStep(`Restored ${label}`);
    });
  };
  return element(
    "div",
    "pvs-version-row",
    element("span", "pvs-version-id", id),
    element("span", "pvs-version-text", name, age),
    createButton({ size: "xs", label: "Restore", onClick: restore }),
  );
}
