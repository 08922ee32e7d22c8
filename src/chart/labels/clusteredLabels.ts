import { isNumericCell } from "../../kernel/model/chartModel";
import { hundredPercentBases, shareOf } from "../../kernel/values/stacks";
import { clusterBarCentre, clusterWidths, isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { storedFontSize } from "../layout/smallText";
import { barLabel, finishBarLabels, labelledBars } from "./barLabels";
import { labelCrossedBySegments, unreadableCount } from "./crossingLines";
import { type CrowdedLook, fewestHidden, SMALLER_LOOKS } from "./crowdedLooks";
import type { LabelDatum } from "./labelDatum";
import { labelFontSize } from "./labelGeometry";
import { measureText } from "./labelPlacement";
import { linePieces } from "./lineDots";
import type { SegmentLabel } from "./segmentLabelParts";
import { type SegmentBar, segmentPixelRange } from "./segmentPlacement";

/** Over thin columns, values are turned upright. */
const TURNED_LOOKS: readonly CrowdedLook[] = SMALLER_LOOKS.map(({ share }) => ({ share, isTurned: true }));
const COLUMN_LOOKS = [...SMALLER_LOOKS.slice(0, 2), ...TURNED_LOOKS];
/** Figures whose size is set stand closer first. */
const SET_SIZE_LOOKS = [SMALLER_LOOKS[0], { share: 1, isClose: true }, ...TURNED_LOOKS];

/**
 * The values of clustered bars, beyond the end of each. Where lines run through them there, all stand in the middle of their
 * bars if more of them can be read then.
 */
export const clusteredLabels = memoByModel((model, scales): LabelDatum[] => {
  const { spec } = model;
  const segments = spec.labels?.segments;
  if (spec.type !== "clusteredBar" || segments?.visible !== true) return [];
  const usual = labelsAtBars(model, scales);
  if ((segments.position ?? "auto") !== "auto" || isHorizontalChart(scales)) return usual;
  const lines = linePieces(model, scales).map(({ line }) => line);
  const isCrossed = (label: LabelDatum) => labelCrossedBySegments(label, lines);
  if (!usual.some(isCrossed)) return usual;
  const labels = { ...spec.labels, segments: { ...segments, position: "middle" as const } };
  const inBars = labelsAtBars({ ...model, spec: { ...spec, labels } }, scales);
  return unreadableCount(inBars, isCrossed) < unreadableCount(usual, isCrossed) ? inBars : usual;
});

/** Where some values find no room in any look, the longest of each cluster come first. */
function labelsAtBars(model: RenderModel, scales: ChartScales): LabelDatum[] {
  const bases = hundredPercentBases(model.table, model.spec);
  const bars = labelledBars(model, (series, row, index) => {
    const bar = clusterSegment(model, scales, row, index);
    const value = series.values[index] || 0;
    return bar && { bar, value, share: shareOf(value, bases[index]) };
  });
  const byLength = bars.toSorted((a, b) => b.bar.range.size - a.bar.range.size);
  const seen = new Map<number, number>();
  const ranks = new Map(
    byLength.map((bar) => {
      const rank = seen.get(bar.index) ?? 0;
      seen.set(bar.index, rank + 1);
      return [bar, rank];
    }),
  );
  const byRank = byLength.toSorted((a, b) => (ranks.get(a) ?? 0) - (ranks.get(b) ?? 0));
  function* labelsIn(look: CrowdedLook) {
    for (const bar of byRank) {
      const zeroPx = scales.toPixel(bar.series.yAxis, 0);
      const options = { zeroPx, isAutoOutside: true, look };
      const label = barLabel(model, scales, bar, options);
      const leaves = label && isLongerThanBar(label, scales);
      const shown = leaves ? barLabel(model, scales, bar, { ...options, position: "auto" }) : label;
      if (shown) yield shown;
    }
  }
  const { position, style } = model.spec.labels?.segments ?? {};
  const columnLooks = storedFontSize(model, style) ? SET_SIZE_LOOKS : COLUMN_LOOKS;
  const looks = isHorizontalChart(scales) ? SMALLER_LOOKS : columnLooks;
  return fewestHidden(looks, position, (look) =>
    finishBarLabels(model, scales, labelsIn(look), { isClose: look.isClose }),
  );
}

/** Values that all stand on their bars leave those that are too short. */
function isLongerThanBar({ text, label, bar }: SegmentLabel, scales: ChartScales): boolean {
  const isBeside = label.position === "left" || label.position === "right";
  const isOnBar = label.position === "middle" || (isBeside && !isHorizontalChart(scales));
  if (!isOnBar || label.hasOwnPosition) return false;
  const { width, height } = measureText(text, labelFontSize(label.style));
  const isUpright = Math.abs(label.style?.rotation ?? 0) === 90;
  return (isHorizontalChart(scales) === isUpright ? height : width) > bar.range.size;
}

export function clusterSegment(
  model: RenderModel,
  scales: ChartScales,
  row: number,
  index: number,
): SegmentBar | undefined {
  const { yAxis, values } = model.series[row];
  const range = segmentPixelRange(model, scales, yAxis, 0, values[index] || 0, {
    // A bar that the axis leaves out has its value at the axis, too.
    isZeroCell: isNumericCell(model.table.values[row]?.[index]),
  });
  const centre = clusterBarCentre(model, scales, row, index);
  return range && { centre, thickness: clusterWidths(model, scales).bar, range };
}
