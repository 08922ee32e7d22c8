import type { ChartStyleRules } from "../deck/style/chartRules";
import { numberFormatFromPattern } from "../kernel/migrations/patternFormat";
import type { NumberFormat } from "../kernel/model/chartModel";
import { formatNumber, roundFigure, smallFigureDecimals, typedDecimals } from "../kernel/model/numberFormat";

/** A number pattern such as "#,##0.0", with a note for the sender of the input. */
export interface NumberPattern {
  pattern: string;
  note?: string;
}

/** The digits that all values of a chart need, or its ticks, unless its style has a format of its own. */
export function numberPatternFor(
  values: readonly number[],
  unit: string | undefined,
  style: ChartStyleRules["numberFormat"],
  use: "figures" | "ticks" = "figures",
): NumberPattern {
  const chosen = chooseNumberPattern(values, unit, use);
  if (!style) return chosen;
  const { decimals, thousands } = style;
  const styled = decimals ? `#,##0.${"0".repeat(decimals)}` : "#,##";
  const digits = decimals === undefined ? withoutPercent(chosen.pattern) : styled;
  const ungrouped = digits.replace(/^#,##0?/, "0");
  return { ...chosen, pattern: (thousands ? digits : ungrouped) + percentSuffix(unit) };
}

/** The smallest value decides: it must not look like another one, or like nothing. */
function chooseNumberPattern(
  values: readonly number[],
  unit: string | undefined,
  use: "figures" | "ticks",
): NumberPattern {
  const suffix = percentSuffix(unit);
  const nonZero = values.filter((value) => value !== 0);
  const smallest = nonZero.reduce(
    (least, value) => Math.min(least, Math.abs(value)),
    Number.POSITIVE_INFINITY,
  );
  let decimals: number = decimalsFor(nonZero, smallest);
  const largest = Math.max(0, ...nonZero.map(Math.abs));
  const distinct = new Set([0, ...nonZero]);
  const printed = (count: number) => new Set([...distinct].map((value) => roundFigure(value, count))).size;
  // Of 14.21, 13.55 and 13.74, nothing would be left but "14": there, up to four digits tell the figures apart.
  const isLost = use === "figures" && smallest >= 10 && 2 * (printed(0) - 1) <= distinct.size - 1;
  const most = isLost ? 3 - Math.floor(Math.log10(largest)) : smallFigureDecimals(nonZero);
  for (let tried = decimals; tried <= most; tried++) {
    if (printed(tried) < distinct.size) continue;
    decimals = tried;
    break;
  }
  // Short figures print as they were given, as the words beside the chart have them.
  const given = Math.max(0, ...nonZero.map(typedDecimals));
  const isShort = (value: number) => Math.abs(value) * 10 ** typedDecimals(value) < 1000;
  if (use === "figures" && given <= 2 && nonZero.every(isShort)) decimals = Math.max(decimals, given);
  const pattern = (decimals > 0 ? `#,##0.${"0".repeat(decimals)}` : "#,##") + suffix;
  const vanishing =
    decimals > 0 ? nonZero.find((value) => Math.round(Math.abs(value) * 10 ** decimals) === 0) : undefined;
  if (vanishing === undefined) return { pattern };
  return {
    pattern,
    note: `A value of ${vanishing} displays as 0 with this chart's number format (${pattern}) — rescale the unit so it stays visible.`,
  };
}

export function patternFormat(pattern: string, scale?: number): NumberFormat {
  return numberFormatFromPattern({ pattern, scale }) ?? {};
}

/** For the figures of a chart. What is typed into its cells later shows there, unless the style rounds. */
export function valueFormat(pattern: string, style: ChartStyleRules["numberFormat"]): NumberFormat {
  const format = patternFormat(pattern);
  return style?.decimals === undefined ? { ...format, followsCells: true } : format;
}

/** Prints a number by a pattern. Unlike labels, sentences show zeros. */
export function patternText(value: number, pattern: string, scale?: number): string {
  return formatNumber(value, patternFormat(pattern, scale), { forceZero: true });
}

export function withoutPercent(pattern: string): string {
  return pattern.replace(/%$/, "");
}

function decimalsFor(values: readonly number[], smallest: number): 0 | 1 | 2 {
  if (smallest >= 10) return 0;
  if (smallest >= 1) return values.some((value) => !Number.isInteger(value)) ? 1 : 0;
  const needsTwo = (value: number) =>
    Math.abs((Math.round(value * 100) / 100) * 10 - Math.round(value * 10)) > 1e-9;
  return values.some(needsTwo) ? 2 : 1;
}

function percentSuffix(unit: string | undefined): string {
  return unit === "%" ? "%" : "";
}
