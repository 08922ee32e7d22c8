import { expect, test } from "vitest";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { chartOf } from "../../testing/chartOf";
import { axisLabelFontSize } from "../layout/axisParts";
import { fitChartLayout } from "../layout/fitLayout";
import { numericXAxis } from "./valueAxis";

test("numbers on both sides of an axis break don't run into each other", () => {
  const shown = { visible: true };
  const { table, spec } = chartOf("scatter", [[14, 22, 31, 40, 47]], {
    axes: { x: { line: shown, ticks: { visible: true, step: 1 }, labels: shown } },
    annotations: [{ type: "axisBreak", axis: "x", from: 10, to: 13 }],
  });
  table.categories = [];
  table.series[0].x = [2, 5, 9, 14, 22];
  const { model, scales } = fitChartLayout(table, spec, { width: 880, height: 400 });
  const { ticks, axis } = numericXAxis(model, scales)!;
  const fontSize = axisLabelFontSize(axis);
  const boxes = ticks.map(({ at, lines: [text] }) => [at, estimateTextWidth(text, fontSize) / 2]);
  expect(ticks.map(({ key }) => key)).toContain("14");
  boxes.slice(1).forEach(([at, half], i) => {
    expect(at - half).toBeGreaterThan(boxes[i][0] + boxes[i][1]);
  });
});

test("a number format without decimals leaves every number of an x axis different", () => {
  const labels = { visible: true, format: {} };
  const { table, spec } = chartOf("scatter", [[1, 2, 3]], { axes: { x: { labels } } });
  table.categories = [];
  table.series[0].x = [0.5, 1, 2];
  const { model, scales } = fitChartLayout(table, spec, { width: 480, height: 300 });
  const texts = numericXAxis(model, scales)!.ticks.map(({ lines: [text] }) => text);
  expect(texts).toEqual([...new Set(texts)]);
});
