// Converts the positions of boxes and lines in a file, through the transforms of their groups, to the stage.

import { roundTo } from "../../kernel/model/numberFormat";
import { xmlAttr, xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import type { StagePlacement } from "./stagePlacement";

/** A shape's own box, in the file's length units and in the coordinates of its group. */
export interface ShapeBox {
  x: number;
  y: number;
  w: number;
  h: number;
  /** In degrees. */
  rotation: number;
  flipH: boolean;
  flipV: boolean;
}

/** An element's position on the stage. */
export interface StageFrame {
  x: number;
  y: number;
  w: number;
  h: number;
  rotation?: number;
}

/** Reads an a:xfrm; undefined if it has no position. */
export function readShapeBox(xfrm: XmlElement | null): ShapeBox | undefined {
  const offset = xmlChild(xfrm, "off");
  const extent = xmlChild(xfrm, "ext");
  if (!offset || !extent) return undefined;
  return {
    x: xmlNumAttr(offset, "x") ?? 0,
    y: xmlNumAttr(offset, "y") ?? 0,
    w: xmlNumAttr(extent, "cx") ?? 0,
    h: xmlNumAttr(extent, "cy") ?? 0,
    rotation: (xmlNumAttr(xfrm, "rot") ?? 0) / 60_000,
    flipH: xmlFlag(xfrm, "flipH"),
    flipV: xmlFlag(xfrm, "flipV"),
  };
}

/** Whether an attribute is true. */
export function xmlFlag(element: XmlElement | null | undefined, name: string): boolean {
  return /^(?:1|true|on)$/.test(xmlAttr(element, name) ?? "");
}

/** The transform for the children of a group. Without a box they keep that of the group's surroundings. */
export function groupTransform(outer: DOMMatrix, xfrm: XmlElement | null): DOMMatrix {
  const box = readShapeBox(xfrm);
  if (!box) return outer;
  const { x, y, w, h, rotation, flipH, flipV } = box;
  const childOffset = xmlChild(xfrm, "chOff");
  const childExtent = xmlChild(xfrm, "chExt");
  const childWidth = xmlNumAttr(childExtent, "cx") || w || 1;
  const childHeight = xmlNumAttr(childExtent, "cy") || h || 1;
  // The transform that was written last is applied first.
  return outer
    .translate(x + w / 2, y + h / 2)
    .rotate(rotation)
    .scale(flipH ? -1 : 1, flipV ? -1 : 1)
    .translate(-w / 2, -h / 2)
    .scale(w / childWidth, h / childHeight)
    .translate(-(xmlNumAttr(childOffset, "x") ?? 0), -(xmlNumAttr(childOffset, "y") ?? 0));
}

/**
 * `isMirrored`: left and right are exchanged within the frame. A box upside down is turned and mirrored instead, as
 * its text is turned too, but never mirrored.
 */
export function placeFrame(
  box: ShapeBox,
  transform: DOMMatrix,
  stage: StagePlacement,
): { frame: StageFrame; isMirrored: boolean } {
  const { a, b, c, d } = transform;
  const scaleX = Math.hypot(a, b);
  const determinant = a * d - b * c;
  const scaleY = scaleX === 0 ? 0 : Math.abs(determinant) / scaleX;
  // A box on its side is stretched along its height by what stretches the group in width.
  const isOnSide = Math.abs(Math.sin((box.rotation * Math.PI) / 180)) > Math.SQRT1_2;
  const w = Math.max(1, roundTo(box.w * (isOnSide ? scaleY : scaleX) * stage.scale, 1));
  const h = Math.max(1, roundTo(box.h * (isOnSide ? scaleX : scaleY) * stage.scale, 1));
  const centre = toStage(transform, box.x + box.w / 2, box.y + box.h / 2, stage);
  const frame: StageFrame = { x: roundTo(centre.x - w / 2, 1), y: roundTo(centre.y - h / 2, 1), w, h };

  // A transform that mirrors turns its children the other way, and upside down as well.
  const reverses = determinant < 0;
  const isUpsideDown = box.flipV !== reverses;
  const angle = degrees(b, a) + (reverses ? -box.rotation : box.rotation);
  const rotation = roundTo(fullTurn(isUpsideDown ? angle + 180 : angle), 1);
  if (rotation > 0 && rotation < 360) frame.rotation = rotation;
  return { frame, isMirrored: box.flipH !== isUpsideDown };
}

/** A straight line from one corner of its box to the opposite one, as a flat frame that is turned. */
export function placeLine(box: ShapeBox, transform: DOMMatrix, stage: StagePlacement): StageFrame {
  const { x, y, w, h, rotation, flipH, flipV } = box;
  const turned = transform
    .translate(x + w / 2, y + h / 2)
    .rotate(rotation)
    .scale(flipH ? -1 : 1, flipV ? -1 : 1);
  const start = toStage(turned, -w / 2, -h / 2, stage);
  const end = toStage(turned, w / 2, h / 2, stage);
  const length = Math.hypot(end.x - start.x, end.y - start.y);
  const frame: StageFrame = {
    x: roundTo((start.x + end.x - length) / 2, 1),
    y: roundTo((start.y + end.y) / 2 - 1, 1),
    w: Math.max(1, roundTo(length, 1)),
    h: 2,
  };
  const angle = roundTo(fullTurn(degrees(end.y - start.y, end.x - start.x)), 1);
  if (angle !== 0 && angle !== 360) frame.rotation = angle;
  return frame;
}

function toStage(transform: DOMMatrix, x: number, y: number, stage: StagePlacement) {
  const point = transform.transformPoint({ x, y });
  return { x: point.x * stage.scale + stage.x, y: point.y * stage.scale + stage.y };
}

export function degrees(dy: number, dx: number): number {
  return (Math.atan2(dy, dx) * 180) / Math.PI;
}

/** An angle from 0 to below 360 degrees. */
export function fullTurn(angle: number): number {
  return ((angle % 360) + 360) % 360;
}
