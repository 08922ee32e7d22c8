// The reference slides of the user, by company style. Its code is loaded when the page is first entered.
import { collapseSpaces } from "../../base/words";
import { archetypeLabel } from "../../composition/archetypes/slideArchetypes";
import type { SlideLibraryEntry } from "../../composition/library/libraryEntry";
import { slideLibrary } from "../../composition/library/slideLibrary";
import { listDecks, loadDeckWithImages } from "../../deck/storage/deckStorage";
import { styleStore } from "../../deck/storage/styleStore";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";
import { pickPptxFiles } from "../../slides/pickPptxFiles";
import { emptyThumbFrame, slideThumb } from "../../slides/render/slideThumb";
import { createThumbQueue } from "../../slides/render/thumbQueue";
import { createButton } from "../../ui/controls/button";
import { selectControl } from "../../ui/controls/fields";
import { element } from "../../ui/element";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";
import type { LibraryPageHost } from "./homeHost";
import {
  type FilterChip,
  filterChips,
  LIBRARY_FILTER_ALL,
  LIBRARY_FILTER_UNASSIGNED,
  passesFilter,
  targetStyle,
} from "./libraryFilter";
import { addDeck, addPresentations } from "./libraryImport";
import { injectLibraryPageStyles } from "./libraryStyles";
import { arrangeCards, enterGrid, matchesSearch, noDecksText, searchField, skipEntry } from "./pageParts";

export interface LibraryPage {
  readonly el: HTMLElement;
  /** Call it each time the page is entered, with `el` in the document. */
  show(): void;
}

/**
 * Builds the page once and keeps its state in this closure. Entering the page or a change in
 * either store runs reload, which reads both stores and calls render, which ends in showMatches.
 * Typing and chip clicks go straight to showMatches, as the entries are already in memory. Filter
 * and search outlive a visit, since show() doesn't reset them. Aborting the signal ends the store
 * subscriptions.
 */
