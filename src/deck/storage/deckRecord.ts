import { fieldsOf } from "../../base/fieldsOf";
import { parseDeck } from "../model/parseDeck";
import { DECK_PHASES, type Deck, type DeckPhase } from "../model/schemas";

/** A named copy of the deck. It shares nothing that is changed in place with the open deck. */
export interface DeckVersion {
  id: string;
  label: string;
  at: string;
  deck: Deck;
}

/** A deck as it's stored. */
export interface DeckRecord {
  deck: Deck;
  /** Oldest first; the newest eight are stored. */
  versions: readonly DeckVersion[];
  /** How far the deck flow has ever come. */
  maxPhase?: DeckPhase;
}

export interface DeckSummary {
  id: string;
  title: string;
  updatedAt: string;
  slides: number;
}

/**
 * The versions of a stored deck, by their time of change, that an open deck builds on. Whoever keeps a deck open
 * passes the same set with each save. A stored version that isn't among them came from elsewhere.
 */
export type DeckBasis = Set<string>;

export const STORED_VERSIONS = 8;

/** Null when the value holds no readable deck. Versions that can't be read are left out. */
export function parseDeckRecord(value: unknown): DeckRecord | null {
  const { deck, versions, maxPhase } = fieldsOf(value);
  if (deck === undefined) return null;
  try {
    const phase = DECK_PHASES.find((each) => each === maxPhase);
    let readVersions: DeckVersion[] | undefined;
    return {
      deck: parseDeck(deck),
      // Eight more decks to check, which a list of decks never looks at.
      get versions() {
        readVersions ??= Array.isArray(versions) ? versions.flatMap(readVersion) : [];
        return readVersions;
      },
      ...(phase && { maxPhase: phase }),
    };
  } catch (error) {
    console.warn("[decks] a stored deck can't be read:", error);
    return null;
  }
}

function readVersion(value: unknown): DeckVersion[] {
  const { id, label, at, deck } = fieldsOf(value);
  if (typeof id !== "string") return [];
  try {
    return [{ id, label: String(label ?? ""), at: String(at ?? ""), deck: parseDeck(deck) }];
  } catch (error) {
    console.warn("[decks] a stored version can't be read and is left out:", error);
    return [];
  }
}
