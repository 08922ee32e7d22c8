// Small decks of a made-up company, Nordhavn, for tests of what is learned from them.
import { describeSlide } from "../composition/classify/describeSlide";
import { SlideLibrary } from "../composition/library/slideLibrary";
import { shape, text } from "../deck/components/samples";
import { DEFAULT_THEME, newDeck, newSlide } from "../deck/model/factories";
import type { Deck, Slide, SlideElement, TextBoxStyle } from "../deck/model/schemas";
import type { LearnStyleOptions, ReferenceSlide, SourceDeck } from "../learning/pipeline/pipelineTypes";
import { memoryCollection } from "../platform/cloud/localCollection";
import { chart, table } from "./slideElements";

/** The look of the decks' slides, none of which is declared in their theme. */
export const HOUSE = {
  heading: "Georgia",
  body: "Verdana",
  ink: "#14213d",
  grey: "#595959",
  accent: "#0b7a75",
  second: "#f4a261",
  titleSize: 24,
  bodySize: 13,
  titleFrame: { x: 40, y: 44, w: 760, h: 56 },
  footer: "Nordhavn confidential",
  logo: "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mPgrir9DwADMAH6rYs0DwAAAABJRU5ErkJggg==",
} as const;

/**
 * The page number picks from both lists by remainder. Their lengths, 7 and 5, share no factor, so
 * a pair of subject and place comes back only after 35 pages. Adding an entry changes the topics
 * of existing pages.
 */
const SUBJECTS = ["ferries", "terminals", "cranes", "warehouses", "tugboats", "pilots", "containers"];
const PLACES = ["Bergen", "Aarhus", "Turku", "Gdansk", "Tallinn"];

/** A cover, then a divider and three content slides (bullets, chart, table) for each section. */
export function houseDeck(title = "Harbour review", sections: readonly string[] = ["Market", "Plan"]): Deck {
  // With the two default sections the deck has 9 slides: the cover, then four slides for each
  // section.
  const slides = [openingSlide(title, [text("date", 80, 420, 400, 24, "March 2031", { role: "subtitle" })])];
  for (const [i, section] of sections.entries()) {
    slides.push(openingSlide(`${i + 1}. ${section}`));
    for (const body of [bulletsBody, chartBody, tableBody]) {
      // The number, from 1, of the slide about to be added, with the cover and dividers counted.
      // The first section's content is on pages 3 to 5, the second's on 7 to 9. It must be read
      // before the push.
      const page = slides.length + 1;
      const topic = `${SUBJECTS[page % SUBJECTS.length]} in ${PLACES[page % PLACES.length]}`;
      // For page 3 this gives "Grow warehouses in Gdansk by 103% with market measures". The page
      // number in the percentage keeps the headlines within a deck distinct.
      const headline = `Grow ${topic} by ${page + 100}% with ${section.toLowerCase()} measures`;
      slides.push(contentSlide(headline, section, page, body(topic)));
    }
  }
  return newDeck({ title, slides });
}

export function houseSource(...args: Parameters<typeof houseDeck>): SourceDeck {
  const deck = houseDeck(...args);
  return { name: deck.title, kind: "deck", deck };
}

/** The slides as a run sees them once they are filed. Each is given as a slide or as its elements. */
export function referenceSlides(
  slides: readonly (Slide | SlideElement[])[],
  deckName = "Deck",
): ReferenceSlide[] {
  // Ids are made of the deck's name and the position from 1, such as "Deck-1". Lists that go into
  // one run therefore need different deck names, or their ids collide.
  return slides.map((given, i) => {
    const slide = Array.isArray(given) ? newSlide({ elements: given }) : given;
    return {
      ...describeSlide(slide, DEFAULT_THEME, deckName, i, slides.length),
      libraryId: `${deckName}-${i + 1}`,
    };
  });
}

/** Options for a run without pauses, with a library of its own. */
export function runOptions(
  more: Partial<LearnStyleOptions> = {},
): LearnStyleOptions & { library: SlideLibrary } {
  // The caller's options come after the defaults and win over them. The library is set last, so
  // that even an explicit `undefined` in `more` still yields a new one, held in a collection of
  // its own.
  return {
    onUpdate() {},
    shouldPause: () => false,
    ...more,
    library: more.library ?? new SlideLibrary(memoryCollection()),
  };
}

