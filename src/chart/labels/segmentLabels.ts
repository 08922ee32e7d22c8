import { cellNumber, isTotalMarker, isZeroCell, seriesValuesHidden } from "../../kernel/model/chartModel";
import { hundredPercentBases, shareOf, stackSegments } from "../../kernel/values/stacks";
import { barGroupWidth, clusterBarCentre, clusterWidths } from "../layout/barGeometry";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { markPaint } from "../marks/markPaint";
import { mekkoSegments } from "../marks/mekko";
import { waterfallContributorCount, waterfallLabelValue, waterfallSteps } from "../marks/waterfall";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { isCategoryExcluded, isDrawableLabel } from "./labelText";
import { mekkoSegmentBar, mekkoSegmentLabels } from "./mekkoLabels";
import { memoByModel } from "./memoByModel";
import {
  finishSegmentLabel,
  type SegmentLabel,
  type SegmentValue,
  segmentLabelText,
  visibleSegmentLabel,
} from "./segmentLabel";
import {
  type ColumnExtent,
  SEGMENT_LABEL_POSITIONS,
  type SegmentBar,
  segmentLabelPlace,
  segmentPixelRange,
} from "./segmentPlacement";
import { stackedSegmentLabels } from "./stackedLabels";
import { isStacked, stackColumnExtent } from "./stackedSegments";
import { barSurfaceFills } from "./surfaceFills";
import { totalLabelShown } from "./totalPlacement";

/** The values of bars, stacked segments, waterfall steps and mekko segments. Those without room are ghosts. */
export const segmentLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.labels?.segments?.visible !== true) return [];
  switch (model.spec.type) {
    case "clusteredBar":
      return finished(model, scales, clusteredLabels(model, scales));
    case "waterfall":
      return finished(model, scales, waterfallLabels(model, scales));
    case "stackedBar":
    case "stackedBar100":
      return stackedSegmentLabels(model, scales);
    case "mekko":
      return mekkoSegmentLabels(model, scales);
    default:
      return [];
  }
});

const finished = (model: RenderModel, scales: ChartScales, labels: readonly SegmentLabel[]) => {
  const surfaces = barSurfaceFills(model, scales);
  return labels.map((label) => finishSegmentLabel(scales, surfaces, label)).filter(isDrawableLabel);
};

function clusteredLabels(model: RenderModel, scales: ChartScales): SegmentLabel[] {
  const bases = hundredPercentBases(model.table, model.spec);
  return eachLabelledCell(model, (series, row, index) => {
    const bar = clusterSegment(model, scales, row, index);
    const value = series.values[index] || 0;
    return bar && { bar, value, share: shareOf(value, bases[index]) };
  }).flatMap(({ bar, ...cell }) => {
    const zeroPx = scales.toPixel(cell.series.yAxis, 0);
    return placedLabel(model, scales, cell, bar, { zeroPx, isAutoOutside: true });
  });
}

/** Falling steps are labelled without a sign, as their colour or place says it. */
function waterfallLabels(model: RenderModel, scales: ChartScales): SegmentLabel[] {
  const zeroPx = scales.toPixel(0, 0);
  return eachLabelledCell(model, (_, row, index) => {
    const bar = waterfallSegment(model, scales, row, index);
    const value = waterfallBlockValue(model, row, index);
    const total = waterfallLabelValue(model, index);
    const isSaidByTotal =
      waterfallContributorCount(model, index) === 1 &&
      total !== undefined &&
      Math.abs(total) === Math.abs(value) &&
      totalLabelShown(model, index);
    return bar && !isSaidByTotal ? { bar, value } : undefined;
  }).flatMap(({ bar, ...cell }) => placedLabel(model, scales, cell, bar, { zeroPx }));
}

function waterfallBlockValue(model: RenderModel, row: number, index: number): number {
  const cell = model.table.values[row]?.[index];
  if (!isTotalMarker(cell)) return Math.abs(cellNumber(cell));
  const { top, bottom } = waterfallSteps(model);
  return bottom[index] < 0 ? bottom[index] : top[index];
}

interface LabelledCell extends SegmentValue {
  series: RenderSeries;
  row: number;
  index: number;
}

/** The cells of bars whose labels are not switched off, as far as `read` finds something to label. */
function eachLabelledCell<Cell extends object>(
  model: RenderModel,
  read: (series: RenderSeries, row: number, index: number) => Cell | undefined,
): (Cell & Pick<LabelledCell, "series" | "row" | "index" | "isZeroCell">)[] {
  const { spec, table, categories } = model;
  return model.series.flatMap((series, row) => {
    if (series.shape !== "bar" || seriesValuesHidden(spec, series.id)) return [];
    return categories.flatMap((_, index) => {
      if (isCategoryExcluded(spec.labels?.segments, index)) return [];
      const cell = read(series, row, index);
      return cell
        ? [{ ...cell, series, row, index, isZeroCell: isZeroCell(table.values[row]?.[index]) }]
        : [];
    });
  });
}

function placedLabel(
  model: RenderModel,
  scales: ChartScales,
  { series, index, ...value }: LabelledCell,
  bar: SegmentBar,
  options: { zeroPx: number; isAutoOutside?: boolean },
): SegmentLabel[] {
  const label = visibleSegmentLabel(model, series.id, index);
  if (!label) return [];
  const text = segmentLabelText(model, label, series, index, value);
  const fontSize = labelFontSize(label.style);
  const textWidth = measureText(text, fontSize).width;
  const place = segmentLabelPlace(scales, bar, { position: label.position, fontSize, textWidth, ...options });
  const { fill } = markPaint(model, series, index);
  return [{ series, categoryIndex: index, label, text, fill, bar, place }];
}

function clusterSegment(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): SegmentBar | undefined {
  const { yAxis, values } = model.series[row];
  const isZero = isZeroCell(model.table.values[row]?.[index]);
  const range = segmentPixelRange(model, scales, yAxis, 0, values[index] || 0, { isZeroCell: isZero });
  const centre = clusterBarCentre(model, scales, row, index);
  return range && { centre, thickness: clusterWidths(model, scales).bar, range };
}

function waterfallSegment(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): SegmentBar | undefined {
  const { assistBySeries, mainBySeries } = waterfallSteps(model);
  const base = assistBySeries[row][index];
  const isZero = isZeroCell(model.table.values[row]?.[index]);
  const range = segmentPixelRange(model, scales, 0, base, base + mainBySeries[row][index], {
    isZeroCell: isZero,
  });
  return range && { centre: scales.xCat(index), thickness: barGroupWidth(model, scales), range };
}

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
    const { x, y } = segmentLabelPlace(scales, bar, {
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
