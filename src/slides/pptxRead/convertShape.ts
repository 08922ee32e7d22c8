// Shapes, text boxes, lines and connectors of a file as elements of a slide.

import {
  newId,
  type PlaceholderElement,
  type PlaceholderIntent,
  type ShapeElement,
  type SlideElement,
  type TextElement,
} from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { connectorPath } from "../geometry/customGeometry";
import { readAdjustValues, xmlAttr, xmlChild, xmlChildren, xmlNumAttr } from "../geometry/ooxmlXml";
import { presetDrawing } from "../geometry/presetShapes";
import type { TextArea } from "../geometry/textAreas";
import type { XmlElement } from "../geometry/xmlTree";
import { resolveOoxmlColor } from "./colors";
import {
  type FillRecord,
  gradientInFrame,
  readShadow,
  readStroke,
  type StrokeRecord,
  shapeFill,
} from "./fills";
import { placeFrame, placeLine, readShapeBox, type StageFrame, xmlFlag } from "./frames";
import type { ImportContext } from "./importContext";
import {
  inheritedBox,
  inheritedShapes,
  type Placeholder,
  placeholderOf,
  placeholderRef,
  roleOf,
  textClassOf,
} from "./placeholders";
import { keepOffOutline, outlineTextArea, shapeGeometry } from "./shapeGeometry";
import { type ConvertedText, convertTextBody } from "./textBody";
import { textContext } from "./textChains";

/** The names of the theme's fonts, by the words in which the style of a shape refers to them. */
const THEME_FONTS: Partial<Record<string, string>> = { major: "+mj-lt", minor: "+mn-lt" };

/**
 * Converts a p:sp or p:cxnSp. Text that is turned against its shape, or that fills a placeholder with more than a
 * plain background, becomes an element of its own in front of the shape. Returns an empty list for an invisible shape.
 */
export function convertShape(
  shape: XmlElement,
  transform: DOMMatrix,
  context: ImportContext,
): SlideElement[] {
  const properties = xmlChild(shape, "spPr");
  const style = xmlChild(shape, "style");
  const placeholder = placeholderOf(shape);
  const inherited = inheritedShapes(placeholder, context);
  const box = inheritedBox(shape, inherited);
  if (!box) return [];

  const name = shapeName(shape);
  const preset = xmlAttr(xmlChild(properties, "prstGeom"), "prst");
  const isOutlined = xmlChild(properties, "custGeom") !== null;
  const isConnector = shape.localName === "cxnSp";
  const stroke = readStroke(properties, style, context);
  if (preset === "line" || preset === "straightConnector1" || (isConnector && !preset && !isOutlined)) {
    return [lineElement(name, placeLine(box, transform, context.stage), stroke)];
  }
  const { frame, isMirrored } = placeFrame(box, transform, context.stage);
  if (preset && /^(?:bent|curved)Connector\d$/.test(preset)) {
    const adjust = readAdjustValues(xmlChild(properties, "prstGeom", "avLst"));
    const path = connectorPath(preset, adjust, frame.w, frame.h, isMirrored, false);
    return [withoutUnset({ ...lineElement(name, frame, stroke), path })];
  }

  const fill = shapeFill(properties, style, context);
  const converted = convertTextBody(
    xmlChild(shape, "txBody"),
    inherited,
    textClassOf(placeholder),
    textContext(context, {
      color: resolveOoxmlColor(xmlChild(style, "fontRef"), context.palette),
      typeface: placeholder ? undefined : THEME_FONTS[xmlAttr(xmlChild(style, "fontRef"), "idx") ?? ""],
    }),
  );
  // PowerPoint fits the words of a diagram itself, and writes their size as if it were fixed.
  const text: ConvertedText = xmlChild(shape, "txXfrm")
    ? { ...converted, style: { ...converted.style, autofit: "shrink" } }
    : converted;
  const isPainted = hasPaint(fill);
  const isVisible = isPainted || stroke.strokeWidth > 0;
  if (!text.hasText && !isVisible) return [];
  if (!text.hasText && placeholder) return [placeholderFor(frame, "visual", name ?? "Shape", name)];

  const isPlain = !isOutlined && (preset === undefined || preset === "rect");
  const hasPlainGround = isPlain && !fill.gradient && !fill.image && stroke.strokeWidth === 0;
  const textArea = outlineTextArea(properties, frame, isMirrored);
  const textFrame = ownTextFrame(shape, frame, textArea, transform, context);
  const isTextBox =
    placeholder !== undefined || !isPainted || xmlFlag(xmlChild(shape, "nvSpPr", "cNvSpPr"), "txBox");
  if (text.hasText && hasPlainGround && isTextBox && !(textFrame && isPainted)) {
    return [textElement(name, textFrame ?? frame, text, fill.fill, placeholder)];
  }
  const look = { fill, stroke, shadow: readShadow(properties, style, context) };
  const ground = shapeElement(name, frame, isMirrored, properties, look, context);
  const path = ground.path ?? arrowPath(ground, stroke);
  if (!text.hasText && !isPainted && isOpenPath(path)) {
    return [withoutUnset({ ...lineElement(name, frame, stroke), path })];
  }
  if (!text.hasText) return [ground];
  if (!placeholder && !textFrame) {
    return [{ ...ground, text: text.text, textStyle: keepOffOutline(text.style, textArea, ground) }];
  }
  const front = textElement(name, textFrame ?? frame, text, "transparent", placeholder);
  return isVisible ? [ground, front] : [front];
}

