import { isRecord } from "./fieldsOf";
import { samePlain } from "./plainCopy";

interface ChangeOptions {
  /** A field in which `stored` already differs from `before` stays. */
  keepsOwn?: boolean;
  /** No field is added that `stored` doesn't have. */
  addsNone?: boolean;
  /** Records with these names change as a whole where `stored` has them as in `before`, and else not at all. */
  wholes?: readonly string[];
}

/**
 * Applies the difference between `before` and `after` to `stored`, and leaves the rest of it as it is. Lists are
 * compared item by item, wherever an item has moved.
 */
export function withChange<T>(stored: T, before: T, after: T, options?: ChangeOptions): T;
export function withChange(
  stored: unknown,
  before: unknown,
  after: unknown,
  options: ChangeOptions = {},
): unknown {
  if (samePlain(before, after)) return stored;
  if (options.addsNone && stored === undefined) return undefined;
  const isOwn = options.keepsOwn && !samePlain(stored, before);
  const [own = {}, old = {}, next = {}] = [stored, before, after];
  if (isRecord(own) && isRecord(old) && isRecord(next)) {
    return after === undefined && !isOwn ? undefined : changedRecord(own, old, next, options);
  }
  if (isOwn) return stored;
  const areLists = Array.isArray(stored) && Array.isArray(before) && Array.isArray(after);
  return areLists && stored.length === before.length ? changedList(stored, before, after) : after;
}

function changedRecord(stored: Fields, before: Fields, after: Fields, options: ChangeOptions): Fields {
  const changed: Fields = { ...stored };
  for (const name of Object.keys({ ...before, ...after })) {
    const isWhole = options.wholes?.includes(name) && stored[name] !== undefined;
    const whole = samePlain(stored[name], before[name]) ? after[name] : stored[name];
    const value = isWhole ? whole : withChange(stored[name], before[name], after[name], options);
    if (value === undefined) delete changed[name];
    else changed[name] = value;
  }
  return changed;
}

function changedList(stored: readonly unknown[], before: readonly unknown[], after: readonly unknown[]) {
  return after.map((item, i) => {
    const old = samePlain(before[i], item) ? i : before.findIndex((each) => samePlain(each, item));
    if (old >= 0) return stored[old];
    return before.length === after.length ? withChange(stored[i], before[i], item) : item;
  });
}

type Fields = Record<string, unknown>;
