/*
 * Checks how a deck gets its layout and cover, its slides their templates and icons, and what the
 * prompts for the writing agents say. The cases share one sample company style, which the helpers
 * extend by copying so that no case changes it for the next. Slides are built from outlines, put
 * in a deck behind a storyline slide and passed to the function under test. A judge is a stub with
 * one fixed answer, a stub that fails, or left out, so each result follows from the rules alone.
 * Expected values are mostly ids and short strings, which depend on the order of the sample
 * templates and steps.
 */
import { describe, expect, it, vi } from "vitest";
import { COMPONENT_LINES, LAID_OUT, TEMPLATE_SAMPLE_LINES } from "../../agent/prompts/stepOpenings";
import { SAMPLE_ICON } from "../../deck/components/kinds";
import { icon, text } from "../../deck/components/samples";
import { applyOps } from "../../deck/deckOps";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import { newOutlineSlide, newStorylineSlide, type OutlineItem } from "../../deck/model/planningSlides";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import { slideTitle } from "../../deck/model/slideReads";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import type { IconIndexEntry } from "../../slides/icons/iconIds";
import { companyStyle } from "../../testing/companyStyle";
import { picture, placeholder } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import type { Judge } from "../judge/judgeTypes";
import { templateWireframe } from "../templates/templateWireframe";
import { chooseIcons } from "./chooseIcons";
import { chooseDeckTemplate, placeCoverSlide } from "./deckLayouts";
import { matchSlideTemplate } from "./matchTemplates";
import { slidePrompt } from "./slidePrompt";
import { stylePrompt } from "./stylePrompts";

const company = companyStyle();
/**
 * The sample style's first layout, which `deckOf` gives to the decks it builds.
 */
const [board] = company.deckTemplates;
/**
 * An unknown id gives an empty template instead of an error, so a misspelt id shows up as a failed
 * expectation.
 */
const template = (id: string) => company.slideTemplates.find((one) => one.id === id) ?? templateOf([]);
/**
 * Extra templates go in front, where they would win if the code simply took the first. The cases
 * that expect a later one therefore show that a rule was at work.
 */
const withTemplates = (...more: SlideTemplate[]): Style => ({
  ...company,
  slideTemplates: [...more, ...company.slideTemplates],
});
const outline = (item: Partial<OutlineItem>) =>
  newOutlineSlide({ title: "Title", bullets: [], ...item }, DEFAULT_THEME);
/**
 * The storyline slide in front is there to be skipped: matches, positions and cover placement must
 * all come out as if the deck began after it.
 */
const deckOf = (...slides: Slide[]) =>
  newDeck({
    title: "Repricing",
    deckTemplateId: board.id,
    slides: [newStorylineSlide(DEFAULT_THEME), ...slides],
  });

/** Gives the same answer to every question. */
function judgeChoosing(choice: string, confidence: number, probabilities = { [choice]: confidence }) {
  // By default the probabilities name just the chosen option; a case that tests a rival passes its
  // own.
  const answer = { type: "choice", choice, confidence, probabilities } as const;
  // Answers under the same ids as the questions. It is a mock so that a case can read the
  // questions back from its calls.
  const ask = vi.fn<Judge["ask"]>(async (_, questions) =>
    Object.fromEntries(Object.keys(questions).map((id) => [id, answer])),
  );
  // With `satisfies` the type of the mock is kept, so `judge.ask.mock` stays within reach of the
  // cases.
  return { name: "ruk", available: true, ask } satisfies Judge;
}

