// Decks in the page's own storage: for users who aren't signed in.

import { fieldsOf } from "../../base/fieldsOf";
import { mapTexts } from "../../base/mapTexts";
import { isPackedImage } from "./deckImages";
import {
  type DeckRecord,
  type DeckSummary,
  type DeckVersion,
  parseDeckRecord,
  STORED_VERSIONS,
} from "./deckRecord";

const INDEX_KEY = "pvs:decks:v1";
const DECK_KEY = "pvs:deck:v1:";
const IMAGE_KEY = "pvs:img:v1:";
const IMAGE_REFERENCE = "pv-img:";

interface DeckIndex {
  decks: DeckSummary[];
  /** The deck to reopen. */
  last?: string;
}

export function listLocalDecks(): DeckSummary[] {
  return readIndex().decks;
}

export function lastLocalDeck(): string | undefined {
  return readIndex().last;
}

/** Throws when the page's storage refuses it. */
export function rememberLocalDeck(id: string): void {
  writeIndex({ ...readIndex(), last: id });
}

export function loadLocalDeck(id: string): DeckRecord | null {
  return parseDeckRecord(readStoredDeck(id));
}

/**
 * Returns false when the storage is full. To make room, unused pictures are deleted first, then this deck's versions
 * from the oldest on; `lostVersions` is called with their number.
 */
export function saveLocalDeck(
  { deck, versions, maxPhase }: DeckRecord,
  lostVersions: (count: number) => void = () => undefined,
): boolean {
  const usedImages = new Set<string>();
  const write = (kept: readonly DeckVersion[]): boolean => {
    try {
      const packed = mapTexts({ deck, versions: kept, maxPhase }, (text) => packImage(text, usedImages));
      localStorage.setItem(DECK_KEY + deck.id, JSON.stringify(packed));
      const index = readIndex();
      writeIndex({ ...index, decks: [summaryOf(deck), ...index.decks.filter(({ id }) => id !== deck.id)] });
      return true;
    } catch {
      return false;
    }
  };

  const newest = versions.slice(-STORED_VERSIONS);
  if (write(newest)) return true;
  pruneImages(usedImages);
  for (let lost = 0; lost <= newest.length; lost++) {
    if (!write(newest.slice(lost))) continue;
    if (lost > 0) lostVersions(lost);
    return true;
  }
  return false;
}

/** Returns the function that restores the deck. */
export function deleteLocalDeck(id: string): () => void {
  const text = localStorage.getItem(DECK_KEY + id);
  const index = readIndex();
  const summary = index.decks.find((deck) => deck.id === id);
  localStorage.removeItem(DECK_KEY + id);
  writeIndex({
    decks: index.decks.filter((deck) => deck !== summary),
    ...(index.last !== id && { last: index.last }),
  });
  return () => {
    if (text === null || !summary) return;
    localStorage.setItem(DECK_KEY + id, text);
    const { decks, last } = readIndex();
    writeIndex({ decks: [summary, ...decks.filter((deck) => deck.id !== id)], last });
  };
}

/** The stored text of a deck. Compare it later to see whether the deck has changed. */
export function localDeckText(id: string): string | null {
  return localStorage.getItem(DECK_KEY + id);
}

/** Removes the pictures that neither a stored deck nor `used` names. */
export function pruneImages(used: ReadonlySet<string> = new Set()): void {
  const shown = new Set(used);
  for (const id of storedIds(DECK_KEY)) {
    const text = localStorage.getItem(DECK_KEY + id) ?? "";
    for (const [, key] of text.matchAll(/pv-img:([0-9a-f]+-\d+)/g)) if (key) shown.add(key);
  }
  for (const key of storedIds(IMAGE_KEY)) if (!shown.has(key)) localStorage.removeItem(IMAGE_KEY + key);
}

/** A missing picture stays a reference, which the slide shows as an empty picture. */
function readStoredDeck(id: string): unknown {
  try {
    return mapTexts(JSON.parse(localStorage.getItem(DECK_KEY + id) ?? "null"), (text) => {
      if (!text.startsWith(IMAGE_REFERENCE)) return text;
      return localStorage.getItem(IMAGE_KEY + text.slice(IMAGE_REFERENCE.length)) ?? text;
    });
  } catch {
    return null;
  }
}

function packImage(text: string, used: Set<string>): string {
  if (!isPackedImage(text)) return text;
  const key = imageKey(text);
  const stored = localStorage.getItem(IMAGE_KEY + key);
  if (stored !== null && stored !== text) return text; // another picture with the same key
  if (stored === null) localStorage.setItem(IMAGE_KEY + key, text);
  used.add(key);
  return IMAGE_REFERENCE + key;
}

/** The text's 32-bit FNV-1a hash and its length. */
function imageKey(text: string): string {
  let hash = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  return `${(hash >>> 0).toString(16)}-${text.length}`;
}

/** The index, with the decks that it should list: a page may end between writing a deck and its summary. */
function readIndex(): DeckIndex {
  let index: Record<string, unknown> = {};
  try {
    index = fieldsOf(JSON.parse(localStorage.getItem(INDEX_KEY) ?? "{}"));
  } catch {
    // A damaged index is made anew from the decks.
  }
  const stored = new Set(storedIds(DECK_KEY));
  const decks = (Array.isArray(index.decks) ? index.decks : []).filter(isSummary);
  const listed = decks.filter(({ id }) => stored.delete(id));
  const unlisted = [...stored].flatMap((id) => {
    const { deck } = fieldsOf(readStoredDeck(id));
    return deck === undefined ? [] : [summaryOf({ ...fieldsOf(deck), id })];
  });
  return { decks: [...listed, ...unlisted], ...(typeof index.last === "string" && { last: index.last }) };
}

function writeIndex(index: DeckIndex): void {
  localStorage.setItem(INDEX_KEY, JSON.stringify(index));
}

export function summaryOf(deck: { id: string; title?: unknown; updatedAt?: unknown; slides?: unknown }) {
  const { id, title, updatedAt, slides } = deck;
  return {
    id,
    title: typeof title === "string" ? title : "Untitled deck",
    updatedAt: typeof updatedAt === "string" ? updatedAt : "",
    slides: storedSlides(slides).length,
  } satisfies DeckSummary;
}

/** Slides that aren't parsed, without the one that holds the brief. */
export function storedSlides(slides: unknown): unknown[] {
  return Array.isArray(slides) ? slides.filter((slide) => fieldsOf(slide).kind !== "storyline") : [];
}

function isSummary(value: unknown): value is DeckSummary {
  const { id, title, updatedAt, slides } = fieldsOf(value);
  return [id, title, updatedAt].every((text) => typeof text === "string") && typeof slides === "number";
}

function storedIds(prefix: string): string[] {
  const keys = Array.from({ length: localStorage.length }, (_, i) => localStorage.key(i) ?? "");
  return keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length));
}
