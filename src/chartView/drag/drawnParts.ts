// Finds the drawn elements that drags move, and reads what their painters have noted on them.

import type { Rect } from "../../base/rect";
import type { AnnotationSpan } from "../../chart/annotations/annotationParts";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../../chart/graphicId";
import type { ChartViewState } from "../chartViewState";
import type { SlotBox } from "../overlay/anchorDots";

/** Selects the elements of one tag or class that carry an id. */
export const partSelector = (element: string, id: GraphicId) =>
  `${element}[${GRAPHIC_ID_ATTRIBUTE}="${CSS.escape(id)}"]`;

export const labelGroup = ({ svg }: ChartViewState, id: GraphicId) =>
  svg.querySelector<SVGGElement>(partSelector("g", id));

/** The two points that the group of an annotation carries in this attribute. */
export function drawnSpan(
  { svg }: ChartViewState,
  id: GraphicId,
  attribute: "data-pv-line" | "data-pv-ends",
): AnnotationSpan | undefined {
  const text = svg.querySelector(partSelector(`g[${attribute}]`, id))?.getAttribute(attribute);
  const numbers = text?.split(",").map(Number.parseFloat) ?? [];
  if (numbers.length !== 4 || !numbers.every(Number.isFinite)) return undefined;
  const [x1, y1, x2, y2] = numbers;
  return { start: { x: x1, y: y1 }, end: { x: x2, y: y2 } };
}

export const withRoundEnds = (box: Rect): SlotBox => ({ ...box, rx: Math.min(box.width, box.height) / 2 });
