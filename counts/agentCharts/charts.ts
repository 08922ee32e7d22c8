// Invents charts whose meaning is known: made by hand, by an agent, and by an agent and then changed by hand.

import type { Random } from "../../gallery/sweep/random";
import type { ChartElement } from "../../src/deck/model/schemas";
import { elementsOfKind } from "../../src/deck/model/slideReads";
import { withAnnotationDefaults } from "../../src/kernel/factory/annotationDefaults";
import { chartStarters } from "../../src/kernel/factory/chartStarters";
import { type ChartModel, pointKey } from "../../src/kernel/model/chartModel";
import { openSheet } from "../../src/testing/openSheet";
import { studioToolsOn } from "../../src/testing/studioTools";
import {
  AMOUNTS,
  COUNT,
  type Figure,
  inventedFigures,
  MEASURES,
  PERCENT,
  type Range,
  rounded,
  type Unit,
  withSign,
} from "./figures";
import { FINE, HUGE, inventedNotation, LARGE, SMALL, WHOLE } from "./notations";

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
  /** The call of an agent that has changed it since. */
  after?: string;
}

/** Those that people give to a series and to one bar. */
export const OWN_COLORS = ["#7c3aed", "#dc2626"];
const FRAME = { x: 40, y: 80, w: 880, h: 420 };
const BARS = ["stackedBar", "clusteredBar", "clusteredBar"];
const TYPES = [...BARS, "line", "donut", "waterfall", "stackedBar100", "mekko"];
export const WITH_GAPS = ["stackedBar", "clusteredBar", "line"];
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
export const SERIES = [
  ["Hardware", "Software", "Services"],
  ["Retail", "Online", "Partners"],
];
/** Names that wishes give to series. */
export const NEWCOMERS = ["Newcomer", "Latecomer", "Renamed", "Successor"];
const STEPS = ["EBIT 2024", "Price", "Volume", "Costs", "Currency", "EBIT 2025"];
const X_VALUES = ["20", "30", "45", "60"];

export const isPeriod = (name: string) => PERIODS.some((names) => names.includes(name));

/** Undefined after a name that is no period. */
export function nextPeriod(name: string): string | undefined {
  const periods = PERIODS.find((names) => names.includes(name));
  return periods?.[periods.indexOf(name) + 1];
}

/** From a start over steps up and down to the total. */
export function inventedSteps(random: Random, range: Range, count = 4): Figure[] {
  const steps = inventedFigures(random, range, count).map((step, i) => (i % 2 === 0 ? step : -step));
  return [rounded(range.to * 4), ...steps, "total"];
}

function invented(random: Random, type: string, unit: Unit, range: Range): Meaning {
  if (type === "waterfall") {
    const series = [{ name: "EBIT", unit, figures: inventedSteps(random, range) }];
    return { type, categories: STEPS, series, order: "as sent" };
  }
  const lists = type === "donut" ? NAMES : type === "scatter" ? [X_VALUES] : [...PERIODS, ...NAMES];
  const categories = random.pick(lists).slice(0, random.pick([3, 4]));
  const isSingle = type === "donut" || (["clusteredBar", "scatter"].includes(type) && random.chance(0.5));
  const names = isSingle ? ["Sales"] : random.pick(SERIES).slice(0, random.pick([2, 3]));
  const figures = () => inventedFigures(random, range, categories.length);
  const series = names.map((name) => ({ name, unit, figures: figures() }));
  return { type, categories, series, order: "as sent" };
}

function withLine(random: Random, { series, ...meaning }: Meaning, unit: Unit): Meaning {
  const figures = inventedFigures(random, WHOLE, meaning.categories.length);
  const line = { name: unit === PERCENT ? "Margin, %" : "Employees", unit, figures, isLine: true };
  return { ...meaning, series: [...series.slice(0, random.pick([1, 2])), line] };
}

export async function madeChart(random: Random, index: number): Promise<MadeChart> {
  return index % 2 === 0 ? madeByHand(random) : madeByAgent(random, index % 4 === 3);
}

