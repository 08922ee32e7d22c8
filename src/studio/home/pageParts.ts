// Elements that Home's pages share.
import { areDecksKnown } from "../../deck/storage/deckStorage";
import { element } from "../../ui/element";
import type { IconName } from "../../ui/icons";
import { studioIcon } from "../../ui/icons/studioIcon";
import { stopEvent } from "../../ui/stopEvent";

/** Cards further down a grid enter together with this one. */
const LAST_STAGGERED_CARD = 14;

export function titledPanel(title: string, ...groups: HTMLElement[]): HTMLElement {
  const column = element("div", "pvs-hm-groups", ...groups);
  return element("div", "pvs-hm-panel pvs-hm-panel--wide", element("h1", "", title), column);
}

export function rowGroup(heading: string, ...rows: HTMLElement[]): HTMLElement {
  return element("section", "pvs-hm-group", element("h2", "", heading), rowCard(...rows));
}

export function rowCard(...rows: HTMLElement[]): HTMLElement {
  return element("div", "pvs-hm-card", ...rows);
}

export function settingRow(icon: IconName, label: string, control: HTMLElement): HTMLElement {
  const chip = element("span", "pvs-hm-row-icon", studioIcon(icon, 16));
  return element("div", "pvs-hm-row", chip, element("span", "pvs-hm-row-label", label), control);
}

export function avatar(email: string | null): HTMLElement {
  const [initial] = email ?? "";
  const el = element("span", "pvs-hm-avatar", initial?.toUpperCase() ?? studioIcon("account", 18));
  el.ariaHidden = "true";
  return el;
}

export function searchField(label: string, value: string, onInput: (text: string) => void): HTMLElement {
  const input = element("input");
  Object.assign(input, {
    placeholder: "Search",
    ariaLabel: label,
    value,
    spellcheck: false,
    autocomplete: "off",
  });
  input.addEventListener("keydown", stopEvent);
  input.addEventListener("input", () => onInput(input.value));
  return element("label", "pvs-hm-search", studioIcon("search", 14), input);
}

/** The text in place of an empty list of decks. */
export function noDecksText(): string {
  if (areDecksKnown()) return "No decks yet";
  return "Your decks can't be read now. They appear once Plovinta reaches its web service; if they don't, restart Plovinta.";
}

/** Whether `text` contains what is typed into a search field, in any case. */
export function matchesSearch(text: string, search: string): boolean {
  return text.toLowerCase().includes(search.trim().toLowerCase());
}

/** Delays a card's entry animation by its place in the grid, and lets it play only once. */
export function enterGrid(card: HTMLElement, index: number): void {
  card.style.setProperty("--i", String(Math.min(index, LAST_STAGGERED_CARD)));
  card.addEventListener("animationend", () => skipEntry(card));
}

/** Turns a card's entry animation off, which would start again whenever a search shows the card. */
export function skipEntry(card: HTMLElement): void {
  card.classList.add("is-settled");
}

/** Makes these the grid's children. It moves as few as it can, and the focus stays where it is. */
export function arrangeCards(grid: HTMLElement, cards: readonly HTMLElement[]): void {
  const kept = new Set<Element>(cards);
  for (const child of [...grid.children]) if (!kept.has(child)) child.remove();
  const focused = document.activeElement;
  let place = grid.firstElementChild;
  for (const card of cards) {
    if (card === place) place = card.nextElementSibling;
    else grid.insertBefore(card, place);
  }
  if (focused instanceof HTMLElement && focused !== document.activeElement) focused.focus();
}
