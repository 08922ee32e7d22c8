// The built-in shapes of presentations by name, drawn from a few adjust values. The rarer ones have files of
// their own.

import { BANNERS } from "./banners";
import { BRACKETS } from "./brackets";
import { ARROWS } from "./extendedArrows";
import { EXTENDED_SHAPES } from "./extendedShapes";
import { FLOWCHART_SHAPES } from "./flowchartShapes";
import { MATH_SIGNS } from "./mathSigns";
import { type AdjustReader, ooxmlAngleToRadians } from "./ooxmlXml";
import {
  cornerRoundedRect,
  type DrawPreset,
  leftRightArrow,
  type PresetBox,
  presetBox,
  regularPoints,
  starRadii,
} from "./presetBox";
import {
  clampValue,
  ellipseParamAngle,
  type PathBuilder,
  type PathPoint,
  type ShapePath,
  transformPath,
} from "./shapePath";
import { SYMBOLS } from "./symbols";
import { TEXT_AREAS, type TextArea } from "./textAreas";

/** The drawing of a preset shape; undefined for an unknown name. Connectors have `connectorPath`. */
export interface PresetDrawing {
  /** The path to fill. */
  area: ShapePath;
  /** The path to outline. */
  lines: ShapePath;
  /** Parts of the area that are darker by this part of 1, or lighter for a negative one. */
  faces: { shade: number; path: ShapePath }[];
}

/**
 * Draws the shape once and joins its parts in two ways: area takes the ground and inside parts
 * that the outline lacks, while lines takes strokes that enclose nothing to fill. Each face keeps
 * a path of its own, so its shade can differ.
 */
export function presetDrawing(
  name: string,
  adj: Readonly<Record<string, number>> | undefined,
  w: number,
  h: number,
): PresetDrawing | undefined {
  const drawn = drawPreset(name, adjustFrom(adj), w, h);
  if (!drawn) return undefined;
  const { box, write } = drawn;
  return {
    area: write(box.path, box.ground, box.inside),
    lines: write(box.path, box.lines),
    faces: box.faces.map(({ shade, path }) => ({ shade, path: write(path) })),
  };
}

/** The area for text in a preset shape; undefined if that is the whole box. */
export function presetTextArea(
  name: string,
  adj: Readonly<Record<string, number>> | undefined,
  w: number,
  h: number,
): TextArea | undefined {
  // A name outside the mirrored presets stands for itself, and its swap and flips are undefined,
  // which the tests below take as false.
  const { base, swap, flipX, flipY } = MIRRORED_PRESETS.get(name) ?? { base: name };
  // The own-property test keeps names such as "constructor" or "toString" from finding a member
  // that every object inherits.
  if (!Object.hasOwn(TEXT_AREAS, base)) return undefined;
  const adjust = adjustFrom(adj);
  // A swapped shape is measured in a box with width and height exchanged, so the x and y of its
  // area have to change places again on the next line.
  const area = TEXT_AREAS[base](swap ? presetBox(h, w, adjust) : presetBox(w, h, adjust));
  const [left, top, right, bottom] = swap ? [area[1], area[0], area[3], area[2]] : area;
  // Mirroring exchanges opposite edges, so the new left comes from the old right. With w = 100, a
  // left of 10 and a right of 100 become 0 and 90; left stays below right.
  return [
    flipX ? w - right : left,
    flipY ? h - bottom : top,
    flipX ? w - left : right,
    flipY ? h - top : bottom,
  ];
}

/** A preset shape as a single path, without separate fill and outline; undefined for an unknown name. */
export function presetShapePath(
  name: string,
  adjust: AdjustReader,
  w: number,
  h: number,
  flipX = false,
  flipY = false,
): ShapePath | undefined {
  // The inside part is left out here, so an "arc" yields just its open curve and not the wedge to
  // the centre that presetDrawing fills.
  const drawn = drawPreset(name, adjust, w, h, flipX, flipY);
  return drawn?.write(drawn.box.path, drawn.box.ground, drawn.box.lines);
}

/** The path of a shape element's preset. */
export function presetShapePathFromAdj(
  name: string,
  adj: Readonly<Record<string, number>> | undefined,
  w: number,
  h: number,
): ShapePath | undefined {
  return presetShapePath(name, adjustFrom(adj), w, h);
}