describe("matching a slide", () => {
  // The same template as "chart" under another id. The cases below expect it to count as coming
  // from outside the layout's own decks.
  const elsewhere = { ...template("chart"), id: "elsewhere" };
  // Rejects each question, to show that a judge that can't be reached doesn't stop the matching.
  const failing: Judge = { name: "ruk", available: true, ask: () => Promise.reject(new Error("Offline")) };

  // Each row holds a name, what the outline sets, the judge, and the expected template id and
  // `how` in one string. The pair at 0.5 and 0.4 lies on either side of the least confidence, and
  // the pair at 0.32 and 0.29 on either side of 0.3, which is three quarters of 0.4.
  it.each<[string, Partial<OutlineItem>, Judge | undefined, string]>([
    ["by a template's name", { templateId: " Cards " }, undefined, "cards named"],
    ["a cover by the layout", { kind: "cover", templateId: "chart" }, undefined, "cover sequence"],
    ["a frame kind by its family", { kind: "appendix-divider" }, undefined, "divider sequence"],
    ["to its own kind", { kind: "process", templateId: "chart" }, judgeChoosing("chart", 1), "steps words"],
    ["by a sure judge", { archetype: "process" }, judgeChoosing("icons", 0.5), "icons judge"],
    [
      "by archetype over an unsure judge",
      { archetype: "process" },
      judgeChoosing("icons", 0.4),
      "steps archetype",
    ],
    [
      "by an unsure judge without archetype",
      { archetype: "bridge" },
      judgeChoosing("icons", 0.4),
      "icons judge",
    ],
    ["to the plainest page when none suits", { kind: "process" }, judgeChoosing("none", 1), "plain judge"],
    ["by words when the judge fails", { title: "Three causes" }, failing, "cards words"],
    [
      "to the layout's own decks",
      {},
      judgeChoosing("elsewhere", 0.4, { elsewhere: 0.4, icons: 0.32 }),
      "icons judge",
    ],
    [
      "to a clear favourite",
      {},
      judgeChoosing("elsewhere", 0.4, { elsewhere: 0.4, icons: 0.29 }),
      "elsewhere judge",
    ],
  ])("%s", async (_, item, judge, expected) => {
    // Keeps warnings out of the test output, since one of the rows has a judge that fails.
    vi.spyOn(console, "warn").mockReturnValue();
    // Together with the heading this makes the "plain" template: a title and one bullet box, the
    // page expected when the judge answers "none".
    const points = text("points", 48, 140, 800, 300, "First comment", { role: "bullets" });
    const heading = text("heading", 48, 40, 800, 40, "Title", { role: "title" });
    const style = withTemplates(elsewhere, templateOf([heading, points], { id: "plain" }));
    const matches = await matchSlideTemplate(style, deckOf(outline(item)), judge);
    // Comparing the whole list also proves that the storyline slide got no match.
    expect(matches.map(({ templateId, how }) => `${templateId} ${how}`)).toEqual([expected]);
  });

  it("doesn't ask again where no template suited", async () => {
    const judge = judgeChoosing("none", 1);
    const slide = outline({ kind: "process" });
    const [{ templateId, confidence }] = await matchSlideTemplate(company, deckOf(slide), judge);
    // Stores the match on the slide as a caller would. The template isn't one for processes, so
    // the kind alone wouldn't let it pass as the slide's own.
    const matched = { ...slide, templateId, templateConfidence: confidence };
    expect(template(templateId).kind).not.toBe("process");
    // No judge is passed this time, and `how` must be "named": the earlier choice is kept without
    // a new question.
    expect(await matchSlideTemplate(company, deckOf(matched))).toMatchObject([{ templateId, how: "named" }]);
  });

  it("gives a divider the template of its level, and an agenda one without printed sections", async () => {
    // Text on the master layer belongs to the template's fixed drawing. An agenda with an old
    // section printed there can't be used for another deck, even though a step of the layout names
    // it.
    const printed = text("row", 48, 200, 300, 20, "Old section", { layer: "master" });
    const style = withTemplates(
      { ...template("divider"), id: "sub" },
      templateOf([printed], { id: "printed", kind: "agenda" }),
      templateOf([], { id: "blank", kind: "agenda" }),
    );
    // These steps go ahead of the board's own, and the second one ties "sub" to level 2.
    const steps = [
      { templateId: "printed", kind: "agenda", purpose: "" },
      { templateId: "sub", kind: "section-divider", purpose: "", level: 2 },
    ];
    // `withTemplates` returned a new object, so this assignment leaves the shared company style as
    // it was.
    style.deckTemplates = [{ ...board, sequence: [...steps, ...board.sequence] }];
    // Each slide names a template that doesn't fit it: a printed agenda, a level 2 divider on a
    // slide without a level, and the general divider on a level 2 slide. All three names must be
    // passed over.
    const deck = deckOf(
      outline({ kind: "agenda", templateId: "printed" }),
      outline({ kind: "section-divider", templateId: "sub" }),
      outline({ kind: "section-divider", templateId: "divider", level: 2 }),
    );
    const matches = await matchSlideTemplate(style, deck);
    expect(matches.map(({ templateId }) => templateId)).toEqual(["blank", "divider", "sub"]);
  });

  it("tells the judge the slide's purpose and what each content template holds", async () => {
    const judge = judgeChoosing("chart", 1);
    // The small letter and the trailing space are deliberate: the section must still be found in
    // the layout, whose purpose for it is "List the measures".
    const slide = outline({ section: "plan " });
    await matchSlideTemplate(company, deckOf(slide), judge);
    // The second argument of the first call holds the questions, keyed by slide id.
    const question = judge.ask.mock.calls[0][1][slide.id];
    expect(question.instructions).toMatchObject({
      slide: { purpose: "List the measures", position: "1 of 1" },
    });
    // The templates for frame kinds are missing from the list, and "none" comes after the real
    // ones.
    expect(Object.keys(question.criteria ?? {})).toEqual(["chart", "cards", "icons", "steps", "none"]);
    // The patterns end in "$", so they also fix that the capacity is the last part of a criterion.
    expect(question.criteria).toMatchObject({
      chart: expect.stringMatching(
        /: A trend with comments; holds title <= 2 line\(s\), ~156 chars, 1 bullet box\(es\), chart$/,
      ),
      cards: expect.stringMatching(/card-row drawn with 3 items \(\d-\d fit\)$/),
    });
  });
});

