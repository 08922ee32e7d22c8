/*
 * Checks the pixel size worked out for an icon, then decodes a real PNG to see that it has the
 * proportions of its view box.
 */
import { expect, test } from "vitest";
import type { IconRecord } from "./iconIds";
import { iconRenderOptions } from "./iconLibrary";
import { iconPngSize, iconToPng } from "./iconPng";

const home: IconRecord = { n: "home", d: "Home", o: '<path d="M2 2h20v20z"/>', c: "places" };
const flag: IconRecord = {
  n: "de",
  d: "Germany",
  o: '<path fill="#000" d="M0 0h640v480H0z"/>',
  v: "0 0 640 480",
  c: "flag",
};

test("a picture's longer side has the size asked for", async () => {
  // 1024 / 640 gives the ratio 1.6, and 480 * 1.6 gives the height 768.
  expect(iconPngSize(flag)).toEqual({ width: 1024, height: 768, pixelRatio: 1.6 });
  expect(iconPngSize({ ...home, v: "0 0 12 24" }, 512)).toEqual({
    width: 256,
    height: 512,
    pixelRatio: 256 / 12,
  });
  // A width of zero gives no usable proportion, so the picture becomes square.
  expect(iconPngSize({ ...home, v: "0 0 0 24" }, 512)).toMatchObject({ width: 512, height: 512 });

  const picture = new Image();
  picture.src = await iconToPng(flag, iconRenderOptions("fl", { color: "" }), 64);
  await picture.decode();
  expect([picture.naturalWidth, picture.naturalHeight]).toEqual([64, 48]);
});
