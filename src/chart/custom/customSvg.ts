import type { Rect } from "../../base/rect";

const DRAWING_TAGS = new Set(
  "svg g path rect circle ellipse line polyline polygon text tspan title defs clipPath linearGradient radialGradient stop a".split(
    " ",
  ),
);

/**
 * The compiled drawing as an element that can't do anything but be seen: no scripts, no event attributes, no
 * foreign content, and no link or reference that leaves the drawing. Nothing when the text isn't an SVG.
 */
export function parseDrawing(markup: string): SVGSVGElement | undefined {
  const root = new DOMParser().parseFromString(markup, "image/svg+xml").documentElement;
  if (!(root instanceof SVGSVGElement)) return undefined;
  for (const element of root.querySelectorAll("*"))
    if (!DRAWING_TAGS.has(element.localName)) element.remove();
  for (const element of [root, ...root.querySelectorAll("*")]) {
    for (const attribute of [...element.attributes]) {
      if (isUnsafe(attribute)) element.removeAttributeNode(attribute);
    }
  }
  return document.importNode(root, true);
}

function isUnsafe({ localName, value }: Attr): boolean {
  if (/^on/i.test(localName)) return true;
  if (localName === "href") return !value.startsWith("#");
  return /url\(\s*(?!["']?#)/i.test(value.replaceAll("\\", ""));
}

/** Puts the drawing into the plot, smaller where it turned out larger than that. */
export function fitDrawing(drawing: SVGSVGElement, plot: Rect) {
  const width = Number(drawing.getAttribute("width")) || plot.width;
  const height = Number(drawing.getAttribute("height")) || plot.height;
  const scale = Math.min(1, plot.width / width, plot.height / height);
  drawing.setAttribute("x", String(plot.x));
  drawing.setAttribute("y", String(plot.y));
  drawing.setAttribute("width", String(width * scale));
  drawing.setAttribute("height", String(height * scale));
  drawing.style.overflow = "visible";
}
