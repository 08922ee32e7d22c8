import { growRect, type Rect, rectsOverlap } from "../../base/rect";
import { seriesValuesHidden } from "../../kernel/model/chartModel";
import { legendSideExtent } from "../layout/legendLayout";
import { mekkoCategoryTotals } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { BarMark } from "../marks/barMark";
import { mekkoSegments } from "../marks/mekko";
import { seriesLabelRects } from "../marks/seriesLabels";
import { MAX_LABEL_CROWD, MAX_LABEL_DRIFT, separateBoxes } from "./boxSeparation";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { isCategoryExcluded, isDrawableLabel } from "./labelText";
import {
  finishSegmentLabel,
  type SegmentLabel,
  type SegmentLabelMove,
  segmentLabelText,
  segmentSurface,
  visibleSegmentLabel,
} from "./segmentLabelParts";
import { type SegmentBar, segmentLabelPlacement } from "./segmentPlacement";
import { plotWalls } from "./stackedLabels";
import { isOffSegment } from "./stackedSegments";

/** Distance between a segment and a label that is too wide for it. */
const BESIDE_GAP_PX = 6;
/** Distance between the labels of one column. */
const LABEL_GAP_PX = 2;
/** Places of a label beside its usual one, in widths of the widest label of the column. */
const LANES = [0.5, -0.5, 1.5, -1.5, 2.5, -2.5];

/**
 * Shares stand in the middle of their segments. Those that don't fit move aside, or are ghosts: only the last column has
 * free room to its right.
 */
export function mekkoSegmentLabels(model: RenderModel, scales: ChartScales): LabelDatum[] {
  const labels = mekkoSegments(model, scales).flatMap((segment) => mekkoLabel(model, scales, segment) ?? []);
  const settled = labels.filter(({ isManual }) => isManual);
  const crowded: MekkoLabel[] = [];
  for (const column of columnsOf(labels.filter(({ isManual }) => !isManual))) {
    const { seated, unseated } = seatInColumn(column);
    settled.push(...seated);
    crowded.push(...unseated);
  }

  const obstacles = [
    ...plotWalls(scales.plot, "y"),
    ...seriesLabelRects(model, scales),
    ...settled.map(({ box }) => box),
  ];
  const legendPx = legendSideExtent(model, "right");
  const legendX = legendPx > 0 ? model.width - legendPx : Number.POSITIVE_INFINITY;
  const boxes = crowded.map(({ box }) => box);
  const shifts = separateBoxes(boxes, obstacles, "y", {
    maxShift: MAX_LABEL_DRIFT,
    maxCrowd: MAX_LABEL_CROWD,
  });
  const finish = ({ move, ...label }: MekkoLabel) => finishSegmentLabel(model, scales, label, move);
  return [
    ...settled.map(finish),
    ...crowded.map((label, index): LabelDatum => {
      const shift = shifts[index];
      const { besideTarget } = label.move;
      const isOverNext = besideTarget !== undefined && besideTarget.x < scales.plot.right - 2;
      const isOnLegend = besideTarget !== undefined && label.box.x + label.box.width > legendX;
      if (!Number.isNaN(shift) && !isOverNext && !isOnLegend) return finish(shifted(label, 0, shift));
      const ghost = finish(label);
      return { ...ghost, ghost: true, restoreKey: `segments:${ghost.key}` };
    }),
  ].filter(isDrawableLabel);
}

/** A segment in the measures that other charts use; columns of a mekko are always vertical. */
export const mekkoSegmentBar = ({ x, y, width, height }: Rect): SegmentBar => ({
  centre: x + width / 2,
  thickness: width,
  range: { mid: y + height / 2, size: height },
});

interface MekkoLabel extends SegmentLabel {
  segment: Rect;
  /** The text's present box. */
  box: Rect;
  move: SegmentLabelMove;
  isManual: boolean;
}

