/*
 * Runs the whole learning pipeline on small made-up decks and checks the style that comes out, the
 * slides filed in the library and the log. The cases go from a plain run without an agent, through
 * repeated and copied styles, to interrupted runs and runs with an agent. A run reports failure in
 * the style's pipeline instead of rejecting, so the tests read status and error from the result.
 * Tests that run more than once share one library through their options, because a later run
 * without files takes its slides from there.
 */
import { describe, expect, test, vi } from "vitest";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { withJudgeFallback } from "../../composition/judge/fallbackJudge";
import { type Judge, JudgeError } from "../../composition/judge/judgeTypes";
import { newSlide } from "../../deck/model/factories";
import { newStyle } from "../../deck/style/newStyle";
import { PIPELINE_STAGES, parseStyle, type Style } from "../../deck/style/styleSchema";
import { choosingJudge } from "../../testing/choosingJudge";
import { HOUSE, houseDeck, houseSource, runOptions } from "../../testing/houseDecks";
import { pptxFile, shapeXml, xfrm } from "../../testing/pptxFile";
import { duplicateStyle } from "../editing/duplicateStyle";
import { learnStyle } from "./learnStyle";
import type { SourceDeck } from "./pipelineTypes";

/**
 * Three bytes can't be a zip archive, so reading this deck fails.
 */
const BROKEN: SourceDeck = { name: "broken.pptx", kind: "pptx", data: new Uint8Array([1, 2, 3]) };
const NO_SERVICE_JUDGE: Judge = {
  name: "ruk",
  available: true,
  // The message carries raw service text, which must not turn up in the log of a run.
  ask: () => Promise.reject(new JudgeError('Ruk 503: {"error":"judge_unavailable"}', 503, "unavailable")),
};
/** Finds every option of a choice equally likely. */
const UNSURE_JUDGE = choosingJudge((options) =>
  Object.fromEntries(options.map((option) => [option, 1 / options.length])),
);

const logOf = ({ pipeline }: Style) => pipeline?.log ?? [];
/**
 * Undefined both for a stage that isn't listed and for one that has no result yet.
 */
const resultOf = ({ pipeline }: Style, stage: string) =>
  pipeline?.stages.find(({ id }) => id === stage)?.result;

describe("without an agent", () => {
  test.each([
    ["no judge", undefined],
    ["a service that has no judge", NO_SERVICE_JUDGE],
  ])("and with %s, the house style is measured", async (_, judge) => {
    const given = newStyle();
    // A copy, because comparing given with itself would hide a change that the run made to it.
    const before = structuredClone(given);
    // Passing the result through parseStyle also checks that a learned style fits the stored
    // format.
    const style = parseStyle(await learnStyle(given, [houseSource()], null, runOptions({ judge })));

    expect(given).toEqual(before);
    expect(style.pipeline?.status).toBe("done");
    expect(style.pipeline?.stages.filter(({ progress }) => progress < 1)).toEqual([]);
    expect(resultOf(style, "components")).toBe("0 components (needs a judge)");
    expect(style.deckTemplates).toMatchObject([{ name: "Harbour review", sections: ["Market", "Plan"] }]);
    // A missing judge is an expected case: the run falls back to rules and says so in its results,
    // without any trace of the failed request.
    expect(logOf(style).join("\n")).not.toMatch(/503|judge_unavailable|error/);
    expect(resultOf(style, "mapping")).toBe("9 slides from 1 deck");
    expect(resultOf(style, "classify")).toMatch(/^9 slides, \d kinds \(rules\)$/);
    expect(logOf(style)).toContainEqual(
      expect.stringMatching(/^chrome: .*\(title, tracker, source, tag, page\)$/),
    );
    expect(style.mapping?.map(({ slideNo }) => slideNo)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9]);
    expect(style.theme).toMatchObject({
      fontHeading: HOUSE.heading,
      fontBody: HOUSE.body,
      titleSize: HOUSE.titleSize,
      bodySize: HOUSE.bodySize,
      footer: HOUSE.footer,
      colors: { text: HOUSE.ink, muted: HOUSE.grey, accent: HOUSE.accent },
    });
    // The order matters here: the charts' first series colour is the house's second colour, and
    // the accent follows.
    expect(style.elements.chart.seriesColors).toEqual([HOUSE.second, HOUSE.accent]);
    expect(style.theme.colors.series.slice(0, 2)).toEqual([HOUSE.second, HOUSE.accent]);
    expect(style.writing.rules.map(({ id }) => id)).toContain("learned-verb-first");
    expect(style.writing.boldLeadIns).toBe(true);
  });
});

