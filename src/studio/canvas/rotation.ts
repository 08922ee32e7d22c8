// Turned elements: their frames lie unturned in the deck and are drawn turned about their centres.
import type { Point } from "../../base/rect";
import { type ResizeHandle, resizeTurnedRect } from "../../base/resizeRect";
import type { Frame } from "../../deck/model/schemas";
import { frameOfRect, mapBoxInFrame, rectOfFrame, resizeBox } from "./boxGeometry";

type TurnedFrame = Frame & { rotation?: number };

/** The upright box around an element as it is drawn. */
export function visibleBox({ x, y, w, h, rotation }: TurnedFrame): Frame {
  if (!rotation) return { x, y, w, h };
  const { cos, sin } = turn(rotation);
  const width = Math.abs(w * cos) + Math.abs(h * sin);
  const height = Math.abs(w * sin) + Math.abs(h * cos);
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}

/** Like `resizeBox`, with the pointer's movement on screen. The side or corner opposite the handle stays in place. */
export function resizeTurned(
  box: TurnedFrame,
  handle: ResizeHandle,
  way: Point,
  keepsAspect: boolean,
  minWidth?: number,
  minHeight?: number,
): Frame {
  const resize = ({ x, y }: Point) =>
    rectOfFrame(resizeBox(box, handle, x, y, keepsAspect, minWidth, minHeight));
  return frameOfRect(resizeTurnedRect(rectOfFrame(box), box.rotation ?? 0, way, resize));
}

/**
 * The new place of an element when the upright frame around it and its neighbours is changed. An element turned by 90
 * degrees gets higher when the frame gets wider.
 */
export function mapTurnedInFrame(box: TurnedFrame, from: Frame, to: Frame): Frame {
  if (!box.rotation) return mapBoxInFrame(box, from, to);
  const scaleX = from.w === 0 ? 1 : to.w / from.w;
  const scaleY = from.h === 0 ? 1 : to.h / from.h;
  const isOnSide = Math.abs(turn(box.rotation).sin) > Math.SQRT1_2;
  const w = Math.max(1, box.w * (isOnSide ? scaleY : scaleX));
  const h = Math.max(1, box.h * (isOnSide ? scaleX : scaleY));
  const centreX = to.x + (box.x + box.w / 2 - from.x) * scaleX;
  const centreY = to.y + (box.y + box.h / 2 - from.y) * scaleY;
  return { x: centreX - w / 2, y: centreY - h / 2, w, h };
}

function turn(degrees: number): { cos: number; sin: number } {
  const angle = (degrees * Math.PI) / 180;
  return { cos: Math.cos(angle), sin: Math.sin(angle) };
}
