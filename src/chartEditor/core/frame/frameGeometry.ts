// The rectangle and angle of a frame while it is dragged. Rectangles are in the pixels of the frame's host, angles in
// degrees clockwise.

import { clamp } from "../../../base/clamp";
import type { Point, Rect, Size } from "../../../base/rect";
import {
  draggedSize,
  type ResizeHandle,
  resizeRect,
  resizeTurnedRect,
  withSize,
} from "../../../base/resizeRect";

const ROTATION_SNAP_STEP = 15;

export interface FrameDelta {
  dx: number;
  dy: number;
}

export interface FrameLimits {
  minWidth: number;
  minHeight: number;
  /** The edges stay inside it. */
  host: Rect;
}

const NO_BOUNDS: Rect = { x: -1e7, y: -1e7, width: 2e7, height: 2e7 };

export function resizeFrameRect(
  { x, y, width, height }: Rect,
  handle: ResizeHandle,
  { dx, dy }: FrameDelta,
  { minWidth, minHeight, host }: FrameLimits,
): Rect {
  let [left, top, right, bottom] = [x, y, x + width, y + height];
  if (handle.includes("w")) left = clamp(x + dx, host.x, right - minWidth);
  if (handle.includes("e")) right = clamp(right + dx, x + minWidth, host.x + host.width);
  if (handle.includes("n")) top = clamp(y + dy, host.y, bottom - minHeight);
  if (handle.includes("s")) bottom = clamp(bottom + dy, y + minHeight, host.y + host.height);
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** A side handle changes the other dimension towards the right or the bottom. The host wins over the minimums. */
function resizeFrameRectKeepingAspect(
  start: Rect,
  proposed: Size,
  handle: ResizeHandle,
  { minWidth, minHeight, host }: FrameLimits,
): Rect {
  const growth = { x: proposed.width - start.width, y: proposed.height - start.height };
  const wanted = resizeRect(start, "se", growth, true, { width: minWidth, height: minHeight });
  const roomX = handle.includes("w") ? start.x + start.width - host.x : host.x + host.width - start.x;
  const roomY = handle.includes("n") ? start.y + start.height - host.y : host.y + host.height - start.y;
  // A frame that sticks out already keeps its size.
  const mostFactor = Math.max(1, Math.min(roomX / start.width, roomY / start.height));
  const factor = Math.min(wanted.width / start.width, mostFactor);
  return withSize(start, handle, { width: start.width * factor, height: start.height * factor });
}

/** The side or corner opposite the handle stays where it is on screen; the host doesn't limit a turned frame. */
export function resizeRotatedFrameRect(
  start: Rect,
  handle: ResizeHandle,
  { dx, dy }: FrameDelta,
  rotation: number,
  limits: FrameLimits,
  keepsAspect: boolean,
): Rect {
  const ownLimits = rotation === 0 ? limits : { ...limits, host: NO_BOUNDS };
  return resizeTurnedRect(start, rotation, { x: dx, y: dy }, (own) =>
    keepsAspect
      ? resizeFrameRectKeepingAspect(start, draggedSize(start, handle, own), handle, ownLimits)
      : resizeFrameRect(start, handle, { dx: own.x, dy: own.y }, ownLimits),
  );
}

/** `start` plus the angle that the pointer has swept about the centre. */
export function rotationFromDrag(
  start: number,
  centre: Point,
  from: Point,
  to: Point,
  snap: boolean,
): number {
  const bearing = ({ x, y }: Point) => (Math.atan2(y - centre.y, x - centre.x) * 180) / Math.PI;
  const angle = start + bearing(to) - bearing(from);
  return normalizeAngle(snap ? Math.round(angle / ROTATION_SNAP_STEP) * ROTATION_SNAP_STEP : angle);
}

/** Returns the angle from 0 to below 360. */
export function normalizeAngle(degrees: number): number {
  const angle = ((degrees % 360) + 360) % 360;
  return angle > 359.999 || angle < 0.001 ? 0 : angle;
}

/** Shrinks a rectangle that is larger than the bounds. */
export function clampRectInto(rect: Rect, bounds: Rect): Rect {
  const width = Math.min(rect.width, bounds.width);
  const height = Math.min(rect.height, bounds.height);
  return {
    x: clamp(rect.x, bounds.x, bounds.x + bounds.width - width),
    y: clamp(rect.y, bounds.y, bounds.y + bounds.height - height),
    width,
    height,
  };
}
