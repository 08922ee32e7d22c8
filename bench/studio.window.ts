/*
 * Measures the real window through Playwright: starting, searching, opening a long deck and
 * dragging shapes. Two prepared decks are stored first, then opened in turn and dragged in. After
 * that the program is restarted several times, once with few decks and once with 100 picture decks
 * added, and the search runs among those. Times are taken inside the page where possible, so that
 * the calls between the processes don't count.
 */
import type { Page } from "playwright";
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { newDeck, newSlide } from "../src/deck/model/factories";
import type { ChartElement, Deck, ShapeElement } from "../src/deck/model/schemas";
import { chartOf } from "../src/testing/chartOf";
import { median } from "./support/measure";
import { storePictureDecks } from "./support/pictureDecks";
import { type HiddenWindow, storeDecks } from "./support/window";

/**
 * An odd number, so that the median is a measured value.
 */
const ROUNDS = 5;
const LONG_DECK: Deck = {
  ...newDeck({ title: "A hundred slides" }),
  slides: Array.from({ length: 100 }, (_, i) => {
    const { elements, notes } = CONSULTING_DECK.slides[i % CONSULTING_DECK.slides.length]!;
    return newSlide({ elements, notes });
  }),
};
/**
 * The row spans 40 to 896 across and 40 to 104 down. dragFrameMs relies on these places.
 */
const SHAPES: ShapeElement[] = Array.from({ length: 10 }, (_, i) => ({
  ...{ kind: "shape", id: `shape-${i}`, shape: "rect", fill: "#0f766e", stroke: "none", strokeWidth: 0 },
  ...{ x: 40 + i * 88, y: 40, w: 64, h: 64 },
}));
/**
 * The charts start at y = 200, below the selection frame that dragFrameMs draws, so they stay out
 * of the drag.
 */
const CHARTS: ChartElement[] = (["stackedBar", "waterfall"] as const).map((type, i) => {
  const { table, spec } = chartOf(type, [
    [12, 18, 9, 22, 15, 11],
    [7, 4, 13, 6, 9, 10],
  ]);
  return { kind: "chart", id: `chart-${i}`, table, spec, x: 40 + i * 450, y: 200, w: 430, h: 300 };
});
const DRAGGED_DECK = newDeck({
  title: "Shapes and charts",
  slides: [newSlide({ elements: [...SHAPES, ...CHARTS] })],
});

/** The real window: what a user waits for. */
export async function run(hidden: HiddenWindow) {
  hidden.start();
  const page = await hidden.studio();
  await storeDecks(page, [LONG_DECK, DRAGGED_DECK]);

  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // openDeck recognises an open deck by its title in the title field, so another deck has to be
    // opened between two timings of the long one.
    await openDeck(page, DRAGGED_DECK);
    openings.push(await openDeck(page, LONG_DECK));
  }
  await openDeck(page, DRAGGED_DECK);
  const frames = [];
  for (let round = 0; round < ROUNDS; round++) frames.push(await dragFrameMs(page));

  const start = await medianStartMs(hidden);
  // Stored after the first series of starts and before the second. The page is fetched anew
  // because each start brings a new one.
  await storePictureDecks(await hidden.studio(), 100);
  const fullStart = await medianStartMs(hidden);
  const search = await slowestSearchMs(await hidden.studio());
  return [
    { name: "npm start to Home", ms: start, goalMs: 1500 },
    { name: "npm start to Home with 100 decks full of pictures", ms: fullStart, goalMs: 1500 },
    { name: "Home's search answers among them", ms: search, goalMs: 16 },
    { name: "a deck of 100 slides opens", ms: median(openings), goalMs: 1000 },
    // 60 a second, of which one in twenty may be late.
    { name: "a frame while ten elements are dragged beside two charts", ms: median(frames), goalMs: 17.5 },
  ];
}

