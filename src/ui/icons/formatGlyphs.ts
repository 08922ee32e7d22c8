/*
 * Draws small glyphs whose view boxes differ from the 24 grid: a rotate handle, decimal buttons,
 * line ends and a dash pattern. They name currentColor themselves, in the body or in the root
 * attributes, and do not use the muted layer. Two helpers build the repeated kinds, and shapes
 * inherit from the root whatever they do not set.
 */
import type { IconDef } from "./builders";

/**
 * Root attributes shared by the line ends. It has to stand above formatGlyphs, which reads it
 * while loading. lineEndArrow appends a line join to it, so adding stroke-linejoin here would set
 * that attribute twice on one tag.
 */
const LINE_END = 'fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round"';

export const formatGlyphs = {
  // The white lines under the drawing keep it readable on a dark slide.
  rotateHandle: {
    viewBox: "0 0 20 34",
    body:
      '<g fill="none" stroke-linecap="round" stroke-linejoin="round">' +
      ["#fff", "currentColor"]
        .map(
          (color) =>
            `<path d="M4.25 8.25a6.5 6.5 0 0 1 11.5 0M16.25 4v4.5h-4.5M10 22.5v10" stroke="${color}" stroke-width="${color === "#fff" ? 4 : 1.75}"/>`,
        )
        .join("") +
      '</g><circle cx="10" cy="16.5" r="5" fill="currentColor" stroke="#fff" stroke-width="2"/>',
  },
  decimalsFewer: decimals(9.5, ".0", "M6.75 7h-5.5m2 -2l-2 2l2 2"),
  decimalsMore: decimals(0, ".00", "M15.25 7h5.5m-2 -2l2 2l-2 2"),
  lineEndNone: lineEnd("M2.5 7h19"),
  lineEndTriangle: lineEnd(
    "M2.5 7h11",
    '<path d="M14.5 3l7 4l-7 4z" fill="currentColor" stroke-linejoin="round"/>',
  ),
  lineEndArrow: {
    ...lineEnd("M2.5 7h19m-4.5 -4.5l4.5 4.5l-4.5 4.5"),
    attrs: `${LINE_END} stroke-linejoin="round"`,
  },
  lineEndOval: lineEnd("M2.5 7h12", '<circle cx="18" cy="7" r="3.25" fill="currentColor"/>'),
  lineEndDiamond: lineEnd(
    "M2.5 7h11",
    '<path d="M13.5 7l4 -4l4 4l-4 4z" fill="currentColor" stroke-linejoin="round"/>',
  ),
  dashDot: {
    viewBox: "0 0 24 14",
    body: '<path d="M2 7h5.5M11.99 7h.02M16.5 7h5.5" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round"/>',
  },
} satisfies Record<string, IconDef>;

function decimals(textX: number, digits: string, arrow: string): IconDef {
  // The digits set their own fill, while the arrow inherits none from attrs and stays an open
  // line. The caller keeps them apart: the arrow of decimalsFewer ends at x 6.75 and its text
  // starts at 9.5.
  return {
    viewBox: "0 0 22 14",
    body:
      `<text x="${textX}" y="10.25" font-size="9" font-weight="700" fill="currentColor">${digits}</text>` +
      `<path d="${arrow}" stroke="currentColor" stroke-width="1.3" stroke-linecap="round" stroke-linejoin="round"/>`,
    attrs: 'fill="none"',
  };
}

function lineEnd(line: string, head = ""): IconDef {
  // The head follows the line, so it paints on top. It inherits the stroke, but must set its own
  // fill to be solid, because the root says none. Lines with a filled head stop short: the oval's
  // ends at 14.5, just before the circle's edge at 14.75.
  return { viewBox: "0 0 24 14", body: `<path d="${line}"/>${head}`, attrs: LINE_END };
}
