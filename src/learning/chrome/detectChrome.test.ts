/*
 * Builds small decks from a function of the page number, runs the real detection on them and
 * checks what comes out: the roles of text groups, whether a picture is chrome, and what a
 * template's master takes over. Groups are looked up by element identity, so the checks reuse the
 * slide objects that detection was given. Without a stubbed judge, the rules alone decide.
 */
import { describe, expect, test, vi } from "vitest";
import type { Judge } from "../../composition/judge/judgeTypes";
import { shape, text } from "../../deck/components/samples";
import type { SlideElement } from "../../deck/model/schemas";
import { choosingJudge } from "../../testing/choosingJudge";
import { referenceSlides } from "../../testing/houseDecks";
import { picture } from "../../testing/slideElements";
import { isChromePicture } from "./chromePictures";
import { detectChrome, isChromeElement } from "./detectChrome";
import { buildMasterChrome } from "./masterChrome";

/** `elementsOf` gets each slide's number. */
function deckOf(count: number, elementsOf: (page: number) => SlideElement[], name = "Deck") {
  return referenceSlides(
    Array.from({ length: count }, (_, i) => elementsOf(i + 1)),
    name,
  );
}

const line = (words: string, y: number, fontSize = 12, x = 40) =>
  text("t", x, y, 300, 20, words, { style: { fontSize } });
const title = (page: number) => ({ ...line(`Headline ${page}`, 60, 24), role: "title" as const });

/**
 * Roles come in the order in which the groups began, so an expected list also fixes how many
 * groups there are.
 */
async function rolesOf(slides: ReturnType<typeof deckOf>, judge?: Judge) {
  return (await detectChrome(slides, { judge })).groups.map(({ role }) => role);
}

describe("roles", () => {
  // Cases sit close to the limits: six equal texts in ten make a tag, four questions in ten a
  // kicker. Three slides are enough for a role and two aren't. The x of 41 to 43 stays within the
  // place tolerance, and the source's two heights form one group because both lie in the footer
  // band.
  test.each<[string | undefined, (page: number) => SlideElement[]]>([
    ["page", (n) => [line([`${n}`, `Page ${n} of 30`, `${n}/30`][n % 3], 200)]],
    ["content", (n) => [line(n % 2 ? `${n}.` : `0${n}`, 200)]],
    ["tag", (n) => [line(n <= 6 ? "Confidential" : `Draft ${n}`, 200)]],
    ["title", (n) => [title(n)]],
    ["source", (n) => [line(`Sources: survey ${n}`, n % 2 ? 475 : 500)]],
    ["footnote", (n) => [line(`1) Without tax ${n}`, 490, 8)]],
    ["tracker", (n) => [line(`Part ${n}`, 20)]],
    ["kicker", (n) => [line(n <= 4 ? `Why ${n}?` : `Part ${n}`, 20)]],
    ["tracker", (n) => (n <= 3 ? [line(`Part ${n}`, 20, 12, 40 + n)] : [])],
    [undefined, (n) => (n <= 2 ? [line(`Part ${n}`, 20)] : [])],
    [undefined, (n) => [line(n <= 5 ? `Part ${n}` : " ", 20)]],
  ])("%s (case %#)", async (role, elementsOf) => {
    expect(await rolesOf(deckOf(10, elementsOf))).toEqual([role]);
  });

  test("large text beside a real title is content", async () => {
    expect(await rolesOf(deckOf(4, (n) => [title(n), line(`Lead ${n}`, 110, 20)]))).toEqual([
      "title",
      "content",
    ]);
  });

  test("footnotes above a footer of their size leave it its place", async () => {
    const footer = line("Annual report", 510, 8);
    // Slide 1 starts the footer's group at y 510. On later slides the footnote at 485 comes first
    // and looks the same, so only the level-first turn keeps it from taking that place. The footer
    // is copied because an element object shared by the slides would be grouped just once.
    const slides = deckOf(4, (n) => [...(n > 1 ? [line(`1) Without tax ${n}`, 485, 8)] : []), { ...footer }]);
    const { groups } = await detectChrome(slides);
    expect(groups.map(({ role, byslide }) => [role, byslide.size])).toEqual([
      ["tag", 4],
      ["footnote", 3],
    ]);
  });

  test("content takes the role of its look-alike in another deck", async () => {
    const decks = [
      ...deckOf(3, (n) => [line(`Survey ${n}`, 475)], "A"),
      ...deckOf(3, (n) => [line(`Source ${n}`, 476)], "B"),
    ];
    // A group never spans two decks, so there are two of them, and the role has to carry over from
    // B to A.
    expect(await rolesOf(decks)).toEqual(["source", "source"]);
  });

  // The likeliest answer doesn't simply win: kicker at 0.4 beats title at 0.6, but with kicker at
  // 0.3 and title at 0.7 the words end as a tracker.
  test.each([
    [{ content: 0.5, title: 0.4 }, "content"],
    [{ title: 0.6, kicker: 0.4 }, "kicker"],
    [{ title: 0.7, kicker: 0.3 }, "tracker"],
    [{ "page-number": 1 }, "tracker"],
    [{ logo: 1 }, "tracker"],
  ])("the judge's %j makes small words at the top %s", async (probabilities, role) => {
    const slides = deckOf(3, (n) => [line(["Market", "Plan", "Risks"][n - 1], 40)]);
    expect(
      await rolesOf(
        slides,
        choosingJudge(() => probabilities),
      ),
    ).toEqual([role]);
  });

  test("a judge that fails is logged, and the rules stand", async () => {
    const log = vi.fn();
    const judge = choosingJudge(() => {
      throw new Error("Down");
    });
    // The guessed role is set before the judge is asked, so it survives the error.
    const { groups } = await detectChrome(
      deckOf(3, (n) => [line(`Part ${n}`, 20)]),
      { judge, log },
    );
    expect([groups[0].role, log.mock.calls]).toEqual(["tracker", [["chrome: Down"]]]);
  });
});