describe("the deck layout", () => {
  it("is the first, unless a judge is sure of another", async () => {
    // Two layouts are needed here, as a single one is returned without asking the judge.
    const two = { ...company, deckTemplates: [board, { ...board, id: "pitch" }] };
    const chosen = async (style: Style, judge?: Judge) =>
      (await chooseDeckTemplate(style, deckOf(), judge))?.id;
    expect(await chosen(two, judgeChoosing("pitch", 0.5))).toBe("pitch");
    expect(await chosen(two, judgeChoosing("pitch", 0.49))).toBe("board");
    // An id that the style doesn't have is refused even at full confidence.
    expect(await chosen(two, judgeChoosing("unknown", 1))).toBe("board");
    expect(await chosen({ ...company, deckTemplates: [] })).toBeUndefined();
  });

  // The rows cover a cover that is already in place, one that has to move while the others keep
  // their order, and a deck without one, which gets a new cover titled like the deck.
  it.each([
    [
      ["cover", "table"],
      ["cover", "table"],
    ],
    [
      ["table", "end", "cover"],
      ["cover", "table", "end"],
    ],
    [["table"], ["Repricing", "table"]],
  ])("puts the cover of %j first", (kinds, titles) => {
    const deck = deckOf(...kinds.map((kind) => outline({ kind, title: kind })));
    // The ops are applied to a real deck, so the index is tested together with the way that
    // `applyOps` reads it.
    const { slides } = applyOps(deck, placeCoverSlide(company, deck, deck.theme)).deck;
    // The first slide is the storyline, which must still be in front of the cover.
    expect(slides.slice(1).map(slideTitle)).toEqual(titles);
  });
});

describe("choosing icons", () => {
  // Two entries share the description "Truck", so the cases also fix which of them is preferred:
  // the one from "tb", though it comes second.
  const entries: IconIndexEntry[] = [
    { i: "si:truck", d: "Truck", c: "places" },
    { i: "tb:truck", d: "Truck", c: "places" },
    { i: "tb:truck-off", d: "Truck off", c: "places" },
    { i: "tb:bulb", d: "Bulb", c: "places" },
  ];
  // Puts each icon to the left of its text at the same height, 100 apart, so that each icon has
  // one text clearly nearest to it. The sample icon marks it as still to be chosen.
  const slideOf = (...titles: string[]) =>
    newSlide({
      elements: titles.flatMap((title, i) => [
        { ...icon(`icon-${i}`, 0, 100 * i, 20, "#000"), iconId: SAMPLE_ICON },
        text(`text-${i}`, 30, 100 * i, 200, 20, title),
      ]),
    });
  const chosen = async (slides: Slide[], judge?: Judge) =>
    (await chooseIcons(newDeck({ slides }), entries, judge)).map(({ patch }) => patch.iconId);

  it("uses none twice on a slide, and a default where nothing is found", async () => {
    const slides = [slideOf("The new truck fleet", "Truck drivers", "Zzz"), slideOf("Truck")];
    // On the first slide "Truck drivers" gets the second best icon because the best is taken, and
    // "Zzz" matches nothing and gets the default. The second slide may use the truck again, as
    // repeats are only avoided within a slide.
    expect(await chosen(slides)).toEqual(["tb:truck", "tb:truck-off", "tb:bulb", "tb:truck"]);
  });

  it("follows the judge", async () => {
    // Without a judge "Truck" gives "tb:truck", as the case above shows, so this result can only
    // come from the judge.
    expect(await chosen([slideOf("Truck")], judgeChoosing("tb:truck-off", 0.9))).toEqual(["tb:truck-off"]);
  });
});

