// Between data values and pixels. View coordinates start at the top left of the drawn content.

import type { Point } from "../base/rect";
import { measureAxisBreakStub } from "../chart/annotations/axisBreaks";
import { isHorizontalChart } from "../chart/layout/barGeometry";
import type { ChartScales, RenderModel, ValueScale } from "../chart/layout/renderModel";
import { isHorizontalSpec, isTopOriented } from "../kernel/model/chartModel";
import { hasNumericXAxis } from "../kernel/values/categories";

/** Category index (or x value) and value; on horizontal charts value and category index. */
export type AxisPair = readonly [number, number];

export interface AxisFinder {
  /** 1 is the second value axis. */
  yAxisIndex?: number;
}

/** The place at which a value axis or a numeric x axis would be broken. */
export interface AxisBreakClick {
  axis: "x" | "y";
  value: number;
  unitsPerPx: number;
  /** Length of the axis. */
  spanPx: number;
  /** Least length of the axis on each side of the cut. */
  stubPx: number;
}

/** How near to the x axis a click belongs to it. */
const X_AXIS_REACH_PX = 6;
const X_BREAK_STUB_PX = 6;

export function pairToPixel(
  scales: ChartScales,
  origin: Point,
  { yAxisIndex }: AxisFinder,
  [first, second]: AxisPair,
): [x: number, y: number] {
  const axis = yAxisIndex === 1 ? 1 : 0;
  const [x, y] = isHorizontalChart(scales)
    ? [scales.toPixel(axis, first), scales.xCat(second)]
    : [scales.xCat(first), scales.toPixel(axis, second)];
  return [x - origin.x, y - origin.y];
}

export function pixelToPair(
  scales: ChartScales,
  origin: Point,
  { yAxisIndex }: AxisFinder,
  [viewX, viewY]: AxisPair,
): [number, number] {
  const [x, y] = [viewX + origin.x, viewY + origin.y];
  const value = (px: number) =>
    yAxisIndex === 1 && scales.yRight ? scales.yRight.invert(px) : scales.yInverse(scales.yLeft.invert(px));
  return isHorizontalChart(scales) ? [value(x), scales.xCatInvert(y)] : [scales.xCatInvert(x), value(y)];
}

/** The axis and value that a click, in chart coordinates, would break. */
export function axisBreakAt(
  model: RenderModel,
  scales: ChartScales,
  { x, y }: Point,
): AxisBreakClick | undefined {
  const { spec } = model;
  const { xNumeric, yLeft, plot } = scales;
  if (xNumeric && hasNumericXAxis(spec, model.categories)) {
    const isNearAxis = isTopOriented(spec)
      ? y <= plot.top + X_AXIS_REACH_PX
      : y >= plot.bottom - X_AXIS_REACH_PX;
    const value = scales.xInverse(xNumeric.invert(x));
    if (isNearAxis && Number.isFinite(value)) {
      return { axis: "x", value, ...extentsOf(xNumeric), stubPx: X_BREAK_STUB_PX };
    }
  }
  const value = scales.yInverse(yLeft.invert(isHorizontalSpec(spec) ? x : y));
  if (!Number.isFinite(value)) return undefined;
  return { axis: "y", value, ...extentsOf(yLeft), stubPx: measureAxisBreakStub(model, scales) };
}

function extentsOf(scale: ValueScale) {
  const [low, high] = scale.domain();
  const [start, end] = scale.range();
  const spanPx = Math.abs(end - start);
  return { spanPx, unitsPerPx: spanPx === 0 ? 0 : Math.abs(high - low) / spanPx };
}
