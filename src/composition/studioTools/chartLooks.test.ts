import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import { pointLooksOf, seriesLooksOf } from "./chartLooks";

test("looks are told by names and in colours, as a placeholder stores them", () => {
  const model = chartOf(
    "stackedBar",
    [
      [1, 2],
      [3, 4],
    ],
    {
      series: { S1: { color: { accent: 2 }, outline: { width: 2 } } },
      points: {
        "S2:1": { pattern: "dots" },
        "S1:0": { fill: "#123456" },
        "S9:0": { fill: "#000000" },
        "S1:1": {},
      },
    },
  );
  expect(seriesLooksOf(model, ["#111111", "#222222"])).toStrictEqual([
    { name: "Series 1", fill: "#222222", outline: { width: 2 } },
    { name: "Series 2" },
  ]);
  expect(pointLooksOf(model)?.items).toStrictEqual([
    { name: "Series 1", fill: "#123456", category: 0 },
    { name: "Series 2", pattern: "dots", category: 1 },
  ]);
  expect(pointLooksOf(chartOf("line", [[1]]))).toBeUndefined();
});
