/*
 * Checks which titles take the deck's common size, by building one-title templates and reading the
 * font size back.
 */
import { expect, test } from "vitest";
import { textStyleOf } from "../../deck/components/elementWords";
import { text } from "../../deck/components/samples";
import { templateOf } from "../../testing/slideTemplates";
import { withTitleSize } from "./titleSizes";

test("wide titles of content slides get one size; covers and titles beside the content keep theirs", () => {
  const title = (w: number) => text("t", 48, 20, w, 60, "Title", { role: "title", style: { fontSize: 38 } });
  const sizeOf = (w: number, kind: string) => {
    const [element] = withTitleSize(templateOf([title(w)], { kind }), 44).slide.elements;
    return textStyleOf(element)?.fontSize;
  };
  // The titles start at 38, so 38 in the result means untouched. A width of 300 is under half the
  // slide.
  expect([sizeOf(600, "text-page"), sizeOf(600, "cover"), sizeOf(300, "text-page")]).toEqual([44, 38, 38]);
});
