/*
 * Draws arithmetic signs as closed areas in the `path` layer of the box. The minus, division and
 * equals signs build their bars with one helper, which keeps the same margin on both sides. Both
 * equality signs take the heights of their bars from another, but the crossed one is traced as a
 * single polygon. Bar thickness is a part of the height, whereas the arms of plus and times are
 * measured by the shorter side.
 */
import type { DrawPreset, PresetBox } from "./presetBox";
import type { PathPoint } from "./shapePath";

/** Margin beside mathematical signs, relative to the width. */
const SIGN_MARGIN = 0.1325;

export const MATH_SIGNS: Record<string, DrawPreset> = {
  mathPlus: ({ path, w, h, hc, vc, len }) => {
    // Half the thickness, used for both arms, so they stay equally thick in a box that isn't
    // square. At 100 × 100 it is 11.76.
    const d = len("adj1", 23520) / 2;
    const [left, right] = [SIGN_MARGIN * w, (1 - SIGN_MARGIN) * w];
    const [top, bottom] = [SIGN_MARGIN * h, (1 - SIGN_MARGIN) * h];
    path.poly([
      [hc - d, top],
      [hc + d, top],
      [hc + d, vc - d],
      [right, vc - d],
      [right, vc + d],
      [hc + d, vc + d],
      [hc + d, bottom],
      [hc - d, bottom],
      [hc - d, vc + d],
      [left, vc + d],
      [left, vc - d],
      [hc - d, vc - d],
    ]);
  },
  mathMinus: (box) => {
    const d = (box.h * box.part("adj1", 23520)) / 2;
    drawBar(box, box.vc - d, box.vc + d);
  },
  mathMultiply: ({ path, w, h, hc, vc, len }) => {
    // The arms lie on the diagonals.
    const diagonal = Math.hypot(w, h) || 1;
    const [along, down] = [w / diagonal, h / diagonal];
    const half = len("adj1", 23520) / 2;
    const arm = 0.2598 * diagonal;
    // A corner at the end of an arm: x and y choose the diagonal, and side steps half a thickness
    // across it. Taking -1 before 1 keeps the outline going clockwise.
    const end = (x: number, y: number, side: number): PathPoint => [
      hc + x * along * arm - side * y * down * half,
      vc + y * down * arm + side * x * along * half,
    ];
    // Where the sides of neighbouring arms meet on the axes. In a square of 100, half is 11.76 and
    // both notches are 11.76 / 0.7071 = 16.6 from the centre. The fallback to 1 avoids dividing by
    // zero in a flat box.
    const [notchX, notchY] = [half / (down || 1), half / (along || 1)];
    path.poly([
      [hc, vc - notchY],
      end(1, -1, -1),
      end(1, -1, 1),
      [hc + notchX, vc],
      end(1, 1, -1),
      end(1, 1, 1),
      [hc, vc + notchY],
      end(-1, 1, -1),
      end(-1, 1, 1),
      [hc - notchX, vc],
      end(-1, -1, -1),
      end(-1, -1, 1),
    ]);
  },
  mathDivide: (box) => {
    const { path, h, hc, vc, part, len } = box;
    const d = (h * part("adj1", 23520)) / 2;
    const dot = len("adj3", 11760);
    // Half the bar, the gap and the radius of the dot: 11.76 + 5.88 + 11.76 = 29.4 at 100 × 100.
    const away = d + len("adj2", 5880) + dot;
    drawBar(box, vc - d, vc + d);
    path.ellipse(hc, vc - away, dot, dot).ellipse(hc, vc + away, dot, dot);
  },
  mathEqual: (box) => {
    const [top, upper, lower, bottom] = equalSignEdges(box, "adj2");
    drawBar(box, top, upper);
    drawBar(box, lower, bottom);
  },
  mathNotEqual: (box) => {
    const { path, w, h, hc, part } = box;
    const [top, upper, lower, bottom] = equalSignEdges(box, "adj3");
    const [left, right] = [SIGN_MARGIN * w, (1 - SIGN_MARGIN) * w];
    const half = Math.min(w, h * part("adj1", 23520)) / 2;
    // The x of a slash side at height y. The middle line moves 0.36 to the left for each unit
    // down, from hc + 0.18 * h at the top to hc - 0.18 * h at the bottom.
    const slash = (y: number, side: number) => hc + 0.18 * (h - 2 * y) + side * half;
    // The slash ends at right angles to its sides.
    const cut = (2 * half * 0.36) / (1 + 0.36 ** 2);
    // One outline round bars and slash, so no edges show where they cross. With h = 100, half is
    // 11.76 and the right corner of the slash's top end lies 7.5 below the left one.
    path.poly([
      [left, top],
      [slash(top, -1), top],
      [slash(0, -1), 0],
      [slash(cut, 1), cut],
      [slash(top, 1), top],
      [right, top],
      [right, upper],
      [slash(upper, 1), upper],
      [slash(lower, 1), lower],
      [right, lower],
      [right, bottom],
      [slash(bottom, 1), bottom],
      [slash(h, 1), h],
      [slash(h - cut, -1), h - cut],
      [slash(bottom, -1), bottom],
      [left, bottom],
      [left, lower],
      [slash(lower, -1), lower],
      [slash(upper, -1), upper],
      [left, upper],
    ]);
  },
};

function drawBar({ path, w }: PresetBox, top: number, bottom: number) {
  path.rect(SIGN_MARGIN * w, top, (1 - SIGN_MARGIN) * w, bottom);
}

/** The upper and lower edges of both bars, from the top. */
function equalSignEdges({ h, vc, part }: PresetBox, gapGuide: string): [number, number, number, number] {
  const thickness = h * part("adj1", 23520);
  // Half the gap, as it is measured from the centre both ways. With h = 100 the edges are 20.6,
  // 44.1, 55.9 and 79.4.
  const gap = (h * part(gapGuide, 11760)) / 2;
  return [vc - gap - thickness, vc - gap, vc + gap, vc + gap + thickness];
}
