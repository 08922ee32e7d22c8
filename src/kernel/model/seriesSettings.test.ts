/*
 * Checks when looks given to single bars move to their series and when they stay. The helper runs
 * the change in place on a one-series chart and returns the series entry beside the remaining
 * points, so one comparison covers both ends of the move.
 */
import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { ChartSpec, ChartType } from "./chartModel";
import { shareLooksWithSeries } from "./seriesSettings";

const green = { fill: "#00aa00" };
const hatched = { ...green, pattern: "dots" } as const;

const ALL = ["S1:0", "S1:1", "S1:3"];

/** The third cell is empty and has no bar. */
function shared(type: ChartType, points: ChartSpec["points"], changed = ALL) {
  const { table, spec } = chartOf(type, [[5, 6, "", 7]], {
    points,
    series: { S1: { outline: { width: 2 } } },
  });
  shareLooksWithSeries(spec, table, "S1", new Set(changed));
  return [spec.series?.S1, spec.points];
}

// The fill matches on all three bars and moves. S1:0 has no pattern, so the dots of S1:1 stay.
test("a colour of all bars becomes that of their series, and a pattern of one stays its own", () => {
  expect(shared("stackedBar", { "S1:0": green, "S1:1": hatched, "S1:3": green })).toEqual([
    { color: green.fill, outline: { width: 2 } },
    { "S1:1": { pattern: "dots" } },
  ]);
});

// The fills match, but `changed` lacks two of the bars, which ends the call early.
test("a colour that the last bar is given like the others stays its own", () => {
  const points = { "S1:0": green, "S1:1": green, "S1:3": green };
  expect(shared("stackedBar", points, ["S1:3"])).toEqual([{ outline: { width: 2 } }, points]);
});

// In the first case S1:3 has no fill to match; in the second the series is a line.
test.each<[ChartType, ChartSpec["points"]]>([
  ["stackedBar", { "S1:0": green, "S1:1": green }],
  ["line", { "S1:0": green, "S1:1": green, "S1:3": green }],
])("in a %s, %o stay single points", (type, points) => {
  expect(shared(type, points)).toEqual([{ outline: { width: 2 } }, points]);
});

// The "e" cell counts as a bar, so S1:2 would have to be in `changed` too.
test("the steps of a waterfall don't colour its totals", () => {
  const points = { "S1:0": green, "S1:1": green };
  const { table, spec } = chartOf("waterfall", [[5, 6, "e"]], { points });
  shareLooksWithSeries(spec, table, "S1", new Set(["S1:0", "S1:1"]));
  expect([spec.series, spec.points]).toEqual([undefined, points]);
});
