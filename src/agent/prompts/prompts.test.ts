/*
 * Checks the system prompt's building blocks against each other and against the tool catalogue.
 * One full profile and one blank profile run through the tests, so each block is seen both present
 * and absent. The later tests cover the user prompt's context and the fixed phrases that are
 * written by a function and read back by a pattern.
 */
import { expect, test } from "vitest";
import { type AppProfile, parseAppProfile } from "../../deck/profile";
import { AGENT_SURFACES } from "../protocol";
import { toolsForSurface } from "../tools/catalogue";
import { DATA, MODE, TEXT_ONLY_MODE, VOICE, VOICE_OWN } from "./blocks";
import { profileBlock } from "./profileBlock";
import * as steps from "./stepOpenings";
import { SURFACE } from "./surfaces";
import { systemPrompt, userPrompt, withoutProfile } from "./systemPrompt";

/**
 * `languages` is emptied because any value gives a "Write in" line, and the last check of the
 * profile block expects nothing at all.
 */
const BLANK: AppProfile = { ...parseAppProfile({ rules: [] }), languages: "" };
/**
 * The text doubles as the id, so rules of one profile need different texts.
 */
const rule = (text: string, on: boolean, bad = "", good = "") => ({ id: text, rule: text, on, bad, good });
/**
 * Its three rules cover the cases of a rule line: both examples, only a bad one, and switched off.
 * `boldLeadIns` is left out, which leads to the sentence on plain bullets.
 */
const PROFILE: AppProfile = {
  ...BLANK,
  name: "Nordhav",
  industry: "Shipping",
  positioning: "Moves bulk cargo.",
  tone: ["Direct", "Plain"],
  languages: "English",
  units: "EUR m",
  rules: [rule("Be exact", true, "many", "12"), rule("No jargon", true, "synergy"), rule("Off", false)],
  style: {
    id: "st",
    name: "Board",
    summary: "Short.",
    titleExamples: ["EBIT rose 5%"],
    templates: [{ id: "t1", name: "Chart", usage: "for trends", archetype: "bridge" }],
    deckTemplates: [{ id: "d1", name: "Steerco", usage: "monthly", sections: ["Status", "Plan"] }],
  },
};

test.each(AGENT_SURFACES)("%s: prompt and descriptions name only tools that the surface has", (surface) => {
  const tools = toolsForSurface(surface);
  const texts = [systemPrompt(surface, "chat", PROFILE), ...tools.map((tool) => tool.description)].join(" ");
  // create_chart is accepted on each surface, whether or not its catalogue has it.
  const known = new Set([...tools.map((tool) => tool.name), "create_chart"]);
  const schemas = JSON.stringify(tools.map((tool) => tool.inputSchema));
  // Finds lower-case words joined by underscores: get_deck counts, stackedBar doesn't.
  const named = new Set(texts.match(/\b[a-z]+(?:_[a-z]+)+\b/g));
  // The colon restricts the search to keys of the schemas, so a word that occurs there only as a
  // value still fails.
  expect([...named].filter((name) => !known.has(name) && !schemas.includes(`"${name}":`))).toEqual([]);
  // A required property that the schema doesn't define fails here.
  for (const { inputSchema } of tools)
    expect(Object.keys(inputSchema.properties)).toEqual(
      expect.arrayContaining([...(inputSchema.required ?? [])]),
    );
});

test("the blocks follow surface, mode and the company's own writing", () => {
  expect(systemPrompt("docs", "write", null)).toBe([VOICE, SURFACE.docs, MODE.write].join("\n\n"));
  expect(systemPrompt("studio", "build", BLANK)).toContain(DATA);
  // With the last argument true, the prompt loses the surface's instructions and the data block.
  // No surface is passed to `profileBlock`, so the templates are missing as well.
  expect(systemPrompt("studio", "write", PROFILE, true)).toBe(
    [VOICE_OWN, TEXT_ONLY_MODE, profileBlock(PROFILE)].join("\n\n"),
  );
  expect(systemPrompt("studio", "chat", PROFILE)).not.toMatch(/90 characters|12 words/);
  // A rule that is switched off isn't writing of the company's own, so the default limits return.
  expect(systemPrompt("studio", "chat", { ...BLANK, rules: [rule("Off", false)] })).toMatch(/90 characters/);
});

test("the profile block says what the profile has, and templates only to the Studio", () => {
  // Splitting at line breaks pins the order of the entries and of the items within them.
  expect(profileBlock(PROFILE, "studio").split("\n")).toEqual([
    "Company profile:",
    "Company: Nordhav (Shipping). Moves bulk cargo.",
    "Tone: Direct, Plain.",
    "Write in: English.",
    "Units: show figures in EUR m.",
    "Writing rules, follow every one:",
    '- Be exact (not "many", use "12")',
    "- No jargon",
    "Style profile: Board.",
    "How this company writes: Short.",
    "Real titles from its decks, match their length, voice and use of numbers:",
    "- EBIT rose 5%",
    "Its bullets are plain text without bold lead-ins.",
    "Slide templates (list_slide_templates for the slots):",
    "- t1: Chart, for trends",
    "Deck templates:",
    "- Steerco: monthly (Status, Plan)",
  ]);
  expect(profileBlock(PROFILE, "slides")).not.toContain("templates");
  expect(profileBlock(BLANK, "studio")).toBe("");
});

// The three contexts are none, a text used as it is, and an object that is printed as JSON after
// losing its profile.
test.each([
  [null, "Hi"],
  ["a text", "Hi\n\nContext (what the user is looking at):\na text"],
  [{ a: 1, profile: PROFILE }, 'Hi\n\nContext (what the user is looking at):\n{"a":1}'],
])("user prompt %#", (context, expected) => {
  expect(userPrompt("Hi", withoutProfile(context))).toBe(expected);
});

test("each opening is read back by its pattern", () => {
  // Picks awkward values: an id with a dot inside, which must not end the match early, and a title
  // with a line break, which JSON escapes so that the plan stays on one line.
  const prompt = [
    `${steps.buildSlideOpening(2, 9, "s-1.a")} Deck: "Plan".`,
    steps.slidePlanLine({ title: "Two\nlines" }),
    `- text te-1 (title) [<= 2 lines, ~90 chars]${steps.TEMPLATE_SAMPLE_MARK}: "Sample"`,
  ].join("\n");
  expect(steps.BUILD_SLIDE_OPENING.exec(prompt)?.[1]).toBe("s-1.a");
  expect(JSON.parse(steps.SLIDE_PLAN_LINE.exec(prompt)?.[1] ?? "")).toEqual({ title: "Two\nlines" });
  // `slice(1)` drops the whole match and leaves the groups. The budget in square brackets must not
  // end up in either.
  expect([...prompt.matchAll(steps.TEMPLATE_SAMPLE_LINES)][0].slice(1)).toEqual(["te-1", "title"]);
  expect(steps.STORYLINE_OPENING.exec(steps.storylineOpening("s-2"))?.[1]).toBe("s-2");
});
