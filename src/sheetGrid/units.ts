// Units are written in many ways: "€1.2M", "1.2 Mio. €" and the subtitle "Revenue, EUR m" name the same one.

import { typedNumber } from "./typedCells";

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
const POWERS: readonly [RegExp, number][] = [
  [/^(?:k|t|tsd|thousands?)$/i, 3],
  [/^(?:m|mn|mio|millions?)$/i, 6],
  [/^(?:bn?|mrd|md|billions?)$/i, 9],
];

/** 6 for "m" and "Mio"; undefined for words that name no magnitude. A small "t" is a tonne. */
export function powerOf(word: string): number | undefined {
  return word === "t" ? undefined : POWERS.find(([pattern]) => pattern.test(word))?.[1];
}

/** The unit of a figure, or the one that a caption names. */
export function unitIn(text: string): Unit {
  const words = text.match(/[TkKMm](?=EUR\b)|(?:US)?\p{Sc}|[%‰]|\p{L}+/gu) ?? [];
  const spelled = words.map((word) => SPELLINGS.find(([pattern]) => pattern.test(word))?.[1] ?? word);
  const known = spelled.findIndex((word) => /^(?:\p{Sc}|[%‰])$/u.test(word));
  // "ARR, CHF m" isn't in ARR.
  const at = known < 0 ? spelled.findLastIndex((word) => /^[A-Z]{3}$/.test(word)) : known;
  if (spelled[at] === "%") return { sign: "%", power: -2 };
  // In "B2B revenue, EUR m", only the last word is a magnitude.
  const nearest = [...spelled.slice(at + 1), ...spelled.slice(0, Math.max(0, at)).reverse()];
  const others = spelled.filter((word) => powerOf(word) === undefined);
  return { sign: spelled[at] ?? others.at(-1) ?? "", power: nearest.map(powerOf).find(Boolean) ?? 0 };
}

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
