// The data of a chart, whoever has made it, as an agent would send it.

import { fullBallValue } from "../chart/marks/harveyBallGeometry";
import {
  type Cell,
  type ChartSpec,
  type ChartType,
  cellNumber,
  isNumericCell,
  isTotalMarker,
  type Table,
} from "../kernel/model/chartModel";
import { donutToSeriesTable } from "../kernel/values/donutTable";
import { cellOrEmpty, hasPointX, isScatterLike } from "../kernel/values/pointTable";
import { computeWaterfall } from "../kernel/values/waterfall";
import type { ChartInputTable } from "./chartInputTypes";
import { type Fields, isObjectLike } from "./inputChecks";

/** `type` is the type of chart that the data is meant for, when that is another one. A cell without a figure is "". */
export function chartTableToInput(
  table: Table,
  spec: ChartSpec,
  storedInput?: Fields,
  type: ChartType = spec.type,
): ChartInputTable {
  if (spec.type === "donut") return namedTable(donutToSeriesTable(table), toldFigure);
  if (isScatterLike(spec.type) && hasPointX(table)) {
    const isBubble = type === "bubble" || (spec.type === "bubble" && type !== "scatter");
    return isBubble ? bubbleInput(table, storedInput) : scatterInput(table);
  }
  if (spec.type === "custom") return namedTable(table, (cell) => cell);
  if (spec.type === "harveyBall" && type === "harveyBall")
    return namedTable(table, ballPercents(table, spec));
  if (spec.type !== "waterfall") return namedTable(table, toldFigure);
  const { end } = computeWaterfall(table, spec);
  return namedTable(table, (cell, column) => {
    if (!isTotalMarker(cell)) return toldFigure(cell);
    return type === "waterfall" ? "total" : end[column];
  });
}

/** How full a ball is, which is what agents send for one. */
export function ballPercents({ values }: Table, { harveyBall }: ChartSpec): (cell: Cell) => number | string {
  const full = fullBallValue(harveyBall, values.flat().map(cellNumber));
  return (cell) => (isNumericCell(cell) ? Math.round((10_000 * Number(cell)) / full) / 100 : "");
}

function toldFigure(cell: Cell | undefined): number | string {
  return isNumericCell(cell) ? Number(cell) : "";
}

function namedTable(
  { categories, series, values }: Table,
  told: (cell: Cell, column: number) => number | string,
): ChartInputTable {
  return {
    categories: [...categories],
    series: series.map(({ name }, row) => ({ name: name.trim() ? name : `Series ${row + 1}` })),
    values: series.map((_, row) => categories.map((_, column) => told(values[row]?.[column] ?? "", column))),
  };
}

/** The series of a scatter chart may have points at x values of their own; the others have gaps there. */
function scatterInput(table: Table): ChartInputTable {
  const { series, values } = table;
  const names = pointNames(table);
  const xs = series.map(({ x }, row) => names ?? (values[row] ?? []).map((_, i) => String(x?.[i] ?? "")));
  const categories = xs.every((each) => each.join("\n") === xs[0].join("\n")) ? xs[0] : joinedValues(xs);
  return {
    categories,
    series: namedTable({ ...table, categories: [] }, toldFigure).series,
    values: xs.map((own, row) => {
      const free = own.map((x, i) => ({ x, i }));
      return categories.map((x) => {
        const at = free.findIndex((each) => each.x === x);
        return at < 0 ? "" : toldFigure(values[row][free.splice(at, 1)[0].i]);
      });
    }),
  };
}

/** Points over categories that are no numbers stand at 1, 2, 3, … and are called by their labels. */
function pointNames({ series }: Table): string[] | undefined {
  const [labels] = series.map(({ pointLabels }) => pointLabels ?? []);
  const isNamed = series.every(
    ({ x, pointLabels }) =>
      x?.every((value, i) => Number(value) === i + 1) && pointLabels?.join("\n") === labels.join("\n"),
  );
  return isNamed && labels.length > 0 && labels.every((label) => label.trim()) ? [...labels] : undefined;
}

/** Every x value as often as the series with most points there has it. */
function joinedValues(lists: readonly string[][]): string[] {
  const joined: string[] = [];
  for (const list of lists) {
    const free = [...joined];
    for (const x of list) {
      const at = free.indexOf(x);
      if (at < 0) joined.push(x);
      else free.splice(at, 1);
    }
  }
  return joined.sort((a, b) => Number(a) - Number(b));
}

/** A bubble chart has series of points, where its input has one series for each of x, y and size. */
function bubbleInput({ series, values }: Table, storedInput?: Fields): ChartInputTable {
  const points = series.flatMap(({ x, sizes, pointLabels }, row) =>
    (values[row] ?? []).map((y, i) => ({
      x: x?.[i],
      y,
      size: sizes ? sizes[i] : 1,
      label: pointLabels?.[i],
    })),
  );
  const stored = seriesNames(storedInput?.table);
  const names = stored.length === 3 ? stored : ["x", series[0]?.name || "y", "size"];
  return {
    categories: points.map(({ label }, i) => label || `Bubble ${i + 1}`),
    series: names.map((name) => ({ name: String(name) })),
    values: [points.map(({ x }) => x), points.map(({ y }) => y), points.map(({ size }) => size)].map((row) =>
      row.map((cell) => toldFigure(cellOrEmpty(cell))),
    ),
  };
}

/** The names in a table that nobody has checked. */
export function seriesNames(table: unknown): unknown[] {
  const series = isObjectLike(table) ? table.series : undefined;
  return Array.isArray(series) ? series.map((each) => (isObjectLike(each) ? each.name : each)) : [];
}
