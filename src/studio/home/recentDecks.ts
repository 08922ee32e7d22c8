import { deleteDeck, duplicateDeck, listDecks, onDecksChanged } from "../../deck/storage/deckStorage";
import { damagedDatabase } from "../../platform/cloud/damagedDatabase";
import { createThumbQueue } from "../../slides/render/thumbQueue";
import { element } from "../../ui/element";
import { createDeckCard, type DeckCard, type DeckCardActions } from "./deckCard";
import type { HomeHost } from "./homeHost";
import { arrangeCards, matchesSearch, noDecksText, skipEntry } from "./pageParts";

/** The grid of stored decks, newest first. */
export interface RecentDecks {
  readonly el: HTMLElement;
  /** Reads the list again. Cards of unchanged decks stay as they are. */
  refresh(): void;
  filter(search: string): void;
  /** Moves a deck's thumbnail to its place from a screen rectangle. */
  flyIn(deckId: string, from: DOMRect): void;
}

/** Raised on the window after a deck was put back: the toast that does it outlives the page that showed it. */
const DECK_RESTORED = "pv:deck-restored";
/** The page's bottom padding, and the margin and border of the main area. */
const BELOW_GRID_PX = 91;
/** More than a screen shows. The other cards are made, or shown again, once these have been painted. */
const FIRST_CARDS = 20;
/** The other cards are drawn after this time at the latest. */
const OTHER_CARDS_DELAY_MS = 300;

export function createRecentDecks(host: HomeHost, search: string, signal: AbortSignal): RecentDecks {
  let cards = new Map<string, DeckCard>();
  let cardLimit = search ? Number.POSITIVE_INFINITY : FIRST_CARDS;
  let waitingCards = 0;
  const thumbs = createThumbQueue(signal);
  const none = element("div", "pvs-hm-none");
  const grid = element("div", "pvs-hm-grid", none);

  const actions: DeckCardActions = {
    open: host.open,
    async rename(id, title) {
      await host.rename(id, title);
      refresh();
    },
    async duplicate(id) {
      await host.flush();
      if (await duplicateDeck(id)) refresh();
      else host.toast("Could not duplicate that deck");
    },
    async remove(id) {
      await host.flush();
      const restore = deleteDeck(id);
      host.onDeleted(id);
      refresh();
      const undo = () => {
        restore();
        window.dispatchEvent(new Event(DECK_RESTORED));
      };
      host.toast("Deck deleted", { label: "Undo", run: undo });
    },
  };

  function refresh() {
    if (signal.aborted) return;
    const known = cards;
    cards = new Map();
    for (const [index, deck] of listDecks().slice(0, cardLimit).entries()) {
      known.get(deck.id)?.update(deck);
      cards.set(deck.id, known.get(deck.id) ?? createDeckCard(deck, index, actions, thumbs));
    }
    arrangeCards(grid, [...[...cards.values()].map(({ el }) => el), none]);
    showMatches();
  }

  function showAll() {
    const isCut = cards.size === cardLimit;
    cardLimit = Number.POSITIVE_INFINITY;
    if (isCut) refresh();
  }

  function showMatches() {
    const matching = new Set([...cards.values()].filter((card) => matchesSearch(card.title(), search)));
    for (const card of cards.values()) if (!matching.has(card)) card.el.hidden = true;
    const show = (shown: Iterable<DeckCard>) => {
      for (const { el } of shown) el.hidden = false;
    };
    show([...matching].slice(0, FIRST_CARDS));
    cancelIdleCallback(waitingCards);
    waitingCards = requestIdleCallback(() => show(matching), { timeout: OTHER_CARDS_DELAY_MS });
    none.hidden = matching.size > 0;
    none.textContent = search.trim() ? "No matches" : noDecksText();
    if (cards.size === 0) void tellOfDamage();
  }

  async function tellOfDamage() {
    const place = await damagedDatabase();
    if (place && cards.size === 0)
      none.textContent = `Your decks couldn't be read. They were set aside in ${place}. Keep that folder: they may still be recovered from it.`;
  }

  // A first sync reports every deck and every picture by itself.
  let pendingFrame = 0;
  const unsubscribe = onDecksChanged((id) => {
    cards.get(id)?.redrawThumb();
    cancelAnimationFrame(pendingFrame);
    pendingFrame = requestAnimationFrame(refresh);
  });
  signal.addEventListener("abort", unsubscribe);
  window.addEventListener(DECK_RESTORED, refresh, { signal });
  refresh();
  requestIdleCallback(showAll, { timeout: OTHER_CARDS_DELAY_MS });

  return {
    el: grid,
    refresh,
    filter(text) {
      search = text;
      showAll();
      // A page that got shorter would scroll the search field away from under the caret.
      grid.style.minHeight = `${Math.max(0, innerHeight - grid.getBoundingClientRect().top - BELOW_GRID_PX)}px`;
      for (const card of cards.values()) skipEntry(card.el);
      showMatches();
    },
    flyIn(deckId, from) {
      showAll();
      cards.get(deckId)?.flyIn(from);
    },
  };
}
