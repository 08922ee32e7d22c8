// The labels of a company's drawings stand in boxes made for their own few words. New words need more room.

import { center, frameArea, SLIDE_AREA, sharedArea } from "../../deck/components/geometry";
import { neededTextHeight } from "../../deck/components/textFit";
import {
  type Frame,
  type ShapeElement,
  SLIDE_HEIGHT,
  type SlideElement,
  type TextElement,
} from "../../deck/model/schemas";
import { shapeTextArea } from "../../slides/geometry/shapePresets";
import { isContentElement, isFreeText } from "./templateParts";

const SHAPE_MARGIN = 9;
const GAP = 4;
/** Smaller boxes hold one line. */
const LEAST_WRAPPING = { w: 80, h: 30 };

/** A text whose box takes this share of a shape's width or height has the alignment that the company gave it. */
const OWN_ALIGNMENT = 0.7;

/** A label in the middle of a shape gets all of it, and lines that were broken by hand wrap by themselves. */
export function withRoomForWords(element: SlideElement, all: readonly SlideElement[]): SlideElement {
  if (element.kind !== "text" || !isContentElement(element) || !isFreeText(element)) return element;
  const shape = labelledShape(element, all);
  const fitting = { wrap: true, autofit: "shrink" } as const;
  const fillsWidth = shape && element.w >= OWN_ALIGNMENT * shape.w;
  if (shape && !(fillsWidth && element.h >= OWN_ALIGNMENT * shape.h)) {
    const style = {
      ...element.style,
      inset: undefined,
      valign: "middle",
      align: fillsWidth ? element.style.align : "center",
      ...fitting,
    } as const;
    return { ...element, ...roomForWords(shape), style };
  }
  if (element.style.wrap !== false || !holdsLines(element)) return element;
  return { ...element, style: { ...element.style, ...fitting } };
}

/** Whether a box is large enough for several lines. */
export const holdsLines = ({ w, h }: Frame) => w >= LEAST_WRAPPING.w && h >= LEAST_WRAPPING.h;

/** A box that grows with its words grows now, as far as nothing is in its way. */
export function grownBox(element: SlideElement, all: readonly SlideElement[]): SlideElement {
  if (element.kind !== "text" || element.style.autofit !== "resize") return element;
  const { x, y, w, h, text, style } = element;
  const bottom = y + h;
  const below = all.filter((other) => other.y >= bottom - 2 && other.x < x + w && other.x + other.w > x);
  const room = Math.min(SLIDE_HEIGHT, ...below.map((other) => other.y)) - GAP - y;
  const needed = neededTextHeight(element, text);
  return { ...element, h: Math.max(h, Math.min(needed, room)), style: { ...style, autofit: "shrink" } };
}

function labelledShape(label: TextElement, all: readonly SlideElement[]): ShapeElement | undefined {
  const isOn = (text: SlideElement, shape: SlideElement) => sharedArea(text, shape) > 0.6 * frameArea(text);
  const shape = all.find(
    (other): other is ShapeElement =>
      other.kind === "shape" &&
      !other.path &&
      isContentElement(other) &&
      other.h > label.h &&
      frameArea(other) < SLIDE_AREA / 4 &&
      isOn(label, other) &&
      isInMiddle(label, other),
  );
  const isAlone = shape && all.filter((other) => other.kind === "text" && isOn(other, shape)).length === 1;
  return isAlone ? shape : undefined;
}

function isInMiddle(label: Frame, shape: Frame): boolean {
  const [a, b] = [center(label), center(shape)];
  return Math.abs(a.x - b.x) <= 0.2 * shape.w && Math.abs(a.y - b.y) <= 0.2 * shape.h;
}

function roomForWords(shape: ShapeElement): Frame {
  const { x, y, w, h } = shape;
  const area = shapeTextArea(shape);
  if (!area)
    return { x: x + SHAPE_MARGIN, y: y + SHAPE_MARGIN, w: w - 2 * SHAPE_MARGIN, h: h - 2 * SHAPE_MARGIN };
  const [left, top, right, bottom] = area;
  // At half height a chevron reaches into its tip.
  const end = left > 0 ? right + 0.6 * (w - right) : right;
  const start = left > 0 ? left + GAP : SHAPE_MARGIN;
  return { x: x + start, y: y + top, w: end - start, h: bottom - top };
}
