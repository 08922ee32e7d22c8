/*
 * Checks how a drawn component turns into slide elements, from the number of its items to the
 * words and colours in them. Most cases vary one hand-made legend, replacing its items, frame or
 * content, and find the placed parts by the end of their names, as ids are new on each placement.
 * Two cases go other ways: one derives its component from plain elements first, and one calls the
 * fitting of icons directly.
 */
import { describe, expect, test } from "vitest";
import { DEFAULT_THEME } from "../model/factories";
import { elementSchema, type SlideElement } from "../model/schemas";
import { fitIconsInDiscs } from "./elementFit";
import { textStyleOf } from "./elementWords";
import { componentFromElements } from "./fromElements";
import { instantiateComponent } from "./instantiate";
import type { Component } from "./model";
import { icon, shape, text } from "./samples";

/**
 * As large as the legend's own box, so fixed elements and the item region keep their drawn size
 * and place.
 */
const frame = { x: 0, y: 0, w: 800, h: 100 };

/** Chips with labels and a connector to the next one, along a line. */
const legend: Component = {
  id: "cmp-1",
  kind: "legend",
  name: "",
  usage: "",
  box: { w: 800, h: 100 },
  fixed: [text("note", 0, 0, 800, 20, "Note")],
  item: {
    elements: [
      shape("chip", 0, 30, 20, 20),
      shape("line", 0, 50, 100, 1),
      shape("arrow", 100, 40, 20, 4),
      text("label", 30, 30, 70, 20, "Sample"),
    ],
    w: 100,
    h: 60,
    axis: "x",
    gap: 20,
    region: { x: 0, y: 40, w: 800, h: 60 },
    halfBars: ["line"],
    between: ["arrow"],
  },
  slots: [
    { elementId: "note", slot: "body", itemScoped: false },
    { elementId: "label", slot: "label", itemScoped: true },
  ],
};

const labels = (count: number) => Array.from({ length: count }, (_, i) => ({ label: `L${i + 1}` }));
const named = (elements: readonly SlideElement[], part: string) =>
  elements.filter(({ name }) => name?.endsWith(part));
const fills = (elements: readonly SlideElement[]) =>
  elements.map((element) => (element.kind === "shape" ? element.fill : ""));

describe("items", () => {
  test("come as often as the content has them, else as often as is usual", () => {
    expect(named(instantiateComponent(legend, frame, { items: labels(3) }), ".label")).toHaveLength(3);
    // Without items the kind's typical count applies, which is four for a legend.
    expect(named(instantiateComponent(legend, frame, {}), ".chip")).toHaveLength(4);
  });

  test("have larger words in larger boxes, up to the size of the deck's text", () => {
    const label = text("label", 10, 0, 80, 60, "Sample", { style: { fontSize: 8 } });
    // The legend names no source, so it doesn't count as built in, and only such drawings let
    // their words grow with the boxes.
    const boxes = { ...legend, item: legend.item && { ...legend.item, elements: [label] } };
    const theme = { ...DEFAULT_THEME, bodySize: 11 };
    const sizeIn = (w: number, h: number) =>
      instantiateComponent(boxes, { ...frame, w, h }, { items: labels(4) }, { theme }).flatMap((element) =>
        element.name?.endsWith(".label") && element.kind === "text" ? element.style.fontSize : [],
      )[0];
    // Unenlarged boxes leave the words at 8. In the larger frame they grow, but stop at the
    // theme's body size of 11.
    expect([sizeIn(800, 100), sizeIn(1600, 300)]).toEqual([8, 11]);
  });

  test("join by connectors between them and a line from the first middle to the last", () => {
    const placed = instantiateComponent(legend, frame, { items: labels(3) });
    // The arrow after the last item is left out, so three items have two.
    expect(named(placed, ".arrow")).toHaveLength(2);
    const lines = named(placed, ".line");
    const [first, middle, last] = lines.map(({ w }) => w);
    // The outer lines are halved: one of 100 runs from 50 to 100 in the first item, so its x
    // equals its width.
    expect([first * 2, last * 2]).toEqual([middle, middle]);
    expect(lines[0].x).toBe(first);
    // A single item has nothing to be joined to.
    expect(named(instantiateComponent(legend, frame, { items: labels(1) }), ".line")).toEqual([]);
  });

  test("take the theme's colours in turn, or their own", () => {
    const items = labels(6).map((item, i) => (i === 1 ? { ...item, color: "#ff0000" } : item));
    const { series } = DEFAULT_THEME.colors;
    const chips = fills(named(instantiateComponent(legend, frame, { items }), ".chip"));
    // An own colour still uses up its turn, so the third chip takes the third colour. The sixth
    // starts the series over.
    expect(chips).toEqual([series[0], "#ff0000", series[2], series[3], series[4], series[0]]);
  });

  test("step back when they aren't current: in colour, or under panels", () => {
    const items = labels(4).map((item) => ({ ...item, color: "#000000" }));
    const faded = instantiateComponent(legend, frame, { items, current: 2 });
    // Black mixed with 60% of a white background gives 0.6 × 255 = 153, which is 99 in hex.
    expect(fills(named(faded, ".chip"))).toEqual(["#999999", "#000000", "#999999", "#999999"]);
    const dim = { color: "#ffffff", alpha: 0.5 };
    // No item is the ninth, so all four are covered, by a single panel here. With panels the chips
    // keep their full colour.
    const covered = instantiateComponent(legend, frame, { items, current: 9 }, { dim });
    expect(fills(named(covered, ".chip"))).toEqual(Array(4).fill("#000000"));
    expect(fills(named(covered, "dim"))).toEqual(["rgba(255, 255, 255, 0.5)"]);
  });
});

