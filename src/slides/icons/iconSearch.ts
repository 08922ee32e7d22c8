import { type IconIndexEntry, type IconLibrary, parseIconId } from "./iconIds";

export interface IconSearchOptions {
  limit?: number;
  libraries?: readonly IconLibrary[];
}

// A brand logo comes after general icons that match about as well, unless it was asked for by its name.
const BRAND_PENALTY = 400;

/** Entries that match every word of the query, best first. */
export function searchIconIndex(
  entries: readonly IconIndexEntry[],
  query: string,
  { limit, libraries }: IconSearchOptions = {},
): IconIndexEntry[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (!words.length) return [];
  const matches: { entry: IconIndexEntry; score: number; nameLength: number }[] = [];
  for (const entry of entries) {
    const id = parseIconId(entry.i);
    if (!id || (libraries && !libraries.includes(id.library))) continue;
    const title = entry.d.toLowerCase();
    const worst = Math.max(...words.map((word) => wordScore(word, id.name, title, entry.t)));
    if (worst === Number.POSITIVE_INFINITY) continue;
    const score = worst > 0 && id.library === "si" ? worst + BRAND_PENALTY : worst;
    matches.push({ entry, score, nameLength: id.name.length });
  }
  matches.sort((a, b) => a.score - b.score || a.nameLength - b.nameLength);
  return matches.slice(0, limit).map((match) => match.entry);
}

/** 0 for the name itself, up to 5999 for a late place in the search terms; infinite for no match. */
function wordScore(word: string, name: string, title: string, terms = ""): number {
  if (name === word || title === word) return 0;
  if (name.startsWith(word) || title.startsWith(word)) return 1000;
  if (wordStart(name, word) >= 0 || wordStart(title, word) >= 0) return 2000;
  if (name.includes(word) || title.includes(word)) return 3000;
  const start = wordStart(terms, word);
  if (start >= 0) return 4000 + Math.min(start, 999);
  const place = terms.indexOf(word);
  return place >= 0 ? 5000 + Math.min(place, 999) : Number.POSITIVE_INFINITY;
}

/** The index at which the word begins, at the start of the text or after a blank or hyphen; -1 if there is none. */
function wordStart(text: string, word: string): number {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    if (at === 0 || text[at - 1] === " " || text[at - 1] === "-") return at;
  }
  return -1;
}
