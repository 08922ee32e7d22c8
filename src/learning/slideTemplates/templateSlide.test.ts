/*
 * Checks what a cluster of similar slides turns into when it is made a template: which elements
 * survive, where they stand and what sample words replace their content. Each test writes a few
 * slides as lists of elements, clusterOf wraps them as a cluster, and buildTemplateSlide or
 * buildLayoutTemplateSlide builds the slide that is compared. Layouts, chrome and component
 * instances take effect only where a test passes them as options. Many expected numbers are
 * medians or sums over the frames of the input, so changing a sample frame usually means working
 * out the result again.
 */
import { describe, expect, test } from "vitest";
import { seriesOrderFromNotes } from "../../chartInput/carriedLooks";
import { frameOf } from "../../deck/components/geometry";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import { type Slide, type SlideElement, slideSchema, type TextElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { referenceSlides } from "../../testing/houseDecks";
import { chart, picture, placeholder, table } from "../../testing/slideElements";
import { detectChrome } from "../chrome/detectChrome";
import type { TemplateCluster } from "./clusters";
import { buildLayoutTemplateSlide } from "./layoutTemplateSlide";
import { buildTemplateSlide, type TemplateSlideOptions } from "./templateSlide";

/**
 * Slides from clusterOf carry this layout's id, but the builder looks it up in options.layouts.
 * Tests that don't pass the layout therefore see the slides' own frames and styles. Tests that
 * need a variant spread it into a new object, since it is shared.
 */
const LAYOUT: StyleLayout = {
  id: "layout",
  name: "Title and content",
  uses: {},
  placeholders: [
    {
      type: "title",
      role: "title",
      frame: { x: 40, y: 30, w: 880, h: 60 },
      style: { fontSize: 28, color: "#111111" },
    },
    {
      type: "body",
      idx: 1,
      role: "body",
      frame: { x: 40, y: 120, w: 880, h: 360 },
      style: { bullets: true },
    },
  ],
};

type Box = [x: number, y: number, w: number, h: number];

/**
 * A style in `more` replaces the default one as a whole, so tests that set a colour or wrap must
 * repeat fontSize if they depend on it.
 */
const title = (words: string, more: Partial<TextElement> = {}) =>
  text("title", 48, 30, 860, 40, words, { role: "title", style: { fontSize: 20 }, ...more });

/**
 * One inner list is one slide. The kind "other" is neutral; tests about covers or screenshots have
 * to overwrite it on the cluster and on its members.
 */
function clusterOf(slides: SlideElement[][]): TemplateCluster {
  const members = referenceSlides(slides.map((elements) => newSlide({ elements, layoutId: LAYOUT.id })));
  return { members, archetype: "custom", kind: "other" };
}

/**
 * Parsing makes a test fail if the template isn't a valid slide, even where its expectations don't
 * look at the broken field.
 */
const checked = (slide: Slide) => slideSchema.parse(slide).elements;
const built = (slides: SlideElement[][], options?: TemplateSlideOptions) =>
  checked(buildTemplateSlide(clusterOf(slides), options));

describe("texts", () => {
  test("take the median frame and size of their counterparts, and keep words that never change", () => {
    // Every text varies in its own way: the title on each slide, the lead on one of four, the
    // arrows in number only, and the footer by its page.
    const slides = [48, 48, 50, 60].map((x, i) => [
      title(`Message ${i}`, { x, style: { fontSize: 20 + i }, edited: true }),
      text("lead", 48, 120, 300, 30, i < 3 ? "Key findings" : "Other"),
      text("sign", 400, 120, 30, 30, "→".repeat(i + 1)),
      text("foot", 48, 510, 300, 20, `Page ${i}`, { role: "footer" }),
    ]);
    const elements = built(slides);
    // The median of x = 48, 48, 50, 60 is 49, and of sizes 20 to 23 it is 21.5. "Key findings"
    // stands on three of four slides, more than half, and so counts as constant. The footer
    // differs everywhere and is emptied, while the arrows stay arrows instead of turning into
    // sample words.
    expect(elements).toMatchObject([
      { x: 49, text: "Action title that states the message", style: { fontSize: 21.5 } },
      { text: "Key findings" },
      { text: expect.stringMatching(/^→+$/) },
      { text: "" },
    ]);
    expect(elements[0]).not.toHaveProperty("edited");
  });

  // With a single slide no repetition can prove a text constant, so the "{page}" in it has to be
  // enough. The test accepts the element anywhere in the list, whether it comes from the chrome or
  // from the slide.
  test("keep a page number, also on the only slide that has it there", async () => {
    const number = text("number", 40, 510, 100, 20, "Page {page}", { role: "footer" });
    const cluster = clusterOf([[title("Outlook"), number]]);
    const { elements } = buildTemplateSlide(cluster, { chrome: await detectChrome(cluster.members) });
    expect(elements).toContainEqual(expect.objectContaining({ text: "Page {page}" }));
  });

  // Bulleted samples stay between two and five lines whatever the source has; without bullets the
  // sample is one paragraph.
  test.each([
    [1, true, 2],
    [7, true, 5],
    [4, false, 1],
  ])("%i lines, bulleted %s, become %i comments", (lines, bullets, expected) => {
    const words = Array(lines).fill("Point").join("\n");
    const [box] = elementsOfKind(
      built([[text("b", 48, 120, 800, 300, words, { role: "bullets", style: { bullets } })]]),
      "text",
    );
    expect(box.text.split("\n")).toHaveLength(expected);
  });

  // The title starts 40 high at y 30, and the longer of two texts sets the need. Nine lines stop
  // at 2.5 × 40 = 100; from y 480 only 60 remain down to the edge at 540. A chart at y 80 lies
  // within the 78 that three lines would take, so the height stays at 40.
  test.each<[string, number, Partial<TextElement>, SlideElement[], number]>([
    ["to its longest text", 3, {}, [], 78],
    ["to at most two and a half times its height", 9, {}, [], 100],
    ["only to the slide's edge", 9, { y: 480 }, [], 60],
    ["not where a chart begins below it", 3, {}, [chart("c", [48, 80, 400, 300])], 40],
  ])("a title grows %s", (_, lines, more, others, height) => {
    const long = title(Array(lines).fill("Line").join("\n"), more);
    expect(
      built([
        [title("Short", more), ...others],
        [long, ...others],
      ])[0].h,
    ).toBe(height);
  });

  // The sample gets shorter as the box gets narrower. Only the full sentence turns wrapping on,
  // although the source had it off.
  test.each([
    [860, "Action title that states the message", true],
    [200, "Key message", false],
    [40, "Title", false],
  ])("a title %i wide that didn't wrap says what fits", (w, words, wrap) => {
    const [box] = built([[title("Hi", { w, style: { fontSize: 20, wrap: false } })]]);
    expect(box).toMatchObject({ text: words, style: { wrap } });
  });

  // Three lines would need more than the band's 56, and the layout offers a title frame of its
  // own. Either would pull the words off the band, so the frame has to stay equal to the band's.
  test("stay on their band", () => {
    const heading = title("One\nTwo\nThree", { h: 56, ph: { type: "title" } });
    const [band, box] = built([[shape("band", 48, 30, 860, 56), heading]], { layouts: [LAYOUT] });
    expect(frameOf(box)).toEqual(frameOf(band));
  });

  // One line is 28 × 1.2 = 33.6 high and the rule lies at y 82. Centred in 0 to 123, the words end
  // at 61.5 + 16.8 = 78.3, so the box ends there and grows upwards from its bottom. At the top,
  // the box is cut at the rule: 82 − 30 = 52. At the bottom, the words reach from 76.4 to 110,
  // across the rule, so nothing changes.
  test.each([
    ["middle", { y: 0, h: 123 }, { h: 78.3, style: { valign: "bottom" } }],
    ["top", { y: 30, h: 80 }, { h: 52, style: { valign: "top" } }],
    ["bottom", { y: 30, h: 80 }, { h: 80, style: { valign: "bottom" } }],
  ] as const)("with words at the %s end above the line of the master", async (valign, place, expected) => {
    const rule = shape("rule", 0, 82, 960, 1, { shape: "line", layer: "master" });
    const heading = title("One", { ...place, style: { fontSize: 28, lineHeight: 1.2, valign } });
    const cluster = clusterOf([[rule, heading]]);
    const { elements } = buildTemplateSlide(cluster, { chrome: await detectChrome(cluster.members) });
    expect(elements[1]).toMatchObject({ y: place.y, ...expected });
  });

  // Three empty lines of 20 take 60 off the top: y goes from 230 to 290 and the height from 143 to
  // 83, which leaves the bottom edge where it was.
  test("stand where their words stood, without the empty lines above these", () => {
    const subtitle = (words: string) => {
      const style = { fontSize: 20, lineHeight: 1 };
      return text("s", 48, 230, 600, 143, words, { role: "subtitle", style });
    };
    const [[spaced], [plain]] = ["\n\n\nNames", "Names"].map((words) => built([[subtitle(words)]]));
    expect([plain.y, plain.h]).toEqual([230, 143]);
    expect([spaced.y, spaced.h]).toEqual([290, 83]);
    expect(spaced).toMatchObject({ text: "Subtitle" });
  });

  // The two colours disagree, so the layout's wins, but both slides set the size 24 and keep it.
  // The prose moves from x 42 to 40 yet stays without the layout's bullets. The aside refers to
  // the same placeholder but stands far from it, so its place is its own.
  test("snap to the layout, but for what every slide overrides", () => {
    const slides = ["#ff0000", "#00ff00"].map((color) => [
      title("Message", { y: 32, h: 58, ph: { type: "title" }, style: { fontSize: 24, color } }),
      text("body", 42, 120, 870, 360, "Prose", { ph: { type: "body", idx: 1 } }),
      text("moved", 500, 300, 400, 100, "Aside", { role: "subtitle", ph: { type: "body", idx: 1 } }),
    ]);
    const [heading, prose, moved] = elementsOfKind(built(slides, { layouts: [LAYOUT] }), "text");
    expect(heading).toMatchObject({
      ...LAYOUT.placeholders[0].frame,
      style: { fontSize: 24, color: "#111111" },
    });
    expect([prose.x, prose.style.bullets, moved.x]).toEqual([40, undefined, 500]);
  });

  // Red stands on two of three slides; the third has the layout's own #111111, which mustn't be
  // enough to bring that back.
  test("keep a look that most slides give them, though one follows the layout", () => {
    const slides = ["#ff0000", "#ff0000", "#111111"].map((color) => [
      title("Message", { y: 32, h: 58, ph: { type: "title" }, style: { color } }),
    ]);
    expect(built(slides, { layouts: [LAYOUT] })[0]).toMatchObject({ style: { color: "#ff0000" } });
  });

  // Sorted, the sizes are 18, 20, 22, 24, 26, and none is the layout's 28. The expected 24 lies
  // above the median of 22. Each level is half its slide's size, so 12 shows that the levels fit
  // the chosen size.
  test("keep the size of their shorter texts when few slides have the layout's, though no two agree", () => {
    const slides = [20, 26, 22, 24, 18].map((fontSize) => [
      title("Message", {
        y: 32,
        h: 58,
        ph: { type: "title" },
        style: { fontSize, levels: [{ fontSize: fontSize / 2 }] },
      }),
    ]);
    expect(built(slides, { layouts: [LAYOUT] })[0]).toMatchObject({
      style: { fontSize: 24, levels: [{ fontSize: 12 }] },
    });
  });
});

const LOGO: Box = [380, 400, 200, 40];
/**
 * 720 is exactly 540 × 4 / 3, the narrowest picture that still counts as one the slide stands on.
 */
const GROUND: Box = [120, 0, 720, 540];
// The rows vary one condition at a time: size, equal sources, and the kind of slide. The emblem is
// 84 by 102 and passes as small because both sides are within 120; the photo is 500 wide and
// doesn't.
test.each<[string, TemplateCluster["kind"], Box, string[], string[]]>([
  ["a cover keeps its logo", "cover", LOGO, ["a", "a"], ["image"]],
  ["or its emblem", "cover", [438, 294, 84, 102], ["a"], ["image"]],
  ["logos that differ are the clients'", "cover", LOGO, ["a", "b"], ["placeholder"]],
  ["a cover's photo is content", "cover", [380, 400, 500, 40], ["a"], ["placeholder"]],
  ["so is a small picture on another slide", "other", LOGO, ["a"], ["placeholder"]],
  ["a closing slide keeps the picture that it stands on", "end", GROUND, ["a"], ["image"]],
  ["on other slides that is content", "other", GROUND, ["a"], ["placeholder"]],
])("%s", (_, kind, box, sources, expected) => {
  const cluster = clusterOf(sources.map((src) => [{ ...picture("p", box), src }]));
  // The kind has to be set in both places: the elements are judged by the representative's kind,
  // the archetype by the cluster's.
  for (const member of cluster.members) member.kind = kind;
  const { elements } = buildTemplateSlide({ ...cluster, kind });
  expect(elements.map((element) => element.kind)).toEqual(expected);
  expect(elements[0].layer).toBeUndefined();
});

test("sub-points look as on most slides that have some, and else as in the layout", () => {
  // The sizes are those of the levels below the first, so list(…, 14, 24) has sub-points of 14 and
  // sub-sub-points of 24.
  const list = (words: string, ...sizes: number[]) =>
    text("b", 48, 130, 864, 324, words, {
      role: "bullets",
      ph: { type: "body", idx: 1 },
      style: { bullets: true, fontSize: 24, levels: sizes.map((fontSize) => ({ fontSize })) },
    });
  const described = { bullets: true, fontSize: 24, levels: [{ fontSize: 18 }, { fontSize: 16 }] };
  const body = {
    type: "body",
    idx: 1,
    role: "body" as const,
    frame: { x: 48, y: 130, w: 864, h: 324 },
    style: described,
  };
  const sizesOf = (...lists: SlideElement[]) => {
    const slides = lists.map((element) => [title("Hi"), element]);
    const [, box] = elementsOfKind(built(slides, { layouts: [{ ...LAYOUT, placeholders: [body] }] }), "text");
    return box.style.levels?.map(({ fontSize }) => fontSize);
  };
  // Three slides have sub-points, of 14, 20 and 20, so 20 wins. Only one has a level below that,
  // and its 24 doesn't replace the layout's 16. The last list has no sub-points and takes no part.
  expect(sizesOf(list("A\n\tB\n\t\tC", 14, 24), list("A\n\tB", 20), list("A\n\tB", 20), list("A"))).toEqual([
    20, 16,
  ]);
  expect(sizesOf(list("A"), list("B"))).toEqual([18, 16]);
  // Everything stands on the second level.
  expect(sizesOf(list("\tA\n\t\tB", 24, 20), list("\tA\n\t\tB", 24, 20))).toEqual([20, 16]);
});

// Each portrait is small enough for a logo, but it has two others beside it and no second slide
// that repeats it, so none is kept as a picture.
test("a cover's portraits of this deck's speakers are places for pictures", () => {
  const portraits = [100, 240, 380].map((x) => ({ ...picture(`p${x}`, [x, 380, 80, 80]), src: String(x) }));
  const cluster = clusterOf([[title("Review"), ...portraits]]);
  for (const member of cluster.members) member.kind = "cover";
  const { elements } = buildTemplateSlide({ ...cluster, kind: "cover" });
  expect(elements.map(({ kind }) => kind)).toEqual(["text", ...Array(3).fill("placeholder")]);
});

test("what the import couldn't draw leaves no chart on a cover", () => {
  const cluster = clusterOf([[title("Review"), placeholder("logo", [400, 300, 84, 102], "chart")]]);
  // Each call sets the kind on the shared members anew, so the results don't depend on the order
  // of the calls.
  const kindsAs = (kind: TemplateCluster["kind"]) => {
    for (const member of cluster.members) member.kind = kind;
    return buildTemplateSlide({ ...cluster, kind }).elements.map((element) => element.kind);
  };
  expect([kindsAs("cover"), kindsAs("other")]).toEqual([["text"], ["text", "placeholder"]]);
});

// A title doesn't count as content, so without any text box each shape that held words is followed
// by a text element in its style, bulleted where the shape was. In the second case the separate
// text box is content already, and the shape stays a single element.
test("words that all stand in shapes leave a place to write", () => {
  const box = (id: string, x: number, more = {}) =>
    shape(id, x, 150, 300, 200, { text: "Words", textStyle: { fontSize: 14, ...more } });
  expect(built([[title("Hi"), box("a", 48), box("b", 400, { bullets: true })]])).toMatchObject([
    { role: "title" },
    { kind: "shape", x: 48 },
    { kind: "text", x: 48, role: "body", text: "Text", style: { fontSize: 14 } },
    { kind: "shape", x: 400 },
    { kind: "text", x: 400, role: "bullets" },
  ]);
  expect(built([[box("a", 48), text("t", 400, 150, 300, 200, "Words")]])).toHaveLength(2);
});

// The frame is cut to the slide: 20 are lost on the left, which leaves 480, and the height ends at
// the lower edge, 540 − 30 = 510.
test("a picture that is larger than its slide leaves a place on the slide", () => {
  expect(built([[title("Hi"), picture("p", [-20, 30, 500, 560])]])[1]).toMatchObject({
    x: 0,
    y: 30,
    w: 480,
    h: 510,
  });
});

// The same words on three of three slides would normally be kept as constant. The role of a source
// overrules that, and only its prefix is left.
test("a source that slides in a row share isn't that of new slides", () => {
  const source = text("source", 48, 500, 400, 20, "Source: Port survey 2031", { role: "source" });
  const slides = ["A", "B", "C"].map((words) => [title(words), source]);
  expect(elementsOfKind(built(slides), "text")[1].text).toBe("Source: ");
});

// The chart ends at y 420 and the source starts at 425. That is close enough to seem a note on the
// chart, but it must survive, even though only one slide has it.
test("the source right below a chart belongs to the layout", () => {
  const source = text("source", 48, 425, 400, 20, "Source: Port survey", { role: "source" });
  expect(built([[title("Sales"), chart("c", [48, 120, 500, 300]), source]])).toMatchObject([
    { role: "title" },
    { kind: "placeholder" },
    { role: "source", text: "Source: " },
  ]);
});

// The arrow and the note lie on the picture, which spans x 48 to 748, and go only when the slide
// is a screenshot. The mark lies outside it, so its frequency decides: on one of three slides it
// is dropped, on two of three it is kept.
test("what explains one slide's picture isn't part of the template", () => {
  const screenshot = picture("p", [48, 120, 700, 380]);
  const arrow = shape("arrow", 300, 200, 60, 20, { shape: "arrowRight" });
  const cluster = clusterOf([[title("Hi"), screenshot, arrow, text("note", 400, 200, 90, 20, "Here")]]);
  const kindsAs = (kind: TemplateCluster["kind"]) => {
    for (const member of cluster.members) member.kind = kind;
    return buildTemplateSlide({ ...cluster, kind }).elements.map((element) => element.kind);
  };
  expect(kindsAs("screenshot")).toEqual(["text", "placeholder"]);
  expect(kindsAs("team")).toEqual(["text", "placeholder", "shape", "text"]);

  const marked = [title("Hi"), screenshot, shape("mark", 800, 400, 42, 42)];
  expect(built([marked, [title("Ho"), screenshot], [title("Hu"), screenshot]])).toHaveLength(2);
  expect(built([marked, marked, [title("Hu"), screenshot]])).toHaveLength(3);
});

// The note touches the chart's top edge at y 120 and has to vanish. The y2 axis of Margin causes
// the combo note, and the point "South:1" becomes an item for category 1. A plain line chart
// carries no notes.
test("a chart becomes a placeholder that remembers its look, without the notes that were drawn on it", () => {
  const bars = chart("c", [48, 120, 500, 300]);
  const series = ["North", "South", "Margin"].map((name) => ({ id: name, name }));
  bars.table = { categories: ["A", "B"], series, values: series.map(() => [1, 2]) };
  bars.spec.stackOrder = "firstAtBottom";
  bars.spec.series = { North: { color: "#0b7a75" }, Margin: { shape: "line", axis: "y2" } };
  bars.spec.points = { "South:1": { fill: "#ff0000" } };
  const line = chart("l", [700, 120, 200, 300], "line");
  const [stack, lines, ...rest] = elementsOfKind(
    built([[bars, text("note", 500, 100, 70, 20, "+12%"), line]]),
    "placeholder",
  );

  expect(stack).toMatchObject({
    intent: "chart",
    label: "Chart: stackedBar",
    notes: [expect.any(String), "combo: bars plus a line on a secondary axis (line_series)"],
    chartLook: [{ name: "North", fill: "#0b7a75" }, { name: "South" }, { name: "Margin" }],
    chartItems: { items: [{ name: "South", category: 1, fill: "#ff0000" }] },
  });
  // With the first series at the bottom, the notes have to give the reverse of the table's order;
  // reading them back checks that both sides agree on the wording.
  expect(seriesOrderFromNotes(stack.notes)).toEqual(["Margin", "South", "North"]);
  expect([lines.notes, rest]).toEqual([[], []]);
  expect(built([[bars, text("note", 500, 100, 70, 20, "+12%")]])).toHaveLength(1);
});

// Nine rows and ten columns shrink to six and eight. The merged cell starts at column index 6, so
// of its four columns only 6 and 7 remain and its span becomes 2. The bold cell is in row index 6,
// the first that is cut off, and goes with it.
test("a table keeps its look on at most six rows and eight columns of samples", () => {
  const rows = Array.from({ length: 9 }, () => Array(10).fill("Secret"));
  const cells = { "0,6": { fill: "#000000", span: [1, 4] as [number, number] }, "6,0": { bold: true } };
  const source = {
    ...table("t", [48, 120, 800, 300], rows),
    header: true,
    colWidths: Array(10).fill(80),
    cells,
  };
  const [skeleton] = elementsOfKind(built([[source]]), "table");
  expect(skeleton.rows.map((row) => row.at(-1))).toEqual(["Column 8", ...Array(5).fill("Value")]);
  expect([skeleton.colWidths?.length, skeleton.cells]).toEqual([
    8,
    { "0,6": { fill: "#000000", span: [1, 2] } },
  ]);
});

// The first cards are 295 and 445 wide; their median of 370 would run over the next card, which
// starts at 300. The frames of the three-card slide are kept instead.
test("cards keep their own places where the medians of unlike rows would collide", () => {
  const cards = (...edges: number[]) =>
    edges.slice(1).map((end, i) => shape(`c${i}`, edges[i], 150, end - edges[i] - 5, 200));
  const elements = built([cards(0, 300, 420, 900), cards(0, 450, 900)]);
  expect(elements.map(({ x, w }) => [x, w])).toEqual([
    [0, 295],
    [300, 115],
    [420, 475],
  ]);
});

// The median width of 600 and 860 is 730, which would end at 790, past the neighbour's start at
// 700. The chart therefore keeps its own 600.
test.each([
  shape("panel", 700, 120, 220, 300),
  text("points", 700, 120, 220, 300, "Point", { role: "bullets" }),
])("a chart stays beside its $id where other slides have a wider one", (comments) => {
  const slides = [[chart("a", [60, 120, 600, 300]), comments], [chart("b", [60, 120, 860, 300])]];
  expect(built(slides).map(frameOf)).toEqual([{ x: 60, y: 120, w: 600, h: 300 }, frameOf(comments)]);
});

test("the parts of a component keep their frames and go to the smallest instance", () => {
  const disc = shape("disc", 48, 150, 40, 40, { shape: "ellipse", fill: "#000000" });
  // Only card, tag and words move with x, so a median over the two slides would show up as a shift
  // in exactly these.
  const parts = (x: number) => [
    shape("card", x, 300, 300, 150),
    shape("tag", x + 10, 310, 60, 20, { text: "New", textStyle: { fontSize: 9 } }),
    text("words", x + 10, 340, 280, 100, "Words"),
    shape("divider", 400, 299, 200, 2, { shape: "line", rotation: 90 }),
    picture("arrow", [490, 290, 20, 20]),
    disc,
    picture("icon", [54, 156, 28, 28]),
    picture("logo", [700, 150, 100, 40]),
  ];
  // All instances share one frame, so the frame can't tell which of them is the smallest.
  const instance = (kind: string, ...elementIds: string[]) => ({
    ref: "Deck-1",
    componentId: kind,
    kind,
    elementIds,
    frame: disc,
  });
  const instances = [
    instance("callout-panel", "card", "tag", "words"),
    instance("tag-pill", "tag"),
    instance("so-what-arrow", "divider", "arrow"),
    instance("logo-row", "logo"),
  ];
  const elements = built([parts(48), parts(68)], { instances });
  // The x values 48 and 58 are those of the first slide, not medians with the second. The tag is
  // listed in two instances and goes to the tag-pill. The rotated divider turns around its centre
  // at x 500, hence 499.5. The arrow remains an image as part of a drawing, whereas the logo-row
  // is ignored and its picture becomes an ungrouped placeholder.
  expect(elements.map(({ kind, x, groupId }) => [kind, x, groupId])).toEqual([
    ["shape", 48, "cmp:callout-panel"],
    ["shape", 58, "cmp:tag-pill"],
    ["text", 58, "cmp:callout-panel"],
    ["shape", 499.5, "cmp:so-what-arrow"],
    ["image", 490, "cmp:so-what-arrow"],
    ["shape", 48, undefined],
    ["icon", 54, undefined],
    ["placeholder", 700, undefined],
  ]);
  expect(elements[1]).not.toHaveProperty("text");
});

// A slide's title is kept where it still stands near the layout's, as at y 35, and otherwise the
// layout's own is used. The chart, the text and the drawing on top of the title must be gone:
// toMatchObject compares the lengths of arrays, so any leftover element fails the test.
test.each<[string, SlideElement[], unknown[]]>([
  ["none", [], [{ role: "title", y: 30, ph: { type: "title" } }]],
  [
    "one on a band",
    [shape("band", 48, 34, 860, 44), title("Hi", { y: 35 })],
    [{ kind: "shape" }, { role: "title", y: 35 }],
  ],
  [
    "one below a drawing",
    [title("Hi", { y: 35 }), shape("drawing", 48, 34, 860, 44)],
    [{ role: "title", y: 35 }],
  ],
  ["one that was moved into the body", [title("Hi", { y: 200 })], [{ role: "title", y: 30 }]],
  ["a label that was taken for one", [title("1.", { w: 47, h: 47 })], [{ role: "title", w: 880 }]],
])("a layout's template has a title and bullets where its slide has %s", (_, heading, expected) => {
  const cluster = clusterOf([
    [...heading, chart("c", [48, 300, 400, 200]), text("t", 600, 300, 300, 200, "Words")],
  ]);
  expect(checked(buildLayoutTemplateSlide(cluster, { layouts: [LAYOUT] }))).toMatchObject([
    ...expected,
    {
      role: "bullets",
      y: 120,
      text: "First comment\nSecond comment\nThird comment",
      ph: { type: "body", idx: 1 },
    },
  ]);
});

// The title's y of 95, rather than the layout's 30, shows that the slide's version was taken
// together with the band it stands on.
test("where the layout's own title can't be read, its template keeps the slide's", () => {
  const [heading, ...others] = LAYOUT.placeholders;
  const yellow = { ...LAYOUT, placeholders: [{ ...heading, style: { color: "#ffff00" } }, ...others] };
  const band = shape("band", 48, 90, 860, 60);
  const slide = [band, title("Hi", { y: 95, h: 50, style: { fontSize: 20, color: "#ffffff" } })];
  const { elements } = buildLayoutTemplateSlide(clusterOf([slide]), { layouts: [yellow] });
  expect(elements).toMatchObject([{ kind: "shape" }, { role: "title", y: 95 }, { role: "bullets" }]);
});

// Size and colour each have a majority, but from different pairs of slides: 18 on the first two,
// #404040 on the first and the last. The layout's 28 survives on one slide only and loses.
test("the template of a layout that most slides override by hand looks as they do", () => {
  const written = (fontSize: number, color: string) =>
    text("p", 40, 120, 880, 300, "Point", {
      ...{ role: "bullets", ph: { type: "body", idx: 1 }, style: { bullets: true, fontSize, color } },
    });
  const [heading, body] = LAYOUT.placeholders;
  const layout = { ...LAYOUT, placeholders: [heading, { ...body, style: { bullets: true, fontSize: 28 } }] };
  const slides = [written(18, "#404040"), written(18, "#c00000"), written(28, "#404040")];
  const cluster = clusterOf(slides.map((list) => [title("Hi"), list]));
  const list = buildLayoutTemplateSlide(cluster, { layouts: [layout] }).elements.at(-1);
  expect(list).toMatchObject({ role: "bullets", style: { fontSize: 18, color: "#404040" } });
});

test("a layout's template has all boxes of the layout", () => {
  const box = (x: number, y: number, h: number, style = {}) => ({
    ...{ type: "body", role: "body" as const, frame: { x, y, w: 420, h }, style },
  });
  const comparison = {
    ...LAYOUT,
    placeholders: [
      LAYOUT.placeholders[0],
      ...[40, 500].flatMap((x) => [box(x, 100, 40), box(x, 150, 300, { bullets: true })]),
      box(40, 500, 10),
    ],
  };
  // The layout lists its boxes column by column, but the template has them row by row. The slide's
  // own title at x 48 is kept, and the box that is only 10 high isn't expected.
  const { elements } = buildLayoutTemplateSlide(clusterOf([[title("Hi")]]), { layouts: [comparison] });
  expect(elementsOfKind(elements, "text").map(({ role, x, y }) => [role, x, y])).toEqual([
    ["title", 48, 30],
    ["body", 40, 100],
    ["body", 500, 100],
    ["bullets", 40, 150],
    ["bullets", 500, 150],
  ]);
});
