import { sumOf } from "../../base/lists";
import {
  SLIDE_MARGINS,
  SLIDE_WIDTH,
  type TableBorder,
  type TableCell,
  type TableElement,
  type Theme,
} from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";
import { estimateTextWidth, widestWordWidth } from "../../kernel/text/textMeasure";
import { resolveFontFamily } from "../fonts/fontNames";
import { renderInlineRuns, renderTextBody } from "./textBody";

/**
 * A figure with its sign, currency and unit: "−$1,200", "12 %", "3.4 bn", "1.200 €". Word turns a typed minus into a
 * dash, and accounts put negative figures in brackets.
 */
export const NUMERIC_CELL_PATTERN = /^[-+−–$€£¥(\s]*\d[\d.,)\s]*(?:[a-z]{0,3}|[%$€£¥])\)?$/i;

export function renderTableElement(table: TableElement, theme: Theme): HTMLTableElement {
  const { style, rows } = table;
  const node = document.createElement("table");
  node.className = "pvr-table";
  node.classList.toggle("pvr-table-raw", style.raw === true);
  node.classList.toggle("pvr-table-filled", hasCellFills(table));
  if (style.fontSize) node.style.fontSize = `${style.fontSize}px`;
  if (style.color) node.style.color = style.color;
  node.style.setProperty("--pvr-rule", style.ruleColor ?? theme.colors.rule);
  if (style.fontFamily) node.style.fontFamily = resolveFontFamily(style.fontFamily).css;

  const columnCount = Math.max(...rows.map((row) => row.length));
  if (table.colWidths?.length === columnCount) setColumnWidths(node, table.colWidths);
  const columns = Array.from({ length: columnCount }, (_, column) => column);
  const drawn = rows.map((): (HTMLTableCellElement | undefined)[] => columns.map(() => undefined));
  const numeric = new Set(columns.filter((column) => isNumericColumn(table, column)));
  const short = new Set(columns.filter((column) => isShortColumn(table, column, columnCount)));
  const crowding = crowdingColumns(table, columns);
  for (const [rowIndex, texts] of rows.entries()) {
    const isHeader = hasHeaderRow(table) && rowIndex === 0;
    const row = (
      isHeader ? (node.tHead ?? node.createTHead()) : (node.tBodies[0] ?? node.createTBody())
    ).insertRow();
    const height = table.rowHeights?.[rowIndex];
    if (height) row.style.height = `${height}px`;
    row.classList.toggle("is-hl", style.highlightRows?.includes(rowIndex) === true);
    for (const column of columns) {
      const look = table.cells?.[`${rowIndex},${column}`];
      if (look?.covered) continue;
      const cell = document.createElement(isHeader ? "th" : "td");
      cell.dataset.row = String(rowIndex);
      cell.dataset.col = String(column);
      cell.classList.toggle("num", numeric.has(column));
      cell.classList.toggle("pvr-unbroken", short.has(column) && !look?.span);
      if (crowding.has(column)) cell.style.overflowWrap = "anywhere";
      writeCell(cell, texts[column] ?? "", look);
      if (isHeader && style.headerColor) cell.style.color = style.headerColor;
      const [rowSpan, colSpan] = look?.span ?? [1, 1];
      if (rowSpan > 1) cell.rowSpan = Math.min(rowSpan, rows.length - rowIndex);
      if (colSpan > 1) cell.colSpan = Math.min(colSpan, columnCount - column);
      if (look) applyCellLook(cell, look);
      if (look?.vertical)
        turnText(cell, look.vertical, table.rowHeights?.slice(rowIndex, rowIndex + cell.rowSpan));
      row.append(cell);
      for (const covered of drawn.slice(rowIndex, rowIndex + cell.rowSpan)) {
        covered.fill(cell, column, column + cell.colSpan);
      }
      if (look?.borders?.t !== undefined) setBorderAbove(cell, drawn[rowIndex - 1], table);
    }
    fillGaps(row, columnCount);
  }
  return node;
}

/** Whether a ground shows in some cell: then all texts keep off the left edges of their cells. */
export function hasCellFills({ style, cells }: TableElement): boolean {
  if (style.raw) return false;
  return (style.highlightRows ?? []).length > 0 || Object.values(cells ?? {}).some(({ fill }) => fill);
}

function hasHeaderRow({ header, style }: TableElement): boolean {
  return header && !style.raw;
}

function setColumnWidths(node: HTMLTableElement, widths: readonly number[]) {
  node.style.tableLayout = "fixed";
  node.style.width = `${widths.reduce((sum, width) => sum + width, 0)}px`;
  const group = document.createElement("colgroup");
  for (const width of widths) {
    const column = document.createElement("col");
    column.style.width = `${width}px`;
    group.append(column);
  }
  node.append(group);
}

/** Whether a column holds figures only; the header row, empty cells and dashes don't count. */
export function isNumericColumn(table: TableElement, column: number): boolean {
  if (table.style.raw) return false;
  const texts = table.rows
    .slice(table.header ? 1 : 0)
    .map((row) => richTextPlain(row[column] ?? ""))
    .filter((text) => !/^[\s–—-]*$/.test(text));
  return texts.length > 0 && texts.every((text) => NUMERIC_CELL_PATTERN.test(text));
}

/**
 * Whether each text of a column fits on one line of an equal share of the table's width. Then none is broken to make room
 * for a long text in another column.
 */
