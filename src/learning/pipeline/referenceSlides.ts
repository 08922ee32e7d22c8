// The mapping stage: the source decks' slides are filed in the slide library, and every run reads them back from
// there. So a style is learned from all decks ever read for it, and a run resumes without their files.

import { errorMessage } from "../../base/errorMessage";
import { chunksOf } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { countNoun } from "../../base/words";
import { describeSlide, type SlideDescription } from "../../composition/classify/describeSlide";
import { foldDuplicateSlides } from "../../composition/classify/foldDuplicates";
import type { SlideLibraryEntry } from "../../composition/library/libraryEntry";
import { type SlideLibrary, slideLibrary } from "../../composition/library/slideLibrary";
import { slidePlainText } from "../../composition/library/slideSignature";
import { type LayoutMerge, mergeImportedLayouts } from "../../composition/templates/learnedLayouts";
import type { Deck } from "../../deck/model/schemas";
import type { Style } from "../../deck/style/styleSchema";
import { importPptx } from "../../slides/pptxRead/importPptx";
import type { LearningRun } from "./learningRun";
import { DEFAULT_MAX_SLIDES, type ReferenceSlide, type SourceDeck } from "./pipelineTypes";
import { withShapeTitles } from "./shapeTitles";

/**
 * A source whose slides are in memory. Sources that couldn't be read have none, so the later steps
 * see only decks that can be filed.
 */
type ReadDeck = Pick<SourceDeck, "name" | "kind"> & { deck: Deck };

/** The stage's progress once the decks are read, and what describing their slides adds to it. */
const READING_SHARE = 0.3;
/**
 * The shares end at 0.9. The last tenth is added only once the entries are stored, because a stage
 * at 1 counts as done.
 */
const DESCRIBING_SHARE = 0.6;
const SLIDES_PER_GATE = 10;

/** Files the sources, if any, and returns all reference slides of the style. Fails when it has none. */
export async function mappingStage(
  run: LearningRun,
  sources: readonly SourceDeck[],
): Promise<ReferenceSlide[]> {
  const library = run.options.library ?? slideLibrary();
  // Without sources the library alone supplies the slides, which is how a resumed or repeated run
  // gets them.
  if (sources.length > 0) await fileSources(run, library, sources);
  const slides = await readBack(run, library);
  if (slides.length === 0) throw new Error("The run stopped before its decks were indexed. Drop them again.");
  // After filing, the stage is already at 1 with a result that counts this run's decks, and that
  // result stays. A repeated run starts at 0 and gets the totals of the whole style here.
  if (!run.isDone("mapping")) {
    run.setProgress(
      "mapping",
      1,
      mappingResult(slides.length, new Set(slides.map(({ source }) => source)).size),
    );
  }
  return slides;
}

/**
 * Depends only on the style and the deck's name, so a deck that is read again keeps its id. A
 * style id ending in "a1b2c3" and a deck "Sales" give "src-a1b2c3-Sales".
 */
export function sourceIdOf(style: Pick<Style, "id">, deckName: string): string {
  return `src-${style.id.slice(-6)}-${deckName}`;
}

async function fileSources(run: LearningRun, library: SlideLibrary, sources: readonly SourceDeck[]) {
  const { style } = run;
  const decks = await readDecks(run, sources);
  // Must come before the slides are described: `remap` leads from a deck's name and its own layout
  // id to the id that the layout has in the style.
  const { layouts, textDefaults, remap } = mergeImportedLayouts(
    style.layouts ?? [],
    style.textDefaults,
    decks,
  );
  if (layouts.length > 0) {
    style.layouts = layouts;
    if (textDefaults) style.textDefaults = textDefaults;
    run.log(`mapping: ${countNoun(layouts.length, "PowerPoint layout")} used`);
  }

  const described = await describeDecks(run, decks, remap);
  const { kept, duplicates, trimmed } = foldDuplicateSlides(
    described,
    run.options.maxSlides ?? DEFAULT_MAX_SLIDES,
  );
  if (duplicates > 0) run.log(`mapping: ${countNoun(duplicates, "near-duplicate slide")} dropped`);
  if (trimmed > 0) run.log(`mapping: kept the ${kept.length} richest of ${kept.length + trimmed} slides`);
  await run.yieldToPage();
  // From here until the stage is at 1 no gate is passed, so a pause or an abort can't come between
  // storing the entries and listing their decks in the style.
  await replaceEntries(run, library, decks, kept);

  const addedAt = new Date().toISOString();
  for (const { name, kind } of decks) {
    // Counts what is left after folding and trimming, so it can be lower than the number of slides
    // in the deck.
    const slideCount = kept.filter(({ source }) => source === name).length;
    const others = style.sources.filter((source) => source.name !== name);
    style.sources = [...others, { id: sourceIdOf(style, name), name, kind, slideCount, addedAt }];
  }
  run.setProgress("mapping", 1, mappingResult(kept.length, decks.length));
  run.log(`mapping: ${countNoun(kept.length, "slide")} indexed`);
}