test("a row in a tall frame is as high as its words need", () => {
  const label = text("label", 0, 0, 100, 60, "Sample", { style: { fontSize: 12 } });
  const row = { ...legend, fixed: [], item: legend.item && { ...legend.item, elements: [label] } };
  const drawn = (words: string) => {
    const items = Array.from({ length: 6 }, () => ({ label: words }));
    const [first] = instantiateComponent(row, { ...frame, h: 900 }, { items });
    return { h: first.h, size: textStyleOf(first)?.fontSize };
  };
  // The row is first tried at 1.5 times the box height, 150 instead of 900. The label fills the
  // item's 60 points, which become 90, and the words fit there without shrinking.
  expect(drawn("Sign the contracts")).toEqual({ h: 90, size: 12 });
  // Long words make the row grow by a fifth at a time until they are nearly as large as at full
  // height, so it stops well short of 900.
  const long = drawn("Sign the contracts ".repeat(12));
  expect(long.size).toBeGreaterThan(11);
  expect(long.h).toBeLessThan(400);
});

test("every placed element is valid, new, and in the component's group", () => {
  const placed = instantiateComponent(legend, frame, { items: labels(2), body: ["Two", "lines"] });
  // Parsing throws on an invalid element, which fails the test without an expectation.
  for (const element of placed) elementSchema.parse(element);
  expect(new Set(placed.map(({ id }) => id)).size).toBe(placed.length);
  // Fixed elements are placed before the items, so the note comes first, and its name has no item
  // number. The array of lines is joined into one text.
  expect(placed[0]).toMatchObject({
    name: expect.stringMatching(/^cmp:c-[0-9a-f]{8}:body$/),
    groupId: "cmp:cmp-1",
    groupName: "legend",
    text: "Two\nlines",
  });
});

test("texts without content go, except on wireframes; numbers count themselves; leads stay bold", () => {
  // Three equal rows, 60 points apart, from which the repeated item is derived.
  const rows = [100, 160, 220].flatMap((y, i) => [
    text(`n${i}`, 40, y, 30, 40, `${i + 1}`),
    text(`t${i}`, 80, y, 300, 40, "**Lead**\nMore"),
  ]);
  const list = componentFromElements("numbered-list", rows);
  const words = (elements: readonly SlideElement[]) =>
    elements.map((element) => (element.kind === "text" ? element.text : ""));
  // The first item has a title and a body, the second brings its own number but no title, and the
  // third is empty: it keeps only its counted number.
  const items = [{ title: "Go", body: "Now" }, { body: "Later", number: "B" }, {}];
  expect(words(instantiateComponent(list, frame, { items }))).toEqual([
    "1",
    "**Go**\nNow",
    "B",
    "Later",
    "3",
  ]);
  // A wireframe shows the sample text where the item above lost its text.
  const wireframe = instantiateComponent(list, frame, { items: [{}] }, { wireframe: true });
  expect(words(wireframe)).toEqual(["1", "**Lead**\nMore"]);
});

test("icons sit in their discs in a colour that shows", () => {
  const dark = shape("d", 0, 0, 50, 50, { shape: "ellipse", fill: "#1e3a8a" });
  const [lost] = fitIconsInDiscs([icon("i", 5, 5, 20, "#000000"), dark]);
  // The icon takes 60% of the disc's 50 points, so 30, with 10 left on each side. Black wouldn't
  // show on dark blue and turns white, whereas the pale yellow below stays.
  expect(lost).toMatchObject({ x: 10, y: 10, w: 30, h: 30, color: "#ffffff" });
  const [seen] = fitIconsInDiscs([icon("i", 5, 5, 20, "#fde68a"), dark]);
  expect(seen).toMatchObject({ color: "#fde68a" });
});

test("several boxes for one slot share its lines, and those without one are left out with their grounds", () => {
  // Each note covers 96 × 28 of its ground's 100 × 30 points, about 0.9. Above 0.8 the two belong
  // together, and the ground goes when its note has no words.
  const notes = [40, 80].flatMap((y, i) => [
    shape(`ground${i}`, 0, y, 100, 30),
    text(`note${i}`, 2, y + 1, 96, 28, "Note"),
  ]);
  const card: Component = {
    ...legend,
    kind: "card-row",
    fixed: [],
    item: { elements: notes, w: 100, h: 110, axis: "x", gap: 20, region: { x: 0, y: 0, w: 800, h: 100 } },
    slots: ["note0", "note1"].map((elementId) => ({ elementId, slot: "body", itemScoped: true })),
  };
  const items = [{ body: "One\nTwo\nThree" }, { body: "Only" }];
  const placed = instantiateComponent(card, frame, { items });
  const words = placed.flatMap((element) => (element.kind === "text" ? element.text : []));
  // The first box takes one line and the last box all that remain. The second item has one line,
  // so its second note is dropped.
  expect(words).toEqual(["One", "Two\nThree", "Only"]);
  // Two grounds in the first item and one in the second.
  expect(placed.filter(({ kind }) => kind === "shape")).toHaveLength(3);
});
