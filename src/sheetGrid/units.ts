// Units are written in many ways: "€1.2M", "1.2 Mio. €" and the subtitle "Revenue, EUR m" name the same one.

import type { NumberFormat } from "../kernel/model/chartModel";
import { powerOf } from "./magnitudes";
import { parseSheetCell, typedNumber } from "./typedCells";

export interface Unit {
  /** A currency or "%", else the last word, such as "GWh". */
  sign: string;
  /** 6 for millions, -2 for percent. */
  power: number;
}

const SPELLINGS: readonly [RegExp, string][] = [
  [/^(?:EUR|euros?)$/i, "€"],
  [/^(?:USD|US\$)$/, "$"],
  [/^GBP$/, "£"],
  [/^JPY$/, "¥"],
  [/^(?:SEK|NOK|DKK)$/, "kr"],
  [/^PLN$/, "zł"],
  [/^percent$/i, "%"],
];

/** The unit of a figure, or the one that a caption names. */
export function unitIn(text: string): Unit {
  const spelled = wordsIn(text);
  const known = spelled.findIndex((word) => /^(?:\p{Sc}|[%‰])$/u.test(word));
  // "ARR, CHF m" isn't in ARR.
  const at = known < 0 ? spelled.findLastIndex((word) => /^[A-Z]{3}$/.test(word)) : known;
  if (spelled[at] === "%") return { sign: "%", power: -2 };
  // In "B2B revenue, EUR m", only the last word is a magnitude.
  const nearest = [...spelled.slice(at + 1), ...spelled.slice(0, Math.max(0, at)).reverse()];
  const others = spelled.filter((word) => powerOf(word) === undefined);
  return { sign: spelled[at] ?? others.at(-1) ?? "", power: nearest.map(powerOf).find(Boolean) ?? 0 };
}

/** What a figure counts, without its magnitude and remarks behind the currency: "€" for "1.2 Mio. € p.a.". */
export function measureOf(figure: string): string {
  const words = wordsIn(figure);
  const currency = words.findIndex((word) => /^\p{Sc}$/u.test(word));
  const counted = currency < 0 ? words : words.slice(0, currency + 1);
  return counted.filter((word) => powerOf(word) === undefined).join(" ");
}

/** "TEUR" is two words, "m²" and "B2B" are one. Currencies are spelled alike. */
function wordsIn(text: string): string[] {
  const words = text.match(/[TkKMm](?=EUR\b)|(?:US)?\p{Sc}|[%‰]|\p{L}[\p{L}\d²³]*/gu);
  return (words ?? []).map((word) => SPELLINGS.find(([pattern]) => pattern.test(word))?.[1] ?? word);
}

/** The unit that a format prints. */
export const unitOfFormat = ({ prefix = "", suffix = "" }: NumberFormat): Unit =>
  unitIn(`${prefix} ${suffix}`);

/** The power of ten in which a cell holds a typed figure: 6 for "€1.2m", but 0 for "€1.2M" and "12%". */
export function storedPower(text: string): number {
  const { format = {} } = parseSheetCell(text);
  return unitOfFormat(format).power - (format.magnitude ?? 0);
}

/** 1,200,000 for "€1.2m". */
export const inFull = (text: string): number => (typedNumber(text) ?? 0) * 10 ** storedPower(text);

export const isSameUnit = (a: Unit, b: Unit): boolean => a.sign === b.sign && a.power === b.power;

/** A number, or a text such as "€1.2M", taken apart; undefined where it has no number, or several. */
export function figureWithUnit(cell: unknown): { count: number; unit: string } | undefined {
  if (typeof cell === "number") return { count: cell, unit: "" };
  if (typeof cell !== "string" || /\d\D*[^\d.,'’\s]\D*\d/.test(cell)) return undefined;
  const count = typedNumber(cell.replace(/[^\d.,'’()+−–-]/gu, ""));
  const unit = cell.replace(/[\d.,'’()+−–-]/gu, "").trim();
  return count === undefined ? undefined : { count, unit };
}

/** A figure in another magnitude, without the noise of floating point. */
export const times = (count: number, factor: number): number => Number((count * factor).toPrecision(12));
