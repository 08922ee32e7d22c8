// Slides and what is on them as PNG pictures, for agents, thumbnails and other programs.

import { dropForbiddenCharacters } from "../base/escapeXml";
import { createPause } from "../base/pause";
import type { D3ChartAdapter } from "../chartView/chartView";
import { pageFontFaceCss } from "../chartView/export/pageFonts";
import { loadImage, loadSvg, paintedFile } from "../chartView/export/rasterize";
import {
  type ChartElement,
  type IconElement,
  type ImageElement,
  type ShapeElement,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type Theme,
} from "../deck/model/schemas";
import { dataUrlOfBlob } from "../platform/dataUrls";
import { fetchPicture } from "./fetchPicture";
import { webFontsLoaded } from "./fonts/webFonts";
import { shapeStrokeMargin } from "./geometry/shapePath";
import { parseIconId } from "./icons/iconIds";
import { findIcon, iconRenderOptions } from "./icons/iconLibrary";
import { iconToPng } from "./icons/iconPng";
import type { ChartColors } from "./render/chartColors";
import { openSettledChartHost } from "./render/chartHost";
import { shapeSvgMarkup } from "./render/shapeSvg";
import { renderSlide, type SlideRenderOptions, whenSlideReady } from "./render/slideRenderer";
import { SLIDE_STYLES } from "./render/slideStyles";

/** Pixels for each unit of a slide in pictures that other programs show. */
const EXPORT_PIXEL_DENSITY = 6;

const CHART_MAX_SIDE_PX = 4096;
const CHART_MIN_RATIO = 2;
const CHART_MAX_BYTES = 3.5 * 1024 * 1024;
const PICTURE_MAX_SIDE_PX = 1024;
const PICTURE_MIN_SIDE_PX = 128;
const PICTURE_MAX_BYTES = 240 * 1024;
/** Factor between attempts, until a picture fits its budget. */
const SHRINKING = 0.7;

export interface SlidePictureOptions {
  /** Pixels for each unit of the slide. */
  pixelRatio: number;
  /** Page 1 of 1 when absent. */
  page?: SlideRenderOptions["page"];
}

export async function slideToPng(
  slide: Slide,
  theme: Theme,
  { pixelRatio, page = { n: 1, total: 1 } }: SlidePictureOptions,
): Promise<string> {
  const pause = createPause();
  const node = renderSlide(slide, theme, { mode: "static", page });
  await Promise.all([whenSlideReady(node), bringPicturesInline(node), webFontsLoaded()]);
  const styles = document.createElement("style");
  styles.textContent = (await pageFontFaceCss(node)) + SLIDE_STYLES;
  const serializer = new XMLSerializer();
  const markup = [styles, node].map((part) => serializer.serializeToString(part)).join("");
  const content = dropForbiddenCharacters(markup);
  await pause();
  const image = await loadSlideImage(
    svgDocument(
      SLIDE_WIDTH,
      SLIDE_HEIGHT,
      `<foreignObject width="100%" height="100%">${content}</foreignObject>`,
    ),
  );
  return pngOf(image, SLIDE_WIDTH * pixelRatio, SLIDE_HEIGHT * pixelRatio);
}

/** A chart on a transparent ground. */
export const chartToPng = (
  element: ChartElement,
  colors: ChartColors,
  { pixelRatio }: { pixelRatio: number },
): Promise<string> => withChart(element, colors, ({ chart }) => chart.getDataURL({ pixelRatio }));

/** A chart as sharp as the size budget of other programs allows. */
export const chartToExportPng = (element: ChartElement, colors: ChartColors): Promise<string> =>
  withChart(element, colors, (drawing) => drawing.exportPng());

/** Standalone markup of a chart. */
export const chartToSvg = (element: ChartElement, colors: ChartColors): Promise<string> =>
  withChart(element, colors, (drawing) => drawing.svg());

/** A chart that is drawn out of sight, for several pictures of it. */
export interface ChartDrawing {
  readonly chart: D3ChartAdapter;
  /** Standalone markup. */
  svg(): Promise<string>;
  /** A picture as sharp as the size limit of other programs allows. */
  exportPng(): Promise<string>;
  dispose(): void;
}

export async function drawChart(element: ChartElement, colors: ChartColors): Promise<ChartDrawing> {
  const [w, h] = [Math.round(element.w), Math.round(element.h)];
  const { chart, dispose } = await openSettledChartHost({ ...element, w, h }, colors);
  const exportPng = async () => {
    let pixelRatio = Math.min(EXPORT_PIXEL_DENSITY, CHART_MAX_SIDE_PX / Math.max(1, w, h));
    for (;;) {
      const png = await chart.getDataURL({ pixelRatio });
      if (dataUrlByteSize(png) <= CHART_MAX_BYTES || pixelRatio <= CHART_MIN_RATIO) return png;
      pixelRatio = Math.max(CHART_MIN_RATIO, pixelRatio * SHRINKING);
    }
  };
  return { chart, svg: async () => chart.toSvgString(), exportPng, dispose };
}

