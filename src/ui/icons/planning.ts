/*
 * Draws the planning icons on a 24 grid in two layers, the muted one given first and the accented
 * one second. Repeated parts are computed once or by a helper: the Harvey icons share ready-made
 * strips of balls, and two agenda icons share their row positions. The strips are built while the
 * module loads, before the icon table that uses them.
 */
import { accentLine, type IconDef, i24, minus, mutedLine, path, plus, rect, textLine, two } from "./builders";

/**
 * Three balls down the left side at x 5.5, leaving the right free for the plus or minus centred on
 * 16.5. The add and remove icons reuse the same string, so they differ only in that sign.
 */
const HARVEY_COLUMN = [5, 12, 19].map((y) => harveyBall(5.5, y)).join("");
/**
 * The same strip turned on its side: y stays at 5.5, and the sign goes below it at y 16.5.
 */
const HARVEY_ROW = [5, 12, 19].map((x) => harveyBall(x, 5.5)).join("");

/** Gantt, agenda and Harvey-ball charts. */
export const planningIcons = {
  ganttInsert: i24(
    two(rect(3, 3.75, 10, 4.5) + rect(7.5, 9.75, 10.5, 4.5) + rect(3, 15.75, 8.25, 4.5), plus(17.5, 18, 7)),
  ),
  ganttScales: i24(
    two(
      rect(3, 11.25, 9, 4) + rect(9, 17, 12, 4),
      rect(3, 3, 18, 2.5, 1.2) +
        rect(3, 6.75, 5, 2.5, 1.2) +
        rect(9.5, 6.75, 5, 2.5, 1.2) +
        rect(16, 6.75, 5, 2.5, 1.2),
    ),
  ),
  calendar: i24(
    two(
      path("M3 10.5h18v8.25a2.25 2.25 0 0 1 -2.25 2.25h-13.5a2.25 2.25 0 0 1 -2.25 -2.25z"),
      path("M5.25 4.5h13.5a2.25 2.25 0 0 1 2.25 2.25v2.25h-18v-2.25a2.25 2.25 0 0 1 2.25 -2.25z") +
        accentLine("M7.75 3.25v3M16.25 3.25v3"),
    ),
  ),
  ganttWeekends: i24(
    two(
      rect(3, 3, 2.6, 18, 1.2) + rect(6.85, 3, 2.6, 18, 1.2) + rect(10.7, 3, 2.6, 18, 1.2),
      rect(14.55, 3, 2.6, 18, 1.2) + rect(18.4, 3, 2.6, 18, 1.2),
    ),
  ),
  separators: i24(
    two(
      rect(3, 3, 12, 3.4) + rect(3, 10.3, 16, 3.4) + rect(3, 17.6, 9, 3.4),
      accentLine("M3.5 8.35h17M3.5 15.65h17", 1.75),
    ),
  ),
  agendaLayout: i24(
    two(
      rect(3, 3, 6.75, 18, 1.8),
      agendaRows()
        .map((y) => rect(12, y, 9, 4.5))
        .join(""),
    ),
  ),
  agendaNumbering: i24(
    two(
      textLine(11.25, 5.75, 9.75) + textLine(11.25, 15.75, 9.75),
      accentLine("M4 5l2 -1.5v7M3.9 14.75a1.9 1.9 0 0 1 3.6 .9c0 1.6 -3.6 2.6 -3.6 4.85h3.9", 2),
    ),
  ),
  agendaMarker: i24(
    two(
      agendaRows()
        .map((y) => textLine(10.5, y + 1, 10.5))
        .join(""),
      path("M3 8.9a1 1 0 0 1 1.6 -.8l4 3.1a1 1 0 0 1 0 1.6l-4 3.1a1 1 0 0 1 -1.6 -.8z"),
    ),
  ),
  agendaHighlight: i24(two(textLine(4.5, 4, 12) + textLine(4.5, 17.5, 9), rect(3, 8.75, 18, 6.5, 1.8))),
  agendaDeck: i24(
    two(
      path(
        "M7.5 3h12a1.5 1.5 0 0 1 1.5 1.5v9a1.5 1.5 0 0 1 -1.5 1.5h-.75v-6.75a3 3 0 0 0 -3 -3h-9.75v-.75a1.5 1.5 0 0 1 1.5 -1.5z",
      ),
      '<path fill-rule="evenodd" d="M4.5 7.5h10.5a1.5 1.5 0 0 1 1.5 1.5v10.5a1.5 1.5 0 0 1 -1.5 1.5h-10.5a1.5 1.5 0 0 1 -1.5 -1.5v-10.5a1.5 1.5 0 0 1 1.5 -1.5zM6.25 10.75v2h7v-2zM6.25 15.5v2h4.5v-2z"/>',
    ),
  ),
  harveyAddColumn: i24(two(HARVEY_COLUMN, plus(16.5, 12, 9))),
  harveyRemoveColumn: i24(two(HARVEY_COLUMN, minus(16.5, 12, 9))),
  harveyAddRow: i24(two(HARVEY_ROW, plus(12, 16.5, 9))),
  harveyRemoveRow: i24(two(HARVEY_ROW, minus(12, 16.5, 9))),
  harveyLevel: i24(
    two(
      mutedLine("M12 4.25a7.75 7.75 0 1 0 0 15.5a7.75 7.75 0 1 0 0 -15.5", 2.5),
      path("M12 7.25a4.75 4.75 0 1 1 -4.75 4.75h4.75z"),
    ),
  ),
  chartBars: i24(two(rect(3, 9, 4.5, 12) + rect(16.5, 12.75, 4.5, 8.25), rect(9.75, 3, 4.5, 18))),
  chartLineStroke: i24(two(mutedLine("M4 19.75h16", 2.5), accentLine("M4.25 14.25l5 -6l5 3.5l5.5 -7", 3.25))),
} satisfies Record<string, IconDef>;

/**
 * Top edges of three rows that are 4.5 high in agendaLayout. They end at 7.5, 14.25 and 21, with
 * gaps of 2.25, so the rows fill the same 3 to 21 as the bar beside them. agendaMarker adds 1 to
 * each top for its text lines.
 */
function agendaRows(): number[] {
  return [3, 9.75, 16.5];
}

/** A half-filled ball. */
function harveyBall(x: number, y: number): string {
  // The outline takes two half arcs, because a single SVG arc that ends at its own start is left
  // out. For a ball at 5.5, 5 it goes from x 3.4 to 7.6 and back. The filled half starts at the
  // top, 5.5 2.9, sweeps clockwise to the bottom at 7.1, and z closes it along the middle, so the
  // right side is solid.
  return (
    mutedLine(`M${x - 2.1} ${y}a2.1 2.1 0 1 0 4.2 0a2.1 2.1 0 1 0 -4.2 0`, 1.6) +
    path(`M${x} ${y - 2.1}a2.1 2.1 0 0 1 0 4.2z`)
  );
}
