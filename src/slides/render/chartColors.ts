// The colours that a chart takes from its slide: those of its series, and the ground against which texts and lines must
// be readable.

import { colorText, mixColor, parseColor, withAlpha } from "../../base/color";
import { loadImage } from "../../chartView/export/rasterize";
import { frameArea, sharedArea } from "../../deck/components/geometry";
import { isImageReference } from "../../deck/model/imageReference";
import {
  type ChartElement,
  type Frame,
  type ImageElement,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type Theme,
} from "../../deck/model/schemas";
import type { Palette } from "../../kernel/model/palette";
import { isLine } from "./shapeSvg";

type Ground = { readonly elements: readonly SlideElement[] } & Pick<Slide, "background">;

export interface ChartColors {
  palette: Palette;
  /** White when absent. */
  ground?: string;
}

/** The colours as far as they are known: if a picture lies under the chart, wait for `groundArriving`. */
export function chartColorsOn(slide: Slide, theme: Theme, chart: ChartElement): ChartColors {
  return {
    palette: theme.colors.series,
    ground: groundUnder(elementsUnder(slide, chart), chart, slide, theme),
  };
}

/** Settles when `groundOfNew` knows the slide's pictures; nothing where it does already. */
export function groundsArriving({ elements }: Slide): Promise<unknown> | undefined {
  return tonesArriving(elements);
}

/** The colour under an element that is about to be added in front of all others; see `groundsArriving`. */
export function groundOfNew(slide: Ground, theme: Theme, box: Frame): string {
  return groundUnder(covering(slide.elements, box), box, slide, theme);
}

/** Settles when `groundOf` knows the pictures under all words; nothing where it does already. */
export function wordGroundsArriving(slides: readonly Slide[]): Promise<unknown> | undefined {
  const worded = ({ kind }: SlideElement) => kind === "text" || kind === "shape" || kind === "table";
  return tonesArriving(
    slides.flatMap(({ elements }) =>
      elements.flatMap((element, i) => (worded(element) ? covering(elements.slice(0, i + 1), element) : [])),
    ),
  );
}

/** The colour on which an element's words stand, its own fill included; undefined while a picture there isn't known. */
export function groundOf(slide: Slide, theme: Theme, element: SlideElement): string | undefined {
  const position = slide.elements.findIndex(({ id }) => id === element.id);
  const under = covering(slide.elements.slice(0, position + 1), element);
  const isKnown = under.map(pictureOf).every((src) => !src || tones.has(src));
  return isKnown ? groundUnder(under, element, slide, theme) : undefined;
}

/** Settles when the pictures under an element have loaded; nothing where none is to come. */
export function groundArriving(slide: Slide, element: SlideElement): Promise<unknown> | undefined {
  return tonesArriving(elementsUnder(slide, element));
}

/** The colours after all pictures have loaded. */
export async function settledChartColors(
  slide: Slide,
  theme: Theme,
  chart: ChartElement,
): Promise<ChartColors> {
  await groundArriving(slide, chart);
  return chartColorsOn(slide, theme, chart);
}

/** Less of a chart lies on an element beside it, or on an ornament. */
const LEAST_COVERED_SHARE = 0.6;

function tonesArriving(elements: readonly SlideElement[]): Promise<unknown> | undefined {
  const loading = elements.flatMap((element) => {
    const src = pictureOf(element);
    return src && !tones.has(src) ? [loadTones(src)] : [];
  });
  return loading.length > 0 ? Promise.all(loading) : undefined;
}

function elementsUnder({ elements }: Slide, element: SlideElement): SlideElement[] {
  const position = elements.findIndex(({ id }) => id === element.id);
  return covering(elements.slice(0, Math.max(0, position)), element);
}

function covering(elements: readonly SlideElement[], box: Frame): SlideElement[] {
  // A frame may hang over the slide's edge.
  const seenArea = sharedArea(box, { x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT }) || frameArea(box);
  return elements.filter((element) => sharedArea(element, box) >= LEAST_COVERED_SHARE * seenArea);
}

