import type { AnnotationLane } from "../../kernel/model/chartModel";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";

/** The lanes along the category axis into which a part of an annotation may be dropped. */
export interface LaneTargets {
  isHorizontal: boolean;
  current: AnnotationLane;
  /** Position of the current lane, in px along the category axis. */
  rail: number;
  /** The middle of the part, px on the value axis. */
  across: number;
  candidates: { lane: AnnotationLane; rail: number }[];
}

export function laneTargets(
  { categories }: RenderModel,
  scales: ChartScales,
  current: AnnotationLane,
  across: number,
  railAt: (lane: AnnotationLane) => number,
): LaneTargets {
  const onCategories = categories.flatMap((_, index) => (index > 0 ? [index - 0.5, index] : [index]));
  const lanes: AnnotationLane[] = ["left", ...onCategories, "right"];
  return {
    isHorizontal: isHorizontalChart(scales),
    current,
    rail: railAt(current),
    across,
    candidates: lanes.map((lane) => ({ lane, rail: railAt(lane) })),
  };
}

/** On a category or halfway between two. */
export function isCategoryLane(
  { categories }: RenderModel,
  lane: AnnotationLane | undefined,
): lane is number {
  return (
    typeof lane === "number" &&
    lane >= 0 &&
    lane <= categories.length - 1 &&
    (Number.isInteger(lane) || Number.isInteger(lane + 0.5))
  );
}
