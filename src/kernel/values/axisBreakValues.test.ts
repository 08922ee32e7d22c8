import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { AxisBreakAnno } from "../model/chartModel";
import {
  axisBreakAround,
  axisBreakCandidates,
  axisBreakEntries,
  axisBreakGapPx,
  axisBreakInBar,
  axisBreakTransform,
  compressAxisBreaks,
  dragAxisBreakEdge,
} from "./axisBreakValues";

const cut = (from: number, to: number, more: Partial<AxisBreakAnno> = {}): AxisBreakAnno => ({
  type: "axisBreak",
  from,
  to,
  ...more,
});

test("breaks count among themselves and keep clear of each other", () => {
  const annotations = [
    cut(20, 30),
    { type: "refLine" as const, y: 1 },
    cut(60, 70),
    cut(1, 2, { axis: "x" }),
  ];
  const { table, spec } = chartOf("stackedBar", [[100], [10]], { annotations });
  expect(axisBreakEntries(spec).map(({ index, breakIndex }) => [index, breakIndex])).toEqual([
    [0, 0],
    [2, 1],
    [3, 2],
  ]);
  expect(axisBreakCandidates(spec, table, "y", 2)).toEqual([0, 10, 20, 30, 110]);
  expect(axisBreakCandidates(spec, table, "x")).toBeUndefined();
  const gaps = [{ gap: 1 }, { gap: 0, style: "wave" as const }, {}].map(axisBreakGapPx);
  expect(gaps).toEqual([2, 6, 10]);
});

test("a break is proposed only where it has room between values", () => {
  expect(axisBreakAround([0, 100], 40, 1)).toEqual({ from: 6, to: 94 });
  expect([axisBreakAround([0, 40, 100], 40, 1), axisBreakAround([0, 20], 9, 1)]).toEqual([
    undefined,
    undefined,
  ]);
  const found = axisBreakInBar([0, 100, 900, 1000], { bottom: 0, top: 1000 }, 5, 200)!;
  expect(found.from).toBeGreaterThan(100);
  expect(found.to).toBeLessThan(900);
  expect(axisBreakInBar([0, 10, 20, 1000], { bottom: 0, top: 20 }, 5, 200)).toBeUndefined();
});

test("a dragged edge stops at the next value and collapses at the other edge", () => {
  const drag = (edge: "from" | "to", value: number) =>
    dragAxisBreakEdge([0, 100], cut(20, 80), edge, value, 1);
  expect(drag("from", -50)).toEqual({ from: 6, to: 80, collapsed: false });
  expect(drag("from", 75)).toEqual({ from: 70, to: 80, collapsed: true });
  expect(drag("to", 200)).toEqual({ from: 20, to: 94, collapsed: false });
});

test("a break takes off what its band leaves over, and values map there and back", () => {
  // 200 of 1000 values remain on 190 px, next to a band of 10 px.
  const [long, short] = compressAxisBreaks([cut(900, 100), cut(950, 951)], 1000, 200);
  expect(long.compression).toBeCloseTo(1 - 10 / (190 / 200) / 800, 9);
  expect(short.compression).toBe(0);

  const { forward, inverse } = axisBreakTransform([long, short])!;
  expect(forward(100)).toBe(100);
  expect(forward(1000) - forward(900)).toBeCloseTo(100, 9);
  expect(forward(900) - forward(100)).toBeCloseTo(10 / (190 / 200), 9);
  for (const value of [-5, 50, 500, 950.5, 1000]) expect(inverse(forward(value))).toBeCloseTo(value, 6);
  expect(axisBreakTransform([])).toBeUndefined();
});
