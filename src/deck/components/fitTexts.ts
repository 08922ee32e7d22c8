// Whoever writes on a slide that is built, be it a layout, a template, a component or an agent: its texts are fitted to
// their boxes here.

import { groupBy } from "../../base/lists";
import type { SlideElement } from "../model/schemas";
import { hasWords, textStyleOf, withTextStyle } from "./elementWords";
import { fitTable } from "./tableFit";
import { fitElementText } from "./textFit";

export interface FittedTexts {
  elements: SlideElement[];
  /** The ids of the texts and tables that are too long even at 70 % of their size. */
  overflow: string[];
}

/**
 * Boxes of the same size and look are parts of one row, list or grid: where one text has to be set smaller, the others
 * follow, so that they still look alike.
 */
export function fitTexts(elements: readonly SlideElement[]): FittedTexts {
  const fits = elements.map((element) =>
    element.kind === "table" ? fitTable(element) : fitElementText(withWholeText(element)),
  );
  const rows = groupBy(fits.keys(), (i) => likeness(elements[i]));
  const sizeInRow = (i: number) => {
    const sizes = rows
      .get(likeness(elements[i]))
      ?.flatMap((part) => textStyleOf(fits[part].el)?.fontSize ?? []);
    return sizes?.length ? { fontSize: Math.min(...sizes) } : {};
  };
  return {
    elements: fits.map(({ el }, i) => (hasWords(el) ? withTextStyle(el, sizeInRow(i)) : el)),
    overflow: fits.flatMap(({ el, overflow }) => (overflow ? el.id : [])),
  };
}

/** Estimates aren't exact, and words change later: what is still too long is drawn smaller instead of being cut off. */
export function withWholeText<T extends SlideElement>(element: T): T {
  return textStyleOf(element)?.autofit === "resize" ? element : withTextStyle(element, { autofit: "shrink" });
}

/** Equal for texts that were meant to look alike. */
function likeness(element: SlideElement): string {
  const { fontSize, fontWeight } = textStyleOf(element) ?? {};
  const role = element.kind === "text" ? element.role : element.kind;
  return [role, Math.round(element.w), Math.round(element.h), fontSize, fontWeight].join("|");
}
