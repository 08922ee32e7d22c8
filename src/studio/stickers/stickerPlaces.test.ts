import { expect, test } from "vitest";
import { newSlide } from "../../deck/model/factories";
import { picture, sticker } from "../../testing/slideElements";
import { droppedSticker, newStickerSpot, stickerFlips, stickerPreview } from "./stickerPlaces";

test.each([
  ["centred on the point", [], [100, 100], [89, 89]],
  ["inside the slide", [], [2000, -5], [934, 4]],
  ["beside the stickers that are there", [89, 117], [100, 100], [145, 89]],
  ["in the next row at the right edge", [934], [960, 100], [4, 117]],
])("a new sticker stands %s", (_, takenXs, [x, y], expected) => {
  const slide = newSlide({ stickers: takenXs.map((taken) => sticker({ x: taken, y: 89 })) });
  expect(Object.values(newStickerSpot(slide, { x, y }))).toEqual(expected);
});

test("a dropped sticker stays on the slide and anchors to the topmost element under its centre", () => {
  const slide = newSlide({
    elements: [picture("back", [0, 0, 500, 500]), picture("rule", [0, 100, 500, 1])],
  });
  expect(droppedSticker(slide, { x: 1200, y: -40 })).toEqual({ x: 938, y: 0, anchorId: undefined });
  expect(droppedSticker(slide, { x: 50, y: 95 }).anchorId).toBe("rule");
  expect(droppedSticker(slide, { x: 50, y: 97 }).anchorId).toBe("back");
});

test.each([
  [716, 368, []],
  [720, 400, ["noteLeft", "noteUp"]],
  [740, 0, ["noteLeft", "previewLeft"]],
])("at %i, %i these flip: %j", (x, y, flipped) => {
  expect(Object.entries(stickerFlips({ x, y })).flatMap(([name, isOn]) => (isOn ? name : []))).toEqual(
    flipped,
  );
});

test.each([
  [" \n ", ""],
  [" two\n\nlines ", "two lines"],
  ["x".repeat(34), "x".repeat(34)],
  [`${"x".repeat(32)} and more`, `${"x".repeat(32)}…`],
])("the preview of %j", (text, preview) => {
  expect(stickerPreview(text)).toBe(preview);
});
