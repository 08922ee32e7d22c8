import { rectsOverlap } from "../../base/rect";
import { isZeroCell, type LabelPosition, seriesValuesHidden } from "../../kernel/model/chartModel";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { keepOffValueAxes } from "./besideAxes";
import { BoxGrid } from "./boxGrid";
import type { LabelDatum } from "./labelDatum";
import { hasManualPlacement, labelFontSize, labelOffset } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { isCategoryExcluded, isDrawableLabel } from "./labelText";
import {
  finishSegmentLabel,
  type SegmentLabel,
  type SegmentValue,
  segmentLabelText,
  segmentRect,
  segmentSurface,
  visibleSegmentLabel,
} from "./segmentLabelParts";
import { type ColumnExtent, type SegmentBar, segmentLabelPlacement } from "./segmentPlacement";
import { drawnBars } from "./surfaceFills";

// What the labels of clustered bars and of waterfall steps have in common.

/** Letters fill only part of their line, and a label may stick out of its bar a little. */
const LINE_SLACK_PX = 3;
const SIDE_SLACK_PX = 2;

/** A value of one series with the bar that shows it. */
export interface LabelledBar extends SegmentValue {
  series: RenderSeries;
  index: number;
  bar: SegmentBar;
}

/** The bars whose labels are not switched off, as far as `read` finds one. */
export function labelledBars(
  model: RenderModel,
  read: (
    series: RenderSeries,
    row: number,
    index: number,
  ) => Omit<LabelledBar, "series" | "index" | "isZeroCell"> | undefined,
): LabelledBar[] {
  const { spec, table, categories } = model;
  return model.series.flatMap((series, row) => {
    if (series.shape !== "bar" || seriesValuesHidden(spec, series.id)) return [];
    return categories.flatMap((_, index): LabelledBar[] => {
      const found = isCategoryExcluded(spec.labels?.segments, index) ? undefined : read(series, row, index);
      const isZero = isZeroCell(table.values[row]?.[index]);
      return found ? [{ ...found, series, index, isZeroCell: isZero }] : [];
    });
  });
}

/** Nothing for a hidden label. `isAutoOutside` puts an automatic one beyond the end that is farther from zero. */
export function barLabel(
  model: RenderModel,
  scales: ChartScales,
  { series, index, bar, ...value }: LabelledBar,
  options: { zeroPx: number; isAutoOutside: boolean; position?: LabelPosition; column?: ColumnExtent },
): SegmentLabel | undefined {
  const label = visibleSegmentLabel(model, series.id, index);
  if (!label) return undefined;
  const text = segmentLabelText(model, label, series, index, value);
  const fontSize = labelFontSize(label.style);
  const textWidth = measureText(text, fontSize).width;
  const { position } = label;
  const place = segmentLabelPlacement(scales, bar, { position, fontSize, textWidth, ...options });
  return { series, categoryIndex: index, label, text, ...segmentSurface(model, series, index), bar, place };
}

/**
 * Finishes labels in their order of importance. Those that would cover an earlier label or another bar become
 * ghosts, unless the user has put them there.
 */
export function finishBarLabels(
  model: RenderModel,
  scales: ChartScales,
  labels: readonly SegmentLabel[],
): LabelDatum[] {
  const bars = new BoxGrid(drawnBars(model, scales));
  const taken = new BoxGrid();
  const shared = model.spec.labels?.segments?.position;
  return labels.flatMap((label): LabelDatum[] => {
    const datum = keepOffValueAxes(finishSegmentLabel(model, scales, label), model, scales);
    if (!isDrawableLabel(datum)) return [];
    const text = textRect(datum, measureText(datum.text, labelFontSize(datum.style)));
    const box = { ...text, y: text.y + LINE_SLACK_PX, height: text.height - 2 * LINE_SLACK_PX };
    const inner = { ...box, x: box.x + SIDE_SLACK_PX, width: box.width - 2 * SIDE_SLACK_PX };
    const own = segmentRect(scales, label.bar);
    const covers = () =>
      taken.meeting(box).length > 0 || bars.meeting(inner).some((other) => !rectsOverlap(other, own));
    const isManual = hasManualPlacement(label.label, labelOffset(label.label), shared);
    if (!isManual && covers()) {
      return [{ ...datum, ghost: true, restoreKey: `segments:${datum.key}` }];
    }
    taken.add(box);
    return [datum];
  });
}
