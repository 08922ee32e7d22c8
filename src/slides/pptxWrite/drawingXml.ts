// Geometry, fills, outlines and shadows as the file format writes them.

import { escapeXml } from "../../base/escapeXml";
import type { LineEnd, ShapeElement } from "../../deck/model/schemas";
import { presetShapePathFromAdj } from "../geometry/presetShapes";
import { type PathCommand, parsePath, pathPoints, type ShapePath } from "../geometry/shapePath";
import { shapePreset } from "../geometry/shapePresets";
import { hasPaint, isLine } from "../render/shapeSvg";
import { colorXml, pointsToEmu, toPptxColor } from "./pptxUnits";

type Gradient = NonNullable<ShapeElement["gradient"]>;
type AdjustValues = Readonly<Record<string, number>>;

const DASH_TYPES = { dash: "dash", dot: "sysDot", dashDot: "dashDot" } as const;

/** Presets drawn here under a name that the file format doesn't have. */
const OWN_PRESETS = new Set(["flowChartData"]);

export function geometryXml(shape: ShapeElement): string {
  const { path, w, h } = shape;
  if (isLine(shape)) return path ? customGeometryXml(path, w, h) : presetGeometryXml("line");
  const preset = shapePreset(shape);
  if (!preset) return customGeometryXml(path ?? "", w, h);
  const { name, adj } = preset;
  if (!OWN_PRESETS.has(name)) return presetGeometryXml(name, adj);
  return customGeometryXml(presetShapePathFromAdj(name, adj, w, h) ?? "", w, h);
}

/** A rectangle with rounded corners; the radius is in points. */
export function roundRectXml(radius: number, w: number, h: number): string {
  const part = Math.min(50000, (radius / Math.min(w, h)) * 100000);
  return part > 0 ? presetGeometryXml("roundRect", { adj: part }) : presetGeometryXml("rect");
}

function presetGeometryXml(name: string, adj: AdjustValues = {}): string {
  const guides = Object.entries(adj)
    .map(([guide, value]) => `<a:gd name="${escapeXml(guide)}" fmla="val ${Math.round(value)}"/>`)
    .join("");
  return `<a:prstGeom prst="${name}"><a:avLst>${guides}</a:avLst></a:prstGeom>`;
}

/** An outline in a box of w × h points. */
export function customGeometryXml(path: ShapePath, w: number, h: number): string {
  const commands = parsePath(path);
  // A path has to begin somewhere.
  if (commands[0]?.c !== "M") commands.unshift({ c: "M", x: 0, y: 0 });
  const steps = commands.map((command) => pathStepXml(command, w, h)).join("");
  return (
    '<a:custGeom><a:avLst/><a:gdLst/><a:ahLst/><a:cxnLst/><a:rect l="0" t="0" r="r" b="b"/><a:pathLst>' +
    `<a:path w="${pointsToEmu(w)}" h="${pointsToEmu(h)}">${steps}</a:path></a:pathLst></a:custGeom>`
  );
}

const PATH_STEPS = { M: "moveTo", L: "lnTo", C: "cubicBezTo", Q: "quadBezTo" } as const;

function pathStepXml(command: PathCommand, w: number, h: number): string {
  if (command.c === "Z") return "<a:close/>";
  const points = pathPoints(command).map(
    ([x, y]) => `<a:pt x="${pointsToEmu((x * w) / 1000)}" y="${pointsToEmu((y * h) / 1000)}"/>`,
  );
  const name = PATH_STEPS[command.c];
  return `<a:${name}>${points.join("")}</a:${name}>`;
}

export function solidFillXml(color: string | undefined): string {
  return color && toPptxColor(color) ? `<a:solidFill>${colorXml(color)}</a:solidFill>` : "<a:noFill/>";
}

export function gradientFillXml({ kind, angle, stops }: Gradient): string {
  const stopXml = [...stops]
    .sort((a, b) => a.at - b.at)
    .map(({ at, color }) => {
      const position = Math.round(Math.min(1, Math.max(0, at)) * 100000);
      return `<a:gs pos="${position}">${colorXml(color)}</a:gs>`;
    })
    .join("");
  const direction =
    kind === "radial"
      ? '<a:path path="circle"><a:fillToRect l="50000" t="50000" r="50000" b="50000"/></a:path>'
      : `<a:lin ang="${fileAngle(angle)}" scaled="0"/>`;
  return `<a:gradFill rotWithShape="1"><a:gsLst>${stopXml}</a:gsLst>${direction}</a:gradFill>`;
}

export function outlineXml(shape: ShapeElement): string {
  const { stroke, fill, strokeWidth, dash, headEnd } = shape;
  const isStroke = isLine(shape);
  // Lines are as visible here as on the slide, where they borrow a missing colour from the fill.
  const color = isStroke && !hasPaint(stroke) ? fill : stroke;
  const width = isStroke ? Math.max(1, strokeWidth) : strokeWidth;
  if (width <= 0 || !toPptxColor(color)) return "<a:ln><a:noFill/></a:ln>";
  const isPlainArrow = shape.shape === "arrow" && !shape.path;
  const tailEnd = shape.tailEnd ?? (isPlainArrow ? "arrow" : undefined);
  const dashXml = dash ? `<a:prstDash val="${DASH_TYPES[dash]}"/>` : "";
  const ends = isStroke ? lineEndXml("headEnd", headEnd) + lineEndXml("tailEnd", tailEnd) : "";
  return `<a:ln w="${pointsToEmu(width)}">${solidFillXml(color)}${dashXml}<a:round/>${ends}</a:ln>`;
}

function lineEndXml(place: "headEnd" | "tailEnd", end: LineEnd | undefined): string {
  return end ? `<a:${place} type="${end}"/>` : "";
}

export function shadowXml(shadow: ShapeElement["shadow"]): string {
  if (!shadow || !toPptxColor(shadow.color)) return "";
  const { dx, dy, blur, color } = shadow;
  const distance = pointsToEmu(Math.hypot(dx, dy));
  const direction = fileAngle((Math.atan2(dy, dx) * 180) / Math.PI);
  return (
    `<a:effectLst><a:outerShdw blurRad="${pointsToEmu(blur)}" dist="${distance}" dir="${direction}" ` +
    `algn="ctr" rotWithShape="0">${colorXml(color)}</a:outerShdw></a:effectLst>`
  );
}

/** 60000ths of a degree from 0 to below 360 degrees. */
function fileAngle(degrees: number): number {
  return Math.round((((degrees % 360) + 360) % 360) * 60000) % 21600000;
}
