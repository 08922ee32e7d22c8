import {
  type ImageElement,
  newId,
  type PlaceholderElement,
  type ShapeElement,
  type SlideElement,
} from "../../deck/model/schemas";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { placeholderFor, shapeName } from "./convertShape";
import { readPictureSource, readStroke } from "./fills";
import { placeFrame, type ShapeBox } from "./frames";
import type { ImportContext } from "./importContext";
import type { PictureSource } from "./pictureSource";
import { inheritedBox, inheritedShapes, placeholderOf } from "./placeholders";
import { shapeGeometry } from "./shapeGeometry";

/** Converts a p:pic. `outerBox` is that of the frame around a preview picture. */
export function convertPicture(
  picture: XmlElement,
  transform: DOMMatrix,
  context: ImportContext,
  outerBox?: ShapeBox,
): ImageElement | ShapeElement | PlaceholderElement | undefined {
  const box = inheritedBox(picture, inheritedShapes(placeholderOf(picture), context)) ?? outerBox;
  if (!box) return undefined;
  const properties = xmlChild(picture, "spPr");
  const preset = xmlAttr(xmlChild(properties, "prstGeom"), "prst") ?? "rect";
  const isPlain = preset === "rect" && !xmlChild(properties, "custGeom");
  const fill = xmlChild(picture, "blipFill") ?? xmlChild(picture, "AlternateContent", "Fallback", "blipFill");
  const written = readPictureSource(fill, context.palette);
  const [shownBox, source] = isPlain && written ? withoutMargins(box, written) : [box, written];
  const { frame, isMirrored } = placeFrame(shownBox, transform, context.stage);
  const name = shapeName(picture);
  const placeholder = placeholderFor(frame, "image", name ?? "Image", name);
  const without = inPlaceOf(placeholder);
  const src = source && context.pictures.loadPicture({ source, frame, isMirrored, without }, context);
  if (!src) return placeholder;

  const element = withoutUnset({ id: newId("e"), name, ...frame });
  if (isPlain) return { ...element, kind: "image", src, fit: "cover" };
  const { stroke, strokeWidth, dash } = readStroke(properties, xmlChild(picture, "style"), context);
  return withoutUnset({
    ...element,
    kind: "shape",
    ...shapeGeometry(properties, frame, isMirrored, context),
    fill: "transparent",
    stroke,
    strokeWidth,
    dash,
    fillImage: src,
  });
}

/** Puts the placeholder where a picture was to be, which may have got a layer and a group meanwhile. */
export function inPlaceOf(placeholder: PlaceholderElement) {
  return ({ layer, locked, groupId, groupName }: SlideElement): PlaceholderElement =>
    withoutUnset({ ...placeholder, layer, locked, groupId, groupName });
}

/** The box without the room that a crop of less than nothing leaves beside the picture. */
function withoutMargins(box: ShapeBox, source: PictureSource): [ShapeBox, PictureSource] {
  const { crop } = source;
  if (!crop || Math.min(crop.l, crop.t, crop.r, crop.b) >= 0) return [box, source];
  const room = (side: number, from: number, to: number) => Math.max(0, -side) / (1 - from - to);
  const [left, right] = [room(crop.l, crop.l, crop.r), room(crop.r, crop.l, crop.r)];
  const [top, bottom] = [room(crop.t, crop.t, crop.b), room(crop.b, crop.t, crop.b)];
  const [w, h] = [box.w * (1 - left - right), box.h * (1 - top - bottom)];
  // The box turns around its middle, which isn't the picture's.
  const across = ((left - right) / 2) * box.w * (box.flipH ? -1 : 1);
  const down = ((top - bottom) / 2) * box.h * (box.flipV ? -1 : 1);
  const angle = (box.rotation * Math.PI) / 180;
  const x = box.x + box.w / 2 + across * Math.cos(angle) - down * Math.sin(angle) - w / 2;
  const y = box.y + box.h / 2 + across * Math.sin(angle) + down * Math.cos(angle) - h / 2;
  const kept = {
    l: Math.max(0, crop.l),
    t: Math.max(0, crop.t),
    r: Math.max(0, crop.r),
    b: Math.max(0, crop.b),
  };
  return [
    { ...box, x, y, w, h },
    { ...source, crop: kept },
  ];
}
