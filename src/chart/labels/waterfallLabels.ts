import { cellNumber, isTotalMarker, isZeroCell } from "../../kernel/model/chartModel";
import { barGroupWidth } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { waterfallContributorCount, waterfallLabelValue, waterfallSteps } from "../marks/waterfall";
import { barLabel, finishBarLabels, type LabelledBar, labelledBars } from "./barLabels";
import type { LabelDatum } from "./labelDatum";
import { hasManualPlacement, labelOffset } from "./labelGeometry";
import { type SegmentLabel, visibleSegmentLabel } from "./segmentLabelParts";
import { fitsOnBar, type SegmentBar, segmentPixelRange } from "./segmentPlacement";
import { stackedSegmentLabels } from "./stackedLabels";
import { totalLabelShown } from "./totalPlacement";

/**
 * The values of the steps. Falling ones are labelled without a sign, as their place says it, unless the format
 * shows the sign of every number.
 */
export function waterfallLabels(model: RenderModel, scales: ChartScales): LabelDatum[] {
  const bars = labelledBars(model, ({ id }, row, index) => {
    const bar = waterfallSegment(model, scales, row, index);
    const format = visibleSegmentLabel(model, id, index)?.format;
    const showsSign = typeof format === "object" && format.sign === "always";
    const value = blockValue(model, row, index, showsSign);
    return bar && !isSaidByTotal(model, index, value) ? { bar, value } : undefined;
  });
  const isAlone = ({ index }: LabelledBar) => waterfallContributorCount(model, index) <= 1;
  const single = bars.filter(isAlone).flatMap((bar) => singleStepLabel(model, scales, bar) ?? []);
  const stacked = bars
    .filter((bar) => !isAlone(bar))
    .flatMap((bar) => {
      const label = barLabel(model, scales, bar, { zeroPx: scales.toPixel(0, 0), isAutoOutside: false });
      return label ? [{ ...label, ...stackState(model, scales, label) }] : [];
    });
  return [...finishBarLabels(model, scales, single), ...stackedSegmentLabels(stacked, model, scales)];
}

/**
 * In its block, or beyond the end that the step leads to when the block is too small. Where the running total stands
 * there, the label stands at the other end.
 */
function singleStepLabel(
  model: RenderModel,
  scales: ChartScales,
  bar: LabelledBar,
): SegmentLabel | undefined {
  const { start, end } = waterfallSteps(model);
  const hasTotal = totalLabelShown(model, bar.index) && waterfallLabelValue(model, bar.index) !== undefined;
  const options = { zeroPx: scales.toPixel(0, (hasTotal ? end : start)[bar.index]), isAutoOutside: false };
  const label = barLabel(model, scales, bar, options);
  if (!label || fitsOnBar(scales, label.place, label.bar, label.text, label.label)) return label;
  return barLabel(model, scales, bar, { ...options, isAutoOutside: true });
}

function stackState(
  model: RenderModel,
  scales: ChartScales,
  { label, text, place, bar, categoryIndex }: SegmentLabel,
) {
  const { top, bottom } = waterfallSteps(model);
  const range = segmentPixelRange(model, scales, 0, bottom[categoryIndex], top[categoryIndex]);
  return {
    column: range && { start: range.mid - range.size / 2, end: range.mid + range.size / 2 },
    isOnBar: fitsOnBar(scales, place, bar, text, label),
    isManual: hasManualPlacement(label, labelOffset(label)),
  };
}

function isSaidByTotal(model: RenderModel, index: number, value: number): boolean {
  const total = waterfallLabelValue(model, index);
  return (
    waterfallContributorCount(model, index) === 1 &&
    total !== undefined &&
    Math.abs(total) === Math.abs(value) &&
    totalLabelShown(model, index)
  );
}

export function blockValue(model: RenderModel, row: number, index: number, isSigned: boolean): number {
  const cell = model.table.values[row]?.[index];
  if (!isTotalMarker(cell)) return isSigned ? cellNumber(cell) : Math.abs(cellNumber(cell));
  const { top, bottom } = waterfallSteps(model);
  return bottom[index] < 0 ? bottom[index] : top[index];
}

export function waterfallSegment(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): SegmentBar | undefined {
  const { assistBySeries, mainBySeries } = waterfallSteps(model);
  const base = assistBySeries[row][index];
  const range = segmentPixelRange(model, scales, 0, base, base + mainBySeries[row][index], {
    isZeroCell: isZeroCell(model.table.values[row]?.[index]),
  });
  return range && { centre: scales.xCat(index), thickness: barGroupWidth(model, scales), range };
}
