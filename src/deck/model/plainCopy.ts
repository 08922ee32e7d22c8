/**
 * A deep copy of plain data. Unlike `structuredClone` it shares texts, so that a deck's pictures, which are
 * data URLs of megabytes, aren't written out a second time.
 */
export function plainCopy<T>(value: T): T;
export function plainCopy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((item) => plainCopy(item));
  if (typeof value !== "object" || value === null) return value;
  const copy: Record<string, unknown> = {};
  for (const key of Object.keys(value)) {
    const field: unknown = Reflect.get(value, key);
    // A plain assignment to "__proto__" would set the copy's prototype.
    if (key === "__proto__") continue;
    copy[key] = plainCopy(field);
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
