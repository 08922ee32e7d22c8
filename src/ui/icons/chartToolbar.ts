/*
 * Draws the icons for a chart's axes, labels, annotations, series and orientation, as SVG markup
 * built once when the module loads. The usual pattern is a chart in grey with the part that the
 * icon is about over it in the accent colour. Repeated pieces, such as label chips, the eye, the
 * sort arrow and the template page, are shared, so a change to one shows in each icon that uses
 * it.
 */
import {
  accentLine,
  accentShape,
  circle,
  columns,
  fourPointStar,
  type IconDef,
  i24,
  mutedLine,
  path,
  plus,
  rect,
  textLine,
  two,
} from "./builders";

/**
 * The chips are centred over the three columns to within 0.05: 9.7 + 4.6 / 2 = 12, the same as
 * 9.75 + 4.5 / 2. These constants are read while the objects below are built, so they must stay
 * above them, unlike the hoisted functions at the end.
 */
const CHIPS_TOP = [3, 9.7, 16.4].map((x) => rect(x, 3.2, 4.6, 2.8)).join("");
/**
 * The centres 6, 12 and 18 match those of the horizontal bars in `yAxisLabelsRight`, whose longest
 * bar ends at 14.5, short of the chips at 17.4.
 */
const CHIPS_RIGHT = [4.6, 10.6, 16.6].map((y) => rect(17.4, y, 4.6, 2.8)).join("");

/**
 * The outline is symmetrical about 12 12, so a circle there is the pupil. `eye` has the pupil in
 * the accent colour; `hide` leaves it grey and gives the accent to the stroke across.
 */
const EYE =
  "M2.75 12c2.2 -4.2 5.3 -6.3 9.25 -6.3s7.05 2.1 9.25 6.3c-2.2 4.2 -5.3 6.3 -9.25 6.3s-7.05 -2.1 -9.25 -6.3z";

/**
 * `columns` always stands its bars on 21, so icons that need room below, such as `xAxisLabels`,
 * use `rect` with bars ending higher: 8 + 7.5 = 15.5, above chips at 18.2. In `totals` each pill
 * ends 1.7 above its column, as 11 + 2.8 = 13.8 against 15.5. `labelContent` needs the even-odd
 * rule, or the inner rectangle would be filled and hide the contrast with the text lines; the
 * replacement works because `path` returns a single element.
 */
