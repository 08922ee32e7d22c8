// Images, charts and icons. The package builder gets a speck in their place; the files follow with the package.
import { nextTask } from "../../base/pause";
import type { ChartElement, IconElement, ImageElement, Slide, SlideElement } from "../../deck/model/schemas";
import { notePicture, type PictureEntry, type SlideSheet } from "./exportRecords";
import { officeSvg } from "./officeSvg";
import { type PictureFile, rasterizeSvg, readPicture, sizeSvg } from "./pictureFiles";
import { pptxFrame } from "./pptxUnits";

/** Draws charts and icons; provided by the caller of an export. */
export interface PictureSources {
  /** A PNG data URL. */
  chartPng(chart: ChartElement, slide: Slide): Promise<string>;
  /** SVG text that stands alone. */
  chartSvg?(chart: ChartElement, slide: Slide): Promise<string>;
  /** SVG text; without it icons are left out. */
  iconSvg?(icon: IconElement): Promise<string>;
  /** A PNG data URL of SVG text at a size in pixels. */
  iconPng?(svg: string, width: number, height: number): Promise<string>;
}

/** Pixels on the long side of an icon's picture. */
const ICON_SIDE = 1024;

const SPECK =
  "image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==";

export async function writeImage(sheet: SlideSheet, image: ImageElement) {
  const file = await sheet.rememberPicture(image.src, () => readPicture(image.src, sheet.number));
  const frame = image.fit === "contain" ? containedFrame(image, file) : image;
  const name = notePicture(sheet, image, { file, svg: file.svg, cover: { w: frame.w, h: frame.h } });
  addPicture(sheet, frame, name, image.name);
}

export async function writeChart(sheet: SlideSheet, chart: ChartElement, sources: PictureSources) {
  // Laying a chart out may block the page for as long as is acceptable, so each chart gets a task of its own.
  await nextTask();
  const svg = (await sources.chartSvg?.(chart, sheet.original))?.trim() ?? "";
  await nextTask();
  const file = await readPicture(await sources.chartPng(chart, sheet.original), sheet.number);
  await sheet.pause();
  const entry: Omit<PictureEntry, "name"> = { file };
  const frame = chartFrame(chart, file);
  if (svg.startsWith("<svg")) {
    entry.svg = officeSvg(sizeSvg(svg, Math.round(frame.w), Math.round(frame.h)));
  }
  addPicture(sheet, frame, notePicture(sheet, chart, entry), chart.name ?? "Chart");
}

export async function writeIcon(sheet: SlideSheet, icon: IconElement, sources: PictureSources) {
  const svg = (await sources.iconSvg?.(icon))?.trim() ?? "";
  if (!svg.startsWith("<svg")) return;
  const { w, h } = icon;
  const scale = ICON_SIDE / Math.max(w, h);
  const [width, height] = [w, h].map((side) => Math.max(1, Math.round(side * scale)));
  const draw = sources.iconPng ?? rasterizeSvg;
  const drawing = sizeSvg(svg, width, height);
  const file = await sheet.rememberPicture(drawing, async () =>
    readPicture(await draw(drawing, width, height), sheet.number),
  );
  const name = notePicture(sheet, icon, { file, svg: sizeSvg(svg, Math.round(w), Math.round(h)) });
  addPicture(sheet, icon, name, icon.iconId.replace(/^\w+:/, ""));
}

function addPicture(
  { slide }: SlideSheet,
  frame: Omit<SlideElement, "kind">,
  objectName: string,
  altText = "",
) {
  slide.addImage({ data: SPECK, ...pptxFrame(frame), objectName, altText });
}

/** Most charts fill their frame but for a pixel; those that can't, such as a single circle, stay undistorted. */
function chartFrame(chart: ChartElement, file: PictureFile): ChartElement {
  const frame = containedFrame(chart, file);
  return Math.max(chart.w - frame.w, chart.h - frame.h) > 3 ? frame : chart;
}

/** The part of an element's frame that a picture fills when all of it shows. */
function containedFrame<Element extends ImageElement | ChartElement>(
  element: Element,
  file: PictureFile,
): Element {
  const { x, y, w, h } = element;
  const scale = Math.min(w / file.width, h / file.height);
  const [width, height] = [file.width * scale, file.height * scale];
  return { ...element, x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}
