// Tables, with the look that their table style gives them written into each cell.

import { clamp } from "../../base/clamp";
import { bulletLevelStyle, itemNumbers, parseBulletLine, showsNumbers } from "../../deck/model/bullets";
import type { TableBorder, TableCell, TableElement } from "../../deck/model/schemas";
import { parseRichText, serializeRichText } from "../../deck/richText";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlChildren, xmlDescendants, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { firstFill, readLine } from "./fills";
import { xmlFlag } from "./frames";
import { emuToStage, type ImportContext } from "./importContext";
import { cellStyle, type TableCellStyle, tableStyleOf } from "./tableStyles";
import { type ConvertedText, capitals, convertTextBody, emptyCellStyle, textDirection } from "./textBody";
import { textContext, weightedMode } from "./textChains";

type TableFields = Pick<TableElement, "rows" | "header" | "style" | "colWidths" | "rowHeights" | "cells">;

/**
 * A cell between reading and writing. convertTable still changes look: it limits the span and adds
 * font size and colour where they differ from the table's.
 */
interface ReadCell {
  row: number;
  column: number;
  look: TableCell;
  text: ConvertedText;
  /** Font size of an empty line. */
  blankSize: number;
}

/** Converts an a:tbl; undefined when it has no rows. */
export function convertTable(table: XmlElement, context: ImportContext): TableFields | undefined {
  const rows = xmlChildren(table, "tr");
  if (rows.length === 0) return undefined;
  const widths = xmlChildren(xmlChild(table, "tblGrid"), "gridCol").map((column) =>
    length(column, "w", context),
  );
  const cellRows = rows.map((row) => xmlChildren(row, "tc"));
  // Rows may have more cells than the grid has columns. With 3 grid columns and a row of 4 cells,
  // the count is 4, and the widths are left out below because they no longer match.
  const columnCount = Math.max(widths.length, ...cellRows.map((cells) => cells.length));
  const tableStyle = tableStyleOf(table, { rows: rows.length, columns: columnCount }, context);
  const cells = cellRows.flatMap((elements, row) =>
    elements.map((cell, column) => readCell(cell, row, column, cellStyle(tableStyle, row, column), context)),
  );
  // Spans must end within the table: in one of 4 rows, a cell in row 2 that claims 5 rows gets 2.
  for (const { look, row, column } of cells) {
    if (look.span)
      look.span = [
        clamp(Math.round(look.span[0]), 1, rows.length - row),
        clamp(Math.round(look.span[1]), 1, columnCount - column),
      ];
  }

  // Finds the table's common value, with each cell weighted by the length of its text, so a long
  // cell counts for more than several short ones.
  const most = <T>(read: (cell: ReadCell) => T) =>
    weightedMode(cells.map((cell) => [read(cell), cell.text.text.length] as const));
  const fontSize = most(({ text }) => text.style.fontSize);
  const color = most(({ text }) => text.style.color);
  // Cells store only what differs from the table's style. With a table size of 12, a cell at 12.3
  // follows the table, while one at 13 keeps its own size.
  for (const { look, text } of cells) {
    const size = text.style.fontSize;
    if (size && fontSize && Math.abs(size - fontSize) > 0.4) look.fontSize = size;
    if (text.style.color !== color) look.color = text.style.color;
  }
  // A row is at least as high as the file says, and higher if a line of text in one of its cells
  // needs it.
  const heights = rows.map((row, index) =>
    Math.max(length(row, "h", context), ...cells.filter((cell) => cell.row === index).map(lineHeight)),
  );
  // The grid is filled with empty texts first, so rows with fewer cells still have columnCount
  // entries.
  const texts = cellRows.map(() => Array.from({ length: columnCount }, () => ""));
  for (const { row, column, text } of cells) texts[row][column] = cellText(text);
  // Looks are found by row and column, both from 0: "0,2" is the third cell of the first row.
  const looks = cells.map(({ row, column, look }) => [`${row},${column}`, withoutUnset(look)] as const);
  // Widths and heights are all or nothing: a single one that is 0 leaves out the whole list.
  return withoutUnset({
    rows: texts,
    header: xmlFlag(xmlChild(table, "tblPr"), "firstRow"),
    style: withoutUnset({
      raw: true,
      fontSize,
      color,
      fontFamily: most(({ text }) => text.style.fontFamily),
    }),
    colWidths: widths.length === columnCount && widths.every((width) => width > 0) ? widths : undefined,
    rowHeights: heights.every((height) => height > 0) ? heights : undefined,
    cells: Object.fromEntries(looks.filter(([, look]) => Object.keys(look).length > 0)),
  });
}

