import { type Rect, rectsOverlap } from "../../base/rect";
import { isZeroCell, type LabelPosition, seriesValuesHidden } from "../../kernel/model/chartModel";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { keepOffValueAxes } from "./besideAxes";
import { BoxGrid } from "./boxGrid";
import { type CrowdedLook, labelIn } from "./crowdedLooks";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize, unpaddedRect } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { hasManualPlacement, isCategoryExcluded, isDrawableLabel } from "./labelText";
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

// Shared by the labels of clustered bars and of waterfall steps.

/**
 * Letters fill only part of their line, and a label may stick out of its bar a little. Figures that can't get smaller
 * may stand closer.
 */
const LINE_SLACK_EM = { words: 0.2, smallFigures: 0.24 };
const SMALL_FONT_PX = 9;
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

export interface BarLabelOptions {
  /** Position of the value axis' 0, or of the step's start. */
  zeroPx: number;
  isAutoOutside: boolean;
  /** Overrides the label's own position. */
  position?: LabelPosition;
  column?: ColumnExtent;
  look?: CrowdedLook;
}

/** Nothing for a hidden label. `isAutoOutside` puts an automatic one beyond the end that is farther from zero. */
export function barLabel(
  model: RenderModel,
  scales: ChartScales,
  { series, index, bar, ...value }: LabelledBar,
  { look, ...options }: BarLabelOptions,
): SegmentLabel | undefined {
  const usual = visibleSegmentLabel(model, series.id, index);
  if (!usual) return undefined;
  const label = look ? labelIn(look, usual, model) : usual;
  const text = segmentLabelText(model, label, series, index, value);
  const fontSize = labelFontSize(label.style);
  const textWidth = measureText(text, fontSize).width;
  const place = segmentLabelPlacement(scales, bar, {
    position: label.position,
    fontSize,
    textWidth,
    ...options,
  });
  return { series, categoryIndex: index, label, text, ...segmentSurface(model, series, index), bar, place };
}

const FIGURE_SPACE_EM = 0.25;

/** Figures that nearly touch would be read as one. */
export function withSpace(box: Rect, fontSize: number, spaceEm = FIGURE_SPACE_EM): Rect {
  const spacePx = spaceEm * fontSize;
  return { ...box, x: box.x - spacePx, width: box.width + 2 * spacePx };
}

const isTurned = ({ style }: LabelDatum) => Math.abs(style?.rotation ?? 0) === 90;

/** The part of a label's line that its letters fill. */
function lettersOf(label: LabelDatum, isBesideLyingBar: boolean): Rect {
  const fontSize = labelFontSize(label.style);
  const isSmallFigure = isBesideLyingBar && fontSize < SMALL_FONT_PX && !/[gjpqyQ]/.test(label.text);
  const slackPx = LINE_SLACK_EM[isSmallFigure ? "smallFigures" : "words"] * fontSize;
  const [across, down] = isTurned(label) ? [slackPx, 0] : [0, slackPx];
  const { x, y, width, height } = unpaddedRect(label);
  return { x: x + across, y: y + down, width: width - 2 * across, height: height - 2 * down };
}

/**
 * Finishes labels in their order of importance. Those that would cover an earlier label, another bar or one of the
 * `others` become ghosts, unless the user has put them there.
 */
export function* finishBarLabels(
  model: RenderModel,
  scales: ChartScales,
  labels: Iterable<SegmentLabel>,
  { others = [], isClose = false }: { others?: readonly LabelDatum[]; isClose?: boolean } = {},
): Generator<LabelDatum, void> {
  const bars = barGrid(model, scales);
  const isLying = isHorizontalChart(scales);
  const lettersIn = (label: LabelDatum) => lettersOf(label, isLying);
  const taken = new BoxGrid(others.map(lettersIn));
  for (const label of labels) {
    const datum = keepOffValueAxes(finishSegmentLabel(model, scales, label), model, scales);
    if (!isDrawableLabel(datum)) continue;
    const box = lettersIn(datum);
    const inner = { ...box, x: box.x + SIDE_SLACK_PX, width: box.width - 2 * SIDE_SLACK_PX };
    const own = segmentRect(scales, label.bar);
    const covers = () =>
      taken.meeting(box).length > 0 || bars.meeting(inner).some((other) => !rectsOverlap(other, own));
    if (!hasManualPlacement(label.label) && covers()) {
      yield { ...datum, ghost: true, restoreKey: `segments:${datum.key}` };
    } else {
      // Upright figures side by side aren't read as one.
      const spaceEm = isClose ? FIGURE_SPACE_EM / 2 : FIGURE_SPACE_EM;
      taken.add(isTurned(datum) ? box : withSpace(box, labelFontSize(datum.style), spaceEm));
      yield datum;
    }
  }
}

const barGrid = memoByModel((model, scales) => new BoxGrid(drawnBars(model, scales)));
