import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type ChartSpec,
  cellNumber,
  type Figures,
  type FiguresByAxis,
  type NumberFormat,
  type Table,
} from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import {
  areInSameUnit,
  isPercentFormat,
  isTooCoarse,
  lastDigitOf,
  smallFigureDecimals,
} from "../../kernel/model/numberFormat";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { unitOfFormat } from "../units";
import type { PowerByAxis } from "./figures";
import { followingFormats } from "./followingSettings";

/**
 * Changes the spec in place. Labels that scale their figures, or name a unit, go on showing "1.2M" and "12%" for them in
 * another notation. Figures that a format would print falsely print as they were typed, unless it was chosen for such;
 * and if it would round them too coarsely, it gets more decimals.
 */
export function followFormats(
  spec: ChartSpec,
  chosenFor: FiguresByAxis,
  figures: FiguresByAxis,
  powers: PowerByAxis,
  table: Table,
): void {
  for (const { axis, value: format, set } of followingFormats(spec)) {
    const [before, now] = [chosenFor[axis], figures[axis]];
    if (format === "sheet" || !before || !now) continue;
    const power = powers[axis] ?? 0;
    const magnitude = magnitudeFor(format, power, now.largest);
    const next = { ...format };
    setOrRemove(next, "magnitude", magnitude || undefined);
    const misfit = misfitOf(next, now);
    if (misfit && misfit !== misfitOf(format, before)) {
      set("sheet");
      continue;
    }
    const isCoarse =
      now.largest > 0 && !isTooCoarse(format, before.largest) && isTooCoarse(next, now.largest);
    // Over whole numbers, a format that names only a unit says nothing about decimals.
    const isOfWhole = format.decimals === undefined && !format.magnitude && !before.hasFractions;
    // 119.8 in full has no decimals, and 4,745 in thousands has some.
    const isRescaled =
      isOtherAmount(power) && !magnitude && !format.magnitude && format.decimals !== undefined;
    if (isRescaled || (isCoarse && magnitude)) {
      const values = tableOnAxis(table, spec, axis === "y2" ? "y2" : "y")
        .values.flat()
        .map(cellNumber);
      const needed = smallFigureDecimals(values.map((value) => value / 10 ** magnitude));
      next.decimals = (power > 0 ? Math.min : Math.max)(format.decimals ?? 0, needed);
    } else if (isCoarse || (isOfWhole && now.hasFractions)) next.followsCells = true;
    set(next);
  }
}

/** What the figures are divided by when they come in another notation. */
function magnitudeFor(format: NumberFormat, power: number, largest: number): number {
  const { magnitude = 0, suffix = "" } = format;
  const scaled = magnitude + power;
  // From 5% to 500%, figures aren't in another notation.
  const mayBePercent = scaled === 0 || (scaled === -2 && largest <= LARGEST_SHARE);
  const isPercent = magnitude < 0 || suffix.trim() === "%";
  const isScaled = magnitude > 0 || unitOfFormat(format).power > 0;
  return (isPercent ? mayBePercent : isScaled && isOtherAmount(power)) ? scaled : magnitude;
}

/** Amounts come in thousands or millions. From cents to euros, "120.4k" becomes "1.2k". */
const isOtherAmount = (power: number) => Math.abs(power) > 2;

/** Larger figures that weren't typed as percentages aren't meant as shares of 1. */
const LARGEST_SHARE = 2;

/** In which way the format would print figures falsely; empty for one that suits them. */
function misfitOf(format: NumberFormat, { largest, unit }: Figures): string {
  const { prefix = "", suffix = "", magnitude = 0 } = unit;
  if (hasUnit(unit) && !saysSame(format, unit)) return `other unit ${prefix} ${suffix} ${magnitude}`;
  if (isPercentFormat(format)) return !isPercentFormat(unit) && largest > LARGEST_SHARE ? "no shares" : "";
  // Zeros suit each format.
  return (format.magnitude ?? 0) > 0 && largest > 0 && largest < lastDigitOf(format) ? "too small" : "";
}

/** "€1.2m" says the same as "€1,200,000". */
function saysSame(a: NumberFormat, b: NumberFormat): boolean {
  const currency = currencyOf(a);
  return areInSameUnit(a, b) || (currency !== "" && currency === currencyOf(b));
}

/** The currency in which the format prints full amounts; none if the figures themselves are in thousands or millions. */
function currencyOf(format: NumberFormat): string {
  const { sign, power } = unitOfFormat(format);
  return power === (format.magnitude ?? 0) ? sign : "";
}
