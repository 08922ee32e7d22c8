/*
 * Checks how a company's slide templates become new slides, either by `fillSlideTemplate` with
 * explicit content or by `templateWireframe` with content derived from an outline slide. The
 * builders below place elements at exact positions, because position decides which box receives
 * which words. Results keep the element order of the template, so expected lists follow that order
 * even where boxes are filled from left to right. Some tests run `preparedTemplate` first, which
 * settles roles, titles and text boxes; the others fill the template as built. Tests that depend
 * on learned looks, borrowed titles or several source decks build their own style instead of the
 * shared one.
 */
import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import { textStyleOf } from "../../deck/components/elementWords";
import { instantiateComponent } from "../../deck/components/instantiate";
import { SAMPLE_ICON } from "../../deck/components/kinds";
import type { Component } from "../../deck/components/model";
import { shape, text } from "../../deck/components/samples";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import { newOutlineSlide, type OutlineItem } from "../../deck/model/planningSlides";
import { type Frame, type SlideElement, slideSchema } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { defaultElementStyles, newStyle } from "../../deck/style/newStyle";
import { picture, placeholder, table } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { builtinComponents } from "../components/styleComponents";
import { fillSlideTemplate } from "./fillSlideTemplate";
import { deckSections, itemContentFromText } from "./outlineContent";
import { preparedTemplate } from "./preparedTemplate";
import { findRunningLabels } from "./runningLabels";
import { templateBrief } from "./templateBrief";
import type { TemplateContent } from "./templateContent";
import { templateWireframe, titleFitsTemplate } from "./templateWireframe";

const style = newStyle();
const title = text("title", 48, 40, 864, 40, "Old title", { role: "title", style: { fontSize: 20 } });
/**
 * The id comes from `x` alone, so two boxes in one template need different `x` values.
 */
const box = (x: number, role: "bullets" | "body") => text(`box${x}`, x, 140, 250, 200, "Sample", { role });
const tab = (x: number) => shape(`tab${x}`, x, 10, 120, 18, { shape: "chevron", text: "Old" });
/**
 * The words double as the id, and all these texts share one line at y 510, so only `x` tells their
 * spots apart.
 */
const master = (words: string, x = 48) =>
  text(words, x, 510, 200, 14, words, { layer: "master", role: "label" });
/**
 * Elements without words drop out, so an expected list says nothing about bare shapes or emptied
 * boxes.
 */
const wordsOf = (elements: readonly SlideElement[]) => elements.map(elementPlainText).filter(Boolean);
const outline = (item: Partial<OutlineItem>) =>
  newOutlineSlide({ title: "New title", bullets: [], ...item }, DEFAULT_THEME);
const builtin = (kind: string) =>
  builtinComponents(DEFAULT_THEME).filter((component) => component.kind === kind)[0];
/**
 * Empty items make the component show its own sample words, and `count` sets how many items the
 * template seems to have been drawn with.
 */
const placed = (kind: string, frame: Frame, count = 3) =>
  instantiateComponent(builtin(kind), frame, { items: Array(count).fill({}) }, { wireframe: true });
/**
 * Ends at x 448, so a component here and one in `RIGHT`, which starts at 500, don't overlap.
 */
const LEFT = { x: 48, y: 132, w: 400, h: 300 };
const RIGHT = { ...LEFT, x: 500 };

