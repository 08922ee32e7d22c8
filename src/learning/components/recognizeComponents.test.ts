/*
 * Runs the recognition of components on small hand-made slides, with judges whose answers are
 * computed by the tests, and checks the log, the components and the number of questions. The first
 * block covers how a class gets its kind, the second how classes become components with names,
 * slots and variants, and the last a whole learning run. Most tests go through `recognize` and
 * `kindJudge`, which tells questions about kinds from those about slots by the state that comes
 * with them. Positions and sizes are chosen so that groups form or stay apart, so many expected
 * numbers follow directly from them.
 */
import { describe, expect, test, vi } from "vitest";
import { fieldsOf } from "../../base/fieldsOf";
import { createAgentJudge } from "../../composition/judge/agentJudge";
import { withJudgeFallback } from "../../composition/judge/fallbackJudge";
import { noJudge } from "../../composition/judge/fixedJudges";
import { type Judge, JudgeError } from "../../composition/judge/judgeTypes";
import { fillSlideTemplate } from "../../composition/templates/fillSlideTemplate";
import { COMPONENT_KIND_IDS } from "../../deck/components/kinds";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import { choosingJudge } from "../../testing/choosingJudge";
import { houseDeck, runOptions } from "../../testing/houseDecks";
import { learnStyle } from "../pipeline/learnStyle";
import { type RecognitionOptions, recognizeComponents } from "./recognizeComponents";

/**
 * Probabilities by option id. Some tests deliberately name ids that don't exist, such as junk or
 * headline.
 */
type Weights = Record<string, number>;

function recognize(slides: SlideElement[][], judge: Judge, options?: RecognitionOptions) {
  // Slides are called s1, s2 and so on by position, which is what the expected refs and log lines
  // rely on.
  const given = slides.map((elements, i) => ({ ref: `s${i + 1}`, slide: newSlide({ elements }) }));
  return recognizeComponents(given, judge, options);
}

/** `weigh` answers the questions about kinds from the candidate's description, `slots` those about slots. */
function kindJudge(
  weigh: (candidate: Record<string, unknown>, options: string[]) => Weights,
  slots: Weights = {},
): Judge {
  return choosingJudge((options, state) => {
    // Only a question about a single candidate has `candidate` in its state. A batch for an agent
    // has `candidates` instead and would be answered with `slots`, so this judge doesn't suit
    // tests with an agent.
    const { candidate } = fieldsOf(state);
    return candidate ? weigh(fieldsOf(candidate), options) : slots;
  });
}

/**
 * 100 high in every test, which lets a judge tell panels from other shapes by height. The width
 * and fill set them apart from each other.
 */
const panel = (fill = "#2a6fdb", w = 300) => shape("panel", 40, 150, w, 100, { fill, text: "Words" });
/** Shapes that make no candidate together and no class together. */
const loners = (count: number) =>
  Array.from({ length: count }, (_, i) => [shape("s", 40, 150, 300, 100, { fill: `#0000${10 + i}` })]);

/**
 * Each card has three elements and is 190 wide at steps of 220, which leaves gaps of 30. Four
 * cards span 3 × 220 + 190 = 850.
 */
function cards(count: number): SlideElement[] {
  return Array.from({ length: count }, (_, i) => [
    shape(`card${i}`, 40 + 220 * i, 150, 190, 200, { fill: "#2a6fdb" }),
    shape(`tag${i}`, 50 + 220 * i, 160, 60, 18, { shape: "roundRect", text: "New" }),
    text(`head${i}`, 50 + 220 * i, 200, 170, 100, `Option ${i + 1}`),
  ]).flat();
}

/**
 * Knows a row by its three elements per item and a lone tag by its width of 60. Everything else,
 * such as a single card, is none.
 */
const cardWeights = ({ repeats, elementCount, size }: Record<string, unknown>): Weights => {
  if (fieldsOf(repeats).elementsPerItem === 3 && fieldsOf(repeats).axis === "row") return { "card-row": 0.9 };
  return elementCount === 1 && fieldsOf(size).w === 60 ? { "tag-pill": 0.7 } : { none: 0.9 };
};

