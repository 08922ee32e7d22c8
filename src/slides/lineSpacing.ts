import type { TextBoxStyle } from "../deck/model/schemas";

/** The line height that a spacing of 100 % means, as a multiple of the font size. */
export const USUAL_LINE_HEIGHT = 1.2;

type Inset = NonNullable<TextBoxStyle["inset"]>;

/**
 * Presentation programs put the additional height of a line above its text, browsers half of it below. To keep text in
 * the middle or at the bottom of its box at the same height, files have that much more space under it. `toFile` is
 * true when writing a file, false when reading one.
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
