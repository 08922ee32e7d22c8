import { dataUrlOfBlob } from "../../platform/dataUrls";
import { inertSvg } from "../inertSvg";
import { applyPictureEffects, type PictureEffects } from "./pictureEffects";
import type { Crop } from "./pictureSource";

/** How a picture is shown. */
export interface PictureLook {
  /** The size of its frame in points. */
  w: number;
  h: number;
  crop?: Crop;
  /** How many points an inch of the picture takes, for one that is repeated. */
  tileInch?: number;
  effects?: PictureEffects;
  isMirrored: boolean;
}

export interface EncodedPicture {
  /** A data URL. */
  src: string;
  bytes: number;
}

const MAX_SIDE_PX = 1600;
/** Frames may be drawn at twice their size, but no picture is made smaller than this for them. */
const MIN_SIDE_PX = 32;
const JPEG_QUALITY = 0.8;

/**
 * Draws a picture at the size it needs. Undefined when it can't be decoded.
 * `limit`: the bytes that it may take, and those that it took at that size.
 */
export async function preparePicture(
  bytes: Uint8Array,
  mediaType: string,
  look: PictureLook,
  limit?: { bytes: number; before: number },
): Promise<EncodedPicture | undefined> {
  const decoded = await decodePicture(fileOf(bytes, mediaType)).catch(() => undefined);
  if (!decoded) return undefined;
  const picture = { ...decoded, pixelsPerInch: pixelsPerInch(bytes) ?? 96 };
  try {
    let side = shownSide(picture, look);
    // Bytes grow a little slower than the area.
    const drawSmaller = (bytesBefore: number, limitBytes: number) => {
      side *= Math.max(0.25, 0.9 * Math.sqrt(limitBytes / bytesBefore));
      return drawPicture(picture, mediaType, look, side);
    };
    let blob = await (limit
      ? drawSmaller(limit.before, limit.bytes)
      : drawPicture(picture, mediaType, look, side));
    for (let tries = 0; limit && tries < 3 && blob.size > limit.bytes; tries++) {
      blob = await drawSmaller(blob.size, limit.bytes);
    }
    return { src: await dataUrlOfBlob(blob), bytes: blob.size };
  } catch {
    // Some drawings refer to what a page may not read.
    return undefined;
  } finally {
    picture.release();
  }
}

/** Making a blob takes milliseconds, and a picture may be drawn in several looks and sizes. */
const files = new WeakMap<Uint8Array, Blob>();

function fileOf(bytes: Uint8Array, type: string): Blob {
  const known = files.get(bytes);
  const file = known?.type === type ? known : new Blob([bytes as Uint8Array<ArrayBuffer>], { type });
  files.set(bytes, file);
  return file;
}

interface DecodedPicture {
  source: CanvasImageSource;
  w: number;
  h: number;
  release(): void;
}

async function decodePicture(file: Blob): Promise<DecodedPicture> {
  if (file.type !== "image/svg+xml") {
    const bitmap = await createImageBitmap(file);
    return { source: bitmap, w: bitmap.width, h: bitmap.height, release: () => bitmap.close() };
  }
  const image = new Image();
  const drawing = inertSvg(await file.text());
  const url = URL.createObjectURL(drawing ? new Blob([drawing], { type: file.type }) : file);
  const release = () => URL.revokeObjectURL(url);
  image.src = url;
  try {
    await image.decode();
  } catch (error) {
    release();
    throw error;
  }
  return { source: image, w: image.naturalWidth || 300, h: image.naturalHeight || 150, release };
}

/** The longer side in pixels. Pictures aren't enlarged. */
function shownSide({ w, h }: DecodedPicture, look: PictureLook): number {
  const area = sourceArea({ w, h }, look);
  const covered = coveredPart(look);
  const own = look.tileInch ? MAX_SIDE_PX : Math.max(area.w / covered.w, area.h / covered.h);
  return Math.min(own, MAX_SIDE_PX, Math.max(2 * Math.max(look.w, look.h), MIN_SIDE_PX));
}

