/*
 * Drives the studio window through Playwright and times how the chart editor opens and how a label
 * and the plot are dragged. The deck has a heavy chart on its first slide and an ordinary one on
 * the second, and the steps depend on their order: Escape closes the editor, the page keys change
 * the slide, and openingMs must have opened the editor before a drag. Times are taken by code that
 * runs in the page, so the traffic with Playwright stays out of them.
 */
import type { Locator, Page } from "playwright";
import { newDeck, newSlide } from "../src/deck/model/factories";
import type { ChartElement } from "../src/deck/model/schemas";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { growingBars, ordinaryBars } from "./support/largeCharts";
import { median } from "./support/measure";
import { type HiddenWindow, storeDecks } from "./support/window";

const ROUNDS = 7;
const slideWith = (chart: ChartModel) => {
  const element: ChartElement = { kind: "chart", id: "bars", x: 40, y: 90, w: 880, h: 400, ...chart };
  return newSlide({ elements: [element] });
};
const DECK = newDeck({
  title: "Business units",
  slides: [slideWith(growingBars(1)), slideWith(ordinaryBars())],
});

/** The real window, with 10 × 20 stacked bars and their labels on a slide, and 4 × 6 on the next one. */
export async function run(hidden: HiddenWindow) {
  hidden.start();
  const page = await hidden.studio();
  await storeDecks(page, [DECK]);
  await page.locator(".pvs-hm .pvs-card-frame").first().click();
  await page.locator(".pvs-hm").waitFor({ state: "hidden" });

  // The first opening is reported by itself and also stays among the seven values of the median.
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    openings.push(await openingMs(page));
    await page.keyboard.press("Escape");
  }
  // The loop has closed the editor, so the page key can reach the slide with the ordinary chart.
  await page.keyboard.press("PageDown");
  await openingMs(page);
  const ordinaryPlotStepMs = await plotStepMs(page);
  await page.keyboard.press("Escape");
  await page.keyboard.press("PageUp");
  // This editor stays open for the label drag and for the plot drag measured in the results below.
  await openingMs(page);
  await page.locator('[data-qd-graphic-id="bar:S1:0"]').dispatchEvent("dblclick");
  await page.waitForTimeout(600);
  // The label jumps between 60 left and 60 right of its start, so each step after the first covers
  // 120 pixels. The first of the 40 times is split off because it includes the start of the drag.
  const [labelStart, ...labelSteps] = await dragStepsMs(
    page.locator("[data-qd-chart-root] .pv-segment-label text").last(),
    distances((step) => (step % 2 === 0 ? -60 : 60)),
    ".pv-anchor-shadow",
  );
  return [
    { name: "the editor opens for the first time", ms: openings[0], goalMs: 150 },
    { name: "the editor opens", ms: median(openings), goalMs: 150 },
    { name: "a label drag begins", ms: labelStart },
    { name: "a step of a label drag", ms: median(labelSteps), goalMs: 16 },
    { name: "a step of a plot drag", ms: await plotStepMs(page), goalMs: 33 },
    { name: "a step of a plot drag in an ordinary chart", ms: ordinaryPlotStepMs, goalMs: 16 },
  ];
}

async function plotStepMs(page: Page): Promise<number> {
  // The handle moves by 3, 6 and so on up to 120 pixels. The frame's selector is passed a second
  // time so that its width is compared too.
  const steps = await dragStepsMs(
    page.locator('[data-pv-plot-handle="w"]'),
    distances((step) => 3 * (step + 1)),
    ".pv-dragging .pv-plot-frame",
    ".pv-plot-frame",
  );
  return median(steps);
}

const distances = (at: (step: number) => number) => Array.from({ length: 40 }, (_, step) => at(step));

/** Time from the double-click until the editor has been painted. The slide is at rest before. */
async function openingMs(page: Page): Promise<number> {
  await page.waitForTimeout(600);
  return page.locator(".pvs-surface .pvr-chart").evaluate(async (chart) => {
    const start = performance.now();
    chart.dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
    // Checks once per frame. An editor still open from before would end this loop after one frame,
    // so it has to be closed first.
    do await new Promise(requestAnimationFrame);
    while (!document.querySelector("[data-qd-chart-root]"));
    // A frame callback runs before its frame is painted, so the time is read in a later task.
    await new Promise((painted) => setTimeout(painted));
    return performance.now() - start;
  });
}

/**
 * Drags an element to each of these distances along x, and cancels. A step lasts until it has been painted; the first
 * also begins the drag. `proof` selects something that only the running drag shows, and `resized` what it makes wider or
 * narrower.
 */
function dragStepsMs(
  grabbed: Locator,
  distances: number[],
  proof: string,
  resized?: string,
): Promise<number[]> {
  // The function runs in the page and can't see this module's variables, so the values are handed
  // over as an argument.
  return grabbed.evaluate(
    async (element, { distances, proof, resized }) => {
      const resizedWidth = () =>
        resized ? document.querySelector(resized)?.getBoundingClientRect().width : undefined;
      const widthBefore = resizedWidth();
      const { x, y } = element.getBoundingClientRect();
      const send = (type: string, dx: number) =>
        element.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: x + dx, clientY: y }));
      const steps: number[] = [];
      send("pointerdown", 0);
      for (const dx of distances) {
        let frameStart = 0;
        // Asked for before the move is sent, so that it runs ahead of any frame callback that the
        // move itself requests.
        requestAnimationFrame(() => {
          frameStart = performance.now();
        });
        const moveStart = performance.now();
        send("pointermove", dx);
        const moveMs = performance.now() - moveStart;
        await new Promise(requestAnimationFrame);
        await new Promise((painted) => setTimeout(painted));
        // Adds the handler's time to the frame's and leaves out the idle wait between them. A move
        // of 2 ms whose frame begins 9 ms later and takes 5 ms counts as 7 ms, not 16.
        steps.push(moveMs + performance.now() - frameStart);
      }
      // Checked before the cancel, as the proof is gone once the drag ends.
      if (!document.querySelector(proof)) throw new Error(`Nothing was dragged: there is no ${proof}.`);
      // A missing element counts as 0 wide both before and after, so it leads to the error as
      // well.
      if (resized && Math.abs((resizedWidth() ?? 0) - (widthBefore ?? 0)) < 1) {
        throw new Error(`The drag left ${resized} as wide as it was.`);
      }
      send("pointercancel", 0);
      return steps;
    },
    { distances, proof, resized },
  );
}
