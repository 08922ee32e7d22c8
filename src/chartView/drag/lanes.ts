import type { Point } from "../../base/rect";
import { annotationLabelRect } from "../../chart/annotations/annotationParts";
import { annotationLabelObstacles } from "../../chart/annotations/labelObstacles";
import type { LaneTargets } from "../../chart/annotations/laneTargets";
import { layoutLevels, levelLaneTargets } from "../../chart/annotations/levels";
import { referenceLinesAround, refLineLabelLaneTargets } from "../../chart/annotations/referenceLines";
import { graphicId } from "../../chart/graphicId";
import { anchoredLabelRect, labelRect } from "../../chart/labels/labelGeometry";
import type { AnnotationLane } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";
import type { SlotBox } from "../overlay/anchorDots";
import { annotationAt, withAnnotation } from "./annotationPreview";
import { drawnLabelBox, labelGroup, withRoundEnds } from "./drawnParts";

export interface LaneDragInfo {
  horizontal: boolean;
  current: AnnotationLane;
  /** Of the current lane, px on the category axis. */
  rail: number;
  targets: LaneTarget[];
}

export interface LaneTarget extends Point {
  lane: AnnotationLane;
  rail: number;
  /** The label in this lane. */
  box?: SlotBox;
}

export function levelLaneDragInfo(view: ChartViewState, index: number): LaneDragInfo | undefined {
  const { renderModel: model, scales } = view;
  const level = annotationAt(view, index);
  if (!model || !scales || level?.type !== "level") return undefined;
  const obstacles = annotationLabelObstacles(model, scales);
  return laneDragInfo(levelLaneTargets(model, scales, index), (lane) => {
    const layouts = layoutLevels(withAnnotation(model, index, { ...level, lane }), scales, obstacles);
    const label = layouts.find((layout) => layout.index === index)?.label;
    return label && withRoundEnds(annotationLabelRect(label));
  });
}

/** Over a category the label is centred on its lane; at the two ends it stands outside the plot. */
export function refLineLabelLaneDragInfo(view: ChartViewState, index: number): LaneDragInfo | undefined {
  const { renderModel: model, scales } = view;
  const refLine = annotationAt(view, index);
  if (!model || !scales || refLine?.type !== "refLine") return undefined;
  const drawn = drawnLabelBox(labelGroup(view, graphicId.refLine(index, "label")));
  return laneDragInfo(refLineLabelLaneTargets(model, scales, index), (lane, { x, y }) => {
    if (!drawn) return undefined;
    if (typeof lane === "number")
      return anchoredLabelRect(x, y, drawn.width, drawn.height, "middle", "middle");
    const trial = withAnnotation(model, index, { ...refLine, labelLane: lane });
    const lines = referenceLinesAround(trial, scales, annotationLabelObstacles(model, scales));
    const label = lines.find((line) => line.index === index)?.label;
    return label && labelRect(label);
  });
}

function laneDragInfo(
  lanes: LaneTargets | undefined,
  boxIn: (lane: AnnotationLane, point: Point) => SlotBox | undefined,
): LaneDragInfo | undefined {
  if (!lanes) return undefined;
  const { isHorizontal, current, across } = lanes;
  const targets = lanes.candidates.map(({ lane, rail }) => {
    const point = isHorizontal ? { x: across, y: rail } : { x: rail, y: across };
    return { lane, rail, ...point, box: boxIn(lane, point) };
  });
  return { horizontal: isHorizontal, current, rail: lanes.rail, targets };
}
