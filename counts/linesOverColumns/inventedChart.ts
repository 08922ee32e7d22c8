// Columns with one or two lines over them, made by hand as the editor makes them, or by an agent.
import type { Random } from "../../gallery/sweep/random";
import type { ChartElement } from "../../src/deck/model/schemas";
import { elementsOfKind } from "../../src/deck/model/slideReads";
import { withAnnotationDefaults } from "../../src/kernel/factory/annotationDefaults";
import { buildChartModel } from "../../src/kernel/factory/buildChartModel";
import type { Annotation, ChartSpec } from "../../src/kernel/model/chartModel";
import { setSeriesShape } from "../../src/kernel/model/seriesSettings";
import { patchSeriesSpec } from "../../src/kernel/model/specOverrides";
import { studioToolsOn } from "../../src/testing/studioTools";

const PERIODS = [
  ["2021", "2022", "2023", "2024", "2025"],
  ["2022", "2023", "2024", "2025"],
  ["Q1 24", "Q2 24", "Q3 24", "Q4 24", "Q1 25", "Q2 25"],
  ["Q1 23", "Q2 23", "Q3 23", "Q4 23", "Q1 24", "Q2 24", "Q3 24", "Q4 24"],
  ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"],
  ["Nordics", "DACH", "Benelux", "Iberia"],
];
const NAMES = [
  ["Products", "Services", "Licences", "Other"],
  ["Software", "Services", "Hardware", "Training"],
  ["Retail", "Online", "Partners", "Export"],
];
const SIZES = [
  { w: 880, h: 400 },
  { w: 880, h: 400 },
  { w: 540, h: 310 },
  { w: 430, h: 360 },
];

/** What a line shows over columns that end at these values and grow by this rate. */
type LineKind = (
  random: Random,
  ends: readonly number[],
  growth: number,
) => { name: string; values: number[] };

const average = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
const times = (name: string, ends: readonly number[], factor: (i: number) => number) => ({
  name,
  values: ends.map((end, i) => end * factor(i)),
});

/** Amounts of the columns' own kind. */
const AMOUNTS: Record<string, LineKind> = {
  plan: (random, ends) =>
    times(random.pick(["Plan", "Budget", "Forecast"]), ends, () => random.between(0.93, 1.1)),
  "plan that is missed": (random, ends) => times("Plan", ends, () => random.between(1.02, 1.12)),
  "prior year": (random, ends, growth) =>
    times("Prior year", ends, () => random.between(0.96, 1.02) / (1 + growth)),
  target: (_, ends) => ({ name: "Target", values: ends.map(() => Math.round(average(ends) * 1.05)) }),
  capacity: (random, ends) => ({
    name: "Capacity",
    values: ends.map(() => Math.round(Math.max(...ends) * random.between(1.1, 1.3))),
  }),
  "part of it": (random, ends) => times("Recurring", ends, () => random.between(0.5, 0.7)),
};

/** Something else, on an axis of its own. Margins are in percent. */
const RATIOS: Record<string, LineKind> = {
  margin: (random, ends) => ({ name: "EBITDA margin", values: ends.map(() => random.between(15, 22)) }),
  employees: (random, ends) => ({
    name: "Employees",
    values: ends.map((_, i) => Math.round(420 * 1.04 ** i * random.between(0.97, 1.03))),
  }),
  price: (random, ends) => ({
    name: "Price",
    values: ends.map((_, i) => Math.round(60 * 1.02 ** i * random.between(0.95, 1.05))),
  }),
};

export interface InventedChart {
  element: ChartElement;
  /** How it was made, in words. */
  traits: string[];
}

