// The tools that preset shapes are drawn with.
import type { AdjustReader } from "./ooxmlXml";
import { clampValue, PathBuilder, type PathPoint } from "./shapePath";

/** The box of a preset shape. The short names are those that the file format's own geometry uses. */
export interface PresetBox {
  /** Filled and outlined; open parts of it are lines. */
  path: PathBuilder;
  /** Filled without an outline. */
  ground: PathBuilder;
  /** Outlined only. */
  lines: PathBuilder;
  /** The area enclosed by open lines: it is filled, but has no outline. */
  inside: PathBuilder;
  /** A face that is darker than the others by this part of 1; lighter for a negative one. */
  face: (shade: number) => PathBuilder;
  faces: { shade: number; path: PathBuilder }[];
  w: number;
  h: number;
  /** The shorter side. */
  ss: number;
  /** The horizontal centre. */
  hc: number;
  /** The vertical centre. */
  vc: number;
  /** A raw adjust value: 100000ths of a length, or 60000ths of a degree. */
  raw: AdjustReader;
  /** An adjust value as a part of 1. */
  part: AdjustReader;
  /** An adjust value as a length: a part of the shorter side. */
  len: AdjustReader;
}

/** Draws one preset shape into its box. */
export type DrawPreset = (box: PresetBox) => void;

export function presetBox(w: number, h: number, raw: AdjustReader): PresetBox {
  const ss = Math.min(w, h);
  const part: AdjustReader = (name, defaultValue) => raw(name, defaultValue) / 100000;
  const faces: PresetBox["faces"] = [];
  return {
    path: new PathBuilder(w, h),
    ground: new PathBuilder(w, h),
    lines: new PathBuilder(w, h),
    inside: new PathBuilder(w, h),
    faces,
    face(shade) {
      const path = new PathBuilder(w, h);
      faces.push({ shade, path });
      return path;
    },
    w,
    h,
    ss,
    hc: w / 2,
    vc: h / 2,
    raw,
    part,
    len: (name, defaultValue) => ss * part(name, defaultValue),
  };
}

/** A line of its own, which isn't closed. */
export function drawLine(path: PathBuilder, from: PathPoint, to: PathPoint) {
  path.poly([from, to], false);
}

/** Radii: top left, top right, bottom right, bottom left; 0 is a square corner. */
export function cornerRoundedRect({ path, w, h }: PresetBox, radii: [number, number, number, number]) {
  const [tl, tr, br, bl] = radii;
  const quarter = Math.PI / 2;
  path.M(tl, 0).L(w - tr, 0);
  if (tr) path.arc(w - tr, tr, tr, tr, -quarter, quarter);
  path.L(w, h - br);
  if (br) path.arc(w - br, h - br, br, br, 0, quarter);
  path.L(bl, h);
  if (bl) path.arc(bl, h - bl, bl, bl, quarter, quarter);
  path.L(0, tl);
  if (tl) path.arc(tl, tl, tl, tl, Math.PI, quarter);
  path.Z();
}

/** Points around a centre, from the given angle on, stretched to touch all four edges of the box. */
export function regularPoints(
  { w, h }: PresetBox,
  radii: readonly number[],
  startAngle: number,
): PathPoint[] {
  const points = radii.map((radius, i): PathPoint => {
    const angle = startAngle + (2 * Math.PI * i) / radii.length;
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  });
  return stretchPoints(points, points, w, h);
}

/** Points moved and scaled so that the extremes of `bounds` meet the edges of a box of w × h. */
function stretchPoints(
  points: readonly PathPoint[],
  bounds: readonly PathPoint[],
  w: number,
  h: number,
): PathPoint[] {
  const xs = bounds.map(([x]) => x);
  const ys = bounds.map(([, y]) => y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top];
  return points.map(([x, y]): PathPoint => [((x - left) / width) * w, ((y - top) / height) * h]);
}

/** Radii of an n-pointed star, outer and inner in turn. `adj` is the inner one in 50000ths of the outer. */
export function starRadii(pointCount: number, adj: number): number[] {
  const inner = clampValue(0.05, adj / 50000, 1);
  return Array.from({ length: 2 * pointCount }, (_, i) => (i % 2 ? inner : 1));
}

export function leftRightArrow({ path, w, h, vc, len, part }: PresetBox) {
  const head = Math.min(w / 2, len("adj2", 50000));
  const half = (h * clampValue(0, part("adj1", 50000), 1)) / 2;
  path.poly([
    [0, vc],
    [head, 0],
    [head, vc - half],
    [w - head, vc - half],
    [w - head, 0],
    [w, vc],
    [w - head, h],
    [w - head, vc + half],
    [head, vc + half],
    [head, h],
  ]);
}
