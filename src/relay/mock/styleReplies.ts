/*
 * Answers the prompts of style learning and company profiles with fixed text, mixed with what it
 * can pick out of the input. `pipelineReply` recognises the kind of question by a phrase and hands
 * the prompt to the matching builder; tools are used for slide templates alone.
 * `companyProfileReply` stands apart and needs just an address.
 */
import {
  CLOSEST_ARCHETYPE_LABEL,
  LEARNING_PHRASES,
  PIPELINE_IMAGE_MENTION,
} from "../../agent/prompts/stepOpenings";
import { MOCK_UNIT } from "./cannedContent";
import type { MockTools } from "./mockClient";

const TONE = ["direct", "factual"];
const RULES = [
  "State the result with a number in the title",
  "Keep titles to one line",
  "Write commentary as fragments",
];

/** The answer to a question of style learning; undefined for other prompts. */
export async function pipelineReply(prompt: string, tools: MockTools): Promise<object | undefined> {
  if (prompt.includes(LEARNING_PHRASES.slideTemplates)) return nameSlideTemplate(prompt, tools);
  if (prompt.includes(LEARNING_PHRASES.deckTemplates))
    return prompt
      .split(/^Group \d+/m)
      .slice(1)
      .map(nameDeckType);
  return prompt.includes(LEARNING_PHRASES.writing) ? describeWriting(prompt) : undefined;
}

export function companyProfileReply(address: string): object {
  const host = address.replace(/^\w+:\/\//, "").replace(/^www\./i, "");
  const name = capitalize(host.split(/[./:]/)[0].toLowerCase());
  return {
    name,
    industry: "Maritime logistics",
    positioning: `${name} moves bulk cargo for energy and metals producers.`,
    tone: TONE,
    languages: "English",
    units: MOCK_UNIT,
  };
}

async function nameSlideTemplate(prompt: string, tools: MockTools) {
  const id = PIPELINE_IMAGE_MENTION.exec(prompt)?.[1];
  // The image doesn't shape the reply, but a failing call throws and so fails the reply.
  if (id) await tools.call("get_pipeline_image", { id });
  // "two-column" after the label gives the name "Two column layout"; a prompt without the label
  // gives "Custom layout".
  const archetype = new RegExp(`${CLOSEST_ARCHETYPE_LABEL}([\\w-]+)`).exec(prompt)?.[1] ?? "custom";
  const words = archetype.replaceAll("-", " ");
  return { name: `${capitalize(words)} layout`, usage: `Use for ${words} slides`, fixes: [] };
}

/** The instructions that follow the last group give "Steering committee" as an example, but never "steerco". */
function nameDeckType(group: string, index: number) {
  const knownName =
    (/vdd/i.test(group) && "Vendor due diligence") || (/steerco/i.test(group) && "Steering committee");
  return {
    name: knownName || `Deck type ${index + 1}`,
    usage: "Build it for the decision it supports",
    sections: ["Situation", "Diagnosis", "Plan"],
    purposes: [...group.matchAll(/^\d+\. /gm)].map((_, step) => `Step ${step + 1}`),
  };
}

function describeWriting(prompt: string) {
  // At most three examples, so that `RULES[index]` exists for each; a prompt without lines that
  // start with "- " gets no rules.
  const examples = [...prompt.matchAll(/^- (.*)$/gm)].slice(0, RULES.length);
  return {
    summary: "Short action titles with one number, terse commentary.",
    tone: TONE,
    rules: examples.map(([, good], index) => ({ rule: RULES[index], bad: "Market overview", good })),
  };
}

function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}
