/*
 * Builds large chart models from formulas, without random numbers, so that equal arguments give
 * equal charts. Stacked bars come in two sizes from labelledBars, and manyPoints makes a dense
 * scatter chart. A factor scales the values while the structure stays the same.
 */
import type { ChartModel, ChartSpec, Table } from "../../src/kernel/model/chartModel";

/**
 * This object and AXES are shared by the returned models, so a change to one in place would show
 * in the others.
 */
const shown = { visible: true };
const AXES: ChartSpec["axes"] = { x: { line: shown, labels: shown }, y: { labels: shown, grid: shown } };

/** 10 series over 20 years. */
export const growingBars = (factor: number) => labelledBars(factor, 10, 20);

/** 4 series over 6 years. */
export const ordinaryBars = () => labelledBars(1, 4, 6);

/** With all labels, a legend, a change and a growth rate. */
function labelledBars(factor: number, seriesCount: number, years: number): ChartModel {
  const series = Array.from({ length: seriesCount }, (_, i) => ({
    id: `S${i + 1}`,
    name: `Business unit ${i + 1}`,
  }));
  // Values rise by 7 per series and 5 per year: with factor 1, the third series has 40 + 14 + 15 =
  // 69 in its fourth year.
  const table: Table = {
    categories: Array.from({ length: years }, (_, i) => String(2006 + i)),
    series,
    values: series.map((_, row) =>
      Array.from({ length: years }, (_, column) => Math.round((40 + row * 7 + column * 5) * factor)),
    ),
  };
  // The delta runs from years / 2 to two years later: 10 to 12 of 20 years, 3 to 5 of six. The
  // number of years must therefore be even and at least 6.
  return {
    table,
    spec: {
      version: "2.0.0",
      type: "stackedBar",
      data: { kind: "embedded" },
      title: { text: "All business units grow" },
      axes: AXES,
      labels: { segments: shown, totals: shown },
      legend: { groups: [{ id: "legend", position: "rt" }] },
      series: Object.fromEntries(series.map(({ id }) => [id, { label: { place: "legend" } }])),
      annotations: [
        { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: years - 1 } },
        {
          type: "delta",
          from: { categoryIndex: years / 2 },
          to: { categoryIndex: years / 2 + 2 },
          mode: "pct",
        },
      ],
    },
  };
}

/** 2,000 named points, which must find places for their labels. */
export function manyPoints(factor: number): ChartModel {
  const each = <Value>(value: (i: number) => Value) => Array.from({ length: 2000 }, (_, i) => value(i));
  // Scatters the points between 0 and 99.6. Point 1 lies at x = 38.9 and y = 61.7, point 2 at 77.8
  // and 23.7, before the factor stretches y.
  const spread = (i: number, step: number) => ((i * step) % 997) / 10;
  return {
    table: {
      categories: [],
      series: [
        { id: "S1", name: "Stores", x: each((i) => spread(i, 389)), pointLabels: each((i) => `P${i + 1}`) },
      ],
      values: [each((i) => spread(i, 617) * factor)],
    },
    spec: {
      version: "2.0.0",
      type: "scatter",
      data: { kind: "embedded" },
      axes: AXES,
      labels: { points: shown },
    },
  };
}
