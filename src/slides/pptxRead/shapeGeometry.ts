// The outline of a shape: a preset, which keeps its proportions and stays adjustable, or a path.

import type { ShapeElement, ShapeType, TextBoxStyle } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { customGeometryPath, customTextArea } from "../geometry/customGeometry";
import { type AdjustReader, readAdjustValues, xmlAttr, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import { presetShapePath, presetTextArea } from "../geometry/presetShapes";
import { parsePath, pathPoints } from "../geometry/shapePath";
import type { TextArea } from "../geometry/textAreas";
import type { XmlElement } from "../geometry/xmlTree";
import type { StageFrame } from "./frames";
import type { ImportContext } from "./importContext";

/**
 * Kinds for presets that have a close native shape. A preset not listed here counts as "rect", and
 * that kind goes along even when a path or a preset name draws the real outline.
 */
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
/** Presets that need no more than the element's kind. */
const NATIVE_PRESETS = new Set(["rect", "flowChartProcess", "ellipse", "flowChartConnector", "roundRect"]);

/**
 * Only some fields are set together: a path for custom outlines, a radius for roundRect, preset
 * with adj for adjustable presets, and the kind alone for the other native ones.
 */
type ShapeGeometry = Pick<ShapeElement, "shape" | "path" | "preset" | "adj" | "radius">;

/** Presets stay presets, as far as one looks like the mirrored shape. */
export function shapeGeometry(
  properties: XmlElement | null,
  { w, h }: StageFrame,
  isMirrored: boolean,
  { reader, slideNumber }: Pick<ImportContext, "reader" | "slideNumber">,
): ShapeGeometry {
  // A custom outline wins over a preset, and its path is already mirrored and fitted to w and h.
  const outline = xmlChild(properties, "custGeom");
  if (outline) return { shape: "rect", path: customGeometryPath(outline, w, h, isMirrored) };
  const geometry = xmlChild(properties, "prstGeom");
  const preset = xmlAttr(geometry, "prst") ?? "rect";
  const guides = xmlChild(geometry, "avLst");
  const adjust = readAdjustValues(guides);
  // Object.hasOwn keeps a preset name such as "constructor" from finding a member that plain
  // objects inherit.
  const shape = (Object.hasOwn(SHAPE_KINDS, preset) && SHAPE_KINDS[preset]) || "rect";
  if (preset === "roundRect") {
    const side = Math.min(w, h);
    // The guide counts in 100,000ths of the shorter side: in a frame of 200 by 100, 16,667 gives a
    // radius of 16.667 before rounding. Half the shorter side is the limit, here 50, and a
    // negative guide ends at 0.
    const radius = Math.min((side * adjust("adj", 16_667)) / 100_000, side / 2);
    return { shape, radius: Math.max(0, roundTo(radius, 1)) };
  }
  if (NATIVE_PRESETS.has(preset)) return { shape };
  const path = presetShapePath(preset, adjust, w, h, isMirrored);
  if (!path) reader.warn(`Slide ${slideNumber}: ${preset} shape drawn as a rectangle`);
  // The path is mirrored at this point, so a preset name may be kept only if drawing it unmirrored
  // gives the same outline.
  const drawn = isMirrored ? mirroredPreset(preset, path, adjust, w, h) : preset;
  // Without a path only the kind remains. With a path but no matching preset, the mirrored path is
  // kept and the shape is no longer adjustable.
  if (!path || !drawn) return { shape, path };
  return { shape, preset: drawn, adj: writtenGuides(guides) };
}

/**
 * Only guides written in the file are returned, read by name through the same reader that draws
 * the path. Without any, the result is undefined, not an empty object.
 */
function writtenGuides(guides: XmlElement | null): ShapeElement["adj"] {
  const adjust = readAdjustValues(guides);
  const names = xmlChildren(guides, "gd").map((guide) => xmlAttr(guide, "name") ?? "");
  return names.length > 0 ? Object.fromEntries(names.map((name) => [name, adjust(name, 0)])) : undefined;
}

/** The preset that looks like the other one mirrored: itself, or the one for the other side. */
function mirroredPreset(
  preset: string,
  mirrored: string | undefined,
  adjust: AdjustReader,
  w: number,
  h: number,
): string | undefined {
  // Reduces a path to its rounded points in sorted order. Mirroring can change the starting point
  // and the direction, so comparing the path strings would miss equal outlines.
  const outline = (path = "") =>
    parsePath(path)
      .flatMap(pathPoints)
      .map(([x, y]) => `${Math.round(x)} ${Math.round(y)}`)
      .sort()
      .join();
  // Only the first side in the name is swapped: "rightArrow" becomes "leftArrow". The preset
  // itself is tried first, so a symmetric one keeps its name.
  const otherSide = preset.replace(/left|right/i, (side) => OTHER_SIDES[side] ?? side);
  return [preset, otherSide].find(
    (name) => outline(presetShapePath(name, adjust, w, h)) === outline(mirrored),
  );
}

const OTHER_SIDES: Readonly<Record<string, string>> = {
  left: "right",
  right: "left",
  Left: "Right",
  Right: "Left",
};

/** The area for text that a shape's outline leaves within its frame; undefined if that is the whole frame. */
export function outlineTextArea(
  properties: XmlElement | null,
  { w, h }: StageFrame,
  isMirrored: boolean,
): TextArea | undefined {
  const outline = xmlChild(properties, "custGeom");
  const geometry = xmlChild(properties, "prstGeom");
  const area = outline
    ? customTextArea(outline, w, h)
    : presetTextArea(xmlAttr(geometry, "prst") ?? "", writtenGuides(xmlChild(geometry, "avLst")), w, h);
  if (!area || !isMirrored) return area;
  const [left, top, right, bottom] = area;
  // Mirroring swaps the two sides: in a width of 100, an area from 10 to 70 becomes one from 30 to
  // 90.
  return [w - right, top, w - left, bottom];
}

/** Plain outlines have no area for text here: the text gets margins instead. */
export function keepOffOutline(
  style: TextBoxStyle,
  area: TextArea | undefined,
  { preset, path, w, h }: ShapeElement,
): TextBoxStyle {
  if (!area || preset || !path) return style;
  const [left, top, right, bottom] = style.inset ?? [0, 0, 0, 0];
  // The area holds positions, while insets are distances from the edges. With w at 200, an area
  // ending at 160 adds 40 to the right inset. An area that reaches beyond the frame could make a
  // side negative, so sides stop at 0.
  const inset = [left + area[0], top + area[1], right + w - area[2], bottom + h - area[3]];
  return { ...style, inset: inset.map((side) => Math.max(0, roundTo(side, 1))) as TextBoxStyle["inset"] };
}
