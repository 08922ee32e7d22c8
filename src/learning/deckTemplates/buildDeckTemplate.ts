import { fieldsOf } from "../../base/fieldsOf";
import { maxBy } from "../../base/lists";
import { countNoun } from "../../base/words";
import { DECK_ARCHETYPES, type DeckArchetype } from "../../composition/archetypes/deckArchetypes";
import { newId } from "../../deck/model/schemas";
import type { DeckTemplate, SlideTemplate } from "../../deck/style/styleSchema";
import { replyList, replyText } from "../pipeline/agentQuestions";
import { isStopgapSection, MOST_SECTIONS } from "./deckSequences";
import { type Storyline, setSimilarity } from "./storylines";

const SAME_ARCHETYPE = 0.65;

/** `naming` is what the agent said about the storyline, if anything; each field that it lacks is derived. */
export function buildDeckTemplate(
  storyline: Storyline,
  templates: readonly SlideTemplate[],
  naming?: unknown,
): DeckTemplate {
  const { steps, sections, agendaRepeats, dividers, sources } = storyline;
  const named = fieldsOf(naming);
  const derived = defaultDeckTemplateName(storyline, templates);
  const purposes = replyList(named.purposes).map(replyText);
  const givenSections = replyList(named.sections).map(replyText).filter(Boolean).slice(0, MOST_SECTIONS);
  const sectionNames = namesOfSections(sections, givenSections);
  const learnedSections = sections.flatMap((section) => sectionNames.get(section) ?? []);
  return {
    id: newId("deck-tpl"),
    name: replyText(named.name) || derived.name,
    usage: replyText(named.usage) || derived.usage,
    sections: learnedSections.length > 0 ? learnedSections : givenSections,
    sequence: steps.map(({ section = "", ...step }, i) => {
      const sectionName = sectionNames.get(section);
      return {
        ...step,
        ...(sectionName && { section: sectionName }),
        purpose: purposes[i] || templateName(templates, step.templateId),
      };
    }),
    ...(agendaRepeats && { agendaRepeats }),
    ...(dividers && { dividers }),
    sources,
  };
}

/** A placeholder name is replaced by the agent's or, if that can't be matched, removed. */
function namesOfSections(sections: readonly string[], given: readonly string[]): Map<string, string> {
  const pairs = sections.map((section, i) => {
    const name = given.length === sections.length ? given[i] : "";
    return [section, isStopgapSection(section) ? name : section] as const;
  });
  return new Map(pairs.filter(([, name]) => name !== ""));
}

/** The name of the built-in kind of deck that the storyline resembles, else that of its first deck. */
function defaultDeckTemplateName(
  { entries, sources }: Storyline,
  templates: readonly SlideTemplate[],
): { name: string; usage: string } {
  const archetypes = entries.map((entry) => templates.find(({ id }) => id === entry)?.archetype ?? "custom");
  const similarity = ({ sequence }: DeckArchetype) => setSimilarity(archetypes, sequence);
  const closest = maxBy(DECK_ARCHETYPES, similarity);
  const deckName = sources[0]?.replace(/\.pptx$/i, "") || "Deck";
  return {
    name: closest && similarity(closest) >= SAME_ARCHETYPE ? closest.name : deckName,
    usage: `${entries.length} slide types over ${countNoun(sources.length, "deck")}`,
  };
}

export function templateName(templates: readonly SlideTemplate[], templateId: string): string {
  return templates.find(({ id }) => id === templateId)?.name || "Slide";
}
