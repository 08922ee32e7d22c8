import {
  type AxisName,
  type ChartSpec,
  type Figures,
  type FormatValue,
  isAnchoredAnnotation,
  type NumberFormat,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { hasUnit, labelFormatRole } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, isTooCoarse, lastDigitOf } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { formattedField } from "../../kernel/values/annotationValues";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { unitOfFormat } from "../units";
import type { FigureChange, FollowingSetting } from "./followingSettings";

/** Labels have a format, and the chart has one for values and one for totals. */
const FIELDS = ["format", "value", "total"] as const;
type FormattedPart = Partial<Record<(typeof FIELDS)[number], FormatValue>>;

/** In charts of shares, labels in percent never change. */
export function followingFormats(spec: ChartSpec): FollowingSetting<FormatValue>[] {
  const { axes, formats, labels, series = {}, points = {} } = spec;
  const axisOf = (id: string): AxisName => (isSecondaryLineSeries(spec, id) ? "y2" : "y");
  // Beside a second axis, the values of lines are its figures.
  const ofLines = Object.keys(series).some((id) => axisOf(id) === "y2") ? "y2" : "y";
  const parts: [name: string, AxisName, FormattedPart | undefined][] = [
    ["formats", "y", formats],
    ["axes.y", "y", axes?.y?.labels],
    ["axes.y2", "y2", axes?.y2?.labels],
    ["segments", "y", labels?.segments],
    ["totals", "y", labels?.totals],
    ["points", ofLines, labels?.points],
  ];
  for (const [key, label] of Object.entries(labels?.items ?? {})) parts.push([`items.${key}`, "y", label]);
  for (const [id, { values }] of Object.entries(series)) parts.push([`series.${id}`, axisOf(id), values]);
  for (const [key, { label }] of Object.entries(points))
    parts.push([`points.${key}`, axisOf(pointKeySeriesId(key)), label]);
  for (const [i, each] of (spec.annotations ?? []).entries()) {
    const axis = isAnchoredAnnotation(each) ? axisOf(each.from.seriesId ?? "") : "y";
    const { format } = each.label ?? {};
    // Changes are smaller than the figures: without a unit, their decimals suit these no better. "sheet" may stand in for a
    // format with a unit, which comes back with its figures.
    const mayHaveUnit = format === "sheet" || (format && hasUnit(format));
    if (mayHaveUnit && formattedField(each) === "value") parts.push([`annotations.${i}`, axis, each.label]);
  }
  const showsShares = labelFormatRole(spec, "segments") === "share";
  return parts.flatMap(([name, axis, part]) =>
    FIELDS.flatMap((field) => {
      const value = part?.[field];
      if (!part || !value || (showsShares && field === "format" && isPercentFormat(value))) return [];
      const set = (next: FormatValue) => {
        part[field] = next;
      };
      return { name: `${name}.${field}`, axis, value, set, follow: followFormat };
    }),
  );
}

/** What the setting of a series or point is called after a change of the table. */
export function movedName(name: string, { series, point }: TableMoves): string {
  const [, list, key, rest] = name.match(/^(series|points)\.(.*)(\.format)$/) ?? [];
  if (!list) return name;
  return `${list}.${list === "series" ? series(key) : point(key)}${rest}`;
}

/**
 * Labels that scale their figures, or name a unit, go on showing "1.2M" and "12%" for them in another notation. Figures
 * that a format would print falsely, or hardly tell apart, print as they were typed, unless it was chosen for such.
 */
function followFormat(format: FormatValue, { before, now, power }: FigureChange): FormatValue {
  if (format === "sheet") return format;
  const magnitude = magnitudeFor(format, power, now.largest);
  const next = { ...format };
  setOrRemove(next, "magnitude", magnitude || undefined);
  const misfit = misfitOf(next, now);
  if (misfit && misfit !== misfitOf(format, before)) return "sheet";
  const isCoarse = !isTooCoarse(format, before.largest) && isTooCoarse(next, now.largest);
  // Over whole numbers, a format that names only a unit says nothing about decimals.
  const isOfWhole = format.decimals === undefined && !format.magnitude && !before.hasFractions;
  // 119.8 has no decimals in full, and 4,745 has some in thousands.
  const isRescaled = isOtherAmount(power) && !magnitude && !format.magnitude && format.decimals !== undefined;
  if (isRescaled || (isCoarse && magnitude)) {
    const [chosen, needed] = [format.decimals ?? 0, decimalsOfSmall(now.largest / 10 ** magnitude)];
    if (power > 0) next.decimals = Math.min(chosen, needed);
    else if (needed > chosen) Object.assign(next, { decimals: needed, trim: true });
  } else if (isCoarse || (isOfWhole && now.hasFractions)) next.followsCells = true;
  return next;
}

/** Below 10, three digits tell figures apart. */
const decimalsOfSmall = (largest: number) => (largest < 10 ? 2 - Math.floor(Math.log10(largest)) : 0);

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
  if (hasUnit(unit) && measureOf(format) !== measureOf(unit)) return measureOf(unit);
  if (isPercentFormat(format) && !isPercentFormat(unit) && largest > LARGEST_SHARE) return "no shares";
  return (format.magnitude ?? 0) > 0 && largest < lastDigitOf(format) ? "too small" : "";
}

/** What the figures themselves are in: "€" for "€1.2m" as for "€1,200,000". */
function measureOf(format: NumberFormat): string {
  const { sign, power } = unitOfFormat(format);
  return `${sign} ${power - (format.magnitude ?? 0)}`;
}
