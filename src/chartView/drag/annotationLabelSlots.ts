import type { Point, Rect } from "../../base/rect";
import { annotationLabelRect, labelPoint } from "../../chart/annotations/annotationParts";
import { layoutArrows } from "../../chart/annotations/arrowLayouts";
import { arrowObstacles } from "../../chart/annotations/labelObstacles";
import { layoutTrendlines } from "../../chart/annotations/trendlines";
import { graphicId } from "../../chart/graphicId";
import { labelRect } from "../../chart/labels/labelGeometry";
import type { Annotation, CAGRAnno, DeltaAnno, LabelAt, TrendlineAnno } from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import type { ChartViewState } from "../chartViewState";
import type { SlotBox } from "../overlay/anchorDots";
import { annotationAt, withAnnotation } from "./annotationPreview";
import { drawnSpan, withRoundEnds } from "./drawnParts";
import type { LaidOutChart } from "./trialLayout";

export interface AnnotationLabelSlot extends Point {
  at: LabelAt;
  /** Absent while the label isn't drawn. An arrow may have to rise for it. */
  box?: SlotBox;
}

type WithSlidingLabel = DeltaAnno | CAGRAnno | TrendlineAnno;

const SLOTS: readonly LabelAt[] = ["start", "quarter", "mid", "threeQuarter", "end"];

/** The five places along an arrow or a trendline at which its label may sit. */
export function annotationLabelSlotTargets(view: ChartViewState, index: number): AnnotationLabelSlot[] {
  const { renderModel: model, scales } = view;
  const annotation = annotationAt(view, index);
  if (!model || !scales || !hasSlidingLabel(annotation)) return [];
  const { type } = annotation;
  const id = type === "trendline" ? graphicId.trendline(index) : graphicId.annotation(index, type);
  const line = drawnSpan(view, id, "data-pv-line");
  if (!line) return [];
  return SLOTS.map((at) => {
    const box = trialLabelBox({ model, scales }, index, withLabelAt(annotation, at));
    return { at, ...labelPoint(line, at), box: box && withRoundEnds(box) };
  });
}

/** The box of the label as it is drawn, which isn't always on a slot: a trendline's may look for a free place. */
export function slidingLabelBox(view: ChartViewState, index: number): Rect | undefined {
  const { renderModel: model, scales } = view;
  const annotation = annotationAt(view, index);
  return model && scales && hasSlidingLabel(annotation)
    ? trialLabelBox({ model, scales }, index, annotation)
    : undefined;
}

export function hasSlidingLabel(annotation: Annotation | undefined): annotation is WithSlidingLabel {
  return ["delta", "cagr", "trendline"].includes(annotation?.type ?? "");
}

/**
 * A copy with its label on a slot. A free offset is removed, and the default slot isn't stored, unless labels without
 * one look for a place.
 */
export function withLabelAt(annotation: WithSlidingLabel, at: LabelAt): WithSlidingLabel {
  const { offset: _, ...label } = annotation.label ?? {};
  return withoutUnset({
    ...annotation,
    labelAt: at === "mid" && annotation.type !== "trendline" ? undefined : at,
    label: isEmptyRecord(label) ? undefined : label,
  });
}

function trialLabelBox(
  { model, scales }: LaidOutChart,
  index: number,
  moved: WithSlidingLabel,
): Rect | undefined {
  const trial = withAnnotation(model, index, moved);
  if (moved.type === "trendline") {
    const label = layoutTrendlines(trial, scales).find((line) => line.index === index)?.label;
    return label && labelRect(label);
  }
  const { deltas, cagrs } = layoutArrows(trial, scales, arrowObstacles(model, scales));
  const label = [...deltas, ...cagrs].find((arrow) => arrow.index === index)?.label;
  return label && annotationLabelRect(label);
}