describe("filing", () => {
  test("a deck that is read again replaces its slides; other decks and other styles keep theirs", async () => {
    const options = runOptions();
    // This style is dropped at once. Its 9 slides stay in the library to show that another style's
    // run on a deck of the same name leaves them alone.
    await learnStyle(newStyle(), [houseSource("B")], null, options);
    const first = await learnStyle(newStyle(), [houseSource("B"), houseSource("A")], null, options);
    // B comes back with one section in place of two, which makes 5 slides instead of 9. The broken
    // deck is skipped with a log line and doesn't fail the run.
    const second = await learnStyle(first, [houseSource("B", ["Risks"]), BROKEN], null, options);

    expect(second.sources.map(({ name, slideCount }) => [name, slideCount])).toEqual([
      ["A", 9],
      ["B", 5],
    ]);
    expect(second.mapping).toHaveLength(14);
    // 9 slides of the first style, plus 9 of A and 5 of the new B.
    expect(await options.library.list()).toHaveLength(9 + 14);
    expect(logOf(second)).toContain(
      "mapping: broken.pptx skipped, This file is not a PowerPoint (.pptx) presentation",
    );
  });

  test("the earlier slides of a deck stay when the new ones can't be stored", async () => {
    const options = runOptions();
    const first = await learnStyle(newStyle(), [houseSource()], null, options);
    // Only the second run meets this failure. It shows that the old slides may go only after the
    // new ones are stored; the other order would leave the style with none.
    vi.spyOn(options.library, "add").mockRejectedValue(new Error("No room"));
    const second = await learnStyle(first, [houseSource()], null, options);

    expect(second.pipeline).toMatchObject({ status: "error", error: "No room" });
    expect(await options.library.list()).toHaveLength(9);
  });

  test("a copy of a style is learned again without its files, whatever becomes of the original", async () => {
    const options = runOptions();
    const original = await learnStyle(newStyle(), [houseSource()], null, options);
    const copy = await duplicateStyle(original, options.library);
    const refs = copy.slideTemplates.flatMap(({ referenceIds }) => referenceIds);
    // Replaces the original's slides in the library. The copy keeps working only if duplicateStyle
    // gave it library entries of its own.
    await learnStyle(original, [houseSource("Harbour review", ["Risks"])], null, options);

    const ids = (await options.library.list()).map(({ id }) => id);
    expect(ids).toEqual(expect.arrayContaining(refs));
    // Both lists are sorted because only their contents count: each slide in the copy's mapping
    // belongs to one of its templates.
    expect(copy.mapping?.map(({ ref }) => ref).sort()).toEqual(refs.sort());
    // Without files the slides have to come from the library, under the copy's own ids.
    const again = await learnStyle(copy, [], null, options);
    expect([again.pipeline?.status, again.mapping?.length]).toEqual(["done", 9]);
  });

  test("duplicates are folded, the richest slides kept, and empty ones keep their places", async () => {
    const deck = houseDeck();
    // Makes 11 slides: an empty one first, the 9 of the house deck as numbers 2 to 10, and a
    // repeat of the third house slide at the end. The right side is evaluated first, so index 2
    // still refers to the old list.
    deck.slides = [newSlide(), ...deck.slides, deck.slides[2]];
    const options = runOptions({ maxSlides: 6 });
    const style = await learnStyle(newStyle(), [{ name: "D", kind: "deck", deck }], null, options);

    // The empty slide isn't counted, which leaves 10 of 11. Dropping the repeat leaves 9, and
    // maxSlides cuts those to 6.
    expect(logOf(style)).toEqual(
      expect.arrayContaining([
        "mapping: D, 10 slides",
        "mapping: 1 near-duplicate slide dropped",
        "mapping: kept the 6 richest of 9 slides",
      ]),
    );
    // The numbers are places in the full deck. The empty slide isn't kept but still takes number
    // 1, so the third house slide is 4.
    expect(style.mapping?.map(({ slideNo }) => slideNo)).toEqual([4, 5, 6, 8, 9, 10]);
    // The repeat was folded into slide 4. It sits at deck.slides[10], counted from 0, while
    // slideNo counts from 1. The empty slide and the repeat both count towards deckSlides.
    expect((await options.library.list()).at(-1)).toMatchObject({ slideNo: 4, also: [10], deckSlides: 11 });
  });

  test("the slides of a PowerPoint file point to the style's layouts", async () => {
    const data = new Uint8Array(
      pptxFile({
        slides: [
          shapeXml({
            properties: `${xfrm(10, 10, 200, 100)}<a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>`,
          }),
        ],
      }),
    );
    const options = runOptions();
    const style = await learnStyle(newStyle(), [{ name: "a.pptx", kind: "pptx", data }], null, options);

    const [entry] = await options.library.list();
    // The stored slide and the style have to agree on the layout's id, and uses counts the slides
    // per deck name.
    expect(style.layouts).toMatchObject([{ id: entry.slide.layoutId, uses: { "a.pptx": 1 } }]);
  });

  // The mapping stage still gets its result of 0 slides, and the error follows from that. Nothing
  // was measured, so theme and writing have to equal those of the given style.
  test("a run without any slide fails, and leaves the look as it was", async () => {
    const given = newStyle();
    const style = await learnStyle(given, [BROKEN], null, runOptions());

    expect(style.pipeline?.error).toBe("The run stopped before its decks were indexed. Drop them again.");
    expect(resultOf(style, "mapping")).toBe("0 slides from 0 decks");
    expect([style.theme, style.writing]).toEqual([given.theme, given.writing]);
  });
});

