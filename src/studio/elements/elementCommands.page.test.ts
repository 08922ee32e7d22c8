/*
 * Runs the selection commands against a real controller and store, then reads the deck back to see
 * what they wrote. Every scenario follows one path: build a deck from elements with fixed ids,
 * select some, run a command, and compare order, places or fields. Many commands select what they
 * made or changed, so reading the selected elements afterwards checks the new selection as well.
 * The element factories are also called directly, for the look, label colours and swatches they
 * derive from a theme.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { groundOfNew } from "../../slides/render/chartColors";
import { StudioController } from "../studioController";
import {
  alignSelection,
  copySelection,
  duplicateSelection,
  groupSelection,
  groupState,
  insertElement,
  nudgeSelection,
  pasteClipboard,
  reorderSelection,
  ungroupSelection,
} from "./elementCommands";
import {
  cascadeCenterBox,
  cloneElement,
  deckSwatchColors,
  newChartElement,
  newShapeElement,
  newTableElement,
  newTextElement,
} from "./elementFactories";
import { groupKey } from "./elementGroups";

const box = { x: 0, y: 0, w: 100, h: 50 };

/**
 * Elements share the same box at 0, 0, so any other place in a result comes from a command. The
 * cast is needed because spreading a partial union loses the link between `kind` and its fields.
 */
function element(id: string, more: Partial<SlideElement> = {}): SlideElement {
  return { ...newShapeElement("rect", DEFAULT_THEME, box), id, ...more } as SlideElement;
}

function studio(...elements: SlideElement[]): StudioController {
  const root = document.body.appendChild(document.createElement("div"));
  // The second slide is there for pasting onto a slide other than the one copied from.
  const slides = [newSlide({ id: "s-1", elements }), newSlide({ id: "s-2" })];
  return new StudioController(root, new DeckStore(newDeck({ slides })));
}

/**
 * Joins the ids from back to front without a separator, which stays readable only while ids are
 * one letter long.
 */
const order = (controller: StudioController) =>
  controller
    .slide()
    ?.elements.map(({ id }) => id)
    .join("");
/**
 * Covers the selected elements only, not the whole slide.
 */
const places = (controller: StudioController) => controller.elements().map(({ x, y }) => [x, y]);

beforeEach(() => document.body.replaceChildren());

describe("order", () => {
  // With a and b going forward, b must move first: abcd becomes acbd, then cabd. Starting with a
  // would find the selected b in its way and leave a behind. In the last row d is at the top and
  // blocks c, so nothing moves.
  test.each([
    ["front", "bc", "adbc"],
    ["back", "bc", "bcad"],
    ["forward", "ab", "cabd"],
    ["backward", "cd", "acdb"],
    ["forward", "cd", "abcd"],
  ] as const)("%s with %s selected", (target, selected, expected) => {
    const controller = studio(...[..."abcd"].map((id) => element(id)));
    controller.select([...selected]);
    reorderSelection(controller, target);
    expect(order(controller)).toBe(expected);
    // A reorder that changes nothing yields no operations, so there must be nothing to undo.
    expect(controller.store.canUndo).toBe(expected !== "abcd");
  });

  test("nothing goes behind the slide's own chrome", () => {
    const controller = studio(element("m", { layer: "master" }), element("a"), element("b"));
    controller.select(["b"]);
    // The first free index is 1, just above m, so "back" gives mba. "backward" then finds only m
    // behind b and does nothing.
    reorderSelection(controller, "back");
    reorderSelection(controller, "backward");
    expect(order(controller)).toBe("mba");
  });
});

