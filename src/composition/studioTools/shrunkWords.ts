import { hasWords, textStyleOf } from "../../deck/components/elementWords";
import type { Deck, SlideElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { drawnTextScale } from "../../slides/render/textBoxHeight";
import { elementName, slideName } from "./deckChanges";

/** Smaller differences in size can't be seen. */
const SEEN_SCALE = 0.95;

/** The texts that a change makes too long for their boxes, so that they are drawn smaller than their size says. */
export function shrunkWords(before: Deck, after: Deck): string[] {
  return after.slides.flatMap((slide) => {
    const old = findSlide(before, slide.id);
    if (slide === old) return [];
    return slide.elements.flatMap((element) => {
      const former = old && findElement(old, element.id);
      if (element === former) return [];
      const size = drawnSize(element, after);
      if (!size || (former && drawnSize(former, before)?.drawn === size.drawn)) return [];
      const words = `is drawn at ${size.drawn} pt instead of ${size.set}, as its words are too long for its box`;
      return [`${slideName(after, slide)}: ${elementName(element)} ${words}`];
    });
  });
}

/** Undefined for words in the size that they are set in. */
function drawnSize(element: SlideElement, { theme }: Deck): { set: number; drawn: number } | undefined {
  const set = textStyleOf(element)?.fontSize ?? theme.bodySize;
  const scale = hasWords(element) ? drawnTextScale(element, theme) : 1;
  return scale < SEEN_SCALE ? { set, drawn: Math.round(2 * set * scale) / 2 } : undefined;
}
