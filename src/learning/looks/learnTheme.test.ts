import { expect, test } from "vitest";
import { contrastRatio } from "../../base/color";
import { shape, text } from "../../deck/components/samples";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import type { SlideElement, TextBoxStyle, TextRole } from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { referenceSlides } from "../../testing/houseDecks";
import { learnTheme } from "./learnTheme";
import { themeFromLayouts, typeInUse } from "./measureTheme";
import { textStyleOf } from "./textLooks";

const words = (role: TextRole, style: TextBoxStyle, content = "Words") =>
  text("t", 0, 0, 100, 20, content, { role, style });
const panel = (fill: string, side: number) => shape("s", 0, 0, side, side, { fill });

test("on a dark ground, the colours are those that stand out from it", () => {
  const elements = [
    words("body", { color: "#101840" }, "dark words on a pale card ".repeat(9)),
    words("body", { color: "#FFFFFF" }, "white words ".repeat(9)),
    words("body", { color: "#ffcc00" }, "yellow words ".repeat(5)),
    words("body", { color: "#c0c0c0" }),
    ...[
      panel("#ff0000", 700),
      panel("#0a1445", 400),
      panel("#d0d0d0", 300),
      panel("#ff8800", 200),
      panel("#ff8820", 100),
    ],
  ];
  const { theme, elements: looks } = learnTheme(
    referenceSlides([newSlide({ background: "#0A1440", elements })]),
    DEFAULT_THEME,
  );

  expect(theme.colors).toMatchObject({
    background: "#0a1440",
    text: "#ffffff",
    muted: "#c0c0c0",
    accent: "#ff8800",
  });
  expect(theme.colors.series.slice(0, 3)).toEqual(["#ff8800", "#d0d0d0", DEFAULT_THEME.colors.series[0]]);
  expect(looks.chart).toMatchObject({
    highlightColor: "#ff8800",
    mutedColor: "#d0d0d0",
    labelColor: "#ffffff",
  });
});

test("the band of every slide and the colour of words come before what one drawing is filled with", () => {
  const band = panel("#b9252e", 100);
  const cover = [
    band,
    panel("#2e3861", 150),
    words("body", { color: "#2e3861" }, "Who we are and what we do"),
  ];
  const levels = [band, panel("#ff99cc", 400)];
  const slides = [cover, levels, ...Array(10).fill([band])].map((elements) => newSlide({ elements }));
  const { theme } = learnTheme(referenceSlides(slides), DEFAULT_THEME);
  expect(theme.colors.series.slice(0, 3)).toEqual(["#b9252e", "#2e3861", "#ff99cc"]);
});

test("a palette that the slides are drawn in keeps its order, but for colours that look alike", () => {
  const colors = {
    ...DEFAULT_THEME.colors,
    accent: "#0b4f4a",
    series: ["#0b4f4a", "#f28c28", "#2fa84f", "#7fb5d5"],
  };
  const alike = { ...colors, series: [...colors.series, "#f79a33"] };
  const drawnIn = (...fills: string[]) =>
    learnTheme(referenceSlides([fills.map((fill, i) => panel(fill, 400 - 100 * i))]), {
      ...DEFAULT_THEME,
      colors: alike,
    }).theme.colors;
  const [petrol, orange, , blue] = colors.series;
  expect(drawnIn(blue, "#b2d2e6", petrol, orange)).toMatchObject({ accent: petrol, series: colors.series });
  expect(drawnIn("#aa00cc", petrol).series.slice(0, 2)).toEqual(["#aa00cc", petrol]);
  // Colours of its own that resemble the palette's.
  expect(drawnIn("#165a50", "#8fc0dd").series.slice(0, 3)).toEqual(["#165a50", "#8fc0dd", orange]);
});