// In the first row the right box comes first in the list, yet five bullets split into a, b, c on
// the left and d, e on the right. An empty inner list skips its box, which then keeps its sample
// and counts as unfilled, while a list beyond the last box is dropped. A title that is a number is
// not used. The `{page}` footer isn't counted as unfilled. With a tracker but no topic, three tabs
// end up with two texts, and none is reported as unfilled.
test.each<[SlideElement[], TemplateContent, string[], number]>([
  [[box(500, "bullets"), box(48, "bullets")], { bullets: [..."abcde"] }, ["d\ne", "a\nb\nc"], 0],
  [
    [box(48, "bullets"), box(300, "bullets"), box(600, "bullets")],
    { comments: "a" },
    ["a", "Sample", "Sample"],
    2,
  ],
  [[box(48, "bullets"), box(500, "bullets")], { bullets: [[], ["a", 2], ["spare"]] }, ["Sample", "a\n2"], 1],
  [[box(48, "body"), box(300, "body"), box(600, "body")], { text: ["a", "b"] }, ["a", "b", "Sample"], 1],
  [
    [title, text("page", 900, 510, 40, 14, "{page}", { role: "footer" })],
    { title: 7 },
    ["Old title", "{page}"],
    1,
  ],
  [[tab(300), tab(48), tab(170)], { tracker: "Market" }, ["Market", "Market"], 0],
  [[tab(170), tab(48)], { tracker: "Market", topic: "Prices" }, ["Prices", "Market"], 0],
  [[tab(48), tab(170), tab(300)], {}, ["Old", "Old", "Old"], 3],
])("boxes take their content in reading order (%#)", (elements, content, words, unfilledCount) => {
  const filled = fillSlideTemplate(templateOf(elements), content, style);
  expect([wordsOf(filled.elements), filled.unfilled.length]).toEqual([words, unfilledCount]);
});

test("words that stand on the shapes of a drawing are filled from left to right, and stay on them", () => {
  // The words start 12 to the left of their shape and are 150 wide against its 126, so they stick
  // out on both sides until the template is prepared.
  const step = (x: number, y: number) => [
    shape(`shape${x}`, x, y - 60, 126, 174, { shape: "chevron" }),
    text(`words${x}`, x - 12, y, 150, 24, "Text", { style: { autofit: "resize", fontSize: 28 } }),
  ];
  // The second step stands 6 higher than the first. Sorting by `y` alone would put "Later" before
  // "First of all".
  const template = preparedTemplate(templateOf([title, ...step(100, 312), ...step(300, 306)]), style);
  const { elements } = fillSlideTemplate(
    template,
    { title: "Steps", text: ["First of all", "Later"] },
    style,
  );
  const [first, later] = elementsOfKind(elements, "text").filter(({ role }) => role === "body");
  expect([first.text, later.text]).toEqual(["First of all", "Later"]);
  // The first shape runs from 100 to 226 and is 174 high. The text box must lie between these
  // edges and take the full height, although it was 24 high in the template.
  expect([first.x >= 100, first.x + first.w <= 226, first.h]).toEqual([true, true, 174]);
});

test("sentences on a card stay where the company has set them", () => {
  // Shadows the shared `style` with a text style, which is why this test calls `newStyle()` for
  // the template and the filling.
  const style = { align: "left", valign: "top", fontSize: 14 } as const;
  // The words sit 14 inside the card on each side. Left and top alignment with this even margin is
  // a deliberate layout, so the frame must come back unchanged, unlike that of the words on
  // chevrons above.
  const card = [shape("card", 48, 140, 260, 200), text("words", 62, 154, 232, 172, "Sample", { style })];
  const { elements } = fillSlideTemplate(
    preparedTemplate(templateOf(card), newStyle()),
    { text: "New" },
    newStyle(),
  );
  expect(elements.at(-1)).toMatchObject({ text: "New", x: 62, y: 154, w: 232, h: 172, style });
});

test("a box that grows with its text stops before what stands below it", () => {
  const growing = text("body", 48, 140, 300, 20, "Sample", { style: { autofit: "resize", fontSize: 14 } });
  const template = templateOf([growing, shape("logo", 48, 240, 90, 40)]);
  const fill = (words: string) => fillSlideTemplate(template, { text: words }, style).elements[0];
  // The box is 20 high but has free room below, so it can grow and the text needn't shrink.
  expect(fill("Two lines of text that need more room than one")).toMatchObject({ style: { fontSize: 14 } });
  // The logo starts at 240 and the box at 140, which leaves 100. The box stops at 96, so a gap of
  // 4 remains however long the text is.
  expect(fill("word ".repeat(90)).h).toBe(96);
});

