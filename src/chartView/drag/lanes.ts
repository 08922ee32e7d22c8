/*
 * Works out the lanes into which a level annotation or the label of a reference line can be
 * dragged, and where the label would stand in each. Both exported functions check the type of the
 * annotation, then give `laneDragInfo` the candidate lanes and a callback that finds the label's
 * box. The callbacks lay out a trial model with the lane changed, except where a reference line's
 * lane is a number: there the size of the present label is enough.
 */
import type { Point } from "../../base/rect";
import { annotationLabelRect } from "../../chart/annotations/annotationParts";
import { annotationLabelObstacles } from "../../chart/annotations/labelObstacles";
import type { LaneTargets } from "../../chart/annotations/laneTargets";
import { layoutLevelAnnotations, levelLaneTargets } from "../../chart/annotations/levels";
import {
  layoutReferenceLines,
  type ReferenceLine,
  referenceLinesAround,
  refLineLabelLaneTargets,
} from "../../chart/annotations/referenceLines";
import { anchoredLabelRect, labelRect } from "../../chart/labels/labelGeometry";
import type { AnnotationLane } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";
import type { SlotBox } from "../overlay/anchorDots";
import { annotationAt, withAnnotation } from "./annotationPreview";
import { withRoundEnds } from "./drawnParts";

export interface LaneDragInfo {
  horizontal: boolean;
  current: AnnotationLane;
  targets: LaneTarget[];
}

export interface LaneTarget extends Point {
  lane: AnnotationLane;
  /** The label in this lane. */
  box?: SlotBox;
}

export function levelLaneDragInfo(view: ChartViewState, index: number): LaneDragInfo | undefined {
  const { renderModel: model, scales } = view;
  const level = annotationAt(view, index);
  if (!model || !scales || level?.type !== "level") return undefined;
  // Measured once from the unchanged model, so the label avoids the same obstacles in each trial
  // lane.
  const obstacles = annotationLabelObstacles(model, scales);
  return laneDragInfo(levelLaneTargets(model, scales, index), (lane) => {
    const layouts = layoutLevelAnnotations(
      withAnnotation(model, index, { ...level, lane }),
      scales,
      obstacles,
    );
    // Matched by the annotation's own index, not by its place in the list of layouts. If no label
    // is found, the lane stays a target without a box.
    const label = layouts.find((layout) => layout.index === index)?.label;
    return label && withRoundEnds(annotationLabelRect(label));
  });
}

/** Nothing while the label is hidden. */
export function refLineLabelLaneDragInfo(view: ChartViewState, index: number): LaneDragInfo | undefined {
  const { renderModel: model, scales } = view;
  const refLine = annotationAt(view, index);
  if (!model || !scales || refLine?.type !== "refLine") return undefined;
  const labelIn = (lines: readonly ReferenceLine[]) => {
    const label = lines.find((line) => line.index === index)?.label;
    return label && labelRect(label);
  };
  const label = labelIn(layoutReferenceLines(model, scales));
  if (!label) return undefined;
  return laneDragInfo(refLineLabelLaneTargets(model, scales, index), (lane, { x, y }) => {
    // A numeric lane needs no new layout: a box of the present label's size is centred on the
    // target point.
    if (typeof lane === "number")
      return anchoredLabelRect(x, y, label.width, label.height, "middle", "middle");
    // At the ends of the line the label stands outside the plot, beyond an axis there.
    const trial = withAnnotation(model, index, { ...refLine, labelLane: lane });
    return labelIn(referenceLinesAround(trial, scales, annotationLabelObstacles(model, scales)));
  });
}

function laneDragInfo(
  lanes: LaneTargets | undefined,
  boxIn: (lane: AnnotationLane, point: Point) => SlotBox | undefined,
): LaneDragInfo | undefined {
  if (!lanes) return undefined;
  const { isHorizontal, current, across } = lanes;
  const targets = lanes.candidates.map(({ lane, rail }) => {
    // `rail` differs from lane to lane, while `across` is shared. With across 300 and rail 120,
    // the point is (300, 120) if horizontal and (120, 300) if not.
    const point = isHorizontal ? { x: across, y: rail } : { x: rail, y: across };
    return { lane, ...point, box: boxIn(lane, point) };
  });
  return { horizontal: isHorizontal, current, targets };
}