// Each box is x, y, width and height. `slides` counts the slides of each deck, and `decks` can be
// 2 at most, as there are two names.
test.each<
  [string, boolean, [number, number, number, number], { decks?: number; slides?: number; row?: boolean }]
>([
  ["a small one in the header", true, [800, 20, 100, 40], {}],
  ["a small one in a row of logos", false, [800, 20, 100, 40], { row: true }],
  ["a small one in the middle, once in each deck", false, [400, 200, 100, 40], { decks: 2 }],
  ["a small one in the middle, twice in a deck", true, [400, 200, 100, 40], { slides: 2 }],
  ["a portrait, twice in a deck", false, [400, 200, 100, 100], { slides: 2 }],
  ["a large one of a single deck", false, [0, 0, 400, 540], { slides: 3 }],
  ["a large one at the edge in two decks", true, [0, 0, 400, 540], { decks: 2 }],
  ["a large one in the middle, once in each deck", false, [200, 100, 400, 300], { decks: 2 }],
])("%s: chrome picture %s", async (_, isChrome, box, { decks = 1, slides = 1, row }) => {
  const others = () => (row ? [picture("b", [100, 30, 80, 40]), picture("c", [300, 25, 80, 30])] : []);
  const all = ["A", "B"]
    .slice(0, decks)
    .flatMap((name) => deckOf(slides, () => [picture("a", box), ...others()], name));
  expect(isChromePicture(await detectChrome(all), all[0].slide.elements[0])).toBe(isChrome);
});

describe("a template's master", () => {
  // The order matters, since the checks below pick the title and "Confidential" by index. The card
  // moves with the page, so only the same page of the other deck matches it: 2 of 8 members, where
  // 5 are needed.
  const dressed = (page: number): SlideElement[] => [
    shape("rule", 40, 100, 880, 1),
    shape("ground", 0, 0, 960, 540),
    picture("logo", [840, 20, 80, 30]),
    line(`Why ${page}?`, 20),
    title(page),
    line("Confidential", 510, 8, 400),
    line(String(page), 510, 8, 880),
    shape("card", 100 * page, 200, 90, 90),
  ];

  test("holds the recurring parts once, also over two decks, and leaves the texts to be written", async () => {
    const members = [...deckOf(4, dressed, "A"), ...deckOf(4, dressed, "B")];
    const chrome = await detectChrome(members);
    const master = buildMasterChrome(chrome, members, members[5]);

    // The full-slide ground comes first although the rule precedes it on the slide. Both decks
    // have their own groups for these parts, but look-alikes at the same place are taken once.
    expect(master.elements.map(({ name }) => name)).toEqual([
      "Background",
      "Top rule",
      "Logo",
      "Confidential",
      "Page number",
    ]);
    expect(master.elements.at(-1)).toMatchObject({
      text: "{page}",
      role: "footer",
      layer: "master",
      locked: true,
    });
    for (const { slide } of members) {
      const content = slide.elements.filter((element) => !master.skip(element));
      expect(content.map(master.roleOf)).toEqual([
        { role: "tracker", name: "kicker" },
        { role: "title" },
        undefined,
      ]);
      // Both ways of telling chrome from content must agree here. With a deck size of 4, a part
      // without text needs max(3, 2.4) = 3 slides.
      expect(slide.elements.filter((element) => !isChromeElement(chrome, element, 4))).toEqual(content);
      expect(slide.elements.filter(master.constantText)).toContain(slide.elements[5]);
      // Each headline occurs once in a group of four, short of the two equal texts needed.
      expect(master.constantText(slide.elements[4])).toBe(false);
    }
  });

  test("leaves out a component's parts, an agenda's repeated rows and a photo that fills one slide", async () => {
    // "Market" is on three of ten slides, under the 0.4 share that a tag on an agenda must reach;
    // the bar is on all ten.
    const agenda = () => [
      picture("photo", [0, 0, 960, 540]),
      line("Market", 200),
      shape("bar", 0, 0, 960, 20),
    ];
    const slides = deckOf(10, (page) => (page <= 3 ? agenda() : [shape("bar", 0, 0, 960, 20)]));
    const members = slides.slice(0, 3);
    for (const member of members) member.kind = "agenda";
    const chrome = await detectChrome(slides);

    expect(buildMasterChrome(chrome, members, members[0]).elements.map(({ name }) => name)).toEqual([
      "Panel",
    ]);
    // Excluding the bar empties the master, and `skip` must then leave the bar and the photo as
    // content.
    const master = buildMasterChrome(chrome, members, members[0], ({ id }) => id === "bar");
    expect([master.elements, members[0].slide.elements.filter(master.skip)]).toEqual([[], []]);
  });
});