export const axisIcons = {
  xAxisLabels: axisChips(
    rect(3, 8, 4.5, 7.5) + rect(9.75, 3, 4.5, 12.5) + rect(16.5, 5.5, 4.5, 10),
    [3, 9.7, 16.4].map((x) => rect(x, 18.2, 4.6, 2.8)).join(""),
  ),
  xAxisLabelsTop: axisChips(columns(13, 8.5, 11), CHIPS_TOP),
  yAxisLabelsRight: axisChips(
    rect(2, 3.75, 12.5, 4.5) + rect(2, 9.75, 7.5, 4.5) + rect(2, 15.75, 10, 4.5),
    CHIPS_RIGHT,
  ),
  yAxis: i24(
    two(
      rect(10.5, 11.25, 4.5, 9.75) + rect(16.5, 6, 4.5, 15),
      accentLine("M6.5 4.25v15.5M3.25 4.25h3.25M3.25 12h3.25M3.25 19.75h3.25"),
    ),
  ),
  axisLine: i24(
    two(
      rect(3, 9, 4.5, 7.5) + rect(9.75, 3, 4.5, 13.5) + rect(16.5, 6.75, 4.5, 9.75),
      accentLine("M3.25 19.75h17.5"),
    ),
  ),
  tickMarks: i24(
    two(
      rect(3, 6.75, 4.5, 5.25) + rect(9.75, 3, 4.5, 9) + rect(16.5, 5.25, 4.5, 6.75),
      accentLine("M4.25 15h15.5M4.25 15v4.75M12 15v4.75M19.75 15v4.75"),
    ),
  ),
  gridlines: i24(
    two(rect(4.5, 9, 6, 12) + rect(13.5, 3, 6, 18), accentLine("M3 6h18M3 12h18M3 18h18", 1.75)),
  ),
  title: i24(
    '<path class="pv-i-brand" d="M5.75 4h12.5a1.75 1.75 0 0 1 1.75 1.75v2a1.5 1.5 0 0 1 -3 0v-.5h-3.25v11.75a1.75 1.75 0 0 1 -3.5 0v-11.75h-3.25v.5a1.5 1.5 0 0 1 -3 0v-2a1.75 1.75 0 0 1 1.75 -1.75z"/>',
  ),
  values: i24(
    two(
      rect(3, 8.25, 7.5, 3) + rect(3, 16.5, 7.5, 4.5) + rect(13.5, 3, 7.5, 5.25) + rect(13.5, 13.5, 7.5, 7.5),
      rect(3, 12.5, 7.5, 2.75) + rect(13.5, 9.5, 7.5, 2.75),
    ),
  ),
  totals: i24(
    two(columns(15.5, 7.5, 11.5), rect(3, 11, 4.5, 2.8) + rect(9.75, 3, 4.5, 2.8) + rect(16.5, 7, 4.5, 2.8)),
  ),
  labelContent: i24(
    two(
      path(
        "M5.25 3h13.5a2.25 2.25 0 0 1 2.25 2.25v9a2.25 2.25 0 0 1 -2.25 2.25h-3.75l-2.3 3.7a.8 .8 0 0 1 -1.4 0l-2.3 -3.7h-3.75a2.25 2.25 0 0 1 -2.25 -2.25v-9a2.25 2.25 0 0 1 2.25 -2.25zM5.75 5.75v8h12.5v-8z",
      ).replace("<path", '<path fill-rule="evenodd"'),
      textLine(7.25, 6.75, 9.5) + textLine(7.25, 10.5, 5.5),
    ),
  ),
  showAbsolute: i24(
    accentLine(
      "M2.75 8.25l2.25 -1.75v11M9 8.6a2.4 2.4 0 0 1 4.7 .75c0 2.4 -4.7 4.4 -4.7 8.15h4.9M17.3 6.5h4l-2.3 4a3.4 3.4 0 1 1 -2.2 5.9",
      2,
    ),
  ),
  showPercent: i24(
    accentLine("M18.25 5.25l-12.5 13.5") +
      accentLine(
        "M4.25 7a2.75 2.75 0 1 0 5.5 0a2.75 2.75 0 1 0 -5.5 0M14.25 17a2.75 2.75 0 1 0 5.5 0a2.75 2.75 0 1 0 -5.5 0",
      ),
  ),
  labelPosition: i24(
    two(
      rect(3, 9, 7.5, 12),
      rect(3, 3.5, 7.5, 3) + accentLine("M17.25 5v14M14.25 8l3 -3l3 3M14.25 16l3 3l3 -3", 2.25),
    ),
  ),
  labelFill: i24(
    two(
      columns(18, 15, 16.5),
      '<path fill-rule="evenodd" d="M5 3h14a2 2 0 0 1 2 2v5.5a2 2 0 0 1 -2 2h-14a2 2 0 0 1 -2 -2v-5.5a2 2 0 0 1 2 -2zM7.5 6.6a1.15 1.15 0 0 0 0 2.3h9a1.15 1.15 0 0 0 0 -2.3z"/>',
    ),
  ),
  seriesLabels: i24(
    two(
      rect(3, 3, 7.5, 4.75) + rect(3, 9.25, 7.5, 5.5) + rect(3, 16.25, 7.5, 4.75),
      textLine(13.5, 4.1, 7.5) + textLine(13.5, 10.75, 7.5) + textLine(13.5, 17.4, 7.5),
    ),
  ),
  hundredMarker: i24(two(columns(9, 9, 9), accentLine("M4.25 3.25v4M4.25 5.25h15.5M19.75 3.25v4", 2.25))),
  plotFrame: i24(
    two(
      rect(7.25, 12, 3.75, 5) + rect(13, 7.5, 3.75, 9.5),
      accentLine(
        "M5.25 3.75h13.5a1.5 1.5 0 0 1 1.5 1.5v13.5a1.5 1.5 0 0 1 -1.5 1.5h-13.5a1.5 1.5 0 0 1 -1.5 -1.5v-13.5a1.5 1.5 0 0 1 1.5 -1.5z",
      ),
    ),
  ),
  legend: i24(
    accentOnly(
      circle(4.5, 12, 2.25) + textLine(7.75, 10.75, 4) + circle(15, 12, 2.25) + textLine(18.25, 10.75, 4),
    ),
  ),
  legendVertical: i24(
    accentOnly([5.25, 12, 18.75].map((y) => circle(5.25, y, 2.25) + textLine(10, y - 1.25, 11)).join("")),
  ),
} satisfies Record<string, IconDef>;

/**
 * The accent lines are placed by the grey shapes, so the two have to be moved together. In
 * `trendline` two points lie above the line and two below it. In `axisBreak` the bar is
 * interrupted from 8.25 to 16.5, and the zigzag with its line width covers 9.5 to 15, clear of
 * both pieces.
 */
