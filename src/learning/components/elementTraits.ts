// The properties of slide elements from which components are recognised. An element's bounds include its rotation.

import { isNoFill } from "../../deck/components/elementColors";
import { textStyleOf } from "../../deck/components/elementWords";
import { boundingBox, center } from "../../deck/components/geometry";
import type { Frame, ShapeElement, SlideElement } from "../../deck/model/schemas";
import { plainText } from "../chrome/chromeTraits";

/** The upright box around the turned frame. */
export function rotatedBounds(element: SlideElement): Frame {
  const { x, y, w, h } = element;
  const angle = (rotationOf(element) * Math.PI) / 180;
  if (angle === 0) return { x, y, w, h };
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const size = { w: w * cos + h * sin, h: w * sin + h * cos };
  const middle = center(element);
  return { x: middle.x - size.w / 2, y: middle.y - size.h / 2, ...size };
}

/** In degrees, from 0 to below 360. */
export function rotationOf({ rotation = 0 }: SlideElement): number {
  return ((rotation % 360) + 360) % 360;
}

/** The box around the elements' bounds. */
export function elementsFrame(elements: readonly SlideElement[]): Frame {
  return boundingBox(elements.map(rotatedBounds));
}

/** The colour in lower case; empty when it paints nothing. */
export function paintKey(color: string | undefined): string {
  return !color || isNoFill(color) ? "" : color.toLowerCase();
}

export function hasOutline({ stroke, strokeWidth }: ShapeElement): boolean {
  return !isNoFill(stroke) && strokeWidth > 0;
}

/** A shape with a fill or an outline. */
export function isPainted(element: SlideElement): boolean {
  return element.kind === "shape" && (!isNoFill(element.fill) || hasOutline(element));
}

/** A line or an arrow that isn't drawn by a path of its own. */
export function isPlainLine(element: SlideElement): boolean {
  return element.kind === "shape" && (element.shape === "line" || element.shape === "arrow") && !element.path;
}

/** A thin upright or level line without text, however it is drawn. */
export function isHairlineRule(element: SlideElement): boolean {
  if (element.kind !== "shape" || !["line", "rect", "arrow"].includes(element.shape)) return false;
  const { w, h } = rotatedBounds(element);
  return Math.min(w, h) <= 3 && !hasText(element);
}

export function hasText(element: SlideElement): boolean {
  return plainText(element) !== "";
}

export function allText(elements: readonly SlideElement[]): boolean {
  return elements.every(({ kind }) => kind === "text");
}

/** The first non-empty text among the elements. */
export function firstText(elements: readonly SlideElement[]): string {
  return elements.map(plainText).find((text) => text !== "") ?? "";
}

/** 0 when it has none. */
export function elementFontSize(element: SlideElement): number {
  return textStyleOf(element)?.fontSize ?? 0;
}

export function isBoldText(element: SlideElement): boolean {
  return (textStyleOf(element)?.fontWeight ?? 400) >= 600;
}

/** The kind, and for shapes their geometry. */
export function elementTypeCode(element: SlideElement): string {
  if (element.kind !== "shape") return element.kind;
  return `shape${element.path ? "p" : element.shape}`;
}

/** Equal for lists of the same sorts of elements, in whatever order. */
export function typeCodes(elements: readonly SlideElement[]): string {
  return elements.map(elementTypeCode).sort().join(",");
}
