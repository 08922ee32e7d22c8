// Laying a whole slide out, from a built-in archetype or from one of the style's templates.

import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { errorMessage } from "../../base/errorMessage";
import { isRecord } from "../../base/fieldsOf";
import { unlessEmpty } from "../../base/lists";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { type Fields, fail } from "../../chartInput/inputChecks";
import type { ChartElement, Deck, Slide, SlideElement } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind, slideBullets } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { DECK_ARCHETYPES } from "../archetypes/deckArchetypes";
import {
  assignData,
  type DataElement,
  mergeEditedElements,
  movedTo,
  ownData,
} from "../archetypes/mergeEdits";
import { layOutArchetype, SAMPLE_SOURCE } from "../archetypes/renderArchetype";
import { type ArchetypeContent, getArchetype, SLIDE_ARCHETYPES } from "../archetypes/slideArchetypes";
import { isFrameKind } from "../slideKinds";
import { fillSlideTemplate } from "../templates/fillSlideTemplate";
import { deckSections } from "../templates/outlineContent";
import { preparedTemplate, runningLabelOf } from "../templates/preparedTemplate";
import { templateBrief } from "../templates/templateBrief";
import { chartInputs, type TemplateContent, textsOf } from "../templates/templateContent";
import { dataSlotOf } from "../templates/templateParts";
import { elementSummary } from "./deckSummary";
import { iconCheck } from "./knownIcons";
import { parseContent, requireText, withoutFields } from "./toolArguments";
import type { ToolCall } from "./toolCall";

const contentFormat = {
  common:
    "title (full-sentence action title) and source (e.g. 'Source: management accounts, 2025') are keys of content next to the slot names",
  text: "string, 1-3 short sentences",
  bullets: "string[], 3-4 items of at most 12 words",
  chart: "add_chart input without slideId/frame (chart_type, table, unit, highlight, annotations)",
  table: "{ rows: string[][], header?: true } first row is the header; keep cells short",
  kpis: "{ value: string, label: string }[], 2-4 tiles",
  steps: "string[] of 'Heading\\nOne-line detail', 3-5 steps",
  icons:
    "icon-list only: content.icons is string[] of Tabler icon ids parallel to items, e.g. tb:truck, tb:chart-line, tb:users, tb:lock, tb:bolt",
};

/**
 * Shared by both ways of laying out a slide: the note goes out only together with a non-empty
 * `overflow` list, so "these boxes" has something to refer to.
 */
const OVERFLOW_NOTE =
  "These boxes hold more text than fits even at 70% size: shorten the text or enlarge the box.";
const UNPLACED_CHART_NOTE =
  "The template has no place for a chart, so yours isn't on the slide: use add_chart.";
const unplacedNote = (keys: readonly string[]) =>
  `The template has no box for ${keys.join(" and ")}, so this isn't on the slide: add it with apply_ops.`;
const SAMPLE_NOTE = "These chart slots got unrelated sample data: give each a table with update_chart.";

export function listArchetypes(): ActionResult {
  // Each field is picked by name, so whatever else an archetype holds, such as `bare`, stays out
  // of the answer. A field the agent should see has to be added here.
  const slides = SLIDE_ARCHETYPES.map(({ id, name, description, slots }) => ({
    id,
    name,
    description,
    slots: slots.map(({ name, kind, label }) => ({ name, kind, label })),
  }));
  return textResult({ contentFormat, slides, decks: DECK_ARCHETYPES });
}

export async function listSlideTemplates(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  // A deck without a style and a style with an empty template list both fall through to the second
  // answer, which points to the archetypes.
  if (style?.slideTemplates.length) {
    return textResult({
      style: style.name,
      templates: style.slideTemplates.map((template) => templateBrief(preparedTemplate(template, style))),
    });
  }
  return textResult({
    templates: [],
    note: "This deck's style has no slide templates. Use list_archetypes.",
  });
}

