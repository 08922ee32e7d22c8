// Derives content areas from a PowerPoint layout alone, without any slide.

import type { SlideKindId } from "../../composition/slideKinds";
import { byTopThenLeft, frameArea } from "../../deck/components/geometry";
import type { LayoutPlaceholder } from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";

const LEAST_HEIGHT = 18;
const LEAST_AREA = 4000;
/** Boxes whose left edges are no further apart stand in one column. */
const SAME_COLUMN = 60;

/** The boxes for text and other content, in reading order. Tiny ones hold captions. */
export function contentPlaceholders({ placeholders }: StyleLayout): LayoutPlaceholder[] {
  return placeholders
    .filter(({ role, frame }) => role === "body" && frame.h >= LEAST_HEIGHT && frameArea(frame) >= LEAST_AREA)
    .sort((a, b) => byTopThenLeft(a.frame, b.frame));
}

/** Nothing about a slide can be derived from such a layout. */
export function isBlankLayout(layout: StyleLayout): boolean {
  return (
    !layout.placeholders.some(({ role }) => role === "title") && contentPlaceholders(layout).length === 0
  );
}

export function layoutKind(layout: StyleLayout): SlideKindId {
  const columns = new Set(contentPlaceholders(layout).map(({ frame }) => Math.round(frame.x / SAME_COLUMN)));
  return (["other", "text-page", "two-column"] as const)[columns.size] ?? "three-column";
}
