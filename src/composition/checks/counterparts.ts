// Finds the element of a template that corresponds to an element of a slide. Ids don't help, as agents replace
// elements.

import { maxBy } from "../../base/lists";
import { hasWords, isFixable, textStyleOf } from "../../deck/components/elementWords";
import { frameArea, frameOverlap } from "../../deck/components/geometry";
import type { Frame, ShapeElement, Slide, SlideElement, TextElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { contentTexts, isComponentElement, parseMemberName } from "../templates/templateParts";

export function matchTemplateText(
  text: TextElement,
  slide: Slide,
  template: SlideTemplate,
): TextElement | undefined {
  const boxes = contentTexts(template);
  const ofRole = boxes.filter(({ role }) => role === text.role);
  const inPlace = mostOverlapping(text, ofRole, 0.3) ?? mostOverlapping(text, boxes, 0.6);
  if (inPlace || ofRole.length !== 1) return inPlace;
  // The only box of its role on both sides is the same box, also when it was moved.
  const rivals = elementsOfKind(slide.elements, "text").filter(
    (other) => other.role === text.role && hasWords(other) && isFixable(other) && !isComponentElement(other),
  );
  const scale = frameArea(text) / frameArea(ofRole[0]);
  return rivals.length === 1 && scale >= 0.4 && scale <= 2.5 ? ofRole[0] : undefined;
}

export function matchTemplateShape(shape: ShapeElement, { slide }: SlideTemplate): ShapeElement | undefined {
  const labelled = elementsOfKind(slide.elements, "shape").filter(
    (other) => !isComponentElement(other) && (other.textStyle !== undefined || hasWords(other)),
  );
  return mostOverlapping(shape, labelled, 0.5);
}

/** The member of the same component that stands in the same place. */
export function memberInPlace(member: SlideElement, { slide }: SlideTemplate): SlideElement | undefined {
  const part = componentPart(member);
  // If the number of items differs, a body may lie where the template has a title.
  const playsPart = (other: SlideElement) => !part || (componentPart(other) ?? part) === part;
  const alike = slide.elements.filter(
    (other) =>
      other.groupId === member.groupId &&
      other.kind === member.kind &&
      textStyleOf(other) &&
      playsPart(other),
  );
  return mostOverlapping(member, alike, 0.8);
}

/** A member of the same component that plays the same part, in whichever item. */
export function memberOfSamePart(member: SlideElement, { slide }: SlideTemplate): SlideElement | undefined {
  const part = componentPart(member);
  if (part === undefined) return undefined;
  return slide.elements.find(
    (other) => other.groupId === member.groupId && componentPart(other) === part && hasWords(other),
  );
}

/** Equal for all items, and for all placings of the component. */
function componentPart(member: SlideElement): string | undefined {
  return parseMemberName(member)?.part.replace(/^i\d+\./, "i.");
}

function mostOverlapping<T extends Frame>(frame: Frame, others: readonly T[], least: number): T | undefined {
  const best = maxBy(others, (other) => frameOverlap(frame, other));
  return best && frameOverlap(frame, best) >= least ? best : undefined;
}