export async function applySlideTemplate(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const withKnownIcons = await iconCheck(call);
  // Read after both awaits. Nothing below waits again, so the elements read here are the ones
  // replaced, with no other work in between.
  const slide = call.slide();
  const templateId = requireText(call.args.templateId, "templateId");
  const template = style?.slideTemplates.find(({ id }) => id === templateId);
  if (!style || !template) {
    // `||` instead of `??`, because a style without templates joins to an empty string, which
    // should also give the hint.
    const known = style?.slideTemplates.map(({ id }) => id).join(", ") || "none, call list_archetypes";
    fail(`unknown template "${templateId}". Known: ${known}`);
  }
  const wireframe = call.args.wireframe === true;
  const { section } = slide;
  // The call's content is spread last and wins over the slide's own words. With section "Market"
  // and no topic, both `tracker` and `topic` start as "Market"; without a section neither is set,
  // even if the slide has a topic.
  const content = {
    ...(section && { tracker: section, topic: slide.topic ?? section }),
    ...parseContent(call.args.content),
  };
  const prepared = preparedTemplate(template, style, runningLabelOf(call.deck));
  const filled = fillSlideTemplate(prepared, content, style, { wireframe });
  // Boxes that the given content left empty, in the form `assignData` takes: the box id as key,
  // its intent as kind. The same ids serve as keys for `withOwnData` below.
  const open = filled.elements.flatMap((place) =>
    place.kind === "placeholder" && filled.unfilled.includes(place.id)
      ? [{ key: place.id, kind: place.intent }]
      : [],
  );
  const own = assignData(open, ownData(slide));
  // Icons are checked before the slide's own data goes in, so elements kept from the slide don't
  // pass through this check.
  const { elements: drawn, notes } = withKnownIcons(filled.elements);
  const elements = withOwnData(drawn, own, ({ id }) => id);
  // Read from the final elements, where a box that received own data is no longer a placeholder.
  // Data slots and ids already in `filled.unfilled` are skipped, so no box is reported twice.
  const openPictures = elementsOfKind(elements, "placeholder").flatMap((place) =>
    dataSlotOf(place) || filled.unfilled.includes(place.id) ? [] : place.id,
  );
  // Judged on `filled.elements`, not `elements`: the question is whether the template offers a
  // place, and a chart kept from the slide would blur that.
  const hasOpenChart =
    chartInputs(content).length > 0 && !filled.elements.some((element) => dataSlotOf(element) === "chart");
  const unplaced = unplacedContent(content, filled.elements);
  const { archetype, kind } = template;
  // `background` is named even when the template has none, so that one from an earlier layout
  // doesn't stay. `kind` is named only when the template has one; otherwise the slide's kind is
  // left alone.
  replaceLayout(call, slide, elements, {
    archetype,
    templateId,
    background: template.slide.background ?? null,
    ...(kind && { kind }),
  });
  // `removedEdits` compares with `slide` as it was read before the replacement, so this relies on
  // `call.apply` leaving that object unchanged.
  return textResult({
    slideId: slide.id,
    elements: elements.map(({ id }) => id),
    unfilled: unlessEmpty([...filled.unfilled.filter((id) => !own.has(id)), ...openPictures]),
    removed: removedEdits(slide, elements),
    ...(filled.overflow.length > 0 && { overflow: filled.overflow, note: OVERFLOW_NOTE }),
    notes: unlessEmpty([
      ...filled.notes,
      ...notes,
      ...(hasOpenChart ? [UNPLACED_CHART_NOTE] : []),
      ...(unplaced.length > 0 ? [unplacedNote(unplaced)] : []),
    ]),
  });
}

/** The keys of words and tables for which the template has no box. */
function unplacedContent(content: TemplateContent, elements: readonly SlideElement[]): string[] {
  const roles = elementsOfKind(elements, "text").map(({ role }) => role);
  // Maps a content key to the text role that would show it. `comments` shares the role of
  // `bullets`, so a template with a bullets box reports neither as unplaced.
  const boxes = { subtitle: "subtitle", bullets: "bullets", comments: "bullets", source: "source" } as const;
  const unplaced = (["subtitle", "bullets", "comments", "source"] as const).filter(
    (key) => textsOf(content[key]).length > 0 && !roles.includes(boxes[key]),
  );
  const isTableOpen = isRecord(content.table) && !elements.some((box) => dataSlotOf(box) === "table");
  return isTableOpen ? [...unplaced, "table"] : unplaced;
}

