import type { Table } from "../../kernel/model/chartModel";
import { namesPeriod } from "../../kernel/values/categories";
import { parseGanttDate } from "../../kernel/values/dateInput";
import type { CellStyle, GridData, SheetGridOptions } from "../gridTypes";
import { blockParts, isFilled, withoutEmptyLines } from "./blockParts";
import { isUnchanged } from "./changedFigures";
import { planColumnKind, type SheetSpec } from "./daysWithYears";
import { canFlip, flipSheet, isFlipped, totalsLine } from "./sheetData";
import { sheetRules } from "./sheetRules";

const GRID_BLUE: CellStyle = {
  bg: "var(--pv-primary)",
  color: "var(--pv-primary-foreground)",
  fontWeight: "600",
};
const TOTAL_ROW: CellStyle = { bg: "var(--pv-blue-600-a5)", color: "var(--pv-slate-500)" };
const UNREAD_DATE: CellStyle = { color: "var(--pv-danger)" };
const FIRST_COLUMN: CellStyle = { bg: "var(--pv-blue-600-a16)", fontWeight: "500" };

export interface ChartSheetHost {
  getTable(): Table;
  getData(): GridData;
  onFlip?(flipped: Table): void;
  /** What typed texts and pasted tables are read for. */
  getSpec?(): SheetSpec;
}

/**
 * The options that make a grid a chart's datasheet: its headers, its edits, and the corner that swaps rows and
 * columns.
 */
export function sheetGridOptions({
  getTable,
  getData,
  onFlip,
  getSpec = () => ({ type: "custom" }),
}: ChartSheetHost): SheetGridOptions {
  /** Cells for dates that hold something else are marked. */
  const isUnreadDate = (r: number, c: number) => {
    const text = r > 0 && getData()[r]?.[c]?.trim();
    return text && planColumnKind(getTable(), getSpec(), c) !== "text" && !parseGanttDate(text);
  };
  const rules = sheetRules(getTable, getData, getSpec);
  /** The table that a press on the first cell has swapped. Any edit replaces it. */
  let swapped: Table | undefined;
  return {
    ...rules,
    adaptPaste(block, at) {
      // Whoever presses the first cell only to paste there doesn't mean to swap anything.
      const isJustSwapped = at.r === 0 && at.c === 0 && getTable() === swapped;
      const texts = rules.adaptPaste(block, at);
      if (!isJustSwapped || (isMeantFor(getTable(), block) && !isUnchanged(texts, getData()))) return texts;
      onFlip?.(flipSheet(getTable()));
      return rules.adaptPaste(block, at);
    },
    frozenRows: getTable().sheetLayout === "slices" ? 0 : 1,
    getCellStyle: (r, c) => (isUnreadDate(r, c) ? UNREAD_DATE : sheetCellStyle(getTable(), getData(), r, c)),
    onCellPress(r, c) {
      if (r !== 0 || c !== 0 || !onFlip || !canFlip(getTable())) return false;
      // In an emptied sheet, there is nothing but a place to paste at.
      if (!getData().flat().some(isFilled)) return false;
      const flipped = flipSheet(getTable());
      swapped = getTable() === swapped ? undefined : flipped;
      onFlip(flipped);
      return true;
    },
  };
}

/** Tells whether a table has the known series, or else no periods, where the sheet has its series. */
function isMeantFor(table: Table, block: GridData): boolean {
  const filled = withoutEmptyLines(block);
  if (filled.length < 2 || filled[0].length < 2) return false;
  const { columnNames = [], rowNames = [] } = blockParts(filled);
  const [series, categories] = isFlipped(table) ? [columnNames, rowNames] : [rowNames, columnNames];
  const isKnown = (name: string) => table.series.some((each) => each.name === name.trim());
  const known = series.filter(isKnown).length - categories.filter(isKnown).length;
  return (known || categories.filter(namesPeriod).length - series.filter(namesPeriod).length) > 0;
}

function sheetCellStyle(table: Table, data: GridData, r: number, c: number): CellStyle | undefined {
  if (r === 0 && table.sheetLayout !== "slices") {
    if (c > 0 || !canFlip(table)) return GRID_BLUE;
    return { ...GRID_BLUE, diagonal: isFlipped(table) ? ["Category", "Series"] : ["Series", "Category"] };
  }
  const totals = totalsLine(table, data);
  if (totals && (totals.kind === "cols" ? c : r) === totals.at) return TOTAL_ROW;
  return c === 0 ? FIRST_COLUMN : undefined;
}
