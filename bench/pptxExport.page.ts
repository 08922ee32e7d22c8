/*
 * Times the export of a 100-slide deck, made by repeating the slides of the gallery deck. Constant
 * pictures stand for charts and icons, so the time is that of writing the file.
 */
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import { exportPptx } from "../src/slides/pptxWrite/exportPptx";
import { medianMs } from "./support/measure";

const PIXEL =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==";

/** A long deck with tables, shapes, bullets and pictures; drawing its charts is another subject. */
export async function run() {
  const { slides } = CONSULTING_DECK;
  const deck = {
    ...CONSULTING_DECK,
    slides: Array.from({ length: 100 }, (_, i) => slides[i % slides.length]),
  };
  const sources = { chartPng: async () => PIXEL, iconSvg: async () => '<svg viewBox="0 0 9 9"/>' };
  // An untimed export, before the warm-up calls that medianMs makes itself.
  await exportPptx(CONSULTING_DECK, sources);
  return [{ name: "100 slides", goalMs: 2000, ms: await medianMs(() => exportPptx(deck, sources), 3) }];
}
