import type { CellRect, CellStyle } from "../gridTypes";

export interface SheetCell {
  /** As typed: a value or a formula. */
  readonly raw: string;
  /** The result of a formula as text, from the last recalculation. */
  computed?: string;
  readonly style?: CellStyle;
  readonly locked?: boolean;
}

export interface PlacedCell {
  readonly r: number;
  readonly c: number;
  readonly cell: SheetCell;
}

export interface DataBounds {
  readonly rows: number;
  readonly cols: number;
}

export const displayedText = (cell: SheetCell | undefined): string => cell?.computed ?? cell?.raw ?? "";

export const cellCount = ({ r0, c0, r1, c1 }: CellRect): number => (r1 - r0 + 1) * (c1 - c0 + 1);

export const rectHolds = ({ r0, c0, r1, c1 }: CellRect, r: number, c: number): boolean =>
  r >= r0 && r <= r1 && c >= c0 && c <= c1;

/** The cells that hold something. No operation costs more than their number, however far apart they lie. */
export class CellStore {
  #rows = new Map<number, Map<number, PlacedCell>>();
  #size = 0;
  #bounds: DataBounds | undefined;

  get(r: number, c: number): SheetCell | undefined {
    return this.#rows.get(r)?.get(c)?.cell;
  }

  /** Without a cell, removes the one that is there. */
  set(r: number, c: number, cell: SheetCell | undefined): void {
    const row = this.#rows.get(r) ?? new Map<number, PlacedCell>();
    this.#size -= row.size;
    if (cell) row.set(c, { r, c, cell });
    else row.delete(c);
    this.#size += row.size;
    if (row.size > 0) this.#rows.set(r, row);
    else this.#rows.delete(r);
    this.#bounds = undefined;
  }

  replaceAll(cells: readonly PlacedCell[]): void {
    this.#rows = new Map();
    this.#size = 0;
    this.#bounds = undefined;
    for (const { r, c, cell } of cells) this.set(r, c, cell);
  }

  all(): PlacedCell[] {
    const cells: PlacedCell[] = [];
    for (const row of this.#rows.values()) {
      for (const placed of row.values()) cells.push(placed);
    }
    return cells;
  }

  /** The stored cells of a rectangle, row by row. */
  within(rect: CellRect): PlacedCell[] {
    const { rows, cols } = this.bounds();
    const [r1, c1] = [Math.min(rect.r1, rows - 1), Math.min(rect.c1, cols - 1)];
    if (r1 < rect.r0 || c1 < rect.c0) return [];
    if (cellCount({ ...rect, r1, c1 }) > 4 * this.#size) {
      const inside = this.all().filter(({ r, c }) => rectHolds(rect, r, c));
      return inside.sort((a, b) => a.r - b.r || a.c - b.c);
    }
    const cells: PlacedCell[] = [];
    for (let r = rect.r0; r <= r1; r++) {
      const row = this.#rows.get(r);
      for (let c = rect.c0; row && c <= c1; c++) {
        const placed = row.get(c);
        if (placed) cells.push(placed);
      }
    }
    return cells;
  }

  /** One more than the highest row and column in use. */
  bounds(): DataBounds {
    this.#bounds ??= this.all().reduce(
      ({ rows, cols }, { r, c }) => ({ rows: Math.max(rows, r + 1), cols: Math.max(cols, c + 1) }),
      { rows: 0, cols: 0 },
    );
    return this.#bounds;
  }
}
