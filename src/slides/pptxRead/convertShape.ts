// Shapes, text boxes, lines and connectors of a file as elements of a slide.
import {
  newId,
  type PlaceholderElement,
  type PlaceholderIntent,
  type ShapeElement,
  type ShapeType,
  type SlideElement,
  type TextElement,
} from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { connectorPath, customGeometryPath } from "../geometry/customGeometry";
import { readAdjustValues, xmlAttr, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import { presetShapePath } from "../geometry/presetShapes";
import { resolveOoxmlColor } from "./colors";
import { type FillRecord, readShadow, readStroke, type StrokeRecord, shapeFill } from "./fills";
import { placeFrame, placeLine, type StageFrame, xmlFlag } from "./frames";
import type { ImportContext } from "./importContext";
import { loadPicture } from "./pictureStore";
import {
  inheritedBox,
  inheritedShapes,
  type Placeholder,
  placeholderOf,
  placeholderRef,
  roleOf,
  textClassOf,
} from "./placeholders";
import { type ConvertedText, convertTextBody } from "./textBody";
import { textContext } from "./textChains";

/** From a p:sp or p:cxnSp; undefined for a shape that shows nothing. */
export async function convertShape(
  shape: Element,
  transform: DOMMatrix,
  context: ImportContext,
): Promise<SlideElement | undefined> {
  const properties = xmlChild(shape, "spPr");
  const style = xmlChild(shape, "style");
  const placeholder = placeholderOf(shape);
  const inherited = inheritedShapes(placeholder, context);
  const box = inheritedBox(shape, inherited);
  if (!box) return undefined;

  const name = shapeName(shape);
  const preset = xmlAttr(xmlChild(properties, "prstGeom"), "prst");
  const isOutlined = xmlChild(properties, "custGeom") !== null;
  const isConnector = shape.nodeName.endsWith("cxnSp");
  const stroke = readStroke(properties, style, context);
  if (preset === "line" || preset === "straightConnector1" || (isConnector && !preset && !isOutlined)) {
    return lineElement(name, placeLine(box, transform, context.stage), stroke);
  }
  const { frame, isMirrored } = placeFrame(box, transform, context.stage);
  if (preset && /^(?:bent|curved)Connector\d$/.test(preset)) {
    const adjust = readAdjustValues(xmlChild(properties, "prstGeom", "avLst"));
    const path = connectorPath(preset, adjust, frame.w, frame.h, isMirrored, false);
    return withoutUnset({ ...lineElement(name, frame, stroke), path });
  }

  const fill = shapeFill(properties, style, context);
  const text = convertTextBody(
    xmlChild(shape, "txBody"),
    inherited,
    textClassOf(placeholder),
    textContext(context, { color: resolveOoxmlColor(xmlChild(style, "fontRef"), context.palette) }),
  );
  const isPainted = fill.fill !== "transparent" || fill.gradient || fill.image;
  if (!text.hasText && !isPainted && stroke.strokeWidth === 0) return undefined;
  const isPlainBox = !isOutlined && (preset === undefined || preset === "rect");
  if (placeholder || (isPlainBox && isTextBox(shape, fill, stroke))) {
    if (text.hasText) return textElement(name, frame, text, fill, placeholder);
    return placeholderFor(frame, "visual", name ?? "Shape", name);
  }
  return shapeElement(name, frame, isMirrored, properties, { text, fill, stroke }, context);
}

/** Stands for what can't be drawn. */
export function placeholderFor(
  { x, y, w, h, rotation }: StageFrame,
  intent: PlaceholderIntent,
  label: string,
  name?: string,
): PlaceholderElement {
  const frame = { x, y, w, h, rotation };
  const box = { id: newId("e"), kind: "placeholder", name, ...frame } as const;
  return withoutUnset({ ...box, intent, label, notes: [], tone: "ghost" });
}

export function shapeName(shape: Element): string | undefined {
  const properties = xmlChildren(shape).find((child) => /^(?:\w+:)?nv/.test(child.nodeName));
  return xmlAttr(xmlChild(properties, "cNvPr"), "name") || undefined;
}

function lineElement(name: string | undefined, frame: StageFrame, stroke: StrokeRecord): ShapeElement {
  const isDrawn = stroke.strokeWidth > 0;
  return withoutUnset({
    id: newId("e"),
    kind: "shape",
    name,
    ...frame,
    shape: "line",
    fill: "transparent",
    ...stroke,
    stroke: isDrawn ? stroke.stroke : "#000000",
    strokeWidth: isDrawn ? stroke.strokeWidth : 1,
  });
}

/** A rectangle that is there for its text. */
function isTextBox(
  shape: Element,
  { fill, gradient, image }: FillRecord,
  { strokeWidth }: StrokeRecord,
): boolean {
  if (gradient || image || strokeWidth > 0) return false;
  return fill === "transparent" || xmlFlag(xmlChild(shape, "nvSpPr", "cNvSpPr"), "txBox");
}

function textElement(
  name: string | undefined,
  frame: StageFrame,
  { text, style, isBulleted }: ConvertedText,
  { fill }: FillRecord,
  placeholder: Placeholder | undefined,
): TextElement {
  const role = roleOf(placeholder);
  return withoutUnset({
    id: newId("e"),
    kind: "text",
    name,
    ...frame,
    role: role === "body" && isBulleted ? "bullets" : role,
    text,
    style: fill === "transparent" ? style : { ...style, fill },
    ph: placeholder && placeholderRef(placeholder),
  });
}

const SHAPE_KINDS: Readonly<Record<string, ShapeType>> = {
  flowChartProcess: "rect",
  roundRect: "roundRect",
  ellipse: "ellipse",
  flowChartConnector: "ellipse",
  triangle: "triangle",
  chevron: "chevron",
  homePlate: "chevron",
  rightArrow: "arrowRight",
};
/** Drawn as the kind alone says. */
const NATIVE_PRESETS = new Set(["rect", "flowChartProcess", "ellipse", "flowChartConnector", "roundRect"]);

async function shapeElement(
  name: string | undefined,
  frame: StageFrame,
  isMirrored: boolean,
  properties: Element | null,
  look: { text: ConvertedText; fill: FillRecord; stroke: StrokeRecord },
  context: ImportContext,
): Promise<ShapeElement> {
  const { fill, gradient, image } = look.fill;
  const { text, style } = look.text;
  return withoutUnset({
    id: newId("e"),
    kind: "shape",
    name,
    ...frame,
    ...shapeGeometry(properties, frame, isMirrored, context),
    fill,
    ...look.stroke,
    // Only lines have ends.
    headEnd: undefined,
    tailEnd: undefined,
    gradient,
    fillImage: image && (await loadPicture(image, frame, context)),
    shadow: readShadow(properties, context),
    ...(look.text.hasText && { text, textStyle: style }),
  });
}

type ShapeGeometry = Pick<ShapeElement, "shape" | "path" | "preset" | "adj" | "radius">;

/** Presets stay presets, so that they keep their proportions and stay adjustable. Mirrored ones become outlines. */
export function shapeGeometry(
  properties: Element | null,
  { w, h }: StageFrame,
  isMirrored: boolean,
  { reader, slideNumber }: Pick<ImportContext, "reader" | "slideNumber">,
): ShapeGeometry {
  const outline = xmlChild(properties, "custGeom");
  if (outline) return { shape: "rect", path: customGeometryPath(outline, w, h, isMirrored) };
  const geometry = xmlChild(properties, "prstGeom");
  const preset = xmlAttr(geometry, "prst") ?? "rect";
  const guides = xmlChild(geometry, "avLst");
  const adjust = readAdjustValues(guides);
  const shape = (Object.hasOwn(SHAPE_KINDS, preset) && SHAPE_KINDS[preset]) || "rect";
  if (preset === "roundRect") {
    const side = Math.min(w, h);
    const radius = Math.min((side * adjust("adj", 16_667)) / 100_000, side / 2);
    return { shape, radius: Math.max(0, roundTo(radius, 1)) };
  }
  if (NATIVE_PRESETS.has(preset)) return { shape };
  const path = presetShapePath(preset, adjust, w, h, isMirrored);
  if (!path) reader.warn(`Slide ${slideNumber}: ${preset} shape drawn as a rectangle`);
  if (!path || isMirrored) return { shape, path };
  const names = xmlChildren(guides, "gd").map((guide) => xmlAttr(guide, "name") ?? "");
  const adj = Object.fromEntries(names.map((name) => [name, adjust(name, 0)]));
  return { shape, preset, adj: names.length > 0 ? adj : undefined };
}
