/*
 * Checks how slide text turns into writing rules: small decks are built in memory, measured and
 * sampled, and the rules, examples and summary that follow are compared with fixed expectations.
 * The expected figures come from the word counts of the sample titles and bullets, so changing one
 * sample can shift limits, averages and shares together. The last test feeds hand-made agent
 * replies, some of them malformed, straight to the parser without slides.
 */
import { expect, test } from "vitest";
import { text } from "../../deck/components/samples";
import { referenceSlides } from "../../testing/houseDecks";
import { isActionVerb } from "./actionVerbs";
import { hasBoldLeadIns, measureWriting, writingSamples } from "./measureWriting";
import { deriveWritingRules, parseAgentWritingRules, writingSummary } from "./writingRules";

/**
 * The bullets go on the first slide and the other bodies stay empty, so more titles don't change
 * the bullet figures.
 */
function slidesOf(titles: string[], bullets: string[] = []) {
  return referenceSlides(
    titles.map((title, i) => [
      text("title", 40, 40, 880, 50, title, { role: "title" }),
      text("body", 40, 140, 880, 300, i === 0 ? bullets.join("\n") : "", { role: "bullets" }),
    ]),
  );
}

function rulesOf(titles: string[], bullets?: string[]) {
  const slides = slidesOf(titles, bullets);
  return deriveWritingRules(measureWriting(slides), writingSamples(slides));
}

test("inflected forms count as action verbs", () => {
  const verbs =
    "Grow grows, growing cutting stopped diversified simplifies fixes reached driving increased reduces".split(
      " ",
    );
  expect(verbs.filter((word) => !isActionVerb(word))).toEqual([]);
  expect(["Overview", "us", "Revenue", ""].filter(isActionVerb)).toEqual([]);
});

test("title rules follow the measurements, each with an example of its own while there is one", () => {
  const titles = [
    "Grow the Nordic fleet by 12% until the end of 2028",
    "Cut costs in 3 ports",
    "Margins doubled in the last year",
    "Agenda",
  ];
  // "Agenda" drops out of the figures: 11, 5 and 6 words average 7.3, rounded to 7, and 7 - 4
  // gives the lower bound of 3. Two of the three titles carry a number, hence 67%. The verb and
  // number rules fit the first two titles, both taken by then, so they fall back to the first.
  expect(rulesOf(titles).map(({ rule, good }) => [rule, good])).toEqual([
    ["Titles run 3-11 words, never more than two lines", titles[0]],
    ["Titles are full sentences with a verb that state the message", titles[1]],
    ["Start the title with a verb", titles[0]],
    ["Put the key figure in the title (67% of titles carry one)", titles[0]],
    ["Titles use sentence case, capitals only for names", titles[2]],
  ]);
  // Two measured titles remain, below the three that title rules need.
  expect(rulesOf(titles.slice(1))).toEqual([]);
});

test.each([
  ["Revenue Grew Strongly In The Nordic Region", "learned-title-case"],
  ["Revenue grew strongly in the Nordic region", "learned-sentence-case"],
  ["All of Europe", "learned-sentence-case"],
])("the case of %j", (title, id) => {
  // Three copies reach the minimum for title rules. The case rule is added last, and no bullet or
  // source line rule follows it here.
  expect(rulesOf([title, title, title]).at(-1)?.id).toBe(id);
});

test("bullets give their length, their periods and their bold lead-ins, also coloured ones", () => {
  const plain = [
    "Prices hold steady this year.",
    "Two rivals **left** the region.",
    "Costs fell in the north.",
  ];
  const bullets = [
    "**Demand:** rising in all of the seven ports",
    "{#0b7a75:**Supply**} is short again",
    ...plain,
  ];
  const measured = measureWriting(slidesOf(["Grow the fleet"], bullets));

  // One title is too few for title rules, so the bullet rule stands alone. Three of five bullets
  // end with a period, a share of 0.6, so the rule doesn't mention periods.
  expect(rulesOf(["Grow the fleet"], bullets)).toMatchObject([
    { rule: "Bullets are fragments of at most 8 words", limit: 8 },
  ]);
  // Two of five bullets open in bold; the bold word in the middle of a sentence doesn't count.
  expect([measured.boldLeadIn, hasBoldLeadIns(measured)]).toEqual([0.4, true]);
  expect(writingSummary(measured)).toBe(
    "Action titles average 3 words (90% under 3), 100% with a verb and 0% with a number, in sentence case. Commentary bullets average 5 words and end with a period.",
  );
});

test("headings in lists come without their mark", () => {
  const list = `\u2060Why the fleet grows:\nDemand rises in all ports`;
  const slides = slidesOf(["Grow the fleet now"], [list]);
  expect(writingSamples(slides).bullets).toEqual(["Why the fleet grows:", "Demand rises in all ports"]);
});

test("of the agent's rules the first twelve usable ones are kept, each under an id of its own", () => {
  const alike = Array.from({ length: 15 }, (_, i) => ({
    rule: `Titles always state the message  first, way ${i}`,
    bad: " ",
  }));
  const parsed = parseAgentWritingRules({
    rules: [{ rule: "Short" }, null, ...alike],
    tone: [" dry ", 3, ""],
    summary: 5,
  });

  expect(new Set(parsed?.rules.map(({ id }) => id)).size).toBe(12);
  // Cutting the slug after 32 characters leaves a hyphen at its end, which is trimmed. The eleven
  // later rules share this base and get -2 to -12.
  expect(parsed?.rules[0]).toEqual({
    id: "learned-titles-always-state-the-message",
    rule: "Titles always state the message first, way 0",
    on: true,
  });
  expect(parsed).toMatchObject({ tone: ["dry"], summary: "" });
  expect([undefined, [], { rules: "Be brief" }].map(parseAgentWritingRules)).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
