/*
 * Tests the way from single reference slides to slide templates: measuring similarity, clustering
 * within and across decks, absorbing one-offs, picking clusters up to a limit and turning each
 * into a named record. Most slides hold one text box at a fixed place, so the similarity of two
 * can be read off their widths. Clusters are compared as strings of slide ids, which makes both
 * the grouping and the order part of the expectation.
 */
import { describe, expect, test } from "vitest";
import type { SlideKindId } from "../../composition/slideKinds";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { referenceSlides } from "../../testing/houseDecks";
import { chart, picture, table } from "../../testing/slideElements";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import {
  absorbOneOffSlides,
  clusterSlideTemplates,
  mergeClustersAcrossDecks,
  pickTemplateClusters,
  type TemplateCluster,
} from "./clusters";
import { representativeSlide, slideSimilarity } from "./similarity";
import { defaultTemplateName, makeSlideTemplate } from "./templateRecord";

/** Two such boxes have the similarity of the smaller width over the larger one. */
const body = (width: number) => text("body", 50, 130, width, 320, "Words");

/** The id's first letter is the deck. */
function slide(
  id: string,
  elements: SlideElement[],
  kind: SlideKindId = "text-page",
  layoutId?: string,
): ReferenceSlide {
  // `referenceSlides` fills in the rest of the record; the id, kind and title are then replaced so
  // that the tests can predict them.
  const [described] = referenceSlides([newSlide({ elements, layoutId })], id[0]);
  return { ...described, libraryId: id, kind, title: `Title ${id}` };
}

const cluster = (...members: ReferenceSlide[]): TemplateCluster => ({
  members,
  archetype: "custom",
  kind: members[0].kind,
});
const idsOf = (clusters: readonly TemplateCluster[]) =>
  clusters.map(({ members }) => members.map(({ libraryId }) => libraryId).join(" "));

// The two numbers are the strict and the loose similarity to a box 800 wide. 400 / 800 gives 0.5,
// and sharing a layout raises it to 0.6; 760 / 800 = 0.95 is raised too, but ends at 1. Another
// layout makes the strict value 0 unless the slides are nearly equal, as at 0.95. A quarter of the
// width, 200 / 800, counts as no match. Only the loose measure lets a chart match a text.
test.each<[string, SlideElement[], string | undefined, number, number]>([
  ["without a layout", [body(400)], undefined, 0.5, 0.5],
  ["on the same layout", [body(400)], "one", 0.6, 0.6],
  ["nearly equal on the same layout", [body(760)], "one", 1, 1],
  ["on another layout", [body(640)], "two", 0, 0.8],
  ["nearly equal on another layout", [body(760)], "two", 0.95, 0.95],
  ["with a box that hardly matches", [body(200)], undefined, 0, 0],
  ["with a chart", [chart("c", [50, 130, 800, 320])], undefined, 0, 1],
  ["on a photo", [picture("p", [0, 0, 960, 540]), body(800)], undefined, 0, 0],
  [
    "with the master's, small and parked elements",
    [
      body(800),
      shape("m", 0, 0, 960, 90, { layer: "master" }),
      shape("s", 0, 0, 70, 70),
      shape("p", 999, 0, 400, 400),
    ],
    undefined,
    1,
    1,
  ],
])("the similarity to a slide %s", (_, elements, layoutId, strict, loose) => {
  const [a, b] = [slide("a1", [body(800)], "other", "one"), slide("a2", elements, "other", layoutId)];
  expect(slideSimilarity(a, b)).toBeCloseTo(strict);
  expect(slideSimilarity(b, a, true)).toBeCloseTo(loose);
});

test("the representative is the slide most like the others", () => {
  const slides = [400, 800, 600].map((width) => slide(`a${width}`, [body(width)]));
  // 600 wins with 600 / 800 + 400 / 600, about 1.42, against 1.25 for 800 and 1.17 for 400.
  expect(representativeSlide(slides).libraryId).toBe("a600");
  // Two slides are equally like each other, so the first one is taken.
  expect(representativeSlide(slides.slice(0, 2)).libraryId).toBe("a400");
});

