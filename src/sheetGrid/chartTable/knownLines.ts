import { groupBy } from "../../base/lists";

/** A row or column of a sheet with the name that stands in it. */
export interface NamedLine {
  /** The key of the line, which stays when others are inserted or deleted. */
  line: number;
  name: string;
}

/** The name in a line, with an id that it keeps while it is renamed, moved, deleted and restored. */
interface KnownEntry extends NamedLine {
  id: number;
  isPresent: boolean;
  /** Each line and name that it had so far: a sheet that is transposed twice has them again. */
  history: Set<string>;
}

const placeOf = ({ line, name }: NamedLine) => `${line} ${name}`;

const newEntry = (each: NamedLine, id: number): KnownEntry => ({
  ...each,
  id,
  isPresent: true,
  history: new Set([placeOf(each)]),
});

/** Recognises the columns, the series or the points of a table from one reading of its sheet to the next. */
export class KnownLines {
  readonly #entries: KnownEntry[];

  /** The first ones have the ids 0, 1, 2, … */
  constructor(first: readonly NamedLine[]) {
    this.#entries = first.map(newEntry);
  }

  copy(): KnownLines {
    const copy = new KnownLines([]);
    for (const entry of this.#entries) copy.#entries.push({ ...entry, history: new Set(entry.history) });
    return copy;
  }

  /** The number of each entry that was found now. A new one gets a number that none had before. */
  recognise(found: readonly NamedLine[]): number[] {
    // A table pasted into an emptied sheet is compared with the one before, like one pasted over it.
    if (found.length === 0) return [];
    const known: (KnownEntry | undefined)[] = found.map(() => undefined);
    const free = new Set(this.#entries);
    const assign = (find: (each: NamedLine) => KnownEntry | undefined) => {
      for (const [index, each] of found.entries()) {
        const entry = known[index] ? undefined : find(each);
        if (!entry || !free.delete(entry)) continue;
        known[index] = entry;
      }
    };
    const departedFirst = this.#entries.toSorted((a, b) => Number(a.isPresent) - Number(b.isPresent));
    const byLine = new Map(departedFirst.map((entry) => [entry.line, entry]));
    const namesakes = (isPresent: boolean) => {
      const named = [...free].filter((entry) => entry.isPresent === isPresent && entry.name !== "");
      const byName = groupBy(named, ({ name }) => name);
      return ({ name }: NamedLine) => byName.get(name)?.shift();
    };
    const sameLine = ({ line }: NamedLine) => byLine.get(line);

    assign((each) => (sameLine(each)?.name === each.name ? sameLine(each) : undefined));
    assign(namesakes(true));
    const former = groupBy(
      [...free].flatMap((entry) => [...entry.history].map((place) => ({ entry, place }))),
      ({ place }) => place,
    );
    assign((each) => former.get(placeOf(each))?.find(({ entry }) => free.has(entry))?.entry);
    // Another name in the same line means that the item was renamed, unless a table of another length was pasted over
    // this one and contains some of the old names.
    const wasAsLong = this.#entries.filter(({ isPresent }) => isPresent).length === found.length;
    const isRenamed = wasAsLong || !known.some(Boolean);
    assign((each) => (isRenamed || !sameLine(each)?.isPresent ? sameLine(each) : undefined));
    assign(namesakes(false));
    return this.#remember(found, known);
  }

  #remember(found: readonly NamedLine[], known: readonly (KnownEntry | undefined)[]): number[] {
    for (const entry of this.#entries) entry.isPresent = false;
    return found.map((each, index) => {
      const entry = known[index] ?? newEntry(each, this.#entries.length);
      if (!known[index]) this.#entries.push(entry);
      Object.assign(entry, each, { isPresent: true });
      entry.history.add(placeOf(each));
      return entry.id;
    });
  }
}
