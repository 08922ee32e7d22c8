// Chrome is what recurs with the same look at the same place on a deck's slides: logos, rules, panels, page numbers,
// trackers, source lines. Elements are grouped by geometry alone (`recurringGroups`), the groups of texts get roles
// (`chromeRoles`), and a slide template takes its master elements from them (`masterChrome`). None of it is stored.

import { errorMessage } from "../../base/errorMessage";
import { groupBy } from "../../base/lists";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isJudgeUnavailable, type Judge } from "../../composition/judge/judgeTypes";
import { isOnSlide } from "../../deck/components/geometry";
import type { SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import {
  correctRoles,
  type DoubtfulGroup,
  deservesRole,
  evidentRole,
  guessChromeRole,
  judgeRoles,
} from "./chromeRoles";
import { isFullSlide, isTextBearing, pictureKey } from "./chromeTraits";
import { type ChromeResult, groupRecurringElements, type PictureSighting } from "./recurringGroups";

export async function detectChrome(
  slides: readonly SlideDescription[],
  { judge, log }: { judge?: Judge; log?: (line: string) => void } = {},
): Promise<ChromeResult> {
  const pictures = groupBy(slides.flatMap(ownPictures), ({ element }) => pictureKey(element.src));
  const chrome: ChromeResult = { groups: [], groupOf: new Map(), pictures };
  const doubtful: DoubtfulGroup[] = [];
  for (const deck of groupBy(slides, ({ source }) => source).values()) {
    for (const group of await groupRecurringElements(deck, chrome)) {
      if (!deservesRole(group, deck.length)) continue;
      const role = evidentRole(group);
      group.role = role ?? guessChromeRole(group.first);
      if (!role) doubtful.push({ group, deckSize: deck.length });
    }
  }
  if (judge?.available) {
    await judgeRoles(judge, doubtful).catch((error) => {
      if (!isJudgeUnavailable(error)) log?.(`chrome: ${errorMessage(error)}`);
    });
  }
  correctRoles(chrome.groups);
  return chrome;
}

/** Whether the element belongs to the layout, not to the slide's content. `deckSize` counts reference slides. */
export function isChromeElement({ groupOf }: ChromeResult, element: SlideElement, deckSize: number): boolean {
  if (element.layer === "master" || !isOnSlide(element) || isFullSlide(element)) return true;
  const group = groupOf.get(element);
  if (!group) return false;
  if (group.role === "page" || group.role === "tag") return true;
  return !isTextBearing(element) && group.byslide.size >= Math.max(3, 0.6 * deckSize);
}

function ownPictures(slide: SlideDescription): PictureSighting[] {
  return elementsOfKind(slide.slide.elements, "image")
    .filter((element) => isOnSlide(element) && element.layer !== "master")
    .map((element) => ({ slide, element }));
}