export async function inventedChart(random: Random): Promise<InventedChart> {
  const categories = random.pick(PERIODS);
  const isStacked = random.chance(0.88);
  const chartType = isStacked ? "stackedBar" : "clusteredBar";
  const base = random.pick([12, 30, 45, 140, 480, 2400]);
  const decimals = base < 100 && random.chance(0.5) ? 1 : 0;
  const growth = random.pick([0.09, 0.05, 0.02, -0.04]);
  const names = random.pick(NAMES).slice(0, random.pick(isStacked ? [2, 2, 3, 4] : [1, 2]));
  const bars = names.map((_, row) =>
    categories.map((_, i) =>
      Number(((base / (1 + row * 0.5)) * (1 + growth) ** i * random.between(0.93, 1.07)).toFixed(decimals)),
    ),
  );
  const column = (i: number) => bars.map((row) => row[i]);
  const ends = categories.map((_, i) =>
    isStacked ? column(i).reduce((sum, value) => sum + value, 0) : Math.max(...column(i)),
  );

  const isRatio = random.chance(0.4);
  const kind = random.pick(Object.keys(isRatio ? RATIOS : AMOUNTS));
  const isMargin = kind === "margin";
  const lines = [(isRatio ? RATIOS : AMOUNTS)[kind](random, ends, growth)];
  const isDouble = random.chance(0.12);
  if (isDouble && isRatio)
    lines.push({ ...RATIOS[isMargin ? kind : "employees"](random, ends, growth), name: "Peers" });
  if (isDouble && !isRatio) lines.push(AMOUNTS["prior year"](random, ends, growth));
  if (isDouble && kind === "prior year") lines[0].name = "Budget";
  const digits = isMargin ? 1 : decimals;
  const lineValues = lines.map(({ values }) => values.map((value) => Number(value.toFixed(digits))));

  const frame = { x: 40, y: 80, ...random.pick(SIZES) };
  const arrow = random.chance(0.55)
    ? "none"
    : random.pick(["difference", "growth per year", "difference of neighbours", "difference on the line"]);
  const isByAgent = random.chance(0.3);
  const hasOwnAxis = isRatio || random.chance(0.25);
  const hasValues = isByAgent || random.chance(0.7);
  const series = [...names, ...lines.map(({ name }) => name)].map((name, i) => ({ id: `S${i + 1}`, name }));
  const traits = [
    `made ${isByAgent ? "by an agent" : "by hand"}`,
    `line: ${isStacked ? "" : "clustered, "}${isDouble ? "two lines, " : ""}${hasOwnAxis ? "own axis" : "columns' axis"}${isRatio || isDouble || !isStacked ? "" : `, ${kind}`}`,
    `values ${hasValues ? "shown" : "not shown"}`,
    `arrow: ${arrow}`,
    `size: ${frame.w} × ${frame.h}, ${categories.length > 6 ? "many" : "few"} columns`,
  ];

  const addArrow = (spec: ChartSpec, lineId: string) => {
    if (arrow === "none") return;
    const last = categories.length - 1;
    const seriesId =
      arrow === "difference on the line" ? lineId : isStacked || names.length === 1 ? undefined : "S1";
    const from = {
      categoryIndex: arrow === "difference of neighbours" ? last - 1 : 0,
      ...(seriesId && { seriesId }),
    };
    const annotation: Annotation = {
      type: arrow === "growth per year" ? "cagr" : "delta",
      from,
      to: { ...from, categoryIndex: last },
    };
    spec.annotations = [withAnnotationDefaults(annotation, spec)];
  };
  if (isByAgent) {
    const tools = studioToolsOn();
    await tools.call("add_chart", {
      chart_type: chartType,
      table: { categories, series: series.map(({ name }) => ({ name })), values: [...bars, ...lineValues] },
      frame,
      line_series: lines.map(({ name }) => name),
      ...(!hasOwnAxis && { secondary_axis: false }),
    });
    const element = structuredClone(elementsOfKind(tools.elements(), "chart")[0]);
    addArrow(element.spec, element.table.series.find(({ name }) => name === lines[0].name)?.id ?? "");
    return { element, traits };
  }
  const cells = isMargin ? lineValues.map((row) => row.map((value) => value / 100)) : lineValues;
  const values = [...bars, ...cells];
  const { table, spec } = buildChartModel({
    chartType,
    table: { categories: [...categories], series, values },
  });
  for (const { id } of series.slice(names.length)) {
    setSeriesShape(spec, id, "line");
    if (!hasOwnAxis) patchSeriesSpec(spec, id, { axis: undefined });
    if (isMargin)
      patchSeriesSpec(spec, id, { values: { format: { magnitude: -2, suffix: "%", decimals: 1 } } });
  }
  if (hasValues) spec.labels = { ...spec.labels, points: { ...spec.labels?.points, visible: true } };
  addArrow(spec, series[names.length].id);
  return { element: { id: "chart", kind: "chart", ...frame, table, spec }, traits };
}
