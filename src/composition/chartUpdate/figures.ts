import { type Cell, isNumericCell, isTotalMarker, type NumberFormat } from "../../kernel/model/chartModel";

/** Agents see a text among figures as an empty cell. */
export function isSameFigure(a: Cell, b: Cell): boolean {
  if (isTotalMarker(a) || isTotalMarker(b)) return isTotalMarker(a) && isTotalMarker(b);
  return isNumericCell(a) ? isNumericCell(b) && Number(a) === Number(b) : !isNumericCell(b);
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

/** What sent percentages are multiplied by where 0.12 prints as "12%": they may be 15 as well as 0.15. */
export function fractionFactor(before: Cell[], sent: Cell[]): number {
  return typicalPower(sent) - typicalPower(before) > 1 ? 0.01 : 1;
}

/** The median of the figures, as a decimal logarithm. */
function typicalPower(cells: Cell[]): number {
  const powers = cells.flatMap((cell) => (Number(cell) ? Math.log10(Math.abs(Number(cell))) : []));
  return powers.sort((a, b) => a - b)[powers.length >> 1] ?? 0;
}

export function times(cells: Cell[], factor: number): Cell[] {
  if (factor === 1) return cells;
  return cells.map((cell) => (isNumericCell(cell) ? Number((Number(cell) * factor).toPrecision(15)) : cell));
}