test("a row of which only the middle was recognised is filled step by step", () => {
  const step = (x: number, more: object) => [
    shape(`step${x}`, x, 200, 120, 170, { fill: "#ffff00", ...more }),
    text(`word${x}`, x + 20, 270, 80, 30, "Text", { role: "body", ...more }),
  ];
  // The group marks the two middle steps as members of a component, while the steps at 50 and 500
  // look the same but carry no group.
  const middle = { groupId: "cmp:steps", groupName: "process-chevrons" };
  const template = templateOf([
    title,
    ...step(50, {}),
    ...step(200, middle),
    ...step(350, middle),
    ...step(500, {}),
  ]);
  const prepared = preparedTemplate(template, style);
  // With unrecognised steps on both sides, the component gives way to four plain text slots.
  // Otherwise the brief would offer a component for two steps and loose texts for the other two.
  expect(templateBrief(prepared).slots.map(({ fill }) => fill)).toEqual(["title", ...Array(4).fill("text")]);
  // The same middle steps without outer neighbours stay a component, which shows that the
  // neighbours caused the change above.
  const alone = preparedTemplate(templateOf([title, ...step(200, middle), ...step(350, middle)]), style);
  expect(templateBrief(alone).slots.map(({ component }) => component)).toContain("process-chevrons");
});

test("a slide has one title, whatever was taken for another", () => {
  // Both elements claim the title role. The one with bullets loses it and becomes a list, and the
  // order of the elements doesn't change.
  const list = text("list", 48, 140, 400, 200, "Title", { role: "title", style: { bullets: true } });
  const { elements } = preparedTemplate(templateOf([list, title]), style).slide;
  expect(elements).toMatchObject([{ role: "bullets" }, { role: "title" }]);
});

test("points under a borrowed title keep their box", () => {
  const points = text("points", 48, 20, 800, 400, "Sample", { role: "bullets" });
  const lender = newStyle({ slideTemplates: [templateOf([title])] });
  const [list, heading] = preparedTemplate(templateOf([points]), lender).slide.elements;
  // The borrowed title covers y 40 to 80, which lies inside the list's 20 to 420. The list's top
  // moves down to 80 and its height falls to 340, so its lower edge stays at 420. The title is
  // added after the list.
  expect([list, heading]).toMatchObject([
    { role: "bullets", y: 80, h: 340 },
    { role: "title", y: 40 },
  ]);
});

test("a numbered template keeps its numbers under a look with glyphs", () => {
  const numbered = text("list", 48, 140, 400, 200, "Sample", {
    role: "bullets",
    style: { bullets: true, bulletStyle: "number", color: "#000000" },
  });
  // The learned look differs from the template in both glyph and size, so the test can tell which
  // of its fields are taken over.
  const looks = { bullets: { bullets: true, bulletChar: "•", bulletFont: "Arial", fontSize: 14 } };
  const learned = newStyle({ elements: { ...defaultElementStyles(), text: looks } });
  const [list] = fillSlideTemplate(templateOf([numbered]), { bullets: ["One", "Two"] }, learned).elements;
  expect(textStyleOf(list)).toMatchObject({ bulletStyle: "number", fontSize: 14 });
  // The size 14 of the look is applied, but the glyph must be absent altogether, not merely
  // outranked by `bulletStyle`.
  expect(textStyleOf(list)?.bulletChar).toBeUndefined();
});

test("a text shrinks to fit, and is reported when that isn't enough", () => {
  const template = templateOf([title]);
  const fill = (length: number) => fillSlideTemplate(template, { title: "x".repeat(length) }, style);
  // At 90 characters the size falls from 20 to 18 and the text fits. At 400 the shrinking reaches
  // its limit, and the box is reported in `overflow`.
  expect(fill(90)).toMatchObject({ elements: [{ style: { fontSize: 18 } }], overflow: [] });
  expect(fill(400).overflow).toHaveLength(1);
  // `titleFitsTemplate` must agree with the filling: what it accepts may not overflow, and what it
  // refuses must.
  expect([90, 400].map((length) => titleFitsTemplate(template, style, "x".repeat(length)))).toEqual([
    true,
    false,
  ]);
});

