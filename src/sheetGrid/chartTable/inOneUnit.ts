// Amounts are compared by their bars, so all of one currency are written in one unit.
import { groupBy, maxBy } from "../../base/lists";
import type { NumberFormat } from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { parseSheetCell, typedNumber } from "../typedCells";
import { inFull, measureOf, storedPower, unitIn } from "../units";

/**
 * "€1.2 billion" beside "€850 million" becomes "€1,200 million", or it would be the smaller figure. Amounts get the unit
 * of most others of their kind, and none beside "€850,000".
 */
export function inOneUnit(block: GridData, others: GridData = block): GridData {
  const kinds = groupBy(others.flat().filter(isAmount), measureOf);
  const usual = new Map([...kinds].map(([kind, amounts]) => [kind, usualOf(amounts)]));
  const inUsual = (text: string) => {
    const other = isAmount(text) ? usual.get(measureOf(text)) : undefined;
    return other && storedPower(other) !== storedPower(text)
      ? writtenLike(other, inUnitOf(other, text))
      : text;
  };
  return block.map((row) => row.map(inUsual));
}

function usualOf(amounts: readonly string[]): string {
  const units = [...groupBy(amounts, (text) => unitIn(text).power)].sort(([a], [b]) => a - b);
  const [[power, [smallest]]] = units;
  // Of "$8,349 wasted", the others take the currency alone.
  const [inCurrency = smallest] = /^.*?(?:\p{Sc}.*\d|\d.*\p{Sc})/u.exec(smallest) ?? [];
  return power === 0 ? inCurrency : maxBy(units, ([, { length }]) => length)![1][0];
}

/** In thousands, millions and so on, or in full. "120 m" may be metres, and the "b" of "25,000 (b)" is a note. */
export function isAmount(text: string): boolean {
  const isSaid =
    unitIn(text).power > 0
      ? storedPower(text) === 0 || /\p{Sc}|\p{L}{2}/u.test(text)
      : parseSheetCell(text).format?.grouping === true;
  return isSaid && isFigure(text);
}

/** The number for a cell whose unit is that of another: 1,200 for "€1.2bn" beside "€850m". */
export const inUnitOf = (other: string, text: string): number =>
  Number((inFull(text) / 10 ** storedPower(other)).toPrecision(12));

/** A figure as a text like that of another: 1,200 is "€1,200m" like "€850m". */
export function writtenLike(other: string, figure: number): string {
  const format = printedFormat(other);
  if (!format) return String(figure);
  const former = Math.abs(typedNumber(other) ?? 0);
  const ownDecimals = (number: number) => typedDecimals(number / 10 ** format.magnitude);
  // "11.5%" and "€12.00" show how many decimals such figures have; "€12.5" has them only because of its value.
  const fixed = format.decimals ?? 0;
  const isFixed = format.magnitude !== 0 || fixed > ownDecimals(former);
  const decimals = Math.max(isFixed ? fixed : 0, ownDecimals(figure));
  // A number below 1,000 doesn't show whether the figures have thousands separators.
  const grouping = former < 1000 ? !format.magnitude : format.grouping;
  const text = formatNumber(figure, { ...format, decimals, grouping }, { forceZero: true });
  return typedNumber(text)?.toPrecision(12) === figure.toPrecision(12) ? text : String(figure);
}

/** Cells hold "€1.2bn" in full, but show it in billions. */
export function printedFormat(text: string): (NumberFormat & { magnitude: number }) | undefined {
  const { format } = parseSheetCell(text);
  const magnitude = unitIn(text).power - storedPower(text);
  const [suffix] = /(?<=\d)\s?\p{L}+/u.exec(text) ?? [];
  return format || magnitude > 0 ? { suffix, ...format, magnitude } : undefined;
}
