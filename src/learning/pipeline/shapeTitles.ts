// Some authors type a slide's title into a shape. Every stage looks for a text of role "title", so such a shape is
// filed as a band with a title on it, which is how a filled title placeholder is imported.

import { maxBy } from "../../base/lists";
import { frameOf, frameOverlap } from "../../deck/components/geometry";
import {
  type ShapeElement,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type TextElement,
  type TextRole,
} from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { fontSizeOf, isTextBearing, isTitleText } from "../chrome/chromeTraits";

const LEAST_TITLE_SIZE = 18;
const LEAST_TITLE_WIDTH = 0.5 * SLIDE_WIDTH;
const MOST_TITLE_HEIGHT = 0.25 * SLIDE_HEIGHT;
/** The intersection over union from which a shape stands in a title's place. */
const SAME_PLACE = 0.8;

/** The slides of one deck. Those that need no change are returned as they are. */
export function withShapeTitles(slides: readonly Slide[]): Slide[] {
  const declaredTitles = slides.flatMap(({ elements }) => elements.filter(isDeclaredTitle));
  const isInTitlePlace = (shape: ShapeElement) =>
    declaredTitles.some((title) => frameOverlap(title, shape) >= SAME_PLACE);
  return slides.map((slide) => {
    const { elements } = slide;
    if (elements.some(isDeclaredTitle)) return slide;
    const bands = elementsOfKind(elements, "shape").filter(canHoldTitle);
    const isAloneWithWords = (shape: ShapeElement) =>
      elements.every((other) => other === shape || other.layer === "master" || !isTextBearing(other));
    const band = maxBy(bands.filter(isInTitlePlace), fontSizeOf) ?? bands.find(isAloneWithWords);
    if (band) return { ...slide, elements: elements.flatMap((element) => retitled(element, band)) };
    const isBoxLabel = (element: SlideElement) => isTitleText(element) && isInNarrowBox(element, elements);
    if (!elements.some(isBoxLabel)) return slide;
    return {
      ...slide,
      elements: elements.map((element) => (isBoxLabel(element) ? asBody(element) : element)),
    };
  });
}

/** The shape without its words, and a text box on it that has them. */
export function withOwnText(shape: ShapeElement, role: TextRole): [ShapeElement, TextElement] {
  const { text = "", textStyle, ...bare } = shape;
  const words: TextElement = {
    id: `${shape.id}-${role}`,
    kind: "text",
    ...frameOf(shape),
    role,
    text,
    style: { align: "center", valign: "middle", fontWeight: 400, ...textStyle },
  };
  return [bare, words];
}

/** Any other title is the importer's guess. */
function isDeclaredTitle(element: SlideElement): boolean {
  return element.kind === "text" && (element.ph?.type === "title" || element.ph?.type === "ctrTitle");
}

function canHoldTitle(shape: ShapeElement): boolean {
  const isBand = shape.shape === "rect" && shape.w >= LEAST_TITLE_WIDTH && shape.h <= MOST_TITLE_HEIGHT;
  return isBand && shape.layer !== "master" && isTextBearing(shape) && fontSizeOf(shape) >= LEAST_TITLE_SIZE;
}

/** The largest words near the top may also be those of a drawing's first box. */
function isInNarrowBox(title: SlideElement, elements: readonly SlideElement[]): boolean {
  const isBox = (element: SlideElement) =>
    element.kind === "shape" && element.layer !== "master" && frameOverlap(element, title) >= SAME_PLACE;
  return title.w < LEAST_TITLE_WIDTH / 2 && elements.some(isBox);
}

function asBody(element: SlideElement): SlideElement {
  return element.kind === "text" ? { ...element, role: "body" } : element;
}

function retitled(element: SlideElement, band: ShapeElement): SlideElement[] {
  if (isTitleText(element)) return [asBody(element)];
  return element === band ? withOwnText(band, "title") : [element];
}