test("a chart stacks its series as the company's chart in its place does", () => {
  // The order of the company's series is read from this note, which names Parts above Service.
  const notes = ["2 series top to bottom: Parts, Service"];
  const template = templateOf([placeholder("c", [48, 132, 400, 300], "chart", { notes })]);
  const series = [{ name: "Service" }, { name: "Parts" }];
  const chart = { chart_type: "stackedBar", table: { categories: ["A"], series, values: [[4], [1]] } };
  // `values` holds one row for each series, so the rows must move with the names: Service keeps
  // its 4 and Parts its 1 after the swap.
  const [{ table }] = elementsOfKind(fillSlideTemplate(template, { chart }, style).elements, "chart");
  expect([table.series.map(({ name }) => name), table.values]).toEqual([
    ["Parts", "Service"],
    [[1], [4]],
  ]);
});

test("placeholders become a chart and a table of a valid slide, and the template stays as it was", () => {
  const template = templateOf([
    placeholder("c", [48, 132, 400, 300], "chart", { name: "Sales" }),
    placeholder("t", [500, 132, 400, 200], "table"),
    placeholder("p", [500, 350, 100, 80], "image"),
  ]);
  // Taken before the first filling, so that a change to the shared template would show in the
  // comparison below.
  const before = plainCopy(template);
  const chart = {
    chart_type: "stackedBar",
    title: "Sales",
    unit: "€m",
    table: { categories: ["A"], series: [{ name: "S" }], values: [[4]] },
  };
  // Cells become strings: 2025 turns into "2025" and null into an empty cell.
  const { elements, unfilled } = fillSlideTemplate(
    template,
    { chart, table: { rows: [["Year", 2025, null]] } },
    style,
  );
  // Parsing proves that the elements form a valid slide. The chart takes its pixel size from the
  // placeholder's frame, and the picture's placeholder stays, as a ghost.
  expect(slideSchema.parse(newSlide({ elements })).elements).toMatchObject([
    {
      kind: "chart",
      name: "Sales",
      x: 48,
      spec: { size: { widthPx: 400, heightPx: 300 } },
      chartInput: { unit: "€m" },
    },
    { kind: "table", rows: [["Year", "2025", ""]], header: true },
    { kind: "placeholder", tone: "ghost" },
  ]);
  expect(elementsOfKind(elements, "chart")[0].spec.title?.text ?? "").not.toContain("Sales");
  // The picture that is still to be added doesn't count as unfilled.
  expect([unfilled, template]).toEqual([[], before]);

  // The message must name the field, since it is meant for the agent that wrote the content.
  expect(() => fillSlideTemplate(template, { chart: { chart_type: "pyramid" } }, style)).toThrow(
    "chart_type",
  );
  // A wireframe tolerates the same input. The chart and the table, which got no content, are then
  // the two unfilled places.
  expect(
    fillSlideTemplate(template, { chart: { chart_type: "pyramid" } }, style, { wireframe: true }).unfilled,
  ).toHaveLength(2);
  // The index counts from zero: row 0 is a list, while row 1 is the bare string "b".
  expect(() => fillSlideTemplate(template, { table: { rows: [["a"], "b"] } }, style)).toThrow(
    "table.rows[1]",
  );
});

test("components are drawn again in the order that the brief lists, without what decorated the old items", () => {
  // The ring lies inside the frame of the tiles and is removed with them. The note stands far
  // outside at y 480 but shares the ring's group, so it goes too.
  const decoration = [
    shape("ring", 510, 140, 30, 30, { groupId: "grp:1" }),
    text("note", 20, 480, 99, 20, "Old note", { groupId: "grp:1" }),
  ];
  const template = templateOf([
    ...placed("kpi-tiles", { ...RIGHT, h: 150 }),
    ...decoration,
    title,
    ...placed("numbered-list", LEFT),
  ]);
  // The brief puts the numbered list on the left before the tiles on the right, although the tiles
  // come first among the elements. Entries in `components` follow the order of the brief.
  expect(templateBrief(template).slots.map(({ fill, component }) => component ?? fill)).toEqual([
    "title",
    "text",
    "numbered-list",
    "kpi-tiles",
  ]);
  // The first entry belongs to the numbered list and is no record, so that component keeps its
  // sample. The second redraws the tiles with two items, of which the last has no label.
  const components = ["no record", { items: [{ value: 48, label: "Share" }, { value: "3x" }] }];
  const words = wordsOf(fillSlideTemplate(template, { title: "New", components }, style).elements);
  // The new tiles take the place of the old ones at the front, and "Old note" no longer stands
  // between them and the title.
  expect(words.slice(0, 6)).toEqual(["48", "Share", "3x", "New", "1", "Lead statement"]);
});

