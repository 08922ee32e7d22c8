// Snipped, folded and framed rectangles, solids, polygons and stars.
import { type DrawPreset, drawLine, type PresetBox, regularPoints, starRadii } from "./presetBox";
import { clampValue, type PathPoint } from "./shapePath";

/** How much darker a side is that lies in the shadow. */
const FACE_SHADE = 0.2;
const QUARTER = Math.PI / 2;

/** Stars of many points lie on the ellipse of their box. */
const manyPointedStar =
  (pointCount: number): DrawPreset =>
  ({ path, hc, vc, raw }) =>
    path.poly(
      starRadii(pointCount, raw("adj", 37500)).map((radius, i) => {
        // Outer and inner radii take turns, so there are twice as many corners as points: 16
        // points give 32 corners, 11.25° apart, with an outer one at the top.
        const angle = -QUARTER + (i * Math.PI) / pointCount;
        // The default of 37500 puts the inner corners at 37500 / 50000 = 0.75 of the way out.
        // Point counts that 4 divides have a tip on each edge, so these stars need no stretching.
        return [hc + hc * radius * Math.cos(angle), vc + vc * radius * Math.sin(angle)];
      }),
    );

export const EXTENDED_SHAPES: Record<string, DrawPreset> = {
  rect: ({ path, w, h }) => path.rect(0, 0, w, h),
  snip1Rect: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 16667), ss);
    path.poly([
      [0, 0],
      [w - d, 0],
      [w, d],
      [w, h],
      [0, h],
    ]);
  },
  snip2SameRect: (box) => {
    // Two cuts can share a side of the box, so each one stops at half the shorter side; longer
    // ones would cross.
    const top = clampValue(0, box.len("adj1", 16667), box.ss / 2);
    const bottom = clampValue(0, box.len("adj2", 0), box.ss / 2);
    snippedRect(box, [top, top, bottom, bottom]);
  },
  snip2DiagRect: (box) => {
    const falling = clampValue(0, box.len("adj1", 0), box.ss / 2);
    const rising = clampValue(0, box.len("adj2", 16667), box.ss / 2);
    // The first value cuts top left and bottom right, the second top right and bottom left, so
    // opposite corners match.
    snippedRect(box, [falling, rising, falling, rising]);
  },
  snipRoundRect: ({ path, w, h, ss, len }) => {
    const r = clampValue(0, len("adj1", 16667), ss);
    const snip = clampValue(0, len("adj2", 16667), ss);
    path.M(0, h).L(0, r);
    // The pen is already at (0, 0) if the radius is 0, and the corner stays square without an arc.
    if (r) path.arc(r, r, r, r, Math.PI, QUARTER);
    path
      .L(w - snip, 0)
      .L(w, snip)
      .L(w, h)
      .Z();
  },
  frame: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj1", 12500), ss / 2);
    // The inner corners run anticlockwise, against the outer rectangle. Listed the other way
    // round, the hole would be filled.
    path.rect(0, 0, w, h).poly([
      [d, d],
      [d, h - d],
      [w - d, h - d],
      [w - d, d],
    ]);
  },
  halfFrame: ({ path, w, h, len }) => {
    const top = clampValue(0, len("adj1", 33333), h);
    const left = clampValue(0, len("adj2", 33333), w);
    // Both slanted ends lie on the diagonal from top right to bottom left. In a box of 200 × 100,
    // top is 33.3 and the upper end is cut at x = 200 * (1 - 0.333) = 133.3.
    path.poly([
      [0, 0],
      [w, 0],
      [w * (1 - top / h), top],
      [left, top],
      [left, h * (1 - left / w)],
      [0, h],
    ]);
  },
  corner: ({ path, w, h, len }) => {
    const top = h - clampValue(0, len("adj1", 50000), h);
    const right = clampValue(0, len("adj2", 50000), w);
    path.poly([
      [0, 0],
      [right, 0],
      [right, top],
      [w, top],
      [w, h],
      [0, h],
    ]);
  },
  diagStripe: ({ path, w, h, part }) => {
    // A part of each side, not a length, keeps the upper edge of the stripe parallel to the
    // diagonal in any box.
    const d = part("adj", 50000);
    path.poly([
      [0, h * d],
      [w * d, 0],
      [w, 0],
      [0, h],
    ]);
  },
  plaque: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 16667), ss / 2);
    // Each arc is centred on a corner of the box and turns backwards, which hollows the corner out
    // instead of rounding it.
    path
      .M(0, d)
      .arc(0, 0, d, d, QUARTER, -QUARTER)
      .L(w - d, 0)
      .arc(w, 0, d, d, Math.PI, -QUARTER)
      .L(w, h - d)
      .arc(w, h, d, d, -QUARTER, -QUARTER)
      .L(d, h)
      .arc(0, h, d, d, 0, -QUARTER)
      .Z();
  },
  bevel: (box) => {
    const { path, lines, w, h, ss, len } = box;
    const d = clampValue(0, len("adj", 12500), ss / 2);
    const outer: PathPoint[] = [
      [0, 0],
      [w, 0],
      [w, h],
      [0, h],
    ];
    // Same order as the outer corners, because the loop below pairs both lists by index.
    const inner: PathPoint[] = [
      [d, d],
      [w - d, d],
      [w - d, h - d],
      [d, h - d],
    ];
    path.poly(outer);
    lines.poly(inner);
    // The light comes from the top left.
    for (const [side, shade] of [-0.2, 0.4, 0.2, -0.4].entries()) {
      // Sides go top, right, bottom, left; the remainder leads the left side back to the first
      // corner.
      const next = (side + 1) % 4;
      box.face(shade).poly([outer[side], outer[next], inner[next], inner[side]]);
      drawLine(lines, outer[side], inner[side]);
    }
  },
  foldedCorner: (box) => {
    const { path, lines, w, h, ss, len } = box;
    const d = clampValue(0, len("adj", 16667), ss / 2);
    const fold: PathPoint[] = [
      [w - d, h],
      [w - 0.8 * d, h - 0.8 * d],
      [w, h - d],
    ];
    path.poly([
      [0, 0],
      [w, 0],
      [w, h - d],
      [w - d, h],
      [0, h],
    ]);
    box.face(FACE_SHADE).poly(fold);
    // Left open, because the third edge of the fold is the slanted edge that the outline above
    // already draws.
    lines.poly(fold, false);
  },
  cube: (box) => {
    const { path, w, h, ss, len } = box;
    const d = clampValue(0, len("adj", 25000), ss);
    const top: PathPoint[] = [
      [0, d],
      [d, 0],
      [w, 0],
      [w - d, d],
    ];
    const side: PathPoint[] = [
      [w - d, d],
      [w, 0],
      [w, h - d],
      [w - d, h],
    ];
    // The front, the top and the side only share edges. With the default, a box of 200 × 100 has d
    // = 25 and a front from (0, 25) to (175, 100).
    path
      .rect(0, d, w - d, h)
      .poly(top)
      .poly(side);
    // The faces repeat the two areas just to shade them; the front keeps the plain fill. The
    // lighter top comes before the darker side, an order that the tests expect.
    box.face(-FACE_SHADE).poly(top);
    box.face(FACE_SHADE).poly(side);
  },
  can: (box) => {
    const { h, hc, len } = box;
    // The adjust value is the full height of the lid, but an ellipse takes a radius, hence the
    // halving. At h / 2 the lid and the base meet.
    const lid = clampValue(0, len("adj", 25000) / 2, h / 2);
    drawCan(box, lid);
    box.face(-0.4).ellipse(hc, lid, hc, lid);
  },
  flowChartMagneticDisk: (box) => drawCan(box, box.h / 6),

  ellipse: ({ path, hc, vc }) => path.ellipse(hc, vc, hc, vc),
  heptagon: (box) => regularPolygon(box, 7, -QUARTER),
  decagon: (box) => regularPolygon(box, 10, 0),
  // Half a step of 30° past the top, so that the shape has a flat edge there instead of a corner.
  dodecagon: (box) => regularPolygon(box, 12, -QUARTER + Math.PI / 12),
  teardrop: ({ path, w, hc, vc, part }) => {
    const reach = clampValue(0, part("adj", 100000), 2);
    // A reach of 1 puts the tip in the top right corner of the box, 0 in the centre, and 2 outside
    // at (1.5 * w, -0.5 * h).
    const [tipX, tipY] = [hc + hc * reach, vc - vc * reach];
    path
      .M(0, vc)
      .arc(hc, vc, hc, vc, Math.PI, QUARTER)
      .Q((hc + tipX) / 2, 0, tipX, tipY)
      .Q(w, (vc + tipY) / 2, w, vc)
      .arc(hc, vc, hc, vc, 0, Math.PI)
      .Z();
  },

  star16: manyPointedStar(16),
  star24: manyPointedStar(24),
  star32: manyPointedStar(32),
};

function regularPolygon(box: PresetBox, sides: number, startAngle: number) {
  // Equal radii make a plain polygon. The points are then stretched to the box, so a heptagon
  // fills its height too although it has no corner opposite the top one.
  box.path.poly(regularPoints(box, new Array(sides).fill(1), startAngle));
}

/** Cut corners: top left, top right, bottom right, bottom left. */
function snippedRect({ path, w, h }: PresetBox, [tl, tr, br, bl]: [number, number, number, number]) {
  // A cut of 0 makes two neighbouring points coincide, which leaves a square corner.
  path.poly([
    [tl, 0],
    [w - tr, 0],
    [w, tr],
    [w, h - br],
    [w - br, h],
    [bl, h],
    [0, h - bl],
    [0, tl],
  ]);
}

function drawCan({ path, lines, w, h, hc }: PresetBox, lid: number) {
  path
    .M(0, lid)
    .arc(hc, lid, hc, lid, Math.PI, Math.PI)
    .L(w, h - lid)
    .arc(hc, h - lid, hc, lid, 0, Math.PI)
    .Z();
  // The front rim of the lid goes into the outlined layer, since the body has to stay one filled
  // area.
  lines.M(w, lid).arc(hc, lid, hc, lid, 0, Math.PI);
}