function isShortColumn(
  { rows, header, style, cells, colWidths, w }: TableElement,
  column: number,
  count: number,
) {
  if (style.raw || colWidths?.length === count) return false;
  const room = w / count - CELL_PADDING_PX;
  return rows.every((row, r) => {
    const { fontSize = style.fontSize ?? DEFAULT_FONT_PX, span } = cells?.[`${r},${column}`] ?? {};
    const isOther = span || (header && r === 0);
    return isOther || estimateTextWidth(richTextPlain(row[column] ?? ""), fontSize) <= room;
  });
}

const CELL_PADDING_PX = 22;
const DEFAULT_FONT_PX = 11;

/**
 * The columns whose words may be broken: where a table with whole words would be too wide for any slide, those that
 * take more than their share.
 */
function crowdingColumns(
  { rows, header, style, cells, colWidths, w }: TableElement,
  columns: readonly number[],
): ReadonlySet<number> {
  if (style.raw || colWidths?.length === columns.length) return new Set();
  const widths = columns.map((column) => {
    const words = rows.map((row, r) => {
      const isHeader = header && r === 0;
      const { span, fontSize } = cells?.[`${r},${column}`] ?? {};
      const text = span ? "" : richTextPlain(row[column] ?? "");
      const size = fontSize ?? (isHeader ? HEADER_FONT_PX : (style.fontSize ?? DEFAULT_FONT_PX));
      return widestWordWidth(isHeader ? text.toUpperCase() : text, size);
    });
    return Math.max(...words);
  });
  const room = Math.max(w, SLIDE_WIDTH - SLIDE_MARGINS.left - SLIDE_MARGINS.right);
  const needed = widths.reduce((sum, width) => sum + width + WORD_PADDING_PX, 0);
  const share = w / columns.length - WORD_PADDING_PX;
  return new Set(needed > room ? columns.filter((column) => widths[column] > share) : []);
}

const WORD_PADDING_PX = 8;
/** With the space between capital letters. */
const HEADER_FONT_PX = 10.4;

function writeCell(cell: HTMLElement, text: string, look: TableCell = {}) {
  if (text.includes("\n") || look.hang) renderTextBody(cell, text, false);
  else renderInlineRuns(cell, text);
}

/**
 * A cell's top border is the bottom border of the cells above as well. Of two that are equal on the screen the browser
 * draws the upper one, and most cells have a thin rule there.
 */
function setBorderAbove(
  { colSpan, dataset, style }: HTMLTableCellElement,
  above: readonly (HTMLTableCellElement | undefined)[] = [],
  { cells = {} }: TableElement,
) {
  const first = Number(dataset.col);
  const width = cells[`${dataset.row},${first}`]?.borders?.t?.width ?? 0;
  for (const other of above.slice(first, first + colSpan)) {
    if (!other) continue;
    const { row, col } = other.dataset;
    const isInside = Number(col) >= first && Number(col) + other.colSpan <= first + colSpan;
    const own = cells[`${row},${col}`]?.borders?.b;
    if (isInside && (own === undefined || (own && own.width < width)))
      other.style.borderBottom = style.borderTop;
  }
}

/** Where cells meet between two pixels, the browser leaves a pale line. The same fill behind a whole row hides it. */
function fillGaps({ cells, style }: HTMLTableRowElement, columnCount: number) {
  const fills = Array.from(cells).flatMap((cell) => Array(cell.colSpan).fill(cell.style.backgroundColor));
  const [fill] = fills;
  // A translucent one would be seen twice.
  if (fills.length === columnCount && fill?.startsWith("rgb(") && fills.every((other) => other === fill))
    style.background = fill;
}

function applyCellLook(cell: HTMLTableCellElement, look: TableCell) {
  const { style } = cell;
  if (look.fill) style.background = look.fill;
  if (look.color) style.color = look.color;
  if (look.bold) style.fontWeight = "700";
  if (look.italic) style.fontStyle = "italic";
  if (look.fontSize) style.fontSize = `${look.fontSize}px`;
  if (look.align) style.textAlign = look.align;
  if (look.valign) style.verticalAlign = look.valign;
  if (look.hang) style.setProperty("--pvr-hang", `${look.hang}px`);
  if (look.inset) {
    const [left, top, right, bottom] = look.inset;
    style.padding = `${top}px ${right}px ${bottom}px ${left}px`;
  }
  const { t, r, b, l } = look.borders ?? {};
  if (t !== undefined) style.borderTop = borderCss(t);
  if (r !== undefined) style.borderRight = borderCss(r);
  if (b !== undefined) style.borderBottom = borderCss(b);
  if (l !== undefined) style.borderLeft = borderCss(l);
}

/** Vertical lines are as long as their rows are high, or the rows would grow to hold the text in one line. */
function turnText(
  { style }: HTMLElement,
  direction: TableCell["vertical"],
  rowHeights: readonly number[] = [],
) {
  style.writingMode = direction === "up" ? "sideways-lr" : "vertical-rl";
  if (rowHeights.length > 0) style.height = `${sumOf(rowHeights)}px`;
}

function borderCss(border: TableBorder): string {
  if (!border) return "none";
  const line = border.dash ? (border.dash === "dot" ? "dotted" : "dashed") : "solid";
  return `${Math.max(0.5, border.width)}px ${line} ${border.color}`;
}
