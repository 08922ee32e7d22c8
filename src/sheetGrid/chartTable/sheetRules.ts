// How edits of a chart's datasheet differ from those of any other sheet.
import { ganttSampleModel } from "../../kernel/factory/ganttSample";
import type { Table } from "../../kernel/model/chartModel";
import type { CellPos, CellText, GridData, SheetGridOptions } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { measureOf } from "../units";
import { pastedDays, type SheetSpec, typedDay } from "./daysWithYears";
import { inTermsOf } from "./inTermsOf";
import { SERIES_NAME_COLUMN } from "./pastedPoints";
import { pastedTexts } from "./pastedTable";
import { isPointLayout, totalsLine, transpose } from "./sheetData";

type SheetRules = Required<
  Pick<SheetGridOptions, "reservedLine" | "adaptPaste" | "adaptTyped" | "textsToKeep">
>;

export function sheetRules(
  getTable: () => Table,
  getData: () => GridData,
  getSpec: () => SheetSpec,
): SheetRules {
  const reservedLine = () => totalsLine(getTable(), getData());
  const present = () => ({ table: getTable(), spec: getSpec(), data: getData() });
  return {
    reservedLine,
    adaptPaste(block, at) {
      const sheet = present();
      const { type, gantt } = sheet.spec;
      const isSample = gantt?.sample;
      const texts = pastedTexts(block, at, { ...sheet, type, isSample, bases: reservedLine() });
      return type === "gantt" ? pastedDays(texts, at, sheet) : texts;
    },
    adaptTyped(cell, text, before) {
      const { type, gantt } = getSpec();
      if (type === "gantt") {
        // The dates of the sample plan say nothing about those that are typed over them.
        const isSample = gantt?.sample && ganttSampleModel().table.values.flat().includes(before);
        return typedDay(text, cell, isSample ? "" : before, present());
      }
      if (!isFigureCell(getTable(), cell)) return text;
      const isReplaced =
        typedNumber(before) !== undefined && ["", measureOf(before)].includes(measureOf(text));
      const usual = isReplaced ? before : figureBeside(getTable(), getData(), cell);
      return inTermsOf(usual, text, {}, getData()[cell.r] ?? []);
    },
    textsToKeep: (kind, at, count) =>
      kind === "rows" && isPointLayout(getTable().sheetLayout) ? seriesNameBelow(getData(), at, count) : [],
  };
}

function isFigureCell({ sheetLayout, textColumns }: Table, { r, c }: CellPos): boolean {
  if (textColumns || c === 0) return false;
  return sheetLayout === "slices"
    ? c === 1
    : r > 0 && !(isPointLayout(sheetLayout) && c === SERIES_NAME_COLUMN);
}

/**
 * What a figure is meant like in an empty cell, or in place of "n/a" or another currency: the last one in its row, if each
 * row has one unit, else in its column.
 */
function figureBeside(table: Table, data: GridData, cell: CellPos): string {
  const isOther = (text: string, at: CellPos) =>
    typedNumber(text) !== undefined && isFigureCell(table, at) && !(at.r === cell.r && at.c === cell.c);
  const rows = data.map((row, r) => row.map((text, c) => (isOther(text, { r, c }) ? text : "")));
  const isInOneUnit = (line: string[]) => new Set(line.filter(Boolean).map(measureOf)).size < 2;
  const lastIn = (lines: GridData, at: number) => lines.every(isInOneUnit) && lines[at]?.findLast(Boolean);
  return lastIn(rows, cell.r) || lastIn(transpose(rows), cell.c) || "";
}

/** The name of a series is in its first row. When that row is deleted, the next row of the series takes it over. */
function seriesNameBelow(data: GridData, at: number, count: number): CellText[] {
  const nameOf = (r: number) => data[r]?.[SERIES_NAME_COLUMN]?.trim();
  const names = Array.from({ length: count }, (_, i) => nameOf(at + i)).filter(Boolean);
  const r = at + count;
  const isOrphan = names.length > 0 && data[r]?.some((text) => text.trim()) && !nameOf(r);
  return isOrphan ? [{ r, c: SERIES_NAME_COLUMN, text: names[names.length - 1] ?? "" }] : [];
}
