// A chart's datasheet without a page: what the panel and the editor do with each change, over the same parts.
import { EditedDocument } from "../chartEditor/core/document";
import { SheetEdits } from "../chartEditor/data/sheetEdits";
import type { ChartModel, Table } from "../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../kernel/model/palette";
import { buildTableFromSheet } from "../sheetGrid/chartTable/readBack";
import {
  buildGridData,
  flipSheet,
  isFlipped,
  sheetTable,
  transpose,
} from "../sheetGrid/chartTable/sheetData";
import { sheetGridOptions } from "../sheetGrid/chartTable/sheetOptions";
import { SheetReading } from "../sheetGrid/chartTable/sheetReading";
import { paste } from "../sheetGrid/grid/clipboard";
import {
  clearSelectionContents,
  deleteLines,
  flipGrid,
  insertLines,
  transposeSheet,
  writeTyped,
} from "../sheetGrid/grid/edits";
import type { EditedSheet } from "../sheetGrid/grid/gridState";
import { selectionAt } from "../sheetGrid/grid/selection";
import type { GridData, LineKind } from "../sheetGrid/gridTypes";
import { SheetModel } from "../sheetGrid/model/sheetModel";

export type OpenSheet = ReturnType<typeof openSheet>;

/**
 * Opens the sheet of a chart. Rows and columns are those of a sheet with its series in rows, also when the chart has
 * its own the other way round; they are found by the text in their first cell.
 */
export function openSheet(chart: ChartModel) {
  const document = new EditedDocument(chart, { onChange: () => {}, onStepBoundary: () => {} });
  const edits = new SheetEdits();
  let table: Table = sheetTable(document.sheet);
  let data: GridData = [];
  const model = new SheetModel({ maxRows: 1000, maxCols: 100, defaultRowHeight: 26, defaultColWidth: 100 });

  const fill = () => {
    table = sheetTable(document.sheet);
    model.setData(buildGridData(table));
    ({ data } = model.getContent());
    reading = new SheetReading(table, model.getContent());
    edits.begin(document.sheet);
  };
  let reading = new SheetReading(table);
  fill();

  const grid: EditedSheet = {
    model,
    options: sheetGridOptions({
      getTable: () => table,
      getData: () => data,
      getSpec: () => document.sheet.spec,
      onFlip() {
        flipGrid(grid, () => {
          table = flipSheet(table);
        });
      },
    }),
    changed() {
      model.recalcFormulas();
      const content = model.getContent();
      ({ data } = content);
      table = buildTableFromSheet(data, table, reading, content);
      const { model: next, known } = edits.withTable(document.sheet, table, DEFAULT_PALETTE);
      document.replace(next);
      edits.applied({ model: document.sheet, known });
    },
  };
  const isTurned = isFlipped(table);
  const turnedKind = (kind: LineKind): LineKind => (isTurned ? (kind === "rows" ? "cols" : "rows") : kind);
  const texts = (): GridData => (isTurned ? transpose(data) : data.map((row) => [...row]));
  const lineOf = (kind: LineKind, name: string) => {
    const names = kind === "cols" ? texts()[0] : texts().map(([first]) => first);
    const line = names.indexOf(name);
    if (line < 0) throw new Error(`No "${name}" among ${names.join(", ")}`);
    return line;
  };

  return {
    document,
    get table() {
      return document.sheet.table;
    },
    get spec() {
      return document.sheet.spec;
    },
    /** The chart's table in lines: categories, then a series with its values in each. */
    shown() {
      const { categories, series, values } = document.sheet.table;
      return [categories.join("|"), ...series.map(({ name }, row) => [name, ...values[row]].join("|"))];
    },
    texts,
    lineOf,
    insert: (kind: LineKind, at: number) => insertLines(grid, turnedKind(kind), { at, count: 1 }),
    delete: (kind: LineKind, name: string) =>
      deleteLines(grid, turnedKind(kind), { at: lineOf(kind, name), count: 1 }),
    type: (r: number, c: number, text: string) =>
      writeTyped(grid, isTurned ? { r: c, c: r } : { r, c }, text),
    /** Pastes lines, whose cells may be separated by "|". */
    paste(lines: readonly (string | string[])[], { r, c } = { r: 0, c: 0 }) {
      const rows = lines.map((line) => (typeof line === "string" ? line.split("|") : line));
      grid.selection = selectionAt(isTurned ? { r: c, c: r } : { r, c });
      paste(grid, isTurned ? transpose(rows) : rows);
    },
    transpose: () => transposeSheet(grid),
    /** Selects all and presses Delete. */
    clear() {
      const last = { r: model.maxRows - 1, c: model.maxCols - 1 };
      grid.selection = { anchor: { r: 0, c: 0 }, active: last, mode: "rows" };
      clearSelectionContents(grid);
    },
    undo() {
      model.undo();
      grid.changed();
    },
    /** Closes the sheet and opens it again. */
    reopen: fill,
  };
}
