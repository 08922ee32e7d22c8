/*
 * Checks how raw page and component models become deck elements, and how a page's chart ids and
 * texts are listed. Small builders write the input in points and scale it to EMU, and the input
 * passes through the real parsers before conversion. Expected frames are in stage units: a page
 * 720 points wide fills a stage of 960, so a point counts 4/3 and a box at x 30 lands at 40.
 */
import { expect, test } from "vitest";
import { DEFAULT_THEME } from "../../deck/model/factories";
import { elementSchema } from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";
import { chartOf } from "../../testing/chartOf";
import { componentModelToElements, slidesPageToElements } from "./pageElements";
import { pageChartIds, parseComponentModel, parseSlidesPage } from "./pageModel";
import { pageTextItems } from "./pageText";

/**
 * EMU in one point.
 */
const PT = 12_700;
const theme = DEFAULT_THEME;

/**
 * Position and size are given in points, but values in transform replace the defaults as they are,
 * so a translation passed there must already be in EMU.
 */
const box = (x: number, y: number, w: number, h: number, transform = {}) => ({
  transform: { scaleX: 1, scaleY: 1, translateX: x * PT, translateY: y * PT, ...transform },
  size: { width: w * PT, height: h * PT },
});
/**
 * The default page has the stage's 16:9 shape and fits without margins. Keys in more come last and
 * can replace the page itself, as the 4:3 test does.
 */
const pageOf = (elements: unknown[], more = {}) =>
  parseSlidesPage({ page: { widthEmu: 720 * PT, heightEmu: 405 * PT }, elements, ...more })!;
/**
 * Without an alpha the fill comes out opaque, as the filled text box shows.
 */
const solid = (color: object, alpha?: number) => ({ solidFill: { color, alpha } });
const shape = (shapeProperties: object, more = {}) => ({ kind: "shape", shapeProperties, ...more });
/**
 * Puts the style on a single run, the one the converter reads for the whole text.
 */
const words = (text: string, style = {}) => ({ text: { text, runs: [{ style }] } });
const textBox = (more: object, properties = {}) => shape(properties, { shapeType: "TEXT_BOX", ...more });

// Some expected values are derived. The title's frame is inset by 7.2 and 3.6 points: 40 + 9.6 =
// 49.6 and 120 - 19.2 = 100.8. A 300 point text would be 400 and stops at 200; a 48 point line
// would be 64 and stops at 40. The downward arrow has its centre at (40, 60) and length 120, so
// its unrotated frame starts at x -20. The table's cell in column 5 lies outside its two columns
// and is dropped.
test.each([
  ["a shape without fill information", shape({}), { x: 40, y: 80, w: 120, h: 40, fill: theme.colors.accent }],
  [
    "no fill",
    shape({ shapeBackgroundFill: { propertyState: "NOT_RENDERED" } }),
    { fill: "none", strokeWidth: 0 },
  ],
  [
    "a theme colour",
    shape({ shapeBackgroundFill: solid({ themeColor: "ACCENT3" }) }),
    { fill: theme.colors.series[2] },
  ],
  [
    "a translucent colour",
    shape({ shapeBackgroundFill: solid({ rgbColor: { red: 1, blue: 0.5 } }, 0.25) }),
    { fill: "rgba(255,0,128,0.25)" },
  ],
  [
    "an outline",
    shape({
      outline: { outlineFill: solid({ themeColor: "DARK1" }), weight: { magnitude: 3 * PT, unit: "EMU" } },
    }),
    { stroke: theme.colors.text, strokeWidth: 4 },
  ],
  [
    "a title",
    textBox({ role: "title", ...words("Plan", { bold: true, fontSize: { magnitude: 18 } }) }),
    {
      kind: "text",
      role: "title",
      x: 49.6,
      y: 84.8,
      w: 100.8,
      h: 30.4,
      style: { fontSize: 24, fontWeight: 700 },
    },
  ],
  [
    "a filled text box",
    textBox(words("Plan"), { shapeBackgroundFill: solid({ rgbColor: { red: 1, green: 1, blue: 1 } }) }),
    { kind: "shape", fill: "#ffffff", text: "Plan" },
  ],
  ["a huge text", textBox(words("7", { fontSize: { magnitude: 300 } })), { style: { fontSize: 200 } }],
  ["a heavy line", { kind: "line", lineProperties: { weight: { magnitude: 48 } } }, { strokeWidth: 40 }],
  [
    "a turned shape",
    shape({}, box(90, 0, 90, 30, { scaleX: 0, scaleY: 0, shearX: -1, shearY: 1 })),
    { x: 40, y: 40, w: 120, h: 40, rotation: 90 },
  ],
  [
    "an arrow straight down",
    { kind: "line", lineProperties: { endArrow: "FILL_ARROW" }, ...box(30, 0, 0, 90) },
    { shape: "arrow", x: -20, y: 59, w: 120, h: 2, rotation: 90, stroke: theme.colors.text },
  ],
  [
    "a table",
    {
      ...{ kind: "table", rows: 1, columns: 2, columnWidths: [30 * PT, 60 * PT] },
      cells: [1, 5].map((col) => ({ row: 0, col, text: { text: "a\nb\n" } })),
    },
    { rows: [["", "a b"]], colWidths: [40, 80] },
  ],
  [
    "an icon",
    { kind: "icon", iconAlt: "PlovintaIcon/1:tb:home:filled:ff0000:ab12" },
    { iconId: "tb:home", color: "#ff0000", iconStyle: "filled" },
  ],
  ["a picture that is no icon", { kind: "icon", iconAlt: "Logo" }, { intent: "visual", label: "Icon" }],
])("%s becomes a valid element", (_, object, expected) => {
  // The default box comes first, so a case with its own box overrides it. Just the listed fields
  // are compared, but the list must hold exactly one element.
  const { elements } = slidesPageToElements(pageOf([{ ...box(30, 60, 90, 30), ...object }]), { theme });
  expect(elements).toMatchObject([expected]);
  // Throws if the element breaks the deck's schema, which the partial comparison above would not
  // notice.
  elementSchema.parse(elements[0]);
});

