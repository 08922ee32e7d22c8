import { expect, test } from "vitest";
import { buildChartModel } from "../factory/buildChartModel";
import { chartOfType } from "../factory/chartOfType";
import type { Annotation, Label } from "../model/chartModel";
import { annotationText } from "./annotationValues";
import { withComputedGrowth } from "./growthTexts";

const ENDS = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };

function stack(annotation: Annotation) {
  const series = ["Retail", "Online"].map((name) => ({ id: name[0], name }));
  const table = {
    categories: ["2022", "2023", "2024"],
    series,
    values: [
      [70, 70, 70],
      [100, 110, 121],
    ],
  };
  const model = buildChartModel({ chartType: "stackedBar", table });
  return { ...model, spec: { ...model.spec, annotations: [annotation] } };
}

test.each<[Annotation["type"], Label, object, string, string]>([
  ["cagr", { text: "Online +10% CAGR" }, {}, "Online +10% CAGR", "Online +20% CAGR"],
  ["delta", { text: "Online +21%" }, { mode: "pct" }, "Online +21%", "Online +44%"],
  ["delta", { text: "Online +21" }, { mode: "abs" }, "Online +21", "Online +44"],
  ["cagr", { text: "Online on plan" }, {}, "Online on plan", "Online on plan"],
  ["cagr", { text: "Online +15% CAGR" }, {}, "Online +15% CAGR", "Online +15% CAGR"],
])(
  "a %s labelled %j tells the growth of new figures where it told that of the old",
  (type, label, more, old, now) => {
    const model = withComputedGrowth(stack({ type, ...ENDS, ...more, label } as Annotation));
    const text = () => model.spec.annotations?.map((annotation) => annotationText(model, annotation));
    expect(text()).toEqual([old]);
    model.table.values[1][2] = 144;
    expect(text()).toEqual([now]);
  },
);

test("an arrow that names its line tells how that grows in a stack, too, and others tell it of the totals", () => {
  const [from, to] = [0, 2].map((categoryIndex) => ({ categoryIndex, seriesId: "O" }));
  const texts = [[{ kind: "text", text: "Online " } as const], []].map((name) => {
    const { table, spec } = stack({
      type: "cagr",
      from,
      to,
      label: { template: [...name, { kind: "cagr" }] },
    });
    const chart = chartOfType({ table, spec: { ...spec, type: "line" } }, "stackedBar");
    expect(chartOfType(chart, "line").spec.annotations).toEqual(spec.annotations);
    return chart.spec.annotations?.map((annotation) => annotationText(chart, annotation));
  });
  expect(texts).toEqual([["Online +10%"], ["+6%"]]);
});
