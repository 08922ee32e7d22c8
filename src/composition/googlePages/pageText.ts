/*
 * Flattens a parsed page into labelled texts. Each object yields one item with its id, a role and
 * its text, the speaker notes follow under the id "notes", and items with blank text are dropped
 * at the end.
 */
import { type PageObject, type SlidesPage, tableTexts } from "./pageModel";

export interface PageTextItem {
  elementId: string;
  role: string;
  text: string;
}

/** The text of a page for search and classification, in drawing order; the speaker notes come last. */
export function pageTextItems({ elements, library }: SlidesPage): PageTextItem[] {
  const items = elements.map((object) => ({ elementId: object.id, ...objectText(object) }));
  items.push({ elementId: "notes", role: "notes", text: library?.notes ?? "" });
  return items.filter(({ text }) => text.trim() !== "");
}

function objectText(object: PageObject): Omit<PageTextItem, "elementId"> {
  switch (object.kind) {
    case "shape":
      return { role: object.role ?? "other", text: object.text?.text ?? "" };
    case "table": {
      // Empty cells are skipped before joining, so a row of "a", "", "b" reads "a | b" and column
      // positions are lost.
      const rows = tableTexts(object).map((cells) => cells.filter(Boolean).join(" | "));
      return { role: "table", text: rows.filter(Boolean).join("\n") };
    }
    case "chart":
      return { role: "chart", text: object.text ?? "" };
    case "image":
      return { role: "other", text: [object.alt?.title, object.alt?.description].filter(Boolean).join(" ") };
    case "line":
    case "icon":
      return { role: "other", text: "" };
  }
}