/** Milliseconds from the click until the deck's first slide has been painted. */
async function openDeck(page: Page, { title }: Deck): Promise<number> {
  if (await page.locator(".pvs-hm").isHidden()) await page.getByLabel("Home", { exact: true }).click();
  await page.waitForTimeout(500); // until the cards stand still
  const ms = await page.getByRole("group", { name: title }).evaluate((card: HTMLElement, name) => {
    const field = document.querySelector<HTMLInputElement>('[aria-label="Deck title"]');
    const start = performance.now();
    // Clicked within the page, so the clock starts without Playwright's own delay.
    card.click();
    return new Promise<number>((done) => {
      const look = () => {
        // Looks once per frame until the title has changed. The timeout set within the next
        // frame's callback then runs after that frame was painted.
        if (field?.value !== name) requestAnimationFrame(look);
        else requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)));
      };
      look();
    });
  }, title);
  await page.locator(".pvs-hm").waitFor({ state: "hidden" });
  return ms;
}

async function dragFrameMs(page: Page): Promise<number> {
  const slide = (await page.locator(".pvs-surface").boundingBox())!;
  // Turns slide units, 960 × 540, into window pixels. On a surface 480 pixels wide, x = 20 lies 10
  // pixels from its left edge.
  const at = (x: number, y: number) =>
    [slide.x + (x * slide.width) / 960, slide.y + (y * slide.height) / 540] as const;
  await page.keyboard.press("Escape");
  await page.mouse.move(...at(20, 20));
  await page.mouse.down();
  // The frame from (20, 20) to (940, 130) encloses the ten shapes and ends above the charts.
  await page.mouse.move(...at(940, 130), { steps: 4 });
  await page.mouse.up();

  // The middle of the first shape: pressing here takes hold of the selection.
  await page.mouse.move(...at(72, 72));
  await page.mouse.down();
  await page.mouse.move(...at(80, 80), { steps: 4 });
  // Not awaited yet, because the mouse has to keep moving while the frames are counted.
  const frameMs = page.evaluate(
    () =>
      new Promise<number>((done) => {
        const times: number[] = [];
        const count = (time: number) => {
          // push returns the new length, so counting stops at 91 times, and the result is the mean
          // of 90 intervals.
          if (times.push(time) <= 90) requestAnimationFrame(count);
          else done((times.at(-1)! - times[0]!) / (times.length - 1));
        };
        requestAnimationFrame(count);
      }),
  );
  let isDone = false;
  void frameMs.then(() => {
    isDone = true;
  });
  // Moves in a circle of radius 30 until the count is done, so that frames have something to draw.
  for (let step = 0; !isDone; step++)
    await page.mouse.move(...at(80 + 30 * Math.sin(step / 9), 80 + 30 * Math.cos(step / 9)));
  await page.mouse.up();
  // Undoes the move, so that the next round finds the shapes in their places.
  await page.keyboard.press("ControlOrMeta+z");
  return frameMs;
}

async function medianStartMs(hidden: HiddenWindow): Promise<number> {
  const starts = [];
  for (let round = 0; round < ROUNDS; round++) {
    await hidden.stop();
    starts.push(await startMs(hidden));
  }
  return median(starts);
}

/** Milliseconds until Home has been painted with its decks. */
async function startMs(hidden: HiddenWindow): Promise<number> {
  // Wall-clock time, since performance.now has a different zero in this process and in the page.
  const start = Date.now();
  hidden.start("npm", ["start", "--silent", "--", "--dev"]);
  // Playwright would slow the page down if it connected during the start.
  await new Promise((resolve) => setTimeout(resolve, 5000));
  const page = await hidden.studio();
  // The page sets this mark itself, so the fixed wait of five seconds doesn't lengthen the result.
  await page.waitForFunction(() => performance.getEntriesByName("studio ready").length > 0);
  // Runs in the page. timeOrigin plus the mark's start gives a moment comparable with Date.now.
  const readyAt = () => performance.timeOrigin + performance.getEntriesByName("studio ready")[0]!.startTime;
  return (await page.evaluate(readyAt)) - start;
}

/** Time from a change of the search text until its result is laid out. */
function slowestSearchMs(page: Page): Promise<number> {
  return page.getByLabel("Search decks").evaluate(async (field: HTMLInputElement) => {
    const times = [];
    for (const text of ["s", "visit 1", "visit 17", "nothing", ""]) {
      // A pause, so that work left from the previous search doesn't fall into this timing.
      await new Promise((resolve) => setTimeout(resolve, 200));
      const start = performance.now();
      field.value = text;
      field.dispatchEvent(new Event("input"));
      field.getBoundingClientRect();
      times.push(performance.now() - start);
    }
    return Math.max(...times);
  });
}