test("a component gets back the pictures and rules that its template lost", () => {
  const fixed = [
    shape("rule", 0, 50, 200, 1),
    shape("card", 0, 0, 200, 40),
    picture("logo", [10, 5, 30, 30]),
  ];
  // The component remembers a rule and a logo which the template below has lost: the rule is
  // missing and the logo is a mere placeholder.
  const component: Component = {
    id: "mark",
    kind: "decoration",
    name: "",
    usage: "",
    box: { w: 200, h: 51 },
    fixed,
    slots: [],
  };
  const template = templateOf([
    shape("card", 100, 200, 200, 40, { groupId: "cmp:mark", groupName: "decoration" }),
    placeholder("logo", [110, 205, 30, 30], "image"),
    shape("disc", 600, 200, 40, 40, { shape: "ellipse" }),
    placeholder("glyph", [608, 208, 24, 24], "image"),
    shape("rail", 799, 100, 2, 300, { shape: "line", rotation: 90 }),
  ]);
  // The card stands at 100, 200, so the rule's own y of 50 becomes 250, and both restored parts
  // join the card's group. A small image placeholder on a disc becomes an icon. The rail keeps its
  // centre at 800, 250 while its sides swap from 2 by 300 to 300 by 2, because a frame is stated
  // before its rotation.
  expect(fillSlideTemplate(template, {}, newStyle({ components: [component] })).elements).toMatchObject([
    { x: 100, y: 250, w: 200, h: 1, groupId: "cmp:mark" },
    { h: 40 },
    { kind: "image", x: 110, y: 205, groupId: "cmp:mark" },
    { shape: "ellipse" },
    { kind: "icon", iconId: SAMPLE_ICON },
    { x: 650, y: 249, w: 300, h: 2, rotation: 90 },
  ]);
});

// A bold start or a short phrase before a colon becomes the title. The minus of "-5%" belongs to
// the number and must survive, unlike a dash that only separates. The colon in "10:30" doesn't
// split, nor does one after seven words. What a component has no field for is dropped, as in the
// agenda, while a tile keeps the whole line as its label.
test.each([
  ["numbered-list", "**Price:** up by 4%", { title: "Price", body: "up by 4%" }],
  ["numbered-list", "**Margin** -5% since May", { title: "Margin", body: "-5% since May" }],
  ["numbered-list", "Fuel costs: down", { title: "Fuel costs", body: "down" }],
  ["numbered-list", "We met at 10:30 sharp", { title: "We met at 10:30 sharp" }],
  ["numbered-list", "a b c d e f g: h", { title: "a b c d e f g: h" }],
  ["agenda-list", "**Plan** – three moves", { title: "Plan" }],
  ["kpi-tiles", "Share: 48%", { label: "Share: 48%" }],
])("an item of a %s reads %s", (kind, line, content) => {
  expect(itemContentFromText(builtin(kind), line)).toEqual(content);
});

