import { collapseSpaces } from "../../base/words";
import { WeightedCounter } from "../statistics";

export interface TemplatedSlide {
  templateId: string;
  kind: string;
  title: string;
}

/** A title without its numbering, such as "2. " or "Section B) ". */
export function cleanSectionTitle(title: string): string {
  return collapseSpaces(title.replace(/^\s*(?:section\s*)?[a-z\d]{1,2}[.)]\s+/i, "")).slice(0, 60);
}

/** 2 for a title numbered like "2.1.", 1 for one like "2. ", else 0. */
function dividerNumberLevel(title: string): 0 | 1 | 2 {
  const text = title
    .replace(/[\u200b-\u200f\u2060\ufeff]/g, "")
    .trim()
    .replace(/^section\s*/i, "");
  if (/^\d+\s*[.)]\s*(?:[a-z]|\d+)\s*[.)]/i.test(text)) return 2;
  return /^\d+\s*[.)]\s/.test(text) ? 1 : 0;
}

/** The templates of one deck's dividers that open sub-sections: by their numbering, or by following other dividers. */
export function subsectionDividers(slides: readonly TemplatedSlide[]): Set<string> {
  /** By template: the number of titles of level 2 minus those of level 1. */
  const numbering = new WeightedCounter<string>();
  const successions: { before: string; after: string }[] = [];
  for (const [i, { templateId, kind, title }] of slides.entries()) {
    if (kind !== "section-divider") continue;
    numbering.add(templateId, [0, -1, 1][dividerNumberLevel(title)]);
    const previous = slides[i - 1];
    if (previous?.kind === kind && previous.templateId !== templateId) {
      successions.push({ before: previous.templateId, after: templateId });
    }
  }

  const found = new Set(numbering.ranked().filter((id) => numbering.weightOf(id) > 0));
  const timesAfter = (after: string, before: string) =>
    successions.filter((pair) => pair.after === after && pair.before === before).length;
  for (const { before, after } of successions) {
    const isNumbered = numbering.weightOf(after) !== 0;
    if (!isNumbered && !found.has(before) && timesAfter(after, before) > timesAfter(before, after))
      found.add(after);
  }
  return found;
}
