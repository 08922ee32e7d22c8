import type PptxGenJS from "pptxgenjs";
import { mixColor } from "../../base/color";
import { sumOf } from "../../base/lists";
import type { TableBorder, TableCell, TableElement, TextBoxStyle, Theme } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { groundArriving, groundOf } from "../render/chartColors";
import { hasCellFills, isNumericColumn } from "../render/tableElement";
import { WRITTEN_BULLET } from "../render/textBody";
import { bulletLook } from "./bulletLooks";
import { nameObject, PAGE_MARK, type SlideSheet } from "./exportRecords";
import { exportFont, exportTypeface, pointsToInches, pptxFrame, toPptxColor } from "./pptxUnits";
import { drawnTableLayout } from "./tableLayout";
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
  vertical?: TableCell["vertical"];
  hang?: number;
}

export async function writeTable(sheet: SlideSheet, table: TableElement) {
  const { theme } = sheet;
  const { rows, colWidths, rowHeights, header, style } = table;
  const columns = tableColumnCount({ rows });
  const shown = { ...table, rows: rows.map((row) => row.map((text) => text.replaceAll(PAGE_MARK, ""))) };
  const family = style.fontFamily ?? theme.fontBody;
  const layout = await drawnTableLayout(shown, theme, exportFont(family));
  const widths = colWidths?.length === columns ? colWidths : layout.columns;
  // Imported rows keep their heights, also where their text makes them grow.
  const heights = layout.rows.map((height, r) => (style.raw && rowHeights?.[r]) || height);
  const numeric = widths.map((_, column) => isNumericColumn(shown, column));
  const neededWidth = (r: number, c: number) => layout.texts.get(`${r},${c}`) ?? 0;
  // One margin for a whole column keeps its figures in line. Merged cells have more room.
  const columnNeeds = widths.map((_, c) =>
    Math.max(...rows.map((_, r) => (table.cells?.[`${r},${c}`]?.span ? 0 : neededWidth(r, c)))),
  );
  await groundArriving(sheet.original, table);
  const ground = groundOf(sheet.original, theme, table) ?? theme.colors.background;

  const cells = spannedCells(table, columns).map((row) =>
    row.map(({ row: r, column: c, rowSpan, colSpan, isHidden }): PptxGenJS.TableCell => {
      const own = table.cells?.[`${r},${c}`];
      const place = placeLook(table, theme, ground, r, numeric[c]);
      const needed = numeric[c] && colSpan === 1 ? columnNeeds[c] : neededWidth(r, c);
      const look = ownLook(withRoomFor(needed, place, sumOf(widths.slice(c, c + colSpan))), own);
      const { t, r: right, b, l } = look.borders;
      const options: PptxGenJS.TableCellProps = {
        ...toPptxColor(look.color),
        fontFace: exportTypeface(family),
        fontSize: look.fontSize,
        bold: look.bold,
        italic: look.italic,
        align: look.align,
        valign: look.valign,
        fill: toPptxColor(look.fill),
        margin: cellMargin(look.inset),
        border: [borderOption(t), borderOption(right), borderOption(b), borderOption(l)],
      };
      if (look.vertical) options.textDirection = look.vertical === "up" ? "vert270" : "vert";
      if (colSpan > 1) options.colspan = colSpan;
      if (rowSpan > 1) options.rowspan = rowSpan;
      return { text: cellRuns(isHidden ? "" : (rows[r][c] ?? ""), look, sheet), options };
    }),
  );
  const objectName = nameObject(sheet, table);
  sheet.tables.set(objectName, { x: table.x, y: table.y, hasHeader: header });
  sheet.slide.addTable(cells, {
    ...pptxFrame({ ...table, w: sumOf(widths) }),
    objectName,
    colW: widths.map(pointsToInches),
    rowH: heights.map(pointsToInches),
  });
}

/** The margin on the right gives way to text that needs it, or the file would break a word or line. */
function withRoomFor(needed: number, look: CellLook, width: number): CellLook {
  const [left, top, right, bottom] = look.inset;
  return { ...look, inset: [left, top, Math.min(right, Math.max(0, width - left - needed)), bottom] };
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
function placeLook(
  table: TableElement,
  theme: Theme,
  ground: string,
  row: number,
  isNumeric: boolean,
): CellLook {
  const { style, header } = table;
  const rule = style.ruleColor ?? theme.colors.rule;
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
      borders: { b: { color: rule, width: 1.5 } },
    };
  }
  return {
    ...base,
    fill: style.highlightRows?.includes(row) ? mixColor(ground, "#f7d120", 0.13) : undefined,
    borders: { b: { color: mixColor(ground, rule, 0.45), width: 1 } },
  };
}

function ownLook(base: CellLook, own: TableCell = {}): CellLook {
  return { ...base, ...own, borders: { ...base.borders, ...own.borders } };
}

function cellRuns(text: string, look: CellLook, sheet: SlideSheet): PptxGenJS.TableCell[] {
  const lines = text.split("\n");
  const { uppercase, color, lineSpacing, letterSpacing } = look;
  return lines.flatMap((line, i) => {
    const options: PptxGenJS.TextPropsOptions = { lineSpacingMultiple: lineSpacing };
    if (letterSpacing) options.charSpacing = letterSpacing;
    const [written = "", blanks, mark] = (look.hang && WRITTEN_BULLET.exec(line)) || [];
    if (blanks !== undefined)
      options.bullet = { characterCode: cellBullet(mark, blanks.length, look, sheet) };
    return textRuns(line.slice(written.length), { uppercase, color }, options, i === lines.length - 1);
  });
}

/** Bullets that are part of a cell's text become those of the file's program. */
function cellBullet(mark: string, level: number, look: CellLook, { bulletLooks, theme }: SlideSheet): string {
  const { color, fontSize, hang } = look;
  const number = Number.parseInt(mark, 10);
  const style: TextBoxStyle = { color, fontSize, indent: hang, bulletIndent: level * fontSize };
  return number
    ? bulletLook(bulletLooks, { ...style, bulletStyle: "number" }, 0, theme, number).code
    : bulletLook(bulletLooks, { ...style, bulletChar: mark }, 0, theme).code;
}

/** A cell's margins in inches: top, right, bottom, left. */
function cellMargin([left, top, right, bottom]: CellLook["inset"]): [number, number, number, number] {
  // The builder reads numbers from an inch on as points.
  return [Math.min(top, 71), right, bottom, left].map(pointsToInches) as [number, number, number, number];
}

function borderOption(border: TableBorder | undefined): PptxGenJS.BorderProps {
  const color = toPptxColor(border?.color)?.color;
  if (!border || !color) return { type: "none" };
  return { type: border.dash ? "dash" : "solid", pt: Math.max(0.5, border.width), color };
}
