/*
 * Checks how loose slide elements turn into reusable components: finding repeats, naming slots,
 * emptying texts and turning pictures into icons. A component holds one item and how it repeats,
 * so the expected numbers follow from the spacing of the inputs. Most repeats come from `card`, a
 * rectangle with its words inside.
 */
import { expect, test } from "vitest";
import type { ImageElement, SlideElement } from "../model/schemas";
import { componentFromElements, componentTemplate, picturesAsIcons } from "./fromElements";
import { componentSchema } from "./model";
import { detectRepeatAlong } from "./repeats";
import { shape, text } from "./samples";

function card(x: number, words: readonly string[]): SlideElement[] {
  // Up to three words stay inside: their tops are 110, 150 and 190, and the card ends at 250.
  return [
    shape(`card${x}`, x, 100, 200, 150),
    ...words.map((word, i) => text(`text${x}-${i}`, x + 10, 110 + i * 40, 180, 30, word)),
  ];
}

const slotsOf = (kind: string, elements: readonly SlideElement[]) =>
  componentFromElements(kind, elements).slots.map(({ slot }) => slot);

test("a run of alike cards ends where the gap changes", () => {
  const cards = [0, 220, 440, 700].flatMap((x) => card(x, ["One"]));
  // The cards start 220, 220 and 260 apart, so the fourth is left out. The other three span 440 +
  // 200 = 640.
  expect(detectRepeatAlong(cards, "x")).toMatchObject({ count: 3, pitch: 220, region: { x: 0, w: 640 } });
});

test("a rule belongs to its row, or to the row before the gap it lies in", () => {
  const rows = [100, 150, 200].flatMap((y) => [
    text(`t${y}`, 50, y, 300, 30, "Row"),
    shape(`rule${y}`, 40, y + 40, 320, 1),
  ]);
  // The rules at 140 and 190 lie in the gaps after the first and second row. The one at 240 has no
  // row after it and lands in no member.
  const repeat = detectRepeatAlong(rows, "y");
  expect(repeat?.members.map((member) => member.map(({ id }) => id))).toEqual([
    ["t100", "rule100"],
    ["t150", "rule150"],
    ["t200"],
  ]);
});

test("cards become one item with slots, placed relative to the component", () => {
  const heading = text("h", 40, 40, 600, 30, "Three options");
  const component = componentFromElements("card-row", [
    heading,
    ...[40, 260, 480].flatMap((x) => card(x, ["A", "Fast", "Ships in a week"])),
  ]);
  // The elements span x 40 to 680 and y 40 to 250, hence 640 by 210. The cards start 60 below the
  // heading's top, and 260 - 240 leaves the gap of 20.
  expect(component).toMatchObject({
    box: { w: 640, h: 210 },
    fixed: [{ id: "f1", x: 0, y: 0 }],
    item: { axis: "x", w: 200, h: 150, gap: 20, region: { x: 0, y: 60, w: 640, h: 150 } },
    source: { count: 3 },
    maxItems: 4,
  });
  // `card` lists its rectangle first, so the words begin at i2.
  expect(component.slots.filter(({ itemScoped }) => itemScoped)).toEqual([
    { elementId: "i2", slot: "tag", itemScoped: true },
    { elementId: "i3", slot: "title", itemScoped: true },
    { elementId: "i4", slot: "body", itemScoped: true },
  ]);
  // Parsing must neither drop nor add a field.
  expect(componentSchema.parse(component)).toEqual(component);
});

test.each<[kind: string, words: string[], slots: string[]]>([
  ["callout-panel", ["Take", "away", "now"], ["title", "body", "body"]],
  ["banner", ["Go"], ["title"]],
  ["decoration", ["Go"], []],
])("%s takes %j as %j", (kind, words, slots) => {
  expect(slotsOf(kind, card(0, words))).toEqual(slots);
});

test("numbers and figures are told by their look", () => {
  // The bold markup around a numeral doesn't hide that it is one.
  expect(
    slotsOf("numbered-list", [text("n", 0, 0, 20, 20, "**1.**"), text("t", 30, 0, 200, 20, "Go")]),
  ).toEqual(["number", "title"]);
  const figure = text("v", 0, 0, 90, 40, "EUR 48m", { style: { fontSize: 28 } });
  // The digits in "Sales 2025" don't make it a second value.
  expect(slotsOf("kpi-tiles", [figure, text("l", 0, 50, 90, 20, "Sales 2025")])).toEqual(["value", "label"]);
});

test("a small square picture becomes an icon fitted to the disc it lies on", () => {
  const picture: ImageElement = {
    id: "p",
    kind: "image",
    x: 108,
    y: 108,
    w: 48,
    h: 48,
    src: "x",
    fit: "contain",
  };
  const disc = shape("d", 100, 100, 64, 64, { shape: "ellipse", fill: "#1e3a8a" });
  const [icon] = picturesAsIcons([picture, disc]);
  // The side is 0.6 of the disc's 64, and white stands out on the dark fill.
  expect(icon).toMatchObject({ kind: "icon", iconId: "tb:circle-dot", color: "#ffffff", w: 38.4, h: 38.4 });
  expect(icon.x + icon.w / 2).toBeCloseTo(132);
  // With the second argument true, even a square picture stays as it is.
  expect(picturesAsIcons([picture], true)).toEqual([picture]);
  expect(picturesAsIcons([{ ...picture, w: 90, h: 40 }])[0].kind).toBe("image");
});

test("a template empties its texts but keeps numbers and bold leads", () => {
  const rows = [100, 160, 220].flatMap((y, i) => [
    text(`n${i}`, 40, y, 20, 40, `${i + 1}`),
    text(`t${i}`, 70, y, 300, 40, "**Lead**\nMore"),
  ]);
  const template = componentTemplate("numbered-list", rows);
  // The first row stands for all: its number stays, the bold lead turns into "Title" and the line
  // after it into "Text".
  expect(template?.item?.elements).toMatchObject([{ text: "1" }, { text: "**Title**\nText" }]);
  // A known kind can still yield no template, which is an answer and not an error; an unknown kind
  // makes `componentFromElements` throw.
  expect(componentTemplate("banner", rows)).toBeUndefined();
  expect(() => componentFromElements("sparkle", rows)).toThrow('unknown component kind "sparkle"');
});