describe("a class's kind", () => {
  // The columns are the first answer, the second answer, the agent's reply and the verdict. The
  // pairs 0.6 and 0.59, and 0.5 and 0.49, sit on either side of the limits for accepting a first
  // and a second answer. Junk is no kind, which leaves one option and nothing to narrow down, so
  // the sure quote is never heard.
  test.each<[string, Weights, Weights, string | undefined, string]>([
    ["a sure answer", { banner: 0.6, quote: 0.4 }, {}, undefined, "banner (0.60, choice)"],
    ["a second answer", { banner: 0.59, quote: 0.4 }, { quote: 0.5 }, undefined, "quote (0.50, narrowed)"],
    [
      "no second question for one option",
      { banner: 0.59, junk: 0.4 },
      { quote: 1 },
      undefined,
      "decoration (0.00, dropped)",
    ],
    [
      "the agent",
      { banner: 0.5, quote: 0.4 },
      { quote: 0.49 },
      'So: {"c0": "legend"}',
      "legend (0.55, dovrant)",
    ],
    ["no kind that the agent made up", { banner: 0.5 }, {}, '{"c0": "ribbon"}', "decoration (0.00, dropped)"],
  ])("comes from %s", async (_, first, second, reply, verdict) => {
    // The first question offers all kinds and the narrowing one only a few, so the number of
    // options tells which of the two is being asked.
    const judge = kindJudge((_, options) => (options.length === COMPONENT_KIND_IDS.length ? first : second));
    const { log, components } = await recognize([[panel()]], judge, {
      ask: reply ? async () => reply : undefined,
    });
    // One panel on one slide makes exactly one class with one member, hence the fixed beginning of
    // the line.
    expect(log).toContain(`class 0 [idiom, 1 on 1 slides, 1 els] -> ${verdict} "Words" refs s1`);
    expect(components.map(({ kind }) => kind)).toEqual(
      verdict.startsWith("decoration") ? [] : [verdict.split(" ")[0]],
    );
  });

  test.each([
    [2, 0],
    [3, 1],
  ])("a text on %i slides is worth %i questions", async (count, questions) => {
    // The same text on three slides gives three candidates but one class, and questions are asked
    // per class. The full weight avoids a second question that would spoil the count.
    const weigh = vi.fn(() => ({ kicker: 1 }));
    await recognize(Array(count).fill([text("t", 40, 20, 200, 20, "Market")]), kindJudge(weigh));
    expect(weigh).toHaveBeenCalledTimes(questions);
  });

  test("a drawing's connectors are worth none without its boxes", async () => {
    const weigh = vi.fn(() => ({ none: 1 }));
    // The lines overlap but are on one slide only, and groups made of nothing but plain lines need
    // a class that occurs on two.
    const lines = [0, 1, 2].map((i) => shape(`l${i}`, 40 + 30 * i, 150, 90, 60, { shape: "line" }));
    await recognize([lines], kindJudge(weigh));
    expect(weigh).not.toHaveBeenCalled();
  });

  test("a slide is asked about its 36 best classes, and the progress never goes back", async () => {
    // Every shape has its own width and fill, which keeps the 40 from falling into common classes.
    // Starting at 10 gives each colour its full six digits.
    const shapes = Array.from({ length: 40 }, (_, i) =>
      shape(`s${i}`, 20 * i, 10 * i, 120 + i, 100, { fill: `#0000${10 + i}` }),
    );
    const weigh = vi.fn(() => ({ none: 1 }));
    const fractions: number[] = [];
    await recognize([shapes], kindJudge(weigh), { onProgress: (fraction) => fractions.push(fraction) });
    expect(weigh).toHaveBeenCalledTimes(36);
    // Comparing with a sorted copy shows that no fraction is lower than the one before it, and the
    // last must be 1.
    expect([fractions, fractions.at(-1)]).toEqual([[...fractions].sort((a, b) => a - b), 1]);
  });

  test("an agent judges ten at a time, also when it takes over on the way", async () => {
    const agentJudge = { ...choosingJudge(() => ({ none: 1 })), name: "agent" as const };
    const ask = vi.spyOn(agentJudge, "ask");
    // Taking the calls out of the list means that each use reports only the batches since the
    // previous one.
    const sizes = () => ask.mock.calls.splice(0).map(([, questions]) => Object.keys(questions).length);

    await recognize(loners(23), agentJudge);
    // Has to come before `sizes()`, which empties the list. The third batch holds c20 to c22, so
    // c22 is at index 2 there, although its id counts over all tasks.
    expect(JSON.stringify(ask.mock.calls[2][1].c22.instructions)).toContain("is `candidates[2]`?");
    expect(sizes()).toEqual([10, 10, 3]);

    const broke: Judge = {
      name: "ruk",
      available: true,
      ask: () => Promise.reject(new JudgeError("402", 402, "billing")),
    };
    await recognize(loners(28), withJudgeFallback(broke, agentJudge));
    // Eight workers start with one question each for the first judge, and the agent takes over
    // those single questions when it fails. The other 28 − 8 = 20 then go out in two batches of
    // ten.
    expect(sizes().slice(8)).toEqual([10, 10]);
  });
});

