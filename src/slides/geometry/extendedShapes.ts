// Snipped, folded and framed rectangles, polygons, symbols, ribbons and callouts.
import {
  type DrawPreset,
  drawLine,
  type PresetBox,
  regularPoints,
  starRadii,
  stretchPoints,
} from "./presetBox";
import { bezierPoint, clampValue, type Point } from "./shapePath";

const DIAGONAL = Math.SQRT1_2;
const QUARTER = Math.PI / 2;

/** Stars of many points lie on the ellipse of their box. */
const manyPointedStar =
  (pointCount: number): DrawPreset =>
  ({ path, hc, vc, raw }) =>
    path.poly(
      starRadii(pointCount, raw("adj", 37500)).map((radius, i) => {
        const angle = -QUARTER + (i * Math.PI) / pointCount;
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
    const top = clampValue(0, box.len("adj1", 16667), box.ss / 2);
    const bottom = clampValue(0, box.len("adj2", 0), box.ss / 2);
    snippedRect(box, [top, top, bottom, bottom]);
  },
  snip2DiagRect: (box) => {
    const falling = clampValue(0, box.len("adj1", 0), box.ss / 2);
    const rising = clampValue(0, box.len("adj2", 16667), box.ss / 2);
    snippedRect(box, [falling, rising, falling, rising]);
  },
  snipRoundRect: ({ path, w, h, ss, len }) => {
    const r = clampValue(0, len("adj1", 16667), ss);
    const snip = clampValue(0, len("adj2", 16667), ss);
    path.M(0, h).L(0, r);
    if (r) path.arc(r, r, r, r, Math.PI, QUARTER);
    path
      .L(w - snip, 0)
      .L(w, snip)
      .L(w, h)
      .Z();
  },
  frame: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj1", 12500), ss / 2);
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
  bevel: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 12500), ss / 2);
    path.rect(0, 0, w, h).rect(d, d, w - d, h - d);
    drawLine(path, [0, 0], [d, d]);
    drawLine(path, [w, 0], [w - d, d]);
    drawLine(path, [w, h], [w - d, h - d]);
    drawLine(path, [0, h], [d, h - d]);
  },
  foldedCorner: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 16667), ss);
    path
      .poly([
        [0, 0],
        [w, 0],
        [w, h - d],
        [w - d, h],
        [0, h],
      ])
      .poly([
        [w - d, h],
        [w, h - d],
        [w - d, h - d],
      ]);
  },
  cube: ({ path, w, h, ss, len }) => {
    const d = clampValue(0, len("adj", 25000), ss);
    path
      .rect(0, d, w - d, h)
      .poly([
        [0, d],
        [d, 0],
        [w, 0],
        [w - d, d],
      ])
      .poly([
        [w - d, d],
        [w, 0],
        [w, h - d],
        [w - d, h],
      ]);
  },
  can: ({ path, w, h, hc, len }) => {
    const lid = clampValue(0, len("adj", 25000) / 2, h / 2);
    path
      .M(0, lid)
      .arc(hc, lid, hc, lid, Math.PI, Math.PI)
      .L(w, h - lid)
      .arc(hc, h - lid, hc, lid, 0, Math.PI)
      .Z()
      .M(w, lid)
      .arc(hc, lid, hc, lid, 0, Math.PI);
  },

  ellipse: ({ path, hc, vc }) => path.ellipse(hc, vc, hc, vc),
  heptagon: (box) => regularPolygon(box, 7, -QUARTER),
  decagon: (box) => regularPolygon(box, 10, 0),
  dodecagon: (box) => regularPolygon(box, 12, -QUARTER + Math.PI / 12),
  teardrop: ({ path, w, hc, vc, part }) => {
    const reach = clampValue(0, part("adj", 100000), 2);
    const [tipX, tipY] = [hc + hc * reach, vc - vc * reach];
    path
      .M(0, vc)
      .arc(hc, vc, hc, vc, Math.PI, QUARTER)
      .Q((hc + tipX) / 2, 0, tipX, tipY)
      .Q(w, (vc + tipY) / 2, w, vc)
      .arc(hc, vc, hc, vc, 0, Math.PI)
      .Z();
  },
  noSmoking: ({ path, hc, vc, len }) => {
    const ring = len("adj", 18750);
    const [rx, ry] = [Math.max(0, hc - ring), Math.max(0, vc - ring)];
    path.ellipse(hc, vc, hc, vc).ellipse(hc, vc, rx, ry, true);
    // The bar's corners lie on the inner ellipse.
    const across = clampValue(0, ring / 2 / Math.max(1e-6, Math.min(rx, ry)), 0.99);
    const along = Math.sqrt(1 - across ** 2);
    const corner = (a: number, b: number): Point => [
      hc + rx * DIAGONAL * (along * a - across * b),
      vc + ry * DIAGONAL * (along * a + across * b),
    ];
    path.poly([corner(1, 1), corner(1, -1), corner(-1, -1), corner(-1, 1)]);
  },

  star16: manyPointedStar(16),
  star24: manyPointedStar(24),
  star32: manyPointedStar(32),
  sun: ({ path, hc, vc, part }) => {
    const size = clampValue(0.2, 1 - 2 * part("adj", 25000), 0.9);
    const rays = 8;
    const step = (2 * Math.PI) / rays;
    const halfRay = 0.2;
    const at = (angle: number, radius: number): Point => [
      hc + hc * radius * Math.cos(angle),
      vc + vc * radius * Math.sin(angle),
    ];
    path.M(...at(-halfRay, size));
    for (let ray = 0; ray < rays; ray++) {
      const angle = ray * step;
      path
        .L(...at(angle, 1))
        .L(...at(angle + halfRay, size))
        .arc(hc, vc, hc * size, vc * size, angle + halfRay, step - 2 * halfRay);
    }
    path.Z();
  },
  moon: ({ path, w, vc, part }) => {
    const hollow = clampValue(0.05, 1 - part("adj", 50000), 1);
    path
      .M(w, 0)
      .arc(w, vc, w, vc, -QUARTER, -Math.PI)
      .arc(w, vc, w * hollow, vc, QUARTER, Math.PI)
      .Z();
  },
  heart: ({ path, w, h, hc }) =>
    path
      .M(hc, 0.28 * h)
      .C(hc, 0.12 * h, 0.38 * w, 0, 0.25 * w, 0)
      .C(0.11 * w, 0, 0, 0.12 * h, 0, 0.3 * h)
      .C(0, 0.55 * h, 0.3 * w, 0.7 * h, hc, h)
      .C(0.7 * w, 0.7 * h, w, 0.55 * h, w, 0.3 * h)
      .C(w, 0.12 * h, 0.89 * w, 0, 0.75 * w, 0)
      .C(0.62 * w, 0, hc, 0.12 * h, hc, 0.28 * h)
      .Z(),
  lightningBolt: ({ path, w, h }) =>
    path.poly(LIGHTNING_POINTS.map(([x, y]): Point => [(x * w) / 21600, (y * h) / 21600])),
  smileyFace: ({ path, w, h, hc, vc, raw }) => {
    const mouth = 0.65 * h;
    const bend = mouth + (raw("adj", 4653) / 4653) * 0.3 * h;
    path
      .ellipse(hc, vc, hc, vc)
      .ellipse(0.3 * w, 0.37 * h, 0.07 * w, 0.07 * h, true)
      .ellipse(0.7 * w, 0.37 * h, 0.07 * w, 0.07 * h, true)
      // There and back: the mouth is a line that encloses nothing.
      .M(0.2 * w, mouth)
      .Q(hc, bend, 0.8 * w, mouth)
      .Q(hc, bend, 0.2 * w, mouth);
  },
  cloud: (box) => drawCloud(box),

  bracketPair: ({ path, w, h, ss, len }) => {
    const r = clampValue(0, len("adj", 16667), ss / 2);
    path
      .M(r, 0)
      .arc(r, r, r, r, -QUARTER, -QUARTER)
      .L(0, h - r)
      .arc(r, h - r, r, r, Math.PI, -QUARTER)
      .M(w - r, 0)
      .arc(w - r, r, r, r, -QUARTER, QUARTER)
      .L(w, h - r)
      .arc(w - r, h - r, r, r, 0, QUARTER);
  },
  bracePair: ({ path, w, h, ss, vc }) => {
    const depth = Math.min(w / 2, 0.2 * ss);
    const bend = Math.min(depth / 2, h / 4);
    for (const [outer, inward] of [
      [0, 1],
      [w, -1],
    ]) {
      const spine = outer + (inward * depth) / 2;
      const arm = outer + inward * depth;
      path
        .M(arm, 0)
        .Q(spine, 0, spine, bend)
        .L(spine, vc - bend)
        .Q(spine, vc, outer, vc)
        .Q(spine, vc, spine, vc + bend)
        .L(spine, h - bend)
        .Q(spine, h, arm, h);
    }
  },

  ribbon: ({ path, w, h, part }) => {
    const left = ((1 - clampValue(0.2, part("adj2", 50000), 0.75)) * w) / 2;
    const right = w - left;
    path.poly([
      [left, 0],
      [right, 0],
      [right, 0.25 * h],
      [w, 0.25 * h],
      [0.9 * w, 0.625 * h],
      [w, h],
      [right + 0.05 * w, h],
      [right, 0.75 * h],
      [left, 0.75 * h],
      [left - 0.05 * w, h],
      [0, h],
      [0.1 * w, 0.625 * h],
      [0, 0.25 * h],
      [left, 0.25 * h],
    ]);
    drawLine(path, [left, 0.25 * h], [left, 0.75 * h]);
    drawLine(path, [right, 0.25 * h], [right, 0.75 * h]);
  },
  ellipseRibbon2: ({ path, w, h, hc }) =>
    path
      .M(0.2 * w, 0.2 * h)
      .Q(hc, -0.2 * h, 0.8 * w, 0.2 * h)
      .L(0.8 * w, 0.3 * h)
      .L(w, 0.3 * h)
      .L(0.9 * w, 0.625 * h)
      .L(w, 0.95 * h)
      .L(0.8 * w, 0.95 * h)
      .L(0.8 * w, 0.7 * h)
      .Q(hc, 0.3 * h, 0.2 * w, 0.7 * h)
      .L(0.2 * w, 0.95 * h)
      .L(0, 0.95 * h)
      .L(0.1 * w, 0.625 * h)
      .L(0, 0.3 * h)
      .L(0.2 * w, 0.3 * h)
      .Z(),
  verticalScroll: ({ path, w, h, ss, len }) => {
    const r = clampValue(0, len("adj", 12500), ss / 4);
    for (const top of [0, h - 2 * r]) {
      path
        .M(r, top)
        .L(w - r, top)
        .arc(w - r, top + r, r, r, -QUARTER, Math.PI)
        .L(r, top + 2 * r)
        .arc(r, top + r, r, r, QUARTER, Math.PI)
        .Z();
    }
    path.rect(r, 2 * r, w - r, h - 2 * r);
  },
  wave: (box) => drawWaves(box, box.h * box.part("adj1", 12500), 2),
  doubleWave: (box) => drawWaves(box, box.h * box.part("adj1", 6250), 4),

  wedgeEllipseCallout: (box) => {
    const { path, hc, vc } = box;
    const [tipX, tipY] = calloutTip(box);
    const halfWedge = 0.22;
    const start = Math.atan2((tipY - vc) / vc, (tipX - hc) / hc) + halfWedge;
    path
      .M(hc + hc * Math.cos(start), vc + vc * Math.sin(start))
      .arc(hc, vc, hc, vc, start, 2 * Math.PI - 2 * halfWedge)
      .L(tipX, tipY)
      .Z();
  },
  cloudCallout: (box) => {
    const { path, hc, vc, ss } = box;
    const [tipX, tipY] = calloutTip(box);
    drawCloud(box);
    path
      .ellipse(hc + (tipX - hc) * 0.8, vc + (tipY - vc) * 0.8, 0.07 * ss, 0.07 * ss)
      .ellipse(tipX, tipY, 0.04 * ss, 0.04 * ss);
  },
  ...Object.fromEntries(
    [
      [18750, -8333, 112500, -38333],
      [18750, -8333, 18750, -16667, 112500, -46667],
      [18750, -8333, 18750, -16667, 100000, -16667, 112963, -8333],
    ].flatMap((leader, i): [string, DrawPreset][] => [
      [`borderCallout${i + 1}`, (box) => leaderCallout(box, leader, false)],
      [`accentCallout${i + 1}`, (box) => leaderCallout(box, leader, true)],
    ]),
  ),
};

