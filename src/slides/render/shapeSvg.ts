// Shapes as SVG markup in a box of the element's size: 1 unit is 1 pixel of the slide.
import { escapeXml } from "../../base/escapeXml";
import type { LineEnd, ShapeElement } from "../../deck/model/schemas";
import { type PresetDrawing, presetDrawing } from "../geometry/presetShapes";
import {
  type PathEnd,
  parsePath,
  pathEndTangents,
  pathPoints,
  type ShapePath,
  scalePath,
  shadowReach,
} from "../geometry/shapePath";

type Gradient = NonNullable<ShapeElement["gradient"]>;

/**
 * A line that follows a path still counts as a line: the kind decides, not the geometry.
 */
export function isLine({ shape }: Pick<ShapeElement, "shape">): boolean {
  return shape === "line" || shape === "arrow";
}

/** A shape without its label. Its ids are unique within the page. */
export function shapeSvgMarkup(shape: ShapeElement): string {
  return isLine(shape) ? lineMarkup(shape) : filledShapeMarkup(shape);
}

function lineMarkup(shape: ShapeElement): string {
  const { path, w, h, headEnd } = shape;
  // A line without a paint of its own takes the fill colour, and it is at least 1 wide, so a
  // stroke width of 0 still draws something.
  const color = hasPaint(shape.stroke) ? shape.stroke : shape.fill;
  const width = Math.max(1, shape.strokeWidth);
  // An arrow gets its head by default only when it is straight and names no tail end. One that
  // follows a path needs an explicit `tailEnd`.
  const isPlainArrow = shape.shape === "arrow" && !path && !shape.tailEnd;
  const tailEnd = shape.tailEnd ?? (isPlainArrow ? "arrow" : undefined);
  const paint = `fill="none" ${paintAttribute("stroke", color)} stroke-width="${width}"${dashAttribute(shape, width)}`;

  let line: string;
  let ends: { start: PathEnd; end: PathEnd } | undefined;
  if (path) {
    // A path is drawn to its full length. Only straight lines are shortened to make room for their
    // ends.
    line = `<path d="${scalePath(path, w, h)}" ${paint} stroke-linejoin="round"/>`;
    ends = pathEndTangents(path, w, h);
  } else {
    // A filled end covers the butt of the line; an open one meets the line at its tip.
    const endCover = (end: LineEnd | undefined) =>
      end && end !== "arrow" ? 0.6 * Math.max(6, 4 * width) : 0;
    const x1 = endCover(headEnd);
    // The head of a plain arrow is open too, yet its shaft stops early, so that a thick butt
    // doesn't stick out beyond the tip. A width of 2 takes off 0.6 × 8 = 4.8.
    const x2 = w - (isPlainArrow ? 0.6 * Math.max(7, 4 * width) : endCover(tailEnd));
    line = `<line x1="${round(x1)}" y1="${h / 2}" x2="${round(x2)}" y2="${h / 2}" ${paint}/>`;
    ends = { start: [0, h / 2, 1, 0], end: [w, h / 2, 1, 0] };
  }
  if (ends && headEnd) {
    // Both directions follow the run of the line, so the one at the start is reversed to make its
    // end point outwards.
    const [x, y, dx, dy] = ends.start;
    line += lineEndMarkup(x, y, -dx, -dy, headEnd, width, color);
  }
  if (ends && tailEnd) line += lineEndMarkup(...ends.end, tailEnd, width, color);
  return line;
}

