// The figures of an update, in the forms in which agents send them: 1.2, "1.2", "€1.2m" and "1,2 Mio. €".

import { fieldsOf } from "../../base/fieldsOf";
import { seriesNames } from "../../chartInput/chartTableToInput";
import type { Fields } from "../../chartInput/inputChecks";
import type { ChartModel, TableSeries } from "../../kernel/model/chartModel";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { inNotationOfCells } from "../../sheetGrid/chartTable/blockNotation";
import { figureWithUnit, isSameUnit, times, type Unit, unitIn } from "../../sheetGrid/units";
import type { PrintedUnit } from "./printedUnits";

export interface SentRow {
  /** Of its series; empty where rows hold categories. */
  name: string;
  cells: unknown[];
  /** A line over columns has a unit of its own. */
  isLine: boolean;
  /** The chart has a series with this name, or a line over columns in its place. */
  isKnown: boolean;
}

/** None where no figures are sent: the cells of a plan are dates. */
export function sentRows(chart: ChartModel, { table, chart_type }: Fields): SentRow[] {
  const { values } = fieldsOf(table);
  const isPlan = (chart_type ?? chart.spec.type) === "gantt";
  const rows: unknown[] = Array.isArray(values) && !isPlan ? values : [];
  if (!rows.every((cells) => Array.isArray(cells))) return [];
  const names = seriesNames(table).map(String);
  const { series } = chart.table;
  const lines = linesOver(chart);
  return inNotationOfTexts(rows).map((cells, row) => {
    const name = names.length === rows.length ? names[row] : "";
    const isKnown = series.some((each) => each.name === name) || lines.includes(series[row]);
    return { name, cells, isLine: lines.some((line) => line.name === name), isKnown };
  });
}

/** The lines over columns that are still there with these rows. */
export function linesOver({ table, spec }: ChartModel, rows: readonly SentRow[] = []): TableSeries[] {
  return table.series.filter(
    (series) =>
      isSecondaryLineSeries(spec, series.id) &&
      (rows.length === 0 || rows.some(({ name }) => name === series.name)),
  );
}

/** Beside "2.345,6", the text "2.411" is no fraction. Without a decimal comma, agents write as in English. */
function inNotationOfTexts(rows: unknown[][]): unknown[][] {
  const texts = rows.map((row) => row.map((cell) => (typeof cell === "string" ? cell : "")));
  if (!texts.flat().some((text) => /\d,\d{1,2}(?!\d)/.test(text))) return rows;
  const read = inNotationOfCells(texts);
  return rows.map((row, r) => row.map((cell, c) => read[r][c] || cell));
}

interface KnownUnits {
  /** Those in the chart's cells and labels. */
  printed: readonly PrintedUnit[];
  /** Texts that may name the unit of all figures. */
  captions: readonly string[];
  /** The unit of plain numbers, if that isn't the one in which agents read the chart. */
  ofNumbers?: Unit;
}

/** The update with its figures as agents would read them in the chart. */
export function inTermsOfChart(update: Fields, rows: readonly SentRow[], known: KnownUnits): Fields {
  if (rows.length === 0) return update;
  const values = rows.map((row) => row.cells.map((cell) => cellInTermsOf(cell, row, known)));
  return { ...update, table: { ...fieldsOf(update.table), values } };
}

function cellInTermsOf(cell: unknown, row: SentRow, { printed, captions, ofNumbers }: KnownUnits): unknown {
  const figure = figureWithUnit(cell);
  if (!figure) return cell;
  const { count, unit: name } = figure;
  const unit = name ? unitIn(name) : row.isLine ? undefined : ofNumbers;
  if (!unit) return count;
  const converted = (power: number) => times(count, 10 ** (unit.power - power));
  const own = printed.find(({ sign }) => sign === unit.sign);
  // The datasheet knows "€5" and "5%", but would read "€2.1m" as two euros.
  if (own) return own.toldPower > 0 || unit.power > 0 ? converted(own.toldPower) : cell;
  // Without a currency, "12 m" may be metres.
  const named = [row.name, ...captions]
    .map(unitIn)
    .find((each) => isSameUnit(each, unit) || (unit.sign && each.sign === unit.sign));
  if (named) return converted(named.power);
  // Beside plain numbers, or in their place, "13%" is one of them.
  const isPlain = row.isKnown || row.cells.some((each) => typeof each === "number");
  return unit.sign === "%" && isPlain ? count : cell;
}
