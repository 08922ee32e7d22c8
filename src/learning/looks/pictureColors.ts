// If a deck shows a chart only as a picture, the agent has written its colours into the notes of the template's
// placeholder. They are read back here.

import { groupBy } from "../../base/lists";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { byFrequency, mostCommon } from "../statistics";
import { labelKey } from "./chartColors";
import { distinctColors, hexColor } from "./colorTraits";

export function seriesColorsFromPictures(templates: readonly SlideTemplate[]): string[] {
  const lists = notesMatching(templates, /^series colours (#[0-9a-f]{6}(?: #[0-9a-f]{6})*)$/i);
  return distinctColors(byFrequency(lists.flatMap((list) => list.toLowerCase().split(" "))));
}

export function namedColorsFromPictures(templates: readonly SlideTemplate[]): Record<string, string> {
  const pairs = notesMatching(templates, /^named colours (.+)$/i)
    .flatMap((list) => list.split(", "))
    .flatMap((pair) => {
      const [, label = "", written] = /^(.+)=([^=]*)$/.exec(pair) ?? [];
      const color = hexColor(written);
      return color && labelKey(label) ? { label, color } : [];
    });
  return Object.fromEntries(
    [...groupBy(pairs, ({ label }) => labelKey(label)).values()].map((seen) => [
      seen[0].label,
      mostCommon(seen.map(({ color }) => color)) ?? seen[0].color,
    ]),
  );
}

/** The pattern's first group in each placeholder note that matches. */
function notesMatching(templates: readonly SlideTemplate[], pattern: RegExp): string[] {
  return templates
    .flatMap(({ slide }) => elementsOfKind(slide.elements, "placeholder"))
    .flatMap(({ notes }) => notes)
    .flatMap((note) => pattern.exec(note)?.[1] ?? []);
}
