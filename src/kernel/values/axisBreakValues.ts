import { maxBy } from "../../base/lists";
import {
  type AxisBreakAnno,
  type ChartModel,
  type ChartSpec,
  cellNumber,
  type Table,
} from "../model/chartModel";
import { axisValueStops, numericXStops, sortedDistinct } from "./axisStops";
import { categoryPercent, categoryTotal } from "./stacks";
import { computeWaterfall } from "./waterfall";

/** Height of the band that stands for the values cut out; also the least room a break needs. */
const AXIS_BREAK_GAP_PX = 10;
const AXIS_BREAK_WAVE_GAP_PX = 6;
const AXIS_BREAK_MIN_GAP_PX = 2;
/** Distance between a break and the nearest value of the data. */
export const AXIS_BREAK_MARGIN_PX = 6;

export interface ValueRange {
  from: number;
  to: number;
}

export interface AxisBreakEntry {
  annotation: AxisBreakAnno;
  /** Position in `spec.annotations`. */
  index: number;
  /** Position among the breaks alone. */
  breakIndex: number;
}

export function axisBreakEntries(spec: ChartSpec): AxisBreakEntry[] {
  const entries: AxisBreakEntry[] = [];
  spec.annotations?.forEach((annotation, index) => {
    if (annotation.type === "axisBreak") entries.push({ annotation, index, breakIndex: entries.length });
  });
  return entries;
}

export function axisBreaksOn(spec: ChartSpec, axis: "x" | "y" = "y"): AxisBreakAnno[] {
  return axisBreakEntries(spec)
    .map(({ annotation }) => annotation)
    .filter((annotation) => (annotation.axis ?? "y") === axis);
}

/** The breaks that take something out of an axis. Other figures may leave one beyond the end of it. */
export function axisBreaksWithin(
  spec: ChartSpec,
  axis: "x" | "y",
  [low, high]: readonly [number, number],
): AxisBreakAnno[] {
  return axisBreaksOn(spec, axis).filter(
    ({ from, to }) => Math.min(from, to) >= low && Math.max(from, to) <= high,
  );
}

export function axisBreakGapPx({ gap, style }: Pick<AxisBreakAnno, "gap" | "style">): number {
  if (gap !== undefined && Number.isFinite(gap) && gap > 0) return Math.max(gap, AXIS_BREAK_MIN_GAP_PX);
  return style === "wave" ? AXIS_BREAK_WAVE_GAP_PX : AXIS_BREAK_GAP_PX;
}

export function isInsideAxisBreak(spec: ChartSpec, axis: "x" | "y", value: number): boolean {
  return axisBreaksOn(spec, axis).some(
    ({ from, to }) => value > Math.min(from, to) && value < Math.max(from, to),
  );
}

/** The nearest stops around a range; infinite where there is none. */
export function bracketingStops(
  stops: readonly number[],
  lo: number,
  hi: number,
): { lo: number; hi: number } {
  const around = { lo: Number.NEGATIVE_INFINITY, hi: Number.POSITIVE_INFINITY };
  for (const stop of stops) {
    if (stop <= lo) around.lo = Math.max(around.lo, stop);
    if (stop >= hi) around.hi = Math.min(around.hi, stop);
  }
  return around;
}

/** The values between which a break may lie: those of the data and the ends of the other breaks. */
export function axisBreakCandidates(
  spec: ChartSpec,
  table: Table,
  axis: "x" | "y",
  exceptIndex?: number,
): number[] | undefined {
  const stops = axis === "x" ? numericXStops(table) : axisValueStops(spec, table);
  if (!stops) return undefined;
  const others = axisBreakEntries(spec).filter(
    ({ annotation, index }) => index !== exceptIndex && (annotation.axis ?? "y") === axis,
  );
  return sortedDistinct([...stops, ...others.flatMap(({ annotation: { from, to } }) => [from, to])]);
}

