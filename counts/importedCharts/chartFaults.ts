// What is wrong with a drawn chart for a reader who knows its figures.
import { type DrawnText, drawnTexts } from "../../gallery/sweep/drawnTexts";
import type { D3ChartAdapter } from "../../src/chartView/chartView";
import type { Table } from "../../src/kernel/model/chartModel";
import { printedNumber } from "../support/numbers";
import type { Figures, InventedChart, Row, Unit } from "./inventedChart";

/** What the chart should say, in its own unit or in that which it had before. */
export interface Meant extends Figures {
  type: string;
  hasLabels: boolean;
  isAxisShown: boolean;
  chosen?: InventedChart["chosen"];
  formerUnit: Unit;
  mostNumbers: number;
}

interface ReadFigure {
  value: number;
  sign: string;
  factor: number;
  decimals: number;
}

/** Returns nothing where the texts of cells were read otherwise than meant: other counts judge that. */
export function chartFaults(meant: Meant, table: Table, chart: D3ChartAdapter): string[] | undefined {
  const texts = drawnTexts(chart.view.svg);
  const { yTicks, yDomain, yRightTicks, yRightDomain } = chart.getRenderModel()!;
  const order = meant.categories.map((name) => table.categories.indexOf(name));
  const drawnRow = ({ name }: Row) => table.series.findIndex((each) => each.name === name);
  /** By what the chart has multiplied the figures of a row. */
  const ratioOf = (row: Row) => {
    const cells = table.values[drawnRow(row)] ?? [];
    const ratios = row.figures.flatMap((figure, i) =>
      figure === 0 ? [] : [Number(cells[order[i]]) / figure],
    );
    const possible = [1, row.unit.factor, ...(row.unit.sign === "%" ? [0.01] : [])];
    return possible.find((factor) => ratios.every((ratio) => Math.abs(ratio / factor - 1) < 1e-6));
  };
  const labelOf = (row: Row, i: number) => {
    const place = `${table.series[drawnRow(row)].id}:${order[i]}`;
    return texts.find(({ id }) => id === `label:segments:${place}` || id === `label:points:${place}`)?.text;
  };
  if (meant.rows.some((row) => ratioOf(row) === undefined)) return undefined;

  const faultsOn = (
    rows: readonly Row[],
    name: "y" | "y2",
    ticks: readonly number[] = [],
    domain = yDomain,
  ) => {
    if (rows.length === 0) return [];
    const ratio = ratioOf(rows[0]) ?? 1;
    const [from, to] = domain.map((end) => end / ratio);
    const numbers = texts.filter(({ id }) => id.startsWith(`axis:${name}:cat`));
    const axis = { from, to, ticks: ticks.map((tick) => tick / ratio), numbers };
    const hasAxis = meant.isAxisShown || name === "y2";
    return [
      ...(meant.hasLabels ? labelFaults(meant, rows, labelOf) : []),
      ...(hasAxis ? axisFaults(meant, rows[0].unit, axis) : []),
      ...markFaults(meant, rows, axis),
    ];
  };
  return [
    ...faultsOn(
      meant.rows.filter(({ isLine }) => !isLine),
      "y",
      yTicks,
    ),
    ...faultsOn(
      meant.rows.filter(({ isLine }) => isLine),
      "y2",
      yRightTicks,
      yRightDomain,
    ),
  ];
}

/** "12.4 Mio. €" is 12.4 in millions. */
function readFigure(text = ""): ReadFigure | undefined {
  const printed = printedNumber(text);
  if (!printed) return undefined;
  const { words, ...number } = printed;
  const factors: [RegExp, number][] = [
    [/Mrd|bn|B\b/, 1e9],
    [/Mio|M\b|m\b/, 1e6],
    [/T€|Tsd|k\b/i, 1e3],
  ];
  const factor = factors.find(([name]) => name.test(words))?.[1] ?? 1;
  return { ...number, sign: words.match(/[%€]/)?.[0] ?? "", factor };
}

/** Whether a printed number says the figure, or is off by no more than `allowed`. */
function says(
  printed: ReadFigure,
  figure: number,
  unit: Unit,
  { formerUnit }: Meant,
  allowed: number,
): boolean {
  const { value, sign, factor } = printed;
  if ((unit.sign === "%") !== (sign === "%")) return false;
  const isInUnit = factor === unit.factor || factor === 1 || (!unit.sign && factor === formerUnit.factor);
  if (isInUnit && Math.abs(value - figure) <= allowed) return true;
  return factor > 1 && Math.abs(value * factor - figure * unit.factor) <= allowed * factor;
}

