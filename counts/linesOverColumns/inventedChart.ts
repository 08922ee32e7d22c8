// Columns with one or two lines over them, made by hand as the editor makes them, or by an agent.
import type { Random } from "../../gallery/sweep/random";
import { sumOf } from "../../src/base/lists";
import type { DataChartInput } from "../../src/chartInput/chartInputTypes";
import type { ChartElement } from "../../src/deck/model/schemas";
import { elementsOfKind } from "../../src/deck/model/slideReads";
import { withAnnotationDefaults } from "../../src/kernel/factory/annotationDefaults";
import { buildChartModel } from "../../src/kernel/factory/buildChartModel";
import type { Annotation, ChartModel } from "../../src/kernel/model/chartModel";
import { patchSeriesSpec } from "../../src/kernel/model/specOverrides";
import { studioToolsOn } from "../../src/testing/studioTools";

const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const PRODUCTS = ["Products", "Services", "Licences", "Other"];
const SIZES = [
  { w: 880, h: 400 },
  { w: 880, h: 400 },
  { w: 540, h: 310 },
  { w: 430, h: 360 },
];

/** Returns the values of a line over columns that end at others. */
type Line = (random: Random, ends: readonly number[]) => number[];

/** Lines of the columns' own kind. */
const AMOUNTS: Record<string, Line> = {
  plan: (random, ends) => ends.map((end) => end * random.between(0.93, 1.1)),
  "plan that is missed": (random, ends) => ends.map((end) => end * random.between(1.02, 1.12)),
  "prior year": (random, ends) => ends.map((end) => end * random.between(0.92, 1)),
  target: (_, ends) => ends.map(() => (1.05 * sumOf(ends)) / ends.length),
  capacity: (random, ends) => ends.map(() => Math.max(...ends) * random.between(1.1, 1.3)),
  "part of it": (random, ends) => ends.map((end) => end * random.between(0.5, 0.7)),
};

/** Lines of something else, on an axis of their own. */
const RATIOS: Record<string, Line> = {
  margin: (random, ends) => ends.map(() => random.between(15, 22)),
};

/** From the first column to the last, unless told otherwise. */
const ARROWS: Record<string, { type: "delta" | "cagr"; isOfNeighbours?: boolean; isOnLine?: boolean }> = {
  difference: { type: "delta" },
  "growth per year": { type: "cagr" },
  "difference of neighbours": { type: "delta", isOfNeighbours: true },
  "difference on the line": { type: "delta", isOnLine: true },
};

export interface InventedChart {
  element: ChartElement;
  /** How it was made, in words. */
  traits: string[];
}

export async function inventedChart(random: Random): Promise<InventedChart> {
  const categories = MONTHS.slice(0, random.pick([4, 4, 5, 6, 8, 12]));
  const isStacked = random.chance(0.88);
  const names = PRODUCTS.slice(0, random.pick(isStacked ? [2, 2, 3, 4] : [1, 2]));
  const size = random.size(12, 2400);
  const growth = random.pick([1.09, 1.05, 1.02, 0.96]);
  const columns = names.map((_, row) =>
    categories.map((_, i) => (size / (1 + row / 2)) * growth ** i * random.between(0.93, 1.07)),
  );
  const ends = categories.map((_, i) => {
    const column = columns.map((row) => row[i]);
    return isStacked ? sumOf(column) : Math.max(...column);
  });

  const isRatio = random.chance(0.4);
  const kinds = isRatio ? RATIOS : AMOUNTS;
  const kind = random.pick(Object.keys(kinds));
  const lines = { [kind]: kinds[kind](random, ends) };
  const isDouble = random.chance(0.12);
  if (isDouble) lines.peers = (isRatio ? kinds[kind] : AMOUNTS["prior year"])(random, ends);

  const decimals = size < 50 ? 1 : 0;
  const values = [...columns, ...Object.values(lines)].map((row) =>
    row.map((value) => Number(value.toFixed(decimals))),
  );
  const frame = { x: 40, y: 80, ...random.pick(SIZES) };
  const hasOwnAxis = isRatio || random.chance(0.25);
  const input: DataChartInput = {
    chart_type: isStacked ? "stackedBar" : "clusteredBar",
    table: { categories, series: [...names, ...Object.keys(lines)].map((name) => ({ name })), values },
    line_series: Object.keys(lines),
    secondary_axis: hasOwnAxis,
  };
  const isByAgent = random.chance(0.3);
  // Agents always show the values of lines.
  const hasValues = isByAgent || random.chance(0.7);
  const model = isByAgent ? await madeByAgent(input, frame) : madeByHand(input, hasValues);
  const element: ChartElement = { id: "chart", kind: "chart", ...frame, ...model };
  const arrow = random.chance(0.55) ? random.pick(Object.keys(ARROWS)) : "none";
  if (arrow !== "none") {
    const { type, isOfNeighbours, isOnLine } = ARROWS[arrow];
    const { series } = element.table;
    const seriesId = isOnLine ? series[names.length].id : isStacked ? undefined : series[0].id;
    const last = categories.length - 1;
    const from = { categoryIndex: isOfNeighbours ? last - 1 : 0, seriesId };
    const annotation: Annotation = { type, from, to: { categoryIndex: last, seriesId } };
    element.spec.annotations = [withAnnotationDefaults(annotation, element.spec)];
  }

  const line = [
    ...(isStacked ? [] : ["clustered"]),
    ...(isDouble ? ["two lines"] : []),
    hasOwnAxis ? "own axis" : "columns' axis",
    ...(isRatio || isDouble || !isStacked ? [] : [kind]),
  ];
  const traits = [
    `made ${isByAgent ? "by an agent" : "by hand"}`,
    `line: ${line.join(", ")}`,
    `values ${hasValues ? "shown" : "not shown"}`,
    `arrow: ${arrow}`,
    `size: ${frame.w} × ${frame.h}, ${categories.length > 6 ? "many" : "few"} columns`,
  ];
  return { element, traits };
}

async function madeByAgent(input: DataChartInput, frame: object): Promise<ChartModel> {
  const tools = studioToolsOn();
  await tools.call("add_chart", { ...input, frame });
  const [{ table, spec }] = elementsOfKind(tools.elements(), "chart");
  return structuredClone({ table, spec });
}

function madeByHand(input: DataChartInput, hasValues: boolean): ChartModel {
  const { table, spec } = buildChartModel({ chartType: input.chart_type, table: input.table });
  for (const { id, name } of table.series)
    if (input.line_series?.includes(name))
      patchSeriesSpec(spec, id, { shape: "line", axis: input.secondary_axis ? "y2" : undefined });
  spec.labels = { ...spec.labels, points: { ...spec.labels?.points, visible: hasValues } };
  return { table, spec };
}
