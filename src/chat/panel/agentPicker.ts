// The provider and model menus under the chat's input.

import {
  isProviderReady,
  type ModelChoice,
  type ProviderInfo,
  providerLabel,
  type RunConnection,
} from "../../agent/protocol";
import { createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { dismissOn } from "../../ui/popups/dismiss";
import {
  type AgentPrefs,
  chosenModel,
  chosenProvider,
  modelsOf,
  providerTrouble,
  webAddress,
} from "./agentChoice";
import { iconHolder, lineIcon, plainButton } from "./chatControls";

/**
 * What one menu needs, for providers and models alike, so that a single set of methods can build
 * both.
 */
interface Selector {
  name: "Provider" | "Model";
  text: string;
  items: readonly ModelChoice[];
  currentId: string;
  /** The name under which a pick is saved. */
  pref: string;
}

/**
 * The key type includes undefined so that an item without a group can be looked up directly; it
 * finds nothing.
 */
const MODEL_FAMILY_ICONS = new Map<string | undefined, IconName>([
  ["Default", "modelDefault"],
  ["Claude", "modelClaude"],
  ["GPT", "modelGpt"],
  ["Gemini", "modelGemini"],
  ["Mistral", "modelMistral"],
]);

/**
 * Shows the current provider and model as buttons with a menu each. The picker keeps no choice
 * itself: a pick goes to the prefs, then onPick leads back to draw, which reads prefs and
 * connection afresh and rebuilds the elements.
 */
export class AgentPicker {
  readonly el = element("div", "pv-chat-provider");

  readonly #connection: RunConnection;
  readonly #prefs: AgentPrefs;
  readonly #onPick: () => void;
  /**
   * Keyed by name because draw replaces the buttons, while the name still finds the successor of
   * the one that had the focus.
   */
  readonly #buttons = new Map<Selector["name"], HTMLElement>();
  /**
   * At most one menu is open. Aborting its controller is what takes it down.
   */
  #openMenu: { button: HTMLElement; closing: AbortController } | null = null;

  /** `onPick` must draw the picker again. */
  constructor(connection: RunConnection, prefs: AgentPrefs, onPick: () => void) {
    this.#connection = connection;
    this.#prefs = prefs;
    this.#onPick = onPick;
  }

  /** The focus, when it is in a selector or its menu, stays with that selector. */
  draw(): void {
    const { activeElement } = this.el.ownerDocument;
    // Must be read before clear removes the elements. A menu is inserted beside its button, so
    // testing the button's parent covers the focus in either.
    const [focused] =
      [...this.#buttons].find(([, button]) => button.parentNode?.contains(activeElement)) ?? [];
    this.clear();
    const provider = chosenProvider(this.#connection, this.#prefs);
    if (!provider) return;
    this.el.append(this.#providerPart(provider));
    const items = modelsOf(provider);
    const currentId = chosenModel(provider, this.#prefs);
    // chosenModel returns an empty id for the default, and a provider's own list may have no entry
    // with that id.
    const text = items.find(({ id }) => id === currentId)?.label ?? "Default";
    if (items.length > 0)
      this.el.append(this.#selector({ name: "Model", text, items, currentId, pref: `model:${provider.id}` }));
    if (provider.id === "plovinta")
      this.el.append(element("span", "pv-chat-provider-note", "Small model, can make mistakes"));
    if (focused) this.#buttons.get(focused)?.focus();
  }

  clear(): void {
    this.#closeMenu();
    this.#buttons.clear();
    this.el.replaceChildren();
  }

  #providerPart(chosen: ProviderInfo): HTMLElement {
    const providers = this.#connection.status?.providers ?? [];
    const text = providerLabel(chosen);
    // With a single provider there is nothing to choose, so a plain label replaces the menu.
    if (providers.length < 2) return element("span", "pv-chat-chip-label", text);
    // Providers that aren't ready stay in the menu with the reason as suffix, and can be picked:
    // chosenProvider keeps a saved one while it is listed.
    const items = providers.map((provider) => ({
      id: provider.id,
      label: provider.label,
      suffix: isProviderReady(provider) ? provider.gateway?.label : providerTrouble(provider),
    }));
    return this.#selector({ name: "Provider", text, items, currentId: chosen.id, pref: "provider" });
  }

  #selector(selector: Selector): HTMLElement {
    const { name, text } = selector;
    const button = createButton({
      variant: "ghost",
      size: "xs",
      className: "pv-chat-provider-btn",
      ariaLabel: `${name}: ${text}`,
      onClick: () => {
        // Read before closing, which resets the field. A click on the open menu's button thus only
        // closes it, and a click on the other button swaps menus.
        const wasOpen = this.#openMenu?.button === button;
        this.#closeMenu();
        if (!wasOpen) this.#open(selector, button);
      },
    });
    withAttributes(button, { "aria-haspopup": "menu", "aria-expanded": "false" });
    button.append(
      element("span", "pv-chat-sel-text", text),
      iconHolder("pv-chat-chevron", lineIcon("chevronDown", 12)),
    );
    this.#buttons.set(name, button);
    return element("div", "pv-chat-sel", button);
  }

  #open(selector: Selector, button: HTMLElement): void {
    const list = element("div", "pv-chat-menu-scroll", ...this.#menuEntries(selector));
    const menu = withAttributes(element("div", "pv-chat-menu", list), {
      role: "menu",
      "aria-label": selector.name,
    });
    const closing = new AbortController();
    this.#openMenu = { button, closing };
    button.after(menu);
    button.ariaExpanded = "true";
    // Measures the menu, so it has to come after the menu is in the page.
    keepInside(menu, this.el.closest(".pv-chat") ?? this.el.ownerDocument.documentElement);
    // Cleanup hangs on the signal, so each way of closing restores the same state.
    closing.signal.addEventListener("abort", () => {
      menu.remove();
      button.ariaExpanded = "false";
    });
    dismissOn({
      panel: menu,
      opener: this.el,
      escape: false,
      signal: closing.signal,
      onDismiss: () => this.#closeMenu(),
    });
  }

  #closeMenu(): void {
    this.#openMenu?.closing.abort();
    this.#openMenu = null;
  }

  #menuEntries(selector: Selector): HTMLElement[] {
    const { items } = selector;
    // Headings appear from two different groups on: Claude and GPT give 2, a list of Claude models
    // alone gives 1 and stays plain.
    const hasHeadings = new Set(items.map(({ group }) => group).filter(Boolean)).size > 1;
    const hasIcons = items.some(({ group }) => MODEL_FAMILY_ICONS.has(group));
    return items.flatMap((item, index) => {
      const entry = this.#menuItem(item, selector);
      const icon = MODEL_FAMILY_ICONS.get(item.group ?? (item.id === "" ? "Default" : undefined));
      // Once one entry has an icon, those without get an empty holder.
      if (hasIcons) entry.prepend(iconHolder("pv-chat-menu-icon", icon ? lineIcon(icon, 14) : ""));
      // Compares with the previous item only, so items of a group must be adjacent. The order A,
      // B, A would show the heading A twice.
      if (!hasHeadings || !item.group || item.group === items[index - 1]?.group) return [entry];
      return [element("div", "pv-chat-menu-title pv-chat-menu-sub", item.group), entry];
    });
  }

  /**
   * An item with a setupUrl opens that page and saves nothing, so it has no check mark and isn't a
   * radio item.
   */
  #menuItem({ id, label, suffix, setupUrl }: ModelChoice, { currentId, pref }: Selector): HTMLElement {
    const openSetup = () => {
      const address = webAddress(setupUrl);
      if (address) this.el.ownerDocument.defaultView?.open(address, "_blank", "noopener,noreferrer");
      this.#closeMenu();
    };
    const pick = () => {
      // Saved before onPick, as the redraw reads it back. The default's empty id is stored as
      // null. The menu closes through that redraw.
      this.#prefs.set(pref, id || null);
      this.#onPick();
    };
    const item = plainButton(
      "pv-chat-menu-item",
      setupUrl ? openSetup : pick,
      element("span", "pv-chat-menu-label", label),
    );
    if (suffix) item.append(element("span", "pv-chat-menu-note", suffix));
    if (setupUrl) return withAttributes(item, { role: "menuitem" });
    item.append(iconHolder("pv-chat-menu-check", lineIcon("check", 14)));
    return withAttributes(item, { role: "menuitemradio", "aria-checked": String(id === currentId) });
  }
}

/** Moves a menu left by as much as it would stick out of `frame`. */
function keepInside(menu: HTMLElement, frame: Element): void {
  // Keeps 8 px free at the edge: a right side at 410 in a frame ending at 400 gives 18, so the
  // margin becomes -18px. Zero or less leaves the menu in place.
  const overflowPx = menu.getBoundingClientRect().right + 8 - frame.getBoundingClientRect().right;
  if (overflowPx > 0) menu.style.marginLeft = `${-overflowPx}px`;
}
