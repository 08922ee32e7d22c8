// A scripted provider for development. It calls the surface's tools in fixed orders, and knows the prompts of the
// deck flow and of style learning by their phrases. Markers in a prompt steer it:
//   @@mock [{"tool": …, "args": …}]       calls these tools
//   @@mock-error usage_limit|auth|fail    fails in that way
//   @@mock-system                         answers with its system prompt
//   @@mock-chart                          turns the open chart into a custom one
import { WEBSITE_OPENING } from "../../agent/prompts/stepOpenings";
import { fieldsOf } from "../../base/fieldsOf";
import { recordsOf, textOf } from "../outsideData";
import type { AgentProvider, ProviderContext } from "../runs/providerContract";
import { MOCK_DUMBBELL, MOCK_DUMBBELL_RECORDS, MOCK_TABLE } from "./cannedContent";
import { studioFlow } from "./deckSteps";
import { fixSlidePlan } from "./fixSlidePlan";
import { connectTools, type MockTools } from "./mockClient";
import { companyProfileReply, pipelineReply } from "./styleReplies";

const DONE = "mock done";
const MOCK_TEXT = { text: "Mock text" };
const LIMIT_SECONDS = 7200;

/**
 * Markers take precedence over the usual answer, which is worked out only if they give undefined.
 * An error thrown on the way leaves before any text is emitted.
 */
export const mockProvider: AgentProvider = async (ctx, emit) => {
  const tools = await connectTools(ctx);
  const text = (await followMarkers(ctx, tools)) ?? (await answer(ctx, tools));
  emit.text(text);
  return { text };
};

/**
 * The order settles prompts that fit several cases: failures come first, and a request with images
 * is answered before the chart and tool markers are looked at.
 */
async function followMarkers({ prompt, system, images }: ProviderContext, tools: MockTools) {
  switch (/@@mock-error\s+(usage_limit|auth|fail)/.exec(prompt)?.[1]) {
    case "usage_limit":
      // The number after the bar is the time of the reset in Unix seconds, two hours from now.
      throw new Error(`usage limit reached|${Math.floor(Date.now() / 1000) + LIMIT_SECONDS}`);
    case "auth":
      throw new Error("Please run /login");
    case "fail":
      throw new Error("Mock failure");
  }
  if (prompt.includes("@@mock-system")) return system;
  if (images.length > 0) return `mock saw (${images.length} images)`;
  if (prompt.includes("@@mock-chart")) return drawDumbbell(tools);
  // The list must stand on one line, because the dot stops at a line end. It runs to the last "]"
  // of that line, so arguments may hold arrays.
  const steps = /@@mock\s+(\[.*\])/.exec(prompt)?.[1];
  if (!steps) return undefined;
  // The calls run one after another, and a failure keeps the later ones from being made.
  for (const { tool, args } of recordsOf(JSON.parse(steps))) await tools.call(textOf(tool), args);
  return DONE;
}

/** The first attempt holds an expression, which the chart tool must refuse. */
async function drawDumbbell(tools: MockTools): Promise<string> {
  const draw = (spec: object) =>
    tools.call("chart_update", {
      chart_type: "custom",
      label: "Dumbbell",
      records: MOCK_DUMBBELL_RECORDS,
      vega_lite: JSON.stringify(spec),
    });
  await tools.call("chart_get");
  const transform = [{ calculate: "datum.after - datum.before", as: "delta" }];
  // `allSettled` turns the expected refusal into a value, so the run can go on to the valid chart.
  // If the attempt is accepted, the run fails instead.
  const [attempt] = await Promise.allSettled([draw({ ...MOCK_DUMBBELL, transform })]);
  if (attempt.status === "fulfilled") throw new Error("chart_update accepted a spec with calculate");
  await draw(MOCK_DUMBBELL);
  return "mock chart done";
}

/**
 * The mode is checked before the surface, so a write request gets a text on any surface. What is
 * neither studio nor slides uses the docs tools.
 */
async function answer(ctx: ProviderContext, tools: MockTools): Promise<string> {
  if (ctx.mode === "write") return write(ctx, tools);
  if (ctx.surface === "studio") return workInStudio(ctx, tools);
  if (ctx.surface === "slides") return workInSlides(ctx, tools);
  await tools.call("docs_get_context");
  await tools.call("docs_insert_text", MOCK_TEXT);
  return DONE;
}

/**
 * Style learning is tried first, and only in the studio; then a website's profile. Anything else
 * counts as a rewrite of the context's text, or of the prompt if there is none: " Old " gives
 * "Rewritten: Old".
 */
async function write({ surface, prompt, context }: ProviderContext, tools: MockTools): Promise<string> {
  const learned = surface === "studio" ? await pipelineReply(prompt, tools) : undefined;
  if (learned) return JSON.stringify(learned);
  const website = WEBSITE_OPENING.exec(prompt)?.[1];
  if (website) return JSON.stringify(companyProfileReply(website));
  const { text } = fieldsOf(context);
  return `Rewritten: ${(typeof text === "string" ? text : prompt).trim()}`;
}

/**
 * Steps of the deck flow are played in build mode only. A prompt that is not one of them goes on
 * to the checks below.
 */
async function workInStudio({ mode, prompt, context }: ProviderContext, tools: MockTools): Promise<string> {
  const stepAnswer = mode === "build" ? await studioFlow(prompt, tools) : undefined;
  if (stepAnswer) return stepAnswer;
  const { origin, currentSlideId } = fieldsOf(context);
  if (origin === "home" && /\b(deck|presentation|storyline|board update)\b/i.test(prompt)) {
    await tools.call("start_deck_flow", { brief: prompt });
    return DONE;
  }
  const slides = recordsOf(fieldsOf(await tools.read("get_deck")).slides);
  // Without a current slide the first one is used. An empty deck then gives no id, and no chart is
  // added.
  const slideId = typeof currentSlideId === "string" ? currentSlideId : slides.at(0)?.id;
  // Only the first series goes in: revenue from 100 to 150, which bears out the 50% in the title.
  if (slideId && /chart|graph|plot|bar|revenue|growth/i.test(prompt))
    await tools.call("add_chart", {
      slideId,
      chart_type: "clusteredBar",
      title: "Revenue grew 50% in two years",
      table: { ...MOCK_TABLE, series: MOCK_TABLE.series.slice(0, 1) },
    });
  return DONE;
}

async function workInSlides({ prompt }: ProviderContext, tools: MockTools): Promise<string> {
  if (/feedback/i.test(prompt)) {
    const slide = fieldsOf(await tools.read("slides_read_feedback"));
    // The answer of the fixing tool becomes the text of the run. Without feedback, that tool is
    // not called.
    return slide.feedback ? tools.call("slides_apply_fix", fixSlidePlan(slide)) : "No feedback on this slide";
  }
  await tools.call("slides_get_context");
  await tools.call("slides_write_text", MOCK_TEXT);
  return DONE;
}