describe("prompts", () => {
  it("name the layout's steps, the running label and the layout's own templates first", () => {
    // "elsewhere" is put first in the style and must still be listed last, after the templates
    // from the layout's own decks.
    const lines = stylePrompt(withTemplates({ ...template("chart"), id: "elsewhere" }), board).split("\n");
    expect(lines).toContain("4. chart-with-comments: Show the trend [section Findings] -> templateId chart");
    expect(lines.join("\n")).toContain('such as "Ferry fleet review, May"');
    expect(lines.at(-2)).toMatch(/^- end: .*Drawn in the layout's own decks; holds title/);
    expect(lines.at(-1)).toMatch(/^- elsewhere: .*comments; holds/);
  });

  it("ask for labels as titles where the slide's own step has them", () => {
    const step = { templateId: "chart", purpose: "Show" };
    // Two steps use the same template, and only the one for "Findings" asks for a short label. A
    // slide of another section must be given the general step and no label.
    const layout = { ...board, sequence: [{ ...step, section: "Findings", titleWords: 3 }, step] };
    expect(stylePrompt(company, layout).match(/labels of at most \d/g)).toEqual(["labels of at most 3"]);
    const promptIn = (section: string) =>
      slidePrompt(outline({ templateId: "chart", section }), template("chart"), company, layout);
    expect(promptIn("Findings")).toContain("label of at most 3");
    expect(promptIn("Plan")).not.toContain("label of at most");
  });

  it("list what is to be filled in the form that the mock agent reads", () => {
    const promptFor = (id: string) => {
      const slide = outline({});
      // The prompt is made for a slide that is already laid out, so the elements come from the
      // template first.
      const { elements } = templateWireframe(template(id), company, slide);
      return slidePrompt({ ...slide, elements }, template(id), company, board);
    };
    // These patterns are the ones that the mock agent reads prompts with. A change of wording in
    // the prompt that breaks them would leave that agent with nothing to fill.
    expect(promptFor("chart")).toMatch(LAID_OUT);
    // The second group of the pattern is the role. Just the bullets are expected, so the title
    // must not be marked as sample text.
    expect([...promptFor("chart").matchAll(TEMPLATE_SAMPLE_LINES)].map(([, , role]) => role)).toEqual([
      "bullets",
    ]);
    expect([...promptFor("icons").matchAll(COMPONENT_LINES)]).toHaveLength(1);
    expect(promptFor("chart")).toContain("[x 48, y 112, w 864, h 364]");
    // A divider is a frame slide: its boxes are filled in place, so it gets no advice on
    // composing.
    expect(promptFor("divider")).not.toContain("content area");
    const photo = newSlide({ elements: [placeholder("photo", [48, 120, 400, 300], "image")] });
    expect(slidePrompt(photo, template("chart"), company)).toContain("- picture placeholder photo");
  });

  it("end the content area on a picture ground where the layout's boxes end, and above a source line", () => {
    // The picture lies on the master layer and covers more than half of the slide, which makes it
    // a ground. What it shows at the foot isn't known to the code.
    const elements = [
      { ...picture("ground", [120, 0, 720, 540]), layer: "master" as const },
      text("title", 222, 30, 582, 60, "Title", { role: "title" }),
      text("points", 222, 108, 582, 330, "Point"),
    ];
    const areaOf = (...more: SlideElement[]) => {
      // The same elements serve as slide and as template, so the area depends on nothing but their
      // frames.
      const all = [...elements, ...more];
      return /\[x .*?\]/.exec(slidePrompt(newSlide({ elements: all }), templateOf(all), company))?.[0];
    };
    // The points end at 108 + 330 = 438, and the area starts at 102, which leaves a height of 336.
    expect(areaOf()).toBe("[x 222, y 102, w 582, h 336]");
    // The source line starts at 420. Less the gap of 6 and the start at 102 that leaves 312, which
    // is less than 336 and so decides.
    expect(areaOf(text("source", 222, 420, 582, 14, "Source: ", { role: "source" }))).toBe(
      "[x 222, y 102, w 582, h 312]",
    );
  });
});
