// Reads a drawn chart as somebody who looks for the figure at each mark.
import { drawnTexts } from "../../gallery/sweep/drawnTexts";
import type { Extent, Point } from "../../src/base/rect";
import type { D3ChartAdapter } from "../../src/chartView/chartView";
import type { ChartElement } from "../../src/deck/model/schemas";
import { seriesShape } from "../../src/kernel/model/seriesSettings";

export const SERIOUS_FAULTS = [
  "totals and the line's values in each other's place",
  "totals on the line",
  "the line's values over the columns",
  "totals over some columns and the line's values over others",
  "totals far over their columns",
  "totals that the line strikes through",
  "text over text",
  "arrows at the figures of others",
] as const;
/** Something is left out, or a growth rate floats over the chart, but nothing is misread. */
export const MINOR_FAULTS = [
  "missing totals",
  "missing values of the line",
  "growth over the figures of others",
] as const;

export interface Misreading {
  fault: (typeof SERIOUS_FAULTS | typeof MINOR_FAULTS)[number];
  detail: string;
}

/** The end of a column, or a point of a line, with the figure that says how high it is. */
interface Mark extends Point {
  category: number;
  series?: string;
  figure?: Figure;
}

interface Figure extends Extent {
  text: string;
}

/** Nearer marks can't be told apart by eye. */
const SAME_PLACE_PX = 8;
/** A figure that begins farther from a column isn't taken for its total. */
const REACH_PX = 22;
/** In this share of the columns, figures may stand in another order than their marks: a few don't mislead. */
const MOST_TURNED_SHARE = 1 / 3;

const middle = ({ minY, maxY }: Extent) => (minY + maxY) / 2;
const isAcross = ({ minX, maxX }: Extent, { x }: Point) => minX < x + 3 && maxX > x - 3;

export function misreadings(element: ChartElement, chart: D3ChartAdapter): Misreading[] {
  const { categories } = element.table;
  const texts = drawnTexts(chart.view.svg);
  const { ends, points } = drawnMarks(element, chart, texts);
  const found: Misreading[] = [];
  const say = (fault: Misreading["fault"], category: number, detail = "") =>
    found.push({ fault, detail: `${categories[category]} ${detail}` });

  const columns = ends.map((end) => {
    const near = points.filter(({ category, x }) => category === end.category && Math.abs(x - end.x) < 12);
    return { end, near };
  });
  for (const { end, near } of columns) {
    const { category, y, figure: total } = end;
    if (!total) say("missing totals", category);
    const isFar = total && total.maxY < y - REACH_PX;
    if (isFar && !near.some((point) => point.y < y && point.y > total.maxY))
      say("totals far over their columns", category, total.text);
  }
  if (points.some(({ figure }) => figure))
    for (const { category, figure } of points) if (!figure) say("missing values of the line", category);

  const turned = columns.flatMap(({ end, near }) => near.flatMap((point) => turnedFigures(end, point) ?? []));
  for (const { fault, category, detail } of turned) {
    const { length } = turned.filter((each) => each.fault === fault);
    if (length > MOST_TURNED_SHARE * categories.length) say(fault, category, detail);
  }

  const isFlat = points.every(({ figure }) => figure?.text === points[0].figure?.text);
  const first = columns.map(({ end, near }) => firstOver(end, near));
  if (!isFlat && first.includes("total") && first.includes("value"))
    say("totals over some columns and the line's values over others", ends[first.indexOf("value")].category);

  const lines = points.flatMap((to, i) =>
    i > 0 && points[i - 1].series === to.series ? [[points[i - 1], to]] : [],
  );
  for (const { category, figure } of ends)
    if (figure && lines.some(([from, to]) => strikes(from, to, figure)))
      say("totals that the line strikes through", category, figure.text);

  texts.forEach((text, i) => {
    for (const other of texts.slice(0, i))
      if (text.lines.some((a) => other.lines.some((b) => isOver(a, b))))
        found.push({ fault: "text over text", detail: `${text.text} and ${other.text}` });
  });
  return [...found, ...arrowFaults(element, chart, ends, points)];
}

const onScreen = ({ view: { svg } }: D3ChartAdapter, x: number, y: number) =>
  new DOMPoint(x, y).matrixTransform(svg.getScreenCTM()!);

