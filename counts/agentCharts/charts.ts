// Invents charts whose meaning is known: made by hand, by an agent, and by an agent and then changed by hand.
import type { Random } from "../../gallery/sweep/random";
import { applyLabelFormat } from "../../src/chartEditor/properties/labelFormats";
import { toggleChartFeature } from "../../src/chartToolbar/commands/featureToggles";
import { anchoredAnnotation } from "../../src/chartToolbar/commands/placedAnnotations";
import type { ChartElement } from "../../src/deck/model/schemas";
import { elementsOfKind } from "../../src/deck/model/slideReads";
import { chartStarters } from "../../src/kernel/factory/chartStarters";
import { type Anchor, type ChartModel, pointKey } from "../../src/kernel/model/chartModel";
import { openSheet } from "../../src/testing/openSheet";
import { studioToolsOn } from "../../src/testing/studioTools";
import { type Figure, figuresLike, type Unit, written } from "./figures";
import { AMOUNTS, COUNT, FINE, HUGE, MEASURES, notations, PERCENT, SIZES, typed, WHOLE } from "./notations";

export interface Series {
  name: string;
  unit: Unit;
  figures: Figure[];
  /** A line over columns, with an axis of its own. */
  isLine?: boolean;
}

/** What a chart says. The slices of a doughnut are categories, and so are the x values of a scatter chart. */
export interface Meaning {
  type: string;
  categories: string[];
  series: Series[];
  /** Charts that were sorted by size are sorted again with new figures. */
  order: "as sent" | "by size" | "either";
}

export interface MadeChart {
  /** How it was made, in words. */
  kind: string;
  meaning: Meaning;
  element: ChartElement;
  /** In words, how an agent has changed it since. */
  after?: string;
}

/** Those that people give to a series and to one bar. */
export const OWN_COLORS = ["#7c3aed", "#dc2626"];
const FRAME = { x: 40, y: 80, w: 880, h: 420 };
export const BARS = ["stackedBar", "clusteredBar"];
export const WITH_GAPS = [...BARS, "line"];
const TYPES = [...WITH_GAPS, "clusteredBar", "donut", "waterfall", "stackedBar100", "mekko"];
const PERIODS = [
  ["2021", "2022", "2023", "2024", "2025"],
  ["Q1 25", "Q2 25", "Q3 25", "Q4 25", "Q1 26"],
  ["Jan", "Feb", "Mar", "Apr", "May"],
  ["FY21", "FY22", "FY23", "FY24", "FY25"],
  ["H1 2024", "H2 2024", "H1 2025", "H2 2025", "H1 2026"],
  ["31 Mar 2025", "30 Jun 2025", "30 Sep 2025", "31 Dec 2025", "31 Mar 2026"],
  ["2025-01", "2025-02", "2025-03", "2025-04", "2025-05"],
];
const NAMES = [
  ["Nordics", "DACH", "Benelux", "Iberia"],
  ["Logistics", "Energy", "Packaging", "Travel"],
];
const SERIES = [
  ["Hardware", "Software", "Services"],
  ["Retail", "Online", "Partners"],
];
const STEPS = ["EBIT 2024", "Price", "Volume", "Costs", "Currency", "EBIT 2025"];
const X_VALUES = ["20", "30", "45", "60"];

/** Undefined after a name that is no period. */
export function nextPeriod(name: string): string | undefined {
  const periods = PERIODS.find((names) => names.includes(name)) ?? [];
  return periods[periods.indexOf(name) + 1];
}

/** Figures for all categories. A waterfall goes from a start over steps up and down to the total. */
export function inventedFigures(
  random: Random,
  type: string,
  like: readonly Figure[],
  count: number,
): Figure[] {
  const figures = figuresLike(random, like, count);
  if (type !== "waterfall") return figures;
  const steps = figures.slice(2).map((step, i) => (i % 2 === 0 ? step : -step));
  return [Math.ceil(6 * Math.max(...figures)), ...steps, "total"];
}