test("slides cluster by kind, and covers must be more alike than content", async () => {
  const slides = [
    slide("a1", [body(800)], "cover"),
    slide("a2", [body(560)], "cover"),
    slide("a3", [body(800)]),
    slide("a4", [body(560)]),
    slide("a5", [body(250)]),
    slide("a6", [body(800)], "other"),
  ];
  // Both pairs have the similarity 560 / 800 = 0.7, which is enough for text pages but not for
  // covers. a5 reaches only 250 / 560, about 0.45, and a6 stays out because of its kind. The
  // largest cluster comes first.
  expect(idsOf(await clusterSlideTemplates(slides))).toEqual(["a3 a4", "a1", "a2", "a5", "a6"]);
});

test("a slide that two decks share joins their content clusters", async () => {
  const clusters = [
    cluster(slide("a1", [body(800)], "cover")),
    cluster(slide("b1", [body(800)], "cover")),
    cluster(slide("a2", [body(800)])),
    cluster(slide("a3", [body(800)])),
    cluster(slide("b2", [body(790)]), slide("b3", [body(500)])),
    cluster(slide("c1", [body(510)])),
  ];
  // One close pair is enough: a2 and b2 (790 / 800) bring b3 along, and c1 joins through b3 (500 /
  // 510). a3 stays apart although it equals a2, which is from the same deck, and the equal covers
  // aren't merged.
  expect(idsOf(await mergeClustersAcrossDecks(clusters))).toEqual(["a2 b2 b3 c1", "a1", "b1", "a3"]);
  // Merging must leave the clusters it was given as they were.
  expect(clusters[2].members).toHaveLength(1);
});

test("one-offs join a pattern, else their layout, and don't shape the pattern's template", async () => {
  const oneOffs = [
    slide("b1", [chart("c", [50, 130, 400, 320])]),
    slide("b2", [body(700)], "table", "one"),
    slide("b3", [body(700)], "table", "two"),
    slide("b4", [body(100)], "table", "two"),
    slide("b5", [body(700)], "table"),
    slide("a6", [body(500)], "cover"),
    slide("b7", [body(800)], "cover", "one"),
  ];
  // a3 counts as a pattern although it is alone, because `also` names another slide like it. b1
  // and b2 join the first pattern, b2 in spite of its kind as it shares a1's layout. b3 and b4 are
  // too different to match (100 / 700) and meet through layout "two". b5 has no layout to fall
  // back on.
  const result = await absorbOneOffSlides([
    cluster(slide("a1", [body(800)], "text-page", "one"), slide("a2", [body(800)])),
    cluster({ ...slide("a3", [body(800)], "cover"), also: [9] }),
    ...oneOffs.map((member) => cluster(member)),
  ]);
  expect(idsOf(result.clusters)).toEqual(["a1 a2 b1 b2", "a3 a6", "b3 b4", "b5", "b7"]);
  expect(result).toMatchObject({ absorbed: 3, layoutLevel: 1 });

  // Absorbed slides are listed as references, but the titles and the strength come from a1 and a2
  // alone.
  const templates = result.clusters.map((one) => makeSlideTemplate(one, { name: "", usage: "" }, newSlide()));
  expect(templates).toMatchObject([
    {
      referenceIds: ["a1", "a2", "b1", "b2"],
      titles: ["Title a1", "Title a2"],
      strength: { decks: 1, slides: 2 },
    },
    { pattern: true },
    { layoutLevel: true, layoutId: "two" },
    { pattern: false },
    { kind: "cover" },
  ]);
});

test("a chart seen once doesn't join the company's tables on the same layout", async () => {
  // Box and layout are the same as the chart's, so only the content and the kind can keep them
  // apart.
  const tables = ["a1", "a2"].map((id) => slide(id, [table("t", [50, 130, 800, 320])], "table", "one"));
  const figures = slide("a3", [chart("c", [50, 130, 800, 320])], "full-width-chart", "one");
  const { clusters } = await absorbOneOffSlides([cluster(...tables), cluster(figures)]);
  expect(idsOf(clusters)).toEqual(["a1 a2", "a3"]);
});

