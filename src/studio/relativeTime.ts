const MINUTE_MS = 60_000;

/** How long ago a time was, as lists of decks and versions tell it; empty for a text that is no time. */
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