describe("assembly", () => {
  test("rows of one build make one component, and a tag inside them another, once a row", async () => {
    const { components, instances, log } = await recognize(
      [cards(3), cards(4), cards(3)],
      kindJudge(cardWeights),
    );
    // There are ten tags in the three rows, yet the tag counts three times, once for each row.
    expect(components).toMatchObject([
      {
        id: "cmp-card-row-1",
        name: "Card row",
        item: { axis: "x", gap: 30 },
        source: { refs: ["s1", "s2", "s3"], count: 3 },
      },
      { id: "cmp-tag-pill-1", source: { count: 3 } },
    ]);
    // Only components found on a single slide are marked as examples, as the test of the variants
    // shows.
    expect(components[0].example).toBeUndefined();
    expect(instances[1]).toMatchObject({
      ref: "s2",
      items: 4,
      confidence: 0.9,
      frame: { x: 40, y: 150, w: 850, h: 200 },
    });
    // The class numbers depend on the order in which candidates are found, so the pattern leaves
    // them open.
    expect(log).toContainEqual(
      expect.stringMatching(/^slide s1: class \d+ \(tag-pill\) overlaps class \d+, dropped$/),
    );
  });

  test("an agent that judges is asked about the slots of all components in one run", async () => {
    const runs: string[][] = [];
    // Stands in for the agent by reading the questions back from the prompt, so it relies on their
    // being JSON after the heading.
    const judge = createAgentJudge(async (prompt) => {
      const questions = Object.entries(fieldsOf(JSON.parse(prompt.split("Questions:\n")[1])));
      // The further questions refer to the options of the first.
      const options = Object.keys(fieldsOf(fieldsOf(questions[0][1]).options));
      runs.push(options);
      // Banner is an option only when kinds are asked about, so its absence marks a question about
      // slots.
      const answer = options.includes("banner") ? "callout-panel" : "body";
      return JSON.stringify(Object.fromEntries(questions.map(([id]) => [id, answer])));
    });
    const { components } = await recognize([[panel("#ff0000", 600)], [panel("#00aa00", 200)]], judge);

    expect(components.map(({ slots }) => slots.map(({ slot }) => slot))).toEqual([["body"], ["body"]]);
    // Two components with one text each still lead to a single run about slots.
    expect(runs.filter((options) => !options.includes("banner"))).toHaveLength(1);
  });

  test("variants are named by their look, and those beyond the budget go to their kind's main one", async () => {
    // Five banners and a frame have to share four places. The frame is 110 high and the panels
    // 100, which is all the judge looks at.
    const slides = [
      [panel("#ff0000", 600)],
      [panel("#2a6fdb", 500)],
      [{ ...panel("#2a6fdb", 400), shape: "roundRect" as const }],
      [panel("#00aa55", 300)],
      [panel("#ee1111", 200)],
      [shape("frame", 40, 150, 110, 110)],
    ];
    const judge = kindJudge(
      ({ size }): Weights => (fieldsOf(size).h === 110 ? { "image-frame": 1 } : { banner: 1 }),
    );
    const { components, log } = await recognize(slides, judge, { maxComponents: 4 });
    // The two blue panels get the same words for their look, so the second is numbered. The slides
    // s5 and s4 end up in the main banner.
    expect(
      components.map(({ id, name, source, example }) => [id, name, source?.refs.join(), example]),
    ).toEqual([
      ["cmp-banner-1", "Banner", "s1,s5,s4", undefined],
      ["cmp-banner-2", "Banner (blue filled)", "s2", true],
      ["cmp-banner-3", "Banner (blue filled) #2", "s3", true],
      ["cmp-image-frame-1", "Image frame", "s6", true],
    ]);
    expect(log).toContain(
      "variant of banner on 1 slides folded into the main banner component (beyond 4 components)",
    );
    // Even a budget of one leaves two components, because each kind keeps its main one.
    expect((await recognize(slides, judge, { maxComponents: 1 })).components).toHaveLength(2);
  });

  test("a component keeps the stacking order, and a vertical line its real extent", async () => {
    // Turned by 90 degrees around its centre at 480, 300, the line runs from y 150 to 450. The
    // disc has the same centre.
    const line = shape("line", 330, 299, 300, 2, { shape: "line", rotation: 90 });
    const disc = shape("disc", 468, 288, 24, 24, { shape: "ellipse" });
    const { components } = await recognize(
      [[line, disc]],
      kindJudge(() => ({ "so-what-arrow": 1 })),
    );
    // The width comes from the disc and the height from the turned line. The line is listed first
    // because it is drawn first.
    expect(components).toMatchObject([{ box: { w: 24, h: 300 }, fixed: [{ h: 300 }, { shape: "ellipse" }] }]);
  });

  // An answer below 0.6, or one that names no slot of the kind, leaves the text with the slot it
  // would have had without a judge.
  test.each<[Weights, string]>([
    [{ body: 0.6 }, "body"],
    [{ body: 0.59 }, "title"],
    [{ headline: 1 }, "title"],
  ])("the slot answer %j leaves a %s", async (answer, slot) => {
    const { components } = await recognize(
      [[panel()]],
      kindJudge(() => ({ "callout-panel": 1 }), answer),
    );
    expect(components[0].slots).toMatchObject([{ slot }]);
  });

  // A usable name is trimmed, loses its double space and is shortened. A blank name, a usage that
  // is no string or a reply without JSON leaves the kind's own words.
  test.each([
    [
      '{"cmp-banner-1": {"name": " A wide  blue key message bar", "usage": " Use it "}}',
      "A wide blue key",
      /^Use it$/,
    ],
    ['{"cmp-banner-1": {"name": " ", "usage": 3}}', "Banner", /^A full-width/],
    ["No idea", "Banner", /^A full-width/],
  ])("the naming reply %s", async (reply, name, usage) => {
    const { components } = await recognize(
      [[panel()]],
      kindJudge(() => ({ banner: 1 })),
      { ask: async () => reply },
    );
    expect(components).toMatchObject([{ name, usage: expect.stringMatching(usage) }]);
  });
});

