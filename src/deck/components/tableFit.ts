// How much room the rows of a table take, estimated like the texts of `textFit`.
import { sumOf } from "../../base/lists";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { TableElement } from "../model/schemas";
import { richTextPlain } from "../richText";
import type { FittedElement } from "./textFit";

const USUAL_FONT_SIZE = 11;
const HEADER_HEIGHT = 34;
/** Relative to the font size. */
const ROW_HEIGHT = 2.4;
const LINE_HEIGHT = 1.45;
const CELL_PADDING = 14;
/** Below this scale a table counts as too long, though its rows are still kept off what stands below them. */
const SMALLEST_SCALE = 0.7;
const SCALES = [1, 0.95, 0.9, 0.85, 0.8, 0.75, SMALLEST_SCALE, 0.65, 0.6, 0.55, 0.5];

/** The table with a font size at which its rows stay within its height. */
export function fitTable(table: TableElement): FittedElement<TableElement> {
  const scale = SCALES.find((each) => estimateTableHeight(table, each) <= table.h + 1) ?? 0.5;
  if (scale === 1) return { el: table, overflow: false, shrunk: false };
  const sized = (fontSize: number) => Math.round(fontSize * scale * 2) / 2;
  const cells = Object.entries(table.cells ?? {}).map(([place, cell]) => [
    place,
    { ...cell, ...(cell.fontSize && { fontSize: sized(cell.fontSize) }) },
  ]);
  const el = {
    ...table,
    style: { ...table.style, fontSize: sized(table.style.fontSize ?? USUAL_FONT_SIZE) },
    ...(table.cells && { cells: Object.fromEntries(cells) }),
  };
  return { el, overflow: scale < SMALLEST_SCALE, shrunk: true };
}

function estimateTableHeight({ rows, header, style, cells, w }: TableElement, scale: number): number {
  const heights = rows.map((texts, row) => {
    if (header && row === 0) return HEADER_HEIGHT * scale;
    const sizes = texts.map(
      (_, column) => cells?.[`${row},${column}`]?.fontSize ?? style.fontSize ?? USUAL_FONT_SIZE,
    );
    const fontSize = Math.max(...sizes) * scale;
    // Columns get the width that their texts need, so that a row wraps when all of it is too wide.
    const widths = texts.map((text) => estimateTextWidth(richTextPlain(text), fontSize) + CELL_PADDING);
    const lines = Math.max(Math.ceil(sumOf(widths) / w), ...texts.map((text) => text.split("\n").length));
    return Math.max(ROW_HEIGHT, lines * LINE_HEIGHT + 0.5) * fontSize;
  });
  return sumOf(heights);
}
