// The columns and rows of a table as its slide draws them. Pages lay tables out by their texts; the file needs lengths.
import { newSlide } from "../../deck/model/factories";
import type { TableElement, Theme } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { webFontsLoaded } from "../fonts/webFonts";
import { renderSlide } from "../render/slideRenderer";

/** All lengths are in points. */
export interface TableLayout {
  columns: number[];
  rows: number[];
  /** The width that the text of each cell needs to keep its lines, keyed as the table's `cells`. */
  texts: ReadonlyMap<string, number>;
}

/** `fontFamily` is the one that the file names: its texts may be wider than those on the slide. */
export async function drawnTableLayout(
  table: TableElement,
  theme: Theme,
  fontFamily: string,
): Promise<TableLayout> {
  const shown = { ...table, x: 0, y: 0, rotation: 0, style: { ...table.style, fontFamily } };
  const slide = renderSlide(newSlide({ elements: [shown] }), theme, { mode: "static" });
  slide.style.cssText += "; position: fixed; left: -100000px; top: 0; visibility: hidden";
  document.body.append(slide);
  try {
    await webFontsLoaded();
    const node = slide.querySelector("table")!;
    return readLayout(node, tableColumnCount(table));
  } finally {
    slide.remove();
  }
}

function readLayout(node: HTMLTableElement, columnCount: number): TableLayout {
  const cells = [...node.querySelectorAll<HTMLElement>("[data-row]")];
  const texts = new Map(cells.map((cell) => [`${cell.dataset.row},${cell.dataset.col}`, neededWidth(cell)]));
  const rows = [...node.rows].map((row) => row.getBoundingClientRect().height);
  // Every row may have merged cells; this one has none.
  const ruler = node.insertRow();
  const columns = Array.from({ length: columnCount }, () => {
    const cell = ruler.insertCell();
    cell.style.cssText = "min-width: 0; height: 0; padding: 0; border: none";
    return cell;
  });
  return { columns: columns.map((cell) => cell.getBoundingClientRect().width), rows, texts };
}

/** By how much words, figures and lines may be wider in another program. A larger reserve takes in the next word. */
const WORD_RESERVE = 1.02;
const LINE_RESERVE = 1.01;

/** The width that keeps the lines of a cell as they are. */
function neededWidth(cell: HTMLElement): number {
  const lineReserve = cell.matches("td.num") ? WORD_RESERVE : LINE_RESERVE;
  const range = document.createRange();
  const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
  let needed = 0;
  let start = 0;
  let end = Number.POSITIVE_INFINITY;
  while (texts.nextNode()) {
    const text = texts.currentNode;
    for (const { 0: word, index } of (text.nodeValue ?? "").matchAll(/\S+/g)) {
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      for (const { left, right, width } of range.getClientRects()) {
        // The next line begins further left.
        if (left < end) start = left;
        end = right;
        needed = Math.max(needed, width * WORD_RESERVE, (right - start) * lineReserve);
      }
    }
  }
  return needed;
}