test("signs that are markup in a deck stay plain text", () => {
  const [text] = slidesPageToElements(pageOf([textBox(words("*net* of **tax**"))]), { theme }).elements;
  // The check of the kind narrows the type; another kind would give false and fail the test.
  expect(text.kind === "text" && richTextPlain(text.text)).toBe("*net* of **tax**");
});

test("a 4:3 page is centred; a component keeps its size unless it is too large", () => {
  const elements = [shape({}, box(0, 0, 720, 540))];
  const page = pageOf(elements, { page: { widthEmu: 720 * PT, heightEmu: 540 * PT } });
  // The height limits the scale to 540 / 540 = 1, so the page stays 720 wide with (960 - 720) / 2
  // = 120 at its left.
  expect(slidesPageToElements(page, { theme }).elements).toMatchObject([{ x: 120, y: 0, w: 720, h: 540 }]);
  const component = (w: number, h: number) => {
    const model = parseComponentModel({
      width: w * PT,
      height: h * PT,
      elements: [shape({}, box(0, 0, w, h))],
    });
    return componentModelToElements(model!, { theme });
  };
  // At 4/3 it would be about 2667 wide, so it shrinks to 864, which leaves 48 on both sides.
  expect(component(2000, 100)).toMatchObject([{ x: 48, w: 864 }]);
  // Small enough to keep its size of 120 by 40, centred at (960 - 120) / 2 = 420 and (540 - 40) /
  // 2 = 250.
  expect(component(90, 30)).toMatchObject([{ x: 420, y: 250, w: 120, h: 40 }]);
});

test("charts come from their hosted models, also inside groups; other objects add nothing", () => {
  const chart = (remoteChartId: string) => ({ kind: "chart", remoteChartId, ...box(0, 0, 90, 90) });
  // The group's own offset of 500 must not shift its children, which are expected at x 0.
  const group = { kind: "group", ...box(500, 500, 1, 1), children: [chart("b"), chart("a"), chart("gone")] };
  const page = pageOf([chart("a"), { kind: "video" }, textBox(words(" ")), group]);
  // "b" has a model that can't be read and "gone" has none; both must end as placeholders.
  const charts = new Map<string, unknown>([
    ["a", chartOf("line", [[1, 2]])],
    ["b", { table: "damaged" }],
  ]);
  // "a" occurs twice on the page but is listed once, in order of first appearance.
  expect(pageChartIds(page)).toEqual(["a", "b", "gone"]);
  const { elements } = slidesPageToElements(page, { theme, charts });
  expect(elements.map(({ kind, x }) => `${kind} ${x}`)).toEqual([
    "chart 0",
    "placeholder 0",
    "chart 0",
    "placeholder 0",
  ]);
});

test("the text of a page is listed by role, the notes last", () => {
  const cell = (row: number, col: number, text: string) => ({ row, col, text: { text } });
  // The cells are out of order and row 1 has none: the text must come out sorted, without a line
  // for the empty row.
  const page = pageOf(
    [
      textBox({ id: "t", role: "title", ...words("Plan") }),
      {
        kind: "table",
        id: "g",
        rows: 3,
        columns: 2,
        cells: [cell(2, 0, "c"), cell(0, 1, "b"), cell(0, 0, "a")],
      },
      { kind: "image", id: "i", alt: { title: "Map", description: "of Europe" } },
      { kind: "chart", id: "c" },
    ],
    { library: { notes: "Say hello" } },
  );
  // Relies on the order of the items' properties: id, role, text. The chart has no text and is
  // missing from the list.
  expect(pageTextItems(page).map(Object.values)).toEqual([
    ["t", "title", "Plan"],
    ["g", "table", "a | b\nc"],
    ["i", "other", "Map of Europe"],
    ["notes", "notes", "Say hello"],
  ]);
});
