import type { Point } from "../../base/rect";
import { labelPoint } from "../../chart/annotations/annotationParts";
import { layoutTrendlines } from "../../chart/annotations/trendlines";
import { ownBox } from "../../chart/draw/contentBounds";
import { graphicId } from "../../chart/graphicId";
import { labelRect } from "../../chart/labels/labelGeometry";
import type { LabelAt, TrendlineAnno } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";
import type { SlotBox } from "../overlay/anchorDots";
import { annotationAt, withAnnotation } from "./annotationPreview";
import { drawnSpan, partSelector, withRoundEnds } from "./drawnParts";

export interface AnnotationLabelSlot extends Point {
  at: LabelAt;
  /** Absent while the label isn't drawn. */
  box?: SlotBox;
}

const SLOTS: readonly LabelAt[] = ["start", "quarter", "mid", "threeQuarter", "end"];

/** The five places along an arrow or a trendline at which its label may sit. */
export function annotationLabelSlotTargets(view: ChartViewState, index: number): AnnotationLabelSlot[] {
  const annotation = annotationAt(view, index);
  if (annotation?.type === "trendline") return trendlineSlots(view, index, annotation);
  if (annotation?.type !== "delta" && annotation?.type !== "cagr") return [];
  const line = drawnSpan(view, graphicId.annotation(index, annotation.type), "data-pv-line");
  if (!line) return [];
  const label = view.svg.querySelector<SVGGElement>(annotationLabelSelector(index, annotation.type));
  const drawn = label && ownBox(label);
  return SLOTS.map((at) => {
    const { x, y } = labelPoint(line, at);
    if (!drawn?.width) return { at, x, y };
    const { width, height } = drawn;
    return { at, x, y, box: withRoundEnds({ x: x + drawn.x, y: y + drawn.y, width, height }) };
  });
}

export const annotationLabelSelector = (index: number, type: "delta" | "cagr" | "trendline") =>
  type === "trendline"
    ? partSelector("g.pv-trendline-label", graphicId.trendline(index, "label"))
    : partSelector("g.pv-annotation-label", graphicId.annotation(index, type));

/** This label stands beside its line, and differently at each slot: the boxes come from trial layouts. */
function trendlineSlots(
  view: ChartViewState,
  index: number,
  trendline: TrendlineAnno,
): AnnotationLabelSlot[] {
  const { renderModel: model, scales } = view;
  const line = drawnSpan(view, graphicId.trendline(index), "data-pv-line");
  if (!model || !scales || !line) return [];
  return SLOTS.map((at) => {
    const moved = { ...trendline, labelAt: at, label: { ...trendline.label, offset: undefined } };
    const lines = layoutTrendlines(withAnnotation(model, index, moved), scales);
    const label = lines.find((each) => each.index === index)?.label;
    return { at, ...labelPoint(line, at), box: label && withRoundEnds(labelRect(label)) };
  });
}
