// The unit that an agent sends, as `unit` or in all of its texts, is the one in which the chart prints its figures.
// Either its cells and labels print that unit, or it stands beside the figures, in a caption.

import { type Fields, optionalText } from "../../chartInput/inputChecks";
import { type ChartModel, cellNumber } from "../../kernel/model/chartModel";
import { figureWithUnit, isSameUnit, unitIn } from "../../sheetGrid/units";
import { printedUnits, withUnitBeside } from "./printedUnits";
import { inTermsOfChart, linesOver, type SentRow, sentRows } from "./sentRows";

/** The chart in the unit that was sent, and the update with its figures as an agent would read them in that chart. */
export function inSentUnit(chart: ChartModel, update: Fields, storedInput?: Fields): [ChartModel, Fields] {
  const { unit: given, ...others } = update;
  const rows = sentRows(chart, update);
  const { title, subtitle: { text: subtitle } = {}, axes } = chart.spec;
  // The user may have changed the subtitle since the chart was made in its unit, but "after the €2bn merger" is none.
  const power = usualPower(chart, rows);
  const distance = (caption: unknown) => Math.abs(unitIn(String(caption ?? "")).power - power);
  const units = [storedInput?.unit, subtitle].sort((a, b) => distance(a) - distance(b));
  const captions = [...units, title?.text, axes?.y?.title?.text].map((text) => String(text ?? ""));
  const name = optionalText(given, "unit") || unitOfAll(rows, captions);
  const printed = printedUnits(chart);
  // Without a unit, numbers mean what those of the chart mean.
  if (!name) return [chart, inTermsOfChart(update, rows, { printed, captions })];

  const unit = unitIn(name);
  if (printed.some((each) => isSameUnit(each, unit)))
    return [chart, inTermsOfChart(others, rows, { printed, captions: [name], ofNumbers: unit })];

  // Without figures, only those in the same currency can be converted.
  const isOther = printed.some(({ sign }) => rows.length > 0 || sign === unit.sign);
  const target = isOther ? withUnitBeside(chart, unit, linesOver(chart, rows)) : chart;
  const next = { ...inTermsOfChart(others, rows, { printed: [], captions: [name] }), unit: name };
  // `unit` alone never changes a subtitle that the user has written. Labels say "%" themselves.
  const isUnsaid = (isOther || !given) && unit.sign !== "%" && !isSameUnit(unitIn(subtitle ?? ""), unit);
  const isOfUser = subtitle && subtitle !== storedInput?.unit;
  return [target, isUnsaid && isOfUser ? { subtitle: `${subtitle}, ${name}`, ...next } : next];
}

/**
 * The power of ten of the unit in which the sent amounts are about as large as the present figures. Without amounts it is
 * NaN, which leaves the captions in their order.
 */
function usualPower({ table }: ChartModel, rows: readonly SentRow[]): number {
  const amounts = rows.flatMap(({ cells }) =>
    cells.flatMap((cell) => {
      const { count = 0, unit } = figureWithUnit(cell) ?? {};
      return unit ? count * 10 ** unitIn(unit).power : [];
    }),
  );
  const [sent, present] = [amounts, table.values.flat().map(cellNumber)].map((figures) =>
    Math.max(...figures.filter(Number.isFinite).map(Math.abs)),
  );
  return Math.log10(sent / present);
}

/** The unit that all figures have as texts, unless a caption names it. */
function unitOfAll(rows: readonly SentRow[], captions: readonly string[]): string | undefined {
  const units = rows.flatMap(({ cells }) => cells.flatMap((cell) => figureWithUnit(cell)?.unit ?? []));
  const [name] = units;
  if (!name) return undefined;
  const isThat = (other: string) => isSameUnit(unitIn(other), unitIn(name));
  return units.every(isThat) && !captions.some(isThat) ? name : undefined;
}
