import { categoryHasBarValue } from "../../kernel/values/stacks";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type Rect, rectsOverlap } from "../rect";
import { clusteredLabels } from "./clusteredLabels";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import { applyLabelOffset, labelFontSize, labelRect, scaleByFontSize } from "./labelGeometry";
import { isDrawableLabel, labelText, resolveItemLabel } from "./labelText";
import { lineDots } from "./lineDots";
import { memoByModel } from "./memoByModel";
import { manualSegmentLabelBoxes } from "./stackedSegments";
import { LABEL_SURFACE_WHITE } from "./surfaceFills";
import { totalAnchor, totalLabelPlace, totalLabelShown } from "./totalPlacement";

const CLEARANCE_PX = 4;
const MAX_JUMPS = 8;

/** One label per category at the end of its bars, past the labels and points that stand there already. */
export const totalLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.labels?.totals?.visible !== true) return [];
  const obstacles = [
    ...manualSegmentLabelBoxes(model, scales),
    ...clusteredLabels(model, scales)
      .filter(({ ghost }) => !ghost)
      .map(labelRect),
    ...lineDots(model, scales),
  ];
  return model.categories.flatMap((_, index) => {
    const label = totalLabel(model, scales, index);
    return label && isDrawableLabel(label) ? [jumpClear(label, obstacles, scales)] : [];
  });
});

interface TotalLabel extends LabelDatum {
  direction: -1 | 1;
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
  };
}

/** Past each obstacle in its way, away from the bar. */
function jumpClear(
  { direction, ...label }: TotalLabel,
  obstacles: readonly Rect[],
  scales: ChartScales,
): LabelDatum {
  const isHorizontal = isHorizontalChart(scales);
  const clearance = scaleByFontSize(labelFontSize(label.style), CLEARANCE_PX);
  for (let jump = 0; jump < MAX_JUMPS; jump++) {
    const box = labelRect(label);
    const met = obstacles.find((obstacle) => rectsOverlap(box, obstacle));
    if (!met) break;
    const [axis, size] = isHorizontal ? (["x", "width"] as const) : (["y", "height"] as const);
    label[axis] +=
      direction < 0
        ? met[axis] - clearance - (box[axis] + box[size])
        : met[axis] + met[size] + clearance - box[axis];
  }
  return label;
}