export const annotationIcons = {
  trendline: i24(
    two(
      [
        [5, 11],
        [10.5, 6],
        [13, 18],
        [19.25, 13],
      ]
        .map(([x, y]) => circle(x!, y!, 2.1))
        .join(""),
      accentLine("M3.75 18.5l16.5 -13"),
    ),
  ),
  delta: i24(
    two(
      rect(3, 13.5, 4.5, 7.5) + rect(16.5, 3, 4.5, 18),
      accentLine("M12 19.75v-15M9.4 7.25l2.6 -2.75l2.6 2.75", 2.25),
    ),
  ),
  cagr: i24(
    two(columns(16.5, 14.25, 12), accentLine("M3.75 10.5l15.25 -5.5M15.4 3.3l4.35 1.45l-2.25 3.9", 2.25)),
  ),
  level: i24(
    two(
      rect(3, 3, 4.5, 18) + rect(9.75, 14.25, 4.5, 6.75),
      accentLine("M10 4.25h10.5M17 15.5h3.5M18.75 4.5v10.75", 2.25),
    ),
  ),
  refLine: i24(two(columns(13.5, 3, 11.25), accentLine("M3.25 8.25h17.5"))),
  connector: i24(two(rect(3, 9, 4.5, 12) + rect(16.5, 3, 4.5, 18), accentLine("M9.9 10.1l4.2 -5", 2))),
  autoConnector: i24(
    two(
      rect(3, 9, 4.5, 5.25) +
        rect(3, 15.75, 4.5, 5.25) +
        rect(16.5, 3, 4.5, 8.25) +
        rect(16.5, 12.75, 4.5, 8.25),
      accentLine("M9.9 10.1l4.2 -5M9.9 17l4.2 -2.75", 2),
    ),
  ),
  axisBreak: i24(
    two(
      rect(7.5, 3, 9, 5.25) + rect(7.5, 16.5, 9, 4.5),
      accentLine("M3.5 13.75l4.25 -3l4.25 3l4.25 -3l4.25 3"),
    ),
  ),
} satisfies Record<string, IconDef>;

/**
 * The sort icons show the order by size: columns of 18, 12 and 6 on one base line, or stacked
 * segments of 8.25, 4.5 and 2.25 with gaps of 1.5. The thinnest segment has a radius of 1.1
 * because the default 1.4 is more than half its height. `lineStyle` draws its three dashes as
 * separate strokes, parallel to the solid grey line above them.
 */
export const seriesIcons = {
  sortCategoriesDesc: i24(
    two(rect(3, 3, 3, 18) + rect(7.5, 9, 3, 12) + rect(12, 15, 3, 6), sortArrow("down")),
  ),
  sortCategoriesAsc: i24(two(rect(3, 15, 3, 6) + rect(7.5, 9, 3, 12) + rect(12, 3, 3, 18), sortArrow("up"))),
  sortSegmentsDesc: i24(
    two(rect(3, 3, 9, 8.25) + rect(3, 12.75, 9, 4.5) + rect(3, 18.75, 9, 2.25, 1.1), sortArrow("down")),
  ),
  sortSegmentsAsc: i24(
    two(rect(3, 3, 9, 2.25, 1.1) + rect(3, 6.75, 9, 4.5) + rect(3, 12.75, 9, 8.25), sortArrow("up")),
  ),
  labelPin: i24(
    two(
      rect(3, 15, 18, 6, 2),
      accentLine("M12 10.5v6.5", 2) + accentShape("M9.25 3.5h5.5l-.75 3.5l2.25 3h-8.5l2.25 -3z"),
    ),
  ),
  revertColor: i24(
    two(circle(12, 12.75, 3.75), accentLine("M5 8.25a8.25 8.25 0 1 1 -1 6M4 3.75v4.75h4.75", 2.25)),
  ),
  ganttFit: i24(
    two(
      rect(7, 3, 6, 4.5) + rect(10.5, 9, 6.5, 4.5),
      accentLine("M3.75 4v15.25M20.25 4v15.25", 2.25) +
        accentLine("M7.5 18h9M9.25 16l-2 2l2 2M14.75 16l2 2l-2 2", 1.9),
    ),
  ),
  ganttAuto: i24(
    two(
      rect(3, 3.75, 8, 4.5) + rect(6, 9.75, 9, 4.5) + rect(12, 15.75, 9, 4.5),
      path(fourPointStar(17.25, 6.5, 5)),
    ),
  ),
  seriesTypeMix: i24(two(columns(15, 12.75, 10.5), accentLine("M4.25 9.25l6 -4l4.25 2.5l5.25 -4"))),
  lineStyle: i24(
    two(
      mutedLine("M4.25 13.25l15.5 -9.5", 2.5),
      accentLine("M4.25 20.25l2.7 -1.65M10.65 16.33l2.7 -1.65M17.05 12.4l2.7 -1.65"),
    ),
  ),
  lineMarker: i24(
    two(
      mutedLine("M4.75 17.5l5.25 -8l5 5l4.5 -8", 2.5),
      circle(4.75, 17.5, 2.6) + circle(10, 9.25, 2.6) + circle(15, 14.5, 2.6) + circle(19.5, 6.25, 2.6),
    ),
  ),
  areaFill: i24(
    two(
      mutedLine("M4.25 10.5l5 -5l5 3.5l5.5 -5", 2.5),
      accentShape("M4 16.25l5.25 -5l5 3.25l5.75 -5v10.75h-16z"),
    ),
  ),
  hide: i24(two(mutedLine(EYE, 2.25) + circle(12, 12, 2.75), accentLine("M4.5 19.5l15 -15"))),
  eye: i24(two(mutedLine(EYE, 2.25), circle(12, 12, 3.25))),
  table: i24(
    two(
      [9.75, 16.5].map((y) => [3, 9.75, 16.5].map((x) => rect(x, y, 4.5, 4.5)).join("")).join(""),
      rect(3, 3, 18, 4.5),
    ),
  ),
  linked: i24(path("M10 7.5h-2.5a4.5 4.5 0 0 0 0 9h2.5M14 7.5h2.5a4.5 4.5 0 0 1 0 9h-2.5M8.5 12h7")),
  applyTemplate: i24(two(template(), accentLine("M12.75 16.5l3 3l5 -5.75"))),
  saveTemplate: i24(two(template(), plus(16.75, 16.5, 8))),
} satisfies Record<string, IconDef>;

