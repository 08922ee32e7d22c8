/*
 * Checks how a deck's slides become a sequence of steps, and how alike sequences become deck
 * templates. The first suite feeds hand-written slides through `learnDeckSequences` and compares
 * the steps as short strings. The second groups such sequences with `groupStorylines`, optionally
 * merges them by the agent's names, and passes each storyline to `buildDeckTemplate`. Both build
 * their decks with `sequenceOf`, so no real slide matching takes part.
 */
import { describe, expect, test } from "vitest";
import { DECK_ARCHETYPES } from "../../composition/archetypes/deckArchetypes";
import { newSlide } from "../../deck/model/factories";
import { referenceSlides } from "../../testing/houseDecks";
import { templateOf } from "../../testing/slideTemplates";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import { buildDeckTemplate } from "./buildDeckTemplate";
import { learnDeckSequences } from "./deckSequences";
import { groupStorylines, mergeNamedStorylines } from "./storylines";

/**
 * An `undefined` id is a slide that matched no template; `more` overrides fields of the reference
 * slide.
 */
type Given = [templateId: string | undefined, more?: Partial<ReferenceSlide>];

/**
 * Makes one deck with a slide for each entry. `templateId` is spread last, so the id in the tuple
 * wins over one in `more`.
 */
function sequenceOf(given: Given[], deckName = "Deck") {
  const slides = referenceSlides(
    given.map(() => []),
    deckName,
  ).map((slide, i) => ({
    ...slide,
    ...given[i][1],
    templateId: given[i][0],
  }));
  // The id that the slide carries replaces the usual matching. All slides share one deck name,
  // hence the single sequence at `[0]`.
  return learnDeckSequences(slides, ({ templateId }) => templateId)[0];
}

const divider = (templateId: string, title: string): Given => [
  templateId,
  { kind: "section-divider", title },
];
/**
 * Writes each step as one line, such as "sub in Ports level 2". Unset facts are filtered out, so
 * an expected string without "optional" or "level" also asserts that the step has neither.
 */
const stepsOf = (given: Given[]) =>
  sequenceOf(given).steps.map(({ templateId, section, optional, level, titleWords }) =>
    [
      templateId,
      section && `in ${section}`,
      optional && "optional",
      level && `level ${level}`,
      titleWords && `${titleWords} words`,
    ]
      .filter(Boolean)
      .join(" "),
  );

describe("a deck's sequence", () => {
  // Each row has a name, the slides and the expected steps. In the agenda row, the agenda returns
  // at 2 and 4: the slide at index 3 is "in Market" despite its tracker "X", and the one at 5 is
  // "in Section 2" because `agendaCurrent` has no title for 4. In the short-title row, "a" notes 4
  // words, the longer of its two titles, while "b" notes none because one of its titles has five.
  test.each<[string, Given[], string[]]>([
    [
      "dividers of one template are one step, and each opens its section",
      [
        ["cover", { kind: "cover", title: "Review" }],
        divider("div", "1. Market"),
        ["a"],
        divider("div", "Section B) Plan"),
        ["a"],
      ],
      ["cover", "div in Market", "a in Market", "a in Plan"],
    ],
    [
      "what follows the appendix is optional, but for dividers",
      [["a"], ["app", { kind: "appendix-divider" }], ["b"], divider("div", "Data"), ["c"]],
      ["a", "app in Appendix", "b in Appendix optional", "div in Data", "c in Data optional"],
    ],
    [
      "slides in a row are one step, which notes short titles",
      [
        ["a", { title: "1. Our team" }],
        ["a", { title: "Our main three markets" }],
        ["b", { title: "Team" }],
        ["b", { title: "Sales grew in every region" }],
      ],
      ["a 4 words", "b"],
    ],
    [
      "trackers open sections; hidden slides and those without a template don't",
      [
        ["a", { tracker: "Market > Sizing" }],
        ["b", { tracker: "X", slide: newSlide({ hidden: true }) }],
        [undefined, { tracker: "Y" }],
        ["a"],
      ],
      ["a in Market"],
    ],
    [
      "an agenda that comes back names the next section, before any tracker",
      [
        ["ag", { kind: "agenda", also: [2, 4], agendaCurrent: { 2: "Market" } }],
        ["a"],
        ["b", { index: 3, tracker: "X" }],
        ["c", { index: 5, tracker: "Y" }],
      ],
      ["ag", "a", "b in Market", "c in Section 2"],
    ],
    [
      "numbering marks sub-section dividers",
      [divider("sub", "2.1. Ports"), divider("main", "3. Plan")],
      ["sub in 2.1. Ports level 2", "main in Plan"],
    ],
    [
      "so does following another divider",
      [
        divider("main", "Market"),
        divider("sub", "Ports"),
        ["a"],
        divider("main", "Plan"),
        divider("sub", "Steps"),
      ],
      ["main in Market", "sub in Ports level 2", "a in Ports"],
    ],
  ])("%s", (_, given, steps) => {
    expect(stepsOf(given)).toEqual(steps);
  });
});

