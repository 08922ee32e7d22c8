// The facts about the user's company that agents are told. Pages and the agent relay share this file.

import { isRecord, listOf } from "../base/fieldsOf";
import { parseJson } from "../base/parseJson";
import { plainCopy } from "../base/plainCopy";
import { DEFAULT_WRITING_RULES, unknownCompany } from "./style/newStyle";
import type { CompanyFacts, DeckTemplate, SlideTemplate, Style, WritingRule } from "./style/styleSchema";

export interface CompanyProfile extends CompanyFacts {
  rules: WritingRule[];
}

/** Reads a company's profile from its web site, by the agent. */
export type ProfileBuilder = (siteAddress: string) => Promise<Partial<CompanyProfile>>;

/** The company profile as it is sent with agent runs, with a summary of the style in use. */
export interface AppProfile extends CompanyProfile {
  style?: AppProfileStyle;
}

export interface AppProfileStyle {
  id: string;
  name: string;
  summary?: string;
  titleExamples: string[];
  commentaryExamples?: string[];
  boldLeadIns?: true;
  templates: Pick<SlideTemplate, "id" | "name" | "usage" | "archetype">[];
  deckTemplates: Pick<DeckTemplate, "id" | "name" | "usage" | "sections">[];
}

/** Offered in company forms, before any other tone word of the profile. */
export const TONE_CHOICES = [
  "Direct",
  "Analytical",
  "Confident",
  "Plain",
  "Warm",
  "Formal",
  "Concise",
] as const;

export function defaultProfile(): CompanyProfile {
  return { ...unknownCompany(), rules: [...plainCopy(DEFAULT_WRITING_RULES)] };
}

/** Reads the valid fields of a stored or received profile and uses defaults for the rest. Never throws. */
export function parseProfile(value: unknown): CompanyProfile {
  if (!isRecord(value)) return defaultProfile();
  return {
    name: textOf(value.name),
    website: textOf(value.website),
    industry: textOf(value.industry),
    positioning: textOf(value.positioning),
    tone: textsOf(value.tone, 12),
    languages: textOf(value.languages) || "English",
    units: textOf(value.units),
    rules: Array.isArray(value.rules) ? parseRules(value.rules) : defaultProfile().rules,
  };
}

/** The same for the profile of agent runs. */
export function parseAppProfile(value: unknown): AppProfile {
  const profile = parseProfile(value);
  if (!isRecord(value) || !isRecord(value.style)) return profile;
  const { style } = value;
  const summary = textOf(style.summary);
  const commentaryExamples = textsOf(style.commentaryExamples, 6);
  return {
    ...profile,
    style: {
      id: textOf(style.id),
      name: textOf(style.name),
      ...(summary && { summary }),
      titleExamples: textsOf(style.titleExamples, 8),
      ...(commentaryExamples.length > 0 && { commentaryExamples }),
      ...(style.boldLeadIns === true && { boldLeadIns: true }),
      templates: templatesOf(style.templates, 40).map((template) => ({
        ...namesOf(template),
        archetype: textOf(template.archetype),
      })),
      deckTemplates: templatesOf(style.deckTemplates, 12).map((template) => ({
        ...namesOf(template),
        sections: textsOf(template.sections, 12),
      })),
    },
  };
}

export function buildAppProfile({
  id,
  name,
  company,
  writing,
  slideTemplates,
  deckTemplates,
}: Style): AppProfile {
  return {
    ...plainCopy(company),
    rules: plainCopy(writing.rules),
    style: {
      id,
      name,
      ...(writing.summary && { summary: writing.summary }),
      titleExamples: writing.titleExamples.slice(0, 8),
      commentaryExamples: writing.commentaryExamples.slice(0, 6),
      ...(writing.boldLeadIns && { boldLeadIns: true }),
      templates: slideTemplates.map(({ id, name, usage, archetype }) => ({ id, name, usage, archetype })),
      deckTemplates: deckTemplates.map(({ id, name, usage, sections }) => ({
        id,
        name,
        usage,
        sections: [...sections],
      })),
    },
  };
}

/**
 * A prompt that asks an agent to fill in a profile from the company's website. `parseProfileReply` reads the answer.
 */
export function websiteProfilePrompt(address: string): string {
  return `Fetch ${address} with WebFetch and read the company's site. Reply with only a JSON object, no fences, with these string fields: "name" (company name), "industry" (a few words), "positioning" (one sentence on what it sells and to whom), "tone" (an array of up to four adjectives for how the site writes), "languages" (languages the site is in, comma separated), "units" (the currency and scale used for figures, such as "EUR m", empty if none). Leave a field empty when the site does not say.`;
}

/** The fields that an agent found; undefined when there are none or the answer isn't in the requested form. */
export function parseProfileReply(reply: string): Partial<CompanyProfile> | undefined {
  const answer = parseJson(reply.slice(reply.indexOf("{"), reply.lastIndexOf("}") + 1));
  if (!isRecord(answer)) return undefined;
  const found: Partial<CompanyProfile> = {};
  for (const key of ["name", "industry", "positioning", "languages", "units"] as const) {
    const text = textOf(answer[key]);
    if (text) found[key] = text;
  }
  const tone = textsOf(answer.tone, 6);
  if (tone.length > 0) found.tone = tone;
  return Object.keys(found).length > 0 ? found : undefined;
}

function parseRules(list: readonly unknown[]): WritingRule[] {
  const rules: WritingRule[] = [];
  for (const item of list) {
    const rule = isRecord(item) ? textOf(item.rule) : "";
    if (!isRecord(item) || !rule) continue;
    const [bad, good] = [textOf(item.bad), textOf(item.good)];
    rules.push({
      id: textOf(item.id) || `r-${rules.length}`,
      rule,
      ...(bad && { bad }),
      ...(good && { good }),
      on: item.on !== false,
    });
  }
  return rules;
}

function templatesOf(value: unknown, most: number): Record<string, unknown>[] {
  return listOf(value)
    .filter(isRecord)
    .filter((template) => textOf(template.id))
    .slice(0, most);
}

function namesOf(template: Record<string, unknown>) {
  return { id: textOf(template.id), name: textOf(template.name), usage: textOf(template.usage) };
}

function textsOf(value: unknown, most: number): string[] {
  return listOf(value).map(textOf).filter(Boolean).slice(0, most);
}

function textOf(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}