function sourceArea({ w, h }: Pick<DecodedPicture, "w" | "h">, { crop }: PictureLook) {
  const [l, t, r, b] = [crop?.l, crop?.t, crop?.r, crop?.b].map((share) => Math.max(0, share ?? 0));
  return { x: w * l, y: h * t, w: Math.max(1, w * (1 - l - r)), h: Math.max(1, h * (1 - t - b)) };
}

/** A crop of less than nothing leaves room around the picture: where it lies in its frame, in shares of that. */
function coveredPart({ crop }: PictureLook) {
  const side = (start = 0, end = 0) => {
    const shown = 1 - start - end;
    const [before, after] = [start, end].map((share) => Math.max(0, -share) / shown);
    return { from: before, size: Math.max(0.001, 1 - before - after) };
  };
  const [across, down] = [side(crop?.l, crop?.r), side(crop?.t, crop?.b)];
  return { x: across.from, y: down.from, w: across.size, h: down.size };
}

async function drawPicture(
  picture: DecodedPicture & { pixelsPerInch: number },
  mediaType: string,
  look: PictureLook,
  side: number,
): Promise<Blob> {
  const { x, y, w, h } = sourceArea(picture, look);
  // Files stretch a picture to its frame, decks don't: it is stored as the frame shows it.
  const scale = side / Math.max(look.w, look.h);
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(look.w * scale)),
    Math.max(1, Math.round(look.h * scale)),
  );
  const pen = canvasPen(canvas);
  pen.imageSmoothingQuality = "high";
  if (look.isMirrored) pen.setTransform(-1, 0, 0, 1, canvas.width, 0);
  if (look.tileInch) {
    pen.fillStyle = tilePattern(pen, picture.source, (look.tileInch / picture.pixelsPerInch) * scale);
    pen.fillRect(0, 0, canvas.width, canvas.height);
  } else {
    const covered = coveredPart(look);
    const [left, top] = [covered.x * canvas.width, covered.y * canvas.height];
    pen.drawImage(picture.source, x, y, w, h, left, top, covered.w * canvas.width, covered.h * canvas.height);
  }
  if (look.effects) applyPictureEffects(pen, look.effects);
  const isOpaque = mediaType === "image/jpeg" && look.effects?.opacity === undefined;
  if (!isOpaque && hasTransparency(canvas)) return canvas.convertToBlob({ type: "image/png" });
  pen.globalCompositeOperation = "destination-over";
  pen.fillStyle = "white";
  pen.fillRect(0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: "image/jpeg", quality: JPEG_QUALITY });
}

/** The resolution stored in a PNG or JPEG file. */
function pixelsPerInch(bytes: Uint8Array): number | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const head = String.fromCharCode(...bytes.subarray(0, 4096));
  const physical = head.startsWith("\x89PNG") ? head.indexOf("pHYs") : -1;
  if (physical > 0) return view.getUint32(physical + 4) * 0.0254 || undefined;
  if (head.slice(6, 10) !== "JFIF") return undefined;
  const perUnit = { 1: 1, 2: 2.54 }[bytes[13]] ?? 0;
  return view.getUint16(14) * perUnit || undefined;
}

function tilePattern(
  pen: OffscreenCanvasRenderingContext2D,
  source: CanvasImageSource,
  scale: number,
): CanvasPattern | string {
  const pattern = pen.createPattern(source, "repeat");
  pattern?.setTransform(new DOMMatrix().scale(scale));
  return pattern ?? "transparent";
}

/** Looks at a small copy: a few stray pixels don't count. */
function hasTransparency(canvas: OffscreenCanvas): boolean {
  const sample = new OffscreenCanvas(96, 96);
  const pen = canvasPen(sample);
  pen.drawImage(canvas, 0, 0, sample.width, sample.height);
  const { data } = pen.getImageData(0, 0, sample.width, sample.height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] < 250) return true;
  return false;
}

function canvasPen(canvas: OffscreenCanvas): OffscreenCanvasRenderingContext2D {
  const pen = canvas.getContext("2d", { willReadFrequently: canvas.width === 96 });
  if (!pen) throw new Error("This page can't draw pictures");
  return pen;
}
