import { createButton } from "../ui/button";
import { closePopover, openPopover, popoverTitle } from "../ui/popover";
import { studioIcon } from "../ui/studioIcon";
import type { DeckVersion } from "./deckStore";
import { relativeTime, shortDateTime } from "./relativeTime";
import type { StudioController } from "./studioController";

/** How often the age of the newest version is written anew. */
const REFRESH_MS = 30_000;

/** The top bar's button for the named versions of the open deck. */
export function mountVersions(controller: StudioController, signal: AbortSignal): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "pvs-pill-btn pvs-version";
  button.ariaLabel = "Versions";
  button.title = "Versions";
  const text = document.createElement("span");
  button.append(studioIcon("history", 16), text);

  const refresh = () => {
    const newest = controller.store.versions.at(-1);
    text.textContent = newest ? `${newest.id} · ${relativeTime(newest.at)}` : "Versions";
  };
  let stopVersions = controller.store.onVersions(refresh);
  const stopStore = controller.on("store", (store) => {
    stopVersions();
    stopVersions = store.onVersions(refresh);
    refresh();
  });
  const timer = setInterval(refresh, REFRESH_MS);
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
  const list = document.createElement("div");
  list.className = "pvs-versions";
  list.append(...controller.store.versions.map((version) => versionRow(controller, version)).reverse());
  if (!list.hasChildNodes()) {
    list.className = "pvs-pop-empty";
    list.textContent = "No versions yet";
  }
  const save = createButton({
    variant: "primary",
    className: "pvs-version-save",
    label: "Save version",
    onClick: () => {
      closePopover();
      controller.store.snapshot("Saved version");
      controller.toast("Version saved");
    },
  });
  const content = document.createElement("div");
  content.append(popoverTitle("Versions"), list, save);
  openPopover(anchor, content, { placement: "below-end", className: "pvs-pop-versions" });
}

function versionRow(controller: StudioController, { id, label, at }: DeckVersion): HTMLElement {
  const name = textElement("b", label);
  name.title = label;
  const age = textElement("small", relativeTime(at));
  age.title = shortDateTime(at);
  const text = textElement("span");
  text.className = "pvs-version-text";
  text.append(name, age);
  const number = textElement("span", id);
  number.className = "pvs-version-id";
  const row = textElement("div");
  row.className = "pvs-version-row";
  const restore = () => {
    closePopover();
    const { store } = controller;
    if (!store.restore(id)) return;
    const restored = store.deck;
    const undo = () => {
      if (!store.undoStepTo(restored))
        controller.toast("The deck has changed since. Undo step by step instead.");
    };
    controller.toast(`Restored ${label}`, { label: "Undo", run: undo });
  };
  row.append(number, text, createButton({ size: "xs", label: "Restore", onClick: restore }));
  return row;
}

function textElement(tag: string, text = ""): HTMLElement {
  const element = document.createElement(tag);
  element.textContent = text;
  return element;
}
