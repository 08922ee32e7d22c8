/*
 * Times two jobs of the slide library: searching entries and turning a deck into entries. The deck
 * is built first from the rendered archetypes, and its entries, lengthened with text, feed the
 * search. Nothing of this preparation is timed. The two timings run one after the other, because
 * each is awaited inside the returned list.
 */
import { ARCHETYPE_SAMPLES } from "../src/composition/archetypes/archetypeSamples";
import { renderArchetype } from "../src/composition/archetypes/renderArchetype";
import { SLIDE_ARCHETYPES } from "../src/composition/archetypes/slideArchetypes";
import { libraryEntriesFromDeck } from "../src/composition/library/libraryEntry";
import { searchLibrary } from "../src/composition/library/librarySearch";
import { newDeck, newSlide } from "../src/deck/model/factories";
import { medianMs } from "./support/measure";

const WORDY_TEXT =
  "Revenue in the Nordic market grew faster than the margin, while costs per unit fell. ".repeat(12);

/** A library of 2,000 slides of some 200 words each. */
export async function run() {
  const layouts = SLIDE_ARCHETYPES.map(({ id }) => renderArchetype(id, ARCHETYPE_SAMPLES[id]));
  // The layouts repeat in turn until 100 slides are filled.
  const slides = Array.from({ length: 100 }, (_, i) => newSlide({ elements: layouts[i % layouts.length] }));
  const deck = newDeck({ slides });
  // Each pass files the same deck under another title; the running number appended below keeps the
  // texts apart.
  const entries = Array.from({ length: 20 }, (_, i) => libraryEntriesFromDeck(deck, `Board review ${i}`))
    .flat()
    .map((entry, i) => ({ ...entry, text: `${entry.text}\n${WORDY_TEXT}${i}` }));
  const search = () => searchLibrary(entries, "revenue bridge by market with margin comments");
  return [
    { name: "search 2,000 slides", goalMs: 50, ms: await medianMs(search, 20) },
    {
      name: "file a deck of 100 slides",
      goalMs: 100,
      ms: await medianMs(() => libraryEntriesFromDeck(deck), 10),
    },
  ];
}