/** The lines of a preset that has arrows at its ends: presets have none here. */
function arrowPath({ preset, adj, w, h }: ShapeElement, { headEnd, tailEnd }: StrokeRecord) {
  return preset && (headEnd || tailEnd) ? presetDrawing(preset, adj, w, h)?.lines : undefined;
}

/** Such outlines may end in arrows, as lines do. */
function isOpenPath(path: string | undefined): boolean {
  return path !== undefined && !path.includes("Z");
}

/** The ground and outline that the file gives to something else, such as a chart; undefined where it has neither. */
export function groundShape(
  frame: StageFrame,
  properties: XmlElement | null,
  context: ImportContext,
): ShapeElement | undefined {
  const fill = shapeFill(properties, null, context);
  const stroke = readStroke(properties, null, context);
  if (!hasPaint(fill) && stroke.strokeWidth === 0) return undefined;
  const look = { fill, stroke, shadow: readShadow(properties, null, context) };
  return shapeElement(undefined, frame, false, properties, look, context);
}

function hasPaint({ fill, gradient, image }: FillRecord): boolean {
  return fill !== "transparent" || gradient !== undefined || image !== undefined;
}

/** The frame of the text, if it is turned against its shape or has its own place in it. */
function ownTextFrame(
  shape: XmlElement,
  frame: StageFrame,
  area: TextArea | undefined,
  transform: DOMMatrix,
  { stage }: ImportContext,
): StageFrame | undefined {
  const body = xmlChild(shape, "txBody", "bodyPr");
  const shapeTurn = frame.rotation ?? 0;
  // Shapes of diagrams have a separate box for their text, which may be turned.
  const textBox = readShapeBox(xmlChild(shape, "txXfrm"));
  if (textBox) {
    const placed = placeFrame({ ...textBox, rotation: 0 }, transform, stage).frame;
    return turned(placed, shapeTurn + textBox.rotation);
  }
  const turn = xmlFlag(body, "upright") ? -shapeTurn : (xmlNumAttr(body, "rot") ?? 0) / 60_000;
  if (Math.abs(turn) < 0.1) return undefined;
  // The area turns with the shape, and the text about the middle of its area.
  const [left, top, right, bottom] = area ?? [0, 0, frame.w, frame.h];
  const middle = new DOMMatrix()
    .translate(frame.x + frame.w / 2, frame.y + frame.h / 2)
    .rotate(shapeTurn)
    .transformPoint({ x: (left + right - frame.w) / 2, y: (top + bottom - frame.h) / 2 });
  // Text on its side has the area's height for its width.
  const isOnSide = Math.abs(Math.sin((turn * Math.PI) / 180)) > Math.SQRT1_2;
  const [w, h] = isOnSide ? [bottom - top, right - left] : [right - left, bottom - top];
  const [x, y] = [middle.x - w / 2, middle.y - h / 2];
  return turned({ x: roundTo(x, 1), y: roundTo(y, 1), w: roundTo(w, 1), h: roundTo(h, 1) }, shapeTurn + turn);
}

function turned({ x, y, w, h }: StageFrame, angle: number): StageFrame {
  const rotation = roundTo(((angle % 360) + 360) % 360, 1);
  return rotation > 0 && rotation < 360 ? { x, y, w, h, rotation } : { x, y, w, h };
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

export function shapeName(shape: XmlElement): string | undefined {
  const properties = xmlChildren(shape).find((child) => child.localName.startsWith("nv"));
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

function textElement(
  name: string | undefined,
  frame: StageFrame,
  { text, style, isBulleted }: ConvertedText,
  fill: string,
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

function shapeElement(
  name: string | undefined,
  frame: StageFrame,
  isMirrored: boolean,
  properties: XmlElement | null,
  look: { fill: FillRecord; stroke: StrokeRecord; shadow: ShapeElement["shadow"] },
  context: ImportContext,
): ShapeElement {
  const { fill, gradient, image } = look.fill;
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
    gradient: gradient && gradientInFrame(gradient, frame, isMirrored),
    fillImage:
      image && context.pictures.loadPicture({ source: image, frame, without: withoutFillImage }, context),
    shadow: look.shadow,
  });
}

function withoutFillImage(element: SlideElement): SlideElement {
  return element.kind === "shape" ? withoutUnset({ ...element, fillImage: undefined }) : element;
}
