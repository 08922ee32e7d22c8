/*
 * Checks how slides are compared with the look of their template, and the colour helpers that the
 * comparison rests on. Most cases give a helper two lists, the slide's elements and the
 * template's, and read the findings as areas and properties or look at the slide after its fixes.
 * The helper applies the fixes and checks again, so each such case also proves that its fixes
 * settle. The frames matter as much as the styles: an element in the place of a template element
 * is held to that one, others to the style's general rules.
 */
import { describe, expect, it } from "vitest";
import { icon, shape, text } from "../../deck/components/samples";
import { applyOps } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement, TextBoxStyle } from "../../deck/model/schemas";
import { defaultElementStyles, newStyle } from "../../deck/style/newStyle";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { chart } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { colorToRgb, isSameColor, paletteReplacement } from "./colors";
import { checkSlideStyle } from "./styleCheck";
import { openStyleFindings, styleFindingsToOps } from "./styleFindings";

/**
 * The callout size of 15 is what a callout without a counterpart in the template is held to. The
 * text entry replaces the default one as a whole.
 */
const style = newStyle({ elements: { ...defaultElementStyles(), text: { callout: { fontSize: 15 } } } });
const title = text("title", 48, 30, 860, 50, "Margins recover", { role: "title", style: { fontSize: 22 } });
/**
 * The frame is fixed, so the slide's text and the template's always stand in the same place and
 * differ just by look and words.
 */
const body = (look: TextBoxStyle, words = "Prices rose") =>
  text("body", 48, 100, 400, 200, words, { style: look });
const rule = shape("rule", 48, 500, 860, 1, { shape: "line", layer: "master" });
const page = text("page", 880, 510, 30, 14, "{page}", { role: "footer", layer: "master" });

/**
 * Further template fields, such as its kind, come in through the last argument.
 */
function check(elements: SlideElement[], original: SlideElement[], more: Partial<SlideTemplate> = {}) {
  const slide = newSlide({ status: "built", elements });
  const template = templateOf(original, more);
  const findings = checkSlideStyle(slide, template, style);
  const [fixed] = applyOps(newDeck({ slides: [slide] }), styleFindingsToOps(slide, findings)).deck.slides;
  // Whatever the case, a slide that has had its fixes needs no more.
  expect(checkSlideStyle(fixed, template, style).filter(({ fix }) => fix)).toEqual([]);
  return { findings, fixed, names: findings.map(({ area, property }) => `${area}/${property}`) };
}

describe("colours", () => {
  // Short hex doubles each digit, so #AbC becomes aa, bb, cc, or 170, 187, 204. Alpha is dropped.
  // A channel with a fraction and an unknown name give undefined.
  it.each([
    [" #AbC ", [170, 187, 204]],
    ["#1e3a8a80", [30, 58, 138]],
    ["rgba(1 2 3 / 0.5)", [1, 2, 3]],
    ["White", [255, 255, 255]],
    ["rgb(1, 2, 3.5)", undefined],
    ["accent", undefined],
  ])("reads %s", (color, rgb) => expect(colorToRgb(color)).toEqual(rgb));

  // One step in each channel is too little to see. A name that can't be read as a colour is
  // compared as text, without regard to case or outer spaces.
  it("compares by eye where it can, else by text", () => {
    expect(isSameColor("#1E3A8A", "#1f3b8b")).toBe(true);
    expect(isSameColor("accent", "#2563eb")).toBe(false);
    expect(isSameColor(" Accent", "accent")).toBe(true);
  });

  // Undefined means that the colour may stay: a grey, a shade one step from the palette's blue, or
  // this name. A replacement keeps the transparency, so the hex alpha 40, 64 of 255, comes back as
  // 0.25.
  it.each([
    ["#777777", undefined],
    ["#2664ec", undefined],
    ["crimson", undefined],
    ["#e11d48", "#b91c1c"],
    ["rgba(225, 29, 72, 0.5)", "rgba(185, 28, 28, 0.5)"],
    ["#e11d4840", "rgba(185, 28, 28, 0.25)"],
  ])("replaces %s by %s", (color, nearest) => {
    const palette = [[37, 99, 235] as const, [185, 28, 28] as const];
    expect(paletteReplacement(color, palette)).toBe(nearest);
  });
});

