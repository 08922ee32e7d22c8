/*
 * Builds the table and spreadsheet icons as plain data when the module loads. Many entries hand
 * two layers to two, a muted or plain shape first and the accent second, and wrap the result with
 * i24; bordersNone and banding leave one layer empty. The border icons share the frame and cross
 * outlines, so a change to either constant alters several icons at once. The closing satisfies
 * checks every entry against IconDef yet keeps the exact key names in the type.
 */
import { accentLine, type IconDef, i24, mutedLine, path, rect, textLine, two } from "./builders";

/**
 * A closed square from 4.25 to 19.75 on both axes with corners of radius 1.25: the top edge runs
 * from 5.5 to 5.5 + 13 = 18.5, and the arc adds the last 1.25.
 */
const FRAME =
  "M5.5 4.25h13a1.25 1.25 0 0 1 1.25 1.25v13a1.25 1.25 0 0 1 -1.25 1.25h-13a1.25 1.25 0 0 1 -1.25 -1.25v-13a1.25 1.25 0 0 1 1.25 -1.25z";
/**
 * Both lines pass through the frame's middle, (4.25 + 19.75) / 2 = 12, and end on its edges, 4.25
 * + 15.5 = 19.75. The absolute M at the start lets this text be appended straight to FRAME.
 */
const CROSS = "M12 4.25v15.5M4.25 12h15.5";

/** Table borders, banding and number format, and the spreadsheet toolbar. */
export const tableIcons = {
  bordersAll: i24(accentLine(FRAME + CROSS, 2)),
  bordersOuter: i24(two(mutedLine("M12 8v8M8 12h8", 2), accentLine(FRAME, 2))),
  bordersInner: i24(two(mutedLine(FRAME, 2), accentLine("M12 7.75v8.5M7.75 12h8.5", 2))),
  bordersHorizontal: i24(
    two(
      mutedLine("M4.25 8v.01M4.25 16v.01M12 8v.01M12 16v.01M19.75 8v.01M19.75 16v.01", 2),
      accentLine("M4.25 4.25h15.5M4.25 12h15.5M4.25 19.75h15.5", 2),
    ),
  ),
  bordersHeaderLine: i24(
    two(
      rect(3, 3, 8.25, 4) +
        rect(12.75, 3, 8.25, 4) +
        rect(3, 13, 8.25, 3.25) +
        rect(12.75, 13, 8.25, 3.25) +
        rect(3, 17.75, 8.25, 3.25) +
        rect(12.75, 17.75, 8.25, 3.25),
      accentLine("M4 10h16"),
    ),
  ),
  bordersNone: i24(
    two(
      mutedLine(
        "M4.25 4.25h15.5M4.25 12h15.5M4.25 19.75h15.5M4.25 4.25v15.5M12 4.25v15.5M19.75 4.25v15.5",
        2,
        "1.9 4.9",
      ),
      "",
    ),
  ),
  banding: i24(
    two("", '<rect x="4.25" y="9.25" width="15.5" height="5.5" opacity="0.32"/>') + accentLine(FRAME, 2),
  ),
  numberFormat: i24(
    two(
      [3, 9.75, 16.5].map((x) => textLine(x, 18.5, 4.5)).join(""),
      '<text x="12" y="15.75" text-anchor="middle" font-size="18" font-weight="700">#</text>',
    ),
  ),
  sheetsFormat: i24(
    two(
      rect(3, 3, 8.25, 8.25) + rect(12.75, 3, 8.25, 8.25) + rect(3, 12.75, 8.25, 8.25),
      path(
        "M16.2 12.7a.9 .9 0 0 1 1.4 0c2 2.2 2.95 3.9 2.95 5.35a3.65 3.65 0 0 1 -7.3 0c0 -1.45 .95 -3.15 2.95 -5.35z",
      ),
    ),
  ),
  sheetsFormulas: i24(
    two(
      mutedLine("M13.5 12l6.25 7.5M19.75 12l-6.25 7.5", 2.5),
      accentLine("M12.75 4.5a3 3 0 0 0 -4 2.4l-1.6 10a3 3 0 0 1 -3.4 2.4M4.75 10.25h7"),
    ),
  ),
  sheetsAudit: i24(
    two(
      rect(3, 3, 8.25, 4.5) + rect(12.75, 3, 8.25, 4.5) + rect(3, 9, 4.5, 4.5) + rect(3, 15, 4.5, 4.5),
      accentLine("M10.75 14a4 4 0 1 0 8 0a4 4 0 1 0 -8 0M17.75 17l2.75 2.75"),
    ),
  ),
  sheetsData: i24(
    two(
      path(
        "M4 9.75c1.6 1.5 4.4 2.25 8 2.25s6.4 -.75 8 -2.25v3.5c0 1.8 -3.6 3.25 -8 3.25s-8 -1.45 -8 -3.25z",
      ) +
        path(
          "M4 16.25c1.6 1.5 4.4 2.25 8 2.25s6.4 -.75 8 -2.25v2c0 1.8 -3.6 3.25 -8 3.25s-8 -1.45 -8 -3.25z",
        ),
      '<ellipse cx="12" cy="6.25" rx="8" ry="3.75"/>',
    ),
  ),
  sparkline: i24(
    two(
      mutedLine(
        "M5 6h14a1.5 1.5 0 0 1 1.5 1.5v9a1.5 1.5 0 0 1 -1.5 1.5h-14a1.5 1.5 0 0 1 -1.5 -1.5v-9a1.5 1.5 0 0 1 1.5 -1.5z",
        2,
      ),
      accentLine("M7 14l3 -3.5l3 2.5l4 -4", 2),
    ),
  ),
} satisfies Record<string, IconDef>;