function look(fontSize: number, more: TextBoxStyle = {}): TextBoxStyle {
  return { fontSize, fontFamily: HOUSE.body, color: HOUSE.ink, ...more };
}

function openingSlide(title: string, more: SlideElement[] = []): Slide {
  // The default text colour of `look` is also the fill of the ground, so the title needs a colour
  // of its own to be seen.
  const style = look(40, { fontFamily: HOUSE.heading, color: "#ffffff" });
  return newSlide({
    status: "built",
    elements: [
      shape("ground", 0, 0, 960, 540, { fill: HOUSE.ink, strokeWidth: 0 }),
      text("title", 80, 220, 800, 80, title, { role: "title", style }),
      ...more,
    ],
  });
}

/**
 * Puts the same frame around each body. The title ends at y 100 and the source begins at y 484;
 * the bodies start at 130 and reach 450 at most, so nothing overlaps. A new body should keep to
 * that space.
 */
function contentSlide(title: string, section: string, page: number, body: SlideElement[]): Slide {
  const { x, y, w, h } = HOUSE.titleFrame;
  // Shared by the source, the footer and the page number. The last one spreads it to add its
  // alignment, which leaves the others as they are.
  const small = look(9, { color: HOUSE.grey });
  const titleStyle = look(HOUSE.titleSize, { fontFamily: HOUSE.heading, fontWeight: 700 });
  return newSlide({
    status: "built",
    elements: [
      shape("band", 0, 0, 960, 12, { fill: HOUSE.accent, strokeWidth: 0 }),
      { id: "logo", kind: "image", x: 840, y: 28, w: 80, h: 32, src: HOUSE.logo, fit: "contain" },
      text("tracker", 40, 20, 400, 18, section, { role: "label", style: look(11, { color: HOUSE.accent }) }),
      text("title", x, y, w, h, title, { role: "title", style: titleStyle }),
      ...body,
      text("source", 40, 484, 600, 16, `Source: Port survey ${page}`, { role: "source", style: small }),
      text("footer", 380, 512, 200, 16, HOUSE.footer, { role: "footer", style: small }),
      text("page", 880, 512, 40, 16, String(page), { role: "label", style: { ...small, align: "right" } }),
    ],
  });
}

function bulletsBody(topic: string): SlideElement[] {
  // One text box holds all the bullets, one on each line, with the double asterisks left in the
  // text as bold marks.
  const lines = [
    `**Demand** for ${topic} keeps rising`,
    `**Prices** of ${topic} hold steady`,
    "Two rivals left the region",
  ];
  return [
    text("bullets", 40, 130, 880, 320, lines.join("\n"), {
      role: "bullets",
      style: look(HOUSE.bodySize, { bullets: true }),
    }),
  ];
}

function chartBody(topic: string): SlideElement[] {
  // The chart ends at x 600 and the comment starts at 640, so the two stand side by side within
  // the slide's margins.
  const bars = chart("chart", [40, 130, 560, 320]);
  bars.table = {
    categories: ["2029", "2030", "2031"],
    series: [
      { id: "S1", name: "Freight" },
      { id: "S2", name: "Passengers" },
    ],
    values: [
      [12, 15, 19],
      [8, 9, 11],
    ],
  };
  // The keys must match the series ids in the table above, or the house colours reach no series.
  bars.spec.series = { S1: { color: HOUSE.accent }, S2: { color: HOUSE.second } };
  bars.spec.labels = { segments: { visible: true }, totals: { visible: true } };
  // The numbers have to bear this out: both series rise from year to year, with totals of 20, 24
  // and 30.
  const comment = `Volumes of ${topic} rose in every year`;
  return [bars, text("comment", 640, 130, 280, 320, comment, { style: look(HOUSE.bodySize) })];
}

function tableBody(topic: string): SlideElement[] {
  const rows = [
    ["Option", "Cost", "Effect"],
    [`Buy ${topic}`, "40", "High"],
    [`Lease ${topic}`, "25", "Medium"],
  ];
  // The first row holds the column names, hence `header`. The settings after the spread replace
  // any that the helper gave.
  return [{ ...table("table", [40, 130, 880, 200], rows), header: true, style: { fontSize: 12 } }];
}
