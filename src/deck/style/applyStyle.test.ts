/*
 * Checks what a change of company style does to a deck: values that came from its theme or its
 * former style follow the new style, while values chosen by hand stay. Most tests build a deck,
 * pass it through `applied`, which computes the operations and carries them out, and look at the
 * resulting elements by id. Where a deck goes through several styles, the one applied last is
 * passed on as the previous style. `house` is shared by the tests, so those that need a variant
 * change a structuredClone of it.
 */
import { describe, expect, test } from "vitest";
import { applyOps } from "../deckOps";
import { newDeck, newSlide } from "../model/factories";
import type { Deck, SlideElement, TextBoxStyle, TextRole } from "../model/schemas";
import { applyStyleOps, isInStyle } from "./applyStyle";
import { chartRulesFromStyle } from "./chartRules";
import { defaultElementStyles, newStyle } from "./newStyle";
import { parseStyle, type Style } from "./styleSchema";

const frame = { x: 0, y: 0, w: 100, h: 100 };

const house = newStyle({
  theme: {
    fontHeading: "Georgia",
    fontBody: "Calibri",
    colors: {
      background: "#ffffff",
      text: "#111111",
      muted: "#777777",
      accent: "#cc0000",
      rule: "#dddddd",
      series: ["#aa0000", "#00aa00"],
    },
    titleSize: 28,
    bodySize: 14,
    footer: "",
  },
});
// The charts use the theme's colours in another order.
house.elements.chart.seriesColors = ["#00aa00", "#aa0000"];
// This and the title below are set apart from the theme's own colours, so a test can tell whether
// a value came from the element styles or from the theme.
house.elements.table.headerColor = "#333333";
house.elements.text.title = { color: "#000099", fontFamily: "Georgia", fontSize: 28 };

/**
 * A chart with one series. The id "S1" in the table and the key in `spec.series` must agree, or
 * the colour belongs to no series.
 */
function chart(id: string, color: string): SlideElement {
  return {
    ...frame,
    id,
    kind: "chart",
    table: { categories: ["A"], series: [{ id: "S1", name: "Sales" }], values: [[1]] },
    spec: {
      version: "2.0.0",
      type: "clusteredBar",
      data: { kind: "embedded" },
      series: { S1: { color } },
      legend: {},
    },
  };
}

/**
 * Pairs of elements of the same kind: "title" and "table" hold values that are to follow a style,
 * "red" and "own" hold the user's choices.
 */
function sample(): Deck {
  const elements: SlideElement[] = [
    { ...frame, id: "title", kind: "text", role: "title", text: "Grow", style: { fontFamily: "Inter" } },
    {
      ...frame,
      id: "red",
      kind: "text",
      role: "title",
      text: "Grow",
      style: { color: "#ff00ff", fontSize: 40 },
    },
    {
      ...frame,
      id: "table",
      kind: "table",
      rows: [["A"]],
      header: true,
      style: { headerColor: "#64748b", fontSize: 13 },
    },
    {
      ...frame,
      id: "own",
      kind: "table",
      rows: [["A"]],
      header: true,
      style: { headerColor: "#00ffff", fontSize: 9 },
    },
    chart("chart", "#1E3A8A"),
  ];
  return newDeck({ slides: [newSlide({ elements })] });
}

/**
 * Only the first slide's elements are returned by id, so ids must be unique there. Leaving out
 * `previous` stands for a deck whose former style isn't known.
 */
function applied(deck: Deck, style: Style, previous?: Style) {
  const after = applyOps(deck, applyStyleOps(deck, style, previous)).deck;
  return {
    deck: after,
    elements: Object.fromEntries(after.slides[0].elements.map((element) => [element.id, element])),
  };
}

test("what came from the theme takes the company's look, what the user chose stays", () => {
  const { deck, elements } = applied(sample(), house);
  expect(deck).toMatchObject({ styleId: house.id, theme: house.theme });
  // "red" keeps its colour and size but gets the font it didn't name. The first table goes from 13
  // to 11 while "own" keeps 9. The series takes #00aa00, the first of the style's chart colours,
  // and not #aa0000, the first of the theme's.
  expect(elements).toMatchObject({
    title: { style: { color: "#000099", fontFamily: "Georgia", fontSize: 28 } },
    red: { style: { color: "#ff00ff", fontSize: 40, fontFamily: "Georgia" } },
    table: { style: { headerColor: "#333333", ruleColor: "#dddddd", fontSize: 11 } },
    own: { style: { headerColor: "#00ffff", fontSize: 9 } },
    chart: {
      spec: {
        series: { S1: { color: "#00aa00" } },
        legend: { label: { style: { fontFamily: "Calibri, Carlito, Arial, sans-serif" } } },
      },
    },
  });
});