/** On a grid of 21600 × 21600. */
const LIGHTNING_POINTS: Point[] = [
  [8472, 0],
  [12860, 6080],
  [11050, 6797],
  [16577, 12007],
  [14767, 12877],
  [21600, 21600],
  [10012, 14915],
  [12222, 13987],
  [5022, 9705],
  [7602, 9457],
  [0, 3890],
];

function regularPolygon(box: PresetBox, sides: number, startAngle: number) {
  box.path.poly(regularPoints(box, new Array(sides).fill(1), startAngle));
}

/** Cut corners: top left, top right, bottom right, bottom left. */
function snippedRect({ path, w, h }: PresetBox, [tl, tr, br, bl]: [number, number, number, number]) {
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

/** A flag whose upper and lower edge run in parallel half-waves. */
function drawWaves({ path, w, h }: PresetBox, amplitude: number, count: number) {
  const length = w / count;
  const lift = (4 * amplitude) / 3;
  const direction = (i: number) => (i % 2 === 0 ? -1 : 1);
  path.M(0, amplitude);
  for (let i = 0; i < count; i++) {
    const [x, y] = [i * length, amplitude + direction(i) * lift];
    path.C(x + length / 3, y, x + (2 * length) / 3, y, x + length, amplitude);
  }
  path.L(w, h - amplitude);
  for (let i = count - 1; i >= 0; i--) {
    const [x, y] = [i * length, h - amplitude + direction(i) * lift];
    path.C(x + (2 * length) / 3, y, x + length / 3, y, x, h - amplitude);
  }
  path.Z();
}

/** Corners of the cloud in a box of 1 × 1, and how far the edge after each bulges out. */
const CLOUD: [x: number, y: number, bulge: number][] = [
  [0.25, 0.85, 0.7],
  [0.06, 0.62, 0.6],
  [0.2, 0.32, 0.6],
  [0.5, 0.2, 0.6],
  [0.8, 0.3, 0.6],
  [0.94, 0.62, 0.6],
  [0.75, 0.85, 0.2],
];
const CLOUD_CENTRE: Point = [0.5, 0.55];

function drawCloud({ path, w, h }: PresetBox) {
  const edges = CLOUD.map(([x, y, bulge], i): Point[] => {
    const [nextX, nextY] = CLOUD[(i + 1) % CLOUD.length];
    const outX = (x + nextX) / 2 - CLOUD_CENTRE[0];
    const outY = (y + nextY) / 2 - CLOUD_CENTRE[1];
    const push = (bulge * Math.hypot(nextX - x, nextY - y)) / Math.hypot(outX, outY);
    return [
      [x, y],
      [x + outX * push, y + outY * push],
      [nextX + outX * push, nextY + outY * push],
      [nextX, nextY],
    ];
  });
  const samples = edges.flatMap((edge) => Array.from({ length: 17 }, (_, i) => bezierPoint(edge, i / 16)));
  for (const [i, edge] of edges.entries()) {
    const [start, first, second, end] = stretchPoints(edge, samples, w, h);
    if (i === 0) path.M(...start);
    path.C(...first, ...second, ...end);
  }
  path.Z();
}

function calloutTip({ w, h, hc, vc, part }: PresetBox): Point {
  return [hc + w * part("adj1", -20833), vc + h * part("adj2", 62500)];
}

/** A box with a line leading away. The values alternate between heights and widths, point by point. */
function leaderCallout({ path, w, h, part }: PresetBox, defaults: readonly number[], hasAccentBar: boolean) {
  const values = defaults.map((value, i) => part(`adj${i + 1}`, value));
  const points = defaults.flatMap((_, i): Point[] => (i % 2 ? [] : [[w * values[i + 1], h * values[i]]]));
  path.rect(0, 0, w, h);
  if (hasAccentBar) drawLine(path, [points[0][0], 0], [points[0][0], h]);
  // There and back again, so that the line encloses nothing that could be filled.
  path.poly([...points, ...points.slice(0, -1).reverse()], false);
}
