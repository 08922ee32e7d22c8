// The positions of stickers on a slide, and their numbers. Pure; lengths are slide points.
import { clamp } from "../../base/clamp";
import type { Point } from "../../base/rect";
import { type Deck, SLIDE_HEIGHT, SLIDE_WIDTH, type Slide, type Sticker } from "../../deck/model/schemas";
import { isOpenSticker } from "../../deck/model/slideReads";

const STICKER_SIZE = 22;
const STICKER_NOTE_WIDTH = 212;
const STICKER_PREVIEW_WIDTH = 190;
const STICKER_PREVIEW_CHARS = 34;

/** A new sticker keeps this far from the slide's edges. */
const MARGIN = 4;
const MAX_X = SLIDE_WIDTH - STICKER_SIZE - MARGIN;
const MAX_Y = SLIDE_HEIGHT - STICKER_SIZE - MARGIN;
/** Stickers nearer to each other than this, on both axes, overlap. */
const MIN_DISTANCE = STICKER_SIZE + 2;
const SEARCH_STEP = STICKER_SIZE + 6;
const MAX_SEARCH_STEPS = 40;
/** Lets a sticker anchor to a rule or another flat element. */
const ANCHOR_SLACK = 6;
/** The text beside a dot begins this far from its left edge, and must end within these limits. */
const BESIDE_DOT = 26;
const RIGHT_LIMIT = 954;
const BOTTOM_LIMIT = 528;
const USUAL_NOTE_HEIGHT = 160;

/** The notes that the agent is to apply. */
export function openStickers(deck: Deck): Sticker[] {
  return deck.slides.flatMap(({ stickers }) => stickers.filter(isOpenSticker));
}

/** Unlike `openStickers`, also counts blank and excluded notes. */
export function unresolvedStickerCount(deck: Deck): number {
  return deck.slides.flatMap(({ stickers }) => stickers.filter(({ resolved }) => !resolved)).length;
}

/** The id of the topmost element at a point. */
export function stickerAnchorAt(slide: Slide, x: number, y: number): string | undefined {
  return slide.elements.findLast(
    (box) =>
      x >= box.x && x <= box.x + box.w && y >= box.y - ANCHOR_SLACK && y <= box.y + box.h + ANCHOR_SLACK,
  )?.id;
}

/** The top left corner for a new sticker: centred on the point, inside the slide and clear of other stickers. */
export function newStickerSpot(slide: Slide, { x, y }: Point): Point {
  const half = STICKER_SIZE / 2;
  return freeStickerSpot(slide, clamp(x - half, MARGIN, MAX_X), clamp(y - half, MARGIN, MAX_Y));
}

/** Searches to the right, then row by row, wrapping around at the bottom. */
function freeStickerSpot({ stickers }: Slide, x: number, y: number): Point {
  const isTaken = (spot: Point) =>
    stickers.some(
      (other) => Math.abs(other.x - spot.x) < MIN_DISTANCE && Math.abs(other.y - spot.y) < MIN_DISTANCE,
    );
  let spot = { x, y };
  for (let step = 0; step < MAX_SEARCH_STEPS && isTaken(spot); step++) {
    const nextRow = spot.y + SEARCH_STEP > MAX_Y ? MARGIN : spot.y + SEARCH_STEP;
    spot = spot.x + SEARCH_STEP > MAX_X ? { x: MARGIN, y: nextRow } : { x: spot.x + SEARCH_STEP, y: spot.y };
  }
  return spot;
}

/** The final place of a dragged sticker, and the element under its centre. */
export function droppedSticker(slide: Slide, corner: Point): Pick<Sticker, "x" | "y" | "anchorId"> {
  const x = clamp(corner.x, 0, SLIDE_WIDTH - STICKER_SIZE);
  const y = clamp(corner.y, 0, SLIDE_HEIGHT - STICKER_SIZE);
  return { x, y, anchorId: stickerAnchorAt(slide, x + STICKER_SIZE / 2, y + STICKER_SIZE / 2) };
}

/** Near the slide's right and bottom edges, the preview and the note open towards its middle. */
export function stickerFlips({ x, y }: Point): { noteLeft: boolean; noteUp: boolean; previewLeft: boolean } {
  return {
    noteLeft: x + BESIDE_DOT + STICKER_NOTE_WIDTH > RIGHT_LIMIT,
    noteUp: y + USUAL_NOTE_HEIGHT > BOTTOM_LIMIT,
    previewLeft: x + BESIDE_DOT + STICKER_PREVIEW_WIDTH > RIGHT_LIMIT,
  };
}

/** The beginning of a note on one line; empty for a blank note. */
export function stickerPreview(text: string): string {
  const characters = [...text.replace(/\s+/g, " ").trim()];
  if (characters.length <= STICKER_PREVIEW_CHARS) return characters.join("");
  return `${characters
    .slice(0, STICKER_PREVIEW_CHARS - 1)
    .join("")
    .trimEnd()}…`;
}
