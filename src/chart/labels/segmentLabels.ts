import { isZeroCell } from "../../kernel/model/chartModel";
import { stackSegments } from "../../kernel/values/stacks";
import { barGroupWidth } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { mekkoSegments } from "../marks/mekko";
import { clusteredLabels, clusterSegment } from "./clusteredLabels";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import { mekkoSegmentBar, mekkoSegmentLabels } from "./mekkoLabels";
import { visibleSegmentLabel } from "./segmentLabelParts";
import {
  type ColumnExtent,
  SEGMENT_LABEL_POSITIONS,
  type SegmentBar,
  segmentLabelPlacement,
  segmentPixelRange,
} from "./segmentPlacement";
import { stackedSegmentLabels } from "./stackedLabels";
import { isStacked, stackColumnExtent, stackedSegmentLabelCandidates } from "./stackedSegments";
import { waterfallSegment } from "./stepLabels";
import { waterfallLabels } from "./waterfallLabels";

/** The values of bars, stacked segments, waterfall steps and mekko segments. Those without room are ghosts. */
export const segmentLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.labels?.segments?.visible !== true) return [];
  switch (model.spec.type) {
    case "clusteredBar":
      return clusteredLabels(model, scales);
    case "waterfall":
      return waterfallLabels(model, scales);
    case "stackedBar":
    case "stackedBar100":
      return stackedSegmentLabels(stackedSegmentLabelCandidates(model, scales), model, scales);
    case "mekko":
      return mekkoSegmentLabels(model, scales);
    default:
      return [];
  }
});

function stackedSegment(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): SegmentBar | undefined {
  const { table, spec, series } = model;
  const segment = stackSegments(table, spec, index).find(({ seriesId }) => seriesId === series[row].id);
  const isZero = isZeroCell(table.values[row]?.[index]);
  const range =
    segment && segmentPixelRange(model, scales, 0, segment.bottom, segment.top, { isZeroCell: isZero });
  return range && { centre: scales.xCat(index), thickness: barGroupWidth(model, scales), range };
}

/** Where the label of a segment would stand at each position, for dragging it there. */
export function segmentLabelTargets(
  model: RenderModel,
  scales: ChartScales,
  seriesId: string,
  categoryIndex: number,
) {
  const { spec, series } = model;
  const row = series.findIndex(({ id }) => id === seriesId);
  const place = row < 0 ? undefined : segmentOf(model, scales, row, categoryIndex);
  if (!place) return [];
  const { bar, zeroPx, column } = place;
  const fontSize = labelFontSize(visibleSegmentLabel(model, seriesId, categoryIndex)?.style);
  return SEGMENT_LABEL_POSITIONS.map((position) => {
    const { x, y } = segmentLabelPlacement(scales, bar, {
      position,
      fontSize,
      textWidth: 0,
      zeroPx,
      isAutoOutside: spec.type === "clusteredBar",
      column,
    });
    return { position, x, y };
  });
}

function segmentOf(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): { bar: SegmentBar; zeroPx: number; column?: ColumnExtent } | undefined {
  const withZero = (bar: SegmentBar | undefined, zeroPx: number, column?: ColumnExtent) =>
    bar && { bar, zeroPx, column };
  if (isStacked(model)) {
    const column = stackColumnExtent(model, scales, index);
    return withZero(stackedSegment(model, scales, row, index), scales.toPixel(0, 0), column);
  }
  switch (model.spec.type) {
    case "clusteredBar":
      return withZero(clusterSegment(model, scales, row, index), scales.toPixel(model.series[row].yAxis, 0));
    case "waterfall":
      return withZero(waterfallSegment(model, scales, row, index), scales.toPixel(0, 0));
    case "mekko": {
      const segment = mekkoSegments(model, scales).find(
        (each) => each.series === model.series[row] && each.categoryIndex === index,
      );
      return withZero(segment && mekkoSegmentBar(segment), scales.plot.bottom);
    }
    default:
      return undefined;
  }
}