function adjustFrom(adj: Readonly<Record<string, number>> = {}): AdjustReader {
  // An adjust value of 0 counts as given; the default stands in just for null or undefined.
  return (guide, defaultValue) => adj[guide] ?? defaultValue;
}

interface DrawnPreset {
  box: PresetBox;
  /** Joins the paths and applies the preset's size and mirroring. */
  write(...paths: PathBuilder[]): ShapePath;
}

function drawPreset(
  name: string,
  adjust: AdjustReader,
  w: number,
  h: number,
  flipX = false,
  flipY = false,
): DrawnPreset | undefined {
  // The remaining properties, flipX and flipY, are the mirroring that belongs to the preset
  // itself; the caller's own flips come as parameters and are combined with them below.
  const { base, swap, ...flips } = MIRRORED_PRESETS.get(name) ?? { base: name };
  if (!Object.hasOwn(PRESETS, base)) return undefined;
  const box = swap ? presetBox(h, w, adjust) : presetBox(w, h, adjust);
  // This fills the builders of the box, so it has to run before write reads them.
  PRESETS[base](box);
  // Two mirrorings along the same axis cancel out: "leftArrow" is a mirrored "rightArrow", so with
  // flipX = true it comes out as the plain "rightArrow".
  const [mirrorX, mirrorY] = [(flips.flipX === true) !== flipX, (flips.flipY === true) !== flipY];
  return {
    box,
    // A builder without commands gives an empty text, which is dropped so that no stray spaces
    // remain. The exchange of axes works on the finished text, where both sides measure 1000, so
    // the real width and height no longer matter.
    write: (...paths) => {
      const path = paths
        .map((each) => each.done())
        .filter(Boolean)
        .join(" ");
      return swap || mirrorX || mirrorY ? transformPath(path, swap === true, mirrorX, mirrorY) : path;
    },
  };
}

/** Presets that are another one with its axes exchanged, or mirrored. */
const MIRRORED_PRESETS = new Map<string, { base: string; swap?: true; flipX?: true; flipY?: true }>([
  ["curvedLeftArrow", { base: "curvedRightArrow", flipX: true }],
  ["curvedDownArrow", { base: "curvedRightArrow", swap: true }],
  ["curvedUpArrow", { base: "curvedRightArrow", swap: true, flipY: true }],
  ["leftArrowCallout", { base: "rightArrowCallout", flipX: true }],
  ["downArrowCallout", { base: "rightArrowCallout", swap: true }],
  ["upArrowCallout", { base: "rightArrowCallout", swap: true, flipY: true }],
  ["upDownArrowCallout", { base: "leftRightArrowCallout", swap: true }],
  ["upDownArrow", { base: "leftRightArrow", swap: true }],
  ["ribbon2", { base: "ribbon", flipY: true }],
  ["ellipseRibbon2", { base: "ellipseRibbon", flipY: true }],
  ["horizontalScroll", { base: "verticalScroll", swap: true }],
  ["leftArrow", { base: "rightArrow", flipX: true }],
  ["upArrow", { base: "downArrow", flipY: true }],
  ["leftBrace", { base: "rightBrace", flipX: true }],
  ["rightBracket", { base: "leftBracket", flipX: true }],
]);

const roundRect: DrawPreset = (box) => {
  // Half the shorter side is the largest radius at which two corners on one side still fit; they
  // then meet in its middle.
  const r = clampValue(0, box.len("adj", 16667), box.ss / 2);
  cornerRoundedRect(box, [r, r, r, r]);
};

const diamond: DrawPreset = ({ path, w, h, hc, vc }) =>
  path.poly([
    [hc, 0],
    [w, vc],
    [hc, h],
    [0, vc],
  ]);

/**
 * The points start at -π/2, which is straight up because y grows downwards, so one tip stands at
 * the top.
 */
const star =
  (pointCount: number, adj: number): DrawPreset =>
  (box) =>
    box.path.poly(regularPoints(box, starRadii(pointCount, box.raw("adj", adj)), -Math.PI / 2));

