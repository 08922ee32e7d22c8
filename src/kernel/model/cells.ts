/** One value of a table: a finite number, or the text that was typed. */
export type Cell = number | string;

/** Numbers, and texts that as a whole read as one. */
export function isNumericCell(cell: Cell | null | undefined): boolean {
  if (typeof cell === "number") return Number.isFinite(cell);
  return typeof cell === "string" && cell.trim() !== "" && Number.isFinite(Number(cell));
}

export function isZeroCell(cell: Cell | null | undefined): boolean {
  return isNumericCell(cell) && Number(cell) === 0;
}

/** An "e" makes its waterfall column a total. */
export function isTotalMarker(cell: Cell | null | undefined): boolean {
  return typeof cell === "string" && cell.trim().toLowerCase() === "e";
}

/** The cell as sums read it: whatever is not a number counts as 0. */
export function cellNumber(cell: Cell | null | undefined): number {
  const value = Number(cell ?? 0);
  return Number.isFinite(value) ? value : 0;
}
