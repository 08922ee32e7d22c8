/*
 * Checks how the layouts, text looks and tables of a company's decks reach its style, and how new
 * slides take them over. Imported decks are merged into layouts, whose placeholders are then
 * matched to texts. Tests of new elements send ops through `styleNewElementOps` and then
 * `applyOps`, so they judge the finished elements and not the ops. Others build outline and
 * storyline slides from templates. The placeholders and the `title`, `points` and `logo` elements
 * are shared between tests, and expected numbers depend on their sizes, so a change to one can
 * break several tests.
 */
import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import { newOutlineSlide } from "../../deck/model/planningSlides";
import type { LayoutPlaceholder, TextRole } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import { companyStyle } from "../../testing/companyStyle";
import { table } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { framesMostlyOverlap, matchLayoutPlaceholder, mergeImportedLayouts } from "./learnedLayouts";
import { applyOutlineFrames, outlineFramesOf, styledStorylineSlide } from "./outlineFrames";
import { styleNewElementOps, templateRoleStyle } from "./roleStyles";

const slot = (role: TextRole, idx: number, w: number, h: number): LayoutPlaceholder => ({
  type: role,
  idx,
  role,
  frame: { x: 0, y: 0, w, h },
  style: { fontSize: 14, color: "#123456", bullets: true },
});
/**
 * The sizes test the limits of `placeholderForRole`. The title is 10 high, which a title may be.
 * Body 1 has by far the largest area but is 17 high, below the least height of 18, so the largest
 * body that counts is number 3 with 80,000, ahead of number 2 with 60,000.
 */
const placeholders = [
  slot("title", 0, 800, 10),
  slot("body", 1, 9000, 17),
  slot("body", 2, 300, 200),
  slot("body", 3, 400, 200),
];

/** A deck whose slides use the layouts of these names. */
function deckUsing(names: string[], fontSize: number, order = placeholders) {
  // The slide on the "Unused" layout has no elements, and such slides don't count as use. Layout
  // ids contain the font size, so two decks have different ids for layouts that are otherwise
  // equal.
  return newDeck({
    masters: [{ id: "m", fontBody: "Georgia", text: { title: {}, body: { fontSize }, other: {} } }],
    layouts: ["Text", "Chart", "Unused"].map((name) => ({
      id: `${name}-${fontSize}`,
      name,
      masterId: "m",
      placeholders: order,
    })),
    slides: [
      newSlide({ layoutId: `Unused-${fontSize}` }),
      ...names.map((name) =>
        newSlide({ layoutId: `${name}-${fontSize}`, elements: [shape("s", 0, 0, 9, 9)] }),
      ),
    ],
  });
}

test("equal layouts of several decks merge, and a deck that is imported again replaces its counts", () => {
  // Deck B lists its placeholders in reverse. The signature sorts them, so its "Text" layout still
  // merges with that of deck A.
  const first = mergeImportedLayouts([], undefined, [
    { name: "A", deck: deckUsing(["Text", "Chart"], 11) },
    { name: "B", deck: deckUsing(["Text", "Text", "Text"], 13, placeholders.toReversed()) },
  ]);
  expect(first.layouts).toMatchObject([
    { name: "Text", fontBody: "Georgia", uses: { A: 1, B: 3 } },
    { name: "Chart", uses: { A: 1 } },
  ]);
  expect(first.remap.get("B")).toEqual(new Map([["Text-13", first.layouts[0].id]]));
  // Text looks are weighed by slides: 11 points has two slides in deck A, 13 points has three in
  // deck B, so 13 wins.
  expect(first.textDefaults?.body).toEqual({ fontSize: 13 });

  const again = mergeImportedLayouts(first.layouts, first.textDefaults, [
    { name: "A", deck: deckUsing(["Text", "Text"], 11) },
  ]);
  // The old counts of A are removed before the new ones are added. "Chart" was used by A alone, so
  // its sum falls to 0 and it disappears, while B keeps its 3.
  expect(again.layouts).toEqual([{ ...first.layouts[0], uses: { A: 2, B: 3 } }]);
  // The merge works on copies, so the layouts that were passed in keep their earlier counts.
  expect(first.layouts[0].uses).toEqual({ A: 1, B: 3 });
});

// A placeholder of the same type and index comes first, then the first one of that type, then the
// largest for the role. Index 9 doesn't exist, so the text gets body 1, although that is too low
// to be chosen by role. No placeholder has the type "obj", so the role decides and gives 3. A
// footer has no such fallback.
test.each([
  [{ role: "title" }, 0],
  [{ role: "bullets" }, 3],
  [{ role: "footer" }, undefined],
  [{ role: "body", ph: { type: "body", idx: 2 } }, 2],
  [{ role: "body", ph: { type: "body", idx: 9 } }, 1],
  [{ role: "body", ph: { type: "obj" } }, 3],
] as const)("the text %o belongs in placeholder %s", (element, idx) => {
  expect(matchLayoutPlaceholder({ name: "", placeholders }, element)?.idx).toBe(idx);
});

