// Elements for tests that need a whole slide. Texts and shapes come from deck/components/samples.
import type {
  ChartElement,
  ImageElement,
  PlaceholderElement,
  Sticker,
  TableElement,
} from "../deck/model/schemas";
import type { ChartType } from "../kernel/model/chartModel";
import { chartOf } from "./chartOf";

/**
 * Destructured by the functions below into the element's own fields.
 */
type Box = readonly [x: number, y: number, w: number, h: number];

/**
 * The fields from `chartOf` are spread last, over a single row of data with the values 1 and 2.
 */
export function chart(id: string, [x, y, w, h]: Box, type: ChartType = "stackedBar"): ChartElement {
  return { id, kind: "chart", x, y, w, h, ...chartOf(type, [[1, 2]]) };
}

export function table(id: string, [x, y, w, h]: Box, rows = [["Cell"]]): TableElement {
  return { id, kind: "table", x, y, w, h, rows, header: false, style: {} };
}

/**
 * The id serves as the image data, so pictures with different ids have different sources. It
 * needn't decode to an image.
 */
export function picture(id: string, [x, y, w, h]: Box): ImageElement {
  return { id, kind: "image", x, y, w, h, src: `data:image/png;base64,${id}`, fit: "cover" };
}

export function placeholder(
  id: string,
  [x, y, w, h]: Box,
  intent: PlaceholderElement["intent"],
  more: Partial<PlaceholderElement> = {},
): PlaceholderElement {
  // `more` is spread last and may replace any of these, even the box.
  return { id, kind: "placeholder", x, y, w, h, intent, label: "", notes: [], tone: "blue", ...more };
}

/**
 * A note by the user, included and unresolved, unless the fields say otherwise. The fixed time
 * keeps results repeatable.
 */
export function sticker(fields: Partial<Sticker> = {}): Sticker {
  const note = { id: "note", x: 100, y: 100, text: "Check this", createdAt: "2030-01-10T12:00:00.000Z" };
  return { ...note, author: "user", include: true, resolved: false, ...fields };
}
