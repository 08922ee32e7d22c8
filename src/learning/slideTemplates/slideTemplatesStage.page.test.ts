/*
 * Runs learnStyle from end to end on small house decks and checks the slide templates that it
 * leaves on the style. The cases differ in the agent, which is null or scripted by templateAgent,
 * in how slides are rendered, and in the style that a run starts from. Results are read from the
 * templates, from the slideTemplates lines of the pipeline log, and from the questions that the
 * scripted agent kept. Expected texts repeat the wording of the prompts and log lines, so a change
 * of wording there shows up here.
 */
import { expect, test, vi } from "vitest";
import { LEARNING_PHRASES } from "../../agent/prompts/stepOpenings";
import { loadImage } from "../../chartView/export/rasterize";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { fillSlideTemplate } from "../../composition/templates/fillSlideTemplate";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { HOUSE, houseDeck, houseSource, runOptions } from "../../testing/houseDecks";
import { picture } from "../../testing/slideElements";
import { learnStyle } from "../pipeline/learnStyle";

const SECTIONS = ["Market", "Plan", "Risks", "Costs"];
/**
 * Each slide renders as the same image; the tests look at the size of the contact sheet, not at
 * what is on it.
 */
const renderPng = async () => HOUSE.logo;
const logOf = ({ pipeline }: Style) =>
  pipeline?.log.filter((line) => line.startsWith("slideTemplates")) ?? [];

/** Gives each question about a template the same reply, and keeps these questions. */
function templateAgent(reply: string, pictures = "{}") {
  const questions: { prompt: string; images: readonly string[] }[] = [];
  const agent: AgentAsker = {
    async ask(prompt, options) {
      // Recognised by the opening words of picturesQuestion, and answered without being kept, so
      // that `questions` holds only those about templates.
      if (prompt.startsWith("Each of the")) return pictures;
      // Other stages ask the same agent; an empty object gives them nothing to use.
      if (!prompt.includes(LEARNING_PHRASES.slideTemplates)) return "{}";
      questions.push({ prompt, images: options?.images ?? [] });
      return reply;
    },
  };
  return { agent, questions };
}

test("a slide from a learned template has the company's chrome and none of its words", async () => {
  const style = await learnStyle(newStyle(), [houseSource("Review", SECTIONS)], null, runOptions());
  // Takes a template with a visual part, so that the filled slide is more than title and text.
  const template = style.slideTemplates.find(({ slide }) =>
    slide.elements.some(({ kind }) => kind === "placeholder"),
  );
  if (!template) throw new Error("No template has a chart");
  const { elements } = fillSlideTemplate(
    template,
    { title: "New", tracker: "Fleet", text: "Comment" },
    style,
  );

  // Only chrome elements have a layer, which separates them from the content.
  expect(elements.filter(({ layer }) => layer).map(({ name }) => name)).toEqual([
    "Panel",
    "Logo",
    HOUSE.footer,
    "Page number",
  ]);
  // The page number keeps its "{page}" token and the source line its bare prefix, as no value was
  // given for either.
  expect(elements.map(elementPlainText).filter(Boolean)).toEqual([
    HOUSE.footer,
    "{page}",
    "Fleet",
    "New",
    "Comment",
    "Source: ",
  ]);
  expect(elementsOfKind(elements, "text").find(({ role }) => role === "title")).toMatchObject({
    ...HOUSE.titleFrame,
    style: { fontFamily: HOUSE.heading, fontSize: HOUSE.titleSize },
  });
  expect(style.mapping?.filter(({ templateId }) => templateId === template.id)).toHaveLength(4);
  // The stage is found by its position, so this index depends on the order of the pipeline's
  // stages. "(derived)" is there because no agent was given.
  expect(style.pipeline?.stages[4].result).toBe(`${style.slideTemplates.length} templates (derived)`);
});

