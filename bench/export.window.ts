/*
 * Times the export of a long deck to PowerPoint from the studio window, and records the longest
 * task that blocked the page meanwhile. The deck is built from the gallery's slides without their
 * charts, plus a fixed number of generated charts. It is stored, opened from the home screen and
 * exported through the dialog, with the clock running in the page.
 */
import type { Page } from "playwright";
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { newDeck, newSlide } from "../src/deck/model/factories";
import type { ChartElement, Deck, SlideElement } from "../src/deck/model/schemas";
import { chartOf } from "../src/testing/chartOf";
import { type HiddenWindow, storeDecks } from "./support/window";

const SLIDES = 150;
const CHARTS = 60;
const TYPES = ["stackedBar", "clusteredBar", "line", "waterfall"] as const;

/** The real window writes a long deck, with all that the export dialog shows meanwhile. */
export async function run(hidden: HiddenWindow) {
  hidden.start();
  const page = await hidden.studio();
  const deck = longDeck();
  await storeDecks(page, [deck]);
  await page.getByRole("group", { name: deck.title }).click();
  await page.locator(".pvs-hm").waitFor({ state: "hidden" });
  await page.waitForTimeout(3000); // until the deck is drawn
  const { ms, longestMs } = await exportMs(page, deck.title);
  return [
    { name: `${SLIDES} slides with ${CHARTS} charts go to PowerPoint`, ms, goalMs: 10_000 },
    { name: "… longest time without an answer", ms: longestMs, goalMs: 100 },
  ];
}

/** Time from the click until the dialog shows the finished file. */
async function exportMs(page: Page, title: string): Promise<{ ms: number; longestMs: number }> {
  await page.getByRole("button", { name: "Export", exact: true }).click();
  await page.getByRole("radio", { name: "PowerPoint" }).click();
  // Keeps the dialog's own opening and the switch to PowerPoint out of the measurement.
  await page.waitForTimeout(500);
  return page.evaluate(async (done) => {
    let longestMs = 0;
    // The browser reports tasks above 50 ms as long tasks, so a result of 0 means that there were
    // none of that length.
    const observer = new PerformanceObserver((list) => {
      longestMs = Math.max(longestMs, ...list.getEntries().map(({ duration }) => duration));
    });
    observer.observe({ type: "longtask" });
    const dialog = document.querySelector<HTMLElement>('[role="dialog"]')!;
    const start = performance.now();
    dialog.querySelector<HTMLElement>(".pvs-export-go")!.click();
    // Looks every 20 ms for the closing message, which bounds how exactly the end is known.
    while (!dialog.textContent!.includes(done)) await new Promise((later) => setTimeout(later, 20));
    const ms = performance.now() - start;
    // Entries reach the observer after their task has ended, and disconnecting at once could lose
    // the last of them.
    await new Promise((later) => setTimeout(later, 200));
    observer.disconnect();
    return { ms, longestMs };
  }, `Exported ${title}`);
}

function longDeck(): Deck {
  // The gallery's own charts are dropped, so that the deck has exactly as many as CHARTS says.
  const words = CONSULTING_DECK.slides.map(({ elements }) => elements.filter(({ kind }) => kind !== "chart"));
  // A slide gets a chart when the running share of charts passes a whole number. With 60 on 150
  // slides the share grows by 0.4, so the indexes 2, 4, 7 and 9 are the first to get one. The
  // elements are copied first, as the push would otherwise change a list that several slides use.
  const slides = Array.from({ length: SLIDES }, (_, i) => {
    const elements: SlideElement[] = [...words[i % words.length]];
    // Spread over the deck.
    if (Math.floor(((i + 1) * CHARTS) / SLIDES) > Math.floor((i * CHARTS) / SLIDES)) elements.push(chart(i));
    return newSlide({ elements });
  });
  return { ...newDeck({ title: "Sixty charts", slides }), theme: CONSULTING_DECK.theme };
}

function chart(seed: number): ChartElement {
  // Values lie between 5 and 27. Seed 2 with factor 3 gives 11, 18, 25, 9, 16 and 23.
  const row = (factor: number) => Array.from({ length: 6 }, (_, i) => 5 + ((seed * factor + i * 7) % 23));
  const { table, spec } = chartOf(TYPES[seed % TYPES.length], [row(3), row(5), row(11)]);
  return { kind: "chart", id: `chart-${seed}`, table, spec, x: 60, y: 130, w: 540, h: 310 };
}
