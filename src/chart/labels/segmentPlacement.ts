import type { Point } from "../../base/rect";
import type { Label, LabelPosition } from "../../kernel/model/chartModel";
import { axisBreaksOn } from "../../kernel/values/axisBreakValues";
import { isHorizontalChart, pointAcrossAxes } from "../layout/barGeometry";
import type { ChartScales, RenderModel, ValueAxisIndex } from "../layout/renderModel";
import type { TextAnchor, VerticalAnchor } from "./labelDatum";
import { labelFontSize, scaleByFontSize, sideLabelGap } from "./labelGeometry";
import { measureText } from "./labelPlacement";

export const SEGMENT_LABEL_POSITIONS = [
  "middle",
  "above",
  "below",
  "left",
  "right",
] as const satisfies readonly LabelPosition[];

/** Length that a segment of value 0 counts as. */
const ZERO_SEGMENT_PX = 2;
/** A part cut off by an axis break is long enough for a label. */
const MIN_CUT_PART_PX = 16;
const GAP_PX = 4;
const INNER_GAP_PX = 6;
/** How far inside a bar the leader line of a label beside it ends, in parts of the font size. */
const LEADER_DEPTH_EM = 0.43;

/** Above and below the digits of a line. */
export const DIGIT_AIR_EM = 0.47;

/** An interval of values along the value axis, in px. */
export interface PixelRange {
  mid: number;
  size: number;
}

/** The segment that a label belongs to. */
export interface SegmentBar {
  /** Position on the category axis. */
  centre: number;
  thickness: number;
  range: PixelRange;
}

/** Both ends of a whole column along the value axis; start < end. */
export interface ColumnExtent {
  start: number;
  end: number;
}

export interface SegmentLabelPlace extends Point {
  textAnchor?: TextAnchor;
  verticalAnchor?: VerticalAnchor;
  /** Off its own segment. */
  isOutside: boolean;
  /** Next to the column it belongs to. */
  isBeside: boolean;
  leaderTo?: Point;
}

interface RangeOptions {
  /** Gives a value of 0 a length. */
  isZeroCell?: boolean;
  /** Keeps to the larger part of a segment that an axis break cuts. */
  avoidBreaks?: boolean;
}

/** The part of the interval that the axis shows; nothing when it shows none. */
export function segmentPixelRange(
  model: RenderModel,
  scales: ChartScales,
  axis: ValueAxisIndex,
  from: number,
  to: number,
  { isZeroCell = false, avoidBreaks = false }: RangeOptions = {},
): PixelRange | undefined {
  const domain = (axis === 1 && model.yRightDomain) || model.yDomain;
  const low = Math.max(Math.min(from, to), Math.min(...domain));
  const high = Math.min(Math.max(from, to), Math.max(...domain));
  if (!(high > low)) {
    const mid = scales.toPixel(axis, Math.min(low, Math.max(...domain)));
    return isZeroCell && Number.isFinite(mid) ? { mid, size: ZERO_SEGMENT_PX } : undefined;
  }
  const whole = rangeBetween(scales, axis, low, high);
  if (!avoidBreaks || axis !== 0) return whole;
  const part = rangeBetween(scales, axis, ...largestUncutPart(model, low, high));
  return part && part.size >= MIN_CUT_PART_PX ? part : whole;
}

function rangeBetween(
  scales: ChartScales,
  axis: ValueAxisIndex,
  low: number,
  high: number,
): PixelRange | undefined {
  const [a, b] = [scales.toPixel(axis, low), scales.toPixel(axis, high)];
  return Number.isFinite(a) && Number.isFinite(b) ? { mid: (a + b) / 2, size: Math.abs(b - a) } : undefined;
}

function largestUncutPart({ spec }: RenderModel, low: number, high: number): [number, number] {
  let part: [number, number] = [low, high];
  for (const { from, to } of axisBreaksOn(spec)) {
    const [start, end] = from < to ? [from, to] : [to, from];
    const [partLow, partHigh] = part;
    if (start >= partHigh || end <= partLow) continue;
    const below = Math.max(0, start - partLow);
    const above = Math.max(0, partHigh - end);
    part = below >= above ? [partLow, start] : [end, partHigh];
  }
  return part;
}

interface PlaceOptions {
  position?: LabelPosition;
  fontSize: number;
  textWidth: number;
  /** Position of the value axis' 0. */
  zeroPx: number;
  /** "auto" is beyond the end of the bar, not inside it. */
  isAutoOutside?: boolean;
  column?: ColumnExtent;
}

