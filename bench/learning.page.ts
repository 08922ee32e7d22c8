/*
 * Times how a style is learned from PowerPoint files and how it is analysed again without new
 * ones. The files are made first, outside the timing. For each amount of slides a new account is
 * set up with its own cloud device, library and store, and its learn function is called twice:
 * first with the files, then with none. The second call continues from the style that the first
 * one left, so their order can't change.
 */
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { parseLibraryEntry } from "../src/composition/library/libraryEntry";
import { SlideLibrary } from "../src/composition/library/slideLibrary";
import { text } from "../src/deck/components/samples";
import { newId, type SlideElement } from "../src/deck/model/schemas";
import { createStyleStore } from "../src/deck/storage/styleStore";
import { newStyle } from "../src/deck/style/newStyle";
import { learnStyle } from "../src/learning/pipeline/learnStyle";
import type { SourceDeck } from "../src/learning/pipeline/pipelineTypes";
import { runSaves } from "../src/learning/runs/runSaves";
import { cloudCollection } from "../src/platform/cloud/cloudMirror";
import { openLocalCache } from "../src/platform/cloud/localCache";
import { memoryCollection } from "../src/platform/cloud/localCollection";
import { chartToPng, chartToSvg } from "../src/slides/imageExport";
import { exportPptx } from "../src/slides/pptxWrite/exportPptx";
import { CloudServer } from "../src/testing/cloudServer";
import { houseDeck } from "../src/testing/houseDecks";
import { photoUrl } from "./support/photos";
import { watched } from "./support/watched";

const DECKS = 6;
const SLIDES_PER_DECK = 50;
const GOAL_MS = 20_000;

/** A style is learned without agent and judge, as for a signed-in user: import, filing and saves included. */
export async function run() {
  const ground = await photoUrl(0);
  const files: SourceDeck[] = [];
  for (let i = 0; i < DECKS; i++) files.push(await companyFile(i, ground));

  const rows = [];
  // Runs with two files and then with all six, that is 100 and 300 slides.
  for (const count of [DECKS / 3, DECKS]) {
    // A new account for each size keeps the slides of the smaller run out of the larger one.
    const learn = await newAccount();
    const name = `${count * SLIDES_PER_DECK} slides`;
    // The goal is set for all six files and shrinks with their number: two files get 20,000 × 2 /
    // 6, rounded to 6,667 ms.
    const goalMs = Math.round((GOAL_MS * count) / DECKS);
    const first = await watched(() => learn(files.slice(0, count)));
    const again = await watched(() => learn([]));
    rows.push(
      { name: `learning from ${name}`, goalMs, ms: first.ms },
      { name: "… longest time without an answer", goalMs: 100, ms: first.longestMs },
      { name: `analysing the ${name} again`, goalMs, ms: again.ms },
      { name: "… longest time without an answer", goalMs: 100, ms: again.longestMs },
    );
  }
  return rows;
}

/** Returns the function that learns the account's one style. */
async function newAccount(): Promise<(sources: readonly SourceDeck[]) => Promise<void>> {
  // The new id gives each account a local cache under a name of its own.
  const cloud = new CloudServer().device("me", openLocalCache(newId("bench")));
  await cloud.ready();
  const library = new SlideLibrary(cloudCollection("library_slide", cloud, parseLibraryEntry));
  const store = createStyleStore({ local: memoryCollection(), getCloud: async () => cloud });
  // Kept between calls: each run starts from the style that the last one returned.
  let style = newStyle();
  await store.put(style);
  return async (sources) => {
    // Made anew for each run from the current style. Nothing aborts this signal, so the run isn't
    // cut short from here.
    const saves = runSaves(store, style, new AbortController().signal);
    style = await learnStyle(style, sources, null, {
      library,
      shouldPause: () => false,
      onUpdate: saves.report,
    });
    // Awaited inside the timed function, so that the remaining saves count as well.
    await saves.finish(style);
    // Stops the benchmark if the pipeline didn't finish, or a failed run would pass for a fast
    // one.
    if (style.pipeline?.status !== "done") throw new Error(style.pipeline?.error);
  };
}

/** Each slide has the same picture as its ground, and words of its own, so that none is folded into another. */
async function companyFile(number: number, ground: string): Promise<SourceDeck> {
  const patterns = [...CONSULTING_DECK.slides, ...houseDeck().slides];
  const backdrop: SlideElement = {
    id: "ground",
    kind: "image",
    fit: "cover",
    src: ground,
    x: 0,
    y: 0,
    w: 960,
    h: 540,
  };
  const slides = Array.from({ length: SLIDES_PER_DECK }, (_, i) => {
    // Each file starts one pattern later than the one before, so slide 0 of the second file
    // follows pattern 1.
    const { elements, ...slide } = patterns[(i + number) % patterns.length];
    // Slide 3 gets the words item3x0 to item3x19.
    const words = Array.from({ length: 20 }, (_, n) => `item${i}x${n}`).join(" ");
    // The note moves through seven positions, from 48 to 408, and then starts again at the left.
    const note = text("note", 48 + 60 * (i % 7), 440, 300, 30, words, { style: { fontSize: 8 } });
    return { ...slide, elements: [backdrop, ...elements, note] };
  });
  const palette = CONSULTING_DECK.theme.colors.series;
  // Really writes the file, so that learning has to import it like any other. Charts are given as
  // PNG and SVG in the theme's series colours.
  const data = await exportPptx(
    { ...CONSULTING_DECK, slides },
    {
      chartPng: (chart) => chartToPng(chart, { palette }, { pixelRatio: 1 }),
      chartSvg: (chart) => chartToSvg(chart, { palette }),
    },
  );
  return { name: `Deck ${number + 1}.pptx`, kind: "pptx", data: new Uint8Array(data) };
}
