// The totals of columns. `npm run counts -- linesOverColumns` tells how many are read as such where lines run over the
// columns: run it before and after a change.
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
import { MAX_LABEL_DRIFT } from "./boxSeparation";
import { clusteredLabels } from "./clusteredLabels";
import { type CrossingLine, isStruckThrough, unreadableCount } from "./crossingLines";
import { type CrowdedLook, fewestHidden, labelIn, SMALLER_LOOKS } from "./crowdedLooks";
import { labelBackground, labelTextColor } from "./labelColors";
import type { LabelDatum } from "./labelDatum";
import { applyLabelOffset, labelFontSize, labelRect, scaleByFontSize, tightBox } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import { hasChosenPlace, hasManualPlacement, isDrawableLabel, labelText } from "./labelText";
import { lineDots, linePieces } from "./lineDots";
import { manualSegmentLabelBoxes } from "./manualSegmentLabels";
import { pointItems } from "./pointItems";
import { hasRoomAt, isBeside } from "./positionRoom";
import { shownTotals, totalAnchor, totalLabelPlacement } from "./totalPlacement";

const CLEARANCE_PX = 4;
const MAX_JUMPS = 8;
/** Letters fill only part of their line. */
const LINE_SLACK_EM = 0.2;

/**
 * One label per category at the end of its bars. Where lines run through totals over stacked columns, all totals stand inside,
 * unless lines run through more of them there: in one order with the values of the lines, each figure is read as what it is. A
 * total that a line still runs through moves nearer to its column, inside it if the lines print no values, or past the line,
 * whichever is free first.
 */
export const totalLabels = memoByModel((model, scales): LabelDatum[] => {
  const usual = totalsAt(model, scales);
  if (!hasStackedColumns(model, scales)) return usual;
  const lines = linePieces(model, scales).map(({ line }) => line);
  const isStruck = (label: LabelDatum) => isStruckThrough(label, lines);
  if (!usual.some(isStruck)) return usual;
  const inside = totalsAt(model, scales, true);
  const labels = unreadableCount(inside, isStruck) <= unreadableCount(usual, isStruck) ? inside : usual;
  const isAlone = pointItems(model, scales).length === 0;
  const placed = [...labels];
  for (const [i, label] of labels.entries()) {
    if (!isStruck(label)) continue;
    const others = placed
      .filter((other, j) => j !== i && !other.ghost)
      .map((other) => tightBox(labelRect(other)));
    const isFree = (place: LabelDatum) =>
      !place.ghost &&
      !isStruck(place) &&
      !others.some((box) => rectsOverlap(box, tightBox(labelRect(place))));
    const places = [nearerToEnd(label), ...(isAlone ? [inside[i]] : []), pastLines(label, lines)];
    placed[i] = places.find(isFree) ?? label;
  }
  return placed;
});

/** Leaves no more than the air under its digits between the label and the end of its column. */
function nearerToEnd(label: LabelDatum): LabelDatum {
  const gap = scaleByFontSize(labelFontSize(label.style), CLEARANCE_PX);
  return { ...label, y: label.y + (label.verticalAnchor === "top" ? -gap : gap) };
}

/** Moves the label farther from the end of its column, until no line runs through it. */
function pastLines(label: LabelDatum, lines: readonly CrossingLine[]): LabelDatum {
  const step = label.verticalAnchor === "top" ? 1 : -1;
  const moved = { ...label };
  for (let px = 0; px < MAX_LABEL_DRIFT && isStruckThrough(moved, lines); px++) moved.y += step;
  return moved;
}

const hasStackedColumns = ({ spec }: RenderModel, scales: ChartScales) =>
  spec.type === "stackedBar" && !isHorizontalChart(scales);

/**
 * The totals past the labels that stand there already, and past the points of lines unless the columns are stacked. Those
 * without room beside each other are ghosts.
 */
function totalsAt(model: RenderModel, scales: ChartScales, standsInside = false): LabelDatum[] {
  if (model.spec.labels?.totals?.visible !== true) return [];
  const obstacles = [
    ...manualSegmentLabelBoxes(model, scales),
    ...clusteredLabels(model, scales)
      .filter(({ ghost }) => !ghost)
      .map(labelRect),
    ...(hasStackedColumns(model, scales) ? [] : lineDots(model, scales)),
  ];
  return fewestHidden(SMALLER_LOOKS, model.spec.labels.totals.position, (look) =>
    thinOut(
      model.categories.flatMap((_, index) => {
        const label = totalLabel(model, scales, index, look, obstacles, standsInside);
        return label && isDrawableLabel(label.datum) ? [label] : [];
      }),
    ),
  );
}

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
  obstacles: readonly Rect[],
  standsInside: boolean,
): TotalLabel | undefined {
  const { table, spec, categories } = model;
  const usual = shownTotals(model)[index];
  const anchor = usual && totalAnchor(model, scales, index);
  if (!anchor) return undefined;
  const label = labelIn(look, usual, model);
  const { style, position } = label;
  const isTypedZero = anchor.value === 0 && categoryHasBarValue(table, spec, index);
  const text = labelText(label, { value: anchor.value, categoryName: categories[index] }, isTypedZero);
  const isUnderLines = standsInside && !hasChosenPlace(label);
  const { x, y, halo, textAnchor, verticalAnchor } = totalLabelPlacement(
    model,
    scales,
    anchor,
    isUnderLines ? "below" : position,
    labelFontSize(style),
    isUnderLines,
  );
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
    halo,
    x: x + dx,
    y: y + dy,
    leader,
    color: labelTextColor(style, "#000"),
    background: labelBackground(style) ?? (label.fill ? model.ground : undefined),
    surface: label.fill === undefined ? model.ground : undefined,
  };
  jumpClear(datum, anchor.direction, obstacles, scales);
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
