/*
 * Checks that a picture large enough to be reduced first still fills its own frame on the
 * half-size thumbnail.
 */
import { expect, test } from "vitest";
import { loadImage } from "../../chartView/export/rasterize";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { picture } from "../../testing/slideElements";
import { slideThumbnail } from "./slideThumbnails";

function pen(width: number, height: number): CanvasRenderingContext2D {
  const context = Object.assign(document.createElement("canvas"), { width, height }).getContext("2d");
  if (!context) throw new Error("No canvas");
  return context;
}

test("a large picture stands in its place on the thumbnail", async () => {
  const photo = pen(800, 450);
  const pixels = photo.createImageData(800, 450);
  // Random green values compress badly, which makes the data URL long enough to be reduced. Blue
  // stays 0, to tell the picture from the white slide.
  for (let i = 0; i < pixels.data.length; i += 4) pixels.data.set([255, Math.random() * 16, 0, 255], i);
  photo.putImageData(pixels, 0, 0);
  const elements = [{ ...picture("photo", [0, 0, 480, 270]), src: photo.canvas.toDataURL() }];

  const thumbnail = pen(480, 270);
  thumbnail.drawImage(await loadImage(await slideThumbnail(newSlide({ elements }), DEFAULT_THEME)), 0, 0);
  const blueAt = (x: number, y: number) => thumbnail.getImageData(x, y, 1, 1).data[2];
  // At half size the 480 by 270 picture ends at 240, 135: the second point is just inside, the
  // third outside.
  expect([blueAt(5, 5), blueAt(235, 130), blueAt(250, 140)]).toEqual([0, 0, 255]);
});