/** The break to propose where the user points at an axis, if there is room between two stops. */
export function axisBreakAround(
  stops: readonly number[],
  value: number,
  unitsPerPx: number,
  marginPx = AXIS_BREAK_MARGIN_PX,
): ValueRange | undefined {
  if (!Number.isFinite(value) || !(unitsPerPx > 0)) return undefined;
  const { lo, hi } = bracketingStops(stops, value, value);
  const room = hi - lo;
  if (!Number.isFinite(room) || room <= 0) return undefined;
  if (room < (AXIS_BREAK_GAP_PX + 2 * marginPx) * unitsPerPx) return undefined;
  return { from: lo + marginPx * unitsPerPx, to: hi - marginPx * unitsPerPx };
}

/** A break while one of its edges is dragged; `collapsed` once the edge reaches the other one. */
export function dragAxisBreakEdge(
  stops: readonly number[],
  axisBreak: ValueRange,
  edge: "from" | "to",
  value: number,
  unitsPerPx: number,
  minGapPx = AXIS_BREAK_GAP_PX,
  marginPx = AXIS_BREAK_MARGIN_PX,
): ValueRange & { collapsed: boolean } {
  const from = Math.min(axisBreak.from, axisBreak.to);
  const to = Math.max(axisBreak.from, axisBreak.to);
  const around = bracketingStops(stops, from, to);
  const margin = marginPx * unitsPerPx;
  const minGap = minGapPx * unitsPerPx;
  if (edge === "from") {
    const limit = to - minGap;
    return { from: Math.min(Math.max(value, around.lo + margin), limit), to, collapsed: value >= limit };
  }
  const limit = from + minGap;
  return { from, to: Math.max(Math.min(value, around.hi - margin), limit), collapsed: value <= limit };
}

/** Share of a stretch between two figures that a break leaves free beside each. */
const MARGIN = 0.1;

/** Tells for each break of the value axis whether bars or points end inside it. */
export const breaksOverEnds = ({ table, spec }: ChartModel): boolean[] =>
  axisBreaksOn(spec).map((axisBreak) => endsInside(axisBreak, table, spec).length > 2);

/**
 * Gives the spec new annotations: bars that end inside a break look equal, so that it keeps only its widest stretch
 * without an end. `meant` says which breaks were set over ends, and thus stay.
 */
export function moveBreaksOffEnds({ table, spec }: ChartModel, meant: readonly boolean[]): void {
  const breaks = axisBreaksOn(spec);
  spec.annotations &&= spec.annotations.map((each) => {
    const i = each.type === "axisBreak" ? breaks.indexOf(each) : -1;
    return i < 0 || meant[i] ? each : { ...breaks[i], ...widestStretch(endsInside(breaks[i], table, spec)) };
  });
}

/** The break's own ends, and between them those of bars and points. */
function endsInside({ from, to }: AxisBreakAnno, table: Table, spec: ChartSpec): number[] {
  const [low, high] = [Math.min(from, to), Math.max(from, to)];
  return [low, ...axisValueStops(spec, table).filter((stop) => stop > low && stop < high), high];
}

function widestStretch(ends: readonly number[]): ValueRange {
  const start = maxBy(ends.slice(1).keys(), (i) => ends[i + 1] - ends[i]) ?? 0;
  const [from, to] = ends.slice(start);
  const margin = MARGIN * (to - from);
  return {
    from: start === 0 ? from : from + margin,
    to: start === ends.length - 2 ? to : to - margin,
  };
}

/** The bar that a break may cut, measured from the axis. */
export function barExtent(
  spec: ChartSpec,
  table: Table,
  categoryIndex: number,
  seriesIndex = 0,
): { bottom: number; top: number } | undefined {
  const extent = { bottom: 0, top: Number.NaN };
  if (spec.type === "waterfall") {
    const steps = computeWaterfall(table, spec);
    extent.top = steps.top[categoryIndex];
    extent.bottom = Math.max(0, steps.bottom[categoryIndex]);
  } else if (spec.type === "clusteredBar") {
    extent.top = cellNumber(table.values[seriesIndex]?.[categoryIndex]);
  } else if (spec.type === "stackedBar") {
    extent.top = categoryTotal(table, spec, categoryIndex);
  } else if (spec.type === "stackedBar100") {
    extent.top = categoryPercent(table, spec, categoryIndex);
  }
  return Number.isFinite(extent.top) && extent.top > extent.bottom ? extent : undefined;
}

