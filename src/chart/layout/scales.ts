/*
 * Turns a render model and a plot rectangle into functions between data and px. Values pass
 * through two stages: a transform (logarithm, axis break or none) and then a linear d3 scale, and
 * the way back takes them in reverse. Categories are either spaced evenly or, on lines with
 * numeric categories, placed by their numbers. Results are kept per model and plot, so asking
 * again for the same rectangle gives the same object.
 */
import { scaleLinear } from "d3-scale";
import {
  type AxisBreakAnno,
  type ChartSpec,
  chartOrientation,
  isLineSpec,
} from "../../kernel/model/chartModel";
import {
  axisBreaksWithin,
  axisBreakTransform,
  compressAxisBreaks,
} from "../../kernel/values/axisBreakValues";
import { numericXValues } from "../../kernel/values/categories";
import { isLogAxis, isScatterLike, log10OrNaN, pow10 } from "../../kernel/values/pointTable";
import { memoByRenderModel } from "./memoByModel";
import { type NumericXTicks, numericXTicks } from "./numericTicks";
import type { ChartScales, PlotRect, RenderModel, ValueDomain, ValueScale } from "./renderModel";

/**
 * `inverse` undoes `forward`. Scales are built on transformed ends, so a plain value must go
 * through `forward` first.
 */
interface ValueTransform {
  readonly forward: (value: number) => number;
  readonly inverse: (value: number) => number;
}

/**
 * The start is where the low end of an axis stands, so it may be the larger number: a range of 220
 * to 20 makes values rise up the page.
 */
type PixelRange = readonly [start: number, end: number];

const identity = (value: number) => value;
const LOG_TRANSFORM: ValueTransform = { forward: log10OrNaN, inverse: pow10 };

/** The scales of a chart whose plot is known; `buildScales` finds the plot first. */
export function scalesInPlot(model: RenderModel, plot: PlotRect): ChartScales {
  const known = scalesByPlot(model);
  // All four edges count, since a change in any of them moves positions.
  const key = `${plot.left} ${plot.top} ${plot.right} ${plot.bottom}`;
  const scales = known.get(key) ?? newScales(model, plot);
  known.set(key, scales);
  return scales;
}

/** Labels and arrows are remembered by their scales: those laid out in the search for the plot serve its paint. */
const scalesByPlot = memoByRenderModel(() => new Map<string, ChartScales>());

function newScales(model: RenderModel, plot: PlotRect): ChartScales {
  const { spec, yDomain, yRightDomain } = model;
  const orientation = chartOrientation(spec);
  const isHorizontal = orientation === "left" || orientation === "right";
  const across: PixelRange = [plot.left, plot.right];
  const down: PixelRange = [plot.top, plot.bottom];
  const categoryRange = isHorizontal ? down : across;
  // The low value stands on the side where the categories are. SVG y grows downwards, so with
  // categories at the bottom the range runs from `bottom` to `top`.
  const valueRange: PixelRange = {
    bottom: [plot.bottom, plot.top] as const,
    top: down,
    right: across,
    left: [plot.right, plot.left] as const,
  }[orientation];

  // A logarithmic axis takes no breaks. Breaks depend on the length in px, which is why the
  // transform is made anew for each plot.
  const y = isLogAxis(spec, "y")
    ? LOG_TRANSFORM
    : breakTransform(axisBreaksWithin(spec, "y", yDomain), yDomain, lengthOf(valueRange));
  const yLeft = linearScale([y.forward(yDomain[0]), y.forward(yDomain[1])], valueRange);
  const yRight = yRightDomain && linearScale(yRightDomain, valueRange);

  return {
    plot,
    orientation,
    ...categoryScales(model, plot, categoryRange),
    yLeft,
    yRight,
    yForward: y.forward,
    yInverse: y.inverse,
    toPixel: (axis, value) => (axis === 1 ? (yRight ?? yLeft)(value) : yLeft(y.forward(value))),
  };
}

/** The room of one category along an axis of this length. */
export function categoryStepPx(spec: ChartSpec, count: number, lengthPx: number): number {
  // Over 400 px, five points of a line are 100 px apart, while five bars get 80 px each. The lower
  // limit of 1 keeps a count of 0 from dividing by zero.
  return lengthPx / Math.max(1, reachesEdges(spec, count) ? count - 1 : count);
}

/** The points of a line start and end on the edges of the plot; bars stand in the middle of their slots. */
function reachesEdges(spec: ChartSpec, count: number): boolean {
  return isLineSpec(spec) && count > 1;
}

type CategoryScales = Omit<
  ChartScales,
  "plot" | "orientation" | "yLeft" | "yRight" | "yForward" | "yInverse" | "toPixel"
>;

