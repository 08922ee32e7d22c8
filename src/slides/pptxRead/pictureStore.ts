// The pictures of a deck. It holds them itself, so they are stored no larger than they are shown, and all of them
// together stay within a budget.
import type { PictureSource } from "./fills";
import type { ImportContext, PictureStore } from "./importContext";
import { extensionOf, type PackageReader, PICTURE_TYPES } from "./packageReader";
import { encodePicture, type PictureLook } from "./pictureEncoding";

const BUDGET_BYTES = 3_000_000;
/** What a large photo takes up once it is stored. */
const LARGE_PICTURE_BYTES = 250_000;

export function createPictureStore(reader: PackageReader): PictureStore {
  const expected = [...reader.pictureSizes().values()].reduce(
    (sum, size) => sum + Math.min(size, LARGE_PICTURE_BYTES),
    0,
  );
  return { loaded: new Map(), acceptedBytes: 0, share: Math.min(1, BUDGET_BYTES / expected) };
}

/** A data URL for a frame of that size; undefined when the picture can't be drawn or is too much. */
export function loadPicture(
  source: PictureSource,
  { w, h }: { w: number; h: number },
  context: ImportContext,
  isMirrored = false,
): Promise<string | undefined> {
  const { reader, pictures, owner, stage, slideNumber } = context;
  const path = (source.owner ?? owner).links.get(source.embed)?.target;
  if (path === undefined) return Promise.resolve(undefined);
  const extension = extensionOf(path);
  if (!Object.hasOwn(PICTURE_TYPES, extension)) {
    reader.warn(
      `Slide ${slideNumber}: .${extension} pictures cannot be drawn in a browser, shown as a placeholder`,
    );
    return Promise.resolve(undefined);
  }
  const { crop, tileScale, effects } = source;
  const tileInch = tileScale && tileScale * 72 * stage.pointFactor;
  const look: PictureLook = { w: Math.round(w), h: Math.round(h), crop, tileInch, effects, isMirrored };
  const key = `${path} ${JSON.stringify(look)}`;
  const known = pictures.loaded.get(key);
  if (known) return known;
  const loading = storePicture(path, look, context);
  pictures.loaded.set(key, loading);
  return loading;
}

async function storePicture(
  path: string,
  look: PictureLook,
  { reader, pictures, isLayer, slideNumber }: ImportContext,
): Promise<string | undefined> {
  const bytes = reader.bytes(path);
  if (!bytes) return undefined;
  const limit = pictures.share < 1 ? Math.min(bytes.length, LARGE_PICTURE_BYTES) * pictures.share : undefined;
  const picture = await encodePicture(bytes, PICTURE_TYPES[extensionOf(path)], look, limit);
  if (!picture) return undefined;
  if (!isLayer && pictures.acceptedBytes + picture.bytes > BUDGET_BYTES) {
    reader.warn(`Slide ${slideNumber}: picture over the deck's size budget replaced by a placeholder`);
    return undefined;
  }
  if (picture.isReduced) reader.warn("Pictures stored smaller to keep the deck within its size budget");
  pictures.acceptedBytes += picture.bytes;
  return picture.src;
}
