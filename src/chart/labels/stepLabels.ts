import { cellNumber, isTotalMarker, isZeroCell, type LabelPosition } from "../../kernel/model/chartModel";
import { barGroupWidth, isHorizontalChart } from "../layout/barGeometry";
import { aboveAxisLabelRoom, belowAxisLabelRoom } from "../layout/labelRows";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { waterfallContributorCount, waterfallLabelValue, waterfallSteps } from "../marks/waterfall";
import { barLabel, type LabelledBar, labelledBars } from "./barLabels";
import type { CrowdedLook } from "./crowdedLooks";
import { labelFontSize } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { hasManualPlacement } from "./labelText";
import { partMovedLabels } from "./movedLabels";
import { type SegmentLabel, visibleSegmentLabel } from "./segmentLabelParts";
import { fitsOnBar, type SegmentBar, segmentPixelRange } from "./segmentPlacement";
import { isOffSegment, type StackedLabel } from "./stackedSegments";
import { totalAnchor, totalLabelShown } from "./totalPlacement";

/**
 * The blocks of a waterfall's steps with their values. Falling steps have no minus sign, as their direction shows it,
 * unless the format prints the sign of every number.
 */
const labelledBlocks = memoByModel((model, scales): LabelledBar[] => {
  if (model.spec.type !== "waterfall" || model.spec.labels?.segments?.visible !== true) return [];
  return labelledBars(model, ({ id }, row, index) => {
    const bar = waterfallSegment(model, scales, row, index);
    const format = visibleSegmentLabel(model, id, index)?.format;
    const showsSign = typeof format === "object" && format.sign === "always";
    const value = blockValue(model, row, index, showsSign);
    return bar && !isSaidByTotal(model, index, value) ? { bar, value } : undefined;
  });
});

const isAlone = (model: RenderModel, { index }: LabelledBar) => waterfallContributorCount(model, index) <= 1;

/** The labels of columns with one block. */
export function* singleStepLabels(
  model: RenderModel,
  scales: ChartScales,
  look: CrowdedLook,
): Generator<SegmentLabel, void> {
  for (const bar of labelledBlocks(model, scales)) {
    const label = isAlone(model, bar) && singleStepLabel(model, scales, bar, look);
    if (label) yield label;
  }
}

/** The labels of columns with several blocks, before crowded ones are moved. */
export const stackedStepLabels = memoByModel((model, scales): StackedLabel[] =>
  model.categories.flatMap((_, index) => {
    const blocks = labelledBlocks(model, scales).filter((bar) => bar.index === index && !isAlone(model, bar));
    const labels = blocks.flatMap((bar) => stackedStepLabel(model, scales, bar) ?? []);
    return partMovedLabels(labels, scales);
  }),
);

/**
 * Places the label in its block or, if that is too small, beyond the end of the step. If the running total is there,
 * the label goes to the other end.
 */
function singleStepLabel(
  model: RenderModel,
  scales: ChartScales,
  bar: LabelledBar,
  look: CrowdedLook,
): SegmentLabel | undefined {
  const zeroPx = scales.toPixel(0, waterfallSteps(model).start[bar.index]);
  const options = { zeroPx, isAutoOutside: false, look };
  const label = barLabel(model, scales, bar, options);
  if (!label || fitsOnBar(scales, label.place, label.bar, label.text, label.label)) return label;
  const total = totalLabelShown(model, bar.index) ? totalAnchor(model, scales, bar.index) : undefined;
  const [before, behind] = isHorizontalChart(scales)
    ? (["left", "right"] as const)
    : (["above", "below"] as const);
  const besideTotal = total && (total.direction > 0 ? before : behind);
  const { position = "auto" } = label.label;
  const isTaken = total !== undefined && position === (total.direction > 0 ? behind : before);
  const yields =
    position === "auto" || position === "middle" || (isTaken && !hasManualPlacement(label.label));
  const labelAt = (place: LabelPosition) =>
    barLabel(model, scales, bar, { ...options, isAutoOutside: true, position: place });
  const outside = labelAt(yields ? (besideTotal ?? "auto") : position);
  if (!outside || !yields || !isOnCategoryNames(outside, model, scales)) return outside;
  return labelAt(besideTotal ? "middle" : OUTWARD[scales.orientation]);
}

/** The side of the bars that is farther from the names of the categories. */
const OUTWARD = { left: "left", right: "right", top: "below", bottom: "above" } as const;

/** The names of the categories begin where the plot ends, or the room that upright charts keep for labels there. */
function isOnCategoryNames(
  { text, label, place }: SegmentLabel,
  model: RenderModel,
  { plot, orientation }: ChartScales,
): boolean {
  const { x, y, width, height } = textRect(place, measureText(text, labelFontSize(label.style)));
  const beyondPx = {
    left: x + width - plot.right,
    right: plot.left - x,
    top: plot.top - y,
    bottom: y + height - plot.bottom,
  }[orientation];
  const keptRoom = orientation === "top" ? aboveAxisLabelRoom : belowAxisLabelRoom;
  return beyondPx > 0 && beyondPx > keptRoom(model);
}

/** The label of one of several blocks in a column. */
function stackedStepLabel(
  model: RenderModel,
  scales: ChartScales,
  bar: LabelledBar,
): StackedLabel | undefined {
  const { top, bottom } = waterfallSteps(model);
  const range = segmentPixelRange(model, scales, 0, bottom[bar.index], top[bar.index]);
  const column = range && { start: range.mid - range.size / 2, end: range.mid + range.size / 2 };
  const label = barLabel(model, scales, bar, { zeroPx: scales.toPixel(0, 0), isAutoOutside: false, column });
  return (
    label && {
      ...label,
      column,
      isOnBar: fitsOnBar(
        scales,
        label.place,
        label.bar,
        label.text,
        label.label,
        isHorizontalChart(scales) ? "lines" : "digits",
      ),
      isManual: isOffSegment(label.label, label.place),
    }
  );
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