function drawnMarks(
  { table, spec }: ChartElement,
  chart: D3ChartAdapter,
  texts: ReturnType<typeof drawnTexts>,
) {
  const { svg } = chart.view;
  const scales = chart.getScales()!;
  const figureOf = (id: string): Figure | undefined => {
    const found = texts.find((each) => each.id === id);
    return found && { ...found.lines[0], text: found.text };
  };
  const isLine = ({ id }: { id: string }) => seriesShape(spec, id) === "line";
  const bars = table.series.filter((series) => !isLine(series));
  const ends = table.categories.flatMap((_, category): Mark[] => {
    const boxes = bars.flatMap(({ id }) => {
      const seen = ":not([fill=none]):not([fill=transparent])";
      const box = svg
        .querySelector(`[data-qd-graphic-id="bar:${id}:${category}"]${seen}`)
        ?.getBoundingClientRect();
      return box ? [{ id, x: box.x + box.width / 2, y: box.top }] : [];
    });
    if (spec.type === "clusteredBar")
      return boxes.map(({ id, x, y }) => ({
        category,
        x,
        y,
        figure: figureOf(`label:segments:${id}:${category}`),
      }));
    const y = Math.min(...boxes.map((box) => box.y));
    return boxes
      .slice(0, 1)
      .map(({ x }) => ({ category, x, y, figure: figureOf(`label:totals:${category}`) }));
  });
  const points = table.series.flatMap((series, row): Mark[] => {
    if (!isLine(series)) return [];
    const axis = spec.series?.[series.id]?.axis === "y2" ? 1 : 0;
    return table.values[row].map((value, category) => {
      const { x, y } = onScreen(chart, scales.xCat(category), scales.toPixel(axis, Number(value)));
      return { category, series: series.id, x, y, figure: figureOf(`label:points:${series.id}:${category}`) };
    });
  });
  return { ends, points };
}

/** Whether a column's total and the value of a line's point there stand in another order than column and point. */
function turnedFigures({ category, y, figure: total }: Mark, point: Mark) {
  const { figure } = point;
  const value = figure && isAcross(figure, point) ? figure : undefined;
  const rise = y - point.y;
  if (Math.abs(rise) <= SAME_PLACE_PX) return undefined;
  const isTurned = value && rise > 0 !== middle(value) < (total ? middle(total) : y);
  const turned = (fault: Misreading["fault"], detail: string) => ({ fault, category, detail });
  if (total && isTurned)
    return turned("totals and the line's values in each other's place", `${total.text} and ${value.text}`);
  if (total && rise > 0 && total.maxY < point.y + 3 && isAcross(total, point))
    return turned("totals on the line", total.text);
  if (value && rise < 0 && value.maxY < y + 2)
    return turned("the line's values over the columns", value.text);
  return undefined;
}

/** What a reader finds first over a column. */
function firstOver(end: Mark, near: readonly Mark[]): "total" | "value" | undefined {
  const figures = [end, ...near].flatMap(({ figure, series }) => (figure ? [{ ...figure, series }] : []));
  const over = figures.filter(
    (figure) => middle(figure) < end.y && figure.maxY > end.y - REACH_PX && isAcross(figure, end),
  );
  const [lowest] = over.sort((a, b) => b.maxY - a.maxY);
  return lowest && (lowest.series ? "value" : "total");
}

const isOver = (a: Extent, b: Extent) =>
  Math.min(a.maxX, b.maxX) - Math.max(a.minX, b.minX) > 1 &&
  Math.min(a.maxY, b.maxY) - Math.max(a.minY, b.minY) > 1;

/** Whether a line runs through the middle of a figure along half of its width. */
function strikes(from: Point, to: Point, { minX, maxX, minY, maxY }: Extent): boolean {
  const edge = (maxY - minY) / 5;
  const yAt = (x: number) => from.y + ((to.y - from.y) * (x - from.x)) / (to.x - from.x);
  const steps = Array.from({ length: 21 }, (_, i) => minX + (i / 20) * (maxX - minX));
  const struck = steps.filter(
    (x) => x >= from.x && x <= to.x && yAt(x) > minY + edge && yAt(x) < maxY - edge,
  );
  return struck.length > 8;
}

/** An arrow is read to compare the figures that it points at. */
function arrowFaults(
  { table, spec }: ChartElement,
  chart: D3ChartAdapter,
  totals: readonly Mark[],
  points: readonly Mark[],
): Misreading[] {
  return [...chart.view.svg.querySelectorAll("g[data-pv-ends]")].flatMap((arrow) => {
    const [x1, y1, x2, y2] = (arrow.getAttribute("data-pv-ends") ?? "").split(",").map(Number);
    const annotation = spec.annotations?.[Number(arrow.getAttribute("data-qd-graphic-id")?.split(":")[1])];
    if (annotation?.type !== "delta" && annotation?.type !== "cagr") return [];
    const fault =
      annotation.type === "cagr" ? "growth over the figures of others" : "arrows at the figures of others";
    const own = points.filter(({ series }) => series === annotation.from.seriesId);
    const [meant, others] = own.length > 0 ? [own, totals] : [totals, points];
    const tips = [
      { ...annotation.from, tip: onScreen(chart, x1, y1) },
      { ...annotation.to, tip: onScreen(chart, x2, y2) },
    ];
    return tips.flatMap(({ categoryIndex, tip }): Misreading[] => {
      const highest = (marks: readonly Mark[]) =>
        Math.min(
          ...marks.flatMap(({ category, figure }) => {
            const isUnder = figure && figure.minX < tip.x && figure.maxX > tip.x && figure.minY > tip.y - 4;
            return isUnder && category === categoryIndex ? [figure.minY] : [];
          }),
        );
      const isOthers = highest(others) < Math.min(highest(meant), tip.y + REACH_PX);
      return isOthers && Number.isFinite(highest(meant))
        ? [{ fault, detail: table.categories[categoryIndex] }]
        : [];
    });
  });
}
