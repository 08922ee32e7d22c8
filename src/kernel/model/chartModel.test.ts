import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import {
  type ChartOrientation,
  type ChartType,
  chartOrientation,
  isNumericCell,
  isTotalMarker,
  isZeroCell,
  labelItemPointKey,
  pointKey,
  pointKeySeriesId,
  secondaryAxisSpec,
} from "./chartModel";
import { resolveColor, seriesColor } from "./palette";

test("old and unknown orientations are read", () => {
  const read = (stored?: string) => chartOrientation({ orientation: stored as ChartOrientation });
  expect(["top", "horizontal", "diagonal", undefined].map(read)).toEqual([
    "top",
    "right",
    "bottom",
    "bottom",
  ]);
});

test("cells are numbers, total markers or texts", () => {
  const kinds = [12, " 12 ", "-1e3", "0.0", " E ", "e1", "1,200", "", " ", Number.NaN].map((cell) =>
    [isNumericCell(cell) && "number", isZeroCell(cell) && "zero", isTotalMarker(cell) && "total"]
      .filter(Boolean)
      .join(" "),
  );
  expect(kinds).toEqual(["number", "number", "number", "number zero", "total", "", "", "", "", ""]);
});

test("point keys keep series ids with colons whole", () => {
  const key = pointKey("a:b", 2);
  expect([key, pointKeySeriesId(key)]).toEqual(["a:b:2", "a:b"]);
  expect(["segments:S1:0", "points:a:b:2", "totals::0", "sliceNames:S1"].map(labelItemPointKey)).toEqual([
    "S1:0",
    "a:b:2",
    undefined,
    undefined,
  ]);
});

test("colours come from the series, then from the slot of its type", () => {
  const series = { S1: { color: { accent: 4 } }, S2: { color: "red" }, S3: { color: { accent: 1.5 } } };
  const colorsOf = (type: ChartType, palette: string[]) => {
    const { table, spec } = chartOf(type, [[1], [1], [1]], { series });
    return ["S1", "S2", "S3", "gone"].map((id) => seriesColor(spec, table, id, palette));
  };
  expect(colorsOf("stackedBar", [])).toEqual(["#1E3A8A", "red", "#1E3A8A", undefined]);
  expect(colorsOf("gantt", ["a", "b", "c"])).toEqual(["a", "red", "c", undefined]);
  expect(resolveColor({ accent: 12 }, [])).toBe("#60A5FA");
  expect(colorsOf("typeOfALaterVersion" as ChartType, ["a", "b"])[0]).toBe("b");
});

const PALETTE = ["#f3a000", "#0060a0", "#30a060", "#a03060", "#808080"];

test.each<[ChartType, number]>([
  ["donut", 12],
  ["clusteredBar", 8],
  ["stackedBar", 12],
])("in a %s chart %i series have as many colours", (type, count) => {
  const { table, spec } = chartOf(
    type,
    Array.from({ length: count }, () => [1]),
  );
  const shown = table.series.map(({ id }) => seriesColor(spec, table, id, PALETTE));
  expect(new Set(shown).size, shown.join(" ")).toBe(count);
  const plain = shown.filter((color) => PALETTE.includes(color ?? ""));
  expect(plain.length).toBe(Math.min(count, PALETTE.length));
});

test("the second value axis takes looks from the first, but no range and no number format", () => {
  const labels = { visible: true, style: { fontSize: 9 }, format: { decimals: 2 } };
  const axis = secondaryAxisSpec({ y: { min: 5, grid: { visible: true }, labels }, y2: { max: 9 } });
  expect(axis).toEqual({
    max: 9,
    grid: { visible: true },
    labels: { visible: true, style: { fontSize: 9 } },
  });
  expect(secondaryAxisSpec({ x: {} })).toBeUndefined();
});