// In the first case the components were drawn with two items and one, yet they take all four
// bullets, so the number of items follows the content. The plain list then keeps its sample. A
// divider puts its trimmed section in the title's place and ignores the bullets. A tracker drawn
// with four entries lists the deck's sections, while one with two shows this slide's section and
// topic.
test.each<[string, SlideElement[], Partial<OutlineItem>, string[]]>([
  [
    "bullets are shared among lists",
    [
      ...placed("process-chevrons", { ...LEFT, h: 150 }, 2),
      ...placed("icon-list", RIGHT, 1),
      box(700, "bullets"),
    ],
    { bullets: ["Plan: a", "Buy: b", "Build: c", "Run: d"] },
    "Plan a Buy b Build c Run d Sample".split(" "),
  ],
  [
    "bullets go into a component's own list",
    placed("callout-panel", LEFT),
    { bullets: ["a", "b"] },
    ["Takeaway", "a\nb"],
  ],
  [
    "a cover's first line is its subtitle",
    [title, { ...box(48, "body"), role: "subtitle" }, box(500, "body")],
    { kind: "cover", bullets: ["a", "b"] },
    ["New title", "a", "b"],
  ],
  [
    "the last text box takes the lines that remain",
    [box(48, "body"), box(500, "body")],
    { bullets: ["a", "b", "c"] },
    ["a", "b\nc"],
  ],
  [
    "a divider shows its section",
    [title, box(48, "body")],
    { kind: "section-divider", section: " Plan ", bullets: ["a"] },
    ["Plan", "Sample"],
  ],
  [
    "a long tracker lists the sections",
    placed("tracker-breadcrumb", LEFT, 4),
    { section: "plan" },
    ["Market", "Plan"],
  ],
  [
    "a short one names section and topic",
    placed("tracker-breadcrumb", LEFT, 2),
    { section: "Plan", topic: "Costs" },
    ["Plan", "Costs"],
  ],
  [
    "an agenda lists the sections once",
    [...placed("agenda-list", LEFT), box(500, "body")],
    { kind: "agenda" },
    ["1", "Market", "2", "Plan", "Sample"],
  ],
])("in a wireframe, %s", (_, elements, item, words) => {
  expect(
    wordsOf(
      templateWireframe(templateOf(elements), style, outline(item), { sections: ["Market", "Plan"] })
        .elements,
    ),
  ).toEqual(words);
});

test.each([
  ["a group for each row", (row: number) => `grp:${row}`, 2],
  ["one group for all", () => "grp:all", 3],
])(
  "an agenda of the master with %s is rewritten, marked and cut to the deck's sections",
  (_, groupOf, discCount) => {
    // Three labels below the header zone are the least that `withAgendaRowsUnlocked` accepts as an
    // agenda. With two, the rows would stay locked in the master. The discs have no text and are
    // unlocked through the group they share with a label.
    const rows = [0, 1, 2].flatMap((row) => {
      const member = { layer: "master", locked: true, groupId: groupOf(row) } as const;
      return [
        shape("disc", 48, 150 + 50 * row, 24, 24, { shape: "ellipse", ...member }),
        text("label", 90, 150 + 50 * row, 300, 24, "Old", {
          role: "footer",
          style: { color: "#000000" },
          ...member,
        }),
      ];
    });
    // `next` matches "Plan" despite its capitals. That row keeps its black, while "Market" is
    // dimmed to #999999.
    const { elements, unfilled, patch } = templateWireframe(
      templateOf(rows, { kind: "agenda" }),
      style,
      outline({}),
      { sections: ["Market", "Plan"], next: "PLAN" },
    );
    expect(
      elementsOfKind(elements, "text").map(({ text, style, layer }) => [text, style.color, layer]),
    ).toEqual([
      ["Market", "#999999", undefined],
      ["Plan", "#000000", undefined],
    ]);
    // Two sections leave the third row over. With a group of its own, its disc goes along with its
    // label; in a group shared by all rows, the disc stays.
    expect(elementsOfKind(elements, "shape")).toHaveLength(discCount);
    expect([unfilled, patch]).toMatchObject([
      [],
      { status: "wireframe", kind: "agenda", templateId: "template" },
    ]);
  },
);

test("master texts that name a deck, or differ between decks, give way to the new deck's label", () => {
  // "Acme Steel" occurs in the first deck's file name. "Draft" and "Final" differ between two
  // decks at nearly the same spot, 300 and 302. "Copy" and "Original" differ as well, but both
  // templates come from source 2, so they prove nothing about a running label.
  const slideTemplates = [
    templateOf(
      [
        master("Acme Steel review"),
        master("Draft", 300),
        master("March May plan", 500),
        master("12", 900),
        { ...box(48, "body"), text: "march may PLAN" },
      ],
      { id: "a" },
    ),
    templateOf([master("Final", 302), master("Copy", 700)], { id: "b" }),
    templateOf([master("Original", 700)], { id: "c" }),
  ];
  const source = { kind: "pptx", slideCount: 1, addedAt: "" } as const;
  const learned = newStyle({
    slideTemplates,
    sources: [
      { id: "1", name: "acme_steel_march_may.pptx", ...source },
      { id: "2", name: "Other", ...source },
    ],
    mapping: [
      ["a", "1"],
      ["b", "2"],
      ["c", "2"],
    ].map(([templateId, sourceId]) => ({
      templateId,
      sourceId,
      slideNo: 1,
      ref: "",
      kind: "other",
      kindConfidence: 1,
      components: [],
    })),
  });
  // The spots at 300 and 302 count as one. "March May plan" is no example, although the file name
  // contains both months.
  expect(findRunningLabels(learned)).toMatchObject({
    examples: ["Acme Steel review", "Draft", "Final"],
    spots: [{ x: 48 }, { x: 300 }],
  });
  const { elements } = templateWireframe(slideTemplates[0], learned, outline({ bullets: ["a"] }), {
    label: "A*B*C",
  });
  // The label keeps its asterisks as plain characters, and "12" becomes the page field. The body
  // repeats a master text except for its capitals, and it keeps its words although the outline has
  // a bullet.
  expect(wordsOf(elements)).toEqual(["A*B*C", "A*B*C", "March May plan", "{page}", "march may PLAN"]);
});

