import { sharedArea } from "../../deck/components/geometry";
import type { ComponentKindId } from "../../deck/components/kinds";
import { fitElementText } from "../../deck/components/textFit";
import type { DeckOp } from "../../deck/deckOps";
import type { Frame, Slide, SlideElement, TextElement } from "../../deck/model/schemas";
import { isComponentElement } from "../templates/templateParts";

/** These are drawn over what they mark. */
const MARKS: readonly ComponentKindId[] = ["highlight-frame", "estimate-box", "annotation-arrow", "tag-pill"];
const GAP = 16;
/** A text that would keep less of its height isn't made room in, but covered: the agent wants it elsewhere. */
const LEAST_REST = 0.4;

/** What is placed on the head or foot of a text, such as a takeaway under a list, gets room of its own there. */
export function roomForComponentOps(slide: Slide, kind: ComponentKindId, frame: Frame): DeckOp[] {
  if (MARKS.includes(kind)) return [];
  return slide.elements.filter(canGiveWay).flatMap((text): DeckOp[] => {
    const rest = restOf(text, frame);
    if (!rest) return [];
    const { style } = fitElementText({ ...text, ...rest }).el;
    return [{ op: "updateElement", slideId: slide.id, elementId: text.id, patch: { ...rest, style } }];
  });
}

function canGiveWay(element: SlideElement): element is TextElement {
  return (
    element.kind === "text" &&
    (element.role === "bullets" || element.role === "body") &&
    !element.edited &&
    !element.locked &&
    element.layer !== "master" &&
    !isComponentElement(element)
  );
}

/** Undefined if the text is clear of the frame, or mostly covered by it. */
function restOf(text: TextElement, frame: Frame): Pick<Frame, "y" | "h"> | undefined {
  if (sharedArea(text, frame) === 0) return undefined;
  const { y, h } = text;
  const above = frame.y - GAP - y;
  const below = y + h - (frame.y + frame.h + GAP);
  if (Math.max(above, below) < LEAST_REST * h) return undefined;
  return above >= below ? { y, h: above } : { y: y + h - below, h: below };
}
