/*
 * Runs smallPhoto on a half-transparent canvas image and on bytes that can't be decoded, and reads
 * the outcome back as pixels.
 */
import { expect, test } from "vitest";
import { smallPhoto } from "./smallPhoto";

test("a large photo is reduced with its proportions and transparency; a damaged one stays and holds up no other", async () => {
  const canvas = new OffscreenCanvas(1600, 1200);
  const noise = new ImageData(800, 1200);
  for (let i = 0, value = 1; i < noise.data.length; i++) {
    // Noise hardly compresses, so the photo stays above the size below which smallPhoto returns
    // its input.
    value = (value * 48_271) % 2_147_483_647;
    noise.data[i] = value % 256;
  }
  canvas.getContext("2d")?.putImageData(noise, 0, 0);
  const photo = await canvas.convertToBlob();
  const damaged = new Blob([new Uint8Array(300_000)], { type: "image/jpeg" });

  // The three damaged blobs take all three places of the queue, so the photo must wait for one
  // that failed.
  const copies = await Promise.all([damaged, damaged, damaged, photo].map(smallPhoto));
  expect(copies[0]).toBe(damaged);
  const small = await createImageBitmap(copies[3]!);
  expect([small.width, small.height]).toEqual([800, 600]);
  const shown = new OffscreenCanvas(800, 600).getContext("2d");
  shown?.drawImage(small, 0, 0);
  // Only the left half was painted, so x = 700 of 800 must still be clear.
  expect(shown?.getImageData(700, 300, 1, 1).data[3]).toBe(0);
});
