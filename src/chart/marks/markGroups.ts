// Bars, lines, points and slices: each file computes the marks of one chart type and paints them into the marks layer,
// where `paintChart.ts` calls it. A chart may change its type while it is shown: this file removes the marks of the
// former one.

import type { ChartLayer } from "../draw/layers";

/** The elements of each family of marks, as they stand in the marks layer. */
const MARKS = {
  bars: ".pv-bar-cluster, g.pv-stacked-bars",
  lines: ".pv-line, .pv-line-hit, .pv-line-pt, g.pv-areas",
  scatter: ".pv-scatter-pt, .pv-scatter-labels, .pv-scatter-ghosts",
  bubble: ".pv-bubble-pt, .pv-bubble-labels, .pv-bubble-ghosts",
  waterfall: ".pv-waterfall-segment, .pv-waterfall-connector, .pv-waterfall-connector-hit",
  donut: ".pv-pie-group, .pv-pie-labels, .pv-pie-name-labels, .pv-pie-ghosts",
  mekko: "g.pv-mekko-bars",
  harveyBall: "g.pv-hb-group",
  gantt: "g.pv-gantt-group",
  agenda: "g.pv-agenda",
  custom: ".pv-custom, .pv-custom-error",
} as const;

export type MarkFamily = keyof typeof MARKS;

/** Removes what other chart types have drawn; the painters of the kept families update their own marks. */
export function clearOtherMarks(marks: ChartLayer, kept: readonly MarkFamily[]) {
  const others = (Object.keys(MARKS) as MarkFamily[]).filter((family) => !kept.includes(family));
  marks.selectAll(others.map((family) => MARKS[family]).join(", ")).remove();
}
