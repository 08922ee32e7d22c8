import type { NumberFormat } from "../../kernel/model/chartModel";
import { parseSheetCell, typedNumber } from "../typedCells";
import { inFull, measureOf, times, unitIn } from "../units";
import { IS_ENGLISH, inOtherNotation, systemHasPoints } from "./blockNotation";
import { inUnitOf, isAmount, printedFormat, writtenLike } from "./inOneUnit";

/**
 * The text to write into a cell for one that was typed over another, or over its label. A figure is meant like the one
 * that it replaces: its unit may be left out, and so may a minus that the label doesn't show. Of several readings, the
 * one nearest to the former figure is meant. `row` has all texts of its row.
 */
export function inTermsOf(
  before: string,
  entered: string,
  label?: NumberFormat,
  row: readonly string[] = [],
): string {
  const former = typedNumber(before) ?? 0;
  const format = printedFormat(before);
  const magnitude = format?.magnitude || label?.magnitude || 0;
  const hidesMinus = label?.sign === "never" && former < 0 && /^[^=+(−–-]*\d/.test(entered);
  const signed = hidesMinus ? `-${entered.trim()}` : entered;
  const text = magnitude > 0 ? signed : inNearerNotation(before, inSystemNotation(signed, row));
  const typed = typedNumber(text);
  if (typed === undefined || text.startsWith("=")) return signed;
  const isPlain = /^[+-]?[\d.,\s'’]+$/.test(text.trim());
  const meant = isPlain ? inScaleOf(typed, former, magnitude) : inUnitOfCell(before, text, label);
  const lacksUnit = isPlain && Boolean(format?.prefix || format?.suffix);
  return meant === typed && !lacksUnit ? text : writtenLike(before, meant);
}

/** The number to store for a figure with a unit. */
function inUnitOfCell(
  before: string,
  text: string,
  { magnitude = 0, suffix = "" }: NumberFormat = {},
): number {
  const typed = typedNumber(text) ?? 0;
  if (areComparable(before, text)) {
    const converted = inUnitOf(before, text);
    // "1.3k" may be metres like "120 m".
    return [before, text].every(isAmount) ? converted : nearer(typed, converted, typedNumber(before) ?? 0);
  }
  if (magnitude <= 0) return typed;
  if (unitIn(text).power > 0) return inFull(text);
  // A label in "GWh" may show megawatt hours.
  const unit = text.replace(/^.*\d/, "").trim();
  return unit && suffix.trim().startsWith(unit) ? times(typed, 10 ** magnitude) : typed;
}

/**
 * Where the system writes "1.204" for a thousand, so do people, unless the row has such fractions. "3.125%" and
 * "€1.234bn" have decimals anywhere.
 */
function inSystemNotation(text: string, row: readonly string[]): string {
  const thousand = inOtherNotation(text);
  if (!thousand.includes(",") || !systemHasPoints() || text.includes("%") || IS_ENGLISH.test(text))
    return text;
  return row.every((other) => inNearerNotation(other, thousand) === thousand) ? thousand : text;
}

/** Over 980,000, the point of "990.000" separates thousands; over "3,25 %", the comma of "3,125 %" doesn't. */
function inNearerNotation(before: string, text: string): string {
  const other = inOtherNotation(text);
  const isInFull = areComparable(before, text);
  const [typed, otherwise, former] = [text, other, before].map(
    isInFull ? inFull : (each) => typedNumber(each) ?? 0,
  );
  const mayBeFraction =
    (parseSheetCell(before).format?.decimals ?? 0) > 0 ||
    (isInFull && unitIn(before).power !== unitIn(text).power);
  const isNearer = nearer(typed, otherwise, former) !== typed;
  return isNearer && (mayBeFraction || other.includes(",")) ? other : text;
}

/** Whether an amount in thousands, millions and so on replaces one whose unit is known: not a 930 below "EUR m". */
function areComparable(before: string, text: string): boolean {
  const kind = measureOf(before);
  const isKnown = kind !== "" || unitIn(before).power > 0;
  return isKnown && unitIn(text).power > 0 && ["", kind].includes(measureOf(text));
}

/** Where 15,300 shows as "15", both 16 and 16,000 may be meant, and over "11%" both 0.14 and 14. */
function inScaleOf(typed: number, former: number, magnitude: number): number {
  const scaled = Number((typed * 10 ** magnitude).toPrecision(15));
  const size = Math.abs(typed);
  if (magnitude === 0 || size === 0) return typed;
  if (magnitude < 0 && size >= 1) return scaled;
  if (former === 0) return magnitude > 0 && size < 10 ** magnitude ? scaled : typed;
  return nearer(typed, scaled, former);
}

/** Of two readings of a figure, the one in which it differs less from the former. */
function nearer(typed: number, other: number, former: number): number {
  const distance = (figure: number) => Math.abs(Math.log(Math.abs(figure / former)));
  return distance(other) < distance(typed) ? other : typed;
}
