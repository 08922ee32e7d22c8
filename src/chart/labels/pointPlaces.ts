import type { Point, Rect } from "../../base/rect";
import type { LabelPosition } from "../../kernel/model/chartModel";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, PlotRect, Viewport } from "../layout/renderModel";
import type { BoxGrid } from "./boxGrid";
import { MAX_LABEL_DRIFT, separateFromObstacles } from "./boxSeparation";
import { type LineBox, runsThrough } from "./crossingLines";
import { labelFontSize, scaleByFontSize } from "./labelGeometry";
import {
  areaOutsidePlot,
  LABEL_SIDES,
  type LabelPlace,
  labelPlacementAt,
  overlapArea,
  placeInPlot,
  textRect,
} from "./labelPlacement";
import type { LineDot } from "./lineDots";
import type { PointItem } from "./pointItems";
import { sizeOn } from "./spreadBoxes";
import { plotWalls } from "./stackedLabels";

/** Distance from a point to its label, and from the label to the edge of the plot. */
export const POINT_GAP_PX = 8;
/** Costs per square pixel of overlap: with a label, with a point, and outside the plot. */
const LABEL_COST = 1;
const DOT_COST = 1.5;
const OUTSIDE_COST = 0.4;
/** Cost of each line that runs through the label. */
const LINE_COST = 45;
/** Cost of leaving the usual side of the point. */
const SIDE_COST = 40;

const gapOf = ({ label }: PointItem) => scaleByFontSize(labelFontSize(label.style), POINT_GAP_PX);

export const usualPlace = (item: PointItem, scales: ChartScales) =>
  pointAutoPlacement(
    scales.plot,
    isHorizontalChart(scales),
    item.size,
    item.point,
    gapOf(item),
    item.label.position,
  );

/** Above the point, or to its right in horizontal charts; on the other side where the plot ends. */
function pointAutoPlacement(
  plot: PlotRect,
  isHorizontal: boolean,
  { width, height }: Viewport,
  point: Point,
  gap: number,
  position: LabelPosition = "auto",
): LabelPlace {
  if (position !== "auto") return labelPlacementAt(position, point, gap);
  const side = isHorizontal
    ? point.x + gap + width > plot.right - gap
      ? "left"
      : "right"
    : point.y - gap - height < plot.top + gap
      ? "below"
      : "above";
  return placeInPlot(
    labelPlacementAt(side, point, gap),
    { width, height },
    plot,
    edgeInset(isHorizontal, gap),
  );
}

/** The first and last point of a line stand on the edges of the plot, and so do their labels. */
const edgeInset = (isHorizontal: boolean, gap: number) =>
  isHorizontal ? { across: gap, down: 0 } : { across: 0, down: gap };

export interface ClearPlace {
  place: LabelPlace;
  /** How far the label must still move along the value axis. */
  shift: number;
  /** The middle of the moved label on the value axis, px. */
  middle: number;
}

/** Nothing when all free places are too far away, or nearer to the start of the value axis than `leastMiddle`. */
export function cheapestPlace(
  item: PointItem,
  usualPlace: LabelPlace,
  scales: ChartScales,
  taken: Pick<BoxGrid, "meeting">,
  dots: BoxGrid<LineDot>,
  pieces: BoxGrid<LineBox>,
  leastMiddle = Number.NEGATIVE_INFINITY,
): ClearPlace | undefined {
  const { size, point, key } = item;
  const { plot } = scales;
  const gap = gapOf(item);
  const inset = edgeInset(isHorizontalChart(scales), gap);
  const costOf = (place: LabelPlace) => {
    const box = textRect(place, size);
    const overlaps = (boxes: readonly Rect[]) =>
      boxes.reduce((sum, other) => sum + overlapArea(box, other), 0);
    return (
      OUTSIDE_COST * areaOutsidePlot(box, plot, inset) +
      LABEL_COST * overlaps(taken.meeting(box)) +
      DOT_COST * overlaps(dots.meeting(box).filter((dot) => dot.key !== key)) +
      LINE_COST * pieces.meeting(box).filter(({ line }) => runsThrough(line, box)).length
    );
  };
  const clearAt = (place: LabelPlace) => {
    const clear = clearPlace(item, place, scales, taken, dots);
    return clear && clear.middle >= leastMiddle ? clear : undefined;
  };
  const optionAt = (place: LabelPlace, sideCost: number) => ({ place, cost: sideCost + costOf(place) });
  const usual = optionAt(usualPlace, 0);
  // No side is cheaper then.
  const clearUsual = usual.cost <= SIDE_COST ? clearAt(usual.place) : undefined;
  if (clearUsual) return clearUsual;
  const sides = LABEL_SIDES.map((side) =>
    optionAt(placeInPlot(labelPlacementAt(side, point, gap), size, plot, inset), SIDE_COST),
  );
  for (const { place } of [usual, ...sides].sort((a, b) => a.cost - b.cost)) {
    const clear = clearAt(place);
    if (clear) return clear;
  }
  return undefined;
}

/** Nothing when the next free place along the value axis is too far away. */
function clearPlace(
  { size, key }: PointItem,
  place: LabelPlace,
  scales: ChartScales,
  taken: Pick<BoxGrid, "meeting">,
  dots: BoxGrid<LineDot>,
): ClearPlace | undefined {
  const axis = isHorizontalChart(scales) ? "x" : "y";
  const box = textRect(place, size);
  const reach =
    axis === "x"
      ? { ...box, x: box.x - MAX_LABEL_DRIFT, width: box.width + 2 * MAX_LABEL_DRIFT }
      : { ...box, y: box.y - MAX_LABEL_DRIFT, height: box.height + 2 * MAX_LABEL_DRIFT };
  const obstacles = [
    ...taken.meeting(reach),
    ...dots.meeting(reach).filter((dot) => dot.key !== key),
    ...plotWalls(scales.plot, axis),
  ];
  const shift = separateFromObstacles(box, obstacles, axis);
  if (Math.abs(shift) > MAX_LABEL_DRIFT) return undefined;
  return { place, shift, middle: box[axis] + box[sizeOn(axis)] / 2 + shift };
}
