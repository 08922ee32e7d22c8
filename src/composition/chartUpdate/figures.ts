import { type Cell, isNumericCell, isTotalMarker, type NumberFormat } from "../../kernel/model/chartModel";
import { typedDecimals } from "../../kernel/model/numberFormat";

/** Agents see a text among figures as an empty cell. */
export function isSameFigure(a: Cell, b: Cell): boolean {
  if (isTotalMarker(a) || isTotalMarker(b)) return isTotalMarker(a) && isTotalMarker(b);
  return isNumericCell(a) ? isNumericCell(b) && Number(a) === Number(b) : !isNumericCell(b);
}

/** The format of a cell, with as many decimals as its new figure needs, and at least `least`. */
export function formatFor(value: Cell, format: NumberFormat | null, least = 0): NumberFormat | null {
  if (typeof value !== "number" || format?.magnitude) return format;
  const decimals = Math.max(least, format ? typedDecimals(value) : 0);
  return decimals > (format?.decimals ?? 0) ? { ...format, decimals } : format;
}
