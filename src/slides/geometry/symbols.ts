// Pictures of things, and callouts.
import { type DrawPreset, drawLine, type PresetBox } from "./presetBox";
import { clampValue, type PathPoint } from "./shapePath";

const QUARTER = Math.PI / 2;
const FACE_SHADE = 0.2;

export const SYMBOLS: Record<string, DrawPreset> = {
  sun: ({ path, w, h, hc, vc, part }) => {
    // The clamped adjust value is the room between disc and box. The default leaves a radius of
    // 0.25, with ray bases at about 0.298, so the rays stand clear of the disc.
    const radius = 0.5 - clampValue(0.125, part("adj", 25000), 0.46875);
    const base = 0.125 + 0.75 * 0.924 * radius;
    const halfBase = 0.75 * 0.383 * radius;
    for (let ray = 0; ray < 8; ray++) {
      const angle = (ray * Math.PI) / 4;
      // Turns a point given as distance along the ray and offset beside it into box coordinates;
      // scaling by w and h comes last, so the rays stretch with the box.
      const at = (out: number, aside: number): PathPoint => [
        hc + w * (out * Math.cos(angle) - aside * Math.sin(angle)),
        vc + h * (out * Math.sin(angle) + aside * Math.cos(angle)),
      ];
      path.poly([at(0.5, 0), at(base, halfBase), at(base, -halfBase)]);
    }
    path.ellipse(hc, vc, w * radius, h * radius);
  },
  // The outer edge runs from the top right corner anticlockwise to the bottom right, and the inner
  // edge returns clockwise. A larger adjust value means a narrower hollow and so a thicker moon.
  moon: ({ path, w, vc, part }) => {
    const hollow = clampValue(0.05, 1 - part("adj", 50000), 1);
    path
      .M(w, 0)
      .arc(w, vc, w, vc, -QUARTER, -Math.PI)
      .arc(w, vc, w * hollow, vc, QUARTER, Math.PI)
      .Z();
  },
  // The control points lie above and beside the box to pull the two lobes outwards; the second
  // curve mirrors the first and returns to the notch.
  heart: ({ path, w, h, hc }) => {
    const [near, far] = [(w * 10) / 48, (w * 49) / 48];
    path
      .M(hc, h / 4)
      .C(hc + near, -h / 3, hc + far, h / 4, hc, h)
      .C(hc - far, h / 4, hc - near, -h / 3, hc, h / 4)
      .Z();
  },
  lightningBolt: ({ path, w, h }) =>
    path.poly(LIGHTNING_POINTS.map(([x, y]): PathPoint => [(x * w) / 21600, (y * h) / 21600])),
  smileyFace: (box) => {
    const { path, lines, w, h, hc, vc, part } = box;
    // The mouth's corners lie bend above 0.7646 h and its middle bend below it, since a quadratic
    // curve goes halfway to its control point. At h = 100 the default gives 71.8 and 81.1; a
    // negative bend makes a frown.
    const bend = h * clampValue(-0.04653, part("adj", 4653), 0.04653);
    path.ellipse(hc, vc, hc, vc);
    for (const x of [0.34, 0.66]) {
      const eye: [number, number, number, number] = [x * w, 0.35 * h, 0.052 * w, 0.052 * h];
      box.face(FACE_SHADE).ellipse(...eye);
      lines.ellipse(...eye);
    }
    const corner = 0.7646 * h - bend;
    lines.M(0.23 * w, corner).Q(hc, 0.7646 * h + 3 * bend, 0.77 * w, corner);
  },
  noSmoking: ({ path, hc, vc, len }) => {
    const ring = len("adj", 18750);
    const [rx, ry] = [Math.max(0, hc - ring), Math.max(0, vc - ring)];
    path.ellipse(hc, vc, hc, vc);
    // The bar leaves two holes, which run the other way round.
    const halfBar = Math.asin(clampValue(0, ring / 2 / Math.max(1e-6, Math.min(rx, ry)), 0.99));
    // Each hole ends on the far side of the bar, and Z draws the bar's straight edge. In a circle
    // of radius 100 with a ring of 37.5, halfBar is asin(0.3), about 17.5°, and the bar is as wide
    // as the ring.
    for (const end of [Math.PI / 4, (5 * Math.PI) / 4]) {
      const start = end - halfBar;
      path
        .M(hc + rx * Math.cos(start), vc + ry * Math.sin(start))
        .arc(hc, vc, rx, ry, start, 2 * halfBar - Math.PI)
        .Z();
    }
  },
  cloud: (box) => drawCloud(box),

  wedgeEllipseCallout: (box) => {
    const { path, hc, vc } = box;
    const [tipX, tipY] = calloutTip(box);
    const halfWedge = 0.22;
    // Dividing by the half sizes gives the angle on a unit circle, which is the parameter that arc
    // expects. The outline leaves out 0.22 radians on both sides of the tip's direction, and the
    // gap becomes the wedge.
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
    const angle = Math.atan2((tipY - vc) / vc, (tipX - hc) / hc);
    const edge: PathPoint = [hc + hc * Math.cos(angle), vc + vc * Math.sin(angle)];
    const length = Math.hypot(tipX - edge[0], tipY - edge[1]);
    // The distance from the cloud's ellipse to the tip, less the size of the bubbles. Each pair
    // below is the distance of a bubble's centre from that edge and its radius; the last one is
    // centred on the tip.
    const free = length - 0.3056 * ss;
    for (const [way, radius] of [
      [free / 3 + 0.0833 * ss, 0.0833 * ss],
      [(free * 2) / 3 + 0.1944 * ss, 0.0556 * ss],
      [length, 0.0278 * ss],
    ]) {
      // A tip exactly on the edge has length 0, and a division would give NaN.
      const share = length > 0 ? way / length : 0;
      path.ellipse(edge[0] + (tipX - edge[0]) * share, edge[1] + (tipY - edge[1]) * share, radius, radius);
    }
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

/** Points on a grid of 21600 × 21600. */
const LIGHTNING_POINTS: PathPoint[] = [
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

type Arc = [rx: number, ry: number, start: number, sweep: number];

/** The bumps of a cloud, one after the other, on a grid of 43200 × 43200; angles as files write them. */
const CLOUD_START: PathPoint = [3900, 14370];
/**
 * The order matters: a bump has no position of its own and starts where the one before it ended.
 */
const CLOUD_BUMPS: Arc[] = [
  [6753, 9190, -11429249, 7426832],
  [5333, 7267, -8646143, 5396714],
  [4365, 5945, -8748475, 5983381],
  [4857, 6595, -7859164, 7034504],
  [5333, 7273, -4722533, 6541615],
  [6775, 9220, -2776035, 7816140],
  [5785, 7867, 37501, 6842000],
  [6752, 9215, 1347096, 6910353],
  [7720, 10543, 3974558, 4542661],
  [4360, 5918, -16496525, 8804134],
  [4345, 5945, -14809710, 9151131],
];
/** Arcs that continue bumps inside the cloud. */
const CLOUD_CREASES: [PathPoint, Arc][] = [
  [
    [4693, 26177],
    [4345, 5945, 5204520, 1585770],
  ],
  [
    [6928, 34899],
    [4360, 5918, 4416628, 686848],
  ],
  [
    [16478, 39090],
    [6752, 9215, 8257449, 844866],
  ],
  [
    [28827, 34751],
    [6752, 9215, 387196, 959901],
  ],
  [
    [34129, 22954],
    [5785, 7867, -4217541, 4255042],
  ],
  [
    [41798, 15354],
    [5333, 7273, 1819082, 1665090],
  ],
  [
    [38324, 5426],
    [4857, 6595, -824660, 891534],
  ],
  [
    [29078, 3952],
    [4857, 6595, -8950887, 1091722],
  ],
  [
    [22141, 4720],
    [4365, 5945, -9809656, 1061181],
  ],
  [
    [14000, 5192],
    [6753, 9190, -4002417, 739161],
  ],
  [
    [4127, 15789],
    [6753, 9190, 9459261, 711490],
  ],
];

function drawCloud({ path, lines, w, h }: PresetBox) {
  const [scaleX, scaleY] = [w / 43200, h / 43200];
  // The arc's centre is found backwards from the pen, so the pen must stand at its first point;
  // the bumps follow from one another, and each crease needs an M first.
  const add = (to: typeof path, [rx, ry, start, sweep]: Arc) => {
    // The angles hold on the grid, before the box stretches it.
    const begin = gridAngle(start, rx, ry);
    let turn = gridAngle(start + sweep, rx, ry) - begin;
    // The angles come back between -π and π, so an arc that passes the left side seems to turn
    // backwards until a full turn is added.
    if (turn < 0) turn += 2 * Math.PI;
    const [radiusX, radiusY] = [rx * scaleX, ry * scaleY];
    const [x, y] = to.pen;
    to.arc(x - radiusX * Math.cos(begin), y - radiusY * Math.sin(begin), radiusX, radiusY, begin, turn);
  };
  path.M(CLOUD_START[0] * scaleX, CLOUD_START[1] * scaleY);
  for (const bump of CLOUD_BUMPS) add(path, bump);
  path.Z();
  for (const [[x, y], crease] of CLOUD_CREASES) {
    lines.M(x * scaleX, y * scaleY);
    add(lines, crease);
  }
}

/**
 * Angles count 60000 to a degree, so 5400000 is 90°.
 */
function gridAngle(angle: number, rx: number, ry: number): number {
  const direction = ((angle / 60000) * Math.PI) / 180;
  return Math.atan2(rx * Math.sin(direction), ry * Math.cos(direction));
}

function calloutTip({ w, h, hc, vc, part }: PresetBox): PathPoint {
  return [hc + w * part("adj1", -20833), vc + h * part("adj2", 62500)];
}

/** A box with a line leading away. The values alternate between heights and widths, point by point. */
function leaderCallout(box: PresetBox, defaults: readonly number[], hasAccentBar: boolean) {
  const { path, ground, lines, w, h, part } = box;
  const values = defaults.map((value, i) => part(`adj${i + 1}`, value));
  // Heights come first in each pair, so x takes the odd value. In a box of 200 × 100, 18750 and
  // -8333 give a point at x = -16.7, y = 18.75, left of the box.
  const points = defaults.flatMap((_, i): PathPoint[] => (i % 2 ? [] : [[w * values[i + 1], h * values[i]]]));
  // With an accent bar the box goes to ground, which presetDrawing fills but does not outline; the
  // bar stands at the x where the leader starts.
  if (hasAccentBar) {
    ground.rect(0, 0, w, h);
    drawLine(lines, [points[0][0], 0], [points[0][0], h]);
  } else {
    path.rect(0, 0, w, h);
  }
  // The leader stays open and goes to lines, so it is stroked without adding to the fill.
  lines.poly(points, false);
}
