// The questions about components that the judge is asked, and the words in which kinds and slots are described to it.

import type { ChoiceQuestion } from "../../composition/judge/judgeTypes";
import {
  COMPONENT_KIND_IDS,
  type ComponentKind,
  type ComponentKindId,
  getKind,
  type SlotName,
} from "../../deck/components/kinds";

/**
 * The slots that a text element can be asked about. A new slot name in `SlotName` lands here by
 * itself and then needs an entry in `SLOT_DESCRIPTIONS`, or the code doesn't compile.
 */
export type TextSlot = Exclude<SlotName, "icon">;

/**
 * Looks are optional: a kind without an entry is described by its own description alone, and the
 * compiler doesn't point out the gap. The ids in brackets within `notFor` send the judge to the
 * kind that is easily confused with this one. They are plain text, so renaming a kind means
 * changing them by hand. Where two kinds name each other, as callout-panel and card-row do, both
 * entries should change together.
 */
const KIND_LOOKS: Partial<Record<ComponentKindId, { looksLike: string; notFor?: string }>> = {
  "tracker-breadcrumb": {
    looksLike:
      "Two to five chevron or home-plate shapes in one row at the very top of the slide, small, one line of text each; the current one is darker.",
    notFor: "Large chevrons in the body of the slide (process-chevrons).",
  },
  kicker: {
    looksLike: "One short line of small text near the top of the slide, above the title.",
    notFor: "Body text, titles, footers.",
  },
  "section-header": {
    looksLike: "A heading text with a thin horizontal rule right under it (or over it), and nothing else.",
    notFor: "A heading inside a card or a list row.",
  },
  "so-what-arrow": {
    looksLike:
      "A long thin vertical line with ONE disc of 15 to 30pt on it, the disc holding an arrow or chevron picture. No text at all.",
    notFor: "Lists: a list has text. A line with many small dots is a timeline axis.",
  },
  "process-chevrons": {
    looksLike:
      "Large chevron or pentagon arrows in a row, a step label in each, often a description under each.",
    notFor: "Small tabs at the top of the slide (tracker-breadcrumb).",
  },
  "numbered-list": {
    looksLike: "Rows each led by a circle or square holding a number, followed by text.",
    notFor: "Lists without numbers.",
  },
  "icon-list": {
    looksLike:
      "Several rows or columns, each with a disc holding an icon picture next to its own heading and text.",
    notFor: "A candidate with no text. A lone disc. A divider line with a disc on it (so-what-arrow).",
  },
  "callout-panel": {
    looksLike: "One large filled or outlined box with a heading and bullets or sentences inside.",
    notFor: "Several equal boxes side by side (card-row).",
  },
  "card-row": {
    looksLike:
      "Two to four equal bordered or filled boxes side by side, each with its own heading and text, sometimes with a logo or icon on top.",
    notFor: "A single box (callout-panel).",
  },
  "tag-pill": {
    looksLike: "One small fully rounded shape holding one to three words.",
    notFor: "A row of chips each with a number (value-chips); long text.",
  },
  "kpi-tiles": {
    looksLike: "Equal tiles each with a big number and a small label under it.",
    notFor: "Small outlined chips under a chart (value-chips).",
  },
  "value-chips": {
    looksLike: "Several small ovals or pills in one row, each holding one number or percentage.",
    notFor: "Big tiles with captions (kpi-tiles).",
  },
  legend: {
    looksLike: "Small colour squares or dots, each next to a short label, in a row or column.",
    notFor: "Number badges; chips with numbers.",
  },
  timeline: {
    looksLike: "Dots or markers on a line, each with a date and a note.",
    notFor: "Numbered rows.",
  },
  "org-chart": {
    looksLike: "A box on top connected to boxes below by elbow connector lines.",
    notFor: "Plain rows of cards.",
  },
  "matrix-2x2": { looksLike: "Four quadrant boxes with an axis label each." },
  "agenda-list": {
    looksLike:
      "Numbered section titles in a column, separated by rules, some dimmed by a translucent overlay.",
    notFor: "A numbered list of findings.",
  },
  "divider-panel": { looksLike: "A large coloured panel at the side of a slide carrying the section title." },
  banner: { looksLike: "One wide bar in a solid colour holding one sentence." },
  quote: { looksLike: "A quotation with quote marks and an attribution line." },
  "estimate-box": {
    looksLike: "A dashed box, often grey, with a question mark or an estimate label.",
    notFor: "A frame with no fill around chart content (highlight-frame).",
  },
  "highlight-frame": {
    looksLike: "A dashed or coloured outline with no fill, drawn around content with a small label.",
    notFor: "Filled boxes.",
  },
  "annotation-arrow": {
    looksLike:
      "A small note box (often yellow) with a short text, or a number badge, plus a thin line or arrow leading from it to a chart element.",
    notFor: "Dividers and rules between columns; tags.",
  },
  "logo-row": { looksLike: "Two or more small pictures side by side at similar height, with no text." },
  "image-frame": { looksLike: "A frame around one picture." },
  "footer-chrome": {
    looksLike:
      "Small text in the bottom strip or corner: confidentiality tag, page number, source or footnote line.",
    notFor: "Body text.",
  },
};