/** A line end with its tip at (x, y), pointing along the unit direction (dx, dy). */
function lineEndMarkup(
  x: number,
  y: number,
  dx: number,
  dy: number,
  kind: LineEnd,
  width: number,
  color: string,
): string {
  // Ends grow with the stroke but not below 6 × 6, which keeps them visible on thin lines. From a
  // width of 1.5 on they are four times as long as the stroke is wide.
  const length = Math.max(6, 4 * width);
  const halfWidth = Math.max(3, 2 * width);
  // A point `back` from the tip against the direction and `aside` at a right angle to it. For a
  // tip at (100, 5) that points right, `at(6, 3)` gives "94 8".
  const at = (back: number, aside: number) =>
    `${round(x - dx * back - dy * aside)} ${round(y - dy * back + dx * aside)}`;
  const fill = paintAttribute("fill", color);
  const left = at(length, halfWidth);
  const right = at(length, -halfWidth);
  switch (kind) {
    case "oval": {
      const [cx, cy] = at(length / 2, 0).split(" ");
      const angle = round((Math.atan2(dy, dx) * 180) / Math.PI);
      return `<ellipse cx="${cx}" cy="${cy}" rx="${length / 2}" ry="${halfWidth}" transform="rotate(${angle} ${cx} ${cy})" ${fill}/>`;
    }
    case "diamond":
      return `<polygon points="${at(0, 0)} ${at(length / 2, halfWidth)} ${at(length, 0)} ${at(length / 2, -halfWidth)}" ${fill}/>`;
    case "arrow":
      return `<path d="M${left} L${at(0, 0)} L${right}" fill="none" ${paintAttribute("stroke", color)} stroke-width="${Math.max(1, width)}" stroke-linecap="round" stroke-linejoin="round"/>`;
    case "triangle":
      return `<polygon points="${at(0, 0)} ${left} ${right}" ${fill}/>`;
  }
}

let idCount = 0;

function filledShapeMarkup(shape: ShapeElement): string {
  const { w, h, strokeWidth, gradient, fillImage, shadow } = shape;
  // The counter is shared by all shapes and never reset. The bare id names the gradient, "c" is
  // added for the clip and "s" for the shadow, so one shape can have all three.
  const id = `pvg${++idCount}`;
  const stroke =
    strokeWidth > 0 && hasPaint(shape.stroke) ? paintAttribute("stroke", shape.stroke) : 'stroke="none"';
  // Round caps would close the gaps of a dashed line.
  const cap = shape.dash ? "butt" : "round";
  const outline = `${stroke} stroke-width="${strokeWidth}" stroke-linejoin="round" stroke-linecap="${cap}"${dashAttribute(shape, strokeWidth)}`;
  let fill = hasPaint(shape.fill) ? paintAttribute("fill", shape.fill) : 'fill="none"';
  let definitions = "";
  if (gradient) {
    definitions += gradientMarkup(id, gradient, w, h);
    // A gradient takes precedence over the plain fill, even where that is none.
    fill = `fill="url(#${id})"`;
  }
  const drawing = drawnPreset(shape);
  // The outline by itself, to be drawn over a picture or shaded faces. A preset may have lines
  // that differ from the edge of its area.
  const lines = () =>
    drawing
      ? pathMarkup(drawing.lines, w, h, `fill="none" ${outline}`)
      : shapeGeometryMarkup(shape, `fill="none" ${outline}`);
  let body: string;
  if (fillImage) {
    // The picture replaces colour and gradient: it fills the box, is cropped where its proportions
    // differ, and is then cut to the shape's area. The colour in the clip has no effect, as only
    // its geometry counts.
    definitions += `<clipPath id="${id}c">${shapeGeometryMarkup(shape, 'fill="#000"')}</clipPath>`;
    body =
      `<image href="${escapeXml(fillImage)}" x="0" y="0" width="${w}" height="${h}" preserveAspectRatio="xMidYMid slice" clip-path="url(#${id}c)"/>` +
      lines();
  } else if (drawing && (drawing.area !== drawing.lines || drawing.faces.length > 0)) {
    // A face is an overlay that darkens or lightens the fill beneath: a shade of 0.2 is black at
    // 20 percent, one of -0.4 white at 40 percent.
    const faces = drawing.faces.map(({ shade, path }) => {
      const tone = `fill="${shade > 0 ? "#000" : "#fff"}" fill-opacity="${Math.abs(shade)}"`;
      return pathMarkup(path, w, h, tone);
    });
    const ground = pathMarkup(drawing.area, w, h, fill) + faces.join("");
    // Without a fill the faces are left out too, as there is nothing to shade. The lines come
    // last, so that no face covers them.
    body = (fill === 'fill="none"' ? "" : ground) + lines();
  } else {
    // Area and outline are the same here, so one element carries both fill and stroke.
    body = shapeGeometryMarkup(shape, `${fill} ${outline}`);
  }
  if (shadow) {
    definitions += shadowMarkup(`${id}s`, shape, shadow);
    // The filter sits on a group around the whole drawing, so picture, faces and outline cast one
    // shadow together rather than one on each other.
    body = `<g filter="url(#${id}s)">${body}</g>`;
  }
  return (definitions && `<defs>${definitions}</defs>`) + body;
}

