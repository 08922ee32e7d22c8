// A number that an agent sends means what a number in that cell meant when it was read. A text says itself what it is.
// `unit` names the unit of all figures that are sent with it.

import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy, samePlain } from "../../base/plainCopy";
import { seriesNames } from "../../chartInput/chartTableToInput";
import { type Fields, optionalText } from "../../chartInput/inputChecks";
import type { Cell, ChartModel, NumberFormat } from "../../kernel/model/chartModel";
import { hasUnit, labelFormatRole } from "../../kernel/model/inheritedFormat";
import { neededDecimals } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { inNotationOfCells } from "../../sheetGrid/chartTable/blockNotation";
import { figureFormats, followNotation } from "../../sheetGrid/chartTable/notationChange";
import { labelFormat } from "./presentInput";
import { countWithUnit, type Unit, unitIn } from "./units";

/** A unit in which a chart prints figures. */
interface OwnUnit extends Unit {
  /** The power of ten in which agents read them: those that labels scale are told in full. */
  told: number;
}

/**
 * The update with its figures as agents read those of the chart. A chart that prints them in another unit comes back in
 * the one that was sent, which then stands beside its figures.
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
  const subtitle = chart.spec.subtitle?.text;
  const caption = String(storedInput?.unit || (subtitle ?? ""));
  const unit = optionalText(given, "unit") || unitOfAll(rows.flat(), caption);
  const sent = unitIn(unit ?? caption);
  const inside = hasUnitsInside(chart, storedInput) ? unitsInside(chart) : [];
  const own = unit && inside.find(({ sign, power }) => sign === sent.sign && power === sent.power);
  // Without figures, only those in the same currency can be converted.
  const isOther = unit && !own && inside.some(({ sign }) => hasFigures || sign === sent.sign);
  const next: Record<string, unknown> = { ...update };
  if (!own && (unit ?? given) !== undefined) next.unit = unit ?? given;
  // Figures that said their unit themselves need it beside them.
  const isUnsaid = unit && !own && (isOther || !given) && sent.sign !== "%";
  if (isUnsaid && subtitle && subtitle !== storedInput?.unit && !hasName(subtitle, unit))
    next.subtitle ??= `${subtitle}, ${unit}`;

  const names = seriesNames(update.table).map(String);
  const lines = chart.table.series.filter(({ id }) => isSecondaryLineSeries(chart.spec, id));
  const keepsLines = !hasFigures || lines.every(({ name }) => names.includes(name));
  const target = isOther ? withUnitBeside(chart, sent, keepsLines) : chart;
  const told = [...(isOther ? [] : inside.map(({ sign, told }) => ({ sign, power: told }))), sent];
  const plain = rows.map((row, r) => {
    const name = names.length === rows.length ? names[r] : "";
    // A line over columns has a unit of its own.
    const factor = own && !lines.some((line) => line.name === name) ? 10 ** (sent.power - own.told) : 1;
    const known = [unit ?? caption, name];
    return Array.isArray(row) ? row.map((cell: unknown) => inUnit(cell, known, told, factor)) : row;
  });
  return [target, hasFigures ? { ...next, table: { ...table, values: plain } } : next];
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

function unitsInside(chart: ChartModel): OwnUnit[] {
  return unitFormats(chart).map(({ prefix = "", suffix = "", magnitude = 0 }) => {
    const unit = unitIn(`${prefix} ${suffix}`);
    return { ...unit, told: magnitude > 0 ? 0 : unit.power };
  });
}

/** The unit that all figures have, unless the caption names it. */
function unitOfAll(cells: readonly unknown[], caption: string): string | undefined {
  const units = cells.flatMap((cell) => (typeof cell === "number" ? "" : (countWithUnit(cell)?.unit ?? [])));
  const [unit] = units;
  return unit && !hasName(caption, unit) && units.every((each) => isSameUnit(each, unit)) ? unit : undefined;
}

const isSameUnit = (a: string, b: string) => samePlain(unitIn(a), unitIn(b));
const hasName = (caption: string, unit: string) =>
  isSameUnit(caption, unit) || caption.split(/[^\p{L}]+/u).includes(unit);

const times = (count: number, factor: number) => Number((count * factor).toPrecision(12));

function inUnit(cell: unknown, known: readonly string[], told: readonly Unit[], factor: number): unknown {
  if (typeof cell === "number") return times(cell, factor);
  const figure = countWithUnit(cell);
  if (!figure) return cell;
  if (!figure.unit || known.some((caption) => hasName(caption, figure.unit)))
    return times(figure.count, factor);
  // The datasheet would read "€2.1m" as two euros.
  const { sign, power } = unitIn(figure.unit);
  // Without a currency, "12 m" may be metres.
  const own = told.find((unit) => sign !== "" && unit.sign === sign);
  return own && Math.max(own.power, power) > 0 ? times(figure.count, 10 ** (power - own.power)) : cell;
}

/** Beside "2.345,6", the text "2.411" is no fraction. Without a decimal comma, agents write as in English. */
function inNotationOfTexts(rows: readonly unknown[]): readonly unknown[] {
  const cells = rows.map((row): unknown[] => (Array.isArray(row) ? row : []));
  const texts = cells.map((row) => row.map((cell) => (typeof cell === "string" ? cell : "")));
  if (!texts.flat().some((text) => /\d,\d{1,2}(?!\d)/.test(text))) return rows;
  const read = inNotationOfCells(texts);
  return rows.map((row, r) => (Array.isArray(row) ? cells[r].map((cell, c) => read[r][c] || cell) : row));
}

/** The chart with its figures in this unit, and none in cells and labels. Lines with an axis of their own may keep theirs. */
function withUnitBeside(chart: ChartModel, { sign, power }: Unit, keepsLines: boolean): ChartModel {
  const { table: old, spec } = plainCopy(chart);
  const isKept = (row: number) => keepsLines && isSecondaryLineSeries(spec, old.series[row].id);
  const own = unitsInside(chart).find((each) => each.sign === sign);
  const factor = own ? 10 ** (own.told - power) : 1;
  const inSent = (cell: Cell) => (typeof cell === "number" ? times(cell, factor) : cell);
  const values = old.values.map((cells, row) => (isKept(row) ? cells : cells.map(inSent)));
  const decimals = neededDecimals(values.flatMap((cells, row) => (isKept(row) ? [] : cells)));
  const plain = (each: NumberFormat | null) => (each && hasUnit(each) ? { decimals } : each);
  const formats = old.formats?.map((cells, row) => (isKept(row) ? cells : cells.map(plain)));
  const table = { ...old, values, ...(formats && { formats }) };
  const showsShares = labelFormatRole(spec, "segments") === "share";
  const ofTotals = [spec.formats?.value, spec.formats?.total, spec.labels?.totals?.format];
  const ofBars = showsShares ? ofTotals : figureFormats(spec, false);
  const printed = [...ofBars, ...(keepsLines ? [] : figureFormats(spec, true))];
  for (const format of printed)
    if (typeof format === "object" && hasUnit(format))
      for (const name of Object.keys(format)) Reflect.deleteProperty(format, name);
  followNotation(spec, old, table, NO_MOVES);
  return { table, spec };
}
