import fontUrl from "@fontsource/arimo/files/arimo-latin-400-normal.woff2?url";
import { beforeEach, expect, test } from "vitest";
import { itemNumbers, parseBulletLine } from "../../deck/model/bullets";
import { DEFAULT_THEME } from "../../deck/model/factories";
import { newStorylineSlide } from "../../deck/model/planningSlides";
import type { TextBoxStyle, TextElement, TextRole } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { injectSlideStyles } from "./slideStyles";
import { applyBulletStyle, renderInlineRuns, renderTextElement } from "./textBody";
import { drawnTextScale } from "./textBoxHeight";

let slide: HTMLElement;

beforeEach(() => {
  injectSlideStyles();
  document.body.innerHTML = '<div class="pvr-slide"></div>';
  slide = document.querySelector<HTMLElement>(".pvr-slide")!;
});

function draw(
  text: string,
  style: TextBoxStyle = {},
  role: TextRole = "body",
  more: Partial<TextElement> = {},
) {
  const element: TextElement = {
    kind: "text",
    id: "t",
    x: 0,
    y: 0,
    w: 200,
    h: 100,
    role,
    text,
    style,
    ...more,
  };
  const box = document.createElement("div");
  box.style.cssText = `position:absolute;width:${element.w}px;height:${element.h}px`;
  const node = renderTextElement(element, DEFAULT_THEME);
  box.append(node);
  slide.append(box);
  return node;
}

const px = (element: Element, property: string) =>
  Number.parseFloat(getComputedStyle(element).getPropertyValue(property));

test("plain text keeps its empty lines at full height, bullets leave them out", () => {
  const [first, empty] = draw("one\n\nthree").querySelectorAll(".pvr-p");
  expect(empty.clientHeight).toBe(first.clientHeight);
  expect(draw("one\n\nthree", {}, "bullets").querySelectorAll("li")).toHaveLength(2);
});

test("a break at the end of a paragraph leaves an empty line, as high as its text", () => {
  const heights = ["one", "one\u2028", "{40:one\u2028}"].map((text) => draw(text).children[0].clientHeight);
  expect(heights[1]).toBe(2 * heights[0]);
  expect(heights[2]).toBeGreaterThan(4 * heights[0]);
});

test("dashes before items are equally thick, wherever their lines lie", () => {
  const items = (fontSize: number) =>
    draw("one\ntwo", { bulletStyle: "dash", fontSize }, "bullets").querySelectorAll("li");
  const heights = [12, 15, 24].map((size) => getComputedStyle(items(size)[1], "::before").height);
  expect(heights).toEqual(["1px", "1px", "2px"]);
});

test("bullets stand by level: nine levels, each with its own look or the box's", () => {
  const lines = ["zero", "\t\t\tthree", `${"\t".repeat(11)}eight`, "\u2060without bullet"].join("\n");
  const style: TextBoxStyle = { bulletIndent: 10, levels: [{}, {}, { fontSize: 9, bulletChar: "→" }] };
  const [zero, three, eight, plain] = draw(lines, style, "bullets").querySelectorAll("li");
  expect([zero, three, eight].map((item) => px(item, "margin-left"))).toEqual([10, 64, 154]);
  expect([px(three, "font-size"), px(three, "padding-left")]).toEqual([9, 13]);
  expect(eight.dataset.lvl).toBe("8");
  // One glyph of its own puts every level into glyphs.
  const marker = (item: Element) => getComputedStyle(item, "::before").content;
  expect([zero, three, plain].map(marker)).toEqual(['"•"', '"→"', "none"]);
  expect(px(plain, "padding-left")).toBe(0);
});

/** What the counters of list items come to: a page doesn't tell. Each style names counters with a number behind. */
function shownNumbers(items: Iterable<Element>): (number | undefined)[] {
  const counters = new Map<string, number>();
  const pairs = (value: string) => [...value.matchAll(/([\w-]+) (-?\d+)/g)];
  return Array.from(items, (item) => {
    const { counterReset, counterIncrement } = getComputedStyle(item);
    for (const [, name, value] of pairs(counterReset)) counters.set(name, Number(value));
    for (const [, name, step] of pairs(counterIncrement))
      counters.set(name, (counters.get(name) ?? 0) + Number(step));
    const [, shown] = /counter\(([\w-]+)\)/.exec(getComputedStyle(item, "::before").content) ?? [];
    return shown === undefined ? undefined : counters.get(shown);
  });
}

test("the levels of a numbered list count by themselves, and lines without a bullet don't count", () => {
  const lines = ["a", "\tb", "\tc", "\u2060heading", "d", "\te", "\t\u2060plain", "\tf"];
  const numbers = [6, 1, 2, undefined, 7, 1, undefined, 2];
  const style: TextBoxStyle = { bulletStyle: "number", firstNumber: 6 };
  const list = draw(lines.join("\n"), style, "bullets");
  expect(shownNumbers(list.querySelectorAll("ul, li"))).toEqual([undefined, ...numbers]);
  expect(itemNumbers(lines.map(parseBulletLine), style)).toEqual(numbers);
});

