/*
 * Turns a storyline into a deck template with a new id. The order of slides, the flags and the
 * sources come straight from the storyline, while name, usage and purposes are taken from the
 * agent's reply where it has them. What the reply lacks is derived: the name from the most similar
 * built-in archetype or the first deck's file name, a purpose from the name of the step's slide
 * template. Sections work the other way round: the agent's are used only if the storyline has
 * none.
 */
import { fieldsOf, listOf } from "../../base/fieldsOf";
import { maxBy } from "../../base/lists";
import { countNoun } from "../../base/words";
import { DECK_ARCHETYPES, type DeckArchetype } from "../../composition/archetypes/deckArchetypes";
import { newId } from "../../deck/model/schemas";
import type { DeckTemplate, SlideTemplate } from "../../deck/style/styleSchema";
import { replyText } from "../pipeline/agentQuestions";
import { MOST_SECTIONS } from "./deckSequences";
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
  // Empty purposes are kept, unlike empty sections, because `purposes[i]` belongs to step `i`. If
  // the second of three were removed, the third would move to the second step.
  const purposes = listOf(named.purposes).map(replyText);
  return {
    id: newId("deck-tpl"),
    name: replyText(named.name) || derived.name,
    usage: replyText(named.usage) || derived.usage,
    sections:
      sections.length > 0
        ? sections
        : listOf(named.sections).map(replyText).filter(Boolean).slice(0, MOST_SECTIONS),
    sequence: steps.map((step, i) => ({
      ...step,
      purpose: purposes[i] || templateName(templates, step.templateId),
    })),
    ...(agendaRepeats && { agendaRepeats }),
    ...(dividers && { dividers }),
    sources,
  };
}

/** The name of the built-in kind of deck that the storyline resembles, else that of its first deck. */
function defaultDeckTemplateName(
  { entries, sources }: Storyline,
  templates: readonly SlideTemplate[],
): { name: string; usage: string } {
  // An entry whose template or archetype isn't found counts as "custom", so it still takes part in
  // the comparison.
  const archetypes = entries.map((entry) => templates.find(({ id }) => id === entry)?.archetype ?? "custom");
  const similarity = ({ sequence }: DeckArchetype) => setSimilarity(archetypes, sequence);
  const closest = maxBy(DECK_ARCHETYPES, similarity);
  // The ending is removed in upper or lower case: "Sales.PPTX" gives "Sales". Without a source, or
  // if nothing is left, the name is "Deck".
  const deckName = sources[0]?.replace(/\.pptx$/i, "") || "Deck";
  return {
    name: closest && similarity(closest) >= SAME_ARCHETYPE ? closest.name : deckName,
    usage: `${entries.length} slide types over ${countNoun(sources.length, "deck")}`,
  };
}

export function templateName(templates: readonly SlideTemplate[], templateId: string): string {
  // `||` also replaces an empty name, so a step's purpose is never blank.
  return templates.find(({ id }) => id === templateId)?.name || "Slide";
}