describe("interruptions", () => {
  test("whichever report was stored last, resuming without the files learns the same", async () => {
    const reports: Style[] = [];
    const { library, ...options } = runOptions({ onUpdate: (style) => reports.push(style) });
    // An earlier run on the same deck, so that the run under test has slides to replace. Its
    // reports go nowhere: only the next run's options collect them.
    const earlier = await learnStyle(newStyle(), [houseSource()], null, runOptions({ library }));
    const whole = await learnStyle(earlier, [houseSource()], null, { library, ...options });
    // Picks what two runs should have in common. Template ids are translated into names first,
    // since the comparison should not depend on ids made up during a run.
    const learned = ({
      theme,
      elements,
      writing,
      mapping,
      slideTemplates,
      deckTemplates,
      pipeline,
    }: Style) => ({
      ...{ theme, elements, writing, stages: pipeline?.stages },
      templates: slideTemplates.map(({ name, referenceIds }) => [name, referenceIds]),
      kinds: mapping?.map(({ kind, templateId }) => [
        kind,
        slideTemplates.find(({ id }) => id === templateId)?.name,
      ]),
      steps: deckTemplates.map(({ sequence }) => sequence.map(({ purpose, section }) => [purpose, section])),
    });

    // Starts with the first report that has a mapping result, as before that a run without files
    // may have no slides to go on. The last report is left out.
    for (const stored of reports.filter((report) => resultOf(report, "mapping")).slice(0, -1)) {
      const resumed = await learnStyle(stored, [], null, runOptions({ library }));
      expect(learned(resumed)).toEqual(learned(whole));
      // The lines of the stored log have to stay in front, with new ones added behind them.
      expect(logOf(resumed).slice(0, logOf(stored).length)).toEqual(logOf(stored));
      // Holds on both sides of the classify stage: a run stopped before its end logs the line when
      // resumed, and one stopped later must not log it again.
      expect(logOf(resumed).filter((line) => line.startsWith("classify:"))).toHaveLength(1);
    }
  });

  test("a failed run resumes with its error gone, its stages in order and its log cut to the newest lines", async () => {
    const options = runOptions();
    const first = await learnStyle(newStyle(), [houseSource()], null, options);
    const log = Array.from({ length: 200 }, (_, i) => `line ${i}`);
    // Stored out of order on purpose. Writing is complete, so its result "kept" has to survive,
    // while the half-done mapping is carried out again and gets a result.
    const stages = [
      { id: "writing" as const, progress: 1, result: "kept" },
      { id: "mapping" as const, progress: 0.5 },
    ];
    const pipeline = { status: "error" as const, error: "Gone", stages, log, updatedAt: "" };
    const style = await learnStyle({ ...first, pipeline }, [], null, options);

    expect(style.pipeline?.error).toBeUndefined();
    expect(style.pipeline?.stages.map(({ id }) => id)).toEqual(PIPELINE_STAGES);
    expect([resultOf(style, "mapping"), resultOf(style, "writing")]).toEqual([
      "9 slides from 1 deck",
      "kept",
    ]);
    // The stored log was already at 200 lines, so each line that the resumed run adds pushes out
    // the oldest.
    expect(logOf(style)).toHaveLength(200);
    expect(logOf(style).at(-1)).toMatch(/^done: /);
  });

  test("a pause holds the judge's workers together, and is logged once", async () => {
    let last = newStyle();
    let isPaused = false;
    const ask = vi.fn<Judge["ask"]>((state, questions) => {
      // The pause begins in the middle of the classify stage, while the first question is being
      // answered. Workers that want to go on then have to wait.
      if (ask.mock.calls.length === 1) isPaused = true;
      return UNSURE_JUDGE.ask(state, questions);
    });
    const options = runOptions({
      judge: { ...UNSURE_JUDGE, ask },
      shouldPause: () => isPaused,
      onUpdate: (style) => {
        last = style;
      },
    });
    const running = learnStyle(last, [houseSource()], null, options);
    await vi.waitFor(() => expect(last.pipeline?.status).toBe("paused"));
    // Real time for workers that ignored the pause to finish the stage. That it still has no
    // result afterwards shows that they were held.
    await new Promise((resume) => setTimeout(resume, 300));
    expect(resultOf(last, "classify")).toBeUndefined();
    isPaused = false;

    const style = await running;
    // Several workers wait during the same pause, yet the log may mention it only once.
    expect(logOf(style).filter((line) => /^(paused|resumed)$/.test(line))).toEqual(["paused", "resumed"]);
    expect(logOf(style)).toContainEqual(expect.stringMatching(/^classify: .* 9 slides by Ruk/));
  });

  test("a signal ends a paused run", async () => {
    const stop = new AbortController();
    // shouldPause never turns false, so without the signal this run would wait forever.
    const options = runOptions({ shouldPause: () => true, signal: stop.signal });
    const running = learnStyle(newStyle(), [houseSource()], null, options);
    stop.abort(new Error("Deleted"));

    // The reason given to abort becomes the run's error, and the promise still resolves. The empty
    // library shows that the run stopped before storing a slide.
    expect((await running).pipeline).toMatchObject({ status: "error", error: "Deleted" });
    expect(await options.library.list()).toEqual([]);
  });
});

