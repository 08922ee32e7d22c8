import {
  type ImageElement,
  newId,
  type PlaceholderElement,
  type ShapeElement,
} from "../../deck/model/schemas";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild } from "../geometry/ooxmlXml";
import { placeholderFor, shapeName } from "./convertShape";
import { readPictureSource, readStroke } from "./fills";
import { placeFrame, type ShapeBox } from "./frames";
import type { ImportContext } from "./importContext";
import { hasMargins } from "./pictureEncoding";
import { loadPicture } from "./pictureStore";
import { inheritedBox, inheritedShapes, placeholderOf } from "./placeholders";
import { shapeGeometry } from "./shapeGeometry";

/** From a p:pic. `outerBox` is that of the frame around a preview picture. */
export async function convertPicture(
  picture: Element,
  transform: DOMMatrix,
  context: ImportContext,
  outerBox?: ShapeBox,
): Promise<ImageElement | ShapeElement | PlaceholderElement | undefined> {
  const box = inheritedBox(picture, inheritedShapes(placeholderOf(picture), context)) ?? outerBox;
  if (!box) return undefined;
  const { frame, isMirrored } = placeFrame(box, transform, context.stage);
  const name = shapeName(picture);
  const source = readPictureSource(xmlChild(picture, "blipFill"), context.palette);
  const src = source && (await loadPicture(source, frame, context, isMirrored));
  if (!src) return placeholderFor(frame, "image", name ?? "Image", name);

  const properties = xmlChild(picture, "spPr");
  const preset = xmlAttr(xmlChild(properties, "prstGeom"), "prst") ?? "rect";
  const element = withoutUnset({ id: newId("e"), name, ...frame });
  const { stroke, strokeWidth, dash } = readStroke(properties, xmlChild(picture, "style"), context);
  if (preset === "rect" && !xmlChild(properties, "custGeom")) {
    if (strokeWidth > 0) context.reader.warn("Pictures are imported without their outlines");
    return { ...element, kind: "image", src, fit: hasMargins(source) ? "contain" : "cover" };
  }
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
