// The areas for text in preset shapes: the middle of an ellipse, the space beside a fold, the shaft of an arrow.
import type { PresetBox } from "./presetBox";
import { clampValue } from "./shapePath";

/** Edges within the shape's box. */
export type TextArea = [left: number, top: number, right: number, bottom: number];

/**
 * Distances come back in the units of w and h.
 */
type ReadTextArea = (box: PresetBox) => TextArea;

/** How far the corners of the largest box in a circle of radius 1 are from those of the circle's own box. */
const CIRCLE_CORNER = 1 - Math.SQRT1_2;

/** Edges as parts of the box's size. */
const share =
  (left: number, top: number, right: number, bottom: number): ReadTextArea =>
  ({ w, h }) => [left * w, top * h, right * w, bottom * h];

/**
 * The side isn't limited here. Over half of w or h it would turn the edges round, so callers pass
 * a clamped one.
 */
const within = ({ w, h }: PresetBox, side: number): TextArea => [side, side, w - side, h - side];

/**
 * A circle of radius 1 has a box 2 wide, hence the half. A box of 200 by 100 gives 29.3, 14.6,
 * 170.7, 85.4.
 */
const inEllipse = share(CIRCLE_CORNER / 2, CIRCLE_CORNER / 2, 1 - CIRCLE_CORNER / 2, 1 - CIRCLE_CORNER / 2);
const inDiamond = share(0.25, 0.25, 0.75, 0.75);

/** Between the inner corners of a star. */
const inStar =
  (adj: number, spread = Math.SQRT1_2): ReadTextArea =>
  ({ w, h, hc, vc, raw }) => {
    // At 50000 the inner corners reach the box's edges; more is cut to that. 12500 gives 0.25 *
    // 0.707 = 0.177, so a star 200 wide has text 35.4 wide.
    const inner = clampValue(0, raw("adj", adj) / 50000, 1) * spread;
    return [hc - (w / 2) * inner, vc - (h / 2) * inner, hc + (w / 2) * inner, vc + (h / 2) * inner];
  };

/**
 * Guide and default differ between presets, so each entry binds its own. A radius of 20 leaves
 * 0.293 * 20 = 5.9 free at each edge, where the area's corner meets the arc.
 */
const inRoundedBox =
  (guide = "adj", adj = 16667): ReadTextArea =>
  (box) =>
    within(box, CIRCLE_CORNER * clampValue(0, box.len(guide, adj), box.ss / 2));

/** The shaft of an arrow to the right, and its head as far as the text fits. */
const inRightArrow: ReadTextArea = ({ w, h, vc, len, part }) => {
  const head = Math.min(w, len("adj2", 50000));
  const half = (h * clampValue(0, part("adj1", 50000), 1)) / 2;
  return [0, vc - half, w - head + (head * half) / vc, vc + half];
};

