// Images that the user attaches: scaled down for the agent, with a thumbnail for the log.

import type { ChatImage } from "../../agent/protocol";
import type { Size } from "../../base/rect";

export interface ChatAttachment {
  image: ChatImage;
  /** A JPEG data address. */
  thumb: string;
}

const MAX_SIDE_PX = 1568;
const THUMB_SIDE_PX = 160;
/** A photograph saved as PNG is longer than this, and travels as JPEG instead. */
const MAX_PNG_LENGTH = 1_400_000;

/** Null for a file that is no image or can't be decoded. */
export async function prepareChatImage(file: Blob): Promise<ChatAttachment | null> {
  const bitmap = file.type.startsWith("image/") ? await createImageBitmap(file).catch(() => null) : null;
  if (!bitmap) return null;
  try {
    const png = file.type === "image/png" ? drawScaled(bitmap, MAX_SIDE_PX, "image/png") : "";
    const isPng = png.startsWith("data:image/png;") && png.length <= MAX_PNG_LENGTH;
    const dataUrl = isPng ? png : drawScaled(bitmap, MAX_SIDE_PX, "image/jpeg", 0.85);
    return {
      image: { mimeType: isPng ? "image/png" : "image/jpeg", data: dataUrl.slice(dataUrl.indexOf(",") + 1) },
      thumb: drawScaled(bitmap, THUMB_SIDE_PX, "image/jpeg", 0.6),
    };
  } finally {
    bitmap.close();
  }
}

function drawScaled(
  bitmap: ImageBitmap,
  limitPx: number,
  type: "image/png" | "image/jpeg",
  quality?: number,
): string {
  const { width, height } = fitWithin(bitmap, limitPx);
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  if (type === "image/jpeg") {
    // JPEG has no transparency, and would show black there.
    context.fillStyle = "#fff";
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = "high";
  context.drawImage(bitmap, 0, 0, width, height);
  return canvas.toDataURL(type, quality);
}

function fitWithin({ width, height }: Size, limitPx: number): Size {
  const scale = Math.min(1, limitPx / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}
