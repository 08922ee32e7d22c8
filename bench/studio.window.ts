import type { Page } from "playwright";
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { newDeck, newSlide } from "../src/deck/model/factories";
import type { ChartElement, Deck, ShapeElement } from "../src/deck/model/schemas";
import { chartOf } from "../src/testing/chartOf";

interface HiddenWindow {
  start(program?: string, args?: string[]): unknown;
  stop(): Promise<void>;
  studio(): Promise<Page>;
}

const ROUNDS = 5;
const LONG_DECK: Deck = {
  ...newDeck({ title: "A hundred slides" }),
  slides: Array.from({ length: 100 }, (_, i) => {
    const { elements, notes } = CONSULTING_DECK.slides[i % CONSULTING_DECK.slides.length]!;
    return newSlide({ elements, notes });
  }),
};
const SHAPES: ShapeElement[] = Array.from({ length: 10 }, (_, i) => ({
  ...{ kind: "shape", id: `shape-${i}`, shape: "rect", fill: "#0f766e", stroke: "none", strokeWidth: 0 },
  ...{ x: 40 + i * 88, y: 40, w: 64, h: 64 },
}));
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
    await openDeck(page, DRAGGED_DECK);
    openings.push(await openDeck(page, LONG_DECK));
  }
  await openDeck(page, DRAGGED_DECK);
  const frames = [];
  for (let round = 0; round < ROUNDS; round++) frames.push(await dragFrameMs(page));

  await page.waitForTimeout(3000); // until the picture for the next start is drawn
  const starts = [];
  for (let round = 0; round < ROUNDS; round++) {
    await hidden.stop();
    starts.push(await startMs(hidden));
  }
  return [
    { name: "npm start to the last deck", ms: median(starts.map(({ shown }) => shown)), goalMs: 1500 },
    { name: "npm start to a deck that can be edited", ms: median(starts.map(({ ready }) => ready)) },
    { name: "a deck of 100 slides opens", ms: median(openings), goalMs: 1000 },
    // 60 a second, of which one in twenty may be late.
    { name: "a frame while ten elements are dragged beside two charts", ms: median(frames), goalMs: 17.5 },
  ];
}

/** As decks that were made before signing in, which the Studio takes into the account. */
async function storeDecks(page: Page, decks: Deck[]) {
  await page.locator(".pvr-slide").first().waitFor();
  await page.evaluate(
    (texts) => {
      for (const [id, text] of texts) localStorage.setItem(`pvs:deck:v1:${id}`, text!);
    },
    decks.map((deck) => [deck.id, JSON.stringify({ deck, versions: [] })]),
  );
  await page.reload();
  const areTaken = () => !Object.keys(localStorage).some((key) => key.startsWith("pvs:deck:v1:"));
  await page.waitForFunction(areTaken, null, { timeout: 60_000 });
}

/** Milliseconds from the click until the deck's first slide has been painted. */
async function openDeck(page: Page, { title }: Deck): Promise<number> {
  if ((await page.getByLabel("Deck title").inputValue()) === title) return 0;
  await page.getByLabel("Decks").click();
  const item = page.getByRole("menuitem", { name: title });
  return item.evaluate((row: HTMLElement, name) => {
    const field = document.querySelector<HTMLInputElement>('[aria-label="Deck title"]');
    const start = performance.now();
    row.click();
    return new Promise<number>((done) => {
      const look = () => {
        if (field?.value !== name) requestAnimationFrame(look);
        else requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)));
      };
      look();
    });
  }, title);
}

async function dragFrameMs(page: Page): Promise<number> {
  const slide = (await page.locator(".pvs-surface").boundingBox())!;
  const at = (x: number, y: number) =>
    [slide.x + (x * slide.width) / 960, slide.y + (y * slide.height) / 540] as const;
  await page.keyboard.press("Escape");
  await page.mouse.move(...at(20, 20));
  await page.mouse.down();
  await page.mouse.move(...at(940, 130), { steps: 4 });
  await page.mouse.up();

  await page.mouse.move(...at(72, 72));
  await page.mouse.down();
  await page.mouse.move(...at(80, 80), { steps: 4 });
  const frameMs = page.evaluate(
    () =>
      new Promise<number>((done) => {
        const times: number[] = [];
        const count = (time: number) => {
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
  for (let step = 0; !isDone; step++)
    await page.mouse.move(...at(80 + 30 * Math.sin(step / 9), 80 + 30 * Math.cos(step / 9)));
  await page.mouse.up();
  await page.keyboard.press("ControlOrMeta+z");
  return frameMs;
}

/** When the deck was on the screen, and when the Studio around it was. */
async function startMs(hidden: HiddenWindow): Promise<{ shown: number; ready: number }> {
  const start = Date.now();
  hidden.start("npm", ["start", "--silent", "--", "--dev"]);
  // Whoever looks on while the page starts slows it down.
  await new Promise((resolve) => setTimeout(resolve, 5000));
  const page = await hidden.studio();
  await page.waitForFunction(() => performance.getEntriesByName("studio ready").length > 0);
  return page.evaluate((since) => {
    const after = (name: string) =>
      performance.timeOrigin + performance.getEntriesByName(name)[0]!.startTime - since;
    return { shown: after("first-contentful-paint"), ready: after("studio ready") };
  }, start);
}

function median(values: number[]): number {
  return values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
}
