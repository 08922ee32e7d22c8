import type { ChartSpec } from "../../kernel/model/chartModel";
import { fixedText, roundTo } from "../../kernel/model/numberFormat";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import {
  bubbleRadius,
  isLogAxis,
  logAxisDomain,
  maxBubbleRadius,
  maxBubbleSize,
  padDomainForBubbles,
} from "../../kernel/values/pointTable";
import { applyAxisRange } from "./niceDomain";
import type { PlotRect, RenderModel, ValueDomain } from "./renderModel";
import { storedTickCount, storedTickStep } from "./storedTicks";

/** The x axis of a scatter or bubble chart. */
export interface NumericXTicks {
  readonly domain: ValueDomain;
  readonly step: number;
  /** Decimals that the step needs. */
  readonly decimals: number;
  /** False for years, which are written without a thousands separator. */
  readonly grouping: boolean;
}

/** Least distance between two tick labels that stand side by side. */
export const NUMERIC_TICK_GAP_PX = 12;

const NUMERIC_X_FONT_SIZE = 12;
const MAX_AUTOMATIC_TICKS = 200;
const MAX_DECIMALS = 15;
/** Data that spread over at least this part of their largest value get a 0 on the axis. */
const SPREAD_THAT_SHOWS_ZERO = 1 / 6;

export function numericXTicks(model: RenderModel, plot: PlotRect): NumericXTicks {
  const axis = model.spec.axes?.x;
  if (isLogAxis(model.spec, "x")) {
    const values = model.series.flatMap((series) => series.x ?? []);
    const domain = logAxisDomain(values, axis?.min, axis?.max);
    const step = 10 ** Math.floor(Math.log10(domain[0]));
    return { domain, step, decimals: decimalsForStep(step), grouping: true };
  }
  const widthPx = Math.max(1, plot.right - plot.left);
  const points = xPoints(model, widthPx, plot.bottom - plot.top);
  const xs = points.map((point) => point.x);
  const [low, high] = applyAxisRange(paddedRange(points, widthPx), axis);
  const areYears = xs.length > 0 && xs.every((x) => Number.isInteger(x) && x >= 1000 && x <= 2999);

  const step = storedTickStep(axis, high - low) ?? automaticStep(model.spec, low, high, widthPx, areYears);
  const decimals = decimalsForStep(step);
  const domain = [
    roundTo(Math.floor(low / step + 1e-9) * step, decimals),
    roundTo(Math.ceil(high / step - 1e-9) * step, decimals),
  ] as const;
  return { domain, step, decimals, grouping: !areYears };
}

/** The multiples of a step between two values. */
export function ticksAtStep(low: number, high: number, step: number, decimals: number): number[] {
  if (!(step > 0) || !(high >= low)) return [];
  const first = Math.ceil(low / step - 1e-9);
  const last = Math.floor(high / step + 1e-9);
  const count = Math.max(0, last - first + 1);
  return Array.from({ length: count }, (_, i) => roundTo((first + i) * step, decimals));
}

function decimalsForStep(step: number): number {
  return Math.min(MAX_DECIMALS, Math.max(0, -Math.floor(Math.log10(step) + 1e-9)));
}

/** With exactly these decimals, in the style of 1,234.50; a value that is no number gives "". */
export function formatTickNumber(value: number, decimals: number, grouping = true): string {
  return Number.isFinite(value) ? fixedText(value, decimals, grouping) : "";
}

/** The x value and radius of every point that has both coordinates. */
function xPoints(model: RenderModel, widthPx: number, heightPx: number): { x: number; radius: number }[] {
  const isBubble = model.spec.type === "bubble";
  const maxSize = isBubble ? maxBubbleSize(model.series.map((series) => series.sizes ?? [])) : 0;
  const maxRadius = isBubble ? maxBubbleRadius(model.spec, widthPx, heightPx) : 0;
  return model.series.flatMap((series) =>
    (series.x ?? []).flatMap((x, i) => {
      if (!Number.isFinite(x) || !Number.isFinite(series.values[i])) return [];
      const size = series.sizes?.[i] ?? Number.NaN;
      return { x, radius: isBubble ? bubbleRadius(size, maxSize, maxRadius) : 0 };
    }),
  );
}

/** The x range with room for whole bubbles and, unless the data lie far from it, the 0. */
function paddedRange(points: readonly { x: number; radius: number }[], widthPx: number): [number, number] {
  if (points.length === 0) return [0, 1];
  const xs = points.map((point) => point.x);
  const low = Math.min(...xs);
  const high = Math.max(...xs);
  const radii = points.map((point) => point.radius);
  const largest = Math.max(high, -low);
  const showsZero =
    (low >= 0 || high <= 0) && largest > 0 && (high - low) / largest >= SPREAD_THAT_SHOWS_ZERO;
  let [paddedLow, paddedHigh] = padDomainForBubbles(showsZero ? [...xs, 0] : xs, radii, widthPx);
  if (low >= 0) paddedLow = showsZero ? 0 : Math.max(0, paddedLow);
  if (high <= 0) paddedHigh = showsZero ? 0 : Math.min(0, paddedHigh);
  return paddedLow === paddedHigh ? [paddedLow - 1, paddedHigh + 1] : [paddedLow, paddedHigh];
}

/** The smallest of 1, 2 and 5 times a power of ten that gives few enough ticks. */
function automaticStep(
  spec: ChartSpec,
  low: number,
  high: number,
  widthPx: number,
  areYears: boolean,
): number {
  const span = high - low;
  const magnitude = Math.floor(Math.log10(span));
  const fontSize = spec.axes?.x?.labels?.style?.fontSize || NUMERIC_X_FONT_SIZE;
  const count = storedTickCount(spec.axes?.x);
  const fits = (step: number) =>
    count === undefined
      ? span / step <= MAX_AUTOMATIC_TICKS && tickStepFits(low, high, step, widthPx, fontSize)
      : span / step <= count;
  for (let exponent = magnitude - 3; exponent <= magnitude + 1; exponent++) {
    for (const digit of [1, 2, 5]) {
      // Divided, because 10 ** -3 * 2 and the like are not the nearest number.
      const step = exponent < 0 ? digit / 10 ** -exponent : digit * 10 ** exponent;
      if ((step >= 1 || !areYears) && fits(step)) return step;
    }
  }
  return 10 ** (magnitude + 2);
}

function tickStepFits(low: number, high: number, step: number, widthPx: number, fontSize: number): boolean {
  const decimals = decimalsForStep(step);
  const first = Math.floor(low / step) * step;
  const last = Math.ceil(high / step) * step;
  const stepPx = (widthPx * step) / (last - first || step);
  const labelPx = Math.max(
    ...[first, last].map((tick) => estimateTextWidth(formatTickNumber(tick, decimals), fontSize)),
  );
  return stepPx >= labelPx + NUMERIC_TICK_GAP_PX;
}