describe("copies", () => {
  test("paste further down each time, also onto another slide", () => {
    const controller = studio(element("a"));
    expect(copySelection(controller)).toBe(false);
    controller.select(["a"]);
    copySelection(controller);
    pasteClipboard(controller);
    // The clipboard moves on by 16 with each paste, and cloning adds another 16: the first copy
    // lands at 16, the second at 32.
    expect(places(controller)).toEqual([[16, 16]]);
    controller.go("s-2");
    pasteClipboard(controller);
    expect(places(controller)).toEqual([[32, 32]]);
  });

  test("of a group or a component make one of their own", () => {
    // Both parts carry the same `groupId`; the instance, c-1, is only in the name, and the group
    // key is taken from there.
    const part = (id: string, slot: string) =>
      element(id, { groupId: "cmp:box", name: `cmp:c-1:${slot}`, groupName: "card" });
    const controller = studio(
      element("a", { groupId: "grp:g" }),
      element("b", { groupId: "grp:g" }),
      part("c", "title"),
      part("d", "i1.text"),
    );
    controller.select(["a", "b", "c", "d"]);
    duplicateSelection(controller);
    const [a, b, c, d] = controller.elements();
    expect([groupKey(a), groupKey(c)]).toEqual([groupKey(b), groupKey(d)]);
    // Four distinct keys mean that the two new groups differ from each other and from both
    // originals.
    expect(new Set([groupKey(a), groupKey(c), "grp:g", "cmp:c-1"]).size).toBe(4);
    // A component's copy keeps its `groupId` and its slot; only the instance inside the name is
    // renewed.
    expect([c.groupId, d.name?.endsWith(":i1.text")]).toEqual(["cmp:box", true]);
  });

  test("of a chart aren't the hosted one", () => {
    const model = {
      table: { categories: [], series: [], values: [] },
      spec: { type: "stackedBar", version: "1" },
    };
    const chart = { ...newChartElement(model as never, box), hostedId: "h", legendElementIds: { a: "b" } };
    const copy = cloneElement(chart, 10, 10);
    // Equal to a freshly made chart apart from id and place, so both fields tied to the original
    // must be gone.
    expect(copy).toEqual({ ...newChartElement(model as never, box), id: copy.id, x: 10, y: 10 });
  });
});

describe("groups", () => {
  test("take whole groups in, and are dissolved from any member", () => {
    const controller = studio(...[..."abc"].map((id) => element(id)), element("l", { locked: true }));
    const select = (ids: string) => {
      controller.select([...ids]);
      return groupState(controller);
    };
    // The locked l doesn't count, so "al" amounts to one element, too few for a group.
    expect([select("a"), select("al"), select("ab")]).toEqual(["none", "none", "can-group"]);
    groupSelection(controller);
    expect([select("a"), select("ac")]).toEqual(["grouped", "can-group"]);
    groupSelection(controller);
    // The chosen ids come first, then the members their groups bring in: b follows c because it
    // came with a.
    expect(controller.state.selection).toEqual(["a", "c", "b"]);
    select("b");
    ungroupSelection(controller);
    expect(controller.state.selection).toEqual(["a", "b", "c"]);
    expect(select("ab")).toBe("can-group");
  });

  test("of a component leave plain elements behind", () => {
    const part = { groupId: "cmp:box", groupName: "card", name: "cmp:c-1:title" };
    const controller = studio(element("a", part), element("b", part));
    controller.select(["a"]);
    ungroupSelection(controller);
    // Selecting one part is enough to dissolve the whole component. Its `cmp:` name goes too,
    // since a plain element must not look like a part.
    expect(controller.elements()[1]).toEqual({ ...element("b"), edited: true });
  });
});

test("a turned element lines up where it is seen", () => {
  const upright = newShapeElement("line", DEFAULT_THEME, { x: 300, y: 100, w: 200, h: 2 });
  const controller = studio({ ...upright, id: "line", rotation: 90 });
  controller.select(["line"]);
  alignSelection(controller, "left");
  // The line spans 300 to 500 around its centre at 400. Turned upright it is seen from 399 to 401,
  // so reaching the left edge takes 399 off the stored x: 300 - 399 = -99.
  expect(places(controller)).toEqual([[-99, 100]]);
});