test("yellow on blue is the text colour, and colours of the file's theme that vanish on the ground give way", () => {
  const colors = { ...DEFAULT_THEME.colors, muted: "#002952", series: ["#004a99", "#ff3300"] };
  const slide = newSlide({ background: "#004690", elements: [words("body", { color: "#ffff00" })] });
  const { theme } = learnTheme(referenceSlides([slide]), { ...DEFAULT_THEME, colors });

  expect(theme.colors).toMatchObject({ text: "#ffff00", series: ["#ff3300"] });
  expect(contrastRatio(theme.colors.muted, "#004690")).toBeGreaterThan(4.5);
});

test.each<[string, { background?: string; elements: SlideElement[] }, string]>([
  [
    "a colour that can hardly be seen gives way to one that covers less",
    { elements: [panel("#fff175", 400), panel("#a69500", 200)] },
    "#a69500",
  ],
  [
    "one that suits only panels comes after the others",
    { elements: [panel("#e6ddd2", 400), panel("#b9975b", 200)] },
    "#b9975b",
  ],
  [
    "a shade of a dark ground gives way too",
    { background: "#004690", elements: [panel("#002756", 400), panel("#ff3300", 200)] },
    "#ff3300",
  ],
  [
    "so does a lighter one of a light ground",
    { background: "#ddd9c3", elements: [panel("#ffffff", 400), panel("#0b7a75", 200)] },
    "#0b7a75",
  ],
  ["filled text boxes count", { elements: [words("body", { fill: "#c3d69b" })] }, "#c3d69b"],
])("the accent: %s", (_, slide, accent) => {
  const { theme, elements } = learnTheme(referenceSlides([newSlide(slide)]), DEFAULT_THEME);
  expect([theme.colors.accent, theme.colors.series[0], elements.chart.highlightColor]).toEqual(
    Array(3).fill(accent),
  );
});

test("the look of body text is that of sentences, not of the labels in drawings", () => {
  const label = words("body", { wrap: false, fontSize: 30 }, "R");
  const sentence = (content: string) => words("body", { fontSize: 14 }, content);
  const bodyLook = (...texts: SlideElement[]) =>
    learnTheme(referenceSlides([texts]), DEFAULT_THEME).elements.text.body;
  const repeated = Array(5).fill(words("body", { fontSize: 40 }, "The same heading everywhere"));

  expect(
    bodyLook(label, label, label, ...repeated, sentence("Sales grew again"), sentence("Costs fell a bit")),
  ).toEqual({ fontSize: 14 });
  expect(bodyLook(label, label, sentence("Sales grew again"))).toMatchObject({ fontSize: 30 });

  const code = ["if x then y", "else do z"].map((line) => words("body", { fontFamily: "Courier New" }, line));
  expect(bodyLook(...code, sentence("Sales grew again"), sentence("Costs fell a bit"))).toEqual({
    fontSize: 14,
  });
});

test("red words on yellow boxes don't make the text of a blue deck red", () => {
  const steps = ["Needs", "Survey"].map((step) => words("body", { color: "#ff0000", fontSize: 24 }, step));
  const points = words("bullets", { color: "#ffff00" }, "Banks ask for tariffs that cover the cost");
  const slides = [steps, [points], [points]].map((elements) => newSlide({ background: "#004690", elements }));
  const { text } = learnTheme(referenceSlides(slides), DEFAULT_THEME).elements;
  expect([text.body, text.bullets]).toEqual([{ fontSize: 24, color: "#ffff00" }, { color: "#ffff00" }]);
});

test("paragraphs look like the points of the lists beside which all other texts are remarks", () => {
  const list = words(
    "bullets",
    { fontSize: 20, bullets: true },
    "Sales grew in all regions but one\n".repeat(4),
  );
  const remark = (content: string) => words("body", { fontSize: 9, color: "#808080" }, content);
  const imprint = text("m", 0, 0, 100, 20, "All rights reserved, do not copy or pass on. ".repeat(9), {
    ...{ role: "body", layer: "master", style: { fontSize: 8 } },
  });
  const slide = [list, remark("Figures before tax"), remark("Staff without the new plant"), imprint];
  const { theme, elements } = learnTheme(referenceSlides([slide, slide]), DEFAULT_THEME);
  expect(theme.bodySize).toBe(20);
  expect(elements.text.body).toEqual({ fontSize: 20 });
});

