/*
 * Shows the saved components or layouts in a popover with three tabs and inserts the one that is
 * clicked. `showTab` is the centre: it takes a list from the cache or the service and fills
 * `content` with cards, or with a message and perhaps a button that leads back to it. Replies can
 * arrive out of order, so whatever is drawn after a wait is first checked against `latestRequest`.
 * A card's click goes to `insert`, which closes the popover once the deck has changed.
 */
import { desktopBridge } from "../../platform/desktopBridge";
import { getSessionInfo } from "../../platform/session/session";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { openPopover, type PopoverHandle, popoverTitle } from "../../ui/popups/popover";
import type { LibraryKind } from "../palette/toolPalette";
import { signInAgain } from "../start/desktopSignIn";
import type { StudioController } from "../studioController";
import {
  listComponents,
  listLayouts,
  TemplateLibraryError,
  type TemplateSummary,
  type TemplateTab,
} from "./templateClient";
import { injectTemplateStyles } from "./templateStyles";

const LIBRARY_TABS: readonly { id: TemplateTab; label: string }[] = [
  { id: "mine", label: "Mine" },
  { id: "team", label: "Team" },
  { id: "gallery", label: "Global" },
];

/**
 * `insert` is the name of an export of `insertTemplate`, not the function itself, so that module
 * need not be loaded until a card is clicked.
 */
const KINDS = {
  components: { title: "Components", list: listComponents, insert: "insertLibraryComponent" },
  layouts: { title: "Layouts", list: listLayouts, insert: "insertLibraryLayout" },
} as const;

/** Opens the library of components or layouts below a button of the tool palette. */
export function openTemplateLibrary(
  controller: StudioController,
  anchor: HTMLElement,
  kind: LibraryKind,
  onClose: () => void,
): PopoverHandle {
  injectTemplateStyles();
  // Lives as long as this popover: switching tabs reuses a list, opening the library again fetches
  // anew.
  const loaded = new Map<TemplateTab, TemplateSummary[]>();
  let latestRequest = 0;

  const tabs = LIBRARY_TABS.map(({ id, label }) => {
    const button = element("button", "pvs-tpl-tab", label);
    Object.assign(button, { type: "button", role: "tab" });
    button.dataset.tab = id;
    button.addEventListener("click", () => void showTab(id));
    return button;
  });
  const tabRow = element("div", "pvs-tpl-tabs", ...tabs);
  tabRow.role = "tablist";
  const content = element("div");
  const body = element("div", "", popoverTitle(KINDS[kind].title), tabRow, content);
  const popover = openPopover(anchor, body, { className: "pvs-pop-templates", placement: "below", onClose });

  async function showTab(tab: TemplateTab) {
    // Taken before any early return, so that a slower reply for an earlier tab can't replace the
    // sign-in message either.
    const request = ++latestRequest;
    for (const button of tabs) {
      button.classList.toggle("is-active", button.dataset.tab === tab);
      button.ariaSelected = String(button.dataset.tab === tab);
    }
    if (!getSessionInfo().signedIn) return showSignIn("Sign in to see your library", tab);
    if (!loaded.has(tab)) showState("Loading");
    try {
      const templates = loaded.get(tab) ?? (await KINDS[kind].list(tab));
      // Stored before the check below, so a list that arrives after the user has moved on is still
      // there when they return. Failures aren't stored, which lets Retry ask again.
      loaded.set(tab, templates);
      if (request !== latestRequest) return;
      if (templates.length > 0)
        content.replaceChildren(element("div", "pvs-tpl-grid", ...templates.map(card)));
      else showState(tab === "mine" ? `No saved ${kind} yet` : "Nothing here yet");
    } catch (error) {
      console.error("[studio] library list failed", error);
      if (request !== latestRequest) return;
      if (error instanceof TemplateLibraryError && error.status === 401)
        showSignIn("Your session expired", tab);
      else showRetry("Could not load the library", tab);
    }
  }

  function showSignIn(message: string, tab: TemplateTab) {
    const bridge = desktopBridge();
    // Without the desktop bridge there is nothing a button could start, so the message stands
    // alone.
    if (!bridge) return showState(message);
    // Remembers the number without raising it. If the user picks another tab while signing in, the
    // numbers differ and that tab's content stays.
    const request = latestRequest;
    const signIn = async () => {
      await signInAgain(bridge);
      if (request === latestRequest) showRetry("Finish signing in, then retry", tab);
    };
    showState(message, createButton({ label: "Sign in", size: "sm", onClick: () => void signIn() }));
  }

  function showRetry(message: string, tab: TemplateTab) {
    showState(message, createButton({ label: "Retry", size: "sm", onClick: () => void showTab(tab) }));
  }

  function showState(message: string, ...buttons: HTMLElement[]) {
    content.replaceChildren(element("div", "pvs-tpl-state", element("span", "", message), ...buttons));
  }

  function card({ id, name, previewUrl }: TemplateSummary): HTMLElement {
    const thumb = element("span", "pvs-tpl-thumb");
    if (previewUrl)
      thumb.append(Object.assign(element("img"), { loading: "lazy", alt: "", src: previewUrl }));
    const button = element("button", "pvs-tpl-card", thumb, element("span", "pvs-tpl-name", name));
    button.type = "button";
    button.dataset.template = id;
    button.addEventListener("click", () => void insert(id, button));
    return button;
  }

  async function insert(id: string, button: HTMLElement) {
    // The class is both the look and the lock: a second click on the same card while its insertion
    // runs would add the template twice.
    if (button.classList.contains("is-busy")) return;
    button.classList.add("is-busy");
    try {
      const inserts = await import("./insertTemplate");
      // False means that nothing was added, and the popover stays open without a message.
      if (await inserts[KINDS[kind].insert](controller, id)) popover.close();
    } catch (error) {
      console.error("[studio] library insert failed", error);
      controller.toast((error instanceof Error && error.message) || "Could not insert that");
    }
    // Reached after success and failure alike, so a card whose insertion failed can be tried
    // again.
    button.classList.remove("is-busy");
  }

  // Runs up to its first `await` before the popover is returned, so the caller never gets an empty
  // one: it already shows "Loading" or the sign-in message.
  void showTab("mine");
  return popover;
}
