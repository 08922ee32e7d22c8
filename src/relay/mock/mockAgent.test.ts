/*
 * Runs the scripted provider through a test relay and checks the tool calls it makes and how its
 * runs end. `ask` connects a client for one run, answers the tools from a table, and returns the
 * calls in order with the last event. The cases cover the markers, the steps of the deck flow,
 * style learning and the feedback on Google slides. As many steps are chosen by phrases, their
 * prompts are built with the same helpers and constants that the agent's prompts use.
 */
import { afterAll, expect, test } from "vitest";
import {
  buildSlideOpening,
  LAID_OUT_PHRASE,
  LEARNING_OPENINGS,
  pipelineImageMention,
  STEP_OPENINGS,
  slidePlanLine,
  storylineOpening,
} from "../../agent/prompts/stepOpenings";
import type { AgentSurface, RunRequest } from "../../agent/protocol";
import { textResult } from "../../agent/tools/toolTypes";
import { fieldsOf } from "../../base/fieldsOf";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { websiteProfilePrompt } from "../../deck/profile";
import { startTestRelay } from "../../testing/testRelay";
import { MOCK_DUMBBELL, MOCK_DUMBBELL_RECORDS, slideContent } from "./cannedContent";

/**
 * One relay serves all tests in this file, so each call of `ask` brings its own client and its own
 * list of calls.
 */
const relay = await startTestRelay({ mock: true, detect: async () => [] });
afterAll(() => relay.close());

/** `answers` holds each tool's answer; other tools answer "ok". */
async function ask(
  request: Partial<RunRequest>,
  answers: Record<string, unknown> = {},
  surface: AgentSurface = "studio",
) {
  const calls: [string, unknown][] = [];
  const client = await relay.connect({
    surface,
    // Calls are recorded before they are answered, so the list shows their order.
    perform(tool, args) {
      calls.push([tool, args]);
      return textResult(answers[tool] ?? "ok");
    },
  });
  const last = (await client.run({ mode: "build", ...request })).at(-1);
  // A run that ends in an error has no text here; such cases look at `last` instead.
  const text = last?.type === "run.done" ? last.text : "";
  return {
    last,
    text,
    calls,
    tools: calls.map(([tool]) => tool),
    // Gives the arguments of the first call only. Where a tool is called more than once, use
    // `calls`.
    argsOf: (name: string) => calls.find(([tool]) => tool === name)?.[1],
  };
}

/**
 * Builds the full arguments of an `apply_ops` call on slide s1. The order of the pairs matters,
 * since arrays are compared in order.
 */
const textOps = (...changes: [string, string][]) => ({
  ops: changes.map(([elementId, text]) => ({
    op: "updateElement",
    slideId: "s1",
    elementId,
    patch: { text },
  })),
});

// Each row pairs a request with the fields its last event must hold. The row with two tools shows
// that an unknown one ends the run with an error, although the call before it went through. The
// row with an image has no marker: the image alone brings that answer.
test.each<[Partial<RunRequest>, object]>([
  [{ prompt: "@@mock-error usage_limit" }, { code: "usage_limit", resetsAt: expect.any(Number) }],
  [{ prompt: "@@mock-error auth" }, { code: "auth" }],
  [{ prompt: "@@mock-error fail" }, { message: "Mock failure" }],
  [{ prompt: "@@mock-system" }, { text: expect.stringContaining("Plovinta") }],
  [{ prompt: '@@mock [{"tool":"get_deck"},{"tool":"nope"}]' }, { message: 'nope: Unknown tool "nope"' }],
  [{ images: [{ mimeType: "image/png", data: "AAAA" }] }, { text: "mock saw (1 images)" }],
  [{ mode: "write", context: { text: " Old " } }, { text: "Rewritten: Old" }],
  [
    { mode: "write", prompt: websiteProfilePrompt("https://www.nordhavn.dk/en") },
    { text: expect.stringContaining('"name":"Nordhavn"') },
  ],
])("%j", async (request, last) => {
  expect((await ask(request)).last).toMatchObject(last);
});

// Checks the sample charts against the parser of the chart tool, so that a change to either one
// shows up here.
test("its charts are input that the chart tool accepts", async () => {
  const { argsOf } = await ask({ prompt: "A revenue chart" }, { get_deck: { slides: [{ id: "s1" }] } });
  // The slide's id is not part of the chart's input and is split off before parsing.
  const { slideId, ...added } = fieldsOf(argsOf("add_chart"));
  expect(slideId).toBe("s1");
  const onSlides = ["chart-comments", "bridge", "timeline"].map(
    (id) => fieldsOf(slideContent(id, "", [])).chart,
  );
  const custom = {
    chart_type: "custom",
    records: MOCK_DUMBBELL_RECORDS,
    vega_lite: JSON.stringify(MOCK_DUMBBELL),
  };
  for (const chart of [added, ...onSlides, custom]) expect(() => parseCreateChartInput(chart)).not.toThrow();
});

