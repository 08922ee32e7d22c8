// How people type the figures of a chart, and what they set beside them.
import type { Random } from "../../gallery/sweep/random";
import type { NumberFormat } from "../../src/kernel/model/chartModel";
import {
  AMOUNTS,
  CHF_MILLIONS,
  COUNT,
  GIGAWATT_HOURS,
  grouped,
  MEASURES,
  METRES,
  MILLIONS,
  PERCENT,
  type Range,
  rounded,
  type Unit,
  withSign,
} from "./figures";

export interface Notation {
  kind: string;
  unit: Unit;
  range: Range;
  typed(figure: number): string;
  /** Of the labels. */
  format?: NumberFormat;
  subtitle?: string;
}

export const WHOLE: Range = { decimals: 0, from: 11, to: 45 };
export const EXACT: Range = { decimals: 1, from: 11, to: 45 };
export const SMALL: Range = { decimals: 1, from: 1.1, to: 5.5 };
export const LARGE: Range = { decimals: 0, from: 120, to: 480 };
export const THOUSANDS: Range = { decimals: 0, from: 1200, to: 4800 };
export const FINE: Range = { decimals: 3, from: 1.1, to: 5.5 };
export const TINY: Range = { decimals: 3, from: 0.011, to: 0.095 };
export const HUGE: Range = { decimals: 0, from: 1.2e6, to: 4.8e6 };
const INDEX: Range = { decimals: 1, from: 95, to: 140 };

const german = (figure: number) => figure.toLocaleString("de-DE", { minimumFractionDigits: 1 });
const decimal = (figure: number) => figure.toFixed(1);
const inFull = (factor: number) => (figure: number) => `${rounded(figure * factor)}`;

type More = Pick<Notation, "format" | "subtitle">;
const notation = (
  kind: string,
  unit: Unit,
  range: Range,
  typed: Notation["typed"],
  more: More = {},
): Notation => {
  return { kind, unit, range, typed, ...more };
};

const inMillions = { format: { magnitude: 6, decimals: 1, prefix: "€", suffix: "M" } };
const inBillions = { format: { magnitude: 9, decimals: 1, prefix: "$", suffix: "bn" } };
const BILLIONS: Unit = { name: "USD bn", sign: "$", factor: 1e9, texts: ["$#bn"] };
const KILO: Unit = { name: "", sign: "", factor: 1e3, texts: ["#k"] };

const COMMON: readonly Notation[] = [
  notation("plain figures", COUNT, LARGE, String),
  notation("thousands", COUNT, THOUSANDS, grouped),
  notation("percentages", PERCENT, WHOLE, (figure) => `${figure}%`),
  notation("percentages", PERCENT, SMALL, (figure) => `${decimal(figure)}%`),
  notation("€1.2M", MILLIONS, SMALL, (figure) => `€${decimal(figure)}M`),
  notation("German figures", COUNT, EXACT, german),
  notation("German figures", PERCENT, EXACT, (figure) => `${german(figure)} %`),
  notation("labels in millions", MILLIONS, SMALL, inFull(1e6), inMillions),
  notation("labels in percent", PERCENT, WHOLE, inFull(0.01), { format: { magnitude: -2, suffix: "%" } }),
  notation("subtitle EUR m", MILLIONS, EXACT, decimal, { subtitle: "EUR m" }),
];

const RARE: readonly Notation[] = [
  notation("three decimals", PERCENT, FINE, (figure) => `${figure.toFixed(3)}%`),
  notation("small fractions", COUNT, TINY, String),
  notation("index values", COUNT, INDEX, decimal),
  notation("metres", METRES, LARGE, (figure) => `${figure} m`),
  notation("millions in full", COUNT, HUGE, grouped),
  notation("labels in billions", BILLIONS, SMALL, inFull(1e9), inBillions),
  notation("labels in thousands", KILO, LARGE, inFull(1e3), { format: { magnitude: 3, suffix: "k" } }),
  notation("subtitle CHF m", CHF_MILLIONS, EXACT, decimal, { subtitle: "Revenue, CHF m" }),
  notation("subtitle GWh", GIGAWATT_HOURS, LARGE, String, { subtitle: "Output in GWh" }),
];

export function inventedNotation(random: Random): Notation {
  const unit = random.pick([...AMOUNTS, ...MEASURES]);
  const kind = AMOUNTS.includes(unit) ? "amounts" : "measures";
  const range = random.pick([WHOLE, SMALL, LARGE]);
  const withUnits = notation(kind, unit, range, (figure) => withSign(figure, unit));
  return random.pick([random.pick(COMMON), random.pick(RARE), withUnits]);
}
