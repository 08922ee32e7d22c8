import { clamp } from "../../base/clamp";
import type { Rect, Size } from "../../base/rect";
import { turnVector } from "../../base/resizeRect";

/** The upright rectangle around a frame that is turned about its centre. */
export function turnedBounds(frame: Rect, degrees: number): Rect {
  const [along, across] = [
    turnVector({ x: frame.width, y: 0 }, degrees),
    turnVector({ x: 0, y: frame.height }, degrees),
  ];
  const width = Math.abs(along.x) + Math.abs(across.x);
  const height = Math.abs(along.y) + Math.abs(across.y);
  return {
    x: frame.x + (frame.width - width) / 2,
    y: frame.y + (frame.height - height) / 2,
    width,
    height,
  };
}

/**
 * The frame moved into the room and, where it is too large, made smaller. A turned one gives up an equal part of what
 * each side has grown since `start`, which had room.
 */
export function frameInRoom(frame: Rect, start: Size, room: Rect, degrees: number): Rect {
  const size = degrees === 0 ? smallerSize(frame, room) : turnedSize(frame, start, room, degrees);
  const centred = {
    ...size,
    x: frame.x + (frame.width - size.width) / 2,
    y: frame.y + (frame.height - size.height) / 2,
  };
  // An upright frame keeps its top left corner.
  const placed = degrees === 0 ? { ...size, x: frame.x, y: frame.y } : centred;
  const bounds = turnedBounds(placed, degrees);
  return {
    ...size,
    x: placed.x + clamp(bounds.x, room.x, room.x + room.width - bounds.width) - bounds.x,
    y: placed.y + clamp(bounds.y, room.y, room.y + room.height - bounds.height) - bounds.y,
  };
}

const smallerSize = (a: Size, b: Size): Size => ({
  width: Math.min(a.width, b.width),
  height: Math.min(a.height, b.height),
});

function turnedSize(grown: Size, start: Size, room: Size, degrees: number): Size {
  const boundsOf = (size: Size) => turnedBounds({ x: 0, y: 0, ...size }, degrees);
  const [before, now] = [boundsOf(start), boundsOf(grown)];
  const share = (side: keyof Size) =>
    now[side] <= room[side] ? 1 : clamp((room[side] - before[side]) / (now[side] - before[side]), 0, 1);
  const kept = Math.min(share("width"), share("height"));
  return {
    width: start.width + kept * (grown.width - start.width),
    height: start.height + kept * (grown.height - start.height),
  };
}