/** Shapes that aren't here have room all over. */
export const TEXT_AREAS: Readonly<Record<string, ReadTextArea>> = {
  roundRect: inRoundedBox(),
  flowChartAlternateProcess: inRoundedBox(),
  round1Rect: ({ w, h, ss, len }) => [0, 0, w - CIRCLE_CORNER * clampValue(0, len("adj", 16667), ss / 2), h],
  round2SameRect: ({ w, h, ss, len }) => {
    const top = CIRCLE_CORNER * clampValue(0, len("adj1", 16667), ss / 2);
    const bottom = CIRCLE_CORNER * clampValue(0, len("adj2", 0), ss / 2);
    // The sides pass both pairs of corners, so the larger inset counts.
    const side = Math.max(top, bottom);
    return [side, top, w - side, h - bottom];
  },
  round2DiagRect: inRoundedBox("adj1"),
  snip1Rect: ({ w, h, ss, len }) => {
    // The area's corner sits on the middle of the cut, so half is enough: a cut of 20 moves top
    // and right in by 10.
    const snip = clampValue(0, len("adj", 16667), ss / 2) / 2;
    return [0, snip, w - snip, h];
  },
  snip2SameRect: ({ w, h, ss, len }) => {
    const top = clampValue(0, len("adj1", 16667), ss / 2) / 2;
    const bottom = clampValue(0, len("adj2", 0), ss / 2) / 2;
    const side = Math.max(top, bottom);
    return [side, top, w - side, h - bottom];
  },
  snip2DiagRect: (box) => within(box, clampValue(0, box.len("adj2", 16667), box.ss / 2) / 2),
  snipRoundRect: ({ w, h, ss, len }) => {
    const round = CIRCLE_CORNER * clampValue(0, len("adj1", 16667), ss / 2);
    return [round, round, w - clampValue(0, len("adj2", 16667), ss / 2) / 2, h];
  },
  // The corners curve inwards around the box's own corners, so the middle of an arc is 0.707 of
  // the radius from both edges: 14.1 for 20, not the 5.9 of a rounded box.
  plaque: (box) => within(box, Math.SQRT1_2 * clampValue(0, box.len("adj", 16667), box.ss / 2)),
  frame: (box) => within(box, clampValue(0, box.len("adj1", 12500), box.ss / 2)),
  bevel: (box) => within(box, clampValue(0, box.len("adj", 12500), box.ss / 2)),
  // An L has two bars. A box at least as wide as high uses the lower one, adj1 high; a taller box
  // uses the upright, adj2 wide.
  corner: ({ w, h, len }) =>
    w >= h
      ? [0, h - clampValue(0, len("adj1", 50000), h), w, h]
      : [0, 0, clampValue(0, len("adj2", 50000), w), h],
  diagStripe: ({ w, h, part }) => {
    const way = (1 + part("adj", 50000)) / 2;
    return [0, 0, w * way, h * way];
  },
  foldedCorner: ({ w, h, ss, len }) => [0, 0, w, h - clampValue(0, len("adj", 16667), ss / 2)],
  cube: ({ w, h, ss, len }) => {
    const depth = clampValue(0, len("adj", 25000), ss);
    return [0, depth, w - depth, h];
  },
  can: ({ w, h, len }) => {
    // Half the height of the lid's ellipse. The top keeps the whole ellipse free, the bottom only
    // half of one: 12.5 in a height of 100 gives 25 to 87.5.
    const lid = clampValue(0, len("adj", 25000) / 2, h / 2);
    return [0, 2 * lid, w, h - lid];
  },

  // At half height a triangle is w / 2 wide wherever its tip is, and its left side is halfway to
  // the tip: a tip at 0.5 of 200 gives 50 to 150, one at 0 gives 0 to 100.
  triangle: ({ w, h, vc, part }) => {
    const left = (w * part("adj", 50000)) / 2;
    return [left, vc, left + w / 2, h];
  },
  rtTriangle: share(1 / 12, 7 / 12, 7 / 12, 11 / 12),
  trapezoid: ({ w, h, len }) => {
    // The lean as a part of the most there can be, w / 2, and a third of that: 50 in a width of
    // 200 gives 0.5 / 3, a sixth of w and h.
    const slant = clampValue(0, len("adj", 25000) / (w / 2), 1) / 3;
    return [slant * w, slant * h, w - slant * w, h];
  },
  parallelogram: ({ w, h, len }) => {
    // Grows from 1/12 without a lean to 6/12 at a full one, where the area has shrunk to a point.
    const slant = (1 + 5 * clampValue(0, len("adj", 25000) / w, 1)) / 12;
    return [slant * w, slant * h, w - slant * w, h - slant * h];
  },
  diamond: inDiamond,
  pentagon: share(0.191, 0.236, 0.809, 1),
  hexagon: ({ w, h, len }) => {
    const slant = clampValue(0, len("adj", 25000) / (w / 2), 1);
    // Both branches give 4 / 24 at a slant of 0.5, so the area doesn't jump there. A slant of 0.25
    // gives 3 / 24, a full one 7 / 24.
    const side = (slant > 0.5 ? 1 + 6 * slant : 2 + 4 * slant) / 24;
    return [side * w, side * h, w - side * w, h - side * h];
  },
  heptagon: share(0.1, 0.2, 0.9, 0.8),
  octagon: (box) => within(box, clampValue(0, box.len("adj", 29289), box.ss / 2) / 2),
  decagon: share(0.095, 0.19, 0.905, 0.81),
  dodecagon: share(0.134, 0.134, 0.866, 0.866),
  chevron: ({ w, h, len }) => {
    const tip = Math.min(w, len("adj", 50000));
    // The text stands between the notch and the start of the head. From a tip of w / 2 on, nothing
    // is left between them, so it gets the whole box.
    return tip < w / 2 ? [tip, 0, w - tip, h] : [0, 0, w, h];
  },
  homePlate: ({ w, h, len }) => [0, 0, w - Math.min(w, len("adj", 50000)) / 2, h],
  plus: ({ w, h, len }) => {
    const arm = len("adj", 25000);
    return w > h ? [0, arm, w, h - arm] : [arm, 0, w - arm, h];
  },
  ellipse: inEllipse,
  teardrop: inEllipse,
  donut: inEllipse,
  noSmoking: inEllipse,
  pie: inEllipse,
  chord: inEllipse,
  smileyFace: inEllipse,
  wedgeEllipseCallout: inEllipse,

  star4: inStar(12500),
  star5: share(0.309, 0.382, 0.691, 0.764),
  star6: share(0.211, 0.25, 0.789, 0.75),
  star7: inStar(34601),
  star8: inStar(37500, 0.92),
  star10: inStar(42533, 0.81),
  star12: inStar(37500),
  star16: inStar(37500),
  star24: inStar(37500),
  star32: inStar(37500),
  sun: ({ w, h, hc, vc, part }) => {
    const half = (0.5 - clampValue(0.125, part("adj", 25000), 0.46875)) * Math.SQRT1_2;
    return [hc - half * w, vc - half * h, hc + half * w, vc + half * h];
  },
  moon: share(0.1, 0.2, 0.48, 0.8),
  heart: share(1 / 6, 0.25, 5 / 6, 2 / 3),
  lightningBolt: share(0.405, 0.344, 0.644, 0.661),
  cloud: share(0.138, 0.151, 0.791, 0.803),
  cloudCallout: share(0.138, 0.151, 0.791, 0.803),
  wedgeRoundRectCallout: inRoundedBox("adj3"),

  leftBracket: ({ w, h, len }) => {
    const rise = CIRCLE_CORNER * clampValue(0, len("adj", 8333), h / 2);
    return [CIRCLE_CORNER * w, rise, w, h - rise];
  },
  rightBrace: ({ w, h, len }) => {
    const rise = CIRCLE_CORNER * clampValue(0, len("adj1", 8333), h / 2);
    return [0, rise, (w / 2) * Math.SQRT1_2, h - rise];
  },
  bracketPair: inRoundedBox(),
  bracePair: ({ w, h, ss, len }) => {
    const r = clampValue(0, len("adj", 8333), ss / 4);
    // The spine of a brace stands at r, and the arc beyond it takes 0.293 of r more, so the sides
    // lose r + rise but top and bottom only rise.
    const rise = CIRCLE_CORNER * r;
    return [r + rise, rise, w - r - rise, h - rise];
  },

  ribbon: ({ w, h, hc, part }) => {
    const half = (w * clampValue(0.25, part("adj2", 50000), 0.75)) / 2;
    return [hc - half, h * clampValue(0, part("adj1", 16667), 0.33333), hc + half, h];
  },
  ellipseRibbon: ({ w, h, hc, part }) => {
    const half = (w * clampValue(0.25, part("adj2", 50000), 0.75)) / 2;
    return [hc - half, h * clampValue(0, part("adj1", 25000), 1), hc + half, h];
  },
  verticalScroll: ({ w, h, ss, len }) => {
    const roll = clampValue(0, len("adj", 12500), ss / 4);
    return [roll, roll, w - roll, h - roll / 2];
  },
  // Twice the share in adj1 is left free at top and bottom: 0.125 in a height of 100 gives 25 to
  // 75.
  wave: ({ w, h, part }) => [0, 2 * h * part("adj1", 12500), w, h - 2 * h * part("adj1", 12500)],
  doubleWave: ({ w, h, part }) => [0, 2 * h * part("adj1", 6250), w, h - 2 * h * part("adj1", 6250)],

  rightArrow: inRightArrow,
  notchedRightArrow: (box) => {
    const [, top, right, bottom] = inRightArrow(box);
    return [Math.min((bottom - top) / 2, right), top, right, bottom];
  },
  stripedRightArrow: (box) => {
    const [, top, right, bottom] = inRightArrow(box);
    return [Math.min((box.ss * 5) / 32, right), top, right, bottom];
  },
  // The right arrow's rule with the axes exchanged: h for w, hc for vc.
  downArrow: ({ w, h, hc, len, part }) => {
    const head = Math.min(h, len("adj2", 50000));
    const half = (w * clampValue(0, part("adj1", 50000), 1)) / 2;
    return [hc - half, 0, hc + half, h - head + (head * half) / hc];
  },
  leftRightArrow: ({ w, h, vc, len, part }) => {
    const half = (h * clampValue(0, part("adj1", 50000), 1)) / 2;
    const start = Math.min(w / 2, len("adj2", 50000)) * (1 - half / vc);
    return [start, vc - half, w - start, vc + half];
  },
  quadArrow: ({ w, vc, len }) => {
    const half = len("adj1", 22500) / 2;
    // The floor of 1e-6 keeps a head of 0 from dividing by 0, as in the two arrows below.
    const start = len("adj3", 22500) * (1 - half / Math.max(1e-6, len("adj2", 22500)));
    return [start, vc - half, w - start, vc + half];
  },
  leftRightUpArrow: ({ w, h, len }) => {
    const [half, head] = [len("adj1", 25000) / 2, len("adj2", 25000)];
    const start = len("adj3", 25000) * (1 - half / Math.max(1e-6, head));
    // The shaft's centre line runs `head` above the bottom: a head of 25 and a half of 12.5 in a
    // height of 100 give 62.5 to 87.5.
    return [start, h - head - half, w - start, h - head + half];
  },
  leftUpArrow: ({ w, h, len }) => {
    const [half, head] = [len("adj1", 25000) / 2, len("adj2", 25000)];
    const start = len("adj3", 25000) * (1 - half / Math.max(1e-6, head));
    return [start, h - head - half, w - head + half, h - head + half];
  },
  bentUpArrow: ({ w, h, len }) => [
    0,
    h - len("adj1", 25000),
    w - len("adj2", 25000) + len("adj1", 25000) / 2,
    h,
  ],
  // The panel leaves at least adj3 for the arrow: 0.65 of 200 would be 130, but an arrow of 100
  // cuts it to 100.
  rightArrowCallout: ({ w, h, len, part }) => [
    0,
    0,
    clampValue(0, w * part("adj4", 64977), w - len("adj3", 25000)),
    h,
  ],
  leftRightArrowCallout: ({ w, h, hc, len, part }) => {
    const half = clampValue(0, w * part("adj4", 48123), w - 2 * len("adj3", 25000)) / 2;
    return [hc - half, 0, hc + half, h];
  },
  quadArrowCallout: ({ w, h, hc, vc, part }) => {
    const half = part("adj4", 48123) / 2;
    return [hc - half * w, vc - half * h, hc + half * w, vc + half * h];
  },
  arc: (box) => {
    const { hc, vc, w, h, raw } = box;
    // Only the exact default pair gets the quarter right of hc and above vc. Any other arc has the
    // whole box.
    if (raw("adj1", 16200000) === 16200000 && raw("adj2", 0) === 0) return [hc, 0, w, vc];
    return [0, 0, w, h];
  },
  blockArc: ({ w, h, vc, raw }) =>
    raw("adj1", 10800000) === 10800000 && raw("adj2", 0) === 0 ? [0.1 * w, 0, 0.9 * w, vc] : [0, 0, w, h],

  flowChartTerminator: share(0.047, 0.146, 0.953, 0.854),
  flowChartMerge: share(0.25, 0, 0.75, 0.5),
  flowChartExtract: share(0.25, 0.5, 0.75, 1),
  flowChartData: share(0.2, 0, 0.8, 1),
  flowChartInputOutput: share(0.2, 0, 0.8, 1),
  flowChartDecision: inDiamond,
  flowChartSort: inDiamond,
  flowChartCollate: inDiamond,
  flowChartPreparation: share(0.2, 0, 0.8, 1),
  flowChartOffpageConnector: share(0, 0, 1, 0.8),
  flowChartPredefinedProcess: share(0.125, 0, 0.875, 1),
  flowChartInternalStorage: share(0.125, 0.125, 1, 1),
  flowChartDocument: share(0, 0, 1, 0.802),
  flowChartMultidocument: share(0, 0.17, 0.861, 0.834),
  flowChartManualInput: share(0, 0.2, 1, 1),
  flowChartManualOperation: share(0.2, 0, 0.8, 1),
  flowChartPunchedCard: share(0, 0.2, 1, 1),
  flowChartPunchedTape: share(0, 0.2, 1, 0.8),
  flowChartConnector: inEllipse,
  flowChartSummingJunction: inEllipse,
  flowChartOr: inEllipse,
  flowChartMagneticTape: inEllipse,
  flowChartOnlineStorage: share(1 / 6, 0, 5 / 6, 1),
  flowChartMagneticDrum: share(1 / 6, 0, 2 / 3, 1),
  flowChartMagneticDisk: share(0, 1 / 3, 1, 5 / 6),
  flowChartDisplay: share(1 / 6, 0, 5 / 6, 1),
  flowChartDelay: share(0, CIRCLE_CORNER / 2, 1 - CIRCLE_CORNER / 2, 1 - CIRCLE_CORNER / 2),
};
