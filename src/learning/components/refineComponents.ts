// Components are built with slots and names from rules. The judge corrects the slots, the agent the names.

import { fieldsOf } from "../../base/fieldsOf";
import { splitWords } from "../../base/words";
import type { Judge } from "../../composition/judge/judgeTypes";
import { getKind } from "../../deck/components/kinds";
import type { Component } from "../../deck/components/model";
import type { SlideElement } from "../../deck/model/schemas";
import { plainText } from "../chrome/chromeTraits";
import { replyText } from "../pipeline/agentQuestions";
import { type AskAgent, askAgentForJson } from "./agentReply";
import { describeCandidateElement } from "./describeCandidate";
import { hasText } from "./elementTraits";
import { ACCEPT_CONFIDENCE, askChoices } from "./judgeQuestions";
import { slotQuestion, textSlotsOf } from "./judgeVocabulary";

/**
 * The prompt in `nameComponents` states this limit as plain text, so change both together. A
 * longer reply is cut, not rejected: of five words, the first four stay.
 */
const MOST_NAME_WORDS = 4;

/** Changes the components in place. All questions are asked at once, so that an agent needs few runs. */
export async function refineSlots(
  judge: Judge,
  components: readonly Component[],
  log: (line: string) => void,
): Promise<void> {
  // Each call writes only to the slots of its own component, so the order in which the answers
  // arrive doesn't matter.
  await Promise.all(components.map((component) => refineComponentSlots(judge, component, log)));
}

async function refineComponentSlots(
  judge: Judge,
  component: Component,
  log: (line: string) => void,
): Promise<void> {
  const kind = getKind(component.kind);
  const offered = kind ? textSlotsOf(kind) : [];
  const parts = partsOf(component);
  // `index` counts within `parts`, not within the filtered result, because the question points to
  // an element by its position in `state.elements`. With two fixed and three item elements, the
  // first item element has index 2, even if no fixed one is asked about. Elements without a
  // binding, icon slots and elements without text are left out.
  const asked = parts.flatMap((element, index) => {
    const binding = component.slots.find(({ elementId }) => elementId === element.id);
    return binding && binding.slot !== "icon" && hasText(element) ? { binding, index } : [];
  });
  // With fewer than two text slots to offer there is nothing to choose between, so the judge isn't
  // asked and the slots from the rules stay.
  if (!kind || offered.length < 2 || asked.length === 0) return;

  // The state holds all parts, also those that no question is about: they give the judge context,
  // and the indexes in the questions depend on the complete list.
  const state = {
    component: kind.name,
    what: kind.description,
    repeats: component.item ? `${component.item.axis}, the item part is marked "item"` : "no",
    elements: parts.map((element, index) => ({
      index,
      part: index < component.fixed.length ? "fixed" : "item",
      ...describeCandidateElement(element, { x: 0, y: 0 }),
    })),
  };
  const questions = asked.map(({ binding, index }) => [binding.elementId, slotQuestion(kind, index)]);
  const answers = await askChoices(judge, state, Object.fromEntries(questions));
  for (const { binding } of asked) {
    const answer = answers.get(binding.elementId);
    // An answer counts only if it is sure enough and names a slot that the kind offers. Otherwise
    // `slot` is falsy and the binding keeps what the rules gave it.
    const slot =
      answer && answer.confidence >= ACCEPT_CONFIDENCE && offered.find((name) => name === answer.choice);
    if (!slot || slot === binding.slot) continue;
    log(`slot ${component.id}/${binding.elementId}: ${binding.slot} -> ${slot}`);
    // `binding` is the object found in `component.slots`, not a copy, so this assignment changes
    // the component itself.
    binding.slot = slot;
  }
}

/** Changes the components in place. */
export async function nameComponents(
  ask: AskAgent,
  components: readonly Component[],
  log: (line: string) => void,
): Promise<void> {
  const reply = await askAgentForJson(ask, [
    "Name and describe these slide components recognised in a company deck. For each: `name` of at most 4 words that tells it apart from other components of the same kind, `usage` one line saying when to use it.",
    `Components: ${JSON.stringify(components.map(summaryOf))}`,
    'Reply with one JSON object: {"<id>": {"name": "...", "usage": "..."}}. Nothing else.',
  ]);
  if (reply === undefined) return;
  const entries = fieldsOf(reply);
  for (const component of components) {
    const { name, usage } = fieldsOf(entries[component.id]);
    // A name or usage that comes out empty leaves the present one in place, so a partial reply
    // can't blank a component.
    component.name = splitWords(replyText(name)).slice(0, MOST_NAME_WORDS).join(" ") || component.name;
    component.usage = replyText(usage) || component.usage;
  }
  log(`named ${components.length} components with Dovrant`);
}

function summaryOf(component: Component) {
  const { id, kind, source, item, minItems, maxItems } = component;
  return {
    id,
    kind,
    slides: source?.count,
    items: item && { axis: item.axis, min: minItems, max: maxItems },
    texts: partsOf(component).filter(hasText).slice(0, 6).map(plainText),
  };
}

/**
 * Fixed elements must come first: `refineComponentSlots` marks a part as "fixed" or "item" by
 * comparing its index with `fixed.length`.
 */
function partsOf({ fixed, item }: Component): SlideElement[] {
  return [...fixed, ...(item?.elements ?? [])];
}
