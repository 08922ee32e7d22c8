import { groupBy, sumOf } from "../../base/lists";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { ENGLISH_MAGNITUDE, OTHER_MAGNITUDE } from "../magnitudes";
import { inFull, measureOf, unitIn } from "../units";
import { isAmount } from "./inOneUnit";
import { transpose } from "./sheetData";

const DIGITS = /(?:(?<!\p{L})[.,])?\d(?:[\d.,'’\s]*\d)?/u;
const POINT_BEFORE_THREE = /^[1-9]\d{0,2}\.\d{3}$/;
const COMMA_BEFORE_THREE = /^[1-9]\d{0,2},\d{3}$/;
const HAS_DECIMAL_COMMA = /^0,\d|^[\d.]*,(?:\d{1,2}|\d{4,})$|\.\d{3},\d/;
const HAS_DECIMAL_POINT = /^(?:0?|\d{4,})\.\d|\.(?:\d{1,2}|\d{4,})$|,\d{3}\.\d/;
const HAS_THOUSAND_POINTS = /\.\d{3}\.\d{3}/;
const HAS_THOUSAND_COMMAS = /,\d{3},\d{3}/;
/** "1.234M" has three decimals beside any figure, and "€1,234bn" has none. */
export const IS_ENGLISH = new RegExp(`\\d\\s?${ENGLISH_MAGNITUDE}(?:\\s\\S+)?$`, "i");

const MONEY = "(?:\\p{Sc}|EUR|USD)";
/** Whoever writes "TEUR" or "Mio. €" has points between thousands. */
const IS_CONTINENTAL = new RegExp(
  `(?<!\\p{L})(?:${OTHER_MAGNITUDE}\\.?\\s?${MONEY}|${MONEY}\\s?${OTHER_MAGNITUDE})(?!\\p{L})`,
  "iu",
);

/** So many rows tell how all are written. */
const SAMPLE_ROWS = 100;

/**
 * Alone, "1.234" is a fraction and "1,234" is none. In other notations it is the other way round: such figures are
 * returned as they would be typed alone. Where the block itself doesn't tell, the reading that changes the present
 * figures less is meant. Without such figures, "1.234" is a thousand beside "987", and where the system writes it so, but
 * not among percentages such as "3.125%".
 */
export function inNotationOfCells(
  block: GridData,
  changeBy: (reading: GridData) => number = () => 0,
): GridData {
  const figures = digitsIn(block);
  const has = (pattern: RegExp) => figures.some((digits) => pattern.test(digits));
  if (has(HAS_DECIMAL_POINT) || has(HAS_THOUSAND_COMMAS)) return block;
  const otherwise = (rows: GridData) =>
    rows.map((row) => row.map((text) => (isFigure(text) ? inOtherNotation(text) : text)));
  if (has(HAS_DECIMAL_COMMA) || has(HAS_THOUSAND_POINTS)) return otherwise(block);
  if (block.flat().some((text) => IS_ENGLISH.test(text) && isAmount(text))) return block;
  const sample = block.slice(0, SAMPLE_ROWS);
  const [apart, otherApart] = [sample, otherwise(sample)].map(powersApart);
  if (apart !== otherApart) return apart < otherApart ? block : otherwise(block);
  if (!has(POINT_BEFORE_THREE) || has(COMMA_BEFORE_THREE)) return block;
  const [change, otherChange] = [changeBy(sample), changeBy(otherwise(sample))];
  const texts = sample.flat();
  const hasPercentages = texts.some((text) => text.includes("%"));
  const isOther =
    change === otherChange
      ? has(/^\d{1,3}$/) ||
        (systemHasPoints() && !hasPercentages) ||
        texts.some((text) => IS_CONTINENTAL.test(text))
      : change > otherChange || (change > 0.5 && mixesThousands(sample));
  return isOther ? otherwise(block) : block;
}

/**
 * How far amounts of one kind in several units lie apart: "1,234 Mrd. €" is near "987 Mio. €" only as a fraction. In one
 * unit, a revenue may well be a thousand times the tax.
 */
function powersApart(block: GridData): number {
  const amounts = block.flat().filter((text) => unitIn(text).power > 0 && isAmount(text));
  const kinds = [...groupBy(amounts, measureOf).values()];
  const inSeveral = kinds.filter((kind) => new Set(kind.map((text) => unitIn(text).power)).size > 1);
  const sizes = inSeveral.map((kind) => kind.map((text) => Math.abs(inFull(text))).filter(Boolean));
  return sumOf(sizes.map((each) => Math.round(Math.log10(Math.max(...each) / Math.min(...each)))));
}

/** A lone series has one unit: beside "200", its "45.500" is no fraction, unless it hardly changes the present figures. */
function mixesThousands(block: GridData): boolean {
  return [block, transpose(block)].some((lines) => {
    const figures = lines.map((line) => digitsIn([line]));
    const series = figures.filter((line) => line.some((digits) => POINT_BEFORE_THREE.test(digits)));
    return series.length === 1 && series[0].some((digits) => /^[1-9]\d{0,2}$/.test(digits));
  });
}

/** Where the system writes "10.000", so do its users and their spreadsheets. */
export const systemHasPoints = () => (10_000).toLocaleString().includes(".");

/** Swaps the meaning of "1.234" and "1,234". */
export const inOtherNotation = (text: string): string =>
  text.replace(DIGITS, (digits) =>
    digits.replace(/^([1-9]\d{0,2})([.,])(?=\d{3}$)/, (_, first, mark) => first + (mark === "." ? "," : ".")),
  );

const digitsIn = (block: GridData): string[] =>
  block.flat().flatMap((text) => (isFigure(text) ? (DIGITS.exec(text)?.[0] ?? []) : []));
