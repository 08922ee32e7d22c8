/*
 * Shrinks a list of slide records in two steps: near-duplicates are folded away first, then the
 * poorest of the remaining slides are dropped. A record is compared by its words with the earlier
 * distinct ones of the same deck and grid. A match is merged into the kept record, which is
 * changed in place and also takes over what the duplicate tells about a highlighted agenda row.
 * That reading rests on translucent panels which cover the rows other than the current one.
 */
import { jaccardIndex } from "../../base/jaccardIndex";
import { collapseSpaces } from "../../base/words";
import { learnAgendaLook } from "../../deck/components/agendaTracker";
import { frameArea, isOnSlide, sharedArea } from "../../deck/components/geometry";
import type { ElementKind, Slide, SlideElement } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import { slidePlainText } from "../library/slideSignature";
import type { SlideDescription } from "./describeSlide";

const DUPLICATE_OVERLAP = 0.9;
const WEIGHTS: Partial<Record<ElementKind, number>> = { chart: 3, table: 3, text: 1 };
const OTHER_WEIGHT = 0.5;

/**
 * Merges slides of a deck with the same look and text into the first of them, whose record lists the others. Of the
 * rest, the `limit` richest are kept, in their order.
 */
export function foldDuplicateSlides<Description extends SlideDescription>(
  records: readonly Description[],
  limit: number,
): { kept: Description[]; duplicates: number; trimmed: number } {
  const distinct: Description[] = [];
  const groups = new Map<string, { record: Description; words: Set<string> }[]>();
  for (const record of records) {
    const key = `${record.signature.grid} ${record.source}`;
    const group = groups.get(key) ?? [];
    groups.set(key, group);
    // A slide without such words gives a null match, which makes an empty set.
    const words = new Set(
      slidePlainText(record.slide)
        .toLowerCase()
        .match(/[\p{L}\p{N}]{3,}/gu),
    );
    // Two slides without words count as the same, as their grids already match. Otherwise 18
    // shared words out of 20 in both together give 0.9 and still fold.
    const twin = group.find(
      (other) => words.size + other.words.size === 0 || jaccardIndex(words, other.words) >= DUPLICATE_OVERLAP,
    );
    if (twin) foldInto(twin.record, record);
    else {
      group.push({ record, words });
      distinct.push(record);
    }
  }
  const kept = richest(distinct, limit);
  return { kept, duplicates: records.length - distinct.length, trimmed: distinct.length - kept.length };
}

/** The highlighted row of an agenda that lays near-white translucent panels over its other rows. */
export function agendaCurrentLabel(slide: Slide): string | undefined {
  const dims = slide.elements.filter(isDim);
  const rows = slide.elements
    .filter((element) => isOnSlide(element) && element.y > 100 && !dims.includes(element))
    .filter((element) => element.kind !== "text" || element.role !== "title")
    .map((element) => ({ element, label: collapseSpaces(elementPlainText(element)) }))
    .filter(({ label }) => label.length >= 3 && label.length <= 60);
  // With three of four rows under a panel, one is clear. The floor of 1 keeps an element without
  // area, which shares nothing, from counting as covered.
  const clear = rows.filter(({ element }) =>
    dims.every((dim) => sharedArea(element, dim) < Math.max(1, frameArea(element)) / 2),
  );
  // Without panels every row is clear, so there is no highlight to report.
  return clear.length < rows.length ? clear[0]?.label : undefined;
}

function foldInto(kept: SlideDescription, { index, slide }: SlideDescription): void {
  kept.also.push(index);
  const label = agendaCurrentLabel(slide);
  if (label) kept.agendaCurrent[index] = label;
  const look = kept.agendaLook ?? learnAgendaLook(kept.slide.elements, slide.elements);
  if (look) kept.agendaLook = look;
}

function richest<Description extends SlideDescription>(records: Description[], limit: number): Description[] {
  if (records.length <= limit) return records;
  const weighed = records.map((record) => ({
    record,
    weight: record.slide.elements.reduce((sum, { kind }) => sum + (WEIGHTS[kind] ?? OTHER_WEIGHT), 0),
  }));
  // Sorting is stable, so at equal weight the earlier slide stays. A chart, two texts and a shape
  // weigh 3 + 2 + 0.5 = 5.5.
  const staying = new Set(
    weighed
      .sort((a, b) => b.weight - a.weight)
      .slice(0, limit)
      .map(({ record }) => record),
  );
  // Filtering the original list restores its order, which the sort by weight lost.
  return records.filter((record) => staying.has(record));
}

function isDim(element: SlideElement): boolean {
  if (element.kind !== "shape" || frameArea(element) < 6000) return false;
  const match = /^rgba\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*,\s*([\d.]+)\s*\)$/.exec(element.fill);
  if (!match) return false;
  const [red, green, blue, alpha] = match.slice(1).map(Number);
  return Math.min(red, green, blue) >= 235 && alpha < 0.95;
}
