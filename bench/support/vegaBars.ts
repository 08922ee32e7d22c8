import { parse, type Spec, View } from "vega";
import { compile, type TopLevelSpec } from "vega-lite";
import type { Viewport } from "../../src/chart/layout/renderModel";
import type { ChartModel } from "../../src/kernel/model/chartModel";

const compiled = new Map<ChartModel, Spec>();

/** Draws a stacked bar chart with value labels, totals and a legend as vega does, its compiling left aside. */
export async function vegaBars(chart: ChartModel, size: Viewport) {
  const spec = compiled.get(chart) ?? compile(stackedBars(chart, size)).spec;
  compiled.set(chart, spec);
  const container = document.createElement("div");
  document.body.replaceChildren(container);
  const view = new View(parse(spec), { renderer: "svg" }).initialize(container);
  await view.runAsync();
  view.finalize();
}

function stackedBars({ table }: ChartModel, { width, height }: Viewport): TopLevelSpec {
  const rows = table.series.flatMap(({ name }, row) =>
    table.categories.map((year, column) => ({ year, name, value: Number(table.values[row][column]) })),
  );
  const x = { field: "year", type: "nominal" } as const;
  const value = { field: "value", type: "quantitative" } as const;
  const color = { field: "name", type: "nominal" } as const;
  return {
    width,
    height,
    data: { values: rows },
    title: "All business units grow",
    layer: [
      { mark: "bar", encoding: { x, y: { ...value, stack: "zero" }, color } },
      {
        mark: "text",
        encoding: { x, y: { ...value, stack: "zero", bandPosition: 0.5 }, detail: color, text: value },
      },
      {
        mark: { type: "text", dy: -8 },
        encoding: { x, y: { ...value, aggregate: "sum" }, text: { ...value, aggregate: "sum" } },
      },
    ],
  };
}
