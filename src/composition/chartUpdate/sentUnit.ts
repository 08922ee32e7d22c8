// A number that an agent sends means what a number in that cell meant when it was read. A text says itself what it is.
// `unit` names the unit of all figures that are sent with it.

import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy, samePlain } from "../../base/plainCopy";
import { seriesNames } from "../../chartInput/chartTableToInput";
import { type Fields, optionalText } from "../../chartInput/inputChecks";
import type { ChartModel, NumberFormat } from "../../kernel/model/chartModel";
import { hasUnit, labelFormatRole } from "../../kernel/model/inheritedFormat";
import { isSecondaryLineSeries, seriesLabelKind } from "../../kernel/model/seriesSettings";
import { inNotationOfCells } from "../../sheetGrid/chartTable/blockNotation";
import { labelFormat } from "./presentInput";
import { countWithUnit, type Unit, unitIn } from "./units";

/**
 * The update with its figures in the unit in which agents read those of the chart. If neither cells nor labels have the
 * one that was sent, the chart comes back without theirs.
 */
export function inSentUnit(
  chart: ChartModel,
  { unit: given, ...update }: Fields,
  storedInput?: Fields,
): [ChartModel, Fields] {
  const { values, ...table } = fieldsOf(update.table);
  // The cells of a plan are dates.
  const hasFigures = Array.isArray(values) && (update.chart_type ?? chart.spec.type) !== "gantt";
  const rows = hasFigures ? inNotationOfTexts(values) : [];
  const isInside = hasUnitsInside(chart, storedInput);
  const caption = String(storedInput?.unit || (chart.spec.subtitle?.text ?? ""));
  const ofAll = otherUnit(rows.flat(), caption);
  const unit = optionalText(given, "unit") || (isInside ? undefined : ofAll);
  const sent = unitIn(unit ?? ofAll ?? "");
  const inside = isInside ? toldUnits(chart) : [];
  const own = inside.find(({ sign }) => sign === sent.sign);
  const next = { ...update, ...(!own && (unit ?? given) !== undefined && { unit: unit ?? given }) };
  if (rows.length === 0) return [chart, next];

  const factor = unit && own ? 10 ** (sent.power - own.power) : 1;
  const names = seriesNames(update.table).map(String);
  const told = [...inside, unitIn(unit ?? caption)];
  const lines = chart.table.series.filter(({ id }) => isSecondaryLineSeries(chart.spec, id));
  const plain = rows.map((row, r) => {
    const name = names.length === rows.length ? names[r] : "";
    // A line over columns has a unit of its own.
    const times = lines.some((line) => line.name === name) ? 1 : factor;
    const known = [unit ?? caption, name];
    return Array.isArray(row) ? row.map((cell: unknown) => inUnit(cell, known, told, times)) : row;
  });
  const isOther = isInside && sent.sign !== "" && !own;
  return [isOther ? withoutUnits(chart, names) : chart, { ...next, table: { ...table, values: plain } }];
}

/**
 * Whether cells or labels have the units of the figures. Agents write them beside the figures, in the subtitle: their
 * labels add no more than "%".
 */
export function hasUnitsInside(chart: ChartModel, storedInput?: Fields): boolean {
  const isOfUser = ({ prefix, suffix, magnitude }: NumberFormat) => prefix || magnitude || suffix !== "%";
  return !storedInput || unitFormats(chart).some(isOfUser);
}

function unitFormats(chart: ChartModel): NumberFormat[] {
  const { formats = [], series } = chart.table;
  const printed = [...formats.flat(), ...series.map(({ id }) => labelFormat(chart, id))];
  return printed.flatMap((each) => (each && hasUnit(each) ? each : []));
}

/** The units in which agents read figures. Those that labels scale are told in full. */
function toldUnits(chart: ChartModel): Unit[] {
  return unitFormats(chart).map(({ prefix = "", suffix = "", magnitude = 0 }) => {
    const { sign, power } = unitIn(`${prefix} ${suffix}`);
    return { sign, power: magnitude > 0 ? 0 : power };
  });
}

/** The unit that all figures have, unless the caption names it. */
function otherUnit(cells: readonly unknown[], caption: string): string | undefined {
  const units = cells
    .filter((cell) => !isGapOrTotal(cell))
    .map((cell) => countWithUnit(cell)?.unit || undefined);
  const [unit] = units;
  const isSame = (other?: string) => unit !== undefined && other !== undefined && isSameUnit(unit, other);
  return units.every(isSame) && !isSame(caption) ? unit : undefined;
}

const isGapOrTotal = (cell: unknown) => cell === null || /^\s*(?:total|e)?\s*$/i.test(String(cell));
const isSameUnit = (a: string, b: string) => samePlain(unitIn(a), unitIn(b));

function inUnit(cell: unknown, known: readonly string[], told: readonly Unit[], factor: number): unknown {
  const times = (count: number, by: number) => Number((count * by).toPrecision(12));
  if (typeof cell === "number") return times(cell, factor);
  const figure = countWithUnit(cell);
  if (!figure) return cell;
  if (!figure.unit || known.some((caption) => isSameUnit(caption, figure.unit)))
    return times(figure.count, factor);
  // The datasheet would read "€2.1m" as two euros.
  const { sign, power } = unitIn(figure.unit);
  // Without a currency, "12 m" may be metres.
  const own = told.find((unit) => sign !== "" && unit.sign === sign);
  return own && own.power !== power ? times(figure.count, 10 ** (power - own.power)) : cell;
}

/** Beside "2.345,6", the text "2.411" is no fraction. Without a decimal comma, agents write as in English. */
function inNotationOfTexts(rows: readonly unknown[]): readonly unknown[] {
  const cells = rows.map((row): unknown[] => (Array.isArray(row) ? row : []));
  const texts = cells.map((row) => row.map((cell) => (typeof cell === "string" ? cell : "")));
  if (!texts.flat().some((text) => /\d,\d{1,2}(?!\d)/.test(text))) return rows;
  const read = inNotationOfCells(texts);
  return rows.map((row, r) => (Array.isArray(row) ? cells[r].map((cell, c) => read[r][c] || cell) : row));
}

/** The chart without units in its cells and labels. Lines with an axis of their own keep theirs, if they are sent again. */
function withoutUnits(chart: ChartModel, sentNames: readonly string[]): ChartModel {
  const { table, spec } = plainCopy(chart);
  const losesUnit = (row: number) =>
    !isSecondaryLineSeries(spec, table.series[row].id) || !sentNames.includes(table.series[row].name);
  // Of 0.125, "12.5%" shows three decimals.
  const plain = (each: NumberFormat | null) =>
    each && hasUnit(each) ? { decimals: (each.decimals ?? 0) - (each.magnitude ?? 0) } : each;
  const formats = table.formats?.map((cells, row) => (losesUnit(row) ? cells.map(plain) : cells));
  const { labels, axes, series = {} } = spec;
  const ofSeries = table.series.flatMap(({ id }, row) =>
    losesUnit(row) ? [series[id]?.values, labels?.[seriesLabelKind(spec, id)]] : [],
  );
  const showsShares = labelFormatRole(spec, "segments") === "share";
  const owners = showsShares ? [] : [axes?.y?.labels, ...ofSeries];
  for (const owner of [labels?.totals, ...owners])
    if (typeof owner?.format === "object" && hasUnit(owner.format)) delete owner.format;
  for (const name of ["value", "total"] as const) {
    const format = spec.formats?.[name];
    if (typeof format === "object" && hasUnit(format)) spec.formats = { ...spec.formats, [name]: {} };
  }
  return { table: { ...table, ...(formats && { formats }) }, spec };
}
