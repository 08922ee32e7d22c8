/*
 * Draws finished annotation layouts into SVG groups, joined by key so that a redraw updates
 * existing elements. A first pass over the kinds draws lines, arrow heads, hit lines and drag
 * handles, and a second one draws the labels into a layer group of their own. An annotation with a
 * label thus has two groups, which carry the same graphic id. Positions come from the layouts;
 * nothing is moved here.
 */
import { type Selection, select } from "d3-selection";
import { readableTextColor } from "../../base/color";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { ensurePart, translation } from "../draw/svgElements";
import { setMultilineText } from "../draw/svgText";
import { type Attributes, joinByKey, setAttributes } from "../draw/transitions";
import { type AnnotationGraphic, GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../graphicId";
import type { LineSegment } from "../labels/labelGeometry";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import {
  ANNOTATION_FONT_SIZE,
  ANNOTATION_FONT_WEIGHT,
  type AnnotationLabel,
  type AnnotationLayout,
  type AnnotationSpan,
  annotationLabelRadii,
  arrowHeadPoints,
} from "./annotationParts";
import { drawOffsetHandles } from "./offsetHandles";

/** Width of the invisible line over a thin one, to point at. */
const HIT_WIDTH_PX = 12;
const LABEL_OUTLINE_WIDTH_PX = 0.75;

/** Draws annotations kind by kind, and the labels of all over the lines of all. */
export function drawAnnotations(
  layer: ChartLayer,
  layoutsByKind: Readonly<Record<AnnotationGraphic, readonly AnnotationLayout[]>>,
  ground: string,
) {
  const kinds = Object.entries(layoutsByKind) as [AnnotationGraphic, readonly AnnotationLayout[]][];
  for (const [kind, layouts] of kinds) {
    const lines = ensureLayerGroup(layer, `pv-${kind}-annotations`);
    joinAnnotations(lines, kind, layouts).each(function (layout) {
      drawAnnotationLines(select(this), kind, layout);
    });
  }
  const labels = ensureLayerGroup(layer, "pv-annotation-labels");
  for (const [kind, layouts] of kinds) {
    // Annotations without a label get no group in the label layer.
    const labelled = layouts.filter(({ label }) => label);
    joinAnnotations(labels, kind, labelled).each(function (layout) {
      drawAnnotationLabel(select(this), layout, ground);
    });
  }
}

type AnnotationGroup = Selection<SVGGElement, unknown, null, undefined>;

/**
 * Serves both passes, so line groups and label groups carry the same attributes. `data-pv-line`
 * and `data-pv-ends` hold "x1,y1,x2,y2" rounded to two decimals, and stay undefined for layouts
 * without these spans, such as connectors.
 */
function joinAnnotations(layer: ChartLayer, kind: AnnotationGraphic, layouts: readonly AnnotationLayout[]) {
  return joinByKey(layer, `g.pv-${kind}-annotation`, layouts, ({ graphicId, line, ends }) => ({
    [GRAPHIC_ID_ATTRIBUTE]: graphicId,
    "data-pv-line": line && segmentAttrText(line),
    "data-pv-ends": ends && segmentAttrText(ends),
  })).classed("pv-annotation-horizontal", ({ handle }) => handle?.isHorizontal === true);
}

/**
 * The parts carry the annotation's graphic id themselves, so whichever one is pointed at names the
 * annotation.
 */
function drawAnnotationLines(group: AnnotationGroup, kind: AnnotationGraphic, layout: AnnotationLayout) {
  const id = { [GRAPHIC_ID_ATTRIBUTE]: layout.graphicId };
  joinByKey(group, `line.pv-annotation-line.pv-${kind}-line`, layout.segments, ({ style, ...segment }) => ({
    ...lineEnds(segment),
    stroke: style.stroke,
    "stroke-width": style.strokeWidth,
    "stroke-dasharray": style.strokeDasharray,
    ...id,
  }));
  // A list of one or none lets the join handle a missing arrow head like any other change of data.
  const arrows = layout.arrow ? [{ key: "arrow", ...layout.arrow }] : [];
  joinByKey(group, `polygon.pv-annotation-arrow.pv-${kind}-arrow`, arrows, (arrow) => ({
    points: arrowHeadPoints(arrow, arrow.size),
    fill: arrow.fill,
    ...id,
  }));
  // Comes after the visible lines and reuses their segments, so each has a wider twin. Its stroke
  // is transparent rather than none, because by default SVG shapes without paint receive no
  // pointer events.
  joinByKey(group, `line.pv-ghost-hit.pv-${kind}-line-hit`, layout.segments, (segment) => ({
    ...hitLine(segment),
    ...id,
  }));
  drawOffsetHandles(group, layout.handle ? [layout.handle] : [], layout.graphicId);
}

/**
 * Picks out just the coordinates, so that other fields of a segment, such as its key, don't end up
 * as attributes.
 */
export const lineEnds = ({ x1, y1, x2, y2 }: LineSegment): Attributes => ({ x1, y1, x2, y2 });

/** A thin line's invisible twin that can be pointed at. */
export const hitLine = (line: LineSegment): Attributes => ({
  ...lineEnds(line),
  stroke: "transparent",
  "stroke-width": HIT_WIDTH_PX,
});

/** The two ends of a line as drags read them back from the drawing. */
export const segmentAttrText = ({ start, end }: AnnotationSpan) =>
  [start.x, start.y, end.x, end.y].map((px) => Number(px.toFixed(2))).join(",");

/**
 * The missing background is filled in here, once, because both the bubble's fill and the readable
 * text color depend on it.
 */
function drawAnnotationLabel(group: AnnotationGroup, { label, graphicId }: AnnotationLayout, ground: string) {
  joinByKey(group, "g.pv-annotation-label", label ? [{ key: "label", ...label }] : [], (each) => ({
    transform: translation(each),
    [GRAPHIC_ID_ATTRIBUTE]: graphicId,
  })).each(function (each) {
    drawLabelParts(this, { ...each, background: each.background ?? ground }, graphicId);
  });
}

function drawLabelParts(
  group: SVGGElement,
  datum: AnnotationLabel & { background: string },
  graphicId: GraphicId,
) {
  // Bubble and text add a suffix to the graphic id, which tells them apart from the label group
  // with the plain id. The ellipse has no center set and so lies around the group's origin.
  setAttributes(ensurePart(group, "ellipse", "pv-annotation-label-bg"), {
    ...annotationLabelRadii(datum),
    fill: datum.background,
    stroke: datum.stroke,
    "stroke-width": LABEL_OUTLINE_WIDTH_PX,
    [GRAPHIC_ID_ATTRIBUTE]: `${graphicId}:bubble`,
  });
  const style = datum.label?.style;
  const size = style?.fontSize ?? ANNOTATION_FONT_SIZE;
  // An empty color counts as unset and gives way to one that is readable on the bubble, whereas
  // size, family and weight fall back only when they are null or undefined.
  const text = ensurePart(group, "text", "pv-annotation-label-text");
  setAttributes(text, {
    "text-anchor": "middle",
    "dominant-baseline": "central",
    fill: style?.color || readableTextColor(datum.background),
    "font-size": size,
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? ANNOTATION_FONT_WEIGHT,
    [GRAPHIC_ID_ATTRIBUTE]: `${graphicId}:text`,
  });
  // x is 0 because the group is already translated to the label's place, and the middle anchor
  // centers the text there.
  setMultilineText(text, { text: datum.text, size, x: 0 });
}
