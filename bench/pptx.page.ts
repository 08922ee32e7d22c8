/*
 * Measures a 100-slide deck on its way to PowerPoint and back, and the drawing of its slides as
 * thumbnails. The photos are drawn first and serve both the long deck and a second file, written
 * with PptxGenJS, that holds native charts. The import needs the bytes of the export, so the steps
 * run strictly in order. Each measured step goes through watched, which gives its result, its
 * duration and its longest pause.
 */
import PptxGenJS from "pptxgenjs";
import { CONSULTING_DECK } from "../gallery/consultingDeck";
import type { Deck, SlideElement } from "../src/deck/model/schemas";
import { chartToPng, chartToSvg } from "../src/slides/imageExport";
import { importPptx } from "../src/slides/pptxRead/importPptx";
import { exportPptx } from "../src/slides/pptxWrite/exportPptx";
import { renderSlide, whenSlideReady } from "../src/slides/render/slideRenderer";
import { base64, photoUrl } from "./support/photos";
import { watched } from "./support/watched";

const SLIDES = 100;
/**
 * Fewer photos than slides: each picture lands on five of the 100 slides.
 */
const PHOTOS = 20;

/** A long deck with tables, shapes, bullets and charts, and a photo on every slide: to PowerPoint, back, and drawn. */
export async function run() {
  const photos = await Promise.all(Array.from({ length: PHOTOS }, (_, i) => photoUrl(i)));
  const deck = longDeck(photos);
  const palette = deck.theme.colors.series;
  const write = (each: Deck) =>
    exportPptx(each, {
      // The resolution of a good screen. For larger pictures, the speed depends on the machine's memory.
      chartPng: (chart) => chartToPng(chart, { palette }, { pixelRatio: 2 }),
      // Both chart sources get the palette of the deck's own theme.
      chartSvg: (chart) => chartToSvg(chart, { palette }),
    });
  // Loads what is loaded with the first export.
  await write({ ...deck, slides: deck.slides.slice(0, 1) });

  const exported = await watched(() => write(deck));
  const back = await watched(() => importPptx(exported.result));
  // Built outside watched, so that the time of PptxGenJS doesn't count towards the import.
  const native = await nativeCharts(photos);
  const charts = await watched(() => importPptx(native));
  const thumbnails = await watched(() => drawThumbnails(deck));
  const document = { name: "deck.pptx", base64: base64(exported.result) };
  return [
    { name: `export of ${SLIDES} slides`, goalMs: 8000, ms: exported.ms, document },
    { name: "… longest time without an answer", goalMs: 50, ms: exported.longestMs },
    { name: `import of ${SLIDES} slides`, goalMs: 5000, ms: back.ms },
    { name: "… longest time without an answer", goalMs: 50, ms: back.longestMs },
    { name: `import of ${SLIDES} charts and photos`, goalMs: 8000, ms: charts.ms },
    { name: "… longest time without an answer", goalMs: 50, ms: charts.longestMs },
    { name: `drawing ${SLIDES} thumbnails`, goalMs: 1000, ms: thumbnails.ms },
  ];
}

function longDeck(photos: readonly string[]): Deck {
  const { slides } = CONSULTING_DECK;
  return {
    ...CONSULTING_DECK,
    slides: Array.from({ length: SLIDES }, (_, i) => {
      // Taking the elements out and building a new list leaves the shared CONSULTING_DECK
      // unchanged, although its slides are used several times.
      const { elements, ...slide } = slides[i % slides.length];
      const src = photos[i % photos.length];
      // The index in the id keeps the photos of repeated slides distinct.
      const photo: SlideElement = {
        ...{ id: `photo-${i}`, kind: "image", fit: "cover", src },
        ...{ x: 640, y: 280, w: 280, h: 210 },
      };
      return { ...slide, elements: [...elements, photo] };
    }),
  };
}

/** A file as other programs write it, with charts that are data. */
async function nativeCharts(photos: readonly string[]): Promise<Uint8Array> {
  const presentation = new PptxGenJS();
  presentation.layout = "LAYOUT_WIDE";
  const labels = ["2021", "2022", "2023", "2024", "2025"];
  for (let i = 0; i < SLIDES; i++) {
    const slide = presentation.addSlide();
    slide.addText(`Slide ${i + 1}`, { x: 0.5, y: 0.3, w: 12, h: 0.8 });
    // Values stay between 10 and 29 and differ from slide to slide. On the first slide, North gets
    // 10, 17, 24, 11 and 18.
    const series = ["North", "South", "East"].map((name, s) => ({
      ...{ name, labels },
      values: labels.map((_, at) => 10 + ((i + 3 * s + 7 * at) % 20)),
    }));
    // Even indexes become bar charts, odd ones line charts. The chart ends at 7.5 inches, left of
    // the photo at 8.
    slide.addChart(i % 2 ? "line" : "bar", series, { x: 0.5, y: 1.5, w: 7, h: 5 });
    // Cuts off the leading "data:", so the text starts with "image/jpeg;base64,".
    slide.addImage({ data: photos[i % photos.length].slice(5), x: 8, y: 2, w: 4, h: 3 });
  }
  return (await presentation.write({ outputType: "uint8array" })) as Uint8Array;
}

/**
 * Draws all slides into one host that is attached to the page, because detached nodes would get no
 * layout.
 */
async function drawThumbnails({ slides, theme }: Deck) {
  const host = document.createElement("div");
  document.body.append(host);
  const nodes = slides.map((slide, i) => {
    const page = { n: i + 1, total: slides.length };
    const node = renderSlide(slide, theme, { mode: "static", page, scale: 0.2 });
    host.append(node);
    return node;
  });
  await Promise.all(nodes.map(whenSlideReady));
  // Reading the size forces the layout now, so that it falls within the measured time.
  host.getBoundingClientRect();
  host.remove();
}
