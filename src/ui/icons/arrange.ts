/*
 * Draws the icons for aligning, distributing, docking, matching and copying formats, as SVG markup
 * built once when the module loads. An entry usually hands `two` the grey context first and the
 * accent subject second, and `i24` adds the 24 by 24 box. Families that differ only by an offset,
 * an angle or a badge come from the functions at the end. A few icons are accent lines alone, and
 * two take their markup from `LINE_ICONS`.
 */
import {
  accentLine,
  accentShape,
  circle,
  type IconDef,
  i24,
  mutedLine,
  path,
  plus,
  rect,
  textLine,
  tidy,
  two,
} from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/**
 * `subjectMark` tests for style and size and draws the four-way arrows for whatever remains, so a
 * new member here would show as position, without a type error, until it gets its own branch.
 */
type FormatBadge = "style" | "size" | "position";

/**
 * The helpers further down are called while this object is built. That works because they are
 * hoisted function declarations; as `const` arrow functions they would throw on load. Shapes share
 * the edge or centre that their icon shows: in `alignRight` both end at 16.5 (3 + 13.5 and 8.25 +
 * 8.25), in `alignCenter` the lower one is centred on 12 (6.375 + 11.25 / 2). `distributeMatrix`
 * leaves the middle cell out of the grey grid because the accent cell takes that place.
 */