describe("a text in a box of the template", () => {
  // The first style is the template's, the second the slide's. Sizes 0.4 apart and weights 100
  // apart pass. A weight in the font's name doesn't make another font, and of a list the first
  // font counts. Lost bullets are reported once, without their style, and a lost indent appears as
  // "hang".
  it.each<[string, TextBoxStyle, TextBoxStyle, string[]]>([
    ["near enough", { fontSize: 14, fontWeight: 700 }, { fontSize: 13.6, fontWeight: 600 }, []],
    ["small and light", { fontSize: 14, fontWeight: 700 }, { fontSize: 13 }, ["fontSize", "fontWeight"]],
    ["a weight of the font", { fontFamily: "Inter SemiBold" }, { fontFamily: "'inter'" }, []],
    ["another first font", { fontFamily: "Helvetica, Arial" }, { fontFamily: "Arial" }, ["fontFamily"]],
    [
      "looks that the template leaves unset",
      {},
      { color: "#e11d48", inset: [8, 0, 0, 0] },
      ["color", "inset"],
    ],
    ["line heights a tenth apart", { lineHeight: 1.2 }, {}, []],
    ["bullets lost", { bullets: true, bulletStyle: "dash" }, {}, ["bullets"]],
    [
      "other bullets",
      { bullets: true, bulletChar: "›", indent: 20 },
      { bullets: true },
      ["bulletChar", "hang"],
    ],
  ])("%s", (_, expected, actual, properties) => {
    const { findings } = check([body(actual)], [body(expected)]);
    expect(findings.map(({ property }) => property)).toEqual(properties);
  });

  // These 85 words are accepted at 15.5 although the template has 18, and at 18 the fix shrinks
  // them to 15.5 rather than keep the template's size.
  it("may be as small as its words need", () => {
    const long = (fontSize: number) => body({ fontSize }, "word ".repeat(85));
    expect(check([long(15.5)], [body({ fontSize: 18 })]).findings).toEqual([]);
    expect(check([long(18)], [body({ fontSize: 18 })]).fixed.elements).toEqual([long(15.5)]);
  });

  // The points go from 24 to 12, and the level below is halved with them, from 20 to 10.
  it("resizes sub-points with their points", () => {
    const list = (fontSize: number, ofLevel: number) =>
      body({ fontSize, bullets: true, levels: [{ fontSize: ofLevel }] }, "Sales rose\n\tin the north");
    expect(check([list(24, 20)], [list(12, 10)]).fixed.elements).toEqual([list(12, 10)]);
  });

  it("puts a title back in its frame", () => {
    const { findings, fixed } = check([{ ...title, y: 60 }], [title]);
    expect(findings).toMatchObject([{ property: "frame", expected: "48,30,860,50", actual: "48,60,860,50" }]);
    expect(fixed.elements).toEqual([title]);
  });

  // The 1000 characters are reported with the room there is and an excerpt cut to 120. A single
  // long word can't be shortened by rewriting, so nothing is left open for it.
  it("leaves overflowing words to the agent, unless they are one word", () => {
    const { findings } = check([{ ...title, text: "word ".repeat(200) }], [title]);
    expect(openStyleFindings(findings)).toMatchObject([
      { area: "overflow", budget: { lines: 2, chars: 220 } },
    ]);
    expect(openStyleFindings(findings)[0].text).toHaveLength(120);
    expect(openStyleFindings(check([{ ...title, text: "w".repeat(600) }], [title]).findings)).toEqual([]);
  });
});

describe("what the template has no box for", () => {
  // Stands where the title-only template has nothing, so no box there sets its look.
  const added = (look: TextBoxStyle) =>
    text("added", 600, 300, 200, 80, "A remark of some length", { role: "callout", style: look });

  it("takes the role's size, a font and a colour of the company, and needs a place", () => {
    // The font, size and colour are settled by fixes, which leaves the missing place as the one
    // open finding.
    const { names, findings } = check([added({ fontFamily: "Papyrus", color: "#e11d48" })], [title]);
    expect(names).toEqual(["text/fontFamily", "text/fontSize", "palette/text color", "extra/callout box"]);
    expect(openStyleFindings(findings)).toMatchObject([{ text: "A remark of some length" }]);
  });

  // The card spans 500 to 900 and 200 to 450, so the remark lies inside it. Its bold Georgia also
  // admits plain Georgia, and its fill admits the same red for words.
  it("may use whatever the template uses", () => {
    const look = { fontFamily: "Georgia", color: "#e11d48", fontSize: 15 };
    const card = shape("card", 500, 200, 400, 250, {
      fill: "#e11d48",
      textStyle: { fontFamily: "Georgia Bold" },
    });
    expect(check([added(look), chart("chart", [48, 100, 400, 300])], [card]).findings).toEqual([]);
  });

  // The second shape's stroke has no width and isn't drawn, so just its fill is reported. An
  // agenda template lets the same three elements pass.
  it("has its fills, strokes and icons brought into the palette, except on an agenda", () => {
    const red = { fill: "#e11d48", stroke: "#e11d48" };
    const elements = [
      shape("a", 0, 0, 9, 9, red),
      shape("b", 0, 0, 9, 9, { ...red, strokeWidth: 0 }),
      icon("c", 0, 0, 9, "#e11d48"),
    ];
    const properties = check(elements, []).findings.map(({ property }) => property);
    expect(properties).toEqual(["shape fill", "shape stroke", "shape fill", "icon color"]);
    expect(check(elements, [], { kind: "agenda" }).findings).toEqual([]);
  });
});

