import {
  type AxisSpec,
  type Cell,
  type ChartSpec,
  type ChartType,
  isNumericCell,
  type Table,
  type TableSeries,
} from "../model/chartModel";
import { numericCategories } from "./categories";

export function isScatterLike(type: ChartType): boolean {
  return type === "scatter" || type === "bubble";
}

/** The table holds points, each with an x value of its own. */
export function hasPointX(table: Table): boolean {
  return table.series.some((series) => series.x !== undefined);
}

export function cellOrEmpty(value: unknown): Cell {
  return typeof value === "number" || typeof value === "string" ? value : "";
}

export function numberOrNaN(value: Cell | null | undefined): number {
  return isNumericCell(value) ? Number(value) : Number.NaN;
}

export function pointLabelOrIndex(series: TableSeries, index: number): string {
  return series.pointLabels?.[index] || `#${index + 1}`;
}

export function pointXValues(table: Table): number[] {
  return table.series.flatMap((series) => (series.x ?? []).map(numberOrNaN).filter(Number.isFinite));
}

/** What a table keeps when its data takes another form. */
function tableExtras({ formats, sheetLayout }: Table): Pick<Table, "formats" | "sheetLayout"> {
  return { ...(formats && { formats }), ...(sheetLayout && { sheetLayout }) };
}

/**
 * A category table as points. Scatter: every series keeps its row, over numeric categories or 1, 2, 3, …
 * Bubble: the first rows are x, y and size of one series.
 */
export function toPointTable(table: Table, type: ChartType, spec: ChartSpec): Table {
  const row = (index: number) => table.categories.map((_, i) => cellOrEmpty(table.values[index]?.[i]));
  if (type === "bubble") return toBubbleTable(table, row);
  const numbers = spec.axes?.x?.scale === "category" ? undefined : numericCategories(table.categories);
  const series = table.series.map(({ id, name }) => ({
    id,
    name,
    x: numbers ? [...numbers] : table.categories.map((_, i) => i + 1),
    pointLabels: numbers ? numbers.map(() => "") : [...table.categories],
  }));
  return { ...tableExtras(table), categories: [], series, values: table.series.map((_, i) => row(i)) };
}

function toBubbleTable(table: Table, row: (index: number) => Cell[]): Table {
  const [first] = table.series;
  if (!first) return { ...tableExtras(table), categories: [], series: [], values: [] };
  const yIndex = table.values.length > 1 ? 1 : 0;
  const { formats, ...extras } = tableExtras(table);
  const yFormats = formats?.[yIndex];
  const series: TableSeries = {
    id: first.id,
    name: first.name,
    x: row(0),
    pointLabels: [...table.categories],
  };
  if (table.values.length > 2) series.sizes = row(2);
  return {
    ...extras,
    ...(yFormats && { formats: [yFormats] }),
    categories: [],
    series: [series],
    values: [row(yIndex)],
  };
}

/** The categories that points become, and by series the one of each point: those with the same name share theirs. */
export function pointCategories({ series, values }: Table): { names: string[]; places: number[][] } {
  const names: string[] = [];
  const named = new Map<string, number[]>();
  const places = series.map(({ x, pointLabels }, row) => {
    const taken = new Set<number>();
    return values[row].map((_, i) => {
      const label = pointLabels?.[i];
      const known = label ? named.get(label)?.find((place) => !taken.has(place)) : i;
      const place = known !== undefined && known < names.length && !taken.has(known) ? known : names.length;
      if (place === names.length) {
        names.push(label || String(x?.[i] ?? "") || String(place + 1));
        if (label) named.set(label, [...(named.get(label) ?? []), place]);
      }
      taken.add(place);
      return place;
    });
  });
  return { names, places };
}

/** Points as a category table, each category named after its point. */
export function scatterToCategoryTable(table: Table): Table {
  const { names, places } = pointCategories(table);
  const spread = <T>(rows: readonly (readonly T[])[], empty: T) =>
    places.map((columns, row) => {
      const cells = names.map(() => empty);
      for (const [i, column] of columns.entries()) cells[column] = rows[row]?.[i] ?? empty;
      return cells;
    });
  return {
    ...tableExtras(table),
    ...(table.formats && { formats: spread(table.formats, null) }),
    categories: names,
    series: table.series.map(({ id, name }) => ({ id, name })),
    values: spread<Cell>(table.values, ""),
  };
}

