/**
 * Plain data with each of its texts given through `change`. What holds no changed text is shared with the value
 * given, so that a deck with a few pictures isn't copied for them.
 */
export function mapTexts<T>(value: T, change: (text: string) => string): T;
export function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === "string") return change(value);
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) {
    const items = value.map((item) => mapTexts(item, change));
    return items.every((item, i) => item === value[i]) ? value : items;
  }
  let changed: Record<string, unknown> | undefined;
  for (const [key, field] of Object.entries(value)) {
    const mapped = mapTexts(field, change);
    if (mapped === field) continue;
    changed ??= { ...value };
    changed[key] = mapped;
  }
  return changed ?? value;
}
