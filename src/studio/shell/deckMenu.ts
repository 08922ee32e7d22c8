/*
 * Fills a popover with a row for a new deck and rows for the stored ones, each with the time since
 * its last update. The list is read anew at each opening. Choosing a row hands over to the
 * lifecycle functions passed in.
 */
import { type DeckSummary, listDecks } from "../../deck/storage/deckStorage";
import { element } from "../../ui/element";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { openPopover, popoverDivider, popoverItem, popoverTitle } from "../../ui/popups/popover";
import type { DeckLifecycle } from "../decks/deckLifecycle";
import { relativeTime } from "../relativeTime";
import type { StudioController } from "../studioController";

const SHOWN_DECKS = 12;

/** Starts a new deck, or goes on with another one. */
export function openDeckMenu(
  anchor: HTMLElement,
  controller: StudioController,
  { newDeck, openStoredDeck }: Pick<DeckLifecycle, "newDeck" | "openStoredDeck">,
): void {
  // The open deck is removed before the cut, so it doesn't use up a place: of 13 stored decks
  // including the open one, all 12 others are shown.
  const others = listDecks()
    .filter(({ id }) => id !== controller.deck.id)
    .slice(0, SHOWN_DECKS);
  const row = ({ id, title, updatedAt }: DeckSummary) =>
    popoverItem(title, () => openStoredDeck(id), {
      icon: studioIconHtml("slide", 14),
      hint: relativeTime(updatedAt),
    });
  const content = element(
    "div",
    "",
    popoverItem("New deck", () => newDeck(), { icon: studioIconHtml("plus", 14) }),
    ...(others.length > 0 ? [popoverDivider(), popoverTitle("Recent decks"), ...others.map(row)] : []),
  );
  openPopover(anchor, content, { className: "pvs-menu" });
}
