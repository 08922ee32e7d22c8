// Figures are meant like those around them: in the same unit, and as thousands or fractions.
import { groupBy } from "../../base/lists";
import type { NumberFormat } from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { parseSheetCell, typedNumber } from "../typedCells";
import { inFull, storedPower, unitIn } from "../units";
import { DIGITS, inOtherNotation } from "./blockNotation";

/**
 * The text to write into a cell for one that was typed over another. A plain number is meant like the one that it
 * replaces: in euro, in percent, and where a label is typed over, also in thousands and without its minus.
 */
export function inTermsOf(before: string, entered: string, label?: NumberFormat): string {
  const former = typedNumber(before) ?? 0;
  const format = shownFormat(before);
  const magnitude = format?.magnitude || label?.magnitude || 0;
  const text = magnitude > 0 ? entered : inNearerNotation(before, entered);
  const typed = typedNumber(text);
  if (typed === undefined || text.startsWith("=")) return text;
  if (!/^[+-]?[\d.,\s'’]+$/.test(text.trim())) {
    const [unit, present] = [text, before].map(unitIn);
    const hasUnit = present.sign !== "" || present.power > 0;
    const isAlike = magnitude > 0 || (hasUnit && ["", present.sign].includes(unit.sign));
    return unit.power > 0 && isAlike ? inUnitOf(before, text) : text;
  }
  const hidesMinus = label?.sign === "never" && former < 0 && /^\d/.test(text.trim());
  const scaled = inScaleOf(typed, Math.abs(former), magnitude);
  const meant = hidesMinus ? -scaled : scaled;
  return meant === typed && !(format?.prefix || format?.suffix) ? text : writtenLike(before, meant);
}

/**
 * "€1.2 billion" beside "€850 million" becomes "€1,200 million", or it would be the smaller figure. Figures get the unit
 * of most others in their currency, and none beside "€850,000".
 */
export function inOneUnit(block: GridData, others: GridData = block): GridData {
  const amounts = others.flat().filter(isAmount);
  if (others === block && new Set(amounts.map((text) => text.replace(DIGITS, ""))).size < 2) return block;
  const units = [...groupBy(amounts, (text) => JSON.stringify(unitIn(text))).values()];
  const rankOf = ([text, ...more]: readonly string[]) =>
    unitIn(text).power === 0 ? Number.MAX_VALUE : more.length - unitIn(text).power / 10;
  // Of each currency, the last unit stays in the map.
  const ranked = units.sort((a, b) => rankOf(a) - rankOf(b));
  const usual = new Map(ranked.map(([text]) => [unitIn(text).sign, text]));
  const inUsual = (text: string) => inUnitOf((isAmount(text) && usual.get(unitIn(text).sign)) || text, text);
  return block.map((row) => row.map(inUsual));
}

/** In thousands, millions and so on, or in full. Without a currency, "120 m" may be metres, and "12k" people. */
const isAmount = (text: string) =>
  (unitIn(text).power > 0 ? /\p{Sc}|\p{L}{2}/u : /\d[.,'’\s]\d{3}(?!\d)/).test(text) && isFigure(text);

function inUnitOf(other: string, text: string): string {
  const isAlike = unitIn(other).power === unitIn(text).power && storedPower(other) === storedPower(text);
  return isAlike ? text : writtenLike(other, inFull(text) / 10 ** storedPower(other));
}

/** A figure as a text like that of another: 1,200 is "€1,200m" like "€850m". */
function writtenLike(other: string, exact: number): string {
  const figure = Number(exact.toPrecision(12));
  const format = shownFormat(other);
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

/** Also for "€1.2bn", which a cell holds in full. */
function shownFormat(text: string) {
  const { format } = parseSheetCell(text);
  const magnitude = unitIn(text).power - storedPower(text);
  const [suffix] = /(?<=\d)\s?\p{L}+/u.exec(text) ?? [];
  return format || magnitude > 0 ? { suffix, ...format, magnitude } : undefined;
}

/** Over 980,000, the point of "990.000" separates thousands; over "3,25 %", the comma of "3,125 %" doesn't. */
function inNearerNotation(before: string, text: string): string {
  const other = inOtherNotation(text);
  const isFraction = (parseSheetCell(before).format?.decimals ?? 0) > 0;
  const sizeOf = unitIn(text).power > 0 ? inFull : (figure: string) => typedNumber(figure) ?? 0;
  const distance = (figure: string) => Math.abs(Math.log(Math.abs(sizeOf(figure) / sizeOf(before))));
  return (isFraction || other.includes(",")) && distance(other) < distance(text) ? other : text;
}

/** Where 15,300 shows as "15", both 16 and 16,000 may be meant, and over "11%" both 0.14 and 14: the nearer one is. */
function inScaleOf(typed: number, former: number, magnitude: number): number {
  const scaled = Number((typed * 10 ** magnitude).toPrecision(15));
  const size = Math.abs(typed);
  if (magnitude === 0 || size === 0) return typed;
  if (magnitude < 0 && size >= 1) return scaled;
  if (former === 0) return magnitude > 0 && size < 10 ** magnitude ? scaled : typed;
  const distance = (figure: number) => Math.abs(Math.log(Math.abs(figure) / former));
  return distance(scaled) < distance(typed) ? scaled : typed;
}