test("a deck's sections come once each, without subsections", () => {
  // "market " repeats "Market" once spaces and capitals are ignored. The divider of level 2 makes
  // "Prices" a subsection, which also rules out the ordinary slide that names it.
  const slides = [
    {},
    { section: "Market" },
    { section: "market " },
    { section: "Prices" },
    { section: "Prices", kind: "section-divider", level: 2 },
  ].map((fields) => newSlide(fields));
  const deckTemplate = { id: "d", name: "", usage: "", sections: ["Usual"], sequence: [] };
  expect(deckSections(newDeck({ slides }), deckTemplate)).toEqual(["Market"]);
  // The usual sections of the deck template are a fallback for a deck that names none.
  expect(deckSections(newDeck(), deckTemplate)).toEqual(["Usual"]);
});

test("new rows take the header, the bands and the first column of the template's table", () => {
  // The caption row has one fill for two columns, so its second cell is marked as covered. The
  // caption and the total row are there to be skipped.
  const fills = [["caption"], ["head", "head"], ["side", "odd"], ["side", "even"], ["total", "total"]];
  const cells = Object.fromEntries(
    fills.flatMap((row, r) =>
      [0, 1].map((c) => [`${r},${c}`, row[c] ? { fill: row[c] } : { covered: true }]),
    ),
  );
  const sample = { ...table("t", [48, 132, 800, 300], Array(5).fill(["Value", "Value"])), cells };
  const rows = Array(4).fill(["a", "b", "c"]);
  const [filled] = elementsOfKind(
    fillSlideTemplate(templateOf([sample]), { table: { rows } }, style).elements,
    "table",
  );
  // The first new row takes the header and not the caption. The rows after it alternate odd, even,
  // odd, and the total's fill is not used for the last one. The third column, which the sample
  // lacks, repeats the look of the second.
  expect(rows.map((_, r) => [0, 1, 2].map((c) => filled.cells?.[`${r},${c}`].fill).join(" "))).toEqual([
    "head head head",
    "side odd odd",
    "side even even",
    "side odd odd",
  ]);
});

// A borrowed title is added after the template's own elements, so its words come last. In the
// second case the body text stands where a title belongs and becomes the title, which leaves no
// box for "Point".
test.each<[string, SlideElement[], string[]]>([
  ["borrows one", [box(48, "body")], ["Point", "New title"]],
  ["takes the text in its place", [{ ...title, role: "body" }], ["New title"]],
])("a template without a title box %s", (_, elements, words) => {
  const titled = newStyle({ slideTemplates: [templateOf([title])] });
  const laidOut = templateWireframe(templateOf(elements), titled, outline({ bullets: ["Point"] }));
  expect(wordsOf(laidOut.elements)).toEqual(words);
});

test("a long title shrinks also where its box would grow into the content", () => {
  // Nothing stands below this title, so no obstacle limits its growth. It must still shrink, from
  // 20 to 17, where the growing body text above kept its size.
  const growing = templateOf([{ ...title, style: { fontSize: 20, autofit: "resize" } }]);
  const { elements } = templateWireframe(growing, style, outline({ title: "word ".repeat(20) }));
  expect(elements).toMatchObject([{ style: { fontSize: 17 } }]);
});