/**
 * Shared by the first and the narrowing question, so that both verdicts follow the same standard.
 * The word `repeats` refers to a field of the candidate's description and has to keep the name
 * used there.
 */
const COMPONENT_JUDGE_RULES = [
  "Judge by construction first: shapes, sizes, colours and where they sit; text content second.",
  "A component is a reusable part of a slide template. Running text, a chart's own labels and numbers, and a one-off drawing are none.",
  "A candidate with `repeats` is a row or list of one part: pick the kind of the whole list, not of one item.",
  "Kinds that carry text need text in the candidate. With no text at all it is a divider, an arrow, chips, pictures or a decoration.",
  "Pick decoration only for a graphic with no content that is purely ornamental.",
];

/**
 * Complete by type, unlike `KIND_LOOKS`. The wording has to keep neighbouring slots apart: 45%
 * shown big is a value, while the 2 in front of a second row is a number.
 */
const SLOT_DESCRIPTIONS: Record<TextSlot, string> = {
  title: "The bold lead or heading of the block or item.",
  body: "Running text or bullets that explain.",
  value: "A number, percentage or amount shown big.",
  label: "A short caption or name.",
  tag: "A small status or category label.",
  number: "An ordinal such as 1, 2, 3.",
};

/** `subject` is the candidate's place in the state, in backquotes. */
export function kindQuestion(subject: string): ChoiceQuestion {
  // The subject is put straight into the sentence, so `candidates[2]` points the judge to the
  // third entry of the list in the state. The keys of `criteria` are the options, and the answer's
  // probabilities come back under the same ids, which is how `topChoices` can look them up as
  // kinds.
  return {
    type: "choice",
    instructions: {
      question: `Which reusable slide building block is ${subject}? It was found on one slide of a company deck.`,
      rules: COMPONENT_JUDGE_RULES,
    },
    criteria: componentKindCriteria(COMPONENT_KIND_IDS),
  };
}

/** The second question, about the few kinds that were likely in the first answer. */
export function narrowingQuestion(subject: string, kindIds: readonly string[]): ChoiceQuestion {
  // Offers just the kinds it is given and adds none of its own. It repeats the general rules
  // because each question has to stand alone, and adds one that turns the judge to the differences
  // in construction.
  return {
    type: "choice",
    instructions: {
      question: `${subject} is ambiguous between a few building blocks. Decide which one it is, or none if it is not a reusable part.`,
      rules: [
        ...COMPONENT_JUDGE_RULES,
        "Compare the construction in `elements` against each `looksLike`, then decide.",
      ],
    },
    criteria: componentKindCriteria(kindIds),
  };
}

/**
 * The index counts within the `elements` of the state that is sent along, so the caller must take
 * it from the list in that same order. With another order the judge would assess the wrong text
 * without any error.
 */
export function slotQuestion(kind: ComponentKind, elementIndex: number): ChoiceQuestion {
  // The options are limited to the slots this kind has, so a kind without a value slot is never
  // offered one.
  return {
    type: "choice",
    instructions: `Which slot of the ${kind.name} does the text element \`elements[${elementIndex}]\` fill?`,
    criteria: Object.fromEntries(textSlotsOf(kind).map((slot) => [slot, SLOT_DESCRIPTIONS[slot]])),
  };
}

/**
 * Keeps the order in which the kind lists its slots.
 */
export function textSlotsOf({ slots }: ComponentKind): TextSlot[] {
  // The comparison also narrows the element type, which is why the result fits `TextSlot[]`
  // without a cast.
  return slots.filter((slot) => slot !== "icon");
}

function componentKindCriteria(kindIds: readonly string[]): ChoiceQuestion["criteria"] {
  // Ids that are no known kind vanish here without an error: from banner and junk only banner is
  // left. The list can therefore come out shorter than `kindIds`, or empty.
  const kinds = kindIds.flatMap((id) => getKind(id) ?? []);
  // A kind with looks gets an object with `what`, `looksLike` and perhaps `notFor`; any other gets
  // its bare description. The options keep the order of `kindIds`.
  return Object.fromEntries(
    kinds.map(({ id, description }) => [
      id,
      KIND_LOOKS[id] ? { what: description, ...KIND_LOOKS[id] } : description,
    ]),
  );
}