test("the ground of slides that fade into a darker blue lies between both", () => {
  const stops = [
    { at: 0, color: "#0066cc" },
    { at: 1, color: "#002f5e" },
  ];
  const gradient = { kind: "linear", angle: 90, stops } as const;
  const slide = newSlide({
    background: "#002f5e",
    elements: [shape("g", 0, 0, 960, 540, { fill: "#002f5e", gradient }), words("body", {}, "Sales grew")],
  });
  const { colors } = learnTheme(referenceSlides([slide]), DEFAULT_THEME).theme;
  expect(colors.background.toLowerCase()).toBe("#004b95");
});

test("grey footers on every slide don't make the text grey", () => {
  const footer = words("footer", { color: "#8a8f8c" }, "Results of the second quarter, for investors");
  const point = words("bullets", { color: "#22302e" }, "Service grows");
  const slides = [[footer, point], [footer], [footer]].map((elements) => newSlide({ elements }));
  const { theme } = learnTheme(referenceSlides(slides), DEFAULT_THEME);
  expect(theme.colors).toMatchObject({ text: "#22302e", muted: "#8a8f8c" });
});

test("a deck without filled shapes keeps the accent and the chart colours of its file", () => {
  const list = words(
    "bullets",
    { color: "#276288", fontSize: 32, levels: [{ color: "#e77d23", fontSize: 16 }] },
    "Every site is different\n\tDynamic content\n\tStatic content",
  );
  const elements = [
    words("title", { color: "#276288" }),
    list,
    words("body", { color: "#000000" }, "black"),
    words("body", { color: "#808080" }),
  ];
  const { theme, elements: looks } = learnTheme(referenceSlides([elements]), DEFAULT_THEME);
  const { accent, series } = DEFAULT_THEME.colors;
  expect(theme.colors).toMatchObject({ text: "#276288", accent, muted: "#808080" });
  expect(theme.colors.series[0]).toBe(series[0].toLowerCase());
  // Figures aren't smaller than the deck's small print.
  expect(looks.chart.fontSize).toBe(16);
});

test("sizes come from content slides, and what isn't measured stays", () => {
  const slides = referenceSlides(
    [60, 60, 32, 28].map((fontSize) => [words("title", { fontSize }), words("label", { fontSize: 10.5 })]),
  );
  for (const cover of slides.slice(0, 2)) cover.kind = "cover";
  const { theme, elements } = learnTheme(slides, DEFAULT_THEME);

  expect(theme).toMatchObject({
    titleSize: 28,
    bodySize: DEFAULT_THEME.bodySize,
    colors: { accent: DEFAULT_THEME.colors.accent },
  });
  expect(elements.text).toEqual({ title: { fontSize: 28 }, label: { fontSize: 10.5 } });
  expect(elements.chart.fontSize).toBe(10.5);
});

test("titles and paragraphs wrap, although those that were seen were broken by hand or labels of boxes", () => {
  const title = words("title", { align: "center", wrap: false }, "Grow\nthe fleet");
  const label = words("body", { fontSize: 14, align: "center", wrap: false }, "Plan the routes");
  const { text } = learnTheme(
    referenceSlides([
      [title, label],
      [title, label],
    ]),
    DEFAULT_THEME,
  ).elements;
  expect(text).toEqual({ title: { align: "center" }, body: { fontSize: 14 } });
});