export const arrangeIcons = {
  alignLeft: i24(two(rect(7.5, 4.5, 13.5, 6) + rect(7.5, 13.5, 8.25, 6), accentLine("M4.25 3.75v16.5"))),
  alignCenter: i24(two(rect(3, 4.5, 18, 6) + rect(6.375, 13.5, 11.25, 6), accentLine("M12 2.75v18.5", 2.25))),
  alignRight: i24(two(rect(3, 4.5, 13.5, 6) + rect(8.25, 13.5, 8.25, 6), accentLine("M19.75 3.75v16.5"))),
  alignTop: i24(two(rect(4.5, 7.5, 6, 13.5) + rect(13.5, 7.5, 6, 8.25), accentLine("M3.75 4.25h16.5"))),
  alignMiddle: i24(two(rect(4.5, 3, 6, 18) + rect(13.5, 6.375, 6, 11.25), accentLine("M2.75 12h18.5", 2.25))),
  alignBottom: i24(two(rect(4.5, 3, 6, 13.5) + rect(13.5, 8.25, 6, 8.25), accentLine("M3.75 19.75h16.5"))),
  distributeHorizontal: i24(two(rect(3, 3, 4.5, 18) + rect(16.5, 3, 4.5, 18), rect(9.75, 6.75, 4.5, 10.5))),
  distributeVertical: i24(two(rect(3, 3, 18, 4.5) + rect(3, 16.5, 18, 4.5), rect(6.75, 9.75, 10.5, 4.5))),
  distributeCircle: i24(
    two(
      mutedLine("M12 5a7 7 0 1 0 0 14a7 7 0 1 0 0 -14", 1.75),
      circle(12, 5, 2.6) + circle(19, 12, 2.6) + circle(12, 19, 2.6) + circle(5, 12, 2.6),
    ),
  ),
  distributeMatrix: i24(
    two(
      [3, 9.75, 16.5]
        .flatMap((y) =>
          [3, 9.75, 16.5].filter((x) => x !== 9.75 || y !== 9.75).map((x) => rect(x, y, 4.5, 4.5)),
        )
        .join(""),
      rect(9.75, 9.75, 4.5, 4.5),
    ),
  ),
  textAlignLeft: textAlign(0, 0),
  textAlignCenter: textAlign(3.5, 0),
  textAlignRight: textAlign(7, 0),
  textAlignJustify: textAlign(0, 7),
  swapPositions: i24(
    two(
      rect(3, 3, 7.5, 7.5, 1.8) + rect(13.5, 13.5, 7.5, 7.5, 1.8),
      accentLine(
        "M14 5.5h2.25a2.5 2.5 0 0 1 2.5 2.5v2.25M16.5 8.5l2.25 2.25l2.25 -2.25M10 18.5h-2.25a2.5 2.5 0 0 1 -2.5 -2.5v-2.25M7.5 15.5l-2.25 -2.25l-2.25 2.25",
        2,
      ),
    ),
  ),
  matchWidth: i24(
    two(
      rect(3, 3, 18, 4.5) + rect(3, 16.5, 18, 4.5),
      accentLine("M4.25 12h15.5M6.6 9.9l-2.35 2.1l2.35 2.1M17.4 9.9l2.35 2.1l-2.35 2.1", 2),
    ),
  ),
  matchHeight: i24(
    two(
      rect(3, 3, 4.5, 18) + rect(16.5, 3, 4.5, 18),
      accentLine("M12 4.25v15.5M9.9 6.6l2.1 -2.35l2.1 2.35M9.9 17.4l2.1 2.35l2.1 -2.35", 2),
    ),
  ),
  matchSize: i24(
    two(
      rect(3, 3, 6, 6) + rect(15, 15, 6, 6),
      accentLine("M5.25 18.75l13.5 -13.5M13.75 4.75h5.5v5.5M4.75 13.75v5.5h5.5", 2.25),
    ),
  ),
  dockLeft: dock(0),
  dockRight: dock(180),
  dockTop: dock(90),
  dockBottom: dock(270),
  copyStyle: copyFormat("style"),
  copySize: copyFormat("size"),
  copyPosition: copyFormat("position"),
  pasteStyle: pasteFormat("style"),
  pasteSize: pasteFormat("size"),
  pastePosition: pasteFormat("position"),
  painter: i24(
    two(
      mutedLine(
        "M18.75 6h.25a1.75 1.75 0 0 1 1.75 1.75v1.75a1.75 1.75 0 0 1 -1.75 1.75h-5.75a1.75 1.75 0 0 0 -1.75 1.75v1",
        2,
      ) + rect(9.5, 14.25, 4, 6.75),
      rect(3, 3, 14.25, 6, 1.8),
    ),
  ),
  selectSimilar: i24(
    two(
      rect(13.5, 3, 7.5, 7.5, 1.8) + rect(3, 13.5, 7.5, 7.5, 1.8),
      circle(6.75, 6.75, 3.9) + circle(17.25, 17.25, 3.9),
    ),
  ),
  saveFormat: i24(
    two(
      rect(3, 3, 13.5, 5.25, 1.8) +
        mutedLine(
          "M18 5.6h.25a1.75 1.75 0 0 1 1.75 1.75v.9a1.75 1.75 0 0 1 -1.75 1.75h-7.5a1.75 1.75 0 0 0 -1.75 1.75v.75",
          2,
        ) +
        rect(7, 13.5, 4, 7.5),
      plus(17, 17, 8),
    ),
  ),
  sameFill: same(
    path(
      "M7.15 5.6a.95 .95 0 0 1 1.5 0c2.6 3.4 3.9 5.9 3.9 7.9a4.65 4.65 0 0 1 -9.3 0c0 -2 1.3 -4.5 3.9 -7.9z",
    ),
  ),
  sameFont: same(accentLine("M3.75 18l4 -12l4 12M5.25 14h5")),
  sameShape: same(accentShape("M7.75 6.75l4.25 9.75h-8.5z", 2.5)),
  sameSize: same(accentLine("M4.25 15.75l7.25 -7.25M7.5 7.75h4.5v4.5M3.75 11.75v4.5h4.5", 2.25)),
  fitShapeToText: i24(two(textLine(7.5, 8.5, 9) + textLine(7.5, 13, 6), box(accentLine))),
  fitTextToShape: i24(two(box(mutedLine), textLine(7.5, 8.5, 9) + textLine(7.5, 13, 6))),
  splitText: i24(
    two(
      textLine(3, 3, 18) + textLine(3, 18.5, 18),
      accentLine("M8.5 10.5l3.5 -3l3.5 3M8.5 13.5l3.5 3l3.5 -3"),
    ),
  ),
  mergeText: i24(
    two(
      textLine(3, 3, 18) + textLine(3, 18.5, 18),
      accentLine("M8.5 7.5l3.5 3l3.5 -3M8.5 16.5l3.5 -3l3.5 3"),
    ),
  ),
  linkNumber: i24(
    two(
      mutedLine("M14.25 15.5h-1a2.5 2.5 0 0 0 0 5h1M17.5 15.5h1a2.5 2.5 0 0 1 0 5h-1M14.5 18h2.75", 2),
      accentLine("M7 3.5l-1.25 9.25M11.75 3.5l-1.25 9.25M4 6.25h9.75M3.5 10h9.75", 2),
    ),
  ),
  refreshLinks: i24(
    accentLine(
      "M4.5 9.25a8 8 0 0 1 14.25 -1.5M19.5 3.75v4.5h-4.5M19.5 14.75a8 8 0 0 1 -14.25 1.5M4.5 20.25v-4.5h4.5M9.25 12h5.5",
      2.25,
    ),
  ),
  changeCase: i24(
    accentLine("M2.75 18l4.5 -12l4.5 12M4.25 14.25h6M21 11v7M21 14.5a3 3.4 0 1 0 -6 0a3 3.4 0 1 0 6 0", 2.25),
  ),
  slideLibrary: i24(LINE_ICONS.slideLibrary),
  saveSlide: i24(LINE_ICONS.saveSlide),
} satisfies Record<string, IconDef>;

