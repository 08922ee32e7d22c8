import { expect, test } from "vitest";
import { contrastRatio, mixColor, parseColor, withAlpha } from "../../base/color";
import { ARCHETYPE_SAMPLES } from "../../composition/archetypes/archetypeSamples";
import { deckStyleOps } from "../../composition/archetypes/newSlides";
import { renderArchetype } from "../../composition/archetypes/renderArchetype";
import { SLIDE_ARCHETYPES } from "../../composition/archetypes/slideArchetypes";
import type { DeckOp } from "../../deck/deckOps";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import type { Deck, SlideElement, Theme } from "../../deck/model/schemas";
import { applyStyleOps, shownTheme } from "../../deck/style/applyStyle";
import { newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { insertTableRow } from "../../deck/tableEdits";
import { themeChangeOps } from "../../deck/themeOps";
import { renderSlide } from "../../slides/render/slideRenderer";
import { StudioController } from "../studioController";
import { copySelection, deleteSelection, pasteClipboard, reorderSelection } from "./elementCommands";
import { newShapeElement, newTableElement, newTextElement } from "./elementFactories";

function open(elements: SlideElement[], archetype?: string) {
  const store = new DeckStore(newDeck({ slides: [newSlide({ id: "s", archetype, elements })] }));
  const controller = new StudioController(document.createElement("div"), store);
  return {
    controller,
    elements: () => controller.deck.slides[0].elements,
    words: () => drawnWords(controller.deck),
    change: (opsOf: (deck: Deck) => DeckOp[]) =>
      void controller.afterEditing((whole) => whole.apply(opsOf(controller.deck), "system")),
    /** As a deck's lifecycle does it. */
    use: (style: Style) =>
      void controller.afterEditing((whole) => {
        const { deck } = controller;
        whole.apply(applyStyleOps(deck, style, style), "system", shownTheme(deck, style));
      }),
    patch: (elementId: string, patch: Record<string, unknown>) =>
      void controller.apply([{ op: "updateElement", slideId: "s", elementId, patch }]),
  };
}

/** The words as they are drawn, except for those of charts, with their contrast on the shapes and cells under them. */
function drawnWords({ theme, slides: [slide] }: Deck) {
  const elements = slide.elements.filter(({ kind }) => kind !== "chart" && kind !== "icon");
  const node = renderSlide({ ...slide, elements }, theme, { mode: "static", page: { n: 1, total: 1 } });
  document.body.replaceChildren(node);
  const origin = node.getBoundingClientRect();
  return slide.elements.flatMap((element, index) => {
    const box = node.querySelector(`[data-el-id="${element.id}"]`);
    if (!box) return [];
    const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
    const words: { text: string; color: string; contrast: number }[] = [];
    for (let text = texts.nextNode(); text; text = texts.nextNode()) {
      const range = document.createRange();
      range.selectNode(text);
      const { x, y, width, height } = range.getBoundingClientRect();
      const [left, top] = [x + width / 2 - origin.x, y + height / 2 - origin.y];
      const fills = slide.elements
        .slice(0, index + 1)
        .filter(
          (under) => left > under.x && left < under.x + under.w && top > under.y && top < under.y + under.h,
        )
        .map((under) => (under.kind === "shape" ? under.fill : "none"));
      const { color } = getComputedStyle(text.parentElement!);
      const cellFill = text.parentElement!.closest<HTMLElement>("th, td")?.style.backgroundColor;
      const ground = [...fills, cellFill ?? ""].reduce((below, fill) => {
        const alpha = parseColor(fill)?.alpha ?? 0;
        return alpha > 0 ? mixColor(below, withAlpha(fill, 1), alpha) : below;
      }, slide.background ?? theme.colors.background);
      words.push({ text: text.textContent ?? "", color, contrast: contrastRatio(hexOf(color), ground) });
    }
    return words;
  });
}

/** Mixed colours are computed in another notation. */
function hexOf(color: string): string {
  const channels = /^color\(srgb (.+)\)/.exec(color)?.[1].split(" ");
  return channels ? `rgb(${channels.map((part) => 255 * Number(part)).join()})` : color;
}

const themeWith = (colors: Partial<Theme["colors"]>): Theme => ({
  ...DEFAULT_THEME,
  colors: { ...DEFAULT_THEME.colors, ...colors },
});
const STYLES = [
  DEFAULT_THEME,
  themeWith({ accent: "#b23a1e", series: ["#0b4f4a", "#cde9e6", "#6ba8a3", "#d9a441", "#94a3b8"] }),
  themeWith({
    background: "#0b1f33",
    text: "#ffffff",
    muted: "#9fb3c8",
    accent: "#5eead4",
    series: ["#5eead4", "#38bdf8", "#fde68a", "#f472b6", "#94a3b8"],
  }),
  themeWith({ accent: "#0b2545", text: "#0b2545", series: ["#0b2545", "#13315c", "#8da9c4", "#eef4ed"] }),
].map((theme, i) => newStyle({ id: `style-${i}`, theme }));

test.each(SLIDE_ARCHETYPES.map(({ id }) => id))(
  "%s can be read in all colours, and gets its own ones back",
  (id) => {
    const { words, change } = open(renderArchetype(id, ARCHETYPE_SAMPLES[id] ?? {}), id);
    const inks = () => words().map(({ text, color }) => `${text}: ${color}`);
    const first = inks();
    const restyle = (from: number, to: number) => () =>
      change((deck) => deckStyleOps(deck, STYLES[to], STYLES[from]));
    const recolor = (colors: Partial<Theme["colors"]>) => () =>
      change((deck) => themeChangeOps(deck, { colors }));
    const steps = [
      [recolor({ accent: "#fde68a" }), recolor({ accent: DEFAULT_THEME.colors.accent })],
      [restyle(0, 1), restyle(1, 0)],
      [recolor({ series: ["#fff4b8", "#cde9e6"] }), recolor({ series: STYLES[1].theme.colors.series })],
      [restyle(1, 2), restyle(2, 1)],
      [restyle(2, 3), restyle(3, 2)],
    ];
    for (const change of [...steps.map(([there]) => there), ...steps.map(([, back]) => back).reverse()]) {
      change();
      expect(words().filter(({ contrast }) => contrast < 3)).toEqual([]);
    }
    expect(inks()).toEqual(first);
  },
);

const frame = { x: 100, y: 100, w: 200, h: 60 };
const shape = (id: string, fill: string, fields: object) =>
  ({
    ...newShapeElement("rect", DEFAULT_THEME, frame),
    id,
    fill,
    textStyle: undefined,
    ...fields,
  }) as SlideElement;

const [WHITE, DARK, ORANGE] = ["rgb(255, 255, 255)", "rgb(15, 23, 42)", "rgb(249, 115, 22)"];
const label = (fill: string, color?: string) => shape("a", fill, { text: "35 %", textStyle: { color } });

test.each<[string, SlideElement[], Record<string, unknown>, string]>([
  ["small words on a blue fill are white", [label("#bfdbfe")], { fill: "#2563eb" }, WHITE],
  ["white words on a pale fill turn dark", [label("#0f172a", "#ffffff")], { fill: "#fde68a" }, DARK],
  ["also where they couldn't be seen", [label("none", "#ffffff")], { fill: "#fde68a" }, DARK],
  ["a colour that can be read stays", [label("#ffffff", ORANGE)], { fill: "#fef3c7" }, ORANGE],
  ["and changes where it would be lost", [label("#ffffff", ORANGE)], { fill: "#ea580c" }, DARK],
  [
    "words on a band that is filled",
    [shape("a", "#bfdbfe", {}), newTextElement(DEFAULT_THEME, frame, "Words")],
    { fill: "#0f172a" },
    WHITE,
  ],
  [
    "muted words in a filled header",
    [{ ...newTableElement(DEFAULT_THEME, frame), id: "a", rows: [["Item"]] }],
    { cells: { "0,0": { fill: "#2563eb" } } },
    WHITE,
  ],
])("words follow a fill: %s", (_, elements, fill, expected) => {
  const { words, patch } = open(elements);
  patch("a", fill);
  expect(words().map(({ color }) => color)).toEqual([expected]);
});

test("words keep their colours wherever they are moved, and whatever is sent behind or taken from under them", () => {
  const band = shape("band", "#bfdbfe", { y: 400 });
  const words = { ...newTextElement(DEFAULT_THEME, { ...frame, y: 400 }), id: "words" };
  const table = { ...newTableElement(DEFAULT_THEME, { ...frame, y: 300 }), id: "table" };
  const cells = { "0,0": { color: "#ffffff", fill: "#7f1d1d" }, "1,0": { fill: "#c0504d" } };
  const { elements, controller, patch } = open([
    band,
    words,
    { ...table, cells },
    shape("other", "none", {}),
  ]);
  const colorOfWords = () => {
    const element = elements().find(({ id }) => id === "words");
    return element?.kind === "text" && element.style.color;
  };
  patch("band", { fill: "#0f172a" });
  expect(colorOfWords()).toBe("#fff");
  patch("words", { y: 200 });
  patch("other", { fill: "#fde68a" });
  controller.select(["band"]);
  reorderSelection(controller, "front");
  deleteSelection(controller);
  expect(colorOfWords()).toBe("#fff");
  // The fills move along with their rows.
  patch("table", { ...insertTableRow({ ...table, cells }, 1) });
  const [first, last] = Object.values(cells);
  expect(elements()[1]).toHaveProperty("cells", { "0,0": first, "1,0": first, "2,0": last });
});

test("copies can be read on another ground, and are no clearer than before on their own", () => {
  const words = { ...newTextElement(DEFAULT_THEME, frame, "Words"), id: "a", style: { color: "#0f172a" } };
  const faint = { ...words, id: "b", style: { color: "#94a3b8" } };
  const table = { ...newTableElement(DEFAULT_THEME, frame), id: "c" };
  const slides = [
    newSlide({ elements: [words, faint, table] }),
    newSlide({ id: "blue", background: "#004494" }),
  ];
  const controller = new StudioController(document.createElement("div"), new DeckStore(newDeck({ slides })));
  const colorsAfterPaste = () => {
    pasteClipboard(controller);
    return controller.elements().map((element) => {
      if (element.kind === "table") return [element.style.headerColor, element.style.color];
      return element.kind === "text" && element.style.color;
    });
  };
  controller.select(["a", "b", "c"]);
  copySelection(controller);
  expect(colorsAfterPaste()).toEqual(["#0f172a", "#94a3b8", [table.style.headerColor, undefined]]);
  controller.go("blue");
  expect(colorsAfterPaste()).toEqual(["#fff", "#94a3b8", ["#fff", "#fff"]]);
});

test("white words on a photo stay white when the slide turns light", () => {
  const photo = { ...frame, id: "a", kind: "image", src: "/photo.jpg", fit: "cover" } as const;
  const words = { ...newTextElement(DEFAULT_THEME, frame), id: "b", style: { color: "#fff" } };
  const { elements, change } = open([photo, words]);
  for (const background of ["#0b1f33", "#ffffff"])
    change((deck) => themeChangeOps(deck, { colors: { background } }));
  expect(elements()[1]).toMatchObject({ style: { color: "#fff" } });
});

test("titles take the colour of each style that the deck gets, faint as it may be", () => {
  const title = { ...newTextElement(DEFAULT_THEME, frame), id: "a", role: "title" } as const;
  const { elements, change } = open([title]);
  let previous: Style | undefined;
  for (const accent of ["#c00000", "#b9975b"]) {
    const style = newStyle({ theme: themeWith({ accent }) });
    style.elements.text.title = { color: accent };
    change((deck) => applyStyleOps(deck, style, previous));
    expect(elements()[0]).toMatchObject({ style: { color: accent } });
    previous = style;
  }
});

test("after a dark style, a title has the colour that the user chose, and a table's header that of the style", () => {
  const title = { ...newTextElement(DEFAULT_THEME, frame), id: "a", role: "title" } as const;
  const own = { ...title, style: { ...title.style, color: "#b3261e" } };
  const { elements, change } = open([own, { ...newTableElement(DEFAULT_THEME, frame), id: "b" }]);
  let previous: Style | undefined;
  for (const { theme } of [STYLES[1], STYLES[2], STYLES[3]]) {
    const style = newStyle({ theme });
    const { accent, text } = theme.colors;
    style.elements.text.title = { color: text };
    style.elements.table.headerColor = accent;
    change((deck) => applyStyleOps(deck, style, previous));
    previous = style;
  }
  expect(elements()).toMatchObject([{ style: { color: "#b3261e" } }, { style: { headerColor: "#0b2545" } }]);
});

test("white titles of a company, which stand on bands, are dark on white paper", () => {
  const band = shape("band", "#1d4ed8", { y: 300 });
  const titles = [100, 300].map((y) => ({ ...newTextElement(DEFAULT_THEME, { ...frame, y }), id: `${y}` }));
  const { words, change } = open([band, ...titles.map((title) => ({ ...title, role: "title" }) as const)]);
  const style = newStyle();
  style.elements.text.title = { color: "#ffffff" };
  change((deck) => applyStyleOps(deck, style));
  expect(words().map(({ color }) => color)).toEqual(["rgb(15, 23, 42)", "rgb(255, 255, 255)"]);
});

test("words that stand on a band stay dark on it, though their frame hangs over the slide's edge", () => {
  const band = shape("band", "#ffffff", { y: 480, h: 60 });
  const source = { ...newTextElement(DEFAULT_THEME, { ...frame, y: 510, h: 60 }), id: "source" };
  const { words, change } = open([band, { ...source, text: "Source: wards" }]);
  change((deck) => themeChangeOps(deck, { colors: { background: "#004690", text: "#ffff00" } }));
  expect(words()[0].contrast).toBeGreaterThan(4.5);
});

test("words of the deck that a style was learned from follow its accent when that is corrected", () => {
  const title = newTextElement(DEFAULT_THEME, frame, "Words", "#c00000");
  const { words, use } = open([{ ...title, id: "a", style: { ...title.style, color: "#c00000" } }]);
  const style = newStyle({ theme: themeWith({ accent: "#c00000" }) });
  const { theme, elements } = structuredClone(style);
  use({ ...style, learned: { sourceThemes: [DEFAULT_THEME], theme, elements } });
  expect(words()[0].color).toBe("rgb(192, 0, 0)");
  use({ ...style, theme: themeWith({ accent: "#0b7a3b" }) });
  expect(words()[0].color).toBe("rgb(11, 122, 59)");
});
