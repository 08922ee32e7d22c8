// What is wrong with a drawn chart for a reader who knows its figures.
import { drawnTexts } from "../../gallery/sweep/drawnTexts";
import { textsOverTexts } from "../../gallery/sweep/sweepChart";
import { sumOf } from "../../src/base/lists";
import { graphicId } from "../../src/chart/graphicId";
import type { D3ChartAdapter } from "../../src/chartView/chartView";
import type { Table } from "../../src/kernel/model/chartModel";
import { printedNumber } from "../support/numbers";
import { type ChartFile, decimalsIn, LINKED, type Row, storedIn, unitIn } from "./inventedChart";

/** What the chart should say. */
export interface Meant extends ChartFile {
  /** Whether figures of the same kind were pasted: labels keep the chosen decimals, and the axis its end. */
  isSame?: boolean;
  /** Along the axis. */
  mostNumbers: number;
}

export function chartFaults(meant: Meant, table: Table, chart: D3ChartAdapter): string[] {
  const texts = drawnTexts(chart.view.svg);
  const textOf = (id: string) => texts.find((text) => text.id === id)?.text;
  const places = meant.categories.map((name) => table.categories.indexOf(name));
  const seriesOf = (row: Row) => table.series.findIndex(({ name }) => name === row.name);
  const labelsOf = (row: Row) => {
    const { id } = table.series[seriesOf(row)];
    return places.map((i) => textOf(graphicId.segmentLabel(id, i)) ?? textOf(graphicId.pointLabel(id, i)));
  };
  const columns = meant.rows.filter(({ isLine }) => !isLine);
  const [first] = columns;
  // A chart may hold 12 % as 0.12.
  const held = Number(table.values[seriesOf(first)][places[0]]) / first.figures[0];
  const { yTicks, yDomain } = chart.getRenderModel()!;
  const numbers = texts.filter(({ id }) => id.startsWith("axis:y:cat:"));
  const ticks = numbers.map(({ text }, i) => ({ text, tick: yTicks[i] / held }));
  return [
    ...(meant.labels.isShown ? meant.rows.flatMap((row) => labelFaults(meant, row, labelsOf(row))) : []),
    ...(meant.axis.isShown ? axisFaults(meant, unitIn(first.code), ticks) : []),
    ...(textsOverTexts(numbers).length > 0 ? ["axis numbers over each other"] : []),
    ...markFaults(meant, columns, yDomain[0] / held, yDomain[1] / held),
  ];
}

/** The factor that words stand for. */
const factorIn = (words: string) =>
  /Mrd|bn|B\b/.test(words) ? 1e9 : /Mio|M\b|m\b/.test(words) ? 1e6 : /T€|Tsd|k\b/i.test(words) ? 1e3 : 1;

/** Returns 12.4 for "€12,400k" among figures in millions. */
function readFigure(text: string, unit: string) {
  const { value, decimals, words } = printedNumber(text) ?? { value: Number.NaN, decimals: 0, words: "" };
  const factor = factorIn(words) > 1 ? factorIn(words) / factorIn(unit) : 1;
  return { value: value * factor, step: factor * 10 ** -decimals, decimals, sign: words.match(/[%€]/)?.[0] };
}

function labelFaults(
  { isSame, labels: { format = LINKED } }: Meant,
  { code, decimals, figures, isLine }: Row,
  labels: readonly (string | undefined)[],
): string[] {
  const unit = unitIn(code);
  const largest = Math.max(...figures.map(Math.abs));
  const faults = figures.flatMap((figure, i) => {
    const label = labels[i];
    if (!label) return [];
    const read = readFigure(label, unit);
    const off = Math.abs(read.value - figure);
    const isTrue = off <= 0.501 * read.step && (unit === "%") === (read.sign === "%");
    const isCoarse = off > 1e-9 && read.step > largest / 5;
    const isInFormat =
      isSame && format !== LINKED && !isLine
        ? read.decimals === decimalsIn(format) && (unit === "" || read.sign)
        : read.decimals <= Math.max(decimals, 1);
    return isTrue && !isCoarse && isInFormat ? [] : [`label ${label} for ${figure}${unit}`];
  });
  const missing = labels.filter((label) => !label).length;
  return missing > figures.length / 2
    ? [`${missing} of ${figures.length} labels missing`, ...faults]
    : faults;
}

function axisFaults(
  { labels, mostNumbers }: Meant,
  unit: string,
  ticks: readonly { tick: number; text: string }[],
): string[] {
  const { length } = ticks;
  if (length < 3 || length > mostNumbers) return [`${length} numbers along the axis`];
  const read = ticks.map(({ text, tick }) => ({ ...readFigure(text, unit), tick }));
  const most = 0.03 * (ticks[1].tick - ticks[0].tick);
  const isTrue = read.every(({ value, tick }) => Math.abs(value - tick) <= most);
  const hasPercent = read.some(({ sign }) => sign === "%");
  // Beside labels in percent, an axis may leave out the sign.
  const isInUnit = unit === "%" ? hasPercent || labels.isShown : !hasPercent;
  const said = ticks.map(({ text, tick }) => `${text} for ${tick}${unit}`);
  return isTrue && isInUnit ? [] : [`axis ${said.join(" · ")}`];
}

function markFaults({ type, axis, isSame }: Meant, rows: readonly Row[], from: number, to: number): string[] {
  const ends = rows[0].figures.flatMap((_, i) => {
    const column = rows.map(({ figures }) => figures[i]);
    if (type !== "stacks") return column;
    return [sumOf(column.filter((value) => value > 0)), sumOf(column.filter((value) => value < 0))];
  });
  if (from <= 0) ends.push(0);
  const [low, high] = [Math.min(...ends), Math.max(...ends)];
  const span = to - from;
  const isOut = low < from - 0.001 * span || high > to + 0.001 * span;
  const filled = (high - low) / span;
  // Small percentages may stand on an axis of all hundred.
  const isWhole = unitIn(rows[0].code) === "%" && Math.round(to) === 100;
  const max = isSame && axis.max && axis.max / storedIn(rows[0].code);
  const isMoved = max && high <= max && Math.abs(to / max - 1) > 1e-6;
  return [
    ...(isMoved ? [`axis to ${to} in place of the chosen ${max}`] : []),
    ...(isOut ? [`marks from ${low} to ${high} on an axis from ${from} to ${to}`] : []),
    ...(filled < 0.18 && !isWhole ? [`marks fill ${Math.round(100 * filled)} % of the plot`] : []),
  ];
}