describe("with an agent", () => {
  const renderPng = async () => HOUSE.logo;

  test("its rules and its tone are taken, and the user's own rules stay", async () => {
    const writing = { summary: "Short and sure.", tone: ["direct"], rules: [{ rule: "Name the port" }] };
    const agent: AgentAsker = {
      // Only the question about writing gets a real answer. The others get an empty object, which
      // is valid JSON and so neither counts as an error nor leads to a second question.
      ask: async (prompt) => (/how it writes/.test(prompt) ? JSON.stringify(writing) : "{}"),
    };
    const given = newStyle();
    // Two rules from before: one with the "learned-" prefix, which a new run replaces, and one of
    // the user's, which stays even though it is switched off.
    given.writing.rules.push(
      { id: "learned-old", rule: "Old", on: true },
      { id: "mine", rule: "Mine", on: false },
    );
    const style = await learnStyle(given, [houseSource()], agent, runOptions({ renderPng }));

    expect(style.writing.rules.map(({ id }) => id)).toEqual(["learned-name-the-port", "mine"]);
    expect([style.writing.summary, style.company.tone]).toEqual(["Short and sure.", ["direct"]]);
    expect(logOf(style).at(-1)).toMatch(/, 1 writing rule, \d+ agent calls?$/);

    // The agent's tone only fills a gap. It was taken above, but here the company has a tone
    // already and keeps it.
    const company = { ...given.company, tone: ["warm"] };
    const toned = await learnStyle({ ...given, company }, [houseSource()], agent, runOptions({ renderPng }));
    expect(toned.company.tone).toEqual(["warm"]);
  });

  test("a judge that falls back to it is mentioned once", async () => {
    const broke: Judge = {
      ...UNSURE_JUDGE,
      // Each question fails, yet the switch to the fallback may be logged only once.
      ask: () => Promise.reject(new JudgeError("Ruk 402", 402, "billing")),
    };
    // The run itself gets no agent. The log says "by the agent" because the fallback judge bears
    // that name.
    const judge = withJudgeFallback(broke, { ...UNSURE_JUDGE, name: "agent" });
    const style = await learnStyle(newStyle(), [houseSource()], null, runOptions({ judge }));

    expect(logOf(style).filter((line) => line.startsWith("Ruk unavailable (out of credits)"))).toHaveLength(
      1,
    );
    expect(logOf(style)).toContainEqual(expect.stringMatching(/9 slides by the agent/));
  });
});
