import { createPause } from "../../base/pause";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isOnSlide } from "../../deck/components/geometry";
import type { ImageElement, SlideElement } from "../../deck/model/schemas";
import { chromeSignature, isSamePlace, PLACE_TOLERANCE, plainText } from "./chromeTraits";

export type ChromeRole = "page" | "tag" | "title" | "kicker" | "tracker" | "source" | "footnote" | "content";

/** Elements of one deck that have the same look and place, one from each slide. */
export interface RecurringGroup {
  id: number;
  /** The element and slide that the group began with. */
  first: SlideElement;
  firstSlide: SlideDescription;
  signature: string;
  /** The first element lies on the master layer. */
  layer: boolean;
  byslide: Map<SlideDescription, SlideElement>;
  /** Present only for texts that recur often enough. */
  role?: ChromeRole;
}

export interface PictureSighting {
  slide: SlideDescription;
  element: ImageElement;
}

/** Elements are compared by identity: pass those of the slides that the result was made from. */
export interface ChromeResult {
  groups: RecurringGroup[];
  groupOf: Map<SlideElement, RecurringGroup>;
  /** Pictures of all decks outside the master layer, by `pictureKey`. */
  pictures: Map<string, PictureSighting[]>;
}

/** Sorts the elements of one deck's slides into new groups, which it adds to `chrome` and returns. */
export async function groupRecurringElements(
  deck: readonly SlideDescription[],
  { groups, groupOf }: ChromeResult,
): Promise<RecurringGroup[]> {
  const pause = createPause();
  const earlierCount = groups.length;
  // A slide may hold thousands of like shapes; only the groups of the neighbouring columns can take one.
  const byColumn = new Map<string, RecurringGroup[]>();
  for (const slide of deck) {
    const { elements } = slide.slide;
    // Footers join those of their own height first, or a footnote above one would take its place.
    const turns = [true, false].flatMap((staysLevel) => elements.map((element) => ({ element, staysLevel })));
    for (const { element, staysLevel } of turns) {
      const signature = isOnSlide(element) ? chromeSignature(element) : undefined;
      if (signature === undefined || groupOf.has(element)) continue;
      const column = Math.floor(element.x / PLACE_TOLERANCE);
      const takesElement = ({ byslide, first }: RecurringGroup) =>
        isSamePlace(first, element) &&
        (!staysLevel || Math.abs(first.y - element.y) <= PLACE_TOLERANCE) &&
        !byslide.has(slide);
      let [group] = [column - 1, column, column + 1]
        .flatMap((near) => byColumn.get(`${near}|${signature}`)?.find(takesElement) ?? [])
        .sort((a, b) => a.id - b.id);
      if (!group && staysLevel) continue;
      if (!group) {
        const layer = element.layer === "master";
        group = {
          id: groups.length,
          first: element,
          firstSlide: slide,
          signature,
          layer,
          byslide: new Map(),
        };
        groups.push(group);
        const key = `${column}|${signature}`;
        byColumn.set(key, [...(byColumn.get(key) ?? []), group]);
      }
      group.byslide.set(slide, element);
      groupOf.set(element, group);
    }
    await pause();
  }
  return groups.slice(earlierCount);
}

export function groupElements({ byslide }: RecurringGroup): SlideElement[] {
  return [...byslide.values()];
}

/** The group's texts in slide order, without the empty ones. */
export function groupTexts(group: RecurringGroup): string[] {
  return groupElements(group)
    .map(plainText)
    .filter((text) => text !== "");
}