test("frames mostly overlap only when more than half do", () => {
  const frame = { x: 0, y: 0, w: 100, h: 100 };
  // Shared area over joined area is 90/110, about 0.82, for the shift of 10, and 88/112, about
  // 0.79, for the shift of 12. They lie on both sides of the default threshold of 0.8.
  const [near, far] = [
    { ...frame, x: 10 },
    { ...frame, x: 12 },
  ];
  // One of two frames is exactly half, which isn't enough, and an empty list has no majority
  // either.
  expect([[], [near, far], [near, near, far]].map((frames) => framesMostlyOverlap(frames, frame))).toEqual([
    false,
    false,
    true,
  ]);
});

test("a new text, or one that changes its role, looks like the layout's placeholder except where it says otherwise", () => {
  // The slide leads to the placeholder through its template and the template's layout. The
  // placeholder's size of 14 must win over the default of 30, while the font family can come from
  // the defaults alone.
  const style = newStyle({
    layouts: [{ id: "layout", name: "", placeholders, uses: {} }],
    slideTemplates: [templateOf([], { layoutId: "layout" })],
    textDefaults: { body: { fontFamily: "Georgia", fontSize: 30, bullets: true } },
  });
  const deck = newDeck({
    slides: [
      newSlide({
        id: "s",
        templateId: "template",
        elements: [text("old", 0, 0, 99, 99, "Old", { role: "label" })],
      }),
    ],
  });
  const ops: DeckOp[] = [
    { op: "updateElement", slideId: "s", elementId: "old", patch: { role: "body" } },
    {
      op: "addElement",
      slideId: "s",
      element: { ...text("new", 0, 0, 99, 99, "New"), role: "bullets", style: { fontSize: 10, color: null } },
    },
  ];
  const styles = applyOps(deck, styleNewElementOps(ops, deck, style)).deck.slides[0].elements.map(
    (element) => element.kind === "text" && element.style,
  );
  const look = { fontFamily: "Georgia", color: "#123456" };
  // The changed text has the role "body", so it takes the placeholder's look without its bullets.
  // The new one keeps its own size of 10, but its null color counts as unset and is filled in.
  expect(styles).toEqual([
    { ...look, fontSize: 14 },
    { ...look, fontSize: 10, bullets: true },
  ]);
  // The body defaults have bullets, but a callout must not inherit them.
  expect(templateRoleStyle(style, undefined, "callout").bullets).toBeUndefined();
  const untouched: DeckOp[] = [
    { op: "updateElement", slideId: "s", elementId: "old", patch: { text: "Other" } },
  ];
  // A patch that leaves the role alone passes through unchanged.
  expect(styleNewElementOps(untouched, deck, style)).toEqual(untouched);
});

test("a text that becomes a title loses the size that it had", () => {
  const heading = text("t", 0, 0, 99, 99, "Heading", { role: "body", style: { fontSize: 18 } });
  const deck = newDeck({ slides: [newSlide({ id: "s", elements: [heading] })] });
  const op: DeckOp = { op: "updateElement", slideId: "s", elementId: "t", patch: { role: "title" } };
  const [title] = applyOps(deck, styleNewElementOps([op], deck, newStyle({}))).deck.slides[0].elements;
  expect(title).not.toHaveProperty("style.fontSize");
});

test("a new table looks like the one that the company's slides show most, unless it brings its own look", () => {
  // The sample has a single column, so the second column of a new table can get its fill only from
  // the look of its row.
  const sample = (fill: string) => ({
    ...table("sample", [0, 0, 99, 99], [["Head"], ["Cell"]]),
    ...{ style: { fontSize: 14 }, cells: { "0,0": { fill }, "1,0": { fill: "#eeeeee" } } },
  });
  const style = newStyle({
    slideTemplates: [
      templateOf([sample("#111111")], { referenceIds: ["a"] }),
      templateOf([sample("#cc0000")], { id: "usual", referenceIds: ["b", "c"] }),
    ],
  });
  const deck = newDeck({ slides: [newSlide({ id: "s" })] });
  const added = (more: object) => {
    const element = {
      ...table(
        "new",
        [0, 0, 99, 99],
        [
          ["Step", "When"],
          ["Offer", "May"],
        ],
      ),
      ...more,
    };
    const ops = styleNewElementOps([{ op: "addElement", slideId: "s", element }], deck, style);
    return applyOps(deck, ops).deck.slides[0].elements[0];
  };

  const [red, grey] = [{ fill: "#cc0000" }, { fill: "#eeeeee" }];
  expect(added({})).toMatchObject({
    style: { fontSize: 14 },
    cells: { "0,0": red, "0,1": red, "1,0": grey, "1,1": grey },
  });
  // One cell with its own fill is enough for a table to count as having its own look.
  const own = { cells: { "0,0": { fill: "#00cc00" } } };
  expect(added(own)).toMatchObject({ ...own, style: {} });
});