const pathMarkup = (path: ShapePath, w: number, h: number, attributes: string) =>
  `<path d="${scalePath(path, w, h)}" ${attributes}/>`;

function drawnPreset({ preset, adj, w, h }: ShapeElement): PresetDrawing | undefined {
  return preset ? presetDrawing(preset, adj, w, h) : undefined;
}

/** The element that covers a shape's area, with the given attributes; empty for lines. */
function shapeGeometryMarkup(shape: ShapeElement, attributes: string): string {
  const { w, h, strokeWidth } = shape;
  // The preset goes first, then the shape's own path, which also serves when the preset is
  // unknown. The built-in shapes below are drawn only if neither gives a path.
  const path = drawnPreset(shape)?.area ?? shape.path;
  if (path) return pathMarkup(path, w, h, attributes);

  // Built-in shapes keep their stroke inside the box.
  const i = strokeWidth / 2;
  // A stroke wider than the box would make this negative, which SVG doesn't allow: a width of 10
  // with a stroke of 12 gives 0.
  const innerWidth = Math.max(0, w - strokeWidth);
  const innerHeight = Math.max(0, h - strokeWidth);
  const polygon = (...points: [x: number, y: number][]) =>
    `<polygon points="${points.map((point) => point.map(round).join(",")).join(" ")}" ${attributes}/>`;
  switch (shape.shape) {
    case "rect":
      return `<rect x="${i}" y="${i}" width="${innerWidth}" height="${innerHeight}" ${attributes}/>`;
    case "roundRect": {
      const radius = round(shape.radius ?? Math.min(8, 0.18 * Math.min(w, h)));
      return `<rect x="${i}" y="${i}" width="${innerWidth}" height="${innerHeight}" rx="${radius}" ${attributes}/>`;
    }
    case "ellipse":
      return `<ellipse cx="${w / 2}" cy="${h / 2}" rx="${innerWidth / 2}" ry="${innerHeight / 2}" ${attributes}/>`;
    case "triangle":
      return polygon([w / 2, i], [w - i, h - i], [i, h - i]);
    case "chevron": {
      // The notch on the left is as deep as the tip on the right. At 100 × 50 it is min(25, 30) =
      // 25; in a narrow box the width limits it, so that the two don't meet.
      const tip = Math.min(h / 2, 0.3 * w);
      return polygon([i, i], [w - tip, i], [w - i, h / 2], [w - tip, h - i], [i, h - i], [tip, h / 2]);
    }
    case "arrowRight": {
      // The head takes 0.9 of the height, but at most 0.45 of the width, so a shaft is always
      // left. At 300 × 100 it is 90 long and starts at 210.
      const neck = w - Math.min(0.9 * h, 0.45 * w);
      return polygon(
        [i, 0.25 * h],
        [neck, 0.25 * h],
        [neck, i],
        [w - i, h / 2],
        [neck, h - i],
        [neck, 0.75 * h],
        [i, 0.75 * h],
      );
    }
    default:
      return "";
  }
}

/** The gradient for a box of w × h. As in presentation programs, the first and the last colour reach its corners. */
export function gradientMarkup(id: string, { kind, angle, stops }: Gradient, w: number, h: number): string {
  // The opacity needs its own name here: the attribute that belongs to `stop-color` is
  // `stop-opacity`, not the default `stop-color-opacity`.
  const stopMarkup = stops
    .map(({ at, color }) => `<stop offset="${at}" ${paintAttribute("stop-color", color, "stop-opacity")}/>`)
    .join("");
  if (kind === "radial") {
    // Centre and radius are fractions of the box. Half its diagonal is about 0.707, so the last
    // colour falls exactly on the corners.
    return `<radialGradient id="${id}" cx="0.5" cy="0.5" r="${round(Math.SQRT1_2)}">${stopMarkup}</radialGradient>`;
  }
  const [across, down] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)];
  // Half the length of the box as seen along the gradient. For 200 × 100 at 45° it is about 106,
  // which is 75 each way, so the line runs from (25, -25) to (175, 125), beyond the box.
  const reach = (Math.abs(w * across) + Math.abs(h * down)) / 2;
  const [dx, dy] = [reach * across, reach * down];
  const [x1, y1, x2, y2] = [w / 2 - dx, h / 2 - dy, w / 2 + dx, h / 2 + dy].map(round);
  // Absolute coordinates keep the angle true. As fractions of the box, they would be skewed
  // wherever width and height differ.
  return `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}">${stopMarkup}</linearGradient>`;
}