function mekkoLabel(model: RenderModel, scales: ChartScales, segment: BarMark): MekkoLabel | undefined {
  const { spec } = model;
  const { series, categoryIndex } = segment;
  const label = visibleSegmentLabel(model, series.id, categoryIndex);
  if (!label || seriesValuesHidden(spec, series.id)) return undefined;
  if (isCategoryExcluded(spec.labels?.segments, categoryIndex)) return undefined;

  const value = series.values[categoryIndex];
  const share = value / mekkoCategoryTotals(model)[categoryIndex];
  const text = segmentLabelText(model, label, series, categoryIndex, {
    value,
    share,
    showsShare: true,
    isZeroCell: false,
  });
  const fontSize = labelFontSize(label.style);
  const size = measureText(text, fontSize);
  const bar = mekkoSegmentBar(segment);
  const place = segmentLabelPlacement(scales, bar, {
    position: label.position,
    fontSize,
    textWidth: size.width,
    zeroPx: scales.plot.bottom,
  });
  const placed: MekkoLabel = {
    series,
    categoryIndex,
    label,
    text,
    ...segmentSurface(model, series, categoryIndex),
    bar,
    place,
    segment,
    box: textRect(place, size),
    move: { offset: { dx: 0, dy: 0 } },
    isManual: isOffSegment(label, place),
  };
  if (placed.isManual || size.width <= segment.width) return placed;
  const besideTarget = { x: segment.x + segment.width, y: bar.range.mid };
  return shifted(placed, besideTarget.x + BESIDE_GAP_PX - placed.box.x, 0, besideTarget);
}

function shifted(
  label: MekkoLabel,
  dx: number,
  dy: number,
  besideTarget = label.move.besideTarget,
): MekkoLabel {
  const { offset } = label.move;
  return {
    ...label,
    box: { ...label.box, x: label.box.x + dx, y: label.box.y + dy },
    move: { offset: { dx: offset.dx + dx, dy: offset.dy + dy }, besideTarget },
  };
}

function columnsOf(labels: readonly MekkoLabel[]): MekkoLabel[][] {
  const columns = new Map<number, MekkoLabel[]>();
  for (const label of labels) {
    const column = columns.get(label.categoryIndex);
    if (column) column.push(label);
    else columns.set(label.categoryIndex, [label]);
  }
  return [...columns.values()].map((column) => column.toSorted((a, b) => a.box.y - b.box.y));
}

/** Puts labels of flat segments side by side, as long as they stay over their own segments. */
function seatInColumn(column: readonly MekkoLabel[]) {
  const laneWidth = Math.max(...column.map(({ box }) => box.width)) + LABEL_GAP_PX;
  const seated: MekkoLabel[] = [];
  const unseated: MekkoLabel[] = [];
  const meets = (label: MekkoLabel) => seated.filter((other) => other !== label && touch(label, other));
  const isFree = (label: MekkoLabel, except?: MekkoLabel) =>
    isOverSegment(label) && meets(label).every((other) => other === except);

  // A label that fits its own segment doesn't need the room of others.
  const fits = ({ box, segment }: MekkoLabel) => box.height <= segment.height;
  for (const label of [...column.filter(fits), ...column.filter((each) => !fits(each))]) {
    if (label.move.besideTarget) {
      unseated.push(label);
      continue;
    }
    const met = meets(label);
    if (met.length === 0) {
      seated.push(label);
      continue;
    }
    const [other] = met;
    if (met.length === 1 && other.move.offset.dx === 0) {
      const aside = shifted(other, -laneWidth / 2, 0);
      if (isFree(aside, other)) seated[seated.indexOf(other)] = aside;
    }
    const place = LANES.map((lane) => shifted(label, lane * laneWidth, 0)).find((each) => isFree(each));
    if (place) seated.push(place);
    else unseated.push(label);
  }
  return { seated, unseated };
}

const touch = (a: MekkoLabel, b: MekkoLabel) => rectsOverlap(growRect(a.box, LABEL_GAP_PX / 2), b.box);

const isOverSegment = ({ box, segment }: MekkoLabel) =>
  box.x >= segment.x - 0.5 && box.x + box.width <= segment.x + segment.width + 0.5;
