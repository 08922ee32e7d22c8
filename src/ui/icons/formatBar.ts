/*
 * Draws the format bar's icons on a 24 grid, plus two palette tiles. Most drawings pass two
 * strings to two: the first becomes the muted layer and the second the layer in the current
 * colour, so moving a shape from one argument to the other changes its colour. The table icons
 * share helpers that lay out a grid of cells and leave a strip free for a plus, or run an accent
 * line across the grid.
 */
import {
  accentLine,
  accentShape,
  cell,
  circle,
  type IconDef,
  i24,
  mutedLine,
  path,
  rect,
  textLine,
  two,
} from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/**
 * A rounded square centred on 12, 12: the top edge runs from x 6 to 18, and the corners of 1.75
 * carry the sides out to 4.25 and 19.75. It is an outline to be stroked, and borderColor draws it
 * around a filled square from 7.5 to 16.5.
 */
const SQUARE =
  "M6 4.25h12a1.75 1.75 0 0 1 1.75 1.75v12a1.75 1.75 0 0 1 -1.75 1.75h-12a1.75 1.75 0 0 1 -1.75 -1.75v-12a1.75 1.75 0 0 1 1.75 -1.75z";

/** The Studio's format bar. */
export const formatBarIcons = {
  fillColor: i24(
    two(
      path(
        "M9.2 2.9a1.4 1.4 0 0 1 2 0l6.9 6.9a1.9 1.9 0 0 1 0 2.7l-5.6 5.6a2.6 2.6 0 0 1 -3.7 0l-5 -5a2.6 2.6 0 0 1 0 -3.7l4.2 -4.2l-1.3 -1.3a1.1 1.1 0 0 1 0 -1.5z",
      ),
      path(
        "M18.8 14.3a.9 .9 0 0 1 1.4 0c1.4 1.7 2.05 2.95 2.05 4a2.75 2.75 0 0 1 -5.5 0c0 -1.05 .65 -2.3 2.05 -4z",
      ),
    ),
  ),
  borderColor: i24(two(rect(7.5, 7.5, 9, 9), accentLine(SQUARE))),
  lineColor: i24(
    two(
      path(
        "M14.4 3.3a1.5 1.5 0 0 1 2.1 0l1.9 1.9a1.5 1.5 0 0 1 0 2.1l-7.9 7.9a2 2 0 0 1 -1 .55l-3.1 .65a.9 .9 0 0 1 -1.1 -1.1l.65 -3.1a2 2 0 0 1 .55 -1z",
      ),
      accentLine("M4.25 19.75h15.5"),
    ),
  ),
  lineWeight: i24(
    two(mutedLine("M4 4.75h16", 1.5) + mutedLine("M4.25 10.5h15.5", 2.5), rect(3, 15.5, 18, 5, 2.2)),
  ),
  lineDash: i24(
    two(mutedLine("M4.25 7.5h15.5", 2.5), accentLine("M4.25 16.5h2.5M10.75 16.5h2.5M17.25 16.5h2.5")),
  ),
  lineEnds: i24(
    two(mutedLine("M7.5 12h8", 2.5), circle(5.5, 12, 3) + accentLine("M15.5 7.25l4.75 4.75l-4.75 4.75")),
  ),
  textColor: i24(two(mutedLine("M6.75 14.5l5.25 -11l5.25 11M8.75 10.75h6.5", 2.5), rect(3, 17.5, 18, 3.75))),
  bold: i24(
    accentLine("M7.25 4.75h5.5a3.5 3.5 0 0 1 0 7h-5.5zM7.25 11.75h6.5a3.75 3.75 0 0 1 0 7.5h-6.5z", 3),
  ),
  bullets: i24(
    two(
      [3.75, 10.75, 17.75].map((y) => textLine(9, y, 12)).join(""),
      [5, 12, 19].map((y) => circle(5, y, 2)).join(""),
    ),
  ),
  rowAbove: i24(two(cells([10.5, 16.5], [3, 12.75]), smallPlus(12, 5.25))),
  rowBelow: i24(two(cells([3, 9], [3, 12.75]), smallPlus(12, 18.75))),
  columnLeft: i24(two(uprightCells([10.5, 16.5]), smallPlus(5.25, 12))),
  columnRight: i24(two(uprightCells([3, 9]), smallPlus(18.75, 12))),
  rowDelete: i24(two(cells([3, 16.5], [3, 12.75]), accentLine("M6 12h12", 2.4))),
  columnDelete: i24(two(uprightCells([3, 16.5]), accentLine("M12 6v12", 2.4))),
  headerRow: i24(two(cells([9.75, 16.5], [3, 12.75]), rect(3, 3, 18, 4.5))),
  group: i24(
    two(
      rect(7.25, 7.25, 5.75, 5.75) + rect(11, 11, 5.75, 5.75),
      accentLine(
        "M4 7.5v-2a1.5 1.5 0 0 1 1.5 -1.5h2M16.5 4h2a1.5 1.5 0 0 1 1.5 1.5v2M20 16.5v2a1.5 1.5 0 0 1 -1.5 1.5h-2M7.5 20h-2a1.5 1.5 0 0 1 -1.5 -1.5v-2",
      ),
    ),
  ),
  ungroup: i24(
    two(
      rect(3, 3, 7.5, 7.5, 1.8) + rect(13.5, 13.5, 7.5, 7.5, 1.8),
      accentLine("M15 4.25h3.25a1.5 1.5 0 0 1 1.5 1.5v3.25M9 19.75h-3.25a1.5 1.5 0 0 1 -1.5 -1.5v-3.25"),
    ),
  ),
  editChart: i24(
    two(
      rect(3, 11.25, 3.25, 9.75) + rect(7.75, 3, 3.25, 18),
      accentShape("M18.75 9.5l2 2l-5.75 5.75l-2.5 .5l.5 -2.5z"),
    ),
  ),
  chartType: i24(
    two(
      rect(3, 15, 3.75, 6) + rect(8.25, 11.25, 3.75, 9.75) + rect(13.5, 16.5, 3.75, 4.5),
      path("M16 2.5v5.5h5.5a5.5 5.5 0 1 1 -5.5 -5.5z"),
    ),
  ),
  export: i24(
    two(
      mutedLine("M4.25 14.5v3a2.25 2.25 0 0 0 2.25 2.25h11a2.25 2.25 0 0 0 2.25 -2.25v-3", 2.5),
      accentLine("M12 14.75v-10.5M7.75 8.25l4.25 -4.25l4.25 4.25"),
    ),
  ),
} satisfies Record<string, IconDef>;

