// The colours that were used lately, apart for each editing surface, and those of the open document.
import { normalizeHex } from "./hsv";

const MAX_COLORS = 12;
const MAX_SESSIONS = 24;

/** Colours by session key, the oldest session first; within a session the newest colour first, in upper case. */
const sessions = new Map<string, readonly string[]>();
let currentKey: string | undefined;
let readDocumentColors: () => readonly string[] = () => [];

/** An editing surface calls this when it becomes the active one. */
export function useColorSession(key: string): void {
  currentKey = key;
  if (!sessions.has(key)) sessions.set(key, []);
  const [oldest] = sessions.keys();
  if (sessions.size > MAX_SESSIONS) sessions.delete(oldest);
}

export function sessionRecentColors(): readonly string[] {
  return (currentKey !== undefined && sessions.get(currentKey)) || [];
}

/** Ignores what isn't a hex colour. */
export function recordRecentColor(color: string): void {
  const hex = normalizeHex(color);
  if (!hex || currentKey === undefined) return;
  const others = sessionRecentColors().filter((other) => other !== hex);
  sessions.set(currentKey, [hex, ...others].slice(0, MAX_COLORS));
}

/** The page that holds a document provides the document's own colours. */
export function setDocumentColorsSource(read: () => readonly string[]): void {
  readDocumentColors = read;
}

export function documentColors(): readonly string[] {
  return readDocumentColors();
}
