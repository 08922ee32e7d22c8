import { hasWords, textStyleOf } from "../../deck/components/elementWords";
import { sharedArea } from "../../deck/components/geometry";
import type { Deck, Slide, SlideElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { drawnTextScale } from "../../slides/render/textBoxHeight";
import { elementName, slideName } from "./deckChanges";

/** Smaller differences in size can't be seen. */
const SEEN_SCALE = 0.95;

/**
 * The texts that a change makes too long: they are drawn smaller than their size says, or have grown into what stands
 * below them.
 */
export function textFaults(before: Deck, after: Deck): string[] {
  return after.slides.flatMap((slide) => {
    const old = findSlide(before, slide.id);
    if (slide === old) return [];
    return slide.elements.flatMap((element) => {
      const former = old && findElement(old, element.id);
      if (element === former || !hasWords(element)) return [];
      const size = drawnSize(element, after);
      const isShrunk = size && (!former || drawnSize(former, before)?.drawn !== size.drawn);
      const reached = former && former.h < element.h ? reachedBy(element, former, slide) : undefined;
      const faults = [
        isShrunk &&
          `is drawn at ${size.drawn} pt instead of ${size.set}, as its words are too long for its box`,
        reached && `now reaches into ${elementName(reached)}: shorten it, or make room`,
      ];
      return faults.flatMap((fault) =>
        fault ? `${slideName(after, slide)}: ${elementName(element)} ${fault}` : [],
      );
    });
  });
}

function reachedBy(grown: SlideElement, former: SlideElement, { elements }: Slide): SlideElement | undefined {
  return elements.find(
    (other) => other.id !== grown.id && sharedArea(other, former) === 0 && sharedArea(other, grown) > 0,
  );
}

/** Undefined for words in the size that they are set in. */
function drawnSize(element: SlideElement, { theme }: Deck): { set: number; drawn: number } | undefined {
  const set = textStyleOf(element)?.fontSize ?? theme.bodySize;
  const scale = hasWords(element) ? drawnTextScale(element, theme) : 1;
  return scale < SEEN_SCALE ? { set, drawn: Math.round(2 * set * scale) / 2 } : undefined;
}
