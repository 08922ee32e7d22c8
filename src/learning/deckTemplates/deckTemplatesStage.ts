/*
 * Turns the reference slides of a learning run into the style's deck templates. Slides are matched
 * to slide templates and become one sequence per deck, and alike sequences are grouped into
 * storylines. The agent is then asked to name these, and storylines with the same name are merged
 * before the templates are built. The slide templates must already be on the style, since both the
 * matching and the question read them.
 */
import { LEARNING_OPENINGS } from "../../agent/prompts/stepOpenings";
import { listOf } from "../../base/fieldsOf";
import { countNoun } from "../../base/words";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import type { LearningRun } from "../pipeline/learningRun";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import { templateForSlide } from "../pipeline/slideMapping";
import { buildDeckTemplate, templateName } from "./buildDeckTemplate";
import { learnDeckSequences } from "./deckSequences";
import { groupStorylines, mergeNamedStorylines, type Storyline } from "./storylines";

/** Replaces all deck templates of the style, also those made by hand: the slide templates they name are new too. */
export async function deckTemplatesStage(run: LearningRun, slides: readonly ReferenceSlide[]): Promise<void> {
  // A run that has finished this stage keeps the deck templates it has.
  if (run.isDone("deckTemplates")) return;
  const { style, agent } = run;
  const { slideTemplates } = style;
  const sequences = learnDeckSequences(slides, (slide) => templateForSlide(slideTemplates, slide));
  const storylines = groupStorylines(sequences);
  run.setProgress("deckTemplates", 0.3);
  run.log(
    `deckTemplates: ${countNoun(sequences.length, "deck sequence")}, ${countNoun(storylines.length, "storyline")}`,
  );
  await run.gate();

  // With no storylines there is nothing to name, so the agent isn't asked and `reply` is `false`.
  const reply =
    storylines.length > 0 &&
    (await agent.askJson("deckTemplates", namingQuestion(storylines, slideTemplates)));
  // Reply entries belong to storylines by position. Merging can shorten the list, so from here on
  // use the returned `naming`, which lines up with `groups`; the raw reply no longer does.
  const { groups, naming } = mergeNamedStorylines(storylines, listOf(reply));
  style.deckTemplates = groups.map((storyline, i) => buildDeckTemplate(storyline, slideTemplates, naming[i]));
  for (const { name, sequence } of style.deckTemplates) {
    run.log(`deckTemplates: "${name}", ${countNoun(sequence.length, "step")}`);
  }
  // The message adds "(derived)" when `agent.wasGiven` is false.
  run.setProgress(
    "deckTemplates",
    1,
    `${countNoun(groups.length, "deck template")}${agent.wasGiven ? "" : " (derived)"}`,
  );
}

/**
 * Lists the slide templates, then each storyline as a numbered group with its sources, sections
 * and steps. The groups must keep the order of `storylines`, because the reply is read back by
 * position: its second object names "Group 2". The steps are numbered for a like reason, as
 * `purposes` has one line per step.
 */
function namingQuestion(storylines: readonly Storyline[], templates: readonly SlideTemplate[]): string {
  return [
    LEARNING_OPENINGS.deckTemplates,
    "Slide templates:",
    ...templates.map(({ name, usage }) => `- ${name}: ${usage}`),
    ...storylines.flatMap(({ sources, sections, steps }, i) => [
      `Group ${i + 1} (${sources.join(", ")}). Sections seen: ${sections.join(" / ") || "none"}.`,
      "Sequence:",
      ...steps.map(
        ({ templateId, section }, n) =>
          `${n + 1}. ${templateName(templates, templateId)}${section ? ` [${section}]` : ""}`,
      ),
    ]),
    `Reply with one JSON array of ${storylines.length} objects, one per group in order, and nothing else:`,
    '[{"name": string, "usage": string, "sections": string[], "purposes": string[]}]',
    'name: the kind of deck ("Vendor due diligence", "Steering committee", "RfP response", "Customer survey report"...), never a customer, a date or a file name. Decks of the same kind get the same name even when their customers and slide order differ (two RfP responses for two customers are one kind): most companies make one or two kinds. usage: one line on when to build it and for whom.',
    "sections: 3-6 section names in order. purposes: one short line per sequence step saying what that slide does in the story, same length as the sequence.",
  ].join("\n");
}
