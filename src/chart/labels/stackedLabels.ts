import { clamp } from "../../base/clamp";
import { growRect, type Point, type Rect, rectsOverlap } from "../../base/rect";
import { valueAxisBandPx } from "../layout/axisBands";
import { endTitleRoom } from "../layout/axisTitles";
import { isHorizontalChart } from "../layout/barGeometry";
import { hasLegendOnSide } from "../layout/legendLayout";
import type { ChartScales, PlotRect, RenderModel } from "../layout/renderModel";
import { hundredMarkerBoxes } from "../marks/hundredMarker";
import { seriesLabelRects } from "../marks/seriesLabels";
import { BoxGrid } from "./boxGrid";
import { MAX_LABEL_CROWD, MAX_LABEL_DRIFT, nudgeLabelClear, separateBoxes } from "./boxSeparation";
import type { LabelDatum, Offset } from "./labelDatum";
import { labelFontSize, labelRect, scaleByFontSize, TIGHT_PAD_X, tightBox } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { isDrawableLabel } from "./labelText";
import { finishSegmentLabel, segmentRect } from "./segmentLabelParts";
import type { Axis } from "./spreadBoxes";
import { type StackedLabel, segmentLabelBox } from "./stackedSegments";
import { totalLabels } from "./totalLabels";

/** Vertically a label drifts by at most this many of its own heights, as there is a place beside the bar. */
const MAX_DRIFT_HEIGHTS = 1;
/** Distance from the edge of a bar to a label beside it. */
const BESIDE_GAP_EM = 0.85;
/** Labels beside the last bar may take this share of the chart's width: all that is drawn shrinks to make room. */
const MOST_BESIDE_SHARE = 0.2;
/** How far labels may hang below the plot. */
const BELOW_PLOT_PX = 3;
const WALL_PX = 1_000_000;
const LABEL_PAD_PX = 4;
const LETTER_HEIGHT_EM = 0.7;

/** The labels of stacked segments, moved off each other. Those without room become ghosts. */
export function stackedSegmentLabels(
  labels: readonly StackedLabel[],
  model: RenderModel,
  scales: ChartScales,
): LabelDatum[] {
  const moves = declutterStackedLabels(labels, model, scales);
  return labels.flatMap((label, index) => {
    const move = moves[index];
    const datum = finishSegmentLabel(model, scales, label, move);
    if (!isDrawableLabel(datum)) return [];
    return [move.isGhost ? { ...datum, ghost: true, restoreKey: `segments:${datum.key}` } : datum];
  });
}

export interface LabelMove {
  offset: Offset;
  /** End of the leader line of a label beside its bar. */
  besideTarget?: Point;
  /** No free place was found. */
  isGhost: boolean;
}

/**
 * How far each label moves so that none covers another: within its bar or the gap beside it, else, in upright
 * charts, to the right of its bar. Labels that the user placed stay, and so do those that fit on their segment.
 */