describe("shapes and components", () => {
  const card = (fill: string, textStyle: TextBoxStyle) =>
    shape("card", 0, 0, 200, 80, { fill, text: "Plan", textStyle });
  // The name holds the item's number and, after the dot, its part; the cases below vary both.
  const member = (x: number, item: number, look: TextBoxStyle) =>
    text(`m${item}`, x, 200, 150, 60, "Step", {
      groupId: "cmp:c",
      name: `cmp:c:i${item}.title`,
      style: look,
    });

  // The slide's words lack the white that the template sets on #111111, which is reported. On
  // #eeeeee that white would be no guide, so the colour is left out.
  it("compares the colour of a shape's words only on the same fill", () => {
    const original = card("#111111", { color: "#ffffff", fontSize: 14 });
    expect(check([card("#111111", { fontSize: 10 })], [original]).names).toEqual([
      "shape/fontSize",
      "shape/color",
    ]);
    expect(check([card("#eeeeee", { fontSize: 14 })], [original]).names).toEqual([]);
  });

  // Item 1 has a counterpart at x=48 and is held to its size too. Item 3 has none, so its size of
  // 9 passes and just the font is reported.
  it("compares all of a member in its place, and the font of a further item", () => {
    const look = { fontSize: 9, fontFamily: "Papyrus" };
    const { findings } = check(
      [member(48, 1, look), member(400, 3, look)],
      [member(48, 1, { fontSize: 14 })],
    );
    const found = findings.map(({ elementId, property }) => `${elementId} ${property}`);
    expect(found).toEqual(["m1 fontFamily", "m1 fontSize", "m3 fontFamily"]);
  });

  // Both stand at x=48, but one is named as a body and the other as a title, so size and weight
  // aren't compared.
  it("doesn't take an item's body for the title that stood in its place", () => {
    const detail = { ...member(48, 2, { fontSize: 11 }), name: "cmp:c:i2.body" };
    expect(check([detail], [member(48, 2, { fontSize: 14, fontWeight: 700 })]).findings).toEqual([]);
  });
});

// The parked shape starts at x=1000, beyond the 960 wide slide, and isn't missed. A page number of
// "7" passes for the "{page}" field.
it("restores missing chrome at the back and moves shifted chrome back", () => {
  const logo = shape("logo", 860, 10, 60, 20, { layer: "master" });
  const parked = shape("parked", 1000, 10, 60, 20, { layer: "master" });
  const { findings, fixed } = check(
    [title, { ...page, text: "7" }, { ...logo, x: 850 }],
    [rule, page, logo, parked, title],
  );
  expect(findings).toMatchObject([
    { elementId: "rule", property: "rule", actual: "missing" },
    { elementId: "logo", property: "shape", expected: "860,10", actual: "850,10" },
  ]);
  // The restored rule gets a new id and goes in at index 0, behind all else. That moves the logo
  // from index 2 to 3.
  expect(fixed.elements[0]).toEqual({ ...rule, id: expect.stringMatching(/^sh-/) });
  expect(fixed.elements[3]).toEqual(logo);
});

it("leaves alone what the user has edited", () => {
  const moved = { ...title, y: 60 };
  expect(check([{ ...moved, edited: true }], [title]).findings).toEqual([]);
  // With this status the whole slide is skipped: neither the shifted title nor the missing rule is
  // reported, though no element is marked as edited.
  const slide = newSlide({ status: "edited", elements: [moved] });
  expect(checkSlideStyle(slide, templateOf([title, rule]), style)).toEqual([]);
});
