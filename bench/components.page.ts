/*
 * Times the recognition of components on slides filled with generated elements, together with the
 * longest time the page was blocked. The elements come from a seeded number sequence, so each run
 * gets the same slides.
 */
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { shape, text } from "../src/deck/components/samples";
import { newSlide } from "../src/deck/model/factories";
import type { SlideElement } from "../src/deck/model/schemas";
import { recognizeComponents } from "../src/learning/components/recognizeComponents";
import { choosingJudge } from "../src/testing/choosingJudge";
import { watched } from "./support/watched";

/** Answers at once, so that only the page's own work is measured. */
const JUDGE = choosingJudge((options) => ({ [options.includes("card-row") ? "card-row" : options[0]]: 0.9 }));

export async function run() {
  const rows = [];
  // Three times the slides get three times the goal, so the time may grow no faster than the slide
  // count.
  for (const [name, goalMs, slides] of [
    ["100 slides", 2000, busySlides(100)],
    ["300 slides", 6000, busySlides(300)],
    ["a drawing of 2,000 elements", 2000, [scattered(2000, 0)]],
  ] as const) {
    const given = slides.map((elements, i) => ({ ref: `slide${i}`, slide: newSlide({ elements }) }));
    const { ms, longestMs } = await watched(() => recognizeComponents(given, JUDGE));
    rows.push(
      { name: `recognising the components of ${name}`, goalMs, ms },
      { name: "… longest time without an answer", goalMs: 100, ms: longestMs },
    );
  }
  return rows;
}

/** Each has 30 elements that no other slide has, so that the classes grow with the slides. */
function busySlides(count: number): SlideElement[][] {
  const { slides } = CONSULTING_DECK;
  return Array.from({ length: count }, (_, i) => [
    ...slides[i % slides.length].elements,
    ...scattered(30, i),
  ]);
}

function scattered(count: number, seed: number): SlideElement[] {
  // Adding 1 keeps seed 0 from starting at zero, where the multiplication would stay forever.
  let state = seed + 1;
  const next = (limit: number) => {
    // The product stays below 2^53, so the remainder is exact.
    state = (state * 48_271) % 2_147_483_647;
    // The result lies between 2 and limit + 1. For seed 0 the first state is 48,271, which gives x
    // = 753 with a limit of 880.
    return 2 + (state % limit);
  };
  return Array.from({ length: count }, (_, i) => {
    // The four calls advance one sequence, so their order decides the boxes. None reaches past 952
    // across or 532 down.
    const box = [next(880), next(500), next(70), next(30)] as const;
    return i % 3 === 0 ? text(`e${i}`, ...box, "Label") : shape(`e${i}`, ...box);
  });
}