test("the agent sees a contact sheet, and its names and fixes are taken", async () => {
  // The box fits on the slide as given, so its y comes through the clamping unchanged.
  const fixes = [{ add: "table", x: 40, y: 400, w: 300, h: 60 }];
  const { agent, questions } = templateAgent(
    JSON.stringify({ name: " Harbour page ", usage: "For ports", fixes }),
  );
  const style = await learnStyle(
    newStyle(),
    [houseSource("Review", SECTIONS)],
    agent,
    runOptions({ renderPng }),
  );

  const [first, second] = style.slideTemplates;
  // The agent answers each question with the same name: the first template gets it trimmed, the
  // second with a number added.
  expect([first.name, first.usage, second.name]).toEqual(["Harbour page", "For ports", "Harbour page 2"]);
  // Added elements go to the end of the slide, hence at(-1).
  expect(first.slide.elements.at(-1)).toMatchObject({ intent: "table", y: 400 });
  expect(logOf(style)).toContain('slideTemplates: "Harbour page" from 4 slides, 1 fix');

  const asked = questions.find(({ prompt }) => prompt.includes("Chart types: stackedBar."));
  expect(asked?.prompt).toContain(
    "\n4 slides share one layout. The image is a contact sheet of 4 of them.\n",
  );
  // Chrome is listed and numbered like the rest, although fixes to it are skipped.
  expect(asked?.prompt).toContain("\n1. shape rect (layout chrome) x0 y0 w960 h12\n");
  // The taken names are the last line of the prompt, which the `$` checks.
  expect(questions[1].prompt).toMatch(/\nNames already taken, pick a different one: Harbour page\.$/);
  expect(await loadImage(asked?.images[0] ?? "")).toMatchObject({ width: 1456, height: 548 });
});

test.each([
  ["can't be drawn", () => Promise.reject(new Error("No fonts"))],
  ["can't be read", async () => "data:image/png;base64,AAAA"],
])("where slides %s and the agent talks prose, templates are derived", async (_, brokenPng) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { agent, questions } = templateAgent("A fine layout.");
  const style = await learnStyle(newStyle(), [houseSource()], agent, runOptions({ renderPng: brokenPng }));

  expect(style.pipeline?.status).toBe("done");
  // Without a readable rendering the question neither mentions nor carries a contact sheet.
  expect(questions[0]).toEqual({ prompt: expect.not.stringContaining("contact sheet"), images: [] });
  expect(logOf(style).at(-1)).toMatch(/^slideTemplates: ".+" from \d slides?, derived$/);
});

test("a pasted chart becomes a chart placeholder, and its colours the style's", async () => {
  const deck = houseDeck();
  for (const slide of deck.slides) {
    // Chart and bullets both give way to a picture in one frame, far larger than the least area
    // that is asked about.
    slide.elements = slide.elements.map((element) =>
      element.id === "chart" || element.id === "bullets" ? picture(slide.id, [40, 130, 560, 320]) : element,
    );
  }
  const colors = ["#aa2200", "#0044cc"];
  // The entry has no "n", so its place in the reply makes it picture 1.
  const { agent } = templateAgent(
    "{}",
    JSON.stringify({ pictures: [{ class: "chart", chart: { type: "line", colors } }] }),
  );
  const style = await learnStyle(
    newStyle(),
    [{ name: "D", kind: "deck", deck }],
    agent,
    runOptions({ renderPng }),
  );

  const placeholders = style.slideTemplates.flatMap(({ slide }) =>
    elementsOfKind(slide.elements, "placeholder"),
  );
  // An array must match in length too, so this is the only placeholder in all the templates.
  expect(placeholders).toMatchObject([{ intent: "chart", label: "Chart: line" }]);
  expect(logOf(style)).toContain("slideTemplates: 1 picture read as a chart");
  expect(style.elements.chart.seriesColors).toEqual(colors);
});

test("a resumed run builds only the missing templates; a fresh one all again", async () => {
  const reports: Style[] = [];
  const options = runOptions({ renderPng, onUpdate: (style) => reports.push(style) });
  const whole = await learnStyle(newStyle(), [houseSource()], null, options);
  // A report from the middle of the run, with two templates built, stands for an interrupted run.
  const stored = reports.find(({ slideTemplates }) => slideTemplates.length === 2) ?? whole;
  const { agent, questions } = templateAgent("{}");

  const resumed = await learnStyle(stored, [], agent, options);
  expect(resumed.slideTemplates.slice(0, 2)).toEqual(stored.slideTemplates);
  // One question for each template still missing; the two stored ones are not asked about again.
  expect(questions).toHaveLength(whole.slideTemplates.length - 2);

  // The resumed style is finished, so learning from it starts over instead of continuing.
  const again = await learnStyle(resumed, [], null, options);
  expect(again.slideTemplates.map(({ name }) => name)).toEqual(whole.slideTemplates.map(({ name }) => name));
});