/**
 * The registry spreads this set last and its test expects clipboard and dot, in this order, as the
 * final two names.
 */
export const paletteTiles = {
  clipboard: i24(LINE_ICONS.clipboard),
  dot: i24('<circle cx="12" cy="12" r="3"/>'),
} satisfies Record<string, IconDef>;

/**
 * Lays out wide cells of 8.25 by 4.5, one for each pairing of a top with a left. Lefts of 3 and
 * 12.75 give columns ending at 11.25 and 21, with a gap of 1.5. rowAbove starts its cells at 10.5
 * to keep the space above free for the plus.
 */
function cells(tops: number[], lefts: number[]): string {
  return tops.flatMap((y) => lefts.map((x) => cell(x, y, 8.25, 4.5))).join("");
}

/**
 * The same grid turned on its side: the cells are 4.5 by 8.25, the two tops are fixed and only the
 * lefts vary. With lefts of 3 and 9 the cells end at x 13.5, clear of the plus that columnRight
 * centres on 18.75.
 */
function uprightCells(lefts: number[]): string {
  return lefts.flatMap((x) => [3, 12.75].map((y) => cell(x, y, 4.5, 8.25))).join("");
}

/**
 * The centre is given and each arm reaches 2.25 from it. At 12, 5.25 the plus spans y 3 to 7.5 and
 * x 9.75 to 14.25, before the round or square ends of the stroke are counted.
 */
function smallPlus(x: number, y: number): string {
  return accentLine(`M${x} ${y - 2.25}v4.5`) + accentLine(`M${x - 2.25} ${y}h4.5`);
}