const title = text("title", 40, 30, 700, 50, "Title", {
  role: "title",
  style: { fontSize: 30, fontWeight: 700, color: "#aa0000" },
});
const points = text("points", 40, 200, 300, 100, "Points", { role: "bullets", style: { fontSize: 13 } });
const logo = shape("logo", 880, 30, 60, 40, { layer: "master" });

test("an outline slide takes a cover's chrome and title, with bullets in a small form of the title", () => {
  const slide = newOutlineSlide({ title: "Plan", bullets: ["a"] }, DEFAULT_THEME, {
    chrome: [{ ...logo, id: "earlier" }],
  });
  // The template's logo replaces the earlier chrome. The title widens to end at 868, 12 before the
  // logo at 880, and the bullets start at 92, 12 below the title's bottom edge at 80. Their size
  // is 16 and not the 13 of the template's points.
  expect(
    applyOutlineFrames(slide, outlineFramesOf(templateOf([title, points, logo], { kind: "cover" }))).elements,
  ).toMatchObject([
    { id: "logo" },
    { text: "Plan", x: 40, y: 30, w: 828, style: title.style },
    { text: "a", y: 92, style: { fontSize: 16, fontWeight: 400, color: "#aa0000", bullets: true } },
  ]);
});

test("the storyline slide follows the plainest text template, else the learned text looks", () => {
  // The agenda and the slide with a panel are passed over, although the latter has more
  // references. The logo in the result shows that the last template was chosen: chrome on the
  // master layer doesn't make a slide less plain.
  const slideTemplates = [
    templateOf([title, points], { kind: "agenda" }),
    templateOf([title, points, shape("panel", 0, 0, 9, 9)], { referenceIds: ["a", "b"] }),
    templateOf([title, points]),
    templateOf([title, points, logo], { referenceIds: ["a"] }),
  ];
  expect(styledStorylineSlide(newStyle({ slideTemplates }), DEFAULT_THEME, "Brief").elements).toMatchObject([
    { id: "logo" },
    { text: "Storyline", style: title.style },
    { text: "Brief", style: { fontSize: 13, bullets: false } },
  ]);
  const plain = newStyle();
  plain.elements.text.body = { color: "#00aa00" };
  expect(styledStorylineSlide(plain, DEFAULT_THEME).elements[1]).toMatchObject({
    style: { color: "#00aa00" },
  });
});

test("the storyline slide doesn't show whose deck its template comes from", () => {
  const style = companyStyle();
  const onMaster = (words: string) =>
    text(words, 48, 510, 300, 14, words, { role: "footer", layer: "master" });
  const chrome = [onMaster("Ferry fleet review, May 2031"), { ...onMaster("Confidential"), x: 600 }];
  // The chrome goes onto all templates, so the test doesn't depend on which of them the storyline
  // follows.
  for (const { slide } of style.slideTemplates) slide.elements = [...chrome, ...slide.elements];
  const words = styledStorylineSlide(style, DEFAULT_THEME).elements.map(elementPlainText);
  expect(words).toContain("Confidential");
  expect(words).not.toContain("Ferry fleet review, May 2031");
});

test("a storyline is set smaller than a lecture's bullets", () => {
  const lecture = newStyle({ slideTemplates: [templateOf([title, { ...points, style: { fontSize: 32 } }])] });
  expect(styledStorylineSlide(lecture, DEFAULT_THEME).elements[1]).toMatchObject({ style: { fontSize: 16 } });
});

test("where a company shows no table, a new one is plain, in its type, with figures on the right", () => {
  const style = newStyle({ slideTemplates: [templateOf([])] });
  style.elements.table.fontSize = 16;
  const rows = [
    ["Step", "EUR m"],
    ["Build", "27.0"],
    ["Total", ""],
  ];
  const deck = newDeck({ slides: [newSlide({ id: "s" })] });
  const element = table("new", [0, 0, 400, 200], rows);
  const ops = styleNewElementOps([{ op: "addElement", slideId: "s", element }], deck, style);
  // Rows are 48 high, three times the font size, and don't stretch to fill the height of 200. The
  // second column is aligned right as a whole, with its heading and its empty last cell.
  expect(applyOps(deck, ops).deck.slides[0].elements[0]).toMatchObject({
    rowHeights: [48, 48, 48],
    cells: {
      ...{ "0,0": { fontSize: 16, bold: true }, "0,1": { align: "right" } },
      ...{ "1,0": { fontSize: 16 }, "2,1": { align: "right" } },
    },
  });
});
