// Block arrows beyond the straight ones, and boxes that arrows grow from.
import { ooxmlAngleToRadians } from "./ooxmlXml";
import type { DrawPreset, PresetBox } from "./presetBox";
import { clampValue, type PathPoint } from "./shapePath";

const QUARTER = Math.PI / 2;

/** Half the shaft's thickness, half the head's width, and the head's length. */
function arrowSizes({ len }: PresetBox, defaultValue: number): [shaft: number, head: number, tip: number] {
  // Only adj1 is halved: adj2 already counts from the arrow's axis to a corner of the head.
  return [len("adj1", defaultValue) / 2, len("adj2", defaultValue), len("adj3", defaultValue)];
}

/** Half the thickness of a shaft that is measured by the box's height. */
function halfShaft({ h, part }: PresetBox): number {
  return (h * clampValue(0, part("adj1", 50000), 1)) / 2;
}

export const ARROWS: Record<string, DrawPreset> = {
  quadArrow: (box) => {
    const { path, w, h, hc, vc } = box;
    // With d = 20, u = 40 and p = 50 in a box of 200 × 200, the upper head widens to x = 140 at y
    // = 50, steps in to 120, and its shaft goes down to y = 80, where the right arm begins.
    const [d, u, p] = arrowSizes(box, 22500);
    path.poly([
      [hc, 0],
      [hc + u, p],
      [hc + d, p],
      [hc + d, vc - d],
      [w - p, vc - d],
      [w - p, vc - u],
      [w, vc],
      [w - p, vc + u],
      [w - p, vc + d],
      [hc + d, vc + d],
      [hc + d, h - p],
      [hc + u, h - p],
      [hc, h],
      [hc - u, h - p],
      [hc - d, h - p],
      [hc - d, vc + d],
      [p, vc + d],
      [p, vc + u],
      [0, vc],
      [p, vc - u],
      [p, vc - d],
      [hc - d, vc - d],
      [hc - d, p],
      [hc - u, p],
    ]);
  },
  leftRightUpArrow: (box) => {
    const { path, w, h, hc } = box;
    const [d, u, p] = arrowSizes(box, 25000);
    // The level shaft's axis lies u above the bottom, so the side heads' lower corners at y + u
    // touch the edge.
    const y = h - u;
    path.poly([
      [hc, 0],
      [hc + u, p],
      [hc + d, p],
      [hc + d, y - d],
      [w - p, y - d],
      [w - p, y - u],
      [w, y],
      [w - p, y + u],
      [w - p, y + d],
      [p, y + d],
      [p, y + u],
      [0, y],
      [p, y - u],
      [p, y - d],
      [hc - d, y - d],
      [hc - d, p],
      [hc - u, p],
    ]);
  },
  leftUpArrow: (box) => {
    const { path, w, h } = box;
    const [d, u, p] = arrowSizes(box, 25000);
    // Both axes keep u away from the right and lower edges, which leaves room for the outer half
    // of each head.
    const [x, y] = [w - u, h - u];
    path.poly([
      [x, 0],
      [x + u, p],
      [x + d, p],
      [x + d, y + d],
      [p, y + d],
      [p, y + u],
      [0, y],
      [p, y - u],
      [p, y - d],
      [x - d, y - d],
      [x - d, p],
      [x - u, p],
    ]);
  },
  bentArrow: (box) => {
    const { path, w, h, len } = box;
    const [half, u, p] = arrowSizes(box, 25000);
    const thickness = 2 * half;
    // The bend may take only the room that the head leaves. The inner Math.max keeps that limit
    // from turning negative when the head is larger than the box.
    const outer = clampValue(0, len("adj4", 43750), Math.max(0, Math.min(w - p, h - u)));
    // Both arcs share a centre, so the shaft stays equally thick around the bend: outer 35 and
    // thickness 20 give inner 15. When outer is below the thickness, the inner corner is sharp.
    const inner = Math.max(0, outer - thickness);
    const top = u - half;
    path
      .M(0, h)
      .L(0, top + outer)
      .arcTo(outer, outer, Math.PI, QUARTER)
      .L(w - p, top)
      .L(w - p, 0)
      .L(w, u)
      .L(w - p, 2 * u)
      .L(w - p, u + half)
      .L(thickness + inner, u + half)
      .arcTo(inner, inner, -QUARTER, -QUARTER)
      .L(thickness, h)
      .Z();
  },
  bentUpArrow: (box) => {
    const { path, w, h } = box;
    const [half, u, p] = arrowSizes(box, 25000);
    const x = w - u;
    path.poly([
      [0, h - 2 * half],
      [x - half, h - 2 * half],
      [x - half, p],
      [x - u, p],
      [x, 0],
      [x + u, p],
      [x + half, p],
      [x + half, h],
      [0, h],
    ]);
  },
  uturnArrow: (box) => {
    const { path, w, h, ss, len, part } = box;
    const [half, u, p] = arrowSizes(box, 25000);
    const thickness = 2 * half;
    const outer = clampValue(0, len("adj4", 43750), ss / 2);
    const inner = Math.max(0, outer - thickness);
    // The arrow points down to this height while the left leg runs on to the bottom: h = 200 and a
    // part of 0.75 put the tip at 150.
    const tip = h * part("adj5", 75000);
    const x = w - u;
    path
      .M(0, h)
      .L(0, outer)
      .arcTo(outer, outer, Math.PI, QUARTER)
      .L(x + half - outer, 0)
      .arcTo(outer, outer, -QUARTER, QUARTER)
      .L(x + half, tip - p)
      .L(x + u, tip - p)
      .L(x, tip)
      .L(x - u, tip - p)
      .L(x - half, tip - p)
      .L(x - half, thickness + inner)
      .arcTo(inner, inner, 0, -QUARTER)
      .L(thickness + inner, thickness)
      .arcTo(inner, inner, -QUARTER, -QUARTER)
      .L(thickness, h)
      .Z();
  },
  curvedRightArrow: (box) => {
    const { path, w, h, len } = box;
    const thickness = clampValue(0, len("adj1", 25000), h / 2);
    // A head narrower than the band would make wing negative.
    const headWidth = clampValue(thickness, len("adj2", 50000), h - thickness / 2);
    const neck = w - clampValue(0, len("adj3", 25000), w);
    // Both edges of the band lie on ellipses around the box's right edge, one as far below the other as it is wide.
    const ry = (h - (headWidth + thickness) / 2) / 2;
    // The angle at which the upper ellipse, centred on x = w, reaches the neck: w = 100 and neck =
    // 75 give acos(−0.25), about 104.5°. As y points down, the positive sine puts the point on the
    // lower half.
    const neckAngle = Math.acos((neck - w) / w);
    const neckY = ry + ry * Math.sin(neckAngle);
    const wing = (headWidth - thickness) / 2;
    // Continued to x = w, the band's edges would lie at 2 × ry and 2 × ry + thickness, and their
    // middle is the height of the tip. With h = 200, thickness 40 and headWidth 80, ry is 70 and
    // the tip is at 160.
    path
      .M(0, ry)
      .arc(w, ry, w, ry, Math.PI, neckAngle - Math.PI)
      .L(neck, neckY - wing)
      .L(w, h - headWidth / 2)
      .L(neck, neckY + thickness + wing)
      .L(neck, neckY + thickness)
      .arc(w, ry + thickness, w, ry, neckAngle, Math.PI - neckAngle)
      .Z();
    // The half behind ends where the one in front begins to cover it.
    const covered = Math.asin(Math.min(1, thickness / 2 / Math.max(ry, 1e-6)));
    // The same piece goes into the outline and into a shaded face. Its two arcs meet at y = ry +
    // thickness / 2: with ry = 70 and thickness 40, covered is about 16.6° and they meet at 90.
    for (const part of [path, box.face(0.2)]) {
      part
        .M(w, 0)
        .arc(w, ry, w, ry, -QUARTER, -QUARTER - covered)
        .arc(w, ry + thickness, w, ry, Math.PI + covered, QUARTER - covered)
        .Z();
    }
  },
  stripedRightArrow: (box) => {
    const { path, w, h, ss, vc, len } = box;
    // The stripes are laid out in 32nds of ss: 0 to 2, 3 to 5, and the arrow from 6. With ss = 160
    // that is 0 to 10, 15 to 25, and 30.
    const start = (3 * ss) / 16;
    const neck = w - Math.min(w - start, len("adj2", 50000));
    const half = halfShaft(box);
    path
      .rect(0, vc - half, ss / 16, vc + half)
      .rect((3 * ss) / 32, vc - half, (5 * ss) / 32, vc + half)
      .poly([
        [start, vc - half],
        [neck, vc - half],
        [neck, 0],
        [w, vc],
        [neck, h],
        [neck, vc + half],
        [start, vc + half],
      ]);
  },
  notchedRightArrow: (box) => {
    const { path, w, h, vc, len } = box;
    const neck = w - Math.min(w, len("adj2", 50000));
    // Also the depth of the notch, whose sides therefore run at 45° unless a short shaft stops it
    // at the neck.
    const half = halfShaft(box);
    path.poly([
      [0, vc - half],
      [neck, vc - half],
      [neck, 0],
      [w, vc],
      [neck, h],
      [neck, vc + half],
      [0, vc + half],
      [Math.min(half, neck), vc],
    ]);
  },
  circularArrow: ({ path, hc, vc, len, raw }) => {
    const half = len("adj1", 12500) / 2;
    const headHalf = len("adj5", 12500);
    // Radii of the band's middle line. Taking off headHalf keeps the head's outer corner within
    // the box.
    const [rx, ry] = [hc - headHalf, vc - headHalf];
    const start = ooxmlAngleToRadians(raw("adj4", 10800000));
    const neck = ooxmlAngleToRadians(raw("adj3", 20457681));
    // The tip's angle counts from the neck. By default the band starts at 180° and has its neck
    // near 341°; 19° more bring the tip to 360°, so the arrow passes over the top and ends at the
    // right.
    const tip = neck + ooxmlAngleToRadians(raw("adj2", 1142319));
    const at = (out: number, angle: number): PathPoint => [
      hc + (rx + out) * Math.cos(angle),
      vc + (ry + out) * Math.sin(angle),
    ];
    path
      .M(...at(half, start))
      .arc(hc, vc, rx + half, ry + half, start, neck - start)
      .L(...at(headHalf, neck))
      .L(...at(0, tip))
      .L(...at(-headHalf, neck))
      .L(...at(-half, neck))
      .arc(hc, vc, rx - half, ry - half, neck, start - neck)
      .Z();
  },

  rightArrowCallout: (box) => {
    const { path, w, h, vc, part } = box;
    const [d, u, p] = arrowSizes(box, 25000);
    // The box ends at the base of the head at the latest, or its right edge would cut through the
    // head.
    const right = clampValue(0, w * part("adj4", 64977), w - p);
    path.poly([
      [0, 0],
      [right, 0],
      [right, vc - d],
      [w - p, vc - d],
      [w - p, vc - u],
      [w, vc],
      [w - p, vc + u],
      [w - p, vc + d],
      [right, vc + d],
      [right, h],
      [0, h],
    ]);
  },
  leftRightArrowCallout: (box) => {
    const { path, w, h, hc, vc, part } = box;
    const [d, u, p] = arrowSizes(box, 25000);
    // Half the box's width, as its corners count from hc. The two heads take their length from the
    // width first.
    const half = clampValue(0, w * part("adj4", 48123), w - 2 * p) / 2;
    path.poly([
      [0, vc],
      [p, vc - u],
      [p, vc - d],
      [hc - half, vc - d],
      [hc - half, 0],
      [hc + half, 0],
      [hc + half, vc - d],
      [w - p, vc - d],
      [w - p, vc - u],
      [w, vc],
      [w - p, vc + u],
      [w - p, vc + d],
      [hc + half, vc + d],
      [hc + half, h],
      [hc - half, h],
      [hc - half, vc + d],
      [p, vc + d],
      [p, vc + u],
    ]);
  },
  quadArrowCallout: (box) => {
    const { path, w, h, hc, vc, part } = box;
    const [d, u, p] = arrowSizes(box, 18515);
    // One guide sets the box's share of both sides: 0.5 of 200 × 100 reaches 50 and 25 from the
    // centre.
    const boxX = (w * part("adj4", 48123)) / 2;
    const boxY = (h * part("adj4", 48123)) / 2;
    path.poly([
      [hc - boxX, vc - boxY],
      [hc - d, vc - boxY],
      [hc - d, p],
      [hc - u, p],
      [hc, 0],
      [hc + u, p],
      [hc + d, p],
      [hc + d, vc - boxY],
      [hc + boxX, vc - boxY],
      [hc + boxX, vc - d],
      [w - p, vc - d],
      [w - p, vc - u],
      [w, vc],
      [w - p, vc + u],
      [w - p, vc + d],
      [hc + boxX, vc + d],
      [hc + boxX, vc + boxY],
      [hc + d, vc + boxY],
      [hc + d, h - p],
      [hc + u, h - p],
      [hc, h],
      [hc - u, h - p],
      [hc - d, h - p],
      [hc - d, vc + boxY],
      [hc - boxX, vc + boxY],
      [hc - boxX, vc + d],
      [p, vc + d],
      [p, vc + u],
      [0, vc],
      [p, vc - u],
      [p, vc - d],
      [hc - boxX, vc - d],
    ]);
  },
};
