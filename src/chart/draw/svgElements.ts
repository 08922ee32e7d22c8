import type { Point } from "../rect";
import { SVG_NS } from "./layers";
import { type Attributes, setAttributes } from "./transitions";

export function createSvgElement<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  attributes?: Attributes,
): SVGElementTagNameMap[Tag] {
  const element = document.createElementNS(SVG_NS, tag);
  if (attributes) setAttributes(element, attributes);
  return element;
}

/** The child with this class, made when it is missing. */
export function ensurePart<Tag extends keyof SVGElementTagNameMap>(
  group: SVGElement,
  tag: Tag,
  className: string,
): SVGElementTagNameMap[Tag] {
  for (const child of group.children) {
    if (child.classList.contains(className)) return child as SVGElementTagNameMap[Tag];
  }
  return group.appendChild(createSvgElement(tag, { class: className }));
}

/** The SVG that an element stands in, or is. */
export function ownerSvgOf(element: Element | null | undefined): SVGSVGElement | null {
  if (element instanceof SVGSVGElement) return element;
  return element instanceof SVGElement ? element.ownerSVGElement : null;
}

export const translation = ({ x, y }: Point) => `translate(${x},${y})`;
