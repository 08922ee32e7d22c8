/*
 * Works out text, place and pixel range for the labels of stacked bars, before crowded ones are
 * moved. For each category the stacked values become pixel ranges along the value axis, and each
 * range that shows a label gets its text, a place relative to the segment and the whole column,
 * and flags that tell the later step whether it may move. A first pass uses the usual look; if one
 * label lacks room at the shared position, the whole set is built again with another look.
 */
import { type Rect, rectsOverlap } from "../../base/rect";
import {
  cellNumber,
  isHorizontalSpec,
  isZeroCell,
  type Label,
  seriesValuesHidden,
} from "../../kernel/model/chartModel";
import {
  categoryTotal,
  hundredPercentBases,
  type StackSegment,
  shareOf,
  stackSegments,
} from "../../kernel/values/stacks";
import { barGroupWidth } from "../layout/barGeometry";
import { stackRowsFit } from "../layout/labelRows";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { hundredMarkerBoxes } from "../marks/hundredMarker";
import { type CrowdedLook, labelIn } from "./crowdedLooks";
import { applyLabelOffset, labelFontSize, labelRect, letterBox } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { isCategoryExcluded } from "./labelText";
import { partMovedLabels } from "./movedLabels";
import { hasRoomAt, isBeside } from "./positionRoom";
import {
  type SegmentLabel,
  segmentLabelText,
  segmentSurface,
  visibleSegmentLabel,
} from "./segmentLabelParts";
import {
  type ColumnExtent,
  fitsOnBar,
  type PixelRange,
  type SegmentLabelPlace,
  segmentLabelPlacement,
  segmentPixelRange,
} from "./segmentPlacement";
import { totalLabelShown } from "./totalPlacement";

/** The label of a stacked segment, before crowded ones are moved. */
export interface StackedLabel extends SegmentLabel {
  /**
   * Judged at `place`, without the user's own offset. False doesn't drop the label: it is then a
   * candidate for being moved.
   */
  isOnBar: boolean;
  /**
   * A manual label isn't moved and counts as an obstacle to the others.
   */
  isManual: boolean;
  /**
   * Undefined when no segment of the column has a length on the axis, as when all values are 0; a
   * zero cell can still have a label then.
   */
  column: ColumnExtent | undefined;
}

/** One label per segment that shows one, column by column and from the bottom of each stack upward. */
export const stackedSegmentLabelCandidates = memoByModel((model, scales): StackedLabel[] => {
  const labels = stackLabels(model, scales);
  // Labels with a position of their own aren't asked for room, but the second pass rebuilds them
  // too. An empty list counts as having room.
  const haveRoom = labels.every((label) => label.label.hasOwnPosition || hasRoomThere(model, scales, label));
  return haveRoom ? labels : stackLabels(model, scales, { share: 1, leavesSharedPosition: true });
});

/** Whether a value has room at the position that all share, beside those of its own stack, too. */
function hasRoomThere(model: RenderModel, scales: ChartScales, segment: StackedLabel): boolean {
  const { text, bar, label } = segment;
  const { position, style } = label;
  if (!hasRoomAt(model, scales, position, { text, style })) return false;
  if (isBeside(position)) {
    // Unlike the check before, this one depends on where the label of this segment ends up, the
    // user's offset included.
    const box = letterBox(segmentLabelBox(segment, scales), style);
    return !hundredMarkerBoxes(model, scales).some((marker) => rectsOverlap(marker, box));
  }
  if (position !== "above" && position !== "below") return true;
  // In a horizontal chart the text must be no wider than its segment: 40 px of text fails on 30
  // px. In an upright one the answer is the same for all segments.
  return isHorizontalSpec(model.spec)
    ? measureText(text, labelFontSize(style)).width <= bar.range.size
    : stackRowsFit(model);
}

