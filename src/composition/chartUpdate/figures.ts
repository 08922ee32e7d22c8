import { type Cell, isNumericCell, isTotalMarker, type NumberFormat } from "../../kernel/model/chartModel";

/** Agents see a text among figures as an empty cell. */
export function isSameFigure(a: Cell, b: Cell): boolean {
  if (isTotalMarker(a) || isTotalMarker(b)) return isTotalMarker(a) && isTotalMarker(b);
  return isNumericCell(a) ? isNumericCell(b) && Number(a) === Number(b) : !isNumericCell(b);
}

export function withDecimals(format: NumberFormat | null, decimals: number): NumberFormat | null {
  return format?.magnitude || (format && decimals === (format.decimals ?? 0))
    ? format
    : { ...format, decimals };
}
