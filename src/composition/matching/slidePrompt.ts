// The prompt for an agent that fills a slide laid out from one of the company's templates.

import { LAID_OUT_PHRASE, TEMPLATE_SAMPLE_MARK } from "../../agent/prompts/stepOpenings";
import { countNoun } from "../../base/words";
import { frameArea, roundedFrame, SLIDE_AREA } from "../../deck/components/geometry";
import type { ComponentKindId } from "../../deck/components/kinds";
import { titleBodyFrames } from "../../deck/model/planningSlides";
import type { Frame, Slide, SlideElement } from "../../deck/model/schemas";
import type { DeckTemplate, SlideTemplate, Style } from "../../deck/style/styleSchema";
import { isFrameKind, slideKindById, slideKindName } from "../slideKinds";
import { isTitleBox } from "../templates/preparedTemplate";
import {
  type ChartState,
  type ComponentState,
  type FillState,
  slideFillState,
  type TextState,
} from "../templates/slideFillState";
import { companyTable } from "../templates/tableLook";
import type { TextBudget, WordTarget } from "../templates/textBudgets";
import { writingRulesPrompt } from "./stylePrompts";
import { usualWords, withoutFullStop } from "./templateLines";

const PICTURE_RULES =
  "Pictures: a picture placeholder that you keep gets a label \"Photo: …\" naming the photo this deck needs there. Logos: write the brand's name as text, in the box's own look. Icons: every icon slot gets a real icon.";

/**
 * Kept free between the content area and the source line, in the slide's own units.
 */
const GAP_ABOVE_SOURCE = 6;

/** The components that slides most often need beside charts and bullets. */
const USUAL_COMPONENTS: readonly ComponentKindId[] = [
  "process-chevrons",
  "timeline",
  "card-row",
  "kpi-tiles",
  "numbered-list",
  "banner",
];

export function slidePrompt(
  slide: Slide,
  template: SlideTemplate,
  style: Style,
  deckTemplate?: DeckTemplate,
): string {
  // The slide's own kind goes before the template's, because a slide can be laid out from a
  // template of another kind.
  const kind = slide.kind ?? template.kind;
  // One template can serve several steps, so the section decides which one is meant; a step
  // without a section suits any slide. The first step that agrees is used even if it sets no
  // limit, and the title line is then left out.
  const titleWords = deckTemplate?.sequence.find(
    ({ templateId, section }) => templateId === template.id && (!section || section === slide.section),
  )?.titleWords;
  // Lists what is on the slide now, since the agent can only address elements by the ids given
  // here.
  const state = stateLines(slideFillState(slide, template));
  // Lines that don't apply are false or undefined and are dropped when the prompt is joined. A
  // frame slide is told to add nothing, while any other gets the advice on composing, so the two
  // instructions never meet in one prompt.
  const lines = [
    `This slide was ${LAID_OUT_PHRASE} "${template.name}" (${slideKindName(kind)}): ${withoutFullStop(template.usage)}. Its frame stays exactly as it is: chrome, background, page number, logo, title box and source line keep their places and their own looks.`,
    slideKindById(kind)?.family === "divider" &&
      "It is a divider: its title is the section's name, and nothing else is written on it.",
    isFrameKind(kind)
      ? "Fill its boxes in place and add nothing. A box or placeholder that this deck has nothing for would be exported as it is: remove it with apply_ops removeElement."
      : compositionAdvice(slide, template, style),
    "Replace words with apply_ops updateElement {text} on the ids listed below, each within the budget in its square brackets. Words that are already about this deck may stay; the template's sample text comes from another deck, and none of it may remain.",
    titleWords && `The title stays a label of at most ${titleWords} words, not an action sentence.`,
    PICTURE_RULES,
    "On the slide now:",
    ...(state.length > 0 ? state : ["nothing to fill"]).map((line) => `- ${line}`),
    writingRulesPrompt(style),
  ];
  return lines.filter(Boolean).join("\n");
}

