import { groupBy } from "../../base/lists";
import { namesPeriod, timeHasMovedOn } from "../../kernel/values/categories";

/** A row or column of a sheet with the name that stands in it. */
export interface NamedLine {
  /** The key of the line, which stays when others are inserted or deleted. */
  line: number;
  name: string;
}

interface KnownLine extends NamedLine {
  id: number;
}

/** Recognises the columns, the series or the points of a table from one reading of its sheet to the next. */
export class KnownLines {
  #present: readonly KnownLine[] = [];
  #count: number;
  /** The first ids of each reading, by its lines and names: a sheet that is undone or typed anew has them again. */
  #ids: ReadonlyMap<string, readonly number[]> = new Map();
  /** By line: what is typed into an emptied row or column takes the place of what it held. */
  #lastIds: ReadonlyMap<number, number> = new Map();

  /** The first ones have the ids 0, 1, 2, … */
  constructor(first: readonly NamedLine[]) {
    this.#count = first.length;
    this.#remember(first, [...first.keys()]);
  }

  /** How many of these lines have the name of a present one. */
  countNamed(found: readonly NamedLine[]): number {
    const names = new Set(namesOf(this.#present));
    return found.filter(({ name }) => name && names.has(name)).length;
  }

  /** True if there were exactly these lines before, as after an undo. */
  knows(found: readonly NamedLine[]): boolean {
    return this.#ids.has(JSON.stringify(found));
  }

  copy(): KnownLines {
    const copy = new KnownLines([]);
    copy.#present = this.#present;
    copy.#count = this.#count;
    copy.#ids = this.#ids;
    copy.#lastIds = this.#lastIds;
    return copy;
  }

  /** The id of each line that was found now. A new one gets an id that none had before. */
  recognise(found: readonly NamedLine[], mayBePeriods = true): number[] {
    // A table pasted into an emptied sheet is compared with the one before, like one pasted over it.
    if (found.length === 0) return [];
    const ids =
      this.#ids.get(JSON.stringify(found)) ??
      formerIds(this.#present, found, this.#lastIds, mayBePeriods).map((former) => former ?? this.#count++);
    return this.#remember(found, ids);
  }

  /** For lines that were these others until the sheet was transposed: they have the opposite ids. */
  transposed(found: readonly NamedLine[], others: KnownLines): number[] {
    const ids = others
      .copy()
      .recognise(found)
      .map((id) => ~id);
    this.#lastIds = new Map();
    return this.#remember(found, ids);
  }

  #remember(found: readonly NamedLine[], ids: readonly number[]): number[] {
    this.#present = found.map((each, index) => ({ ...each, id: ids[index] }));
    this.#ids = new Map([[JSON.stringify(found), ids], ...this.#ids]);
    this.#lastIds = new Map([...this.#lastIds, ...this.#present.map(({ line, id }) => [line, id] as const)]);
    return [...ids];
  }
}

/** For each new name the index of the line that had it, or a further number. A period isn't renamed to anything else. */
export function keysOf(before: string[], after: string[], mayBePeriods = true): number[] {
  const lines = (names: string[]) => names.map((name, line) => ({ name, line }));
  const keys = new KnownLines(lines(before)).recognise(lines(after), mayBePeriods);
  const isSame = (old = "", now = "") => old === now || namesPeriod(old) === namesPeriod(now);
  return keys.map((key, i) => (isSame(before[key], after[i]) ? key : before.length + i));
}

const namesOf = (lines: readonly NamedLine[]) => lines.map(({ name }) => name);

/**
 * What each line was before. When time has moved on, the first period takes the place of the first one, and the others
 * are counted from the last; all else is known by its name, and a renamed line by its place.
 */
function formerIds(
  before: readonly KnownLine[],
  found: readonly NamedLine[],
  lastIds: ReadonlyMap<number, number>,
  mayBePeriods: boolean,
): (number | undefined)[] {
  const former = new Map<NamedLine, number>();
  const free = new Set(lastIds.values());
  const assign = (find: (each: NamedLine) => number | undefined) => {
    for (const each of found) {
      const id = former.has(each) ? undefined : find(each);
      if (id !== undefined && free.delete(id)) former.set(each, id);
    }
  };
  const isPeriod = ({ name }: NamedLine) => mayBePeriods && namesPeriod(name);
  const [old, now] = [before.filter(isPeriod), found.filter(isPeriod)];
  if (timeHasMovedOn(namesOf(old), namesOf(now))) {
    const ahead = old.length - now.length;
    assign((each) => old[each === now[0] ? 0 : now.indexOf(each) + ahead]?.id);
    for (const { id } of old) free.delete(id);
  }
  const names = new Map(before.map(({ line, name }) => [line, name]));
  assign(({ line, name }) => (names.get(line) === name ? lastIds.get(line) : undefined));
  const left = before.filter(({ id }) => free.has(id));
  const namesakes = groupBy(left, ({ name }) => name);
  assign(({ name }) => (name ? namesakes.get(name)?.shift()?.id : undefined));
  assign(({ line }) => lastIds.get(line));
  return found.map((each) => former.get(each));
}
