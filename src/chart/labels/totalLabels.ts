import { type Rect, rectsOverlap } from "../../base/rect";
import { isHorizontalSpec, type LabelPosition } from "../../kernel/model/chartModel";
import { categoryHasBarValue } from "../../kernel/values/stacks";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { hundredMarkerReach } from "../marks/hundredMarker";
import { withSpace } from "./barLabels";
import { keepOffValueAxes } from "./besideAxes";
import { BoxGrid } from "./boxGrid";
import { clusteredLabels } from "./clusteredLabels";
import { type CrowdedLook, fewestHidden, labelIn, SMALLER_LOOKS } from "./crowdedLooks";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import { applyLabelOffset, labelFontSize, labelRect, scaleByFontSize } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { hasManualPlacement, isDrawableLabel, labelText } from "./labelText";
import { lineDots } from "./lineDots";
import { linesAtColumns } from "./linesAtColumns";
import { manualSegmentLabelBoxes } from "./manualSegmentLabels";
import { hasRoomAt, isBeside } from "./positionRoom";
import { shownTotals, totalAnchor, totalLabelPlacement } from "./totalPlacement";

const CLEARANCE_PX = 4;
const MAX_JUMPS = 8;
/** Letters fill only part of their line. */
const LINE_SLACK_EM = 0.2;

/**
 * One label per category at the end of its bars, past the labels and points that stand there already. Those
 * without room beside each other are ghosts.
 */
export const totalLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.labels?.totals?.visible !== true) return [];
  const labels = [
    ...manualSegmentLabelBoxes(model, scales),
    ...clusteredLabels(model, scales)
      .filter(({ ghost }) => !ghost)
      .map(labelRect),
  ];
  return fewestHidden(SMALLER_LOOKS, model.spec.labels.totals.position, (look) =>
    thinOut(
      model.categories.flatMap((_, index) => {
        const label = totalLabel(model, scales, index, look, labels);
        return label && isDrawableLabel(label.datum) ? [label] : [];
      }),
    ),
  );
});

interface TotalLabel {
  datum: LabelDatum;
  /** Index of the category. */
  index: number;
  isManual: boolean;
  /** Half the width of a mekko's column. */
  halfColumn?: number;
  /** There is none at the position that all totals share. */
  hasRoom: boolean;
}

/** Readers look for the last and the first column before all others, and in a mekko for the widest. */
function thinOut(labels: readonly TotalLabel[]): LabelDatum[] {
  const taken = new BoxGrid();
  const ghosts = new Set<TotalLabel>();
  const [first, ...others] = labels;
  const last = others.pop();
  const manual = labels.filter(({ isManual }) => isManual);
  const widestFirst = labels.toSorted((a, b) => (b.halfColumn ?? 0) - (a.halfColumn ?? 0));
  const byRank = first?.halfColumn === undefined ? [last, first, ...others] : widestFirst;
  for (const label of new Set([...manual, ...byRank])) {
    if (!label) continue;
    const { datum } = label;
    const fontSize = labelFontSize(datum.style);
    const text = textRect(datum, measureText(datum.text, fontSize));
    const slackPx = LINE_SLACK_EM * fontSize;
    const box = { ...text, y: text.y + slackPx, height: text.height - 2 * slackPx };
    if (!label.isManual && (!label.hasRoom || taken.meeting(box).length > 0)) ghosts.add(label);
    else taken.add(withSpace(box, fontSize));
  }
  return labels.map((label) =>
    ghosts.has(label) ? { ...label.datum, ghost: true, restoreKey: `totals::${label.index}` } : label.datum,
  );
}

function totalLabel(
  model: RenderModel,
  scales: ChartScales,
  index: number,
  look: CrowdedLook,
  labels: readonly Rect[],
): TotalLabel | undefined {
  const { table, spec, categories } = model;
  const usual = shownTotals(model)[index];
  const anchor = usual && totalAnchor(model, scales, index);
  if (!anchor) return undefined;
  const label = labelIn(look, usual, model);
  const { style, position } = label;
  const isTypedZero = anchor.value === 0 && categoryHasBarValue(table, spec, index);
  const text = labelText(label, { value: anchor.value, categoryName: categories[index] }, isTypedZero);
  const line = linesAtColumns(model, scales).get(index);
  const { x, y, halo, textAnchor, verticalAnchor } = totalLabelPlacement(
    model,
    scales,
    anchor,
    line ? "below" : position,
    labelFontSize(style),
  );
  const isInsideLine = line !== undefined && halo;
  const { dx, dy, leader } = applyLabelOffset(
    label,
    { x, y },
    { text, style, textAnchor, verticalAnchor },
    scales.plot,
  );
  const datum = {
    key: `totals:${index}`,
    graphicId: graphicId.totalLabel(index),
    text,
    style,
    textAnchor,
    verticalAnchor,
    halo: halo || line !== undefined,
    x: x + dx,
    y: y + dy,
    leader,
    color: labelTextColor(style, "#000"),
    background: labelBackground(style) ?? (label.fill ? model.ground : undefined),
    surface: label.fill === undefined ? model.ground : undefined,
  };
  const points = line && !isInsideLine ? [] : lineDots(model, scales);
  const direction = isInsideLine ? -anchor.direction : anchor.direction;
  jumpClear(datum, direction, [...labels, ...points], scales);
  return {
    datum: keepOffValueAxes(datum, model, scales),
    index,
    halfColumn: anchor.halfColumn,
    isManual: hasManualPlacement(label),
    hasRoom: !isTaken(model, position) && hasRoomAt(model, scales, position, datum),
  };
}

/** Beside the end of a lying bar stand its values, and at the height of the totals the mark of the 100 %. */
const isTaken = (model: RenderModel, position: LabelPosition | undefined) =>
  isBeside(position) &&
  (isHorizontalSpec(model.spec)
    ? model.spec.labels?.segments?.visible === true
    : hundredMarkerReach(model, position) > 0);

/** Moves the label past each obstacle in its way. */
function jumpClear(label: LabelDatum, direction: number, obstacles: readonly Rect[], scales: ChartScales) {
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
}
