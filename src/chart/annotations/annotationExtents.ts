import { type Extent, extentOf, type Rect, unionExtent } from "../../base/rect";
import { takesAnnotations } from "../../kernel/model/chartModel";
import { labelRect } from "../labels/labelGeometry";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type AnnotationLayout, annotationLabelRect, segmentRect } from "./annotationParts";
import { storedArrowLayouts } from "./arrowLayouts";
import { layoutConnectorAnnotations } from "./connectors";
import { layoutLevelAnnotations } from "./levels";
import { layoutReferenceLines, type ReferenceLine, referenceLinesAround } from "./referenceLines";
import { layoutTrendlines, type Trendline } from "./trendlines";

/** The extents of all annotation lines and labels. Legends keep clear of them. */
export const annotationExtents = memoByModel((model, scales): Extent[] => {
  if (!model.spec.annotations?.length || !takesAnnotations(model.spec)) return [];
  const { deltas, cagrs } = storedArrowLayouts(model, scales);
  const overBars = [
    ...layoutConnectorAnnotations(model, scales),
    ...layoutLevelAnnotations(model, scales),
    ...deltas,
    ...cagrs,
  ];
  const overPlot = [...layoutReferenceLines(model, scales), ...layoutTrendlines(model, scales)];
  return [...overBars.flatMap(extentsOfParts), ...overPlot.map(extentOfLine)];
});

/** The boxes of all annotation labels. */
export const annotationLabelRects = memoByModel((model, scales): Rect[] => {
  if (!model.spec.annotations?.length || !takesAnnotations(model.spec)) return [];
  const { deltas, cagrs } = storedArrowLayouts(model, scales);
  const overBars = [...layoutLevelAnnotations(model, scales), ...deltas, ...cagrs];
  const overPlot = [...layoutReferenceLines(model, scales), ...layoutTrendlines(model, scales)];
  return [
    ...overBars.flatMap(({ label }) => (label ? [annotationLabelRect(label)] : [])),
    ...overPlot.flatMap(({ label }) => (label ? [labelRect(label)] : [])),
  ];
});

/**
 * How far levels and reference lines reach out of the plot at both ends of the category axis. Their labels may still
 * be moved off data labels. That isn't computed here: it takes long and hardly changes the room.
 */
export function reachBesidePlot(model: RenderModel, scales: ChartScales): { before: number; behind: number } {
  const { plot } = scales;
  const isHorizontal = isHorizontalChart(scales);
  const extents = [
    ...layoutLevelAnnotations(model, scales, []).flatMap(extentsOfParts),
    ...referenceLinesAround(model, scales, []).map(extentOfLine),
  ];
  return {
    before: Math.max(
      0,
      ...extents.map(({ minX, minY }) => (isHorizontal ? plot.top - minY : plot.left - minX)),
    ),
    behind: Math.max(
      0,
      ...extents.map(({ maxX, maxY }) => (isHorizontal ? maxY - plot.bottom : maxX - plot.right)),
    ),
  };
}

function extentsOfParts({ segments, label }: AnnotationLayout): Extent[] {
  const lines = unionExtent(segments.map((segment) => extentOf(segmentRect(segment))));
  return [...(lines ? [lines] : []), ...(label ? [extentOf(annotationLabelRect(label))] : [])];
}

function extentOfLine(line: ReferenceLine | Trendline): Extent {
  const own = extentOf(segmentRect(line));
  return (line.label && unionExtent([own, extentOf(labelRect(line.label))])) ?? own;
}
