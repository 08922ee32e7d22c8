import { isRecord } from "./fieldsOf";
import { plainCopy, samePlain } from "./plainCopy";

type Listed = Record<string, unknown> & { id: string };

/**
 * Joins two versions that both began as `base`, field by field and, in lists of records, id by id. Where both changed
 * the same value, `mine` wins. Parts of `mine` that `theirs` left alone keep their identity; nothing of `theirs` is shared.
 */
export function mergeEdits<T>(base: T, mine: T, theirs: T): T;
export function mergeEdits(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (samePlain(base, theirs)) return mine;
  if (samePlain(base, mine)) return plainCopy(theirs);
  if (isRecord(base) && isRecord(mine) && isRecord(theirs)) {
    const keys = Object.keys({ ...theirs, ...mine });
    const fields = keys.map((key) => [key, mergeEdits(base[key], mine[key], theirs[key])]);
    return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
  }
  return hasIds(base) && hasIds(mine) && hasIds(theirs) ? mergeLists(base, mine, theirs) : mine;
}

/** For two versions that began apart: `theirs`, and in its lists of records also the items that only `mine` has. */
export function withItemsOf(mine: unknown, theirs: unknown): unknown {
  if (!isRecord(mine) || !isRecord(theirs)) return theirs;
  const fields = Object.entries(theirs).map(([key, value]) => {
    const own = mine[key];
    return [key, hasIds(own) && hasIds(value) ? mergeLists([], value, own) : value];
  });
  return Object.fromEntries(fields);
}

function hasIds(value: unknown): value is Listed[] {
  return Array.isArray(value) && value.every((item) => isRecord(item) && typeof item.id === "string");
}

/** Items deleted on either side stay deleted, and items added on either side are kept. */
function mergeLists(base: Listed[], mine: Listed[], theirs: Listed[]): Listed[] {
  const [before, edited, other] = [base, mine, theirs].map(
    (list) => new Map(list.map((item) => [item.id, item])),
  );
  const merged = theirs.flatMap((item) => {
    const own = edited.get(item.id);
    if (own) return [mergeEdits(before.get(item.id) ?? item, own, item)];
    return before.has(item.id) ? [] : [plainCopy(item)];
  });
  for (const [index, item] of mine.entries()) {
    if (!before.has(item.id) && !other.has(item.id)) merged.splice(index, 0, item);
  }
  return merged;
}
