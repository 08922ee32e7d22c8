// Figures with their units, as they are meant and as a reader finds them on a slide.
import type { Random } from "../../gallery/sweep/random";
import { printedNumber } from "../support/numbers";

/** One of 12 in millions of euros stands for 12,000,000 €. */
export interface Unit {
  /** As an agent names it. */
  name: string;
  /** A currency, "%" or a word such as "km". */
  sign: string;
  factor: number;
  /** How people and agents write such a figure, the usual way first. */
  texts: string[];
}

const unit = (name: string, sign: string, factor: number, texts: string): Unit => {
  return { name, sign, factor, texts: texts.split(", ") };
};

export const COUNT = unit("", "", 1, "#");
export const PERCENT = unit("%", "%", 1, "#%, # %");
export const MILLIONS = unit("EUR m", "€", 1e6, "€#M, €#m, EUR #m, €# million, # Mio. €, €#mn");
export const CHF_MILLIONS = unit("CHF m", "CHF", 1e6, "CHF #m, CHF #M, CHF # million, # Mio. CHF");
export const AMOUNTS: readonly Unit[] = [
  MILLIONS,
  unit("EUR k", "€", 1e3, "€#k, €#K, EUR #k, # T€"),
  unit("EUR bn", "€", 1e9, "€#bn, €#B, €# billion, # Mrd. €"),
  unit("USD m", "$", 1e6, "$#M, $#m, USD #m, $# million"),
  unit("GBP k", "£", 1e3, "£#k, £#K, GBP #k"),
  CHF_MILLIONS,
  unit("JPY bn", "¥", 1e9, "¥#bn, ¥#B, JPY #bn"),
  unit("SEK", "kr", 1, "# kr, SEK #"),
  unit("PLN", "zł", 1, "# zł, PLN #"),
];
export const GIGAWATT_HOURS = unit("GWh", "GWh", 1, "# GWh");
export const MEASURES: readonly Unit[] = [
  ...["km", "t", "hours", "FTE", "points", "bps"].map((name) => unit(name, name, 1, `# ${name}`)),
  GIGAWATT_HOURS,
  unit("x", "x", 1, "#x"),
  unit("k units", "units", 1e3, "#k units"),
];
/** Typed by hand: as the name of a unit, "m" may also be millions. */
export const METRES = unit("", "m", 1, "# m");

/** The units in which amounts of this currency, or counts, may be shown. */
export function magnitudesOf({ sign, name }: Unit): Unit[] {
  const [currency] = name.split(" ");
  const before = /\p{Sc}/u.test(sign) ? sign : currency && `${currency} `;
  const scales: [number, string, string][] = [
    [1, "", ""],
    [1e3, "thousands", "k"],
    [1e6, "millions", "m"],
    [1e9, "billions", "bn"],
  ];
  return scales.map(([factor, word, short]) =>
    unit(currency ? `${currency} ${short}`.trim() : word, sign, factor, `${before}#${short}`),
  );
}

/** `null` is a gap. */
export type Figure = number | "total" | null;

export interface Range {
  decimals: number;
  from: number;
  to: number;
}

/** No two alike and none of the known ones, so that no figure is there by accident. */
export function inventedFigures(random: Random, range: Range, count: number, known: readonly number[] = []) {
  const figures = new Set<number>();
  while (figures.size < count) {
    const figure = Number(random.between(range.from, range.to).toFixed(range.decimals));
    if (!known.includes(figure)) figures.add(figure);
  }
  return [...figures];
}

export const rounded = (value: number) => Number(value.toPrecision(10));
export const grouped = (value: number) => value.toLocaleString("en-US", { maximumFractionDigits: 6 });
export const decimalsOf = (figure: number | string) => String(figure).match(/\.(\d+)/)?.[1].length ?? 0;

/** "12%", "-€1.2M", "CHF 1,200m" or "1200". */
export function withSign(figure: number, { texts }: Unit, text = texts[0]): string {
  if (text === "#") return String(figure);
  const amount = text.replace("#", grouped(Math.abs(figure)));
  return figure < 0 ? `-${amount}` : amount;
}

const SIGNS = new Map<string, string>([
  ["percent", "%"],
  ...AMOUNTS.map(({ name, sign }) => [name.split(" ")[0], sign] as const),
  ...[PERCENT, METRES, ...AMOUNTS, ...MEASURES].map(({ sign }) => [sign, sign] as const),
]);
const MAGNITUDES: [number, string[]][] = [
  [1e3, ["k", "K", "T", "thousands"]],
  [1e6, ["m", "M", "mn", "Mio", "million", "millions"]],
  [1e9, ["bn", "B", "Mrd", "billion", "billions"]],
];

/** What words say of a unit. Alone, "m" may be metres or millions. */
function unitsIn(text: string): { sign: string; factor?: number }[] {
  const words: string[] = text.match(/\p{Sc}|%|\p{L}+/gu) ?? [];
  const signs = words.flatMap((word) => SIGNS.get(word) ?? []);
  const factor = MAGNITUDES.find(([, names]) => names.some((name) => words.includes(name)))?.[0];
  const sign = signs.find((each) => each !== "m");
  return sign || !signs[0] ? [{ sign: sign ?? "", factor }] : [{ sign: "m" }, { sign: "", factor }];
}

export interface ReadFigure {
  amount: number;
  /** What one more in the last printed digit would add. */
  step: number;
  sign: string;
}

/** The ways in which a reader may take a label, or an agent a cell, under these captions. */
export function readFigure(text: string, captions: readonly string[] = []): ReadFigure[] {
  const printed = printedNumber(text);
  if (!printed) return [];
  const step = 10 ** -printed.decimals;
  const read = (sign: string, factor = 1) => ({
    amount: rounded(printed.value * factor),
    step: step * factor,
    sign,
  });
  const said = captions.map(unitsIn).find(([{ sign, factor }]) => sign || factor) ?? [{ sign: "" }];
  return unitsIn(printed.words).flatMap((own) =>
    said.flatMap((other) => {
      const isWhole = own.factor || !other.factor || (own.sign && own.sign !== other.sign);
      if (isWhole) return [read(own.sign || other.sign, own.factor)];
      // "€3.4" under "EUR m" is in millions, but "€3,400,000" isn't.
      return own.sign ? [read(own.sign, other.factor), read(own.sign)] : [read(other.sign, other.factor)];
    }),
  );
}

/** The number of a label without its unit. */
export const numberIn = (text: string) => Math.abs(printedNumber(text)?.value ?? Number.NaN);

interface Tolerance {
  /** A figure without a sign may have any unit but percent. */
  isSignNeeded?: boolean;
  /** The part of a figure that may be rounded away. */
  lost?: number;
}

/** Whether one of the readings is this figure. */
export function shows(
  readings: readonly ReadFigure[],
  figure: number,
  unit: Unit,
  tolerance: Tolerance = {},
) {
  const { isSignNeeded = true, lost = 0 } = tolerance;
  const meant = figure * unit.factor;
  return readings.some(({ amount, step, sign }) => {
    const isUnclear = sign === "" || (unit.sign === "" && sign !== "%");
    const off = Math.abs(amount - meant);
    const isSameUnit = sign === unit.sign || (!isSignNeeded && isUnclear);
    return isSameUnit && off <= step * 0.501 && off <= Math.abs(meant) * (lost + 1e-9);
  });
}