export async function applyArchetype(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const withKnownIcons = await iconCheck(call);
  const slide = call.slide();
  const archetype = requireText(call.args.archetype, "archetype");
  const { slots, bare } =
    getArchetype(archetype) ??
    fail(`unknown archetype "${archetype}". Known: ${SLIDE_ARCHETYPES.map(({ id }) => id).join(", ")}`);
  const { section } = slide;
  // The slide's title and source are only defaults: a call that gives its own replaces them.
  const content = { ...wordsOf(slide), ...parseContent(call.args.content) };
  // Null counts as not given, so `chart: null` opens that slot to data already on the slide. An
  // empty string or list counts as given.
  const open = slots.filter(({ name }) => content[name] === undefined || content[name] === null);
  const own = assignData(
    open.map(({ name, kind }) => ({ key: name, kind })),
    ownData(slide),
  );
  // Elements under a table are placed by its length.
  const ownRows = [...own].flatMap(([name, element]) =>
    element.kind === "table" ? [[name, { rows: element.rows }]] : [],
  );
  const { elements: rendered, overflow } = layOutArchetype(
    archetype,
    { ...content, ...Object.fromEntries(ownRows) },
    {
      theme: call.deck.theme,
      palette: call.chartPalette(style),
      textLooks: style?.elements.text,
      wireframe: call.args.wireframe === true,
      section,
      sections: trackerSections(call.deck),
      pageNumber: "{page}",
    },
  );
  // The slide's own title and source line say these, unless two charts have to be told apart.
  const captions = elementsOfKind(rendered, "chart").length > 1 ? ["footnote"] : ["title", "footnote"];
  // Names of the charts still showing sample data: those that got neither the slide's own data nor
  // a usable input.
  const sampleCharts: string[] = [];
  const chartNotes: string[] = [];
  const filled = rendered.map((element) => {
    // A slot with own data is passed over, since `withOwnData` replaces its chart later. Without
    // this it would be listed as a sample.
    if (element.kind !== "chart" || own.has(element.name ?? "")) return element;
    const value = element.name ? content[element.name] : undefined;
    // With one chart on the slide, title and footnote are both dropped from its input; with two,
    // only the footnote is, and each keeps its title. Content that is no record builds nothing and
    // leaves the sample.
    const chart = isRecord(value)
      ? slotChart(call, element, withoutFields(value, ...captions), style, (note) =>
          chartNotes.push(`content.${element.name}: ${note}`),
        )
      : undefined;
    if (!chart) sampleCharts.push(element.name ?? element.id);
    return chart ?? element;
  });
  const { elements: drawn, notes } = withKnownIcons(filled);
  const merged = mergeEditedElements(drawn, slide.elements);
  // Own data goes in after the merge, because `withOwnData` compares ids with the list it is given
  // and must see the one that ends up on the slide.
  const elements = withOwnData(merged, own, ({ name }) => name ?? "");
  // The slide's kind is cleared when `isFrameKind` and the archetype's `bare` disagree. A slide
  // without a kind gets no `kind` in the patch.
  replaceLayout(call, slide, elements, {
    archetype,
    // Otherwise parts of a company's template would still be drawn.
    templateId: null,
    background: null,
    ...(slide.kind && isFrameKind(slide.kind) !== bare && { kind: null }),
  });
  return textResult({
    slideId: slide.id,
    elements: elements.map(({ id }) => id),
    removed: removedEdits(slide, elements),
    ...(overflow.length > 0 && { overflow, note: OVERFLOW_NOTE }),
    ...(sampleCharts.length > 0 && { sampleCharts, note: SAMPLE_NOTE }),
    notes: unlessEmpty([...chartNotes, ...notes]),
  });
}

