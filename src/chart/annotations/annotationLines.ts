import type { Point } from "../../base/rect";
import { takesAnnotations } from "../../kernel/model/chartModel";
import type { CrossingLine } from "../labels/crossingLines";
import { memoByModel } from "../layout/memoByModel";
import { storedArrowLayouts } from "./arrowLayouts";
import { cutCorners, layoutAxisBreakCuts } from "./axisBreaks";
import { layoutConnectorAnnotations } from "./connectors";
import { layoutLevelAnnotations } from "./levels";
import { layoutReferenceLines } from "./referenceLines";

/** Every line that the annotations of a chart draw; data labels in their way get a backdrop. */
export const annotationObstacleSegments = memoByModel((model, scales): CrossingLine[] => {
  if (!model.spec.annotations?.length || !takesAnnotations(model.spec)) return [];
  const referenceLines = layoutReferenceLines(model, scales).flatMap((line) => {
    const width = line.stroke.strokeWidth;
    const { start, end } = line.arrow;
    return [{ ...line, width }, ...(line.label ? [lineBetween(start, end, width)] : [])];
  });
  const { deltas, cagrs } = storedArrowLayouts(model, scales);
  const others = [
    ...layoutLevelAnnotations(model, scales),
    ...layoutConnectorAnnotations(model, scales),
    ...deltas,
    ...cagrs,
  ];
  const cutEdges = layoutAxisBreakCuts(model, scales).flatMap((cut) =>
    Object.values(cutCorners(cut)).map(([start, end]) =>
      lineBetween(start, end, cut.annotation.line?.width ?? 1),
    ),
  );
  return [
    ...referenceLines,
    ...others.flatMap(({ segments }) =>
      segments.map((segment) => ({ ...segment, width: segment.style.strokeWidth })),
    ),
    ...cutEdges,
  ];
});

const lineBetween = (start: Point, end: Point, width: number): CrossingLine => ({
  x1: start.x,
  y1: start.y,
  x2: end.x,
  y2: end.y,
  width,
});
