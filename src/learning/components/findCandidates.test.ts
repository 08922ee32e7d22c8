/*
 * Runs small hand-made slides through the candidate finder and checks what comes out, then feeds
 * its candidates to the congruence classes and to the record for the judge. Later steps thus get
 * real finder results instead of hand-written candidates, and a change in the finder can fail
 * their tests too. Many coordinates and sizes sit just inside or outside a tolerance, so they
 * can't be rounded freely. The line and the disc are shared between tests, which spread them into
 * copies to vary them.
 */
import { describe, expect, test } from "vitest";
import { icon, shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { chart, picture } from "../../testing/slideElements";
import { colourName } from "./componentLooks";
import { congruenceClasses } from "./congruence";
import { describeCandidate } from "./describeCandidate";
import { findComponentCandidates } from "./findCandidates";

const candidatesOf = (elements: SlideElement[], ref = "s") =>
  findComponentCandidates(ref, newSlide({ elements }), "Title");
const label = (id: string, x: number, y: number, words = "Label") => text(id, x, y, 80, 20, words);
/**
 * Turned about its middle (480, 300), it covers x 479 to 481 and y 150 to 450.
 */
const verticalLine = shape("line", 330, 299, 300, 2, { shape: "line", rotation: 90 });
/**
 * Its middle is (480, 300) as well, so it sits exactly on the line.
 */
const disc = shape("disc", 468, 288, 24, 24, { shape: "ellipse" });

/** The widest candidate of a slide. */
async function wholeOf(elements: SlideElement[], ref?: string) {
  // Widest by number of elements, not by measure. The sort may work in place because the list is
  // made afresh by the call.
  return (await candidatesOf(elements, ref)).sort((a, b) => b.els.length - a.els.length)[0];
}

/**
 * Cards are 180 wide at a pitch of 200, so three of them span 3 * 200 - 20 = 580 points. Each adds
 * two elements, the panel and a heading 10 points inside its corner.
 */
function cards(count: number, fill = "#2a6fdb"): SlideElement[] {
  return Array.from({ length: count }, (_, i) => [
    shape(`card${i}`, 40 + 200 * i, 150, 180, 120, { fill }),
    label(`head${i}`, 50 + 200 * i, 160, `Option ${i + 1}`),
  ]).flat();
}

// Each case has a name, the slide's elements and the expected candidates as "origin ids". In the
// chain of texts, the gaps are 2 and 10 points, and both the close pair and the whole chain are
// expected. The disc moved to x 483.5 is 2.5 points clear of the turned line, so it makes a
// cluster with it but no "pair".
test.each<[string, SlideElement[], string[]]>([
  [
    "a group",
    [
      { ...label("a", 0, 100, "12"), groupId: "g" },
      { ...label("b", 500, 300, "+5%"), groupId: "g" },
    ],
    ["group a b"],
  ],
  [
    "a group with a chart",
    [
      { ...label("a", 0, 100), groupId: "g" },
      { ...chart("c", [0, 120, 300, 200]), groupId: "g" },
    ],
    ["idiom a"],
  ],
  [
    "equal icons in a row, once",
    [0, 1, 2].map((i) => icon(`i${i}`, 50 * i, 100, 20, "#000000")),
    ["repeat i0 i1 i2"],
  ],
  ["logos far apart", [picture("a", [0, 100, 120, 40]), picture("b", [600, 90, 60, 70])], ["row b a"]],
  ["unlike neighbours", [icon("a", 0, 100, 20, "#000000"), label("b", 55, 100, "7")], ["row a b"]],
  [
    "a chain of texts",
    [label("a", 0, 100, "1"), label("b", 0, 122, "2"), label("c", 0, 152, "3")],
    ["cluster a b", "cluster a b c"],
  ],
  ["a large panel", [shape("p", 0, 100, 500, 400), label("t", 20, 120, "7")], ["container p t", "idiom p"]],
  ["a disc by a turned line", [verticalLine, { ...disc, x: 483.5 }], ["cluster disc line", "idiom disc"]],
  [
    "a disc on a line among other things",
    [verticalLine, disc, label("t", 482, 400, "7")],
    ["cluster disc line t", "pair disc line", "idiom disc"],
  ],
  [
    "body text up to 90 characters",
    [label("a", 0, 0, "x".repeat(90)), label("b", 500, 300, "x".repeat(91))],
    ["idiom a"],
  ],
  [
    "nothing in titles, chrome, long rules, photos, and what isn't seen",
    [
      { ...label("title", 0, 0), role: "title" },
      shape("band", 0, 20, 100, 20, { layer: "master" }),
      shape("rule", 0, 41, 600, 1),
      picture("photo", [0, 42, 300, 200]),
      shape("unpainted", 0, 243, 100, 20, { fill: "transparent", strokeWidth: 0 }),
      shape("parked", 960, 0, 100, 100),
    ],
    [],
  ],
])("finds %s", async (_, elements, expected) => {
  const found = await candidatesOf(elements);
  // The lists must match in full, so a surplus candidate, a duplicate or another order of
  // candidates or ids fails too.
  expect(found.map(({ origin, els }) => [origin, ...els.map(({ id }) => id)].join(" "))).toEqual(expected);
});

test("the rules between the rows of a list belong to it, the one below it doesn't", async () => {
  const rows = [0, 1, 2].map((i) => shape(`row${i}`, 40, 100 + 80 * i, 400, 40, { text: "Point" }));
  // The first two rules lie midway in the gaps: row 0 ends at 140, its rule is at 160, row 1
  // starts at 180. The third, at 320, comes after the last row's end at 300.
  const rules = [0, 1, 2].map((i) => shape(`rule${i}`, 40, 160 + 80 * i, 400, 1));
  const [list] = await candidatesOf([...rows, ...rules]);
  expect(list.els.map(({ id }) => id)).toEqual(["row0", "rule0", "row1", "rule1", "row2"]);
  // Three and not five: the rules belong to the list but aren't counted as items.
  expect(list.rep).toMatchObject({ axis: "y", count: 3 });
});

describe("congruence", () => {
  const sized = (fontSize: number, x = 40) => [{ ...label("t", x, 100), style: { fontSize } }];
  // At 20 high, a shape with text counts as a pill from a width of 2.2 * 20 = 44; then its width
  // and place aren't compared.
  const pill = (x: number, w: number, h = 20) => [shape("p", x, 100, w, h, { text: "Tag" })];

  // The number is how many classes the two slides give: 1 when congruent, else 2. Font sizes may
  // differ by 1.5, so 15.5 matches 14 and 15.6 doesn't; a lone text may shift by 6 points, so 47
  // against 40 is too far. The twin turned by 450 degrees has upright bounds of 40 by 90, like the
  // other shape.
  test.each<[string, SlideElement[], SlideElement[], number]>([
    ["texts of nearly one size", sized(14), sized(15.5), 1],
    ["texts of different sizes", sized(14), sized(15.6), 2],
    ["texts in different places", sized(14), sized(14, 47), 2],
    ["pills of any width and place", pill(40, 60), pill(500, 160), 1],
    ["pills of different heights", pill(40, 80), pill(40, 80, 26), 2],
    [
      "a shape and its turned twin",
      [shape("a", 0, 100, 40, 90)],
      [shape("b", 0, 100, 90, 40, { rotation: 450 })],
      1,
    ],
    ["rows of three and of four cards", cards(3), cards(4), 1],
    ["cards in different colours", cards(3), cards(3, "#ff0000"), 2],
  ])("of %s", async (_, a, b, count) => {
    expect(await congruenceClasses([await wholeOf(a, "a"), await wholeOf(b, "b")])).toHaveLength(count);
  });

  // With one row of each count there is a tie, which goes to the larger count, 4. In the second
  // case, 3 is the more frequent and wins over 4.
  test.each([
    [[3, 4], 4],
    [[4, 3, 3], 3],
  ])("rows of %j cards are represented by one of %i", async (counts, expected) => {
    // Every row gets a `ref` of its own, as `slides` counts distinct refs and not members.
    const rows = await Promise.all(counts.map((count, i) => wholeOf(cards(count), `s${i}`)));
    expect(await congruenceClasses(rows)).toMatchObject([
      { slides: counts.length, rep: { rep: { count: expected } } },
    ]);
  });
});

describe("the judge is told", () => {
  test("a row's first item and where the row stands", async () => {
    const title = text("title", 40, 40, 800, 60, "Title", { role: "title" });
    // The row has six elements, but just the first card and its heading are listed. `toEqual`
    // ignores undefined properties, so fields that don't apply needn't be named here.
    expect(describeCandidate(await wholeOf([title, ...cards(3)]), 2)).toEqual({
      slideTitle: "Title",
      position: { horizontal: "centre", vertical: "middle", shareOfSlideArea: "13%" },
      size: { w: 580, h: 120 },
      slidesWithCongruentCandidate: 2,
      elementCount: 6,
      repeats: expect.objectContaining({
        axis: "row",
        items: 3,
        itemPitch: 200,
        itemTexts: ["Option 1", "Option 2", "Option 3"],
      }),
      relativeToTitle: "below the title, 50pt clear",
      elements: [
        {
          i: 0,
          kind: "shape",
          x: 0,
          y: 0,
          w: 180,
          h: 120,
          shape: "rect",
          fill: "#2a6fdb",
          stroke: "#000000 1pt",
        },
        {
          i: 1,
          kind: "text",
          x: 10,
          y: 10,
          w: 80,
          h: 20,
          text: "Option 1",
          textRole: "body",
          insideElement: 0,
        },
      ],
    });
  });

  test("what sits on a line, and long texts cut and without markup", async () => {
    // The markup is removed before counting, so the length is 61 and not 65, one more than fits.
    // The turn by -330 degrees leaves the middle of the disc on the line.
    const badge = { ...disc, rotation: -330, text: `**${"x".repeat(61)}**` };
    // The disc comes first in the candidate although the line is first on the slide, hence index 1
    // for the line.
    expect(describeCandidate(await wholeOf([verticalLine, badge]), 1).elements).toEqual([
      expect.objectContaining({
        rotation: 30,
        centredOnLineElement: 1,
        text: `${"x".repeat(57)}...`,
        textChars: 61,
      }),
      expect.objectContaining({ w: 2, h: 300, line: "vertical, 300pt long" }),
    ]);
  });
});

// Covers both notations that are understood, an alpha that is ignored, and two values without a
// name: the short "#fff" and a keyword.
test.each([
  ["#2A6FDB", "blue"],
  ["rgba(0,0,0,0)", "black"],
  ["#fff", ""],
  ["transparent", ""],
])("%s is called '%s'", (color, name) => {
  expect(colourName(color)).toBe(name);
});
