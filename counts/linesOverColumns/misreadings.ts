// What people misread who look for the figure at each column and at each point of a line. Each entry returns the places
// where that happens.
import type { DrawnLine } from "../../gallery/sweep/drawnTexts";
import { textsOverTexts } from "../../gallery/sweep/sweepChart";
import { maxBy } from "../../src/base/lists";
import type { Column, DrawnChart, Mark } from "./drawnChart";

type Misreading = (chart: DrawnChart) => string[];

export const SERIOUS_FAULTS: Record<string, Misreading> = {
  "totals and the line's values in each other's place": (chart) => mostly(chart, areSwapped),
  "totals on the line": (chart) =>
    mostly(chart, (column, point) => !areSwapped(column, point) && isOver(column, point)),
  "the line's values over the columns": (chart) =>
    mostly(chart, (column, point) => !areSwapped(column, point) && isOver(point, column)),
  "totals over some columns and the line's values over others": ({ columns, points }) => {
    const isLevel = points.every(({ figure }) => figure?.text === points[0].figure?.text);
    const first = columns.flatMap((column) => firstOver(column) ?? []);
    const values = first.filter((mark) => points.includes(mark));
    return isLevel || values.length === first.length ? [] : named(values);
  },
  "totals far over their columns": ({ columns }) =>
    named(
      columns.filter(({ y, figure, points }) => {
        const end = figure?.maxY ?? y;
        return end < y - REACH_PX && !points.some((point) => point.y < y && point.y > end);
      }),
    ),
  "totals that the line strikes through": ({ columns, points }) =>
    named(columns.filter(({ figure }) => figure && points.some((point) => strikes(point, figure)))),
  "text over text": ({ texts }) => textsOverTexts(texts).map(({ detail }) => detail),
  "arrows at the figures of others": (chart) => strayArrows(chart, "delta"),
};

/** Something is left out, or a growth rate floats over the chart, but nothing is misread. */
export const MINOR_FAULTS: Record<string, Misreading> = {
  "missing totals": ({ columns }) => named(columns.filter(({ figure }) => !figure)),
  "missing values of the line": ({ points }) => {
    const missing = points.filter(({ figure }) => !figure);
    return missing.length < points.length ? named(missing) : [];
  },
  "growth over the figures of others": (chart) => strayArrows(chart, "cagr"),
};

/** Nearer marks can't be told apart by eye. */
const SAME_PLACE_PX = 8;
/** A figure that begins farther from a column isn't taken for its total. */
const REACH_PX = 22;

const named = (marks: readonly Mark[]) =>
  marks.map(({ category, figure }) => `${category} ${figure?.text ?? ""}`);

const middle = ({ minY, maxY }: DrawnLine) => (minY + maxY) / 2;
const isAcross = ({ minX, maxX }: DrawnLine, x: number) => minX < x + 3 && maxX > x - 3;

/** The columns at which a point of a line is misread, if they are more than a third: a few don't mislead. */
function mostly(
  { categories, columns }: DrawnChart,
  isMisread: (column: Mark, point: Mark) => boolean | undefined,
): string[] {
  const found = columns.filter((column) =>
    column.points.some((point) => Math.abs(column.y - point.y) > SAME_PLACE_PX && isMisread(column, point)),
  );
  return found.length > categories.length / 3 ? named(found) : [];
}

/** Whether the figures of a column and a point stand in another order than these. */
function areSwapped(column: Mark, point: Mark) {
  if (!column.figure || !point.figure || !isAcross(point.figure, point.x)) return false;
  return point.y < column.y !== middle(point.figure) < middle(column.figure);
}

/** Whether the figure of a mark stands over another mark that is the higher one. */
const isOver = ({ y, figure }: Mark, higher: Mark) =>
  figure && y > higher.y && figure.maxY < higher.y + 3 && isAcross(figure, higher.x);

/** The mark whose figure a reader finds first over a column. */
function firstOver(column: Column): Mark | undefined {
  const { x, y, points } = column;
  const isOverEnd = ({ figure }: Mark) =>
    figure && middle(figure) < y && figure.maxY > y - REACH_PX && isAcross(figure, x);
  return maxBy([column, ...points].filter(isOverEnd), ({ figure }) => figure?.maxY ?? 0);
}

/** Whether the line from a point to the next runs through the middle of a figure. */
function strikes({ x, y, next }: Mark, figure: DrawnLine): boolean {
  const centre = (figure.minX + figure.maxX) / 2;
  if (!next || centre < x || centre > next.x) return false;
  const height = y + ((next.y - y) * (centre - x)) / (next.x - x);
  return Math.abs(height - middle(figure)) < 0.3 * (figure.maxY - figure.minY);
}

/** An arrow is read to compare the figures that it points at. */
function strayArrows({ columns, points, tips }: DrawnChart, type: string): string[] {
  const stray = tips.filter((tip) => {
    const isUnder = ({ category, figure }: Mark) =>
      figure && category === tip.category && isAcross(figure, tip.x) && figure.minY > tip.y - 4;
    const under = [...columns, ...points].filter(isUnder);
    const first = maxBy(under, ({ figure }) => -(figure?.minY ?? 0));
    const isOwn = (mark: Mark) => points.includes(mark) === tip.isOnLine;
    const isNear = first?.figure && first.figure.minY < tip.y + REACH_PX;
    return tip.type === type && isNear && !isOwn(first) && under.some(isOwn);
  });
  return stray.map(({ category }) => category);
}