describe("in a run", () => {
  async function learned(judge: Judge | undefined, given = newStyle()) {
    const deck = houseDeck();
    for (const slide of deck.slides) {
      // Tables can't be candidates, so cards take their place in the stacking order and give the
      // run something to find.
      slide.elements = slide.elements.flatMap((element) => (element.kind === "table" ? cards(3) : element));
    }
    return learnStyle(given, [{ name: "D", kind: "deck", deck }], null, runOptions({ judge }));
  }

  test("a template's cards are drawn again for new items, and the chrome is no component", async () => {
    // The judge would call anything 960 wide a banner. That the result is still two components,
    // the cards and their tag, shows that the chrome was never offered.
    const style = await learned(
      kindJudge((candidate) => (fieldsOf(candidate.size).w === 960 ? { banner: 1 } : cardWeights(candidate))),
    );
    expect(style.pipeline?.stages[3].result).toBe("2 components");
    const template = style.slideTemplates.find(({ slide }) =>
      slide.elements.some(({ groupName }) => groupName),
    );
    if (!template) throw new Error("No template has a component");

    // Two items instead of the three cards on the slide, so the row has to be drawn again rather
    // than just refilled.
    const items = ["Buy", "Lease"].map((body) => ({ title: "Option", body }));
    const { elements } = fillSlideTemplate(template, { components: [{ items }] }, style);
    const row = elements.filter(({ groupName }) => groupName === "card-row");
    // Each item gives three elements in stacking order: a box without text, the title and the
    // body.
    expect(row.map(elementPlainText)).toEqual(["", "Option", "Buy", "", "Option", "Lease"]);
    expect(style.mapping?.filter(({ components }) => components.length > 0)).toHaveLength(2);
  });

  const failing = (error: Error): Judge => ({
    name: "ruk",
    available: true,
    ask: () => Promise.reject(error),
  });
  // The first three cases bring no verdict, so the two earlier components stay. A judge that
  // answers none has given one, and they go.
  test.each<[string, Judge | undefined, string]>([
    ["there is no judge", undefined, "2 components (needs a judge)"],
    ["it isn't available", noJudge, "2 components (needs a judge)"],
    [
      "the service has none",
      failing(new JudgeError("503", 503, "unavailable")),
      "2 components (needs a judge)",
    ],
    ["it finds nothing", kindJudge(() => ({ none: 1 })), "0 components"],
  ])("earlier components give way only to a verdict: %s", async (_, judge, result) => {
    // The inner run learns the two components, and its style is the starting point of the outer
    // run with the judge under test.
    const style = await learned(judge, await learned(kindJudge(cardWeights)));
    expect(style.pipeline?.stages[3].result).toBe(result);
    // `parseInt` reads the leading number and ignores the words after it, so the stage's result
    // and the style must agree.
    expect(style.components).toHaveLength(Number.parseInt(result, 10));
  });
});
