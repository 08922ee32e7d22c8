// How alike two slides are laid out, whatever they say.

import { maxBy } from "../../base/lists";
import { type SlideDescription, slideBackgroundTone } from "../../composition/classify/describeSlide";
import { frameArea, frameOf, frameOverlap, isOnSlide, SLIDE_AREA } from "../../deck/components/geometry";
import type { Frame, SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { isFullSlide } from "../chrome/chromeTraits";

interface SlideOutline {
  background: string;
  charts: number;
  tables: number;
  /** The largest first. */
  boxes: Frame[];
}

/** Smaller elements hardly shape a layout. */
export const LEAST_BOX_AREA = 0.012 * SLIDE_AREA;
const MOST_BOXES = 24;
/** Least intersection over union of two frames that count as the same part. */
export const LEAST_BOX_MATCH = 0.3;
const SAME_LAYOUT_BONUS = 0.1;
/** Slides on different PowerPoint layouts are alike only from this box score. */
const DIFFERENT_LAYOUT_FLOOR = 0.9;
const MOST_REPRESENTATIVE_CANDIDATES = 40;

const outlines = new WeakMap<SlideDescription, SlideOutline>();

/** From 0 to 1. A loose comparison ignores the numbers of charts and tables, and differences of layout. */
export function slideSimilarity(a: SlideDescription, b: SlideDescription, loose = false): number {
  const ours = outlineOf(a);
  const theirs = outlineOf(b);
  if (ours.background !== theirs.background) return 0;
  if (!loose && (ours.charts !== theirs.charts || ours.tables !== theirs.tables)) return 0;
  const score = boxOverlapScore(ours.boxes, theirs.boxes);
  if (!a.slide.layoutId || !b.slide.layoutId) return score;
  if (a.slide.layoutId === b.slide.layoutId) return Math.min(1, score + SAME_LAYOUT_BONUS);
  return loose || score >= DIFFERENT_LAYOUT_FLOOR ? score : 0;
}

/** The slide that is most like the others. The list must not be empty. */
export function representativeSlide<T extends SlideDescription>(slides: readonly T[]): T {
  if (slides.length <= 2) return slides[0];
  const candidates = slides.slice(0, MOST_REPRESENTATIVE_CANDIDATES);
  const likeness = (slide: T) => candidates.reduce((sum, other) => sum + slideSimilarity(slide, other), 0);
  return maxBy(candidates, likeness) ?? slides[0];
}

function outlineOf(description: SlideDescription): SlideOutline {
  const known = outlines.get(description);
  if (known) return known;
  const { elements } = description.slide;
  const outline = {
    background: backgroundKey(description),
    charts: elementsOfKind(elements, "chart").length,
    tables: elementsOfKind(elements, "table").length,
    boxes: elements
      .filter(isBox)
      .map(frameOf)
      .sort((a, b) => frameArea(b) - frameArea(a))
      .slice(0, MOST_BOXES),
  };
  outlines.set(description, outline);
  return outline;
}

function backgroundKey({ slide, theme }: SlideDescription): string {
  const cover = slide.elements.find(
    (element) =>
      isFullSlide(element) && (element.kind === "image" || element.kind === "shape") && !isRuleLine(element),
  );
  if (!cover) return slide.background ?? slideBackgroundTone(slide, theme);
  return cover.kind === "shape" && !cover.fillImage ? cover.fill : "photo";
}

function isBox(element: SlideElement): boolean {
  if (!isOnSlide(element) || element.layer === "master" || isRuleLine(element)) return false;
  return !isFullSlide(element) && frameArea(element) >= LEAST_BOX_AREA;
}

/** A line without a head; an arrow has a meaning of its own. */
export function isRuleLine(element: SlideElement): boolean {
  return element.kind === "shape" && element.shape === "line";
}

/** The share of both slides' box area that has a match on the other slide, weighted by how good the match is. */
function boxOverlapScore(a: readonly Frame[], b: readonly Frame[]): number {
  if (a.length === 0 && b.length === 0) return 1;
  const total = [...a, ...b].reduce((sum, box) => sum + frameArea(box), 0);
  return (matchedArea(a, b) + matchedArea(b, a)) / total;
}

function matchedArea(boxes: readonly Frame[], others: readonly Frame[]): number {
  let area = 0;
  for (const box of boxes) {
    let best = 0;
    for (const other of others) best = Math.max(best, frameOverlap(box, other));
    if (best >= LEAST_BOX_MATCH) area += frameArea(box) * best;
  }
  return area;
}
