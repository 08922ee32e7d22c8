import type PptxGenJS from "pptxgenjs";
import type { TableBorder, TableCell, TableElement, Theme } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { hasCellFills } from "../render/tableElement";
import { nameObject, type SlideSheet } from "./exportRecords";
import { exportFont, pointsToInches, pptxFrame, toPptxColor } from "./pptxUnits";
import { isNumericColumn, tableColumnWidths } from "./tableColumns";
import { bodyTextColor } from "./textLooks";
import { textRuns } from "./writeText";

/** A cell as it is drawn: the table's look for its place, then the cell's own. */
interface CellLook extends Required<Pick<TableCell, "fontSize" | "align" | "valign" | "inset" | "borders">> {
  color: string;
  fill?: string;
  bold?: boolean;
  italic?: boolean;
  uppercase?: boolean;
  letterSpacing?: number;
  lineSpacing: number;
}

export function writeTable(sheet: SlideSheet, table: TableElement) {
  const { theme } = sheet;
  const { rows, colWidths, header, style } = table;
  const columns = tableColumnCount({ rows });
  const fontSize = style.fontSize ?? 11;
  const hasHeader = header && !style.raw;
  const widths =
    colWidths?.length === columns ? colWidths : tableColumnWidths(rows, hasHeader, fontSize, table.w);
  const numeric = Array.from(
    { length: columns },
    (_, column) => !style.raw && isNumericColumn(rows, header, column),
  );
  const fontFace = exportFont(style.fontFamily ?? theme.fontBody);

  const cells = spannedCells(table, columns).map((row) =>
    row.map(({ row: r, column: c, rowSpan, colSpan, isHidden }): PptxGenJS.TableCell => {
      const own = table.cells?.[`${r},${c}`];
      const look = ownLook(placeLook(table, theme, r, numeric[c]), own);
      const { t, r: right, b, l } = look.borders;
      const options: PptxGenJS.TableCellProps = {
        ...toPptxColor(look.color),
        fontFace,
        fontSize: look.fontSize,
        bold: look.bold,
        italic: look.italic,
        align: look.align,
        valign: look.valign,
        fill: toPptxColor(look.fill),
        margin: cellMargin(look.inset),
        border: [borderOption(t), borderOption(right), borderOption(b), borderOption(l)],
      };
      if (colSpan > 1) options.colspan = colSpan;
      if (rowSpan > 1) options.rowspan = rowSpan;
      return { text: cellRuns(isHidden ? "" : (rows[r][c] ?? ""), look), options };
    }),
  );
  const width = widths.reduce((sum, column) => sum + column, 0);
  const objectName = nameObject(sheet, table);
  if (header) sheet.headedTables.add(objectName);
  sheet.slide.addTable(cells, {
    ...pptxFrame({ ...table, w: width }),
    objectName,
    colW: widths.map(pointsToInches),
    rowH: rows.map((_, r) => pointsToInches(rowHeight(table, r, hasHeader, fontSize))),
  });
}

interface SpannedCell {
  row: number;
  column: number;
  rowSpan: number;
  colSpan: number;
  /** Marked as covered, though no cell covers it. */
  isHidden: boolean;
}

/** The cells to write, row by row. Spans that overlap or leave the table would make the file invalid. */
function spannedCells({ rows, cells }: TableElement, columns: number): SpannedCell[][] {
  const taken = rows.map(() => new Set<number>());
  return rows.map((_, row) => {
    const written: SpannedCell[] = [];
    for (let column = 0; column < columns; column++) {
      if (taken[row].has(column)) continue;
      const look = cells?.[`${row},${column}`];
      const isHidden = look?.covered === true;
      const [down, across] = (!isHidden && look?.span) || [1, 1];
      const rowSpan = Math.max(1, Math.min(down, rows.length - row));
      let colSpan = 1;
      while (colSpan < across && column + colSpan < columns && !taken[row].has(column + colSpan)) colSpan++;
      for (let r = row; r < row + rowSpan; r++) {
        for (let c = column; c < column + colSpan; c++) taken[r].add(c);
      }
      written.push({ row, column, rowSpan, colSpan, isHidden });
    }
    return written;
  });
}

/** How the table draws a cell at this place. */
function placeLook(table: TableElement, theme: Theme, row: number, isNumeric: boolean): CellLook {
  const { style, header } = table;
  const left = hasCellFills(table) ? 8 : 0;
  const base: CellLook = {
    color: style.color ?? bodyTextColor(theme),
    fontSize: style.fontSize ?? 11,
    align: isNumeric ? "right" : "left",
    valign: "middle",
    inset: [left, 0, isNumeric ? 14 : 8, 0],
    borders: {},
    lineSpacing: 1.2,
  };
  if (style.raw) return { ...base, valign: "top", inset: [6, 3, 6, 3], lineSpacing: 1 };
  if (header && row === 0) {
    return {
      ...base,
      color: style.headerColor ?? theme.colors.muted,
      fontSize: 9.5,
      bold: true,
      uppercase: true,
      letterSpacing: 0.7,
      valign: "bottom",
      inset: [left, 0, base.inset[2], 6],
      borders: { b: { color: style.ruleColor ?? theme.colors.rule, width: 1.5 } },
    };
  }
  return {
    ...base,
    fill: style.highlightRows?.includes(row) ? "#fef9e2" : undefined,
    borders: { b: { color: "#e8ecf1", width: 1 } },
  };
}

function ownLook(base: CellLook, own: TableCell = {}): CellLook {
  return { ...base, ...own, borders: { ...base.borders, ...own.borders } };
}

function cellRuns(text: string, look: CellLook): PptxGenJS.TableCell[] {
  const lines = text.split("\n");
  const options: PptxGenJS.TextPropsOptions = { lineSpacingMultiple: look.lineSpacing };
  if (look.letterSpacing) options.charSpacing = look.letterSpacing;
  return lines.flatMap((line, i) =>
    textRuns(line, { uppercase: look.uppercase, color: look.color }, { ...options }, i === lines.length - 1),
  );
}

/** A cell's margins in inches: top, right, bottom, left. */
function cellMargin([left, top, right, bottom]: CellLook["inset"]): [number, number, number, number] {
  // The builder reads numbers from an inch on as points.
  return [Math.min(top, 71), right, bottom, left].map(pointsToInches) as [number, number, number, number];
}

export function borderOption(border: TableBorder | undefined): PptxGenJS.BorderProps {
  const color = toPptxColor(border?.color)?.color;
  if (!border || !color) return { type: "none" };
  return { type: border.dash ? "dash" : "solid", pt: Math.max(0.5, border.width), color };
}

/** Rows are as high as on the slide; text that needs more makes them grow. */
function rowHeight({ rows, rowHeights, style }: TableElement, row: number, hasHeader: boolean, size: number) {
  const given = rowHeights?.[row];
  if (given) return given;
  if (hasHeader && row === 0) return 20;
  if (!style.raw) return 2.4 * size;
  const lines = Math.max(...rows[row].map((text) => text.split("\n").length));
  return lines * size * 1.2 + 6;
}
