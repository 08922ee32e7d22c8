// The tray's pictures: the product's mark, drawn from a few shapes. Panels don't tint them, so their colours read on
// light and on dark.
import type { TrayImage } from "../shell/shell";

export type IconState = "idle" | "working" | "attention" | "offline";
export type IconPicture = IconState | "workingAlt";

type Color = readonly [red: number, green: number, blue: number];

const SIZE_PX = 48;
const SAMPLES = 4;
/** The square that is pictured, in the units of the mark, which is 314 by 284. */
const VIEW = { x: -33, y: -48, size: 380 };
const BLUE: Color = [59, 130, 246];
const GREY: Color = [138, 145, 156];
const AMBER: Color = [245, 158, 11];
/** While an agent works, the small bar beside the letter rises and falls. */
const BAR_TOPS: Partial<Record<IconPicture, number>> = { working: 70, workingAlt: 210 };

const drawn = new Map<IconPicture, TrayImage>();

export function iconImage(picture: IconPicture): TrayImage {
  const image = drawn.get(picture) ?? draw(picture);
  drawn.set(picture, image);
  return image;
}

function draw(picture: IconPicture): TrayImage {
  const argb = new Uint8Array(SIZE_PX * SIZE_PX * 4);
  const at = (pixel: number, sample: number) => ((pixel + (sample + 0.5) / SAMPLES) * VIEW.size) / SIZE_PX;
  for (let pixel = 0; pixel < SIZE_PX * SIZE_PX; pixel++) {
    const hits = Array.from({ length: SAMPLES * SAMPLES }, (_, i) =>
      colorAt(
        picture,
        VIEW.x + at(pixel % SIZE_PX, i % SAMPLES),
        VIEW.y + at(Math.floor(pixel / SIZE_PX), Math.floor(i / SAMPLES)),
      ),
    ).filter((color) => color !== undefined);
    if (hits.length > 0) argb.set([(255 * hits.length) / SAMPLES ** 2, ...hits[0]], pixel * 4);
  }
  return { sizePx: SIZE_PX, argb };
}

function colorAt(picture: IconPicture, x: number, y: number): Color | undefined {
  const fromDot = Math.hypot(x - 270, y - 255);
  if (picture === "attention" && fromDot < 96) return fromDot < 74 ? AMBER : undefined;
  const isInBar = (left: number, top: number) =>
    Math.hypot(Math.max(0, Math.abs(x - left - 42) - 20), Math.max(0, top + 22 - y, y - 262)) <= 22;
  const fromBowl = Math.hypot(Math.max(0, x - 214), y - 100);
  const isInMark =
    isInBar(0, BAR_TOPS[picture] ?? 152) ||
    isInBar(116, 0) ||
    (x >= 138 && fromBowl <= 100 && (x < 200 || fromBowl > 24));
  if (!isInMark) return undefined;
  return picture === "offline" ? GREY : BLUE;
}
