import type { Point, Rect } from "../../base/rect";
import type { LineStyle, TextStyle } from "../../kernel/model/chartModel";
import type { ChartLayer } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { type Attributes, setAttributes, transitionsRun } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../graphicId";
import { labelTextColor } from "../labels/labelColors";
import type { TextAnchor } from "../labels/labelDatum";
import { labelFontSize } from "../labels/labelGeometry";
import { dashArray } from "../marks/markPaint";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";

type ShapeTag = "rect" | "path" | "line" | "text";

/** One element of a Gantt drawing. Shapes with the same key always have the same attributes. */
export interface GanttShape {
  key: string;
  tag: ShapeTag;
  attributes: Attributes;
  text?: string;
}

/** Makes a shape selectable. Shapes without it let the pointer through. */
export interface Target {
  id: GraphicId;
  cursor?: "grab" | "ew-resize" | "col-resize";
  /** Further attributes that editing reads. */
  data?: Attributes;
}

export function shape(key: string, tag: ShapeTag, attributes: Attributes, target?: Target): GanttShape {
  return {
    key,
    tag,
    attributes: target
      ? {
          ...attributes,
          [GRAPHIC_ID_ATTRIBUTE]: target.id,
          ...target.data,
          ...(target.cursor && { cursor: target.cursor }),
        }
      : { ...attributes, "pointer-events": "none" },
  };
}

/** An unseen box to point at. */
export const hitArea = (key: string, box: Rect, target: Target): GanttShape =>
  shape(key, "rect", { ...box, fill: "transparent" }, target);

const EDGE_GRAB_WIDTH = 6;

/** A strip over an upright edge, to take hold of it. */
export const edgeStrip = (key: string, x: number, y: number, height: number, target: Target): GanttShape =>
  hitArea(
    key,
    { x: x - EDGE_GRAB_WIDTH / 2, y, width: EDGE_GRAB_WIDTH, height: Math.max(0, height) },
    { cursor: "ew-resize", ...target },
  );

export function line(key: string, from: Point, to: Point, style: LineStyle, target?: Target): GanttShape {
  return shape(
    key,
    "line",
    { x1: from.x, y1: from.y, x2: to.x, y2: to.y, ...stroke({ width: 1, ...style }) },
    target,
  );
}

/** Without a colour or a width there is no line. */
export const stroke = (style: LineStyle | undefined, fallback = "none"): Attributes => ({
  stroke: style?.color ?? (style?.width ? fallback : "none"),
  "stroke-width": style?.width ?? (style?.color ? 1 : null),
  "stroke-dasharray": dashArray(style),
});

export interface TextLook {
  style: TextStyle | undefined;
  /** Used if the style has no colour. */
  color: string;
  anchor?: TextAnchor;
  isBold?: boolean;
}

/** One line of text, centred on its y. */
export function text(
  key: string,
  content: string,
  at: Point,
  { style, color, anchor = "start", isBold = false }: TextLook,
  target?: Target,
): GanttShape {
  const attributes = {
    x: at.x,
    y: at.y,
    fill: labelTextColor(style, color),
    "font-size": labelFontSize(style),
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? (isBold ? "bold" : DEFAULT_FONT_WEIGHT),
    "text-anchor": anchor,
    "dominant-baseline": "central",
  };
  return { ...shape(key, "text", attributes, target), text: content };
}

/** Lines of text, centred on the point as a whole. */
export function textBlock(
  key: string,
  lines: readonly string[],
  at: Point,
  look: TextLook,
  target?: Target,
): GanttShape[] {
  const lineHeight = 1.2 * labelFontSize(look.style);
  const first = at.y - ((lines.length - 1) * lineHeight) / 2;
  return lines.map((each, i) =>
    text(`${key}/line${i}`, each, { x: at.x, y: first + i * lineHeight }, look, target),
  );
}

const drawnElements = new WeakMap<SVGGElement, Map<string, SVGElement>>();

/**
 * Draws the shapes in their order, below whatever else is in the group. The element of a key stays and glides to
 * its new place.
 */
export function joinShapes(layer: ChartLayer, shapes: readonly GanttShape[]) {
  const group = layer.node();
  if (!group) return;
  const before = drawnElements.get(group) ?? new Map<string, SVGElement>();
  const after = new Map<string, SVGElement>();
  const animated = transitionsRun();
  const elements = shapes.map(({ key, tag, attributes, text: content }) => {
    const old = before.get(key);
    const element = old ?? createSvgElement(tag);
    setAttributes(element, attributes, animated && old !== undefined);
    if (content !== undefined && element.textContent !== content) element.textContent = content;
    after.set(key, element);
    return element;
  });
  for (const [key, element] of before) if (!after.has(key)) element.remove();
  let next = group.firstChild;
  for (const element of elements) {
    if (element === next) next = next.nextSibling;
    else group.insertBefore(element, next);
  }
  drawnElements.set(group, after);
}