describe("deck templates", () => {
  // Each id becomes a plain slide without title or tracker, so that these decks differ in their
  // templates alone.
  const deck = (name: string, templateIds: readonly string[]) =>
    sequenceOf(
      templateIds.map((id) => [id]),
      name,
    );
  // "Two" and "Three" share 3 of 4 ids, a similarity of 0.75, which passes the threshold of 0.7.
  // "One.PPTX" shares none with them and stays alone.
  const decks = [
    deck("One.PPTX", [..."xy"]),
    deck("Two", [..."abcd"]),
    deck("Three", [..."abc"]),
    sequenceOf([[undefined]], "Empty"),
  ];
  // Only "a" has a slide template, so the other steps show the fallback purpose "Slide".
  const templates = [templateOf([], { id: "a", name: "Chart" })];

  test("like decks make one, with the steps that some lack optional", () => {
    const built = groupStorylines(decks).map((storyline) => buildDeckTemplate(storyline, templates));

    // The deck without templates yields nothing, and the file extension is dropped from a name
    // that comes from a deck.
    expect(built.map(({ name, usage }) => [name, usage])).toEqual([
      ["One", "2 slide types over 1 deck"],
      ["Two", "4 slide types over 2 decks"],
    ]);
    // "Two" leads its group and "Three" lacks "d", so just the last step is optional.
    expect(built[1].sequence.map(({ purpose, optional }) => [purpose, optional])).toEqual([
      ["Chart", undefined],
      ["Slide", undefined],
      ["Slide", undefined],
      ["Slide", true],
    ]);
  });

  test("storylines that the agent names alike merge under the one with more decks", () => {
    // Holds unusable values on purpose: a number as usage, a blank and a number among the
    // sections, and a blank purpose. Each must give way to the derived value or be dropped,
    // without spoiling the usable ones beside it.
    const named = {
      name: " steering committee",
      usage: 7,
      sections: ["Why", " ", 3],
      purposes: [" ", "Compares"],
    };
    // The names differ in case and in a leading space, yet count as the same. The second storyline
    // has two decks against one, so it takes the lead along with its own entry.
    const { groups, naming } = mergeNamedStorylines(groupStorylines(decks), [
      { name: "Steering committee" },
      named,
    ]);
    const built = groups.map((storyline, i) => buildDeckTemplate(storyline, templates, naming[i]));

    // The leader's decks come first in `sources`, although "One.PPTX" was grouped first.
    expect(built).toMatchObject([
      {
        name: "steering committee",
        usage: "4 slide types over 3 decks",
        sections: ["Why"],
        sources: ["Two", "Three", "One.PPTX"],
      },
    ]);
    // Purposes go by position: the blank first one falls back to the template's name, and the two
    // that the reply left out fall back to "Slide".
    expect(built[0].sequence.map(({ purpose }) => purpose)).toEqual(["Chart", "Compares", "Slide", "Slide"]);
    // "One.PPTX" has none of the leader's four templates, so after the merge every step is missing
    // somewhere.
    expect(built[0].sequence.every(({ optional }) => optional)).toBe(true);
  });

  test("one that resembles a built-in kind of deck takes its name", () => {
    const [{ name, sequence }] = DECK_ARCHETYPES;
    // Leaves out the first step, so the deck has to be recognised by resemblance and not by an
    // exact match.
    const ids = sequence.slice(1);
    const [storyline] = groupStorylines([deck("Q3", ids)]);
    expect(
      buildDeckTemplate(
        storyline,
        ids.map((id) => templateOf([], { id, archetype: id })),
      ).name,
    ).toBe(name);
  });
});
