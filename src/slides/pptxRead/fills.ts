// Fills, outlines and shadows of shapes: their own, or those of the theme that they refer to.

import type { DashStyle, LineEnd, ShapeElement } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import {
  EMU_PER_POINT,
  type XmlNode,
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlDescendants,
  xmlLocalName,
  xmlNumAttr,
} from "../geometry/ooxmlXml";
import { clampValue } from "../geometry/shapePath";
import type { XmlElement } from "../geometry/xmlTree";
import { blendHex, type OoxmlPalette, resolveOoxmlColor, toOpaqueHex, withPlaceholderColor } from "./colors";
import { degrees, fullTurn, type StageFrame, xmlFlag } from "./frames";
import { emuToStage, type FormatScheme, type ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import { readPictureEffects } from "./pictureEffects";
import type { Crop, PictureSource } from "./pictureSource";

/** The fill of a shape. A gradient comes with a single colour, for places that can't show it. */
export interface FillRecord {
  /** A colour, or "transparent". */
  fill: string;
  /** The gradient as stored in the file: see `gradientInFrame`. */
  gradient?: FileGradient;
  image?: PictureSource;
}

type Gradient = NonNullable<ShapeElement["gradient"]>;

interface FileGradient extends Gradient {
  /** The angle is relative to the slide, not to the shape. */
  isUpright: boolean;
  /** 45 degrees lead from corner to corner, whatever the proportions. */
  isScaled: boolean;
}

export interface StrokeRecord {
  /** A colour, or "transparent". */
  stroke: string;
  strokeWidth: number;
  dash?: DashStyle;
  headEnd?: LineEnd;
  tailEnd?: LineEnd;
}

type StyleContext = Pick<ImportContext, "palette" | "formats" | "stage" | "groupProperties">;

const NO_FILL: FillRecord = { fill: "transparent" };
const NO_STROKE: StrokeRecord = { stroke: "transparent", strokeWidth: 0 };
const MAX_STROKE_WIDTH = 40;
/** Theme styles for backgrounds are numbered from here. */
const FIRST_BACKGROUND_STYLE = 1001;

export function readFormatScheme(theme: PackagePart | undefined): FormatScheme {
  const scheme = xmlChild(theme?.root, "themeElements", "fmtScheme");
  return {
    theme,
    fills: xmlChildren(xmlChild(scheme, "fillStyleLst")),
    lines: xmlChildren(xmlChild(scheme, "lnStyleLst")),
    effects: xmlChildren(xmlChild(scheme, "effectStyleLst")),
    backgrounds: xmlChildren(xmlChild(scheme, "bgFillStyleLst")),
  };
}

export function shapeFill(properties: XmlNode, style: XmlNode, context: StyleContext): FillRecord {
  const owner = xmlChild(properties, "grpFill") ? context.groupProperties : properties;
  const own = firstFill(owner, context.palette);
  if (own || owner !== properties) return own ?? NO_FILL;
  const reference = xmlChild(style, "fillRef");
  const index = xmlNumAttr(reference, "idx") ?? 0;
  return index > 0 ? referredFill(index, reference, context) : NO_FILL;
}

/** The theme's fill of that number, in the colour of the reference; without one, that colour alone. */
export function referredFill(index: number, reference: XmlElement | null, context: StyleContext): FillRecord {
  const { formats, palette } = context;
  const style =
    index >= FIRST_BACKGROUND_STYLE
      ? formats.backgrounds[index - FIRST_BACKGROUND_STYLE]
      : formats.fills[index - 1];
  const fill = style && readFill(style, withPlaceholderColor(palette, reference));
  if (fill?.image) return { ...fill, image: { ...fill.image, owner: formats.theme } };
  return fill ?? { fill: resolveOoxmlColor(reference, palette) ?? "transparent" };
}

/** The first fill among the node's children. */
export function firstFill(node: XmlNode, palette: OoxmlPalette): FillRecord | undefined {
  for (const child of xmlChildren(node)) {
    const fill = readFill(child, palette);
    if (fill) return fill;
  }
  return undefined;
}

/** Undefined for what isn't a fill. */
export function readFill(element: XmlElement, palette: OoxmlPalette): FillRecord | undefined {
  switch (xmlLocalName(element)) {
    case "noFill":
      return NO_FILL;
    case "solidFill":
      return { fill: resolveOoxmlColor(element, palette) ?? "transparent" };
    case "gradFill":
      return readGradient(element, palette);
    case "blipFill":
      return { ...NO_FILL, image: readPictureSource(element, palette) };
    case "pattFill": {
      const ink = toOpaqueHex(resolveOoxmlColor(xmlChild(element, "fgClr"), palette));
      const ground = toOpaqueHex(resolveOoxmlColor(xmlChild(element, "bgClr"), palette));
      return { fill: ink && ground ? blendHex(ink, ground, 0.5) : (ink ?? "transparent") };
    }
    default:
      return undefined;
  }
}

/** Undefined for one without colours: the shape then has the fill of its style. */
function readGradient(element: XmlElement, palette: OoxmlPalette): FillRecord | undefined {
  const stops = xmlChildren(xmlChild(element, "gsLst"), "gs")
    .map((stop) => ({
      at: clampValue(0, (xmlNumAttr(stop, "pos") ?? 0) / 100_000, 1),
      color: resolveOoxmlColor(stop, palette) ?? "#000000",
    }))
    .sort((a, b) => a.at - b.at);
  if (stops.length < 2) return stops[0] && { fill: stops[0].color };
  const corner = cornerAngle(xmlChild(element, "path", "fillToRect"));
  const isRadial = xmlChild(element, "path") !== null && corner === undefined;
  const ownAngle = (xmlNumAttr(xmlChild(element, "lin"), "ang") ?? 0) / 60_000;
  const angle = isRadial ? 0 : Math.round(corner ?? ownAngle);
  const isUpright = xmlAttr(element, "rotWithShape") !== undefined && !xmlFlag(element, "rotWithShape");
  const isScaled = xmlFlag(xmlChild(element, "lin"), "scaled");
  return {
    fill: stops[Math.floor(stops.length / 2)].color,
    gradient: { kind: isRadial ? "radial" : "linear", angle, stops, isUpright, isScaled },
  };
}

/** Rings around a corner look most like stripes that lead away from it; undefined for rings around the middle. */
function cornerAngle(centre: XmlElement | null): number | undefined {
  if (!centre) return undefined;
  const edge = (name: string) => (xmlNumAttr(centre, name) ?? 0) / 100_000;
  const across = 0.5 - (edge("l") + 1 - edge("r")) / 2;
  const down = 0.5 - (edge("t") + 1 - edge("b")) / 2;
  return Math.hypot(across, down) > 0.3 ? fullTurn(degrees(down, across)) : undefined;
}

/** The gradient as it runs within a frame, which turns it along; a mirrored shape mirrors it. */
export function gradientInFrame(
  { kind, angle, stops, isUpright, isScaled }: FileGradient,
  { w, h, rotation = 0 }: Pick<StageFrame, "w" | "h" | "rotation">,
  isMirrored = false,
): Gradient {
  if (kind === "radial") return { kind, angle, stops };
  const radians = (angle * Math.PI) / 180;
  const drawn = isScaled ? degrees(h * Math.sin(radians), w * Math.cos(radians)) : angle;
  const own = isUpright ? drawn - rotation : isMirrored ? 180 - drawn : drawn;
  return { kind, angle: Math.round(fullTurn(own)) % 360, stops };
}

/** Takes the element that fills a shape with a picture, or the picture of a p:pic. */
export function readPictureSource(
  blipFill: XmlElement | null,
  palette: OoxmlPalette,
): PictureSource | undefined {
  const picture = xmlChild(blipFill, "blip");
  // A drawing may come without the usual picture in its place.
  const embed = xmlAttr(picture, "r:embed") ?? xmlAttr(xmlDescendants(picture, "svgBlip")[0], "r:embed");
  if (!embed) return undefined;
  const tile = xmlChild(blipFill, "tile");
  return {
    embed,
    crop: readCrop(xmlChild(blipFill, "srcRect"), xmlChild(blipFill, "stretch", "fillRect")),
    tileScale: tile ? (xmlNumAttr(tile, "sx") ?? 100_000) / 100_000 : undefined,
    effects: readPictureEffects(picture, palette),
  };
}

/**
 * Undefined when nothing is cut away. A picture is cropped by its own edges, and where it is stretched beyond those
 * of its frame; negative shares are room around it.
 */
function readCrop(sourceRect: XmlElement | null, fillRect: XmlElement | null): Crop | undefined {
  const share = (element: XmlElement | null, side: string) => (xmlNumAttr(element, side) ?? 0) / 100_000;
  const cropSides = (start: string, end: string) => {
    const [from, to] = [share(sourceRect, start), share(sourceRect, end)];
    const [before, after] = [share(fillRect, start), share(fillRect, end)];
    const shown = 1 - from - to;
    const stretched = 1 - before - after || 1;
    return [from - (before / stretched) * shown, to - (after / stretched) * shown];
  };
  const [l, r] = cropSides("l", "r");
  const [t, b] = cropSides("t", "b");
  return [l, t, r, b].some((value) => value !== 0) ? { l, t, r, b } : undefined;
}

export function readStroke(properties: XmlNode, style: XmlNode, context: StyleContext): StrokeRecord {
  const line = readLine(xmlChild(properties, "ln"), xmlChild(style, "lnRef"), context);
  return line ? { ...line, strokeWidth: roundTo(line.strokeWidth, 1) } : NO_STROKE;
}

/** A line with its own look, and what it lacks from the theme. Undefined when neither draws one. */
export function readLine(
  own: XmlElement | null,
  reference: XmlElement | null,
  context: StyleContext,
): StrokeRecord | undefined {
  const index = xmlNumAttr(reference, "idx") ?? 0;
  const themed = index > 0 ? (context.formats.lines[index - 1] ?? null) : null;
  const palette = withPlaceholderColor(context.palette, reference);
  const color =
    lineColor(own, palette) ??
    lineColor(themed, palette) ??
    (index > 0 ? resolveOoxmlColor(reference, palette) : undefined);
  if (!color || color === "transparent") return undefined;

  const first = <T>(read: (line: XmlElement | null) => T | undefined) => read(own) ?? read(themed);
  const end = (name: string) => LINE_ENDS.get(first((line) => xmlAttr(xmlChild(line, name), "type")) ?? "");
  const width = emuToStage(first((line) => xmlNumAttr(line, "w")) ?? EMU_PER_POINT, context.stage);
  return withoutUnset({
    stroke: color,
    strokeWidth: clampValue(0.25, width, MAX_STROKE_WIDTH),
    dash: dashStyle(first(dashName)),
    headEnd: end("headEnd"),
    tailEnd: end("tailEnd"),
  });
}

/** Undefined when the line leaves its colour to someone else. Of a gradient, the middle: its ends may fade out. */
function lineColor(line: XmlElement | null, palette: OoxmlPalette): string | undefined {
  return firstFill(line, palette)?.fill;
}

const LINE_ENDS = new Map<string, LineEnd>([
  ["triangle", "triangle"],
  ["arrow", "arrow"],
  ["stealth", "arrow"],
  ["oval", "oval"],
  ["diamond", "diamond"],
]);

/** The name of a line's preset dash, such as "lgDashDot". Dashes of own lengths, as LibreOffice writes them, count as "dash". */
export function dashName(line: XmlElement | null): string | undefined {
  return xmlAttr(xmlChild(line, "prstDash"), "val") ?? (xmlChild(line, "custDash") ? "dash" : undefined);
}

function dashStyle(preset: string | undefined): DashStyle | undefined {
  if (!preset || preset === "solid") return undefined;
  if (/dashdot/i.test(preset)) return "dashDot";
  if (/dash/i.test(preset)) return "dash";
  return /dot/i.test(preset) ? "dot" : undefined;
}

export function readShadow(
  properties: XmlNode,
  style: XmlNode,
  { palette, formats, stage }: StyleContext,
): ShapeElement["shadow"] {
  const reference = xmlChild(style, "effectRef");
  const themed = formats.effects[(xmlNumAttr(reference, "idx") ?? 0) - 1];
  const effects = xmlChild(properties, "effectLst") ?? xmlChild(themed, "effectLst");
  const shadow = xmlChild(effects, "outerShdw");
  if (!shadow) return undefined;
  const distance = emuToStage(xmlNumAttr(shadow, "dist") ?? 0, stage);
  const direction = ((xmlNumAttr(shadow, "dir") ?? 0) / 60_000) * (Math.PI / 180);
  return {
    dx: roundTo(distance * Math.cos(direction), 1),
    dy: roundTo(distance * Math.sin(direction), 1),
    blur: roundTo(emuToStage(xmlNumAttr(shadow, "blurRad") ?? 0, stage), 1),
    color: resolveOoxmlColor(shadow, withPlaceholderColor(palette, reference)) ?? "rgba(0,0,0,0.3)",
  };
}