function readCell(
  cell: XmlElement,
  row: number,
  column: number,
  style: TableCellStyle,
  context: ImportContext,
): ReadCell {
  // The table style's colour and bold reach the cell through its text, which is why bold is read
  // from text.style below and not from style.
  const cellContext = textContext(context, { color: style.color, bold: style.bold });
  const body = xmlChild(cell, "txBody");
  const text = convertTextBody(body, [], "other", cellContext);
  // Empty cells need a style too: their size and colour are compared with the table's like those
  // of other cells.
  if (!text.hasText) text.style = emptyCellStyle(body, cellContext);
  const properties = xmlChild(cell, "tcPr");
  const own = firstFill(properties, context.palette);
  // A cell's own fill hides the style's even if it is transparent; look then has no fill at all.
  const fill = own ? (own.gradient?.stops[0].color ?? own.fill) : style.fill;
  const isCovered = xmlFlag(cell, "hMerge") || xmlFlag(cell, "vMerge");
  // Rows come first, then columns, the order in which convertTable limits them. A span of 1 by 1
  // is not stored, nor is one on a covered cell.
  const span: [number, number] = [xmlNumAttr(cell, "rowSpan") ?? 1, xmlNumAttr(cell, "gridSpan") ?? 1];
  const { align, fontWeight, italic, indent } = text.style;
  // The defaults are in EMU like the attributes, 914,400 to the inch: 0.1 inch at the sides, 0.05
  // inch above and below.
  const margin = (name: string, usual: number) => length(properties, name, context, usual);
  const look: TableCell = {
    fill: fill === "transparent" ? undefined : fill,
    bold: fontWeight === 700 || undefined,
    italic,
    align: align === "center" || align === "right" ? align : undefined,
    valign: verticalAlignment(xmlAttr(properties, "anchor")),
    vertical: textDirection(xmlAttr(properties, "vert")),
    hang: indent,
    inset: [margin("marL", 91_440), margin("marT", 45_720), margin("marR", 91_440), margin("marB", 45_720)],
    borders: readBorders(properties, style, context),
    span: !isCovered && Math.max(...span) > 1 ? span : undefined,
    covered: isCovered || undefined,
  };
  const [end] = xmlDescendants(cell, "endParaRPr");
  // Sizes are in hundredths of a point, so the default of 1800 is 18 points before scaling to the
  // stage.
  const blankSize = ((xmlNumAttr(end, "sz") ?? 1800) / 100) * context.stage.pointFactor;
  return { row, column, look, text, blankSize };
}

/** Rows leave room for a line of text even where there is none; more lines make them grow by themselves. */
function lineHeight({ text, look, blankSize }: ReadCell): number {
  // A merged cell's text may spread over several rows, so it must not stretch a single one.
  if (look.covered || look.span) return 0;
  const [, top, , bottom] = look.inset ?? [0, 0, 0, 0];
  const size = text.hasText ? (text.style.fontSize ?? blankSize) : blankSize;
  // With insets of 4 above and below and a size of 20, the line takes 4 + 24 + 4 = 32.
  return roundTo(top + 1.2 * size + bottom, 2);
}

/**
 * Without an anchor the field stays unset; unknown values count as top.
 */
function verticalAlignment(anchor: string | undefined): TableCell["valign"] {
  if (anchor === undefined) return undefined;
  if (anchor === "ctr") return "middle";
  return anchor === "b" ? "bottom" : "top";
}

function readBorders(
  properties: XmlElement | null,
  style: TableCellStyle,
  context: ImportContext,
): TableCell["borders"] {
  // The cell's own noFill gives null and beats the table style. Next comes a line of its own, and
  // only without either does the style's border apply.
  const side = (name: string, styled: TableBorder | undefined) => {
    const line = xmlChild(properties, name);
    if (xmlChild(line, "noFill")) return null;
    const own = readLine(line, null, context);
    return own
      ? withoutUnset({ color: own.stroke, width: roundTo(own.strokeWidth, 2), dash: own.dash })
      : styled;
  };
  const borders = {
    l: side("lnL", style.borders.l),
    r: side("lnR", style.borders.r),
    t: side("lnT", style.borders.t),
    b: side("lnB", style.borders.b),
  };
  // Keeps null, which says that there is no line, and drops only sides that nothing describes.
  const set = Object.entries(borders).filter(([, border]) => border !== undefined);
  return set.length > 0 ? Object.fromEntries(set) : undefined;
}

/** Cells have no lists and no capitals: bullets and capital letters become part of the text. */
function cellText({ text, style, hasText }: ConvertedText): string {
  if (!hasText) return "";
  const shown = style.uppercase ? text.split("\n").map(inCapitals).join("\n") : text;
  if (!style.bullets) return shown;
  const lines = shown.split("\n").map(parseBulletLine);
  // Numbers are worked out over all lines together, as an item's number depends on the lines
  // before it.
  const numbers = itemNumbers(lines, style);
  const { fontSize = 12 } = style;
  const written = lines.map(({ level, text: content, plain }, i) => {
    const { bullet, char = "•" } = bulletLevelStyle(style, level);
    // An em space is as wide as the font size, so a bullet indent of 24 at size 12 becomes 2 of
    // them.
    const blanks = "\u2003".repeat(Math.round(bullet / fontSize));
    // Lines without a mark keep their indentation.
    if (plain || style.bulletStyle === "none") return blanks + content;
    const mark = showsNumbers(style, level) ? `${numbers[i]}.` : char;
    // With a hanging indent, which readCell stores as hang, a tab separates mark and text;
    // otherwise a space does.
    return blanks + mark + (style.indent ? "\t" : " ") + content;
  });
  return written.join("\n");
}

/**
 * Only the text of the parsed runs is changed, so the markup around it keeps its case.
 */
function inCapitals(line: string): string {
  return serializeRichText(parseRichText(line).map((run) => ({ ...run, text: capitals(run.text) })));
}

/**
 * Converts a length from EMU to stage points. A missing width or height comes out as 0, which
 * convertTable takes as unknown.
 */
function length(element: XmlElement | null, name: string, { stage }: ImportContext, usual = 0): number {
  return roundTo(emuToStage(xmlNumAttr(element, name) ?? usual, stage), 2);
}
