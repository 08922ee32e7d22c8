import { type Cell, isNumericCell, isTotalMarker, type NumberFormat } from "../../kernel/model/chartModel";

/** Agents see a text among figures as an empty cell. */
export function isSameFigure(a: Cell, b: Cell): boolean {
  if (isTotalMarker(a) || isTotalMarker(b)) return isTotalMarker(a) && isTotalMarker(b);
  // A third in percent and back has another last digit.
  const digits = (cell: Cell) => Number(cell).toPrecision(14);
  return isNumericCell(a) ? isNumericCell(b) && digits(a) === digits(b) : !isNumericCell(b);
}

/** How many decimals of a figure its format shows: of 0.125, "12.5%" shows three. */
export function shownDecimals(format: NumberFormat | null): number {
  return (format?.decimals ?? 0) - Math.min(0, format?.magnitude ?? 0);
}

export function withDecimals(format: NumberFormat | null, decimals: number): NumberFormat | null {
  const { magnitude = 0 } = format ?? {};
  if (magnitude > 0 || (format && shownDecimals(format) === decimals)) return format;
  return { ...format, decimals: Math.max(0, decimals + magnitude) };
}

export function times(cells: Cell[], factor: number): Cell[] {
  if (factor === 1) return cells;
  return cells.map((cell) => (isNumericCell(cell) ? Number((Number(cell) * factor).toPrecision(15)) : cell));
}