/** The texts that a slide keeps unless its new layout gets others. */
function wordsOf({ elements }: Slide): ArchetypeContent {
  const texts = elementsOfKind(elements, "text");
  // The first text of each role counts. A missing one gives undefined, which leaves the slot open
  // in `applyArchetype`.
  const [title, source] = ["title", "source"].map((role) => texts.find((each) => each.role === role)?.text);
  // An earlier layout's sample source line is dropped here, so it isn't carried on as if it were
  // the slide's own.
  return { title, source: source === SAMPLE_SOURCE ? undefined : source };
}

/** The sections of the deck's type, unless the deck has others, as in another language. */
function trackerSections(deck: Deck): readonly string[] | undefined {
  const usual = DECK_ARCHETYPES.find(({ id }) => id === deck.archetype)?.sections;
  const own = deckSections(deck);
  // With usual sections A, B, C, a deck using A and C gets all three, while one using A and D gets
  // just its own. A deck without sections gets the usual ones; an unknown deck archetype gives
  // undefined.
  return !usual || own.every((section) => usual.includes(section)) ? usual : own;
}

function withOwnData(
  elements: readonly SlideElement[],
  own: ReadonlyMap<string, DataElement>,
  keyOf: (place: SlideElement) => string,
): SlideElement[] {
  return elements.map((place) => {
    const element = own.get(keyOf(place));
    if (!element) return place;
    // Ids have to stay unique on the slide. Chart "c1" moved to place "p4" keeps "c1", unless
    // another element of the list already has that id; then it becomes "p4".
    const isTaken = elements.some((other) => other !== place && other.id === element.id);
    return { ...movedTo(element, place), id: isTaken ? place.id : element.id };
  });
}

/** Elements that the user had made or edited, and that the new layout neither keeps nor repeats. */
function removedEdits({ elements: before }: Slide, after: readonly SlideElement[]) {
  // Ids and texts share one set, so an edited title that returns word for word under a new id
  // counts as kept.
  const kept = new Set(after.flatMap((element) => [element.id, elementPlainText(element)]));
  const isGone = (element: SlideElement) => {
    const words = elementPlainText(element);
    // An element without words is judged by its id alone; otherwise its empty text would match
    // that of any other wordless element.
    return element.edited && !kept.has(element.id) && (words === "" || !kept.has(words));
  };
  return unlessEmpty(before.filter(isGone).map(elementSummary));
}

/** The slot's chart with the input that `update_chart` builds on. A wireframe keeps its sample and says why. */
function slotChart(
  call: ToolCall,
  drawn: ChartElement,
  given: Fields,
  style: Style | undefined,
  onNote: (note: string) => void,
): ChartElement | undefined {
  try {
    const { table, spec, notes } = call.buildChart(parseCreateChartInput(given), style, drawn);
    notes.forEach(onNote);
    const chartInput = withoutFields(given, "chart_type", "table");
    // Id, name, frame and size come from the drawn chart, so the result still fits its slot and
    // can be found by slot name.
    return { ...drawn, table, spec: { ...spec, size: drawn.spec.size }, chartInput };
  } catch (error) {
    // Outside a wireframe the error ends the whole call. This happens before `replaceLayout`, so
    // the old layout stays.
    if (call.args.wireframe !== true) throw error;
    onNote(errorMessage(error));
    // Undefined makes the caller keep the sample chart and list it, in addition to the note just
    // given.
    return undefined;
  }
}

function replaceLayout(call: ToolCall, slide: Slide, elements: SlideElement[], fields: Fields): void {
  const { id: slideId } = slide;
  const status = call.args.wireframe === true ? "wireframe" : "built";
  // Bullets are saved as `points` only while the slide is an outline, read from its elements
  // before they are replaced. The status then changes, so laying it out again doesn't overwrite
  // them.
  const points = slide.status === "outline" && { points: slideBullets(slide) };
  // `status` stands last in the patch, so nothing in `fields` can override it.
  call.apply([
    { op: "setElements", slideId, elements },
    { op: "updateSlide", slideId, patch: { ...fields, ...points, status } },
  ]);
}
