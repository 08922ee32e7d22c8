const MINUTE_MS = 60_000;

/** The time that has passed, as shown in lists of decks and versions; empty if the text isn't a time. */
export function relativeTime(at: string, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(at)) / MINUTE_MS);
  if (Number.isNaN(minutes)) return "";
  if (minutes < 1) return "just now";
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours} h ago` : shortDateTime(at);
}

export function shortDateTime(at: string): string {
  const time = new Date(at);
  if (Number.isNaN(time.getTime())) return "";
  const format = { month: "short", day: "numeric", hour: "2-digit", minute: "2-digit" } as const;
  return time.toLocaleString(undefined, format);
}

/** The same for Home's cards: rounded to the nearest unit, and from one day on a date without its time. */
export function relativeTimeLabel(at: string, now = Date.now()): string {
  const elapsedMs = now - Date.parse(at);
  if (Number.isNaN(elapsedMs)) return "";
  if (elapsedMs <= MINUTE_MS / 2) return "Just now";
  const minutes = Math.round(elapsedMs / MINUTE_MS);
  if (minutes < 60) return `${minutes} min ago`;
  if (minutes < 24 * 60) return `${Math.round(minutes / 60)} h ago`;
  return new Date(at).toLocaleDateString(undefined, { month: "short", day: "numeric" });
}
