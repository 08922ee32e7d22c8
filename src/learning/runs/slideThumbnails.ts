// The small pictures of slides that the agent is shown.

import { paintedFile } from "../../chartView/export/rasterize";
import type { Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { blobOfDataUrl, dataUrlOfBlob } from "../../platform/dataUrls";
import { slideToPng } from "../../slides/imageExport";

const PIXEL_RATIO = 0.5;
/** A slide's pictures are parsed with its markup while the page waits, so those with a longer address are reduced first. */
const LONGEST_PICTURE = 40_000;

export async function slideThumbnail(slide: Slide, theme: Theme): Promise<string> {
  const elements: SlideElement[] = [];
  for (const element of slide.elements) elements.push(await withSmallPicture(element));
  return slideToPng({ ...slide, elements }, theme, { pixelRatio: PIXEL_RATIO });
}

async function withSmallPicture(element: SlideElement): Promise<SlideElement> {
  if (element.kind !== "image" || element.src.length <= LONGEST_PICTURE) return element;
  if (!/^data:image\/(?:png|jpeg);/.test(element.src)) return element;
  const file = blobOfDataUrl(element.src);
  const bitmap = await createImageBitmap(file);
  const scale = Math.min(1, PIXEL_RATIO * Math.max(element.w / bitmap.width, element.h / bitmap.height));
  const paint = (context: CanvasRenderingContext2D) => {
    context.imageSmoothingQuality = "high";
    context.drawImage(bitmap, 0, 0, context.canvas.width, context.canvas.height);
  };
  const type = file.type === "image/jpeg" ? "image/jpeg" : "image/png";
  const small = await paintedFile(bitmap.width * scale, bitmap.height * scale, paint, type);
  bitmap.close();
  return small.size < file.size ? { ...element, src: await dataUrlOfBlob(small) } : element;
}
