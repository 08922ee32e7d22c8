/*
 * Draws custom charts from Vega-Lite specifications written out by hand. `charts` pairs each
 * specification with its categories, series names and values, `custom` turns them into a chart
 * model, and `show` gives every model a figure. The specifications find their data under the name
 * `table` and read the fields `category`, `series` and `value`.
 */
import { buildChartModel } from "../../src/kernel/factory/buildChartModel";
import { customChartStarter } from "../../src/kernel/factory/chartDefaults";
import type { Cell, ChartModel } from "../../src/kernel/model/chartModel";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { display: grid; grid-template-columns: repeat(2, 640px); gap: 20px; padding: 28px 32px; }
figure { margin: 0; padding: 20px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
`;

const quarters = ["Q1", "Q2", "Q3", "Q4"];
const regions = ["North", "South", "East", "West", "Export"];
/**
 * In Vega-Lite, a null title removes the heading of the axis or legend, and a null sort keeps the
 * order of the data; by default East would come before North. `more` is spread last and can
 * override each of these.
 */
const nominal = (field: string, more: object = {}) => ({
  field,
  type: "nominal",
  title: null,
  sort: null,
  ...more,
});
const quantitative = (field: string, more: object = {}) => ({
  field,
  type: "quantitative",
  title: null,
  ...more,
});

/** Custom charts of kinds that no chart type covers. */
export function show(host: HTMLElement) {
  injectStyle("gallery-custom-charts", CSS);
  for (const chart of charts()) {
    chartFigure(host.appendChild(document.createElement("figure")), { width: 600, height: 340 })(chart);
  }
}

function charts(): ChartModel[] {
  // One row per region and one cell per quarter, from 40 to 99 and the same on every load. Row 2,
  // cell 3 gives (74 + 69) % 60 = 23, hence 63.
  const load: Cell[][] = regions.map((_, r) => quarters.map((_, q) => 40 + ((r * 37 + q * 23) % 60)));
  // The keys become the series names and the arrays their rows, matched by position. Each array
  // follows the order of `regions`.
  const beforeAfter = {
    Before: [62, 48, 71, 39, 55],
    After: [81, 66, 74, 58, 49],
  };
  // Every table needs a row per series name and a cell per category, so charts with fewer of
  // either cut `load` to match: the small multiples take three rows, the long names three cells of
  // each row. In the margin chart the condition colours -2 and -1 with `pv:neg` and the other
  // three bars with `pv:pos`. The last specification sets a fixed width, a literal colour and a
  // transform, and stands for a faulty one.
  return [
    custom(
      "Plants in the east run hot in every quarter",
      "Utilisation, %",
      quarters,
      regions,
      load,
      customChartStarter().spec,
    ),
    custom(
      "Four of five regions answer faster",
      "Share of requests solved within a day, %",
      regions,
      Object.keys(beforeAfter),
      Object.values(beforeAfter),
      {
        layer: [
          {
            mark: { type: "line", color: "pv:muted", strokeWidth: 3 },
            encoding: { detail: nominal("category") },
          },
          {
            mark: { type: "point", filled: true, size: 140, opacity: 1 },
            encoding: { color: nominal("series", { scale: { scheme: "plovinta" } }) },
          },
        ],
        encoding: { y: nominal("category"), x: quantitative("value") },
      },
    ),
    custom(
      "Export has overtaken the south",
      "Revenue, € million",
      ["2022", "2025"],
      regions,
      [
        [90, 96],
        [64, 58],
        [52, 71],
        [44, 47],
        [28, 63],
      ],
      {
        mark: { type: "line", point: true },
        encoding: {
          x: nominal("category", { axis: { labelAngle: 0 } }),
          y: quantitative("value", { scale: { zero: false } }),
          color: nominal("series"),
        },
      },
    ),
    custom("All regions grow, export most", "Revenue by quarter, € million", quarters, regions, load, {
      facet: { ...nominal("series"), columns: 3 },
      columns: 3,
      spec: {
        mark: "area",
        encoding: { x: nominal("category", { axis: { labelAngle: 0 } }), y: quantitative("value") },
      },
    }),
    custom(
      "Small multiples beside each other",
      "Revenue by quarter, € million",
      quarters,
      regions.slice(0, 3),
      load.slice(0, 3),
      {
        mark: "bar",
        encoding: {
          column: nominal("series"),
          x: nominal("category", { axis: { labelAngle: 0 } }),
          y: quantitative("value"),
        },
      },
    ),
    custom(
      "Margins differ by region",
      "Margin against plan, points",
      regions,
      ["Margin"],
      [[3, -2, 5, -1, 2]],
      {
        mark: { type: "bar", cornerRadiusEnd: 3 },
        encoding: {
          x: nominal("category", { axis: { labelAngle: 0 } }),
          y: quantitative("value"),
          color: { condition: { test: { field: "value", lt: 0 }, value: "pv:neg" }, value: "pv:pos" },
        },
      },
    ),
    custom(
      "Long names and a legend",
      "",
      ["A fairly long category name", "Another one", "And the third of them"],
      regions,
      load.map((row) => row.slice(0, 3)),
      {
        mark: "bar",
        encoding: { y: nominal("category"), x: quantitative("value"), color: nominal("series") },
      },
    ),
    custom("What a faulty specification shows", "", quarters, ["A"], [[1, 2, 3, 4]], {
      width: 300,
      mark: { type: "bar", color: "#ff0000" },
      transform: [{ calculate: "datum.value * 2", as: "double" }],
    }),
  ];
}

function custom(
  title: string,
  subtitle: string,
  categories: string[],
  names: string[],
  values: Cell[][],
  spec: Record<string, unknown>,
): ChartModel {
  // The data reference comes before the spread, so a specification with its own `data` would
  // replace it.
  const model = buildChartModel({
    chartType: "custom",
    table: { categories, series: names.map((name) => ({ name })), values },
    custom: { grammar: "vega-lite", spec: { data: { name: "table" }, ...spec } },
  });
  model.spec.title = { text: title };
  // An empty subtitle leaves the model's spec as it was built.
  if (subtitle) model.spec.subtitle = { text: subtitle };
  return model;
}
