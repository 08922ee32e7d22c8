/*
 * Checks where the lines of an outline slide end up in a template's boxes. The boxes are plain
 * texts without components, so the results show how `outlineToTemplateContent` splits lines
 * between the subtitle, a bullet list and free boxes. Texts are expected in reading order, with
 * null for a box that stays unchanged.
 */
import { expect, test } from "vitest";
import { text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import { newStyle } from "../../deck/style/newStyle";
import { templateOf } from "../../testing/slideTemplates";
import { outlineToTemplateContent } from "./outlineContent";

const box = (x: number, y: number, w: number, h: number) =>
  text(`${x}-${y}`, x, y, w, h, "Text", { style: { fontSize: 14 } });
/**
 * Boxes 30 wide hold too few characters for words, so they get numbers, and the wide ones beside
 * them get the lines.
 */
const agenda = [0, 1].flatMap((row) => [box(48, 140 + row * 40, 30, 30), box(90, 140 + row * 40, 600, 30)]);
/**
 * Three headings in a row, each with a taller box of the same width 6 below it, which is what
 * makes them cards.
 */
const cards = [48, 340, 632].flatMap((x) => [box(x, 140, 260, 24), box(x, 170, 260, 200)]);

test("a cover keeps its imprint", () => {
  const imprint = { ...box(48, 460, 300, 30), text: "Presented by Harbour Partners" };
  const slide = newSlide({
    elements: [text("points", 0, 0, 9, 9, "Supervisory board\nMarch 2026", { role: "bullets" })],
  });
  const cover = templateOf([box(48, 300, 400, 30), box(48, 340, 400, 30), imprint], { kind: "cover" });
  // The imprint stays as written and comes last, so the list ends before it.
  expect(outlineToTemplateContent(cover, newStyle(), slide).text).toEqual([
    "Supervisory board",
    "March 2026",
  ]);
});

test("a cover's only box below the title takes all lines", () => {
  const points = text("points", 0, 0, 9, 9, "Supervisory board\nMarch 2026", { role: "bullets" });
  const cover = templateOf([{ ...box(48, 300, 400, 90), role: "subtitle" }], { kind: "cover" });
  const { subtitle } = outlineToTemplateContent(cover, newStyle(), newSlide({ elements: [points] }));
  expect(subtitle).toBe("Supervisory board\nMarch 2026");
});

// Surplus lines go into the last box. With cards, "Spot: Sold" is therefore joined to the third
// body and its lead isn't split off. The plain boxes are equally high, so the upper one isn't
// taken for a heading.
test.each([
  ["a number beside each line", agenda, ["Market", "Plan"], ["1", "Market", "2", "Plan"]],
  [
    "cards with headings",
    cards,
    ["Price: Forty lanes", "A point without a lead", "Depots: Two close", "Spot: Sold"],
    ["Price", null, "Depots", "Forty lanes", "A point without a lead", "Two close\nSpot: Sold"],
  ],
  ["plain boxes", [box(48, 140, 400, 90), box(48, 240, 400, 90)], ["a", "b", "c"], ["a", "b\nc"]],
])("an outline's points go where they belong: %s", (_, boxes, points, texts) => {
  const bullets = text("points", 0, 0, 9, 9, points.join("\n"), { role: "bullets" });
  const content = outlineToTemplateContent(templateOf(boxes), newStyle(), newSlide({ elements: [bullets] }));
  expect(content.text).toEqual(texts);
});

test("sub-points stay below their points in a list, and join the words elsewhere", () => {
  const points = text("points", 0, 0, 9, 9, " Sales grew\n\t Most in the north \n\t\n", { role: "bullets" });
  const contentIn = (role: "bullets" | "body") =>
    outlineToTemplateContent(
      templateOf([text("box", 48, 140, 800, 300, "Text", { role })]),
      newStyle(),
      newSlide({ elements: [points] }),
    );
  // A leading tab marks a sub-point and survives in a list. Elsewhere lines are trimmed, and the
  // blank line is gone in both cases.
  expect(contentIn("bullets").bullets).toEqual(["Sales grew", "\tMost in the north"]);
  expect(contentIn("body").text).toEqual(["Sales grew\nMost in the north"]);
});