/** The place of a label at one of its positions, measured in the direction of the bars. */
export function segmentLabelPlacement(
  scales: ChartScales,
  bar: SegmentBar,
  { position = "auto", fontSize, textWidth, zeroPx, isAutoOutside = false, column }: PlaceOptions,
): SegmentLabelPlace {
  const isHorizontal = isHorizontalChart(scales);
  const { centre, thickness, range } = bar;
  const sideGap = sideLabelGap(fontSize, GAP_PX);
  const nearGap = scaleByFontSize(fontSize, GAP_PX);
  const valueGap = isHorizontal ? sideGap : nearGap;
  const inside = { ...pointAcrossAxes(scales, centre, range.mid), isOutside: false, isBeside: false };
  const rangeStart = range.mid - range.size / 2;
  const rangeEnd = range.mid + range.size / 2;

  /** Beyond one end of the segment or column: −1 is the end at the smaller pixels. */
  const beyond = (end: number, direction: -1 | 1): SegmentLabelPlace => {
    const valuePx = end + direction * valueGap;
    return {
      ...pointAcrossAxes(scales, centre, valuePx),
      ...(isHorizontal
        ? { textAnchor: direction < 0 ? "end" : "start" }
        : { verticalAnchor: direction < 0 ? "bottom" : "top" }),
      isOutside: true,
      isBeside: column !== undefined && valuePx > column.start && valuePx < column.end,
    };
  };

  if (position === "middle" || (position === "auto" && !isAutoOutside)) return inside;
  if (position === "auto") {
    const lead = Math.abs(rangeStart - zeroPx) - Math.abs(rangeEnd - zeroPx);
    // The value 0 stands where the bars of others do.
    const growsToStart = scales.orientation === "bottom" || scales.orientation === "left";
    const isStartOuter = Math.abs(lead) < 0.01 ? growsToStart : lead > 0;
    return isStartOuter ? beyond(rangeStart, -1) : beyond(rangeEnd, 1);
  }

  if (isHorizontal && column && (position === "left" || position === "right")) {
    const reach = Math.max(0, range.size / 2 - scaleByFontSize(fontSize, INNER_GAP_PX) - textWidth / 2);
    const valuePx = range.mid + (position === "left" ? -reach : reach);
    return { ...inside, ...pointAcrossAxes(scales, centre, valuePx) };
  }

  const [first, second] = isHorizontal ? ["left", "right"] : ["above", "below"];
  const hasColumnEnds = column !== undefined && !isHorizontal;
  if (position === first) return beyond(hasColumnEnds ? column.start : rangeStart, -1);
  if (position === second) {
    if (!hasColumnEnds) return beyond(rangeEnd, 1);
    const leaderTo = { x: centre, y: column.end - LEADER_DEPTH_EM * fontSize };
    return { ...beyond(column.end, 1), leaderTo };
  }

  const side = position === "left" || position === "above" ? -1 : 1;
  if (!column && !isHorizontal) {
    const reach = Math.max(0, thickness / 2 - scaleByFontSize(fontSize, INNER_GAP_PX) - textWidth / 2);
    return { ...inside, ...pointAcrossAxes(scales, centre + side * reach, range.mid) };
  }
  const gap = isHorizontal ? nearGap : sideGap;
  const besideBar = {
    ...pointAcrossAxes(scales, centre + side * (thickness / 2 + gap), range.mid),
    isOutside: true,
  };
  if (!column) return { ...besideBar, isBeside: false };
  const depth = thickness / 2 - LEADER_DEPTH_EM * fontSize;
  return {
    ...besideBar,
    ...(isHorizontal
      ? { verticalAnchor: side < 0 ? "bottom" : "top" }
      : { textAnchor: side < 0 ? "end" : "start" }),
    isBeside: true,
    leaderTo: pointAcrossAxes(scales, centre + side * depth, range.mid),
  };
}

/** Whether a text centred on this point lies within its segment, in whole lines or with its digits alone. */
export function fitsOnBar(
  scales: ChartScales,
  { x, y }: Point,
  { centre, thickness, range }: SegmentBar,
  text: string,
  label: Label,
  extent: "lines" | "digits" = "lines",
): boolean {
  if (thickness <= 0 || range.size <= 0) return false;
  const fontSize = labelFontSize(label.style);
  const { width, height: linesPx } = measureText(text, fontSize);
  const height = extent === "digits" ? linesPx - DIGIT_AIR_EM * fontSize : linesPx;
  const isHorizontal = isHorizontalChart(scales);
  const [across, along] = isHorizontal ? [y, x] : [x, y];
  const [acrossSize, alongSize] = isHorizontal ? [height, width] : [width, height];
  return (
    Math.abs(across - centre) + acrossSize / 2 <= thickness / 2 + 0.5 &&
    Math.abs(along - range.mid) + alongSize / 2 <= range.size / 2 + 0.5
  );
}