test("on Home, a wish for a deck starts the flow", async () => {
  const prompt = "A board update on pricing";
  // `toEqual` on the whole list also proves that the deck is not read and no chart is added once
  // the flow has started.
  expect((await ask({ prompt, context: { origin: "home" } })).calls).toEqual([
    ["start_deck_flow", { brief: prompt }],
  ]);
});

test("it writes the storyline, and lays out every other slide", async () => {
  const get_slide = { elements: [{ id: "notes", text: " Raise prices " }] };
  const storyline = await ask({ prompt: `${storylineOpening("s1")} Then…` }, { get_slide });
  expect(storyline.argsOf("apply_ops")).toEqual(
    textOps(["notes", "Situation: Raise prices\nAnswer first, then the arguments, then next steps."]),
  );

  // The storyline slide must be skipped, and the blank line between A and B must not count as a
  // bullet. That leaves two bullets for three blocks, so the third takes its default, "Prize".
  const slides = [
    { kind: "storyline" },
    { id: "s1", title: "T", archetype: "summary3", elements: [{ role: "bullets", text: "A\n\nB" }] },
  ];
  // `slice(1)` leaves out the call that reads the deck. Exactly two calls must remain, as the
  // arrays have to be equally long.
  expect(
    (await ask({ prompt: STEP_OPENINGS.wireframe }, { get_deck: { slides } })).calls.slice(1),
  ).toMatchObject([
    [
      "apply_archetype",
      { slideId: "s1", wireframe: true, content: { block1: "A", block2: "B", block3: "Prize" } },
    ],
    ["apply_ops", { ops: [{ op: "setDeck", patch: { phase: "wireframe" } }] }],
  ]);
});

// The layout has two sections, but its steps name only the first, so "Next" gets an agenda and a
// divider and no content slide. The purpose "2 points" must yield two bullets, and the slide from
// t-2 takes the archetype "bridge" from its template.
test("its outline follows the style's deck layout", async () => {
  const steps = [
    { kind: "cover", templateId: "t-cover" },
    { kind: "chart-with-comments", purpose: "2 points", templateId: "t-1" },
    { section: "Now", purpose: "Costs", templateId: "t-2" },
  ];
  const deckLayout = { id: "d", sections: ["Now", "Next"], steps, agendaRepeats: true, dividers: true };
  const answers = {
    get_deck: { style: { deckLayout } },
    list_slide_templates: { templates: [{ id: "t-2", archetype: "bridge" }] },
  };
  expect((await ask({ prompt: STEP_OPENINGS.outline }, answers)).argsOf("set_outline")).toMatchObject({
    deckTemplateId: "d",
    slides: [
      { kind: "cover", templateId: "t-cover" },
      { kind: "agenda", bullets: ["Now", "Next"] },
      { kind: "section-divider", title: "Now" },
      {
        title: "2 points in Now",
        bullets: ["Point 1 for Now", "Point 2 for Now"],
        topic: "chart with",
        templateId: "t-1",
      },
      { title: "Costs in Now", topic: "content", archetype: "bridge" },
      { kind: "agenda", section: "Next" },
      { kind: "section-divider", title: "Next" },
      { kind: "end", title: "Thank you" },
    ],
  });
});

// The budget holds a "; " outside quotes and the text of c1 holds one inside them, together with
// escaped quotes. Neither may split a part. t3 is not marked as a template sample, so the user's
// text there must stay.
test("it fills a laid-out slide in place, whatever budgets and texts its prompt lists", async () => {
  const budget = "[<= 2 lines, ~80 chars; the company writes 5-9 words here, aim for that]";
  const prompt = [
    buildSlideOpening(1, 3, "s1"),
    slidePlanLine({ title: "Prices carry the margin" }),
    `It was ${LAID_OUT_PHRASE}.`,
    `- text t1 (title) ${budget} still template sample: "Sample"`,
    '- text t2 (body) still template sample: "Sample"',
    '- text t3 (body): "The user\'s own"',
    `- steps component, 2 item(s): c1 head ${budget} "One; \\"two\\""; c2 head "Three"`,
  ].join("\n");
  const elements = [
    { id: "src", kind: "text", role: "source" },
    { id: "ch", kind: "chart" },
  ];
  // The status is not "wireframe", so it is the phrase in the prompt that makes the step fill the
  // slide in place.
  const { tools, argsOf } = await ask({ prompt }, { get_slide: { status: "generating", elements } });
  expect(tools).toEqual(["get_slide", "update_chart", "apply_ops", "render_slide"]);
  expect(argsOf("apply_ops")).toEqual(
    textOps(
      ["t1", "Prices carry the margin"],
      ["t2", "**Lead** filled text"],
      ["c1", "Filled item"],
      ["c2", "Filled item"],
      ["src", "Source: mock data"],
    ),
  );
});