test("a text style holds what most of the samples have", () => {
  const bulleted: TextBoxStyle = {
    bullets: true,
    bulletChar: "–",
    indent: 12.34,
    levels: [{ indent: 20, bulletChar: "" }],
  };
  const samples = [
    {
      text: "{#aa00cc:MARKET}",
      style: { ...bulleted, fontSize: 11.3, letterSpacing: 0, inset: [1, 2, 3, 4] },
    },
    { text: "PLAN 2030", style: { ...bulleted, fontSize: 11.4, bulletStyle: "dash", inset: [5, 1, 3, 4] } },
    { text: "Risks", style: { bullets: true, fontSize: 20, wrap: false, paraSpacing: 6.06 } },
  ] satisfies { text: string; style: TextBoxStyle }[];

  expect(textStyleOf(samples)).toStrictEqual({
    ...{ fontSize: 11.5, uppercase: true, paraSpacing: 6.1, inset: [1, 1, 3, 4] },
    ...{ bullets: true, bulletChar: "–", indent: 12.3, levels: [{ indent: 20 }] },
  });
});

test("lists that begin at the edge of their box count when the indent is measured", () => {
  const listAt = (bulletIndent?: number) => ({ text: "Point", style: { bullets: true, bulletIndent } });
  expect(textStyleOf([listAt(), listAt(), listAt(36)])).not.toHaveProperty("bulletIndent");
  expect(textStyleOf([listAt(), listAt(30), listAt(36)])).toMatchObject({ bulletIndent: 30 });
});

test("the bullets of deeper levels never stand left of the text above them", () => {
  const levels = [{ indent: 17, hang: 20 }, { indent: 30 }, { indent: 90 }];
  const style = { bullets: true, indent: 27, levels };
  expect(textStyleOf([{ text: "Point", style }]).levels?.map(({ indent }) => indent)).toEqual([27, 47, 90]);
});

test("the layouts' largest placeholders vote with the number of their slides", () => {
  const layout = (count: number, fontSize: number, fontFamily?: string): StyleLayout => ({
    ...{ id: "l", name: "", uses: { deck: count }, fontBody: `Body ${count}` },
    placeholders: [
      { type: "title", role: "title", frame: { x: 0, y: 0, w: 9, h: 9 }, style: { fontSize: 9 } },
      { type: "title", role: "title", frame: { x: 0, y: 0, w: 90, h: 90 }, style: { fontSize, fontFamily } },
    ],
  });

  expect(themeFromLayouts([layout(3, 96), layout(5, 20), layout(4, 96, "Georgia")])).toEqual({
    ...{ titleSize: 80, fontHeading: "Georgia", fontBody: "Body 5" },
  });
  expect(themeFromLayouts([])).toBeUndefined();
});

test("a layout's font or size that the slides override isn't the company's", () => {
  const slides = [28, 28, 30, 44].map((fontSize) => [
    { ...words("title", { fontSize, fontFamily: "Georgia" }), ph: { type: "title" } },
    { ...words("bullets", { fontSize: 18, fontFamily: "Verdana" }), ph: { type: "body" } },
    ...Array(5).fill(words("body", { fontSize: 9 })),
  ]);
  const declared = { fontHeading: "Arial", fontBody: "Verdana", titleSize: 44, bodySize: 18 };
  expect(typeInUse(declared, referenceSlides(slides))).toEqual({ fontBody: "Verdana", bodySize: 18 });
});

test("a look grows with its words only where half of the texts do", () => {
  const autofitOf = (...styles: TextBoxStyle[]) =>
    textStyleOf(styles.map((style) => ({ style, text: "Words" }))).autofit;
  expect([autofitOf({ autofit: "resize" }, {}, {}), autofitOf({ autofit: "resize" }, {})]).toEqual([
    undefined,
    "resize",
  ]);
});

test("words in boxes look alike whether they belong to the box or lie on it", () => {
  const box = shape("s", 40, 200, 130, 100, { fill: "#b9975b" });
  const label = (id: string) =>
    text(id, 45, 205, 120, 90, `Step ${id}`, { role: "body", style: { color: "#ffffff", align: "center" } });
  const slides = ["a", "b"].map((id) => [box, label(id)]);
  expect(learnTheme(referenceSlides(slides), DEFAULT_THEME).elements.shapeText).toEqual({
    label: { color: "#ffffff", align: "center" },
  });
});
