// What was copied in another program comes onto the slide as a table, a picture or a text box.
import { SLIDE_HEIGHT } from "../../deck/model/schemas";
import { serializeRichText } from "../../deck/richText";
import type { StudioController } from "../studioController";
import { insertElement } from "./elementCommands";
import { cascadeCenterBox, DEFAULT_ELEMENT_SIZES, newTableElement, newTextElement } from "./elementFactories";
import { insertPictures, pastePicture } from "./pictures";
import { textHeight } from "./textFit";

const CELL = { w: 120, h: 32.5 };
const LARGEST_TABLE = { w: 864, h: 440 };
/** Of a text that fills more than one line of an ordinary text box. */
const LONG_TEXT_WIDTH = 480;

/** False when there is nothing that a slide can hold. */
export function pasteFromElsewhere(controller: StudioController, data: DataTransfer): boolean {
  const text = data.getData("text/plain").replace(/\r\n?/g, "\n").replace(/\n+$/, "");
  const rows = tableRows(text);
  // Spreadsheets add a picture of the cells.
  if (rows) insertTable(controller, rows);
  else if (pastePicture(controller, data)) return true;
  // Drawing programs copy drawings as their markup.
  else if (/^\s*(<\?xml[^>]*>\s*)?<svg\s/.test(text))
    void insertPictures(controller, [new File([text], "drawing.svg", { type: "image/svg+xml" })]);
  else if (text.trim()) insertText(controller, text);
  else return false;
  return true;
}

/** Cells as spreadsheets write them: between tabs, and in quotation marks where they hold tabs or lines. */
export function tableRows(text: string): string[][] | undefined {
  const rows: string[][] = [[]];
  for (const { 0: cell, 1: quoted, index } of text.matchAll(
    /(?<=^|[\t\n])(?:"((?:[^"]|"")*)"(?=[\t\n]|$)|[^\t\n]*)/g,
  )) {
    if (text[index - 1] === "\n") rows.push([]);
    rows[rows.length - 1].push(quoted?.replaceAll('""', '"') ?? cell);
  }
  const columnCount = rows[0].length;
  return columnCount > 1 && rows.every((row) => row.length === columnCount) ? rows : undefined;
}

function insertTable(controller: StudioController, rows: readonly string[][]): void {
  const slide = controller.slide();
  if (!slide) return;
  const w = Math.min(LARGEST_TABLE.w, rows[0].length * CELL.w);
  const h = Math.min(LARGEST_TABLE.h, rows.length * CELL.h);
  const texts = rows.map((row) => row.map(markupOf));
  insertElement(controller, newTableElement(controller.deck.theme, cascadeCenterBox(slide, w, h), texts));
}

function insertText(controller: StudioController, text: string): void {
  const slide = controller.slide();
  const { theme } = controller.deck;
  if (!slide) return;
  const [width, height] = DEFAULT_ELEMENT_SIZES.text;
  const element = newTextElement(theme, { x: 0, y: 0, w: width, h: height }, markupOf(text));
  if (textHeight(element, theme) > height) element.w = LONG_TEXT_WIDTH;
  const h = Math.min(SLIDE_HEIGHT, Math.max(height, textHeight(element, theme)));
  insertElement(controller, { ...element, ...cascadeCenterBox(slide, element.w, h) });
}

function markupOf(text: string): string {
  return text
    .split("\n")
    .map((line) => serializeRichText([{ text: line }]))
    .join("\n");
}
