import { maxBy } from "../../base/lists";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { powerOf } from "../units";

const DIGITS = /(?:(?<!\p{L})[.,])?\d(?:[\d.,'’\s]*\d)?/u;
const POINT_BEFORE_THREE = /^[1-9]\d{0,2}\.\d{3}$/;
const COMMA_BEFORE_THREE = /^[1-9]\d{0,2},\d{3}$/;
const HAS_DECIMAL_COMMA = /^0,\d|^[\d.]*,(?:\d{1,2}|\d{4,})$|\.\d{3},\d/;
const HAS_DECIMAL_POINT = /^0?\.\d|\.(?:\d{1,2}|\d{4,})$|,\d{3}\.\d/;
const HAS_THOUSAND_POINTS = /\.\d{3}\.\d{3}/;
const HAS_THOUSAND_COMMAS = /,\d{3},\d{3}/;
/** "1.234M" has three decimals beside any figure. */
const IS_SCALED = /\d\s?(?:[kKMB]|bn)\s*$/;

/** So many rows tell how all are written. */
const SAMPLE_ROWS = 100;

/**
 * Alone, "1.234" is a fraction and "1,234" is none. In other notations it is the other way round: such figures are
 * returned as they would be typed alone. Where the block itself doesn't tell, the reading that changes the present
 * figures less is meant, and without such figures, "1.234" beside "987" is a thousand.
 */
export function inNotationOfCells(
  block: GridData,
  changeBy: (reading: GridData) => number = () => 0,
): GridData {
  const figures = digitsIn(block);
  const has = (pattern: RegExp) => figures.some((digits) => pattern.test(digits));
  if (has(HAS_DECIMAL_POINT) || has(HAS_THOUSAND_COMMAS)) return block;
  const otherwise = (rows: GridData) =>
    rows.map((row) => row.map((text) => (isFigure(text) ? text.replace(DIGITS, inOtherNotation) : text)));
  if (has(HAS_DECIMAL_COMMA) || has(HAS_THOUSAND_POINTS)) return otherwise(block);
  const isScaled = block.flat().some((text) => IS_SCALED.test(text) && isFigure(text));
  if (!has(POINT_BEFORE_THREE) || has(COMMA_BEFORE_THREE) || isScaled) return block;
  const sample = block.slice(0, SAMPLE_ROWS);
  const [change, otherChange] = [changeBy(sample), changeBy(otherwise(sample))];
  const isOther = change === otherChange ? has(/^\d{1,3}$/) : change > otherChange;
  return isOther ? otherwise(block) : block;
}

/** Swaps the meaning of "1.234" and "1,234". */
const inOtherNotation = (digits: string) =>
  digits.replace(/^([1-9]\d{0,2})([.,])(?=\d{3}$)/, (_, first, mark) => first + (mark === "." ? "," : "."));

const digitsIn = (block: GridData): string[] =>
  block.flat().flatMap((text) => (isFigure(text) ? (DIGITS.exec(text)?.[0] ?? []) : []));

const WORD = /(?<=\d)\s*(\p{L}+)(?![\p{L}\d])\.?/u;
const CURRENCY = /\p{Sc}|\b[A-Z]{3}\b/u;
const HAS_THOUSANDS = /\d[.,'’\s]\d{3}(?!\d)/;

/**
 * "€1.2 billion" beside "€850 million" becomes "€1,200 million", or it would be the smaller figure. Figures get the unit
 * of most others in their currency, and none beside "€850,000".
 */
export function inOneUnit(block: GridData): GridData {
  const units = block.flat().flatMap((text) => unitOf(text) ?? []);
  if (new Set(units.map(({ power }) => power)).size < 2) return block;
  return [...new Set(units.map(({ currency }) => currency))].reduce(inUsualUnit, block);
}

function inUsualUnit(block: GridData, currency: string): GridData {
  const ownUnit = (text: string) => {
    const unit = unitOf(text);
    return unit?.currency === currency ? unit : undefined;
  };
  const units = block.flat().flatMap((text) => ownUnit(text) ?? []);
  const count = (power: number) => units.filter((unit) => unit.power === power).length;
  const byPower = units.toSorted((a, b) => a.power - b.power);
  const usual = byPower[0].power === 0 ? byPower[0] : maxBy(byPower, ({ power }) => count(power))!;
  const inUsual = (text: string) => {
    const unit = ownUnit(text);
    if (!unit || unit.power === usual.power) return text;
    const times = (digits: string) =>
      ((typedNumber(digits) ?? 0) * 10 ** (unit.power - usual.power)).toLocaleString("en-US", {
        maximumSignificantDigits: 12,
      });
    return text.replace(WORD, usual.name).replace(DIGITS, times);
  };
  return block.map((row) => row.map(inUsual));
}

/** The word for thousands, millions or billions in an amount, and its power of ten. Those in full have none. */
export function unitOf(text: string): { name: string; power: number; currency: string } | undefined {
  if (!isFigure(text)) return undefined;
  const [currency] = CURRENCY.exec(text) ?? [""];
  const [name, word] = WORD.exec(text) ?? ["", ""];
  const power = powerOf(word);
  if (power === undefined) return HAS_THOUSANDS.test(text) ? { name: "", power: 0, currency } : undefined;
  // Without a currency, "120 m" may be metres, and "12k" people.
  return currency || word.length > 1 ? { name, power, currency } : undefined;
}
