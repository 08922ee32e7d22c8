import { maxBy } from "../../base/lists";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";

const DIGITS = /(?:(?<!\p{L})[.,])?\d(?:[\d.,'’\s]*\d)?/u;
const POINT_BEFORE_THREE = /^[1-9]\d{0,2}\.\d{3}$/;
const COMMA_BEFORE_THREE = /^[1-9]\d{0,2},\d{3}$/;
const HAS_DECIMAL_COMMA = /^0,\d|^[\d.]*,(?:\d{1,2}|\d{4,})$|\.\d{3},\d/;
const HAS_DECIMAL_POINT = /^0?\.\d|\.(?:\d{1,2}|\d{4,})$|,\d{3}\.\d/;
const HAS_THOUSAND_POINTS = /\.\d{3}\.\d{3}/;
const HAS_THOUSAND_COMMAS = /,\d{3},\d{3}/;
/** "1.234M" has three decimals beside any figure. */
const IS_SCALED = /\d\s?(?:[kKMB]|bn)\s*$/;
/** Four digits may be a year. */
const HUNDREDS = /^(?:[1-9]\d\d|\d{5,}|[\d,]+,\d{3})$/;

/**
 * Alone, "1.234" is a fraction and "1,234" is none. Beside "987" or "12,5" it is the other way round. Such figures are
 * returned as they would be typed alone. `beside` are the texts of the table that the block continues.
 */
export function inNotationOfCells(block: GridData, beside: GridData = []): GridData {
  const figures = digitsIn(block);
  const has = (pattern: RegExp, among = figures) => among.some((digits) => pattern.test(digits));
  if (has(HAS_DECIMAL_POINT) || has(HAS_THOUSAND_COMMAS)) return block;
  const hasDecimalComma = has(HAS_DECIMAL_COMMA);
  const isBesideWholes = !has(COMMA_BEFORE_THREE) && (has(/^\d{1,3}$/) || has(HUNDREDS, digitsIn(beside)));
  const hasThousandPoints = hasDecimalComma || has(HAS_THOUSAND_POINTS);
  const alone = (digits: string, _: number, text: string) => {
    const isThousand = hasThousandPoints || (isBesideWholes && !IS_SCALED.test(text));
    if (isThousand && POINT_BEFORE_THREE.test(digits)) return digits.replace(".", ",");
    return hasDecimalComma && COMMA_BEFORE_THREE.test(digits) ? digits.replace(",", ".") : digits;
  };
  return block.map((row) => row.map((text) => (isFigure(text) ? text.replace(DIGITS, alone) : text)));
}

const digitsIn = (block: GridData): string[] =>
  block.flat().flatMap((text) => (isFigure(text) ? (DIGITS.exec(text)?.[0] ?? []) : []));

const UNIT = /(?<=\d\s*)(?:(k|tsd|thousand)|(m|mn|mio|millions?)|(bn?|mrd|md|billions?))(?![\p{L}\d])/iu;
const UNIT_POWERS = [3, 6, 9];
const CURRENCY = /\p{Sc}|\b[A-Z]{3}\b/u;

/**
 * "€1.2 billion" beside "€850 million" becomes "€1200 million", or it would be the smaller figure. Figures get the unit
 * of most others in their currency.
 */
export function inOneUnit(block: GridData): GridData {
  const currencies = new Set(block.flat().flatMap((text) => unitOf(text)?.currency ?? []));
  return [...currencies].reduce(inUsualUnit, block);
}

function inUsualUnit(block: GridData, currency: string): GridData {
  const ownUnit = (text: string) => {
    const unit = unitOf(text);
    return unit?.currency === currency ? unit : undefined;
  };
  const units = block.flat().flatMap((text) => ownUnit(text) ?? []);
  const count = (power: number) => units.filter((unit) => unit.power === power).length;
  const usual = maxBy(
    units.toSorted((a, b) => a.power - b.power),
    ({ power }) => count(power),
  )!;
  const inUsual = (text: string) => {
    const unit = ownUnit(text);
    if (!unit || unit.power === usual.power) return text;
    const times = (digits: string) =>
      String(Number(((typedNumber(digits) ?? 0) * 10 ** (unit.power - usual.power)).toPrecision(12)));
    return text.replace(UNIT, usual.name).replace(DIGITS, times);
  };
  return block.map((row) => row.map(inUsual));
}

function unitOf(text: string): { name: string; power: number; currency: string } | undefined {
  const [name = "", ...kinds] = (isFigure(text) && UNIT.exec(text)) || [];
  const [currency] = CURRENCY.exec(text) ?? [""];
  // Without a currency, "120 m" may be metres, and "12k" people.
  const isAmount = name.length > (currency ? 0 : 1);
  return isAmount ? { name, power: UNIT_POWERS[kinds.findIndex(Boolean)], currency } : undefined;
}