test("a level with a glyph of its own shows it in a numbered list too", () => {
  const levels = [{ bulletChar: "–" }];
  const items = draw("a\n\tb\n\t\tc", { bulletStyle: "number", levels }, "bullets").querySelectorAll("li");
  const markers = Array.from(items, (item) => getComputedStyle(item, "::before").content);
  expect(markers).toEqual(['counter(pvr-level-0) "."', '"–"', 'counter(pvr-level-2) "."']);
});

test("text that doesn't wrap doesn't wrap in lists either", () => {
  const [item] = draw("Point A and B", { wrap: false }, "bullets").querySelectorAll("li");
  expect(getComputedStyle(item).whiteSpace).toBe("pre");
});

test("a changed bullet style leaves nothing of the former one", () => {
  const node = draw("a", { bulletChar: '"', bulletColor: "accent", levels: [{ indent: 4 }] }, "bullets");
  expect(node.dataset.bullet).toBe("char");
  applyBulletStyle(node, { bulletStyle: "none", bulletChar: "x" }, DEFAULT_THEME);
  expect(node.dataset.bullet).toBe("none");
  expect(node.style.cssText).not.toMatch(/--pvr-(?:ch|ind)/);
});

test("a bullet stands on the baseline of its text, whatever its own font and size", async () => {
  const faces = [
    new FontFace("Low", `url(${fontUrl})`, { ascentOverride: "100%", descentOverride: "20%" }),
    new FontFace("High", `url(${fontUrl})`, { ascentOverride: "80%", descentOverride: "40%" }),
  ];
  for (const face of faces) document.fonts.add(await face.load());
  const rise = (style: TextBoxStyle) => {
    const look = { fontFamily: "High", fontSize: 20, bulletChar: "•", bulletFont: "Low", ...style };
    const [item] = draw("a", look, "bullets").querySelectorAll("li");
    return Math.round(Number.parseFloat(getComputedStyle(item, "::before").marginTop));
  };
  // The baselines are 0.2 and 0.4 of the size below the middle of the line.
  expect(rise({})).toBe(-4);
  expect(rise({ bulletFont: undefined })).toBe(0);
  expect(rise({ bulletSize: 0.5 })).toBe(0);
  for (const face of faces) document.fonts.delete(face);
});

test("markup becomes styled runs and line breaks", () => {
  const line = document.createElement("div");
  renderInlineRuns(line, "a **b** {#ff0000,20,f=Roboto Light,^:c}\u2028d");
  const [bold, styled] = line.querySelectorAll("span");
  expect([line.textContent, line.querySelectorAll("br").length]).toEqual(["a b cd", 1]);
  expect(bold.style.fontWeight).toBe("700");
  expect(styled.style).toMatchObject({ color: "rgb(255, 0, 0)", fontSize: "20px", fontWeight: "300" });
  expect(styled.style.verticalAlign).toBe("super");
});

test("role, theme and own style decide in this order", () => {
  const title = draw("Title", {}, "title");
  expect([px(title, "font-size"), px(title, "font-weight")]).toEqual([DEFAULT_THEME.titleSize, 600]);
  expect(px(draw("x", { fontSize: 30 }, "title"), "font-size")).toBe(30);
  const weight = (style: TextBoxStyle) => draw("x", style).style.fontWeight;
  expect(weight({ fontFamily: "Open Sans Semibold", fontWeight: 400 })).toBe("600");
  expect(weight({ fontFamily: "Open Sans Semibold", fontWeight: 700 })).toBe("700");
  expect(draw("x", {}, "callout").className).toContain("is-middle");
});

test("paragraphs keep their height in a box that is too small", () => {
  const [first, second] = draw("word ".repeat(40).concat("\nsecond")).querySelectorAll(".pvr-p");
  expect(second.getBoundingClientRect().top).toBeGreaterThanOrEqual(first.getBoundingClientRect().bottom);
  expect(first.getBoundingClientRect().height).toBeGreaterThan(50);
});

test("a long brief can be read whole on the storyline slide", () => {
  const { elements } = newStorylineSlide(DEFAULT_THEME, {}, "A point of the brief\n".repeat(22));
  const [notes] = elementsOfKind(elements, "text").slice(-1);
  expect(drawnTextScale(notes, DEFAULT_THEME)).toBeLessThan(1);
});

test("text shrinks until it fits, at most by half", () => {
  const style: TextBoxStyle = { autofit: "shrink", fontSize: 20, lineHeight: 1 };
  const scale = (lines: number, more: TextBoxStyle = {}) =>
    draw(Array(lines).fill("x").join("\n"), { ...style, ...more }).style.transform;
  expect(scale(5)).toBe("");
  expect(scale(8)).toBe("scale(0.62)");
  expect(scale(15)).toBe("scale(0.5)");
  expect(scale(15, { vertical: "down" })).toBe("");
  const words = draw("word ".repeat(80), style);
  const shown = words.querySelector(".pvr-p")!.getBoundingClientRect();
  expect(shown.height).toBeLessThanOrEqual(100.5);
  expect(shown.height).toBeGreaterThan(85);
});
