/*
 * Turns a company's profile into the lines that tell the model how to write for it. `profileBlock`
 * gathers entries from the company, its writing style and, for the Studio, its templates. The
 * helpers give an empty string for whatever the profile lacks, and one filter drops these before
 * the rest is joined.
 */
import type { AppProfile, AppProfileStyle } from "../../deck/profile";
import type { AgentSurface } from "../protocol";

/** The company's paragraph of the system prompt; empty when there is nothing to say. Only the Studio is told of templates. */
export function profileBlock(profile: AppProfile | null | undefined, surface?: AgentSurface): string {
  if (!profile) return "";
  const { style } = profile;
  const entries = [
    ...companyEntries(profile),
    ...(style ? writingEntries(style) : []),
    ...(style && surface === "studio" ? templateEntries(style) : []),
  ].filter(Boolean);
  // The heading appears only above entries, so a blank profile gives an empty string.
  return entries.length > 0 ? ["Company profile:", ...entries].join("\n") : "";
}

/**
 * One rule that is switched on or one title example is enough. A tone, a summary or commentary
 * examples alone don't count.
 */
export function hasOwnWriting(profile: AppProfile | null | undefined): boolean {
  return !!profile && (profile.rules.some((rule) => rule.on) || !!profile.style?.titleExamples.length);
}

function companyEntries({
  name,
  industry,
  positioning,
  tone,
  languages,
  units,
  rules,
}: AppProfile): string[] {
  // The example needs both halves: with only `bad` filled in, the rule stands alone.
  const ruleLines = rules
    .filter(({ on }) => on)
    .map(({ rule, bad, good }) => (bad && good ? `${rule} (not "${bad}", use "${good}")` : rule));
  // Industry and positioning show only beside a name. The inner `&&` rely on empty strings, as an
  // undefined value would be printed as a word.
  return [
    name && `Company: ${name}${industry && ` (${industry})`}.${positioning && ` ${positioning}`}`,
    tone.length > 0 ? `Tone: ${tone.join(", ")}.` : "",
    languages && `Write in: ${languages}.`,
    units && `Units: show figures in ${units}.`,
    listEntry("Writing rules, follow every one:", ruleLines),
  ];
}

function writingEntries(style: AppProfileStyle): string[] {
  const { name, summary = "", titleExamples, commentaryExamples = [] } = style;
  return [
    name && `Style profile: ${name}.`,
    summary && `How this company writes: ${summary}`,
    listEntry("Real titles from its decks, match their length, voice and use of numbers:", titleExamples),
    listEntry("Real commentary bullets, match their length and phrasing:", commentaryExamples),
    leadInEntry(style),
  ];
}

/**
 * Bullets are called plain only when title examples exist; without them and without bold lead-ins,
 * nothing is said about their form.
 */
function leadInEntry({ boldLeadIns, titleExamples }: AppProfileStyle): string {
  if (boldLeadIns) return "Its bullets open with a bold lead-in: write `**Lead-in** rest of the point`.";
  return titleExamples.length > 0 ? "Its bullets are plain text without bold lead-ins." : "";
}

function templateEntries({ templates, deckTemplates }: AppProfileStyle): string[] {
  return [
    listEntry(
      "Slide templates (list_slide_templates for the slots):",
      templates.map(({ id, name, usage }) => `${id}: ${name}, ${usage}`),
    ),
    listEntry(
      "Deck templates:",
      deckTemplates.map(({ name, usage, sections }) => `${name}: ${usage} (${sections.join(", ")})`),
    ),
  ];
}

/**
 * An empty list loses its heading too, so no heading stands without items.
 */
function listEntry(heading: string, items: readonly string[]): string {
  return items.length > 0 ? [heading, ...items.map((item) => `- ${item}`)].join("\n") : "";
}
