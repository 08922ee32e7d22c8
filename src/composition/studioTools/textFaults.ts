import { hasWords, textStyleOf } from "../../deck/components/elementWords";
import { sharedArea } from "../../deck/components/geometry";
import type { Deck, Slide, SlideElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { drawnTextScale, growsWithText, textHeight } from "../../slides/render/textBoxHeight";
import { elementName, slideName } from "./deckChanges";

/** Smaller differences in size can't be seen. */
const SEEN_SCALE = 0.95;
/** In points. The room below a line's letters may be missing. */
const SEEN_CUT = 6;

/**
 * The texts and tables that a change makes too long: they are drawn smaller than their size says, are cut off, or have
 * grown into what stands below them.
 */
export function textFaults(before: Deck, after: Deck): string[] {
  return after.slides.flatMap((slide) => {
    const old = findSlide(before, slide.id);
    if (slide === old) return [];
    return slide.elements.flatMap((element) => {
      const former = old && findElement(old, element.id);
      if (element === former || !(hasWords(element) || element.kind === "table")) return [];
      const size = drawnSize(element, after);
      const isShrunk = size && (!former || drawnSize(former, before)?.drawn !== size.drawn);
      const isCut = cutHeight(element, after) > 0 && (!former || cutHeight(former, before) === 0);
      const grown = withAddedRows(element, former);
      const reached = former && former.h < grown.h ? reachedBy(grown, former, slide) : undefined;
      const faults = [
        isShrunk &&
          `is drawn at ${size.drawn} pt instead of ${size.set}, as its words are too long for its box`,
        isCut && "is cut off: its box is too low for its words",
        reached && `now reaches into ${elementName(reached)}: shorten it, or make room`,
      ];
      return faults.flatMap((fault) =>
        fault ? `${slideName(after, slide)}: ${elementName(element)} ${fault}` : [],
      );
    });
  });
}

/** Tables are drawn as high as their rows need, whatever their frame says. */
function withAddedRows(element: SlideElement, former: SlideElement | undefined): SlideElement {
  if (element.kind !== "table" || former?.kind !== "table") return element;
  const needed = (former.h * element.rows.length) / former.rows.length;
  return needed > element.h ? { ...element, h: needed } : element;
}

function reachedBy(grown: SlideElement, former: SlideElement, { elements }: Slide): SlideElement | undefined {
  return elements.find(
    (other) => other.id !== grown.id && sharedArea(other, former) === 0 && sharedArea(other, grown) > 0,
  );
}

/** By how much a box is too low for its text, where that isn't drawn smaller instead. */
function cutHeight(element: SlideElement, { theme }: Deck): number {
  if (element.kind !== "text" || !growsWithText(element)) return 0;
  const { inset, wrap, autofit } = element.style;
  // These words run out of their box, where they are still seen.
  if (inset || wrap === false || autofit === "resize") return 0;
  const missing = textHeight(element, theme) - element.h;
  return missing > SEEN_CUT ? missing : 0;
}

/** Undefined for words in the size that they are set in. */
function drawnSize(element: SlideElement, { theme }: Deck): { set: number; drawn: number } | undefined {
  const set = textStyleOf(element)?.fontSize ?? theme.bodySize;
  const scale = hasWords(element) ? drawnTextScale(element, theme) : 1;
  return scale < SEEN_SCALE ? { set, drawn: Math.round(2 * set * scale) / 2 } : undefined;
}
