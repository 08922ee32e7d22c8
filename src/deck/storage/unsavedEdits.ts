// Edits between two saves. A save writes the whole deck and waits for a pause; until then each edit is noted here,
// as the slides that it changed, so that a page that ends at any moment loses none.

import { type DBSchema, openDB } from "idb";
import { lastingDatabase } from "../../platform/lastingDatabase";
import { putAtOnce } from "../../platform/putAtOnce";
import { parseDeck } from "../model/parseDeck";
import type { Deck, Slide } from "../model/schemas";
import { withStoredImages } from "./deckImages";
import { cloudOfDeck, deckCloud, isUnsent, listDecks, loadDeckRecord, saveDeckRecord } from "./deckStorage";

interface UnsavedEdits {
  /** The owner of the deck; null for a deck in this page's own storage. */
  userId: string | null;
  deckId: string;
  /** The change times of the stored versions that the edits build on. */
  basis: string[];
  deck: Omit<Deck, "slides">;
  /** All slides in order, of which those that the stored deck lacks follow. */
  slideIds: string[];
  slides: Slide[];
}

interface UnsavedSchema extends DBSchema {
  edits: { key: string; value: UnsavedEdits };
}

const BASIS_LENGTH = 20;

const database = lastingDatabase(() =>
  openDB<UnsavedSchema>("pvs-unsaved", 1, { upgrade: (created) => void created.createObjectStore("edits") }),
);
/** The latest state of each deck that is still to be written: edits may come faster than they can be noted. */
const waiting = new Map<string, UnsavedEdits>();
let writing: Promise<void> | undefined;

/** `saved` is the state that storage holds; null when it holds none. `basis` ends with what was stored last. */
export function noteUnsavedEdits(deck: Deck, saved: Deck | null, basis: readonly string[]): void {
  const { slides, ...fields } = deck;
  const stored = new Set(saved?.slides);
  waiting.set(deck.id, {
    userId: cloudOfDeck(deck.id)?.userId() ?? null,
    deckId: deck.id,
    basis: basis.slice(-BASIS_LENGTH),
    deck: fields,
    slideIds: slides.map(({ id }) => id),
    slides: withStoredImages(slides.filter((slide) => !stored.has(slide))),
  });
  writing ??= writeWaiting();
}

/**
 * Deletes the edits that were noted at `updatedAt`, once they are stored, or without a time all edits of the deck.
 * Later ones are kept.
 */
export async function forgetUnsavedEdits(deckId: string, updatedAt?: string): Promise<void> {
  const isSaved = ({ deck }: UnsavedEdits) => updatedAt === undefined || deck.updatedAt === updatedAt;
  try {
    // Includes notes that still wait: each replaces the one before it, which is out of date as well.
    await writing;
    const transaction = (await database()).transaction("edits", "readwrite");
    const noted = await transaction.store.get(deckId);
    if (noted && isSaved(noted)) await transaction.store.delete(deckId);
    await transaction.done;
  } catch (error) {
    warn(error);
  }
}

/**
 * Stores what a page that ended too early had noted, once decks can be read. Edits of a deck that has changed
 * elsewhere become a copy.
 */
export async function recoverUnsavedEdits(decksLoaded: Promise<void> = Promise.resolve()): Promise<void> {
  const reading = database()
    .then((edits) => edits.getAll("edits"))
    .catch((error) => {
      console.warn("[decks] unsaved edits could not be read:", error);
      return [];
    });
  await decksLoaded;
  const noted = await reading;
  const currentUser = deckCloud()?.userId() ?? null;
  // Edits made while nobody was signed in are moved into the account.
  for (const edits of noted.filter(({ userId }) => userId === currentUser || userId === null)) {
    try {
      if (await isRecovered(edits)) await forgetUnsavedEdits(edits.deckId, edits.deck.updatedAt);
    } catch (error) {
      console.warn("[decks] the last edits of a deck can't be brought back:", error);
    }
  }
}

async function isRecovered({ deckId, basis, deck, slideIds, slides }: UnsavedEdits): Promise<boolean> {
  if (listDecks().some(({ updatedAt }) => updatedAt === deck.updatedAt)) return true;
  const stored = loadDeckRecord(deckId);
  // What only this device has was saved here, after the note.
  if (stored && !basis.includes(stored.deck.updatedAt) && isUnsent(deckId)) return true;
  const known = [...slides, ...(stored?.deck.slides ?? [])];
  const edited = { ...deck, slides: slideIds.flatMap((id) => known.find((slide) => slide.id === id) ?? []) };
  const record = { versions: [], ...stored, deck: parseDeck(edited) };
  return saveDeckRecord(record, { basis: new Set(basis) });
}

async function writeWaiting(): Promise<void> {
  try {
    for (const [deckId, edits] of waiting) {
      waiting.delete(deckId);
      await putAtOnce(await database(), "edits", edits, deckId);
    }
  } catch (error) {
    warn(error);
  }
  writing = undefined;
}

function warn(error: unknown): void {
  console.warn("[decks] edits can't be noted between two saves:", error);
}
