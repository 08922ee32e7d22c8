import { type Cell, isNumericCell, isTotalMarker, type Table } from "../../kernel/model/chartModel";

/**
 * The ids of a grid's series, from one filling of the grid to the next. An id belongs to a slot, the position of a
 * row: it stays there while rows above are emptied, and is taken over by a row that moves in.
 */
export class SeriesRows {
  readonly #first: Table;
  #ids: Map<number, string>;
  readonly #wordSeries: ReadonlySet<string>;

  constructor(first: Table) {
    const { series, values } = first;
    this.#first = first;
    this.#ids = new Map(series.map(({ id }, slot) => [slot, id]));
    this.#wordSeries = new Set(series.filter((_, i) => holdsOnlyWords(values[i] ?? [])).map(({ id }) => id));
  }

  copy(): SeriesRows {
    const copy = new SeriesRows(this.#first);
    copy.#ids = new Map(this.#ids);
    return copy;
  }

  /**
   * The ids of the slots that hold a series now. A new slot gets the first of S1, S2, … that none of them has, and no
   * empty slot, which keeps its id for what is typed into it next.
   */
  idsOf(slots: readonly number[], emptySlots: readonly number[] = []): string[] {
    const taken = new Set([...slots, ...emptySlots].map((slot) => this.#ids.get(slot)));
    const holders = new Map([...this.#ids].map(([slot, id]) => [id, slot]));
    let number = 1;
    return slots.map((slot) => {
      const known = this.#ids.get(slot);
      if (known !== undefined) return known;
      while (taken.has(`S${number}`)) number++;
      const id = `S${number++}`;
      this.#ids.delete(holders.get(id) ?? slot);
      this.#ids.set(slot, id);
      return id;
    });
  }

  /** True for a text field in the records of a custom chart, whose cells are not to be read as numbers. */
  takesWords(id: string): boolean {
    return this.#wordSeries.has(id);
  }
}

function holdsOnlyWords(cells: readonly Cell[]): boolean {
  const filled = cells.filter((cell) => cell !== "");
  return filled.length > 0 && filled.every((cell) => !isNumericCell(cell) && !isTotalMarker(cell));
}