function declutterStackedLabels(
  labels: readonly StackedLabel[],
  model: RenderModel,
  scales: ChartScales,
): LabelMove[] {
  const moves = labels.map((): LabelMove => ({ offset: { dx: 0, dy: 0 }, isGhost: false }));
  const boxes = labels.map((label) => tightBox(segmentLabelBox(label, scales)));
  const totals = totalLabels(model, scales)
    .filter(({ ghost }) => !ghost)
    .map((label) => tightBox(labelRect(label)));
  const isFree = (box: Rect) => !totals.some((total) => rectsOverlap(total, box));
  const stays = labels.map(
    (label, index) => label.isManual || (staysOnBar(label, scales) && isFree(boxes[index])),
  );
  const obstacles = [...boxes.filter((_, index) => stays[index]), ...totals];
  const near = new BoxGrid(obstacles);
  const walls = plotWalls(scales.plot, isHorizontalChart(scales) ? "x" : "y", BELOW_PLOT_PX);

  const withoutRoom: number[] = [];
  const lastSide = new Map<number, -1 | 1>();
  labels.forEach((label, index) => {
    if (stays[index] || label.text === "") return;
    const inReach = [
      ...walls,
      ...near.meeting(growRect(boxes[index], Math.max(MAX_LABEL_DRIFT, label.bar.thickness))),
    ];
    const offset =
      fitsAcross(label, scales) &&
      nudgeOffBars(label, boxes[index], inReach, lastSide.get(label.categoryIndex), scales);
    if (!offset) {
      withoutRoom.push(index);
      return;
    }
    moves[index].offset = offset;
    const moved = movedBy(boxes[index], offset);
    obstacles.push(moved);
    near.add(moved);
    const side = Math.sign(isHorizontalChart(scales) ? offset.dy : offset.dx);
    if (side === 1 || side === -1) lastSide.set(label.categoryIndex, side);
  });

  if (isHorizontalChart(scales)) {
    for (const index of withoutRoom) moves[index].isGhost = true;
  } else {
    const crowded = withoutRoom.map((index) => ({ label: labels[index], box: boxes[index] }));
    const others = [...obstacles, ...seriesLabelRects(model, scales), ...hundredMarkerBoxes(model, scales)];
    const isTakenBeside =
      hasLegendOnSide(model, "right") || valueAxisBandPx(model, "y2") > 0 || endTitleRoom(model) > 0;
    const end = isTakenBeside ? scales.plot.right : scales.plot.right + MOST_BESIDE_SHARE * model.width;
    placeLabelsBesideBars(crowded, others, end, scales).forEach((move, position) => {
      moves[withoutRoom[position]] = move;
    });
  }
  return moves;
}

/** Along a horizontal bar, a label keeps off those on both sides. */
function staysOnBar({ isOnBar, text, label, bar }: StackedLabel, scales: ChartScales): boolean {
  if (!isOnBar || !isHorizontalChart(scales)) return isOnBar;
  return measureText(text, labelFontSize(label.style)).width + 1 <= bar.range.size;
}

/** A text may be wider than its bar, but not reach over the next one; on a lying bar it needs the bar's height. */
function fitsAcross({ text, label, bar }: StackedLabel, scales: ChartScales): boolean {
  const fontSize = labelFontSize(label.style);
  if (isHorizontalChart(scales)) return bar.thickness >= LETTER_HEIGHT_EM * fontSize;
  return measureText(text, fontSize).width / 2 <= scales.xCatBandwidth() - bar.thickness / 2;
}

const padOf = (style: StackedLabel["label"]["style"]) => scaleByFontSize(labelFontSize(style), LABEL_PAD_PX);

function nudgeOffBars(
  { label, bar, column, categoryIndex }: StackedLabel,
  box: Rect,
  obstacles: readonly Rect[],
  lastSide: -1 | 1 | undefined,
  scales: ChartScales,
): Offset | undefined {
  const axis: Axis = isHorizontalChart(scales) ? "x" : "y";
  const range = column
    ? { mid: (column.start + column.end) / 2, size: column.end - column.start }
    : bar.range;
  const pad = padOf(label.style);
  const half = bar.thickness / 2;
  const isHorizontal = axis === "x";
  const across = isHorizontal
    ? gapsAround(scales, categoryIndex, bar.centre, half)
    : { start: bar.centre - half, end: bar.centre + half };
  const length = across.end - across.start;
  const along = onOwnSideOfZero(bar, scales);
  return nudgeLabelClear(
    isHorizontal ? { ...box, x: box.x - pad / 2, width: box.width + pad } : box,
    obstacles,
    {
      axis,
      bounds: isHorizontal
        ? { x: along.start, width: along.end - along.start, y: across.start, height: length }
        : { x: across.start, width: length, y: along.start, height: along.end - along.start },
      footprint: segmentRect(scales, { ...bar, range }),
      // Farther along a horizontal bar, the label would lie over the segment of another series.
      maxDrift: Math.min(MAX_LABEL_DRIFT, isHorizontal ? bar.range.size / 2 : MAX_DRIFT_HEIGHTS * box.height),
      avoidSign: lastSide,
    },
  );
}