test("a style without a footer leaves the user's, not that of the style before", () => {
  const deck = sample();
  deck.theme.footer = "Confidential";
  // The deck's footer is "Confidential" in each run and the new style has none. It is cleared only
  // when the previous style had that very text; with no previous style, or one with an empty
  // footer, it counts as the user's.
  const footerAfter = (previous?: Style) => applied(deck, house, previous).deck.theme.footer;
  const before = newStyle({ theme: { ...house.theme, footer: "Confidential" } });
  expect([footerAfter(), footerAfter(house), footerAfter(before)]).toEqual([
    "Confidential",
    "Confidential",
    "",
  ]);
});

test("a style applied again changes no element", () => {
  const { deck } = applied(sample(), house);
  // The deck and theme operations come every time. An operation on an element here would mean that
  // applying a style doesn't settle.
  expect(applyStyleOps(deck, house, house).map(({ op }) => op)).toEqual(["setDeck", "setTheme"]);
});

test("texts keep the room in their frames, and are as before once their first style is back", () => {
  const first = newStyle({ theme: newDeck({}).theme });
  const { text: color, muted } = first.theme.colors;
  const texts: [TextRole, TextBoxStyle][] = [
    ["title", { color, fontSize: first.theme.titleSize, fontWeight: 600 }],
    ["body", { color: muted, fontSize: 16 }],
    ["bullets", { color, fontSize: first.theme.bodySize, bullets: true }],
    ["label", { color, uppercase: true }],
    ["footer", { color: muted, align: "right" }],
    ["subtitle", { color: muted }],
    ["source", { color: muted }],
  ];
  const elements = texts.map(([role, style]): SlideElement => {
    // Frames are 100 wide, and their place matters: the title at 430 is to take the centred
    // alignment and the source at 860 the right-aligned one, while the subtitle at 0 must not be
    // centred.
    const x = { title: 430, source: 860 }[role as string] ?? 0;
    return { ...frame, x, id: role, kind: "text", role, text: "Grow", style };
  });
  const spaced = structuredClone(house);
  const inset: TextBoxStyle["inset"] = [7.2, 3.6, 7.2, 3.6];
  // Mixes properties that existing texts may take, such as capitals and colour, with insets,
  // wrapping and vertical alignment, which they must not.
  spaced.elements.text = {
    title: { uppercase: true, align: "center", fontWeight: 600, letterSpacing: 1.5, inset },
    body: { fontSize: 16, align: "center", paraSpacing: 11, wrap: false, valign: "middle", inset },
    bullets: { color: "#b9252e", fontSize: 22, bulletChar: "•", inset },
    label: { uppercase: true, inset },
    footer: { align: "right", inset },
    subtitle: { align: "center", inset },
    source: { align: "right", inset },
  };

  const there = applied(newDeck({ slides: [newSlide({ elements })] }), spaced, first);
  expect(there.elements.title).toMatchObject({ style: { uppercase: true, align: "center" } });
  expect(there.elements.body).toHaveProperty("style.align", "center");
  expect(there.elements.source).toHaveProperty("style.align", "right");
  expect(there.elements.subtitle).not.toHaveProperty("style.align");
  // Searches the whole serialised result, so one of these properties on any element fails the
  // test. They would move words inside frames that are already laid out.
  expect(JSON.stringify(there.elements)).not.toMatch(/inset|wrap|valign/);
  const red = structuredClone(spaced);
  // The accent is now the same red as the style's bullets. On the way to `house` the bullets must
  // still be seen as list text and become #111111, not the new accent #cc0000.
  red.theme.colors.accent = "#b9252e";
  const onwards = applied(applied(there.deck, red, spaced).deck, house, red);
  expect(onwards.elements.bullets).toMatchObject({ style: { color: house.theme.colors.text } });
  // Going back must restore every element in full. Whatever the style in between added has to be
  // gone, not just overwritten.
  expect(Object.values(applied(there.deck, first, spaced).elements)).toEqual(elements);
});