function compositionAdvice({ elements }: Slide, template: SlideTemplate, style: Style): string {
  const { fontSize, headerColor, ruleColor } = style.elements.table;
  // The area is worked out from the slide's present elements, not from the template, so a source
  // line that was added or moved is respected.
  const { x, y, w, h } = roundedFrame(contentArea(elements));
  // Examples are left out: asked for by its kind, the built-in drawing would be placed in their stead.
  const kinds = [...new Set(style.components.flatMap(({ kind, example }) => (example ? [] : kind)))];
  // Names the tool call for each kind of addition, the company's own components ahead of the ready
  // ones. A component with an example is listed with its id, since only that leads to the
  // company's drawing. Without a known look for tables, the style's font size and colours are
  // spelled out for the agent to pass on.
  const additions = [
    "a chart (update_chart on one that is there; add_chart with the frame of a chart placeholder, which it replaces)",
    kinds.length > 0 && `the company's own components (add_component with kind ${kinds.join(", ")})`,
    ...style.components
      .filter(({ example }) => example)
      .map(
        ({ id, name, usage }) =>
          `the company's "${name}" (add_component with componentId ${id}): ${withoutFullStop(usage)}`,
      ),
    `${kinds.length > 0 ? "other" : "ready"} components in the company's colours (add_component with kind ${USUAL_COMPONENTS.join(", ")} …)`,
    companyTable(style)
      ? "a table (apply_ops addElement, with style {}: it takes the company's look)"
      : `a table (apply_ops addElement, with the style ${JSON.stringify({ fontSize, headerColor, ruleColor })})`,
    "text boxes in the looks that the slide already has",
  ];
  // May be empty, in which case the sentence about the usual number of words is left out.
  const words = usualWords(template);
  return [
    `Compose the content area [x ${x}, y ${y}, w ${w}, h ${h}] for this slide's message; the layout's boxes are the starting point, and the source line stays clear.`,
    "Remove with apply_ops removeElement what the message has no use for, rather than filling it with empty words.",
    `Inside the area you may add: ${additions.filter(Boolean).join("; ")}.`,
    "Compose as the company does: the same type sizes, colours and chart conventions, a like density, every box on the layout's edges and with its gutters between them.",
    words && `Where text alone fills such a slide, the company writes ${words}.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/** The content at the foot of a background picture isn't known, so there the area ends with the layout's own boxes. */
function contentArea(elements: readonly SlideElement[]): Frame {
  // Starts from the usual body area for this title; the steps below can only make it lower, never
  // move or widen it.
  const { body } = titleBodyFrames(elements.find(isTitleBox), elements);
  // Only a master image larger than half the slide counts, so a logo or a small picture in the
  // template doesn't shorten the area.
  const hasPictureGround = elements.some(
    (element) =>
      element.layer === "master" && element.kind === "image" && frameArea(element) > SLIDE_AREA / 2,
  );
  const own = elements.filter(({ layer }) => layer !== "master");
  const isSource = (element: SlideElement) => element.kind === "text" && element.role === "source";
  // The source line is left out here, otherwise its place at the foot would stretch the area that
  // the content is said to use.
  const content = own.filter((element) => !isSource(element));
  // Measured from the top of the body: boxes that end at 438 over a body that starts at 102 use
  // 336. Without any content the maximum is minus infinity, which fails the test below and so has
  // no effect.
  const used = Math.max(...content.map(({ y, h }) => y + h)) - body.y;
  // Only a source line in the lower half of the body limits the area. One near the top would leave
  // almost no height. A line at 420 over a body from 102 gives 420 - 6 - 102 = 312.
  const sourceTops = own
    .filter((element) => isSource(element) && element.y > body.y + body.h / 2)
    .map(({ y }) => y - GAP_ABOVE_SOURCE - body.y);
  // The smallest limit wins: of 312 from the source line and 336 from the boxes, 312 is taken.
  // Boxes that fill half the body or less are ignored, so a sparse layout on a picture doesn't
  // squeeze the content.
  return {
    ...body,
    h: Math.min(body.h, ...sourceTops, ...(hasPictureGround && used > body.h / 2 ? [used] : [])),
  };
}

function stateLines({ texts, components, icons, charts, pictures }: FillState): string[] {
  // All sample icons share one line, each with the text near it in brackets, because the
  // instruction for them is the same and would otherwise be repeated.
  const sampleIcons = icons.map(({ id, near }) => `${id} (${JSON.stringify(near)})`).join(", ");
  const iconLine = `icons that still show the sample icon; give each the icon of its item (search_icons with the item's subject, then apply_ops updateElement {iconId}, keeping its colour): ${sampleIcons}`;
  return [
    ...texts.map(textLine),
    ...components.map(componentLine),
    ...(icons.length > 0 ? [iconLine] : []),
    ...charts.map(chartLine),
    ...pictures.map(
      ({ id, label }) =>
        `picture placeholder ${id} ${JSON.stringify(label)}: give it a label with apply_ops updateElement, or remove it`,
    ),
  ];
}

/**
 * Builds one line with the id, role, budget and marks ahead of the text. The mock agent finds
 * sample texts by patterns over these lines, so the order of the parts matters.
 */
function textLine({ id, role, text, sample, overflow, budget, target }: TextState): string {
  const marks = [
    budgetText(budget, target),
    sample ? TEMPLATE_SAMPLE_MARK : "",
    overflow ? " too long for its box at the template's type size: shorten the words" : "",
  ];
  // Quoting the text as JSON turns line breaks into escapes, so each text stays on a single line
  // of the prompt.
  return `text ${id} (${role})${marks.join("")}: ${JSON.stringify(text)}`;
}

function componentLine({ kind, items, own, texts }: ComponentState): string {
  // A component drawn by the company is to be kept as it is, so its number of items isn't given.
  // For others the count is at least 1, even if none was found.
  const form = own ? " as the company draws it (keep its drawing)" : `, ${Math.max(1, items)} item(s)`;
  const parts = texts.map(
    ({ id, part, text, budget, target }) =>
      `${id} ${part}${budgetText(budget, target)} ${JSON.stringify(text)}`,
  );
  return `${kind} component${form}: ${parts.join("; ")}`;
}

function chartLine({ id, kind, sample, hint }: ChartState): string {
  // A placeholder with a hint reads, for example, "chart c1 (placeholder): the template's chart
  // is" and then the hint. Both additions are left out if there is nothing to say.
  return `${kind} ${id}${sample ? " (placeholder)" : ""}${hint ? `: the template's chart is ${hint}` : ""}`;
}

function budgetText(budget: TextBudget | undefined, target: WordTarget | undefined): string {
  // Without a budget the word target is left out too, because it is only written inside the
  // budget's brackets.
  if (!budget) return "";
  const aim = target ? `; the company writes ${target.min}-${target.max} words here, aim for that` : "";
  // The leading space lets a caller append the result directly to an id or role. With a target of
  // 5 to 9 words, two lines and 156 characters it reads " [<= 2 lines, ~156 chars; the company
  // writes 5-9 words here, aim for that]".
  return ` [<= ${countNoun(budget.lines, "line")}, ~${budget.chars} chars${aim}]`;
}