async function readDecks(run: LearningRun, sources: readonly SourceDeck[]): Promise<ReadDeck[]> {
  const decks: ReadDeck[] = [];
  for (const [i, { name, kind, data = new Uint8Array(), deck: given }] of sources.entries()) {
    // Stands outside the `try`: an abort thrown here ends the run instead of being logged as a
    // skipped deck.
    await run.gate();
    try {
      const deck = kind === "deck" && given ? given : (await importPptx(data)).deck;
      decks.push({ name, kind, deck });
      const filled = deck.slides.filter(({ elements }) => elements.length > 0);
      run.log(`mapping: ${name}, ${countNoun(filled.length, "slide")}`);
    } catch (error) {
      run.log(`mapping: ${name} skipped, ${errorMessage(error)}`);
    }
    // Skipped decks count too. After the second of four decks the progress is 2 / 4 * 0.3 = 0.15.
    run.setProgress("mapping", ((i + 1) / sources.length) * READING_SHARE);
  }
  return decks;
}

async function describeDecks(run: LearningRun, decks: readonly ReadDeck[], remap: LayoutMerge["remap"]) {
  const total = decks.reduce((sum, { deck }) => sum + deck.slides.length, 0);
  const described: SlideDescription[] = [];
  let done = 0;
  for (const { name, deck } of decks) {
    // Takes a whole deck at once, since shapes are compared with the title places of the deck's
    // other slides. Empty slides are passed over but keep their index, so a slide after an empty
    // second one is still filed as number 3.
    for (const [i, { layoutId: deckLayoutId, ...slide }] of withShapeTitles(deck.slides).entries()) {
      if (slide.elements.length === 0) continue;
      // A layout id that has no counterpart in the style is dropped, so that no slide points to a
      // layout of its old deck.
      const layoutId = deckLayoutId && remap.get(name)?.get(deckLayoutId);
      described.push(
        describeSlide(layoutId ? { ...slide, layoutId } : slide, deck.theme, name, i, deck.slides.length),
      );
      await run.yieldToPage();
    }
    // Only the chunk lengths are used. Empty slides are in both `done` and `total`, so the share
    // reaches its end: 25 of 50 slides give 0.3 + 0.5 * 0.6 = 0.6.
    for (const { length } of chunksOf(deck.slides, SLIDES_PER_GATE)) {
      await run.gate();
      done += length;
      run.setProgress("mapping", READING_SHARE + (done / total) * DESCRIBING_SHARE);
    }
  }
  return described;
}

/** New entries are stored before old ones are deleted, so that a failure in between loses no deck. */
async function replaceEntries(
  run: LearningRun,
  library: SlideLibrary,
  decks: readonly ReadDeck[],
  kept: readonly SlideDescription[],
) {
  const styleId = run.style.id;
  const filedAt = Date.now();
  const entries: SlideLibraryEntry[] = [];
  for (const [position, description] of kept.entries()) {
    // The position keeps ids of one run apart, and the time those of different runs. Each entry is
    // also dated one millisecond after the previous one, which lets `readBack` restore the order.
    entries.push({
      ...entryContent(description),
      id: `lib-${styleId.slice(-6)}-${filedAt.toString(36)}-${position}`,
      addedAt: new Date(filedAt + position).toISOString(),
      styleId,
    });
    await run.yieldToPage();
  }
  const names = new Set(decks.map(({ name }) => name));
  const newIds = new Set(entries.map(({ id }) => id));
  // Covers every deck that was read, even one with no slide kept. Entries of a skipped deck stay.
  // Ids that are about to be written are left out, or the removal would delete the new entries.
  const replaced = (await library.list()).filter(
    (entry) => entry.styleId === styleId && names.has(entry.deckName) && !newIds.has(entry.id),
  );
  await library.add(entries);
  if (replaced.length > 0) await library.remove(replaced.map(({ id }) => id));
}

/**
 * `slideNo` counts from 1 and `index` from 0; `readBack` subtracts the 1 again.
 */
function entryContent(description: SlideDescription): Omit<SlideLibraryEntry, "id" | "addedAt"> {
  const { source, index, slide, theme, signature, title, chartTypes } = description;
  const { deckSlides, also, agendaCurrent, agendaLook } = description;
  return plainCopy({
    deckName: source,
    slide: { ...slide, stickers: [] },
    theme,
    signature,
    title,
    chartTypes,
    text: slidePlainText(slide),
    slideNo: index + 1,
    deckSlides,
    also,
    agendaCurrent,
    ...(agendaLook && { agendaLook }),
  });
}

async function readBack(run: LearningRun, library: SlideLibrary): Promise<ReferenceSlide[]> {
  const entries = (await library.list())
    .filter(({ styleId }) => styleId === run.style.id)
    .sort(
      (a, b) =>
        a.deckName.localeCompare(b.deckName) || Number(a.addedAt > b.addedAt) - Number(a.addedAt < b.addedAt),
    );
  // Stands in for the index of entries without a `slideNo`: the third entry of such a deck gets
  // index 2.
  const metByDeck = new Map<string, number>();
  const slides: ReferenceSlide[] = [];
  for (const {
    id,
    deckName,
    slide,
    theme,
    slideNo,
    deckSlides,
    also = [],
    agendaCurrent = {},
    agendaLook,
  } of entries) {
    const met = metByDeck.get(deckName) ?? 0;
    metByDeck.set(deckName, met + 1);
    // The slide is described afresh, but the stored `also` and agenda values come after the spread
    // and so win over the new ones.
    slides.push({
      ...describeSlide(slide, theme, deckName, slideNo === undefined ? met : slideNo - 1, deckSlides),
      also,
      agendaCurrent,
      ...(agendaLook && { agendaLook }),
      libraryId: id,
    });
    await run.yieldToPage();
  }
  return slides;
}

function mappingResult(slides: number, decks: number): string {
  return `${countNoun(slides, "slide")} from ${countNoun(decks, "deck")}`;
}
