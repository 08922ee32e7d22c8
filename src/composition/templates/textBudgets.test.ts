import { expect, test } from "vitest";
import { instantiateComponent } from "../../deck/components/instantiate";
import { shape, text } from "../../deck/components/samples";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import type { TextElement } from "../../deck/model/schemas";
import { chart, placeholder } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { builtinComponents } from "../components/styleComponents";
import { slideFillState } from "./slideFillState";
import { shrunkTexts, templateFontSizeOps, textTarget } from "./textBudgets";

const body = (words: string, fontSize = 18, more: Partial<TextElement> = {}) =>
  text("body", 48, 140, 360, 50, words, { style: { fontSize }, ...more });
const sampleOf = (count: number) => "{#112233:1,250.5} year-end".concat(" word".repeat(count - 2));

test.each([
  [7, "body", 500, undefined],
  [10, "title", 500, undefined],
  [10, "body", 500, { min: 8, max: 12 }],
  [10, "body", 34, { min: 6, max: 6 }],
  [10, "body", 1, { min: 1, max: 1 }],
] as const)("a sample of %i words in a %s box of %i characters asks for %o", (count, role, chars, target) => {
  const template = templateOf([body(sampleOf(count), 18, { role })]);
  expect(textTarget(body("New", 18, { role }), template, { lines: 1, chars })).toEqual(target);
});

test("what learning has put in place of the company's words asks for no length", () => {
  const sample = body("First comment\nSecond comment\nThird comment\nFourth comment\nFifth comment");
  expect(textTarget(body("New"), templateOf([sample]), { lines: 10, chars: 600 })).toBeUndefined();
});

test.each<[string, TextElement, number[]]>([
  ["a short text goes back to the template's size", body("Short", 14), [18]],
  ["a long one comes as near as it can", body("x".repeat(90), 24), [14.5]],
  [
    "a list in a narrow column gets smaller",
    body("One\nTwo", 32, { x: 600, w: 230, h: 200, role: "bullets" }),
    [24],
  ],
  ["a moved one that fits stays", body("Short", 14, { x: 300 }), []],
  ["a locked one stays", body("Short", 14, { locked: true }), []],
])("%s", (_, element, sizes) => {
  const ops = templateFontSizeOps(newSlide({ elements: [element] }), templateOf([body("Sample")]));
  expect(ops).toMatchObject(sizes.map((fontSize) => ({ elementId: "body", patch: { style: { fontSize } } })));
});

test("the fill state lists samples, long texts, component parts, charts and open icons", () => {
  const sample = body("Sample", 18, { id: "sample", y: 300 });
  const [list] = builtinComponents(DEFAULT_THEME).filter(({ kind }) => kind === "icon-list");
  const elements = [
    body("x".repeat(100), 10),
    sample,
    body("→", 18, { id: "arrow" }),
    body("Logo", 18, { layer: "master" }),
    ...instantiateComponent(
      list,
      { x: 400, y: 132, ...list.box },
      { items: [{ title: "Costs", icon: "coin" }, { title: "People" }] },
    ),
    shape("chip", 0, 0, 50, 20, { groupId: "cmp:own", textStyle: {} }),
    placeholder("planned", [0, 0, 9, 9], "chart", { label: "Chart: waterfall", notes: ["5 steps"] }),
    chart("drawn", [0, 0, 9, 9], "line"),
  ];
  expect(slideFillState(newSlide({ elements }), templateOf([body("Sample"), sample]))).toMatchObject({
    texts: [
      {
        id: "body",
        text: `${"x".repeat(89)}…`,
        sample: false,
        overflow: true,
        budget: { lines: 2, chars: 80 },
      },
      { id: "sample", sample: true, overflow: false },
    ],
    components: [
      { kind: "icon-list", items: 2, texts: [{ part: "i1.title", text: "Costs" }, { part: "i2.title" }] },
      { kind: "component", items: 0, own: true, texts: [{ id: "chip", part: "label" }] },
    ],
    charts: [{ kind: "chart", sample: true, hint: "chart_type waterfall; 5 steps" }, { kind: "line" }],
    icons: [{ near: "People" }],
  });
});

test("an agent isn't asked to replace or shorten the company's own words on a cover", () => {
  const imprint = body("Harbour Institute ".repeat(9), 18, { id: "imprint", y: 400 });
  const cover = [body("Text", 18, { id: "speaker" }), imprint];
  const listed = (kind: string) =>
    slideFillState(newSlide({ elements: cover }), templateOf(cover, { kind })).texts.map(({ id }) => id);
  expect(listed("cover")).toEqual(["speaker"]);
  expect(listed("text-page")).toEqual(["speaker", "imprint"]);
  const template = templateOf(cover, { kind: "cover" });
  expect(shrunkTexts(newSlide({ elements: cover }), template)).toEqual([]);
  expect(shrunkTexts(newSlide({ elements: [{ ...imprint, y: 300 }] }), template)).toHaveLength(1);
});