/** The part of the plot on the segment's side of the zero line: beyond it, its value would be read as negative. */
function onOwnSideOfZero({ range }: StackedLabel["bar"], scales: ChartScales) {
  const { plot } = scales;
  const [start, end] = isHorizontalChart(scales) ? [plot.left, plot.right] : [plot.top, plot.bottom];
  const zeroPx = clamp(scales.toPixel(0, 0), start, end);
  if (Math.abs(range.mid - zeroPx) < 1) return { start, end };
  return range.mid < zeroPx ? { start, end: zeroPx } : { start: zeroPx, end };
}

/** The range around a bar that is free up to its neighbours, within the plot. */
function gapsAround({ plot, xCat }: ChartScales, index: number, centre: number, half: number) {
  return {
    start: Math.min(centre - half, Math.max(plot.top, xCat(index - 1) + half)),
    end: Math.max(centre + half, Math.min(plot.bottom, xCat(index + 1) - half)),
  };
}

interface CrowdedLabel {
  label: StackedLabel;
  box: Rect;
}

/** Places labels to the right of their bars, one below the other, if the next bar or the `end` leaves room. */
function placeLabelsBesideBars(
  crowded: readonly CrowdedLabel[],
  obstacles: readonly Rect[],
  end: number,
  { plot, xCat }: ChartScales,
): LabelMove[] {
  const places = crowded.map(({ label: { bar, label, categoryIndex }, box }) => {
    const x = bar.centre + bar.thickness / 2 + BESIDE_GAP_EM * labelFontSize(label.style) - TIGHT_PAD_X;
    const nextBar = xCat(categoryIndex + 1) - bar.thickness / 2;
    return { ...box, x, hasRoom: x + box.width - TIGHT_PAD_X <= (nextBar < plot.right ? nextBar : end) };
  });
  const free = places.filter(({ hasRoom }) => hasRoom);
  const inTheWay = [...obstacles, ...plotWalls(plot, "y", BELOW_PLOT_PX)];
  const shifts = separateBoxes(free, inTheWay, "y", { maxCrowd: MAX_LABEL_CROWD });
  const placed = new Map(free.map((place, index) => [place, place.y + shifts[index]]));
  return crowded.map(({ label: { bar }, box }, index) => {
    const { x, height } = places[index];
    const y = placed.get(places[index]) ?? Number.NaN;
    if (Number.isNaN(y) || y < plot.top - 0.5 || y + height > plot.bottom + BELOW_PLOT_PX + 0.5) {
      return { offset: { dx: 0, dy: 0 }, isGhost: true };
    }
    return {
      offset: { dx: x - box.x, dy: y - box.y },
      besideTarget: { x: bar.centre + bar.thickness / 2, y: bar.range.mid },
      isGhost: false,
    };
  });
}

/** Keeps labels inside the plot along an axis; `belowPx` lets them hang out at the bottom. */
export function plotWalls({ left, right, top, bottom }: PlotRect, axis: Axis, belowPx = 0): Rect[] {
  if (axis === "y") {
    const across = { x: left - WALL_PX, width: right - left + 2 * WALL_PX, height: WALL_PX };
    return [
      { ...across, y: top - WALL_PX },
      { ...across, y: bottom + belowPx },
    ];
  }
  const across = { y: top - WALL_PX, height: bottom - top + 2 * WALL_PX, width: WALL_PX };
  return [
    { ...across, x: left - WALL_PX },
    { ...across, x: right },
  ];
}

const movedBy = (box: Rect, { dx, dy }: Offset): Rect => ({ ...box, x: box.x + dx, y: box.y + dy });
