import type { GridData } from "../gridTypes";

/** Reads tab-separated text as spreadsheets put it on the clipboard. A final line break adds no row. */
export function parseTsv(text: string): GridData {
  const rows: GridData = [];
  let row: string[] = [];
  let field = "";
  let isQuoted = false;
  let isRowOpen = false;
  for (let i = 0; i < text.length; i++) {
    const char = text[i];
    if (char !== "\r") isRowOpen = true;
    if (isQuoted) {
      if (char !== '"') field += char;
      else if (text[i + 1] === '"') field += text[++i];
      else isQuoted = false;
    } else if (char === '"' && field === "") {
      isQuoted = true;
    } else if (char === "\t") {
      row.push(field);
      field = "";
    } else if (char === "\n") {
      rows.push([...row, field]);
      [row, field, isRowOpen] = [[], "", false];
    } else if (char !== "\r") {
      // PowerPoint writes a line break inside a cell as a vertical tab.
      field += char === "\v" ? "\n" : char;
    }
  }
  if (isRowOpen) rows.push([...row, field]);
  return rows;
}

export function serializeTsv(rows: GridData): string {
  return rows.map((row) => row.map(tsvEscapeCell).join("\t")).join("\n");
}

const tsvEscapeCell = (text: string) => (/[\t\n\r"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