function labelFaults(
  meant: Meant,
  rows: readonly Row[],
  labelOf: (row: Row, i: number) => string | undefined,
): string[] {
  const [{ unit, isLine }] = rows;
  const all = rows.flatMap((row) =>
    row.figures.map((figure, i) => ({ figure, row, label: labelOf(row, i) })),
  );
  const shown = all.flatMap((each) => (each.label ? [{ ...each, read: readFigure(each.label) }] : []));
  const missing = shown.length < all.length / 2 ? [`only ${shown.length} of ${all.length} labels`] : [];
  const faultOf = ({ figure, row, label, read }: (typeof shown)[number]): string | undefined => {
    const step = 10 ** -(read?.decimals ?? 0);
    if (!read || !says(read, figure, unit, meant, 0.501 * step))
      return `label ${label} for ${figure}${unit.text}`;
    const largest = Math.max(...all.map((each) => Math.abs(each.figure)));
    const isRounded = Math.abs(read.value - figure) > 1e-9 && read.factor === unit.factor;
    if (isRounded && step > largest / 5) return `coarse label ${label} for ${figure}${unit.text}`;
    const { decimals } = meant.chosen ?? {};
    if (read.decimals > Math.max(row.decimals, decimals ?? 0, 1))
      return `fine label ${label} for ${figure}${unit.text}`;
    const isOther =
      decimals !== undefined && !isLine && (read.decimals !== decimals || (unit.sign && !read.sign));
    return isOther ? `label ${label} isn't in the chosen format` : undefined;
  };
  return [...missing, ...shown.flatMap((each) => faultOf(each) ?? []).slice(0, 1)];
}

/** In figures as they were meant. */
interface Axis {
  from: number;
  to: number;
  ticks: number[];
  numbers: DrawnText[];
}

function axisFaults(meant: Meant, unit: Unit, { from, to, ticks, numbers }: Axis): string[] {
  const words = numbers.map(({ text }) => text);
  const read = words.flatMap((word) => readFigure(word) ?? []);
  const gap = ticks[1] - ticks[0];
  const isSaid = (tick: number) =>
    read.some((each) => {
      if (tick === 0) return each.value === 0;
      const signed = unit.sign === "%" && !each.sign ? { ...each, sign: "%" } : each;
      return says(signed, tick, unit, meant, (0.03 * gap) / Math.max(1, each.factor / unit.factor));
    });
  const shown = ticks.filter((tick) => tick >= from - 1e-9 && tick <= to + 1e-9);
  const boxes = numbers.map(({ lines }) => lines[0]);
  const isOver = boxes.some((a, i) =>
    boxes.slice(0, i).some((b) => a.minX < b.maxX && b.minX < a.maxX && a.minY < b.maxY && b.minY < a.maxY),
  );
  const hasNoPercent = unit.sign === "%" && !meant.hasLabels && !read.some(({ sign }) => sign === "%");
  return [
    ...(words.length < 3 || words.length > meant.mostNumbers
      ? [`${words.length} numbers along the axis`]
      : []),
    ...(new Set(words).size < words.length ? [`axis numbers alike: ${words.join(" · ")}`] : []),
    ...(isOver ? [`axis numbers over each other: ${words.join(" · ")}`] : []),
    ...(words.length > 0 && !shown.every(isSaid)
      ? [`axis ${words.join(" · ")} for ${shown.join(" · ")}${unit.text}`]
      : []),
    ...(hasNoPercent ? ["axis without a percent sign"] : []),
  ];
}

function markFaults({ type, chosen }: Meant, rows: readonly Row[], { from, to }: Axis): string[] {
  const [{ unit, isLine, figures }] = rows;
  const isPoints = type === "line" || isLine;
  const ends = figures.flatMap((_, i) => {
    const column = rows.map((row) => row.figures[i]);
    if (type !== "stacks") return column;
    return [1, -1].map((sign) => column.reduce((sum, value) => sum + (value * sign > 0 ? value : 0), 0));
  });
  const reached = isPoints ? ends : [0, ...ends];
  const [low, high] = [Math.min(...reached), Math.max(...reached)];
  const span = to - from;
  const filled = (high - (isPoints && from === 0 ? 0 : low)) / span;
  // Small percentages may stand on an axis of all hundred.
  const isWhole = unit.sign === "%" && Math.abs(to - 100) < 1e-6;
  const isOut = low < from - 0.001 * span || high > to + 0.001 * span;
  const { max } = chosen ?? {};
  const isMoved = max && !isLine && high <= max && high > 0.55 * max && Math.abs(to / max - 1) > 1e-6;
  return [
    ...(isMoved ? [`axis to ${to} in place of the chosen ${max}`] : []),
    ...(isOut ? [`marks from ${low} to ${high} on an axis from ${from} to ${to}`] : []),
    ...(filled < 0.18 && !isWhole ? [`marks fill ${Math.round(100 * filled)} % of the plot`] : []),
  ];
}