function stackLabels(
  model: RenderModel,
  scales: ChartScales,
  look: CrowdedLook = { share: 1 },
): StackedLabel[] {
  const { table, spec, categories } = model;
  const family = spec.labels?.segments;
  if (!isStacked(model) || family?.visible !== true) return [];
  const bases = hundredPercentBases(table, spec);
  const thickness = barGroupWidth(model, scales);
  const zeroPx = scales.toPixel(0, 0);

  return categories.flatMap((_, index) => {
    const centre = scales.xCat(index);
    if (isCategoryExcluded(family, index) || !Number.isFinite(centre)) return [];
    const segments = labelledSegments(model, scales, index);
    const column = stackColumnExtent(model, scales, index);
    // Zeros count only when alone, so a column of 5 and 0 is treated as one segment: with its
    // total of 5 shown, the label 5 is dropped while the 0 keeps its own.
    const counted = segments.filter(({ value }) => value !== 0 || segments.length === 1);
    const isOnlyTotal =
      spec.type !== "stackedBar100" && counted.length === 1 && totalLabelShown(model, index);

    const labels = segments.flatMap(({ series, value, range }): StackedLabel[] => {
      const usual = visibleSegmentLabel(model, series.id, index);
      // A column of one segment has its total to say the same.
      if (!usual || (isOnlyTotal && value === categoryTotal(table, spec, index))) return [];
      const label = labelIn(look, usual, model);
      const text = segmentLabelText(model, label, series, index, {
        value,
        share: shareOf(value, bases[index] || 1),
        showsShare: spec.type === "stackedBar100",
        isZeroCell: value === 0,
      });
      const fontSize = labelFontSize(label.style);
      const bar = { centre, thickness, range };
      const textWidth = measureText(text, fontSize).width;
      // With `column` given, "above" in an upright chart starts from the column's end, not the
      // segment's: for a column from 100 to 300 px it lies above 100, even if the segment starts
      // at 180.
      const place = segmentLabelPlacement(scales, bar, {
        position: label.position,
        fontSize,
        textWidth,
        zeroPx,
        column,
      });
      return [
        {
          series,
          categoryIndex: index,
          label,
          text,
          ...segmentSurface(model, series, index),
          bar,
          place,
          column,
          isOnBar: fitsOnBar(scales, place, bar, text, label, isHorizontalSpec(spec) ? "lines" : "digits"),
          isManual: isOffSegment(label, place),
        },
      ];
    });
    // Called per category, so it gets the labels of one column at a time.
    return partMovedLabels(labels, scales);
  });
}

/** Labels that the user has moved off their segments stay where they are. */
export const isOffSegment = (label: Label, place: SegmentLabelPlace) =>
  place.isOutside || label.offset !== undefined;

/** The padded box of a label with the user's own offset. */
export function segmentLabelBox({ label, text, place }: StackedLabel, scales: ChartScales): Rect {
  const shape = {
    text,
    style: label.style,
    textAnchor: place.textAnchor,
    verticalAnchor: place.verticalAnchor,
  };
  const { dx, dy } = applyLabelOffset(label, place, shape, scales.plot);
  return labelRect({ ...shape, x: place.x + dx, y: place.y + dy });
}

/** Range from the lowest to the highest end of a column's segments. */
export function stackColumnExtent(
  model: RenderModel,
  scales: ChartScales,
  categoryIndex: number,
): ColumnExtent | undefined {
  // Zero cells aren't flagged here, so their 2 px never lengthen the column, and axis breaks don't
  // shorten it.
  const ranges = stackSegments(model.table, model.spec, categoryIndex).flatMap(
    ({ bottom, top }) => segmentPixelRange(model, scales, 0, bottom, top) ?? [],
  );
  // Without this, the minimum and maximum of nothing would give infinite ends.
  if (ranges.length === 0) return undefined;
  // Ranges with mid 150 and 110, both of size 40, give 90 to 170.
  return {
    start: Math.min(...ranges.map(({ mid, size }) => mid - size / 2)),
    end: Math.max(...ranges.map(({ mid, size }) => mid + size / 2)),
  };
}

interface LabelledSegment {
  series: RenderSeries;
  value: number;
  /**
   * Clipped to the axis and perhaps just the larger part beside a break, so it can't be converted
   * back to `value`.
   */
  range: PixelRange;
}

/** The segments of a column that have a place for a label. */
function labelledSegments(model: RenderModel, scales: ChartScales, index: number): LabelledSegment[] {
  const { table, spec, series } = model;
  // The row found here indexes both `series` and `table.values`, which therefore have to be in the
  // same order.
  const rows = new Map(series.map(({ id }, row) => [id, row]));
  return stackSegments(table, spec, index).flatMap(({ seriesId, bottom, top }: StackSegment) => {
    // For an unknown series, −1 finds neither cell nor series, and the shape check then drops the
    // segment.
    const row = rows.get(seriesId) ?? -1;
    const cell = table.values[row]?.[index];
    if (series[row]?.shape !== "bar" || seriesValuesHidden(spec, seriesId)) return [];
    const range = segmentPixelRange(model, scales, 0, bottom, top, {
      isZeroCell: isZeroCell(cell),
      avoidBreaks: true,
    });
    return range ? [{ series: series[row], value: cellNumber(cell), range }] : [];
  });
}

export const isStacked = ({ spec: { type } }: RenderModel) =>
  type === "stackedBar" || type === "stackedBar100";