/** The break to propose inside one bar: in its widest stretch without a stop, if cutting it gains room. */
export function axisBreakInBar(
  stops: readonly number[],
  extent: { bottom: number; top: number },
  unitsPerPx: number,
  plotLengthPx: number,
  marginPx = AXIS_BREAK_MARGIN_PX,
): ValueRange | undefined {
  if (!(unitsPerPx > 0) || !(plotLengthPx > 0)) return undefined;
  let widest: ValueRange | undefined;
  for (let i = 1; i < stops.length; i++) {
    const [from, to] = [stops[i - 1], stops[i]];
    if (from < extent.bottom - 1e-9 || to > extent.top + 1e-9) continue;
    if (!widest || to - from >= widest.to - widest.from) widest = { from, to };
  }
  if (!widest) return undefined;
  const width = widest.to - widest.from;
  // The scale of the axis without this range.
  const availablePx = plotLengthPx - AXIS_BREAK_GAP_PX - 2 * marginPx;
  const newUnitsPerPx = (unitsPerPx * plotLengthPx - width) / availablePx;
  if (!(availablePx > 0) || !(newUnitsPerPx > 0)) return undefined;
  const inset = marginPx * newUnitsPerPx;
  if (width <= 2 * inset + AXIS_BREAK_GAP_PX * newUnitsPerPx) return undefined;
  return { from: widest.from + inset, to: widest.to - inset };
}

export interface CompressedBreak extends ValueRange {
  /** Height of the band drawn in place of the values. */
  bandPx: number;
  /** The share of the break's values taken off the axis; 0 where the axis has room for them anyway. */
  compression: number;
}

/** How far each break shortens an axis that shows `valueSpan` over `axisLengthPx`. */
export function compressAxisBreaks(
  breaks: readonly AxisBreakAnno[],
  valueSpan: number,
  axisLengthPx: number,
): CompressedBreak[] {
  const items = breaks.map((axisBreak) => ({
    from: Math.min(axisBreak.from, axisBreak.to),
    to: Math.max(axisBreak.from, axisBreak.to),
    width: Math.abs(axisBreak.to - axisBreak.from),
    bandPx: axisBreakGapPx(axisBreak),
  }));
  let active = items.filter((item) => item.width > 0);
  let pxPerUnit = 0;
  // A break that gains nothing is left out, which changes the scale for the others.
  for (let round = 0; round <= items.length; round++) {
    const freeSpan = active.reduce((span, item) => span - item.width, valueSpan);
    const freePx = active.reduce((length, item) => length - item.bandPx, axisLengthPx);
    pxPerUnit = freeSpan > 0 && freePx > 0 ? freePx / freeSpan : 0;
    const gaining = active.filter((item) => pxPerUnit > 0 && item.width > item.bandPx / pxPerUnit);
    if (gaining.length === active.length) break;
    active = gaining;
  }
  return items.map((item) => {
    const { from, to, width, bandPx } = item;
    const isActive = pxPerUnit > 0 && active.includes(item);
    return { from, to, bandPx, compression: isActive ? Math.max(0, 1 - bandPx / pxPerUnit / width) : 0 };
  });
}

/** Between values of the data and places on the shortened axis, in the same unit. */
export interface AxisBreakTransform {
  forward(value: number): number;
  inverse(place: number): number;
  breaks: CompressedBreak[];
}

export function axisBreakTransform(compressed: readonly CompressedBreak[]): AxisBreakTransform | undefined {
  if (compressed.length === 0) return undefined;
  const breaks = compressed
    .map((item) => ({ ...item, compression: Math.min(0.999, Math.max(0, item.compression)) }))
    .sort((a, b) => a.from - b.from);
  return {
    breaks,
    forward(value) {
      let removed = 0;
      for (const { from, to, compression } of breaks) {
        if (value <= from) break;
        if (value < to) return from + (value - from) * (1 - compression) - removed;
        removed += (to - from) * compression;
      }
      return value - removed;
    },
    inverse(place) {
      let removed = 0;
      for (const { from, to, compression } of breaks) {
        const start = from - removed;
        if (place <= start) break;
        if (place < start + (to - from) * (1 - compression))
          return from + (place - start) / (1 - compression);
        removed += (to - from) * compression;
      }
      return place + removed;
    },
  };
}
