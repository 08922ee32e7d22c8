// Pictures are too long for what an agent reads. Each is replaced by a mark, which is resolved when the agent sends the
// element back.

import type { Deck, SlideElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";

/** An element for an agent to read: `mark` replaces its picture. */
export function readableElement(element: SlideElement, mark = `[picture ${element.id}]`): SlideElement {
  if (element.kind === "image") return { ...element, src: mark };
  return element.kind === "shape" && element.fillImage ? { ...element, fillImage: mark } : element;
}

/** The fields of an element with marks replaced by their pictures. `refuse` is called for what is no picture. */
export function withStoredPictures(
  fields: Readonly<Record<string, unknown>>,
  deck: Deck,
  slideId: string,
  refuse: (reason: string) => never,
): Readonly<Record<string, unknown>> {
  const slide = findSlide(deck, slideId);
  // An id may stand on several slides.
  const slides = slide ? [slide, ...deck.slides] : deck.slides;
  const stored = (mark: string) => {
    const id = /^\[picture (.*)\]$/s.exec(mark)?.[1] ?? "";
    const sources = slides.map((each) => pictureOf(findElement(each, id)));
    return (
      sources.find(Boolean) ??
      refuse(
        `"${mark}" is no picture of this deck. One is named as get_slide names it, such as "[picture im-1]"`,
      )
    );
  };
  const marked = ["src", "fillImage"].flatMap((name) => {
    const value = fields[name];
    return typeof value !== "string" || value.startsWith("data:image/") ? [] : [[name, stored(value)]];
  });
  return marked.length > 0 ? { ...fields, ...Object.fromEntries(marked) } : fields;
}

function pictureOf(element: SlideElement | undefined): string | undefined {
  if (element?.kind === "image") return element.src;
  return element?.kind === "shape" ? element.fillImage : undefined;
}
