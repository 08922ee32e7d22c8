/**
 * A deep copy of plain data, without the fields that are undefined. Unlike `structuredClone` it shares texts, so
 * that a deck's pictures, which are data URLs of megabytes, aren't written out a second time.
 */
export function plainCopy<T>(value: T): T;
export function plainCopy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((item) => plainCopy(item));
  if (typeof value !== "object" || value === null) return value;
  const copy: Record<string, unknown> = {};
  for (const [key, field] of Object.entries(value)) {
    // Assigning "__proto__", which JSON may hold, would change the copy's prototype.
    if (field !== undefined && key !== "__proto__") copy[key] = plainCopy(field);
  }
  return copy;
}

/** Whether two plain values hold the same data, whatever the order of their fields; an absent field equals an undefined one. */
export function samePlain(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  if (Array.isArray(a) && Array.isArray(b) && a.length !== b.length) return false;
  const keys = new Set([...Object.keys(a), ...Object.keys(b)]);
  for (const key of keys) if (!samePlain(Reflect.get(a, key), Reflect.get(b, key))) return false;
  return true;
}