test("one-offs of all kinds share their layout's template, unless the layout is blank or a pattern shows it", async () => {
  const layout = (id: string, ...columns: number[]): StyleLayout => ({
    ...{ id, name: id, uses: {} },
    placeholders: columns.map((x) => ({
      ...{ type: "obj", role: "body" as const, frame: { x, y: 130, w: 400, h: 320 }, style: {} },
    })),
  });
  // "pair" has two columns, "list" has one and "blank" has no placeholders, so there is nothing on
  // it that a template could show.
  const layouts = [layout("pair", 50, 500), layout("blank"), layout("list", 50)];
  const points = { ...text("points", 50, 130, 800, 320, "Words", { role: "bullets" }), ph: { type: "obj" } };
  const plain = ["a1", "a2"].map((id) => slide(id, [points], "text-page", "list"));
  const drawing = chart("c", [50, 130, 90, 90]);
  const result = await absorbOneOffSlides(
    [
      cluster(...plain),
      cluster(slide("a3", [drawing], "process", "list")),
      ...(["table", "process", "process"] as const).flatMap((kind, i) => [
        cluster(slide(`b${i}`, [drawing], kind, "pair")),
        cluster(slide(`c${i}`, [drawing], kind, "blank")),
      ]),
    ],
    layouts,
  );

  // a3 joins a1 and a2, whose bullets already show the layout "list". On "pair" slides of both
  // kinds share one template, named after its two columns. On "blank" only c1 and c2 meet, being
  // of one kind, and they count neither as absorbed nor as layout level.
  expect(idsOf(result.clusters)).toEqual(["a1 a2 a3", "b0 b1 b2", "c1 c2", "c0"]);
  expect(result.clusters).toMatchObject([
    { kind: "text-page", examples: [{ libraryId: "a3" }] },
    { kind: "two-column", layoutLevel: true },
    { kind: "process", examples: [{ libraryId: "c2" }] },
    { kind: "table" },
  ]);
  expect(result).toMatchObject({ absorbed: 1, layoutLevel: 1 });
  expect(defaultTemplateName(result.clusters[1])).toEqual({
    name: "Two columns",
    usage: "Two columns without any drawing",
  });
});

// The limit gives way to coverage: with 2, four clusters remain, one for each kind and a cover for
// deck b. With 5 there is room for one more, which goes to the text page a2 and not to a4, a
// second cover of deck a.
test.each([
  [2, ["a1", "a3", "a5", "b1"]],
  [5, ["a1", "a2", "a3", "a5", "b1"]],
])("a limit of %i leaves each kind a template and each deck its cover", (limit, expected) => {
  const kinds = {
    a1: "text-page",
    a2: "text-page",
    a3: "cover",
    a4: "cover",
    a5: "table",
    b1: "cover",
  } as const;
  const clusters = Object.entries(kinds).map(([id, kind]) => cluster(slide(id, [], kind)));
  expect(idsOf(pickTemplateClusters(clusters, limit))).toEqual(expected);
});

describe("without an agent", () => {
  const bars = chart("c", [50, 130, 400, 300]);
  // The name comes from the kind, or for "other" from the archetype. If that is "custom", or a
  // matrix on a slide with a single text, the content gives the name.
  test.each<[SlideKindId, string, SlideElement[], string, unknown]>([
    ["table", "custom", [bars], "Table", 'Table with stackedBar, like "Title a1"'],
    ["other", "chart-comments", [bars, body(200)], "Chart and comments", expect.not.stringMatching(/\.$/)],
    ["other", "custom", [bars], "Chart slide", "chart layout with stackedBar"],
    ["other", "matrix-2x2", [body(800)], "Text slide", "Text layout"],
  ])(
    "a cluster of kind %s and archetype %s gets a derived name",
    (kind, archetype, elements, name, usage) => {
      expect(defaultTemplateName({ ...cluster(slide("a1", elements, kind)), archetype })).toEqual({
        name,
        usage,
      });
    },
  );

  // Covers and end slides get their archetype from the kind, whatever they look like; the chart
  // page keeps its own.
  test.each<[SlideKindId, string, string]>([
    ["cover", "divider", "title"],
    ["end", "chart-full", "custom"],
    ["full-width-chart", "chart-full", "chart-full"],
  ])("a template of kind %s that looks like %s has the archetype %s", (kind, archetype, expected) => {
    const look = { ...cluster(slide("a1", [bars], kind)), archetype };
    expect(makeSlideTemplate(look, { name: "", usage: "" }, newSlide()).archetype).toBe(expected);
  });

  test("the decks take turns in the example titles", () => {
    const members = ["a1", "a2", "a3", "b1", "b2"].map((id) => slide(id, [body(800)]));
    const { titles } = makeSlideTemplate(cluster(...members), { name: "", usage: "" }, newSlide());
    // There is room for four titles, so a3 drops out. Taken in plain order, the list would have
    // held three from deck a and one from deck b.
    expect(titles).toEqual(["Title a1", "Title b1", "Title a2", "Title b2"]);
  });
});