export function mountLibraryPage(host: LibraryPageHost, signal: AbortSignal): LibraryPage {
  injectLibraryPageStyles();
  let entries: readonly SlideLibraryEntry[] = [];
  let styles: Style[] = [];
  let filter: string = LIBRARY_FILTER_ALL;
  let search = "";
  // Number of the newest load; a slower, older one compares its own number with it and gives up.
  let latestLoad = 0;
  // Cards by entry id, kept between renders so that an unchanged slide keeps its card and its
  // thumbnail.
  let cards = new Map<string, HTMLElement>();
  const thumbs = createThumbQueue(signal);
  // A function, because filter, styles and active style can all change between building a button
  // and clicking it.
  const target = () => targetStyle(filter, styles, styleStore().activeId());

  const total = element("span", "pvs-lp-total");
  const addPanel = element("div", "pvs-lp-add");
  const chips = element("div", "pvs-chips pvs-lp-chips");
  const noMatches = element("div", "pvs-hm-none", "No matches");
  const empty = element(
    "div",
    "pvs-lp-empty",
    element("span", "pvs-lp-mark", studioIcon("folder")),
    element("h2", "", "No reference slides yet"),
    importButton(),
  );
  const grid = element("div", "pvs-hm-grid pvs-lp-grid", noMatches, empty);
  const actions = element(
    "div",
    "pvs-lp-actions",
    searchField("Search reference slides", search, (text) => {
      search = text;
      showMatchesAtOnce();
    }),
    createButton({
      icon: studioIconHtml("plus", 14),
      label: "Add a deck from this app",
      onClick: () => void toggleAddPanel(),
    }),
    importButton(),
  );
  const title = element("div", "pvs-lp-title", element("h1", "", "Library"), total);
  const el = element(
    "div",
    "pvs-hm-panel pvs-hm-panel--wide pvs-lp",
    element("div", "pvs-st-listhead", title, actions),
    addPanel,
    element("div", "pvs-lp-bar", chips),
    grid,
  );

  async function reload() {
    // Store changes also arrive while the page is out of the document. They can be skipped then,
    // because show() loads everything again on entry.
    if (!el.isConnected) return;
    const load = ++latestLoad;
    try {
      const [listed, allStyles] = await Promise.all([slideLibrary().list(), styleStore().all()]);
      // If load 1 returns after load 2 has started, 1 is no longer the latest number and its
      // result is dropped.
      if (load !== latestLoad) return;
      entries = listed;
      styles = allStyles.toSorted((a, b) => a.createdAt.localeCompare(b.createdAt));
    } catch (error) {
      // After a failed read the previous entries and styles are still in place, and the page is
      // drawn from them.
      console.error("[studio] the library could not be read", error);
      host.toast("Could not load the library");
    }
    // The style filtered by may have been deleted. Its chip is gone then, so the page goes back to
    // All instead of staying on a filter that can't be seen.
    if (filter !== LIBRARY_FILTER_UNASSIGNED && !styles.some(({ id }) => id === filter))
      filter = LIBRARY_FILTER_ALL;
    render();
  }

  function render() {
    total.textContent = entries.length > 0 ? String(entries.length) : "";
    chips.replaceChildren(...filterChips(entries, styles).map(chipButton));
    const known = cards;
    // Takes over the cards of known entries, creates those of new ones and leaves out those of
    // removed ones. A reused card keeps the title and thumbnail it was built with.
    cards = new Map(
      entries.map((entry, index) => [entry.id, known.get(entry.id) ?? createCard(entry, index)]),
    );
    // Tags are filled in for reused cards too, since the accent colour depends on the styles,
    // which may have changed while the entry did not.
    for (const entry of entries)
      cards
        .get(entry.id)
        ?.querySelector(".pvs-lp-tag")
        ?.replaceChildren(...tagContent(entry));
    arrangeCards(grid, [...cards.values(), noMatches, empty]);
    // Must come last: the chip buttons have just been replaced and don't carry their pressed state
    // yet, and new cards aren't filtered yet.
    showMatches();
  }

  function showMatches() {
    const matches = entries.filter(
      (entry) =>
        passesFilter(entry, filter, styles) &&
        matchesSearch(`${entry.title} ${entry.deckName} ${entry.text}`, search),
    );
    const shown = new Set(matches.map(({ id }) => id));
    // Cards are hidden and not removed, so widening the filter brings them back without drawing
    // them again.
    for (const [id, card] of cards) card.hidden = !shown.has(id);
    for (const chip of chips.querySelectorAll("button")) {
      chip.classList.toggle("is-on", chip.dataset.filter === filter);
      chip.ariaPressed = String(chip.dataset.filter === filter);
    }
    empty.hidden = entries.length > 0;
    // The two messages exclude each other: with no entries at all the invitation to import shows,
    // and with, say, 5 entries of which 0 match, "No matches" does.
    noMatches.hidden = entries.length === 0 || shown.size > 0;
  }

  function showMatchesAtOnce() {
    for (const card of cards.values()) skipEntry(card);
    showMatches();
  }

  function chipButton(chip: FilterChip): HTMLElement {
    const count = element("span", "pvs-lp-count", String(chip.count));
    const button = element("button", "pvs-chip", ...accentDot(chip.accent), chip.label, count);
    button.type = "button";
    button.dataset.filter = chip.filter;
    button.addEventListener("click", () => {
      filter = chip.filter;
      showMatchesAtOnce();
    });
    return button;
  }

  function createCard(entry: SlideLibraryEntry, index: number): HTMLElement {
    const frame = emptyThumbFrame("pvs-lp-thumb");
    // The drawing is left to the queue. It prepends the thumbnail, so the slide comes before the
    // two buttons in the frame even when it is drawn long after they were appended.
    thumbs.request(frame, () => frame.prepend(slideThumb(entry.slide, entry.theme)));
    frame.append(
      createButton({
        variant: "primary",
        className: "pvs-lp-use",
        label: "Use in current deck",
        onClick: () => host.useInCurrentDeck(entry),
      }),
      createButton({
        variant: "ghost",
        size: "icon",
        className: "pvs-lp-del",
        icon: studioIconHtml("trash", 14),
        ariaLabel: "Remove from library",
        onClick: () => void remove(entry.id),
      }),
    );
    const name = element("div", "pvs-hm-deck-title", collapseSpaces(entry.title) || "Untitled slide");
    name.title = entry.title;
    const meta = element(
      "div",
      "pvs-lp-meta",
      element("span", "pvs-lp-deck", entry.deckName),
      element("span", "pvs-lp-tag"),
    );
    const card = element("div", "pvs-lp-card", frame, name, meta);
    card.dataset.entry = entry.id;
    enterGrid(card, index);
    return card;
  }

  // An entry whose style no longer exists gets no dot, just the label of its archetype.
  function tagContent({ styleId, signature }: SlideLibraryEntry): (HTMLElement | string)[] {
    const style = styles.find(({ id }) => id === styleId);
    return [...accentDot(style?.theme.colors.accent), archetypeLabel(signature.archetype)];
  }

  // Doesn't touch the card on success: the library's change event triggers a reload, and that
  // render drops it.
  async function remove(id: string) {
    try {
      await slideLibrary().remove([id]);
    } catch (error) {
      console.error("[studio] the library could not be written", error);
      host.toast("Could not remove that slide");
    }
  }

  // Each call makes a button of its own, one for the head and one for the empty page, as an
  // element can't be in two places. The target style is read after the picker has returned, so it
  // follows the filter of that moment.
  function importButton(): HTMLElement {
    const run = async () => {
      const files = await pickPptxFiles();
      button.classList.add("is-busy");
      await addPresentations(files, target(), host.toast);
      button.classList.remove("is-busy");
    };
    const icon = studioIconHtml("pptx", 14);
    const button = createButton({
      variant: "primary",
      icon,
      label: "Import decks",
      onClick: () => void run(),
    });
    return button;
  }

  async function toggleAddPanel() {
    // Awaited before the list is read, because the panel offers decks from storage and not the one
    // held open in the editor.
    await host.flush();
    addPanel.hidden = !addPanel.hidden;
    if (addPanel.hidden) return;
    const decks = listDecks().map(({ id, title }) => ({ id, label: title || "Untitled deck" }));
    // The panel is rebuilt on each opening, so it lists the decks and styles of that moment and
    // preselects the style filtered by, or else the active one.
    const deckSelect = selectControl("Deck", decks[0]?.id ?? "", decks);
    const styleOptions = styles.map((style) => ({ id: style.id, label: styleName(style) }));
    const styleSelect = selectControl("Style", target()?.id ?? "", styleOptions);
    const add = createButton({
      variant: "primary",
      label: "Add slides",
      onClick: () => void addStoredDeck(deckSelect.value, styleSelect.value),
    });
    add.disabled = decks.length === 0;
    addPanel.replaceChildren(
      decks.length > 0 ? deckSelect : element("span", "pvs-lp-none", noDecksText()),
      element("span", "pvs-lp-to", "to"),
      styleSelect,
      add,
      createButton({ label: "Cancel", onClick: closeAddPanel }),
    );
  }

  function closeAddPanel() {
    addPanel.hidden = true;
  }

  // The deck is loaded on the click, so it may have become unreadable since the panel was opened.
  // A style id that is no longer known leads to unassigned slides.
  async function addStoredDeck(deckId: string, styleId: string) {
    closeAddPanel();
    const record = await loadDeckWithImages(deckId);
    const style = styles.find(({ id }) => id === styleId);
    if (record) await addDeck(record.deck, style, host.toast);
    else host.toast("That deck could not be read");
  }

  for (const unsubscribe of [
    slideLibrary().onChange(() => void reload()),
    styleStore().subscribe(() => void reload()),
  ])
    signal.addEventListener("abort", unsubscribe);

  return {
    el,
    show() {
      // The panel is filled when opened, so one left open on the last visit would show an outdated
      // list.
      closeAddPanel();
      // Thumbnails stop following their width when they leave the document.
      cards.clear();
      // With the map cleared as well, the reload builds each card anew instead of putting an old
      // one back.
      grid.replaceChildren();
      void reload();
    },
  };
}

/**
 * Returns a list so that callers can spread it: no accent adds nothing, and an accent adds one
 * dot.
 */
function accentDot(accent: string | undefined): HTMLElement[] {
  if (!accent) return [];
  const dot = element("span", "pvs-lp-dot");
  dot.style.backgroundColor = accent;
  return [dot];
}
