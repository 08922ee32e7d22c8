// Ribbons, scrolls and waves. Their folds and rolls are darker than the rest.
import { type DrawPreset, drawLine, type PresetBox } from "./presetBox";
import { clampValue } from "./shapePath";

const QUARTER = Math.PI / 2;
const FOLD_SHADE = 0.2;

export const BANNERS: Record<string, DrawPreset> = {
  ribbon: (box) => {
    const { path, lines, w, h, hc, part } = box;
    const left = hc - (w * clampValue(0.25, part("adj2", 50000), 0.75)) / 2;
    const right = w - left;
    const depth = h * clampValue(0, part("adj1", 16667), 0.33333);
    // Each half turn below is 2 × ry = depth / 2 high, so two of them lead from the tails' upper
    // edge at 0 to the panel's at depth.
    const [rx, ry] = [w / 32, depth / 4];
    const notch = (h - depth) / 2;
    path
      .M(0, 0)
      .L(left + w / 8 - rx, 0)
      .arcTo(rx, ry, -QUARTER, Math.PI)
      .L(left + rx, depth / 2)
      .arcTo(rx, ry, -QUARTER, -Math.PI)
      .L(right - rx, depth)
      .arcTo(rx, ry, QUARTER, -Math.PI)
      .L(right - w / 8 + rx, depth / 2)
      .arcTo(rx, ry, QUARTER, Math.PI)
      .L(w, 0)
      .L(w - w / 8, notch)
      .L(w, h - depth)
      .L(right, h - depth)
      .L(right, h - ry)
      .arcTo(rx, ry, 0, QUARTER)
      .L(left + rx, h)
      .arcTo(rx, ry, QUARTER, QUARTER)
      .L(left, h - depth)
      .L(0, h - depth)
      .L(w / 8, notch)
      .Z();
    // The sign points from the fold's edge to the nearer side of the panel, −1 on the left, and
    // mirrors the sweeps and offsets below.
    for (const [fold, inward] of [
      [left + w / 8, -1],
      [right - w / 8, 1],
    ]) {
      box
        .face(FOLD_SHADE)
        .M(fold, ry)
        .arcTo(rx, ry, inward < 0 ? 0 : Math.PI, -inward * QUARTER)
        .L(fold + inward * (w / 8 - rx), depth / 2)
        .arcTo(rx, ry, -QUARTER, inward * Math.PI)
        .L(fold, depth)
        .Z();
      drawLine(lines, [fold, ry], [fold, depth]);
    }
    // The half turns touch the panel's sides at depth − ry, so the lines between panel and tails
    // end there.
    drawLine(lines, [left, h - depth], [left, depth - ry]);
    drawLine(lines, [right, h - depth], [right, depth - ry]);
  },
  ellipseRibbon: (box) => {
    const { path, lines, w, h, hc, part } = box;
    const height = h * clampValue(0, part("adj1", 25000), 1);
    const left = hc - (w * clampValue(0.25, part("adj2", 50000), 0.75)) / 2;
    // A sag above the band's height would make rise negative.
    const sag = Math.min(h * Math.max(0, part("adj3", 12500)), height);
    // All edges are pieces of one parabola, moved up and down.
    const arch = (x: number) => (4 * sag * x * (w - x)) / w ** 2;
    // The arch's steepness at x = 0. A quadratic curve has its control point where the tangents at
    // its ends meet; for the piece from 0 to fold that is at fold / 2, on the tangent through the
    // corner.
    const slope = (4 * sag) / w;
    const fold = left + w / 8;
    const rise = height - sag;
    const top = arch(left) + rise;
    // A quadratic curve passes halfway between its control point and the middle of its ends: with
    // height 25 and top 21, a control point at 29 puts the lowest point at 25.
    const middle = 2 * height - top;
    const drop = h - height;
    // At x = w / 8 the arch is 7/16 of sag, so this is the middle between the tail's upper and
    // lower edge there.
    const notch = ((sag * 14) / 16 + drop) / 2;
    const inner = arch(fold) + rise;
    path
      .M(0, 0)
      .Q(fold / 2, (slope * fold) / 2, fold, arch(fold))
      .L(left, top)
      .Q(hc, middle, w - left, top)
      .L(w - fold, arch(fold))
      .Q(w - fold / 2, (slope * fold) / 2, w, 0)
      .L(w - w / 8, notch)
      .L(w, drop)
      .Q(w - left / 2, (slope * left) / 2 + drop, w - left, arch(left) + drop)
      .L(w - left, top + drop)
      .Q(hc, middle + drop, left, top + drop)
      .L(left, arch(left) + drop)
      .Q(left / 2, (slope * left) / 2 + drop, 0, drop)
      .L(w / 8, notch)
      .Z();
    // One face shades both folds: from fold to w − fold its two long curves are the same parabola
    // and enclose nothing.
    box
      .face(FOLD_SHADE)
      .M(fold, inner)
      .L(fold, arch(fold))
      .L(left, top)
      .Q(hc, middle, w - left, top)
      .L(w - fold, arch(fold))
      .L(w - fold, inner)
      .Q(hc, 2 * height - inner, fold, inner)
      .Z();
    for (const [x, foldX] of [
      [left, fold],
      [w - left, w - fold],
    ]) {
      drawLine(lines, [x, arch(left) + drop], [x, top]);
      drawLine(lines, [foldX, arch(fold)], [foldX, inner]);
    }
  },

  verticalScroll: (box) => {
    const { path, lines, w, h, len, ss } = box;
    const roll = clampValue(0, len("adj", 12500), ss / 4);
    // The curl inside a roll is a half turn 2 × inner = r high, so it ends level with the roll's
    // axis: a roll of 40 gives r = 20 and inner = 10.
    const [r, inner] = [roll / 2, roll / 4];
    path
      .M(roll, h - roll)
      .L(roll, r)
      .arcTo(r, r, Math.PI, QUARTER)
      .L(w - r, 0)
      .arcTo(r, r, -QUARTER, Math.PI)
      .L(w - roll, roll)
      .L(w - roll, h - r)
      .arcTo(r, r, 0, QUARTER)
      .L(r, h)
      .arcTo(r, r, QUARTER, Math.PI)
      .Z();
    box
      .face(FOLD_SHADE)
      .M(2 * roll, r)
      .arcTo(r, r, 0, QUARTER)
      .arcTo(inner, inner, QUARTER, Math.PI)
      .Z();
    box
      .face(FOLD_SHADE)
      .M(roll, h - r)
      .arcTo(r, r, 0, -QUARTER)
      .arcTo(inner, inner, -QUARTER, -Math.PI)
      .Z();
    lines
      .M(roll + r, 0)
      .arcTo(r, r, -QUARTER, Math.PI)
      .arcTo(inner, inner, QUARTER, Math.PI)
      .L(2 * roll, r)
      .M(w - roll, roll)
      .L(roll + r, roll)
      .M(r, h - roll)
      .arcTo(inner, inner, -QUARTER, Math.PI)
      .L(roll, h - r)
      .M(r, h)
      .arcTo(r, r, QUARTER, -QUARTER)
      .L(roll, h - roll);
  },

  wave: (box) => drawWaves(box, box.h * box.part("adj1", 12500), 2),
  doubleWave: (box) => drawWaves(box, box.h * box.part("adj1", 6250), 4),
};

/** A flag whose upper and lower edge run in parallel half-waves. */
function drawWaves({ path, w, h }: PresetBox, amplitude: number, count: number) {
  const length = w / count;
  // A cubic curve whose control points are both lifted by the same amount rises to 3/4 of it. An
  // amplitude of 12 needs a lift of 16, and the first crest then just touches y = 0.
  const lift = (4 * amplitude) / 3;
  const direction = (i: number) => (i % 2 === 0 ? -1 : 1);
  path.M(0, amplitude);
  for (let i = 0; i < count; i++) {
    const [x, y] = [i * length, amplitude + direction(i) * lift];
    path.C(x + length / 3, y, x + (2 * length) / 3, y, x + length, amplitude);
  }
  path.L(w, h - amplitude);
  // Goes back from right to left with the same direction for the same i; otherwise the flag would
  // swell and narrow instead of keeping its height.
  for (let i = count - 1; i >= 0; i--) {
    const [x, y] = [i * length, h - amplitude + direction(i) * lift];
    path.C(x + (2 * length) / 3, y, x + length / 3, y, x, h - amplitude);
  }
  path.Z();
}
