import type { Slide, SlideElement } from "../../deck/model/schemas";

/** The slide with its number in place of "{page}" and the number of slides in place of "{pages}". */
export function fillPageTokens(slide: Slide, n: number | string, total: number): Slide {
  const fill = (text: string) => text.replaceAll("{page}", String(n)).replaceAll("{pages}", String(total));
  const elements = slide.elements.map((element) => fillElement(element, fill));
  return elements.every((element, i) => element === slide.elements[i]) ? slide : { ...slide, elements };
}

/** "Page {page} of {pages}" with a look of its own. Longer texts are sentences, which wrap. */
const LONGEST_NUMBER = 40;

function fillElement(element: SlideElement, fill: (text: string) => string): SlideElement {
  if (element.kind === "text") {
    const text = fill(element.text);
    if (text === element.text) return element;
    // A page number stays on its line, however small its box.
    const isNumberAlone = element.text.length <= LONGEST_NUMBER;
    return { ...element, text, style: isNumberAlone ? { ...element.style, wrap: false } : element.style };
  }
  if (element.kind === "shape") {
    const text = element.text && fill(element.text);
    return text === element.text ? element : { ...element, text };
  }
  if (element.kind === "table") {
    const rows = element.rows.map((row) => row.map(fill));
    const isFilled = rows.some((row, r) => row.some((text, c) => text !== element.rows[r][c]));
    return isFilled ? { ...element, rows } : element;
  }
  return element;
}
