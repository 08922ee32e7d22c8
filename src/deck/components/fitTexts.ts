// Whoever writes on a slide that is built, be it a layout, a template, a component or an agent: its texts are fitted to
// their boxes here.

import { groupBy } from "../../base/lists";
import type { SlideElement } from "../model/schemas";
import { hasWords, textStyleOf, withFontSize, withTextStyle } from "./elementWords";
import { center, isNear } from "./geometry";
import { fitTable } from "./tableFit";
import { fitElementText } from "./textFit";

const SAME_ROW = 12;

export interface FittedTexts {
  elements: SlideElement[];
  /** The ids of the texts and tables that are too long even at 70 % of their size. */
  overflow: string[];
}

/**
 * Boxes of one look that have the same size, or stand side by side, are parts of one row, list or grid: where one text
 * has to be set smaller, the others follow, so that they still look alike.
 */
export function fitTexts(elements: readonly SlideElement[]): FittedTexts {
  const fits = elements.map((element) =>
    element.kind === "table" ? fitTable(element) : fitElementText(withWholeText(element)),
  );
  const alike = groupBy(fits.keys(), (i) => lookOf(elements[i]));
  const sizeAmongParts = (i: number) => {
    const parts = alike
      .get(lookOf(elements[i]))
      ?.filter((other) => isPartOfRow(elements[i], elements[other]));
    const sizes = parts?.flatMap((part) => textStyleOf(fits[part].el)?.fontSize ?? []);
    return sizes?.length ? Math.min(...sizes) : undefined;
  };
  return {
    elements: fits.map(({ el }, i) => {
      const size = hasWords(el) && sizeAmongParts(i);
      return size ? withFontSize(el, size) : el;
    }),
    overflow: fits.flatMap(({ el, overflow }) => (overflow ? el.id : [])),
  };
}

/** Estimates aren't exact, and words change later: what is still too long is drawn smaller instead of being cut off. */
export function withWholeText<T extends SlideElement>(element: T): T {
  return textStyleOf(element)?.autofit === "resize" ? element : withTextStyle(element, { autofit: "shrink" });
}

function lookOf(element: SlideElement): string {
  const { fontSize, fontWeight } = textStyleOf(element) ?? {};
  return [element.kind === "text" ? element.role : element.kind, fontSize, fontWeight].join("|");
}

function isPartOfRow(a: SlideElement, b: SlideElement): boolean {
  if (isNear(a.w, b.w, 0, 1) && isNear(a.h, b.h, 0, 1)) return true;
  const isLevel = isNear(a.y, b.y, 0, SAME_ROW) || isNear(center(a).y, center(b).y, 0, SAME_ROW);
  // The labels of a tracker are as wide as their words.
  const isTracker = a.kind === "text" && a.role === "tracker";
  return isLevel && (isTracker || isNear(a.w, b.w, 0.4, 0)) && isNear(a.h, b.h, 0.4, 0);
}
