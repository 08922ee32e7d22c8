import type { TextBoxStyle } from "../deck/model/schemas";

/** The height of a line that a spacing of 100 % stands for, as a multiple of the font size. */
export const USUAL_LINE_HEIGHT = 1.2;

type Inset = NonNullable<TextBoxStyle["inset"]>;

/**
 * Presentation programs put what a line is higher than usual above its text, a page half of it below. So that text in
 * the middle or at the bottom of its box stands at the same height in both, files have that much more room under it;
 * `toFile` says which way the box goes.
 */
export function insetForLines(
  inset: Inset,
  { valign, lineHeight = USUAL_LINE_HEIGHT, fontSize = 12 }: TextBoxStyle,
  toFile: boolean,
): Inset {
  const [left, top, right, bottom] = inset;
  const half = ((lineHeight - USUAL_LINE_HEIGHT) / 2) * fontSize * (toFile ? 1 : -1);
  if (valign === "bottom") return [left, top, right, Math.max(0, bottom + half)];
  if (valign !== "middle") return inset;
  const under = bottom + 2 * half;
  return under < 0 ? [left, top - under, right, 0] : [left, top, right, under];
}
