/*
 * Runs whole charts through the layout and checks the tick texts and positions that come out, with
 * nothing drawn. In each test chartOf gives a table and a spec, fitChartLayout turns them into a
 * model and scales, and an axis function makes ticks of those. Changes to the table have to come
 * before the layout, which reads it.
 */
import { expect, test } from "vitest";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { chartOf } from "../../testing/chartOf";
import { axisLabelFontSize } from "../layout/axisParts";
import { fitChartLayout } from "../layout/fitLayout";
import { numericXAxis, valueAxes } from "./valueAxis";

test.each(["bottom", "right"] as const)(
  "a line over bars has an axis of its own in a chart to the %s",
  (orientation) => {
    const { table, spec } = chartOf(
      "clusteredBar",
      [
        [1_250_000, 1_800_000],
        [0.12, 0.13],
      ],
      {
        orientation,
        axes: { y: { line: { visible: true }, labels: { visible: true } } },
        series: { S2: { shape: "line", axis: "y2" } },
      },
    );
    const { model, scales } = fitChartLayout(table, spec, { width: 600, height: 300 });
    // The axes come back with y before y2, so the first text belongs to the bars and the second to
    // the line.
    const lastTicks = valueAxes(model, scales).map(({ ticks }) => ticks.at(-1)?.lines.join());
    expect(lastTicks).toEqual(["1.8M", "0.14"]);
  },
);

test("numbers on both sides of an axis break don't run into each other", () => {
  const shown = { visible: true };
  const { table, spec } = chartOf("scatter", [[14, 22, 31, 40, 47]], {
    axes: { x: { line: shown, ticks: { visible: true, step: 1 }, labels: shown } },
    annotations: [{ type: "axisBreak", axis: "x", from: 10, to: 13 }],
  });
  table.categories = [];
  // The break from 10 to 13 lies between the points 9 and 14, which makes 14 the first point after
  // it.
  table.series[0].x = [2, 5, 9, 14, 22];
  const { model, scales } = fitChartLayout(table, spec, { width: 880, height: 400 });
  const { ticks, axis } = numericXAxis(model, scales)!;
  const fontSize = axisLabelFontSize(axis);
  const boxes = ticks.map(({ at, lines: [text] }) => [at, estimateTextWidth(text, fontSize) / 2]);
  // Without this, the check below could pass just because the label after the break is gone.
  expect(ticks.map(({ key }) => key)).toContain("14");
  // The slice shifts the index by one, so boxes[i] is the label before the one at hand.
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
