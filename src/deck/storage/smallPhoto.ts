const LARGE_BYTES = 200_000;
/** Sharp on the cards of Home, also on dense screens. */
const WIDTH_PX = 800;

/** The latest copies: each new one waits for one of them, so that few are made at a time. */
const latest: Promise<unknown>[] = [Promise.resolve(), Promise.resolve(), Promise.resolve()];

/**
 * A copy for covers, made in the background: a page that shows large photos at full size stops until all in sight are
 * decoded. What can't be reduced is returned as it is.
 */
export function smallPhoto(photo: Blob): Promise<Blob> {
  if (photo.size < LARGE_BYTES) return Promise.resolve(photo);
  const small = (latest.shift() ?? Promise.resolve()).then(() => reduced(photo)).catch(() => photo);
  latest.push(small);
  return small;
}

async function reduced(photo: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(photo, { resizeWidth: WIDTH_PX, resizeQuality: "medium" });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext("bitmaprenderer")?.transferFromImageBitmap(bitmap);
  return canvas.convertToBlob({ type: "image/webp" }); // with its transparent parts
}
