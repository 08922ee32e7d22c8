import { samePlain } from "../../base/plainCopy";
import type { Table, TableSeries } from "../../kernel/model/chartModel";
import { timestampId } from "../../models/gantt/ganttEdits";
import type { GridContent } from "../gridTypes";
import { contentOf, editedBeyondOneCell } from "./contentEdits";
import { KnownLines, type NamedLine } from "./knownLines";
import { holdOnlyWords, idsOfSlots } from "./seriesRows";
import { isFlipped, isPointLayout, sheetCellOfTableIndex } from "./sheetData";
import { type KnownTable, movesBetween, pointCount, type TableKeys } from "./tableKeys";

/** The keys of a sheet's lines; without them, lines are identified by their positions. */
export type SheetLines = Pick<GridContent, "rows" | "cols">;

interface NamedParts {
  categories: readonly string[];
  series: readonly Pick<TableSeries, "name" | "pointLabels">[];
}

/** Recognises the rows and columns of a sheet, from one filling to the next. */
export class SheetReading {
  readonly #first: Table;
  #slotIds: Map<number, string>;
  #categories: KnownLines;
  #series: KnownLines;
  #points: KnownLines;
  /** What a single edit has replaced, until it is undone. */
  #replaced: unknown;
  /** In plans and agendas, rows keep their ids when they are moved. */
  #rowIds: string[] | undefined;

  constructor(table: Table, lines?: SheetLines) {
    this.#first = table;
    const named = namedParts(table, placesInSheet(table), upright(table, lines));
    this.#slotIds = new Map(table.series.map(({ id }, slot) => [slot, id]));
    this.#categories = new KnownLines(named.categories);
    this.#series = new KnownLines(named.series);
    this.#points = new KnownLines(named.points);
    this.#rowIds = table.textColumns && table.series.map(({ id }) => id);
  }

  /** For reading a sheet once without changing this object. */
  copy(): SheetReading {
    const copy = new SheetReading(this.#first);
    copy.#slotIds = new Map(this.#slotIds);
    copy.#categories = this.#categories.copy();
    copy.#series = this.#series.copy();
    copy.#points = this.#points.copy();
    copy.#replaced = this.#replaced;
    copy.#rowIds = this.#rowIds && [...this.#rowIds];
    return copy;
  }

  /** `places` are the rows and columns of the upright sheet from which the parts of the table were read. */
  recognise(table: NamedParts, places: TableKeys, lines?: SheetLines): TableKeys {
    const named = namedParts(table, places, lines);
    const { categories, series } = named;
    const points = this.#points.recognise(named.points, false);
    // "Release Q2" is one activity, also when the next plan begins with it.
    const mayBePeriods = this.#rowIds === undefined;
    const [columns, rows, oldRows] = [this.#categories, this.#series, this.#series.copy()];
    const isBack = rows.knows(series) && columns.knows(categories);
    const isTransposed =
      !isBack &&
      rows.countNamed(categories) + columns.countNamed(series) >
        rows.countNamed(series) + columns.countNamed(categories);
    return {
      series: isTransposed ? rows.transposed(series, columns) : rows.recognise(series, mayBePeriods),
      categories: isTransposed ? columns.transposed(categories, oldRows) : columns.recognise(categories),
      ...(places.points && { points: places.points.map(({ length }) => points.splice(0, length)) }),
    };
  }

  /** The id of each row that holds a series, given its position and its key. */
  idsOf(slots: readonly number[], keys: readonly number[], emptySlots?: readonly number[]): string[] {
    const ids = this.#rowIds;
    if (!ids) return idsOfSlots(this.#slotIds, slots, emptySlots);
    return keys.map((key) => {
      ids[key] ??= timestampId("r");
      return ids[key];
    });
  }

  /** How many series of this name the sheet was filled with. */
  countFormer(seriesName: string): number {
    return this.#first.series.filter(({ name }) => name === seriesName).length;
  }

  /** True once a single edit has written into more than one cell, until it is undone. Call it once for each reading. */
  isReplaced(previous: KnownTable, read: KnownTable): boolean {
    const [[before], [now]] = [previous, read];
    if (this.#replaced && samePlain(this.#replaced, contentOf(now))) this.#replaced = undefined;
    else if (editedBeyondOneCell(before, now, movesBetween(previous, read)))
      this.#replaced ??= contentOf(before);
    return this.#replaced !== undefined;
  }

  /** True for a text field in the records of a custom chart, whose cells are not to be read as numbers. */
  takesWords(seriesId: string): boolean {
    return holdOnlyWords(this.#first.values[this.#first.series.findIndex(({ id }) => id === seriesId)] ?? []);
  }
}

/**
 * For a table without a sheet: its parts are recognised by their names, else by their positions. The series of a
 * linked range are only numbered, and get the ids that the chart has for them.
 */
export function recognisedTable(known: Table, table: Table, isLinked: boolean): KnownTable {
  const reading = new SheetReading(known);
  const keys = reading.recognise(table, placesInSheet({ ...table, sheetLayout: known.sheetLayout }));
  if (!isLinked) return [table, keys];
  const ids = reading.idsOf([...table.series.keys()], keys.series);
  return [{ ...table, series: table.series.map((series, row) => ({ ...series, id: ids[row] })) }, keys];
}

/** The lines of the sheet with its series in rows. */
export function upright(table: Table, lines: SheetLines | undefined): SheetLines | undefined {
  return lines && isFlipped(table) ? { rows: lines.cols, cols: lines.rows } : lines;
}

function placesInSheet(table: Table): TableKeys {
  const { sheetFlipped: _, ...unflipped } = table;
  const rowOf = (series: number, index: number) => sheetCellOfTableIndex(unflipped, series, index).r;
  return {
    categories: table.categories.map((_, index) => index + 1),
    series: table.series.map((_, series) => rowOf(series, 0)),
    ...(isPointLayout(table.sheetLayout) && {
      points: table.series.map((_, series) =>
        Array.from({ length: pointCount(table, series) }, (_, index) => rowOf(series, index)),
      ),
    }),
  };
}

function namedParts({ categories, series }: NamedParts, places: TableKeys, lines?: SheetLines) {
  const inColumn = (name: string, place: number): NamedLine => ({ name, line: lines?.cols[place] ?? place });
  const inRow = (name: string, place: number): NamedLine => ({ name, line: lines?.rows[place] ?? place });
  return {
    categories: places.categories.map((place, i) => inColumn(categories[i], place)),
    series: places.series.map((place, i) => inRow(series[i].name, place)),
    // Points of several series may share a name.
    points: (places.points ?? []).flatMap((rows, i) =>
      rows.map((place, index) => {
        const label = series[i].pointLabels?.[index];
        return inRow(label ? JSON.stringify([series[i].name, label]) : "", place);
      }),
    ),
  };
}