test("nudging leaves locked elements alone; aligning takes one step", () => {
  const controller = studio(element("a"), element("l", { locked: true }));
  controller.select(["a", "l"]);
  nudgeSelection(controller, -10, 1);
  expect(places(controller)).toEqual([
    [-10, 1],
    [0, 0],
  ]);
  controller.select(["a"]);
  alignSelection(controller, "center");
  expect(places(controller)).toEqual([[430, 1]]);
  // One undo must return to the nudged place, not to the start.
  controller.undo();
  expect(places(controller)).toEqual([[-10, 1]]);
});

test("inserted elements step down from the centre and are selected", () => {
  const controller = studio();
  const insert = () => {
    const slide = controller.slide() ?? newSlide();
    insertElement(controller, newTextElement(DEFAULT_THEME, cascadeCenterBox(slide, 260, 36)));
    // Index 0 is the new element only if each insert replaces the selection.
    return places(controller)[0];
  };
  expect([insert(), insert(), insert()]).toEqual([
    [350, 252],
    [374, 276],
    [398, 300],
  ]);
});

// A preset with a shape of its own is stored as that shape alone. Others keep "rect" plus the
// preset, and open outlines get a stroke instead of a fill.
test.each([
  ["heart", { shape: "rect", preset: "heart", fill: "#bfdbfe", strokeWidth: 0 }],
  ["leftBrace", { shape: "rect", preset: "leftBrace", fill: "none", stroke: "#2563eb", strokeWidth: 2 }],
  ["roundRect", { shape: "roundRect", fill: "#bfdbfe" }],
])("the shape %s has its look", (preset, expected) => {
  const shape = newShapeElement("rect", DEFAULT_THEME, box, preset);
  expect(shape).toMatchObject(expected);
  // `toMatchObject` ignores extra fields, so a leftover preset has to be checked separately.
  expect("preset" in shape).toBe("preset" in expected);
});

test("words in a new element can be read where it stands", () => {
  const { colors } = DEFAULT_THEME;
  // Shapes are filled with the fourth series colour, here black, on which the theme's text colour
  // would be lost.
  const series = ["#111111", "#222222", "#333333", "#000000"];
  const shape = newShapeElement("rect", { ...DEFAULT_THEME, colors: { ...colors, series } }, box);
  expect(shape.textStyle?.color).toBe("#fff");
  expect(newShapeElement("rect", DEFAULT_THEME, box).textStyle).toBeUndefined();

  const band = { ...newShapeElement("rect", DEFAULT_THEME, box), fill: "#001133" };
  const slide = newSlide({ elements: [band] });
  const on = (place: typeof box) => groundOfNew(slide, DEFAULT_THEME, place);
  // Starts at 300, clear of the band that ends at 100, so the slide's background is the ground.
  const beside = { ...box, x: 300 };
  expect(newTextElement(DEFAULT_THEME, box, "Text", on(box)).style.color).toBe("#fff");
  expect(newTextElement(DEFAULT_THEME, beside, "Text", on(beside)).style.color).toBe(colors.text);
  expect(newTableElement(DEFAULT_THEME, box, on(box)).style).toMatchObject({
    color: "#fff",
    headerColor: "#fff",
  });
  const onWhite = newTableElement(DEFAULT_THEME, beside, on(beside)).style;
  expect([onWhite.color, onWhite.headerColor]).toEqual([undefined, undefined]);
  // On this blue the text colour is still readable but the muted header colour is not, so headers
  // take the text colour.
  expect(newTableElement(DEFAULT_THEME, box, "#60a5fa").style.headerColor).toBe(colors.text);
});

test("swatches offer each colour of the theme once", () => {
  // The rule repeats the text colour in capitals and is dropped as a duplicate once lowercased;
  // the muted colour is dropped because it isn't six-digit hex.
  const colors = { ...DEFAULT_THEME.colors, rule: "#0F172A", muted: "rgba(0, 0, 0, 0.5)" };
  expect(deckSwatchColors({ ...DEFAULT_THEME, colors })).toEqual([
    ...["#0f172a", "#2563eb", "#1e3a8a", "#60a5fa", "#bfdbfe", "#94a3b8", "#ffffff"],
  ]);
});
