/*
 * Checks that pictures painted on a reused canvas stay separate, by reading single pixels back
 * from the encoded files.
 */
import { expect, test } from "vitest";
import { paintedFile } from "./rasterize";

async function pixelAt(file: Blob, x: number, y: number): Promise<number[]> {
  const image = await createImageBitmap(file);
  const pen = new OffscreenCanvas(image.width, image.height).getContext("2d");
  pen?.drawImage(image, 0, 0);
  return [...(pen?.getImageData(x, y, 1, 1).data ?? [])];
}

test("pictures that follow or overtake each other have nothing of one another", async () => {
  const paint = (color: string, shift: number) =>
    paintedFile(40, 20, (pen) => {
      pen.translate(shift, 0);
      pen.fillStyle = color;
      pen.fillRect(0, 0, 10, 20);
    });
  const first = await paint("red", 0);
  // Both start before either is encoded: blue can take the canvas kept after red, while lime finds
  // none kept and gets a new one.
  const [second, third] = await Promise.all([paint("blue", 20), paint("lime", 30)]);
  const colors = await Promise.all([first, second, third].map((file) => pixelAt(file, 5, 5)));
  // Blue starts at x 20 and lime at x 30, so x 5 is transparent unless red was left over.
  expect(colors).toEqual([
    [255, 0, 0, 255],
    [0, 0, 0, 0],
    [0, 0, 0, 0],
  ]);
  expect(await pixelAt(second, 25, 5)).toEqual([0, 0, 255, 255]);
  expect(await pixelAt(third, 35, 5)).toEqual([0, 255, 0, 255]);
});