// Both slides have a title and notes. The wording of the note and the slide's status decide which
// of the two is edited.
test.each([
  ["Shorter, please", "built", textOps(["title", "One two three four"])],
  ["Add a point", "outline", textOps(["notes", "First\nAdded point"])],
])("it answers the note '%s'", async (text, status, ops) => {
  const elements = [
    { id: "title", role: "title", text: "One two three four five" },
    { id: "notes", text: "First" },
  ];
  const answers = {
    read_stickers: [{ slideId: "s1", stickerId: "n1", text }],
    get_slide: { status, elements },
  };
  // `slice(2)` leaves out the reading of the stickers and of the slide.
  expect((await ask({ prompt: STEP_OPENINGS.iterate }, answers)).calls.slice(2)).toEqual([
    ["apply_ops", ops],
    ["resolve_sticker", { slideId: "s1", stickerId: "n1", reply: "Done" }],
  ]);
});

// Only the prompt that mentions a pipeline image may lead to a tool call. The writing prompt lists
// four sentences and the reply must hold three rules, since `toMatchObject` also compares the
// length of arrays.
test.each<[string, object, string[]]>([
  [
    `${LEARNING_OPENINGS.slideTemplates}\nClosest built-in archetype: two-charts. See ${pipelineImageMention("pi3")}`,
    { name: "Two charts layout", usage: "Use for two charts slides" },
    ["get_pipeline_image"],
  ],
  [
    `${LEARNING_OPENINGS.deckTemplates}\nGroup 1 (VDD Acme).\n1. Cover\n2. Chart\nGroup 2 (Misc).\n1. Cover\nsuch as "Steering committee"`,
    [{ name: "Vendor due diligence", purposes: ["Step 1", "Step 2"] }, { name: "Deck type 2" }],
    [],
  ],
  [
    `${LEARNING_OPENINGS.writing}\n- A\n- B\n- C\n- D`,
    { rules: [{ good: "A" }, { good: "B" }, { good: "C" }] },
    [],
  ],
])("it answers style learning: %s", async (prompt, reply, expectedTools) => {
  const { text, tools } = await ask({ prompt, mode: "write" });
  // Parsing the text shows that the answer is bare JSON, with no words around it.
  expect([JSON.parse(text), tools]).toMatchObject([reply, expectedTools]);
});

// The chart lies at x 0, yet the texts must align at 30, as only texts count for the edge. The
// title changes twice, for its text and for its place. "Nice!" asks for nothing, so n3 must not be
// resolved.
test("it plans fixes for the feedback on a Google slide", async () => {
  const range = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };
  const elements = [
    { id: "t", kind: "text", role: "TITLE", x: 40, y: 1, w: 2, h: 3 },
    { id: "b", kind: "text", x: 30, y: 4, w: 5, h: 6 },
    { id: "c", kind: "chart", x: 0, model: { spec: { annotations: [{ type: "cagr", ...range }] } } },
  ];
  const notes = ["New title", "Align these", "Delta instead", "Nice!"].map((text, index) => ({
    id: `n${index}`,
    text,
  }));
  const { argsOf } = await ask(
    { prompt: "Fix the feedback" },
    { slides_read_feedback: { feedback: true, elements, notes } },
    "slides",
  );
  expect(argsOf("slides_apply_fix")).toMatchObject({
    changes: [
      { op: "text", id: "t", notes: ["n0"] },
      { op: "rect", id: "t", x: 30, y: 1 },
      { op: "rect", id: "b", x: 30, y: 4 },
      {
        op: "chart",
        id: "c",
        args: { ops: [{ path: "/spec/annotations", value: [{ type: "delta", ...range }] }] },
      },
    ],
    resolved: ["n0", "n1", "n2"],
  });
});
