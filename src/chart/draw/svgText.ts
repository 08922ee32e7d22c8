import { textLines } from "../labels/labelGeometry";
import { lineHeightPx } from "../textDefaults";
import { createSvgElement } from "./svgElements";
import { type Attributes, setAttributes } from "./transitions";

/** A text of several lines, centred on its y as a whole. */
export function setMultilineText(
  element: SVGTextElement,
  { text, size, x }: { text: string; size: number; x: number },
) {
  const lines = textLines(text);
  setAttributes(element, { x });
  // Without a span, a line is laid out in half the time.
  if (lines.length === 1) return writePlainText(element, lines[0]);
  const lineHeight = lineHeightPx(size);
  writeTextSpans(element, lines, (index) => ({
    x,
    dy: index === 0 ? (-(lines.length - 1) * lineHeight) / 2 : lineHeight,
  }));
}

function writePlainText(element: SVGTextElement, line: string) {
  const first = element.firstChild;
  if (!(first instanceof Text) || first.nextSibling) element.textContent = line;
  else if (first.data !== line) first.data = line;
}

/** One span per line; what was in the element before is reused or removed. */
export function writeTextSpans(
  element: SVGTextElement,
  lines: readonly string[],
  attributes: (index: number) => Attributes,
) {
  for (const child of [...element.childNodes]) {
    if (!(child instanceof SVGTSpanElement)) child.remove();
  }
  while (element.childNodes.length > lines.length) element.lastChild?.remove();
  lines.forEach((line, index) => {
    const span =
      (element.childNodes[index] as SVGTSpanElement) ?? element.appendChild(createSvgElement("tspan"));
    setAttributes(span, attributes(index));
    if (span.textContent !== line) span.textContent = line;
  });
}
