// Brackets and braces: open lines, and the area that they enclose, which may be filled.
import type { DrawPreset, PresetBox } from "./presetBox";
import { clampValue, type PathBuilder } from "./shapePath";

const QUARTER = Math.PI / 2;

export const BRACKETS: Record<string, DrawPreset> = {
  leftBracket: (box) => {
    const { w, h, len } = box;
    const bend = clampValue(0, len("adj", 8333), h / 2);
    enclose(box, (path) =>
      path.M(w, h).arcTo(w, bend, QUARTER, QUARTER).L(0, bend).arcTo(w, bend, Math.PI, QUARTER),
    );
  },
  rightBrace: (box) => {
    const { h, hc, len, part } = box;
    const tip = h * clampValue(0, part("adj2", 50000), 1);
    // Each arm beside the tip holds two bends, so the shorter arm sets the limit: with h = 100 and
    // tip = 30 a bend is at most 15.
    const bend = clampValue(0, len("adj1", 8333), Math.min(tip, h - tip) / 2);
    enclose(box, (path) =>
      path
        .M(0, 0)
        .arcTo(hc, bend, -QUARTER, QUARTER)
        .L(hc, tip - bend)
        .arcTo(hc, bend, Math.PI, -QUARTER)
        .arcTo(hc, bend, -QUARTER, -QUARTER)
        .L(hc, h - bend)
        .arcTo(hc, bend, 0, QUARTER),
    );
  },
  bracketPair: ({ lines, inside, w, h, ss, len }) => {
    const r = clampValue(0, len("adj", 16667), ss / 2);
    lines
      .M(r, h)
      .arcTo(r, r, QUARTER, QUARTER)
      .L(0, r)
      .arcTo(r, r, Math.PI, QUARTER)
      .M(w - r, 0)
      .arcTo(r, r, -QUARTER, QUARTER)
      .L(w, h - r)
      .arcTo(r, r, 0, QUARTER);
    // The strokes are two separate pieces, so the area is drawn anew as one closed, rounded
    // rectangle.
    inside
      .M(0, r)
      .arcTo(r, r, Math.PI, QUARTER)
      .L(w - r, 0)
      .arcTo(r, r, -QUARTER, QUARTER)
      .L(w, h - r)
      .arcTo(r, r, 0, QUARTER)
      .L(r, h)
      .arcTo(r, r, QUARTER, QUARTER)
      .Z();
  },
  bracePair: ({ lines, inside, w, h, ss, vc, len }) => {
    // Four bends stack up on each side, and each brace is two bends wide.
    const r = clampValue(0, len("adj", 8333), ss / 4);
    // Both halves go on from where the pen stands, so the caller must move it first. That lets the
    // same steps draw two strokes and one joined area.
    const left = (path: PathBuilder) =>
      path
        .arcTo(r, r, QUARTER, QUARTER)
        .L(r, vc + r)
        .arcTo(r, r, 0, -QUARTER)
        .arcTo(r, r, QUARTER, -QUARTER)
        .L(r, r)
        .arcTo(r, r, Math.PI, QUARTER);
    const right = (path: PathBuilder) =>
      path
        .arcTo(r, r, -QUARTER, QUARTER)
        .L(w - r, vc - r)
        .arcTo(r, r, Math.PI, -QUARTER)
        .arcTo(r, r, -QUARTER, -QUARTER)
        .L(w - r, h - r)
        .arcTo(r, r, 0, QUARTER);
    left(lines.M(2 * r, h));
    right(lines.M(w - 2 * r, 0));
    // The left half ends at the top and the right one at the bottom; the line between them and the
    // closing one add the upper and lower edge.
    right(left(inside.M(2 * r, h)).L(w - 2 * r, 0)).Z();
  },
};

/** A line, and what lies between it and the way back from its end to its start. */
export function enclose({ lines, inside }: PresetBox, draw: (path: PathBuilder) => PathBuilder) {
  // Both paths get the same steps, but only the area is closed: the way back must not show up as a
  // stroke.
  draw(lines);
  draw(inside).Z();
}
