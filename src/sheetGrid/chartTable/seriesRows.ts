import { type Cell, isNumericCell, isTotalMarker } from "../../kernel/model/chartModel";

/**
 * The ids of a grid's series. An id belongs to a slot, the position of a row: it stays there while rows above are
 * emptied, and is taken over by a row that moves in. A new slot gets the first of S1, S2, … that none of them has, and
 * no empty slot, which keeps its id for what is typed into it next. `known` are the ids so far; new ones are added.
 */
export function idsOfSlots(
  known: Map<number, string>,
  slots: readonly number[],
  emptySlots: readonly number[] = [],
): string[] {
  const taken = new Set([...slots, ...emptySlots].map((slot) => known.get(slot)));
  const holders = new Map([...known].map(([slot, id]) => [id, slot]));
  let number = 1;
  return slots.map((slot) => {
    const own = known.get(slot);
    if (own !== undefined) return own;
    while (taken.has(`S${number}`)) number++;
    const id = `S${number++}`;
    known.delete(holders.get(id) ?? slot);
    known.set(slot, id);
    return id;
  });
}

export const holdOnlyWords = (cells: readonly Cell[]): boolean =>
  cells.some((cell) => cell !== "") && !cells.some((cell) => isNumericCell(cell) || isTotalMarker(cell));