test("paragraphs are grey only as long as their style has them so", () => {
  const grey = structuredClone(house);
  const { text, muted } = grey.theme.colors;
  grey.elements.text.body = { color: muted };
  const body: SlideElement = { ...frame, id: "body", kind: "text", role: "body", text: "Grow", style: {} };
  // The paragraph names no colour, so it takes the grey #777777 from the style. Since `grey` is
  // the previous style in the next step, that grey is known to be the style's and gives way to
  // #111111.
  const there = applied(newDeck({ slides: [newSlide({ elements: [body] })] }), grey);
  expect(there.elements.body).toHaveProperty("style.color", muted);
  expect(applied(there.deck, house, grey).elements.body).toHaveProperty("style.color", text);
});

test("lists take the size of a style, lines that were written as large by hand don't", () => {
  const { theme } = newDeck({});
  const large = structuredClone(house);
  large.elements.text = { body: { fontSize: 28 }, bullets: { fontSize: 24 } };
  const elements = (["body", "bullets"] as const).map((role): SlideElement => {
    // Both texts have the same size and words, so only the role can account for the different
    // results.
    return { ...frame, id: role, kind: "text", role, text: "March", style: { fontSize: theme.bodySize } };
  });
  const there = applied(newDeck({ theme, slides: [newSlide({ elements })] }), large).elements;
  expect(there.body).toHaveProperty("style.fontSize", theme.bodySize);
  expect(there.bullets).toHaveProperty("style.fontSize", 24);
});

test("words shrink only where another style would push them out of their frame, or onto what stands in it", () => {
  const { titleSize, bodySize } = newDeck({}).theme;
  const large = structuredClone(house);
  // Asks for shrinking but names no size. The title below must not take over this `autofit`.
  large.elements.text.title = { uppercase: true, autofit: "shrink" };
  large.elements.text.bullets = { fontSize: 3 * bodySize, spaceBefore: 5 };
  // U+2028 breaks a line without ending the paragraph, so the title is five lines tall before any
  // style is applied. The two lists differ only in length: at three times the size one line still
  // fits the frame of 100, four don't.
  const texts: [TextRole, string][] = [
    ["title", "Grow\u2028\u2028\u2028\u2028"],
    ["bullets", "One"],
    ["bullets", "One\nTwo\nThree\nFour"],
  ];
  const elements = texts.map(([role, text], i): SlideElement => {
    const fontSize = role === "title" ? titleSize : bodySize;
    return { ...frame, id: `${i}`, kind: "text", role, text, style: { fontSize } };
  });
  // Placed at x = 200, away from the other three, which all lie on one frame and must not count as
  // being in each other's way.
  const above: SlideElement = { ...elements[1], id: "above", x: 200 };
  const note: SlideElement = { ...elements[1], id: "note", x: 200, y: 40 };
  const slide = newSlide({ elements: [...elements, above, note] });
  const { elements: there } = applied(newDeck({ slides: [slide] }), large);
  // The note begins at y = 40 inside this frame of 100, so the frame is cut to 40 and its words
  // shrink to stay off the note.
  expect(there.above).toMatchObject({ h: 40, style: { autofit: "shrink" } });
  expect(there["0"]).not.toHaveProperty("style.autofit");
  // Compared as a whole: the single line takes the style exactly and gets no `autofit`.
  expect(there["1"]).toHaveProperty("style", large.elements.text.bullets);
  expect(there["2"]).toHaveProperty("style", { ...large.elements.text.bullets, autofit: "shrink" });
});

test("a table takes larger letters only where its rows stay off what stands below", () => {
  const large = structuredClone(house);
  large.elements.table.fontSize = 18;
  const table: SlideElement = {
    ...frame,
    id: "table",
    kind: "table",
    rows: [["A"], ["B"], ["C"]],
    header: true,
    style: { fontSize: 13 },
  };
  // Puts a second table at `y` below the first and returns the first one. With 13 raised to 18,
  // the three rows outgrow their frame of 100: a neighbour at 110 is too close, so the size stays,
  // while one at 130 leaves enough room.
  const sizeAbove = (y: number) => {
    const box: SlideElement = { ...table, id: "box", y };
    return applied(newDeck({ slides: [newSlide({ elements: [table, box] })] }), large).elements.table;
  };
  expect(sizeAbove(110)).toHaveProperty("style.fontSize", 13);
  expect(sizeAbove(130)).toHaveProperty("style.fontSize", 18);
});

test("a numbered list keeps its numbers", () => {
  const style = { bullets: true, bulletStyle: "number" as const };
  const list: SlideElement = { ...frame, id: "list", kind: "text", role: "bullets", text: "One\nTwo", style };
  const dotted = structuredClone(house);
  dotted.elements.text.bullets = { bullets: true, bulletChar: "•", bulletFont: "Arial", color: "#000099" };
  const { elements } = applied(newDeck({ slides: [newSlide({ elements: [list] })] }), dotted);
  // The colour does change, so the list isn't skipped as a whole; only its kind of bullet is
  // protected.
  expect(elements.list).toMatchObject({ style: { ...style, color: "#000099" } });
  expect(elements.list).not.toHaveProperty("style.bulletChar");
});

