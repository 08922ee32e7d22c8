// Annotations on every chart type that takes them, turned to all sides.
import type {
  Annotation,
  Cell,
  ChartModel,
  ChartOrientation,
  ChartSpec,
  ChartType,
} from "../../src/kernel/model/chartModel";
import { chartFigure } from "../chartFigure";

const shown = { visible: true };
const hidden = { visible: false };
const bare = { x: { line: shown, labels: shown }, y: { line: hidden, ticks: hidden, labels: hidden } };
const full = {
  x: { line: shown, ticks: hidden, labels: shown },
  y: { line: shown, ticks: shown, labels: shown },
};

function chart(
  type: ChartType,
  categories: string[],
  rows: Record<string, Cell[]>,
  annotations: Annotation[],
  spec: Partial<ChartSpec> = {},
): ChartModel {
  return {
    table: {
      categories,
      series: Object.keys(rows).map((name, i) => ({ id: `s${i + 1}`, name })),
      values: Object.values(rows),
    },
    spec: { version: "2.0.0", type, data: { kind: "embedded" }, axes: bare, annotations, ...spec },
  };
}

const at = (categoryIndex: number, seriesId?: string) => ({ categoryIndex, seriesId });
const years = ["2021", "2022", "2023", "2024", "2025"];
const revenue = {
  Services: [62, 81, 108, 141, 187],
  Maintenance: [118, 121, 127, 126, 131],
  Licences: [94, 92, 88, 83, 79],
};
const orders = { Plan: [210, 165, 140, 95, 70], Actual: [228, 171, 122, 104, 78] };
const bridge = { EBIT: [182, 24, 31, 12, -19, -9, -6, "e"] };
const steps = ["2024", "Volume", "Price", "Mix", "Wages", "Energy", "One-offs", "2025"];

const examples: [string, ChartModel][] = [
  [
    "growth and deltas",
    chart("stackedBar", years, revenue, [
      { type: "cagr", from: at(0), to: at(4) },
      { type: "delta", from: at(2), to: at(3) },
      { type: "delta", from: at(3), to: at(4) },
    ]),
  ],
  [
    "deltas from one bar, nested",
    chart("stackedBar", years, revenue, [
      { type: "delta", from: at(0), to: at(2) },
      { type: "delta", from: at(0), to: at(4), mode: "abs" },
      { type: "delta", from: at(1), to: at(3) },
    ]),
  ],
  [
    "growth in two steps",
    chart("stackedBar", years, revenue, [
      { type: "cagr", from: at(0), to: at(2) },
      { type: "cagr", from: at(2), to: at(4) },
      { type: "cagr", from: at(0), to: at(4) },
    ]),
  ],
  [
    "level and mean",
    chart("stackedBar", years, revenue, [
      { type: "level", from: at(0), to: at(4) },
      { type: "refLine", y: 0, source: "mean" },
      { type: "refLine", y: 200, labelLane: 0 },
    ]),
  ],
  [
    "clusters",
    chart("clusteredBar", ["Germany", "France", "Britain", "Nordics", "Iberia"], orders, [
      { type: "delta", from: at(0, "s1"), to: at(0, "s2") },
      { type: "delta", from: at(0, "s2"), to: at(3, "s2") },
      { type: "level", from: at(2, "s1"), to: at(2, "s2"), lane: 2.5 },
      { type: "connector", from: at(3, "s2"), to: at(4, "s1") },
    ]),
  ],
  [
    "clusters with a break",
    chart(
      "clusteredBar",
      ["Germany", "France", "Britain", "Nordics", "Iberia"],
      { Plan: [1210, 165, 140, 95, 70], Actual: [1328, 171, 122, 104, 78] },
      [
        { type: "axisBreak", from: 240, to: 1100 },
        { type: "delta", from: at(0, "s1"), to: at(0, "s2") },
      ],
      { axes: full },
    ),
  ],
  [
    "stack with a wavy break",
    chart(
      "stackedBar",
      years,
      { A: [1062, 81, 108, 141, 187], B: [118, 121, 127, 126, 131] },
      [
        { type: "axisBreak", from: 340, to: 950, style: "wave" },
        { type: "cagr", from: at(1), to: at(4) },
      ],
      { axes: full },
    ),
  ],
  [
    "waterfall",
    chart("waterfall", steps, bridge, [
      { type: "delta", from: at(0), to: at(7) },
      { type: "level", from: at(0), to: at(7) },
      { type: "axisBreak", from: 20, to: 160 },
    ]),
  ],
  [
    "waterfall connector",
    chart("waterfall", steps, bridge, [
      { type: "connector", from: { ...at(3), at: "end" }, to: { ...at(7), at: "end" } },
      { type: "delta", from: at(0), to: at(3) },
      { type: "delta", from: at(3), to: at(7) },
    ]),
  ],
  [
    "lines",
    chart(
      "line",
      years,
      revenue,
      [
        { type: "cagr", from: at(0, "s1"), to: at(4, "s1") },
        { type: "delta", from: at(0, "s3"), to: at(4, "s3") },
        { type: "refLine", y: 100 },
        { type: "axisBreak", from: 10, to: 50 },
      ],
      { axes: full },
    ),
  ],
  [
    "losses",
    chart("clusteredBar", years, { Profit: [-40, -25, 10, 35, 60] }, [
      { type: "delta", from: at(0), to: at(4), mode: "abs" },
      { type: "delta", from: at(0), to: at(1), mode: "abs" },
      { type: "level", from: at(0), to: at(4), mode: "abs" },
    ]),
  ],
  [
    "shares",
    chart(
      "stackedBar100",
      ["2019", "2021", "2023", "2025"],
      { Online: [18, 37, 46, 55], Partners: [27, 24, 22, 20], Branches: [55, 39, 32, 25] },
      [
        { type: "level", from: at(0, "s3"), to: at(3, "s3") },
        {
          type: "connector",
          from: { ...at(0, "s3"), corner: "topRight" },
          to: { ...at(1, "s3"), corner: "topLeft" },
        },
        { type: "refLine", y: 50 },
      ],
    ),
  ],
];

const ORIENTATIONS: ChartOrientation[] = ["bottom", "right", "top", "left"];

export function show(host: HTMLElement) {
  host.style.cssText =
    "display:grid;grid-template-columns:repeat(4,1fr);gap:36px 90px;padding:32px 60px;background:#fff;font:12px sans-serif";
  const query = new URLSearchParams(location.search);
  const from = Number(query.get("from") ?? 0);
  const chosen = examples.slice(from, from + Number(query.get("count") ?? examples.length));
  for (const [name, { table, spec }] of chosen) {
    for (const orientation of ORIENTATIONS) {
      const figure = host.appendChild(document.createElement("figure"));
      figure.style.margin = "0";
      figure.append(`${name}, ${orientation}`);
      chartFigure(figure, { width: 420, height: 280 })({ table, spec: { ...spec, orientation } });
    }
  }
}
