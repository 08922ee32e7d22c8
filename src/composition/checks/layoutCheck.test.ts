/*
 * Runs the layout check on small hand-built slides and compares the sentences it reports and the
 * slide its fixes produce. Most cases go through one helper, which builds the slide with an
 * optional template slide and earlier slide, merges and applies the fixes, then checks the result
 * again under the same options. That second pass must offer no further fix, so a case also fails
 * when one correction causes another. The dark theme case and the merge case call the functions
 * directly, since they need a text colour or hand-written operations.
 */
import { describe, expect, it } from "vitest";
import { icon, shape, text } from "../../deck/components/samples";
import { applyOps } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement, TextBoxStyle } from "../../deck/model/schemas";
import type { ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { chart, placeholder } from "../../testing/slideElements";
import { checkSlideLayout } from "./layoutCheck";
import { mergeFixOps } from "./layoutFindings";

/**
 * Spans x=48 to x=908, and the edge cases measure left and right edges against these two numbers.
 */
const title = text("t", 48, 30, 860, 50, "Title", { role: "title" });
/**
 * The words are the same in each box, so cases differ by frame and style alone. No role is given,
 * and the findings call these boxes "body".
 */
const box = (id: string, x: number, y: number, w = 200, h = 40, style: TextBoxStyle = {}) =>
  text(id, x, y, w, h, "Words", { style });

function check(
  elements: SlideElement[],
  given: { reference?: SlideElement[]; before?: SlideElement[] } = {},
) {
  const slide = newSlide({ elements });
  const options = {
    reference: given.reference && newSlide({ elements: given.reference }),
    before: given.before && newSlide({ elements: given.before }),
  };
  const findings = checkSlideLayout(slide, options);
  const [fixed] = applyOps(newDeck({ slides: [slide] }), mergeFixOps(findings)).deck.slides;
  // Findings without a fix may remain here, as those are left to the agent.
  expect(checkSlideLayout(fixed, options).filter(({ fix }) => fix)).toEqual([]);
  return { findings, details: findings.map(({ detail }) => detail), fixed: fixed.elements };
}

describe("edges", () => {
  // A gap of 1.5 still counts as aligned, so 49.5 stays. From 49.6 the box snaps to 48, up to a
  // gap of 8 at x=56; at 56.1 it is too far off to be meant for that edge and stays.
  it.each([
    [49.5, 49.5],
    [49.6, 48],
    [56, 48],
    [56.1, 56.1],
  ])("a left edge at %d beside the title's at 48 ends at %d", (x, end) => {
    expect(check([title, box("a", x, 200)]).fixed[1].x).toBeCloseTo(end);
  });

  // The template's edge at 43 is 2 away and the title's at 48 is 3 away, yet the title's is the
  // one reported.
  it("prefers the title's edge to a nearer one of the template", () => {
    const { details } = check([title, box("a", 45, 200)], { reference: [box("r", 43, 400, 500)] });
    expect(details).toEqual(["body a left edge x=45 sits 3 px off the title's left edge x=48"]);
  });

  it("lines up with an edge that two boxes share, or with a box that stayed", () => {
    // Passed as the earlier slide too, so it counts as unchanged, and its edge at 500 is enough
    // for d without a second box. The new boxes a and b become a target by agreeing on 100.
    const stayed = box("s", 500, 100, 100);
    const elements = [box("a", 100, 200), box("b", 100, 300), box("c", 104, 400), stayed, box("d", 504, 450)];
    expect(check(elements, { before: [stayed] }).details).toEqual([
      "body c left edge x=104 sits 4 px off the other boxes' left edge x=100",
      "body d left edge x=504 sits 4 px off body s's left edge x=500",
    ]);
  });

  it("widens a single box whose left edge is right, moves a free one, and leaves a group to the agent", () => {
    // The right edge is at 48 + 855 = 903, 5 short of 908. Moving the box would spoil its left
    // edge, so the width grows to 860.
    expect(check([title, box("a", 48, 200, 855)]).fixed[1]).toMatchObject({ x: 48, w: 860 });
    // The right edge is again at 903, but the left edge at 703 matches nothing, so the box shifts
    // by 5 and keeps its width.
    expect(check([title, box("a", 703, 200)]).fixed[1]).toMatchObject({ x: 708, w: 200 });
    // Both members form one box from 48 to 903, which is why the finding carries two ids. It must
    // have no fix: toEqual would fail on an extra field with a value.
    const group = [box("a", 48, 200), box("b", 703, 200)].map((member) => ({ ...member, groupId: "grp:1" }));
    expect(check([title, ...group]).findings).toEqual([
      {
        kind: "edge",
        ids: ["a", "b"],
        detail: "group grp:1 right edge x=903 sits 5 px off the title's right edge x=908",
      },
    ]);
  });

  // The box is 4 off the title's edge each time. It is excused by a template element of the same
  // kind and frame, by an earlier element with the same id and frame, or by the user's edit.
  it("never blames what the template, the earlier slide or the user placed", () => {
    const off = box("a", 52, 200);
    expect(check([title, off], { reference: [off] }).details).toEqual([]);
    expect(check([title, off], { before: [off] }).details).toEqual([]);
    expect(check([title, { ...off, edited: true }]).details).toEqual([]);
  });

  // Box b is wider and so sets the top at 206. Once the template holds a, that box is fixed in
  // place and b moves to 200 instead. A gap of 6.1 no longer makes a row.
  it("levels a row at the template's top, else at the larger box's", () => {
    const [small, large] = [box("a", 100, 200), box("b", 400, 206, 300)];
    expect(check([small, large]).details).toEqual([
      "body a top y=200 sits 6 px off body b top y=206 in the same row",
    ]);
    expect(check([small, large], { reference: [small] }).fixed.map(({ y }) => y)).toEqual([200, 200]);
    expect(check([small, { ...large, y: 206.1 }]).details).toEqual([]);
  });
});

describe("collisions", () => {
  const paragraph = box("p", 100, 100, 200, 100);
  // Chevrons are 120 wide, so two that start 100 apart overlap by 20, as their points interlock.
  const chevron = (id: string, x: number) => shape(id, x, 100, 120, 40, { shape: "chevron", text: id });
  // On the master layer, so it isn't among the slide's own layout boxes. The const assertion keeps
  // role and layer as literal types, which SlideElement needs.
  const footer = { ...box("f", 48, 510, 400, 14), role: "footer", layer: "master" } as const;

  // The paragraph ends at 300,200, so a box at 296,196 overlaps it by 4x4. A line's box grows by
  // 0.5 on each side, which turns the arrow's 100x1 into 101x2 in the sentence. The box at y=505
  // ends at 545, past the slide's 540, and also meets the footer that starts at 510.
  it.each<[string, SlideElement[], string[]]>([
    [
      "words that touch",
      [paragraph, box("q", 296, 196)],
      ["body p [100,100,200,100] overlaps body q [296,196,200,40] by 4x4"],
    ],
    ["a text on its card", [shape("card", 80, 80, 240, 140), paragraph], []],
    ["a row of chevrons", [chevron("a", 100), chevron("b", 200)], []],
    ["a backdrop", [shape("back", 0, 0, 960, 440), box("p", 100, 420)], []],
    [
      "a frame through words",
      [paragraph, shape("r", 50, 150, 400, 200)],
      ["shape:rect r [50,150,400,200] has an edge running through the words of body p [100,100,200,100]"],
    ],
    [
      "an arrow over words",
      [paragraph, shape("l", 120, 150, 100, 1, { shape: "arrow" })],
      ["shape:arrow l [120,150,101,2] has an edge running through the words of body p [100,100,200,100]"],
    ],
    [
      "a box off the slide and on the footer",
      [footer, box("p", 100, 505)],
      [
        "body p [100,505,200,40] extends past the 960x540 slide",
        "body p [100,505,200,40] sits on the slide's footer f [48,510,400,14]",
      ],
    ],
  ])("%s", (_, elements, details) => expect(check(elements).details).toEqual(details));

  // Box q has moved by 20 and counts as changed, but the template's q already overlaps the same
  // paragraph, and by more: 50x30 against 30x30.
  it("accepts a collision that the template has too", () => {
    const reference = [paragraph, box("q", 250, 170)];
    expect(check([paragraph, box("q", 270, 170)], { reference }).details).toEqual([]);
  });
});

describe("peers", () => {
  // Boxes share one top and size, so they form a sibling row. At 40 high they stay below the
  // height from which first lines are compared.
  const row = (...sizes: (number | undefined)[]) =>
    sizes.map((fontSize, i) => box(`b${i}`, 100 + 210 * i, 200, 150, 40, { fontSize }));

  it("brings the odd box into line, where there is a majority", () => {
    expect(check(row(14, 12, 14)).details).toEqual([
      "body b1 fontSize 12 differs from its 2 sibling boxes' 14",
    ]);
    // Where the majority has no size, the fix clears the odd one rather than writing a number. In
    // the next case two of four is no majority, so nothing is reported.
    expect(check(row(undefined, 12, undefined)).fixed).toEqual(row(undefined, undefined, undefined));
    expect(check(row(14, 12, 14, 12)).details).toEqual([]);
  });

  // Frames equal those of the earlier slide, so no box counts as changed and the sibling rule
  // stays quiet; the finding comes from the label rule. With 10 already there before, the labels
  // split into sets of two and one, too few to compare.
  it("keeps the labels of a group at one size", () => {
    const grouped = (...sizes: number[]) => row(...sizes).map((label) => ({ ...label, groupId: "grp:1" }));
    expect(check(grouped(14, 14, 10), { before: grouped(14, 14, 14) }).details).toEqual([
      "body b2 fontSize 10 differs from the 2 labels the layout sets with it at 14",
    ]);
    expect(check(grouped(14, 14, 10), { before: grouped(14, 14, 10) }).details).toEqual([]);
  });

  // Set to the middle, one line starts lower than three do. Equal line counts start level, and
  // words centred both ways are left alone.
  it("sets columns of different lengths to the top", () => {
    const column = (id: string, x: number, words: string, align?: "center") =>
      text(id, x, 200, 200, 120, words, { style: { valign: "middle", align } });
    const { fixed } = check([column("a", 100, "One"), column("b", 400, "One\nTwo\nThree")]);
    expect(fixed).toMatchObject([{ style: { valign: "top" } }, { style: { valign: "top" } }]);
    expect(check([column("a", 100, "One"), column("b", 400, "Two")]).details).toEqual([]);
    const centred = [column("a", 100, "One", "center"), column("b", 400, "One\nTwo\nThree", "center")];
    expect(check(centred).details).toEqual([]);
  });
});

describe("contrast", () => {
  // The same white on orange is reported once the template no longer shows it.
  it("leaves the company's own white on orange alone", () => {
    const white = box("a", 100, 100, 100, 40, { color: "#ffffff" });
    const elements = [shape("card", 80, 80, 400, 300, { fill: "#f79646" }), white];
    expect(check(elements, { reference: elements }).details).toEqual([]);
    expect(check(elements).details).toHaveLength(1);
  });

  const navy = box("a", 100, 100, 100, 40, { color: "#0f172a" });
  const card = (fill: string, path?: string) => shape("card", 80, 80, 400, 300, { fill, path });

  // The colour is the one after the fixes, so navy means that nothing was changed. A card later in
  // the list is drawn over the words and is no background for them. The path is a triangle that
  // leaves its upper left half empty, where the words stand.
  it.each<[string, SlideElement[], string]>([
    ["navy on navy", [card("#1e3a8a"), navy], "#ffffff"],
    ["a faint fill", [card("rgba(30, 58, 138, 0.4)"), navy], "#0f172a"],
    ["hidden words", [navy, card("#1e3a8a")], "#0f172a"],
    ["outside the outline", [card("#1e3a8a", "M1000 0 L1000 1000 L0 1000 Z"), navy], "#0f172a"],
    [
      "on a fill of its own",
      [card("#1e3a8a"), { ...navy, style: { ...navy.style, fill: "#fff" } }],
      "#0f172a",
    ],
    ["white on yellow", [card("#fde047"), { ...navy, style: { color: "white" } }], "#000000"],
  ])("%s", (_, elements, color) => {
    // Looked up by id, since the text comes first in one row and second in the others.
    expect(check(elements).fixed.find(({ id }) => id === "a")).toMatchObject({ style: { color } });
  });

  // The text has no colour of its own, so the textColor option decides; the helper doesn't pass
  // that option.
  it("a dark theme's light text turns black on a white card", () => {
    const slide = newSlide({ elements: [card("#ffffff"), { ...navy, style: {} }] });
    expect(mergeFixOps(checkSlideLayout(slide, { textColor: "#ffff00" }))).toMatchObject([
      { patch: { style: { color: "#000000" } } },
    ]);
  });
});

describe("words and charts", () => {
  const paragraph = text("p", 100, 100, 300, 100, "word ".repeat(40));

  it("indents words behind a leading icon, and removes only the master's icons from them", () => {
    // The icon is 20 wide and starts at the text's corner, so an inset of 24 clears it by 4.
    expect(check([paragraph, icon("i", 100, 100, 20, "#000")]).fixed[0]).toMatchObject({
      style: { inset: [24, 0, 0, 0] },
    });
    const stray = icon("i", 250, 110, 20, "#000");
    expect(check([paragraph, stray]).details).toEqual([
      "icon i [250,110,20,20] lies on the words of text p: move it clear of them or remove it",
    ]);
    expect(check([paragraph, { ...stray, layer: "master" }]).fixed).toEqual([paragraph]);
    // At y=175 the icon is still inside the frame, which ends at 200, but no longer counts as
    // lying on the words.
    expect(check([paragraph, { ...stray, y: 175 }]).details).toEqual([]);
  });

  it("justifies only wide texts", () => {
    const justified = { ...paragraph, style: { align: "justify" } } as const;
    expect(check([justified]).details).toEqual(["text p justifies wrapped lines of ~50 characters"]);
    expect(check([{ ...justified, w: 480 }]).details).toEqual([]);
  });

  // Three categories are the fewest that the size rule looks at, and donuts are exempt. The
  // template's chart placeholder in the same frame shows that the size is intended.
  it("finds charts that are too small, unless the template's is", () => {
    const small = (type: ChartType) => ({
      ...chart("c", [100, 100, 280, 180]),
      ...chartOf(type, [[1, 2, 3]]),
    });
    expect(check([small("stackedBar")]).details[0]).toMatch(
      /^chart c \[100,100,280,180] is too small for its 3 /,
    );
    expect(check([small("donut")]).details).toEqual([]);
    const reference = [placeholder("slot", [100, 100, 280, 180], "chart")];
    expect(check([small("stackedBar")], { reference }).details).toEqual([]);
  });
});

it("merges the fixes of one element: the first wins, a removal wins over all", () => {
  const on = (elementId: string) => ({ slideId: "s", elementId });
  const fix = [
    { op: "updateElement", ...on("a"), patch: { x: 1, style: { color: "red" } } },
    { op: "updateElement", ...on("b"), patch: { x: 2 } },
    { op: "removeElement", ...on("b") },
    { op: "updateElement", ...on("a"), patch: { x: 3, y: 4, style: { color: "blue", align: "left" } } },
  ] as const;
  // For a, x and the colour come from the first patch, y and align from the later one. The removal
  // of b drops its update, and removals come after the updates. The spread turns the readonly
  // tuple into the mutable array that a finding holds.
  expect(mergeFixOps([{ kind: "edge", ids: [], detail: "", fix: [...fix] }])).toEqual([
    { op: "updateElement", ...on("a"), patch: { x: 1, y: 4, style: { color: "red", align: "left" } } },
    { op: "removeElement", ...on("b") },
  ]);
});
