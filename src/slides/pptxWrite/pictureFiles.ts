// Pictures as files that every version of PowerPoint shows: PNG, JPEG and GIF as they are, others drawn anew.

import { nextTask } from "../../base/pause";
import { loadImage, loadSvg, paintedFile } from "../../chartView/export/rasterize";
import { dataUrlOfBlob } from "../../platform/dataUrls";
import { fetchPicture } from "../fetchPicture";
import { inertSvg } from "../inertSvg";

export interface PictureFile {
  bytes: Uint8Array<ArrayBuffer>;
  extension: "png" | "jpeg" | "gif";
  /** In pixels. */
  width: number;
  height: number;
  /** The drawing that the picture was made from. */
  svg?: string;
}

/** Pixels on the long side of a drawing, which has no pixels of its own. */
const DRAWING_SIDE = 1600;

/** Returns the picture of that key, which is made at the first call. */
export type PictureMemory = (key: string, make: () => Promise<PictureFile>) => Promise<PictureFile>;

/** Decks repeat logos and icons on many slides; each is read, drawn and stored once. */
export function createPictureMemory(): PictureMemory {
  const pictures = new Map<string, Promise<PictureFile>>();
  return (key, make) => {
    const picture = pictures.get(key) ?? make();
    pictures.set(key, picture);
    return picture;
  };
}

/** Reads a picture from a data URL or an address. Where there is none, the user learns on which slide. */
export async function readPicture(url: string, slideNumber: number): Promise<PictureFile> {
  try {
    const bytes = await readBytes(url);
    return pictureFile(bytes) ?? (await drawPicture(bytes));
  } catch (error) {
    const message = `A picture on slide ${slideNumber} can't be read. Replace it, then export again.`;
    throw new Error(message, { cause: error });
  }
}

/** The middle of a picture, in the proportions of a box of w × h. */
export async function cropPicture(file: PictureFile, w: number, h: number): Promise<PictureFile> {
  const scale = Math.min(file.width / w, file.height / h);
  const [width, height] = [w * scale, h * scale];
  const [left, top] = [(file.width - width) / 2, (file.height - height) / 2];
  if (left < 1 && top < 1) return file;
  // Unlike an image, a bitmap is decoded beside the page's thread.
  const bitmap = await createImageBitmap(new Blob([file.bytes]));
  return paintPicture(width, height, file.extension === "jpeg", (context) =>
    context.drawImage(bitmap, left, top, width, height, 0, 0, width, height),
  ).finally(() => bitmap.close());
}

/** Draws SVG text as a PNG data URL. */
export async function rasterizeSvg(svg: string, width: number, height: number): Promise<string> {
  const image = await loadSvg(svg).catch(() => {
    throw new Error("icon failed to rasterize");
  });
  return dataUrlOfBlob(
    await paintedFile(width, height, (context) => context.drawImage(image, 0, 0, width, height)),
  );
}

/** The SVG text with this size, for use as a file. */
export function sizeSvg(svg: string, width: number, height: number): string {
  return svg.replace(/<svg\b([^>]*?)(\/?>)/, (_, attributes: string, end: string) => {
    const rest = attributes.replace(/\s(?:width|height)\s*=\s*(?:"[^"]*"|'[^']*')/g, "");
    const namespace = /\sxmlns\s*=/.test(attributes) ? "" : ' xmlns="http://www.w3.org/2000/svg"';
    return `<svg${namespace}${rest} width="${width}" height="${height}"${end}`;
  });
}

/** The file by what its bytes say, whatever it was called; undefined for other kinds of picture. */
export function pictureFile(bytes: Uint8Array<ArrayBuffer>): PictureFile | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length > 24 && view.getUint32(0) === 0x89504e47) {
    return { bytes, extension: "png", width: view.getUint32(16), height: view.getUint32(20) };
  }
  if (bytes.length > 10 && view.getUint32(0) === 0x47494638) {
    return { bytes, extension: "gif", width: view.getUint16(6, true), height: view.getUint16(8, true) };
  }
  const size = isJpeg(bytes) ? jpegSize(view) : undefined;
  return size && { bytes, extension: "jpeg", ...size };
}

const isJpeg = (bytes: Uint8Array) => bytes[0] === 0xff && bytes[1] === 0xd8;

/** Undefined if the photo has to be rotated by its metadata, which PowerPoint ignores. */
function jpegSize(view: DataView): { width: number; height: number } | undefined {
  let at = 2;
  while (at + 9 < view.byteLength && view.getUint8(at) === 0xff) {
    const marker = view.getUint8(at + 1);
    if (marker === 0xe1 && isTurned(view, at + 4)) return undefined;
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { width: view.getUint16(at + 7), height: view.getUint16(at + 5) };
    at += 2 + view.getUint16(at + 2);
  }
  return undefined;
}

function isTurned(view: DataView, at: number): boolean {
  if (at + 20 > view.byteLength || view.getUint32(at) !== 0x45786966) return false;
  const start = at + 6;
  const isLittle = view.getUint16(start) === 0x4949;
  const list = start + view.getUint32(start + 4, isLittle);
  if (list + 2 > view.byteLength) return false;
  for (let i = 0; i < view.getUint16(list, isLittle); i++) {
    const entry = list + 2 + i * 12;
    if (entry + 12 > view.byteLength) return false;
    if (view.getUint16(entry, isLittle) === 0x0112) return view.getUint16(entry + 8, isLittle) > 1;
  }
  return false;
}

async function readBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  const [, isBase64, data] = /^data:[^,]*?(;base64)?,(.*)$/is.exec(url) ?? [];
  if (data === undefined) return new Uint8Array(await (await fetchPicture(url)).arrayBuffer());
  if (!isBase64) return new TextEncoder().encode(decodeURIComponent(data));
  const text = atob(data);
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = text.charCodeAt(i);
  return bytes;
}

async function drawPicture(bytes: Uint8Array<ArrayBuffer>): Promise<PictureFile> {
  const text = new TextDecoder().decode(bytes.subarray(0, 1000));
  const svg = /<svg\b/.test(text) ? inertSvg(new TextDecoder().decode(bytes)) : undefined;
  const image = svg ? await loadSvg(svg) : await imageOf(bytes);
  const { naturalWidth, naturalHeight } = image;
  const scale = svg ? DRAWING_SIDE / Math.max(naturalWidth, naturalHeight) : 1;
  const [width, height] = [naturalWidth * scale, naturalHeight * scale];
  await nextTask();
  const file = await paintPicture(width, height, isJpeg(bytes), (context) =>
    context.drawImage(image, 0, 0, width, height),
  );
  return { ...file, svg };
}

async function imageOf(bytes: Uint8Array<ArrayBuffer>): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(new Blob([bytes]));
  try {
    return await loadImage(address);
  } finally {
    URL.revokeObjectURL(address);
  }
}

async function paintPicture(
  width: number,
  height: number,
  isPhoto: boolean,
  paint: (context: CanvasRenderingContext2D) => void,
): Promise<PictureFile> {
  const painted = await paintedFile(width, height, paint, isPhoto ? "image/jpeg" : "image/png");
  const file = pictureFile(new Uint8Array(await painted.arrayBuffer()));
  if (!file) throw new Error("The page can't encode pictures");
  return file;
}