function groundUnder(
  elements: readonly SlideElement[],
  box: Frame,
  { background }: Ground,
  theme: Theme,
): string {
  let ground = background ?? theme.colors.background;
  for (const element of elements) {
    for (const fill of fillsOf(element, box)) {
      const alpha = parseColor(fill)?.alpha ?? 0;
      if (alpha > 0) ground = mixColor(ground, withAlpha(fill, 1), alpha);
    }
  }
  return ground;
}

/** Fills under the chart, from the bottom up. */
function fillsOf(element: SlideElement, chart: Frame): string[] {
  const src = pictureOf(element);
  const picture = src && tones.get(src)?.(element, chart);
  if (picture) return [picture];
  if (element.kind === "text") return element.style.fill ? [element.style.fill] : [];
  if (element.kind !== "shape" || isLine(element)) return [];
  const { gradient, fill } = element;
  if (!gradient) return [fill];
  const [first, ...others] = gradient.stops.map(({ color }) => color);
  return [others.reduce((mixed, color, i) => mixColor(mixed, color, 1 / (i + 2)), first)];
}

function pictureOf(element: SlideElement): string | undefined {
  const src =
    element.kind === "image" ? element.src : element.kind === "shape" ? element.fillImage : undefined;
  return src && !isImageReference(src) ? src : undefined;
}

/** The mean colour of the part of a picture, drawn in a frame, that lies under a chart. */
type ToneUnder = (frame: Frame & Partial<Pick<ImageElement, "fit">>, chart: Frame) => string | undefined;

/** Keyed by the picture's address. */
const tones = new Map<string, ToneUnder>();
const loadingTones = new Map<string, Promise<void>>();
const KEPT_TONES = 48;
/** Enough samples to distinguish the light side of a photograph from its dark one. */
const SAMPLES_ACROSS = 24;

function loadTones(src: string): Promise<void> {
  const started =
    loadingTones.get(src) ??
    samplePicture(src)
      .catch((error) => {
        console.warn("[slides] the colours of a picture under a chart can't be read", error);
        return () => undefined;
      })
      .then((tone) => {
        tones.set(src, tone);
        const [oldest] = tones.keys();
        if (tones.size > KEPT_TONES) tones.delete(oldest);
        loadingTones.delete(src);
      });
  loadingTones.set(src, started);
  return started;
}

async function samplePicture(src: string): Promise<ToneUnder> {
  const image = await loadImage(src);
  const canvas = document.createElement("canvas");
  canvas.width = SAMPLES_ACROSS;
  canvas.height = SAMPLES_ACROSS;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("Failed to acquire 2D canvas context");
  context.drawImage(image, 0, 0, SAMPLES_ACROSS, SAMPLES_ACROSS);
  const { data } = context.getImageData(0, 0, SAMPLES_ACROSS, SAMPLES_ACROSS);
  const ratio = image.naturalWidth / image.naturalHeight;
  return (frame, chart) => {
    const shown = pictureBox(frame, ratio);
    const sum = [0, 0, 0, 0];
    let count = 0;
    for (let row = 0; row < SAMPLES_ACROSS; row++) {
      for (let column = 0; column < SAMPLES_ACROSS; column++) {
        const x = shown.x + ((column + 0.5) / SAMPLES_ACROSS) * shown.w;
        const y = shown.y + ((row + 0.5) / SAMPLES_ACROSS) * shown.h;
        if (x < chart.x || x > chart.x + chart.w || y < chart.y || y > chart.y + chart.h) continue;
        count += 1;
        const at = 4 * (row * SAMPLES_ACROSS + column);
        const alpha = data[at + 3] / 255;
        for (let channel = 0; channel < 3; channel++) sum[channel] += alpha * data[at + channel];
        sum[3] += alpha;
      }
    }
    const [red, green, blue, alpha] = sum;
    if (alpha === 0) return undefined;
    return colorText({ red: red / alpha, green: green / alpha, blue: blue / alpha, alpha: alpha / count });
  };
}

/** The box of the whole picture, which may be cropped by its frame or leave part of it empty. */
function pictureBox({ x, y, w, h, fit }: Parameters<ToneUnder>[0], ratio: number): Frame {
  const scale = (fit === "contain" ? Math.min : Math.max)(w / ratio, h);
  const [width, height] = [scale * ratio, scale];
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}