describe("a style that was learned from the deck", () => {
  /** The slides of the file depart from its theme: they are written in Calibri, and drawn in red before blue. */
  const fileTheme = {
    ...house.theme,
    fontHeading: "Arial",
    colors: { ...house.theme.colors, background: "#eeeeee", series: ["#0000aa", "#aa0000"] },
  };
  const learned = structuredClone(house);
  learned.theme.fontHeading = "Calibri";
  learned.elements.text = {
    title: { color: "#000099", fontFamily: "Calibri", fontSize: 28, spaceBefore: 6 },
    bullets: { bulletChar: "•", paraSpacing: 5 },
  };
  // Keeps what was learned beside the theme and elements in use, so that later corrections show as
  // differences. The clone matters: with shared objects, changing `corrected.theme` further down
  // would change this record as well, because structuredClone keeps shared references shared.
  learned.learned = structuredClone({
    sourceThemes: [fileTheme],
    theme: learned.theme,
    elements: learned.elements,
  });
  // The size of 32 departs from the learned 28, as a single title in a file may. It has to
  // survive.
  const title = { color: "#000099", fontFamily: "Calibri", fontSize: 32 };
  const bars = chart("chart", "#0000aa");
  // Points to a place in the theme's palette instead of naming a colour, so its look depends on
  // the theme in force. The check of the kind is needed for the type.
  if (bars.kind === "chart") bars.spec.series = { S1: { color: { accent: 1 } } };
  const slide = newSlide({
    background: "#ffffff",
    elements: [
      { ...frame, id: "title", kind: "text", role: "title", text: "Grow", style: title },
      { ...frame, id: "list", kind: "text", role: "bullets", text: "One", style: { color: "#0000aa" } },
      { ...frame, id: "table", kind: "table", rows: [["A"]], header: true, style: { fontSize: 13 } },
      bars,
    ],
  });
  const deck = newDeck({ theme: fileTheme, slides: [slide, newSlide()] });

  test("leaves it as it is", () => {
    const { deck: after, elements } = applied(deck, learned);
    expect(after.theme).toEqual(learned.theme);
    // The second slide has no background of its own and showed the file's #eeeeee. The learned
    // theme has #ffffff, so the old colour must be written onto the slide to keep its look.
    expect(after.slides[1].background).toBe("#eeeeee");
    // The chart is compared apart from the rest because its notation does change: the palette
    // reference becomes #0000aa, the first colour of the file's theme. Left as a reference it
    // would turn to #aa0000, the first of the learned theme.
    const { chart: drawn, ...others } = elements;
    const { chart: _, ...before } = Object.fromEntries(
      slide.elements.map((element) => [element.id, element]),
    );
    expect(others).toEqual(before);
    expect(drawn).toMatchObject({ spec: { series: { S1: { color: "#0000aa" } } } });
    expect(applied(after, learned, learned).deck.slides).toEqual(after.slides);
  });

  test("changes what was corrected since", () => {
    const corrected = structuredClone(learned);
    corrected.theme.fontHeading = "Georgia";
    corrected.elements.text.title = { ...learned.elements.text.title, fontFamily: "Georgia" };
    const inUse = applied(deck, learned).deck;
    // Covers the deck as it came from the file and the deck that already uses the style. In the
    // second case the previous style is the corrected one itself, so the former heading font
    // stands only in its learned record.
    for (const { elements } of [applied(deck, corrected), applied(inUse, corrected, corrected)]) {
      expect(elements.title).toMatchObject({ style: { ...title, fontFamily: "Georgia" } });
      // The list's blue isn't part of the correction and must stay.
      expect(elements.list).toEqual(slide.elements[1]);
    }
  });

  test("is to be used again when only the look of texts was corrected", () => {
    const inUse = applied(deck, learned).deck;
    const corrected = structuredClone(learned);
    corrected.elements.text.title = { ...learned.elements.text.title, fontSize: 36 };
    // Titles of 28 have the learned size, those of 32 were set apart from it.
    const [small, large] = [28, 32].map((fontSize) => {
      const sized = structuredClone(inUse);
      for (const element of sized.slides[0].elements)
        if (element.kind === "text" && element.role === "title") element.style.fontSize = fontSize;
      return sized;
    });
    // After the correction to 36, the title of 28 is out of date, so that deck is no longer in
    // style. The title of 32 never followed the style, so nothing is left to change there.
    expect([isInStyle(small, learned), isInStyle(small, corrected), isInStyle(large, corrected)]).toEqual([
      ...[true, false, true],
    ]);
    const after = applied(small, corrected, corrected);
    expect(after.elements.title).toMatchObject({ style: { fontSize: 36 } });
    expect(isInStyle(after.deck, corrected)).toBe(true);
  });

  test("restyles another deck whose file has the same theme and other titles", () => {
    const other = structuredClone(deck);
    // These titles have the font and text colour of the file's theme, so they count as untouched
    // and take the learned title look. The titles of the first deck had that look already.
    other.slides[0].elements = other.slides[0].elements.map((element) =>
      element.kind === "text" && element.role === "title"
        ? { ...element, style: { fontFamily: "Arial", color: "#111111" } }
        : element,
    );
    expect(applied(other, learned).elements.title).toMatchObject({
      style: { fontFamily: "Calibri", color: "#000099" },
    });
  });
});