const COMMON_SHAPES: Record<string, DrawPreset> = {
  roundRect,
  flowChartAlternateProcess: roundRect,
  round1Rect: (box) => cornerRoundedRect(box, [0, clampValue(0, box.len("adj", 16667), box.ss), 0, 0]),
  round2SameRect: (box) => {
    const [top, bottom] = cornerPair(box);
    cornerRoundedRect(box, [top, top, bottom, bottom]);
  },
  round2DiagRect: (box) => {
    const [falling, rising] = cornerPair(box);
    cornerRoundedRect(box, [falling, rising, falling, rising]);
  },
  // Both ends are half ellipses, cap wide and half the height tall. The right one sweeps from top
  // to bottom and the left one from bottom to top, so each starts where the line before it
  // stopped. A width of 216 gives caps of 34.75.
  flowChartTerminator: ({ path, w, h, vc }) => {
    const cap = (w * 3475) / 21600;
    path
      .M(cap, 0)
      .L(w - cap, 0)
      .arc(w - cap, vc, cap, vc, -Math.PI / 2, Math.PI)
      .L(cap, h)
      .arc(cap, vc, cap, vc, Math.PI / 2, Math.PI)
      .Z();
  },

  triangle: ({ path, w, h, part }) =>
    path.poly([
      [w * part("adj", 50000), 0],
      [w, h],
      [0, h],
    ]),
  rtTriangle: ({ path, w, h }) =>
    path.poly([
      [0, 0],
      [w, h],
      [0, h],
    ]),
  flowChartMerge: ({ path, w, h, hc }) =>
    path.poly([
      [0, 0],
      [w, 0],
      [hc, h],
    ]),
  flowChartExtract: ({ path, w, h, hc }) =>
    path.poly([
      [hc, 0],
      [w, h],
      [0, h],
    ]),
  // At the limit of w / 2 the top edge shrinks to a point and the shape is a triangle; beyond it
  // the sides would cross.
  trapezoid: ({ path, w, h, len }) => {
    const d = clampValue(0, len("adj", 25000), w / 2);
    path.poly([
      [0, h],
      [d, 0],
      [w - d, 0],
      [w, h],
    ]);
  },
  // The slant may use the whole width here, because the top and bottom edges shift against each
  // other and do not shrink from both ends.
  parallelogram: ({ path, w, h, len }) => {
    const d = clampValue(0, len("adj", 25000), w);
    path.poly([
      [0, h],
      [d, 0],
      [w, 0],
      [w - d, h],
    ]);
  },
  flowChartData: ({ path, w, h }) =>
    path.poly([
      [0.2 * w, 0],
      [w, 0],
      [0.8 * w, h],
      [0, h],
    ]),
  diamond,
  flowChartDecision: diamond,
  // The fractions are those of a regular pentagon stretched until it touches all four sides of the
  // box.
  pentagon: ({ path, w, h }) =>
    path.poly([
      [0.5 * w, 0],
      [w, 0.3819 * h],
      [0.809 * w, h],
      [0.191 * w, h],
      [0, 0.3819 * h],
    ]),
  hexagon: (box) => hexagon(box, clampValue(0, box.len("adj", 25000), box.w / 2)),
  flowChartPreparation: (box) => hexagon(box, 0.2 * box.w),
  // The default makes a square box a regular octagon: at a side of 100 it cuts 29.289 from both
  // ends, which leaves 41.4 straight, as long as each slanted edge.
  octagon: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 29289), ss / 2);
    path.poly([
      [0, d],
      [d, 0],
      [w - d, 0],
      [w, d],
      [w, h - d],
      [w - d, h],
      [d, h],
      [0, h - d],
    ]);
  },
  // The same depth d serves the tip on the right and the notch on the left, so the two stay
  // parallel.
  chevron: ({ path, w, h, vc, len }) => {
    const d = Math.min(w, len("adj", 50000));
    path.poly([
      [0, 0],
      [w - d, 0],
      [w, vc],
      [w - d, h],
      [0, h],
      [d, vc],
    ]);
  },
  homePlate: ({ path, w, h, vc, len }) => {
    const neck = w - Math.min(w, len("adj", 50000));
    path.poly([
      [0, 0],
      [neck, 0],
      [w, vc],
      [neck, h],
      [0, h],
    ]);
  },
  flowChartOffpageConnector: ({ path, w, h, hc }) =>
    path.poly([
      [0, 0],
      [w, 0],
      [w, 0.8 * h],
      [hc, h],
      [0, 0.8 * h],
    ]),
  plus: ({ path, w, h, len }) => {
    const d = len("adj", 25000);
    path.poly([
      [d, 0],
      [w - d, 0],
      [w - d, d],
      [w, d],
      [w, h - d],
      [w - d, h - d],
      [w - d, h],
      [d, h],
      [d, h - d],
      [0, h - d],
      [0, d],
      [d, d],
    ]);
  },

  // The head's length follows adj2, the shaft's share of the height adj1. In a box of 200 × 100
  // the defaults put the neck at x = 150 and the shaft between y = 25 and y = 75.
  rightArrow: ({ path, w, h, vc, len, part }) => {
    const neck = w - Math.min(w, len("adj2", 50000));
    const half = (h * clampValue(0, part("adj1", 50000), 1)) / 2;
    path.poly([
      [0, vc - half],
      [neck, vc - half],
      [neck, 0],
      [w, vc],
      [neck, h],
      [neck, vc + half],
      [0, vc + half],
    ]);
  },
  downArrow: ({ path, w, h, hc, len, part }) => {
    const neck = h - Math.min(h, len("adj2", 50000));
    const half = (w * clampValue(0, part("adj1", 50000), 1)) / 2;
    path.poly([
      [hc - half, 0],
      [hc - half, neck],
      [0, neck],
      [hc, h],
      [w, neck],
      [hc + half, neck],
      [hc + half, 0],
    ]);
  },
  leftRightArrow,

  star4: star(4, 12500),
  star5: star(5, 19098),
  star6: star(6, 28868),
  star7: star(7, 34601),
  star8: star(8, 37500),
  star10: star(10, 42533),
  star12: star(12, 37500),

  // The hole runs the other way round, so it stays open under the nonzero fill rule too. Radii
  // stop at 0 when the ring is wider than half the box.
  donut: ({ path, hc, vc, len }) => {
    const ring = len("adj", 25000);
    path.ellipse(hc, vc, hc, vc).ellipse(hc, vc, Math.max(0, hc - ring), Math.max(0, vc - ring), true);
  },
  // The outline follows the outer ellipse, steps inwards and returns along the inner one with the
  // sweep negated. The defaults, 180° and 0°, give the upper half of a ring.
  blockArc: ({ path, hc, vc, raw, len }) => {
    const ring = len("adj3", 25000);
    const [start, sweep] = arcAngles(raw("adj1", 10800000), raw("adj2", 0), hc, vc);
    const [rx, ry] = [Math.max(0, hc - ring), Math.max(0, vc - ring)];
    const end = start + sweep;
    path
      .M(...ellipsePoint(hc, vc, start))
      .arc(hc, vc, hc, vc, start, sweep)
      .L(hc + rx * Math.cos(end), vc + ry * Math.sin(end))
      .arc(hc, vc, rx, ry, end, -sweep)
      .Z();
  },
  // The curve alone is outlined, while the fill also runs to the centre. The defaults go from
  // 270°, the top, clockwise to 0°, the right: a quarter.
  arc: (box) => {
    const { lines, inside, hc, vc } = box;
    drawArc(box, lines, 16200000, 0);
    drawArc(box, inside, 16200000, 0).L(hc, vc).Z();
  },
  // From 0° clockwise to 270° is three quarters of a turn, so the default pie lacks its upper
  // right quarter.
  pie: (box) => drawArc(box, box.path, 0, 16200000).L(box.hc, box.vc).Z(),
  chord: (box) => drawArc(box, box.path, 2700000, 16200000).Z(),

  wedgeRectCallout: (box) => wedgeCallout(box, 0),
  wedgeRoundRectCallout: (box) => wedgeCallout(box, clampValue(0, box.len("adj3", 16667), box.ss / 2)),
};

