// The effect of one press of a number-format control. Each step returns a new format without unset fields.
import { clamp } from "../../base/clamp";
import { areInSameUnit, isPercentFormat } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import type { NumberFormat } from "../../kernel/model/styles";

/** The magnitudes that the scale menu offers, in its order. */
export const SCALE_STEPS: readonly number[] = [9, 6, 3, 2, 1, 0, -1, -2, -3];

/** The controls stop here, although a format may hold more. */
export const MAX_STEP_DECIMALS = 4;

/** "÷1,000", "None", "×100". */
export function scaleLabel(magnitude: number): string {
  if (magnitude === 0) return "None";
  return `${magnitude > 0 ? "÷" : "×"}${(10 ** Math.abs(magnitude)).toLocaleString("en-US")}`;
}

/** Of two equally close steps, the one listed first. */
export function nearestScaleStep({ magnitude = 0 }: NumberFormat): number {
  return SCALE_STEPS.reduce((nearest, step) =>
    Math.abs(step - magnitude) < Math.abs(nearest - magnitude) ? step : nearest,
  );
}

/** A field set to undefined is removed. */
export function patchFormat(format: NumberFormat, patch: NumberFormat): NumberFormat {
  return withoutUnset({ ...format, ...patch });
}

/**
 * The decimals that a step changes. A format that trims zeros may print fewer than it names, and an axis may print more,
 * from which it steps up.
 */
export function decimalsBefore({ decimals = 0, trim }: NumberFormat, step: number, shown = decimals): number {
  if (trim) return shown;
  return step > 0 ? Math.max(decimals, shown) : decimals;
}

/** Returns the same record when the count is already at its limit. `shown` is the count that is printed. */
export function stepDecimals(format: NumberFormat, step: number, shown?: number): NumberFormat {
  const before = decimalsBefore(format, step, shown);
  const decimals = clamp(before + step, 0, MAX_STEP_DECIMALS);
  return decimals === before ? format : withDecimals(format, decimals);
}

/**
 * What a control does to each of the selected numbers, which may differ in their formats. `shown` counts the printed
 * decimals, where there may be more or fewer than the format names.
 */
export type FormatChange = (format: NumberFormat, shown?: number) => NumberFormat;

/** Labels in the unit of the first stay alike, with as many decimals as it. Axes and annotations go by what they print. */
export function decimalsChange(first: NumberFormat, step: number, shownFirst?: number): FormatChange {
  const changed = stepDecimals(first, step, shownFirst);
  const { decimals = 0 } = changed;
  if (changed === first) return (format) => format;
  return (format, shown) =>
    shown === undefined && areInSameUnit(format, first)
      ? withDecimals(format, decimals)
      : stepDecimals(format, step, shown);
}

/** Percentages keep their sign when amounts get another unit, and amounts theirs. */
export function unitChange(first: NumberFormat, change: FormatChange): FormatChange {
  return (format) => (isPercentFormat(format) === isPercentFormat(first) ? change(format) : format);
}

/** Minus only, always, never, and round again. */
export function cycleSign(format: NumberFormat): NumberFormat {
  if (format.sign === "never") return patchFormat(format, { sign: undefined });
  return patchFormat(format, { sign: format.sign === "always" ? "never" : "always" });
}

export function toggleGrouping(format: NumberFormat): NumberFormat {
  return patchFormat(format, { grouping: format.grouping === false ? undefined : false });
}

function setMagnitude(format: NumberFormat, magnitude: number): NumberFormat {
  return patchFormat(format, { magnitude: magnitude || undefined });
}

/** How many decimals show this many significant digits of the value. */
function autoDecimals(value: number, significant = 2, max = MAX_STEP_DECIMALS): number {
  if (value === 0 || !Number.isFinite(value)) return 0;
  return clamp(significant - 1 - Math.floor(Math.log10(Math.abs(value))), 0, max);
}

/** Scales, and keeps the sample readable. Without a finite sample only the scale changes. */
export function setScaleAutoDecimals(format: NumberFormat, magnitude: number, sample?: number): NumberFormat {
  const scaled = setMagnitude(format, magnitude);
  if (sample === undefined || !Number.isFinite(sample)) return scaled;
  return withDecimals(scaled, autoDecimals(sample / 10 ** magnitude));
}

/** The number that previews of a format show. */
export function formatPreviewSample(isPercent: boolean): number {
  return isPercent ? 0.45 : 1234.5;
}

function withDecimals(format: NumberFormat, decimals: number): NumberFormat {
  return patchFormat(format, { decimals: decimals || undefined, trim: undefined, followsCells: undefined });
}
