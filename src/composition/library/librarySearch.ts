import { collapseSpaces } from "../../base/words";
import type { SlideLibraryEntry } from "./libraryEntry";

export interface LibrarySearchOptions {
  limit?: number;
  archetype?: string;
  styleId?: string;
}

const STOP_WORDS = new Set("a an the of for and to in on with like my slide slides build make".split(" "));
/** A longer query token also matches the words that begin with it. */
const LONGEST_EXACT_TOKEN = 3;

/** The best matches first. A query without any telling word gives the first entries as they are listed. */
export function searchLibrary(
  entries: readonly SlideLibraryEntry[],
  query: string,
  { limit = 10, archetype, styleId }: LibrarySearchOptions = {},
): SlideLibraryEntry[] {
  const kept = entries.filter(
    (entry) =>
      (!archetype || entry.signature.archetype === archetype) && (!styleId || entry.styleId === styleId),
  );
  const counters = [...new Set(libraryTokens(query))].map(matchCounter);
  if (counters.length === 0) return kept.slice(0, limit);
  return kept
    .map((entry) => ({ entry, score: entryScore(entry, counters) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, limit)
    .map(({ entry }) => entry);
}

/** The telling words of a text, in lower case. */
export function libraryTokens(text: string): string[] {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.filter((word) => word.length > 1 && !STOP_WORDS.has(word));
}

/** The server's entries, then the local ones, without slides that have the same text as an earlier one. */
export function mergeLibraryResults<ServerEntry extends SlideLibraryEntry>(
  serverEntries: readonly ServerEntry[],
  localEntries: readonly SlideLibraryEntry[],
  limit = 10,
): (ServerEntry | (SlideLibraryEntry & { origin: "studio" }))[] {
  const ids = new Set<string>();
  const fingerprints = new Set<string>();
  const local = localEntries.map((entry) => ({ ...entry, origin: "studio" as const }));
  const distinct = [...serverEntries, ...local].filter(({ id, title, text }) => {
    const fingerprint = `${collapseSpaces(title)}\n${collapseSpaces(text)}`.toLowerCase();
    if (ids.has(id) || fingerprints.has(fingerprint)) return false;
    ids.add(id);
    fingerprints.add(fingerprint);
    return true;
  });
  return distinct.slice(0, limit);
}

/** Counts a token's matches in a lower-case text, up to `most`. */
type MatchCounter = (text: string, most: number) => number;

/** Scanning for the token is many times faster than splitting every slide's text into words. */
function matchCounter(token: string): MatchCounter {
  const wordsBeginning = new RegExp(`${token}(?<![\\p{L}\\p{N}]${token})[\\p{L}\\p{N}]*`, "gu");
  const isMatch = (word: string) =>
    word === token || (token.length > LONGEST_EXACT_TOKEN && !STOP_WORDS.has(word));
  return (text, most) => Math.min(most, text.match(wordsBeginning)?.filter(isMatch).length ?? 0);
}

function entryScore(entry: SlideLibraryEntry, counters: readonly MatchCounter[]): number {
  const kind = [entry.signature.archetype, ...entry.chartTypes].join(" ").toLowerCase();
  const title = entry.title.toLowerCase();
  const deck = entry.deckName.toLowerCase();
  const text = entry.text.toLowerCase();
  let score = 0;
  for (const count of counters)
    score += 3 * count(title, 2) + 2 * count(kind, 1) + count(deck, 1) + 0.5 * count(text, 3);
  return score;
}
