import { type ChartSpec, type ChartType, pointKey, type Table } from "../kernel/model/chartModel";
import { patchPointSpec, patchSeriesSpec } from "../kernel/model/specOverrides";
import type { DataChartInput, LegendInput } from "./chartInputTypes";
import { categoryNames } from "./chartStyleRules";
import { fail } from "./inputChecks";
import { placeLegend } from "./legendRules";

/** Changes the spec in place, after the style: what the sender decided wins. Throws for an unknown name. */
export function applyDisplayOverrides(spec: ChartSpec, table: Table, input: DataChartInput): string[] {
  const notes = input.legend ? moveLegend(spec, table, input.legend) : [];
  if (input.value_labels !== undefined) showValueLabels(spec, input.value_labels);
  for (const [name, color] of Object.entries(input.colors ?? {}))
    colorByName(spec, table, input, name, color);
  return notes;
}

const LEGEND_PLACES = { right: "rt", top: "tc", bottom: "bc", left: "lt" } as const;
const TYPES_WITHOUT_LEGEND: readonly ChartType[] = ["waterfall", "harveyBall", "bubble"];

function moveLegend(spec: ChartSpec, table: Table, legend: LegendInput): string[] {
  if (legend !== "none" && TYPES_WITHOUT_LEGEND.includes(spec.type)) {
    return [`legend: ${spec.type} charts have no legend; left unchanged.`];
  }
  const { groups: _, ...settings } = spec.legend ?? {};
  if (spec.legend) spec.legend = settings;
  placeLegend(spec, table, legend === "none" ? undefined : LEGEND_PLACES[legend]);
  if (spec.legend?.label?.visible === false) {
    spec.legend = { ...spec.legend, label: { ...spec.legend.label, visible: true } };
  }
  return [];
}

function showValueLabels(spec: ChartSpec, visible: boolean): void {
  const labels = { ...spec.labels };
  const isBubble = spec.type === "bubble";
  if (visible) {
    const isPoints = spec.type === "line" || spec.type === "scatter";
    const family = isBubble ? "categories" : isPoints ? "points" : "segments";
    labels[family] = { ...labels[family], visible };
  } else {
    for (const family of ["totals", "segments", "points"] as const) {
      if (labels[family]) labels[family] = { ...labels[family], visible };
    }
    if (isBubble && labels.categories) labels.categories = { ...labels.categories, visible };
  }
  spec.labels = labels;
}

function colorByName(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  name: string,
  color: string,
): void {
  // The slices of a donut are its categories here; the series around them has no colour of its own.
  const series = spec.type === "donut" ? [] : table.series;
  const named = series.filter((each) => each.name === name);
  for (const { id } of named) patchSeriesSpec(spec, id, { color });
  if (named.length > 0) return;
  const categories = table.series.length === 1 ? categoryNames(table, input) : [];
  const index = categories.indexOf(name);
  if (index < 0) {
    const known = [...series.map((each) => each.name), ...categories];
    fail(`colors: unknown name "${name}"; use one of: ${known.join(", ")}`);
  }
  patchPointSpec(spec, pointKey(table.series[0].id, index), { fill: color });
}
