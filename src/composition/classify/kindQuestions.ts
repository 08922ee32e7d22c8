// The questions to judges and agents about a slide's kind, and the interpretation of their answers.

import type { ChoiceQuestion, NoulQuestion } from "../judge/judgeTypes";
import { isSlideKind, kindCriteria, SLIDE_KIND_IDS, SLIDE_KINDS, type SlideKindId } from "../slideKinds";
import { type SlideDescription, slideContent } from "./describeSlide";
import { type KindReading, kindPlausible } from "./ruleKind";

/**
 * `checkPositions` adds up the probabilities of these kinds, and a record that already has one of
 * them isn't asked about.
 */
export const CLOSING_KINDS: readonly SlideKindId[] = ["end", "disclaimer", "contact"];

const KIND_QUESTION = [
  "Which kind of slide is this in a company's presentation?",
  "Judge by what the slide is for in the deck: its title and words, how many texts, shapes, charts, tables and pictures it has and where they stand, its background, and where it falls in the deck.",
  "A first slide is usually the cover, and a slide that only names a section is a divider.",
  "Decks often hold their charts and tables as pictures, so a picture or table that covers a fifth of the slide or more means a slide about data or a visual, never a statement or a text page.",
  "A long title is the slide's action title, not a statement.",
  'Pick the most specific kind, and "other" only when none fits.',
].join(" ");

export const FIRST_READING: ChoiceQuestion = {
  type: "choice",
  instructions: KIND_QUESTION,
  criteria: kindCriteria(),
};

/**
 * `coverReading` accepts the answer's number from 0.35 on and stores it as the confidence.
 */
export const COVER_QUESTION: NoulQuestion = {
  type: "noul",
  instructions: `Is this slide the deck's title page, the cover that opens it? The cover is described as follows. ${kindCriteria().cover}`,
};

/**
 * `content` is the way out. Only the closing kinds are summed, so with 0.6 for `content` and 0.4
 * for the rest, the sum stays below the 0.5 that a correction needs.
 */
export const CLOSING_QUESTION: ChoiceQuestion = {
  type: "choice",
  instructions:
    "This is one of the last two slides of a deck. Is it a closing page, and which one: a thank-you or questions page, a legal disclaimer, or contact details? Or does it still carry the deck's content?",
  criteria: {
    ...kindCriteria(CLOSING_KINDS),
    content:
      "A content slide of the deck: it argues, explains or shows something, and is not a closing page.",
  },
};

export function secondReading(candidates: readonly SlideKindId[]): ChoiceQuestion {
  return {
    type: "choice",
    instructions: `${KIND_QUESTION} The first reading was unsure between these kinds; decide among them using the fuller state.`,
    criteria: kindCriteria(candidates),
  };
}

/** Asks about slides by their full states; the reply's keys count them from 1. */
export function agentKindPrompt(states: readonly unknown[]): string {
  const count = states.length === 1 ? "1 slide" : `${states.length} slides`;
  // The caller matches replies by position, so the states must keep the order of its records.
  return [
    "You are reading slides from a company's decks to name the kind of each. A quick model was unsure about these. Frames read left-right,top-bottom in percent of the slide.",
    ["Kinds:", ...SLIDE_KINDS.map(({ id, criterion }) => `- ${id}: ${criterion}`)].join("\n"),
    ...states.map((state, i) => `Slide ${i + 1}: ${JSON.stringify(state)}`),
    `Reply with one JSON object and nothing else, mapping "1", "2", … to one kind id per slide (${count}). Kind ids: ${SLIDE_KIND_IDS.join(", ")}.`,
  ].join("\n\n");
}

export interface PickedKind extends KindReading {
  /** The kinds that were possible, the likeliest first. */
  ranked: { kind: SlideKindId; probability: number }[];
}

/** The likeliest of the kinds that are plausible for the slide. Its confidence is 0 for an even spread and 1 when it holds everything. */
export function pickKind(
  record: SlideDescription,
  probabilities: Readonly<Record<string, number>>,
  allowed: readonly SlideKindId[] = SLIDE_KIND_IDS,
): PickedKind | undefined {
  // Read once here, as the plausibility check of each kind needs it.
  const content = slideContent(record.slide);
  // Unknown names, kinds that aren't allowed and kinds that don't fit the slide drop out before
  // the ranking, so the judge's favourite can lose to a plausible kind.
  const ranked = Object.entries(probabilities)
    .flatMap(([kind, probability]) =>
      isSlideKind(kind) && allowed.includes(kind) && kindPlausible(record, kind, content)
        ? { kind, probability }
        : [],
    )
    .sort((a, b) => b.probability - a.probability);
  const sum = ranked.reduce((total, { probability }) => total + probability, 0);
  // Catches an empty list, all zeros and NaN alike, so the destructuring below has a first entry.
  if (!(sum > 0)) return undefined;
  const [{ kind, probability }] = ranked;
  const count = ranked.length;
  // The share is taken among the remaining kinds: if 0.3 and 0.1 are left, the first holds 0.75,
  // and (2 * 0.75 - 1) / 1 gives 0.5. A lone kind would divide by zero, so it gets 1 directly.
  const confidence = count === 1 ? 1 : Math.max(0, (count * (probability / sum) - 1) / (count - 1));
  // `ranked` keeps the probabilities as the judge gave them, not divided by the sum; `readAgain`
  // compares those with 0.05.
  return { kind, confidence, ranked };
}
