// What was copied in another program comes onto the slide as a table, a picture or a text box.
import { SLIDE_HEIGHT } from "../../deck/model/schemas";
import type { StudioController } from "../studioController";
import { insertElement } from "./elementCommands";
import { cascadeCenterBox, DEFAULT_ELEMENT_SIZES, newTableElement, newTextElement } from "./elementFactories";
import { comesFromCells, pastedCells, pastedText, plainMarkup } from "./pastedText";
import { insertPictures, pastePicture } from "./pictures";
import { textHeight } from "./textFit";

const CELL = { w: 120, h: 32.5 };
const LARGEST_TABLE = { w: 864, h: 440 };
/** Of the rows that pasted tables have at least. */
const ROW_HEIGHT = 26;
/** Of a text that fills more than one line of an ordinary text box. */
const LONG_TEXT_WIDTH = 480;

/** False when there is nothing that a slide can hold. */
export function pasteFromElsewhere(controller: StudioController, data: DataTransfer): boolean {
  const text = pastedText(data);
  const rows = pastedCells(data);
  if (rows) insertTable(controller, rows);
  else if (text.trim() && comesFromCells(data)) insertText(controller, text);
  else if (pastePicture(controller, data)) return true;
  // Drawing programs copy drawings as their markup.
  else if (/^\s*(<\?xml[^>]*>\s*)?<svg\s/.test(text))
    void insertPictures(controller, [new File([text], "drawing.svg", { type: "image/svg+xml" })]);
  else if (text.trim()) insertText(controller, text);
  else return false;
  return true;
}

function insertTable(controller: StudioController, rows: readonly string[][]): void {
  const slide = controller.slide();
  if (!slide) return;
  const w = Math.min(LARGEST_TABLE.w, rows[0].length * CELL.w);
  const h = Math.min(LARGEST_TABLE.h, rows.length * CELL.h);
  const texts = rows.map((row) => row.map(plainMarkup));
  insertElement(controller, newTableElement(controller.deck.theme, cascadeCenterBox(slide, w, h), texts));
  if (rows.length * ROW_HEIGHT > SLIDE_HEIGHT) {
    controller.toast(
      `${rows.length} rows are more than a slide can show. Copy fewer, or make a chart of them.`,
    );
  }
}

function insertText(controller: StudioController, text: string): void {
  const slide = controller.slide();
  const { theme } = controller.deck;
  if (!slide) return;
  const [width, height] = DEFAULT_ELEMENT_SIZES.text;
  const element = newTextElement(theme, { x: 0, y: 0, w: width, h: height }, plainMarkup(text));
  if (textHeight(element, theme) > height) element.w = LONG_TEXT_WIDTH;
  const h = Math.min(SLIDE_HEIGHT, Math.max(height, textHeight(element, theme)));
  insertElement(controller, { ...element, ...cascadeCenterBox(slide, element.w, h) });
}
