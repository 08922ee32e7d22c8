import { loadImage } from "../../chartView/export/rasterize";

const CELL = { width: 480, height: 270 };
const GAP = 8;
const MOST_COLUMNS = 3;

/** Slide pictures side by side in one; all are PNG data URLs. Rejects when one of several can't be read. */
export async function contactSheet(images: readonly string[]): Promise<string | undefined> {
  if (images.length <= 1) return images[0];
  const columns = Math.min(MOST_COLUMNS, images.length);
  const canvas = document.createElement("canvas");
  canvas.width = columns * (CELL.width + GAP) - GAP;
  canvas.height = Math.ceil(images.length / columns) * (CELL.height + GAP) - GAP;
  const context = canvas.getContext("2d");
  if (!context) return images[0];

  const thumbnails = await Promise.all(images.map(loadImage)).catch((cause) => {
    throw new Error("thumbnail failed to load", { cause });
  });
  context.fillStyle = "#e2e8f0";
  context.fillRect(0, 0, canvas.width, canvas.height);
  for (const [i, thumbnail] of thumbnails.entries()) {
    const x = (i % columns) * (CELL.width + GAP);
    const y = Math.floor(i / columns) * (CELL.height + GAP);
    context.drawImage(thumbnail, x, y, CELL.width, CELL.height);
  }
  return canvas.toDataURL("image/png");
}
