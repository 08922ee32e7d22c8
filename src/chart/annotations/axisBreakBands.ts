import { clamp } from "../../base/clamp";
import type { AxisBreakAnno, AxisSpec } from "../../kernel/model/chartModel";
import { axisBreakEntries, axisBreakGapPx } from "../../kernel/values/axisBreakValues";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel, ValueDomain } from "../layout/renderModel";

/** A break's band keeps this far inside the ends of the axis. */
const END_MARGIN_PX = 6;

/** A stretch of px, lo < hi. */
export interface Stretch {
  lo: number;
  hi: number;
}

/** An axis that may be broken: "along" runs with it, "across" at right angles to it. */
export interface BrokenAxis {
  name: "x" | "y";
  spec: AxisSpec | undefined;
  /** The axis runs across the page. */
  isHorizontal: boolean;
  along: Stretch;
  across: Stretch;
  /** Place of the axis line across, and the side on which its ticks stand. */
  line: { at: number; outward: 1 | -1 };
  domain: ValueDomain;
  toPixel: (value: number) => number;
}

/** The band that stands for the values cut out of an axis. */
export interface BreakBand {
  /** Position among the axis breaks of the chart. */
  breakIndex: number;
  annotation: AxisBreakAnno;
  axis: BrokenAxis;
  band: Stretch;
}

/** Breaks that take nothing off the axis have no band. */
export function axisBreakBands(model: RenderModel, scales: ChartScales): BreakBand[] {
  return axisBreakEntries(model.spec).flatMap(({ annotation, breakIndex }) => {
    const axis = brokenAxis(model, scales, annotation.axis ?? "y");
    const band = axis && breakBand(axis, annotation);
    return band ? [{ breakIndex, annotation, axis, band }] : [];
  });
}

export function brokenAxis(
  { spec, yDomain }: RenderModel,
  scales: ChartScales,
  name: "x" | "y",
): BrokenAxis | undefined {
  const { plot, orientation } = scales;
  const isHorizontal = (name === "y") === isHorizontalChart(scales);
  const pageWide: Stretch = { lo: plot.left, hi: plot.right };
  const pageHigh: Stretch = { lo: plot.top, hi: plot.bottom };
  const axis = {
    name,
    spec: spec.axes?.[name],
    isHorizontal,
    along: isHorizontal ? pageWide : pageHigh,
    across: isHorizontal ? pageHigh : pageWide,
  };
  if (name === "y") {
    return {
      ...axis,
      line: isHorizontal ? { at: plot.bottom, outward: 1 } : { at: plot.left, outward: -1 },
      domain: yDomain,
      toPixel: (value) => scales.toPixel(0, value),
    };
  }
  if (!scales.xNumeric) return undefined;
  const [low, high] = scales.xNumeric.domain();
  const isFarSide = orientation === "bottom" || orientation === "left";
  return {
    ...axis,
    line: isFarSide ? { at: axis.across.hi, outward: 1 } : { at: axis.across.lo, outward: -1 },
    domain: [scales.xInverse(low), scales.xInverse(high)],
    toPixel: scales.xToPixel,
  };
}

export function breakBand(axis: BrokenAxis, annotation: AxisBreakAnno): Stretch | undefined {
  const from = Math.min(annotation.from, annotation.to);
  const to = Math.max(annotation.from, annotation.to);
  const [low, high] = axis.domain;
  const ends = [axis.toPixel(from), axis.toPixel(to)];
  if (!(to > from) || to > high || from < low || !ends.every(Number.isFinite)) return undefined;
  // The axis has room for these values anyway.
  if (Math.abs(ends[1] - ends[0]) < axisBreakGapPx(annotation) - 0.5) return undefined;
  const limits = { lo: axis.along.lo + END_MARGIN_PX, hi: axis.along.hi - END_MARGIN_PX };
  if (limits.hi <= limits.lo) return undefined;

  const [lo, hi] = [Math.min(...ends), Math.max(...ends)].map((px) => clamp(px, limits.lo, limits.hi));
  const size = Math.max(hi - lo, Math.min(axisBreakGapPx(annotation), limits.hi - limits.lo));
  const start = clamp((lo + hi - size) / 2, limits.lo, limits.hi - size);
  return { lo: start, hi: start + size };
}