/** A shape without its text, with room for strokes, line ends and shadows around its frame. */
export async function shapeToExportPng(element: ShapeElement): Promise<string> {
  const margin = shapeStrokeMargin(element);
  const width = element.w + 2 * margin;
  const height = element.h + 2 * margin;
  const image = await loadSlideImage(
    svgDocument(
      width,
      height,
      `<g transform="translate(${margin} ${margin})">${shapeSvgMarkup(element)}</g>`,
    ),
  );
  const longSide = Math.max(width, height);
  return withinBudget(Math.round(longSide * EXPORT_PIXEL_DENSITY), (side) =>
    pngOf(image, (width * side) / longSide, (height * side) / longSide),
  );
}

/** Null when there is no such icon. */
export async function iconToExportPng(element: IconElement): Promise<string | null> {
  const id = parseIconId(element.iconId);
  const record = id && (await findIcon(id.library, id.name));
  if (!record) return null;
  const options = iconRenderOptions(id.library, element);
  const side = Math.round(Math.max(element.w, element.h) * EXPORT_PIXEL_DENSITY);
  return withinBudget(Math.max(PICTURE_MIN_SIDE_PX, side), (px) => iconToPng(record, options, px));
}

/** A picture as its frame shows it; null when it can't be had, or not small enough. */
export async function imageToExportPng({ src, w, h, fit }: ImageElement): Promise<string | null> {
  const image = await inlineAddress(src)
    .then(loadImage)
    .catch(() => null);
  if (!image) return null;
  const longSide = Math.max(w, h);
  const png = await withinBudget(Math.round(longSide * EXPORT_PIXEL_DENSITY), (side) => {
    const width = (w * side) / longSide;
    const height = (h * side) / longSide;
    const scales = [width / image.naturalWidth, height / image.naturalHeight];
    const scale = fit === "cover" ? Math.max(...scales) : Math.min(...scales);
    const drawnWidth = image.naturalWidth * scale;
    const drawnHeight = image.naturalHeight * scale;
    return paintedPng(width, height, (context) =>
      context.drawImage(image, (width - drawnWidth) / 2, (height - drawnHeight) / 2, drawnWidth, drawnHeight),
    );
  });
  return dataUrlByteSize(png) <= PICTURE_MAX_BYTES ? png : null;
}

async function withChart<Result>(
  element: ChartElement,
  colors: ChartColors,
  use: (drawing: ChartDrawing) => Promise<Result>,
): Promise<Result> {
  const drawing = await drawChart(element, colors);
  try {
    return await use(drawing);
  } finally {
    drawing.dispose();
  }
}

/** Draws at ever smaller sizes until the file fits or gets too small to be of use. */
async function withinBudget(longSidePx: number, draw: (longSidePx: number) => Promise<string>) {
  let side = Math.min(PICTURE_MAX_SIDE_PX, longSidePx);
  for (;;) {
    const png = await draw(side);
    if (dataUrlByteSize(png) <= PICTURE_MAX_BYTES || side <= PICTURE_MIN_SIDE_PX) return png;
    side = Math.max(PICTURE_MIN_SIDE_PX, Math.round(side * SHRINKING));
  }
}

/** Size of the file in a base64 data URL. */
const dataUrlByteSize = (url: string) => Math.floor(((url.length - url.indexOf(",") - 1) * 3) / 4);

const svgDocument = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${content}</svg>`;

const loadSlideImage = (markup: string) =>
  loadSvg(markup).catch(() => {
    throw new Error("slide image failed to load");
  });

const pngOf = (image: HTMLImageElement, width: number, height: number) =>
  paintedPng(width, height, (context) =>
    context.drawImage(image, 0, 0, context.canvas.width, context.canvas.height),
  );

const paintedPng = async (...picture: Parameters<typeof paintedFile>) =>
  dataUrlOfBlob(await paintedFile(...picture));

/** A picture made of markup loads nothing from elsewhere. */
async function bringPicturesInline(node: HTMLElement) {
  await Promise.all(
    [...node.querySelectorAll("img, image")].map(async (image) => {
      const name = image.localName === "img" ? "src" : "href";
      try {
        image.setAttribute(name, await inlineAddress(image.getAttribute(name) ?? ""));
      } catch (error) {
        console.warn("[slides] a picture is left out of the slide's image", error);
        image.remove();
      }
    }),
  );
}

async function inlineAddress(address: string): Promise<string> {
  if (address.startsWith("data:")) return address;
  return dataUrlOfBlob(await fetchPicture(address));
}
