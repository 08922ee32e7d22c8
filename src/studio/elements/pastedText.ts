// What other programs put on the clipboard as text, and the cells that spreadsheets and tables write there.
import { serializeRichText } from "../../deck/richText";

/** Without the line feeds that end it, and without control characters, which no slide can show. */
export function pastedText(data: DataTransfer): string {
  return data
    .getData("text/plain")
    .replace(/\r\n?/g, "\n")
    .replace(/[^\P{Cc}\t\n]/gu, "")
    .replace(/\n+$/, "");
}

/** Nothing when the text is none of cells, or is that of one cell alone. */
export function pastedCells(data: DataTransfer): string[][] | undefined {
  const text = pastedText(data);
  if (!comesFromCells(data)) return tableRows(text);
  const rows = cellsIn(text);
  return rows.length > 1 || rows[0].length > 1 ? filledUp(rows) : undefined;
}

/** Whether a table was copied. Its text counts then, not the picture that spreadsheets add. */
export function comesFromCells(data: DataTransfer): boolean {
  return /<t[dh][\s>]/i.test(data.getData("text/html"));
}

/** Text that may be that of a table: rows of more than one cell, all equally long. */
export function tableRows(text: string): string[][] | undefined {
  const rows = cellsIn(text);
  const columnCount = rows[0].length;
  return columnCount > 1 && rows.every((row) => row.length === columnCount) ? rows : undefined;
}

/** The text as deck texts hold it: signs of their markup stay signs. */
export function plainMarkup(text: string): string {
  return text
    .split("\n")
    .map((line) => serializeRichText([{ text: line }]))
    .join("\n");
}

/** Cells as spreadsheets write them: between tabs, and in quotation marks where they hold tabs or lines. */
function cellsIn(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const { 0: cell, 1: quoted, index } of text.matchAll(
    /(?<=^|[\t\n])(?:"((?:[^"]|"")*)"(?=[\t\n]|$)|[^\t\n]*)/g,
  )) {
    if (text[index - 1] === "\n") rows.push([]);
    rows[rows.length - 1].push(quoted?.replaceAll('""', '"') ?? cell);
  }
  return rows;
}

function filledUp(rows: readonly string[][]): string[][] {
  const columnCount = Math.max(...rows.map((row) => row.length));
  return rows.map((row) => [...row, ...Array<string>(columnCount - row.length).fill("")]);
}
