// Text boxes and shapes both carry words, under different field names.

import { roundToStep } from "../../base/roundToStep";
import type { ShapeElement, SlideElement, TextBoxStyle, TextElement } from "../model/schemas";

export type WordedElement = TextElement | (ShapeElement & { text: string });

export function hasWords(element: SlideElement): element is WordedElement {
  return (element.kind === "text" || element.kind === "shape") && Boolean(element.text?.trim());
}

export function textStyleOf(element: SlideElement): TextBoxStyle | undefined {
  if (element.kind === "text") return element.style;
  return element.kind === "shape" ? element.textStyle : undefined;
}

/** The patch of an `updateElement` operation. A field that is given as undefined is removed. */
export function textStylePatch(element: SlideElement, style: TextBoxStyle): Record<string, TextBoxStyle> {
  return element.kind === "shape" ? { textStyle: style } : { style };
}

/** The master's chrome, and what the user has locked or changed by hand, is never moved or restyled. */
export function isFixable({ layer, locked, edited }: SlideElement): boolean {
  return layer !== "master" && !locked && !edited;
}

/** The element with these fields changed in the style of its words. Elements without words come back as they are. */
export function withTextStyle<T extends SlideElement>(element: T, fields: TextBoxStyle): T;
export function withTextStyle(element: SlideElement, fields: TextBoxStyle): SlideElement {
  if (element.kind === "text") return { ...element, style: { ...element.style, ...fields } };
  return hasWords(element) ? { ...element, textStyle: { ...element.textStyle, ...fields } } : element;
}

/** The element's words at this font size. The deeper levels of a list keep their proportion to it. */
export function withFontSize<T extends SlideElement>(element: T, fontSize: number): T {
  const { fontSize: before = fontSize, levels } = textStyleOf(element) ?? {};
  if (!levels || before === fontSize) return withTextStyle(element, { fontSize });
  const resized = levels.map((level) =>
    level.fontSize ? { ...level, fontSize: roundToStep((level.fontSize * fontSize) / before, 0.5) } : level,
  );
  return withTextStyle(element, { fontSize, levels: resized });
}
