// A template's chrome is its master layer: rules, logos, page numbers, running labels. A slide must keep all of it.

import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { cutText } from "../../base/words";
import { frameOf } from "../../deck/components/geometry";
import {
  type Frame,
  newId,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
} from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import {
  findRunningLabels,
  isPageNumberText,
  isRunningLabel,
  type RunningLabels,
} from "../templates/runningLabels";
import type { StyleFinding } from "./styleFindings";

/**
 * Checks that each visible master element of the template has a counterpart on the slide, in the
 * same place and size. Every original claims its nearest copy, which then leaves `unmatched`, so
 * that one slide element can't stand in for two originals. An original without a copy yields a
 * finding that adds it, and a displaced copy one that sets its frame back.
 */
export function checkChrome(slide: Slide, template: SlideTemplate, style: Style): StyleFinding[] {
  const unmatched = new Set(slide.elements.filter(({ layer }) => layer === "master"));
  const labels = findRunningLabels(style);
  return template.slide.elements.filter(isChrome).flatMap((original): StyleFinding[] => {
    // `maxBy` takes the largest value, so the negated distance selects the nearest candidate.
    const copy = maxBy(
      [...unmatched].filter((element) => isCopyOf(element, original, labels)),
      ({ x, y }) => -Math.hypot(x - original.x, y - original.y),
    );
    const about = { area: "chrome", property: chromeName(original) } as const;
    if (!copy) {
      // The added element needs an id of its own. The finding carries the original's id, as the
      // slide has no element to point to.
      const add = { ...plainCopy(original), id: newId(original.kind.slice(0, 2)) };
      return [{ elementId: original.id, ...about, expected: "present", actual: "missing", fix: { add } }];
    }
    unmatched.delete(copy);
    // A copy 1.5 to the right passes, one 3 to the right is reported. Sizes have the tighter
    // limit.
    if (differBy(copy, original, ["x", "y"]) <= 2 && differBy(copy, original, ["w", "h"]) <= 1) return [];
    const [expected, actual] = [original, copy].map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`);
    return [{ elementId: copy.id, ...about, expected, actual, fix: { set: frameOf(original) } }];
  });
}

function isChrome(element: SlideElement): boolean {
  const { x, y, w, h } = element;
  // An element that merely touches the slide's edge from outside, as with x + w = 0, isn't
  // visible.
  const isVisible = x + w > 0 && x < SLIDE_WIDTH && y + h > 0 && y < SLIDE_HEIGHT;
  return element.layer === "master" && isVisible && (element.kind !== "text" || element.text.trim() !== "");
}

function isCopyOf(element: SlideElement, original: SlideElement, labels: RunningLabels): boolean {
  // A width of 200 may differ by 20, while a rule 1 high still gets the minimum of 3.
  const hasSize = (["w", "h"] as const).every(
    (side) => Math.abs(element[side] - original[side]) <= Math.max(3, original[side] / 10),
  );
  if (element.kind !== original.kind || !hasSize) return false;
  if (element.kind === "shape" && original.kind === "shape") return element.shape === original.shape;
  if (element.kind !== "text" || original.kind !== "text") return true;
  // Equal text matches at whatever distance, so a moved label is reported as displaced, not
  // missing. Texts that differ, such as page numbers 3 and 12, match only within 4 of the
  // original's place.
  if (element.text.trim() === original.text.trim()) return true;
  const both = [element, original];
  return (
    differBy(element, original, ["x", "y"]) <= 4 &&
    (both.every(({ text }) => isPageNumberText(text)) || both.every((text) => isRunningLabel(labels, text)))
  );
}

function chromeName(element: SlideElement): string {
  if (element.kind === "text") return cutText(element.text.trim(), 20);
  // A shape of 600x2 is called a rule, going by its shorter side.
  return element.kind === "shape" && Math.min(element.w, element.h) < 6 ? "rule" : element.kind;
}

function differBy(a: Frame, b: Frame, sides: readonly (keyof Frame)[]): number {
  // The largest difference counts, so a limit on the result holds for every side given.
  return Math.max(...sides.map((side) => Math.abs(a[side] - b[side])));
}
