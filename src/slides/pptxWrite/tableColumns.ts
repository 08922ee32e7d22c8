// How wide a table's columns are when the table doesn't say.
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { richTextPlain } from "../../deck/richText";
import { NUMERIC_CELL_PATTERN } from "../render/tableElement";

const TEXT_COLUMN_PAD = 8;
const NUMERIC_COLUMN_PAD = 14;
/** Header texts are a little smaller than the others, and set wider. */
const HEADER_SIZE_STEP = 1.5;
const HEADER_WIDTH_FACTOR = 1.08;

/** Whether a column holds figures only; the header row doesn't count. */
export function isNumericColumn(
  rows: readonly (readonly string[])[],
  header: boolean,
  column: number,
): boolean {
  const texts = rows
    .slice(header ? 1 : 0)
    .map((row) => richTextPlain(row[column] ?? ""))
    .filter((text) => text.trim() !== "");
  return texts.length > 0 && texts.every((text) => NUMERIC_CELL_PATTERN.test(text));
}

/** Widths that fill the table: by the texts where they fit, else as near to them as the longest words allow. */
export function tableColumnWidths(
  rows: readonly (readonly string[])[],
  header: boolean,
  fontSize: number,
  totalWidth: number,
): number[] {
  const columns = Array.from({ length: tableColumnCount({ rows }) }, (_, column) => {
    const pad = isNumericColumn(rows, header, column) ? NUMERIC_COLUMN_PAD : TEXT_COLUMN_PAD;
    const widest = (split: (text: string) => string[]) =>
      Math.max(
        ...rows.map((row, r) => {
          const isHeader = header && r === 0;
          const text = richTextPlain(row[column] ?? "");
          const size = isHeader ? fontSize - HEADER_SIZE_STEP : fontSize;
          const widths = split(isHeader ? text.toUpperCase() : text).map((part) => textWidth(part, size));
          return Math.max(0, ...widths) * (isHeader ? HEADER_WIDTH_FACTOR : 1);
        }),
      );
    return {
      natural: widest((text) => text.split("\n")) + pad,
      least: widest((text) => text.split(/\s+/)) + pad,
    };
  });
  const natural = columns.reduce((sum, column) => sum + column.natural, 0);
  const least = columns.reduce((sum, column) => sum + column.least, 0);
  if (natural <= totalWidth) return columns.map((column) => (column.natural * totalWidth) / natural);
  if (least >= totalWidth) return columns.map((column) => (column.least * totalWidth) / least);
  const share = (totalWidth - least) / (natural - least);
  return columns.map((column) => column.least + (column.natural - column.least) * share);
}

/** Widths of characters in font sizes; the first rule that matches counts. */
const CHARACTER_WIDTHS: [RegExp, number][] = [
  [/[il.,:;'|!]/, 0.27],
  [/[mwMW@%]/, 0.85],
  [/[A-Z]/, 0.67],
  [/\d/, 0.56],
  [/ /, 0.28],
];

export function textWidth(text: string, size: number): number {
  const widthOf = (char: string) => CHARACTER_WIDTHS.find(([pattern]) => pattern.test(char))?.[1] ?? 0.52;
  return size * [...text].reduce((sum, char) => sum + widthOf(char), 0);
}