function categoryScales(model: RenderModel, plot: PlotRect, range: PixelRange): CategoryScales {
  const { spec, categories } = model;
  // A chart without categories is treated as having one, so the upper limit in `xCatInvert` can't
  // fall below 0.
  const count = Math.max(1, categories.length);
  const values = numericXValues(spec, categories);
  const ticks = isScatterLike(spec.type) ? numericXTicks(model, plot) : undefined;
  // Scatter and bubble charts take the domain that their ticks were chosen for; numeric categories
  // span from their smallest to their largest number.
  const domain = ticks?.domain ?? (values && ([Math.min(...values), Math.max(...values)] as const));
  const x = domain && numericXScale(model, domain, range);
  const xToPixel = (value: number) => (x ? x.scale(x.forward(value)) : Number.NaN);

  const stepPx = categoryStepPx(spec, count, lengthOf(range));
  // Counted in steps: half a slot to the centre of a bar or of a lone point, nothing for a line
  // that starts on the edge.
  const offset = reachesEdges(spec, count) ? 0 : 0.5;

  return {
    xNumeric: x?.scale,
    xForward: x?.forward ?? identity,
    xInverse: x?.inverse ?? identity,
    xToPixel,
    ...tickWriting(ticks),
    xCatBandwidth: () => stepPx,
    ...(values && x
      ? numericCategories(values, xToPixel, (px) => x.inverse(x.scale.invert(px)), range)
      : {
          xCat: (index: number) => range[0] + stepPx * (index + offset),
          // A plot without length has a step of 0, and dividing by it would give NaN or infinity.
          xCatInvert: (px: number) =>
            stepPx === 0 ? 0 : Math.min(count - 1, Math.max(0, (px - range[0]) / stepPx - offset)),
          xInPlot: () => true,
        }),
  };
}

/** The categories of a line chart as numbers, if they are placed by their value. */
function numericCategories(
  values: readonly number[],
  toPixel: (value: number) => number,
  toValue: (px: number) => number,
  [start, end]: PixelRange,
): Pick<ChartScales, "xCat" | "xCatInvert" | "xInPlot"> {
  // Indexes beyond either end take the first or last value, so -0.5 stands on the first category
  // and not before it.
  const valueAt = (index: number) => values[Math.min(values.length - 1, Math.max(0, index))];
  const xCat = (index: number) => {
    const before = valueAt(Math.floor(index));
    // Interpolates between the values and not the pixels, so on a transformed axis a fractional
    // index follows the transform.
    return toPixel(before + (valueAt(Math.ceil(index)) - before) * (index - Math.floor(index)));
  };
  return {
    xCat,
    xCatInvert: (px) => {
      const wanted = toValue(px);
      const distances = values.map((value) => Math.abs(value - wanted));
      // The first of two equally near categories wins. If the wanted value is NaN, nothing matches
      // and the result is 0 instead of -1.
      return Math.max(0, distances.indexOf(Math.min(...distances)));
    },
    xInPlot: (index) => {
      const px = xCat(index);
      // Half a pixel of tolerance keeps points on the very edge. The comparison needs an ascending
      // range, which category ranges are in every orientation.
      return px >= start - 0.5 && px <= end + 0.5;
    },
  };
}

function numericXScale({ spec }: RenderModel, domain: ValueDomain, range: PixelRange) {
  const axis = spec.axes?.x;
  const isLog = isLogAxis(spec, "x");
  // Fixed ends from the spec replace those of the data here unless the axis is logarithmic.
  const ends = isLog ? domain : ([axis?.min ?? domain[0], axis?.max ?? domain[1]] as const);
  const transform = isLog
    ? LOG_TRANSFORM
    : breakTransform(axisBreaksWithin(spec, "x", ends), ends, lengthOf(range));
  // A single value needs some width around it: 2020 to 2020 becomes 2019 to 2021, with the value
  // in the middle.
  const [low, high] = ends[0] === ends[1] ? [ends[0] - 1, ends[1] + 1] : ends;
  return { ...transform, scale: linearScale([transform.forward(low), transform.forward(high)], range) };
}

function breakTransform(
  breaks: readonly AxisBreakAnno[],
  [low, high]: ValueDomain,
  lengthPx: number,
): ValueTransform {
  const transform = axisBreakTransform(compressAxisBreaks(breaks, Math.abs(high - low), lengthPx));
  return transform ?? { forward: identity, inverse: identity };
}

function tickWriting(ticks: NumericXTicks | undefined) {
  return {
    xTickStep: ticks?.step,
    xTickDecimals: ticks?.decimals ?? 0,
    xTickGrouping: ticks?.grouping ?? true,
  };
}

function linearScale(domain: ValueDomain, range: PixelRange): ValueScale {
  // Without this, d3 returns undefined for NaN, such as the logarithm of 0, where callers expect a
  // number.
  return scaleLinear(domain, range).unknown(Number.NaN);
}

/**
 * Absolute, as value ranges can run backwards.
 */
const lengthOf = ([start, end]: PixelRange) => Math.abs(end - start);