test("legends move only when the style wants them elsewhere than before, and hidden ones stay so", () => {
  const legendOf = (legend: "right" | "top" | "none") => {
    const style = structuredClone(house);
    style.elements.chart.legend = legend;
    const { chart } = applied(sample(), style).elements;
    return chart.kind === "chart"
      ? { groups: chart.spec.legend?.groups, label: chart.spec.series?.S1.label }
      : {};
  };
  // The sample's legend is empty, and "right" asks for nothing different. Both fields are then
  // undefined, which toEqual treats like an empty object.
  expect(legendOf("right")).toEqual({});
  expect(legendOf("top")).toEqual({ groups: [{ id: "legend", position: "tc" }] });
  // Hiding works through the label of each series, not through a legend group.
  expect(legendOf("none")).toEqual({ label: { place: "hidden" } });

  const bridge = sample();
  // The user has hidden this series' label. A style that wants the legend on top may move it but
  // must not bring the label back.
  for (const element of bridge.slides[0].elements)
    if (element.kind === "chart") element.spec.series = { S1: { label: { place: "hidden" } } };
  const top = structuredClone(house);
  top.elements.chart.legend = "top";
  expect(applied(bridge, top).elements.chart).toHaveProperty("spec.series.S1.label.place", "hidden");
});

test("a new style takes the look of its elements from its theme", () => {
  const { theme } = house;
  const style = newStyle({ theme });
  expect(style.elements).toEqual(defaultElementStyles(theme));
  expect(parseStyle(style)).toEqual(style);
  // `ownRamp` appears only where the chart colours differ from the theme's series. In `house` the
  // same two colours in another order are enough.
  expect(chartRulesFromStyle(style)).not.toHaveProperty("ownRamp");
  expect(chartRulesFromStyle(house)).toMatchObject({ ownRamp: true, text: "#111111", font: "Calibri" });
  // The message has to name the field that failed.
  expect(() => parseStyle({ ...style, elements: null })).toThrow("Invalid style: elements: ");
});

test("labels, arrows and axes of charts stay black and grey where the deck's palette holds these colours", () => {
  const labels = { segments: { style: { color: "#000000" } } };
  const element = chart("c", "#000000");
  const axes = { x: { line: { style: { color: "#666666" } } } };
  const annotations = [{ type: "cagr", label: { style: { color: "#000000" } } }];
  // These parts use exactly the black and grey of the palette below. Replacing every colour that
  // occurs in the palette would recolour them too.
  if (element.kind === "chart") Object.assign(element.spec, { labels, axes, annotations });
  const { theme, slides } = newDeck({ slides: [newSlide({ elements: [element] })] });
  const colors = { ...theme.colors, text: "#000000", muted: "#666666", series: ["#666666", "#000000"] };
  const deck = newDeck({ slides, theme: { ...theme, colors } });
  const next = newStyle({ theme: { ...theme, colors: { ...colors, series: ["#4f81bd", "#4bacc6"] } } });
  const { spec } = applyOps(deck, applyStyleOps(deck, next)).deck.slides[0].elements[0] as typeof element & {
    kind: "chart";
  };
  // Only the series changes: #000000 is second in the old palette, so it becomes #4bacc6, the
  // second of the new one.
  expect(spec).toMatchObject({ labels, axes, annotations, series: { S1: { color: "#4bacc6" } } });
});
