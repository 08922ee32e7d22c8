// Decks hold their pictures as data URLs. An element that is given one of several megabytes keeps the page busy for a
// third of a second, each time anew; it shows the same bytes at once under the short address of a blob.

import { LONGEST_INLINE_TEXT } from "../../platform/cloud/blobRefs";
import { blobOfDataUrl } from "../../platform/dataUrls";

/** Not drawings: a page that is opened at the address of one would run its scripts as the application's own. */
const PHOTO = /^data:image\/(png|jpeg|gif|webp|avif|bmp)[;,]/i;

interface Photo {
  blob: Blob;
  address: string;
}

const photos = new Map<string, Photo>();

/**
 * The address under which elements show a picture, valid until the page is closed. Pass its bytes as `blob` if they
 * are at hand, which saves decoding the data URL.
 */
export function shownAddress(src: string, blob?: Blob): string {
  if (src.length <= LONGEST_INLINE_TEXT || !PHOTO.test(src)) return src;
  const known = photos.get(src);
  if (known) return known.address;
  try {
    const bytes = blob ?? blobOfDataUrl(src);
    const photo = { blob: bytes, address: URL.createObjectURL(bytes) };
    photos.set(src, photo);
    return photo.address;
  } catch {
    return src; // not well formed, so that it shows nothing either way
  }
}

/** Whether its bytes may have an address of their own. */
export function isPhoto({ type }: Blob): boolean {
  return PHOTO.test(`data:${type};`);
}

/** The bytes of a picture. Those of a shown photo are at hand. */
export function pictureBytes(src: string): Blob {
  return photos.get(src)?.blob ?? blobOfDataUrl(src);
}