/**
 * A later entry replaces an earlier one of the same name, so the order of the spreads matters if
 * two tables share a key.
 */
const PRESETS: Record<string, DrawPreset> = {
  ...COMMON_SHAPES,
  ...BRACKETS,
  ...EXTENDED_SHAPES,
  ...SYMBOLS,
  ...BANNERS,
  ...ARROWS,
  ...FLOWCHART_SHAPES,
  flowChartProcess: EXTENDED_SHAPES.rect,
  flowChartConnector: EXTENDED_SHAPES.ellipse,
  ...MATH_SIGNS,
};

/**
 * The mirrored names have no drawing of their own in PRESETS and must be added here; shapePreset
 * accepts a preset just when this list has its name.
 */
export const PRESET_NAMES: readonly string[] = [...Object.keys(PRESETS), ...MIRRORED_PRESETS.keys()];

/**
 * The second radius defaults to 0, so without adjust values just the first pair of corners is
 * round.
 */
function cornerPair({ ss, len }: PresetBox): [number, number] {
  return [clampValue(0, len("adj1", 16667), ss / 2), clampValue(0, len("adj2", 0), ss / 2)];
}

/**
 * The corners at mid-height stay on the box's sides. With d = w / 2 the top and bottom edges
 * vanish and a diamond remains.
 */
