import { type Rect, rectsOverlap } from "../../base/rect";
import type { LabelItemKey } from "../../kernel/model/chartModel";
import { categoryHasBarValue } from "../../kernel/values/stacks";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { BoxGrid } from "./boxGrid";
import { clusteredLabels } from "./clusteredLabels";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import {
  applyLabelOffset,
  hasManualPlacement,
  labelFontSize,
  labelOffset,
  labelRect,
  scaleByFontSize,
} from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { isDrawableLabel, labelText, resolveItemLabel } from "./labelText";
import { lineDots } from "./lineDots";
import { manualSegmentLabelBoxes } from "./stackedSegments";
import { LABEL_SURFACE_WHITE } from "./surfaceFills";
import { totalAnchor, totalLabelPlace, totalLabelShown } from "./totalPlacement";

const CLEARANCE_PX = 4;
const MAX_JUMPS = 8;
/** Letters fill only part of their line. */
const LINE_SLACK_PX = 3;

/**
 * One label per category at the end of its bars, past the labels and points that stand there already. Those
 * without room beside each other are ghosts.
 */
export const totalLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.labels?.totals?.visible !== true) return [];
  const obstacles = [
    ...manualSegmentLabelBoxes(model, scales),
    ...clusteredLabels(model, scales)
      .filter(({ ghost }) => !ghost)
      .map(labelRect),
    ...lineDots(model, scales),
  ];
  const labels = model.categories.flatMap((_, index) => {
    const label = totalLabel(model, scales, index);
    return label && isDrawableLabel(label) ? [jumpClear(label, obstacles, scales)] : [];
  });
  return thinOut(labels);
});

interface TotalLabel extends LabelDatum {
  direction: -1 | 1;
  restoreKey: LabelItemKey;
  isManual: boolean;
}

/** Readers look for the last and the first column before all others. */
function thinOut(labels: readonly TotalLabel[]): LabelDatum[] {
  const taken = new BoxGrid();
  const ghosts = new Set<TotalLabel>();
  const [first, ...others] = labels;
  const last = others.pop();
  const manual = labels.filter(({ isManual }) => isManual);
  for (const label of new Set([...manual, last, first, ...others])) {
    if (!label) continue;
    const text = textRect(label, measureText(label.text, labelFontSize(label.style)));
    const box = { ...text, y: text.y + LINE_SLACK_PX, height: text.height - 2 * LINE_SLACK_PX };
    if (!label.isManual && taken.meeting(box).length > 0) ghosts.add(label);
    else taken.add(box);
  }
  return labels.map((label) => {
    const { direction: _, isManual: _isManual, restoreKey, ...datum } = label;
    return ghosts.has(label) ? { ...datum, ghost: true, restoreKey } : datum;
  });
}

function totalLabel(model: RenderModel, scales: ChartScales, index: number): TotalLabel | undefined {
  const { table, spec, categories } = model;
  const family = spec.labels?.totals;
  const anchor = family && totalLabelShown(model, index) && totalAnchor(model, scales, index);
  if (!anchor) return undefined;
  const label = resolveItemLabel(model, family, "totals", "", index);
  const { style } = label;
  const isTypedZero = anchor.value === 0 && categoryHasBarValue(table, spec, index);
  const text = labelText(label, { value: anchor.value, categoryName: categories[index] }, isTypedZero);
  const { x, y, halo, ...anchors } = totalLabelPlace(
    model,
    scales,
    anchor,
    label.position,
    labelFontSize(style),
  );
  const { dx, dy, leader } = applyLabelOffset(label, { x, y }, { text, style, ...anchors }, scales.plot);
  return {
    key: `totals:${index}`,
    graphicId: graphicId.totalLabel(index),
    text,
    style,
    ...anchors,
    halo,
    x: x + dx,
    y: y + dy,
    leader,
    color: labelTextColor(style, "#000"),
    background: labelBackground(style) ?? (label.fill ? LABEL_SURFACE_WHITE : undefined),
    surface: label.fill === undefined ? LABEL_SURFACE_WHITE : undefined,
    direction: anchor.direction,
    restoreKey: `totals::${index}`,
    isManual: hasManualPlacement(label, labelOffset(label)),
  };
}

/** Past each obstacle in its way, away from the bar. */
function jumpClear(total: TotalLabel, obstacles: readonly Rect[], scales: ChartScales): TotalLabel {
  const label = { ...total };
  const isHorizontal = isHorizontalChart(scales);
  const clearance = scaleByFontSize(labelFontSize(label.style), CLEARANCE_PX);
  for (let jump = 0; jump < MAX_JUMPS; jump++) {
    const box = labelRect(label);
    const met = obstacles.find((obstacle) => rectsOverlap(box, obstacle));
    if (!met) break;
    const [axis, size] = isHorizontal ? (["x", "width"] as const) : (["y", "height"] as const);
    label[axis] +=
      label.direction < 0
        ? met[axis] - clearance - (box[axis] + box[size])
        : met[axis] + met[size] + clearance - box[axis];
  }
  return label;
}
