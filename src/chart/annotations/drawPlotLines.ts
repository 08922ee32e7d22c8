/*
 * Draws reference lines and trendlines into an overlay layer. The layout modules turn the model
 * and scales into records, and a keyed join gives each record one SVG group. Helpers then fill
 * that group with a visible line, a second line for hits and a label; reference lines also get an
 * arrow. The parts are looked up by class name inside the group, so a repaint works on the same
 * elements, and the graphic ids written on them tell which part was pointed at.
 */
import { select } from "d3-selection";
import type { LineStroke } from "../../kernel/model/styles";
import { updateLabelGroups } from "../draw/labels";
import type { ChartLayer } from "../draw/layers";
import { ensurePart, translation } from "../draw/svgElements";
import { type Attributes, joinByKey, setAttributes, transitionsRun } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId, graphicId } from "../graphicId";
import type { LabelDatum } from "../labels/labelDatum";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { arrowHeadPoints } from "./annotationParts";
import { hitLine, lineEnds, segmentAttrText } from "./drawAnnotations";
import { layoutReferenceLines, type ReferenceLine } from "./referenceLines";
import { layoutTrendlines, type Trendline } from "./trendlines";

/**
 * The head is also outlined with the line's own stroke, which SVG centres on the edge: a 1 px
 * stroke makes the drawn head 0.5 px larger on every side than these figures.
 */
const ARROW_HEAD_LENGTH_PX = 6.5;
const ARROW_HEAD_WIDTH_PX = 5.2;

/** Lines across the plot, each with its label and an arrow from the label's side. */
export function drawReferenceLines(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(overlays, "g.pv-ref-line", layoutReferenceLines(model, scales), ({ index }) => ({
    transform: null,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.refLine(index),
  })).each(function (line) {
    drawLine(this, "pv-ref-line", line, graphicId.refLine(line.index, "line"));
    drawLabelArrow(this, line);
    drawLineLabel(this, "pv-ref-line-label", line.label, model.ground);
  });
}

export function drawTrendlines(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(overlays, "g.pv-trendline", layoutTrendlines(model, scales), ({ index, x1, y1, x2, y2 }) => ({
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.trendline(index),
    "data-pv-line": segmentAttrText({ start: { x: x1, y: y1 }, end: { x: x2, y: y2 } }),
  })).each(function (line) {
    drawLine(this, "pv-trendline", line, graphicId.trendline(line.index, "line"));
    drawLineLabel(this, "pv-trendline-label", line.label, model.ground);
  });
}

function drawLine(group: SVGGElement, className: string, line: ReferenceLine | Trendline, id: GraphicId) {
  // Asked once and used for both lines, so that the visible line and its hit line move together or
  // jump together.
  const animated = transitionsRun();
  const main = ensurePart(group, "line", `${className}-main`);
  setAttributes(
    main,
    { ...lineEnds(line), ...strokeAttributes(line.stroke), [GRAPHIC_ID_ATTRIBUTE]: id },
    animated,
  );
  // The hit line carries the same id as the visible one, so a pointer that meets either of them
  // finds the same graphic.
  const hit = ensurePart(group, "line", `${className}-main-hit`);
  hit.classList.add("pv-ghost-hit");
  setAttributes(hit, { ...hitLine(line), [GRAPHIC_ID_ATTRIBUTE]: id }, animated);
}

function drawLabelArrow(group: SVGGElement, { index, label, arrow, stroke }: ReferenceLine) {
  // Without a label the shaft and head are still laid out and updated, but hidden, so they need no
  // separate removal and are in place when the label returns.
  const display = label ? null : "none";
  const { start, end } = arrow;
  const animated = transitionsRun();
  // The null dash pattern overrides the one spread from `stroke`: the shaft of a dashed reference
  // line stays solid.
  setAttributes(
    ensurePart(group, "line", "pv-ref-line-label-shaft"),
    {
      ...{ x1: start.x, y1: start.y, x2: end.x, y2: end.y },
      ...strokeAttributes({ ...stroke, strokeDasharray: null }),
      display,
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.refLine(index, "label-shaft"),
    },
    animated,
  );
  const head = ensurePart(group, "polygon", "pv-ref-line-label-arrow");
  head.classList.add("pv-annotation-arrow");
  setAttributes(
    head,
    {
      points: arrowHeadPoints(arrow, ARROW_HEAD_LENGTH_PX, ARROW_HEAD_WIDTH_PX),
      fill: stroke.stroke,
      stroke: stroke.stroke,
      "stroke-width": stroke.strokeWidth,
      "stroke-linejoin": "round",
      display,
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.refLine(index, "label-arrow"),
    },
    animated,
  );
}

function drawLineLabel(group: SVGGElement, className: string, label: LabelDatum | undefined, ground: string) {
  const part = ensurePart(group, "g", className);
  if (label) {
    const attributes = { transform: translation(label), [GRAPHIC_ID_ATTRIBUTE]: label.graphicId };
    setAttributes(part, attributes, transitionsRun());
  }
  // The accessor hands over `label` itself, not the datum bound to the group, and it may be
  // undefined. Emptying the group has to come after this call.
  updateLabelGroups(select(part), () => label, ground);
  // With its id, a label that was switched off would still be ringed when its line is selected.
  if (!label) select(part).attr(GRAPHIC_ID_ATTRIBUTE, null).selectAll("*").remove();
}

const strokeAttributes = ({ stroke, strokeWidth, strokeDasharray }: LineStroke): Attributes => ({
  stroke,
  "stroke-width": strokeWidth,
  "stroke-dasharray": strokeDasharray,
});