/**
 * The four directions are one drawing that points down, turned clockwise: 90 makes it point left,
 * 180 up and 270 right.
 */
export const orientationIcons = {
  rotateBottom: orientationArrow(0),
  rotateLeft: orientationArrow(90),
  rotateTop: orientationArrow(180),
  rotateRight: orientationArrow(270),
  rotate: i24(
    two(rect(8.25, 9, 7.5, 7.5), accentLine("M19 8.25a8.25 8.25 0 1 0 1 6M20 3.75v4.75h-4.75", 2.25)),
  ),
} satisfies Record<string, IconDef>;

/**
 * The order of the arguments sets the colours: the plot turns grey and the chips take the accent.
 */
function axisChips(plot: string, chips: string): IconDef {
  return i24(two(plot, chips));
}

function accentOnly(markup: string): string {
  // `two` leaves out the group for an empty string, so only the accent group is written. The
  // legends need that group because their circles and pills have no paint of their own.
  return two("", markup);
}

function sortArrow(direction: "up" | "down"): string {
  // Each head has its tip on an end of the shaft: 17.25 + 2.5 = 19.75 for down, 6.75 - 2.5 = 4.25
  // for up.
  const head = direction === "down" ? "M16.75 17.25l2.25 2.5l2.25 -2.5" : "M16.75 6.75l2.25 -2.5l2.25 2.5";
  // With half the line width the head begins at about 15.6, just right of the sorted columns,
  // which end at 15.
  return accentLine(`M19 4.25v15.5${head}`, 2.25);
}

/** A page layout that leaves its lower right free for a mark. */
function template(): string {
  // The header ends at 8.25 and the side block at 9.75, so a mark may use the area beyond both;
  // the plus of `saveTemplate` covers 12.75 to 20.75 across and 12.5 to 20.5 down.
  return rect(3, 3, 18, 5.25) + rect(3, 10.5, 6.75, 10.5);
}

/** An arrow to the lower edge under an arc, turned clockwise about the centre. */
function orientationArrow(degrees: number): IconDef {
  // The shaft is a stroke and the head a filled shape. They meet at 14.5, where the shaft's round
  // cap disappears in the wider head.
  const arrow = two(
    mutedLine("M5 12a7 7 0 0 1 14 0", 2.4),
    accentLine("M12 9.5v5", 3.4) +
      path("M7.3 14.5h9.4a.9 .9 0 0 1 .7 1.5l-4.7 5.1a.95 .95 0 0 1 -1.4 0l-4.7 -5.1a.9 .9 0 0 1 .7 -1.5z"),
  );
  // Turning about 12 12, the middle of the box, keeps the drawing inside it at each quarter turn;
  // 0 leaves it as drawn.
  return i24(`<g transform="rotate(${degrees} 12 12)">${arrow}</g>`);
}
