/*
 * Builds Home's navigation and keeps its collapsed state. A click on a page button only reports
 * the page through `onNavigate`; the mark moves when the owner calls `show`, which also fills in
 * the account button. Collapsing, by button or shortcut, sets a class on `overlay` and stores the
 * choice for the next start. The caller puts `el` into the page, and `signal` removes the key
 * listener.
 */
import { getSessionInfo } from "../../platform/session/session";
import { readStored, writeStored } from "../../platform/storedValue";
import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { PRODUCT_MARK } from "../../ui/icons/productMark";
import { studioIcon } from "../../ui/icons/studioIcon";
import { shortcutText } from "../../ui/platform";
import { barButton } from "../shell/barParts";
import type { HomePage } from "./homeHost";
import { avatar } from "./pageParts";

interface SidebarOptions {
  /** Whether there are Styles and Setup pages. */
  hasLearning: boolean;
  onNavigate(page: HomePage): void;
  signal: AbortSignal;
}

export interface Sidebar {
  readonly el: HTMLElement;
  /** Marks the current page, and shows who is signed in now. */
  show(page: HomePage): void;
}

const COLLAPSED_KEY = "pvs:nav:collapsed";
const COLLAPSED_BELOW_PX = 800;

/** The collapsed state is the class `is-collapsed` of `overlay`. */
export function createSidebar(
  overlay: HTMLElement,
  { hasLearning, onNavigate, signal }: SidebarOptions,
): Sidebar {
  const stored = readStored(COLLAPSED_KEY);
  // The window's width decides only until a choice is stored: at 700px the sidebar starts
  // collapsed, but a stored "0" keeps it expanded. Later resizing changes nothing.
  let isCollapsed = stored === null ? innerWidth < COLLAPSED_BELOW_PX : stored === "1";
  // Filled by `pageButton`, so it holds just the pages that have a button here.
  const buttons = new Map<HomePage, HTMLButtonElement>();

  const pageButton = (page: HomePage, className: string, ...content: HTMLElement[]) => {
    const button = barButton({ className, onClick: () => onNavigate(page) });
    button.append(...content);
    buttons.set(page, button);
    return button;
  };
  const item = (page: HomePage, icon: IconName, text: string) =>
    pageButton(page, "pvs-hm-nav-item", studioIcon(icon, 18), label(text));

  const mark = Object.assign(new Image(22, 22), { src: PRODUCT_MARK, alt: "" });
  const collapse = barButton({
    className: "pvs-hm-collapse",
    icon: "panelLeft",
    iconSize: 18,
    onClick: toggle,
  });
  // Empty until the first `show`, which knows who is signed in.
  const account = pageButton("account", "pvs-hm-account");
  const el = element(
    "nav",
    "pvs-hm-nav",
    element("div", "pvs-hm-nav-top", element("div", "pvs-hm-brand", mark, label("Plovinta")), collapse),
    item("home", "home", "Home"),
    item("library", "folder", "Library"),
    ...(hasLearning ? [item("styles", "layers", "Styles")] : []),
    element("div", "pvs-hm-spacer"),
    ...(hasLearning ? [item("setup", "spark", "Setup")] : []),
    item("agent", "agent", "Agent"),
    item("settings", "settings", "Settings"),
    account,
  );

  function toggle() {
    isCollapsed = !isCollapsed;
    writeStored(COLLAPSED_KEY, isCollapsed ? "1" : "0");
    showCollapsed();
  }

  // Collapsed buttons get their label as a tooltip; expanded ones have it cleared. The text is
  // read from the button itself, so the labels must be in place before this runs.
  function showCollapsed() {
    overlay.classList.toggle("is-collapsed", isCollapsed);
    collapse.ariaLabel = isCollapsed ? "Expand sidebar" : "Collapse sidebar";
    collapse.title = `${collapse.ariaLabel} (${shortcutText("⌘\\")})`;
    collapse.ariaExpanded = String(!isCollapsed);
    for (const button of buttons.values())
      button.title = (isCollapsed && button.querySelector(".pvs-hm-label")?.textContent) || "";
  }

  // Listens in the capture phase, ahead of handlers inside Home such as the search field's own
  // `keydown` listener. While Home is hidden the key is left to the editor.
  window.addEventListener(
    "keydown",
    (event) => {
      // Keyboard layouts put the backslash on different keys, so either the key's position or its
      // character counts.
      const isBackslash = event.code === "Backslash" || event.key === "\\";
      if (
        overlay.hidden ||
        !isBackslash ||
        !(event.metaKey || event.ctrlKey) ||
        event.shiftKey ||
        event.altKey
      )
        return;
      event.preventDefault();
      toggle();
    },
    { capture: true, signal },
  );

  return {
    el,
    show(current) {
      const { email } = getSessionInfo();
      // Replaces the old content, so repeated visits don't pile up avatars, and a changed session
      // shows with the next page.
      account.replaceChildren(avatar(email), label(email || "Account"));
      for (const [page, button] of buttons) {
        button.classList.toggle("is-on", page === current);
        // Null removes the attribute, so only the current page is announced as such.
        button.ariaCurrent = page === current ? "page" : null;
      }
      // Comes last because the account button's tooltip is taken from the label that was just
      // replaced.
      showCollapsed();
    },
  };
}

function label(text: string): HTMLElement {
  return element("span", "pvs-hm-label", text);
}
