import type { GridData } from "../gridTypes";

/**
 * The cells of a table that was copied from a web page. Its plain text lacks the cells that merged ones cover, and
 * breaks rows at line breaks. Returns nothing unless the page holds one table.
 */
export function webTable(html: string): GridData | undefined {
  const page = new DOMParser().parseFromString(html, "text/html");
  const [table, ...others] = page.querySelectorAll("table");
  if (!table || others.length > 0) return undefined;
  for (const lineBreak of table.querySelectorAll("br")) lineBreak.replaceWith(" ");
  const rows: GridData = Array.from(table.rows, () => []);
  for (const [r, { cells }] of [...table.rows].entries()) {
    let c = 0;
    for (const { rowSpan, colSpan, textContent } of cells) {
      while (rows[r][c] !== undefined) c++;
      for (const row of rows.slice(r, r + rowSpan)) for (let i = 0; i < colSpan; i++) row[c + i] = "";
      rows[r][c] = textContent.replace(/\s+/g, " ").trim();
    }
  }
  return rows.map((row) => Array.from(row, (text) => text ?? ""));
}