/** `lineUnit` is that of a line over the columns. */
function invented(
  random: Random,
  type: string,
  unit: Unit,
  like: readonly number[],
  lineUnit?: Unit,
): Meaning {
  const lists = { waterfall: [STEPS], donut: NAMES, scatter: [X_VALUES] }[type] ?? [...PERIODS, ...NAMES];
  const categories = random.pick(lists).slice(0, type === "waterfall" ? undefined : random.pick([3, 4]));
  const canBeSingle = lineUnit || ["clusteredBar", "scatter"].includes(type);
  const isSingle = ["waterfall", "donut"].includes(type) || (canBeSingle && random.chance(0.5));
  const names = isSingle ? ["Sales"] : random.pick(SERIES).slice(0, random.pick([2, 3]));
  const figures = (sizes: readonly number[]) => inventedFigures(random, type, sizes, categories.length);
  const series: Series[] = names.map((name) => ({ name, unit, figures: figures(like) }));
  const lineName = lineUnit === PERCENT ? "Margin, %" : "Employees";
  if (lineUnit) series.push({ name: lineName, unit: lineUnit, figures: figures(WHOLE), isLine: true });
  return { type, categories, series, order: "as sent" };
}

export async function madeChart(random: Random, index: number): Promise<MadeChart> {
  if (index % 2 === 1) return madeByAgent(random, index % 4 === 3);
  const made = madeByHand(random);
  return index % 8 === 4 ? withFootnote(made) : made;
}

/** After a first wish, an agent knows no less of the chart than before it. */
async function withFootnote({ element, ...made }: MadeChart): Promise<MadeChart> {
  const tools = studioToolsOn({ elements: [element] });
  await tools.call("update_chart", { elementId: element.id, footnote: "Source: annual reports" });
  const [footnoted] = elementsOfKind(tools.elements(), "chart");
  return { ...made, kind: "by hand, then a footnote by an agent", element: footnoted };
}

function madeByHand(random: Random): MadeChart {
  const notation = random.pick(notations(random));
  const { kind, unit, like, format, caption = {}, lineUnit } = notation;
  const type = random.pick(lineUnit ? BARS : TYPES);
  const meaning = invented(random, type, unit, like, lineUnit);
  const { categories, series } = meaning;
  const [{ figures }] = series;
  // From loss to profit, a gap, and one that dwarfs the others.
  if (type === "clusteredBar" && random.chance(0.2)) figures[0] = -Number(figures[0]);
  if (WITH_GAPS.includes(type) && random.chance(0.2)) figures[1] = random.pick([null, 0]);
  if (type === "clusteredBar" && random.chance(0.1)) figures[2] = Math.round(Number(figures[2]) * 100);
  const rows = series.map(({ name, unit: own, figures, isLine }) => {
    const text = (figure: number) => (isLine ? written(figure, own.texts[0]) : typed(figure, notation));
    const cells = figures.map((cell) =>
      typeof cell === "number" ? text(cell) : cell === "total" ? "e" : "",
    );
    return [name, ...cells];
  });
  const starterId = type.replace("stackedBar", "bar");
  const sheet = openSheet(chartStarters.find(({ id }) => id === starterId)!.build());
  const slices = categories.map((name, i) => [name, rows[0][i + 1]]);
  sheet.paste(type === "donut" ? slices : [["", ...categories], ...rows]);
  const { table, spec } = sheet.document.sheet;
  const { title, subtitle, axisTitle } = caption;
  if (title) spec.title = { text: title };
  if (subtitle) spec.subtitle = { text: subtitle };
  if (axisTitle) spec.axes = { ...spec.axes, y: { ...spec.axes?.y, title: { text: axisTitle } } };
  if (format) {
    spec.formats = { ...spec.formats, value: format };
    const { y } = spec.axes ?? {};
    // An axis of shares counts in percent.
    if (type !== "stackedBar100") spec.axes = { ...spec.axes, y: { ...y, labels: { ...y?.labels, format } } };
  }
  if (lineUnit) {
    const { id } = table.series[series.length - 1];
    spec.series = { ...spec.series, [id]: { shape: "line", axis: "y2", marker: "circle" } };
    spec.labels = { ...spec.labels, points: { ...spec.labels?.points, visible: true } };
  }
  dress(random, { table, spec });
  if (type === "clusteredBar" && figures.every(Number) && random.chance(0.4)) {
    const [from, to] = [0, figures.length - 1].map((categoryIndex): Anchor => ({ categoryIndex, at: "top" }));
    spec.annotations = [anchoredAnnotation("delta", from, to, { table, spec })];
  }
  // A value axis that is shown and hidden again leaves nothing behind.
  for (const _ of random.chance(0.3) ? ["shown", "hidden"] : [])
    toggleChartFeature("yaxis", (change) => change(spec, table), {});
  return {
    kind: `by hand, ${kind}`,
    meaning,
    element: { id: "chart", kind: "chart", ...FRAME, table, spec },
  };
}

