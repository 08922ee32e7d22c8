/*
 * Plays the steps of the deck flow through tool calls, with sample content. `studioFlow` picks the
 * step by phrases in the prompt, fetches the slide first if the step concerns a single one, and
 * returns a short answer once the step's calls are through. No state is kept here: each step reads
 * the deck or slide again through the tools. Changes to texts go out as operations built by
 * `setText`, while new layouts go through `apply_archetype`.
 */
import {
  BUILD_SLIDE_OPENING,
  COMPONENT_LINES,
  LAID_OUT,
  SLIDE_PLAN_LINE,
  STEP_OPENINGS,
  STORYLINE_OPENING,
  TEMPLATE_SAMPLE_LINES,
} from "../../agent/prompts/stepOpenings";
import { fieldsOf, isRecord, listOf } from "../../base/fieldsOf";
import { type Fields, jsonFields, recordsOf, textOf } from "../outsideData";
import { MOCK_OUTLINE, MOCK_SOURCE, MOCK_UNIT, slideContent } from "./cannedContent";
import type { MockTools } from "./mockClient";
import { styledOutline } from "./styledOutline";

const USUAL_ARCHETYPE = "chart-comments";
const QUOTED_OR_BRACKETED = /"(?:[^"\\]|\\.)*"|\[[^\]]*\]/g;

interface SeenSlide {
  id: string;
  status: string;
  elements: Fields[];
}

/** Performs the step of the deck flow that a prompt asks for, and returns its answer; undefined for other prompts. */
export async function studioFlow(prompt: string, tools: MockTools): Promise<string | undefined> {
  const storylineId = STORYLINE_OPENING.exec(prompt)?.[1];
  if (storylineId) return writeStoryline(await getSlide(storylineId, tools), tools);
  if (prompt.includes(STEP_OPENINGS.outline)) return setOutline(tools);
  if (prompt.includes(STEP_OPENINGS.wireframe)) return buildWireframe(tools);
  const slideId = BUILD_SLIDE_OPENING.exec(prompt)?.[1];
  if (slideId) return buildSlide(await getSlide(slideId, tools), prompt, tools);
  return prompt.includes(STEP_OPENINGS.iterate) ? resolveStickers(tools) : undefined;
}

/**
 * The notes serve as both source and target: the brief is read from them, then replaced by a text
 * that starts with it.
 */
async function writeStoryline(slide: SeenSlide, tools: MockTools) {
  const brief = textOf(notesOf(slide)?.text).trim();
  const text = `Situation: ${brief}\nAnswer first, then the arguments, then next steps.`;
  await tools.call("apply_ops", { ops: [setText(slide, "notes", text)] });
  return "Storyline written.";
}

/**
 * A style with a deck layout gets an outline built from that layout and the slide templates.
 * Without one, the fixed outline is sent and the templates are not read.
 */
async function setOutline(tools: MockTools) {
  const { deckLayout } = fieldsOf(fieldsOf(await tools.read("get_deck")).style);
  if (isRecord(deckLayout)) {
    const title = "Mock styled deck";
    const templates = recordsOf(fieldsOf(await tools.read("list_slide_templates")).templates);
    const slides = styledOutline(title, deckLayout, templates);
    await tools.call("set_outline", { title, deckTemplateId: deckLayout.id, slides });
  } else await tools.call("set_outline", MOCK_OUTLINE);
  return "Outline set.";
}

/**
 * The phase changes last, so a call that fails on a slide leaves the deck in its earlier phase.
 */
async function buildWireframe(tools: MockTools) {
  for (const slide of recordsOf(fieldsOf(await tools.read("get_deck")).slides)) {
    if (slide.kind === "storyline") continue;
    const archetype = textOf(slide.archetype) || USUAL_ARCHETYPE;
    // An outline slide keeps its bullets as lines of one text. Blank lines are dropped, so
    // "A\n\nB" gives two bullets.
    const bullets = textOf(recordsOf(slide.elements).find(({ role }) => role === "bullets")?.text);
    const content = slideContent(archetype, textOf(slide.title), bullets.split("\n").filter(Boolean));
    await tools.call("apply_archetype", { slideId: slide.id, archetype, wireframe: true, content });
  }
  await tools.call("apply_ops", { ops: [{ op: "setDeck", patch: { phase: "wireframe" } }] });
  return "Wireframe built.";
}