export interface AxisRangeOverrides {
  min?: number;
  max?: number;
  log?: true;
}

/** What an axis sets about its range, if anything. */
export function axisRangeOverrides(axis: AxisSpec | undefined): AxisRangeOverrides | undefined {
  const { min, max, log } = axis ?? {};
  if (min == null && max == null && log !== true) return undefined;
  return { ...(min != null && { min }), ...(max != null && { max }), ...(log === true && { log }) };
}

export function maxBubbleRadius(spec: ChartSpec, widthPx: number, heightPx: number): number {
  const radius = spec.bubble?.maxRadiusPx;
  return isPositive(radius) ? radius : Math.max(1, Math.min(widthPx, heightPx) / 8);
}

/** NaN for a chart without any size. */
export function maxBubbleSize(sizeLists: readonly (readonly Cell[] | undefined)[]): number {
  const sizes = sizeLists.flatMap((sizes) => (sizes ?? []).map(numberOrNaN).filter(Number.isFinite));
  return sizes.length === 0 ? Number.NaN : sizes.reduce((largest, size) => Math.max(largest, size), 0);
}

/** The area grows with the size. Without any sizes in the chart, all bubbles are half as wide as the largest. */
export function bubbleRadius(size: Cell | null | undefined, maxSize: number, maxRadius: number): number {
  if (!Number.isFinite(maxSize)) return maxRadius / 2;
  const value = numberOrNaN(size);
  return value > 0 && maxSize > 0 ? Math.max(1, Math.sqrt(value / maxSize) * maxRadius) : 0;
}

/** The range of the values, widened until circles of these radii stay inside an axis of this length. */
export function padDomainForBubbles(
  values: readonly number[],
  radiiPx: readonly number[],
  lengthPx: number,
): [number, number] {
  let low = Number.POSITIVE_INFINITY;
  let high = Number.NEGATIVE_INFINITY;
  for (const value of values) {
    low = Math.min(low, value);
    high = Math.max(high, value);
  }
  if (!(low < high)) return [low, high];
  const radii = values.map((_, i) => Math.min(radiiPx[i] ?? 0, 0.4 * lengthPx));
  // Each widening makes a pixel worth more, so the circles need a little more room again.
  for (let round = 0; round < 12; round++) {
    const unitsPerPx = (high - low) / Math.max(1, lengthPx);
    values.forEach((value, i) => {
      low = Math.min(low, value - radii[i] * unitsPerPx);
      high = Math.max(high, value + radii[i] * unitsPerPx);
    });
  }
  return [low, high];
}

export function isLogAxis(spec: ChartSpec, axis: "x" | "y"): boolean {
  return isScatterLike(spec.type) && spec.axes?.[axis]?.log === true;
}

export function log10OrNaN(value: number): number {
  return value > 0 ? Math.log10(value) : Number.NaN;
}

export function pow10(value: number): number {
  return 10 ** value;
}

/** Whole decades around the positive values, unless the axis has ends of its own. */
export function logAxisDomain(values: readonly number[], min?: number, max?: number): [number, number] {
  let smallest = Number.POSITIVE_INFINITY;
  let largest = 0;
  for (const value of values) {
    if (!isPositive(value)) continue;
    smallest = Math.min(smallest, value);
    largest = Math.max(largest, value);
  }
  const hasValues = largest > 0;
  const low = isPositive(min) ? min : hasValues ? 10 ** Math.floor(Math.log10(smallest)) : 1;
  const isMaxUsable = isPositive(max) && max > low;
  const high = isMaxUsable ? max : hasValues ? 10 ** Math.ceil(Math.log10(largest)) : 10;
  return high > low ? [low, high] : [low, low * 10];
}

/** The powers of ten from low to high, or low alone where there is none. */
export function logTicks(low: number, high: number): number[] {
  const ticks: number[] = [];
  const first = Math.ceil(log10OrNaN(low) - 1e-9);
  const last = Math.floor(log10OrNaN(high) + 1e-9);
  for (let power = first; power <= last; power++) ticks.push(10 ** power);
  return ticks.length > 0 ? ticks : [low];
}

function isPositive(value: number | undefined): value is number {
  return typeof value === "number" && Number.isFinite(value) && value > 0;
}
