import { loadImage, paintedFile } from "../../chartView/export/rasterize";
import { dataUrlOfBlob } from "../../platform/dataUrls";

const CELL = { width: 480, height: 270 };
const GAP = 8;
const MOST_COLUMNS = 3;

/** Slide pictures side by side in one; all are PNG data URLs. Rejects when one of several can't be read. */
export async function contactSheet(images: readonly string[]): Promise<string | undefined> {
  if (images.length <= 1) return images[0];
  const thumbnails: HTMLImageElement[] = [];
  for (const image of images) {
    const thumbnail = await loadImage(image).catch((cause) => {
      throw new Error("thumbnail failed to load", { cause });
    });
    thumbnails.push(thumbnail);
  }
  const columns = Math.min(MOST_COLUMNS, images.length);
  const width = columns * (CELL.width + GAP) - GAP;
  const height = Math.ceil(images.length / columns) * (CELL.height + GAP) - GAP;
  const file = await paintedFile(width, height, (context) => {
    context.fillStyle = "#e2e8f0";
    context.fillRect(0, 0, width, height);
    for (const [i, thumbnail] of thumbnails.entries()) {
      const x = (i % columns) * (CELL.width + GAP);
      const y = Math.floor(i / columns) * (CELL.height + GAP);
      context.drawImage(thumbnail, x, y, CELL.width, CELL.height);
    }
  });
  return dataUrlOfBlob(file);
}
