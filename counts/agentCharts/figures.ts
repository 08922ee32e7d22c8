// Figures with their units, as people and agents write them and as a reader finds them in a chart.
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

/** `null` is a gap. */
export type Figure = number | "total" | null;

export const sizesOf = (figures: readonly Figure[]) =>
  figures.flatMap((figure) => Math.abs(Number(figure)) || []);
export const rounded = (value: number) => Number(value.toPrecision(10));
export const decimalsOf = (figure: number | string) => String(figure).match(/\.(\d+)/)?.[1].length ?? 0;

/** As large and as exact as others. No two are alike and none is one of those: no figure is in a chart by accident. */
export function figuresLike(random: Random, others: readonly Figure[], count = 1): number[] {
  const sizes = sizesOf(others);
  const decimals = Math.max(...sizes.map(decimalsOf));
  const figures = new Set<number>();
  while (figures.size < count) {
    const size = random.between(Math.min(...sizes) * 0.7, Math.max(...sizes) * 1.4);
    const figure = Number(size.toFixed(decimals));
    if (!sizes.includes(figure)) figures.add(figure);
  }
  return [...figures];
}

/** "12%", "-€1.2M" or "CHF 1,200m". */
export function written(figure: number, text: string): string {
  const digits = Math.abs(figure).toLocaleString("en-US", { maximumFractionDigits: 6 });
  return (figure < 0 ? "-" : "") + text.replace("#", digits);
}

const MAGNITUDES = [/^(k|thousands)$/i, /^(m|millions?)$/i, /^(bn?|billions?)$/i];
const magnitudeOf = (word: string) => 1000 ** (MAGNITUDES.findIndex((names) => names.test(word)) + 1);

/** What words such as "€ M" say of a figure that is expected in this unit. */
function saidOf({ name, sign }: Unit, text: string) {
  const words = text.match(/\p{Sc}|%|\p{L}+/gu) ?? [];
  const names = [sign, ...name.split(" ").filter((word) => magnitudeOf(word) === 1)];
  const others = words.filter((word) => !names.includes(word));
  const factor = Math.max(1, ...others.map(magnitudeOf));
  return {
    factor,
    isNamed: others.length < words.length,
    isOther: others.some((word) => magnitudeOf(word) === 1),
  };
}

/**
 * What a printed figure amounts to for a reader who expects this unit, and what one more in its last digit would add.
 * Captions such as "EUR m" say what the figure itself doesn't. Returns nothing for a figure in another unit.
 */
export function readAs(unit: Unit, text: string, captions: readonly string[] = []) {
  const printed = printedNumber(text);
  if (!printed) return [];
  const own = saidOf(unit, printed.words);
  const caption = captions.map((each) => saidOf(unit, each)).find((said) => said.isNamed || said.factor > 1);
  const isUnit = own.isNamed || (!own.isOther && caption?.isNamed);
  if (unit.sign ? !isUnit : printed.words.includes("%")) return [];
  const around = own.factor > 1 ? own.factor : (caption?.factor ?? 1);
  // "€3.4" under "EUR m" is in millions, but "€3,400,000" isn't.
  const factors = own.isNamed && own.factor === 1 ? [1, around] : [around];
  const step = 10 ** -printed.decimals;
  return factors.map((factor) => ({ amount: printed.value * factor, step: step * factor }));
}

/** `lost` is the part of a figure that may be rounded away. */
export function says(
  text: string,
  figure: number,
  unit: Unit,
  captions: readonly string[] = [],
  lost = 0,
): boolean {
  const meant = figure * unit.factor;
  return readAs(unit, text, captions).some(({ amount, step }) => {
    const off = Math.abs(amount - meant);
    return off <= step * 0.501 && off <= Math.abs(meant) * (lost + 1e-9);
  });
}