function shadowMarkup(id: string, shape: ShapeElement, shadow: NonNullable<ShapeElement["shadow"]>): string {
  const { w, h, strokeWidth } = shape;
  const { color, opacity } = splitAlpha(shadow.color);
  // The filter's area needs room for the shadow and for outlines that leave the box, as it cuts off everything else.
  const points = parsePath(drawnPreset(shape)?.lines ?? shape.path ?? "").flatMap(pathPoints);
  const margin = Math.ceil(shadowReach(shadow) + strokeWidth);
  // Path coordinates are thousandths of the box. The 0 here, like `w` and `h` below, keeps the box
  // itself inside the area, even when there are no points or all lie within it.
  const left = Math.min(0, ...points.map(([x]) => (x * w) / 1000)) - margin;
  const top = Math.min(0, ...points.map(([, y]) => (y * h) / 1000)) - margin;
  const right = Math.max(w, ...points.map(([x]) => (x * w) / 1000)) + margin;
  const bottom = Math.max(h, ...points.map(([, y]) => (y * h) / 1000)) + margin;
  const area = `x="${round(left)}" y="${round(top)}" width="${round(right - left)}" height="${round(bottom - top)}"`;
  // The deviation is half the blur, the same relation as in CSS shadows.
  return `<filter id="${id}" filterUnits="userSpaceOnUse" ${area}><feDropShadow dx="${shadow.dx}" dy="${shadow.dy}" stdDeviation="${shadow.blur / 2}" flood-color="${escapeXml(color)}" flood-opacity="${opacity}"/></filter>`;
}

/** A dash pattern that grows with the stroke. */
export function dashAttribute({ dash }: Pick<ShapeElement, "dash">, width: number): string {
  if (!dash) return "";
  // Strokes thinner than 1 use the pattern of a stroke of 1, as dots and gaps would otherwise run
  // together.
  const unit = Math.max(1, width);
  const pattern = { dot: [1, 1.8], dash: [4, 2.5], dashDot: [4, 1.8, 1, 1.8] }[dash];
  return ` stroke-dasharray="${pattern.map((part) => round(part * unit)).join(" ")}"`;
}

/** A paint and, where the colour is translucent, its opacity. */
export function paintAttribute(name: string, value: string, opacityName = `${name}-opacity`): string {
  const { color, opacity } = splitAlpha(value);
  return `${name}="${escapeXml(color)}"${opacity < 1 ? ` ${opacityName}="${opacity}"` : ""}`;
}

/** rgba(…) as a hex colour and an opacity, as presentation programs want them; other colours as they are. */
export function splitAlpha(value: string): { color: string; opacity: number } {
  // Matches only whole-number channels with a decimal alpha. Names, hex colours and anything else
  // pass through unchanged and count as opaque.
  const match = /^\s*rgba\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d*\.?\d+)\s*\)\s*$/i.exec(value);
  if (!match) return { color: value, opacity: 1 };
  // Channels above 255 are capped, and each gets two digits: 0 becomes "00" and 300 becomes "ff".
  // Without the padding the hex colour would come out too short.
  const hex = match.slice(1, 4).map((part) => Math.min(255, Number(part)).toString(16).padStart(2, "0"));
  return { color: `#${hex.join("")}`, opacity: Number(match[4]) };
}

export function hasPaint(color: string): boolean {
  return color !== "" && color !== "none" && color !== "transparent";
}

/**
 * Three decimals are finer than a pixel can show, and they drop the tiny remainders of sines and
 * cosines, such as that of 90°.
 */
function round(value: number): number {
  return Math.round(value * 1000) / 1000;
}
