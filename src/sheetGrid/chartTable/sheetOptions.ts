import { samePlain } from "../../base/plainCopy";
import type { Table } from "../../kernel/model/chartModel";
import { parseGanttDate } from "../../kernel/values/dateInput";
import type { CellStyle, GridData, SheetGridOptions } from "../gridTypes";
import { isFilled } from "./blockParts";
import { isUnchanged } from "./changedFigures";
import { planColumnKind, type SheetSpec } from "./daysWithYears";
import { hasSeriesAcross } from "./pastedTable";
import { canFlip, isFlipped, totalsLine } from "./sheetData";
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
  /** Swaps the sheet's rows and columns, as `flipSheet` does. */
  onFlip?(): void;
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
  /** The table that was pasted at the first cell last. */
  let pasted: GridData | undefined;
  return {
    ...rules,
    adaptPaste(block, at) {
      if (at.r !== 0 || at.c !== 0 || !onFlip || !canFlip(getTable())) return rules.adaptPaste(block, at);
      // Whoever presses the first cell only to paste there doesn't mean to swap anything.
      if (getTable() === swapped) onFlip();
      // An emptied sheet begins anew.
      const wasAcross = isFlipped(getTable()) && getData().flat().some(isFilled);
      const isAcross = hasSeriesAcross(block, getTable(), getSpec().type) ?? wasAcross;
      const isNextPaste = pasted !== undefined && !samePlain(block, pasted);
      pasted = block;
      if (isAcross !== isFlipped(getTable())) {
        onFlip();
        // Whoever pastes first one table and then its figures the other way round wants to turn the chart.
        if (isNextPaste && isUnchanged(rules.adaptPaste(block, at), getData())) onFlip();
      }
      return rules.adaptPaste(block, at);
    },
    frozenRows: getTable().sheetLayout === "slices" ? 0 : 1,
    getCellStyle: (r, c) => (isUnreadDate(r, c) ? UNREAD_DATE : sheetCellStyle(getTable(), getData(), r, c)),
    onCellPress(r, c) {
      if (r !== 0 || c !== 0 || !onFlip || !canFlip(getTable())) return false;
      // In an emptied sheet, there is nothing but a place to paste at.
      if (!getData().flat().some(isFilled)) return false;
      const isBack = getTable() === swapped;
      onFlip();
      swapped = isBack ? undefined : getTable();
      return true;
    },
  };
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