/** Long and short lines; `start` moves the short ones, `more` makes them longer. */
function textAlign(start: number, more: number): IconDef {
  // The second and fourth lines are the short ones. Long lines run from 4.25 to 19.75; with a
  // `start` of 7 a short one runs from 11.25 to 19.75 and ends flush with them. `start` and `more`
  // together must not exceed 7, or the short lines stick out on the right.
  const lines = [4.25, 9.4, 14.55, 19.7].map((y, index) =>
    index % 2 ? `M${tidy(4.25 + start)} ${y}h${8.5 + more}` : `M4.25 ${y}h15.5`,
  );
  // Round caps add half the width, 1.125, at both ends, so the long lines cover 3.125 to 20.875
  // and stay within the margin of 3.
  return i24(accentLine(lines.join(""), 2.25));
}

/** A shape moving up to the left one, turned clockwise about the centre. */
function dock(degrees: number): IconDef {
  // Drawn for the left side: the bar ends at 9 and the arrow's tip is at 12.4. Angles turn
  // clockwise because y grows downwards, so 90 brings the bar to the top, 180 to the right and 270
  // to the bottom.
  const drawing = two(rect(3, 3, 6, 18, 1.8), accentLine("M13 12h7M15.9 8.5l-3.5 3.5l3.5 3.5"));
  // 0 is falsy, so the unturned icon gets no group around it.
  return i24(degrees ? `<g transform="rotate(${degrees} 12 12)">${drawing}</g>` : drawing);
}

function copyFormat(badge: FormatBadge): IconDef {
  // The badge sits in the middle of the front sheet: 8 + 13 / 2 = 14.5 both ways.
  return i24(two(rect(3, 3, 13, 13, 2.2) + rect(8, 8, 13, 13, 2.2), subjectMark(badge, 14.5, 14.5)));
}

function pasteFormat(badge: FormatBadge): IconDef {
  // The clip covers the board down to 6.5, so the badge stands at 14, a little below the board's
  // own middle of 13.5.
  return i24(two(rect(4, 5, 16, 17, 2.4) + rect(8.5, 2, 7, 4.5, 1.4), subjectMark(badge, 12, 14)));
}

/** The badge that shows which kind of format was copied. */
export function subjectMark(badge: FormatBadge, x: number, y: number): string {
  // The dot has no paint of its own and takes the fill of the group around it, so it belongs in
  // the accent part of `two`. The line badges bring their own stroke.
  if (badge === "style") return circle(x, y, 3.4);
  // Both drawings are centred on 0 0 and use absolute commands; the translation below puts them in
  // place. The longest arms reach 4.5 plus half a line, 5.2 in all, which still fits on the sheet
  // and under the clip.
  const line =
    badge === "size"
      ? accentLine("M-3.5 3.5L3.5 -3.5M-1 -3.5H3.5V1", 1.9)
      : accentLine(
          "M-4.5 0H4.5M0 -4.5V4.5M-3 -1.5L-4.5 0L-3 1.5M3 -1.5L4.5 0L3 1.5M-1.5 -3L0 -4.5L1.5 -3M-1.5 3L0 4.5L1.5 3",
          1.4,
        );
  return `<g transform="translate(${x} ${y})">${line}</g>`;
}

/** A property of one object, equal in others. */
function same(property: string): IconDef {
  // The two pills form an equals sign centred on y 12, from x 15.25 on; the property has to stay
  // left of that.
  return i24(two(textLine(15.25, 8, 6) + textLine(15.25, 13.5, 6), property));
}

function box(line: (d: string, width: number) => string): string {
  return line(
    "M5.5 4.25h13a1.25 1.25 0 0 1 1.25 1.25v13a1.25 1.25 0 0 1 -1.25 1.25h-13a1.25 1.25 0 0 1 -1.25 -1.25v-13a1.25 1.25 0 0 1 1.25 -1.25z",
    2.5,
  );
}