async function buildSlide(slide: SeenSlide, prompt: string, tools: MockTools) {
  const plan = jsonFields(SLIDE_PLAN_LINE.exec(prompt)?.[1] ?? "");
  const title = textOf(plan.title);
  // A slide that already has a layout keeps it and gets new texts. Any other slide is laid out
  // from the archetype and bullets of the plan in the prompt.
  if (slide.status === "wireframe" || LAID_OUT.test(prompt))
    await fillInPlace(slide, title || "Title", prompt, tools);
  else {
    const archetype = textOf(plan.archetype) || USUAL_ARCHETYPE;
    const content = slideContent(archetype, title || "Slide", listOf(plan.bullets).map(textOf));
    await tools.call("apply_archetype", { slideId: slide.id, archetype, content });
  }
  await tools.call("render_slide", { slideId: slide.id });
  return "Slide built.";
}

/**
 * The prompt decides which texts to fill: those it lists as template samples, and the parts of
 * components. Source lines are found on the slide itself. All texts go out in one call, after the
 * charts have their unit.
 */
async function fillInPlace(slide: SeenSlide, title: string, prompt: string, tools: MockTools) {
  const samples = [...prompt.matchAll(TEMPLATE_SAMPLE_LINES)];
  const itemIds = [...prompt.matchAll(COMPONENT_LINES)].flatMap(([, parts]) => elementIdsOf(parts));
  const sources = slide.elements.filter(({ kind, role }) => kind === "text" && role === "source");
  const ops = [
    ...samples.map(([, id, role]) => setText(slide, id, role === "title" ? title : "**Lead** filled text")),
    ...itemIds.map((id) => setText(slide, id, "Filled item")),
    ...sources.map(({ id }) => setText(slide, id, MOCK_SOURCE)),
  ];
  for (const { id, kind } of slide.elements)
    if (kind === "chart")
      await tools.call("update_chart", { slideId: slide.id, elementId: id, unit: MOCK_UNIT });
  if (ops.length > 0) await tools.call("apply_ops", { ops });
}

/** A part's budget and its text may hold the "; " that separates parts. Items keep their numbers. */
function elementIdsOf(parts: string): string[] {
  // Quoted texts and bracketed budgets must go before the split. `c1 head "One; two"; c2 head
  // "Three"` then gives c1 and c2, where splitting first would yield a false part starting with
  // `two"`.
  return parts
    .replace(QUOTED_OR_BRACKETED, "")
    .split("; ")
    .filter((part) => !/\.number\b/.test(part))
    .map((part) => part.split(" ")[0])
    .filter(Boolean);
}

/**
 * The slide is read again for each sticker, so a second note on a slide works on the text that the
 * first one left. A sticker is resolved even if its note led to no edit.
 */
async function resolveStickers(tools: MockTools) {
  for (const { slideId, stickerId, text } of recordsOf(await tools.read("read_stickers"))) {
    const op = answerNote(await getSlide(textOf(slideId), tools), textOf(text));
    if (op) await tools.call("apply_ops", { ops: [op] });
    await tools.call("resolve_sticker", { slideId, stickerId, reply: "Done" });
  }
  return "Stickers resolved.";
}

/**
 * A note about a point adds a line to the notes of a slide in outline; on other slides it changes
 * the title, like any other note. "Shorter" keeps the first four words. Without a title text there
 * is nothing to edit, and the result is undefined.
 */
function answerNote(slide: SeenSlide, note: string) {
  const notes = notesOf(slide);
  if (slide.status === "outline" && notes && /point/i.test(note))
    return setText(slide, notes.id, `${textOf(notes.text)}\nAdded point`);
  const element = slide.elements.find(({ role }) => role === "title");
  const title = textOf(element?.text);
  if (!element || !title) return undefined;
  const shortTitle = title.split(/\s+/).slice(0, 4).join(" ");
  return setText(slide, element.id, /shorter/i.test(note) ? shortTitle : `${title} (Vazo Vivivozo)`);
}

/**
 * The id is the one asked for, not one taken from the answer.
 */
async function getSlide(slideId: string, tools: MockTools): Promise<SeenSlide> {
  const { status, elements } = fieldsOf(await tools.read("get_slide", { slideId }));
  return { id: slideId, status: textOf(status), elements: recordsOf(elements) };
}

function notesOf({ elements }: SeenSlide): Fields | undefined {
  return elements.find(({ id }) => id === "notes");
}

function setText(slide: SeenSlide, elementId: unknown, text: string) {
  return { op: "updateElement", slideId: slide.id, elementId, patch: { text } };
}
