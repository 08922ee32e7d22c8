// The look of sub-points on a template. A single slide may use none, or be the deck's fullest.

import { withFontSize } from "../../deck/components/elementWords";
import { parseBulletLine } from "../../deck/model/bullets";
import type { TextBoxStyle, TextElement, TextLevel } from "../../deck/model/schemas";
import { steppedLevels } from "../looks/textLooks";
import { mostCommon } from "../statistics";

/** Levels below the first that a master describes. */
const DEEPER_LEVELS = [1, 2, 3, 4];

/**
 * Each level looks as on the slides that use it or, unless two of these agree, as in the layout's placeholder. Sizes keep
 * their proportion to that of the first level, which is the box's.
 */
export function usualBulletLevels(
  box: TextElement,
  counterparts: readonly TextElement[],
  described: TextBoxStyle | undefined,
): TextLevel[] | undefined {
  const { fontSize } = box.style;
  const levelsOf = (style: TextBoxStyle | undefined) =>
    (style && fontSize ? withFontSize({ ...box, style }, fontSize).style : style)?.levels ?? [];
  const inLayout = levelsOf(described);
  const seen = counterparts.map(({ text, style }) => {
    const depths = text.split("\n").flatMap((line) => (line.trim() ? parseBulletLine(line).level : []));
    // If no line stands on the first level, the box has the look of the highest that is used.
    const highest = Math.min(...depths);
    const levels = levelsOf(style);
    return DEEPER_LEVELS.map((step) =>
      depths.includes(highest + step) ? levels.at(highest + step - 1) : undefined,
    );
  });

  const usual: TextLevel[] = [];
  let sizeAbove = fontSize;
  for (const [i] of DEEPER_LEVELS.entries()) {
    const looks = seen.flatMap((levels) => levels[i] ?? []);
    const keys = looks.map((look) => JSON.stringify(look));
    const common = keys.indexOf(mostCommon(keys) ?? "");
    const isShared = keys.lastIndexOf(keys[common]) > common;
    const look = (isShared ? looks.at(common) : inLayout.at(i)) ?? looks.at(0);
    if (!look) break;
    const size = look.fontSize ?? fontSize;
    if (size && sizeAbove) sizeAbove = Math.min(size, sizeAbove);
    usual.push({ ...look, fontSize: sizeAbove === fontSize ? undefined : sizeAbove });
  }
  return usual.length > 0 ? steppedLevels(usual, box.style) : undefined;
}