function madeByHand(random: Random): MadeChart {
  const type = random.pick(TYPES);
  const notation = inventedNotation(random);
  const { unit, format, subtitle } = notation;
  // Labels in full millions leave no room for those of a line.
  const takesLine =
    ["stackedBar", "clusteredBar"].includes(type) && !format && (subtitle || unit.factor === 1);
  const isCombo = takesLine && random.chance(0.4);
  const columns = invented(random, type, unit, notation.range);
  // From loss to profit.
  const [{ figures }] = columns.series;
  if (type === "clusteredBar" && !AMOUNTS.includes(unit) && random.chance(0.3))
    figures[0] = -Number(figures[0]);
  if (WITH_GAPS.includes(type) && random.chance(0.2)) figures[1] = random.pick([null, 0]);
  // One that dwarfs the others.
  const last = figures.length - 1;
  if (type === "clusteredBar" && notation.range.decimals < 2 && random.chance(0.1))
    figures[last] = rounded(Number(figures[last]) * 100);
  const lineUnit = subtitle ? PERCENT : random.pick([PERCENT, COUNT]);
  const meaning = isCombo ? withLine(random, columns, lineUnit) : columns;
  const { categories, series } = meaning;
  const typed = ({ unit, isLine }: Series, cell: Figure) => {
    if (cell === null) return "";
    return cell === "total" ? "e" : isLine ? withSign(cell, unit) : notation.typed(cell);
  };
  const rows = series.map((own) => [own.name, ...own.figures.map((cell) => typed(own, cell))]);
  const starterId = type.startsWith("stackedBar") ? type.replace("stackedBar", "bar") : type;
  const sheet = openSheet(chartStarters.find(({ id }) => id === starterId)!.build());
  const slices = categories.map((name, i) => [name, rows[0][i + 1]]);
  sheet.paste(type === "donut" ? slices : [["", ...categories], ...rows]);
  const { table, spec } = sheet.document.sheet;
  if (subtitle) spec.subtitle = { text: subtitle };
  if (format) {
    const { y } = spec.axes ?? {};
    spec.formats = { ...spec.formats, value: format };
    spec.axes = { ...spec.axes, y: { ...y, labels: { ...y?.labels, format } } };
  }
  if (isCombo) {
    const { id } = table.series[series.length - 1];
    spec.series = { ...spec.series, [id]: { shape: "line", axis: "y2", marker: "circle" } };
    spec.labels = { ...spec.labels, points: { ...spec.labels?.points, visible: true } };
  }
  dress(random, { table, spec });
  const element: ChartElement = { id: "chart", kind: "chart", ...FRAME, table, spec };
  return { kind: `by hand, ${isCombo ? "line over columns" : notation.kind}`, meaning, element };
}

async function madeByAgent(random: Random, isChanged: boolean): Promise<MadeChart> {
  const type = random.pick([...TYPES, "scatter"]);
  const unit = random.pick([COUNT, PERCENT, random.pick(AMOUNTS), random.pick(MEASURES)]);
  const range = random.pick([WHOLE, SMALL, random.pick([FINE, unit === COUNT ? HUGE : LARGE])]);
  const columns = invented(random, type, unit, range);
  const isCombo = unit !== PERCENT && type.endsWith("Bar") && random.chance(0.3);
  const meaning = isCombo ? withLine(random, columns, PERCENT) : columns;
  const { categories, series } = meaning;
  // Agents' charts of one series are sorted, unless their names have an order.
  if (type === "donut" || (type === "clusteredBar" && series.length === 1 && !isPeriod(categories[0]))) {
    series[0].figures.sort((a, b) => Number(b) - Number(a));
    meaning.order = "by size";
  }
  const ends = [0, categories.length - 1].map((category_index) => ({ category_index, series_index: 1 }));
  const arrow = { kind: /^\d{4}$/.test(categories[0]) ? "cagr" : "delta", from: ends[0], to: ends[1] };
  const hasArrow =
    ["stackedBar", "line"].includes(type) && series[1] && !series[1].isLine && random.chance(0.5);
  const names = series.map(({ name }) => ({ name }));
  const tools = studioToolsOn();
  await tools.call("add_chart", {
    chart_type: type,
    table: { categories, series: names, values: series.map(({ figures }) => figures) },
    frame: FRAME,
    ...(unit.name && { unit: unit.name }),
    ...(isCombo && { line_series: [names[names.length - 1].name] }),
    ...(hasArrow && { annotations: [arrow] }),
  });
  const [element] = elementsOfKind(tools.elements(), "chart");
  const measure = MEASURES.includes(unit) ? "measures" : unit.name || "no unit";
  const told = AMOUNTS.includes(unit) ? "amounts" : measure;
  if (!isChanged) return { kind: `by an agent, ${isCombo ? "line over columns" : told}`, meaning, element };
  const sheet = openSheet(structuredClone({ table: element.table, spec: element.spec }));
  if (meaning.order === "as sent" && type !== "waterfall" && type !== "scatter") {
    const [figure] = inventedFigures(random, range, 1);
    series[0].figures[0] = figure;
    sheet.type(sheet.lineOf("rows", series[0].name), sheet.lineOf("cols", categories[0]), String(figure));
  }
  const model = sheet.document.sheet;
  dress(random, model);
  return { kind: "by an agent, then by hand", meaning, element: { ...element, ...model } };
}

/** Looks that people set by hand: a series in an own colour, one bar in another, and an arrow. */
function dress(random: Random, { table, spec }: ChartModel): void {
  const { id } = table.series[0];
  const last = table.categories.length - 1;
  if (random.chance(0.4))
    spec.series = { ...spec.series, [id]: { ...spec.series?.[id], color: OWN_COLORS[0] } };
  if (random.chance(0.4)) spec.points = { ...spec.points, [pointKey(id, last)]: { fill: OWN_COLORS[1] } };
  if (!random.chance(0.4) || !["stackedBar", "clusteredBar", "line"].includes(spec.type)) return;
  const isOverTotals = spec.type === "stackedBar" || table.series.length === 1;
  const seriesId = isOverTotals ? {} : { seriesId: id };
  const [from, to] = [0, last].map((categoryIndex) => ({ categoryIndex, ...seriesId }));
  spec.annotations = [withAnnotationDefaults({ type: "delta", from, to }, spec)];
}