async function madeByAgent(random: Random, isChanged: boolean): Promise<MadeChart> {
  const kinds = {
    "no unit": COUNT,
    "%": PERCENT,
    amounts: random.pick(AMOUNTS),
    measures: random.pick(MEASURES),
  };
  const [kind, unit] = random.pick(Object.entries(kinds));
  const type = random.pick([...TYPES, "scatter"]);
  const like = random.pick([...SIZES, unit === COUNT ? HUGE : FINE]);
  const isCombo = unit !== PERCENT && BARS.includes(type) && random.chance(0.3);
  const meaning = invented(random, type, unit, like, isCombo ? PERCENT : undefined);
  const { categories, series } = meaning;
  // Agents' charts of one series are sorted, unless their names have an order.
  if (type === "donut" || (type === "clusteredBar" && series.length === 1 && !nextPeriod(categories[0]))) {
    series[0].figures.sort((a, b) => Number(b) - Number(a));
    meaning.order = "by size";
  }
  const hasArrow = ["stackedBar", "line"].includes(type) && series[1] && !series[1].isLine;
  const [from, to] = [0, categories.length - 1].map((category_index) => ({
    category_index,
    series_index: 1,
  }));
  const tools = studioToolsOn();
  await tools.call("add_chart", {
    chart_type: type,
    table: { categories, series, values: series.map(({ figures }) => figures) },
    frame: FRAME,
    ...(unit.name && { unit: unit.name }),
    ...(isCombo && { line_series: ["Margin, %"] }),
    ...(hasArrow && { annotations: [{ kind: /^\d{4}$/.test(categories[0]) ? "cagr" : "delta", from, to }] }),
  });
  const [element] = elementsOfKind(tools.elements(), "chart");
  if (!isChanged) return { kind: `by an agent, ${isCombo ? "line over columns" : kind}`, meaning, element };
  const sheet = openSheet(structuredClone({ table: element.table, spec: element.spec }));
  if (meaning.order === "as sent" && type !== "waterfall" && type !== "scatter") {
    const [figure] = figuresLike(random, series[0].figures);
    series[0].figures[0] = figure;
    sheet.type(sheet.lineOf("rows", series[0].name), sheet.lineOf("cols", categories[0]), `${figure}`);
  }
  const model = sheet.document.sheet;
  dress(random, model);
  // The signs of percentages stand in the labels, not in the cells.
  if (unit !== PERCENT && !isCombo && random.chance(0.3)) {
    const kind = type === "line" || type === "scatter" ? "points" : "segments";
    applyLabelFormat(model, ["spec", "labels", kind], "chart", "sheet");
  }
  return { kind: "by an agent, then by hand", meaning, element: { ...element, ...model } };
}

/** Gives colours to a series and to its last bar. */
function dress(random: Random, { table, spec }: ChartModel): void {
  const { id } = table.series[0];
  const [color, fill] = OWN_COLORS;
  if (random.chance(0.4)) spec.series = { ...spec.series, [id]: { ...spec.series?.[id], color } };
  const last = pointKey(id, table.categories.length - 1);
  if (random.chance(0.4)) spec.points = { ...spec.points, [last]: { fill } };
}