function hexagon({ path, w, h, vc }: PresetBox, d: number) {
  path.poly([
    [0, vc],
    [d, 0],
    [w - d, 0],
    [w, vc],
    [w - d, h],
    [d, h],
  ]);
}

/**
 * Returns the still open path, so that callers choose between leaving it, closing it straight
 * across or going through the centre first.
 */
function drawArc({ hc, vc, raw }: PresetBox, path: PathBuilder, defaultStart: number, defaultEnd: number) {
  const [start, sweep] = arcAngles(raw("adj1", defaultStart), raw("adj2", defaultEnd), hc, vc);
  return path.M(...ellipsePoint(hc, vc, start)).arc(hc, vc, hc, vc, start, sweep);
}

/** The start and the clockwise sweep between two directions; equal directions make a full turn. */
function arcAngles(from: number, to: number, rx: number, ry: number): [start: number, sweep: number] {
  // A direction must become the ellipse's parameter, or the arc would miss it in a box that is not
  // square. With radii 100 and 50, 45° becomes about 63.4°, whose point lies 44.7 right of and
  // 44.7 below the centre.
  const start = ellipseParamAngle(ooxmlAngleToRadians(from), rx, ry);
  let sweep = ellipseParamAngle(ooxmlAngleToRadians(to), rx, ry) - start;
  // From 180° to 0° the difference is -π, and one added turn makes it π. The small tolerance lets
  // equal directions with a rounding error count as a full turn instead of an arc of no length.
  while (sweep <= 1e-6) sweep += 2 * Math.PI;
  return [start, sweep];
}

function ellipsePoint(hc: number, vc: number, angle: number): [x: number, y: number] {
  return [hc + hc * Math.cos(angle), vc + vc * Math.sin(angle)];
}

/** A rectangle with a wedge that runs from the side nearest to the tip. */
function wedgeCallout({ path, w, h, hc, vc, part }: PresetBox, r: number) {
  // The offsets are shares of the box from its centre. The defaults put the tip of a box of 240 ×
  // 100 near x = 70, y = 112.5, which is below it.
  const offsetX = part("adj1", -20833);
  const offsetY = part("adj2", 62500);
  const tip: PathPoint = [hc + w * offsetX, vc + h * offsetY];
  // Comparing shares and not lengths divides the plane along the box's diagonals; a tie goes to
  // the top or bottom.
  const isVertical = Math.abs(offsetY) >= Math.abs(offsetX);
  // The wedge's foot lies on the half of the side towards the tip. A tip left of the centre gives
  // 1/6 to 5/12, which is 40 to 100 on a side of 240.
  const [near, far] = (isVertical ? offsetX : offsetY) > 0 ? [7 / 12, 10 / 12] : [1 / 6, 5 / 12];
  const side = isVertical ? (offsetY < 0 ? "top" : "bottom") : offsetX >= 0 ? "right" : "left";
  const wedge = (at: typeof side, from: PathPoint, to: PathPoint) => {
    if (side === at)
      path
        .L(...from)
        .L(...tip)
        .L(...to);
  };
  const corner = (cx: number, cy: number, start: number) => {
    if (r) path.arc(cx, cy, r, r, start, Math.PI / 2);
  };
  // The outline runs clockwise and each step continues from the pen, so the order is fixed. The
  // bottom is drawn leftwards and the left side upwards, which is why far comes before near there.
  path.M(r, 0);
  wedge("top", [near * w, 0], [far * w, 0]);
  path.L(w - r, 0);
  corner(w - r, r, -Math.PI / 2);
  wedge("right", [w, near * h], [w, far * h]);
  path.L(w, h - r);
  corner(w - r, h - r, 0);
  wedge("bottom", [far * w, h], [near * w, h]);
  path.L(r, h);
  corner(r, h - r, Math.PI / 2);
  wedge("left", [0, far * h], [0, near * h]);
  path.L(0, r);
  corner(r, r, Math.PI);
  path.Z();
}
